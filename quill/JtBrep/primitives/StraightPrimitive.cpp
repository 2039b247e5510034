/*
 * Computes the measures, geometry, mesh and ray hits of round bodies with straight walls, where
 * the radius changes with height by a constant slope. An inner wall has a radius of its own but
 * shares the slope. The radii of all queries come from rimRadius, and mesh and ray hits share
 * normalTowards, so the two agree on shading.
 */
#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

double StraightPrimitive::rimRadius(unsigned wall, End at) const {
    // With radius 3, height 4 and slope -0.5 the end rim has radius 3 - 2 = 1.
    return (wall ? innerRadius : radius) + (at == end ? height * _slope : 0);
}

JtBox3d StraightPrimitive::boundingBox() const {
    return blockBox(frame, std::max(radius, rimRadius(0, end)), 0, height);
}

double StraightPrimitive::area() const {
    double sum = capsArea();
    // Half the sum of both circumferences times the slant height: radii 3 and 0 with height 4 and
    // slope -0.75 give π * 3 * 4 * 1.25 = 15π.
    for (unsigned wall = 0; wall < numWalls(); ++wall)
        sum += halfTurn * (rimRadius(wall, start) + rimRadius(wall, end)) * height * std::hypot(1, _slope);
    return sum;
}

SharedPtr<Surface<double>> StraightPrimitive::wallSurface(unsigned wall) const {
    return makeSurface<Cylinder<double>>(frame, {{0, 0}, {fullTurn, height}}, rimRadius(wall, start));
}

SharedPtr<Surface<double>> ConePrimitive<double>::wallSurface(unsigned) const {
    return makeSurface<Cone<double>>(frame, {{0, 0}, {fullTurn, height}}, radius, semiAngle);
}

SharedPtr<XYZCurve<double>> StraightPrimitive::seam(unsigned wall) const {
    return makeXYZLine(frame.point(JtVec3d(rimRadius(wall, start), 0, 0)),
                       frame.point(JtVec3d(rimRadius(wall, end), 0, height)));
}

JtVec3d StraightPrimitive::normalTowards(const JtVec2d& out) const {
    return frame.direction(unit(JtVec3d(out[0], out[1], -_slope)));
}

unsigned StraightPrimitive::addWallGrid(unsigned wall, double chordTol, double angleTol,
                                        PrimTessWorkspace& workspace) const {
    // Both walls step by the widest outer rim, so their vertices lie at the same angles.
    const double widest = std::max(rimRadius(0, start), rimRadius(0, end));
    for (const JtVec2d& out : circleAngleTable(chordTol, angleTol, widest))
        for (const End at : {start, end})
            workspace.add(rimFrame(at).point(rimRadius(wall, at) * out), normalTowards(out));
    return 2;
}

// Where the distance from the axis equals the radius at that height. A cone has its rims, a cylinder doesn't.
void StraightPrimitive::intersectWall(unsigned wall, const PrimRay& ray, PrimRayHit& hit) const {
    const JtVec3d p = frame.localPoint(ray.start), d = frame.localDirection(ray.direction);
    const bool isCone = kind() == PrimKind::cone;
    // The wall's radius at the height where the ray starts, and its change along the ray. The
    // roots solve x² + y² = (r + t * dr)².
    const double r = rimRadius(wall, start) + _slope * p[2], dr = _slope * d[2];
    for (const double t :
         QuadraticRoots(d[0] * d[0] + d[1] * d[1] - dr * dr, 2 * (p[0] * d[0] + p[1] * d[1] - r * dr),
                        p[0] * p[0] + p[1] * p[1] - r * r)) {
        const JtVec3d q = p + t * d;
        if (!(isCone ? q[2] >= 0 && q[2] <= height : q[2] > 0 && q[2] < height)) continue;
        const JtVec2d out(q[0], q[1]);
        // At the apex the way out has no length to divide by, so the axis serves as the normal.
        const bool atApex = isCone && dot(out, out) * (1 + _slope * _slope) < 1e-15;
        offerHit(ray, t, atApex ? frame.zAxis : normalTowards(unit(out)), int(wall), hit);
    }
}

} // namespace Jt
