/*
 * Shifts and stretches the knots of NURBS surfaces whose parameter ranges are very unequal,
 * leaving degrees and control points alone. The change goes into a map, new = old * scale + offset
 * for each direction, by which curves in the parameter plane can follow; scaleCurve() does the
 * stretching part of that.
 */
#include <quill/JtBrep/conversion/EvenParameters.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/CurvePieces.h>

namespace quill {

using namespace Jt;

std::vector<double> evenKnots(const double* given, std::size_t count, double& offset, double& scale) {
    const double low = given[0], width = given[count - 1] - low;
    // Put as a negation so that a width that is no number is refused too, along with zero and
    // negative ones.
    if (!(width > 0) || !std::isfinite(width)) throwStdException(JtSTATE);
    scale = std::exp2(-std::ilogb(width));
    // Knots from 5 to 15 have width 10, so scale is 1/8 and offset -0.625; they then run from 0 to
    // 1.25.
    offset = -low * scale;
    std::vector<double> knots(given, given + count);
    for (double& knot : knots) knot = (knot - low) * scale;
    return knots;
}

SharedPtr<Surface<double>> withEvenKnots(const NURBSSurface<double>& surface, UVReparam<double>& map) {
    int degree[2], count[2], dimension;
    const double *given[2], *points;
    surface.getInternals(degree[0], degree[1], count[0], count[1], given[0], given[1], points, dimension);
    std::vector<double> knots[2];
    for (int d = 0; d < 2; ++d)
        knots[d] = evenKnots(given[d], std::size_t(degree[d] + count[d] + 1), map.offset[d], map.scale[d]);
    const auto moved = make<NURBSSurface<double>>();
    moved->set(degree[0], degree[1], count[0], count[1], knots[0].data(), knots[1].data(), points, dimension);
    return moved;
}

SharedPtr<Surface<double>> unlessEven(const Surface<double>& surface, UVReparam<double>& map) {
    const auto* nurbs = as<NURBSSurface<double>>(&surface);
    if (!nurbs) return {};
    const UVBox<double> range = surface.paramRange();
    const auto [low, high] = std::minmax({range.width(), range.height()});
    // Ranges of 1 and 1000 come out as 1 and about 1.95, each direction having its own scale. When
    // null is returned, the map is left untouched.
    return high > 100 * low && low > 0 ? withEvenKnots(*nurbs, map) : nullptr;
}

/// A circle stays none when its directions grow differently.
void scaleCurve(SharedPtr<UVCurve<double>>& curve, const JtVec2d& factors) {
    if (factors == JtVec2d(1, 1)) return;
    if (const auto circle = as<UVCircle<double>>(curve); circle && factors[0] != factors[1]) {
        double range[2];
        circle->getParamRange(range);
        const JtVec2d x = circle->radius * circle->refDir;
        // Unequal factors make an ellipse of it, so an arc in NURBS form takes its place first.
        // Its second axis is the first turned by a right angle, to the side that the winding
        // tells.
        curve = nurbsArc(circle->center, x, JtVec2d(-x[1], x[0]) * (circle->winding ? 1 : -1), range[0],
                         range[1]);
    }
    curve->scale(factors);
}

} // namespace quill
