/*
 * Turns each kind of surface record into something that can be evaluated, and answers where a
 * point lies on it. Analytic kinds, B-surfaces and moved profiles get an evaluator; an offset
 * without a closed form keeps a pointer to its base and a distance instead, and most questions are
 * then passed to the base. `nearest` solves analytic kinds directly. For the others `starts` and
 * `startOnLines` propose places, from samples that are cached where they don't depend on the
 * point, and `approach` refines them. `exactly` and `fitted` go the other way and give B-spline
 * patches.
 */
#include <quill/marbel/geometry/Evaluators.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/marbel/model/Refusal.h>

#include <numbers>

namespace marbel {
namespace {

constexpr double pi = std::numbers::pi;
constexpr Range around{0, 2 * pi, Range::PERIODIC};

using Analytic = Jt::AnalyticSurface<double>;
using Revolved = Jt::RevolvedSurface<double>;
using Spun = Jt::SpunSurface<double>;
using Swept = Jt::SweptSurface<double>;
using Nurbs = Jt::NURBSSurface<double>;
using Torus = Jt::Torus<double>;

template <class Class, class R, class... Sizes>
Jt::SharedPtr<Jt::Surface<double>> analytic(const R& r, Sizes... sizes) {
    const auto surface =
        Jt::make<Class>(pointOf(r.reference), pointOf(r.axis), pointOf(r.location), sizes...);
    surface->normalize();
    return surface;
}

/// A profile that the library can move: one on a surface is fitted first.
Jt::SharedPtr<Jt::XYZCurve<double>> profileOf(const Curve& curve) {
    if (curve.evaluator()) return curve.evaluator();
    const auto fitted = curve.fitted(curve.range().low, curve.range().high, 1e-9);
    require(bool(fitted), MB_NOT_SUPPORTED);
    return xyzCurveOf(*fitted);
}

/// Modellers leave small gaps where surfaces close, and let loops run across. A gap that is meant has edges
/// on both sides, which stay apart in the parameters too.
bool isAlmostClosed(const Spline& rows) {
    // Each row is judged by the distance between its first and last control point, and the widest
    // row sets the scale: with a net 50 wide, a gap of 0.4 counts as closed and one of 0.6
    // doesn't.
    double gap = 0, widest = 0;
    for (std::size_t i = 0, last = rows.points.size() - rows.width; i < rows.width; ++i) {
        JtBox3d box;
        for (std::size_t at = i; at < rows.points.size(); at += rows.width)
            box.extend(plain(rows.points[at]));
        gap = std::max(gap, length(plain(rows.points[i]) - plain(rows.points[last + i])));
        widest = std::max(widest, box.diagonal());
    }
    return gap < 1e-2 * widest;
}

Range rangeOf(const Spline& spline) {
    const bool gapped = !isClosed(spline) && isAlmostClosed(spline);
    return {spline.first(), spline.last(), gapped || isClosed(spline) ? Range::PERIODIC : Range::OPEN,
            gapped};
}

Spline cut(const Spline& spline, const Range& range, double from, double to) {
    return range.period() ? spline.cutAround(from, to) : spline.cut(from, to);
}

} // namespace

Jt::SharedPtr<Jt::Surface<double>> surfaceOf(const Patch& patch) {
    // The points go out with u running fastest, so they are taken from the transposed patch.
    // Weights are sent only if one differs from 1, and the last argument is the count of numbers
    // in a point.
    const Spline rows = patch.transposed().alongU;
    const bool rational = rows.rational();
    const auto surface = Jt::make<Nurbs>();
    surface->set(patch.alongU.degree, rows.degree, patch.alongU.count(), rows.count(),
                 patch.alongU.knots.data(), rows.knots.data(), rows.flat(3, rational).data(), 3 + rational);
    return surface;
}

// Whatever isn't matched before the last branch is taken as spun or swept and must have a base
// curve. An offset may end up without an evaluator and then works through `_base`.
Surface::Surface(const Shape& shape) : _shape(shape) {
    if (const auto* plane = shape.as<MBL_plane>()) {
        _evaluator = analytic<Jt::Plane<double>>(*plane);
    } else if (const auto* cyl = shape.as<MBL_cyl>()) {
        _evaluator = analytic<Jt::Cylinder<double>>(*cyl, cyl->radius);
    } else if (const auto* cone = shape.as<MBL_cone>()) {
        _evaluator = analytic<Jt::Cone<double>>(*cone, cone->radius, cone->halfAngle);
    } else if (const auto* sphere = shape.as<MBL_sphere>()) {
        _evaluator = analytic<Jt::Sphere<double>>(*sphere, sphere->radius);
        _ranges[1] = {-pi / 2, pi / 2, Range::OPEN};
    } else if (const auto* torus = shape.as<MBL_torus>()) {
        _evaluator = analytic<Torus>(*torus, torus->majorRadius, torus->minorRadius);
        _ranges[1] = {-pi, pi, Range::PERIODIC};
    } else if (const auto* bsurf = shape.as<MBL_bsurf>()) {
        const Patch patch = patchOf(*bsurf);
        _evaluator = surfaceOf(patch);
        _ranges[0] = rangeOf(patch.alongU);
        _ranges[1] = rangeOf(patch.transposed().alongU);
    } else if (const auto* moved = shape.as<MBL_offset>()) {
        offset(shape.baseSurface->surface(), moved->distance);
    } else {
        const Curve& profile = shape.baseCurve->curve();
        _ranges[0] = profile.range();
        if (const auto* spun = shape.as<MBL_spun>()) {
            _evaluator = Jt::make<Spun>(profileOf(profile), pointOf(spun->location),
                                        unit(pointOf(spun->axis)), 2 * pi);
            _ranges[1] = around;
        } else {
            _evaluator =
                Jt::make<Swept>(profileOf(profile), unit(pointOf(shape.as<MBL_swept>()->direction)), 1.);
        }
    }
    if (Jt::as<Revolved>(_evaluator)) _ranges[0] = around;
    // This has to wait until both ranges are settled, since `domain` reads them.
    if (const auto withRange = Jt::as<Analytic>(_evaluator)) withRange->range = domain();
}

/// The parameters stay those of the base.
void Surface::offset(const Surface& base, double distance) {
    std::copy_n(base._ranges, 2, _ranges);
    // An offset of an offset goes straight to the innermost base: 2 on top of 3 becomes 5 from
    // there. The plain pointer holds because each shape shares ownership of its base surface.
    _base = base._base ? base._base : &base;
    _distance = distance += base._distance;
    // A copy, since the base goes on using its own. Kinds that aren't analytic stop here and keep
    // `_base` and `_distance`.
    const auto moved = Jt::as<Analytic>(_base->_evaluator).clone();
    if (!moved) return;
    if (const auto cone = Jt::as<Jt::Cone<double>>(moved)) {
        // The normal leans against the axis by the half angle, so the move splits into a wider
        // radius and a shift back along the axis, and v keeps its meaning. Radius 10, half angle
        // 30 degrees and distance 2 give radius 11.73 and a shift of 1.
        cone->radius += distance * std::cos(cone->angle());
        cone->location -= cone->axis * (distance * std::sin(cone->angle()));
    } else if (const auto cylinder = Jt::as<Jt::Cylinder<double>>(moved)) {
        // A radius of 3 moved by -5 has no cylinder of its own. The copy is dropped, and the
        // surface stays base plus distance, evaluated point by point.
        if (!((cylinder->radius += distance) > 0)) return;
    } else if (const auto sphere = Jt::as<Jt::Sphere<double>>(moved)) {
        if (!((sphere->radius += distance) > 0)) return;
    } else if (const auto torus = Jt::as<Torus>(moved)) {
        if (!((torus->minorRadius += distance) > 0)) return;
    } else {
        moved->location += moved->axis * distance;
    }
    _evaluator = moved;
    _base = nullptr;
    _distance = 0;
}

Jt::UVBox<double> Surface::domain() const {
    return {{_ranges[0].low, _ranges[1].low}, {_ranges[0].high, _ranges[1].high}};
}

bool Surface::isRuled() const { return _evaluator && _ranges[1].kind == Range::ENDLESS; }

Point Surface::at(const UV& uv) const {
    if (_base) return _base->at(uv) + _base->normal(uv) * _distance;
    Point p;
    _evaluator->evaluate(inside(uv), p);
    return p;
}

Point Surface::normal(const UV& uv) const {
    if (_base) return _base->normal(uv);
    const UV place = inside(uv);
    if (!Jt::as<Analytic>(_evaluator)) {
        // At a pole one tangent is gone. The way in which it comes back is as good, and leaves no jump.
        Jt::SurfaceDerivs<double> d;
        _evaluator->evaluateDerivatives(place, d);
        const auto inwards = [&](int i) {
            // Close to a pole the lost tangent is the mixed derivative times the way walked from
            // it. So the sign is plus for a pole at the low end, where inwards is up, and minus at
            // the high end.
            return 2 * place[i] < _ranges[i].low + _ranges[i].high ? 1. : -1.;
        };
        constexpr double gone = 1e-9;
        if (length(d.dv) < gone * length(d.duv))
            d.dv = d.duv * inwards(0);
        else if (length(d.du) < gone * length(d.duv))
            d.du = d.duv * inwards(1);
        // If no proper unit vector comes out, the evaluator's own normal has to do.
        if (const Point n = unit(cross(d.du, d.dv)); length(n) > 0.5) return n;
    }
    Point p, du, dv, n;
    _evaluator->evaluateTangentsNormal(place, p, du, dv, n);
    return n;
}

std::vector<double> Surface::samples(int direction, double from, double to) const {
    if (_base) return _base->samples(direction, from, to);
    if (const auto nurbs = Jt::as<Nurbs>(_evaluator)) {
        int degrees[2], counts[2];
        const double* knots[2];
        nurbs->getDegreeAndNumVertices(degrees[0], degrees[1], counts[0], counts[1]);
        nurbs->getKnots(knots[0], knots[1]);
        const int count = counts[direction];
        return betweenKnots({knots[direction], knots[direction] + count}, _ranges[direction], from, to,
                            count > 32  ? 2
                            : count > 8 ? 4
                                        : 8);
    }
    if (direction == 0 && _shape.baseCurve) return _shape.baseCurve->curve().samples(from, to);
    return _ranges[direction].kind == Range::ENDLESS ? evenly(from, to, 1) : aroundCircle(from, to);
}

// Rates rough places by their distance from p and returns the best few for `approach`. The net
// depends on the surface alone, so it is made once, and later calls only compute distances.
std::vector<UV> Surface::starts(const Point& p) const {
    std::vector<std::pair<UV, double>> places; // row by row, with their distances
    std::size_t width = 1;
    // A search that starts at a pole doesn't know where to turn, so all start between the samples.
    const auto middles = [this](int direction) {
        std::vector<double> ts = samples(direction, _ranges[direction].low, _ranges[direction].high);
        for (std::size_t i = 0; i + 1 < ts.size(); ++i) ts[i] = (ts[i] + ts[i + 1]) / 2;
        ts.pop_back();
        return ts;
    };
    if (!_shape.baseCurve) {
        const Net& net = _net.get([&] {
            const std::vector<double> us = middles(0), vs = middles(1);
            auto made = std::make_unique<Net>(Net{{}, vs.size()});
            for (const double u : us)
                for (const double v : vs) made->places.emplace_back(UV(u, v), at({u, v}));
            return made;
        });
        width = net.width;
        for (const auto& [uv, there] : net.places) places.emplace_back(uv, length(there - p));
    } else {
        // For each place on the profile the best v is known.
        const Curve& profile = _shape.baseCurve->curve();
        const auto spun = Jt::as<Spun>(_evaluator);
        const Point axis = spun ? spun->axis() : Jt::as<Swept>(_evaluator)->pathDir();
        std::vector<double> us;
        if (_ranges[0].kind == Range::ENDLESS) {
            // An endless profile can't be sampled from end to end. The window is centred on its
            // place nearest to p and reaches as far each way as p is off: a foot at 20 and a
            // distance of 5 give 15 to 25.
            const double foot = profile.nearest(p), distance = length(profile.at(foot) - p);
            us = evenly(foot - distance, foot + distance, 64);
        } else {
            us = middles(0);
        }
        for (const double u : us) {
            const Point q = profile.at(u);
            // On a swept surface v is the length along the direction. On a spun one it is the
            // angle about the axis from q to p, between -pi and pi, which `at` brings into the
            // range.
            double v = dot(p - q, axis);
            if (spun) {
                const Point a = cross(axis, q - spun->origin()), b = cross(axis, p - spun->origin());
                v = std::atan2(dot(cross(a, b), axis), dot(a, b));
            }
            places.emplace_back(UV(u, v), length(at({u, v}) - p));
        }
    }
    // Each dip that the net shows: the deepest need not be where the nearest place lies.
    std::vector<std::pair<double, std::size_t>> dips;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const auto isNearer = [&](bool exists, std::size_t other) {
            return exists && places[other].second < places[i].second;
        };
        // `exists` is tested first, so an index that has wrapped below 0 is never used. With a
        // profile the width is 1 and only neighbours along u count. The seam of a closed surface
        // isn't bridged, so one dip may be listed from both sides.
        if (!isNearer(i % width, i - 1) && !isNearer((i + 1) % width, i + 1) &&
            !isNearer(i >= width, i - width) && !isNearer(i + width < places.size(), i + width))
            dips.emplace_back(places[i].second, i);
    }
    std::ranges::sort(dips);
    std::vector<UV> found;
    for (std::size_t i = 0; i < std::min<std::size_t>(dips.size(), 4); ++i)
        found.push_back(places[dips[i].second].first);
    return found;
}

/// Where a surface comes close to itself, the nearest sample may lie on the wrong layer. The lines between
/// the samples tell better.
std::vector<UV> Surface::startOnLines(const Point& p) const {
    if (_ranges[0].kind == Range::ENDLESS || _ranges[1].kind == Range::ENDLESS) return {};
    const auto distance = [](const Point& a, const Point& b) { return length(a - b); };
    const Lines& lines = _lines.get([&] {
        auto made = std::make_unique<Lines>();
        auto& [ats, points, longest] = *made;
        for (int d = 0; d < 2; ++d) ats[d] = samples(d, _ranges[d].low, _ranges[d].high);
        for (const double u : ats[0])
            for (const double v : ats[1]) points.push_back(at({u, v}));
        for (std::size_t i = 0, width = ats[1].size(); i < points.size(); ++i)
            for (const std::size_t back : {std::size_t(i % width > 0), i >= width ? width : 0})
                longest = std::max(longest, distance(points[i], points[i - back]));
        return made;
    });
    const std::size_t width = lines.at[1].size();
    UV best;
    double nearest = std::numeric_limits<double>::max();
    const auto tryLine = [&](std::size_t from, std::size_t to) {
        const Point &a = lines.points[from], chord = lines.points[to] - a;
        // Where both ends coincide, as at a pole, the share is 0 instead of a division by zero.
        const double squared = dot(chord, chord),
                     share = squared > 0 ? std::clamp(dot(p - a, chord) / squared, 0., 1.) : 0;
        if (const double off = distance(a + chord * share, p); off < nearest)
            nearest = off, best = {std::lerp(lines.at[0][from / width], lines.at[0][to / width], share),
                                   std::lerp(lines.at[1][from % width], lines.at[1][to % width], share)};
    };
    for (std::size_t i = 0; i < lines.points.size(); ++i) {
        // Both lines tried here end in this sample and are no longer than `longest`, so they can't
        // come nearer than its distance less that. With 2 found and a longest line of 3, a sample
        // 6 away is passed over.
        if (distance(lines.points[i], p) > nearest + lines.longest) continue;
        if (i >= width) tryLine(i - width, i);
        if (i % width > 0) tryLine(i - 1, i);
    }
    return {best};
}

/// Newton's method, damped so that it gets away from poles, with steps that are halved until they help.
UV Surface::approach(const Point& p, UV uv) const {
    // Open directions stop at their bounds. Periodic ones run on, so the result may lie turns
    // away, and `nearest` has to bring it back.
    const auto held = [&](UV next) {
        for (int i = 0; i < 2; ++i)
            if (_ranges[i].kind == Range::OPEN) next[i] = _ranges[i].inside(next[i]);
        return next;
    };
    for (int i = 0; i < 40; ++i) {
        Jt::SurfaceDerivs<double> d;
        _evaluator->evaluateDerivatives(inside(uv), d);
        const Point off = p - d.point, &du = d.du, &dv = d.dv;
        const double damping = 1e-14 * (dot(du, du) + dot(dv, dv));
        double a = dot(du, du) + damping, b = dot(du, dv), c = dot(dv, dv) + damping;
        // Without the second derivatives the surface is taken as flat, which always gives a
        // downhill step but a slow one where it bends. The full matrix is used only while it is
        // positive definite.
        const double bentA = a - dot(off, d.duu), bentB = b - dot(off, d.duv), bentC = c - dot(off, d.dvv);
        if (bentA > 0 && bentA * bentC > bentB * bentB)
            a = bentA, b = bentB, c = bentC; // else it would climb
        UV step = UV(c * dot(du, off) - b * dot(dv, off), a * dot(dv, off) - b * dot(du, off)) *
                  (1 / (a * c - b * b));
        // If both tangents vanish, the determinant is 0 and the search ends where it stands.
        if (!std::isfinite(step[0] + step[1])) break;
        // Against a bound only the other direction is left.
        const UV free = held(uv + step) - uv;
        if (free[0] == 0 && step[0] != 0)
            step = {0., dot(dv, off) / c};
        else if (free[1] == 0 && step[1] != 0)
            step = {dot(du, off) / a, 0.};
        for (int d = 0; d < 2; ++d) // where the distance hardly changes its slope, it would leap out of sight
            if (const double most = (_ranges[d].high - _ranges[d].low) / 2;
                _ranges[d].kind != Range::ENDLESS && std::abs(step[d]) > most)
                step *= most / std::abs(step[d]);
        if (length(du * step[0] + dv * step[1]) < 1e-12 + 1e-9 * length(off)) break;
        int tries = 0;
        // The full step is tried first, then halves down to 1/128, each measured on the surface.
        // If none helps the search ends, so apart from rounding the result is never farther from p
        // than the start.
        for (; tries < 8 && !(length(p - at(held(uv + step))) < length(off) * (1 + 1e-14)); ++tries)
            step *= 0.5;
        if (tries == 8) break;
        uv = held(uv + step);
    }
    return uv;
}

UV Surface::nearest(const Point& p, const UV* hint) const {
    if (_base) return _base->nearest(p, hint);
    UV uv;
    const auto distance = [&](const UV& place) { return length(at(place) - p); };
    if (const auto* plain = Jt::as<Analytic>(_evaluator.get())) {
        const Point d = p - plain->location;
        const double x = dot(d, plain->refDir), y = dot(d, plain->yDir()), z = dot(d, plain->axis),
                     r = std::hypot(x, y);
        if (!Jt::as<Revolved>(plain)) return {x, y};
        // On the axis every angle is equally near, so the hint's is kept and the answer doesn't
        // jump.
        uv = {hint && r < 1e-9 ? (*hint)[0] : around.inside(std::atan2(y, x)), z};
        if (const auto* torus = Jt::as<Torus>(plain)) {
            uv[1] = std::atan2(z, r - torus->majorRadius);
            // Seen from the far side of the axis, the point has radius -r. That side can win only
            // if the tube reaches across the axis, and the margin lets a tie keep the first
            // answer.
            const UV beyond(around.inside(uv[0] + pi), std::atan2(z, -r - torus->majorRadius)); // the axis
            if (distance(beyond) < distance(uv) - 1e-9) uv = beyond;
        } else if (const auto* cone = Jt::as<Jt::Cone<double>>(plain)) {
            const double slope = std::tan(cone->angle());
            // The foot of (r, z) on the line that has radius + v * slope at height v. Radius 10,
            // slope 1 and a point at r 14, height 0 give v 2, so radius 12 and height 2. `beyond`
            // tries the half past the apex.
            uv[1] = (z + (r - cone->radius) * slope) / (1 + slope * slope);
            const UV beyond(around.inside(uv[0] + pi),
                            (z - (r + cone->radius) * slope) / (1 + slope * slope));
            if (distance(beyond) < distance(uv) - 1e-9) uv = beyond;
        } else if (_ranges[1].kind == Range::OPEN) {
            uv[1] = std::atan2(z, r);
        }
    } else {
        // A search may end in a wrong dip: believe it when it came much closer.
        const auto isGood = [&](const UV& start) {
            // From a start 5 away the search must end within 0.005. A point that really lies off
            // the surface usually fails this, so further starts are tried for it as well.
            return distance(uv) <= std::max(1e-3 * distance(start), 1e-9);
        };
        if (hint) uv = approach(p, *hint);
        bool any = hint;
        const auto isFoundFrom = [&](const std::vector<UV>& places) {
            return std::ranges::any_of(places, [&](const UV& start) {
                const UV other = approach(p, start);
                // A later result has to be nearer by a tenth, so among equally good ones the first
                // stays, above all that of the hint.
                if (!any || distance(other) < 0.9 * distance(uv)) uv = other;
                any = true;
                return isGood(start);
            });
        };
        // The stages grow in cost: the hint, the dips of `starts`, then the lines. Each is entered
        // only if the one before found nothing good.
        if (!(hint && isGood(*hint)) && !isFoundFrom(starts(p))) isFoundFrom(startOnLines(p));
        // In another turn an end would be that on the other side of the gap.
        for (int i = 0; i < 2; ++i)
            if (const double off = 1e-12 * _ranges[i].period(); _ranges[i].gapped)
                uv[i] = std::clamp(_ranges[i].inside(uv[i]), _ranges[i].low + off, _ranges[i].high - off);
    }
    // With a hint the answer is brought close to it and may lie outside the range, so that
    // parameters followed along an edge don't jump at a seam.
    return hint ? UV(_ranges[0].near(uv[0], (*hint)[0]), _ranges[1].near(uv[1], (*hint)[1])) : inside(uv);
}

// How far one can go before the surface passes through its axis, as at the apex of a cone or where
// a torus crosses itself. There `radial` turns against its value at the start: on a cone of radius
// 10 and slope 1, going down from v 0 stops at -10. Without a crossing it is the end of the range
// or, if periodic, a full turn. A start on the axis has no side, so it also gets the end.
double Surface::reach(int direction, double from, bool upward) const {
    if (_base) return _base->reach(direction, from, upward);
    const Range& range = _ranges[direction];
    const double end = range.period() ? from + (upward ? 1 : -1) * range.period()
                       : upward       ? range.high
                                      : range.low;
    const auto spun = Jt::as<Spun>(_evaluator);
    const auto revolved = Jt::as<Revolved>(_evaluator);
    if (direction == 0 ? !spun : !revolved) return end;
    const auto radial = [&](double t) {
        return spun ? cross(spun->axis(), at({t, 0.}) - spun->origin())
                    : cross(revolved->axis, at({0., t}) - revolved->location);
    };
    const Point side = radial(from);
    double near = from;
    for (double far : evenly(from, end, 96)) {
        if (dot(radial(far), side) < 0) {
            for (int i = 0; i < 80; ++i)
                (dot(radial((near + far) / 2), side) < 0 ? far : near) = (near + far) / 2;
            // The bisection keeps `near` on the starting side. If the radius hasn't shrunk to
            // nothing there, a skew profile has swung round the axis without touching it, and that
            // is no stop.
            return length(radial(near)) < 1e-6 * length(side) ? near : end;
        }
        near = far;
    }
    return end;
}

// The shape is exact, but inside an arc the parameters differ from those of `at`. An offset that
// works through `_base` gives none, and its callers are left with `fitted`.
std::optional<Patch> Surface::exactly(const Jt::UVBox<double>& box) const {
    if (!_evaluator) return {};
    const double u0 = box.min[0], u1 = box.max[0], v0 = box.min[1], v1 = box.max[1];
    if (const auto* bsurf = _shape.as<MBL_bsurf>()) {
        // `cut` works along the first direction, so the patch is turned for the cut in v and then
        // turned back.
        Patch patch = patchOf(*bsurf);
        patch.alongU = cut(patch.alongU, _ranges[0], u0, u1);
        patch = patch.transposed();
        patch.alongU = cut(patch.alongU, _ranges[1], v0, v1);
        return patch.transposed();
    }
    if (_shape.baseCurve) {
        const auto profile = _shape.baseCurve->curve().exactly(u0, u1);
        if (!profile) return {};
        if (const auto spun = Jt::as<Spun>(_evaluator))
            return revolve(*profile, spun->origin(), spun->axis(), v0, v1);
        return sweep(*profile, Jt::as<Swept>(_evaluator)->pathDir(), v0, v1);
    }
    const auto frame = Jt::as<Analytic>(_evaluator);
    if (!Jt::as<Revolved>(frame))
        return sweep(segment(at({u0, 0.}), at({u1, 0.}), u0, u1), frame->yDir(), v0, v1);
    const auto torus = Jt::as<Torus>(frame);
    const Point centre = frame->location + frame->refDir * (torus ? torus->majorRadius : 0);
    // The profile at u 0: a line for cylinder and cone, else a circle, about the centre of the
    // sphere or of the tube. `revolve` puts the angle into v, so the patch is transposed to have
    // it in u again.
    const Spline profile = isRuled() ? segment(at({0., v0}), at({0., v1}), v0, v1)
                                     : arc(centre, at({0, 0}) - centre, at({0., pi / 2}) - centre, v0, v1);
    return revolve(profile, frame->location, frame->axis, u0, u1).transposed();
}

std::optional<Patch> Surface::fitted(const Jt::UVBox<double>& box, double tolerance) const {
    // Needs nothing but `at`, so it serves offsets too. The samples are only the first places;
    // `fit` adds more where the tolerance asks for them.
    return fit([this](const UV& uv) { return at(uv); }, forFitting(samples(0, box.min[0], box.max[0])),
               forFitting(samples(1, box.min[1], box.max[1])), tolerance);
}

} // namespace marbel
