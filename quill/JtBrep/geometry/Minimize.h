#pragma once

#include <quill/JtBrep/geometry/UVBox.h>

#include <algorithm>
#include <cmath>

namespace Jt {

/// The least value that f takes between a and b near x, and where: Brent's method (Algorithms for
/// Minimization without Derivatives, chapter 5).
template <class T, class F> T brentMinimize(T a, T x, T b, F&& f, T tolerance, T& best) {
    constexpr T golden = T(0.381966), floor = T(1e-15);
    if (a > b) std::swap(a, b);
    const T low = a, high = b;
    T v = x, w = x, fx = f(x), fv = fx, fw = fx;
    T step = 0, stepBefore = 0;
    for (int i = 0; i < 50; ++i) {
        const T middle = (a + b) / 2;
        const T least = tolerance * std::abs(x) + floor;
        if (i >= 3 && std::abs(x - middle) <= std::max(T(0), 2 * least - (b - a) / 2)) break;

        bool parabolic = false;
        if (std::abs(stepBefore) > least) { // a parabola through x, v and w
            const T r = (x - w) * (fx - fv);
            T q = (x - v) * (fx - fw);
            T p = (x - v) * q - (x - w) * r;
            q = 2 * (q - r);
            if (q > 0) p = -p;
            q = std::abs(q);
            const T before = stepBefore;
            stepBefore = step;
            if (std::abs(p) < std::abs(q * before / 2) && p > q * (a - x) && p < q * (b - x)) {
                parabolic = true;
                step = p / q;
                if (x + step - a < 2 * least || b - (x + step) < 2 * least)
                    step = std::copysign(least, middle - x);
            }
        }
        if (!parabolic) {
            stepBefore = x >= middle ? a - x : b - x;
            step = golden * stepBefore;
        }
        const T u =
            std::clamp(std::abs(step) >= least ? x + step : x + std::copysign(least, step), low, high);
        const T fu = f(u);
        if (fu <= fx) {
            (u >= x ? a : b) = x;
            v = w, fv = fw;
            w = x, fw = fx;
            x = u, fx = fu;
        } else {
            (u < x ? a : b) = u;
            if (fu <= fw || w == x) {
                v = w, fv = fw;
                w = u, fw = fu;
            } else if (fu <= fv || v == x || v == w) {
                v = u, fv = fu;
            }
        }
    }
    best = x;
    return fx;
}

/// Lets f, the distance of a curve point from a target, guide t to the nearest point. A start within 1e-6 of
/// an end of the range, or of a shorter range's length, is taken for that end, and one that is near the
/// target already, measured by the square of `size`, stays.
template <class T, class F> T closestOnCurve(T start, T end, T squaredSize, T& t, F&& f) {
    if (start > end) std::swap(start, end);
    const T nearEnd = T(1e-6) * std::min(T(1), end - start);
    if (t <= start + nearEnd) return f(t = start);
    if (t >= end - nearEnd) return f(t = end);
    const T distance = f(t);
    if (distance * distance < T(1e-8) * squaredSize) return distance;
    // Counted from the start, so that the tolerance is a part of the range wherever that lies.
    T along = t - start;
    const T least = brentMinimize(
        T(0), along, end - start, [&](T s) { return f(std::min(start + s, end)); }, T(1e-4), along);
    t = std::min(start + along, end);
    return least;
}

/// The Gauss-Newton step of a search for the place on a surface that is nearest to a point: `off` leads there
/// from `uv`, where the surface has the tangents du and dv. Where the range ends, the step runs along the
/// border; one that was only cut off there would miss the place where the tangents aren't square to each
/// other. It isn't finite when the tangents are parallel.
template <class T>
JtVec2<T> stepTowards(const JtVec3<T>& off, const JtVec3<T>& du, const JtVec3<T>& dv, const JtVec2<T>& uv,
                      const UVBox<T>& range, T damping = 0) {
    const T mixed = dot(du, dv), squared[] = {dot(du, du) + damping, dot(dv, dv) + damping},
            slope[] = {dot(du, off), dot(dv, off)};
    const T det = squared[0] * squared[1] - mixed * mixed;
    JtVec2<T> step((squared[1] * slope[0] - mixed * slope[1]) / det,
                   (squared[0] * slope[1] - mixed * slope[0]) / det);
    for (int d = 0; d < 2; ++d) {
        const T there = uv[d] + step[d], held = std::clamp(there, range.min[d], range.max[d]);
        if (there == held || !std::isfinite(there)) continue;
        step[d] = held - uv[d];
        if (squared[1 - d] > 0) step[1 - d] = (slope[1 - d] - mixed * step[d]) / squared[1 - d];
    }
    return step;
}

} // namespace Jt
