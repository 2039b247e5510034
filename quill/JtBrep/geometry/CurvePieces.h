#pragma once

#include <quill/JtBrep/geometry/NURBSSurface.h>

namespace Jt {

/// The stretch of a line, circle, ellipse or NURBS curve from one parameter to another, as a curve of its own
/// whose parameter rises; backwards when `to` is the smaller. Null for other curves and for an empty stretch
/// of a NURBS curve.
SharedPtr<XYZCurve<double>> pieceOf(const XYZCurve<double>& curve, double from, double to);
SharedPtr<UVCurve<double>> pieceOf(const UVCurve<double>& curve, double from, double to);

/// The part of a surface over a rectangle of its parameters, as one over 0 to 1. `part` comes out as it was
/// cut, which may be at a knot beside. Null for an empty one.
SharedPtr<NURBSSurface<double>> pieceOf(const NURBSSurface<double>& surface, UVBox<double>& part);

/// The same surface over a period that begins at t; that comes out as a knot which lies beside. Null for one
/// that doesn't close in that direction, or begins there already.
SharedPtr<NURBSSurface<double>> beginningAt(const NURBSSurface<double>& surface, int direction, double& t);

/// The same points the other way round, over the same parameters.
SharedPtr<NURBSXYZCurve<double>> reversed(const NURBSXYZCurve<double>& curve);

/// centre + x cos t + y sin t for t from `from` to `to`, at most a full turn, as a rational quadratic over 0
/// to 1 with a span for each quarter turn, unless their number is given.
SharedPtr<NURBSXYZCurve<double>> nurbsArc(const JtVec3d& centre, const JtVec3d& x, const JtVec3d& y,
                                          double from, double to, int spans = 0);
SharedPtr<NURBSUVCurve<double>> nurbsArc(const JtVec2d& centre, const JtVec2d& x, const JtVec2d& y,
                                         double from, double to);

} // namespace Jt
