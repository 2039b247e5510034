/*
 * Holds what all primitives made of curve loops share, the mesh of a flat region, and the
 * primitive that is just such a region. Points pass through two frames: the plane of the loops
 * first, then the placement. For a mesh the loops are sampled, scaled to the unit square and
 * triangulated there, and the strips that come back refer to the samples, from which the vertices
 * are made.
 */
#include <quill/JtBrep/primitives/LoopPrimitives.h>

#include <quill/JtBrep/geometry/Surface.h>
#include <quill/JtBrep/polygons/PVRegion.h>
#include <quill/JtBrep/primitives/MeshBuilders.h>

namespace Jt {

// What all sections share

LoopPrimitive::LoopPrimitive(PrimLoopList loops_, const PrimFrame& placement, bool sound)
    : loops(std::move(loops_)), placementFrame(placement) {
    // The parameter has been moved from by now, so the checks must read the member.
    require(sound && isValidLoopList(loops) && isValidFrame(loops.planeFrame));
}

bool LoopPrimitive::hasSameSection(const AecPrimitive& other) const {
    // Another kind raises instead of comparing unequal, and the cast below relies on that.
    require(other.kind() == kind(), JtSTATE);
    const auto& twin = static_cast<const LoopPrimitive&>(other);
    return loops == twin.loops && placementFrame == twin.placementFrame;
}

std::vector<JtVec3d> LoopPrimitive::outlineCorners() const {
    std::vector<JtVec3d> corners;
    // Only the first loop counts, so a box around these corners holds the other loops as long as
    // they lie inside it. The four corners of a curve's box enclose the curve, and still do after
    // any placement, though not tightly.
    for (const PrimCurve& curve : loops.curveLists.front()) {
        const JtBox3d box = uvCurveBox3(*curve);
        for (const double u : {box.min[0], box.max[0]})
            for (const double v : {box.min[1], box.max[1]})
                corners.push_back(loops.planeFrame.point(JtVec2d(u, v)));
    }
    return corners;
}

// A curve at a time: every export asks for it, and a few bytes of a file can stand for thousands of samples.
double LoopPrimitive::enclosedArea(const std::function<void(const JtVec2d&, const JtVec2d&)>& chord) const {
    PrimTessWorkspace workspace;
    double sum = 0;
    for (const PrimCurveList& list : loops.curveLists) {
        JtVec2d first, end;
        list.front()->getEndPoints(first, end);
        for (const PrimCurve& curve : list) {
            const std::vector<JtVec2d> points = sampleLoop(0.003, halfTurn / 12, workspace, {curve}).points;
            for (std::size_t i = 1; i < points.size(); ++i) {
                // Adds up a fan of triangles from the loop's first point. A unit square gives 0.5
                // + 0.5, and a hole of 0.5 by 0.5 that runs the other way takes off 0.25, which
                // leaves 0.75. The sign of the whole only tells which way the outline runs, so it
                // is dropped at the end.
                sum += polygonSignedArea(std::array{first, points[i - 1], points[i]});
                if (chord) chord(points[i - 1], points[i]);
            }
        }
    }
    return std::abs(sum);
}

// The mesh of an area

namespace {

/// Each axis by itself, with a margin. False when the points lie on a line along one of them.
bool normalizeToUnitSquare(PVLoops<double>& polygons) {
    JtBox3d box;
    for (const auto& polygon : polygons)
        for (const JtVec2d& p : polygon) box.extend(JtVec3d(p[0], p[1], 0));
    const JtVec3d size = box.extent();
    for (auto& polygon : polygons)
        for (JtVec2d& p : polygon)
            for (int i = 0; i < 2; ++i) {
                // Coordinates end up between 0.01 / 1.02 and 1.01 / 1.02. Without any extent along
                // an axis this is 0 / 0, and the NaN is what the next line catches; the polygons
                // are then half converted and of no more use.
                p[i] = ((p[i] - box.min[i]) / size[i] + 0.01) / 1.02;
                if (!std::isfinite(p[i])) return false;
            }
    return true;
}

} // namespace

// `vertices` and `polygons` must stay parallel, as the triangulator's references are looked up in
// the former. Only the polygons are mirrored and scaled; the mesh gets the sampled points
// themselves.
void appendArea(const std::vector<SampledLoop>& sampled, const PrimFrame& plane, bool reverse,
                PrimTessMesh& mesh) {
    struct Vertex {
        JtVec2d point;
        bool isCorner;
    };
    std::vector<std::vector<Vertex>> vertices;
    PVLoops<double> polygons;
    for (const SampledLoop& loop : sampled) {
        auto& own = vertices.emplace_back();
        auto& polygon = polygons.emplace_back();
        // Leaves out the last sample of each curve, where the next curve starts. Starts of 0, 5
        // and 9 keep the samples 0 to 3 and 5 to 7.
        for (std::size_t curve = 0; curve + 1 < loop.curveStarts.size(); ++curve)
            for (unsigned i = loop.curveStarts[curve]; i + 1 < loop.curveStarts[curve + 1]; ++i) {
                const JtVec2d& p = loop.points[i];
                own.push_back({p, i == loop.curveStarts[curve]});
                polygon.emplace_back(p[0], reverse ? -p[1] : p[1]); // as it looks from the face's side
            }
        require(own.size() >= 3);
        own.back().isCorner = true;
    }

    std::vector<std::uint32_t> ends{0};
    std::vector<PVLoopPoint> references;
    // A region without width leaves no references and the single 0 in `ends`, so the face is still
    // closed below, with 0 strips.
    if (normalizeToUnitSquare(polygons)) pvTriangulateRegion(polygons, ends, references);
    for (const PVLoopPoint& reference : references) {
        const Vertex& vertex = vertices[reference.loop][reference.point];
        // Has to precede addVertex(): the count before it is the index of the new vertex.
        mesh.indices.push_back(mesh.numVertices());
        mesh.addVertex(plane.point(vertex.point), reverse ? -plane.zAxis : plane.zAxis, vertex.isCorner);
    }
    for (std::size_t strip = 1; strip < ends.size(); ++strip) mesh.endStrip(ends[strip] - ends[strip - 1]);
    mesh.endFace(ends.size() - 1);
}

// The primitive

using Area = AreaPrimitive<double>;

JtBox3d Area::boundingBox() const {
    JtBox3d box;
    for (const JtVec3d& corner : outlineCorners()) box.extend(placementFrame.point(corner));
    return box;
}

void Area::tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                      PrimTessMesh& mesh) const {
    appendArea(sampleLoops(loops, chordTol, angleTol, workspace), placementFrame.placed(loops.planeFrame),
               workspace.reverseFaces, mesh);
}

unsigned Area::numFaceLoops(unsigned face) const {
    require(face == 0);
    return numLoops();
}

unsigned Area::numLoopCoedges(unsigned face, unsigned loop) const {
    require(loop < numFaceLoops(face));
    return unsigned(loops.curveLists[loop].size());
}

unsigned Area::coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const {
    require(face == 0);
    return loops.curveGlobalIndex(loop, coedge);
}

unsigned Area::coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const {
    // With a single face no edge is shared, so edges and coedges have the same numbers.
    return coedgeIndex(face, loop, coedge);
}

SharedPtr<Surface<double>> Area::faceSurface(unsigned face) const {
    require(face == 0);
    // Given in the plane of the loops, without the placement that the box and the mesh include.
    return capPlane(loops, loops.planeFrame, false);
}

SharedPtr<XYZCurve<double>> Area::edgeCurve(unsigned edge) const {
    return profileEdgeCurve(*loops.curve(edge), loops.planeFrame);
}

SharedPtr<UVCurve<double>> Area::coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const {
    return loops.curve(coedgeIndex(face, loop, coedge));
}

} // namespace Jt
