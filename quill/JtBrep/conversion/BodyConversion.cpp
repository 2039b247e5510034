#include <quill/JtBrep/conversion/BodyConversion.h>

#include <quill/JtBrep/conversion/EvenParameters.h>
#include <quill/JtBrep/conversion/Tolerances.h>
#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/CurvePieces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <unordered_set>

namespace quill {

using namespace Jt;

namespace {

template <class To, class From> void takeStretch(To& to, const From& from) {
    if (!from.curve) return;
    try {
        double range[2];
        from.curve->getParamRange(range);
        to.from = from.stretch ? (*from.stretch)[0] : range[0];
        to.to = from.stretch ? (*from.stretch)[1] : range[1];
        if (!as<AnalyticXYZCurve<double>>(from.curve.get()) && !as<AnalyticUVCurve<double>>(from.curve.get()))
            for (double* t : {&to.from, &to.to}) *t = std::max(range[0], std::min(*t, range[1]));
        if (std::isfinite(to.from - to.to)) to.curve = from.curve;
    } catch (const StdException&) { // one without data is as good as none
    }
}

/// Takes a curve in the parameter plane along when its surface gets other parameters.
template <class Stretch> void moveParameters(Stretch& stretch, const UVReparam<double>& map) {
    SharedPtr<UVCurve<double>> curve = pieceOf(*stretch.curve, stretch.from, stretch.to);
    stretch.curve = nullptr;
    if (!curve) return;
    scaleCurve(curve, map.scale);
    curve->translate(map.offset);
    double range[2];
    curve->getParamRange(range);
    stretch.curve = curve;
    stretch.from = range[0];
    stretch.to = range[1];
}

} // namespace

double areaOf(const std::vector<JtVec2d>& outline) {
    double twice = 0;
    for (std::size_t i = 2; i < outline.size(); ++i) {
        const JtVec2d a = outline[i - 1] - outline[0], b = outline[i] - outline[0];
        twice += a[0] * b[1] - a[1] * b[0];
    }
    return twice / 2;
}

bool encloses(const std::vector<JtVec2d>& outline, const JtVec2d& p) {
    bool inside = false;
    for (const JtVec2d* a = &outline.back(); const JtVec2d& b : outline) {
        if (((*a)[1] > p[1]) != (b[1] > p[1]))
            inside ^= p[0] < std::lerp((*a)[0], b[0], (p[1] - (*a)[1]) / (b[1] - (*a)[1]));
        a = &b;
    }
    return inside;
}

BodyConversion::BodyConversion(const TrimmedBody& body, bool keepsParameters)
    : _body(body), _keepsParameters(keepsParameters), _faces(body.faces.size()) {
    std::size_t numCoedges = 0;
    for (const TrimmedBody::Face& face : body.faces)
        for (const TrimmedBody::Loop& loop : face.loops) numCoedges += loop.coedges.size();
    _vertices.reserve(body.points.size());
    _edges.reserve(body.edges.size());
    _coedges.reserve(numCoedges);
    for (const JtVec3d& point : body.points)
        addVertex(std::isfinite(dot(point, point)) ? std::optional(point) : std::nullopt);
    const auto vertex = [&](Index point) { return point < body.points.size() ? point : addVertex(); };
    for (const TrimmedBody::Edge& edge : body.edges) {
        const Index start = vertex(edge.start);
        addEdge(start, vertex(edge.end));
    }
    std::vector<UVReparam<double>> maps(_faces.size());
    onMeshThreads(_faces.size(), [&](Index f) { takeSurface(f, maps[f]); });
    for (Index f = 0; f < _faces.size(); ++f) takeLoops(f);
    onMeshThreads(body.edges.size(), [&](Index e) { takeStretch(_edges[e], body.edges[e]); });
    onMeshThreads(_faces.size(), [&](Index f) { takeCurves(f, maps[f]); });
}

void BodyConversion::takeSurface(Index f, UVReparam<double>& map) {
    const SharedPtr<const Surface<double>>& given = _body.faces[f].surface;
    _faces[f].failed = !given;
    _faces[f].reversed = _body.faces[f].reversed;
    forFace(f, [&] {
        const SharedPtr<const Surface<double>> even = unlessEven(*given, map);
        _faces[f].surface = even ? even : given;
    });
}

void BodyConversion::takeLoops(Index f) {
    const TrimmedBody::Face& face = _body.faces[f];
    if (_faces[f].failed) return;
    for (const TrimmedBody::Loop& given : face.loops) {
        if (given.coedges.empty()) continue;
        Loop loop{f, given.kind, {}};
        loop.coedges.reserve(given.coedges.size());
        for (const TrimmedBody::Coedge& from : given.coedges) {
            Coedge coedge;
            coedge.edge = from.edge;
            if (from.edge >= _body.edges.size()) {
                const Index start = addVertex();
                coedge.edge = addEdge(start, addVertex());
            }
            coedge.loop = Index(_loops.size());
            coedge.reversed = from.reversed;
            coedge.along = from.reversed == (face.reversed && !_body.loopsFollowFaceNormal);
            loop.coedges.push_back(addCoedge(coedge));
        }
        _faces[f].loops.push_back(Index(_loops.size()));
        _loops.push_back(std::move(loop));
    }
}

void BodyConversion::takeCurves(Index f, const UVReparam<double>& map) {
    const bool isMoved = _faces[f].surface != _body.faces[f].surface;
    auto l = _faces[f].loops.begin();
    for (const TrimmedBody::Loop& given : _body.faces[f].loops) {
        if (given.coedges.empty() || _faces[f].failed) continue;
        auto c = _loops[*l++].coedges.begin();
        for (const TrimmedBody::Coedge& from : given.coedges) {
            Coedge& coedge = _coedges[*c++];
            takeStretch(coedge, from);
            if (isMoved && coedge.curve) moveParameters(coedge, map);
        }
    }
}

SharedPtr<UlpBrep<float>> BodyConversion::run(double scale, double tolerance) {
    closeFaces();
    return makeTables(scale, tolerance);
}

/// Most faces come with all that is needed, and need nothing of others.
void BodyConversion::closeFaces() {
    if (std::exchange(_areFacesClosed, true)) return;
    std::vector<char> areClosed(_faces.size());
    onMeshThreads(_faces.size(), [&](Index f) {
        forFace(f, [&] {
            alignToPoles(f);
            if (!_keepsParameters) _faces[f].ball = findFrame(f);
            areClosed[f] = !_faces[f].ball && isClosedAsGiven(f);
        });
    });
    for (Index f = 0; f < _faces.size(); ++f)
        forFace(f, [&] { areClosed[f] ? joinSeams(f) : closeLoops(f); });
}

std::uint32_t BodyConversion::addVertex(const std::optional<JtVec3d>& point) {
    _vertices.push_back({Index(_vertices.size()), point});
    return _vertices.back().same;
}

std::uint32_t BodyConversion::addEdge(Index start, Index end) {
    Edge& edge = _edges.emplace_back();
    edge.ends[0] = start;
    edge.ends[1] = end;
    return Index(_edges.size() - 1);
}

std::uint32_t BodyConversion::addCoedge(const Coedge& coedge) {
    _edges[coedge.edge].coedges.push_back(Index(_coedges.size()));
    _coedges.push_back(coedge);
    return Index(_coedges.size() - 1);
}

std::uint32_t BodyConversion::rootOf(Index v) {
    while (_vertices[v].same != v) v = _vertices[v].same = _vertices[_vertices[v].same].same;
    return v;
}

void BodyConversion::join(Index a, Index b) {
    Vertex &kept = _vertices[rootOf(a)], &other = _vertices[rootOf(b)];
    if (!kept.point) kept.point = other.point;
    other.same = kept.same;
}

const SurfaceChart& BodyConversion::chartOf(Index f) {
    if (!_faces[f].chart)
        _faces[f].chart = std::make_unique<SurfaceChart>(
            *_faces[f].surface, [&](const JtBox3d& side) { return hasEdgesAlong(f, side); });
    return *_faces[f].chart;
}

/// Along a tiny side of its surface: one that only ends there doesn't count, nor one that is a point.
bool BodyConversion::hasEdgesAlong(Index f, const JtBox3d& side) const {
    const double width = side.diagonal();
    return std::ranges::any_of(_faces[f].loops, [&](Index l) {
        return std::ranges::any_of(_loops[l].coedges, [&](Index c) {
            const Edge& edge = _edges[_coedges[c].edge];
            if (!edge.curve && edge.coedges.size() < 2) return false;
            JtBox3d reach;
            for (double part : {0.0, 0.25, 0.5, 0.75, 1.0}) {
                JtVec3d x;
                if (edge.curve)
                    x = edge.at(part);
                else
                    _faces[f].surface->evaluate(_coedges[c].uv(part), x);
                if (!(length(x - side.centre()) <= width)) return false;
                reach.extend(x);
            }
            return reach.diagonal() > within::visible * width;
        });
    });
}

JtVec3d BodyConversion::pointOf(Index c, double part) {
    const Coedge& coedge = _coedges[c];
    if (coedge.curve) return chartOf(_loops[coedge.loop].face).point(coedge.uv(part));
    if (!_edges[coedge.edge].curve) throwStdException(JtSTATE);
    return _edges[coedge.edge].at(coedge.reversed ? 1 - part : part);
}

const SurfaceChart::Pole* BodyConversion::poleAt(Index c, double part) {
    const Index f = _loops[_coedges[c].loop].face;
    const Loop& loop = _loops[_coedges[c].loop];
    const double near =
        SurfaceChart::nearPole(_faces[f].size, loop.size > 0 ? loop.size : _faces[f].size, loop.slack);
    if (chartOf(f).poles.empty()) return nullptr;
    const Coedge& coedge = _coedges[c];
    return chartOf(f).poleAt(pointOf(c, part), near,
                             coedge.curve ? std::optional(coedge.uv(part)) : std::nullopt);
}

bool BodyConversion::isAtPole(Index c) { return poleAt(c, 0) && poleAt(c, 0.4) && poleAt(c, 1); }

/// Both sides of its edge are in this face, and in no other.
bool BodyConversion::isOfSeam(Index c) const {
    const std::vector<Index>& sides = _edges[_coedges[c].edge].coedges;
    if (sides.size() != 2) return false;
    const Coedge &a = _coedges[sides[0]], &b = _coedges[sides[1]];
    return _loops[a.loop].face == _loops[b.loop].face && a.reversed != b.reversed;
}

int BodyConversion::samplesOf(Index c) const {
    JtVec<double> own;
    _coedges[c].curve->getGrevilleParams(own);
    return std::clamp(2 * own.length(), 24, 1000);
}

BodyConversion::Outline BodyConversion::outlineOf(const std::vector<Index>& coedges, int finer) const {
    Outline outline;
    for (Index c : coedges)
        for (int i = 0, n = finer * samplesOf(c); i <= n; ++i)
            outline.push_back(_coedges[c].uv(double(i) / n));
    return outline;
}

/// The corners of a round loop enclose less than it does, and fewer corners still less: by that, the rims of
/// a thin pipe are told apart, however many edges each has. A sliver may lie between its edges and their
/// corners, and takes more of these.
double BodyConversion::areaWithin(const std::vector<Index>& coedges, Outline outline) const {
    for (int finer = 1;; outline = outlineOf(coedges, finer)) {
        Outline coarse;
        std::size_t first = 0;
        for (const Index c : coedges) {
            const std::size_t samples = std::size_t(finer * samplesOf(c)); // an even number
            for (std::size_t i = 0; i <= samples; i += 2) coarse.push_back(outline[first + i]);
            first += samples + 1;
        }
        const double area = areaOf(outline), growth = area - areaOf(coarse);
        if (std::abs(area) > 2 * std::abs(growth) || (finer *= 4) > 16) return area + growth / 3;
    }
}

/// Gives the edge of a coedge a vertex there. Each of its coedges keeps its first part, and a new one
/// follows.
void BodyConversion::splitEdge(Index at, double partOfIt) {
    const auto inside = [](double part) { return std::clamp(part, within::drawn, 1 - within::drawn); };
    const Index e = _coedges[at].edge;
    JtVec3d x = pointOf(at, partOfIt);
    double partOfEdge = 0;
    bool isClosed = false;
    // Beside the ends of a closed edge, the nearest place of a curve may be at the wrong one.
    const auto atSameEnd = [&](double part, double along) {
        return isClosed && std::abs(part - along) > 0.9 ? std::round(along) : part;
    };
    if (_edges[e].curve) {
        const JtVec3d start = _edges[e].at(0);
        isClosed = length(_edges[e].at(1) - start) < within::visible * length(_edges[e].at(0.5) - start);
        const double nearest = nearestPart([&](double s) { return _edges[e].at(s); }, x);
        partOfEdge = inside(atSameEnd(nearest, _coedges[at].reversed ? 1 - partOfIt : partOfIt));
        x = _edges[e].at(partOfEdge);
    }
    const Index vertex = addVertex(x), rest = addEdge(vertex, _edges[e].ends[1]);
    _edges[e].ends[1] = vertex;
    _edges[rest].curve = _edges[e].curve;
    _edges[rest].to = _edges[e].to;
    _edges[rest].from = _edges[e].to = _edges[e].parameter(partOfEdge);

    for (Index c : std::exchange(_edges[e].coedges, {})) {
        Loop& loop = _loops[_coedges[c].loop];
        const auto place = std::ranges::find(loop.coedges, c);
        if (place == loop.coedges.end()) continue;
        double part = partOfIt;
        if (c != at && _coedges[c].curve) try {
                part = atSameEnd(nearestPart([&](double s) { return pointOf(c, s); }, x),
                                 _coedges[c].reversed ? 1 - partOfEdge : partOfEdge);
            } catch (const StdException&) {
                _faces[loop.face].failed = true;
            }
        Coedge second = _coedges[c];
        second.from = _coedges[c].to = second.parameter(inside(part));
        (second.reversed ? _coedges[c] : second).edge = rest;
        _edges[_coedges[c].edge].coedges.push_back(c);
        loop.coedges.insert(place + 1, addCoedge(second));
    }
}

void BodyConversion::turn(Index loop) {
    std::ranges::reverse(_loops[loop].coedges);
    for (Index c : _loops[loop].coedges) {
        std::swap(_coedges[c].from, _coedges[c].to);
        _coedges[c].reversed = !_coedges[c].reversed;
    }
}

/// What stands for a pole runs exactly along its side of the plane, however loosely it was drawn. Beside it
/// there would be a tiny hole. On a face that is itself no larger, it is an edge as any other.
void BodyConversion::alignToPoles(Index f) {
    if (chartOf(f).poles.empty()) return;
    UVBox<double> reach;
    for (Index l : _faces[f].loops)
        for (Index c : _loops[l].coedges)
            if (_coedges[c].curve)
                for (double part : {0.0, 0.5, 1.0}) reach.extend(_coedges[c].uv(part));
    for (Index l : _faces[f].loops)
        for (Index c : _loops[l].coedges) {
            Coedge& coedge = _coedges[c];
            const Edge& edge = _edges[coedge.edge];
            if (!coedge.curve || edge.curve || edge.coedges.size() > 1) continue;
            JtVec2d from = coedge.uv(0), to = coedge.uv(1);
            const SurfaceChart::Pole* pole = chartOf(f).poleAlong({from, coedge.uv(0.5), to});
            if (!pole) continue;
            const int d = pole->direction;
            const double side = chartOf(f).axes[d].end(pole->side), off = std::abs(from[d] - side);
            if (off > 0.05 * (d == 0 ? reach.width() : reach.height())) continue;
            from[d] = to[d] = side;
            coedge.curve = make<UVLine<double>>(from, to);
            coedge.from = 0;
            coedge.to = length(to - from);
        }
}

/// Whether a loop goes on past the end of a surface that closes there, by more than was drawn loosely.
bool BodyConversion::runsPastSeam(Index l) const {
    const auto runsPast = [&](const UVBox<double>& box) {
        for (int d = 0; d < 2; ++d) {
            const SurfaceChart::Axis& axis = _faces[_loops[l].face].chart->axes[d];
            const bool hasAll = box.max[d] - box.min[d] > (1 - within::visible) * axis.period;
            const double slack = (hasAll ? within::visible : within::loose) * axis.period;
            if (axis.period > 0 && (box.min[d] < axis.low - slack || box.max[d] > axis.high + slack))
                return true;
        }
        return false;
    };
    UVBox<double> ofControls, box;
    for (Index c : _loops[l].coedges) {
        UVBox<double> each;
        _coedges[c].curve->getBBox(each.min, each.max);
        ofControls.extend(each);
    }
    if (!runsPast(ofControls)) return false;
    for (const JtVec2d& p : outlineOf(_loops[l].coedges)) box.extend(p);
    return runsPast(box);
}

/// Most faces of a host come with all that is needed.
bool BodyConversion::isClosedAsGiven(Index f) const {
    bool bounded = false;
    for (Index l : _faces[f].loops) {
        const Loop& loop = _loops[l];
        if (loop.kind == LoopKind::Unknown) return false;
        if (!std::ranges::all_of(loop.coedges, [&](Index c) { return bool(_coedges[c].curve); }))
            return false;
        bounded = bounded || loop.kind == LoopKind::Outer;
        UVBox<double> box;
        JtVec2d gap, end = _coedges[loop.coedges.back()].uv(1);
        for (Index c : loop.coedges) {
            const JtVec2d start = _coedges[c].uv(0);
            for (int d = 0; d < 2; ++d) gap[d] = std::max(gap[d], std::abs(start[d] - end[d]));
            box.extend(start);
            if (loop.coedges.size() < 4) box.extend(_coedges[c].uv(0.4));
            end = _coedges[c].uv(1);
        }
        if (!(gap[0] <= within::visible * box.width() && gap[1] <= within::visible * box.height()) ||
            runsPastSeam(l))
            return false;
    }
    return bounded;
}

/// Takes out edges along which a loop runs into the face and back, like lines that were scribed on it. They
/// enclose nothing, and no other face needs them. A seam that turns at a pole stays.
void BodyConversion::dropDeadEnds(Index l) {
    const auto runsBack = [this](Index before, Index c) {
        const Index edge = _coedges[c].edge;
        return before != c && _coedges[before].edge == edge && _edges[edge].coedges.size() == 2 &&
               !poleAt(before, 1);
    };
    std::vector<Index>& coedges = _loops[l].coedges;
    std::vector<Index> kept;
    for (const Index c : std::exchange(coedges, {}))
        if (!kept.empty() && runsBack(kept.back(), c))
            kept.pop_back();
        else
            kept.push_back(c);
    std::size_t first = 0; // the end of a loop runs on into its start
    for (; kept.size() > first + 1 && runsBack(kept.back(), kept[first]); ++first) kept.pop_back();
    coedges.assign(kept.begin() + std::ptrdiff_t(first), kept.end());
}

void BodyConversion::closeLoops(Index f) {
    findCurves(f);
    for (Index l : _faces[f].loops) dropDeadEnds(l);
    std::erase_if(_faces[f].loops, [this](Index l) { return _loops[l].coedges.empty(); });
    bool closed = true;
    for (Index l : _faces[f].loops) {
        if (_faces[f].reversed && _body.loopsFollowFaceNormal) turn(l); // the face on the left in the plane
        closed = unroll(l) && closed;
    }
    if (closed && nest(f))
        joinSeams(f);
    else
        cutOpen(f);
}

/// Lets a surface begin elsewhere that closes smoothly in that direction. All curves stay where they are.
void BodyConversion::beginAt(Index f, int direction, double low) {
    Face& face = _faces[f];
    const auto& nurbs = static_cast<const NURBSSurface<double>&>(*face.surface);
    const SharedPtr<NURBSSurface<double>> surface = beginningAt(nurbs, direction, low);
    if (!surface) return;
    face.begin[direction] = low - face.chart->axes[direction].low;
    face.chart->beginAt(direction, low, *surface);
    face.surface = surface;
}

/// Of a surface that ends where it repeats.
void BodyConversion::joinSeams(Index f) {
    for (int d = 0; d < 2; ++d)
        if (const SurfaceChart::Axis& axis = chartOf(f).axes[d]; axis.period > 0 && axis.bounded())
            joinSeam(f, d, axis.low);
}

/// Its slack is how loosely its edges were drawn, by how far their ends miss each other. There is none in a
/// loop that is exact: a tiny hole must not vanish because the outline of its face is loose.
void BodyConversion::measure(Index l) {
    const std::vector<Index>& coedges = _loops[l].coedges;
    const double size = _faces[_loops[l].face].size;
    double gap = 0;
    JtBox3d box;
    for (std::size_t i = 0; i < coedges.size(); ++i) {
        const JtVec3d end = pointOf(coedges[i], 1);
        gap = std::max(gap, length(pointOf(coedges[(i + 1) % coedges.size()], 0) - end));
        for (const double part : {0.25, 0.5, 0.75, 1.0}) box.extend(pointOf(coedges[i], part));
    }
    _loops[l].size = coedges.empty() ? 0 : box.diagonal();
    _loops[l].gap = gapInSpace(l);
    _loops[l].slack =
        gap > within::drawn * size ? std::min({3 * gap, within::visible * size, 0.1 * _loops[l].size}) : 0;
}

/// How far the edges of a loop miss each other in space; less than 0 where none follows another.
double BodyConversion::gapInSpace(Index l) const {
    const std::vector<Index>& coedges = _loops[l].coedges;
    const auto edgeOf = [this](Index c) -> const Edge& { return _edges[_coedges[c].edge]; };
    double widest = -1;
    for (std::size_t i = 0; i < coedges.size(); ++i) {
        const Index c = coedges[i], next = coedges[(i + 1) % coedges.size()];
        if (edgeOf(c).curve && edgeOf(next).curve)
            widest = std::max(widest, length(edgeOf(c).at(!_coedges[c].reversed) -
                                             edgeOf(next).at(_coedges[next].reversed)));
    }
    return widest;
}

/// Where all of the body is drawn loosely, the ends in a loop may miss each other by twice what is usual. On
/// a small face that is much for its size.
double BodyConversion::usualGap() {
    if (_usualGap) return *_usualGap;
    std::vector<double> gaps;
    for (Index l = 0; l < _loops.size(); ++l)
        if (_loops[l].coedges.size() > 1) // a ring always meets itself
            if (const double gap = gapInSpace(l); gap >= 0) gaps.push_back(gap);
    if (gaps.empty()) return *(_usualGap = 0);
    const auto middle = gaps.begin() + std::ptrdiff_t((gaps.size() - 1) / 2);
    std::ranges::nth_element(gaps, middle);
    return *(_usualGap = 2 * *middle);
}

/// A tiny loop is lost when the curves in the plane are drawn loosely, though its edges are exact. Then those
/// of the face are taken there anew, so that loops which touch still do.
void BodyConversion::preferEdges(Index f) {
    std::vector<Index> exact;
    bool isLost = false;
    for (Index l : _faces[f].loops) {
        const std::vector<Index>& coedges = _loops[l].coedges;
        std::unordered_set<Index> edges; // none twice, as that of a seam is
        if (!std::ranges::all_of(coedges, [&](Index c) {
                const Index edge = _coedges[c].edge;
                return _coedges[c].curve && _edges[edge].curve && edges.insert(edge).second;
            }))
            continue;
        double gap = 0;
        JtBox3d box;
        for (std::size_t i = 0; i < coedges.size(); ++i) {
            const Index next = coedges[(i + 1) % coedges.size()];
            gap = std::max(gap, length(pointOf(next, 0) - pointOf(coedges[i], 1)));
            for (const double part : {0.0, 0.25, 0.5, 0.75}) box.extend(_edges[_coedges[next].edge].at(part));
        }
        if (gapInSpace(l) >= 0.1 * gap) continue;
        exact.push_back(l);
        isLost = isLost || gap > within::visible * box.diagonal();
    }
    if (!isLost) return;
    for (Index l : exact)
        for (Index c : _loops[l].coedges) _coedges[c].curve = nullptr;
}

/// Gives each coedge a curve in the parameter plane.
void BodyConversion::findCurves(Index f) {
    Face& face = _faces[f];
    preferEdges(f);
    JtBox3d box;
    for (Index l : face.loops) {
        std::erase_if(_loops[l].coedges, [&](Index c) { // what stands for a pole is put there again
            return !chartOf(f).poles.empty() && !_coedges[c].curve && !_edges[_coedges[c].edge].curve;
        });
        for (Index c : _loops[l].coedges)
            for (double part : {0.0, 0.25, 0.5, 0.75}) box.extend(pointOf(c, part));
    }
    face.size = box.diagonal();
    for (Index l : face.loops) measure(l);
    const SurfaceChart& chart = chartOf(f);
    if (face.ball && chart.closed()) return turnBall(f);
    for (Index l : face.loops)
        std::erase_if(_loops[l].coedges, [&](Index c) { return !_coedges[c].curve && isAtPole(c); });
    std::erase_if(face.loops, [&](Index l) { return _loops[l].coedges.empty(); });
    for (Index l : face.loops)
        for (Index c : _loops[l].coedges) {
            Coedge& coedge = _coedges[c];
            if (coedge.curve) continue;
            const Edge& edge = _edges[coedge.edge];
            coedge.curve =
                chart.project(*edge.curve, edge.from, edge.to, face.size, _loops[l].slack, _loops[l].size);
            double range[2];
            coedge.curve->getParamRange(range);
            coedge.from = range[coedge.reversed];
            coedge.to = range[!coedge.reversed];
        }
    if (face.ball) turnBall(f); // a piece of a ball has shown which way its loops run
}

/// Moves each coedge by whole periods to where the one before ends. False when the loop doesn't close in the
/// plane then, since it runs around the surface or through a pole. Raises when it is open in space.
bool BodyConversion::unroll(Index l) {
    const Loop& loop = _loops[l];
    const SurfaceChart& chart = chartOf(loop.face);
    bool winds = false, passesPole = false, returns = false;
    for (std::size_t i = 0; i < loop.coedges.size(); ++i) {
        const Index c = loop.coedges[i], next = loop.coedges[(i + 1) % loop.coedges.size()];
        const double gap = length(pointOf(c, 1) - pointOf(next, 0)), size = _faces[loop.face].size;
        if (!(gap <= within::visible * size || gap <= std::min(usualGap(), 0.2 * size)))
            throwStdException(JtSTATE);
        const JtVec2d turns = chart.turnsTowards(_coedges[next].uv(0), _coedges[c].uv(1));
        const bool isPole = poleAt(c, 1) && !isAtPole(c) && !isAtPole(next);
        passesPole = passesPole || isPole;
        if (i + 1 < loop.coedges.size()) {
            _coedges[next].shift += turns;
            returns = returns || (isPole && _coedges[c].edge == _coedges[next].edge);
        } else
            winds = !isPole && turns != JtVec2d();
    }
    // One that says what it is may run either way. Where it returns from a pole along its seam, both sides of
    // that lie in one place here, and leave the rim of a hole.
    if (loop.kind != LoopKind::Unknown && !winds &&
        (areaWithin(loop.coedges, outlineOf(loop.coedges)) > 0) != (loop.kind == LoopKind::Outer && !returns))
        turn(l);
    return !winds && !passesPole;
}

/// Control points of a curve may lie beyond a pole or a border.
UVBox<double> BodyConversion::cutToSurface(Index f, UVBox<double> box) {
    const Surface<double>& surface = *_faces[f].surface;
    if (surface.isA(NURBSSurface<double>::classTypeID())) {
        const UVBox<double> range = surface.paramRange();
        return {range.clamp(box.min), range.clamp(box.max)};
    }
    for (int d = 0; d < 2; ++d) {
        const SurfaceChart::Axis& axis = chartOf(f).axes[d];
        for (double* t : {&box.min[d], &box.max[d]}) *t = std::clamp(*t, axis.low, axis.high);
    }
    return box;
}

} // namespace quill

namespace Jt {

SharedPtr<UlpBrep<float>> toUlpBrep(const TrimmedBody& body, double scale, double tolerance) {
    return guarded([&] { return quill::BodyConversion(body).run(scale, tolerance); });
}

std::vector<std::uint32_t> tessellateBody(const SharedPtr<UlpBrep<float>>& body,
                                          const JtBrepTessParams& params, const SharedPtr<JtTopoMesh>& mesh,
                                          int threads) {
    JtParaBrepTessellator tessellator(body);
    if (threads > 0) tessellator.setThreadCount(threads);
    tessellator.numberBySource();
    tessellator.tessellateAll(params, mesh);
    const std::uint32_t numFaces = body->numSourceFaces;
    if (mesh->numFaceGroups() < numFaces) mesh->setNumFaceGroups(numFaces);
    std::vector<std::uint32_t> failed;
    for (std::uint32_t f = 0; f < numFaces; ++f)
        if (mesh->numPrims(f) == 0) failed.push_back(f);
    return failed;
}

} // namespace Jt
