#include <quill/tarn/storage/Kinds.h>

#include <algorithm>

namespace Jt {

std::span<const Kind<JtNode>> nodeKinds() {
    using K = Kind<JtNode>;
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

// Takes away the nodes that nothing holds any more, again and again. What holds itself is never reached.
bool isSoundGraph(std::span<const std::uint32_t> childCounts, std::span<const std::uint32_t> children) {
    const std::size_t nodes = childCounts.size();
    std::vector<std::uint32_t> parents(nodes, 0), ends(nodes), open;
    std::vector<std::uint16_t> depths(nodes, 0);
    std::uint64_t end = 0;
    for (std::size_t i = 0; i < nodes; ++i) {
        end += childCounts[i];
        if (end > children.size()) return false;
        ends[i] = std::uint32_t(end);
    }
    if (end != children.size()) return false;
    for (std::uint32_t child : children) {
        if (child >= nodes) return false;
        ++parents[child];
    }

    for (std::size_t i = 0; i < nodes; ++i)
        if (parents[i] == 0) open.push_back(std::uint32_t(i));
    std::size_t reached = 0;
    for (; !open.empty(); ++reached) {
        const std::uint32_t node = open.back();
        open.pop_back();
        if (depths[node] >= deepestGraph) return false;
        for (std::uint32_t c = ends[node] - childCounts[node]; c < ends[node]; ++c) {
            const std::uint32_t child = children[c];
            depths[child] = std::max(depths[child], std::uint16_t(depths[node] + 1));
            if (--parents[child] == 0) open.push_back(child);
        }
    }
    return reached == nodes;
}

} // namespace Jt
