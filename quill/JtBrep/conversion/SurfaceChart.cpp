/*
 * Works out how a surface's two parameters behave (where they end, repeat or shrink to a point)
 * and uses that to carry points and curves from space into the parameter plane. The constructor
 * fills the axes first and then the poles, which every later query reads. Inversion asks the
 * surface itself when it is analytic, and otherwise descends from nearby guesses, whose grid is
 * kept between calls. Curve projection inverts a chain of points, each near the one before so that
 * the chain never jumps by a period, and puts a line or cubic pieces through them. The chart holds
 * a bare pointer to its surface, which must outlive it.
 */
#include <quill/JtBrep/conversion/SurfaceChart.h>

#include <quill/JtBrep/conversion/Tolerances.h>
#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/Minimize.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/NurbsCurves.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

#include <numbers>

namespace quill {

using namespace Jt;

namespace {

constexpr double pi = std::numbers::pi;

SurfaceChart::Axis betweenPoles(double low, double high) { return {low, high, 0, {true, true}}; }

/// At least so many values from the first to the last, with those given among them.
JtVec<double> refined(const JtVec<double>& values, std::size_t least) {
    // Divides by the number of intervals, so `values` needs two entries or more. Four values with
    // `least` 48 give 16 steps in each of 3 intervals, 49 values in all.
    const std::size_t steps = std::max<std::size_t>(2, least / (values.size() - 1));
    JtVec<double> finer;
    for (std::size_t i = 0; i + 1 < values.size(); ++i)
        for (std::size_t k = 0; k < steps; ++k)
            finer.push_back(std::lerp(values[i], values[i + 1], double(k) / double(steps)));
    finer.push_back(values.back());
    return finer;
}

} // namespace

SurfaceChart::SurfaceChart(const Surface<double>& surface, const HasEdges& hasEdges) : _surface(&surface) {
    if (as<RevolvedSurface<double>>(&surface)) axes[0].period = 2 * pi;
    if (const auto* cone = as<Cone<double>>(&surface); cone && cone->angle() != 0) {
        // The radius grows by `slope` per unit of v, so the apex lies at -radius / slope. Radius 2
        // and slope 0.5 put it at v = -4, the low end; slope -0.5 puts it at 4, the high end.
        const double slope = std::tan(cone->angle());
        (slope > 0 ? axes[1].low : axes[1].high) = -cone->radius / slope;
        axes[1].pole[slope < 0] = true;
    } else if (as<Sphere<double>>(&surface)) {
        axes[1] = betweenPoles(-pi / 2, pi / 2);
    } else if (const auto* torus = as<Torus<double>>(&surface)) {
        axes[1].period = 2 * pi;
        // The tube reaches the axis, where major + minor * cos(v) = 0. With radii 1 and 2 that is
        // v = 2pi/3: the outer part runs from -2pi/3 to 2pi/3, the inner one from 2pi/3 to 4pi/3.
        // Replacing the whole axis also drops the period set just before. The clamp serves a minor
        // radius that is a rounding error too small.
        if (torus->minorRadius > torus->majorRadius * (1 - within::rounding)) {
            const double onAxis = std::acos(std::clamp(-torus->majorRadius / torus->minorRadius, -1., 1.));
            const double middle = torus->isInnerPart() ? pi : 0, reach = std::abs(middle - onAxis);
            axes[1] = betweenPoles(middle - reach, middle + reach);
        }
    } else if (const auto* moved = as<ProfileSurface<double>>(&surface)) {
        if (!moved->profile()) throwStdException(JtSTATE);
        chartProfile(*moved->profile(), hasEdges);
    } else if (!as<AnalyticSurface<double>>(&surface)) {
        const UVBox<double> range = surface.paramRange();
        // Both ranges must stand before either direction is examined, because `chartSides` samples
        // across the other one.
        for (int d = 0; d < 2; ++d) axes[d] = {range.min[d], range.max[d]};
        for (int d = 0; d < 2; ++d) chartSides(d, hasEdges);
    }
    for (int d = 0; d < 2; ++d)
        for (int side = 0; side < 2; ++side) {
            // Runs last, since `point` needs finished axes. One place on the side can stand for
            // all of it; `ring` tells how far the side really spreads, and `poleAt` adds that to
            // its tolerance.
            JtVec2d uv;
            uv[d] = axes[d].end(side);
            if (axes[d].pole[side]) poles.push_back({d, side, point(uv), axes[d].ring[side]});
        }
}

// Here u follows the profile and v the sweep or the rotation. A round profile repeats in u when
// swept, however short its arc, but when spun it must be a full circle; a shorter arc is bounded
// by its own ends. A swept line keeps the axes as they were.
void SurfaceChart::chartProfile(const XYZCurve<double>& profile, const HasEdges& hasEdges) {
    const auto* spun = as<SpunSurface<double>>(_surface);
    double range[2];
    profile.getParamRange(range);
    const bool round = as<RoundXYZCurve<double>>(&profile), line = as<XYZLine<double>>(&profile);
    // Set before `chartSides` runs on u.
    if (spun) axes[1].period = 2 * pi;
    if (round && (!spun || (range[1] - range[0] > 2 * pi - within::rounding))) {
        axes[0].period = 2 * pi;
    } else if (spun || !line) {
        axes[0] = {range[0], range[1]};
        chartSides(0, hasEdges);
    }
}

/// Whether the two sides at the ends of a direction are points, or one curve. Both are measured by the middle
/// of the surface, so that a long and thin one has neither. Modellers leave small gaps there. To close one
/// that is meant does no harm: with edges along both its sides, no loop runs across.
void SurfaceChart::chartSides(int d, const HasEdges& hasEdges) {
    // Samples seven points on each of four lines, at 0, 1/3, 2/3 and 1 of the direction. The outer
    // two are the sides, the inner two give the measure for them. An unbounded cross direction is
    // sampled from 0 to 2pi, which is one full turn of a spun surface.
    Axis &axis = axes[d], &across = axes[1 - d];
    const double first = across.bounded() ? across.low : 0, last = across.bounded() ? across.high : 2 * pi;
    JtBox3d lines[4];
    double gap = 0, width = 0;
    for (int i = 0; i <= 6; ++i) {
        JtVec3d p[4];
        for (int k = 0; k < 4; ++k) {
            JtVec2d uv;
            uv[d] = std::lerp(axis.low, axis.high, k / 3.0);
            uv[1 - d] = std::lerp(first, last, i / 6.0);
            lines[k].extend(p[k] = point(uv));
        }
        // `gap` is the widest opening between matching points of the two sides, `width` the
        // farthest that the line at 1/3 gets from the first side. The line at 1 would not do for
        // `width`, as it returns to the start on a closed surface.
        gap = std::max(gap, length(p[3] - p[0]));
        width = std::max(width, length(p[1] - p[0]));
    }
    const double middle = std::max(lines[1].diagonal(), lines[2].diagonal());
    for (int side = 0; side < 2; ++side) {
        const JtBox3d& line = lines[3 * side];
        const double size = line.diagonal();
        // A side that is tiny beyond doubt is a pole even with edges on it. A merely small one
        // counts when no edges run there, since edges show that the side is meant as a real
        // boundary.
        axis.pole[side] =
            size < within::drawn * middle || (size < within::visible * middle && !hasEdges(line));
        axis.ring[side] = size;
    }
    // Two sides that shrink to the same point leave no gap either; the pole takes precedence, and
    // the direction then doesn't repeat.
    if (gap < within::visible * width && !axis.pole[0]) axis.period = axis.high - axis.low;
}

/// Without a crease, where it repeats.
bool SurfaceChart::closesSmoothly(int d) const {
    if (axes[d].period == 0 || !as<NURBSSurface<double>>(_surface)) return false;
    constexpr int steps = 24;
    double longest = 0;
    std::array<JtVec3d, 2> ways[steps + 1]; // at both ends
    // All tangents are gathered before any is judged, because what counts as vanishing depends on
    // the longest one. Directions are compared, not lengths: 1e-3 between unit vectors is about a
    // thousandth of a radian.
    for (int i = 0; i <= steps; ++i)
        for (const int side : {0, 1}) {
            JtVec2d uv;
            uv[d] = axes[d].end(side);
            uv[1 - d] = std::lerp(axes[1 - d].low, axes[1 - d].high, double(i) / steps);
            JtVec3d p, tangents[2];
            _surface->evaluateTangents(uv, p, tangents[0], tangents[1]);
            ways[i][side] = tangents[d];
            longest = std::max(longest, length(tangents[d]));
        }
    return std::ranges::all_of(ways, [&](const auto& way) {
        return length(way[0]) <= within::drawn * longest ||
               length(unit(way[1]) - unit(way[0])) <= 1e-3; // at a pole
    });
}

// `surface` must be the one whose direction `d` starts at `low`, because `inRange` will wrap
// parameters to there. The net goes, as its places were computed on the former surface.
void SurfaceChart::beginAt(int d, double low, const Surface<double>& surface) {
    _surface = &surface;
    _net.clear();
    axes[d].low = low;
    axes[d].high = low + axes[d].period;
}

// The reach shrinks with the loop, so that a small loop beside a pole isn't taken to touch it, but
// it never falls below `slack`.
double SurfaceChart::nearPole(double size, double loopSize, double slack) {
    return std::max(slack, std::min(within::pole * size, within::visible * loopSize));
}

// A sphere passes, with a period in u and poles at both ends of v. A cone fails, having one pole
// and an open end.
bool SurfaceChart::closed() const {
    return std::ranges::all_of(axes, [](const Axis& a) { return a.period > 0 || (a.pole[0] && a.pole[1]); });
}

JtVec2d SurfaceChart::inRange(JtVec2d uv) const {
    for (int d = 0; d < 2; ++d) {
        const Axis& axis = axes[d];
        // Values on either end stay where they are, so that both sides of a seam can be addressed.
        // With a range from 0 to 2pi, 2pi stays, 7 becomes about 0.717 and -1 about 5.283. The
        // clamp afterwards catches rounding and holds directions that don't repeat.
        if (axis.period > 0 && (uv[d] < axis.low || uv[d] > axis.high))
            uv[d] -= axis.period * std::floor((uv[d] - axis.low) / axis.period);
        uv[d] = std::clamp(uv[d], axis.low, axis.high);
    }
    return uv;
}

JtVec3d SurfaceChart::point(const JtVec2d& uv) const {
    JtVec3d p;
    _surface->evaluate(inRange(uv), p);
    return p;
}

const SurfaceChart::Pole* SurfaceChart::poleAt(const JtVec3d& x, double tolerance,
                                               const std::optional<JtVec2d>& beside) const {
    // Without `beside` the first pole in reach wins. With it, the one nearest in parameters does,
    // which matters where two share a point: a torus with equal radii has poles at v = -pi and pi,
    // both in its centre. Null when none is in reach.
    const Pole* found = nullptr;
    const auto off = [&](const Pole& p) {
        return std::abs((*beside)[p.direction] - axes[p.direction].end(p.side));
    };
    for (const Pole& pole : poles)
        if (length(pole.point - x) <= tolerance + pole.ring &&
            (!found || (beside && off(pole) < off(*found))))
            found = &pole;
    return found;
}

// Judges by parameters alone, not by distance in space. The tolerance is a share of the range, so
// an unbounded direction can't take part. An empty list would match the first bounded pole.
const SurfaceChart::Pole* SurfaceChart::poleAlong(const std::vector<JtVec2d>& places) const {
    const auto pole = std::ranges::find_if(poles, [&](const Pole& p) {
        const Axis& axis = axes[p.direction];
        return axis.bounded() && std::ranges::all_of(places, [&](const JtVec2d& uv) {
                   return std::abs(uv[p.direction] - axis.end(p.side)) <=
                          within::loose * (axis.high - axis.low);
               });
    });
    return pole == poles.end() ? nullptr : &*pole;
}

// Gives the whole periods to add, not the moved place. For uv 0.1, target 6.2 and period 2pi it is
// one turn, leading to about 6.383, the nearest equivalent.
JtVec2d SurfaceChart::turnsTowards(const JtVec2d& uv, const JtVec2d& target) const {
    JtVec2d turns;
    for (int d = 0; d < 2; ++d)
        if (const double period = axes[d].period; period > 0)
            turns[d] = period * std::round((target[d] - uv[d]) / period);
    return turns;
}

/// Gauss-Newton steps towards the nearest point, halved where they lead away. Answers the distance left.
double SurfaceChart::descend(const JtVec3d& x, JtVec2d& uv) const {
    // Repeating directions are left unlimited, so that the search may walk across a seam. The
    // resulting `uv` may therefore lie outside the axis range.
    UVBox<double> range;
    for (int d = 0; d < 2; ++d) {
        const bool repeats = axes[d].period > 0;
        range.min[d] = repeats ? -Axis::endless : axes[d].low;
        range.max[d] = repeats ? Axis::endless : axes[d].high;
    }
    double distance = length(point(uv) - x);
    for (int i = 0; i < 30; ++i) {
        JtVec3d p, du, dv;
        _surface->evaluateTangents(inRange(uv), p, du, dv);
        // A little damping lets it leave a pole, where one tangent is gone.
        const double damping = 1e-12 * (dot(du, du) + dot(dv, dv));
        JtVec2d step = stepTowards(x - p, du, dv, uv, range, damping);
        if (!std::isfinite(step[0] + step[1])) break;
        const double before = distance;
        // `uv` moves only when the distance shrinks, so the result is never farther off than the
        // start. The halving goes down to 1/32768 of the step; if nothing helps, the distance is
        // unchanged and the check below ends the search.
        for (int tries = 0; tries < 16 && distance == before; ++tries, step *= 0.5) {
            const JtVec2d next = range.clamp(uv + step);
            if (const double there = length(point(next) - x); there < distance) distance = there, uv = next;
        }
        if (!(distance < before * (1 - within::drawn))) break;
    }
    return distance;
}

/// Places from which to search for a point, the nearest first.
std::vector<JtVec2d> SurfaceChart::starts(const JtVec3d& x) const {
    struct Start {
        double distance;
        JtVec2d uv;
    };
    JtVec<double> us, vs;
    _surface->getGrevilleParams(us, vs);
    if (axes[0].period > 0 && !axes[0].bounded()) us = {0, 2 * pi};
    std::vector<Start> found;
    // With u fixed, v has a direct answer: the offset along the sweep, or the angle about the axis
    // from the profile point to x. One row of guesses replaces a grid.
    if (const auto* moved = as<ProfileSurface<double>>(_surface)) {
        for (double u : refined(us, 48)) { // the best v follows from u
            JtVec3d q;
            moved->profile()->evaluate(u, q);
            double v = 0;
            if (const auto* swept = as<SweptSurface<double>>(moved)) v = dot(x - q, swept->pathDir());
            if (const auto* spun = as<SpunSurface<double>>(moved)) {
                const JtVec3d from = cross(spun->axis(), q - spun->origin()),
                              to = cross(spun->axis(), x - spun->origin());
                v = std::atan2(dot(cross(from, to), spun->axis()), dot(from, to));
            }
            found.push_back({length(point({u, v}) - x), {u, v}});
        }
    } else {
        vs = refined(vs, 12);
        // The grid doesn't depend on x, so it is evaluated once and reused by later calls until
        // `beginAt` empties it. Only the distances are new each time.
        if (_net.empty())
            for (double u : refined(us, 12))
                for (double v : vs) _net.push_back({{u, v}, point({u, v})});
        for (const auto& [uv, p] : _net) {
            const double distance = length(p - x);
            if (!poleAt(p, within::drawn * distance))
                found.push_back({distance, uv}); // no way leads out of one
        }
    }
    // Descending from a start is costly, so just the best twelve are sorted and handed on.
    const auto enough = found.begin() + std::min<std::ptrdiff_t>(12, std::ssize(found));
    std::ranges::partial_sort(found, enough, {}, &Start::distance);
    std::vector<JtVec2d> places;
    for (auto it = found.begin(); it != enough; ++it) places.push_back(it->uv);
    return places;
}

JtVec2d SurfaceChart::invert(const JtVec3d& x, double size, const std::optional<JtVec2d>& near) const {
    JtVec2d uv;
    if (as<AnalyticSurface<double>>(_surface)) {
        _surface->invert(x, uv);
        // Brings v into the part between the poles. On an inner part, centred on pi, -2.8 becomes
        // about 3.483.
        if (as<Torus<double>>(_surface) && axes[1].bounded())
            uv[1] += 2 * pi * std::round(((axes[1].low + axes[1].high) / 2 - uv[1]) / (2 * pi));
    } else {
        // The neighbour's place is tried first; when it leads close enough, the wide search is
        // skipped. This is what keeps following a curve cheap.
        double least = near ? descend(x, uv = *near) : Axis::endless;
        if (least > within::drawn * size)
            for (JtVec2d start : starts(x)) {
                // A rival must be clearly nearer, by a tenth, to take over. Otherwise rounding
                // could make the answer hop between places that are about equally near.
                if (const double distance = descend(x, start); distance < 0.9 * least)
                    least = distance, uv = start;
                if (least <= within::drawn * size) break;
            }
    }
    if (!std::isfinite(uv[0] + uv[1])) throwStdException(JtSTATE);
    // With `near`, the answer may lie outside the axis range, so that a curve crossing a seam runs
    // on without a jump.
    return near ? uv + turnsTowards(uv, *near) : uv;
}

/// Cubic pieces through inverted points, halved until they keep to the curve.
class SurfaceChart::Fit {
  public:
    // Keeps references to the chart and the path, so it may not outlive the call that made it. The
    // accuracy follows the loop within limits set by the size: for size 1000, a loop of 5 gives
    // 0.0005, and one of 100 is held to 0.002.
    Fit(const SurfaceChart& chart, const Path& path, int steps, double size, double slack, double loopSize)
        : _chart(chart), _path(path), _steps(steps), _size(size),
          _accuracy(std::clamp(1e-4 * loopSize, 1e-9 * size, 2e-6 * size)),
          _nearPole(nearPole(size, loopSize, slack)) {
        for (const int end : {0, 1}) _poles[end] = _chart.poleAt(path(end), _nearPole);
    }

    SharedPtr<UVCurve<double>> run() {
        const std::vector<JtVec2d> stops = follow({});
        if (straight(stops)) return make<UVLine<double>>(stops.front(), stops.back());

        _points.push_back(stops.front());
        _knots.push_back(0);
        // Pieces must be added from left to right, as each starts at the last point stored. Seven
        // halvings allow up to 128 pieces per step; after that a piece is taken as it is.
        for (int i = 1; i <= _steps; ++i) fit(part(i - 1), part(i), stops[std::size_t(i)], 7);
        // Closes the knots: each piece added three at its start and the single 0 came first. Two
        // equal pieces have 7 points and 11 knots: four 0, three 0.5, four 1.
        _knots.insert(_knots.end(), 4, 1.0);
        const auto spline = make<NURBSUVCurve<double>>();
        std::vector<double> values;
        for (const JtVec2d& p : _points) values.insert(values.end(), {p[0], p[1]});
        spline->set(3, int(_points.size()), _knots.data(), values.data(), 2);
        return spline;
    }

    std::vector<JtVec2d> follow(const std::optional<JtVec2d>& near) const {
        std::vector<JtVec2d> stops{place(0, near)};
        for (int i = 1; i <= _steps; ++i) stops.push_back(place(part(i), stops.back()));
        return stops;
    }

  private:
    double part(double stop) const { return stop / _steps; }
    /// A pole has a whole side: the curve comes to it where it is just before.
    JtVec2d place(double s, const std::optional<JtVec2d>& near) const {
        const Pole* pole = s == 0 || s == 1 ? _poles[int(s)] : nullptr;
        if (!pole) return _chart.invert(_path(s), _size, near);
        // Inverting the pole itself would give an arbitrary place along its side. Two places just
        // inside are extended in a straight line instead: u = 0.4 at s = 0.01 and 0.3 at 0.005
        // give 0.2 at the pole.
        const double step = s == 0 ? 0.005 : -0.005;
        const JtVec2d farther = _chart.invert(_path(s + 2 * step), _size, near);
        JtVec2d uv = 2 * _chart.invert(_path(s + step), _size, farther) - farther;
        // Asks again with a place on the curve, in case another pole shares this point but belongs
        // to the opposite side.
        pole = _chart.poleAt(pole->point, _nearPole, farther);
        uv[pole->direction] = _chart.axes[pole->direction].end(pole->side);
        return uv;
    }
    // Compares in space, since near a pole a large difference in parameters may mean hardly any
    // distance.
    bool keepsTo(const JtVec2d& uv, const JtVec2d& exact) const {
        return length(_chart.point(uv) - _chart.point(exact)) <= _accuracy;
    }
    bool straight(const std::vector<JtVec2d>& stops) const {
        const auto on = [&](double s) { return stops.front() + s * (stops.back() - stops.front()); };
        for (int i = 1; i <= _steps; ++i) {
            const double between = part(i - 0.382); // off any symmetry
            if (!keepsTo(on(part(i)), stops[std::size_t(i)]) ||
                !keepsTo(on(between), place(between, stops[std::size_t(i) - 1])))
                return false;
        }
        return true;
    }
    void fit(double s0, double s1, const JtVec2d& d, int halvings) {
        const JtVec2d a = _points.back(), b = place(std::lerp(s0, s1, 1 / 3.0), a),
                      c = place(std::lerp(s0, s1, 2 / 3.0), b);
        // Control points of the cubic that passes through a, b, c and d at 0, 1/3, 2/3 and 1. For
        // 0, 1, 2, 3 they come out as 1 and 2, a straight run. The test below evaluates this cubic
        // halfway, where the weights are 1, 3, 3, 1 over 8.
        const JtVec2d first = (18.0 * b - 9.0 * c - 5.0 * a + 2.0 * d) * (1 / 6.0),
                      second = (18.0 * c - 9.0 * b - 5.0 * d + 2.0 * a) * (1 / 6.0);
        const double half = (s0 + s1) / 2;
        const JtVec2d middle = place(half, b);
        if (halvings > 0 && !keepsTo((a + 3.0 * (first + second) + d) * 0.125, middle)) {
            fit(s0, half, middle, halvings - 1);
            fit(half, s1, d, halvings - 1);
            return;
        }
        _points.insert(_points.end(), {first, second, d});
        _knots.insert(_knots.end(), 3, s0);
    }

    const SurfaceChart& _chart;
    const Path& _path;
    const int _steps;
    const double _size, _accuracy, _nearPole;
    const Pole* _poles[2] = {}; // at its ends
    std::vector<JtVec2d> _points;
    std::vector<double> _knots;
};

SharedPtr<UVCurve<double>> SurfaceChart::project(const XYZCurve<double>& curve, double from, double to,
                                                 double size, double slack, double loopSize) const {
    const auto* plane = as<Plane<double>>(_surface);
    const auto* circle = as<XYZCircle<double>>(&curve);
    // A circle parallel to a plane stays a circle there and needs no fitting; all else is sampled.
    // `from` may exceed `to`, in which case the path runs backwards.
    if (!plane || !circle || length(cross(plane->axis, circle->axis)) > within::drawn) {
        JtVec<double> own;
        curve.getGrevilleParams(own);
        const Path path = [&](double s) {
            JtVec3d x;
            curve.evaluate(std::lerp(from, to, s), x);
            return x;
        };
        return project(path, 2 * own.length(), size, slack, loopSize);
    }
    JtVec3d start;
    circle->evaluate(from, start);
    const JtVec2d centre = invert(circle->location, size);
    // The start point defines angle 0, so the arc runs from 0 to |to - from|. Opposed axes and a
    // reversed range each flip the sense of rotation, and both together cancel out.
    return make<UVCircle<double>>(centre, unit(invert(start, size) - centre), circle->radius,
                                  (dot(plane->axis, circle->axis) > 0) == (from <= to), 0.0,
                                  std::abs(to - from));
}

SharedPtr<UVCurve<double>> SurfaceChart::project(const Path& path, int steps, double size, double slack,
                                                 double loopSize) const {
    return Fit(*this, path, std::clamp(steps, 8, 64), size, slack, loopSize).run();
}

std::vector<JtVec2d> SurfaceChart::follow(const Path& path, int steps, const JtVec2d& near, double size,
                                          double slack) const {
    // Answers steps + 1 places, the first one in the period closest to `near`. The loop size is
    // unknown here, so the surface size stands in for it.
    return Fit(*this, path, steps, size, slack, size).follow(near);
}

double nearestPart(const std::function<JtVec3d(double)>& path, const JtVec3d& x) {
    constexpr int steps = 64;
    // The square has its minimum in the same place but stays smooth where the path meets x,
    // whereas the plain distance has a kink there.
    const auto squared = [&](double s) {
        const JtVec3d off = path(s) - x;
        return dot(off, off);
    };
    double distances[steps + 1], best = 0, least = SurfaceChart::Axis::endless;
    for (int i = 0; i <= steps; ++i) distances[i] = squared(double(i) / steps);
    for (int i = 0; i <= steps; ++i) { // each dip: a closed path has one at both ends
        const int before = std::max(i - 1, 0), after = std::min(i + 1, steps);
        if (distances[i] > distances[before] || distances[i] > distances[after]) continue;
        double s;
        const double found = brentMinimize(double(before) / steps, double(i) / steps, double(after) / steps,
                                           squared, within::rounding, s);
        // Of equally near dips the first stays, so a closed path that is nearest at its joint
        // answers with the start rather than the end.
        if (found < least) least = found, best = s;
    }
    return best;
}

} // namespace quill
