#include <quill/JtBrep/tessellation/BrepTessellation.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>

// Edges are sampled once, on their own curves, and both faces take their boundary from there.

namespace quill {

void BrepTessellation::classifyEdge(Index e) {
    // Rounding alone makes a small loop of what should be a point, at the tip of a flat cone even more. An
    // edge between two faces is none: it may be the rim of a tiny hole, down to eight steps between floats.
    const bool atPole = _brep.startVertex(e) == _brep.endVertex(e) && _brep.coedgesOfEdge(e)[1] == Brep::none;
    // One without a curve in space is only as good as its parameters.
    const bool drawnInPlane = atPole && Jt::as<Jt::SPXYZCurve<float>>(_brep.edgeXYZCurve(e));
    const float tolerance = (drawnInPlane ? 1e-4f
                             : atPole     ? 1e-5f
                                          : 5e-7f) *
                            (_modelBox.diagonal() + length(_modelBox.centre()));
    const bool collapsed = _brep.isEdgeDegenerate(e, tolerance * tolerance);
    _edges[e].kind = collapsed ? EdgeKind::Collapsed : EdgeKind::Regular;
}

namespace {

/// Where a curve in the parameter plane comes to a line u or v = value, when its ends lie on both sides of
/// it.
float crossing(const Jt::UVCurve<float>& curve, int direction, float value, float t0, float t1) {
    const auto off = [&](float t) {
        JtVec2f uv;
        curve.evaluate(t, uv);
        return uv[direction] - value;
    };
    float f0 = off(t0), f1 = off(t1);
    const float near = 1e-4f * std::abs(f1 - f0);
    for (int i = 0; i < 20; ++i) {
        // The secant, or the middle where that creeps along one end
        const float t = std::clamp(i % 3 < 2 ? t0 - f0 / (f1 - f0) * (t1 - t0) : (t0 + t1) / 2, t0, t1),
                    f = off(t);
        if (std::abs(f) <= near) return t;
        ((f < 0) == (f0 < 0) ? t0 : t1) = t;
        ((f < 0) == (f0 < 0) ? f0 : f1) = f;
    }
    return (t0 + t1) / 2;
}

/// Drops the samples that lie too near the one before; never the first and the last one.
void thinOut(JtVec<float>& params, JtVec<JtVec3f>& points, const auto& isNear) {
    std::size_t kept = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (i + 1 < points.size() && isNear(i, kept)) continue;
        ++kept;
        points[kept] = points[i];
        params[kept] = params[i];
    }
    points.resize(kept + 1);
    params.resize(kept + 1);
}

/// Puts samples between those that there are, unless one is near: within a share of the edge, so that none
/// makes a needle.
void addSamples(const Jt::XYZCurve<float>& curve, const JtVec<float>& more, JtVec<float>& params,
                JtVec<JtVec3f>& points, float share = 0.005f) {
    const float near = share * (params.back() - params.front());
    for (float t : more) {
        const auto next = std::lower_bound(params.begin(), params.end(), t - near);
        if (next == params.begin() || next == params.end() || *next < t + near) continue;
        curve.evaluate(t, *points.emplace(points.begin() + (next - params.begin())));
        params.insert(next, t);
    }
}

/// Sorts them, and leaves none nearer to the one before than half a hundredth of the range.
void spread(JtVec<float>& params, const float range[2]) {
    std::sort(params.begin(), params.end());
    const float least = 0.005f * (range[1] - range[0]);
    float last = range[0] - least;
    std::erase_if(params, [&](float t) {
        if (!(t - last >= least)) return true;
        last = t;
        return false;
    });
}

} // namespace

bool BrepTessellation::bordersFreeForm(Index e) const {
    return std::ranges::any_of(_brep.coedgesOfEdge(e), [&](Index c) {
        return c != Brep::none && !Jt::as<Jt::AnalyticSurface<float>>(
                                      _brep.faceSurface(_brep.faceOfLoop(_brep.loopOfCoedge(c))));
    });
}

/// The parameters at which a coedge crosses the inner grid lines of its face.
JtVec<float> BrepTessellation::crossings(Index coedge, int direction) const {
    JtVec<float> found;
    const List<float> lines = _faces[_brep.faceOfLoop(_brep.loopOfCoedge(coedge))].lines[direction];
    Jt::UVCurve<float>* const curve = _brep.coedgeUVCurve(coedge);
    if (!curve || lines.size() < 3) return found;
    float range[2];
    JtVec2f start, end;
    curve->getParamRange(range);
    curve->getEndPoints(start, end);
    const auto [low, high] = std::minmax(start[direction], end[direction]);
    for (auto line = std::upper_bound(lines.begin() + 1, lines.end() - 1, low);
         line < lines.end() - 1 && *line < high; ++line)
        found.push_back(crossing(*curve, direction, *line, range[0], range[1]));
    return found;
}

/// Parameters of an edge where it crosses the grid of a face beside it: of the denser one, in one direction.
/// Samples there let the triangles along the edge line up with the grid.
JtVec<float> BrepTessellation::crossingsWithGrids(Index e, const Jt::XYZCurve<float>& curve) const {
    JtVec<float> most;
    Index from = Brep::none;
    for (Index coedge : _brep.coedgesOfEdge(e))
        for (int direction = 0; direction < 2 && coedge != Brep::none; ++direction) {
            JtVec<float> found = crossings(coedge, direction);
            if (found.size() <= most.size()) continue;
            most.swap(found);
            from = coedge;
        }
    if (most.empty()) return most;

    Jt::UVCurve<float>* const uvCurve = _brep.coedgeUVCurve(from);
    Jt::Surface<float>* const surface = _brep.faceSurface(_brep.faceOfLoop(_brep.loopOfCoedge(from)));
    const Jt::UVBox<float> box = surface->paramRange();
    const bool search = !curve.isA(Jt::SPXYZCurve<float>::classTypeID()); // which runs along with its coedges
    float uvRange[2], range[2];
    uvCurve->getParamRange(uvRange);
    curve.getParamRange(range);
    spread(most, uvRange); // each search may take as long as the curve is
    for (float& t : most) {
        const float s = (t - uvRange[0]) / (uvRange[1] - uvRange[0]);
        float on = range[0] + (range[1] - range[0]) * (_brep.isCoedgeReversed(from) ? 1 - s : s);
        on = std::clamp(on, range[0], range[1]);
        if (search) {
            JtVec2f uv;
            JtVec3f p;
            uvCurve->evaluate(t, uv);
            surface->evaluate(box.clamp(uv), p);
            curve.closestParameter(p, on);
        }
        t = on;
    }
    spread(most, range);
    return most;
}

void BrepTessellation::sampleEdge(Index e, Worker& worker) {
    Jt::XYZCurve<float>* const curve = _brep.edgeXYZCurve(e);
    if (!curve) Jt::throwStdException(JtSTATE);
    JtParaXYZCurveTessellator<float>& tessellator = worker.curves;
    tessellator.curve = curve;
    tessellator.angularTol = _edges[e].angularTol;
    tessellator.chordalTol = _params.chordalTol();
    if (curve->isA(Jt::SPXYZCurve<float>::classTypeID())) // as rough as the surface that it follows
        tessellator.chordalTol =
            std::max(tessellator.chordalTol,
                     _faces[_brep.faceOfLoop(_brep.loopOfCoedge(_brep.coedgesOfEdge(e)[0]))].chordalTol);
    tessellator.lengthTol = _params.lengthTol();
    tessellator.requiredParams.clear();
    // Lines and arcs place their samples by themselves.
    if (!curve->isA(Jt::AnalyticXYZCurve<float>::classTypeID()) ||
        curve->isA(Jt::XYZEllipse<float>::classTypeID()))
        tessellator.requiredParams = crossingsWithGrids(e, *curve);
    curve->tessellate(&tessellator);
    JtVec<float>& params = tessellator.params;
    JtVec<JtVec3f>& points = tessellator.points;
    if (points.size() != params.size() || points.size() < 2) Jt::throwStdException(JtSTATE);
    // A face may be twisted along a straight edge.
    if (curve->isA(Jt::XYZLine<float>::classTypeID()) && bordersFreeForm(e))
        addSamples(*curve, crossingsWithGrids(e, *curve), params, points);
    if (_edges[e].slim && points.size() < 5) {
        const auto at = [&](float share) { return std::lerp(params.front(), params.back(), share); };
        const JtVec<float> quarters{at(.25f), at(.5f), at(.75f)};
        params.erase(params.begin() + 1, params.end() - 1);
        points.erase(points.begin() + 1, points.end() - 1);
        addSamples(*curve, quarters, params, points);
    }
    if (_params.minEdgeLength() > 0 && !_edges[e].slim &&
        _brep.startVertex(e) != _brep.endVertex(e)) // a small hole stays round
        thinOut(params, points, [&](std::size_t i, std::size_t before) {
            return length(points[i] - points[before]) < _params.minEdgeLength();
        });
    if (const float step = _edges[e].leastStep; step > 0)
        thinOut(params, points,
                [&](std::size_t i, std::size_t before) { return params[i] - params[before] < step; });
    for (Index c : _brep.coedgesOfEdge(e))
        if (c != Brep::none)
            for (const auto& [edge, t] : _faces[_brep.faceOfLoop(_brep.loopOfCoedge(c))].splits)
                if (edge == e) addSamples(*curve, {t}, params, points, 1e-5f);
    _edges[e].params = worker.arena.keep(params);
    _edges[e].points = worker.arena.keep(points);
}

/// An edge at a pole is one point in space, but a whole side of the parameter plane. It gets a sample at each
/// grid line that ends there, and at least as many as the edges of its loops but for the two that end there
/// too.
void BrepTessellation::sampleCollapsedEdge(Index e, Worker& worker) {
    Jt::XYZCurve<float>* const curve = _brep.edgeXYZCurve(e);
    const Index vertex = _brep.startVertex(e);
    if (!curve || vertex >= _brep.points.size()) Jt::throwStdException(JtSTATE);
    float range[2];
    curve->getParamRange(range);
    std::size_t least = 2;
    JtVec<float> params;
    bool open = range[0] != range[1];
    for (Index coedge : _brep.coedgesOfEdge(e)) {
        if (coedge == Brep::none) continue;
        Jt::UVCurve<float>* const uvCurve = _brep.coedgeUVCurve(coedge);
        if (!uvCurve) Jt::throwStdException(JtSTATE);
        float on[2];
        uvCurve->getParamRange(on);
        open = open && on[0] != on[1];
        for (int direction = 0; direction < 2 && open; ++direction)
            for (const float t : crossings(coedge, direction)) {
                const float s = (t - on[0]) / (on[1] - on[0]);
                params.push_back(std::lerp(range[0], range[1], _brep.isCoedgeReversed(coedge) ? 1 - s : s));
            }
        const Index loop = _brep.loopOfCoedge(coedge), first = _brep.loopCoedges[loop],
                    last = _brep.loopCoedges[loop + 1] - 1;
        for (Index c = first; c <= last; ++c) {
            if (c == (coedge == first ? last : coedge - 1) || c == (coedge == last ? first : coedge + 1))
                continue;
            if (const Index other = _brep.edgeOfCoedge(c);
                other != Brep::none && _edges[other].kind == EdgeKind::Regular)
                least = std::max(least, _edges[other].params.size());
        }
    }
    if (!open || params.size() + 2 < least) {
        params.clear();
        for (std::size_t k = 1; k + 1 < (open ? least : 2); ++k)
            params.push_back(std::lerp(range[0], range[1], float(k) / float(least - 1)));
    }
    std::sort(params.begin(), params.end());
    params.insert(params.begin(), range[0]);
    params.push_back(range[1]);
    _edges[e].params = worker.arena.keep(params);
    _edges[e].points = worker.arena.keep(std::vector(params.size(), _brep.points[vertex]));
}

} // namespace quill
