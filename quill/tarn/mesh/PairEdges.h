#pragma once

#include <quill/tarn/base/memory/Array.h>

namespace Jt {

inline constexpr unsigned none = ~0u; ///< in place of an index

/// Finds what triangles lie side by side. Half-edge 3t + c runs from corner c of triangle t to the next one;
/// the answer holds the one that runs back along it in another triangle, or `none`. Triangles with a
/// corner twice have no neighbours. Where more than two meet at an edge, they are joined in pairs.
Array<unsigned> pairEdges(std::span<const unsigned> corners);

inline unsigned nextEdge(unsigned edge) { return edge % 3 == 2 ? edge - 2 : edge + 1; }
inline unsigned prevEdge(unsigned edge) { return edge % 3 == 0 ? edge + 2 : edge - 1; }
inline bool isProperTriangle(const unsigned* corners) {
    return corners[0] != corners[1] && corners[1] != corners[2] && corners[2] != corners[0];
}

} // namespace Jt
