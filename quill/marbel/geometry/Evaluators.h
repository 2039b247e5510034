#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>
#include <quill/marbel/geometry/Shape.h>

// The library's curves and surfaces as a kernel sees them: without bounds where they have none, and periodic
// where they close. Any parameter may be asked for; past a bound the bound holds.

namespace marbel {

/// The parameters of a curve, or of one direction of a surface.
struct Range {
    enum Kind { OPEN, PERIODIC, ENDLESS };
    double low = -1000, high = 1000;
    Kind kind = ENDLESS;
    bool gapped = false; ///< periodic, though its ends don't quite meet

    double period() const { return kind == PERIODIC ? high - low : 0; }
    double inside(double t) const;             ///< the same place, as an evaluator takes it
    double near(double t, double other) const; ///< the same place, in the turn nearest to the other
};

inline void put(const Point& p, double* xyz) { std::copy_n(p.data(), 3, xyz); }
inline void put(const Jt::UVBox<double>& box, double* corners) {
    std::copy_n(box.max.data(), 2, std::copy_n(box.min.data(), 2, corners));
}

bool isClosed(const Spline& spline);

class Curve {
  public:
    explicit Curve(const Shape& shape);

    const Range& range() const { return _range; }
    Point at(double t) const;
    /// Within the range. A hint spares the search along all of it, where the place lies near.
    double nearest(const Point& p, const double* hint = nullptr) const;
    /// Parameters from one to the other, close enough for the curve to turn little between two of them.
    std::vector<double> samples(double from, double to) const;
    /// Fewer, which still show where a spline has left its course: two in each piece while these are few.
    std::vector<double> checkpoints(double from, double to) const;

    std::optional<Spline> exactly(double from, double to) const; ///< from < to; none for a curve on a surface
    std::optional<Spline> fitted(double from, double to, double tolerance) const;
    const Jt::SharedPtr<Jt::XYZCurve<double>>& evaluator() const { return _evaluator; } ///< null on a surface
    bool isSpline() const { return !_spline.points.empty(); }

  private:
    double approach(const Point& p, double t) const;

    const Shape& _shape;
    Range _range;
    Jt::SharedPtr<Jt::XYZCurve<double>> _evaluator;
    Spline _spline;
};

class Surface {
  public:
    explicit Surface(const Shape& shape);

    const Range& range(int direction) const { return _ranges[direction]; }
    Jt::UVBox<double> domain() const;
    Point at(const UV& uv) const;
    Point normal(const UV& uv) const;
    /// The nearest place. With a hint it lies in the turn of that, and at a pole on its line.
    UV nearest(const Point& p, const UV* hint = nullptr) const;
    /// How far a direction goes on from a place: to the axis, a bound or once around.
    double reach(int direction, double from, bool upward) const;
    std::vector<double> samples(int direction, double from, double to) const;
    bool isRuled() const;

    std::optional<Patch> exactly(const Jt::UVBox<double>& box) const; ///< none for most offsets
    std::optional<Patch> fitted(const Jt::UVBox<double>& box, double tolerance) const;
    const Jt::SharedPtr<Jt::Surface<double>>& evaluator() const { return _evaluator; } ///< null for those too
    /// Has the same parameters, and for those lies beneath.
    const Jt::Surface<double>& underlying() const { return _base ? *_base->_evaluator : *_evaluator; }

  private:
    UV inside(const UV& uv) const { return {_ranges[0].inside(uv[0]), _ranges[1].inside(uv[1])}; }
    std::vector<UV> starts(const Point& p) const;       ///< of a search for the nearest place
    std::vector<UV> startOnLines(const Point& p) const; ///< when those have missed it
    UV approach(const Point& p, UV uv) const;
    void offset(const Surface& base, double distance);

    const Shape& _shape;
    Range _ranges[2];
    Jt::SharedPtr<Jt::Surface<double>> _evaluator;
    const Surface* _base = nullptr; // of an offset without an evaluator
    double _distance = 0;
    struct Net {
        std::vector<std::pair<UV, Point>> places; // row by row
        std::size_t width;
    };
    struct Lines {
        std::vector<double> at[2];
        std::vector<Point> points; // where they cross, row by row
        double longest = 0;        // from one of them to the next
    };
    OnFirstUse<Net> _net; // of a B-surface, where searches start
    OnFirstUse<Lines> _lines;
};

Jt::SharedPtr<Jt::XYZCurve<double>> xyzCurveOf(const Spline& spline);
Jt::SharedPtr<Jt::UVCurve<double>> uvCurveOf(const Spline& spline); ///< x and y
Jt::SharedPtr<Jt::Surface<double>> surfaceOf(const Patch& patch);

std::vector<double> evenly(double from, double to, int steps);
/// Steps between the knots, which repeat in a periodic range.
std::vector<double> betweenKnots(const std::vector<double>& knots, const Range& range, double from, double to,
                                 int steps);
std::vector<double> aroundCircle(double from, double to);
std::vector<double> forFitting(std::vector<double> samples); ///< few, and at least four

} // namespace marbel
