#include <quill/JtBrep/geometry/KnotRemoval.h>

#include <algorithm>

namespace Jt {
namespace {

/// How far a change of control points can move a curve or surface, where 1 is all that is allowed. Those of a
/// rational one count by their least weight, and from the middle of its box.
template <int n> struct Reach {
    JtFixedVec<double, n> tolerance, centre;
    double radius = 0, leastWeight = 1; // the radius by the tolerance too
    int dimension = n;

    Reach(const JtFixedVec<double, n>& tolerance_, const JtFixedVec<double, n>& low,
          const JtFixedVec<double, n>& high, const double* points, std::size_t count, int dimension_)
        : tolerance(tolerance_), centre((low + high) * 0.5), dimension(dimension_) {
        radius = shareOf(high - centre);
        if (dimension > n)
            for (std::size_t i = 0; i < count; ++i)
                leastWeight = std::min(leastWeight, points[i * dimension + n]);
    }
    double shareOf(const JtFixedVec<double, n>& way) const {
        double sum = 0;
        for (int i = 0; i < n; ++i) sum += way[i] / tolerance[i] * (way[i] / tolerance[i]);
        return std::sqrt(sum);
    }
    double operator()(const double* change) const {
        const auto way = JtFixedVec<double, n>::from(change);
        if (dimension == n) return shareOf(way);
        const double weight = change[n]; // no weight can lose more than half this way
        return 2 * (shareOf(way - weight * centre) + radius * std::abs(weight)) / leastWeight;
    }
};

/// Rows of numbers, from which one after the other goes. The room they leave stays where the last one was, so
/// that a walk through all of them moves each row once.
class Rows {
  public:
    Rows(const double* values, std::size_t count, std::size_t length)
        : _values(values, values + count * length), _length(length), _gap(count) {}

    int size() const { return int(_values.size() / _length - _room); }
    double* operator[](int i) { return at(std::size_t(i) < _gap ? i : i + _room); }
    void erase(int i) {
        moveGap(i + 1);
        --_gap, ++_room;
    }
    /// The rows before it lie side by side.
    void moveGap(std::size_t to) {
        if (_room > 0 && to < _gap)
            std::copy_backward(at(to), at(_gap), at(_gap + _room));
        else if (_room > 0)
            std::copy(at(_gap + _room), at(to + _room), at(_gap));
        _gap = to;
    }
    const std::vector<double>& closed() {
        moveGap(size());
        _values.resize(size() * _length);
        _room = 0;
        return _values;
    }

  private:
    double* at(std::size_t place) { return _values.data() + place * _length; }

    std::vector<double> _values;
    const std::size_t _length;
    std::size_t _gap, _room = 0;
};

/// A spline in one parameter. One of its points may be a whole row of control points.
template <int n> class KnotRemover {
  public:
    KnotRemover(int degree, const double* knots_, int count, const double* points_, std::size_t pointsInRow,
                const Reach<n>& reach)
        : knots(knots_, std::size_t(count) + degree + 1, 1),
          points(points_, count, pointsInRow * reach.dimension), _degree(degree),
          _row(pointsInRow * reach.dimension), _reach(reach) {
        std::unique_copy(knots_, knots_ + count + degree + 1, std::back_inserter(_cells));
        _moved.resize(_cells.size());
    }

    void simplify() {
        constexpr int mostRounds = 100; // data from a file may give up one knot a round
        for (int round = 0; round < mostRounds && removeEveryOther(); ++round) {
        }
    }

    Rows knots, points;

  private:
    double knot(int i) { return *knots[i]; }
    int firstLike(int i) {
        while (i > 0 && knot(i - 1) == knot(i)) --i;
        return i;
    }

    /// So the knots that stay are spread evenly.
    bool removeEveryOther() {
        bool any = false;
        for (int last = points.size() - 1; last > _degree;) {
            const int first = firstLike(last);
            const bool removed = remove(last, last - first + 1);
            any = any || removed;
            last = first - 1;
            if (removed && last > _degree) last = firstLike(last) - 1;
        }
        return any;
    }

    /// The knot was put in between points that stay, and the new ones are what they were before: found from
    /// both ends, they leave one point in the middle that needn't fit. By as much as it doesn't, the spline
    /// moves where that point counts (after Piegl and Tiller, The NURBS Book, chapter 5).
    bool remove(int last, int times) {
        const double t = knot(last);
        const int begin = last - _degree, end = last - times, middle = (begin + end) / 2;
        if (begin > end || !(t < knot(knots.size() - 1))) return false;
        const auto shareOf = [&](int i) { return (t - knot(i)) / (knot(i + _degree + 1) - knot(i)); };
        const auto before = [&](int i) { return _before.data() + (i - begin + 1) * _row; };
        points.moveGap(end + 1);
        _before.assign(points[begin - 1], points[begin - 1] + (end - begin + 2) * _row);
        std::copy_n(points[end + 1], _row, before(end));
        for (int i = begin; i < middle; ++i) {
            const double share = shareOf(i);
            for (std::size_t c = 0; c < _row; ++c)
                before(i)[c] = (points[i][c] - (1 - share) * before(i - 1)[c]) / share;
        }
        for (int i = end; i > middle; --i) {
            const double share = shareOf(i);
            for (std::size_t c = 0; c < _row; ++c)
                before(i - 1)[c] = (points[i][c] - share * before(i)[c]) / (1 - share);
        }

        const auto cell = [&](int i) {
            return _moved.begin() + (std::ranges::lower_bound(_cells, knot(i)) - _cells.begin());
        };
        const auto from = cell(middle), to = cell(middle + _degree + 1);
        const double allowed = 1 - *std::max_element(from, to), inner = shareOf(middle);
        double moved = 0;
        for (std::size_t c = 0; c < _row; c += _reach.dimension) {
            double change[n + 1];
            for (int i = 0; i < _reach.dimension; ++i)
                change[i] = inner * before(middle)[c + i] + (1 - inner) * before(middle - 1)[c + i] -
                            points[middle][c + i];
            const double share = _reach(change);
            if (!(share <= allowed)) return false;
            moved = std::max(moved, share);
        }
        std::for_each(from, to, [&](double& sum) { sum += moved; });
        std::copy(before(begin), before(end), points[begin]);
        points.erase(end);
        knots.erase(last);
        return true;
    }

    const int _degree;
    const std::size_t _row;
    const Reach<n>& _reach;
    std::vector<double> _before;
    std::vector<double> _cells, _moved; // the first knots, and how far the spline has moved after each
};

template <int n, class Nurbs> void simplifyCurve(Nurbs& curve, const JtFixedVec<double, n>& tolerance) {
    int degree, count, dimension;
    const double *knots, *points;
    curve.getInternals(degree, count, knots, points, dimension);
    if (count <= degree + 1) return;
    JtFixedVec<double, n> low, high;
    curve.getBBox(low, high);
    const Reach<n> reach(tolerance, low, high, points, count, dimension);
    if (!(reach.leastWeight > 0)) return;
    KnotRemover<n> spline(degree, knots, count, points, 1, reach);
    spline.simplify();
    curve.set(degree, spline.points.size(), spline.knots.closed().data(), spline.points.closed().data(),
              dimension);
}

/// Rows become columns.
std::vector<double> transposed(const std::vector<double>& points, std::size_t rowLength, int dimension) {
    const std::size_t rows = points.size() / (rowLength * dimension);
    std::vector<double> turned;
    turned.reserve(points.size());
    for (std::size_t i = 0; i < rowLength; ++i)
        for (std::size_t j = 0; j < rows; ++j) {
            const auto from = points.begin() + std::ptrdiff_t((j * rowLength + i) * dimension);
            turned.insert(turned.end(), from, from + dimension);
        }
    return turned;
}

} // namespace

void removeKnots(NURBSXYZCurve<double>& curve, double tolerance) {
    simplifyCurve<3>(curve, {tolerance, tolerance, tolerance});
}

void removeKnots(NURBSUVCurve<double>& curve, const JtVec2d& tolerance) {
    simplifyCurve<2>(curve, tolerance);
}

void removeKnots(NURBSSurface<double>& surface, double tolerance) {
    int degree[2], count[2], dimension;
    const double *knots[2], *points;
    surface.getInternals(degree[0], degree[1], count[0], count[1], knots[0], knots[1], points, dimension);
    if (count[0] <= degree[0] + 1 && count[1] <= degree[1] + 1) return;
    const JtBox3d box = surface.box();
    const double half = tolerance / 2; // for each direction
    const Reach<3> reach({half, half, half}, box.min, box.max, points, std::size_t(count[0]) * count[1],
                         dimension);
    if (!(reach.leastWeight > 0)) return;
    KnotRemover<3> alongV(degree[1], knots[1], count[1], points, count[0], reach);
    alongV.simplify();
    count[1] = alongV.points.size();
    KnotRemover<3> alongU(degree[0], knots[0], count[0],
                          transposed(alongV.points.closed(), count[0], dimension).data(), count[1], reach);
    alongU.simplify();
    count[0] = alongU.points.size();
    surface.set(degree[0], degree[1], count[0], count[1], alongU.knots.closed().data(),
                alongV.knots.closed().data(), transposed(alongU.points.closed(), count[1], dimension).data(),
                dimension);
}

} // namespace Jt
