#pragma once

#include <quill/tarn/base/Vectors.h>

#include <numbers>

namespace Jt {

inline constexpr double halfTurn = std::numbers::pi, fullTurn = 2 * halfTurn, quarterTurn = halfTurn / 2;

/// Where a primitive stands: a right-handed frame.
struct PrimFrame {
    JtVec3d xAxis{1, 0, 0};
    JtVec3d zAxis{0, 0, 1};
    JtVec3d origin;

    JtVec3d yAxis() const { return cross(zAxis, xAxis); }

    // From the frame's own coordinates to those that it is given in, and back
    JtVec3d direction(const JtVec3d& d) const { return d[0] * xAxis + d[1] * yAxis() + d[2] * zAxis; }
    JtVec3d direction(const JtVec2d& d) const { return d[0] * xAxis + d[1] * yAxis(); }
    JtVec3d point(const JtVec3d& p) const { return origin + direction(p); }
    JtVec3d point(const JtVec2d& p) const { return origin + direction(p); }
    PrimFrame placed(const PrimFrame& inner) const {
        return {direction(inner.xAxis), direction(inner.zAxis), point(inner.origin)};
    }
    JtVec3d localDirection(const JtVec3d& d) const { return {dot(d, xAxis), dot(d, yAxis()), dot(d, zAxis)}; }
    JtVec3d localPoint(const JtVec3d& p) const { return localDirection(p - origin); }

    PrimFrame raised(double height) const { return {xAxis, zAxis, origin + height * zAxis}; }
    PrimFrame turnedOver() const { return {xAxis, -zAxis, origin}; }

    bool operator==(const PrimFrame&) const = default;
};

bool isUnitVector(const JtVec3d& v);
bool isValidFrame(const PrimFrame& frame); ///< unit axes at a right angle
/// The z axis keeps its direction, the x axis gives way. Axes that span no plane leave a zero x axis.
void orthonormalizeFrame(PrimFrame& frame);

/// Around the block from -radius to radius along x and y, and from `bottom` to `top` along z.
JtBox3d blockBox(const PrimFrame& frame, double radius, double bottom, double top);

/// A turn about a line, counter-clockwise seen from the tip of its unit direction.
struct AxisTurn {
    JtVec3d axisPoint, axisDir;
    double cosine = 1, sine = 0;

    JtVec3d foot(const JtVec3d& p) const { return axisPoint + dot(p - axisPoint, axisDir) * axisDir; }
    JtVec3d direction(const JtVec3d& d) const;
    JtVec3d point(const JtVec3d& p) const;
    PrimFrame frame(const PrimFrame& f) const;
};

} // namespace Jt
