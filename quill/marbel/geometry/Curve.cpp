/*
 * Answers places, nearest parameters and sample parameters for the kernel's curves, and turns them
 * into splines. A Curve picks its evaluator from the shape's record when it is built; a curve on a
 * surface has none and is evaluated through its flat curve and then the surface. Parameters pass
 * through Range::inside before they reach an evaluator, so callers may go past a seam or a bound.
 * The search in nearest starts from sample points and is refined by approach, and fitted thins the
 * same samples.
 */
#include <quill/marbel/geometry/Evaluators.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/NurbsCurves.h>

#include <numbers>

namespace marbel {
namespace {

constexpr double fullTurn = 2 * std::numbers::pi;

/// The parameter is the length along it.
Spline splineOf(const MBL_pline& r) {
    // Points at (0,0,0), (3,0,0) and (3,4,0) with a base of 0 give the knots 0, 0, 3, 7, 7: the
    // first and the last stand twice, as degree 1 needs. A closed polyline visits its first point
    // once more.
    Spline line{1, {r.baseParameter}, {}};
    for (int i = 0; i < r.numPoints + r.closed; ++i) {
        const Point p = Point::from(&r.points[std::size_t(i % r.numPoints) * 3]);
        const double t = line.knots.back() + (i ? length(p - plain(line.points.back())) : 0);
        // A point that doesn't raise the parameter repeats the one before and would make a piece
        // of no length.
        if (i && !(t > line.knots.back())) continue;
        line.knots.push_back(t);
        line.points.push_back(weighted(p));
    }
    // A lone point still gets a parameter range of length 1, so that first and last differ.
    if (line.points.size() == 1)
        return segment(plain(line.points[0]), plain(line.points[0]), r.baseParameter, r.baseParameter + 1);
    line.knots.push_back(line.knots.back());
    return line;
}

template <class Class, class R, class... Radii>
Jt::SharedPtr<Jt::XYZCurve<double>> round(const R& r, Radii... radii) {
    const auto curve =
        Jt::make<Class>(pointOf(r.reference), pointOf(r.axis), pointOf(r.location), radii..., 0., fullTurn);
    curve->normalize();
    return curve;
}

template <class Class> Jt::SharedPtr<Class> nurbsOf(const Spline& spline, int coordinates) {
    const auto curve = Jt::make<Class>();
    const bool rational = spline.rational();
    curve->set(spline.degree, spline.count(), spline.knots.data(), spline.flat(coordinates, rational).data(),
               coordinates + rational);
    return curve;
}

} // namespace

double Range::inside(double t) const {
    if (kind == ENDLESS) return t;
    // In a range of 0 to 10, -3 becomes 7 and 23 becomes 3, while 10 itself stays 10 and isn't
    // wrapped to 0. The clamp below also catches what rounding leaves outside.
    if (kind == PERIODIC && (t < low || t > high)) t -= period() * std::floor((t - low) / period());
    return t > low ? std::min(t, high) : low;
}

double Range::near(double t, double other) const {
    // In a range of 0 to 10, 1 near 19 becomes 21, two turns on.
    return kind == PERIODIC ? t + period() * std::round((other - t) / period()) : t;
}

bool isClosed(const Spline& spline) {
    JtBox3d box;
    for (const Weighted& p : spline.points) box.extend(plain(p));
    // A spline may carry several points side by side, as a patch does; it is closed when the whole
    // first row meets the last.
    const std::size_t last = spline.points.size() - spline.width;
    for (std::size_t i = 0; i < spline.width; ++i)
        if (length(plain(spline.points[i]) - plain(spline.points[last + i])) > 1e-8 * box.diagonal())
            return false;
    return spline.count() > 2;
}

std::vector<double> evenly(double from, double to, int steps) {
    std::vector<double> ts;
    for (int i = 0; i < steps; ++i) ts.push_back(from + (to - from) * i / steps);
    ts.push_back(to);
    return ts;
}

std::vector<double> aroundCircle(double from, double to) {
    return evenly(from, to, int(std::clamp(std::ceil(std::abs(to - from) / fullTurn * 48), 2., 96.)));
}

std::vector<double> betweenKnots(const std::vector<double>& knots, const Range& range, double from, double to,
                                 int steps) {
    // Walks from low to high and stops at each knot between, with the given steps in every piece:
    // knots 0, 3, 7 from 1 to 7 in 2 steps give 1, 2, 3, 5, 7. Repeated knots, and those within a
    // ten-millionth of the stretch from the last stop or the end, are passed over.
    const auto [low, high] = std::minmax(from, to);
    const double period = range.period(), near = 1e-7 * (high - low);
    const double shift = period ? period * std::floor((low - range.low) / period) : 0;
    std::vector<double> ts{low};
    const auto goTo = [&](double end) {
        const std::vector<double> more = evenly(ts.back(), end, steps);
        ts.insert(ts.end(), more.begin() + 1, more.end());
    };
    // Two turns are enough for a stretch of up to one period: 8 to 13 in a range of 0 to 10 finds
    // the seam at 10 in the first. Without a period the second pass finds no knot beyond the last
    // stop and adds nothing.
    for (double moved : {shift, shift + period})
        for (auto knot = std::upper_bound(knots.begin(), knots.end(), low - moved);
             knot != knots.end() && *knot + moved < high - near; ++knot)
            if (*knot + moved > ts.back() + near) goTo(*knot + moved);
    goTo(high);
    if (to < from) std::reverse(ts.begin(), ts.end());
    return ts;
}

std::vector<double> forFitting(std::vector<double> samples) {
    if (samples.size() < 16) return evenly(samples.front(), samples.back(), 4);
    std::vector<double> few;
    // Stopping two short of the end keeps the last gap at two samples or more: 17 samples leave 0,
    // 4, 8, 12 and 16.
    for (std::size_t i = 0; i + 2 < samples.size(); i += 4) few.push_back(samples[i]);
    few.push_back(samples.back());
    return few;
}

Jt::SharedPtr<Jt::XYZCurve<double>> xyzCurveOf(const Spline& spline) {
    return nurbsOf<Jt::NURBSXYZCurve<double>>(spline, 3);
}
Jt::SharedPtr<Jt::UVCurve<double>> uvCurveOf(const Spline& spline) {
    return nurbsOf<Jt::NURBSUVCurve<double>>(spline, 2);
}

Curve::Curve(const Shape& shape) : _shape(shape) {
    if (const auto* line = shape.as<MBL_line>()) {
        // The bounds given here are just the default ones; the range stays endless, so at hands
        // any parameter on as it is.
        _evaluator = Jt::make<Jt::XYZLine<double>>(pointOf(line->location), unit(pointOf(line->direction)),
                                                   _range.low, _range.high);
    } else if (const auto* circle = shape.as<MBL_circle>()) {
        _evaluator = round<Jt::XYZCircle<double>>(*circle, circle->radius);
        _range = {0, fullTurn, Range::PERIODIC};
    } else if (const auto* ellipse = shape.as<MBL_ellipse>()) {
        _evaluator = round<Jt::XYZEllipse<double>>(*ellipse, ellipse->radius1, ellipse->radius2);
        _range = {0, fullTurn, Range::PERIODIC};
    } else if (shape.as<MBL_spcurve>()) {
        _range = shape.baseCurve->curve().range();
    } else {
        _spline =
            shape.as<MBL_pline>() ? splineOf(*shape.as<MBL_pline>()) : splineOf(*shape.as<MBL_bcurve>());
        _evaluator = xyzCurveOf(_spline);
        _range = {_spline.first(), _spline.last(), isClosed(_spline) ? Range::PERIODIC : Range::OPEN};
    }
}

Point Curve::at(double t) const {
    if (!_evaluator) {
        const Point uv = _shape.baseCurve->curve().at(t);
        return _shape.baseSurface->surface().at({uv[0], uv[1]});
    }
    Point p;
    _evaluator->evaluate(_range.inside(t), p);
    return p;
}

std::vector<double> Curve::samples(double from, double to) const {
    if (isSpline())
        return betweenKnots(_spline.knots, _range, from, to,
                            _spline.degree == 1    ? 1
                            : _spline.count() > 32 ? 4
                                                   : 8);
    if (_evaluator) return _range.kind == Range::ENDLESS ? evenly(from, to, 1) : aroundCircle(from, to);
    std::vector<double> ts = _shape.baseCurve->curve().samples(from, to);
    if (_shape.baseSurface->as<MBL_plane>() || ts.size() > 48) return ts;
    // Two samples, from a straight flat curve, give 48 steps between them; 13 samples give 4 in
    // each gap. They are sorted because betweenKnots looks knots up in rising order and turns the
    // result round itself.
    const int steps = 48 / int(ts.size() - 1); // what is straight in the parameters may go once around
    std::sort(ts.begin(), ts.end());
    return betweenKnots(ts, {}, from, to, steps);
}

std::vector<double> Curve::checkpoints(double from, double to) const {
    if (Jt::as<Jt::XYZLine<double>>(_evaluator.get())) return evenly(from, to, 2);
    // What is straight in the parameters of a surface may bend in space.
    const int fewest = _evaluator ? 5 : 11, many = 100;
    const Curve& drawn = _evaluator ? *this : _shape.baseCurve->curve();
    const auto places = [&](int steps) { return betweenKnots(drawn._spline.knots, _range, from, to, steps); };
    std::vector<double> ts = drawn.isSpline() ? places(2) : std::vector<double>();
    if (std::ssize(ts) <= fewest) return evenly(from, to, fewest);
    return std::ssize(ts) > many ? places(1) : ts;
}

/// Gauss-Newton, with steps that are halved until they help.
double Curve::approach(const Point& p, double t) const {
    const double h = 1e-7 * (_range.kind == Range::ENDLESS ? 1 : _range.high - _range.low);
    // An open range is held at its bounds, which makes the difference one-sided there, so the
    // tangent is divided by the real gap. A periodic one isn't wrapped here, or that gap could
    // span the whole period.
    const auto held = [&](double s) { return _range.kind == Range::OPEN ? _range.inside(s) : s; };
    Point off = p - at(t);
    for (int i = 0; i < 30; ++i) {
        const double before = held(t - h), after = held(t + h);
        const Point tangent = (at(after) - at(before)) * (1 / (after - before));
        double step = dot(off, tangent) / dot(tangent, tangent);
        if (!std::isfinite(step)) break;
        for (int tries = 0; tries < 8 && length(p - at(held(t + step))) > length(off); ++tries) step /= 2;
        const Point next = p - at(held(t + step));
        // A step is taken only when it comes closer, so the result is never farther off than the
        // start.
        if (!(length(next) < length(off))) break;
        t = held(t + step);
        off = next;
    }
    return _range.inside(t);
}

double Curve::nearest(const Point& p, const double* hint) const {
    if (const auto* line = Jt::as<Jt::XYZLine<double>>(_evaluator.get()))
        return dot(p - line->location, line->dir);
    // The angle comes out between minus and plus half a turn, and the range brings it to 0 to a
    // full turn.
    if (const auto* circle = Jt::as<Jt::XYZCircle<double>>(_evaluator.get()))
        return _range.inside(
            std::atan2(dot(p - circle->location, circle->yDir()), dot(p - circle->location, circle->refDir)));
    if (hint) { // a search may end in a wrong dip: it is believed when it came much closer
        const double t = approach(p, *hint);
        if (length(at(t) - p) <= std::max(1e-3 * length(at(*hint) - p), 1e-9)) return t;
    }
    // An endless curve on a surface is looked for in the first fullTurn or metres of it.
    const std::vector<double> ts = _range.kind == Range::ENDLESS ? evenly(-fullTurn / 2, fullTurn, 144)
                                                                 : samples(_range.low, _range.high);
    double best = ts[0], least = std::numeric_limits<double>::max();
    Point a = at(ts[0]);
    for (std::size_t i = 1; i < ts.size(); ++i) {
        const Point b = at(ts[i]);
        // Measures to the chord between two samples, not just to the samples; equal neighbours
        // would divide zero by zero.
        const double share = a == b ? 0 : std::clamp(dot(p - a, b - a) / dot(b - a, b - a), 0., 1.);
        const double distance = length(a + (b - a) * share - p);
        if (distance < least) least = distance, best = ts[i - 1] + (ts[i] - ts[i - 1]) * share;
        a = b;
    }
    return approach(p, best);
}

std::optional<Spline> Curve::exactly(double from, double to) const {
    if (!_evaluator) return {};
    if (isSpline()) return _range.period() ? _spline.cutAround(from, to) : _spline.cut(from, to);
    if (_range.kind == Range::ENDLESS) return segment(at(from), at(to), from, to);
    // What is left is a circle or an ellipse, whose two half axes are read off at 0 and at a
    // quarter turn.
    const Point centre = Jt::as<Jt::RoundXYZCurve<double>>(_evaluator.get())->location;
    return arc(centre, at(0) - centre, at(fullTurn / 4) - centre, from, to);
}

std::optional<Spline> Curve::fitted(double from, double to, double tolerance) const {
    return fit([this](double t) { return at(t); }, forFitting(samples(from, to)), tolerance);
}

} // namespace marbel
