/*
 * Evaluates a space curve by sending a parameter through a curve in the parameter plane and the
 * resulting point, clamped to the surface's range, through the surface. Derivatives follow from
 * the chain rule, while the nearest parameter and the bounding box come from evenly spaced
 * samples. The range and the Greville parameters are those of the plane curve. Scaling swaps in
 * changed clones, so that both parts keep fitting each other.
 */
#include <quill/JtBrep/geometry/SPXYZCurve.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

namespace Jt {

template <class T>
SPXYZCurve<T>::SPXYZCurve(const SPXYZCurve& other)
    : XYZCurve<T>(other), _surface(other._surface.clone()), _uvCurve(other._uvCurve.clone()) {}

template <class T> void SPXYZCurve<T>::require() const {
    if (!_surface || !_uvCurve) throwStdException(JtARGUMENT);
}

template <class T> void SPXYZCurve<T>::evaluate(T t, JtVec3<T>& p) const {
    require();
    JtVec2<T> uv;
    _uvCurve->evaluate(t, uv);
    _surface->evaluate(_surface->paramRange().clamp(uv), p);
}

template <class T> void SPXYZCurve<T>::evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const {
    require();
    T range[2];
    getParamRange(range);
    // Negated so that a NaN parameter, which fails both comparisons, is refused too.
    if (!(t >= range[0] && t <= range[1])) throwStdException(JtARGUMENT);
    UVCurveDerivs<T> c;
    SurfaceDerivs<T> s;
    _uvCurve->evaluateDerivatives(t, c);
    _surface->evaluateDerivatives(_surface->paramRange().clamp(c.point), s);
    const T u = c.first[0], v = c.first[1];
    d.point = s.point;
    d.first = u * s.du + v * s.dv;
    // The last two terms carry the bend of the plane curve; on a flat surface, whose second
    // derivatives vanish, they are all that remains.
    d.second = u * u * s.duu + 2 * u * v * s.duv + v * v * s.dvv + c.second[0] * s.du + c.second[1] * s.dv;
}

template <class T> void SPXYZCurve<T>::closestParameter(const JtVec3<T>& p, T& t) const {
    T range[2], least = std::numeric_limits<T>::max();
    getParamRange(range);
    t = range[0];
    for (int i = 0; i <= 10; ++i) {
        const T s = T(i) / 10, at = (1 - s) * range[0] + s * range[1];
        JtVec3<T> q;
        evaluate(at, q);
        const T distance = dot(q - p, q - p);
        // The strict comparison keeps the first of equally near samples, so a closed curve gives
        // its start rather than its end.
        if (distance < least) {
            least = distance;
            t = at;
        }
    }
}

template <class T> void SPXYZCurve<T>::distance(const JtVec3<T>& p, T& distance) const {
    T t;
    JtVec3<T> q;
    closestParameter(p, t);
    evaluate(t, q);
    distance = length(q - p);
}

template <class T> JtVec2<T> parameterGrowth(const Surface<T>& surface, T scale) {
    if (surface.isA(Plane<T>::classTypeID())) return {scale, scale};
    if (surface.isA(StraightRevolvedSurface<T>::classTypeID())) return {T(1), scale};
    if (const ProfileSurface<T>* s = as<ProfileSurface<T>>(&surface)) {
        // With scale 2, a swept line gives (2, 2), a swept circle (1, 2) and a spun line (2, 1).
        const bool line = s->profile() && s->profile()->isA(XYZLine<T>::classTypeID());
        return {line ? scale : T(1), s->isA(SweptSurface<T>::classTypeID()) ? scale : T(1)};
    }
    return {T(1), T(1)};
}

template <class T> void SPXYZCurve<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    if (!_surface) throwStdException(JtARGUMENT);
    const SharedPtr<Surface<T>> surface = _surface.clone();
    surface->translateAndScale(offset, scale);
    const JtVec2<T> factors = parameterGrowth(*surface, scale);
    // A mere translation has factors of exactly 1 and leaves the plane curve shared.
    if (_uvCurve && factors != JtVec2<T>(1, 1)) {
        const SharedPtr<UVCurve<T>> curve = _uvCurve.clone();
        curve->scale(factors);
        // Members change after both clones are finished, so an exception from cloning or scaling
        // leaves the old pair matching.
        _uvCurve = curve;
    }
    _surface = surface;
}

template <class T> void SPXYZCurve<T>::print(std::FILE* out) const {
    require();
    _surface->print(out);
    _uvCurve->print(out);
}

template <class T> void SPXYZCurve<T>::getParamRange(T range[2]) const {
    if (!_uvCurve) throwStdException(JtARGUMENT);
    _uvCurve->getParamRange(range);
}

template <class T> void SPXYZCurve<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    T range[2];
    getParamRange(range);
    JtBox3<T> box;
    for (int i = 0; i <= 20; ++i) {
        const T s = T(i) / 20;
        JtVec3<T> p;
        evaluate((1 - s) * range[0] + s * range[1], p);
        box.extend(p);
    }
    min = box.min;
    max = box.max;
}

template <class T> void SPXYZCurve<T>::getGrevilleParams(JtVec<T>& params) const {
    if (!_uvCurve) throwStdException(JtARGUMENT);
    _uvCurve->getGrevilleParams(params);
}

template class SPXYZCurve<float>;
template class SPXYZCurve<double>;
// The header just declares this template, so other sources can link to the double version.
template JtVec2d parameterGrowth(const Surface<double>&, double);

} // namespace Jt
