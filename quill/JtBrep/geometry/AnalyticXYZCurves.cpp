/*
 * Measures, moves, samples, compares and prints straight lines, circles and ellipses in space. A
 * line is a point with a unit direction, so its parameter is a length; circles and ellipses share
 * a frame of centre, axis and refDir, and their parameter is an angle counted from refDir. That is
 * why scaling changes the range of a line but not that of a round curve. The formulas count on
 * unit directions and a square frame, so code that sets these fields directly must keep them so.
 * distance and closestParameter look at the whole line or circle and leave the range aside, while
 * sampling runs evaluate over the range.
 */
#include <quill/JtBrep/geometry/AnalyticCurves.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/Frame.h>
#include <quill/JtBrep/tessellation/ArcSteps.h>
#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>

namespace Jt {

namespace {

/// n equal steps over the range of a curve.
template <class T> void sample(const AnalyticXYZCurve<T>& curve, JtParaXYZCurveTessellator<T>& to, int n) {
    to.params.resize(n + 1);
    to.points.resize(n + 1);
    for (int i = 0; i <= n; ++i) {
        // Weighting both ends, instead of adding up steps, meets range[0] at i = 0 and range[1] at
        // i = n without rounding. n must be at least 1, or this divides by zero.
        const T s = T(i) / T(n);
        to.params[i] = (1 - s) * curve.range[0] + s * curve.range[1];
        curve.evaluate(to.params[i], to.points[i]);
    }
}

template <class T> void printVector(std::FILE* out, const char* name, const JtVec3<T>& v) {
    debugPrintf(out, "%s: %5.6f %5.6f %5.6f\n", name, double(v[0]), double(v[1]), double(v[2]));
}

template <class T> T squared(const JtVec3<T>& v) { return dot(v, v); }

} // namespace

template <class T> void AnalyticXYZCurve<T>::print(std::FILE* out) const {
    debugPrintf(out, "parameter: (%5.6f %5.6f)\n", double(range[0]), double(range[1]));
    printShape(out);
}

// Line

template <class T> void XYZLine<T>::setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) {
    // The parameter becomes the distance from start: (0, 0, 0) to (3, 4, 0) gives dir (0.6, 0.8,
    // 0) and the range 0 to 5.
    location = start;
    dir = unit(end - start);
    this->range[0] = 0;
    this->range[1] = length(end - start);
}

template <class T> void XYZLine<T>::closestParameter(const JtVec3<T>& p, T& t) const {
    // The foot of the perpendicular, which may lie outside the range. With location (1, 0, 0) and
    // dir (1, 0, 0), the point (4, 2, 0) gives t = 3, and its distance is 2.
    t = dot(p - location, dir);
}

template <class T> void XYZLine<T>::distance(const JtVec3<T>& p, T& distance) const {
    distance = length(location + dot(p - location, dir) * dir - p);
}

template <class T> void XYZLine<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    location = (location + offset) * scale;
    // dir keeps its unit length, so lengths along it have to grow with the scale: 0 to 2 scaled by
    // 10 becomes 0 to 20.
    this->range[0] *= scale;
    this->range[1] *= scale;
}

template <class T> void XYZLine<T>::tessellate(JtParaXYZCurveTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    sample(*this, *tessellator, 1);
}

template <class T> bool XYZLine<T>::isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const {
    const SharedPtr<XYZLine> o = as<XYZLine>(other);
    if (!o) return false;
    const JtVec3<T> d = dir - o->dir;
    return std::abs(d[0]) + std::abs(d[1]) + std::abs(d[2]) <= tolerance &&
           squared(location - o->location) <= tolerance * tolerance;
}

template <class T> void XYZLine<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    JtBox3<T> box;
    for (T t : this->range) box.extend(location + t * dir);
    min = box.min;
    max = box.max;
}

template <class T> void XYZLine<T>::rebaseParameter() {
    // location must move before range[0] is overwritten. A range of 2 to 5 becomes 0 to 3 over the
    // same points in space.
    location += this->range[0] * dir;
    this->range[1] -= this->range[0];
    this->range[0] = 0;
}

template <class T> void XYZLine<T>::printShape(std::FILE* out) const {
    debugPrintf(out, "----Line----\n");
    printVector(out, "location", location);
    printVector(out, "dir", dir);
}

// Circle and ellipse

template <class T> void RoundXYZCurve<T>::evaluate(T t, JtVec3<T>& p) const {
    const JtVec2<T> r = radii();
    p = location + r[0] * std::cos(t) * refDir + r[1] * std::sin(t) * yDir();
}

template <class T> void RoundXYZCurve<T>::evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const {
    const JtVec2<T> r = radii();
    const JtVec3<T> x = r[0] * refDir, y = r[1] * yDir();
    // The second derivative is the offset from the centre with its sign turned, so the point below
    // comes from it without new sines.
    d.second = -(std::cos(t) * x + std::sin(t) * y);
    d.point = location - d.second;
    d.first = std::cos(t) * y - std::sin(t) * x;
}

template <class T> void RoundXYZCurve<T>::closestParameter(const JtVec3<T>& p, T& t) const {
    const JtVec3<T> d = p - location;
    const T radius = radii()[0];
    t = 0;
    // Written this way round, a radius that is not a number ends here as well, with t = 0.
    if (!(radius > 0)) return;
    // Rounding can carry the quotient just past 1, where the arc cosine is undefined, hence the
    // clamp. The arc cosine covers half a turn, and the side of yDir picks the other half: a point
    // straight against yDir has cosine 0 and gives 3/2 pi instead of pi/2.
    t = std::acos(std::clamp(dot(d, refDir) / radius, T(-1), T(1)));
    if (dot(d, yDir()) < 0) t = 2 * std::numbers::pi_v<T> - t;
}

template <class T> void RoundXYZCurve<T>::normalize() { orthonormalizeFrame(axis, refDir); }

template <class T> void RoundXYZCurve<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    // A cube about the whole circle of the first radius, whatever the axis and the range, so a
    // short arc gets more room than it needs.
    const T r = radii()[0];
    min = location - JtVec3<T>(r, r, r);
    max = location + JtVec3<T>(r, r, r);
}

template <class T> void RoundXYZCurve<T>::printFrame(std::FILE* out, const char* title) const {
    debugPrintf(out, "----%s----\n", title);
    printVector(out, "location", location);
    printVector(out, "axis", axis);
    printVector(out, "refDir", refDir);
}

template <class T> void XYZCircle<T>::setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) {
    const JtVec3<T> chord = end - start, along = unit(chord);
    // radius and axis must be set beforehand. The centre lies this far from the middle of the
    // chord: radius 5 and a chord of 6 give sqrt(25 - 9) = 4. Ends farther apart than the diameter
    // give 0, which puts the centre on the middle.
    const T height = std::sqrt(std::max(radius * radius - squared(chord) / 4, T(0)));
    // With the axis pointing at the viewer, the centre lies to the left of the chord, so the arc
    // from start to end takes at most half a turn.
    this->location = (start + end) * T(0.5) + height * unit(cross(this->axis, along));
    this->refDir = unit(start - this->location);
    // If the chord is a diameter, refDir and along are parallel and their product vanishes; the
    // axis given by the caller then stays.
    const JtVec3<T> normal = unit(cross(this->refDir, along));
    if (squared(normal) > 0) this->axis = normal;
    // Half a turn away, the arc cosine would lose half the digits.
    const JtVec3<T> last = end - this->location;
    const T turn = std::atan2(dot(last, this->yDir()), dot(last, this->refDir));
    this->range[0] = 0;
    // atan2 answers from -pi to pi, so a half turn that rounding tips to -pi still comes out as
    // pi.
    this->range[1] = turn < 0 ? turn + 2 * std::numbers::pi_v<T> : turn;
}

template <class T> void XYZCircle<T>::distance(const JtVec3<T>& p, T& distance) const {
    const JtVec3<T> d = p - this->location;
    // Splits the offset into the height over the plane and the gap to the circle within it. With
    // radius 5, a point 3 above the plane and 9 from the axis has off = 4 and so the distance 5.
    const T height = dot(d, this->axis), off = length(d - height * this->axis) - radius;
    distance = std::sqrt(height * height + off * off);
}

template <class T> void XYZCircle<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    radius *= scale;
}

template <class T> void XYZCircle<T>::tessellate(JtParaXYZCurveTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    const T step = quill::arcStep(radius, tessellator->chordalTol, tessellator->angularTol);
    // At least two steps, since a full circle ends where it starts and one step would give the
    // same point twice.
    sample(*this, *tessellator, std::max(quill::stepCount(this->range[1] - this->range[0], step), 2));
}

template <class T> bool XYZCircle<T>::isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const {
    const SharedPtr<XYZCircle> o = as<XYZCircle>(other);
    return o && std::abs(radius - o->radius) <= tolerance &&
           squared(this->location - o->location) <= tolerance * tolerance;
}

template <class T> void XYZCircle<T>::rebaseParameter() {
    T* range = this->range;
    if (!(range[1] > range[0])) throwStdException(JtSTATE);
    if (range[0] == 0) {
        range[1] = std::min(2 * std::numbers::pi_v<T>, range[1]);
        return;
    }
    JtVec3<T> start;
    // evaluate counts from the old refDir, so it has to run before the new one is set. A range of
    // pi/2 to pi becomes 0 to pi/2.
    this->evaluate(range[0], start);
    this->refDir = unit(start - this->location);
    range[1] -= range[0];
    range[0] = 0;
}

template <class T> void XYZCircle<T>::printShape(std::FILE* out) const {
    this->printFrame(out, "Circle");
    debugPrintf(out, "radius: %5.6f\n", double(radius));
}

template <class T> void XYZEllipse<T>::distance(const JtVec3<T>& p, T& distance) const {
    const JtVec3<T> d = p - this->location;
    const T x = dot(d, this->refDir), y = dot(d, this->yDir()), height = dot(d, this->axis);
    const T off = std::hypot(x, y);
    // off / across times both radii is the radius of the ellipse towards p, so the gap is taken
    // along the ray from the centre. Radii 4 and 2 with x = 6 and y = 0 give across = 12, radius =
    // 8 * 6 / 12 = 4 and a gap of 2.
    const T across = std::hypot(minRadius * x, majRadius * y);
    const T radius =
        across > 0 ? majRadius * minRadius * off / across : minRadius; // above the centre: the nearest side
    distance = std::hypot(height, off - radius);
}

template <class T> void XYZEllipse<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    majRadius *= scale;
    minRadius *= scale;
}

template <class T> bool XYZEllipse<T>::isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const {
    const SharedPtr<XYZEllipse> o = as<XYZEllipse>(other);
    // The tolerance is a fraction here, while the circle takes it as a length: with 0.01, radii of
    // 100 and 100.5 agree. The centres are likewise held against their distance from the origin.
    const auto near = [&](T a, T b) { return std::abs(a - b) <= std::max(a, b) * tolerance; };
    return o && near(majRadius, o->majRadius) && near(minRadius, o->minRadius) &&
           squared(this->location - o->location) <=
               tolerance * tolerance * std::max(squared(this->location), squared(o->location));
}

template <class T> void XYZEllipse<T>::rebaseParameter() { // its frame can't turn, so the range stays
    if (!(this->range[1] > this->range[0])) throwStdException(JtSTATE);
}

template <class T> void XYZEllipse<T>::printShape(std::FILE* out) const {
    this->printFrame(out, "Ellipse");
    debugPrintf(out, "majRadius: %5.6f\n", double(majRadius));
    debugPrintf(out, "minRadius: %5.6f\n", double(minRadius));
}

// The bodies live in this source file, so another number type needs its own line below to link.
#define ANALYTIC_XYZ_CURVES(T)                                                                               \
    template class AnalyticXYZCurve<T>;                                                                      \
    template class XYZLine<T>;                                                                               \
    template class RoundXYZCurve<T>;                                                                         \
    template class XYZCircle<T>;                                                                             \
    template class XYZEllipse<T>;
ANALYTIC_XYZ_CURVES(float)
ANALYTIC_XYZ_CURVES(double)

} // namespace Jt
