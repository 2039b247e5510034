#pragma once

#include <compare>

namespace Jt {

/// Places in a mesh. They hold as long as no primitive is added to a group before theirs.
struct FacetHandle {
    unsigned group = ~0u, prim = ~0u, facet = ~0u;
    bool valid() const { return group != ~0u && prim != ~0u && facet != ~0u; }
    auto operator<=>(const FacetHandle&) const = default;
};
struct VtxHandle {
    unsigned group = ~0u, prim = ~0u, vtx = ~0u;
    bool valid() const { return group != ~0u && prim != ~0u && vtx != ~0u; }
    auto operator<=>(const VtxHandle&) const = default;
};
struct HEdgeHandle {
    unsigned group = ~0u, prim = ~0u, facet = ~0u;
    unsigned char corner = 255;
    bool valid() const { return group != ~0u && prim != ~0u && facet != ~0u && corner != 255; }
    auto operator<=>(const HEdgeHandle&) const = default;
};

} // namespace Jt
