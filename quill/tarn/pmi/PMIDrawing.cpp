/*
 * Checks that the offsets and indices of drawing data stay within their arrays, so that they can
 * be followed without further tests.
 */
#include <quill/tarn/pmi/PMIDrawing.h>

#include <algorithm>

namespace {

/// Whether these are rising offsets into so many items.
bool areOffsets(const std::vector<int>& offsets, std::size_t items) {
    // Equal neighbours pass, as an empty item. Since the offsets are sorted, the first and last
    // bound all others: 0, 3, 3, 7 fit 7 items.
    return !offsets.empty() && offsets.front() >= 0 && std::ranges::is_sorted(offsets) &&
           std::size_t(offsets.back()) <= items;
}

} // namespace

bool Jt::PolygonData::isSound() const {
    if ((dimension != 2 && dimension != 3) || !areOffsets(primIndices, vertIndices.size())) return false;
    const int count = numVertices();
    const auto holds = [&](bool bound, const std::vector<float>& values, int each) {
        return !bound || values.size() >= std::size_t(count) * std::size_t(each);
    };
    // Four vertices in 3D need 12 normal values, 12 colour values and 8 texture values.
    return holds(hasNormals, normals, dimension) && holds(hasColours, colours, 3) &&
           holds(hasTexCoords, texCoords, 2) &&
           std::all_of(vertIndices.begin(), vertIndices.begin() + primIndices.back(),
                       [&](int index) { return index >= 0 && index < count; });
}

bool Jt::PMIPolylineData::isSound() const {
    // The dimension is tested first, as the division needs it not to be zero.
    if ((dimension != 2 && dimension != 3) || !areOffsets(indices, vertices.size() / std::size_t(dimension)))
        return false;
    const auto holds = [&](const auto& column, int each) {
        return column.empty() || column.size() >= groupEnds.size() * std::size_t(each);
    };
    return holds(words, 1) && holds(bytes, 1) && holds(colours, colourComponents()) && holds(identifiers, 1);
}

bool Prim2dTextPolyline::isSound() const {
    // Strokes of dimension 0, which means none, are not sound either.
    return polyDim > 0 && areOffsets(primIndices, points.size() / std::size_t(polyDim));
}
