#pragma once

#include <quill/tarn/storage/bytes/Output.h>
#include <quill/tarn/storage/segments/CInfoSegment.h>
#include <quill/tarn/storage/segments/PackedSegment.h>

#include <functional>

namespace Jt {

/// A file that is open for reading. Raises unless it is one of ours, whole and sound.
class PackedFile : public RefCounted {
  public:
    explicit PackedFile(const JtStorageLocation* location);

    int major() const { return _major; }
    int minor() const { return _minor; }
    std::uint32_t contentsChecksum() const { return _contentsChecksum; } ///< of the list of its segments
    bool isSameFile(const PackedFile& other) const { return _source->isSame(*other._source); }
    std::uint64_t place() const { return _source->place(); } ///< the same for the same file

    SegmentReader info() const;
    SegmentReader structure() const;
    /// Heavy data by their number, from 0. Nodes that name the same number get the same object.
    SharedPtr<PackedSegment> heavy(std::uint32_t number, SegmentKind kind);

    /// Takes in, still packed, what somebody holds and may still ask for. After that the file isn't needed.
    /// False, with the error state set, when some of it can't be had any more.
    bool takeIn();
    bool isBorrowed() const { return _source->isBorrowed(); }

    static CInfoSegment readInfo(SegmentReader segment);
    /// The info segment alone, without looking at the rest of the file.
    static CInfoSegment readInfo(const JtStorageLocation* location);

  private:
    struct Place {
        SegmentKind kind;
        std::uint64_t from, length;
    };
    SharedPtr<ByteSource> _source;
    int _major = -1, _minor = -1;
    std::uint32_t _contentsChecksum = 0;
    std::vector<Place> _places;                   // of info, structure and heavy data
    std::vector<SharedPtr<PackedSegment>> _heavy; // those that were asked for
};

/// Writes a file: first what it says about itself and its structure, then heavy data in the order of their
/// numbers.
class FileWriter {
  public:
    FileWriter(Output& output, unsigned major, unsigned minor, std::span<const CInfoSegment::Entry> info,
               const SegmentDraft& structure);

    /// The draft is asked for when its turn comes, perhaps on another thread, so that only some are in memory
    /// at a time.
    void add(SegmentKind kind, std::uint64_t plainBytes, std::function<SegmentDraft()> draft);
    void add(const PackedSegment& packed); ///< as it is
    void finish();

  private:
    struct Waiting {
        SegmentKind kind;
        std::function<SegmentDraft()> draft;
        const PackedSegment* packed;
    };
    void flush();
    void write(SegmentKind kind, ByteSpan segment);

    Output& _output;
    std::vector<Waiting> _waiting;
    std::uint64_t _waitingBytes = 0;
    std::uint32_t _headChecksum = 0;
    Array<std::uint32_t> _kinds;
    Array<std::uint64_t> _lengths;
};

} // namespace Jt
