/*
 * Copies vertex records out of a mesh pool into new arrays for a host. read() and readAll() differ
 * only in the record numbers they pass, a given list or all from 0 up; readRecords then has
 * gather() pick the numbers for each array.
 */
#include <quill/shapes/vertices/PrimData.h>

#include <quill/core/HandOut.h>

#include <algorithm>
#include <ranges>

namespace quill {

// Some of the numbers of each record, `step` apart in the source.
template <class Records>
static HandedOut<float> gather(const float* source, int step, int width, const Records& records) {
    // Without a source the records lack this kind of value, and null tells the host so.
    if (!source) return nullptr;
    HandedOut<float> out(handOut<float>(std::size_t(records.size()) * std::size_t(width)));
    float* to = out.get();
    // With a step of 4 and a width of 3, record 2 gives the numbers at 8, 9 and 10; the one at 11
    // is left out.
    for (unsigned record : records)
        to = std::copy_n(source + std::size_t(record) * std::size_t(step), width, to);
    return out;
}

template <class Records>
static void readRecords(RecordArrays& out, const Jt::VertexRecordPoolConstInternals& view,
                        const Records& records) {
    out.count = int(records.size());
    out.verts = gather(view.coords, view.numCoordComps, 3, records);
    out.norms = gather(view.normals, 3, 3, records);
    out.colors = gather(view.colors, view.numColorComps, 3, records);
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        out.dims[c] = view.numChannelComps[c];
        out.channels[c] = gather(view.channels[c], out.dims[c], out.dims[c], records);
    }
    // Any flag but 0 becomes 1. Without records the array stays null.
    if (view.flags && !records.empty()) {
        out.flags.reset(handOut<int>(std::size_t(records.size())));
        std::ranges::transform(records, out.flags.get(),
                               [&](unsigned record) { return view.flags[record] ? 1 : 0; });
    }
}

void RecordArrays::read(const Jt::VertexRecordPoolConstInternals& view, std::span<const unsigned> records) {
    readRecords(*this, view, records);
}
void RecordArrays::readAll(const Jt::VertexRecordPoolConstInternals& view) {
    readRecords(*this, view, std::views::iota(0u, view.numVtxRecs));
}

} // namespace quill
