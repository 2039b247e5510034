/*
 * Checks and repairs frames, bounds blocks that stand in them, and turns vectors, points and
 * frames about an axis. Turns build on direction(), which needs a unit axis.
 */
#include <quill/JtBrep/primitives/PrimFrame.h>

#include <quill/JtBrep/geometry/Frame.h>

namespace Jt {

// Allows a few roundings; a NaN length fails.
bool isUnitVector(const JtVec3d& v) { return std::abs(length(v) - 1) < 1e-15; }

bool isValidFrame(const PrimFrame& frame) {
    return isUnitVector(frame.xAxis) && isUnitVector(frame.zAxis) &&
           std::abs(dot(frame.xAxis, frame.zAxis)) <= 1e-14;
}

void orthonormalizeFrame(PrimFrame& frame) {
    // Parallel axes that are oblique differ by their rounding, which would give the x axis any direction.
    if (length(cross(unit(frame.zAxis), unit(frame.xAxis))) < 1e-15) frame.xAxis = {};
    // Calls the overload for two vectors, not itself.
    orthonormalizeFrame(frame.zAxis, frame.xAxis);
}

JtBox3d blockBox(const PrimFrame& frame, double radius, double bottom, double top) {
    JtBox3d box;
    for (const double x : {-radius, radius})
        for (const double y : {-radius, radius})
            for (const double z : {bottom, top}) box.extend(frame.point(JtVec3d(x, y, z)));
    return box;
}

JtVec3d AxisTurn::direction(const JtVec3d& d) const {
    // Only the part across the axis turns: a quarter turn about z takes (1, 0, 2) to (0, 1, 2).
    const JtVec3d along = dot(d, axisDir) * axisDir, across = d - along;
    return along + cosine * across + sine * cross(axisDir, across);
}

JtVec3d AxisTurn::point(const JtVec3d& p) const {
    // Turning about the foot keeps the point's height along the axis.
    const JtVec3d centre = foot(p);
    return centre + direction(p - centre);
}

PrimFrame AxisTurn::frame(const PrimFrame& f) const {
    return {direction(f.xAxis), direction(f.zAxis), point(f.origin)};
}

} // namespace Jt
