/*
 * Holds the data of lines, circles and NURBS curves and converts them to and from core curves.
 * Setters mostly store what they get, and toCoreCurve decides later whether circle and NURBS data
 * describe a curve, with null as the answer if they don't. getEndPoints goes through that
 * conversion, so it fails for such data. fromCoreCurve goes the opposite way and picks the start
 * of a circle with care, so that converting it back gives the same circle where possible.
 */
#include <quill/advprim/_VorAdvPrimCurve.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/NurbsCurves.h>
#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <climits>
#include <cmath>

using namespace quill;

namespace {

// Goes from the public class down to the one with the data, which is right as long as the object
// really is an Own. The const_cast lets getters and setters share dataOf, so a getter must take
// care not to write through it.
template <class Own, class Public> Own& own(const Public* curve) {
    return static_cast<Own&>(const_cast<Public&>(*curve));
}
_VorAdvPrimLine& dataOf(const VorAdvPrimLine* line) { return own<_VorAdvPrimLine>(line); }
_VorAdvPrimCircle& dataOf(const VorAdvPrimCircle* circle) { return own<_VorAdvPrimCircle>(circle); }
_VorAdvPrimNURBSCurve& dataOf(const VorAdvPrimNURBSCurve* curve) { return own<_VorAdvPrimNURBSCurve>(curve); }

// Notes the pointer for the call before testing it, so a refused call shows up too. On null the
// old point stays.
template <class Curve>
int setPoint(const Curve* curve, const char* setter, const char* name, const double* given, JtVec2d& point) {
    Call call(curve, Curve::className, setter);
    if (call) call.array(name, 2, given);
    if (!given) {
        post(VorInfo::VorWARN, Curve::className, "::", setter, "()\n", "NULL pointer argument detected.\n");
        return call.status(0);
    }
    point = JtVec2d::from(given);
    return call.status(1);
}

// A null out yields 0 without a message; the other results of the same call are still delivered.
int givePoint(Call& call, const char* name, double* out, const JtVec2d& point) {
    if (call) call.outArray(name, 2, out);
    if (out) std::copy_n(point.data(), 2, out);
    return out ? 1 : 0;
}

// Moves by single representable steps, up or down with the sign of places: 1.0 with 1 gives
// 1.0000000000000002. With 0 the loop body doesn't run, which matters because 0 * HUGE_VAL is NaN.
double nudged(double number, int places) {
    for (int i = 0; i < std::abs(places); ++i) number = std::nextafter(number, places * HUGE_VAL);
    return number;
}

// A chain has to meet to the last digits, so the start that merely lies nearest could open one that was
// closed. Among its neighbours is the one that gives this very circle again.
JtVec2d startOf(const Jt::UVCircle<double>& circle, double parameter) {
    JtVec2d nearest;
    circle.evaluate(parameter, nearest);
    // toCoreCurve starts its circles at parameter 0, so the search can pay off just for a circle
    // that starts there as well.
    if (parameter != 0) return nearest;
    const JtVec2d about = circle.radius * circle.refDir;
    // Tries up to 25 points, the unmoved one first, then those up to 2 steps away in either
    // coordinate.
    for (const int u : {0, -1, 1, -2, 2})
        for (const int v : {0, -1, 1, -2, 2}) {
            const JtVec2d start = circle.center + JtVec2d(nudged(about[0], u), nudged(about[1], v)),
                          out = start - circle.center;
            // These are the length and direction that toCoreCurve will compute from the stored
            // points, hence the exact comparison. If no candidate fits, the nearest point has to
            // do.
            if (length(out) == circle.radius && unit(out) == circle.refDir) return start;
        }
    return nearest;
}

} // namespace

int VorAdvPrimCurve::getEndPoints(double startPt[2], double endPt[2]) const {
    Call call(this, className, "getEndPoints");
    JtVec2d start, end;
    const Jt::PrimCurve core = part()->toCoreCurve();
    // Without a core curve both points keep their initial 0 and are still written below, while the
    // status becomes 0.
    if (core) core->getEndPoints(start, end);
    // Uses & and not &&, so that one null pointer doesn't keep the other point from being written.
    const int given = givePoint(call, "startPt", startPt, start) & givePoint(call, "endPt", endPt, end);
    return call.status(core ? given : 0);
}

VorEntityPtr<VorAdvPrimCurve> _VorAdvPrimCurve::fromCoreCurve(const Jt::UVCurve<double>& core) {
    if (const auto* line = Jt::as<Jt::UVLine<double>>(&core))
        return new _VorAdvPrimLine(line->start(), line->end());
    if (const auto* circle = Jt::as<Jt::UVCircle<double>>(&core)) {
        double range[2];
        circle->getParamRange(range);
        // The sign of the angle carries the winding: a range from 0 to 1.5 without winding becomes
        // -1.5, which toCoreCurve turns back into the same pair.
        return new _VorAdvPrimCircle(circle->center, startOf(*circle, range[0]),
                                     (circle->winding ? 1 : -1) * (range[1] - range[0]));
    }
    const auto* nurbs = Jt::as<Jt::NURBSUVCurve<double>>(&core);
    if (!nurbs) return nullptr;
    int degree = 0, count = 0, dimension = 0;
    const double *knots = nullptr, *points = nullptr;
    nurbs->getInternals(degree, count, knots, points, dimension);
    // Held by a pointer of its own while it is filled; the returned pointer takes its reference
    // before this one lets go.
    const VorEntityPtr<VorAdvPrimNURBSCurve> curve = new _VorAdvPrimNURBSCurve(degree, count);
    curve->setKnots(knots);
    curve->setControlPoints(points, dimension);
    return curve.get();
}

// Line

Jt::PrimCurve _VorAdvPrimLine::toCoreCurve() const { return Jt::make<Jt::UVLine<double>>(startPt, endPt); }

int VorAdvPrimLine::setStartPt(const double startPt[2]) {
    return setPoint(this, "setStartPt", "startPt", startPt, dataOf(this).startPt);
}

int VorAdvPrimLine::setEndPt(const double endPt[2]) {
    return setPoint(this, "setEndPt", "endPt", endPt, dataOf(this).endPt);
}

int VorAdvPrimLine::getInternals(double startPt[2], double endPt[2]) const {
    Call call(this, className, "getInternals");
    return call.status(givePoint(call, "startPt", startPt, dataOf(this).startPt) &
                       givePoint(call, "endPt", endPt, dataOf(this).endPt));
}

// Circle

Jt::PrimCurve _VorAdvPrimCircle::toCoreCurve() const {
    // With center 0, 0, startPt 0, 2 and angle -1.5 this leads to direction 0, 1, radius 2, no
    // winding and the range 0 to 1.5.
    const JtVec2d out = startPt - center;
    if (!std::isfinite(length(out)) || !std::isfinite(angle)) return nullptr; // no file would give it back
    return Jt::make<Jt::UVCircle<double>>(center, unit(out), length(out), angle > 0, 0.0, std::abs(angle));
}

int VorAdvPrimCircle::setCenter(const double center[2]) {
    return setPoint(this, "setCenter", "center", center, dataOf(this).center);
}

int VorAdvPrimCircle::setStartPt(const double startPt[2]) {
    return setPoint(this, "setStartPt", "startPt", startPt, dataOf(this).startPt);
}

int VorAdvPrimCircle::setAngle(double angle) {
    Call call(this, className, "setAngle");
    if (call) call.in("angle", angle);
    dataOf(this).angle = angle;
    return call.status(1);
}

int VorAdvPrimCircle::getInternals(double center[2], double startPt[2], double& angle) const {
    Call call(this, className, "getInternals");
    const int given = givePoint(call, "center", center, dataOf(this).center) &
                      givePoint(call, "startPt", startPt, dataOf(this).startPt);
    // Given a defined value first, because call.out takes the variable before the result is in it
    // and the caller may not have set it.
    angle = 0;
    if (call) call.out("angle", angle);
    angle = dataOf(this).angle;
    return call.status(given);
}

// NURBS

_VorAdvPrimNURBSCurve::_VorAdvPrimNURBSCurve(int degree_, int count) {
    // With a 32-bit int this is 715827882, and three coordinates for that many points make
    // 2147483646, which still fits.
    constexpr int most = INT_MAX / 3; // so that the knots and the coordinates can be counted
    if (degree_ < 0 || count < 1 || degree_ > most || count > most) {
        post(VorInfo::VorWARN, "VorAdvPrimNurbsCurve::VorAdvPrimNurbsCurve()\n",
             "Invalid input arguments.\n");
        return;
    }
    degree = degree_;
    numCtlPoints = count;
}

Jt::PrimCurve _VorAdvPrimNURBSCurve::toCoreCurve() const {
    // The tests for empty arrays have to come first, as front and back need an element. Written as
    // a negation, the last test also refuses end knots that are NaN or equal.
    if (knots.empty() || ctlPoints.empty() || !(knots.back() > knots.front())) return nullptr;
    try {
        const auto core = Jt::make<Jt::NURBSUVCurve<double>>();
        core->set(degree, numCtlPoints, knots.data(), ctlPoints.data(), nCoordsPerPoint);
        JtVec2d start, end;
        core->getEndPoints(start, end); // raises where a weight is 0
        return core;
    } catch (const Jt::StdException&) {
        return nullptr;
    }
}

int VorAdvPrimNURBSCurve::setKnots(const double* knots) {
    Call call(this, className, "setKnots");
    _VorAdvPrimNURBSCurve& curve = dataOf(this);
    if (call) call.array("knots", curve.numKnots(), knots);
    if (!knots) {
        post(VorInfo::VorWARN, "VorAdvPrimNURBSCurve::setKnots()\n", "NULL pointer argument detected.\n");
        return call.status(0);
    }
    // Copies numKnots() values, so the caller's array must be at least that long and may go away
    // afterwards.
    curve.knots.assign(knots, knots + curve.numKnots());
    return call.status(1);
}

int VorAdvPrimNURBSCurve::setControlPoints(const double* ctlPts, int nCoordsPerPoint) {
    Call call(this, className, "setControlPoints");
    _VorAdvPrimNURBSCurve& curve = dataOf(this);
    const bool fits = nCoordsPerPoint == 2 || nCoordsPerPoint == 3;
    // 4 points with 3 coordinates make 12 values; a stride other than 2 or 3 notes an array of
    // length 0.
    const int count =
        fits ? curve.numCtlPoints * nCoordsPerPoint : 0; // else nobody knows how long the array is
    if (call) {
        call.array("ctlPts", count, ctlPts);
        call.in("nCoordsPerPoint", nCoordsPerPoint);
    }
    const char* const heading = "VorAdvPrimNURBSCurve::setControlPoints()\n";
    if (!ctlPts) post(VorInfo::VorWARN, heading, "NULL pointer argument detected.\n");
    if (!fits) post(VorInfo::VorWARN, heading, "Invalid number of coordinates per point.\n");
    // Comes after both messages, so a call with two mistakes reports both. The stored points and
    // their stride stay as they were.
    if (!ctlPts || !fits) return call.status(0);
    curve.ctlPoints.assign(ctlPts, ctlPts + count);
    // Has to change together with the points, since toCoreCurve passes on both and the one is read
    // by the other.
    curve.nCoordsPerPoint = nCoordsPerPoint;
    return call.status(1);
}

int VorAdvPrimNURBSCurve::getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots,
                                       double*& ctlPoints, int& nCoordsPerPoint) const {
    Call call(this, className, "getInternals");
    const _VorAdvPrimNURBSCurve& curve = dataOf(this);
    const int numValues = int(curve.ctlPoints.size());
    // Cleared before the call takes them, as the real values follow further down.
    degree = numKnots = numCtlPoints = nCoordsPerPoint = 0;
    knots = ctlPoints = nullptr;
    if (call) {
        call.out("degree", degree);
        call.out("numKnots", numKnots);
        call.out("numCtlPoints", numCtlPoints);
        // Gets the addresses of count and array, because both are filled in after this line.
        call.outArray("knots", &numKnots, &knots);
        call.outArray("ctlPoints", &numValues, &ctlPoints);
        call.out("nCoordsPerPoint", nCoordsPerPoint);
    }
    degree = curve.degree;
    numKnots = curve.numKnots();
    numCtlPoints = curve.numCtlPoints;
    nCoordsPerPoint = curve.nCoordsPerPoint;
    knots = handOut(curve.knots.data(), curve.knots.size());
    ctlPoints = handOut(curve.ctlPoints.data(), curve.ctlPoints.size());
    return call.status(1);
}
