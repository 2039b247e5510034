/*
 * Builds straight and circular NURBS curves, resetting the result first so that refused input
 * leaves null.
 */
#include <quill/tarn/precise/JtBrepGeometry.h>

#include <quill/JtBrep/geometry/CurvePieces.h>

#include <numbers>

void JtBrepNURBSXYZCurve::constructLinearSegment(const JtVec3d& start, const JtVec3d& end,
                                                 Jt::SharedPtr<JtBrepNURBSXYZCurve>& out) {
    out.reset();
    if (!std::isfinite(length(end - start))) return;
    // Degree 1 with clamped knots: parameter 0 gives the start, 0.5 the middle, 1 the end.
    const double knots[] = {0, 0, 1, 1}, points[] = {start[0], start[1], start[2], end[0], end[1], end[2]};
    out = Jt::make<JtBrepNURBSXYZCurve>();
    out->set(1, 2, knots, points, 3);
}

void JtBrepNURBSXYZCurve::constructCircularArc(const JtVec3d& start, const JtVec3d& centre,
                                               const JtVec3d& normal, double sweep,
                                               Jt::SharedPtr<JtBrepNURBSXYZCurve>& out) {
    out.reset();
    const JtVec3d x = start - centre, y = length(x) * unit(cross(normal, x));
    // This turns away a zero, infinite or NaN radius; the 1e-9 lets a rounded full turn pass.
    if (std::isnormal(length(y)) && sweep > 0 && sweep <= 2 * std::numbers::pi + 1e-9)
        out = Jt::make<JtBrepNURBSXYZCurve>(Jt::nurbsArc(centre, x, y, 0, sweep));
}
