/*
 * Finds for each face of a B-rep the triangle set that lies on it, so that the face can take that
 * set's look. computeBrepColorFromShape first asks setsByFaceGroups, which trusts mesh groups
 * numbered like the faces once spot checks agree. Faces left at -1 then get a point from
 * innerPoint, and the set nearest to it wins. The functions at the end gather the shapes of a node
 * graph and their materials, and list a shape with several parents once.
 */
#include <quill/tarn/precise/JtBrepColors.h>

#include <quill/JtBrep/conversion/SurfaceChart.h>
#include <quill/tarn/mesh/search/NearestAtom.h>
#include <quill/tarn/precise/JtBrep.h>

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

namespace {

using Outline = std::vector<JtVec2d>;

/// The chords of a loop in the parameter plane. Raises for curves without data.
Outline outlineOf(const JtBrep& brep, const JtBrepLoop* loop, const Jt::Surface<double>& surface) {
    // Coedges follow each other, so the point where two meet stands here twice; that chord has no
    // length and crosses nothing. A coedge with neither kind of curve is left out, and a straight
    // chord bridges its gap.
    Outline outline;
    for (int c = 0; c < brep.numCoedgesOnLoop(loop); ++c) {
        const JtBrepCoedge* const coedge = brep.coedge(loop, c);
        const JtBrepUVCurve* const held = brep.uvCurve(coedge->uvCurveIndex());
        const JtBrepXYZCurve* const inSpace =
            brep.edge(coedge) ? brep.xyzCurve(brep.edge(coedge)->xyzCurveIndex()) : nullptr;
        Jt::SharedPtr<const Jt::UVCurve<double>> curve = held ? held->ulpGeometry() : nullptr;
        double range[2];
        // Without a parameter curve the edge's curve is projected onto the surface. The flag picks
        // the ends: for a range of 0 to 5 a reversed coedge runs from 5 to 0, so the outline keeps
        // its direction.
        if (!curve && inSpace && inSpace->getParamRange(range))
            curve = quill::SurfaceChart(surface).project(
                *inSpace->ulpGeometry(), range[coedge->isXYZReversed()], range[!coedge->isXYZReversed()],
                surface.box().diagonal());
        if (!curve) continue;
        JtVec<double> own;
        curve->getGrevilleParams(own);
        curve->getParamRange(range);
        // Two Greville parameters mean two control points, hence a straight line that one chord
        // gives exactly. Other curves get 64 chords.
        const int steps = own.size() == 2 && Jt::as<Jt::NURBSUVCurve<double>>(curve.get()) ? 1 : 64;
        for (int i = 0; i <= steps; ++i)
            curve->evaluate(std::lerp(range[0], range[1], double(i) / steps), outline.emplace_back());
    }
    return outline;
}

/// The middle of the widest stretch that the face has on the line through the middle of its first loop.
bool innerPlace(const std::vector<Outline>& outlines, JtVec2d& uv) {
    // Needs at least one outline. With an outer square from 0 to 4 and a hole from 1 to 2 on the
    // line, the crossings 0, 1, 2, 4 give stretches of 1 and 2, and v becomes 3.
    Jt::UVBox<double> box;
    for (const JtVec2d& p : outlines.front()) box.extend(p);
    uv[0] = (box.min[0] + box.max[0]) / 2;
    std::vector<double> crossings;
    for (const Outline& outline : outlines)
        for (std::size_t i = 0; i < outline.size(); ++i) {
            // The modulo closes the outline from its last point to its first.
            const JtVec2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
            const double v = std::lerp(a[1], b[1], (uv[0] - a[0]) / (b[0] - a[0]));
            // A point right on the line counts as beyond it, so passing through a corner gives one
            // crossing and touching it none or two. Each closed outline thus adds an even number.
            // A chord along the line divides by zero above, but fails this test.
            if ((a[0] < uv[0]) != (b[0] < uv[0]) && std::isfinite(v)) crossings.push_back(v);
        }
    std::ranges::sort(crossings);
    double widest = 0;
    // Sorted crossings alternate between entering and leaving the face, so the step of 2 skips
    // holes and gaps.
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
        if (const double width = crossings[i + 1] - crossings[i]; width > widest) {
            widest = width;
            uv[1] = crossings[i] + width / 2;
        }
    return widest > 0;
}

bool hasCornerAt(const JtTopoMesh& mesh, const Jt::FaceGroup& group, const JtVec3d& point, double near) {
    // Coordinates lie flat, three to a vertex: corner 5 starts at index 15.
    const auto& coords = mesh.vtxRecPool()->arrays().coords;
    for (unsigned p = 0, count = mesh.numPrims(group.number); p < count; ++p)
        for (unsigned corner : mesh.primIndices(group.firstPrim + p))
            if (length(JtVec3d(JtVec3f::from(&coords[3 * std::size_t(corner)])) - point) <= near) return true;
    return false;
}

/// Meshes that were made of this B-rep have each face as a group. That is quick, and tells faces apart that
/// coincide. Empty when the groups are something else.
JtVec<int> setsByFaceGroups(const JtBrep& brep, const Jt::SharedPtrVec<const JtTriStripSet>& sets) {
    const JtBox3d box = brep.geometryBox();
    // The tolerance grows with the distance from the origin too, as float rounding does: a
    // diagonal of 10 with its centre 90 away gives 0.01.
    const double near = box.valid() ? 1e-4 * (box.diagonal() + length(box.centre())) : 0;
    JtVec<int> setOfFace(brep.numFaces(), -1);
    for (std::size_t s = Jt::firstOfLatest(sets, setOfFace.size()); s < sets.size(); ++s) {
        const Jt::SharedPtr<JtTopoMesh> mesh = sets[s] ? sets[s]->topoMesh() : nullptr;
        if (!mesh) continue;
        for (const Jt::FaceGroup& group : mesh->faceGroups()) {
            if (mesh->numPrims(group.number) == 0) continue;
            // The number must be a face index that no other group has claimed. Otherwise the
            // groups mean something else, and the whole result is dropped.
            if (group.number >= setOfFace.size() || std::exchange(setOfFace[group.number], int(s)) >= 0)
                return {};
            // Spot check: the first edge of the face must start at a corner of its group. A face
            // without loop or curve yields null along this chain and goes unchecked.
            const JtBrepEdge* const edge =
                brep.edge(brep.coedge(brep.loop(brep.face(int(group.number)), 0), 0));
            const JtBrepXYZCurve* const curve = edge ? brep.xyzCurve(edge->xyzCurveIndex()) : nullptr;
            if (JtVec3d start, end;
                curve && curve->getEndPoints(start, end) && !hasCornerAt(*mesh, group, start, near))
                return {};
        }
    }
    // More than half of the faces must have a set: of 10 faces, 4 without one are accepted, 5 are
    // not.
    return 2 * std::ranges::count(setOfFace, -1) < brep.numFaces() ? setOfFace : JtVec<int>();
}

} // namespace

// A face without loops gets the middle of the parameter range. With loops there must be a stretch
// inside them.
bool JtBrep::innerPoint(const JtBrepFace* face, JtVec3d& point) const {
    const JtBrepSurface* const held = face ? surface(face->surfaceIndex()) : nullptr;
    if (!held || !held->ulpGeometry()) return false;
    try {
        const Jt::Surface<double>& geometry = *held->ulpGeometry();
        const Jt::UVBox<double> range = geometry.paramRange();
        std::vector<Outline> outlines;
        for (int l = 0; l < numLoopsOnFace(face); ++l)
            outlines.push_back(outlineOf(*this, loop(face, l), geometry));
        JtVec2d uv = (range.min + range.max) * 0.5;
        if (!outlines.empty() && !innerPlace(outlines, uv)) return false;
        // Outlines may reach past the surface's parameter range, so the place is clamped before it
        // is evaluated.
        geometry.evaluate(range.clamp(uv), point);
        return true;
    } catch (const Jt::StdException&) {
        return false;
    }
}

bool JtBrep::computeBrepColorFromShape(const Jt::SharedPtrVec<const JtTriStripSet>& sets,
                                       JtVec<int>& setOfFace) const {
    setOfFace.assign(_faces.size(), -1);
    // An empty answer leaves every face at -1 for the search below.
    if (const JtVec<int> byGroups = setsByFaceGroups(*this, sets); !byGroups.empty()) setOfFace = byGroups;
    for (int f = 0; f < numFaces() && !sets.empty(); ++f) {
        if (setOfFace[f] >= 0) continue;
        JtVec3d point;
        if (!innerPoint(face(f), point)) continue;
        float least = std::numeric_limits<float>::max();
        // A distance of 0 ends the search, and on a tie the earlier set stays.
        for (std::size_t s = 0; s < sets.size() && least > 0; ++s)
            if (float distance;
                sets[s] && Jt::nearestDistance(*sets[s], point, distance) && distance < least) {
                least = distance;
                setOfFace[f] = int(s);
            }
    }
    return true;
}

namespace Jt {

// Goes backwards until every face has been seen. With two faces and sets for faces 0, 1, 0, 1 it
// stops at index 2.
std::size_t firstOfLatest(const SharedPtrVec<const JtTriStripSet>& sets, std::size_t numFaces) {
    std::vector<bool> seen(numFaces);
    for (std::size_t s = sets.size(), missing = numFaces; s-- > 0;) {
        const SharedPtr<JtTopoMesh> mesh = sets[s] ? sets[s]->topoMesh() : nullptr;
        if (!mesh) continue;
        for (const FaceGroup& group : mesh->faceGroups()) {
            if (mesh->numPrims(group.number) == 0) continue;
            // A repeat before all faces are seen gives 0, so setsByFaceGroups meets the same
            // repeat and gives up as well.
            if (group.number >= numFaces || seen[group.number]) return 0;
            seen[group.number] = true;
            --missing;
        }
        if (missing == 0) return s;
    }
    return 0;
}

bool nearestDistance(const JtShape& shape, const JtVec3d& point, float& distance) {
    // The local pointer keeps the mesh alive while its tree is searched.
    const SharedPtr<JtTopoMesh> mesh = shape.topoMesh();
    return mesh && nearestDistance(mesh->boxTree(), JtVec3f(point), distance);
}

void collectShapeNodes(JtNode& root, const JtType& type, SharedPtrVec<JtShape>& shapes) {
    std::unordered_set<const JtNode*> seen;
    for (std::vector<JtNode*> open{&root}; !open.empty();) {
        JtNode* const node = open.back();
        open.pop_back();
        // Only nodes with several parents need remembering: one with a single parent is reached
        // again only through a shared ancestor, which stops here.
        if (node->numParents() > 1 && !seen.insert(node).second) continue;
        if (node->isA(type)) shapes.emplace_back(as<JtShape>(node));
        const int count = as<JtRangeLOD>(node) ? std::min(node->numChildren(), 1) : node->numChildren();
        // Pushed last to first, so that the stack gives children back in their order.
        for (int i = count; i-- > 0;) open.push_back(node->child(i));
    }
}

void AttrUtil::ExtractMaterialTSSList(JtNode& node, SharedPtrVec<const JtTriStripSet>& sets,
                                      SharedPtrVec<Material>& materials) {
    SharedPtrVec<JtShape> shapes;
    collectShapeNodes(node, JtTriStripSet::classTypeID(), shapes);
    // Both lists are refilled in step: materials[i] belongs to sets[i], and a null keeps the
    // place.
    sets.clear();
    materials.clear();
    for (const SharedPtr<JtShape>& shape : shapes) {
        sets.push_back(as<JtTriStripSet>(shape));
        materials.emplace_back(firstAttribute<Material>(*shape));
    }
}

} // namespace Jt
