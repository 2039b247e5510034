/*
 * Copies chosen vertex records, or all of them, from a Jt record pool into plain arrays, and then
 * passes these to callers with their counts. The give methods copy pointers, not contents, so the
 * arrays end up with the caller or are freed by release, not both.
 */
#include <quill/shapes/PrimData.h>

#include <quill/core/HandOut.h>

#include <algorithm>
#include <ranges>

namespace quill {

// Some of the numbers of each record, `step` apart in the source.
template <class Records>
static float* gather(const float* source, int step, int width, const Records& records) {
    // An absent source stays null, which the give methods report as a count of 0.
    if (!source) return nullptr;
    float* out = handOut<float>(std::size_t(records.size()) * std::size_t(width));
    float* to = out;
    // With step 4 and width 3, record 2 supplies the floats at 8, 9 and 10.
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
    // Three components are copied even from four-component colours, which drops the alpha.
    out.colors = gather(view.colors, view.numColorComps, 3, records);
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        out.dims[c] = view.numChannelComps[c];
        out.channels[c] = gather(view.channels[c], out.dims[c], out.dims[c], records);
    }
    if (view.flags && !records.empty()) {
        out.flags = handOut<int>(std::size_t(records.size()));
        std::ranges::transform(records, out.flags,
                               [&](unsigned record) { return view.flags[record] ? 1 : 0; });
    }
}

void RecordArrays::read(const Jt::VertexRecordPoolConstInternals& view, std::span<const unsigned> records) {
    readRecords(*this, view, records);
}
void RecordArrays::readAll(const Jt::VertexRecordPoolConstInternals& view) {
    readRecords(*this, view, std::views::iota(0u, view.numVtxRecs));
}

// Resetting the members makes a second call harmless.
void RecordArrays::release() {
    for (float* array : {verts, norms, colors}) std::free(array);
    for (float* array : channels) std::free(array);
    std::free(flags);
    *this = {};
}

void RecordArrays::give(float*& toVerts, int& vertCount, float*& toNorms, int& normCount, float*& toColors,
                        int& colorCount) const {
    toVerts = verts;
    vertCount = verts ? count : 0;
    toNorms = norms;
    normCount = norms ? count : 0;
    toColors = colors;
    colorCount = colors ? count : 0;
}

void RecordArrays::giveFlags(int*& toFlags, int& flagCount) const {
    toFlags = flags;
    flagCount = flags ? count : 0;
}

void RecordArrays::giveChannels(float* coords[8], int counts[8]) const {
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        coords[c] = channels[c];
        counts[c] = channels[c] ? count : 0;
    }
}

// Hands over channel 0 only if it has two components, and frees the other channels. A
// three-component channel 0 is freed too, and 3 is returned to say why. The members keep their old
// values, so release must not follow.
int RecordArrays::giveTexture(float*& textures, int& textureCount) const {
    const bool given = channels[0] && dims[0] == 2;
    textures = given ? channels[0] : nullptr;
    textureCount = given ? count : 0;
    for (int c = given ? 1 : 0; c < Jt::Bindings::numChannels; ++c) std::free(channels[c]);
    return channels[0] && !given ? dims[0] : 0;
}

} // namespace quill
