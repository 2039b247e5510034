#pragma once

#include <quill/tarn/precise/XtGate.h>
#include <quill/tarn/storage/segments/PackedSegment.h>

#include <unordered_map>

// A part names its XT data by a segment and a slot in it, since several parts may share one.

namespace Jt {

/// The XT data of one part while they lie in a segment. Each load gives a container of its own.
class PackedXtSlot : public PackedData {
  public:
    PackedXtSlot(SharedPtr<PackedSegment> segment, unsigned slot) : segment(std::move(segment)), slot(slot) {}
    SharedPtr<JtBase> load() const override;

    const SharedPtr<PackedSegment> segment;
    const unsigned slot;
};

/// Turns the bodies of the parts of one file into blocks. It calls the kernel, so no worker thread may run
/// it.
class XtBlocks {
  public:
    /// What to write for a part: a block or a packed segment, or nothing.
    HeavyData place(const HeavyData& data, unsigned& slot);
    void transmit(); ///< once all are placed; raises when a body is gone

  private:
    struct Pending {
        SharedPtr<XtBlock> block = make<XtBlock>();
        JtVec<int> bodies;
        std::unordered_map<int, std::uint32_t> places;
    };
    std::unordered_map<const JtXTBrep*, Pending> _pending;
    std::unordered_map<const JtXTBrep*, unsigned> _slots;
};

} // namespace Jt
