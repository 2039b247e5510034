#pragma once

#include <quill/tarn/base/Vectors.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace quill {

/// The shortest chord whose angle counts, as a part of a curve or surface: at a corner, no chord passes.
constexpr double leastTurn = 0.001;
/// The shortest chord of all. A long curve of many pieces, like a spring of many turns, needs more than a
/// thousand of them.
constexpr double leastStep(std::size_t ownParameters) {
    return std::min(leastTurn, 1 / (32.0 * double(ownParameters)));
}

/// Whether chords between samples stay within tolerances. A tolerance of 0 switches its test off.
template <class T> struct ChordTests {
    T angular = 0, chordal = 0, longest = 0;
    T cosAngular = 0;
    T point = T(1e-6); ///< below this distance, points are one

    bool coincide(const JtVec3<T>& a, const JtVec3<T>& b) const {
        return std::abs(a[0] - b[0]) <= point && std::abs(a[1] - b[1]) <= point &&
               std::abs(a[2] - b[2]) <= point;
    }

    /// Whether q lies near enough to the way from p0 to p1. Past its ends, a flat curve turns back.
    bool chord(const JtVec3<T>& p0, const JtVec3<T>& q, const JtVec3<T>& p1) const {
        if (!(chordal > 0)) return true;
        JtVec3<T> foot = p0;
        if (!coincide(p0, p1)) {
            const JtVec3<T> d = p1 - p0;
            foot += std::clamp(dot(q - p0, d) / dot(d, d), T(0), T(1)) * d;
        }
        return dot(q - foot, q - foot) < chordal * chordal;
    }

    /// Whether the path p0, q, p1 turns little enough at q. Chords that are points turn nowhere.
    bool angle(const JtVec3<T>& p0, const JtVec3<T>& q, const JtVec3<T>& p1) const {
        if (!(angular > 0)) return true;
        const JtVec3<T> a = q - p0, b = p1 - q;
        const T aa = dot(a, a), bb = dot(b, b);
        if (aa <= point * point || bb <= point * point) return true;
        return !(dot(a, b) <= cosAngular * std::sqrt(aa) * std::sqrt(bb));
    }

    /// Whether the chordal tolerance is more than the rounding of such points: below it, every place is
    /// rough.
    template <class Points> bool seeChords(const Points& points) const {
        T farthest = 0;
        for (const JtVec3<T>& p : points)
            farthest = std::max({farthest, std::abs(p[0]), std::abs(p[1]), std::abs(p[2])});
        return chordal > 8 * std::numeric_limits<T>::epsilon() * farthest;
    }

    bool path(T summed) const { return !(longest > 0) || summed < longest; }

    /// Whether the diagonals of a quad pass near enough to each other.
    bool twist(const JtVec3<T>& a0, const JtVec3<T>& a1, const JtVec3<T>& b0, const JtVec3<T>& b1) const {
        if (!(chordal > 0)) return true;
        const JtVec3<T> normal = cross(b1 - a0, b0 - a1);
        const T size = length(normal);
        return size == 0 || std::abs(dot(normal, a1 - a0)) < 2 * chordal * size;
    }
};

} // namespace quill
