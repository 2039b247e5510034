#include <quill/JtBrep/conversion/BodyConversion.h>

#include <quill/JtBrep/conversion/Tolerances.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>

// A ball looks the same from everywhere, but its parameters crowd at two poles. Where an edge comes close to
// one, nobody could tell which way around it leads, and the mesh takes many triangles there. So such a face
// gets a frame of its own, whose poles lie far from all its edges.

namespace quill {

using namespace Jt;

namespace {

/// The normals of two points meet in the centre; all others must lie as far from it. A surface whose own
/// normals lead there has a radius below 0. Null for what is no ball.
SharedPtr<Sphere<double>> ballOf(const Surface<double>& surface) {
    const auto ball = [](const JtVec3d& centre, double radius) {
        return make<Sphere<double>>(JtVec3d(1, 0, 0), JtVec3d(0, 0, 1), centre, radius);
    };
    if (const auto* sphere = as<Sphere<double>>(&surface)) return ball(sphere->location, sphere->radius);
    if (!as<NURBSSurface<double>>(&surface)) return {};
    const UVBox<double> range = surface.paramRange();
    JtVec3d p, q, here, there;
    surface.evaluateNormal(range.min * 0.5 + range.max * 0.5, p, here);
    surface.evaluateNormal(range.min * 0.7 + range.max * 0.3, q, there);
    const double radius = dot(p - q, here - there) / dot(here - there, here - there);
    const JtVec3d centre = p - radius * here;
    JtVec<double> lines[2]; // twice as many as there are control points settle it
    surface.getGrevilleParams(lines[0], lines[1]);
    for (JtVec<double>& own : lines)
        for (std::size_t i = own.size() - 1; i > 0; --i)
            own.insert(own.begin() + std::ptrdiff_t(i), (own[i - 1] + own[i]) / 2);
    JtVec<JtVec3d> points;
    surface.evaluateGrid(lines[0], lines[1], points);
    const bool isRound = std::ranges::all_of(points, [&](const JtVec3d& x) {
        return std::abs(length(x - centre) - std::abs(radius)) <= within::drawn * std::abs(radius);
    });
    return isRound ? ball(centre, radius) : nullptr;
}

/// How close an axis comes to some directions: the cosine of the angle.
double closeness(const JtVec3d& axis, const std::vector<JtVec3d>& directions) {
    double closest = 0;
    for (const JtVec3d& way : directions) closest = std::max(closest, std::abs(dot(axis, way)));
    return closest;
}

JtVec3d axisFarFrom(const std::vector<JtVec3d>& directions) {
    constexpr int tries = 300;
    JtVec3d best;
    double least = 2;
    for (int i = 0; i < tries; ++i) { // evenly over half a ball, in a spiral
        const double height = (i + 0.5) / tries, out = std::sqrt(1 - height * height), angle = 2.39996 * i;
        const JtVec3d axis(out * std::cos(angle), out * std::sin(angle), height);
        if (const double close = closeness(axis, directions); close < least) least = close, best = axis;
    }
    return best;
}

} // namespace

bool BodyConversion::isPoint(Index c, double size) {
    const JtVec3d start = pointOf(c, 0);
    return length(pointOf(c, 0.5) - start) + length(pointOf(c, 1) - start) < within::drawn * size;
}

/// Null for a face that keeps its frame.
SharedPtr<Sphere<double>> BodyConversion::findFrame(Index f) {
    const SurfaceChart& chart = chartOf(f);
    if (chart.poles.empty()) return {};
    const SharedPtr<Sphere<double>> ball = ballOf(*_faces[f].surface);
    if (!ball) return {};
    const auto isOfSomeSeam = [&](Index c) {
        if (isOfSeam(c)) return true;
        for (int d = 0; d < 2 && _coedges[c].curve; ++d)
            if (const SurfaceChart::Axis& axis = chart.axes[d]; axis.period > 0 && axis.bounded())
                if (isOnCut(c, d, axis.low)) return true;
        return false;
    };
    std::vector<JtVec3d> border;
    for (Index l : _faces[f].loops)
        for (Index c : _loops[l].coedges) {
            if (isOfSomeSeam(c) || isPoint(c, std::abs(ball->radius))) continue;
            constexpr int steps = 48;
            for (int i = 0; i <= steps; ++i)
                border.push_back(unit(pointOf(c, double(i) / steps) - ball->location));
        }
    constexpr double halfARadian = 0.88; // its cosine
    if (closeness(unit(chart.poles[0].point - ball->location), border) < halfARadian) return {};
    ball->axis = axisFarFrom(border);
    ball->refDir = {ball->axis[1], ball->axis[2], ball->axis[0]};
    ball->normalize();
    return ball;
}

/// Its seam, and what stood for its poles, are gone then.
void BodyConversion::turnBall(Index f) {
    Face& face = _faces[f];
    const auto isGiven = [&](Index l) {
        return std::ranges::all_of(_loops[l].coedges, [&](Index c) { return bool(_coedges[c].curve); });
    };
    for (Index l : face.loops) {
        if (isGiven(l)) unroll(l); // turns one that says it is something else
        _loops[l].kind = LoopKind::Unknown;
        std::erase_if(_loops[l].coedges, [&](Index c) { return isPoint(c, face.size); });
        shareSeams(l);
    }
    takeOutSeams(f);
    std::erase_if(face.loops, [this](Index l) { return _loops[l].coedges.empty(); });

    const bool isHollow = face.ball->radius < 0;
    face.ball->radius = std::abs(face.ball->radius);
    auto chart = std::make_unique<SurfaceChart>(*face.ball);
    std::vector<std::pair<Index, SharedPtr<UVCurve<double>>>> curves;
    for (Index l : face.loops)
        for (Index c : _loops[l].coedges) {
            const Edge& edge = _edges[_coedges[c].edge];
            const bool reversed = _coedges[c].reversed;
            const auto path = [&](double part) {
                return edge.curve ? edge.at(reversed ? 1 - part : part) : pointOf(c, part);
            };
            curves.emplace_back(c, chart->project(path, 24, face.size, 0, _loops[l].size));
        }
    for (const auto& [c, curve] : curves) {
        Coedge& coedge = _coedges[c];
        double range[2];
        curve->getParamRange(range);
        coedge.curve = curve;
        coedge.from = range[0], coedge.to = range[1];
        coedge.shift = {};
    }
    face.surface = face.ball;
    face.chart = std::move(chart);
    if (!isHollow) return;
    face.reversed = !face.reversed;
    if (!_body.loopsFollowFaceNormal)
        for (Index l : face.loops) turn(l);
}

} // namespace quill
