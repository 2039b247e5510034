/*
 * Writes and reads the segments of XtBlock and Ferit, and gathers the bodies of several JtXTBrep
 * into shared blocks. Both kinds of segment hold a byte array and fields, through the common
 * write() and read(). For blocks, place() gives a brep its block and slot, leaving new blocks
 * empty; fill() then puts the records in. It belongs after the last place() and runs once, since a
 * second run would append all slots again.
 */
#include <quill/tarn/storage/segments/XtSegment.h>

#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

enum Columns { BYTES, TEXT_FIELDS, ENDS = TEXT_FIELDS + FieldColumns::NUMBER };

template <class Fill> void write(const std::vector<std::uint8_t>& bytes, SegmentDraft& draft, Fill fill) {
    draft.add(BYTES, std::span(bytes), 1, Content::TEXT);
    FieldWriter fields;
    fill(fields);
    fields.giveTo(draft, TEXT_FIELDS);
}

// Columns that the caller has asked for with want() are filled by the same unpack(), which is how
// readXtBlock() gets its ends.
template <class Take> void read(std::vector<std::uint8_t>& bytes, SegmentReader& segment, Take take) {
    Bytes packed;
    ReadFields columns;
    segment.want(BYTES, packed, 1);
    columns.want(segment, TEXT_FIELDS);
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
    draft.add(ENDS, std::span(block.ends), 1, Content::INDICES);
}

SharedPtr<JtBase> readXtBlock(SegmentReader& segment) {
    const auto block = make<XtBlock>();
    Array<std::uint64_t> ends;
    segment.want(ENDS, ends, 1);
    read(block->bytes, segment, [&](FieldReader& fields) { fields(block->slots); });
    block->ends.assign(ends.begin(), ends.end());
    // Each end is where a record stops: ends 40 and 100 mean two records in 100 bytes. A block
    // without ends is accepted as it is.
    if (!ends.empty() && (!std::ranges::is_sorted(ends) || block->ends.back() != block->bytes.size()))
        corrupt();
    return block;
}

void writeFerit(const JtBase& value, SegmentDraft& draft) {
    const auto& ferit = static_cast<const Ferit&>(value);
    write(ferit.bytes, draft, [&](FieldWriter& fields) {
        fields(ferit.entries);
        // Each set is preceded by a flag, so a missing one differs from an empty one; readFerit()
        // has to ask in this order.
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
    const auto brep = as<JtXTBrep>(data.value() ? data.value() : data.packed()->load());
    if (!brep) return placed;
    const SharedPtr<XtBlock> stored = brep->undecodedBlock(slot);
    // A stored block that can't be divided is placed whole, and no new slot is assigned.
    if (stored && !stored->divide()) {
        placed.set(stored);
        return placed;
    }
    // What decides on the common block: the multiXTBrep, else a stored block with several slots,
    // else the brep alone.
    const auto sharing = [&]() -> const JtBase* {
        if (brep->multiXTBrep()) return brep->multiXTBrep();
        return stored && stored->slots.size() > 1 ? static_cast<const JtBase*>(stored.get()) : brep.get();
    };
    Pending& pending = _pending[sharing()];
    placed.set(pending.block);
    const auto [known, isNew] = _slots.try_emplace(brep, unsigned(pending.parts.size()));
    // `from` is the slot in the stored block, while `slot` becomes the one in the new block. That
    // equals the index of the part added below, as fill() makes one slot for each part in order.
    const unsigned from = std::exchange(slot, known->second);
    if (!isNew) return placed;

    Source& part = pending.parts.emplace_back(Source{stored, {}});
    if (stored)
        part.bodies.assign(stored->slots[from].begin(), stored->slots[from].end());
    else
        brep->getPart(part.bodies);
    return placed;
}

void XtBlocks::fill() {
    std::vector<Pending*> all;
    for (auto& [sharing, pending] : _pending) all.push_back(&pending);
    parallel(all.size(), all.size(), [&](std::size_t i) { all[i]->fill(); });
}

void XtBlocks::Pending::fill() {
    std::unordered_map<std::size_t, std::vector<std::uint32_t>> places; // by the hashes of the records
    for (const Source& part : parts) {
        std::unordered_map<std::size_t, std::size_t> taken; // how many places of a hash the part has
        const auto placeOf = [&](std::span<const std::uint8_t> record) {
            const std::string_view text(reinterpret_cast<const char*>(record.data()), record.size());
            const std::size_t hash = std::hash<std::string_view>()(text);
            std::vector<std::uint32_t>& alike = places[hash];
            // Equal records are shared between parts but not within one. If the first part has two
            // equal bodies, they become records 0 and 1; a later part with three such bodies gets
            // 0, 1 and a new 2. The bytes are compared, as different records may have the same
            // hash.
            for (std::size_t& next = taken[hash]; next < alike.size();)
                if (const std::uint32_t known = alike[next++];
                    std::ranges::equal(block->record(known), record))
                    return known;
            block->append(record);
            // Counts the new place as taken too, or the part's next equal body would get it again.
            ++taken[hash];
            return alike.emplace_back(std::uint32_t(block->ends.size() - 1));
        };
        std::vector<std::uint32_t>& slot = block->slots.emplace_back();
        std::unordered_map<int, std::uint32_t> own; // a part may have one body twice, or two that are equal
        for (const int body : part.bodies) {
            const auto [entry, first] = own.try_emplace(body);
            if (first && part.stored) {
                entry->second = placeOf(part.stored->record(std::uint32_t(body)));
            } else if (first) {
                std::vector<std::uint8_t> record;
                // A brep without stored records is transmitted body by body, which needs an
                // installed XtGate; without one, or when it fails, this raises.
                if (!XtGate::installed() ||
                    !XtGate::installed()->transmit({body}, JtXTBrep::_bWriteNominalGeom, record))
                    throwStdException(JtSTATE);
                entry->second = placeOf(record);
            }
            slot.push_back(entry->second);
        }
    }
}

} // namespace Jt
