/*
 * Holds what the analytic surfaces share, a frame of location, axis and refDir with a parameter
 * range, and the plane as the simplest of them. A plane's u and v are lengths along refDir and
 * yDir(), so points and parameters turn into each other by sums and dot products. That works as
 * long as the frame is orthonormal, which normalize() is there to bring about. Moving the
 * parameter origin takes two steps that belong together: the plane shifts its location, and
 * moveRange() shifts the range and records the offset.
 */
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/Frame.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

namespace Jt {

template <class T> void AnalyticSurface<T>::getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const {
    // With nothing but the range to go by, its two ends serve as the parameters of each direction.
    if (!range.valid()) throwStdException(JtSTATE);
    us.assign({range.min[0], range.max[0]});
    vs.assign({range.min[1], range.max[1]});
}

template <class T>
void AnalyticSurface<T>::fillGrid(JtParaSurfTessellator<T>* tessellator, int nu, int nv) const {
    MeshGrid<PVVertex<T>>& grid = tessellator->grid;
    // nu and nv count steps, so there is one more node each way: a range from 0 to 6 in 3 steps
    // gives 0, 2, 4, 6. Just the parameters are filled in here, not the points.
    grid.init(nu + 1, nv + 1);
    const auto at = [](T low, T high, int i, int n) { // exact at both ends
        const T s = n > 0 ? T(i) / T(n) : T(0);
        return (1 - s) * low + s * high;
    };
    for (int i = 0; i <= nu; ++i)
        for (int j = 0; j <= nv; ++j)
            grid.node(i, j).param = {at(range.min[0], range.max[0], i, nu),
                                     at(range.min[1], range.max[1], j, nv)};
}

template <class T> void AnalyticSurface<T>::normalize() { orthonormalizeFrame(axis, refDir); }

template <class T> void AnalyticSurface<T>::print(std::FILE* out) const {
    debugPrintf(out, "parameter: u=(%5.6f %5.6f) v=(%5.6f %5.6f)\n", double(range.min[0]),
                double(range.max[0]), double(range.min[1]), double(range.max[1]));
    debugPrintf(out, "----%s----", title());
    const auto vector = [&](const char* name, const JtVec3<T>& v) {
        debugPrintf(out, "%s: %5.6f %5.6f %5.6f\n", name, double(v[0]), double(v[1]), double(v[2]));
    };
    vector("location", location);
    vector("axis", axis);
    vector("refDir", refDir);
    printSizes(out);
    debugPrintf(out, "\n");
}

template <class T> bool AnalyticSurface<T>::sameAxis(const AnalyticSurface& other, T tolerance) const {
    // The sum of the differences in the three coordinates. Opposite axes don't match: (0, 0, 1)
    // and (0, 0, -1) are 2 apart.
    const JtVec3<T> d = axis - other.axis;
    return std::abs(d[0]) + std::abs(d[1]) + std::abs(d[2]) <= tolerance;
}

/// Lets the range begin at 0 where it began at `start`.
template <class T> void AnalyticSurface<T>::moveRange(const JtVec2<T>& start, UVReparam<T>& map) {
    // The offset is what turns an old parameter into a new one: a range from 3 to 5 with start 3
    // becomes 0 to 2, with offset -3. The start must not refer to range.min itself, which changes
    // before range.max is computed.
    map.offset = JtVec2<T>() - start;
    range.min -= start;
    range.max -= start;
}

// Plane

template <class T> void Plane<T>::evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const {
    p = this->location + uv[0] * this->refDir + uv[1] * this->yDir();
}

template <class T>
void Plane<T>::evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const {
    du = this->refDir;
    dv = this->yDir();
    p = this->location + uv[0] * du + uv[1] * dv;
}

template <class T>
void Plane<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                      JtVec3<T>& normal) const {
    evaluateTangents(uv, p, du, dv);
    normal = this->axis;
}

template <class T> void Plane<T>::evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const {
    evaluate(uv, p);
    normal = this->axis;
}

template <class T> void Plane<T>::evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    // Clears the second derivatives, which are 0 on a flat surface, before the rest is filled in.
    d = {};
    evaluateTangents(uv, d.point, d.du, d.dv);
}

template <class T> void Plane<T>::invert(const JtVec3<T>& x, JtVec2<T>& uv) const {
    const JtVec3<T> d = x - this->location;
    // The height above the plane drops out, and the result may lie outside the range.
    uv = {dot(d, this->refDir), dot(d, this->yDir())};
}

template <class T>
void Plane<T>::closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T*,
                                const UVCurve<T>*) const {
    invert(x, uv);
    // As u and v are perpendicular, clamping them one by one gives the nearest point of the
    // rectangle. With a range from 0 to 2 both ways, a point at (3, 1) and height 2 goes to (2,
    // 1), at a squared distance of 1 + 4 = 5.
    uv = this->range.clamp(uv);
    JtVec3<T> p;
    evaluate(uv, p);
    squaredDistance = dot(p - x, p - x);
}

template <class T> void Plane<T>::distance(const JtVec3<T>& x, T& distance) const {
    // To the unbounded plane, whatever the range.
    distance = std::abs(dot(x - this->location, this->axis));
}

template <class T> void Plane<T>::initParamGrid(JtParaSurfTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    this->fillGrid(tessellator, 1, 1);
}

template <class T> void Plane<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    // The parameters are lengths, so they grow with the surface.
    this->range.min *= scale;
    this->range.max *= scale;
}

template <class T> bool Plane<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<Plane> o = as<Plane>(other);
    if (!o || !this->sameAxis(*o, tolerance)) return false;
    // Compares how far the planes lie from the origin along their axes, relative to the larger
    // distance. Location within the plane, refDir and range don't count.
    const T mine = dot(this->axis, this->location), others = dot(o->axis, o->location);
    return std::abs(mine - others) <= std::max(std::abs(mine), std::abs(others)) * tolerance;
}

template <class T> void Plane<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    // A flat rectangle has its extremes at its corners.
    JtBox3<T> box;
    for (T u : {this->range.min[0], this->range.max[0]})
        for (T v : {this->range.min[1], this->range.max[1]}) {
            JtVec3<T> p;
            evaluate({u, v}, p);
            box.extend(p);
        }
    min = box.min;
    max = box.max;
}

template <class T> void Plane<T>::getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const {
    min = max = this->axis;
}

template <class T> void Plane<T>::rebaseParameters(UVReparam<T>& map) {
    map = {};
    const JtVec2<T> start = this->range.min;
    if (start == JtVec2<T>()) return;
    JtVec3<T> corner;
    // Must be evaluated with the old location. Afterwards parameter (0, 0) gives the point that
    // start gave before.
    evaluate(start, corner);
    this->location = corner;
    this->moveRange(start, map);
}

// The revolved surfaces link to these members of AnalyticSurface too.
template class AnalyticSurface<float>;
template class AnalyticSurface<double>;
template class Plane<float>;
template class Plane<double>;

} // namespace Jt
