#pragma once

#include <quill/tarn/graph/HeavyData.h>
#include <quill/tarn/storage/segments/Segment.h>

namespace Jt {

/// Heavy data that still lie in a segment.
class PackedSegment : public PackedData {
  public:
    PackedSegment(SharedPtr<ByteSource> source, std::uint64_t from, std::uint64_t length, SegmentKind kind)
        : _source(std::move(source)), _from(from), _length(length), _kind(kind) {}

    SharedPtr<JtBase> load() const override;

    SegmentKind kind() const { return _kind; }
    std::uint64_t length() const { return _length; }
    /// The segment as it is. Raises when its checksums say that it is damaged.
    Bytes bytes() const { return read(*_source, _from); }
    SharedPtr<PackedSegment> copy() const; ///< for who needs no file
    void takeIn(); ///< from now on the file isn't needed; what can't be had now never will
    /// Several nodes hold it: all get the same object.
    void share() { _shared = true; }

  private:
    Bytes read(const ByteSource& source, std::uint64_t from) const;

    SharedPtr<ByteSource> _source;
    std::uint64_t _from, _length;
    SegmentKind _kind;
    bool _shared = false;
    mutable SharedPtr<JtBase> _value; // of a shared one
};

/// The segment of heavy data that a caller gave or that were read. The data must stay as they are until it is
/// written.
SegmentDraft draftOf(const JtBase& value, SegmentKind kind);
std::uint64_t plainBytesOf(const JtBase& value); ///< roughly what that takes in memory

} // namespace Jt
