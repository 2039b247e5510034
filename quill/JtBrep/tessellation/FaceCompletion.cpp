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

class CellTrimmer {
  public:
    CellTrimmer(Grid& grid, const std::vector<Polygon>& loops)
        : _grid(grid), _rows(grid.numRows() - 1), _columns(grid.numColumns() - 1) {
        grid.resetCells();
        if (loops.empty()) return; // nothing cuts into the grid
        dropOutside(loops);
        dropNearEdges(loops);
        dropPinches();
    }

    bool uses(int row, int column) const { ///< a node of the grid
        return inside(row, column) || inside(row - 1, column) || inside(row, column - 1) ||
               inside(row - 1, column - 1);
    }

    /// Closed paths around the kept cells, with the cells on their right: clockwise around an island of
    /// cells, counter-clockwise around a hole in it.
    std::vector<std::vector<std::pair<int, int>>> outlines() const;

  private:
    float u(int row) const { return _grid.node(row, 0).param[0]; }
    float v(int column) const { return _grid.node(0, column).param[1]; }
    bool inside(int i, int j) const {
        return i >= 0 && j >= 0 && i < _rows && j < _columns && _grid.inside(i, j);
    }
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
                const bool a = inside(i - 1, j - 1), b = inside(i, j), c = inside(i - 1, j),
                           d = inside(i, j - 1);
                if (a != b || c != d || a == c) continue;
                _grid.inside(i, a ? j : j - 1) = false;
                again = true;
            }
    }
}

std::vector<std::vector<std::pair<int, int>>> CellTrimmer::outlines() const {
    const int stride = _columns + 1;
    std::vector<int> next(std::size_t(_rows + 1) * stride, -1);
    const auto side = [&](int i0, int j0, int i1, int j1) { next[i0 * stride + j0] = i1 * stride + j1; };
    for (int i = 0; i < _rows; ++i)
        for (int j = 0; j < _columns; ++j) {
            if (!inside(i, j)) continue;
            if (!inside(i - 1, j)) side(i, j, i, j + 1);
            if (!inside(i, j + 1)) side(i, j + 1, i + 1, j + 1);
            if (!inside(i + 1, j)) side(i + 1, j + 1, i + 1, j);
            if (!inside(i, j - 1)) side(i + 1, j, i, j);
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

using Triangle = std::array<PVVertex<float>, 3>;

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
void joinTouchingLoops(std::vector<Polygon>& loops, float near, std::vector<Triangle>& needles) {
    constexpr float rounding = 1e-4f; // of parameters that were searched for
    struct Place {
        float u;
        std::size_t loop, vertex; // among those of all loops
    };
    std::vector<Place> places;
    std::vector<PVVertex<float>*> vertices;
    for (std::size_t l = 0; loops.size() > 1 && l < loops.size(); ++l)
        for (PVVertex<float>& v : loops[l]->vertices) {
            // Holes come in rows, and no pattern's sides are in the golden section.
            places.push_back({v.param[0] + 0.618f * v.param[1], l, vertices.size()});
            vertices.push_back(&v);
        }
    std::ranges::stable_sort(places, {}, &Place::u);

    // Rings of vertices, and for each loop the one that it has gone into. Both are made for the first touch.
    std::vector<std::size_t> previous, next, into, first;
    const auto makeRings = [&] {
        for (std::size_t l = 0; l < loops.size(); ++l) {
            const std::size_t begin = next.size(), count = loops[l]->vertices.size();
            for (std::size_t i = 0; i < count; ++i) {
                previous.push_back(begin + (i + count - 1) % count);
                next.push_back(begin + (i + 1) % count);
                first.push_back(begin + i);
            }
            into.push_back(l);
        }
    };
    const auto loopOf = [&](std::size_t l) {
        while (!into.empty() && into[l] != l) l = into[l] = into[into[l]];
        return l;
    };
    const auto firstOf = [&](std::size_t vertex) { // of those that now lie at the place of the vertex
        while (first[vertex] != vertex) vertex = first[vertex] = first[first[vertex]];
        return vertex;
    };
    const auto joinPairs = [&](int mostHoles) {
        for (auto a = places.begin(); a != places.end(); ++a)
            for (auto b = a + 1; b != places.end() && b->u - a->u <= 2 * rounding; ++b) {
                if (!vertices[a->vertex]->flags && !vertices[b->vertex]->flags) continue;
                std::size_t host = loopOf(a->loop), hole = loopOf(b->loop);
                const int holes = loops[host]->reversed + loops[hole]->reversed;
                if (host == hole || holes == 0 || holes > mostHoles) continue;
                std::size_t at = a->vertex, from = b->vertex;
                if (length(vertices[at]->param - vertices[from]->param) > rounding ||
                    length(vertices[at]->position - vertices[from]->position) > near)
                    continue;
                if (next.empty()) makeRings();
                if (!loops[hole]->reversed) std::swap(host, hole), std::swap(at, from);
                at = firstOf(at), from = firstOf(from);
                const auto place = [&](std::size_t vertex) { return vertices[vertex]->param; };
                // Along a slit, both its sides pass there.
                if (!loops[host]->reversed &&
                    (leadsOut(place(previous[at]), place(at), place(next[at]), place(next[from])) ||
                     leadsOut(place(previous[at]), place(at), place(next[at]), place(previous[from]))))
                    continue;
                vertices[from]->param = vertices[at]->param;
                const std::size_t before = previous[at], last = previous[from];
                if (vertices[from]->position != vertices[at]->position) {
                    needles.push_back({*vertices[before], *vertices[at], *vertices[from]});
                    needles.push_back({*vertices[last], *vertices[from], *vertices[at]});
                }
                next[before] = from, previous[from] = before;
                next[last] = at, previous[at] = last;
                first[at] = from;
                into[hole] = host;
            }
    };
    // Holes that touch each other may have a boundary between them, and belong to its two sides.
    joinPairs(1);
    joinPairs(2);
    if (next.empty()) return;

    std::vector<Polygon> joined;
    std::vector<std::vector<PVVertex<float>>> around;
    std::size_t begin = 0;
    for (std::size_t l = 0; l < loops.size(); begin += loops[l++]->vertices.size()) {
        if (into[l] != l) continue;
        joined.push_back(loops[l]);
        around.emplace_back();
        const std::size_t start = firstOf(begin);
        std::size_t at = start;
        do around.back().push_back(*vertices[at]);
        while ((at = next[at]) != start);
    }
    for (std::size_t i = 0; i < joined.size(); ++i) {
        if (joined[i]->vertices.size() == around[i].size()) continue;
        joined[i]->vertices = std::move(around[i]);
        joined[i]->recomputeRanges();
    }
    loops = std::move(joined);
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

/// False when edges have to be sampled again, because the triangles between them turned over or overlap.
bool BrepTessellation::completeFace(Index f, Worker& worker) {
    Face& face = _faces[f];
    const Jt::Surface<float>& surface = *_brep.faceSurface(f);
    const List<float> us = face.lines[0], vs = face.lines[1];
    const Jt::UVBox<float> range = surface.paramRange(),
                           box({us.front(), vs.front()}, {us.back(), vs.back()});
    JtParaTessCntxThread& context = worker.context;
    context.currentFace = f;
    context.currentFaceReversed = _brep.isFaceReversed(f);
    context.currentFaceRounding = face.rounding;
    context.output.clear();
    context.strips.clear();

    const auto texCoordAt = [&](const JtVec2f& uv) { // the texture covers the whole surface
        return JtVec2f((uv[0] - range.min[0]) / range.width(), (uv[1] - range.min[1]) / range.height());
    };
    std::vector<Polygon> loops;
    for (const Loop& loop : face.loops)
        if (const Polygon polygon = polygonOf(f, loop, worker)) {
            if (!polygon->normalize(box)) Jt::throwStdException(JtSTATE);
            for (PVVertex<float>& v : polygon->vertices)
                v.texCoord = texCoordAt({std::lerp(box.min[0], box.max[0], v.param[0]),
                                         std::lerp(box.min[1], box.max[1], v.param[1])});
            loops.push_back(polygon);
        }
    // Some thirty steps between floats at the ends of the body: what a few evaluations lose
    std::vector<Triangle> needles;
    joinTouchingLoops(loops, 2e-6f * _modelBox.diagonal(), needles);
    const bool untrimmed = _brep.numLoopsOnFace(f) == 0;
    if (!untrimmed &&
        std::none_of(loops.begin(), loops.end(), [](const Polygon& loop) { return !loop->reversed; }))
        Jt::throwStdException(JtSTATE); // no boundary is left

    face.effort += us.size() * vs.size();
    Grid& grid = worker.surfaces.grid;
    grid.init(int(us.size()), int(vs.size()));
    for (int i = 0; i < grid.numRows(); ++i)
        for (int j = 0; j < grid.numColumns(); ++j)
            grid.node(i, j).param = {(us[i] - box.min[0]) / box.width(), (vs[j] - box.min[1]) / box.height()};
    const CellTrimmer cells(grid, loops);
    for (int i = 0; i < grid.numRows(); ++i)
        for (int j = 0; j < grid.numColumns(); ++j) {
            if (!cells.uses(i, j)) continue;
            PVVertex<float>& node = grid.node(i, j);
            const JtVec2f uv(us[i], vs[j]);
            surface.evaluateTangentsNormal(uv, node.position, node.derivU, node.derivV, node.normal);
            if (context.currentFaceReversed) node.normal = -node.normal;
            node.derivU *= box.width();
            node.derivV *= box.height();
            node.texCoord = texCoordAt(uv);
            node.flags = 0;
            node.sourceRef = PVSourceRef::inside(uv[0], uv[1]);
        }
    const Creases creases(surface, box);
    if (face.chordalTol > 0 && halveSpans(f, foldedSpans(f, creases, worker), worker))
        return completeFace(f, worker);
    grid.buildStrips(context);
    for (const auto& path : cells.outlines()) {
        if (untrimmed) break;
        const Polygon polygon = context.acquirePVPolygon<float>();
        for (const auto& [i, j] : path) polygon->addVertex(grid.node(i, j));
        polygon->reversed = polygon->signedArea() > 0;
        loops.push_back(polygon);
    }

    for (const Triangle& needle : needles) {
        context.strips.resizeVertices(3);
        for (std::size_t i = 0; i < 3; ++i) context.strips.setVertex(i, needle[i]);
        context.strips.indices = {0, 1, 2};
        context.strips.ends = {0, 3};
        if (context.currentFaceReversed) context.strips.turnOver();
        context.flushPrimitives();
    }

    worker.triangles.clear();
    keepOutput(worker);
    std::vector<JtParaLaceEngine::Region> regions;
    if (!groupLoopsIntoRegions(loops, regions)) Jt::throwStdException(JtSTATE);
    JtBrepTessParams params = _params;
    params.setChordalTol(face.chordalTol);
    const JtParaLaceEngine engine(surface, box, creases, params);
    const bool cutsRulings = engine.cutsRulings(us.size() > 2, vs.size() > 2);
    std::vector<BorderChord> coarse;
    float turned = 0; // the width of triangles that look the wrong way
    for (const auto& region : regions) {
        context.output.clear();
        const JtParaLaceEngine::Result laced = engine.lace(region, context);
        if (laced == JtParaLaceEngine::Failed) { // chords may lie on each other without crossing
            for (const Polygon& polygon : region) face.effort += 20 * polygon->vertices.size();
            if (refineAngles(f)) return false;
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
    // Beside some loops, every new line passes points on the wrong side.
    if (turned > 0 && face.gridRounds < mostSideRounds && halveSpans(f, coarseSpans(f, coarse), worker))
        return completeFace(f, worker);
    if (turned > 0 && (splitChords(f, coarse) || (turned > 0.1f * face.chordalTol && refineAngles(f))))
        return false;
    // A coarse ball may have all its points on its seam. The wall of a hole whose rims are smaller than
    // rounding never has any elsewhere.
    if (std::ranges::none_of(worker.triangles, hasArea<Strips>)) {
        const auto isLostRim = [&](const LoopPoint& p) {
            const Index e = _brep.edgeOfCoedge(p.coedge);
            return _edges[e].kind == EdgeKind::Collapsed && _brep.coedgesOfEdge(e)[1] != Brep::none;
        };
        const bool lost = std::ranges::any_of(
            face.loops, [&](const Loop& loop) { return std::ranges::any_of(loop.points, isLostRim); });
        if (!lost && (refineAngles(f) || refineFlatFace(f))) return false;
        Jt::throwStdException(JtSTATE);
    }
    face.triangles = worker.arena.keep(worker.triangles);
    face.counts = {};
    for (const Strips& strips : face.triangles) face.counts = face.counts + strips.counts();
    return true;
}

} // namespace quill
