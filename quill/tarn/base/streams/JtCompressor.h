#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

/// Packs and unpacks streams block by block. A block's bytes leave `in` as they are used; its loop ends when
/// less than the whole room comes out:
///
///     do {
///         n = compressor.doCompress(in, last, out);
///         ... write n bytes ...
///     } while (n == out.size());
///
/// Whatever goes wrong is raised.
class JtCompressor {
  public:
    enum Algorithm { tZLIB = 2 };

    JtCompressor();
    JtCompressor(const JtCompressor&) = delete;
    JtCompressor& operator=(const JtCompressor&) = delete;
    ~JtCompressor();

    void setAlgorithm(int algorithm); ///< ZLIB is the only one

    void beginCompress();
    std::size_t doCompress(std::span<const std::uint8_t>& in, bool last, std::span<std::uint8_t> out);
    void endCompress();

    void beginUncompress();
    std::size_t doUncompress(std::span<const std::uint8_t>& in, std::span<std::uint8_t> out);
    void endUncompress(); ///< raises when the packed stream was cut

    void shrinkAllocation() {}

  private:
    struct Stream;
    std::unique_ptr<Stream> _stream;
};
