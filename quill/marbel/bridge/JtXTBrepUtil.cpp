/*
 * Serves the scene side, which knows kernel entities by integer tag: it reads and writes their
 * attributes, lists faces and edges of bodies, and fills shapes with triangles or polylines.
 * Setters and tessellation run inside `succeeds`, so a refused `require` comes back as false.
 * Readers go through `valuesOf`, where a missing entity or attribute is just an empty list. The
 * scale attribute of a body links the two sides, since tessellation turns it round to get from
 * metres to part units.
 */
#include <quill/marbel/Bridge.h>

#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

using namespace marbel;

namespace {

// One NaN or infinity refuses the whole list before the attribute is touched.
bool setReals(int face, const char* name, std::vector<double> reals) {
    return succeeds([&] {
        require(std::ranges::all_of(reals, [](double value) { return std::isfinite(value); }));
        setAttrib(kernel().get<Face>(face), *findAttDef(name), {MBL_FIELD_real, {}, std::move(reals)});
    });
}

/// The first field of the first attribute; empty without one.
MBL_field valuesOf(const Entity* entity, const AttDef* def) {
    const Attrib* attrib = entity ? firstAttrib(*entity, def) : nullptr;
    return attrib && !attrib->fields.empty() ? attrib->fields[0] : MBL_field();
}

// -1 covers both a missing entity and one without integers there, so callers can't tell these
// apart.
int jtTagOf(int entity, int attdef) {
    const std::vector<int> values = valuesOf(kernel().find(entity), as<AttDef>(kernel().find(attdef))).ints;
    return values.empty() ? -1 : values[0];
}

/// From metres to the units of the part that the entity belongs to.
double toPartUnits(Entity& entity) {
    // `obtainScaleToXt` leaves its argument alone when the body has no scale, so its result can be
    // ignored and 1 remains. A scale of 0.001 gives 1000, and 0.25 m comes out as 250.
    double scale = 1;
    JtXTBrepUtil::obtainScaleToXt(tagOf(bodyOf(&entity)), scale);
    require(scale > 0);
    return 1 / scale;
}

// `list` picks the member of `Contents` to gather. The tags collect in a local list, so a failure
// midway leaves `out` as it was. Nothing is merged: a tag given twice lists its entities twice.
template <class T> bool collect(const JtVec<int>& tags, std::vector<T*> Contents::* list, JtVec<int>& out) {
    return succeeds([&] {
        JtVec<int> all;
        for (int tag : tags)
            for (const Contents contents(kernel().get(tag)); const T* entity : contents.*list)
                all.push_back(entity->tag);
        out = std::move(all);
    });
}

} // namespace

namespace JtXTBrepUtil {

bool addXtFaceColor(int face, double red, double green, double blue) {
    return setReals(face, MB_ATT_colour, {red, green, blue});
}
bool addXtFaceTrans(int face, double translucency) {
    return setReals(face, MB_ATT_translucency, {translucency});
}

// Colours are clamped to 0..1, and translucency turns into its opposite: 0.25 gives an alpha of
// 0.75, none gives 1. On false, `rgba` is unchanged.
bool xtFaceColorCB(int face, float (&rgba)[4]) {
    const std::vector<double> colour = valuesOf(kernel().find(face), findAttDef(MB_ATT_colour)).reals;
    const std::vector<double> translucency =
        valuesOf(kernel().find(face), findAttDef(MB_ATT_translucency)).reals;
    // Must come before the transform, which writes as many floats as there are reals.
    if (colour.size() != 3) return false;
    const auto share = [](double value) { return float(std::clamp(value, 0., 1.)); };
    std::ranges::transform(colour, rgba, share);
    rgba[3] = translucency.empty() ? 1 : share(1 - translucency[0]);
    return true;
}

int jtFaceTagFromXtFace(int face, int attdef) { return jtTagOf(face, attdef); }
int jtEdgeTagFromXtEdge(int edge, int attdef) { return jtTagOf(edge, attdef); }

// Answers 0 if the definition can't be had.
int ensureAttdef(const char* name) {
    int tag = 0;
    succeeds([&] { tag = ownDefinition(name).tag; });
    return tag;
}

bool addXtIdenToXtIdx(int entity, int id) {
    return succeeds(
        [&] { setAttrib(kernel().get(entity), ownDefinition(MB_ATT_entityId), {MBL_FIELD_integer, {id}}); });
}

bool getFaceFromBody(const JtVec<int>& bodies, JtVec<int>& faces) {
    return collect(bodies, &Contents::faces, faces);
}
bool xtFace(JtXTBrep* brep, JtVec<int>& faces, bool) { return brep && brep->indexedFaceList(faces); }
bool xtEdge(JtXTBrep* brep, JtVec<int>& edges, bool) {
    JtVec<int> bodies;
    return brep && brep->getPart(bodies) && collect(bodies, &Contents::edges, edges);
}

bool obtainScaleToXt(int body, double& scale) {
    const std::vector<double> values = valuesOf(kernel().find(body), findAttDef(MB_ATT_scale)).reals;
    if (!values.empty()) scale = values[0];
    return !values.empty();
}

// The first body that has a scale decides; those after it aren't asked.
bool obtainScaleToXt(JtXTBrep* brep, double& scale) {
    JtVec<int> bodies;
    return brep && brep->getPart(bodies) &&
           std::ranges::any_of(bodies, [&](int body) { return obtainScaleToXt(body, scale); });
}

// The first face's scale serves for the whole list, so the faces should share their units. One
// face without triangles makes the answer false, though the others may already be in the mesh.
bool xtBrepFaceTess(const JtVec<int>& tags, JtTriStripSet* set, const JtXTBrep::XtBrepTessParams& params) {
    return succeeds([&] {
        require(set && !tags.empty());
        std::vector<Face*> faces;
        for (int tag : tags) faces.push_back(&kernel().get<Face>(tag));
        require(tessellate(faces, params, toPartUnits(*faces[0]), set->topoMesh()).empty());
    });
}

bool xtBrepEdgeTess(const JtVec<int>& tags, JtPolylineSet* set, const JtXTBrep::XtBrepTessParams& params,
                    bool) {
    return succeeds([&] {
        require(set && !tags.empty());
        const ScopedTopoMeshWrite lock(set->topoMesh());
        // Unlike faces, each edge is scaled by its own body. Its position in `tags` goes along
        // with its polyline.
        for (unsigned i = 0; i < tags.size(); ++i) {
            Edge& edge = kernel().get<Edge>(tags[i]);
            const std::vector<JtVec3f> points = tessellate(edge, params, toPartUnits(edge));
            require(points.size() > 1 &&
                    set->topoMesh()->addPrimitive(i, unsigned(points.size()), points[0].data()));
        }
    });
}

} // namespace JtXTBrepUtil
