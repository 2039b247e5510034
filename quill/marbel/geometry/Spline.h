#pragma once

#include <quill/tarn/base/Vectors.h>

#include <functional>
#include <optional>

namespace marbel {

using Point = JtVec3d;
using UV = JtVec2d;
using Weighted = JtVec4<double>; ///< (wx, wy, wz, w)

inline Weighted weighted(const Point& p, double w = 1) { return {w * p[0], w * p[1], w * p[2], w}; }
inline Point plain(const Weighted& p) { return Point(p[0], p[1], p[2]) * (1 / p[3]); }

/// B-spline data for cutting, joining and fitting. With a width above 1 it is several curves on one knot
/// vector, as the rows of a surface are.
struct Spline {
    int degree = 1;
    std::vector<double> knots;
    std::vector<Weighted> points; ///< `width` of them for each basis function
    std::size_t width = 1;

    int count() const { return int(points.size() / width); }
    double first() const { return knots[degree]; }
    double last() const { return knots[count()]; }
    bool rational() const;
    int smoothness() const; ///< how many derivatives the knots keep continuous
    Weighted at(double t, std::size_t row = 0) const;

    Spline cut(double from, double to) const;       ///< clamped; from < to, both within the range
    Spline cutAround(double from, double to) const; ///< of a closed one: any stretch up to a full turn
    void reverse();                                 ///< the range stays
    std::vector<double> flat(int coordinates, bool weights) const;

  private:
    void insert(double t);
};

/// A surface: the points of `alongU` are the control points of curves along v.
struct Patch {
    Spline alongU;
    int vDegree = 1;
    std::vector<double> vKnots;

    Patch transposed() const;
    Point at(const UV& uv) const;
};

Spline segment(const Point& start, const Point& end, double from, double to);
/// centre + cos t * x + sin t * y, exactly. The knots are angles; between them the parameter isn't.
Spline arc(const Point& centre, const Point& x, const Point& y, double from, double to);
Patch revolve(const Spline& profile, const Point& origin, const Point& axis, double from,
              double to);                                                           ///< in v
Patch sweep(const Spline& profile, const Point& direction, double from, double to); ///< in v

// Cubic splines with two continuous derivatives that keep the parameters of what they follow. They pass
// through the places given, at least four, and as many more as the tolerance needs; none when that is too
// many.
std::optional<Spline> fit(const std::function<Point(double)>& curve, std::vector<double> ts,
                          double tolerance);
std::optional<Patch> fit(const std::function<Point(const UV&)>& surface, std::vector<double> us,
                         std::vector<double> vs, double tolerance);

} // namespace marbel
