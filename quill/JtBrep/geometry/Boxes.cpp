/*
 * Estimates tight boxes for pieces of curves and surfaces from samples. stops chooses the
 * parameters, with a middle for each step, and extendByArc lays a parabola through each start,
 * middle and end to catch the bulge between samples. Surfaces do this twice, first along v and
 * then across u. For NURBS geometry the result is cut with the box of the whole, since the
 * parabolas may overshoot.
 */
#include <quill/JtBrep/geometry/Boxes.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

namespace quill {

using namespace Jt;

namespace {

/// Widens a box by a path of which both ends and the middle are known. A parabola tells how far it bulges.
template <class Box, class Point>
void extendByArc(Box& box, const Point& a, const Point& middle, const Point& b) {
    // low and high collect each coordinate on its own, so they are corners of a box and need not
    // lie on the path.
    Point low = middle, high = middle;
    for (int k = 0; k < Point::size(); ++k) {
        // For s from -1 to 1 the parabola is middle + slope * s + bend / 2 * s * s, with its
        // summit at s = -slope / bend. That is inside when slope is the smaller; a straight path
        // has bend 0 and is skipped. The values 0, 3, 2 give slope 1, bend -4 and the summit
        // 3.125.
        const auto slope = (b[k] - a[k]) / 2, bend = a[k] - 2 * middle[k] + b[k];
        if (!(std::abs(slope) < std::abs(bend))) continue;
        const auto summit = middle[k] - slope * slope / (2 * bend);
        (bend > 0 ? low : high)[k] = summit;
    }
    for (const Point& p : {a, low, high, b}) box.extend(p);
}

/// Control points bound a spline, and a parabola may reach a little beyond.
template <class Box> Box common(const Box& a, const Box& b) {
    // Keeps what lies in both boxes. If that leaves nothing valid, a is returned as it was.
    Box box = a;
    for (int k = 0; k < a.min.size(); ++k) {
        box.min[k] = std::max(a.min[k], b.min[k]);
        box.max[k] = std::min(a.max[k], b.max[k]);
    }
    return box.valid() ? box : a;
}

/// From one value to another over those that the geometry is tied to, where it may have a corner. Between
/// them it is smooth, and a sixth of a turn is little enough for a parabola.
template <class T> JtVec<T> stops(const JtVec<T>& own, T from, T to, bool straight) {
    // from and to may come in either order; the stops always rise.
    const auto [low, high] = std::minmax(from, to);
    const std::size_t most = 64;
    // own has to rise too. A value not above the last corner is passed over, which drops
    // duplicates and those before the range.
    JtVec<T> corners{low};
    if (own.size() <= most)
        for (T t : own)
            if (t > corners.back() && t < high) corners.push_back(t);
    corners.push_back(high);
    // A curved range gets at least six steps in all: one span gets 6, two get 3 each, four get 2
    // each, and from six spans on each gets 1. With more than 64 own values the corners are left
    // out and 64 even steps cover the range.
    const int steps = own.size() > most ? int(most) : straight ? 1 : int(5 / (corners.size() - 1)) + 1;
    JtVec<T> all{low}; // with the middle of each step
    for (std::size_t i = 1; i < corners.size(); ++i)
        for (int k = 1; k <= 2 * steps; ++k)
            all.push_back(k < 2 * steps ? std::lerp(corners[i - 1], corners[i], T(k) / T(2 * steps))
                                        : corners[i]);
    return all;
}

template <class T> bool isLine(const XYZCurve<T>& curve) { return curve.isA(XYZLine<T>::classTypeID()); }
template <class T> bool isLine(const UVCurve<T>& curve) { return curve.isA(UVLine<T>::classTypeID()); }

template <class Box, class Nurbs, class Curve, class T> Box boxAlong(const Curve& curve, T from, T to) {
    const auto* nurbs = as<Nurbs>(&curve);
    int degree = 0, count = 0;
    if (nurbs) nurbs->getDegreeAndNumVertices(degree, count);
    JtVec<T> own;
    curve.getGrevilleParams(own);
    // A spline of degree 1 is straight between its corners, so it is treated like a line.
    const JtVec<T> ts = stops(own, from, to, degree == 1 || isLine(curve));
    std::vector<typename Curve::Point> points(ts.size());
    for (std::size_t i = 0; i < ts.size(); ++i) curve.evaluate(ts[i], points[i]);
    Box box;
    // Even indices are the ends of steps, shared by neighbours, and odd ones the middles.
    for (std::size_t i = 2; i < points.size(); i += 2)
        extendByArc(box, points[i - 2], points[i - 1], points[i]);
    if (!nurbs) return box;
    Box bound;
    nurbs->getBBox(bound.min, bound.max);
    return common(box, bound);
}

} // namespace

template <class T> UVBox<T> boxOf(const UVCurve<T>& curve, T from, T to) {
    return boxAlong<UVBox<T>, NURBSUVCurve<T>>(curve, from, to);
}
template <class T> JtBox3<T> boxOf(const XYZCurve<T>& curve, T from, T to) {
    return boxAlong<JtBox3<T>, NURBSXYZCurve<T>>(curve, from, to);
}

template <class T> JtBox3<T> boxOf(const XYZCurve<T>& curve) {
    T range[2];
    curve.getParamRange(range);
    return boxOf(curve, range[0], range[1]);
}

template <class T> JtBox3<T> boxOf(const Surface<T>& surface, const UVBox<T>& part) {
    JtVec<T> us, vs;
    surface.getGrevilleParams(us, vs);
    us = stops(us, part.min[0], part.max[0], false);
    vs = stops(vs, part.min[1], part.max[1], false);
    JtVec<JtVec3<T>> points;
    surface.evaluateGrid(us, vs, points);
    JtBox3<T> box;
    for (std::size_t j = 2; j < vs.size(); j += 2) {
        JtBox3<T> strips[3]; // across three neighbouring lines
        for (std::size_t i = 0; i < us.size(); ++i) {
            JtBox3<T>& strip = strips[i % 2 ? 1 : i % 4 / 2 * 2];
            // The points of one u lie together with v running fastest, so p[-2], p[-1] and p[0]
            // are neighbours along v.
            const JtVec3<T>* const p = &points[i * vs.size() + j];
            strip.makeEmpty();
            extendByArc(strip, p[-2], p[-1], p[0]);
            if (i == 0 || i % 2) continue;
            // The corners of the strips are taken as paths across u, which adds the bulge in the
            // second direction.
            extendByArc(box, strips[0].min, strips[1].min, strips[2].min);
            extendByArc(box, strips[0].max, strips[1].max, strips[2].max);
        }
    }
    return surface.isA(NURBSSurface<T>::classTypeID()) ? common(box, surface.box()) : box;
}

template <class T> bool isRuled(const Surface<T>& surface) {
    if (const auto* nurbs = as<NURBSSurface<T>>(&surface)) {
        int uDegree, vDegree, uCount, vCount;
        nurbs->getDegreeAndNumVertices(uDegree, vDegree, uCount, vCount);
        // Two control points allow no degree above 1, so the surface is straight in that
        // direction.
        return uCount == 2 || vCount == 2;
    }
    return surface.isA(Plane<T>::classTypeID()) || surface.isA(StraightRevolvedSurface<T>::classTypeID()) ||
           surface.isA(SweptSurface<T>::classTypeID());
}

#define BOXES(T)                                                                                             \
    template UVBox<T> boxOf(const UVCurve<T>&, T, T);                                                        \
    template JtBox3<T> boxOf(const XYZCurve<T>&, T, T);                                                      \
    template JtBox3<T> boxOf(const XYZCurve<T>&);                                                            \
    template JtBox3<T> boxOf(const Surface<T>&, const UVBox<T>&);                                            \
    template bool isRuled(const Surface<T>&);
BOXES(float)
BOXES(double)

} // namespace quill
