#pragma once

#include <quill/JtBrep/geometry/UVBox.h>

// Tests of points in a parameter plane. They compute in double: for single-precision points that makes the
// sign of a cross product exact, which is what keeps a triangulation consistent.
namespace quill {

template <class T> double crossOf(const JtVec2<T>& a, const JtVec2<T>& b, const JtVec2<T>& c) {
    return (double(b[0]) - a[0]) * (double(c[1]) - a[1]) - (double(b[1]) - a[1]) * (double(c[0]) - a[0]);
}

/// What the path a, b, c does at b.
enum class Turn : int { Left = 0, Degenerate = 2, Right = 4, Back = 13, Straight = 21 };

template <class T> Turn classifyTriangle2d(const JtVec2<T>& a, const JtVec2<T>& b, const JtVec2<T>& c) {
    constexpr double tolerance = 1e-12;
    const double abu = double(b[0]) - a[0], abv = double(b[1]) - a[1];
    const double bcu = double(c[0]) - b[0], bcv = double(c[1]) - b[1];
    if (abu * abu + abv * abv <= tolerance || bcu * bcu + bcv * bcv <= tolerance) return Turn::Degenerate;
    const double acu = double(c[0]) - a[0], acv = double(c[1]) - a[1];
    const double cross = acu * abv - acv * abu;
    if (cross * cross <= tolerance * (acu * acu + acv * acv))
        return bcu * abu + bcv * abv < 0 ? Turn::Back : Turn::Straight;
    return cross < 0 ? Turn::Left : Turn::Right;
}

/// Whether the segments cross properly: the ends of each lie strictly on both sides of the other.
template <class T>
bool segmentsCross(const JtVec2<T>& a, const JtVec2<T>& b, const JtVec2<T>& c, const JtVec2<T>& d) {
    const double onA = crossOf(c, d, a), onB = crossOf(c, d, b);
    if (!((onA < 0 && onB > 0) || (onA > 0 && onB < 0))) return false;
    const double onC = crossOf(a, b, c), onD = crossOf(a, b, d);
    return (onC < 0 && onD > 0) || (onC > 0 && onD < 0);
}

/// Whether the segment may touch the box. Generous: what it denies is certain.
inline bool segmentTouches(const JtVec2d& a, const JtVec2d& b, const Jt::UVBox<double>& box) {
    if (std::max(a[0], b[0]) < box.min[0] || std::min(a[0], b[0]) > box.max[0] ||
        std::max(a[1], b[1]) < box.min[1] || std::min(a[1], b[1]) > box.max[1])
        return false;
    // The corner that lies farthest to either side of the segment's line decides.
    const double du = b[0] - a[0], dv = b[1] - a[1];
    const double middle =
        (box.min[1] + box.max[1] - 2 * a[1]) * du - (box.min[0] + box.max[0] - 2 * a[0]) * dv;
    const double reach = box.height() * std::abs(du) + box.width() * std::abs(dv);
    return std::abs(middle) <= reach * (1 + 1e-9);
}

} // namespace quill
