/*
 * Handles the cross-sections of primitives: it numbers their curves across lists, checks that
 * chains join, samples them, and lays them in space as cap planes and edge curves. placedCurve is
 * the step from the plane into space that sampling and edges share. It keeps the parameters, so
 * what the sampler finds on the placed copy can be evaluated on the flat original.
 */
#include <quill/JtBrep/primitives/PrimLoopList.h>

#include <quill/JtBrep/geometry/NurbsCurves.h>
#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {
namespace {

SharedPtr<XYZCurve<double>> placedNurbs(const NURBSUVCurve<double>& curve, const PrimFrame& plane) {
    int degree = 0, count = 0, dimension = 0;
    const double *knots = nullptr, *flat = nullptr;
    curve.getInternals(degree, count, knots, flat, dimension);
    std::vector<double> values;
    for (int i = 0; i < count; ++i, flat += dimension) {
        // Rational values hold the point already multiplied by its weight, so the origin must be
        // too. The values (6, 8, 2) give 2 * origin + direction(6, 8), which is twice the placed
        // point (3, 4), with weight 2.
        const double weight = dimension == 3 ? flat[2] : 1;
        const JtVec3d p = weight * plane.origin + plane.direction(JtVec2d::from(flat));
        values.insert(values.end(), p.data(), p.data() + 3);
        if (dimension == 3) values.push_back(weight);
    }
    const auto placed = make<NURBSXYZCurve<double>>();
    // One coordinate more than in the plane: 3 values for each point without weights, 4 with them.
    placed->set(degree, count, knots, values.data(), dimension + 1);
    return placed;
}

/// The same points at the same parameters
SharedPtr<XYZCurve<double>> placedCurve(const UVCurve<double>& curve, const PrimFrame& plane) {
    if (const auto* nurbs = as<NURBSUVCurve<double>>(&curve)) return placedNurbs(*nurbs, plane);
    double range[2];
    curve.getParamRange(range);
    if (const auto* line = as<UVLine<double>>(&curve))
        return make<XYZLine<double>>(plane.point(line->start()), plane.direction(line->dir()), range[0],
                                     range[1]);
    const auto* circle = as<UVCircle<double>>(&curve);
    require(circle, JtNOT_SUPPORTED);
    // In space a circle has no winding flag; one that runs clockwise becomes one about the
    // opposite axis, with the same start direction and range.
    return make<XYZCircle<double>>(plane.direction(circle->refDir),
                                   circle->winding ? plane.zAxis : -plane.zAxis, plane.point(circle->center),
                                   circle->radius, range[0], range[1]);
}

} // namespace

unsigned PrimLoopList::numCurves() const {
    std::size_t count = 0;
    for (const PrimCurveList& list : curveLists) count += list.size();
    return unsigned(count);
}

// Takes off the size of each list it passes. With lists of 3 and 2 curves, number 4 becomes 1 in
// list 1. Empty lists are skipped, and a number past the end raises.
PrimLoopList::Place PrimLoopList::locateCurve(unsigned number) const {
    for (unsigned list = 0; list < curveLists.size(); ++list) {
        if (number < curveLists[list].size()) return {list, number};
        number -= unsigned(curveLists[list].size());
    }
    throwStdException(JtARGUMENT);
}

// The inverse of locateCurve: with lists of 3 and 2 curves, index 1 of list 1 gives 3 + 1 = 4.
unsigned PrimLoopList::curveGlobalIndex(unsigned list, unsigned index) const {
    require(list < curveLists.size() && index < curveLists[list].size());
    for (unsigned before = 0; before < list; ++before) index += unsigned(curveLists[before].size());
    return index;
}

// The reference points into curveLists, so it lasts only until that list is changed.
const PrimCurve& PrimLoopList::curve(unsigned number) const {
    const Place place = locateCurve(number);
    return curveLists[place.list][place.index];
}

double boxTolerance(const JtBox3d& box) {
    // Grows with the distance from the origin as well as with the size, since both decide how
    // coarse the coordinates are. A centre 5 away and a diagonal of 5 give 1e-14. A box that
    // nothing has extended gets a fixed value.
    return box.valid() ? 1e-15 * (length(box.centre()) + box.diagonal()) : 1.0000000000000002e-14;
}

bool pointsCoincide(const JtVec2d& a, const JtVec2d& b, double tolerance) {
    return dot(a - b, a - b) <= tolerance * tolerance;
}

JtBox3d uvCurveBox3(const UVCurve<double>& curve) {
    JtVec2d min, max;
    curve.getBBox(min, max);
    return {{min[0], min[1], 0}, {max[0], max[1], 0}};
}

bool isConnectedCurveList(const PrimCurveList& curves, bool closed) {
    JtBox3d box;
    for (const PrimCurve& curve : curves) {
        // The loops below use the curves without a check, so a null one must end the matter here.
        if (!curve) return false;
        box.extend(uvCurveBox3(*curve));
    }
    // Must come before front() and subspan(1), which both need at least one curve.
    if (curves.empty()) return false;
    const double tolerance = boxTolerance(box);
    JtVec2d first, reached;
    curves.front()->getEndPoints(first, reached);
    for (const PrimCurve& curve : std::span(curves).subspan(1)) {
        JtVec2d start, end;
        curve->getEndPoints(start, end);
        if (!pointsCoincide(reached, start, tolerance)) return false;
        reached = end;
    }
    // A single curve counts as closed when its own ends meet.
    return !closed || pointsCoincide(reached, first, tolerance);
}

bool isValidLoopList(const PrimLoopList& loops) {
    const auto& lists = loops.curveLists;
    const auto isClosed = [](const PrimCurveList& list) { return isConnectedCurveList(list, true); };
    if (loops.isArea) return !lists.empty() && std::all_of(lists.begin(), lists.end(), isClosed);
    // A profile whose ends meet is refused, as it would have to be given as an area.
    return lists.size() == 1 && isConnectedCurveList(lists[0], false) && !isClosed(lists[0]);
}

SampledLoop sampleLoop(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                       const PrimCurveList& curves) {
    JtParaXYZCurveTessellator<double>& sampler = workspace.sampler;
    // An angle is held between 0 and half a turn; a negative chord tolerance counts as 0.
    sampler.angularTol = std::max(0.0, std::min(halfTurn, angleTol));
    sampler.chordalTol = std::max(0.0, chordTol);
    SampledLoop loop;
    loop.curveStarts.push_back(0);
    for (const PrimCurve& curve : curves) {
        // The sampler works on curves in space, so the curve is laid into the default frame just
        // to find its parameters. Points and tangents then come from the flat curve.
        sampler.curve = placedCurve(*curve, {});
        sampler.curve->tessellate(&sampler);
        require(sampler.params.size() >= 2, JtSTATE);
        for (const double t : sampler.params) {
            UVCurveDerivs<double> at;
            curve->evaluateDerivatives(t, at);
            loop.points.push_back(at.point);
            loop.tangents.push_back(at.first);
        }
        // Each entry is both the end of one curve and the start of the next: curves of 5 and 3
        // samples give 0, 5, 8.
        loop.curveStarts.push_back(unsigned(loop.points.size()));
    }
    return loop;
}

std::vector<SampledLoop> sampleLoops(const PrimLoopList& loops, double chordTol, double angleTol,
                                     PrimTessWorkspace& workspace) {
    std::vector<SampledLoop> sampled;
    for (const PrimCurveList& list : loops.curveLists)
        sampled.push_back(sampleLoop(chordTol, angleTol, workspace, list));
    return sampled;
}

// About its first point, so that a small loop far from the origin keeps its sign.
double polygonSignedArea(std::span<const JtVec2d> points) {
    double twice = 0;
    for (std::size_t i = 2; i < points.size(); ++i) {
        const JtVec2d a = points[i - 1] - points[0], b = points[i] - points[0];
        // For (0, 0), (1, 0), (1, 1), which run counter-clockwise, this adds 0 * 1 - 1 * 1 = -1,
        // so the area is -0.5. Fewer than three points give 0.
        twice += a[1] * b[0] - a[0] * b[1];
    }
    return twice / 2;
}

SharedPtr<Surface<double>> capPlane(const PrimLoopList& loops, const PrimFrame& plane, bool reverse) {
    JtBox3d box;
    for (const PrimCurveList& list : loops.curveLists)
        for (const PrimCurve& curve : list) box.extend(uvCurveBox3(*curve));
    // Turning the plane over negates y, so the limits swap as well: 1 to 4 becomes -4 to -1.
    const double low = reverse ? -box.max[1] : box.min[1], high = reverse ? -box.min[1] : box.max[1];
    return makeSurface<Plane<double>>(reverse ? plane.turnedOver() : plane,
                                      {{box.min[0], low}, {box.max[0], high}});
}

SharedPtr<XYZCurve<double>> profileEdgeCurve(const UVCurve<double>& curve, const PrimFrame& plane) {
    double range[2];
    curve.getParamRange(range);
    // Lines and circles must start at parameter 0 and have some length in it; only NURBS curves
    // may have another range.
    require(as<NURBSUVCurve<double>>(&curve) || (range[0] == 0 && range[1] > 0), JtSTATE);
    return placedCurve(curve, plane);
}

// Mirrors a copy in y, to match the turned plane, and then swaps its ends. A counter-clockwise
// quarter about 0 from (1, 0) to (0, 1) becomes a clockwise one from (1, 0) to (0, -1), and
// finally runs from (0, -1) to (1, 0). The curve passed in stays as it was.
PrimCurve reversedCapCurve(const PrimCurve& curve) {
    const PrimCurve copy = curve.clone();
    copy->scale({1, -1});
    if (auto* circle = as<UVCircle<double>>(copy.get())) { // scaling moves its centre only
        circle->refDir[1] = -circle->refDir[1];
        circle->winding = !circle->winding;
    }
    copy->reverse();
    return copy;
}

} // namespace Jt
