#include <quill/JtBrep/tessellation/BrepTessellation.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/Boxes.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/JtBrep/polygons/PlaneTests.h>

#include <numeric>

// A face gets a grid over the part of the parameter plane that its loops enclose, and polygons for its loops.

namespace quill {

namespace {

/// How a face closes in a direction: its borders then say little about what lies between.
struct Closing {
    bool comesBack = false; ///< to near where it began
    int poles = 0;          ///< sides across that are points
};

Closing closingOf(const Jt::Surface<float>& surface, const Jt::UVBox<float>& box, int direction) {
    const auto at = [&](float along, float across) {
        JtVec2f part(along, across);
        if (direction == 1) std::swap(part[0], part[1]);
        JtVec3f p;
        surface.evaluate(
            {std::lerp(box.min[0], box.max[0], part[0]), std::lerp(box.min[1], box.max[1], part[1])}, p);
        return p;
    };
    const JtVec3f start = at(0, 0.5f), end = at(1, 0.5f);
    const float bulge = length(at(0.5f, 0.5f) - (start + end) * 0.5f);
    Closing closing;
    if (!(length(end - start) < bulge)) return closing;
    closing.comesBack = true;
    for (const float side : {0.f, 1.f}) {
        const JtVec3f first = at(0, side);
        closing.poles +=
            std::max(length(at(0.5f, side) - first), length(at(0.25f, side) - first)) < 1e-3f * bulge;
    }
    return closing;
}

/// Points on a curve that ends at `end`. The search for each place is good to a share of the face, and where
/// samples lie closer together than that, some change places and their loop crosses itself. Between those
/// that are in order, these go where `expected` has them.
template <class Point, class Expected, class Place>
void putInOrder(std::span<Point> points, float end, const Expected& expected, const Place& place) {
    const float way = end < points[0].t ? -1.f : 1.f;
    const auto at = [&](std::size_t i) { return way * (i < points.size() ? points[i].t : end); };
    std::size_t last = 1;
    while (last <= points.size() && at(last - 1) <= at(last)) ++last;
    if (last > points.size()) return;

    std::vector<float> least(points.size() + 1, at(points.size())); // from each point on
    for (std::size_t i = points.size(); i-- > 0;) least[i] = std::min(at(i), least[i + 1]);
    last = 0; // that is in order
    for (std::size_t i = 1; i <= points.size(); ++i) {
        if (at(i) > least[i]) continue;
        const float from = expected(last), width = expected(i) - from;
        for (std::size_t k = last + 1; k < i; ++k) {
            const float share = width != 0 ? (expected(k) - from) / width : 0.5f;
            points[k].t = way * std::lerp(at(last), at(i), share);
            points[k].uv = place(points[k].t);
        }
        last = i;
    }
}

constexpr float slanted = 0.9f; // the cosine of 26 degrees

enum class Band { None, Plain, Wavy };

/// Whether a face is a band on which the parameter lines of both directions run along, as those of height and
/// of turn do on a thread. Cells between them may be needles that stand on the surface. The rims of a plain
/// one show how it runs, as it bends one way at most across.
Band slantedBand(const Jt::Surface<float>& surface, const Jt::UVBox<float>& box, float chordalTol) {
    const JtVec2f size(box.width(), box.height());
    const auto tangentsAt = [&](const JtVec2f& share, JtVec3f tangents[2]) {
        JtVec3f p;
        surface.evaluateTangents(box.min + JtVec2f(share[0] * size[0], share[1] * size[1]), p, tangents[0],
                                 tangents[1]);
        for (const int d : {0, 1}) tangents[d] *= size[d];
    };
    JtVec3f t[2];
    for (const float u : {0.1f, 0.5f, 0.9f})
        for (const float v : {0.1f, 0.5f, 0.9f}) {
            tangentsAt({u, v}, t);
            if (!(std::abs(dot(t[0], t[1])) > slanted * length(t[0]) * length(t[1]))) return Band::None;
        }
    tangentsAt({0.5f, 0.5f}, t);
    const int along = length(t[0]) > length(t[1]) ? 0 : 1;
    Band band = Band::None;
    for (float station = 0.125f; station < 1; station += 0.125f) { // where straight ways across are looked at
        JtVec2f middle(0.5f, 0.5f), way(1, 1);
        middle[along] = station;
        tangentsAt(middle, t);
        way[along] = -dot(t[0], t[1]) / dot(t[along], t[along]);
        if (!(std::abs(way[along]) / 2 <= std::min(station, 1 - station))) continue; // it leaves the band
        constexpr int steps = 8;
        JtVec3f points[steps + 1];
        for (int i = 0; i <= steps; ++i) {
            const JtVec2f share = middle + way * (float(i) / steps - 0.5f);
            surface.evaluate(box.clamp(box.min + JtVec2f(share[0] * size[0], share[1] * size[1])), points[i]);
        }
        const JtVec3f across = points[steps] - points[0];
        const auto off = [&](int i) { return points[i] - points[0] - across * (float(i) / steps); };
        if (band == Band::None) band = Band::Plain;
        for (int i = 1; i < steps; ++i) {
            if (length(off(i)) > std::max(0.6f * length(across), chordalTol)) return Band::None;
            if (dot(off(i), off(steps / 2)) < -chordalTol * length(off(steps / 2))) band = Band::Wavy;
        }
    }
    return band;
}

/// Whether cells of a grid lean against the surface, and so show more area than it has.
bool cellsStand(const Jt::Surface<float>& surface, const MeshGrid<PVVertex<float>>& grid) {
    const auto stands = [&](int i, int j) {
        const JtVec2f &from = grid.node(i, j).param, &to = grid.node(i + 1, j + 1).param;
        JtVec3f a, b, c, d, middle, normal;
        surface.evaluate(from, a);
        surface.evaluate({to[0], from[1]}, b);
        surface.evaluate(to, c);
        surface.evaluate({from[0], to[1]}, d);
        surface.evaluateNormal((from + to) * 0.5f, middle, normal);
        return std::ranges::any_of(
            std::array{cross(b - a, c - a), cross(c - a, d - a)},
            [&](const JtVec3f& n) { return std::abs(dot(n, normal)) < slanted * length(n); });
    };
    constexpr int places = 8; // each way
    for (int i = 0; i < places; ++i)
        for (int j = 0; j < places; ++j)
            if (stands((grid.numRows() - 1) * i / places, (grid.numColumns() - 1) * j / places)) return true;
    return false;
}

} // namespace

void BrepTessellation::sampleFace(Index f, Worker& worker) {
    Jt::Surface<float>* const surface = _brep.faceSurface(f);
    if (!surface) Jt::throwStdException(JtSTATE);
    const Jt::UVBox<float> range = surface->paramRange();
    Jt::UVBox<float> box;
    for (Index l = _brep.faceLoops[f]; l < _brep.faceLoops[f + 1]; ++l)
        for (Index c = _brep.loopCoedges[l]; c < _brep.loopCoedges[l + 1]; ++c)
            if (Jt::UVCurve<float>* const curve = _brep.coedgeUVCurve(c)) {
                Jt::UVBox<float> loop;
                curve->getBBox(loop.min, loop.max);
                box.extend(loop);
            }
    box = box.valid() ? Jt::UVBox<float>(range.clamp(box.min), range.clamp(box.max)) : range;
    for (const Jt::UVBox<float>& b : {range, box})
        if (!(b.width() > 0 && b.height() > 0)) Jt::throwStdException(JtSTATE); // nothing can lie inside

    JtParaBrepSurfaceTessellator<float>& tessellator = worker.surfaces;
    tessellator.surface = surface;
    tessellator.paramBox = box;
    tessellator.angularTol = _faces[f].angularTol;
    // Below the rounding of a coordinate, every place looks rough.
    const JtBox3f whole = surface->box();
    _faces[f].rounding = 6e-8f * (length(whole.centre()) + whole.diagonal());
    _faces[f].chordalTol = _params.chordalTol() > 0 ? std::max(_params.chordalTol(), _faces[f].rounding) : 0;
    tessellator.chordalTol = _faces[f].chordalTol;
    tessellator.lengthTol = _params.lengthTol();
    // With a control point gone astray, a face that dwarfs the body would take the finest grid there is. A
    // sound one may be a small piece of such a surface, and none reaches thirty sizes of the body.
    const float huge = 30 * _modelBox.diagonal();
    const bool astray = whole.diagonal() > huge && boxOf(*surface, box).diagonal() > huge;
    tessellator.nodeLimit = astray ? 20000 : 0;
    const Band band =
        _faces[f].chordalTol > 0 ? slantedBand(*surface, box, _faces[f].chordalTol) : Band::None;
    const auto& grid = tessellator.grid;
    if (band != Band::Plain) surface->initParamGrid(&tessellator);
    const bool alone = band == Band::Plain || (band == Band::Wavy && cellsStand(*surface, grid));
    _faces[f].slantedBand = alone;
    const Closing closings[] = {closingOf(*surface, box, 0), closingOf(*surface, box, 1)};
    for (int d = 0; d < 2; ++d) { // lines outside the box go, its sides come in
        std::vector<float>& lines = worker.lines;
        lines.assign(1, box.min[d]);
        for (int i = 0; i < (d ? grid.numColumns() : grid.numRows()) && !alone; ++i)
            if (const float t = (d ? grid.node(0, i) : grid.node(i, 0)).param[d];
                t > box.min[d] && t < box.max[d])
                lines.push_back(t);
        lines.push_back(box.max[d]);
        // Cells at a border go, and one must be left where nothing else shows what a face encloses.
        const int poles = closings[1 - d].poles;
        const bool needsCell = closings[d].comesBack || poles == 2 || (poles == 1 && lines.size() == 3);
        while (needsCell && lines.size() < 4)
            for (std::size_t i = lines.size() - 1; i > 0; --i)
                lines.insert(lines.begin() + std::ptrdiff_t(i), std::midpoint(lines[i - 1], lines[i]));
        _faces[f].lines[d] = worker.arena.keep(lines);
    }
}

/// Whether a coedge runs back on the one before, as along a line that was scribed on the face. In the
/// parameter plane the two sides of a seam are a period apart.
bool BrepTessellation::runsBack(Index f, Index before, Index coedge) const {
    if (before == coedge || _brep.edgeOfCoedge(before) != _brep.edgeOfCoedge(coedge)) return false;
    const Jt::UVCurve<float>*out = _brep.coedgeUVCurve(before), *back = _brep.coedgeUVCurve(coedge);
    if (!out || !back) return false;
    JtVec2f start, end, turn;
    out->getEndPoints(start, turn);
    back->getEndPoints(turn, end);
    for (int d = 0; d < 2; ++d)
        if (const List<float>& lines = _faces[f].lines[d];
            !(std::abs(end[d] - start[d]) < 1e-3f * (lines.back() - lines.front())))
            return false;
    return true;
}

void BrepTessellation::buildLoops(Index f, Worker& worker) {
    worker.loops.clear();
    for (Index l = _brep.faceLoops[f]; l < _brep.faceLoops[f + 1]; ++l) {
        std::vector<Index>& coedges = worker.coedges;
        coedges.clear();
        for (Index c = _brep.loopCoedges[l]; c < _brep.loopCoedges[l + 1]; ++c) {
            if (_brep.edgeOfCoedge(c) == Brep::none) continue;
            if (!coedges.empty() && runsBack(f, coedges.back(), c))
                coedges.pop_back();
            else
                coedges.push_back(c);
        }
        auto first = coedges.begin();
        for (; std::ssize(coedges) > 1 + (first - coedges.begin()) && runsBack(f, coedges.back(), *first);
             ++first)
            coedges.pop_back();
        worker.points.clear();
        for (; first != coedges.end(); ++first) placeSamples(f, *first, worker.points);
        if (!worker.points.empty()) worker.loops.push_back({l, worker.arena.keep(worker.points)});
    }
    _faces[f].loops = worker.arena.keep(worker.loops);
}

/// From the end of a coedge's curve to where the next one starts. Curves that were drawn loosely would cross
/// each other at such a gap; a wide one is none.
JtVec2f BrepTessellation::gapBehind(Index f, Index coedge) const {
    const Index l = _brep.loopOfCoedge(coedge);
    const Index next = coedge + 1 < _brep.loopCoedges[l + 1] ? coedge + 1 : _brep.loopCoedges[l];
    const Jt::UVCurve<float>* const here = _brep.coedgeUVCurve(coedge);
    const Jt::UVCurve<float>* const there = _brep.coedgeUVCurve(next);
    // An edge without a curve in space lies where this one leads it, and samples have exact places on a plane
    // or cylinder.
    if (!here || !there || Jt::as<Jt::SPXYZCurve<float>>(_brep.edgeXYZCurve(_brep.edgeOfCoedge(coedge))) ||
        Jt::as<Jt::AnalyticSurface<float>>(_brep.faceSurface(f)))
        return {};
    JtVec2f start, end, nextStart, nextEnd;
    here->getEndPoints(start, end);
    there->getEndPoints(nextStart, nextEnd);
    const JtVec2f gap = nextStart - end;
    float widest = 0; // as a part of the face
    for (int d = 0; d < 2; ++d) {
        const List<float> lines = _faces[f].lines[d];
        widest = std::max(widest, std::abs(gap[d]) / (lines.back() - lines.front()));
    }
    return widest > 1e-6f && widest < 0.01f ? gap : JtVec2f();
}

/// Appends the samples of a coedge but for the last one, which is the first one of the next coedge.
void BrepTessellation::placeSamples(Index f, Index coedge, std::vector<LoopPoint>& points) const {
    const Index e = _brep.edgeOfCoedge(coedge);
    const Edge& edge = _edges[e];
    Jt::Surface<float>* const surface = _brep.faceSurface(f);
    Jt::UVCurve<float>* const curve = _brep.coedgeUVCurve(coedge);
    const std::size_t n = edge.params.size(), first = points.size();
    if (!curve || n < 2 || n != edge.points.size()) Jt::throwStdException(JtSTATE);
    const Jt::UVBox<float> range = surface->paramRange();
    const bool reversed = _brep.isCoedgeReversed(coedge), collapsed = edge.kind == EdgeKind::Collapsed;
    const float start = edge.params.front(), width = edge.params.back() - start;
    float on[2];
    curve->getParamRange(on);
    const auto sampleAt = [&](std::size_t i) { return reversed ? n - 1 - i : i; };
    const auto expected = [&](std::size_t i) { // where the curve runs along evenly with the edge
        const std::size_t k = sampleAt(i);
        float s = 0; // how far along the coedge
        if (i > 0) {
            s = width == 0 ? float(k) / float(n - 1) : (edge.params[k] - start) / width;
            if (reversed) s = 1 - s;
        }
        // Rounding may lead a step out of the range, where splines end.
        return std::clamp((1 - s) * on[0] + s * on[1], std::min(on[0], on[1]), std::max(on[0], on[1]));
    };
    const auto placeAt = [&](float t) {
        JtVec2f uv;
        curve->evaluate(t, uv);
        return range.clamp(uv);
    };
    constexpr int mostAtOnePlace = 500;
    int atOnePlace = 0;
    for (std::size_t i = 0; i + 1 < n; ++i) {
        const std::size_t k = sampleAt(i);
        float t = expected(i);
        JtVec2f uv;
        if (i == 0 || collapsed) {
            uv = placeAt(t);
        } else {
            float squared;
            surface->closestParameter(edge.points[k], uv, squared, &t, curve);
        }
        if (!std::isfinite(uv[0] + uv[1])) Jt::throwStdException(JtSTATE);
        // An edge that runs far away from its face has thousands of samples that are nearest to one corner.
        atOnePlace = i > 0 && uv == points.back().uv ? atOnePlace + 1 : 0;
        if (atOnePlace > mostAtOnePlace && !collapsed) Jt::throwStdException(JtSTATE);
        points.push_back({uv, t, coedge, Index(k)});
    }
    const std::span<LoopPoint> own(points.data() + first, n - 1);
    putInOrder(own, on[1], expected, placeAt);

    const JtVec2f gap = gapBehind(f, coedge);
    for (LoopPoint& p : own) {
        if (gap != JtVec2f()) p.uv = range.clamp(p.uv + gap * ((p.t - on[0]) / (on[1] - on[0])));
        // Rounding must leave no area between a side of the face and its samples: triangles there would lie
        // on its edge, across the surface.
        for (int d = 0; d < 2; ++d) {
            const float low = _faces[f].lines[d].front(), high = _faces[f].lines[d].back();
            const float rounding = 1e-6f * (high - low);
            p.uv[d] = p.uv[d] - low < rounding ? low : high - p.uv[d] < rounding ? high : p.uv[d];
        }
    }
}

/// Edges of loops whose samples enclose nothing get some more, whatever the tolerances say.
bool BrepTessellation::refineSlimLoops(Index f) {
    bool any = false;
    for (const Loop& loop : _faces[f].loops) {
        double area = 0;
        const JtVec2f& first = loop.points.front().uv;
        for (std::size_t i = 1; i < loop.points.size(); ++i)
            area += crossOf(first, loop.points[i - 1].uv, loop.points[i].uv);
        Jt::UVBox<float> box, piece; // of the curves
        for (Index c = _brep.loopCoedges[loop.number]; c < _brep.loopCoedges[loop.number + 1]; ++c)
            if (const Jt::UVCurve<float>* curve = _brep.coedgeUVCurve(c)) {
                curve->getBBox(piece.min, piece.max);
                box.extend(piece);
            }
        if (std::abs(area) > 1e-3 * box.width() * box.height())
            continue; // a sliver, whatever its curves hold
        any = true;
        for (const LoopPoint& p : loop.points) {
            Edge& edge = _edges[_brep.edgeOfCoedge(p.coedge)];
            edge.slim = edge.dirty = true;
        }
    }
    return any;
}

/// For a face so thin that the ends of its edges say nothing of it at any tolerance. False when they have
/// more samples already.
bool BrepTessellation::refineFlatFace(Index f) {
    bool any = false;
    for (const Loop& loop : _faces[f].loops)
        for (const LoopPoint& p : loop.points) {
            Edge& edge = _edges[_brep.edgeOfCoedge(p.coedge)];
            if (edge.kind == EdgeKind::Regular && !edge.slim.exchange(true)) any = edge.dirty = true;
        }
    return any;
}

/// Lets the face ask for a sample on the chord that begins with this one, so far along it, unless it has
/// asked too often.
void BrepTessellation::splitChord(Index f, Index coedge, Index sample, float share) {
    if (_faces[f].splitRounds >= mostSplitRounds) return;
    const Index e = _brep.edgeOfCoedge(coedge);
    const List<float> params = _edges[e].params;
    const Index next = _brep.isCoedgeReversed(coedge) ? sample - 1 : sample + 1;
    _faces[f].splits.emplace_back(e, std::lerp(params[sample], params[next], share));
    _edges[e].dirty = true;
}

/// In space, the chord of a bent border may pass corners of a hole that lie beside it in the plane: there it
/// is bowed. Splits it where the corner lies that it passes farthest.
void BrepTessellation::splitBowedChords(Index f, const Worker& worker) {
    const Face& face = _faces[f];
    const Jt::Surface<float>& surface = *_brep.faceSurface(f);
    const auto inSquare = [&](const JtVec2f& way) { return face.inSquare(way); };
    for (const Segment& s : worker.segments) {
        const Edge& edge = _edges[_brep.edgeOfCoedge(s.coedges[0])];
        const Index next = _brep.isCoedgeReversed(s.coedges[0]) ? s.sample - 1 : s.sample + 1;
        if (edge.kind != EdgeKind::Regular || next >= edge.points.size()) continue;
        JtVec3f p, du, dv;
        surface.evaluateTangents((s.from + s.to) * 0.5f, p, du, dv);
        const JtVec3f &a = edge.points[s.sample], &b = edge.points[next], off = (a + b) * 0.5f - p;
        if (!(length(off) < 0.15f * length(b - a))) continue; // a tangent tells nothing of so wide an arc
        const float uu = dot(du, du), uv = dot(du, dv), vv = dot(dv, dv), det = uu * vv - uv * uv;
        if (!(det > 1e-6f * uu * vv)) continue;
        const float u = dot(off, du), v = dot(off, dv);
        const JtVec2f bow = JtVec2f(vv * u - uv * v, uu * v - uv * u) * (1 / det);
        const JtVec2f along = inSquare(s.to - s.from), side = unit(JtVec2f(-along[1], along[0]));
        const float depth = dot(inSquare(bow), side);
        constexpr float rounding = 1e-5f; // of places that were searched for
        if (!(std::abs(depth) > rounding)) continue;
        Jt::UVBox<float> around;
        for (const JtVec2f& corner : {s.from, s.to, s.from + bow, s.to + bow}) around.extend(corner);
        float share = 0, deepest = 0; // as a part of the bow
        worker.segmentBoxes.find(around, [&](std::size_t other) {
            const Segment& o = worker.segments[other];
            const JtVec2f to = inSquare(o.from - s.from);
            const float at = dot(to, along) / dot(along, along), height = dot(to, side) / depth;
            const float inside = 4 * at * (1 - at) - height;
            if (o.loop == s.loop || !(at > 0.01f && at < 0.99f) || inside <= deepest ||
                height * std::abs(depth) <= -rounding)
                return;
            deepest = inside;
            share = at;
        });
        if (!(deepest * length(off) > 0.01f * face.chordalTol)) continue; // nobody sees it
        splitChord(f, s.coedges[0], s.sample, share);
    }
}

void BrepTessellation::listSegments(Index f, Worker& worker) const {
    std::vector<Segment>& segments = worker.segments;
    segments.clear();
    for (const Loop& loop : _faces[f].loops) {
        const LoopPoint* previous = &loop.points.back();
        for (const LoopPoint& p : loop.points) {
            segments.push_back(
                {previous->uv, p.uv, {previous->coedge, p.coedge}, previous->sample, loop.number});
            previous = &p;
        }
    }
    worker.segmentBoxes.clear();
    // Where an edge runs far away from its face, thousands of its chords are points at one corner. They cross
    // nothing, so nobody needs to find them.
    worker.segmentBoxes.addAll(segments.size(), [&](std::size_t i) {
        return segments[i].from == segments[i].to ? Jt::UVBox<float>() : segments[i].box();
    });
}

/// Whether one ends where the other begins, within a hundred-thousandth of the face, which places that were
/// searched for are good to; and whether it then runs back on it.
BrepTessellation::Contact BrepTessellation::contactOf(const Face& face, const Segment& in,
                                                      const Segment& out) {
    const JtVec2f a = face.inSquare(in.to - in.from), b = face.inSquare(out.to - out.from),
                  gap = face.inSquare(out.from - in.to);
    const float shorter = std::min(dot(a, a), dot(b, b)); // which must not be all gap
    if (in.coedges[0] == out.coedges[0] || dot(gap, gap) > std::min(1e-10f, 0.01f * shorter))
        return Contact::None;
    return std::abs(a[0] * b[1] - a[1] * b[0]) < -1e-3f * dot(a, b) ? Contact::Fold : Contact::Corner;
}

/// A loop that a corner of another one touches, as that of a hole may touch the seam of a round face, needs a
/// sample there. No triangle fits between a chord and a place on it.
void BrepTessellation::splitAtCorner(Index f, const Segment& corner, const Segment& s) {
    const Index last = Index(_edges[_brep.edgeOfCoedge(corner.coedges[0])].params.size() - 1);
    if (corner.loop == s.loop || corner.sample != (_brep.isCoedgeReversed(corner.coedges[0]) ? last : 0))
        return;
    const JtVec2f along = _faces[f].inSquare(s.to - s.from), to = _faces[f].inSquare(corner.from - s.from);
    const float squared = dot(along, along), share = dot(to, along) / squared;
    const JtVec2f off = to - along * share;
    const float fromEnd = std::min(share, 1 - share) * std::sqrt(squared);
    if (dot(off, off) <= 1e-10f && fromEnd > 3e-5f) splitChord(f, s.coedges[0], s.sample, share);
}

void BrepTessellation::halveLonger(Index f, const Segment& a, const Segment& b) {
    const auto size = [&](const Segment& s) { return length(_faces[f].inSquare(s.to - s.from)); };
    const Segment& longer = size(a) > size(b) ? a : b;
    splitChord(f, longer.coedges[0], longer.sample, 0.5f);
}

/// Moves the samples of an edge farther apart, by its parameter. False when that would leave too little of
/// its shape, or they are.
bool BrepTessellation::spreadSamples(Index e, float leastStep) {
    Edge& edge = _edges[e];
    float before = edge.leastStep;
    if (!(leastStep > 1.01f * before && leastStep < (edge.params.back() - edge.params.front()) / 16))
        return false;
    while (before < leastStep && !edge.leastStep.compare_exchange_weak(before, leastStep)) {
    }
    return edge.dirty = true;
}

/// An edge that was drawn more loosely than it bends may cross itself, however finely it is sampled. Leaves
/// no samples between two chords that do, if these are a small part of it.
bool BrepTessellation::passOverCurl(const Segment& a, const Segment& b) {
    if (a.coedges[0] != b.coedges[0]) return false;
    const Index e = _brep.edgeOfCoedge(a.coedges[0]);
    const List<float> params = _edges[e].params;
    const bool reversed = _brep.isCoedgeReversed(a.coedges[0]);
    const auto [first, last] = std::minmax({a.sample - reversed, b.sample - reversed}); // along the edge
    const float within = params[last + 1] - params[first], whole = params.back() - params.front();
    const bool isClosed = _brep.startVertex(e) == _brep.endVertex(e);
    return spreadSamples(e, isClosed ? std::min(within, whole - within) : within);
}

/// Splits the chords that touch others. Those that cross are split too, or listed among the worker's coedges
/// if their edges can still be sampled at a finer angle. False for a tangle.
bool BrepTessellation::settleMeetings(Index f, bool byAngle, Worker& worker) {
    const std::vector<Segment>& segments = worker.segments;
    // Those that are farther apart than a contact allows have nothing to do with each other.
    const Jt::UVBox<float> box = _faces[f].box();
    const JtVec2f reach = JtVec2f(box.width(), box.height()) * 1e-5f;
    // Curves that touch meet about once a chord. One that winds over itself meets every other chord.
    std::size_t meetingsLeft = 1000 + 2 * segments.size();
    std::vector<std::size_t>& near = worker.near;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const Segment& s = segments[i];
        near.clear();
        const Jt::UVBox<float> here = s.box();
        worker.segmentBoxes.find({here.min - reach, here.max + reach}, [&](std::size_t other) {
            if (other < i) near.push_back(other);
        });
        std::ranges::sort(near);
        for (const std::size_t other : near) {
            const Segment& o = segments[other];
            // Both sides of one edge have the same samples, which lie on each other however many there are.
            if (s.coedges[0] != o.coedges[0] && _brep.partnerCoedge(s.coedges[0]) == o.coedges[0]) continue;
            splitAtCorner(f, s, o), splitAtCorner(f, o, s);
            const Contact contact = std::max(contactOf(_faces[f], s, o), contactOf(_faces[f], o, s));
            const bool cross = contact == Contact::None && segmentsCross(s.from, s.to, o.from, o.to);
            if (!cross && contact != Contact::Fold) continue;
            if (--meetingsLeft == 0) return false;
            if (cross && byAngle)
                for (const Segment* each : {&s, &o})
                    worker.coedges.insert(worker.coedges.end(), each->coedges, each->coedges + 2);
            else if (cross && passOverCurl(s, o))
                worker.spread = true;
            else
                halveLonger(f, s, o);
        }
    }
    return true;
}

/// Looks for chords of the loops that cross, and for loops of too few chords to enclose anything. The edges
/// concerned have to be sampled again. Where two curves touch, their chords may cross or lie on each other
/// at any angular tolerance; then the longer chord is halved. Raises for loops that are a tangle.
bool BrepTessellation::refineCrossings(Index f, Worker& worker) {
    Face& face = _faces[f];
    const bool byAngle = mayRetry(face) && !isFinest(face.edgeAngularTol);
    if (!byAngle && face.splitRounds >= mostSplitRounds) return false;
    const std::size_t splitsBefore = face.splits.size();
    std::vector<Index>& coarse = worker.coedges; // whose edges need a finer angle
    coarse.clear();
    worker.spread = false;
    for (const Loop& loop : face.loops)
        for (const LoopPoint& p : loop.points)
            if (byAngle && loop.points.size() < 3) coarse.push_back(p.coedge);
    listSegments(f, worker);
    if (settleMeetings(f, byAngle, worker)) {
        splitBowedChords(f, worker);
    } else {
        face.splits.resize(splitsBefore);
        if (!byAngle) Jt::throwStdException(JtSTATE);
        for (const Segment& s : worker.segments)
            coarse.push_back(s.coedges[0]); // a tight spiral may come clear
    }
    if (!coarse.empty()) halve(face.edgeAngularTol);
    for (const Index coedge : coarse) {
        Edge& edge = _edges[_brep.edgeOfCoedge(coedge)];
        edge.finer = edge.dirty = true;
    }
    const bool split = face.splits.size() > splitsBefore || worker.spread;
    face.splitRounds += split;
    return split || !coarse.empty();
}

} // namespace quill
