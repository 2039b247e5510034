#pragma once

#include <quill/tarn/mesh/HalfEdges.h>

#include <span>

namespace Jt {

/// Calls with the three records of each triangle of a strip, all wound alike. Those that name a record twice
/// only join the others, and are left out.
template <class F> void forStripTriangles(std::span<const unsigned> strip, F&& call) {
    for (unsigned t = 0; t + 2 < strip.size(); ++t) {
        const unsigned a = strip[HalfEdges::corner(t, 0)], b = strip[HalfEdges::corner(t, 1)],
                       c = strip[t + 2];
        const unsigned corners[] = {a, b, c};
        if (a != b && b != c && c != a) call(corners);
    }
}

} // namespace Jt
