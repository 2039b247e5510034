#pragma once

#include <quill/tarn/base/Vectors.h>

#include <numbers>

// Curves and surfaces that bodies are drawn with. All parameters run from 0 to 1.
namespace drawn {

inline constexpr double pi = std::numbers::pi;

/// A place on a curve, and how it goes on there
struct Jet {
    JtVec3d at, slope;
};

struct Pole {
    JtVec3d at;
    double weight = 1;
};

/// A rational B-spline; a closed one goes round again beyond its ends. In a parameter plane, the third
/// coordinate is 0.
struct Spline {
    int degree;
    std::vector<double> knots;
    std::vector<Pole> poles;

    Jet jet(double t) const {
        if (isClosed() && (t < 0 || t > 1)) t -= std::floor(t);
        const int last = int(poles.size()) - 1;
        const int span =
            int(std::upper_bound(knots.begin() + degree + 1, knots.begin() + last + 1, t) - knots.begin()) -
            1;
        std::array<JtVec4<double>, 4> d;
        for (int j = 0; j <= degree; ++j) {
            const auto& [at, w] = poles[span - degree + j];
            d[j] = {at[0] * w, at[1] * w, at[2] * w, w};
        }
        const JtVec4<double>* const end = &d[degree];
        JtVec4<double> slope;
        for (int r = 1; r <= degree; ++r) {
            if (r == degree) slope = (end[0] - end[-1]) * (degree / (knots[span + 1] - knots[span]));
            for (int j = degree; j >= r; --j) {
                const double low = knots[span - degree + j], f = (t - low) / (knots[span + 1 + j - r] - low);
                d[j] = d[j - 1] * (1 - f) + d[j] * f;
            }
        }
        const double w = 1 / (*end)[3];
        const JtVec3d at = JtVec3d((*end)[0], (*end)[1], (*end)[2]) * w;
        return {at, (JtVec3d(slope[0], slope[1], slope[2]) - at * slope[3]) * w};
    }
    JtVec3d at(double t) const { return jet(t).at; }
    JtVec3d start() const { return poles.front().at; }
    JtVec3d end() const { return poles.back().at; }
    bool isClosed() const { return start() == end(); }

    template <class F> Spline mapped(F&& place) const {
        Spline made = *this;
        for (Pole& pole : made.poles) pole.at = place(pole.at);
        return made;
    }
    Spline reversed() const {
        Spline made = *this;
        std::ranges::reverse(made.poles);
        std::ranges::reverse(made.knots);
        for (double& knot : made.knots) knot = 1 - knot;
        return made;
    }
};

inline Spline line(const JtVec3d& from, const JtVec3d& to) { return {1, {0, 0, 1, 1}, {{from}, {to}}}; }

/// Pieces of equal length in the parameter: each adds `degree` poles to the first one.
inline Spline joined(int degree, std::vector<Pole> poles) {
    const int pieces = int(poles.size() - 1) / degree;
    std::vector<double> knots(degree + 1, 0);
    for (int i = 1; i < pieces; ++i) knots.insert(knots.end(), degree, double(i) / pieces);
    knots.insert(knots.end(), degree + 1, 1);
    return {degree, std::move(knots), std::move(poles)};
}

inline Spline arc(const JtVec3d& centre, const JtVec3d& x, const JtVec3d& y, double from = 0,
                  double to = 2 * pi) {
    const int pieces = std::max(1, int(std::ceil(std::abs(to - from) / (pi / 2) - 1e-9)));
    const double weight = std::cos((to - from) / pieces / 2);
    std::vector<Pole> poles;
    for (int i = 0; i <= 2 * pieces; ++i) {
        const double a = std::lerp(from, to, 0.5 * i / pieces), w = i % 2 ? weight : 1;
        poles.push_back({centre + (x * std::cos(a) + y * std::sin(a)) * (1 / w), w});
    }
    if (std::abs(to - from) == 2 * pi) poles.back() = poles.front();
    return joined(2, std::move(poles));
}

/// A closed chain whose pieces end exactly where the next ones begin
inline std::vector<Spline> joinedUp(std::vector<Spline> chain) {
    for (std::size_t i = 0; i < chain.size(); ++i)
        chain[i].poles.back().at = chain[(i + 1) % chain.size()].start();
    return chain;
}

/// A smooth curve through places at equal distances in the parameter
inline Spline through(const std::vector<Jet>& places) {
    const double third = 1.0 / (3 * double(places.size() - 1));
    std::vector<Pole> poles;
    for (const auto& [at, slope] : places)
        for (const int way : {-1, 0, 1}) poles.push_back({at + slope * (way * third)});
    return joined(3,
                  {poles.begin() + 1, poles.end() - 1}); // nothing before the first place or behind the last
}
template <class F> Spline fitted(F&& jet, int pieces) {
    std::vector<Jet> places;
    for (int i = 0; i <= pieces; ++i) places.push_back(jet(double(i) / pieces));
    return through(places);
}

struct Frame {
    JtVec3d origin, x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

    JtVec3d direction(const JtVec3d& d) const { return x * d[0] + y * d[1] + z * d[2]; }
    JtVec3d operator()(const JtVec3d& p) const { return origin + direction(p); }
};

/// A section that a rail turns, widens and lifts: by a circle it becomes round, by a line a prism, by a helix
/// a thread.
inline JtVec3d swept(const JtVec3d& section, const JtVec3d& rail) {
    return {section[0] * rail[0] - section[1] * rail[1], section[0] * rail[1] + section[1] * rail[0],
            section[2] + rail[2]};
}

struct Surface {
    Spline section, rail;
    Frame frame;

    struct Point {
        JtVec3d at, u, v;
        JtVec3d normal() const { return unit(cross(u, v)); }
    };
    Point point(double u, double v) const {
        const Jet a = section.jet(u), b = rail.jet(v);
        const auto turned = [](const JtVec3d& s, const JtVec3d& r) { // without the lift
            return swept({s[0], s[1], 0}, {r[0], r[1], 0});
        };
        return {frame(swept(a.at, b.at)), frame.direction(turned(a.slope, b.at) + JtVec3d(0, 0, a.slope[2])),
                frame.direction(turned(a.at, b.slope) + JtVec3d(0, 0, b.slope[2]))};
    }
};

/// The places that cut each span between knots into so many parts
inline std::vector<double> divided(const std::vector<double>& knots, int parts) {
    std::vector<double> places{knots.front()};
    for (std::size_t i = 1; i < knots.size(); ++i)
        for (int k = 1; k <= parts && knots[i - 1] < knots[i]; ++k)
            places.push_back(std::lerp(knots[i - 1], knots[i], double(k) / parts));
    return places;
}

/// Gauss points of the spans between knots: calls with parameter and weight
template <class F> void forEachGaussPoint(const std::vector<double>& knots, F&& visit) {
    constexpr double at[] = {0.1488743389816312, 0.4333953941292472, 0.6794095682990244, 0.8650633666889845,
                             0.9739065285171717};
    constexpr double weight[] = {0.2955242247147529, 0.2692667193099963, 0.2190863625159820,
                                 0.1494513491505806, 0.0666713443086881};
    for (std::size_t i = 0; i + 1 < knots.size(); ++i)
        if (const double half = (knots[i + 1] - knots[i]) / 2; half > 0)
            for (int k = 0; k < 5; ++k)
                for (const int side : {-1, 1}) visit(knots[i] + half * (1 + side * at[k]), half * weight[k]);
}

} // namespace drawn
