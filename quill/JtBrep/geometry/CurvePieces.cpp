/*
 * Cuts, reverses and restarts NURBS curves and surfaces, and writes arcs as NURBS curves. The data
 * are copied into a Spline, changed there and made into a new object, so the input stays as it
 * was. A cut first raises the knots at both ends until control points lie on the curve, and then
 * drops what is outside. Surfaces take the same path through changed, one direction after the
 * other. Lines, circles and ellipses keep their kind and just get new ends or a new range.
 */
#include <quill/JtBrep/geometry/CurvePieces.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>

#include <numbers>

namespace Jt {
namespace {

/// The data of a NURBS curve while they are worked on.
struct Spline {
    // There are count() + degree + 1 knots. points holds `dimension` numbers for each control
    // point; rational ones have their coordinates already multiplied by the weight, which comes
    // last, so plain blending is right for them too.
    int degree, dimension;
    std::vector<double> knots, points;

    template <class Nurbs> static Spline of(const Nurbs& curve) {
        Spline spline;
        int count;
        const double *knots, *points;
        curve.getInternals(spline.degree, count, knots, points, spline.dimension);
        spline.knots.assign(knots, knots + count + spline.degree + 1);
        spline.points.assign(points, points + std::size_t(count) * spline.dimension);
        return spline;
    }
    /// Lets t be a knot `degree` times, so that a control point lies on the curve there (Boehm's insertion).
    void breakAt(double t) {
        // Each round adds one knot and one control point and leaves the shape alone. A t that is
        // there `degree` times already, as at clamped ends, changes nothing. With degree 2 and
        // knots 0 0 0 1 1 1, t = 0.5 takes two rounds.
        for (auto times = std::ranges::count(knots, t); times < degree; ++times) {
            const int span = int(std::ranges::upper_bound(knots, t) - knots.begin()) - 1;
            // A copy, because a vector can't insert a stretch of itself.
            const std::vector<double> twice(point(span), point(span + 1));
            points.insert(point(span), twice.begin(), twice.end());
            // Runs downwards so that point(i - 1) is still the old one. With degree 1, knots 0 0 1
            // 1 and t = 0.25, span is 1, share 0.25, and the new point is 0.75 of the first and
            // 0.25 of the second.
            for (int i = span; i > span - degree; --i) {
                const double share = (t - knots[i]) / (knots[i + degree] - knots[i]);
                for (int c = 0; c < dimension; ++c)
                    point(i)[c] = (1 - share) * point(i - 1)[c] + share * point(i)[c];
            }
            // Comes after the loop, whose shares need the old knots.
            knots.insert(knots.begin() + span + 1, t);
        }
    }
    /// A knot that lies within rounding of t, else t inside the range.
    double snapped(double t) const {
        // Without this, a cut a hair beside a knot would leave a sliver of a span. Over a range of
        // 0 to 10, knots within 1e-8 of t count as t.
        const double near = 1e-9 * (knots.back() - knots.front());
        t = std::clamp(t, knots.front(), knots.back());
        const double next = *std::ranges::lower_bound(knots, t - near);
        return next <= t + near ? next : t;
    }
    void keep(double low, double high) {
        breakAt(low);
        breakAt(high);
        // first is the last knot at low and last the first knot at high. The control points on the
        // curve there are first - degree and last - 1, and these two with all between them stay.
        const int first = int(std::ranges::upper_bound(knots, low) - knots.begin()) - 1,
                  last = int(std::ranges::lower_bound(knots, high) - knots.begin());
        // The tail goes first, since erasing the front would shift the index of the tail.
        points.erase(point(last), points.end());
        points.erase(points.begin(), point(first - degree));
        knots.resize(last + degree + 1);
        knots.erase(knots.begin(), knots.begin() + (first - degree));
        // The outermost knots may still belong to the neighbouring spans, and the clamp draws them
        // onto the ends. Keeping 0.5 to 1 of 0 0 0 0.5 0.5 1 1 1 leaves 0 0.5 0.5 1 1 1, which
        // becomes 0 0 0 1 1 1.
        for (double& knot : knots) knot = std::clamp((knot - low) / (high - low), 0.0, 1.0);
    }
    void reverse() {
        const double low = knots.front(), high = knots.back();
        std::ranges::reverse(knots);
        // Mirrors the knots within the same range: 0 0 0 0.25 1 1 1 becomes 0 0 0 0.75 1 1 1. The
        // ends are swapped by value so that rounding can't split their repeated knots.
        for (double& knot : knots) knot = knot == low ? high : knot == high ? low : low + (high - knot);
        for (int i = 0, j = count() - 1; i < j; ++i, --j) std::swap_ranges(point(i), point(i + 1), point(j));
    }
    /// With its weights, but for rounding.
    bool closes() {
        // The gap is held against the largest number in the last point, so the size of the model
        // doesn't matter.
        const auto last = point(count() - 1);
        double most = 0, gap = 0;
        for (int c = 0; c < dimension; ++c) {
            most = std::max(most, std::abs(last[c]));
            gap = std::max(gap, std::abs(last[c] - points[c]));
        }
        return gap <= 1e-10 * most;
    }
    /// One that closes begins and ends at t instead, which lies inside.
    void beginAt(double t) {
        breakAt(t);
        const double low = knots.front(), period = knots.back() - low;
        const auto first = std::ranges::lower_bound(knots, t);
        // Drops one of the end knots, for high becomes an inner knot and `degree` times is enough
        // there. With degree 2, 0 0 0 1 1 2 2 2 begun at 1 becomes 1 1 1 2 2 3 3 3.
        std::vector<double> turned(first, knots.end() - 1); // t, ..., high
        turned.insert(turned.begin(), t);
        for (auto knot = knots.begin() + degree + 1; knot != first; ++knot) turned.push_back(*knot + period);
        turned.insert(turned.end(), std::size_t(degree + 1), t + period);
        const auto start = point(int(first - knots.begin()) - 1); // the point at t
        std::vector<double> moved(start, points.end());
        // Goes on from the second point, since the first equals the last and would appear twice.
        // The point at t is copied once more to close the curve.
        moved.insert(moved.end(), point(1), start + dimension);
        knots = std::move(turned);
        points = std::move(moved);
    }
    int count() const { return int(points.size()) / dimension; }
    // Inserting into or erasing from points makes these iterators invalid, so they are fetched
    // anew each time.
    std::vector<double>::iterator point(int i) { return points.begin() + std::ptrdiff_t(i) * dimension; }

    template <class Nurbs> SharedPtr<Nurbs> curve() const {
        const auto made = make<Nurbs>();
        made->set(degree, count(), knots.data(), points.data(), dimension);
        return made;
    }
};

template <class Nurbs> SharedPtr<Nurbs> nurbsPiece(const Nurbs& curve, double from, double to) {
    if (!curve.valid() || !std::isfinite(from - to)) return {};
    Spline spline = Spline::of(curve);
    if (!std::isfinite(spline.knots.back() - spline.knots.front())) return {};
    // The stretch is cut in rising order and turned round afterwards: from 0.8 to 0.3 keeps 0.3 to
    // 0.8 and then reverses it. Ends that snap to the same knot give null.
    const double low = spline.snapped(std::min(from, to)), high = spline.snapped(std::max(from, to));
    if (!(low < high)) return {};
    spline.keep(low, high);
    if (to < from) spline.reverse();
    const SharedPtr<Nurbs> piece = spline.template curve<Nurbs>();
    piece->setCurveType(curve.curveType());
    return piece;
}

template <class Nurbs, class Point>
SharedPtr<Nurbs> arc(const Point& centre, const Point& x, const Point& y, double from, double to,
                     int spans = 0) {
    // The small deduction keeps rounding from adding a span: a quarter turn that comes out a hair
    // over 1 still gets one.
    if (!spans) spans = std::clamp(int(std::ceil(std::abs(to - from) / (std::numbers::pi / 2) - 1e-9)), 1, 4);
    const double step = (to - from) / (2 * spans);
    Spline spline{2, Point::size() + 1, {0}, {}};
    for (int i = 0; i <= 2 * spans; ++i) {
        // Odd points are the corners where the tangents at both ends of a span meet, and their
        // weight is the cosine of half its angle. For a quarter turn from 0, x and y both get
        // 0.7071 with the weight 0.7071, which is the corner centre + x + y.
        const double t = from + i * step, weight = i % 2 ? std::cos(step) : 1;
        const Point weighted = centre * weight + x * std::cos(t) + y * std::sin(t);
        spline.points.insert(spline.points.end(), weighted.data(), weighted.data() + Point::size());
        spline.points.push_back(weight);
        // Together with the single 0 at the start and the 1 added below, two spans get the knots 0
        // 0 0 0.5 0.5 1 1 1.
        if (i % 2 == 0) spline.knots.insert(spline.knots.end(), 2, double(i / 2) / spans);
    }
    spline.knots.push_back(1);
    // The sine of a rounded full turn isn't quite 0, so the first point is copied to let the curve
    // close exactly.
    if (std::abs(to - from) == 2 * std::numbers::pi)
        std::copy(spline.point(0), spline.point(1), spline.point(2 * spans));
    return spline.template curve<Nurbs>();
}

/// `change` gets each direction's number, with the surface as a curve whose points are whole lines across.
/// Null where it refuses.
template <class Change>
SharedPtr<NURBSSurface<double>> changed(const NURBSSurface<double>& surface, Change&& change) {
    int degree[2], count[2], dimension;
    const double *knots[2], *given;
    surface.getInternals(degree[0], degree[1], count[0], count[1], knots[0], knots[1], given, dimension);
    std::vector<double> points(given, given + std::size_t(count[0]) * count[1] * dimension), kept[2];
    // Each pass swaps rows and columns when it writes the points back. Both must run, even for a
    // direction left unchanged, to return to the order that set expects.
    for (const int d : {1, 0}) {
        Spline lines{
            degree[d], count[1 - d] * dimension, {knots[d], knots[d] + count[d] + degree[d] + 1}, points};
        if (!change(d, lines)) return {};
        // The next pass needs the new count for the width of its lines.
        count[d] = lines.count();
        kept[d] = lines.knots;
        points.clear();
        for (int across = 0; across < count[1 - d]; ++across)
            for (int i = 0; i < count[d]; ++i) {
                const auto point = lines.point(i) + std::ptrdiff_t(across) * dimension;
                points.insert(points.end(), point, point + dimension);
            }
    }
    const auto made = make<NURBSSurface<double>>();
    made->set(degree[0], degree[1], count[0], count[1], kept[0].data(), kept[1].data(), points.data(),
              dimension);
    return made;
}

template <int n> JtFixedVec<double, n> pointOf(const Curve<double, n>& curve, double t) {
    JtFixedVec<double, n> p;
    curve.evaluate(t, p);
    return p;
}

} // namespace

SharedPtr<XYZCurve<double>> pieceOf(const XYZCurve<double>& curve, double from, double to) {
    if (const auto* nurbs = as<NURBSXYZCurve<double>>(&curve)) return nurbsPiece(*nurbs, from, to);
    if (as<XYZLine<double>>(&curve)) return make<XYZLine<double>>(pointOf(curve, from), pointOf(curve, to));
    if (!as<RoundXYZCurve<double>>(&curve)) return {};
    const SharedPtr<RoundXYZCurve<double>> round = static_cast<RoundXYZCurve<double>*>(curve._virtualClone());
    const double sense = to < from ? -1 : 1;
    // About the opposite axis each angle changes its sign. From 2 to 1 becomes -2 to -1 about the
    // turned axis: the same points, with a rising parameter.
    round->axis *= sense;
    round->range[0] = sense * from;
    round->range[1] = sense * to;
    return round;
}

SharedPtr<UVCurve<double>> pieceOf(const UVCurve<double>& curve, double from, double to) {
    if (const auto* nurbs = as<NURBSUVCurve<double>>(&curve)) return nurbsPiece(*nurbs, from, to);
    if (as<UVLine<double>>(&curve)) return make<UVLine<double>>(pointOf(curve, from), pointOf(curve, to));
    const auto* circle = as<UVCircle<double>>(&curve);
    if (!circle) return {};
    // The angle now starts from 0 at the point of `from`. Going backwards flips the winding,
    // whichever it was.
    return make<UVCircle<double>>(circle->center, unit(pointOf(curve, from) - circle->center), circle->radius,
                                  circle->winding == (from <= to), 0.0, std::abs(to - from));
}

SharedPtr<NURBSSurface<double>> pieceOf(const NURBSSurface<double>& surface, UVBox<double>& part) {
    return changed(surface, [&](int d, Spline& lines) {
        // part is rewritten before the test, so it may have changed even when null comes back.
        part.min[d] = lines.snapped(part.min[d]);
        part.max[d] = lines.snapped(part.max[d]);
        if (!(part.min[d] < part.max[d])) return false;
        lines.keep(part.min[d], part.max[d]);
        return true;
    });
}

SharedPtr<NURBSSurface<double>> beginningAt(const NURBSSurface<double>& surface, int direction, double& t) {
    return changed(surface, [&](int d, Spline& lines) {
        if (d != direction) return true;
        t = lines.snapped(t);
        // Tested after snapping, so a t within rounding of either end is refused. closes compares
        // whole lines of control points, which means that the entire seam has to meet.
        if (!(lines.knots.front() < t && t < lines.knots.back()) || !lines.closes()) return false;
        lines.beginAt(t);
        return true;
    });
}

SharedPtr<NURBSXYZCurve<double>> reversed(const NURBSXYZCurve<double>& curve) {
    Spline spline = Spline::of(curve);
    spline.reverse();
    const auto other = spline.curve<NURBSXYZCurve<double>>();
    other->setCurveType(curve.curveType());
    return other;
}

SharedPtr<NURBSXYZCurve<double>> nurbsArc(const JtVec3d& centre, const JtVec3d& x, const JtVec3d& y,
                                          double from, double to, int spans) {
    return arc<NURBSXYZCurve<double>>(centre, x, y, from, to, spans);
}

SharedPtr<NURBSUVCurve<double>> nurbsArc(const JtVec2d& centre, const JtVec2d& x, const JtVec2d& y,
                                         double from, double to) {
    return arc<NURBSUVCurve<double>>(centre, x, y, from, to);
}

} // namespace Jt
