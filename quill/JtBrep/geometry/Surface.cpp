/*
 * Answers questions about a surface of any kind from its own evaluation, box and parameter values:
 * nearest points, normals, tolerance and size. The search for a nearest point starts on a net:
 * getSearchLines gives the lines, evaluateGrid the points, nearestOnNet a first guess, and descend
 * refines it. closestParameter goes that way through invert or, given a trimming curve, searches
 * along the curve alone. The diagonal of the box is kept between calls, so a change of shape has
 * to be told through changed().
 */
#include <quill/JtBrep/geometry/Surface.h>

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Minimize.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

namespace Jt {

template <class T> T Surface<T>::tolerance() const {
    // Zero counts as set. Otherwise the result is a millionth of the middle's distance from the
    // origin plus the diagonal: a box from (0, 0, 0) to (3, 4, 0) gives (2.5 + 5) * 1e-6 = 7.5e-6.
    if (_tolerance > -1) return _tolerance;
    const JtBox3<T> b = box();
    const JtVec3f min(b.min), max(b.max);
    return (length((min + max) * 0.5f) + length(max - min)) * 1e-6f;
}

template <class T> T Surface<T>::diagonal() const {
    // Negative means not known yet. Threads that come here together may each compute the value,
    // but they get the same one and nothing else hangs on it, so relaxed order is enough.
    T known = _diagonal.load(std::memory_order_relaxed);
    if (known < 0) {
        known = length(box().extent());
        _diagonal.store(known, std::memory_order_relaxed);
    }
    return known;
}

template <class T>
void Surface<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                        JtVec3<T>& normal) const {
    evaluateTangents(uv, p, du, dv);
    normal = unit(cross(du, dv));
}

template <class T>
void Surface<T>::evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const {
    JtVec3<T> du, dv;
    evaluateTangents(uv, p, du, dv);
    normal = unit(cross(du, dv));
}

template <class T>
void Surface<T>::evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const {
    if (us.empty() || vs.empty()) throwStdException(JtARGUMENT);
    // Point (i, j) lands at i * vs.size() + j, which is how nearestOnNet finds it again.
    points.resize(us.size() * vs.size());
    JtVec3<T>* point = points.data();
    for (T u : us)
        for (T v : vs) evaluate({u, v}, *point++);
}

template <class T>
void Surface<T>::closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T* t,
                                  const UVCurve<T>* curve) const {
    const UVBox<T> range = paramRange();
    JtVec3<T> p;
    if (!curve) {
        invert(x, uv);
        uv = range.clamp(uv);
        evaluate(uv, p);
        squaredDistance = dot(p - x, p - x);
        return;
    }
    if (!t) throwStdException(JtARGUMENT);
    T ends[2];
    curve->getParamRange(ends);
    const auto place = [&](T s) {
        JtVec2<T> at;
        curve->evaluate(s, at);
        return range.clamp(at);
    };
    const auto distanceAt = [&](T s) {
        // A wall for the search: outside the curve's range the distance is huge. 1e38 still fits a
        // float.
        if (s < ends[0] || s > ends[1]) return T(1e38);
        evaluate(place(s), p);
        return length(p - x);
    };
    const T size = diagonal(), near = T(0.01) * size;
    T best = closestOnCurve(ends[0], ends[1], size * size, *t, distanceAt);
    // An answer at an end of the curve, or within a hundredth of the diagonal, is taken as it is.
    if (*t != ends[0] && *t != ends[1] && best > near) {
        // The guess led to a wrong stretch. Look along the whole curve.
        bool better = false;
        for (int i = 0; i <= 10; ++i) {
            const T s = ends[0] + (ends[1] - ends[0]) * T(0.1 * i), d = distanceAt(s);
            if (d < best) {
                best = d;
                *t = s;
                better = true;
            }
            if (d <= near) break;
        }
        if (better) {
            T s = *t;
            // Works on a copy, so that t keeps the best sample when the refinement brings no gain.
            const T refined = closestOnCurve(ends[0], ends[1], size * size, s, distanceAt);
            if (refined < best) {
                best = refined;
                *t = s;
            }
        }
    }
    uv = place(*t);
    squaredDistance = best * best;
}

namespace {

/// The values with the middle of every two neighbours in between.
template <class T> void halve(JtVec<T>& values) {
    // n values become 2n - 1: {0, 1, 4} turns into {0, 0.5, 1, 2.5, 4}.
    JtVec<T> finer;
    finer.reserve(2 * values.size());
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (i > 0) finer.push_back((values[i - 1] + values[i]) / 2);
        finer.push_back(values[i]);
    }
    values.swap(finer);
}

/// The place nearest to x on a net of chords between surface points.
template <class T>
void nearestOnNet(const JtVec<T>& us, const JtVec<T>& vs, const JtVec<JtVec3<T>>& points, const JtVec3<T>& x,
                  JtVec2<T>& uv) {
    const std::size_t nv = vs.size();
    T least = std::numeric_limits<T>::max();
    const auto tryChord = [&](std::size_t i, std::size_t j, std::size_t i1, std::size_t j1) {
        const JtVec3<T>& a = points[i * nv + j];
        const JtVec3<T> chord = points[i1 * nv + j1] - a;
        const T squared = dot(chord, chord);
        if (!(squared > 0)) return; // both at a pole
        // The foot of x on the chord, kept between its ends. With a = (0, 0, 0), chord = (4, 0, 0)
        // and x = (1, 2, 0), s is 4 / 16 = 0.25. uv moves by the same share, which is only a
        // guess, as the surface needn't follow the chord.
        const T s = std::clamp(dot(x - a, chord) / squared, T(0), T(1));
        const JtVec3<T> d = a + chord * s - x;
        if (dot(d, d) < least) {
            least = dot(d, d);
            uv = {us[i] + (us[i1] - us[i]) * s, vs[j] + (vs[j1] - vs[j]) * s};
        }
    };
    for (std::size_t i = 0; i < us.size(); ++i)
        for (std::size_t j = 0; j < nv; ++j) {
            if (j + 1 < nv) tryChord(i, j, i, j + 1);
            if (i + 1 < us.size()) tryChord(i, j, i + 1, j);
            if (i + 1 < us.size() && j + 1 < nv) tryChord(i, j, i + 1, j + 1);
        }
}

} // namespace

template <class T> void Surface<T>::getSearchLines(JtVec<T>& us, JtVec<T>& vs) const {
    getGrevilleParams(us, vs);
    halve(us);
    halve(vs);
}

template <class T> void Surface<T>::invert(const JtVec3<T>& x, JtVec2<T>& uv) const {
    JtVec<T> us, vs;
    JtVec<JtVec3<T>> points;
    getSearchLines(us, vs);
    evaluateGrid(us, vs, points);
    // When no chord has any length, uv keeps what came in; it is clamped before the descent.
    nearestOnNet(us, vs, points, x, uv);
    const UVBox<T> range = paramRange();
    const auto squaredDistance = [&](const JtVec2<T>& at) {
        JtVec3<T> p;
        evaluate(at, p);
        return dot(p - x, p - x);
    };
    uv = descend(x, range.clamp(uv));
    for (int d = 0; d < 2; ++d) { // on a closed surface, x may lie beyond the seam
        const bool low = uv[d] == range.min[d];
        if (!low && uv[d] != range.max[d]) continue;
        JtVec2<T> across = uv;
        across[d] = low ? range.max[d] : range.min[d];
        const T left = squaredDistance(uv);
        // Both sides of a seam are the same place but for rounding, so a thousandth is allowed.
        // Where the far side is clearly farther away, the second descent is spared.
        if (!(squaredDistance(across) <= left * T(1.001))) continue;
        across = descend(x, across);
        if (squaredDistance(across) < left) uv = across;
    }
}

/// Gauss-Newton steps towards the point nearest to x, halved where they lead away.
template <class T> JtVec2<T> Surface<T>::descend(const JtVec3<T>& x, JtVec2<T> uv) const {
    const UVBox<T> range = paramRange();
    const auto isSmall = [&](const JtVec2<T>& step) { // also where the whole range is tiny
        // A range 0.01 wide asks for steps of at most 1e-7, one 100 wide for 1e-5. Equality
        // counts, so a direction without width is settled at once.
        return std::abs(step[0]) <= T(1e-5) * std::min(T(1), range.width()) &&
               std::abs(step[1]) <= T(1e-5) * std::min(T(1), range.height());
    };
    JtVec2<T> nearest = uv;
    T least = std::numeric_limits<T>::max();
    for (int i = 0; i < 20; ++i) {
        JtVec3<T> p, du, dv;
        evaluateTangents(uv, p, du, dv);
        const T squared = dot(p - x, p - x);
        if (squared > least) {
            // The step led away. Go half way back to the best place, which uses up one of the 20
            // rounds: after a step from 0 to 8, the next tries are 4 and 2.
            if (isSmall(uv - nearest)) break;
            uv = (nearest + uv) * T(0.5);
            continue;
        }
        nearest = uv;
        least = squared;
        const JtVec2<T> next = uv + stepTowards(x - p, du, dv, uv, range);
        if (!std::isfinite(next[0]) || !std::isfinite(next[1])) break; // the tangents are parallel
        uv = range.clamp(next);
        if (isSmall(uv - nearest)) return uv;
    }
    return nearest;
}

template <class T> void Surface<T>::distance(const JtVec3<T>& x, T& distance) const {
    JtVec2<T> uv;
    JtVec3<T> p;
    invert(x, uv);
    evaluate(uv, p);
    distance = length(p - x);
}

template <class T> void Surface<T>::initParamGrid(JtParaSurfTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    tessellator->reset();
    tessellator->tessellate();
}

template <class T> void Surface<T>::getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const {
    const UVBox<T> range = paramRange();
    if (!range.valid()) throwStdException(JtSTATE);
    JtBox3<T> normals;
    // Corners, middles of the sides and the centre. The box holds these nine normals; between them
    // the surface may turn further.
    for (T a : {T(0), T(0.5), T(1)})
        for (T b : {T(0), T(0.5), T(1)}) {
            JtVec3<T> p, normal;
            evaluateNormal(
                {(1 - a) * range.min[0] + a * range.max[0], (1 - b) * range.min[1] + b * range.max[1]}, p,
                normal);
            normals.extend(normal);
        }
    min = normals.min;
    max = normals.max;
}

// The header declares these two extern, so their code has to come from here.
template class Surface<float>;
template class Surface<double>;

} // namespace Jt
