#include <quill/tarn/storage/segments/XtSegment.h>

#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

enum Columns { BYTES, FIELDS };

template <class Fill> void write(const std::vector<std::uint8_t>& bytes, SegmentDraft& draft, Fill fill) {
    draft.add(BYTES, std::span(bytes), 1, Content::TEXT);
    FieldWriter fields;
    fill(fields);
    fields.giveTo(draft, FIELDS);
}

template <class Take> void read(std::vector<std::uint8_t>& bytes, SegmentReader& segment, Take take) {
    Bytes packed;
    ReadFields columns;
    segment.want(BYTES, packed, 1);
    columns.want(segment, FIELDS);
    segment.unpack();
    bytes.assign(packed.begin(), packed.end());
    FieldReader fields(columns);
    take(fields);
    fields.finish();
}

} // namespace

void writeXtBlock(const JtBase& value, SegmentDraft& draft) {
    const auto& block = static_cast<const XtBlock&>(value);
    write(block.bytes, draft, [&](FieldWriter& fields) { fields(block.slots); });
}

SharedPtr<JtBase> readXtBlock(SegmentReader& segment) {
    const auto block = make<XtBlock>();
    read(block->bytes, segment, [&](FieldReader& fields) { fields(block->slots); });
    return block;
}

void writeFerit(const JtBase& value, SegmentDraft& draft) {
    const auto& ferit = static_cast<const Ferit&>(value);
    write(ferit.bytes, draft, [&](FieldWriter& fields) {
        fields(ferit.entries);
        for (const auto& set : ferit.checksums) {
            fields(set.has_value());
            if (set) fields(std::vector<std::uint8_t>(set->begin(), set->end()));
        }
    });
}

SharedPtr<JtBase> readFerit(SegmentReader& segment) {
    const auto ferit = make<Ferit>();
    read(ferit->bytes, segment, [&](FieldReader& fields) {
        fields(ferit->entries);
        if (ferit->entries < 0) corrupt();
        for (auto& set : ferit->checksums) {
            bool there = false;
            std::vector<std::uint8_t> flags;
            fields(there);
            if (there) fields(flags), set.emplace(flags.begin(), flags.end());
        }
    });
    return ferit;
}

SharedPtr<JtBase> PackedXtSlot::load() const {
    segment->share(); // so that a second load makes no new bodies
    const auto block = as<XtBlock>(segment->load());
    if (slot >= block->slots.size()) corrupt();
    return make<JtXTBrep>(block, slot);
}

HeavyData XtBlocks::place(const HeavyData& data, unsigned& slot) {
    HeavyData placed;
    const auto* brep = as<JtXTBrep>(data.value().get());
    if (!brep) {
        if (const auto* packed = dynamic_cast<const PackedXtSlot*>(data.packed().get())) {
            placed.setPacked(packed->segment);
            slot = packed->slot;
        }
    } else if (const auto block = brep->undecodedBlock(slot)) {
        placed.set(block);
    } else {
        Pending& pending = _pending[brep->multiXTBrep() ? brep->multiXTBrep() : brep];
        const auto [known, isNew] = _slots.try_emplace(brep, unsigned(pending.block->slots.size()));
        slot = known->second;
        placed.set(pending.block);
        if (!isNew) return placed;
        JtVec<int> tags;
        brep->getPart(tags);
        std::vector<std::uint32_t>& places = pending.block->slots.emplace_back();
        for (int tag : tags) {
            const auto [place, first] = pending.places.try_emplace(tag, std::uint32_t(pending.bodies.size()));
            if (first) pending.bodies.push_back(tag);
            places.push_back(place->second);
        }
    }
    return placed;
}

void XtBlocks::transmit() {
    for (auto& [brep, pending] : _pending)
        if (!pending.bodies.empty() &&
            !XtGate::installed()->transmit(pending.bodies, JtXTBrep::_bWriteNominalGeom,
                                           pending.block->bytes))
            throwStdException(JtSTATE);
}

} // namespace Jt
