/*
 * Computes points, derivatives, projections and boxes for straight lines and circles in a
 * parameter plane, and moves, scales and reverses them. A line stores its end besides start,
 * direction and range, so its setters work the end out again. Reversing keeps the range and
 * changes the geometry under it. Projections and distances on a line count on a unit direction.
 */
#include <quill/JtBrep/geometry/AnalyticCurves.h>

#include <quill/JtBrep/Messages.h>

#include <numbers>

namespace Jt {

// Line

template <class T> UVLine<T>::UVLine() {
    this->range[0] = 0;
    this->range[1] = 1;
}

template <class T>
UVLine<T>::UVLine(const JtVec2<T>& start, const JtVec2<T>& end)
    : _start(start), _end(end), _dir(unit(end - start)), _twoPointForm(true) {
    this->range[0] = 0;
    this->range[1] = length(end - start);
}

template <class T> void UVLine<T>::setStart(const JtVec2<T>& start) {
    _start = start;
    updateEnd();
}

template <class T> void UVLine<T>::setDirection(const JtVec2<T>& dir) {
    _dir = dir;
    updateEnd();
}

template <class T> void UVLine<T>::setParamRange(const T values[2]) {
    AnalyticUVCurve<T>::setParamRange(values);
    updateEnd();
}

template <class T> void UVLine<T>::evaluate(T t, JtVec2<T>& p) const {
    if (!_twoPointForm) {
        p = _start + t * _dir;
        return;
    }
    // The blend meets the stored points at the ends of the range. From (1, 2) to (4, 6) the range
    // is 0 to 5, so t = 2.5 gives s = 0.5 and (2.5, 4). An empty range yields the start.
    const T width = this->range[1] - this->range[0];
    const T s = width != 0 ? (t - this->range[0]) / width : T(0);
    p = (1 - s) * _start + s * _end;
}

template <class T> void UVLine<T>::evaluateDerivatives(T t, UVCurveDerivs<T>& d) const {
    evaluate(t, d.point);
    // Holds for the blend too, since updateEnd() places the end at range width times _dir from the
    // start.
    d.first = _dir;
    d.second = {};
}

template <class T> void UVLine<T>::closestParameter(const JtVec2<T>& p, T& t) const {
    t = dot(p - _start, _dir);
}

template <class T> void UVLine<T>::distance(const JtVec2<T>& p, T& distance) const {
    distance = std::abs(dot(p - _start, JtVec2<T>(_dir[1], -_dir[0])));
}

template <class T> void UVLine<T>::reverse() {
    if (_twoPointForm) {
        std::swap(_start, _end);
        _dir = -_dir;
    } else { // the range stays and may begin anywhere
        // Parameter t must now give the old point at range[0] + range[1] - t. With start (0, 0),
        // direction (1, 0) and range 2 to 5, the start moves to (7, 0) and t = 2 gives (5, 0).
        // This step needs the old direction.
        _start += (this->range[0] + this->range[1]) * _dir;
        setDirection(-_dir);
    }
}

template <class T> void UVLine<T>::scale(const JtVec2<T>& factors) {
    JtVec2<T> start, end;
    this->getEndPoints(start, end);
    _start = {start[0] * factors[0], start[1] * factors[1]};
    _end = {end[0] * factors[0], end[1] * factors[1]};
    // Unequal factors change direction and length, so both are derived anew. The range restarts at
    // 0, and earlier parameters may no longer fit.
    _dir = unit(_end - _start);
    const T range[2] = {0, length(_end - _start)};
    setParamRange(range);
}

template <class T> void UVLine<T>::translate(const JtVec2<T>& offset) {
    _start += offset;
    _end += offset;
}

template <class T> void UVLine<T>::getBBox(JtVec2<T>& min, JtVec2<T>& max) const {
    JtVec2<T> start, end;
    this->getEndPoints(start, end);
    UVBox<T> box(start, start);
    box.extend(end);
    min = box.min;
    max = box.max;
}

// Circle

template <class T> void UVCircle<T>::evaluate(T t, JtVec2<T>& p) const {
    const T angle = winding ? t : -t;
    p = center + radius * (std::cos(angle) * refDir + std::sin(angle) * yDir());
}

template <class T> void UVCircle<T>::evaluateDerivatives(T t, UVCurveDerivs<T>& d) const {
    const T angle = winding ? t : -t, turn = winding ? radius : -radius;
    evaluate(t, d.point);
    d.first = turn * (std::cos(angle) * yDir() - std::sin(angle) * refDir);
    // The sign of the turn cancels in the second derivative, so both windings share this.
    d.second = center - d.point;
}

template <class T> void UVCircle<T>::closestParameter(const JtVec2<T>& p, T& t) const {
    const JtVec2<T> d = p - center;
    t = 0;
    if (!(radius > 0)) return;
    // The clamp keeps rounding from leaving the domain of acos, which covers half a turn. The next
    // line picks the half: with radius 2 and refDir (1, 0), offset (0, -2) gives 3 pi/2
    // counter-clockwise but pi/2 clockwise.
    t = std::acos(std::clamp(dot(d, refDir) / radius, T(-1), T(1)));
    if ((winding ? 1 : -1) * dot(d, yDir()) < 0) t = 2 * std::numbers::pi_v<T> - t;
}

template <class T> void UVCircle<T>::distance(const JtVec2<T>& p, T& distance) const {
    distance = std::abs(length(p - center) - radius);
}

template <class T> void UVCircle<T>::reverse() {
    JtVec2<T> p; // where 0 comes to lie when the range stays
    // Needs the old refDir and winding. A counter-clockwise quarter from (1, 0) to (0, 1) gets
    // refDir (0, 1) and runs clockwise. With zero radius refDir stays, as there is no direction to
    // take.
    evaluate(this->range[0] + this->range[1], p);
    if (p != center) refDir = unit(p - center);
    winding = !winding;
}

template <class T> void UVCircle<T>::scale(const JtVec2<T>& factors) {
    center = {center[0] * factors[0], center[1] * factors[1]};
    radius *= factors[0];
}

template <class T> void UVCircle<T>::print(std::FILE* out) const {
    debugPrintf(out, "parameter: (%5.6f %5.6f)\n", double(this->range[0]), double(this->range[1]));
    debugPrintf(out, "----Circle----\n");
    debugPrintf(out, "center: %5.6f %5.6f\n", double(center[0]), double(center[1]));
    debugPrintf(out, "refDir: %5.6f %5.6f\n", double(refDir[0]), double(refDir[1]));
    debugPrintf(out, "radius: %5.6f\n", double(radius));
    debugPrintf(out, "winding: %d\n\n", int(winding));
}

template <class T> void UVCircle<T>::getBBox(JtVec2<T>& min, JtVec2<T>& max) const {
    min = center - JtVec2<T>(radius, radius);
    max = center + JtVec2<T>(radius, radius);
}

template <class T> void UVCircle<T>::getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const {
    // The first derivative has length radius, so these bounds hold for any range.
    min = {-radius, -radius};
    max = {radius, radius};
}

// The members are defined in this source file, so other files can link only to the types
// instantiated here.
#define ANALYTIC_UV_CURVES(T)                                                                                \
    template class AnalyticUVCurve<T>;                                                                       \
    template class UVLine<T>;                                                                                \
    template class UVCircle<T>;
ANALYTIC_UV_CURVES(float)
ANALYTIC_UV_CURVES(double)

} // namespace Jt
