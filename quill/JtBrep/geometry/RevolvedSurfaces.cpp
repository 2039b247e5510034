/*
 * Evaluates surfaces made by turning a profile around an axis: cylinder, cone, sphere and torus. A
 * surface supplies profile(v), its radius and height with their first two derivatives, and
 * RevolvedSurface combines these with the directions at angle u into points, derivatives and
 * grids. Going back, invert() finds the parameters of a point, and closestParameter() then fits
 * them to a hint and to the range. On cylinder and cone v is a length and scales with the surface,
 * while on sphere and torus it is an angle and doesn't.
 */
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Tangents.h>
#include <quill/JtBrep/tessellation/ArcSteps.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

namespace Jt {

template <class T>
void RevolvedSurface<T>::evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    // r[k] and h[k] are the k-th derivatives of radius and height by v. Turning by u takes outward
    // to forward and forward to -outward, hence the sign in duu. On the equator of a sphere of
    // radius 2, du is 2 * forward, dv is 2 * axis, and duu and dvv are both -2 * outward.
    const auto [r, h] = profile(uv[1]);
    const JtVec3<T> out = outward(uv[0]), on = forward(uv[0]), &up = this->axis;
    d.point = this->location + r[0] * out + h[0] * up;
    d.du = r[0] * on;
    d.dv = r[1] * out + h[1] * up;
    d.duu = -r[0] * out;
    d.duv = r[1] * on;
    d.dvv = r[2] * out + h[2] * up;
}

template <class T>
void RevolvedSurface<T>::evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du,
                                          JtVec3<T>& dv) const {
    tangentsFromDerivatives(*this, uv, p, du, dv);
}

template <class T> void RevolvedSurface<T>::evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const {
    const auto [r, h] = profile(uv[1]);
    p = this->location + r[0] * outward(uv[0]) + h[0] * this->axis;
}

template <class T>
void RevolvedSurface<T>::evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs,
                                      JtVec<JtVec3<T>>& points) const {
    if (us.empty() || vs.empty()) throwStdException(JtARGUMENT);
    // One row for each u, with v running fastest. The profile is computed once for each v and the
    // direction once for each u, so a grid of 10 by 20 takes 20 profiles and 10 directions instead
    // of 200 of both.
    points.resize(us.size() * vs.size());
    // The first row holds radii and heights until its own turn comes last.
    JtVec3<T>* first = points.data();
    for (std::size_t j = 0; j < vs.size(); ++j) {
        const auto [r, h] = profile(vs[j]);
        first[j] = {r[0], h[0], T(0)};
    }
    // Counts down so that row 0, which the other rows read, is overwritten last. The test comes
    // before the decrement because an unsigned index can't fall below 0.
    for (std::size_t i = us.size(); i-- > 0;) {
        const JtVec3<T> out = outward(us[i]);
        for (std::size_t j = 0; j < vs.size(); ++j)
            first[i * vs.size() + j] = this->location + first[j][0] * out + first[j][1] * this->axis;
    }
}

template <class T> T RevolvedSurface<T>::angleAround(const JtVec3<T>& d) const {
    const T angle = std::atan2(dot(d, this->yDir()), dot(d, this->refDir));
    // Brings the angle from atan2 into one turn from 0: a point on the side of -yDir() gets 3/4 of
    // a turn, not -1/4.
    return angle < 0 ? angle + 2 * std::numbers::pi_v<T> : angle;
}

template <class T>
void RevolvedSurface<T>::closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T* t,
                                          const UVCurve<T>* curve) const {
    // On entry uv is the hint, and invert() is about to overwrite it. A curve given with its
    // parameter t replaces the hint.
    JtVec2<T> hint = uv;
    if (curve) {
        if (!t) throwStdException(JtARGUMENT);
        curve->evaluate(*t, hint);
    }
    this->invert(x, uv);
    constexpr T pi = std::numbers::pi_v<T>;
    for (int i = 0; i < 2; ++i) {
        if (i == 0 || closesInV()) {
            // Adds whole turns until the angle is within half a turn of the hint, so a path across
            // the seam doesn't jump. With a hint of 6.2 and an angle of 0.1, the difference of 6.1
            // rounds to one turn and gives about 6.38. Such an angle isn't clamped to the range.
            const T away = hint[i] - uv[i];
            if (std::abs(away) > pi) uv[i] += 2 * pi * std::round(away / (2 * pi));
        } else {
            uv[i] = this->range.clamp(uv)[i];
        }
    }
    JtVec3<T> p;
    evaluate(uv, p);
    squaredDistance = dot(p - x, p - x);
}

template <class T> void RevolvedSurface<T>::initParamGrid(JtParaSurfTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    const UVBox<T>& range = this->range;
    const auto steps = [&](T radius, T width) {
        return quill::stepCount(width,
                                quill::arcStep(radius, tessellator->chordalTol, tessellator->angularTol));
    };
    const JtVec2<T> radii = gridRadii();
    // A second radius of 0 means the profile is straight, and one step in v is enough.
    int nu = steps(radii[0], range.width()), nv = radii[1] > 0 ? steps(radii[1], range.height()) : 1;
    if (closesInV() && nv == 2) nv = 3; // two steps around a tube would flatten it
    // A radius near the limits asks for the finest steps both ways, which would fill the memory.
    const double excess = std::sqrt(double(nu) * nv / quill::mostCells);
    if (excess > 1) {
        nu = int(nu / excess) + 1;
        nv = int(nv / excess) + 1;
    }
    this->fillGrid(tessellator, nu, nv);
}

template <class T> void RevolvedSurface<T>::rebaseParameters(UVReparam<T>& map) {
    map = {};
    // u can start anywhere on a turned surface, so its start is moved to 0. How far v moves is
    // left to startOfV().
    const JtVec2<T> start(this->range.min[0], startOfV());
    if (start[1] != 0) moveAlongAxis(start[1]);
    // Once refDir points to where the range began, u = 0 gives what start[0] gave before.
    if (start[0] != 0) this->refDir = unit(outward(start[0])); // also where the radius is 0
    this->moveRange(start, map);
}

namespace {

// Relative to the larger value, which is expected not to be negative: at a tolerance of 0.001, 100
// and 100.05 are the same, as the limit is 0.1.
template <class T> bool differ(T a, T b, T tolerance) { return std::abs(a - b) > std::max(a, b) * tolerance; }

} // namespace

// Cylinder and cone

template <class T> typename RevolvedSurface<T>::Profile StraightRevolvedSurface<T>::profile(T v) const {
    // v is the height itself, so its derivatives are 1 and 0, and the radius changes linearly with
    // it.
    return {{radiusAt(v), slope(), 0}, {v, 1, 0}};
}

template <class T> JtVec2<T> StraightRevolvedSurface<T>::gridRadii() const {
    // The widest circle needs the finest steps, and on a straight profile it lies at an end.
    return {std::max({radius, radiusAt(this->range.min[1]), radiusAt(this->range.max[1])}), T(0)};
}

template <class T> void StraightRevolvedSurface<T>::invert(const JtVec3<T>& x, JtVec2<T>& uv) const {
    const JtVec3<T> d = x - this->location;
    uv = {this->angleAround(d), dot(d, this->axis)};
}

template <class T> void StraightRevolvedSurface<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    radius *= scale;
    // v is a length along the axis and scales; u is an angle and stays.
    this->range.min[1] *= scale;
    this->range.max[1] *= scale;
}

template <class T> void StraightRevolvedSurface<T>::moveAlongAxis(T v) {
    // radius belongs to v = 0, so it has to change along with the location.
    radius = radiusAt(v);
    this->location += v * this->axis;
}

/// The arcs at both ends of the range hold all extremes.
template <class T> void StraightRevolvedSurface<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    constexpr T pi = std::numbers::pi_v<T>;
    const T start = this->range.min[0], end = this->range.max[0];
    const JtVec3<T> x = this->refDir, y = this->yDir();
    JtBox3<T> arc; // of radius 1
    arc.extend(this->outward(start));
    arc.extend(this->outward(end));
    for (int k = 0; k < 3; ++k) {
        // Coordinate k of the unit circle is cos(u) * x[k] + sin(u) * y[k], which is greatest at
        // this angle and least half a turn later.
        const T summit = std::atan2(y[k], x[k]); // the summits lie half a turn apart
        // The first extreme at or after the start. With the summit at 0 and a start of 1, the
        // quotient of about 0.32 rounds up to 1, and first is pi.
        const T first = summit + std::ceil((start - summit) / pi) * pi;
        for (int i = 0; i < 3 && first + i * pi < end; ++i) {
            const T reach = this->outward(first + i * pi)[k];
            arc.min[k] = std::min(arc.min[k], reach);
            arc.max[k] = std::max(arc.max[k], reach);
        }
    }
    JtBox3<T> box;
    for (T v : {this->range.min[1], this->range.max[1]}) {
        const JtVec3<T> centre = this->location + v * this->axis;
        // Adding both corners also covers a radius below 0, which merely swaps them.
        box.extend(centre + radiusAt(v) * arc.min);
        box.extend(centre + radiusAt(v) * arc.max);
    }
    min = box.min;
    max = box.max;
}

template <class T>
bool StraightRevolvedSurface<T>::onSameAxis(const StraightRevolvedSurface& o, T tolerance) const {
    const JtVec3<T> apart = this->location - o.location;
    // Locations may differ along the axis, in either direction. Nearly equal ones are accepted
    // first, since a vector of length 0 has no direction for unit().
    return this->sameAxis(o, tolerance) && (dot(apart, apart) <= tolerance * tolerance ||
                                            std::abs(dot(unit(apart), this->axis)) >= 1 - tolerance);
}

template <class T> void StraightRevolvedSurface<T>::printSizes(std::FILE* out) const {
    debugPrintf(out, "radius: %5.6f\n", double(radius));
}

template <class T> void Cylinder<T>::distance(const JtVec3<T>& x, T& distance) const {
    const JtVec3<T> d = x - this->location;
    // Taking away the part along the axis leaves the distance from the axis. With radius 2, a
    // point 5 away from it gives 3 and a point on it gives 2. The range isn't looked at.
    distance = std::abs(length(d - dot(d, this->axis) * this->axis) - this->radius);
}

template <class T> bool Cylinder<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<Cylinder> o = as<Cylinder>(other);
    return o && this->onSameAxis(*o, tolerance) && !differ(this->radius, o->radius, tolerance);
}

template <class T>
void Cone<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                     JtVec3<T>& normal) const {
    this->evaluateTangents(uv, p, du, dv);
    // Uses forward() and not du, which shrinks to 0 at the apex. The normal is therefore the same
    // along a whole line of the cone.
    normal = unit(cross(this->forward(uv[0]), dv));
}

template <class T> void Cone<T>::distance(const JtVec3<T>& x, T& distance) const {
    JtVec2<T> uv;
    JtVec3<T> p;
    this->invert(x, uv);
    this->evaluate({uv[0], this->range.clamp(uv)[1]}, p);
    distance = length(p - x);
}

template <class T> bool Cone<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<Cone> o = as<Cone>(other);
    return o && this->onSameAxis(*o, tolerance) && std::abs(_angle - o->_angle) <= tolerance;
}

template <class T> void Cone<T>::printSizes(std::FILE* out) const {
    StraightRevolvedSurface<T>::printSizes(out);
    debugPrintf(out, "angle: %5.6f\n", double(_angle));
}

// Sphere and torus

template <class T> typename RevolvedSurface<T>::Profile Sphere<T>::profile(T v) const {
    // Rounding leaves the cosine of a quarter turn slightly off 0, so parameters this near a pole,
    // or past it, get exact values. The radius and du are then 0 for every u.
    constexpr T pole = std::numbers::pi_v<T> / 2, near = sizeof(T) == 4 ? T(1e-6) : T(1e-15);
    T sine = std::sin(v), cosine = std::cos(v);
    if (pole - v < near) sine = 1, cosine = 0; // a pole is one point, not a tiny circle
    if (v + pole < near) sine = -1, cosine = 0;
    return {{radius * cosine, -radius * sine, -radius * cosine},
            {radius * sine, radius * cosine, -radius * sine}};
}

template <class T>
void Sphere<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                       JtVec3<T>& normal) const {
    this->evaluateTangents(uv, p, du, dv);
    // At the poles du is 0 and a cross product would give no normal; the direction from the centre
    // still does.
    normal = unit(p - this->location);
}

template <class T>
void Sphere<T>::evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const {
    this->evaluate(uv, p);
    normal = unit(p - this->location);
}

template <class T> void Sphere<T>::invert(const JtVec3<T>& x, JtVec2<T>& uv) const {
    const JtVec3<T> d = x - this->location;
    const T height = dot(d, this->axis);
    // The distance from the axis isn't negative, so v stays within a quarter turn of the equator.
    // A point as far up as it is out gets pi / 4.
    uv = {this->angleAround(d), std::atan2(height, length(d - height * this->axis))};
}

template <class T> void Sphere<T>::distance(const JtVec3<T>& x, T& distance) const {
    distance = std::abs(length(x - this->location) - radius);
}

template <class T> void Sphere<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    radius *= scale;
}

template <class T> bool Sphere<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<Sphere> o = as<Sphere>(other);
    // The axis isn't compared, because turning a sphere doesn't change its shape.
    return o && length(this->location - o->location) <= tolerance && !differ(radius, o->radius, tolerance);
}

template <class T> void Sphere<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    // Takes the whole sphere, even if the range covers a part of it.
    const JtVec3<T> reach(radius, radius, radius);
    min = this->location - reach;
    max = this->location + reach;
}

template <class T> void Sphere<T>::printSizes(std::FILE* out) const {
    debugPrintf(out, "radius: %5.6f\n", double(radius));
}

template <class T> typename RevolvedSurface<T>::Profile Torus<T>::profile(T v) const {
    // v runs around the tube from its outermost circle. With radii 3 and 1, the radius is 4 at v =
    // 0, 3 at a quarter turn, where the height is 1, and 2 at half a turn.
    const T sine = minorRadius * std::sin(v), cosine = minorRadius * std::cos(v);
    return {{majorRadius + cosine, -sine, -cosine}, {sine, cosine, -sine}};
}

template <class T> void Torus<T>::invert(const JtVec3<T>& x, JtVec2<T>& uv) const {
    const JtVec3<T> d = x - this->location;
    const T height = dot(d, this->axis);
    // On the inner part the profile's radius is negative, so a point lies across the axis from
    // outward(u), and both the direction and the distance change sign. With radii 1 and 2, the
    // point -refDir gets u = 0 and v = atan2(0, -1 - 1) = pi.
    const T side = isInnerPart() ? -1 : 1;
    uv = {this->angleAround(side * d),
          std::atan2(height, side * length(d - height * this->axis) - majorRadius)};
}

template <class T> bool Torus<T>::isInnerPart() const {
    // A tube no thicker than the major radius doesn't cross the axis, so the radius can't fall
    // below 0.
    if (minorRadius <= majorRadius) return false;
    const T low = this->range.min[1], high = this->range.max[1];
    // Samples inside the range, because at its ends the inner part may touch the axis with radius
    // 0. With radii 1 and 2, the radius is negative between 2/3 pi and 4/3 pi.
    return std::ranges::all_of(std::array{T(0.1), T(0.5), T(0.9)},
                               [&](T s) { return profile(low + s * (high - low)).radius[0] < 0; });
}

template <class T> void Torus<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->location = (this->location + offset) * scale;
    majorRadius *= scale;
    minorRadius *= scale;
}

template <class T> bool Torus<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<Torus> o = as<Torus>(other);
    return o && length(this->location - o->location) <= tolerance && this->sameAxis(*o, tolerance) &&
           !differ(minorRadius, o->minorRadius, tolerance) && !differ(majorRadius, o->majorRadius, tolerance);
}

template <class T> void Torus<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    for (int k = 0; k < 3; ++k) {
        // How far a unit circle around the axis reaches in coordinate k; rounding could push the
        // difference below 0, hence the max. With radii 3 and 1 around z, the box reaches 4 in x
        // and y and 1 in z. It holds the whole torus, whatever the range.
        const T across = std::sqrt(std::max(T(0), 1 - this->axis[k] * this->axis[k]));
        const T reach = majorRadius * across + minorRadius;
        min[k] = this->location[k] - reach;
        max[k] = this->location[k] + reach;
    }
}

template <class T> void Torus<T>::printSizes(std::FILE* out) const {
    debugPrintf(out, "major radius: %5.6f\n", double(majorRadius));
    debugPrintf(out, "minor radius: %5.6f\n", double(minorRadius));
}

// Bases are listed along with the surfaces, because their members are defined here too and a
// derived class doesn't instantiate them.
#define REVOLVED_SURFACES(T)                                                                                 \
    template class RevolvedSurface<T>;                                                                       \
    template class StraightRevolvedSurface<T>;                                                               \
    template class Cylinder<T>;                                                                              \
    template class Cone<T>;                                                                                  \
    template class Sphere<T>;                                                                                \
    template class Torus<T>;
REVOLVED_SURFACES(float)
REVOLVED_SURFACES(double)

} // namespace Jt
