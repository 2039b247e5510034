/*
 * Holds the tables that number the kinds of nodes, attributes and atoms, and checks whether
 * numbered lists of children make a graph without loops that stays below the deepest level. The
 * check first tries one pass in order of number, and sorts by parents only when some child comes
 * before its parent.
 */
#include <quill/tarn/storage/Kinds.h>

#include <algorithm>
#include <numeric>

namespace Jt {

std::span<const Kind<JtNode>> nodeKinds() {
    using K = Kind<JtNode>;
    // The order is no search order: kindOf() compares types for equality, so a base class may
    // stand before or after what derives from it.
    static const K kinds[] = {K::of<JtPartition>(),   K::of<JtGroup>(),      K::of<JtRangeLOD>(),
                              K::of<JtInstance>(),    K::of<KivPartNode>(),  K::of<KivMetaDataNode>(),
                              K::of<JtTriStripSet>(), K::of<JtPolygonSet>(), K::of<JtPolylineSet>(),
                              K::of<JtPointSet>(),    K::of<JtNullShape>(),  K::of<JtAggPrimSet>(),
                              K::of<JtWireSet>(),     K::of<UlpShape>(),     K::of<AecShape>(),
                              K::of<JtNode>(),        K::of<JtShape>(),      K::of<JtVertexShape>()};
    return kinds;
}

std::span<const Kind<JtAttribute>> attributeKinds() {
    using K = Kind<JtAttribute>;
    static const K kinds[] = {K::of<JtXform>(),         K::of<Material>(),        K::of<TexImage>(),
                              K::of<JtLightSet>(),      K::of<JtInfiniteLight>(), K::of<JtPointLight>(),
                              K::of<JtShaderEffects>(), K::of<JtLineStyle>(),     K::of<PaletteMap>()};
    return kinds;
}

std::span<const Kind<JtPropAtom>> atomKinds() {
    using K = Kind<JtPropAtom>;
    static const K kinds[] = {K::of<JtStringPropAtom>(), K::of<JtInt32PropAtom>(), K::of<JtFloat32PropAtom>(),
                              K::of<KivDatePropAtom>()};
    return kinds;
}

bool isSoundGraph(std::span<const std::uint32_t> childCounts, std::span<const std::uint32_t> children) {
    const std::size_t nodes = childCounts.size();
    // Summed in 64 bits, so that large counts can't wrap round to the right total. The walks below
    // rely on it to stay inside `children`.
    if (std::accumulate(childCounts.begin(), childCounts.end(), std::uint64_t(0)) != children.size())
        return false;
    for (std::uint32_t child : children)
        if (child >= nodes) return false;

    // Mostly every child comes after its parents. Then nothing can hold itself, and one pass tells all
    // depths.
    std::vector<std::uint16_t> depths(nodes, 0);
    bool inOrder = true;
    const std::uint32_t* child = children.data();
    for (std::size_t i = 0; i < nodes && inOrder; ++i) {
        if (depths[i] >= deepestGraph) return false;
        for (const std::uint32_t* end = child + childCounts[i]; child != end; ++child) {
            // While this holds, all parents of a node have been seen before it, and its depth is
            // final. Counts {2,1,0} with children {1,2,2} give the depths 0, 1, 2: the longest way
            // counts.
            inOrder &= *child > i;
            depths[*child] = std::max(depths[*child], std::uint16_t(depths[i] + 1));
        }
    }
    if (inOrder) return true;

    // Otherwise nodes that nothing holds any more are taken away, again and again. What holds itself is never
    // reached.
    std::vector<std::uint32_t> parents(nodes, 0), starts(nodes, 0), open;
    for (std::uint32_t each : children) ++parents[each];
    // Where each node's children begin: counts {2,1,0} give 0, 2, 3.
    for (std::size_t i = 1; i < nodes; ++i) starts[i] = starts[i - 1] + childCounts[i - 1];
    for (std::size_t i = 0; i < nodes; ++i)
        if (parents[i] == 0) open.push_back(std::uint32_t(i));
    // The first pass broke off and left depths that are only partly right.
    std::fill(depths.begin(), depths.end(), std::uint16_t(0));
    std::size_t reached = 0;
    for (; !open.empty(); ++reached) {
        const std::uint32_t node = open.back();
        open.pop_back();
        if (depths[node] >= deepestGraph) return false;
        for (const std::uint32_t each : children.subspan(starts[node], childCounts[node])) {
            depths[each] = std::max(depths[each], std::uint16_t(depths[node] + 1));
            // A child is opened after its last parent, so its depth is final then. One that a node
            // names twice was counted twice and is taken off twice.
            if (--parents[each] == 0) open.push_back(each);
        }
    }
    // Two nodes that hold each other both have a parent: nothing is ever open, and 0 reached
    // against 2 nodes tells the loop.
    return reached == nodes;
}

} // namespace Jt
