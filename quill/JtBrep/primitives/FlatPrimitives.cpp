/*
 * Works out corners, faces, edges, meshes and curves for a box between two parallel rectangles,
 * and for flat circular sheets. The box rests on corner(): tables give the corners of a face or an
 * edge, and faceFrame() makes a plane from three of them. Surface and UV curves of a face share
 * that plane, so a change to it moves both. Sheets place circles of radiusOf() in their frame and
 * leave the strips to the mesh builders.
 */
#include <quill/JtBrep/primitives/FlatPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {
namespace {

// With the top above the base, x crossed with the direction to `beside` points out of the solid:
// for face 0 that is x crossed with up, or minus y. The strips zigzag and are wound to match, so
// the two orders have to change together.
constexpr struct {
    unsigned origin, alongX, beside; // the corners that span its plane
    unsigned strip[4];
} boxFaces[] = {{0, 1, 4, {4, 0, 5, 1}}, {1, 2, 5, {5, 1, 6, 2}}, {2, 3, 6, {6, 2, 7, 3}},
                {3, 0, 7, {7, 3, 4, 0}}, {0, 3, 1, {3, 2, 0, 1}}, {4, 5, 7, {7, 4, 6, 5}}};

constexpr unsigned cornersOfEdge[12][2] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6},
                                           {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};

} // namespace

// Box

using Box = GeneralBoxPrimitive<double>;

Box::GeneralBoxPrimitive(const PrimFrame& frame_, double topX, double topY, double topZ, double xBase,
                         double yBase, double xTop, double yTop, bool capped_)
    : AnalyticPrimitive(PrimKind::box, frame_, capped_, xBase > 0 && yBase > 0 && xTop > 0 && yTop > 0),
      topOrigin(topX, topY, topZ), xBaseSize(xBase), yBaseSize(yBase), xTopSize(xTop), yTopSize(yTop) {}

// Corner 6 is right and back, so it lies at (xTopSize, yTopSize) in the frame. The top's offset is
// added afterwards because the frame must not turn it.
JtVec3d Box::corner(unsigned index) const {
    require(index < 8);
    const bool top = index >= 4, right = index % 4 == 1 || index % 4 == 2, back = index % 4 >= 2;
    const JtVec2d size = top ? JtVec2d(xTopSize, yTopSize) : JtVec2d(xBaseSize, yBaseSize);
    return frame.point(JtVec2d(right ? size[0] : 0, back ? size[1] : 0)) + (top ? topOrigin : JtVec3d());
}

// The z axis isn't made unit: its length is the sine of the angle between the two edges, and
// yAxis() inherits that length.
PrimFrame Box::faceFrame(unsigned face) const {
    const JtVec3d origin = corner(boxFaces[face].origin), x = unit(corner(boxFaces[face].alongX) - origin);
    return {x, cross(x, unit(corner(boxFaces[face].beside) - origin)), origin};
}

JtBox3d Box::boundingBox() const {
    JtBox3d box;
    for (unsigned i = 0; i < 8; ++i) box.extend(corner(i));
    return box;
}

double Box::area() const {
    double sum = 0;
    for (unsigned face = 0; face < numFaces(); ++face) {
        const auto& [a, b, c, d] = boxFaces[face].strip;
        // In strip order a and d are opposite, as are b and c. On a unit square, diagonals (1, 0,
        // -1) and (1, 0, 1) have a cross product of length 2, so the area is 1.
        sum += 0.5 * length(cross(corner(d) - corner(a), corner(c) - corner(b))); // of its diagonals
    }
    return sum;
}

void Box::tessellate(double, double, PrimTessWorkspace&, PrimTessMesh& mesh) const {
    for (unsigned face = 0; face < numFaces(); ++face) {
        const JtVec3d normal = faceFrame(face).zAxis;
        for (const unsigned index : boxFaces[face].strip) {
            // Taken before the vertex is added, so the count is the number of the vertex to come.
            mesh.indices.push_back(mesh.numVertices());
            mesh.addVertex(corner(index), normal, true);
        }
        mesh.endStrip(4);
        mesh.endFace(1);
    }
}

SharedPtr<Surface<double>> Box::faceSurface(unsigned face) const {
    require(face < numFaces(), JtSTATE);
    const PrimFrame plane = faceFrame(face);
    return make<Plane<double>>(plane.xAxis, plane.zAxis, plane.origin);
}

SharedPtr<XYZCurve<double>> Box::edgeCurve(unsigned edge) const {
    require(edge < numEdges());
    return makeXYZLine(corner(cornersOfEdge[edge][0]), corner(cornersOfEdge[edge][1]));
}

SharedPtr<UVCurve<double>> Box::coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const {
    const unsigned* ends = cornersOfEdge[coedgeEdge(face, loop, coedge)];
    const bool reversed = isCoedgeReversed(face, loop, coedge);
    const PrimFrame plane = faceFrame(face);
    // Dividing by the squared length s of the y axis gives the multiple of that axis that reaches
    // the corner: with s = 0.8 and a corner 4 across, 3.2 / 0.64 = 5, and 5 * 0.8 = 4.
    const double ySquared = dot(plane.zAxis, plane.zAxis); // below 1 on a slanted side
    const auto parameters = [&](unsigned index) {
        const JtVec3d local = plane.localPoint(corner(index));
        return JtVec2d(local[0], ySquared > 0 ? local[1] / ySquared : 0);
    };
    return makeUVLine(parameters(ends[reversed]), parameters(ends[!reversed]));
}

// Disk and ring

void CircularSheet::tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                               PrimTessMesh& mesh) const {
    workspace.clear();
    // The table depends on the outer radius for both circles, which gives them equally many
    // points. The annulus builder splits the list in half and relies on that, and on the outer
    // circle being first.
    for (unsigned edge = 0; edge < numEdges(); ++edge)
        for (const JtVec2d& out : circleAngleTable(chordTol, angleTol, outerRadius))
            workspace.scratchPoints.push_back(frame.point(radiusOf(edge) * out));
    (innerRadius > 0 ? appendAnnulusStrip : appendCapStrip)(1, workspace.scratchPoints, frame.zAxis, mesh);
}

void CircularSheet::intersectRay(const PrimRay& ray, PrimRayHit& hit) const {
    beginPick(ray, hit);
    intersectDisc(frame, outerRadius, innerRadius, 0, ray, hit);
}

SharedPtr<Surface<double>> CircularSheet::faceSurface(unsigned face) const {
    require(face == 0);
    return makeDiscPlane(frame, outerRadius);
}

SharedPtr<XYZCurve<double>> CircularSheet::edgeCurve(unsigned edge) const {
    require(edge < numEdges());
    return makeXYZCircle(frame, radiusOf(edge));
}

SharedPtr<UVCurve<double>> CircularSheet::coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const {
    return makeUVCircle(radiusOf(coedgeEdge(face, loop, coedge)), loop == 0);
}

} // namespace Jt
