#include <quill/JtBrep/tessellation/BrepTessellation.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>

#include <algorithm>
#include <map>
#include <numeric>

// The cells of the grid that lie well inside a face become strips as they are. The region between them and
// the loops is laced. All of this happens in the unit square of the part of the parameter plane that the face
// covers.

namespace quill {

namespace {

using Polygon = Jt::SharedPtr<PVPolygon<float>>;
using Grid = MeshGrid<PVVertex<float>>;

/// Leaves the cells of a grid that lie well inside.
class CellTrimmer {
  public:
    explicit CellTrimmer(Grid& grid)
        : _grid(grid), _rows(grid.numRows() - 1), _columns(grid.numColumns() - 1) {}

    void trim(const std::vector<Polygon>& loops) {
        dropOutside(loops);
        dropNearEdges(loops);
        dropPinches();
    }

  private:
    float u(int row) const { return _grid.node(row, 0).param[0]; }
    float v(int column) const { return _grid.node(0, column).param[1]; }
    template <class F> static void forEdges(const std::vector<Polygon>& loops, F&& visit) {
        for (const Polygon& loop : loops)
            for (int i = 0, previous = loop->count() - 1; i < loop->count(); previous = i++)
                visit(loop->vertices[previous].param, loop->vertices[i].param);
    }

    void dropOutside(const std::vector<Polygon>& loops);
    void dropNearEdges(const std::vector<Polygon>& loops);
    void dropPinches();

    Grid& _grid;
    int _rows, _columns; // of cells
};

/// Along the middle of each row of cells, the region begins and ends where loops cross it.
void CellTrimmer::dropOutside(const std::vector<Polygon>& loops) {
    std::vector<std::pair<int, float>> crossings;
    std::vector<float> middles;
    for (int i = 0; i < _rows; ++i) middles.push_back((u(i) + u(i + 1)) / 2);
    forEdges(loops, [&](const JtVec2f& a, const JtVec2f& b) {
        const auto [low, high] = std::minmax(a[0], b[0]);
        for (auto m = std::upper_bound(middles.begin(), middles.end(), low); m != middles.end() && *m <= high;
             ++m)
            crossings.emplace_back(int(m - middles.begin()),
                                   a[1] + (*m - a[0]) / (b[0] - a[0]) * (b[1] - a[1]));
    });
    std::sort(crossings.begin(), crossings.end());
    auto crossing = crossings.begin();
    for (int i = 0; i < _rows; ++i) {
        bool within = false;
        for (int j = 0; j < _columns; ++j) {
            const float middle = (v(j) + v(j + 1)) / 2;
            for (; crossing != crossings.end() && crossing->first == i && crossing->second < middle;
                 ++crossing)
                within = !within;
            _grid.inside(i, j) = within;
        }
        while (crossing != crossings.end() && crossing->first == i) ++crossing;
    }
}

/// Cells that an edge comes close to would leave needles between them and the edge.
void CellTrimmer::dropNearEdges(const std::vector<Polygon>& loops) {
    const float margin = 0.25f / float(std::max(_rows, _columns) + 1); // a quarter of a cell
    std::vector<float> lines[2];
    for (int i = 0; i <= _rows; ++i) lines[0].push_back(u(i));
    for (int j = 0; j <= _columns; ++j) lines[1].push_back(v(j));
    const auto cells = [&](int direction, float a,
                           float b) { // from the first one reached to behind the last one
        const std::vector<float>& l = lines[direction];
        const auto [low, high] = std::minmax(a, b);
        const int first = int(std::lower_bound(l.begin(), l.end(), low - margin) - l.begin()) - 1;
        const int last = int(std::upper_bound(l.begin(), l.end(), high + margin) - l.begin());
        return std::pair(std::max(first, 0), std::min(last, int(l.size()) - 1));
    };
    forEdges(loops, [&](const JtVec2f& a, const JtVec2f& b) {
        const auto [row, rowEnd] = cells(0, a[0], b[0]);
        const auto [column, columnEnd] = cells(1, a[1], b[1]);
        for (int i = row; i < rowEnd; ++i)
            for (int j = column; j < columnEnd; ++j) {
                bool& kept = _grid.inside(i, j);
                kept = kept && !segmentTouches(JtVec2d(a), JtVec2d(b),
                                               Jt::UVBox<double>({u(i) - margin, v(j) - margin},
                                                                 {u(i + 1) + margin, v(j + 1) + margin}));
            }
    });
}

/// Where two kept cells meet in a corner only, outlines would touch themselves.
void CellTrimmer::dropPinches() {
    for (bool again = true; again;) {
        again = false;
        for (int i = 1; i < _rows; ++i)
            for (int j = 1; j < _columns; ++j) {
                const bool a = _grid.inside(i - 1, j - 1), b = _grid.inside(i, j), c = _grid.inside(i - 1, j),
                           d = _grid.inside(i, j - 1);
                if (a != b || c != d || a == c) continue;
                _grid.inside(i, a ? j : j - 1) = false;
                again = true;
            }
    }
}

/// Closed paths around the cells that are left, with the cells on their right: clockwise around an island of
/// cells, counter-clockwise around a hole in it.
std::vector<std::vector<std::pair<int, int>>> outlinesOf(const Grid& grid) {
    const int stride = grid.numColumns();
    std::vector<int> next(std::size_t(grid.numRows()) * stride, -1);
    const auto side = [&](int i0, int j0, int i1, int j1) { next[i0 * stride + j0] = i1 * stride + j1; };
    for (int i = 0; i + 1 < grid.numRows(); ++i)
        for (int j = 0; j + 1 < stride; ++j) {
            if (!grid.inside(i, j)) continue;
            if (!grid.hasCell(i - 1, j)) side(i, j, i, j + 1);
            if (!grid.hasCell(i, j + 1)) side(i, j + 1, i + 1, j + 1);
            if (!grid.hasCell(i + 1, j)) side(i + 1, j + 1, i + 1, j);
            if (!grid.hasCell(i, j - 1)) side(i + 1, j, i, j);
        }
    std::vector<std::vector<std::pair<int, int>>> paths;
    for (int start = 0; start < int(next.size()); ++start) {
        if (next[start] < 0) continue;
        paths.emplace_back();
        for (int at = start; next[at] >= 0; at = std::exchange(next[at], -1))
            paths.back().emplace_back(at / stride, at % stride);
    }
    return paths;
}

/// What lies between the cells and the loops has their outlines among its own loops.
void addOutlines(const Grid& grid, JtParaTessCntxThread& context, std::vector<Polygon>& loops) {
    for (const auto& path : outlinesOf(grid)) {
        const Polygon polygon = context.acquirePVPolygon<float>();
        for (const auto& [i, j] : path) polygon->addVertex(grid.node(i, j));
        polygon->reversed = polygon->signedArea() > 0;
        loops.push_back(polygon);
    }
}

using Needle = std::array<PVVertex<float>, 3>;

/// Whether a way from a corner leads clearly out of the region on the left of the path a, corner, b.
bool leadsOut(const JtVec2f& a, const JtVec2f& corner, const JtVec2f& b, const JtVec2f& to) {
    const auto onLeft = [&](const JtVec2f& from, const JtVec2f& way) { // the sine between the two
        return crossOf(corner, from, way) / (double(length(from - corner)) * length(way - corner));
    };
    constexpr double clear = -1e-3;
    const bool right = !(onLeft(b, to) >= clear), behind = !(onLeft(to, a) >= clear);
    return onLeft(b, a) >= 0 ? right || behind : right && behind;
}

/// Takes each hole into the loop that it touches at a corner, which then passes that place twice. No bridge
/// could lead between the two without leaving a needle. Where the two samples aren't quite one point in
/// space, `needles` get what lies between them, since neighbours have both.
class LoopJoiner {
  public:
    LoopJoiner(std::vector<Polygon>& loops, float near, std::vector<Needle>& needles)
        : _loops(loops), _near(near), _needles(needles) {}

    void run() {
        if (_loops.size() < 2) return;
        listPlaces();
        // Holes that touch each other may have a boundary between them, and belong to its two sides.
        joinPairs(1);
        joinPairs(2);
        if (!_next.empty()) writeLoops();
    }

  private:
    static constexpr float rounding = 1e-4f; // of parameters that were searched for
    struct Place {
        float u;
        std::size_t loop, vertex; // among those of all loops
    };

    void listPlaces();
    void joinPairs(int mostHoles);
    bool touch(std::size_t a, std::size_t b) const {
        return length(param(a) - param(b)) <= rounding &&
               length(_vertices[a]->position - _vertices[b]->position) <= _near;
    }
    void makeRings();
    bool leavesRegion(std::size_t at, std::size_t from) const;
    void join(std::size_t at, std::size_t from);
    void writeLoops();
    const JtVec2f& param(std::size_t vertex) const { return _vertices[vertex]->param; }
    std::size_t loopOf(std::size_t l) {
        while (!_into.empty() && _into[l] != l) l = _into[l] = _into[_into[l]];
        return l;
    }
    std::size_t firstOf(std::size_t vertex) { // of those that now lie at the place of the vertex
        while (_first[vertex] != vertex) vertex = _first[vertex] = _first[_first[vertex]];
        return vertex;
    }

    std::vector<Polygon>& _loops;
    const float _near;
    std::vector<Needle>& _needles;
    std::vector<Place> _places;
    std::vector<PVVertex<float>*> _vertices;
    // Rings of vertices, and for each loop the one that it has gone into. Both are made for the first touch.
    std::vector<std::size_t> _previous, _next, _into, _first;
};

void LoopJoiner::listPlaces() {
    for (std::size_t l = 0; l < _loops.size(); ++l)
        for (PVVertex<float>& v : _loops[l]->vertices) {
            // Holes come in rows, and no pattern's sides are in the golden section.
            _places.push_back({v.param[0] + 0.618f * v.param[1], l, _vertices.size()});
            _vertices.push_back(&v);
        }
    std::ranges::stable_sort(_places, {}, &Place::u);
}

/// Joins loops that touch, of which so many at most are holes.
void LoopJoiner::joinPairs(int mostHoles) {
    for (auto a = _places.begin(); a != _places.end(); ++a)
        for (auto b = a + 1; b != _places.end() && b->u - a->u <= 2 * rounding; ++b) {
            if (!_vertices[a->vertex]->flags && !_vertices[b->vertex]->flags) continue;
            std::size_t host = loopOf(a->loop), hole = loopOf(b->loop);
            const int holes = _loops[host]->reversed + _loops[hole]->reversed;
            if (host == hole || holes == 0 || holes > mostHoles || !touch(a->vertex, b->vertex)) continue;
            if (_next.empty()) makeRings();
            std::size_t at = firstOf(a->vertex), from = firstOf(b->vertex);
            if (!_loops[hole]->reversed) std::swap(host, hole), std::swap(at, from);
            if (!_loops[host]->reversed && leavesRegion(at, from)) continue;
            join(at, from);
            _into[hole] = host;
        }
}

void LoopJoiner::makeRings() {
    for (std::size_t l = 0; l < _loops.size(); ++l) {
        const std::size_t begin = _next.size(), count = _loops[l]->vertices.size();
        for (std::size_t i = 0; i < count; ++i) {
            _previous.push_back(begin + (i + count - 1) % count);
            _next.push_back(begin + (i + 1) % count);
            _first.push_back(begin + i);
        }
        _into.push_back(l);
    }
}

/// Whether a hole lies outside the boundary at the place where they touch. Along a slit, both sides of the
/// boundary pass there.
bool LoopJoiner::leavesRegion(std::size_t at, std::size_t from) const {
    const auto leaves = [&](std::size_t to) {
        return leadsOut(param(_previous[at]), param(at), param(_next[at]), param(to));
    };
    return leaves(_next[from]) || leaves(_previous[from]);
}

/// Leads the ring through `at` around that through `from` on the way.
void LoopJoiner::join(std::size_t at, std::size_t from) {
    PVVertex<float>&here = *_vertices[at], &there = *_vertices[from];
    there.param = here.param;
    const std::size_t before = _previous[at], last = _previous[from];
    if (there.position != here.position) {
        _needles.push_back({*_vertices[before], here, there});
        _needles.push_back({*_vertices[last], there, here});
    }
    _next[before] = from, _previous[from] = before;
    _next[last] = at, _previous[at] = last;
    _first[at] = from;
}

void LoopJoiner::writeLoops() {
    std::vector<Polygon> joined;
    std::vector<std::vector<PVVertex<float>>> around;
    std::size_t begin = 0;
    for (std::size_t l = 0; l < _loops.size(); begin += _loops[l++]->vertices.size()) {
        if (_into[l] != l) continue;
        joined.push_back(_loops[l]);
        around.emplace_back();
        const std::size_t start = firstOf(begin);
        std::size_t at = start;
        do around.back().push_back(*_vertices[at]);
        while ((at = _next[at]) != start);
    }
    for (std::size_t i = 0; i < joined.size(); ++i) {
        if (joined[i]->vertices.size() == around[i].size()) continue;
        joined[i]->vertices = std::move(around[i]);
        joined[i]->recomputeRanges();
    }
    _loops = std::move(joined);
}

void writeNeedles(const std::vector<Needle>& needles, JtParaTessCntxThread& context) {
    for (const Needle& needle : needles) {
        context.strips.resizeVertices(3);
        for (std::size_t i = 0; i < 3; ++i) context.strips.setVertex(i, needle[i]);
        context.strips.indices = {0, 1, 2};
        context.strips.ends = {0, 3};
        if (context.currentFaceReversed) context.strips.turnOver();
        context.flushPrimitives();
    }
}

/// Whether a triangle has three different corners.
template <class Strips> bool hasArea(const Strips& strips) {
    const auto at = [&](std::size_t i) { return strips.positions[strips.indices[i]]; };
    for (std::size_t s = 1; s < strips.ends.size(); ++s)
        for (std::size_t i = strips.ends[s - 1]; i + 2 < strips.ends[s]; ++i)
            if (at(i) != at(i + 1) && at(i + 1) != at(i + 2) && at(i + 2) != at(i)) return true;
    return false;
}

/// Gives each hole to the smallest boundary around it. False when one lies in none.
bool groupLoopsIntoRegions(const std::vector<Polygon>& loops,
                           std::vector<JtParaLaceEngine::Region>& regions) {
    for (const Polygon& loop : loops)
        if (!loop->reversed) regions.push_back({loop});
    if (regions.empty()) return loops.empty();
    std::sort(regions.begin(), regions.end(), [](const auto& a, const auto& b) {
        return std::abs(a[0]->signedArea()) < std::abs(b[0]->signedArea());
    });
    for (const Polygon& loop : loops) {
        if (!loop->reversed) continue;
        const auto around = regions.size() == 1
                                ? regions.begin()
                                : std::find_if(regions.begin(), regions.end(), [&](const auto& region) {
                                      return pvLoopInsideLoop(*region[0], *loop);
                                  });
        if (around == regions.end()) return false;
        around->push_back(loop);
    }
    return true;
}

/// The texture covers the whole surface.
JtVec2f texCoordAt(const JtVec2f& uv, const Jt::UVBox<float>& range) {
    return {(uv[0] - range.min[0]) / range.width(), (uv[1] - range.min[1]) / range.height()};
}

/// Whether a surface that is straight one way turns along its straight lines. Those of cylinders and cones
/// don't, and triangles that follow them are the best there are.
bool isTwisted(const Jt::Surface<float>& surface, const Jt::UVBox<float>& box) {
    const auto normalAt = [&](float u, float v) {
        JtVec3f p, normal;
        surface.evaluateNormal({std::lerp(box.min[0], box.max[0], u), std::lerp(box.min[1], box.max[1], v)},
                               p, normal);
        return normal;
    };
    constexpr float same = 1 - 1e-5f; // the cosine of a quarter of a degree
    const auto turnsAlong = [&](int d) {
        return std::ranges::any_of(std::array{0.1f, 0.3f, 0.5f, 0.7f, 0.9f}, [&](float station) {
            const JtVec3f a = d == 0 ? normalAt(0.1f, station) : normalAt(station, 0.1f),
                          b = d == 0 ? normalAt(0.9f, station) : normalAt(station, 0.9f);
            return !(dot(a, b) > same);
        });
    };
    return turnsAlong(0) && turnsAlong(1);
}

} // namespace

/// A loop with all that the triangulators want to know; null for a needle.
Polygon BrepTessellation::polygonOf(Index f, const Loop& loop, Worker& worker) const {
    const Jt::Surface<float>& surface = *_brep.faceSurface(f);
    const Polygon polygon = worker.context.acquirePVPolygon<float>(!_brep.isOuterLoop(loop.number));
    Index coedge = Brep::none;
    for (const LoopPoint& p : loop.points) {
        PVVertex<float> vertex;
        const Index e = _brep.edgeOfCoedge(p.coedge);
        vertex.flags = coedge != p.coedge; // the first one of each coedge is a corner
        if (vertex.flags) {
            coedge = p.coedge;
            const Index corner = _brep.isCoedgeReversed(coedge) ? _brep.endVertex(e) : _brep.startVertex(e);
            if (corner >= _brep.points.size()) Jt::throwStdException(JtSTATE);
            vertex.position = _brep.points[corner];
            if (_modelBox.valid() &&
                length(vertex.position - _edges[e].points[p.sample]) > _modelBox.diagonal())
                Jt::throwStdException(JtSTATE); // it is nowhere near its edge
        } else {
            vertex.position = _edges[e].points[p.sample];
        }
        JtVec3f onSurface;
        surface.evaluateTangentsNormal(p.uv, onSurface, vertex.derivU, vertex.derivV, vertex.normal);
        if (worker.context.currentFaceReversed) vertex.normal = -vertex.normal;
        vertex.param = p.uv;
        vertex.sourceRef =
            PVSourceRef::onLoop(p.coedge, _brep.coedgesOfEdge(e)[0] != p.coedge, p.t, loop.number);
        float sum = 0;
        for (const JtVec3f& v : {vertex.position, vertex.derivU, vertex.derivV, vertex.normal})
            sum += v[0] + v[1] + v[2];
        if (!std::isfinite(sum)) Jt::throwStdException(JtSTATE);
        polygon->addVertex(vertex);
    }
    // A loop that fills no more of its box than rounding does encloses nothing. A float keeps seven digits.
    const float box = polygon->paramRange.width() * polygon->paramRange.height();
    if (!(std::abs(polygon->signedArea()) > 1e-6f * box)) return {};
    polygon->fixOrientation();
    return polygon;
}

void BrepTessellation::keepOutput(Worker& worker) const {
    const PVStrips& made = worker.context.output;
    if (made.positions.empty()) return;
    Jt::Arena& arena = worker.arena;
    worker.triangles.push_back({arena.keep(made.positions), arena.keep(made.normals),
                                _textured ? arena.keep(made.texCoords) : List<JtVec2f>(),
                                arena.keep(made.flags), arena.keep(made.sourceRefs), arena.keep(made.indices),
                                arena.keep(made.ends)});
}

/// For faces so thin that even the finest angular tolerance lets their chords pass each other in space.
/// False when nothing more can be done.
bool BrepTessellation::splitChords(Index f, const std::vector<BorderChord>& chords) {
    Face& face = _faces[f];
    if (chords.empty() || face.splitRounds >= mostSplitRounds || !mayRetry(face)) return false;
    using End = std::pair<Index, Index>; // coedge and the bits of its parameter
    const auto endOf = [](const PVSourceRef& ref) { return End(ref.coedge(), ref.first); };
    std::map<std::pair<End, End>, float> wanted; // and where, from the first end to the second
    for (const auto& [ends, share] : chords)
        if (ends[0].id >= 0) wanted.try_emplace({endOf(ends[0]), endOf(ends[1])}, share);
    const std::size_t before = face.splits.size();
    for (const Loop& loop : face.loops) {
        const auto point = [&](std::size_t i) -> const LoopPoint& {
            return loop.points[i % loop.points.size()];
        };
        const auto end = [&](std::size_t i) {
            return End(point(i).coedge, std::bit_cast<Index>(point(i).t));
        };
        const auto size = [&](std::size_t i) { return length(point(i + 1).uv - point(i).uv); };
        for (std::size_t i = 0, n = loop.points.size(); i < n; ++i) {
            const auto along = wanted.find({end(i), end(i + 1)}), against = wanted.find({end(i + 1), end(i)});
            if (along != wanted.end())
                splitChord(f, point(i).coedge, point(i).sample, along->second);
            else if (against != wanted.end())
                splitChord(f, point(i).coedge, point(i).sample, 1 - against->second);
            else if ((wanted.contains({end(i), end(i)}) && size(i) >= size(i + n - 1)) ||
                     (wanted.contains({end(i + 1), end(i + 1)}) && size(i) > size(i + 1)))
                splitChord(f, point(i).coedge, point(i).sample, 0.5f);
        }
    }
    face.splitRounds += face.splits.size() > before;
    return face.splits.size() > before;
}

/// Puts lines into the middle of spans of the grid. False when there are none, or enough.
bool BrepTessellation::halveSpans(Index f, const Spans& spans, Worker& worker) {
    Face& face = _faces[f];
    if ((spans[0].empty() && spans[1].empty()) || face.gridRounds >= mostGridRounds || !mayRetry(face))
        return false;
    for (int d = 0; d < 2; ++d) {
        std::vector<float>& lines = worker.lines;
        lines.assign(face.lines[d].begin(), face.lines[d].end());
        for (const std::size_t span : spans[d]) lines.push_back(std::midpoint(lines[span], lines[span + 1]));
        std::ranges::sort(lines);
        face.lines[d] = worker.arena.keep(lines);
    }
    ++face.gridRounds;
    return true;
}

/// Where the surface turns over within a cell, as around the rim of a body that is flatter than the chord.
BrepTessellation::Spans BrepTessellation::foldedSpans(Index f, const Creases& creases,
                                                      const Worker& worker) const {
    using Node = PVVertex<float>;
    const Grid& grid = worker.surfaces.grid;
    const float visible = 0.1f * _faces[f].chordalTol, sign = worker.context.currentFaceReversed ? -1 : 1;
    const auto folds = [&](const Node& a, const Node& b, const Node& c) {
        const JtVec3f ab = b.position - a.position, ac = c.position - a.position, across = cross(ab, ac);
        return sign * dot(across, a.normal + b.normal + c.normal) < 0 &&
               length(across) > visible * std::max({length(ab), length(ac), length(ac - ab)}) &&
               std::ranges::none_of(std::array{&a, &b, &c},
                                    [&](const Node* node) { return creases.passThrough(node->param); });
    };
    Spans spans;
    for (int i = 0; i + 1 < grid.numRows(); ++i)
        for (int j = 0; j + 1 < grid.numColumns(); ++j) {
            if (!grid.inside(i, j)) continue;
            const Node &a = grid.node(i, j), &b = grid.node(i + 1, j), &c = grid.node(i + 1, j + 1),
                       &d = grid.node(i, j + 1);
            if (dot(a.normal, c.normal) > 0 && dot(b.normal, d.normal) > 0) continue;
            if (!folds(a, b, d) && !folds(b, c, a) && !folds(c, d, b) && !folds(d, a, c)) continue;
            const bool alongU = std::min(dot(a.normal, b.normal), dot(c.normal, d.normal)) <=
                                std::min(dot(a.normal, d.normal), dot(b.normal, c.normal));
            spans[alongU ? 0 : 1].insert(std::size_t(alongU ? i : j));
        }
    return spans;
}

/// On a curved surface, the side of a large cell may pass points of a loop on the wrong side.
BrepTessellation::Spans BrepTessellation::coarseSpans(Index f, const std::vector<BorderChord>& sides) const {
    Spans spans;
    for (const auto& [ends, share] : sides) {
        const auto& [a, b] = ends;
        if (a.id >= 0) continue;
        const int d = a.first == b.first;
        const auto param = [d](const PVSourceRef& ref) {
            return std::bit_cast<float>(d == 0 ? ref.first : ref.second);
        };
        const List<float> lines = _faces[f].lines[d];
        const auto span = std::ranges::lower_bound(lines, std::min(param(a), param(b))) - lines.begin();
        if (span + 1 < std::ssize(lines)) spans[d].insert(std::size_t(span));
    }
    return spans;
}

/// The loops in the unit square of the face, but for needles.
std::vector<Polygon> BrepTessellation::polygonsOf(Index f, Worker& worker) const {
    const Jt::UVBox<float> box = _faces[f].box(), range = _brep.faceSurface(f)->paramRange();
    std::vector<Polygon> loops;
    for (const Loop& loop : _faces[f].loops)
        if (const Polygon polygon = polygonOf(f, loop, worker)) {
            if (!polygon->normalize(box)) Jt::throwStdException(JtSTATE);
            for (PVVertex<float>& v : polygon->vertices)
                v.texCoord = texCoordAt({std::lerp(box.min[0], box.max[0], v.param[0]),
                                         std::lerp(box.min[1], box.max[1], v.param[1])},
                                        range);
            loops.push_back(polygon);
        }
    return loops;
}

/// Lays the grid, with the cells that lie well inside the loops.
void BrepTessellation::layGrid(Index f, const std::vector<Polygon>& loops, Worker& worker) const {
    const Jt::Surface<float>& surface = *_brep.faceSurface(f);
    const Jt::UVBox<float> box = _faces[f].box(), range = surface.paramRange();
    const List<float> us = _faces[f].lines[0], vs = _faces[f].lines[1];
    Grid& grid = worker.surfaces.grid;
    grid.init(int(us.size()), int(vs.size()));
    for (int i = 0; i < grid.numRows(); ++i)
        for (int j = 0; j < grid.numColumns(); ++j)
            grid.node(i, j).param = {(us[i] - box.min[0]) / box.width(), (vs[j] - box.min[1]) / box.height()};
    grid.resetCells();
    if (!loops.empty()) CellTrimmer(grid).trim(loops);
    for (int i = 0; i < grid.numRows(); ++i)
        for (int j = 0; j < grid.numColumns(); ++j) {
            if (!grid.usesNode(i, j)) continue;
            PVVertex<float>& node = grid.node(i, j);
            const JtVec2f uv(us[i], vs[j]);
            surface.evaluateTangentsNormal(uv, node.position, node.derivU, node.derivV, node.normal);
            if (worker.context.currentFaceReversed) node.normal = -node.normal;
            node.derivU *= box.width();
            node.derivV *= box.height();
            node.texCoord = texCoordAt(uv, range);
            node.flags = 0;
            node.sourceRef = PVSourceRef::inside(uv[0], uv[1]);
        }
}

/// Samples of a tiny loop may lie closer together than places in a wide face can be told apart. False when
/// nothing more can be done.
bool BrepTessellation::spreadDenseLoops(Index f) {
    Face& face = _faces[f];
    if (face.splitRounds >= mostSplitRounds) return false;
    constexpr float clear = 1e-5f; // in the unit square
    bool any = false;
    for (const Loop& loop : face.loops)
        for (std::size_t i = 1; i < loop.points.size(); ++i) {
            const LoopPoint &from = loop.points[i - 1], &to = loop.points[i];
            const Index e = _brep.edgeOfCoedge(from.coedge);
            const float apart = length(face.inSquare(to.uv - from.uv));
            if (from.coedge != to.coedge || _edges[e].kind != EdgeKind::Regular ||
                !(apart > 0 && apart < clear))
                continue;
            const float step = std::abs(_edges[e].params[to.sample] - _edges[e].params[from.sample]);
            any = spreadSamples(e, step * clear / apart) || any;
        }
    face.splitRounds += any;
    return any;
}

/// Fills the regions between loops with triangles. Answers how wide those are that look the wrong way, with
/// the `coarse` chords beside them. Nothing when chords lie on each other, and have to be sampled again.
std::optional<float> BrepTessellation::fillRegions(Index f, const std::vector<Polygon>& loops,
                                                   const Creases& creases, Worker& worker,
                                                   std::vector<BorderChord>& coarse) {
    Face& face = _faces[f];
    const Jt::Surface<float>& surface = *_brep.faceSurface(f);
    const Jt::UVBox<float> box = face.box();
    JtParaTessCntxThread& context = worker.context;
    std::vector<JtParaLaceEngine::Region> regions;
    if (!groupLoopsIntoRegions(loops, regions)) Jt::throwStdException(JtSTATE);
    JtBrepTessParams params = _params;
    params.setChordalTol(face.chordalTol);
    const JtParaLaceEngine engine(surface, box, creases, params);
    const bool hasCells = !worker.triangles.empty();
    const bool cutsRulings =
        engine.cutsRulings(face.lines[0].size() > 2, face.lines[1].size() > 2, hasCells) &&
        isTwisted(surface, box);
    float turned = 0;
    for (const auto& region : regions) {
        context.output.clear();
        const JtParaLaceEngine::Result laced = engine.lace(region, context);
        if (laced == JtParaLaceEngine::Failed) {
            for (const Polygon& polygon : region) face.effort += 20 * polygon->vertices.size();
            if (refineAngles(f) || spreadDenseLoops(f)) return {};
            Jt::throwStdException(JtSTATE);
        }
        face.effort += context.output.indices.size();
        const StripsKind kind = face.slantedBand                                  ? StripsKind::Alone
                                : laced == JtParaLaceEngine::Swept || cutsRulings ? StripsKind::Untidy
                                                                                  : StripsKind::Laced;
        if (!surface.isA(Jt::Plane<float>::classTypeID()))
            turned = std::max(
                turned, refineStrips(context.output, surface, box, creases, params, context, kind, coarse));
        keepOutput(worker);
    }
    return turned;
}

/// For a face whose triangles are all points. A coarse ball may have all its samples on its seam. The wall of
/// a hole whose rims are smaller than rounding never has any elsewhere.
bool BrepTessellation::refineLostFace(Index f) {
    const auto isLostRim = [&](const LoopPoint& p) {
        const Index e = _brep.edgeOfCoedge(p.coedge);
        return _edges[e].kind == EdgeKind::Collapsed && _brep.coedgesOfEdge(e)[1] != Brep::none;
    };
    const bool lost = std::ranges::any_of(
        _faces[f].loops, [&](const Loop& loop) { return std::ranges::any_of(loop.points, isLostRim); });
    return !lost && (refineAngles(f) || refineFlatFace(f));
}

/// False when edges have to be sampled again, because the triangles between them turned over or overlap.
bool BrepTessellation::completeFace(Index f, Worker& worker) {
    Face& face = _faces[f];
    JtParaTessCntxThread& context = worker.context;
    context.startFace(f, _brep.isFaceReversed(f), face.rounding);
    std::vector<Polygon> loops = polygonsOf(f, worker);
    std::vector<Needle> needles;
    // Some thirty steps between floats at the ends of the body: what a few evaluations lose
    LoopJoiner(loops, 2e-6f * _modelBox.diagonal(), needles).run();
    const bool untrimmed = _brep.numLoopsOnFace(f) == 0;
    if (!untrimmed && std::ranges::all_of(loops, [](const Polygon& loop) { return loop->reversed; }))
        Jt::throwStdException(JtSTATE); // no boundary is left

    face.effort += face.lines[0].size() * face.lines[1].size();
    layGrid(f, loops, worker);
    const Creases creases(*_brep.faceSurface(f), face.box());
    if (face.chordalTol > 0 && halveSpans(f, foldedSpans(f, creases, worker), worker))
        return completeFace(f, worker);
    worker.surfaces.grid.buildStrips(context);
    if (!untrimmed) addOutlines(worker.surfaces.grid, context, loops);
    writeNeedles(needles, context);
    worker.triangles.clear();
    keepOutput(worker);

    std::vector<BorderChord> coarse;
    const std::optional<float> turned = fillRegions(f, loops, creases, worker, coarse);
    if (!turned) return false;
    // Beside some loops, every new line passes points on the wrong side.
    if (*turned > 0 && face.gridRounds < mostSideRounds && halveSpans(f, coarseSpans(f, coarse), worker))
        return completeFace(f, worker);
    if (*turned > 0 && (splitChords(f, coarse) || (*turned > 0.1f * face.chordalTol && refineAngles(f))))
        return false;
    if (std::ranges::none_of(worker.triangles, hasArea<Strips>)) {
        if (refineLostFace(f)) return false;
        Jt::throwStdException(JtSTATE);
    }
    face.triangles = worker.arena.keep(worker.triangles);
    face.counts = {};
    for (const Strips& strips : face.triangles) face.counts = face.counts + strips.counts();
    return true;
}

} // namespace quill
