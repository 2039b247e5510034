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

/// Turns the bodies of the parts of one file into blocks, where bodies that are equal stand once. It calls
/// the kernel, so no worker thread may run it.
class XtBlocks {
  public:
    /// What to write for a part. Raises when a body is gone.
    HeavyData place(const HeavyData& data, unsigned& slot);

  private:
    struct Pending {
        using Taken = std::unordered_map<std::size_t, std::size_t>; ///< how many places of a hash a part has
        std::uint32_t place(std::span<const std::uint8_t> record, Taken& taken);

        SharedPtr<XtBlock> block = make<XtBlock>();
        std::unordered_map<std::size_t, std::vector<std::uint32_t>> places; // by the hashes of the records
    };
    std::unordered_map<const JtBase*, Pending> _pending;
    std::unordered_map<SharedPtr<JtXTBrep>, unsigned> _slots;
};

} // namespace Jt
