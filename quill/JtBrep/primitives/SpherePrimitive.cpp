/*
 * Computes area, exact geometry, mesh vertices and ray hits for the part of a sphere between two
 * latitudes, which are angles from the plane across the frame's z axis. The constructor hands its
 * test of radius and angles to the base class, and the other methods use these values without
 * testing them again. Mesh vertices and ray hits both take their normal straight out from the
 * centre.
 */
#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

using Zone = SpherePrimitive<double>;

Zone::SpherePrimitive(const PrimFrame& frame_, double radius_, double from, double to, bool capped_)
    : RoundPrimitive(PrimKind::sphere, frame_, capped_,
                     radius_ > 0 && from >= -quarterTurn && to > from && to <= quarterTurn),
      radius(radius_), startAngle(from), endAngle(to) {}

// The wall's area depends only on radius and height: radius 2 with heights -2 to 2 gives 2π * 2 *
// 4 = 16π.
double Zone::area() const { return fullTurn * radius * (heightOf(end) - heightOf(start)) + capsArea(); }

SharedPtr<Surface<double>> Zone::wallSurface(unsigned) const {
    return makeSurface<Sphere<double>>(frame, {{0, startAngle}, {fullTurn, endAngle}}, radius);
}

SharedPtr<XYZCurve<double>> Zone::seam(unsigned) const {
    const JtVec3d toStart = frame.direction(JtVec3d(std::cos(startAngle), 0, std::sin(startAngle)));
    // Turning about -y takes x towards z, so the arc climbs from the start latitude to the end.
    return makeXYZCircle({toStart, -frame.yAxis(), frame.origin}, radius, endAngle - startAngle);
}

unsigned Zone::addWallGrid(unsigned, double chordTol, double angleTol, PrimTessWorkspace& workspace) const {
    const std::vector<JtVec2d> latitudes = arcAngleTable(startAngle, endAngle, chordTol, angleTol, radius);
    for (const JtVec2d& out : circleAngleTable(chordTol, angleTol, radius))
        for (const JtVec2d& up : latitudes) {
            const JtVec3d normal = frame.direction(JtVec3d(up[0] * out[0], up[0] * out[1], up[1]));
            workspace.add(frame.origin + radius * normal, normal);
        }
    return unsigned(latitudes.size());
}

void Zone::intersectWall(unsigned, const PrimRay& ray, PrimRayHit& hit) const {
    const JtVec3d p = ray.start - frame.origin, d = ray.direction;
    for (const double t : QuadraticRoots(dot(d, d), 2 * dot(p, d), dot(p, p) - radius * radius)) {
        const JtVec3d q = p + t * d;
        const double h = dot(q, frame.zAxis);
        // At a pole the height isn't tested, since rounding may put a hit there slightly beyond
        // the radius.
        if ((reachesPole(start) || h >= heightOf(start)) && (reachesPole(end) || h <= heightOf(end)))
            offerHit(ray, t, q * (1 / radius), 0, hit);
    }
}

} // namespace Jt
