/*
 * Evaluates, cuts, joins and reverses B-splines in weighted coordinates, builds exact lines and
 * arcs and the surfaces they sweep out, and fits cubics to functions that can only be evaluated. A
 * surface is held as a curve whose control points are whole rows, so work along v is done by
 * transposing a patch and running the curve code on it. Cutting rests on knot insertion. Fitting
 * alternates between solving for control points and adding places where the result misses the
 * tolerance.
 */
#include <quill/marbel/geometry/Spline.h>

#include <quill/JtBrep/geometry/NurbsBasis.h>

#include <numbers>

namespace marbel {

using Basis = quill::NurbsBasis<double, 0>;

bool Spline::rational() const {
    return std::any_of(points.begin(), points.end(),
                       [](const Weighted& p) { return std::abs(p[3] - 1) > 1e-14; });
}

// A knot that occurs m times leaves degree - m derivatives continuous, so the longest run of equal
// inner knots decides: a cubic with a double one gives 1. Without inner knots nothing limits it.
int Spline::smoothness() const {
    int most = 0;
    for (int i = degree + 1, run = 0; i < count(); ++i) {
        run = knots[i] == knots[i - 1] ? run + 1 : 1;
        most = std::max(most, run);
    }
    return most ? degree - most : std::numeric_limits<int>::max();
}

Weighted Spline::at(double t, std::size_t row) const {
    Basis basis;
    basis.set(knots.data(), degree, count(), t);
    Weighted sum;
    for (int i = 0; i <= degree; ++i) sum += points[(basis.first + i) * width + row] * basis.values[0][i];
    return sum;
}

/// Boehm's rule.
void Spline::insert(double t) {
    // The last non-empty span that starts at or before t. At the end of the range the search stops
    // at the last basis function, and stepping back over equal knots keeps the divisions below
    // from being by zero.
    int span = int(std::upper_bound(knots.begin() + degree, knots.begin() + count(), t) - knots.begin()) - 1;
    while (span > degree && knots[span] == knots[span + 1]) --span;
    // The row at `span` is needed blended and also unchanged as the row after it. The loop runs
    // downwards because each row is mixed with the old value of the one before.
    const std::vector<Weighted> moved(points.begin() + span * width, points.begin() + (span + 1) * width);
    for (int i = span; i > span - degree; --i) {
        const double share = (t - knots[i]) / (knots[i + degree] - knots[i]);
        for (std::size_t at = i * width; at < (i + 1) * width; ++at)
            points[at] = points[at] * share + points[at - width] * (1 - share);
    }
    points.insert(points.begin() + (span + 1) * width, moved.begin(), moved.end());
    knots.insert(knots.begin() + span + 1, t);
}

// Gives both ends a knot of multiplicity `degree`, where the curve passes through a control point,
// then takes what lies between. A cubic with 4 points on 0 to 1, cut to 0.25 to 0.5, grows to 10
// points, of which 3 to 6 are the part.
Spline Spline::cut(double from, double to) const {
    // A span of next to no width would give wild derivatives.
    const double near = 1e-7 * (to - from);
    for (double knot : knots) {
        if (std::abs(knot - from) < near) from = knot;
        if (std::abs(knot - to) < near) to = knot;
    }
    from = std::max(from, first());
    to = std::min(to, last());
    // The negated test catches NaN as well as an empty stretch.
    if (!(from < to)) Jt::throwStdException(JtDOMAIN);
    Spline all = *this;
    // Copies are counted in the knots as they were, so a clamped end, which has degree + 1 of
    // them, gets no insertion.
    for (double end : {from, to})
        for (auto times = std::count(knots.begin(), knots.end(), end); times < degree; ++times)
            all.insert(end);
    const auto low = std::upper_bound(all.knots.begin(), all.knots.end(), from);
    const auto high = std::lower_bound(low, all.knots.end(), to);
    Spline part{degree, std::vector<double>(degree + 1, from), {}, width};
    part.knots.insert(part.knots.end(), low, high);
    part.knots.insert(part.knots.end(), degree + 1, to);
    part.points.assign(all.points.begin() + (low - all.knots.begin() - 1 - degree) * width,
                       all.points.begin() + (high - all.knots.begin()) * width);
    return part;
}

// On a range of 0 to 4, the stretch 7 to 9 is shifted to 3 to 5, cut as 3 to 4 and 0 to 1, joined,
// and shifted back.
Spline Spline::cutAround(double from, double to) const {
    const double period = last() - first(), near = 1e-9 * period;
    // The slack takes a start that rounding put just below the seam as being on it, not a turn
    // earlier.
    const double shift = period * std::floor((from - first() + near) / period);
    Spline part = cut(from - shift, std::min(to - shift, last()));
    if (to - shift > last() + near) {
        const Spline rest = cut(first(), to - shift - period);
        const double scale = part.points.back()[3] / rest.points[width - 1][3]; // one weight where they meet
        // At the joint one closing knot of `part` goes, and with it the first row and the degree +
        // 1 opening knots of `rest`. That keeps the number of knots at points + degree + 1.
        part.knots.pop_back();
        for (auto knot = rest.knots.begin() + degree + 1; knot != rest.knots.end(); ++knot)
            part.knots.push_back(*knot + period);
        for (std::size_t i = width; i < rest.points.size(); ++i)
            part.points.push_back(rest.points[i] * scale);
    }
    for (double& knot : part.knots) knot += shift;
    return part;
}

// Knots are mirrored within the range: 0, 0, 1, 3, 3 becomes 0, 0, 2, 3, 3. Reversing all points
// also turns each row round, so the last loop turns the rows back.
void Spline::reverse() {
    const double sum = first() + last();
    std::reverse(knots.begin(), knots.end());
    for (double& knot : knots) knot = sum - knot;
    std::reverse(points.begin(), points.end());
    for (auto row = points.begin(); row != points.end(); row += width) std::reverse(row, row + width);
}

// Coordinates go out multiplied by their weights, as stored, so leaving the weights out is right
// only where `rational` is false.
std::vector<double> Spline::flat(int coordinates, bool weights) const {
    std::vector<double> values;
    values.reserve(points.size() * (coordinates + weights));
    for (const Weighted& p : points) {
        values.insert(values.end(), p.data(), p.data() + coordinates);
        if (weights) values.push_back(p[3]);
    }
    return values;
}

Patch Patch::transposed() const {
    const std::size_t nu = alongU.count(), nv = alongU.width;
    Patch other{{vDegree, vKnots, std::vector<Weighted>(nu * nv), nu}, alongU.degree, alongU.knots};
    for (std::size_t i = 0; i < nu; ++i)
        for (std::size_t j = 0; j < nv; ++j) other.alongU.points[j * nu + i] = alongU.points[i * nv + j];
    return other;
}

Point Patch::at(const UV& uv) const {
    Basis basis;
    basis.set(vKnots.data(), vDegree, int(alongU.width), uv[1]);
    Weighted sum;
    for (int j = 0; j <= vDegree; ++j) sum += alongU.at(uv[0], basis.first + j) * basis.values[0][j];
    return plain(sum);
}

Spline segment(const Point& start, const Point& end, double from, double to) {
    return {1, {from, from, to, to}, {weighted(start), weighted(end)}};
}

// Made of rational quadratics of a quarter turn or less, as long as 64 suffice. The middle point
// of each lies where the end tangents meet, 1 / cos(half) times as far out, with weight cos(half):
// 1.414 and 0.707 for a quarter circle of radius 1. A full turn takes 9 points and 12 knots.
Spline arc(const Point& centre, const Point& x, const Point& y, double from, double to) {
    const int pieces = int(std::clamp(std::ceil((to - from) / (std::numbers::pi / 2) - 1e-6), 1., 64.));
    const double half = (to - from) / (2 * pieces);
    Spline curve{2, {from}, {}};
    for (int i = 0; i <= 2 * pieces; ++i) {
        const double t = i == 2 * pieces ? to : from + i * half, weight = i % 2 ? std::cos(half) : 1;
        curve.points.push_back(weighted(centre + (x * std::cos(t) + y * std::sin(t)) * (1 / weight), weight));
        if (i % 2 == 0) curve.knots.insert(curve.knots.end(), 2, t);
    }
    curve.knots.push_back(to);
    return curve;
}

namespace {

// Each control point of the profile travels its own path, and the weights multiply. The paths must
// agree in degree, knots and number of points, for the last one sets them for all.
template <class Path> Patch moveAlong(const Spline& profile, Path pathOf) {
    Patch patch{{profile.degree, profile.knots, {}}};
    for (const Weighted& p : profile.points) {
        const Spline path = pathOf(plain(p));
        for (const Weighted& q : path.points) patch.alongU.points.push_back(q * p[3]);
        patch.alongU.width = path.points.size();
        patch.vDegree = path.degree;
        patch.vKnots = path.knots;
    }
    return patch;
}

/// The cubics through `width` values at each parameter. The system is banded and needs no pivots.
Spline interpolate(const std::vector<double>& ts, std::vector<Weighted> values, std::size_t width) {
    const int n = int(ts.size());
    Spline curve{3, std::vector<double>(4, ts.front()), std::move(values), width};
    // The second and the second last place get no knot, which leaves n + 4 knots for n cubic basis
    // functions.
    curve.knots.insert(curve.knots.end(), ts.begin() + 2, ts.end() - 2);
    curve.knots.insert(curve.knots.end(), 4, ts.back());
    std::vector<std::array<double, 7>> band(n);
    const auto cell = [&](int row, int column) -> double& { return band[row][column - row + 3]; };
    const auto subtract = [&](int row, int other, double times) {
        for (std::size_t k = 0; k < width; ++k)
            curve.points[row * width + k] -= curve.points[other * width + k] * times;
    };
    for (int i = 0; i < n; ++i) {
        Basis basis;
        basis.set(curve.knots.data(), 3, n, ts[i]);
        for (int j = 0; j < 4; ++j) cell(i, basis.first + j) = basis.values[0][j];
    }
    // `curve.points` starts as the right-hand side and follows each row operation, so after the
    // back substitution it holds the control points.
    for (int i = 0; i < n; ++i)
        for (int row = i + 1; row < std::min(n, i + 4); ++row) {
            const double times = cell(row, i) / cell(i, i);
            for (int j = i; j < std::min(n, i + 4); ++j) cell(row, j) -= times * cell(i, j);
            subtract(row, i, times);
        }
    for (int i = n; i-- > 0;) {
        for (int j = i + 1; j < std::min(n, i + 4); ++j) subtract(i, j, cell(i, j));
        for (std::size_t k = 0; k < width; ++k) curve.points[i * width + k] *= 1 / cell(i, i);
    }
    return curve;
}

Spline unweighted(Spline curve) { // rounding has touched the weights
    for (Weighted& p : curve.points) p[3] = 1;
    return curve;
}

/// Halves the intervals in which `misses` holds somewhere; false when there is none.
template <class Test> bool refine(std::vector<double>& ts, Test misses) {
    std::vector<double> finer{ts.front()};
    for (std::size_t i = 1; i < ts.size(); ++i) {
        const double middle = (ts[i - 1] + ts[i]) / 2, quarter = (ts[i] - ts[i - 1]) / 4;
        if (misses(middle) || misses(middle - quarter) || misses(middle + quarter)) finer.push_back(middle);
        finer.push_back(ts[i]);
    }
    ts.swap(finer);
    return ts.size() > finer.size();
}

constexpr int mostRounds = 32;
constexpr std::size_t mostPoints = 100000;
constexpr double margin = 0.7; // the error is only sampled

} // namespace

// `axis` must have length 1 for `foot` to be the projection. A point on the axis gives an arc of
// radius 0, a pole.
Patch revolve(const Spline& profile, const Point& origin, const Point& axis, double from, double to) {
    return moveAlong(profile, [&](const Point& p) {
        const Point foot = origin + axis * dot(p - origin, axis);
        return arc(foot, p - foot, cross(axis, p - foot), from, to);
    });
}

Patch sweep(const Spline& profile, const Point& direction, double from, double to) {
    return moveAlong(
        profile, [&](const Point& p) { return segment(p + direction * from, p + direction * to, from, to); });
}

std::optional<Spline> fit(const std::function<Point(double)>& curve, std::vector<double> ts,
                          double tolerance) {
    for (int round = 0; round < mostRounds && ts.size() < mostPoints; ++round) {
        std::vector<Weighted> values;
        for (double t : ts) values.push_back(weighted(curve(t)));
        Spline fitted = unweighted(interpolate(ts, std::move(values), 1));
        if (!refine(ts, [&](double t) {
                // Written as a negation so that NaN counts as a miss; the search then runs into
                // its limits and returns nothing.
                return !(length(plain(fitted.at(t)) - curve(t)) <= margin * tolerance);
            }))
            return fitted;
    }
    return {};
}

std::optional<Patch> fit(const std::function<Point(const UV&)>& surface, std::vector<double> us,
                         std::vector<double> vs, double tolerance) {
    for (int round = 0; round < mostRounds && us.size() * vs.size() < mostPoints; ++round) {
        std::vector<Weighted> values;
        for (double u : us)
            for (double v : vs) values.push_back(weighted(surface({u, v})));
        // Solving along u gives control points for each v; transposed, these are the values for
        // solving along v.
        const Patch across = Patch{interpolate(us, std::move(values), vs.size())}.transposed();
        const Patch fitted =
            Patch{unweighted(interpolate(vs, across.alongU.points, us.size())), 3, across.vKnots}
                .transposed();
        // Along the lines of the grid each direction shows its own error; between them the two add up.
        const auto misses = [&](const UV& uv) {
            return !(length(fitted.at(uv) - surface(uv)) <= margin / 2 * tolerance);
        };
        // `refine` replaces `us`, but the test along v has to follow the lines on which this patch
        // was fitted.
        const std::vector<double> lines = us;
        const bool inU = refine(
            us, [&](double u) { return std::ranges::any_of(vs, [&](double v) { return misses({u, v}); }); });
        const bool inV = refine(vs, [&](double v) {
            return std::ranges::any_of(lines, [&](double u) { return misses({u, v}); });
        });
        if (!inU && !inV) return fitted;
    }
    return {};
}

} // namespace marbel
