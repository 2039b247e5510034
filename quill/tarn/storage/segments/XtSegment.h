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

/// Turns the bodies of the parts of one file into blocks, where bodies that are equal stand once.
class XtBlocks {
  public:
    HeavyData place(const HeavyData& data, unsigned& slot); ///< what to write for a part, once it is filled
    void fill(); ///< Side by side: nothing may change the bodies meanwhile. Raises when one is gone.

  private:
    struct Source {
        SharedPtr<XtBlock> stored; ///< null when its bodies have to be saved
        JtVec<int> bodies;         ///< or their places among the stored ones
    };
    struct Pending {
        void fill();

        SharedPtr<XtBlock> block = make<XtBlock>();
        std::vector<Source> parts;
    };
    std::unordered_map<const JtBase*, Pending> _pending;
    std::unordered_map<SharedPtr<JtXTBrep>, unsigned> _slots;
};

} // namespace Jt
