/*
 * Sweeps a flat section of curve loops along a path into one wall per curve, with a cap at both
 * ends if asked for. Mesh and topology are derived separately from the same loops. Faces count the
 * walls first, then the start cap and the end cap; edges count the curves at the start, then the
 * tracks left by their end points, then the curves at the end. The topology methods all rest on
 * this numbering, so a change to it has to reach each of them.
 */
#include <quill/JtBrep/primitives/LoopPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

// Caps need a section that encloses an area; an open one is sound only without them.
SweptPrimitive::SweptPrimitive(const PrimLoopList& section, const PrimFrame& placement, bool capped_,
                               bool sound)
    : LoopPrimitive(section, placement, sound && (section.isArea || !capped_)), capped(capped_),
      _curves(section.numCurves()) {}

double SweptPrimitive::area() const {
    double walls = 0;
    // The walls are summed as a side effect while the enclosed area is worked out, so walls may be
    // read only after this call.
    const double cap = enclosedArea([&](const JtVec2d& a, const JtVec2d& b) {
        walls += bandArea(loops.planeFrame.point(a), loops.planeFrame.point(b));
    });
    return capped ? walls + 2 * cap : walls;
}

// Mesh

void SweptPrimitive::tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                                PrimTessMesh& mesh) const {
    const std::vector<SampledLoop> sampled = sampleLoops(loops, chordTol, angleTol, workspace);
    const Course course = planCourse(sampled, chordTol, angleTol);
    for (const SampledLoop& loop : sampled) {
        const bool isBoundary = &loop == &sampled.front();
        // The first loop is the boundary. It is turned when its area is positive, a hole when its
        // area isn't. A backwards course turns once more, and two turns cancel.
        const bool wrongWay = loops.isArea && (polygonSignedArea(loop.points) > 0) == isBoundary;
        for (std::size_t curve = 0; curve + 1 < loop.curveStarts.size(); ++curve)
            appendWall(course, loop, curve, wrongWay != course.backwards, workspace, mesh);
    }
    if (!capped) return;
    appendArea(sampled, placementFrame.placed(loops.planeFrame), !course.backwards, mesh);
    appendArea(sampled, placementFrame.placed(endPlane()), course.backwards, mesh);
}

// Each curve has vertices of its own, so that normals break where two meet.
void SweptPrimitive::appendWall(const Course& course, const SampledLoop& loop, std::size_t curve, bool turned,
                                PrimTessWorkspace& workspace, PrimTessMesh& mesh) const {
    const PrimFrame& plane = loops.planeFrame;
    std::vector<JtVec3d>&points = workspace.scratchPoints, &normals = workspace.scratchNormals;
    workspace.clear();
    for (unsigned i = loop.curveStarts[curve], end = loop.curveStarts[curve + 1]; i < end; ++i) {
        // The last sample has no next one and looks back instead, so a curve needs at least two
        // samples.
        const JtVec2d& neighbour = loop.points[i + 1 < end ? i + 1 : i - 1];
        addRow(course,
               {plane.point(loop.points[i]), plane.direction(loop.tangents[i]), plane.point(neighbour)},
               workspace);
        if (!turned) continue;
        // Only the row just added is turned; the rows before it have had their turn.
        std::reverse(points.end() - course.stations, points.end());
        std::reverse(normals.end() - course.stations, normals.end());
    }
    for (JtVec3d& point : points) point = placementFrame.point(point);
    for (JtVec3d& normal : normals) normal = placementFrame.direction(turned ? -normal : normal);
    appendWallStrips(course.stations, points, normals, false, mesh);
}

// Topology. The cap at the start runs through each list backwards.

unsigned SweptPrimitive::numFaceLoops(unsigned face) const {
    require(face < numFaces());
    return face < _curves ? 1 : unsigned(loops.curveLists.size());
}

unsigned SweptPrimitive::numLoopCoedges(unsigned face, unsigned loop) const {
    require(loop < numFaceLoops(face));
    return face < _curves ? 4 : unsigned(loops.curveLists[loop].size());
}

unsigned SweptPrimitive::coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const {
    require(coedge < numLoopCoedges(face, loop));
    if (face < _curves) return 4 * face + coedge;
    // Walls take four numbers each, so with 3 curves the start cap begins at 12 and the end cap at
    // 15.
    return (4 + face - _curves) * _curves + loops.curveGlobalIndex(loop, coedge);
}

unsigned SweptPrimitive::coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const {
    const unsigned count = numLoopCoedges(face, loop), atEnd = _curves + numTracks();
    require(coedge < count);
    if (face == _curves) return loops.curveGlobalIndex(loop, count - 1 - coedge);
    if (face > _curves) return atEnd + loops.curveGlobalIndex(loop, coedge);
    const auto [list, index] = loops.locateCurve(face);
    // The last curve of a closed list ends on the track where the first begins. With curves 0 to 3
    // in one loop, wall 3 lies between tracks 7 and 4, where an open chain would go on to 8.
    const bool closes = loops.isArea && index + 1 == loops.curveLists[list].size();
    const unsigned edges[] = {face, _curves + (closes ? face - index : face + 1), atEnd + face,
                              _curves + face};
    return edges[coedge];
}

bool SweptPrimitive::isCoedgeReversed(unsigned face, unsigned loop, unsigned coedge) const {
    require(face < numFaces());
    if (face >= _curves) return face == _curves;
    require(loop == 0 && coedge < 4);
    // The curve at the end and the near track are walked backwards, which closes the ring of four.
    return coedge >= 2;
}

SharedPtr<Surface<double>> SweptPrimitive::faceSurface(unsigned face) const {
    require(face < numFaces());
    if (face < _curves) return wallSurface(edgeCurve(face));
    return face == _curves ? capPlane(loops, loops.planeFrame, true) : capPlane(loops, endPlane(), false);
}

SharedPtr<XYZCurve<double>> SweptPrimitive::edgeCurve(unsigned edge) const {
    require(edge < numEdges());
    if (edge < _curves) return profileEdgeCurve(*loops.curve(edge), loops.planeFrame);
    const unsigned vertex = edge - _curves;
    if (vertex >= numTracks()) return profileEdgeCurve(*loops.curve(vertex - numTracks()), endPlane());
    JtVec2d start, end;
    // An open chain has one track more than it has curves; that one starts from the end of the
    // last curve.
    loops.curve(std::min(vertex, _curves - 1))->getEndPoints(start, end);
    return track(loops.planeFrame.point(vertex < _curves ? start : end));
}

SharedPtr<UVCurve<double>> SweptPrimitive::coedgeUVCurve(unsigned face, unsigned loop,
                                                         unsigned coedge) const {
    const unsigned edge = coedgeEdge(face, loop, coedge);
    if (face == _curves) return reversedCapCurve(loops.curve(edge));
    if (face > _curves) return loops.curveLists[loop][coedge];
    double range[2];
    loops.curve(face)->getParamRange(range);
    // The sides are laid on a box that starts at 0, so the curve's parameters have to start there
    // too.
    require(range[0] == 0, JtSTATE);
    return makeUVSide({{0, 0}, {range[1], extent()}}, coedge);
}

} // namespace Jt
