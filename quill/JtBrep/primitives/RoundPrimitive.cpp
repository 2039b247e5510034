/*
 * Meshes, picks and describes primitives that have walls between two rims, leaving the shape of
 * the walls, rims and seams to virtual methods. Picking, surfaces and parameter curves all rely on
 * one numbering of faces, with the walls before the caps, so a change to it must be made in each
 * of them.
 */
#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

double RoundPrimitive::capsArea() const {
    if (!capped) return 0;
    double sum = 0;
    for (const End at : {start, end}) {
        const double outer = rimRadius(0, at), inner = isPipe() ? rimRadius(1, at) : 0;
        // Outer radius 2 and inner radius 1 give 3 pi for one cap.
        sum += halfTurn * (outer * outer - inner * inner);
    }
    return sum;
}

void RoundPrimitive::tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                                PrimTessMesh& mesh) const {
    const std::vector<JtVec3d>& points = workspace.scratchPoints;
    std::vector<JtVec3d>& normals = workspace.scratchNormals;
    workspace.clear();
    const unsigned columns = addWallGrid(0, chordTol, angleTol, workspace);
    if (isPipe()) {
        // The row length isn't kept, as the inner grid must have the same one as the outer for the
        // strips to join them.
        addWallGrid(1, chordTol, angleTol, workspace);
        // The inner wall fills the second half, as both grids are of one size. Its normals come as
        // those of the surface, which point into the material, and are turned towards the hollow.
        for (JtVec3d& normal : std::span(normals).last(normals.size() / 2)) normal = -normal;
        appendPipeWallStrips(columns, points, normals, mesh);
    } else {
        appendWallStrips(columns, points, normals, true, mesh);
    }
    if (!capped) return;
    (isPipe() ? appendAnnulusStripReversed : appendCapStripReversed)(columns, points, capFrame(start).zAxis,
                                                                     mesh);
    (isPipe() ? appendAnnulusStrip : appendCapStrip)(columns, points, capFrame(end).zAxis, mesh);
}

void RoundPrimitive::intersectRay(const PrimRay& ray, PrimRayHit& hit) const {
    beginPick(ray, hit);
    for (unsigned wall = 0; wall < numWalls(); ++wall) intersectWall(wall, ray, hit);
    // Has to stand before the caps are tried. Until then face 1 can only be the inner wall of a
    // pipe; without one, face 1 is the cap at the start, whose normal is already right.
    if (hit.face == 1) hit.normal = -hit.normal;
    for (const End at : {start, end})
        if (capped && canPickCap(at))
            intersectDisc(capFrame(at), rimRadius(0, at), isPipe() ? rimRadius(1, at) : 0,
                          int(numWalls() + at), ray, hit);
}

SharedPtr<Surface<double>> RoundPrimitive::faceSurface(unsigned face) const {
    require(face < numFaces(), JtSTATE);
    if (face < numWalls()) return wallSurface(face);
    const End at = End(face - numWalls());
    // The plane spans the outer circle even for a pipe; the hole comes from the second loop of the
    // face.
    return makeDiscPlane(capFrame(at), rimRadius(0, at));
}

SharedPtr<XYZCurve<double>> RoundPrimitive::edgeCurve(unsigned edge) const {
    require(edge < numEdges());
    // Three edges to a wall: edge 5 is 5 / 3 = 1 and 5 % 3 = 2, the end circle of the inner wall.
    const unsigned wall = edge / 3;
    if (edge % 3 == 1) return seam(wall);
    const End at = edge % 3 == 0 ? start : end;
    return makeXYZCircle(rimFrame(at), rimRadius(wall, at));
}

SharedPtr<UVCurve<double>> RoundPrimitive::coedgeUVCurve(unsigned face, unsigned loop,
                                                         unsigned coedge) const {
    coedgeIndex(face, loop, coedge); // for its checks
    // The sum may pass 3: with a start side of 3, coedge 1 asks for side 4, which makeUVSide wraps
    // to 0.
    if (face < numWalls()) return makeUVSide(wallSurface(face)->paramRange(), startSide() + coedge);
    // On a cap the loop number is also the wall number. The outer rim runs counter-clockwise and
    // the hole clockwise.
    return makeUVCircle(rimRadius(loop, End(face - numWalls())), loop == 0);
}

} // namespace Jt
