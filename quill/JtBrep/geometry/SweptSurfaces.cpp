/*
 * Builds surfaces by moving a profile curve, either turned about an axis or pushed along a
 * straight path. ProfileSurface holds the curve and answers for u, while v runs from 0 to the
 * extent() of the derived class. Points and derivatives come from evaluating the profile at u and
 * then moving the result by v; the searches of Surface run on top of that. Changes go into the
 * profile itself and must end with changed(), or the remembered diagonal goes stale.
 */
#include <quill/JtBrep/geometry/SweptSurfaces.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/Tangents.h>

namespace Jt {

namespace {

void printVector(std::FILE* out, const char* name, const JtVec3d& v) {
    debugPrintf(out, "%s: (%5.10f %5.10f %5.10f)", name, v[0], v[1], v[2]);
}

template <class T> bool near(const JtVec3<T>& a, const JtVec3<T>& b, T tolerance) {
    return length(a - b) <= tolerance;
}

/// Along an arc: of 30 degrees for a full turn.
template <class T> void divideTurn(T from, T to, JtVec<T>& values) {
    constexpr int steps = 12;
    // from and to are copies, so a caller may pass the first and last value of the very list that
    // is cleared here.
    values.clear();
    for (int i = 0; i <= steps; ++i) values.push_back(from + (to - from) * T(i) / steps);
}

} // namespace

// The profile is cloned because translateAndScale and normalize change it in place; a shared one
// would move with the copy.
template <class T>
ProfileSurface<T>::ProfileSurface(const ProfileSurface& other)
    : Surface<T>(other), _profile(other._profile.clone()) {}

template <class T> void ProfileSurface<T>::getParamRange(JtVec2<T>& low, JtVec2<T>& high) const {
    T range[2] = {0, 0};
    if (_profile)
        _profile->getParamRange(range);
    else
        makeStdException(JtREPORT);
    low = {range[0], T(0)};
    high = {range[1], extent()};
}

template <class T> void ProfileSurface<T>::getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const {
    if (_profile)
        _profile->getGrevilleParams(us);
    else
        makeStdException(JtREPORT);
    // Only the two ends, which is enough for a straight path. SpunSurface::getSearchLines puts its
    // own angles in their place.
    vs.assign({T(0), extent()});
}

template <class T> void ProfileSurface<T>::getSearchLines(JtVec<T>& us, JtVec<T>& vs) const {
    Surface<T>::getSearchLines(us, vs);
    if (as<XYZCircle<T>>(_profile)) divideTurn(T(us.front()), T(us.back()), us);
}

template <class T> bool ProfileSurface<T>::sameProfile(const ProfileSurface& other, T tolerance) const {
    // The same object needs no comparison, and two missing profiles count as the same.
    return _profile == other._profile || (_profile && _profile->isEqual(other._profile, tolerance));
}

// Spun

template <class T> const XYZCurve<T>& SpunSurface<T>::curve() const {
    if (!this->_profile) throwStdException(JtSTATE);
    return *this->_profile;
}

// Turns a vector that is square to the axis, which must have length 1. With axis (0, 0, 1), radial
// (2, 0, 0) and a right angle, the cosine is 0, the sine 1 and the result (0, 2, 0). Passing
// (-sine, cosine) instead gives the derivative by the angle.
template <class T> JtVec3<T> SpunSurface<T>::turned(const JtVec3<T>& radial, T cosine, T sine) const {
    return cosine * radial + sine * cross(_axis, radial);
}

template <class T> void SpunSurface<T>::evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const {
    JtVec3<T> q;
    curve().evaluate(uv[0], q);
    const JtVec3<T> foot = _origin + dot(q - _origin, _axis) * _axis;
    p = foot + turned(q - foot, std::cos(uv[1]), std::sin(uv[1]));
}

template <class T> void SpunSurface<T>::evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    XYZCurveDerivs<T> q;
    curve().evaluateDerivatives(uv[0], q);
    const T cosine = std::cos(uv[1]), sine = std::sin(uv[1]);
    const auto along = [&](const JtVec3<T>& v) { return dot(v, _axis) * _axis; };
    // Each vector is split into a part along the axis, which turning leaves alone, and a part
    // square to it, which turned() takes. The part along the axis doesn't depend on v, so it is
    // missing from dv, duv and dvv.
    const JtVec3<T> foot = _origin + along(q.point - _origin), radial = q.point - foot;
    const JtVec3<T> up = along(q.first), radialFirst = q.first - up;
    const JtVec3<T> upSecond = along(q.second), radialSecond = q.second - upSecond;
    d.point = foot + turned(radial, cosine, sine);
    d.du = up + turned(radialFirst, cosine, sine);
    d.dv = turned(radial, -sine, cosine);
    d.duu = upSecond + turned(radialSecond, cosine, sine);
    d.duv = turned(radialFirst, -sine, cosine);
    d.dvv = -turned(radial, cosine, sine);
}

template <class T>
void SpunSurface<T>::evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const {
    tangentsFromDerivatives(*this, uv, p, du, dv);
}

template <class T>
void SpunSurface<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                            JtVec3<T>& normal) const {
    evaluateTangents(uv, p, du, dv);
    normal = unit(cross(du, dv));
    T range[2];
    curve().getParamRange(range);
    const T step = T(1e-3) * (range[1] - range[0]);
    // The length of dv is the distance from the axis, and step * length(du) is about how far a
    // step along the profile leads. For u from 0 to 10 the step is 0.01, so with a du of length 1
    // a radius up to 0.0001 counts as on the axis, where the cross product gives no usable
    // direction.
    if (length(dv) > T(0.01) * step * length(du)) return;
    JtVec3<T> there, along, around;
    // Steps towards the middle of the range, so as not to leave it. Only the normal is taken from
    // there; p, du and dv stay those of the place asked for.
    evaluateTangents({uv[0] + (2 * uv[0] < range[0] + range[1] ? step : -step), uv[1]}, there, along, around);
    normal = unit(cross(along, around));
}

template <class T>
void SpunSurface<T>::evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const {
    // Goes through evaluateTangentsNormal for its treatment of the axis; the base class would take
    // the plain cross product.
    JtVec3<T> du, dv;
    evaluateTangentsNormal(uv, p, du, dv, normal);
}

template <class T>
void SpunSurface<T>::evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const {
    if (us.empty() || vs.empty()) throwStdException(JtSTATE);
    points.resize(us.size() * vs.size());
    JtVec3<T>* point = points.data();
    for (T u : us) {
        JtVec3<T> q;
        curve().evaluate(u, q);
        const JtVec3<T> foot = _origin + dot(q - _origin, _axis) * _axis;
        for (T v : vs) *point++ = foot + turned(q - foot, std::cos(v), std::sin(v));
    }
}

template <class T> void SpunSurface<T>::getSearchLines(JtVec<T>& us, JtVec<T>& vs) const {
    ProfileSurface<T>::getSearchLines(us, vs);
    // Halving {0, angle} would leave three lines. On a full turn these are 180 degrees apart, and
    // the chords between them would cut through the axis.
    divideTurn(T(0), _angle, vs);
}

template <class T> void SpunSurface<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    if (!this->_profile) throwStdException(JtSTATE);
    // Changes the profile in place, so whoever shares it sees it moved too. Axis and angle stay:
    // neither a shift nor a scale touches them.
    this->_profile->translateAndScale(offset, scale);
    _origin = (_origin + offset) * scale;
    this->changed();
}

template <class T> bool SpunSurface<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<SpunSurface> o = as<SpunSurface>(other);
    // The origin is compared as a point, so the same axis given from another point on it counts as
    // different. One tolerance serves for lengths and for the angle in radians.
    return o && this->sameProfile(*o, tolerance) && near(_origin, o->_origin, tolerance) &&
           near(_axis, o->_axis, tolerance) && std::abs(_angle - o->_angle) <= tolerance;
}

template <class T> void SpunSurface<T>::normalize() {
    if (this->_profile) this->_profile->normalize();
    // evaluate relies on an axis of length 1, both for the foot and for the turn.
    _axis = unit(_axis);
    this->changed();
}

template <class T> void SpunSurface<T>::print(std::FILE* out) const {
    const XYZCurve<T>& profile = curve();
    const UVBox<T> range = this->paramRange();
    debugPrintf(out, "parameter: u=(%5.10f %5.10f) v=(%5.10f %5.10f)\n", double(range.min[0]),
                double(range.max[0]), double(range.min[1]), double(range.max[1]));
    debugPrintf(out, "----Spun----");
    profile.print(out);
    printVector(out, "origin", JtVec3d(_origin));
    printVector(out, "axis", JtVec3d(_axis));
}

template <class T> void SpunSurface<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    JtBox3<T> box;
    curve().getBBox(box.min, box.max);
    const UVBox<T> range = this->paramRange();
    if (!(range.width() > 0)) makeStdException(JtREPORT);
    if (!(range.height() > 0)) makeStdException(JtREPORT);
    JtVec<T> us, vs;
    for (int i = 0; i <= 20; ++i) {
        us.push_back(range.min[0] + range.width() * T(i) / 20);
        vs.push_back(range.min[1] + range.height() * T(i) / 20);
    }
    // Rounding could put the last u past the end of the profile. v needs no such care, as sine and
    // cosine take any angle.
    us.back() = range.max[0];
    JtVec<JtVec3<T>> points;
    evaluateGrid(us, vs, points);
    // The box of the profile and of 21 by 21 samples. On a full turn these are 18 degrees apart,
    // so an arc can stand out by up to 1 - cos(9 degrees), about 1.2 percent of its radius.
    for (const JtVec3<T>& p : points) box.extend(p);
    min = box.min;
    max = box.max;
}

// Swept

template <class T> void SweptSurface<T>::evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const {
    p = {};
    if (!this->_profile) return makeStdException(JtREPORT);
    this->_profile->evaluate(uv[0], p);
    p += uv[1] * _pathDir;
}

template <class T> void SweptSurface<T>::evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    // Also leaves duv and dvv at zero, which is right for a straight path that is the same for
    // every u.
    d = {};
    if (!this->_profile) return makeStdException(JtREPORT);
    XYZCurveDerivs<T> q;
    this->_profile->evaluateDerivatives(uv[0], q);
    d.point = q.point + uv[1] * _pathDir;
    d.du = q.first;
    d.dv = _pathDir;
    d.duu = q.second;
}

template <class T>
void SweptSurface<T>::evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du,
                                       JtVec3<T>& dv) const {
    tangentsFromDerivatives(*this, uv, p, du, dv);
}

template <class T>
void SweptSurface<T>::evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const {
    // Cleared first, so that a caller whose grid is empty gets no points and a report, where the
    // base class would raise.
    points.clear();
    if (us.empty() || vs.empty()) return makeStdException(JtREPORT);
    Surface<T>::evaluateGrid(us, vs, points);
}

template <class T> void SweptSurface<T>::initParamGrid(JtParaSurfTessellator<T>* tessellator) const {
    if (!tessellator) return makeStdException(JtREPORT);
    Surface<T>::initParamGrid(tessellator);
}

template <class T> void SweptSurface<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    if (this->_profile)
        this->_profile->translateAndScale(offset, scale);
    else
        makeStdException(JtREPORT);
    // The extent is a length and grows with the scale: 5 becomes 10 for a scale of 2, and the
    // range of v with it. The direction stays.
    _pathExtent *= scale;
    this->changed();
}

template <class T> bool SweptSurface<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<SweptSurface> o = as<SweptSurface>(other);
    return o && this->sameProfile(*o, tolerance) && near(_pathDir, o->_pathDir, tolerance) &&
           std::abs(_pathExtent - o->_pathExtent) <= tolerance;
}

template <class T> void SweptSurface<T>::normalize() {
    if (this->_profile) this->_profile->normalize();
    // The extent isn't adjusted: direction (0, 0, 2) with extent 3 reaches 6 before and 3 after.
    // The shape can change, hence the call below.
    _pathDir = unit(_pathDir);
    this->changed();
}

template <class T> void SweptSurface<T>::print(std::FILE* out) const {
    debugPrintf(out, "----Swept----");
    if (this->_profile)
        this->_profile->print(out);
    else
        makeStdException(JtREPORT);
    printVector(out, "path dir", JtVec3d(_pathDir));
    debugPrintf(out, " path extent=%5.10f\n", double(_pathExtent));
}

template <class T> void SweptSurface<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    if (!this->_profile) throwStdException(JtSTATE);
    JtBox3<T> box;
    this->_profile->getBBox(box.min, box.max);
    // The box around the profile at both ends of the path holds everything between, as the path is
    // straight. A profile box from (0, 0, 0) to (1, 1, 0), moved by 5 along z, gives (0, 0, 0) to
    // (1, 1, 5).
    const JtVec3<T> path = _pathExtent * _pathDir, low = box.min + path, high = box.max + path;
    box.extend(low);
    box.extend(high);
    min = box.min;
    max = box.max;
}

#define SWEPT_SURFACES(T)                                                                                    \
    template class ProfileSurface<T>;                                                                        \
    template class SpunSurface<T>;                                                                           \
    template class SweptSurface<T>;
SWEPT_SURFACES(float)
SWEPT_SURFACES(double)

} // namespace Jt
