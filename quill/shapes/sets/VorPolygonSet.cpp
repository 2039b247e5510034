/*
 * Turns the polygons of the set into triangle strips. Without holes the tessellator takes the
 * whole core shape at once; with a hole in any polygon, each outline is read and tessellated
 * together with its holes into a new mesh. Either way the result then gets the core shape's
 * attributes and properties, and a failed tessellation is reported and gives null.
 */
#include <quill/shapes/sets/_VorPolygonSet.h>

#include <quill/shapes/vertices/PrimData.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>
#include <quill/tarn/precise/JtPolygonTessellator.h>

#include <algorithm>

using namespace quill;

_VorPolygonSet::_VorPolygonSet() : ShapeOf(VorEntity::VorPOLYGONSET) {}
_VorPolygonSet::~_VorPolygonSet() = default;

// Triangles

Jt::SharedPtr<JtTriStripSet> _VorPolygonSet::triangulate() const {
    const char* const heading = "_VorPolygonSet::triangulate()\n";
    const auto* core = Jt::as<JtPolygonSet>(getJtShape());
    if (!core) return nullptr;
    // _holes can have entries without holes, so its size alone doesn't tell.
    const bool anyHole = std::ranges::any_of(_holes, [](const auto& holes) { return !holes.empty(); });
    const auto result = anyHole ? triangulateWithHoles() : JtPolygonTessellator().tessellate(*core);
    if (!result) {
        if (!anyHole) post(VorInfo::VorWARN, heading, "non-TriStripSet result.  Ignoring...\n");
        post(VorInfo::VorWARN, heading, "Triangulation failed.\n");
        return nullptr;
    }
    for (const auto& attribute : core->attributes()) result->appendAttribute(attribute);
    for (const auto& prop : core->props()) result->appendProp(prop);
    return result;
}

// The holes have vertices of their own, so the result gets records of its own for everything.
Jt::SharedPtr<JtTriStripSet> _VorPolygonSet::triangulateWithHoles() const {
    const Jt::Bindings stored = bindings();
    std::uint64_t word = Jt::Bindings::tCoords;
    if (stored.normals()) word |= Jt::Bindings::tNormals;
    if (stored.colors()) word |= Jt::Bindings::tColors;
    if (stored.channel(0) == 2) word |= Jt::Bindings::channelWord(0, 2);
    // Channel 0 is kept only with two coordinates, as holes have; one with three is reported and
    // left out here, as is any higher channel in use.
    for (int c = 0; c < Jt::Bindings::numChannels; ++c)
        if (stored.channel(c) != Jt::Bindings(word).channel(c))
            post(VorInfo::VorWARN, "_VorPolygonSet::triangulate()\n",
                 "Holes have no coordinates of texture channel ", c, ". The channel is left out.\n");
    const auto result = Jt::make<JtTriStripSet>(word);
    const auto mesh = result->topoMesh();
    const ScopedTopoMeshWrite lock(mesh);

    const JtPolygonTessellator tessellator;
    for (int p = 0; p < numOfSets(); ++p) {
        RecordArrays outline;
        // One polygon that can't be read gives up the whole result.
        if (!read(p, outline)) return nullptr;
        // Entry 0 of each list is the outline and the holes follow in their order, so a square
        // with one triangular hole gives counts {4, 3}.
        std::vector<int> counts{outline.count};
        std::vector<const float*> verts{outline.verts.get()}, norms{outline.norms.get()},
            colors{outline.colors.get()},
            textures{stored.channel(0) == 2 ? outline.channels[0].get() : nullptr};
        if (const auto* holes = holesOf(p))
            for (const Hole& hole : *holes) {
                counts.push_back(hole.count());
                verts.push_back(hole.verts.data());
                norms.push_back(hole.norms.data());
                colors.push_back(hole.colors.data());
                textures.push_back(hole.textures.data());
            }
        tessellator.tessellate(*mesh, unsigned(p), int(counts.size()), counts.data(), verts.data(),
                               norms.data(), colors.data(), textures.data(), 0);
    }
    // A mesh without primitives counts as a failure, which triangulate reports.
    return mesh->numPrims() ? result : nullptr;
}
