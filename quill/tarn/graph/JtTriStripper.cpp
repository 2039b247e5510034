/*
 * Makes a new strip set with restripped triangles out of a strip set or a polygon set. Polygons
 * are first tessellated into strips, which take over their attributes, properties and compression
 * level; a strip set goes straight on. The restripped mesh then goes into a copy of that set.
 */
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/strips/Restrip.h>
#include <quill/tarn/precise/JtPolygonTessellator.h>

namespace {

/// Polygons as strips, with all that the polygons carry.
Jt::SharedPtr<JtTriStripSet> stripsOf(const JtPolygonSet& polygons) {
    const Jt::SharedPtr<JtTriStripSet> strips = JtPolygonTessellator().tessellate(polygons);
    if (!strips) return nullptr;
    for (const auto& attribute : polygons.attributes()) strips->appendAttribute(attribute);
    for (const JtPropBase::Prop& prop : polygons.props()) strips->appendProp(prop);
    strips->setCompressionLevel(polygons.compressionLevel());
    return strips;
}

} // namespace

bool JtTriStripper::simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
    result.reset();
    return Jt::guarded([&] {
        Jt::SharedPtr<JtTriStripSet> set = Jt::as<JtTriStripSet>(source.get());
        // Any other kind of node leaves the set null, so no mesh is found and the answer is false.
        if (const auto* polygons = Jt::as<JtPolygonSet>(source.get())) set = stripsOf(*polygons);
        const Jt::SharedPtr<JtTopoMesh> mesh = set ? set->topoMesh() : nullptr;
        if (mesh) result = Jt::withMesh(*set, Jt::restripped(*mesh));
        return bool(result);
    });
}
