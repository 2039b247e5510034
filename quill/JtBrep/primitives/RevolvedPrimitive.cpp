/*
 * Turns a section about the axis through revPoint along revDir, and supplies its bounds, walls,
 * circular edges and mesh rows. For a mesh, planCourse settles the angles of the stations once,
 * and addRow then carries each sample through those same turns, so that neighbouring rows match
 * point for point.
 */
#include <quill/JtBrep/primitives/LoopPrimitives.h>

#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

using Revolved = RevolvedPrimitive<double>;

bool Revolved::isEqual(const AecPrimitive& other) const {
    // Must come first: the cast below relies on the other one being revolved as well.
    if (!hasSameSection(other)) return false;
    const auto& twin = static_cast<const Revolved&>(other);
    return revPoint == twin.revPoint && revDir == twin.revDir && angle == twin.angle && capped == twin.capped;
}

// Around full circles, whatever the angle is
JtBox3d Revolved::circlesBox(const PrimFrame& placement) const {
    JtBox3d box;
    for (const JtVec3d& corner : outlineCorners()) {
        // A cube around each circle, larger than needed but right for an axis in any direction.
        const JtVec3d centre = placement.point(foot(corner)),
                      reach = length(radial(corner)) * JtVec3d(1, 1, 1);
        box.extend(centre - reach);
        box.extend(centre + reach);
    }
    return box;
}

SharedPtr<Surface<double>> Revolved::wallSurface(SharedPtr<XYZCurve<double>> curve) const {
    return make<SpunSurface<double>>(std::move(curve), revPoint, revDir, angle);
}

SharedPtr<XYZCurve<double>> Revolved::track(const JtVec3d& point) const {
    const double radius = length(radial(point));
    const bool onAxis = !(radius > 1e-15 * (length(point) + length(revPoint)));
    // Any direction will do that isn't along the axis. If x takes up half of the axis or more, y
    // can't be parallel to it.
    const JtVec3d any = std::abs(revDir[0]) < 0.5 ? JtVec3d(1, 0, 0) : JtVec3d(0, 1, 0);
    PrimFrame circle{onAxis ? any : radial(point), revDir, foot(point)};
    orthonormalizeFrame(circle);
    // A point on the axis still gets a curve over the same angle, with radius 0.
    return makeXYZCircle(circle, onAxis ? 0 : radius, angle);
}

double Revolved::bandArea(const JtVec3d& a, const JtVec3d& b) const {
    // The mean radius times the angle gives the mean path, and that times the length gives the
    // area. Radii of 1 and 3, half a turn and a length of 2 give 4 pi.
    return (length(radial(a)) + length(radial(b))) / 2 * angle * length(b - a);
}

SweptPrimitive::Course Revolved::planCourse(const std::vector<SampledLoop>& sampled, double chordTol,
                                            double angleTol) const {
    JtVec3d farthest;
    for (const SampledLoop& loop : sampled)
        for (const JtVec2d& point : loop.points)
            if (const JtVec3d out = radial(loops.planeFrame.point(point));
                dot(out, out) > dot(farthest, farthest))
                farthest = out;

    Course course;
    course.stations = arcSegmentCount(chordTol, angleTol, length(farthest), angle);
    // Three stations make two steps. At 300 degrees they would stand at 0, 150 and 300; six put
    // one every 60 degrees.
    if (course.stations == 3 && angle / 2 > fullTurn / 3)
        course.stations = 6; // three would hardly enclose anything
    // The first and the last station lie on the two ends of the angle, so there must be at least
    // two.
    for (unsigned i = 0; i < course.stations; ++i)
        course.turns.push_back(turnBy(i * angle / (course.stations - 1)));
    // True when the normal of the section points against the way in which its farthest point sets
    // off.
    course.backwards = loops.isArea && dot(loops.planeFrame.zAxis, cross(revDir, farthest)) < 0;
    course.onAxis = boxTolerance(circlesBox({}));
    return course;
}

void Revolved::addRow(const Course& course, const Sample& sample, PrimTessWorkspace& workspace) const {
    JtVec3d out = radial(sample.point);
    // On the axis the point has no outward direction of its own, and unit() would get a vector of
    // almost no length.
    if (!(length(out) > course.onAxis)) out = radial(sample.neighbour); // the side from which the curve comes
    const JtVec3d normal = unit(cross(sample.tangent, cross(revDir, unit(out))));
    for (const AxisTurn& turn : course.turns) workspace.add(turn.point(sample.point), turn.direction(normal));
}

} // namespace Jt
