/*
 * Makes triangles of faces and polylines of edges. A face that has a mesh of its own is copied by
 * `addFacets`; for the others a `BodyMesher` fills the target, either one given by the caller or
 * the one the session keeps from the last call. Edges go through a spline and a curve sampler
 * instead. `roughTriangles` and `innerPoint` build on the face path to answer questions about
 * position.
 */
#include <quill/marbel/bridge/Tessellation.h>

#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Refusal.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <numeric>

namespace marbel {
namespace {

using Params = JtXTBrep::XtBrepTessParams;

// A limit that is off becomes 0, so further on it can't be told from one set to 0.
double valueOf(const Params::Limit& limit) { return limit.on ? limit.value : 0; }

void addFacets(const Face& face, unsigned group, double scale, const Jt::SharedPtr<JtTopoMesh>& target) {
    const Mesh& mesh = *face.mesh();
    std::vector<JtVec3f> points, normals;
    std::vector<unsigned> indices, starts;
    std::unordered_map<std::uint64_t, unsigned> known; // corners that agree in place and normal
    for (std::size_t i = 0; i < mesh.corners.size(); ++i) {
        // On a reversed face, corners 3, 4, 5 are taken as 5, 4, 3. This turns the winding to
        // agree with the normals, which are negated below.
        const std::size_t corner = face.surface.sense ? i : i - i % 3 + 2 - i % 3;
        // Point index in the upper half, normal index in the lower. Without normals per corner the
        // key is the running number, so no corners are shared.
        const std::uint64_t key = mesh.cornerNormals.empty() ? i
                                                             : std::uint64_t(mesh.corners[corner]) << 32 |
                                                                   unsigned(mesh.cornerNormals[corner]);
        const auto [entry, isNew] = known.try_emplace(key, unsigned(points.size()));
        if (isNew) {
            points.emplace_back(mesh.point(mesh.corners[corner]) * scale);
            normals.emplace_back(unit(mesh.normal(corner)) * (face.surface.sense ? 1 : -1));
        }
        if (i % 3 == 0) starts.push_back(unsigned(i));
        indices.push_back(entry->second);
    }
    if (indices.empty()) return;
    // The closing entry ends the last triangle: two triangles give 0, 3, 6, and their number is
    // one less than the entries.
    starts.push_back(unsigned(indices.size()));
    const ScopedTopoMeshWrite lock(target);
    unsigned first = 0;
    require(target->vtxRecPool()->addVtxRecords(unsigned(points.size()), first, points[0].data(),
                                                normals[0].data()));
    // The indices counted from 0 within this face, but its records begin at `first` in the shared
    // pool: with 100 there, 2 becomes 102.
    for (unsigned& index : indices) index += first;
    require(target->addPrimitives(group, unsigned(starts.size() - 1), starts.data(), indices.data()));
}

/// Levels of detail are meshed one after the other, and finding curves in the parameter planes takes longest.
Jt::BodyMesher& meshesOf(const std::vector<Face*>& faces, double scale) {
    Session& s = session();
    if (!faces.empty() && store().find(faces[0]->tag)) s.forgetLastMeshes(); // it may have been edited since
    // The mesher is reused only for the same faces at the same scale. It is replaced before its
    // key, so if building throws, the old pair still matches. The session owns it: the reference
    // holds until the next replacement.
    if (Session::FacesMeshed wanted{tagsOf(faces), scale}; !s.lastMeshes || s.lastMeshed != wanted) {
        s.lastMeshes = Jt::make<Jt::BodyMesher>(trimmedBodyOf(faces), scale);
        s.lastMeshed = std::move(wanted);
    }
    return *s.lastMeshes;
}

} // namespace

/// The engine takes absolute lengths as negative numbers.
JtBrepTessParams forEngine(const Params& params) {
    // A chord of 0.1 goes on as -0.1 if absolute, else as 0.1. The longest edge is negated in both
    // cases, so a negative one arrives positive and counts as relative.
    return JtBrepTessParams(float(valueOf(params.angle)),
                            float(params.absolute ? -valueOf(params.chord) : valueOf(params.chord)),
                            float(-valueOf(params.longestEdge)));
}

std::vector<Face*> tessellate(const std::vector<Face*>& faces, const Params& params, double scale,
                              const Jt::SharedPtr<JtTopoMesh>& mesh, Jt::BodyMesher* ahead) {
    std::vector<Face*> failed;
    // The mesher gets the whole list, even faces with meshes, because the numbers it returns index
    // `faces`. Faces with a mesh of their own are no failures, as they are added below. `scale`
    // isn't passed to `ahead`, which must have been made for the same one.
    if (!std::ranges::all_of(faces, &Face::mesh))
        for (std::uint32_t face : (ahead ? *ahead : meshesOf(faces, scale)).fill(mesh, forEngine(params)))
            if (!faces[face]->mesh()) failed.push_back(faces[face]);
    for (unsigned i = 0; i < faces.size(); ++i)
        if (faces[i]->mesh()) addFacets(*faces[i], i, scale, mesh);
    // Faces at the end without triangles would otherwise have no group.
    if (mesh->numFaceGroups() < faces.size()) mesh->setNumFaceGroups(unsigned(faces.size()));
    return failed;
}

std::vector<JtVec3f> tessellate(const Edge& edge, const Params& params, double scale) {
    const auto stretch = stretchOf(edge);
    require(stretch && stretch->from != stretch->to, MB_BROKEN_BODY);
    const Curve& curve = stretch->curve();
    // The curve is sampled with rising parameter; the points are reversed at the end if the edge
    // runs the other way.
    const Stretch rising = stretch->along(stretch->from < stretch->to);
    std::vector<Point> points;
    JtBox3d box;
    for (double t : rising.samples()) box.extend(points.emplace_back(curve.at(t)));
    // For a polyline these samples are the answer. For other curves they only give the box, and
    // the sampler replaces them.
    if (!stretch->shape->as<MBL_pline>()) {
        // Curves without an evaluator are fitted to within 1e-7 of their size: 5e-8 for a diagonal
        // of 0.5.
        const auto spline = curve.evaluator() ? curve.exactly(rising.from, rising.to)
                                              : curve.fitted(rising.from, rising.to, 1e-7 * box.diagonal());
        require(bool(spline), MB_NOT_SUPPORTED);
        JtParaXYZCurveTessellator<double> sampler(xyzCurveOf(*spline));
        const double longest = valueOf(params.longestEdge);
        sampler.angularTol = valueOf(params.angle);
        // The curve isn't scaled yet, so absolute limits are brought back to its units: 0.1 at a
        // scale of 1000 becomes 0.0001. Relative ones are parts of the diagonal.
        sampler.chordalTol = valueOf(params.chord) * (params.absolute ? 1 / scale : box.diagonal());
        // A negative length is a part of the diagonal: -0.1 with a diagonal of 0.5 gives 0.05.
        sampler.lengthTol = longest * (longest > 0 ? 1 / scale : -box.diagonal());
        sampler.curve->tessellate(&sampler);
        points.assign(sampler.points.begin(), sampler.points.end());
    }
    if (stretch->to < stretch->from) std::ranges::reverse(points);
    std::vector<JtVec3f> scaled;
    for (const Point& p : points) scaled.emplace_back(p * scale);
    return scaled;
}

std::vector<Point> roughTriangles(const std::vector<Face*>& faces, double chord) {
    const auto mesh = Jt::make<JtTopoMesh>();
    // The failed faces aren't looked at: they simply add no points, and the result may be empty.
    tessellate(faces, {.chord = {true, chord}, .angle = {true, 0.35}}, 1, mesh);
    Jt::Array<unsigned> corners;
    mesh->appendTriangles(0, mesh->numPrims(), corners);
    std::vector<Point> points;
    for (const unsigned corner : corners)
        points.emplace_back(JtVec3f::from(&mesh->vtxRecPool()->arrays().coords[std::size_t(corner) * 3]));
    return points;
}

/// The middle of the largest triangle lies well inside.
Point innerPoint(Face& face) {
    const std::vector<Point> corners = roughTriangles({&face});
    require(!corners.empty(), MB_BROKEN_BODY);
    Point middle;
    // Below zero, so that even a triangle without area is taken. The cross product gives twice the
    // area, which is enough to compare.
    double largest = -1;
    for (const Point* p = corners.data(); p != corners.data() + corners.size(); p += 3)
        if (const double area = length(cross(p[1] - p[0], p[2] - p[0])); area > largest)
            largest = area, middle = (p[0] + p[1] + p[2]) * (1. / 3);
    if (face.mesh()) return middle;
    // The middle of a flat triangle lies off a curved surface, so the point is moved onto it. On a
    // mesh the triangle is the face itself.
    const Surface& surface = face.surface.shape()->surface();
    return surface.at(surface.nearest(middle));
}

} // namespace marbel
