/*
 * Turns kernel faces into one trimmed body of the library. A face first gets a surface from
 * carrierOf; then each of its fins adds a coedge that names its edge by index and may carry a
 * curve in the surface's parameters. Edges and points are numbered when first met, in a map that
 * lives as long as the Trimming, so faces that meet share them. A face that is refused leaves an
 * empty one in its place.
 */
#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Refusal.h>

#include <numbers>
#include <unordered_map>

namespace marbel {
namespace {

using Trimmed = Jt::TrimmedBody;
constexpr double fitting = 1e-6; // of the size: about what a float tells apart

/// A surface of the library for one face.
struct Carrier {
    Jt::SharedPtr<const Jt::Surface<double>> surface;
    UV shift; ///< from the kernel's parameters to its own
    bool takesUVCurves = true;
};

// Grows the box by 2% of its size at each end: 0 to 10 becomes -0.2 to 10.2, which an open range
// of 0 to 10 cuts back to 0 to 10. A periodic direction that would be covered once or more gets
// exactly one turn.
Jt::UVBox<double> withMargin(Jt::UVBox<double> box, const Surface& surface) {
    for (int i = 0; i < 2; ++i) {
        const Range& range = surface.range(i);
        const double margin = 0.02 * (box.max[i] - box.min[i]);
        box.min[i] -= margin, box.max[i] += margin;
        if (range.kind == Range::OPEN)
            box.min[i] = range.inside(box.min[i]), box.max[i] = range.inside(box.max[i]);
        if (range.period() && box.max[i] - box.min[i] >= range.period())
            box.min[i] = range.low, box.max[i] = range.high;
    }
    return box;
}

/// Between the places where a direction meets the axis, on the face's side; none when it doesn't.
std::optional<std::array<double, 2>> sideOfAxis(const Face& face, const Surface& surface, int direction) {
    const Jt::UVBox<double> box = outlineOf(face).box;
    const Range& range = surface.range(direction);
    const double middle = (box.min[direction] + box.max[direction]) / 2;
    const std::array ends{surface.reach(direction, middle, false), surface.reach(direction, middle, true)};
    if (range.period() && ends[1] - ends[0] > range.period()) return {};
    return ends;
}

Carrier carrierOf(const Face& face) {
    require(face.surface.geometry, MB_BROKEN_BODY);
    const Surface& surface = face.surface.shape()->surface();
    const auto& own = surface.evaluator();
    if (!own) {
        const Jt::UVBox<double> box = withMargin(outlineOf(face).box, surface);
        JtBox3d size;
        for (double u : evenly(box.min[0], box.max[0], 4))
            for (double v : evenly(box.min[1], box.max[1], 4)) size.extend(surface.at({u, v}));
        const auto fitted = surface.fitted(box, 10 * fitting * size.diagonal());
        require(bool(fitted), MB_NOT_SUPPORTED);
        // A flat curve may lie in another turn of a periodic direction than the patch, which
        // covers just the box, so there the coedges go without one.
        return {surfaceOf(*fitted), {}, !surface.range(0).period() && !surface.range(1).period()};
    }
    if (const auto swept = Jt::as<Jt::SweptSurface<double>>(own)) { // the library's starts at its profile
        require(!face.loops.empty(), MB_BROKEN_BODY);
        const Jt::UVBox<double> box = withMargin(outlineOf(face).box, surface);
        const auto profile = swept->profile().clone();
        // The profile is carried to where the box begins, and the shift takes the same amount off
        // the second parameter: with box.min[1] at 5, the kernel's 7 is the library's 2.
        profile->translateAndScale(swept->pathDir() * box.min[1], 1);
        return {Jt::make<Jt::SweptSurface<double>>(profile, swept->pathDir(), box.height()),
                {0., -box.min[1]}};
    }
    if (const auto spun = Jt::as<Jt::SpunSurface<double>>(own);
        spun && Jt::as<Jt::AnalyticXYZCurve<double>>(spun->profile())) {
        const auto copy = spun.clone();
        // A profile that meets the axis is kept between the two meetings, or the surface would run
        // on through the axis to its other side.
        if (const auto side = sideOfAxis(face, surface, 0))
            std::ranges::copy(*side, Jt::as<Jt::AnalyticXYZCurve<double>>(copy->profile())->range);
        return {copy};
    }
    // With a major radius below the minor one the tube crosses the axis, and the face lies on one
    // side of the crossings.
    if (const auto torus = Jt::as<Jt::Torus<double>>(own); torus && torus->majorRadius < torus->minorRadius) {
        const auto copy = torus.clone();
        if (const auto side = sideOfAxis(face, surface, 1))
            copy->range.min[1] = (*side)[0], copy->range.max[1] = (*side)[1];
        return {copy};
    }
    // Without loops a face is its whole surface, which must then end or close by itself in the
    // second direction.
    require(!face.loops.empty() || surface.range(1).kind != Range::ENDLESS, MB_BROKEN_BODY);
    return {own};
}

/// The ends of a spline's stretch come from its knots, which cutting may have moved a little.
Trimmed::Stretch wholeOf(const Spline& spline, const Stretch& stretch) {
    return stretch.from < stretch.to ? std::array{spline.first(), spline.last()}
                                     : std::array{spline.last(), spline.first()};
}

void setCurve(Trimmed::Edge& edge, const Stretch& stretch) {
    const Curve& curve = stretch.curve();
    const auto [low, high] = std::minmax(stretch.from, stretch.to);
    // The shape's own curve will do unless it is a spline whose range the stretch leaves, as 8 to
    // 12 does in a closed one of 0 to 10. That is cut across the seam, while a curve on a surface
    // has no evaluator and is fitted.
    if (curve.evaluator() &&
        (!curve.isSpline() || (low >= curve.range().low && high <= curve.range().high))) {
        edge.curve = curve.evaluator();
        edge.stretch = {stretch.from, stretch.to};
        return;
    }
    JtBox3d size;
    for (double t : evenly(low, high, 4)) size.extend(curve.at(t));
    const auto spline = curve.evaluator()
                            ? curve.exactly(low, high)
                            : curve.fitted(low, high, std::max(fitting * size.diagonal(), 1e-10));
    if (!spline) return;
    edge.curve = xyzCurveOf(*spline);
    edge.stretch = wholeOf(*spline, stretch);
}

// The line and the circle are built to begin where the stretch begins and to run its way, so only
// the spline, which may be used backwards, is given a stretch.
void setCurve(Trimmed::Coedge& coedge, const Stretch& stretch, const UV& shift) {
    const auto flat = [&](const Point& p) { return UV(p[0], p[1]); };
    Jt::SharedPtr<Jt::UVCurve<double>> curve;
    const auto circle = Jt::as<Jt::XYZCircle<double>>(stretch.curve().evaluator());
    const Spline spline =
        *stretch.curve().exactly(std::min(stretch.from, stretch.to), std::max(stretch.from, stretch.to));
    if (spline.count() == 2) {
        curve = Jt::make<Jt::UVLine<double>>(flat(stretch.end(0)), flat(stretch.end(1)));
    } else if (circle && std::abs(circle->axis[2]) > 1 - 1e-12) {
        const UV centre = flat(circle->location);
        // True stands for counterclockwise: the axis points up and the stretch runs forward, or
        // neither. An axis pointing down with a stretch from 3 to 1 gives true and an arc of 2.
        curve = Jt::make<Jt::UVCircle<double>>(centre, unit(flat(stretch.end(0)) - centre), circle->radius,
                                               (circle->axis[2] > 0) == (stretch.from < stretch.to), 0.,
                                               std::abs(stretch.to - stretch.from));
    } else {
        curve = uvCurveOf(spline);
        coedge.stretch = wholeOf(spline, stretch);
    }
    if (shift != UV()) curve->translate(shift);
    coedge.curve = curve;
}

class Trimming {
  public:
    // A refusal at any loop drops the half-made face, yet the list still grows by one. Edges and
    // points added before it stay in the body, as their indices are remembered and later faces may
    // use them.
    void add(const Face& face) {
        Trimmed::Face made;
        const int failure = answerOf([&] {
            const Carrier carrier = carrierOf(face);
            made = {carrier.surface, !face.surface.sense};
            for (const Loop* loop : face.loops) {
                std::vector<Trimmed::Coedge>& coedges = made.loops.emplace_back().coedges;
                for (const Fin* fin : loop->fins) {
                    require(fin->edge, MB_BROKEN_BODY);
                    Trimmed::Coedge& coedge =
                        coedges.emplace_back(Trimmed::Coedge{indexOf(*fin->edge), !fin->sense});
                    if (const auto flat = uvStretchOf(*fin, face); flat && carrier.takesUVCurves)
                        setCurve(coedge, *flat, carrier.shift);
                }
            }
        });
        body.faces.push_back(failure ? Trimmed::Face() : std::move(made));
    }

    Trimmed body{.loopsFollowFaceNormal = true};

  private:
    Trimmed::Index indexOf(const Vertex* vertex) {
        const auto position = positionOf(vertex);
        if (!position) return Trimmed::none;
        const auto [entry, isNew] = _indices.try_emplace(vertex, Trimmed::Index(body.points.size()));
        if (isNew) body.points.push_back(*position);
        return entry->second;
    }
    // Each fin of an edge gets the same index, which is how neighbouring faces come to share it.
    // The edge enters the map once it is complete, so a refusal on the way leaves no index without
    // an edge.
    Trimmed::Index indexOf(const Edge& edge) {
        if (const auto known = _indices.find(&edge); known != _indices.end()) return known->second;
        Trimmed::Edge made{.start = indexOf(edge.vertex(0)), .end = indexOf(edge.vertex(1))};
        if (const auto stretch = stretchOf(edge)) setCurve(made, *stretch);
        body.edges.push_back(std::move(made));
        return _indices[&edge] = Trimmed::Index(body.edges.size() - 1);
    }

    std::unordered_map<const Entity*, Trimmed::Index> _indices;
};

} // namespace

Jt::TrimmedBody trimmedBodyOf(const std::vector<Face*>& faces) {
    Trimming trimming;
    // A mesh holds its place with an empty face, so that face i of the result belongs to face i of
    // the input.
    for (const Face* face : faces)
        face->mesh() ? void(trimming.body.faces.emplace_back()) : trimming.add(*face);
    return std::move(trimming.body);
}

} // namespace marbel
