#pragma once

#include <memory>

/// Packs and unpacks streams block by block. Everything that goes wrong is raised.
///
///     compressor.beginCompress();
///     do {
///         ... read a block ...
///         while ((n = compressor.doCompress(block, size, last, out, sizeof out)) > 0) ... write n bytes ...
///     } while (!last);
///     compressor.endCompress();
///
/// doCompress() and doUncompress() take the block in at their first call and are called, with the same block,
/// until they answer 0.
class JtCompressor {
  public:
    enum Algorithm { tZLIB = 2 };

    JtCompressor();
    JtCompressor(const JtCompressor&) = delete;
    JtCompressor& operator=(const JtCompressor&) = delete;
    ~JtCompressor();

    void setAlgorithm(int algorithm); ///< ZLIB is the only one

    void beginCompress();
    int doCompress(const void* block, int size, bool last, void* out, int room);
    void endCompress();

    void beginUncompress();
    int doUncompress(const void* block, int size, void* out, int room);
    bool uncompressed() const; ///< the packed stream has come to its end
    void endUncompress();

    void shrinkAllocation() {}

  private:
    struct Stream;
    std::unique_ptr<Stream> _stream;
};
