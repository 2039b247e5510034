#include <quill/JtBrep/tessellation/RefineStrips.h>

#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/JtBrep/tessellation/ArcSteps.h>
#include <quill/JtBrep/tessellation/StripWriter.h>
#include <quill/JtBrep/tessellation/TriangleNeighbours.h>

#include <numeric>

namespace quill {

namespace {

using Index = std::uint32_t;
constexpr Index none = TriangleNeighbours::none;
constexpr float good = 0.7f;    // the cosine of 45 degrees: shading hides what leans less against the surface
constexpr float upright = 0.1f; // what stands on the surface faces either way by chance
// On a sphere, the diagonal of a sound cell strays by the chords of both directions. Edges that are here
// anyway may do nearly as much before they are split.
constexpr float cellStray = 2.1f, mostStray = 1.5f;
// What cuts a crease off here and not there, as on the two sides of a wall, is seen sooner.
constexpr float mostStrayOverCrease = 0.5f;

class Refiner {
  public:
    Refiner(PVStrips& strips, const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
            const Creases& creases, const JtBrepTessParams& params, const JtParaTessCntxThread& context,
            StripsKind kind)
        : _strips(strips), _surface(surface), _range(range), _surfaceRange(surface.paramRange()),
          _creases(creases), _params(params), _context(context), _kind(kind) {}

    float run(std::vector<BorderChord>& coarse) {
        const std::size_t numGiven = _strips.positions.size();
        bool changed = refine();
        std::vector<BorderChord> chords;
        float turned = listCoarseChords(chords);
        if (turned > 0 && isFlat()) {
            // On a flat cone, what is straight in the plane runs along an arc, beyond other points.
            _straightInSpace = true;
            PVStrips strips = _strips;
            std::vector<Triangle> triangles = _triangles;
            std::vector<BorderChord> otherChords;
            _strips.resizeVertices(numGiven);
            refine();
            const float otherTurned = listCoarseChords(otherChords);
            if (otherTurned < turned) {
                changed = true;
                turned = otherTurned;
                chords.swap(otherChords);
            } else {
                _strips = std::move(strips);
                _triangles.swap(triangles);
            }
        }
        if (changed) writeStrips();
        coarse.insert(coarse.end(), chords.begin(), chords.end());
        return turned;
    }

  private:
    using Side = TriangleSide;
    using Quad = TriangleNeighbours::Quad;

    bool refine();
    bool isFlat() const;
    void takeTriangles();
    void findPlaces();
    void findBorder();
    bool sticksOut(const Side& side) const;
    bool splitEdges();
    bool flipEdges();
    bool shadePoles();
    void tidyUp();
    bool isQuad(Index triangle, int side, Quad& quad) const;
    struct Shape { // of the surface, as a parallelogram over the unit square of parameters
        JtVec2d size;
        double cosine = 0, sine = 1; // between its sides
    };
    Shape shapeOfSurface() const;
    bool isWide(const Quad& quad, const Shape& surface) const;
    bool passesPole(const Quad& quad) const;
    bool flip(Index triangle, int side);
    float turnedWidth(Index triangle) const;
    bool isTurnedByItsEdges(Index triangle) const;
    float listCoarseChords(std::vector<BorderChord>& coarse);
    JtVec3f normalOf(Index a, Index b, Index c) const;
    float facing(Index a, Index b, Index c) const;
    float turnedArea(Index a, Index b, Index c) const;
    bool counterClockwise(Index a, Index b, Index c) const {
        const double area = crossOf(_strips.params[a], _strips.params[b], _strips.params[c]);
        return _context.currentFaceReversed ? area < 0 : area > 0;
    }
    bool isOnLoop(Index vertex) const { return _strips.sourceRefs[vertex].id >= 0; }
    std::optional<float> creaseBetween(Index a, Index b) const {
        return _creases.crossing(_strips.params[a], _strips.params[b]);
    }
    JtVec2f middleOf(Index a, Index b) const;
    JtVec2f footOf(const JtVec3f& point, JtVec2f place) const;
    float stray(Index a, Index b) const;
    Index addMiddle(Index a, Index b);
    void evaluate(PVVertex<float>& vertex) const;
    Index addVertex(const PVVertex<float>& vertex);
    void split(const Triangle& t, const std::array<Index, 3>& middles, std::vector<Triangle>& out) const;
    void writeStrips();
    JtVec2f toSurface(const JtVec2f& p) const {
        return _range.clamp({_range.min[0] + p[0] * _range.width(), _range.min[1] + p[1] * _range.height()});
    }

    PVStrips& _strips;
    const Jt::Surface<float>& _surface;
    const Jt::UVBox<float>& _range;
    const Jt::UVBox<float> _surfaceRange;
    const Creases& _creases;
    const JtBrepTessParams& _params;
    const JtParaTessCntxThread& _context;
    const StripsKind _kind;
    bool _straightInSpace = false; // edges are split under their middle in space, not in the plane
    std::vector<Triangle> _triangles;
    std::vector<JtVec3f> _places; // of the vertices on the surface; an edge may run beside it
    std::vector<Side> _sides;
    std::vector<float> _facings; // of the triangles
    TriangleNeighbours _neighbours{_triangles};
};

/// Makes the triangles finer and better. Answers whether it changed any.
bool Refiner::refine() {
    takeTriangles();
    findPlaces();
    const bool alone = _kind == StripsKind::Alone;
    bool changed = _kind != StripsKind::Laced;
    if (changed) tidyUp();
    if (_straightInSpace) flipEdges();
    findBorder();
    // Each pass may make four triangles of one, which never helps when the edges lie off the surface.
    const std::size_t enough = alone ? std::size_t(mostCells) : 10000 + 16 * _triangles.size();
    for (int pass = 0; pass < (alone ? 16 : 8) && _triangles.size() < enough && splitEdges(); ++pass) {
        changed = true;
        if (!alone) continue;
        tidyUp();
        findBorder();
    }
    if (flipEdges()) changed = true;
    if (shadePoles()) changed = true;
    return changed;
}

/// Whether all of the region leans less than 45 degrees against one plane.
bool Refiner::isFlat() const {
    JtVec3f sum;
    for (const JtVec3f& normal : _strips.normals) sum += normal;
    const JtVec3f up = unit(sum);
    return std::ranges::all_of(_strips.normals,
                               [&](const JtVec3f& normal) { return dot(normal, up) > good; });
}

void Refiner::takeTriangles() {
    // A bridge to a hole has its vertices twice. As one they make it an inner edge.
    std::vector<Index> order(_strips.positions.size()), same(order.size());
    std::iota(order.begin(), order.end(), 0u);
    const auto key = [&](Index i) {
        const JtVec2f& uv = _strips.params[i];
        const JtVec3f& p = _strips.positions[i];
        return std::array{uv[0], uv[1], p[0], p[1], p[2]};
    };
    std::sort(order.begin(), order.end(), [&](Index a, Index b) { return key(a) < key(b); });
    for (std::size_t i = 0; i < order.size(); ++i)
        same[order[i]] = i > 0 && key(order[i]) == key(order[i - 1]) ? same[order[i - 1]] : order[i];

    _triangles.clear();
    for (std::size_t s = 1; s < _strips.ends.size(); ++s)
        for (Index i = _strips.ends[s - 1]; i + 2 < _strips.ends[s]; ++i) {
            const bool odd = (i - _strips.ends[s - 1]) % 2;
            const Index* t = &_strips.indices[i];
            _triangles.push_back({{same[t[odd]], same[t[!odd]], same[t[2]]}});
        }
}

/// Nothing here can mend what lies beside the surface, so no edge is blamed for it.
void Refiner::findPlaces() {
    _places.assign(_strips.positions.begin(), _strips.positions.end());
    for (std::size_t i = 0; i < _places.size(); ++i)
        if (isOnLoop(Index(i))) _surface.evaluate(toSurface(_strips.params[i]), _places[i]);
}

void Refiner::findBorder() {
    listFreshSides(_triangles, _sides);
    for (std::size_t i = 0, end; i < _sides.size(); i = end) {
        for (end = i + 1; end < _sides.size() && !(_sides[i] < _sides[end]);) ++end;
        if (end - i == 1) _triangles[_sides[i].triangle].sides[_sides[i].number] = SideKind::Border;
    }
}

/// An edge that leaves the border at a small angle strays about as much as the border does. A point between
/// the two may stick out, and the triangles at it would stand on the surface.
bool Refiner::sticksOut(const Side& side) const {
    const Triangle& t = _triangles[side.triangle];
    for (int k = 0; k < 3; ++k) {
        if (k == side.number || t.sides[k] != SideKind::Border) continue;
        const JtVec3f& from = _strips.positions[t.corners[k]];
        const JtVec3f border = _strips.positions[t.corners[(k + 1) % 3]] - from;
        const JtVec3f across = cross(border, _strips.positions[t.corners[(k + 2) % 3]] - from);
        if (!(length(across) < 0.25f * dot(border, border))) continue; // higher than a quarter of its length
        JtVec3f middle, normal;
        _surface.evaluateNormal(toSurface(middleOf(side.low, side.high)), middle, normal);
        if (_context.currentFaceReversed) normal = -normal;
        const Index a = t.corners[side.number], b = t.corners[(side.number + 1) % 3],
                    c = t.corners[(side.number + 2) % 3];
        const JtVec3f& apex = _strips.positions[c];
        for (const JtVec3f& half : {cross(middle - _strips.positions[a], apex - _strips.positions[a]),
                                    cross(_strips.positions[b] - middle, apex - middle)})
            if (!(dot(half, normal) > good * length(half))) return true;
    }
    return false;
}

bool Refiner::splitEdges() {
    listFreshSides(_triangles, _sides);
    std::vector<std::array<Index, 3>> middles(_triangles.size(), {none, none, none});
    bool any = false;
    for (std::size_t i = 0, end; i < _sides.size(); i = end) {
        for (end = i + 1; end < _sides.size() && !(_sides[i] < _sides[end]);) ++end;
        const auto [low, high, triangle, number] = _sides[i];
        const float most = creaseBetween(low, high) ? mostStrayOverCrease : mostStray;
        const bool bad =
            end - i == 2 && stray(low, high) > most && !sticksOut(_sides[i]) && !sticksOut(_sides[i + 1]);
        const Index middle = bad ? addMiddle(low, high) : none;
        any = any || bad;
        for (std::size_t s = i; s < end; ++s) {
            _triangles[_sides[s].triangle].sides[_sides[s].number] = SideKind::Settled;
            middles[_sides[s].triangle][_sides[s].number] = middle;
        }
    }
    if (!any) return false;
    std::vector<Triangle> finer;
    for (std::size_t t = 0; t < _triangles.size(); ++t) split(_triangles[t], middles[t], finer);
    _triangles.swap(finer);
    return true;
}

/// The way that the surface faces between three corners. One on a crease tells only of one side.
JtVec3f Refiner::normalOf(Index a, Index b, Index c) const {
    const std::vector<JtVec2f>& params = _strips.params;
    if (std::ranges::none_of(std::array{a, b, c}, [&](Index i) { return _creases.passThrough(params[i]); }))
        return unit(_strips.normals[a] + _strips.normals[b] + _strips.normals[c]);
    JtVec3f p, normal;
    _surface.evaluateNormal(toSurface((params[a] + params[b] + params[c]) * (1 / 3.f)), p, normal);
    return _context.currentFaceReversed ? -normal : normal;
}

/// The cosine between a triangle and the surface.
float Refiner::facing(Index a, Index b, Index c) const {
    const JtVec3f normal =
        unit(cross(_strips.positions[b] - _strips.positions[a], _strips.positions[c] - _strips.positions[a]));
    if (normal == JtVec3f()) return 1; // a needle at a pole is seen by nobody
    return dot(normal, normalOf(a, b, c));
}

/// Twice the area of a triangle that is turned over, as seen along the surface's normal.
float Refiner::turnedArea(Index a, Index b, Index c) const {
    const JtVec3f across =
        cross(_strips.positions[b] - _strips.positions[a], _strips.positions[c] - _strips.positions[a]);
    return std::max(-dot(across, normalOf(a, b, c)), 0.f);
}

/// Three points that lie almost on a line in the parameter plane can make a triangle that stands on the
/// surface. Then the other diagonal of the triangle and its neighbour is better.
bool Refiner::flipEdges() {
    std::vector<Index> bad, next;
    _facings.clear();
    for (const Triangle& t : _triangles) {
        _facings.push_back(facing(t.corners[0], t.corners[1], t.corners[2]));
        if (!(_facings.back() > good)) bad.push_back(Index(_facings.size()) - 1);
    }
    if (bad.empty()) return false;
    _neighbours.find();
    bool any = false;
    std::size_t patience = 1000 + 4 * _triangles.size(); // a damaged surface folds everywhere
    while (!bad.empty() && patience > bad.size()) {
        patience -= bad.size();
        next.clear();
        for (const Index t : bad)
            for (int k = 0; k < 3; ++k) {
                const Index opposite = _neighbours.opposite(t, k);
                if (_facings[t] > good || !flip(t, k)) continue;
                any = true;
                for (const Index changed : {t, opposite / 3})
                    for (int side = 0; side < 3; ++side)
                        for (const Index near : {3 * changed, _neighbours.opposite(changed, side)})
                            if (near != none && !(_facings[near / 3] > good)) next.push_back(near / 3);
                break;
            }
        std::ranges::sort(next);
        next.erase(std::unique(next.begin(), next.end()), next.end());
        bad.swap(next);
    }
    return any;
}

/// A pole has a normal for each of its samples. A triangle to a sample far along that side of the plane gets
/// one from where it is itself, in place of one that looks away.
bool Refiner::shadePoles() {
    const std::size_t before = _strips.positions.size();
    for (Triangle& t : _triangles) {
        const JtVec3f& origin = _strips.positions[t.corners[0]];
        const JtVec3f across =
            cross(_strips.positions[t.corners[1]] - origin, _strips.positions[t.corners[2]] - origin);
        for (int k = 0; k < 3; ++k) {
            const Index corner = t.corners[k];
            if (dot(across, _strips.normals[corner]) >= 0 || !isOnLoop(corner)) continue;
            const JtVec2f others =
                (_strips.params[t.corners[(k + 1) % 3]] + _strips.params[t.corners[(k + 2) % 3]]) * 0.5f;
            for (int d = 0; d < 2; ++d) {
                PVVertex<float> v;
                v.param = _strips.params[corner];
                if (std::abs(v.param[1 - d] - 0.5f) < 0.4999f) continue; // it isn't on that side
                v.param[d] = others[d];
                evaluate(v);
                const float rounding = 1e-3f * length(_places[t.corners[(k + 1) % 3]] - _places[corner]);
                if (!(length(v.position - _places[corner]) <= rounding && dot(across, v.normal) > 0))
                    continue;
                v.position = _strips.positions[corner];
                v.flags = _strips.flags[corner];
                v.sourceRef = _strips.sourceRefs[corner];
                t.corners[k] = addVertex(v);
                break;
            }
        }
    }
    return _strips.positions.size() > before;
}

/// Finds the neighbour on a side. False when the two have no other diagonal.
bool Refiner::isQuad(Index triangle, int side, Quad& q) const {
    return _neighbours.quadAt(triangle, side, q) && counterClockwise(q.a, q.d, q.c) &&
           counterClockwise(q.d, q.b, q.c);
}

/// Whether the corners across the diagonal have more than half a turn between them: then the other diagonal
/// makes better triangles.
bool Refiner::isWide(const Quad& q, const Shape& surface) const {
    const auto to = [&](Index from, Index corner) {
        const JtVec2d d = JtVec2d(_strips.params[corner]) - JtVec2d(_strips.params[from]);
        const double u = d[0] * surface.size[0], v = d[1] * surface.size[1];
        return JtVec2d(u + v * surface.cosine, v * surface.sine);
    };
    double sines[2], cosines[2];
    for (const int i : {0, 1}) {
        const JtVec2d a = to(i ? q.d : q.c, q.a), b = to(i ? q.d : q.c, q.b);
        sines[i] = std::abs(a[0] * b[1] - a[1] * b[0]);
        cosines[i] = dot(a, b);
    }
    const double whole = std::hypot(sines[0], cosines[0]) * std::hypot(sines[1], cosines[1]);
    return sines[0] * cosines[1] + cosines[0] * sines[1] < -1e-6 * whole;
}

Refiner::Shape Refiner::shapeOfSurface() const {
    Shape shape;
    for (const float u : {0.25f, 0.75f})
        for (const float v : {0.25f, 0.75f}) {
            JtVec3f p, du, dv;
            _surface.evaluateTangents(toSurface({u, v}), p, du, dv);
            shape.size += JtVec2d(length(du) * _range.width(), length(dv) * _range.height());
            shape.cosine += dot(unit(du), unit(dv)) / 4;
        }
    shape.sine = std::sqrt(std::max(1 - shape.cosine * shape.cosine, 0.));
    return shape;
}

/// Lawson's flips, which lead to the Delaunay triangulation.
void Refiner::tidyUp() {
    const Shape surface = shapeOfSurface();
    _neighbours.find();
    std::vector<Index> waiting(_triangles.size());
    std::iota(waiting.begin(), waiting.end(), 0u);
    // In rounds, or a fan would be turned over one edge at a time, again and again.
    constexpr std::size_t enough = 3'000'000;
    for (std::size_t next = 0; next < waiting.size() && next < enough; ++next) {
        const Index t = waiting[next];
        Quad quad;
        for (int k = 0; k < 3; ++k)
            if (isQuad(t, k, quad) && isWide(quad, surface)) {
                _neighbours.turnDiagonal(quad);
                waiting.insert(waiting.end(), {quad.triangle, quad.neighbour});
                break;
            }
    }
    for (Triangle& t : _triangles) std::fill_n(t.sides, 3, SideKind::Fresh);
}

/// All samples of a pole are one point. An edge to one of them may lean over a point that it passes on the
/// wrong side in space, and the neighbours that could put that right lie behind needles between the samples.
/// Whether the other diagonal takes the triangle past such a needle: the same triangle in space, with the
/// next sample.
bool Refiner::passesPole(const Quad& q) const {
    const auto at = [&](Index corner) -> const JtVec3f& { return _strips.positions[corner]; };
    if (at(q.d) != at(q.a) && at(q.d) != at(q.b)) return false;
    const float across = length(at(q.b) - at(q.a)); // the point lies over the longest side
    return across > length(at(q.c) - at(q.a)) && across > length(at(q.c) - at(q.b));
}

/// Gives a triangle and its neighbour their other diagonal if that is better.
bool Refiner::flip(Index triangle, int side) {
    Quad q;
    if (!isQuad(triangle, side, q)) return false;
    const auto [a, b, c, d] = std::array{q.a, q.b, q.c, q.d};
    const float worst = std::min(_facings[triangle], _facings[q.neighbour]);
    const float facings[] = {facing(a, d, c), facing(d, b, c)};
    // A point that lies beyond several needles has to pass one after the other. Each brings it nearer to its
    // place, though none may look better than the one before. What gains less than a thousandth may be
    // rounding, and would be turned back.
    const bool better = worst < 0 ? turnedArea(a, d, c) + turnedArea(d, b, c) <
                                        0.999f * (turnedArea(a, b, c) + turnedArea(b, a, d))
                                  : std::min(facings[0], facings[1]) > worst &&
                                        stray(c, d) < cellStray; // at a crease, normals tell little
    if (!better && !(_facings[triangle] < 0 && passesPole(q))) return false;
    _neighbours.turnDiagonal(q);
    _facings[triangle] = facings[0];
    _facings[q.neighbour] = facings[1];
    return true;
}

/// How wide a triangle is when it is turned over or stands on the surface, else 0. Nobody sees a needle that
/// is a hundred times thinner than the tolerance, as they lie along the rims of thin bodies at any number of
/// samples.
float Refiner::turnedWidth(Index triangle) const {
    if (_facings[triangle] >= upright) return 0;
    const auto [a, b, c] = _triangles[triangle].corners;
    const JtVec3f ab = _strips.positions[b] - _strips.positions[a],
                  bc = _strips.positions[c] - _strips.positions[b], ca = -ab - bc;
    const float width = length(cross(ab, bc)) / std::max({length(ab), length(bc), length(ca)});
    return width > 0.01f * _params.chordalTol() && !isTurnedByItsEdges(triangle) ? width : 0;
}

/// Whether a triangle would face the right way if all its corners lay on the surface where their parameters
/// are. Then an edge was drawn beside its curve in the plane, and more samples would lie there too.
bool Refiner::isTurnedByItsEdges(Index triangle) const {
    const auto [a, b, c] = _triangles[triangle].corners;
    const JtVec3f across = cross(_places[b] - _places[a], _places[c] - _places[a]);
    return dot(across, normalOf(a, b, c)) > upright * length(across);
}

/// Where a chord comes closest to a point that it passes on the wrong side: only a sample there is sure to
/// put that right. The middle when that lies at an end.
float footShare(const JtVec3f& from, const JtVec3f& to, const JtVec3f& point) {
    const JtVec3f way = to - from;
    const float share = dot(point - from, way) / dot(way, way);
    return share > 0.01f && share < 0.99f ? share : 0.5f;
}

/// Lists the chords of the border beside triangles that are turned over, and answers how wide these are.
float Refiner::listCoarseChords(std::vector<BorderChord>& coarse) {
    float widest = 0;
    for (Index i = 0; i < _triangles.size(); ++i) {
        const float width = turnedWidth(i);
        if (!(width > 0)) continue;
        widest = std::max(widest, width);
        const Triangle& t = _triangles[i];
        // A chord around a thin rim ends where the surface looks the other way. More samples along the rim,
        // on a longer side, would leave that as it is.
        std::pair<bool, float> worst;
        BorderChord chord;
        for (int k = 0; k < 3; ++k) {
            const Index a = t.corners[k], b = t.corners[(k + 1) % 3];
            const std::pair each(dot(_strips.normals[a], _strips.normals[b]) < 0,
                                 length(_strips.positions[b] - _strips.positions[a]));
            if (_neighbours.opposite(i, k) != none || isOnLoop(a) != isOnLoop(b) || each <= worst) continue;
            worst = each;
            chord = {{_strips.sourceRefs[a], _strips.sourceRefs[b]},
                     footShare(_strips.positions[a], _strips.positions[b],
                               _strips.positions[t.corners[(k + 2) % 3]])};
        }
        const bool any = worst.second > 0;
        if (any) coarse.push_back(chord);
        for (Index corner : t.corners)
            if (!any && isOnLoop(corner))
                coarse.push_back({{_strips.sourceRefs[corner], _strips.sourceRefs[corner]}});
    }
    return widest;
}

/// The place on the surface under a point, from one nearby.
JtVec2f Refiner::footOf(const JtVec3f& point, JtVec2f place) const {
    for (int step = 0; step < 4; ++step) {
        JtVec3f p, du, dv;
        _surface.evaluateTangents(toSurface(place), p, du, dv);
        du *= _range.width(), dv *= _range.height();
        const float uu = dot(du, du), uv = dot(du, dv), vv = dot(dv, dv), det = uu * vv - uv * uv;
        if (!(det > 1e-6f * uu * vv)) break;
        const float u = dot(point - p, du), v = dot(point - p, dv);
        const JtVec2f way = JtVec2f(vv * u - uv * v, uu * v - uv * u) * (1 / det);
        if (!(dot(way, way) < 1)) break; // out of the unit square
        place += way;
        for (int d = 0; d < 2; ++d) place[d] = std::clamp(place[d], 0.f, 1.f);
    }
    return place;
}

/// The middle of an edge, or where a crease crosses it. Towards a narrow side of the parameter plane, as at
/// the tip of a cone, the straight way keeps its place along that side, all the more the narrower it is. A
/// pole has no width at all.
JtVec2f Refiner::middleOf(Index a, Index b) const {
    const JtVec2f ends[] = {_strips.params[a], _strips.params[b]};
    if (const auto crease = creaseBetween(a, b)) return ends[0] + (ends[1] - ends[0]) * *crease;
    JtVec2f middle = (ends[0] + ends[1]) * 0.5f;
    if (_straightInSpace) return footOf((_places[a] + _places[b]) * 0.5f, middle);
    for (int end = 0; end < 2; ++end)
        for (int d = 0; d < 2; ++d) {
            const bool onSide = std::abs(ends[end][1 - d] - 0.5f) >= 0.4999f; // of the unit square
            if (!onSide || ends[0][d] == ends[1][d] || std::abs(ends[0][1 - d] - ends[1][1 - d]) <= 1e-4f)
                continue;
            const auto width = [&](int of) {
                JtVec3f p, along[2];
                _surface.evaluateTangents(toSurface(ends[of]), p, along[0], along[1]);
                return length(along[d]);
            };
            const float here = width(end), there = width(1 - end);
            if (here < 0.25f * there)
                middle[d] = (here * ends[end][d] + there * ends[1 - end][d]) / (here + there);
        }
    return middle;
}

/// How far the surface strays from an edge in the middle, or where a crease crosses it, as a part of what its
/// ends were sampled for. Without a chordal tolerance, the sag of an arc that turns by the angular one
/// counts, which is an eighth of chord times angle.
float Refiner::stray(Index a, Index b) const {
    const JtVec3f &from = _places[a], d = _places[b] - from;
    const float squared = dot(d, d);
    if (!(squared > 0)) return 0;
    float allowed = _params.chordalTol() > 0 ? _params.chordalTol() : std::numeric_limits<float>::max();
    if (_params.angularTol() > 0) allowed = std::min(allowed, std::sqrt(squared) * _params.angularTol() / 8);
    allowed = std::max(allowed, _context.currentFaceRounding); // the shortest edges can't do better
    // Only the distance across the surface counts: near a pole, the middles of edge and parameters lie far
    // apart along it.
    const auto offAt = [&](const JtVec2f& place, float share) {
        JtVec3f p, normal;
        _surface.evaluateNormal(toSurface(place), p, normal);
        return dot(p - from - d * share, normal) / allowed;
    };
    const auto quarterAt = [&](float share) {
        return offAt(_strips.params[a] + (_strips.params[b] - _strips.params[a]) * share, share);
    };
    const bool alone = _kind == StripsKind::Alone;
    float most = std::abs(offAt(middleOf(a, b), creaseBetween(a, b).value_or(0.5f)));
    if (alone && _params.lengthTol() > 0)
        most = std::max(most, mostStray * std::sqrt(squared) / _params.lengthTol());
    // A wave as long as the edge crosses it in the middle.
    const float early = quarterAt(0.25f), late = quarterAt(0.75f);
    if (alone || early * late < 0) most = std::max({most, std::abs(early), std::abs(late)});
    return most;
}

Index Refiner::addMiddle(Index a, Index b) {
    PVVertex<float> v;
    v.param = middleOf(a, b);
    evaluate(v);
    const JtVec2f uv = toSurface(v.param);
    v.sourceRef = PVSourceRef::inside(uv[0], uv[1]);
    v.sourceRef.id = std::int32_t(_context.currentFace | 0x80000000u);
    return addVertex(v);
}

/// Fills in what follows from the place in the plane.
void Refiner::evaluate(PVVertex<float>& v) const {
    const JtVec2f uv = toSurface(v.param);
    _surface.evaluateTangentsNormal(uv, v.position, v.derivU, v.derivV, v.normal);
    if (_context.currentFaceReversed) v.normal = -v.normal;
    v.texCoord = {(uv[0] - _surfaceRange.min[0]) / _surfaceRange.width(),
                  (uv[1] - _surfaceRange.min[1]) / _surfaceRange.height()};
}

Index Refiner::addVertex(const PVVertex<float>& v) {
    const std::size_t i = _strips.positions.size();
    _strips.resizeVertices(i + 1);
    _strips.setVertex(i, v);
    _places.push_back(v.position);
    return Index(i);
}

void Refiner::split(const Triangle& t, const std::array<Index, 3>& m, std::vector<Triangle>& out) const {
    const auto add = [&](Index a, Index b, Index c, SideKind ab, SideKind bc, SideKind ca) {
        out.push_back({{a, b, c}, {ab, bc, ca}});
    };
    constexpr SideKind fresh = SideKind::Fresh;
    const int parts = int(m[0] != none) + int(m[1] != none) + int(m[2] != none);
    int k = 0; // turns the triangle so that the sides with a middle come first
    while (parts > 0 && parts < 3 && !(m[k] != none && (parts == 1 || m[(k + 1) % 3] != none))) ++k;
    const Index a = t.corners[k], b = t.corners[(k + 1) % 3], c = t.corners[(k + 2) % 3];
    const Index ab = m[k], bc = m[(k + 1) % 3], ca = m[(k + 2) % 3];
    const SideKind sideBC = t.sides[(k + 1) % 3], sideCA = t.sides[(k + 2) % 3];
    if (parts == 0) {
        out.push_back(t);
    } else if (parts == 1) {
        add(a, ab, c, fresh, fresh, sideCA);
        add(ab, b, c, fresh, sideBC, fresh);
    } else if (parts == 2) { // the shorter diagonal of what is left when the corner b is cut off
        add(ab, b, bc, fresh, fresh, fresh);
        const auto apart = [&](Index i, Index j) {
            return length(_strips.positions[i] - _strips.positions[j]);
        };
        if (apart(ab, c) < apart(a, bc)) {
            add(a, ab, c, fresh, fresh, sideCA);
            add(ab, bc, c, fresh, fresh, fresh);
        } else {
            add(a, ab, bc, fresh, fresh, fresh);
            add(a, bc, c, fresh, fresh, sideCA);
        }
    } else {
        add(a, ab, ca, fresh, fresh, fresh);
        add(ab, b, bc, fresh, fresh, fresh);
        add(bc, c, ca, fresh, fresh, fresh);
        add(ab, bc, ca, fresh, fresh, fresh);
    }
}

void Refiner::writeStrips() {
    _strips.indices.clear();
    _strips.ends.assign(1, 0);
    StripWriter writer(_strips.ends, _strips.indices, false);
    for (const Triangle& t : _triangles) writer.triangle(t.corners[0], t.corners[1], t.corners[2]);
}

} // namespace

float refineStrips(PVStrips& strips, const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
                   const Creases& creases, const JtBrepTessParams& params,
                   const JtParaTessCntxThread& context, StripsKind kind, std::vector<BorderChord>& coarse) {
    return Refiner(strips, surface, range, creases, params, context, kind).run(coarse);
}

} // namespace quill
