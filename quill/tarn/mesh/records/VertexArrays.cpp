/*
 * Grows, fills, checks and moves the flat arrays of vertex records. The functions for growing,
 * appending and checking hand eachArray a lambda, so they agree on which arrays the bindings ask
 * for and how wide each is. Where no source is needed, they pass an empty view and use the widths
 * alone. Appending a part of the arrays to themselves needs makeRoom first, as growth could
 * otherwise move the numbers that the view points to.
 */
#include <quill/tarn/mesh/records/VertexArrays.h>

namespace Jt {
namespace {

// Calls f(array, its width, the same in the view, its width there, what fills a last number that is missing)
// for everything that the bindings ask for.
template <class Arrays, class F>
void eachArray(Arrays& arrays, Bindings bindings, const VertexRecordPoolConstInternals& view, F&& f) {
    f(arrays.coords, 3, view.coords, view.numCoordComps, 0.0f);
    if (bindings.normals()) f(arrays.normals, 3, view.normals, 3, 0.0f);
    if (const int n = bindings.colors()) f(arrays.colors, n, view.colors, view.numColorComps, 1.0f);
    for (int c = 0; c < Bindings::numChannels; ++c)
        if (const int n = bindings.channel(c))
            f(arrays.channels[c], n, view.channels[c], view.numChannelComps[c], 0.0f);
    if (bindings.flags()) f(arrays.flags, 1, view.flags, 1, 0.0f);
}

// Numbers past the source's width become 0, except the very last, which takes `last`. A colour of
// 3 widened to 4 thus gets the alpha 1, and one of 4 narrowed to 3 loses its alpha.
template <class T> void copyRecord(T* to, int width, const T* from, int fromWidth, float last) {
    const int shared = std::min(width, fromWidth);
    for (int i = 0; i < shared; ++i) to[i] = from[i];
    for (int i = shared; i < width; ++i) to[i] = i + 1 == width ? T(last) : T(0);
}

} // namespace

void makeRoom(VertexArrays& arrays, Bindings bindings, std::size_t records) {
    eachArray(arrays, bindings, {}, [&](auto& array, int width, auto*, int, float) {
        const std::size_t size = array.size() + records * std::size_t(width);
        array.empty() ? array.reserveToFill(size) : array.makeRoom(size);
    });
}

void appendRecords(VertexArrays& arrays, Bindings bindings, const VertexRecordPoolConstInternals& from) {
    const std::size_t records = from.numVtxRecs;
    eachArray(arrays, bindings, from, [&](auto& array, int width, auto* source, int sourceWidth, float last) {
        const std::size_t before = array.size(), added = records * std::size_t(width);
        if (!source) return array.resize(before + added, 0);
        if (width == sourceWidth) return array.append(source, added);
        array.grow(before + added);
        for (std::size_t i = 0; i < records; ++i)
            copyRecord(array.data() + before + i * std::size_t(width), width,
                       source + i * std::size_t(sourceWidth), sourceWidth, last);
    });
}

void appendRecords(VertexArrays& arrays, Bindings bindings, const VertexRecordPoolConstInternals& from,
                   std::span<const unsigned> records) {
    eachArray(arrays, bindings, from, [&](auto& array, int width, auto* source, int sourceWidth, float last) {
        const std::size_t before = array.size(), added = records.size() * std::size_t(width);
        if (!source) return array.resize(before + added, 0);
        // Growth comes before data() is read, because it may give the array another place in
        // memory.
        array.grow(before + added);
        auto* to = array.data() + before;
        // Indices may repeat and come in any order, but each must lie within the view.
        for (const unsigned record : records) {
            copyRecord(to, width, source + record * std::size_t(sourceWidth), sourceWidth, last);
            to += width;
        }
    });
}

bool sameLengths(const VertexArrays& arrays, Bindings bindings, std::size_t& count) {
    // Rounds down, and the check below catches the rest: 7 numbers give a count of 2, which asks
    // for 6, so the result is false.
    count = arrays.coords.size() / 3;
    bool same = true;
    eachArray(arrays, bindings, {}, [&](const auto& array, int width, auto*, int, float) {
        same = same && array.size() == count * std::size_t(width);
    });
    return same;
}

void transformRecords(VertexArrays& arrays, std::size_t first, const JtMatrix4d& m) {
    for (std::size_t i = 3 * first; i < arrays.coords.size(); i += 3) {
        float* p = arrays.coords.data() + i;
        // Copies, since p is overwritten while all three are still needed. Points are rows here:
        // the translation stands in m[3].
        const double x = p[0], y = p[1], z = p[2];
        for (int k = 0; k < 3; ++k) p[k] = float(x * m[0][k] + y * m[1][k] + z * m[2][k] + m[3][k]);
    }
    // The cofactors turn normals as the inverse would, and exist for a matrix that flattens too.
    const JtVec3d rows[3] = {
        {m[0][0], m[0][1], m[0][2]}, {m[1][0], m[1][1], m[1][2]}, {m[2][0], m[2][1], m[2][2]}};
    JtVec3d cofactors[3] = {cross(rows[1], rows[2]), cross(rows[2], rows[0]), cross(rows[0], rows[1])};
    // This product is the determinant, negative under a mirror, where the cofactors alone would
    // turn normals to the wrong side. Their length doesn't matter, as unit() takes it away: a
    // scale of 2 along x gives (1,0,0), (0,2,0), (0,0,2), so the normal (1,1,0) leans to (1,2,0).
    if (dot(rows[0], cofactors[0]) < 0)
        for (JtVec3d& row : cofactors) row *= -1;
    for (std::size_t i = 3 * first; i < arrays.normals.size(); i += 3) {
        float* n = arrays.normals.data() + i;
        const JtVec3d turned =
            unit(double(n[0]) * cofactors[0] + double(n[1]) * cofactors[1] + double(n[2]) * cofactors[2]);
        for (int k = 0; k < 3; ++k) n[k] = float(turned[k]);
    }
}

} // namespace Jt
