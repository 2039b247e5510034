#include <quill/JtBrep/polygons/PVTriangulate.h>

#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/JtBrep/tessellation/LinePartners.h>

#include <numeric>

// Splits a polygon again and again along the diagonal that fits the surface best, until triangles are left.

namespace {

using quill::classifyTriangle2d;
using quill::Turn;

constexpr double epsilon = 1e-6; // well above what floats lose in the unit square
constexpr std::uint8_t straight = 0x80;
constexpr double huge = 1e38;
constexpr double tiny = 1e-38; // in place of a length of 0: what is divided by it stays a number

/// The mark of a ring place: 0 where the polygon is convex, else 1, with the top bit where it runs straight
/// on.
std::uint8_t markOf(Turn turn) {
    switch (turn) {
    case Turn::Left:
        return 0;
    case Turn::Straight:
        return straight | 1;
    default:
        return 1;
    }
}

double crossOfVectors(const JtVec2d& a, const JtVec2d& b) { return a[0] * b[1] - a[1] * b[0]; }

template <class T> class Splitter {
  public:
    Splitter(const PVPolygon<T>& polygon, const PVPgonEdgeErrFtor<T>& edgeError,
             JtParaTessCntxThread& context)
        : _polygon(polygon), _edgeError(edgeError), _context(context),
          _size(std::max(double(polygon.box.diagonal()), tiny)) {}

    /// Answers the share of the polygon that was filled without regard to the surface.
    double run(int count);

  private:
    enum class Search { Preferred, Reflex, Widest, Any };
    struct Diagonal {
        int apex = -1, target = -1;
        explicit operator bool() const { return apex >= 0; }
    };
    struct Corner { // unit directions to the neighbours
        JtVec2d toPrevious, toNext;
    };

    const PVVertex<T>& vertex(int place) const { return _polygon.vertices[_ring[place]]; }
    JtVec2d param(int place) const { return JtVec2d(vertex(place).param); }
    int before(int place) const { return place > 0 ? place - 1 : _count - 1; }
    int after(int place) const { return place + 1 < _count ? place + 1 : 0; }
    Corner corner(int place) const {
        const JtVec2d p = param(place);
        return {unit(param(before(place)) - p), unit(param(after(place)) - p)};
    }

    void emitStrip(int first);
    void emitRest();
    double area() const;
    bool emitConvex();
    Diagonal chooseDiagonal(int depth);
    bool tryPartners();
    bool tryReflex();
    bool tryWidest();
    bool tryAny();
    bool tryTargets(int apex, int from, int to, Search search);
    bool tryTargets(int apex, Search search) { return tryTargets(apex, 0, _count - 1, search); }
    static bool pointsOut(const JtVec2d& direction, const Corner& corner);
    using Candidate = JtParaTessCntxThread::Candidate;
    bool measure(int apex, const Corner& corner, Search search, Candidate& candidate) const;
    bool crosses(int apex, int target);
    void split(const Diagonal& diagonal, int start);

    const PVPolygon<T>& _polygon;
    const PVPgonEdgeErrFtor<T>& _edgeError;
    JtParaTessCntxThread& _context;
    const double _size;

    // The polygon in hand: a stretch of the ring.
    int* _ring = nullptr;
    std::uint8_t* _marks = nullptr;
    int _count = 0;
    bool _convex = false;

    // What the search has found in it.
    Diagonal _chosen, _blocked;

    // How many diagonals were measured, and a share of the edges that they were held against. Sound polygons
    // take a dozen a vertex, seldom fifty. When many more didn't do, the best ones are looked for no longer,
    // and at last a polygon that lies across itself is given up.
    long _measured = 0, _patience = 0;
    double _rest = 0; // the area of what had no diagonal
};

template <class T> double Splitter<T>::run(int count) {
    auto& scratch = _context.scratch;
    scratch.places.assign(_polygon.vertices.size(), 0);
    scratch.pending.assign(1, {0, count});
    _patience = 100L * count;
    while (!scratch.pending.empty()) {
        const auto [start, n] = scratch.pending.back();
        scratch.pending.pop_back();
        _ring = scratch.ring.data() + start;
        _marks = scratch.flags.data() + start;
        _count = n;
        if (_count < 3) continue;
        if (_count == 3) {
            emitStrip(1);
            continue;
        }
        // Slivers at the end of a long search still belong to the face. fills() tells whether more was left.
        if (_measured >= (_context.onlyGood ? 1 : 2) * _patience) {
            emitRest();
            continue;
        }
        const int depth = pvFindFlagRun(_marks, _count);
        if (_context.convexShortcut && emitConvex()) continue;
        if (const Diagonal diagonal = chooseDiagonal(depth))
            split(diagonal, start);
        else
            emitRest();
    }
    return _rest / std::max(std::abs(double(_polygon.signedArea())), tiny);
}

template <class T> double Splitter<T>::area() const {
    double twice = 0;
    for (int i = 2; i < _count; ++i)
        twice += quill::crossOf(vertex(0).param, vertex(i - 1).param, vertex(i).param);
    return std::abs(twice) / 2;
}

/// The whole polygon as one strip, which starts with the edge that ends at `first`.
template <class T> void Splitter<T>::emitStrip(int first) {
    std::vector<std::uint32_t>&indices = _context.strips.indices, &ends = _context.strips.ends;
    int back = before(first), on = first;
    for (int i = 0; i < _count; ++i) {
        indices.push_back(std::uint32_t(_ring[i % 2 ? on : back]));
        if (i % 2)
            on = after(on);
        else
            back = before(back);
    }
    ends.push_back(ends.back() + std::uint32_t(_count));
}

/// What has no diagonal. Turning a strip over gives it the other diagonals, which only a convex one can bear.
template <class T> void Splitter<T>::emitRest() {
    _rest += area();
    emitStrip(0);
    if (!_context.currentFaceReversed) return;
    std::vector<std::uint32_t>&indices = _context.strips.indices, &ends = _context.strips.ends;
    const std::vector<std::uint32_t> strip(indices.end() - _count, indices.end());
    ends.pop_back();
    indices.resize(ends.back());
    for (int i = 0; i + 2 < _count; ++i) {
        indices.insert(indices.end(), {strip[i + i % 2], strip[i + 1 - i % 2], strip[i + 2]});
        ends.push_back(ends.back() + 3);
    }
}

template <class T> bool Splitter<T>::emitConvex() {
    for (int i = 0; i < _count; ++i)
        if (_marks[i] || !(dot(vertex(i).normal, vertex(0).normal) >= T(0.999999))) // a tenth of a degree
            return false;
    emitStrip(1);
    return true;
}

template <class T> typename Splitter<T>::Diagonal Splitter<T>::chooseDiagonal(int depth) {
    _chosen = _blocked = {};
    _convex = std::none_of(_marks, _marks + _count, [](std::uint8_t m) { return m && !(m & straight); });
    // Each try walks the whole ring; a long one is split in another way until its parts are short.
    if (_count < 1000 && tryPartners()) return _chosen;
    if (_measured < _patience && (depth > 0 ? tryReflex() : tryWidest())) return _chosen;
    // Nothing is good enough. Any diagonal inside the polygon is better than triangles that overlap.
    if (tryAny()) return _chosen;
    return _blocked;
}

template <class T> bool Splitter<T>::tryPartners() {
    std::vector<int>& places = _context.scratch.places;
    for (int i = 0; i < _count; ++i) places[_ring[i]] = i;
    for (int i = _count - 1; i >= 0; --i) {
        auto& [along, across] = _context.scratch.partners[_ring[i]];
        while (along >= 0 || across >= 0) {
            int& partner = along >= 0 ? along : across;
            const int place = places[partner];
            if (place >= _count || _ring[place] != partner) break;
            partner = -1;
            if (tryTargets(i, place, place, Search::Preferred)) return true;
        }
    }
    return false;
}

/// From the vertices deepest in reflex stretches outwards; those on straight lines only when nothing else
/// will do.
template <class T> bool Splitter<T>::tryReflex() {
    std::vector<std::pair<int, int>>& deepest =
        _context.scratch.deepest; // depth and place, the first place on top
    for (const int line : {0, int(straight)}) {
        deepest.clear();
        for (int i = 0; i < _count; ++i)
            if (_marks[i] && (_marks[i] & straight) == line) deepest.emplace_back(_marks[i] & ~straight, -i);
        std::make_heap(deepest.begin(), deepest.end());
        while (!deepest.empty()) {
            std::pop_heap(deepest.begin(), deepest.end());
            const int apex = -deepest.back().second;
            deepest.pop_back();
            if (tryTargets(apex, Search::Reflex)) return true;
        }
    }
    return false;
}

template <class T> bool Splitter<T>::tryWidest() {
    int widest = 0;
    double least = huge;
    for (int i = 0; i < _count; ++i) {
        const Corner c = corner(i);
        const double cosine = dot(c.toPrevious, c.toNext);
        if (cosine < least) {
            least = cosine;
            widest = i;
        }
    }
    return tryTargets(widest, Search::Widest);
}

template <class T> bool Splitter<T>::tryAny() {
    for (int i = 0; i < _count; ++i)
        if (tryTargets(i, Search::Any)) return true;
    return false;
}

/// Whether a direction leads out of the polygon at a corner.
template <class T> bool Splitter<T>::pointsOut(const JtVec2d& d, const Corner& c) {
    const bool rightOfNext = crossOfVectors(d, c.toNext) > -epsilon;
    const bool leftOfPrevious = crossOfVectors(c.toPrevious, d) > -epsilon;
    const bool convex = crossOfVectors(c.toPrevious, c.toNext) < epsilon;
    return (rightOfNext && (leftOfPrevious || convex)) || (leftOfPrevious && convex);
}

/// How far the tangent plane at `from`, followed to `to`, strays from the straight line between them.
template <class T> double strayOfTangent(const PVVertex<T>& from, const JtVec2d& d, const JtVec3d& chord) {
    const JtVec3d e = JtVec3d(from.derivU) * d[0] + JtVec3d(from.derivV) * d[1];
    const double along = dot(e, chord);
    return std::sqrt(std::abs(dot(e, e) - along * along));
}

/// Looks for the best diagonal from `apex` to the places between `from` and `to`. Short ones come first, and
/// are measured only when it is their turn: mostly one of the first few will do.
template <class T> bool Splitter<T>::tryTargets(int apex, int from, int to, Search search) {
    if (_measured >= 2 * _patience) return false;
    const JtVec3<T>& position = vertex(apex).position;
    // Length decides only between diagonals that fit alike: all the way across weighs as much as a thousandth
    // of the tolerance.
    const double scale = 0.001 / (_size * _size);
    std::vector<Candidate>& heap = _context.scratch.candidates;
    heap.clear();
    for (int j = from; j <= to; ++j) {
        if (j == apex || j == before(apex) || j == after(apex)) continue;
        const JtVec3<T> chord = vertex(j).position - position;
        heap.push_back({scale * dot(chord, chord), j, false});
    }
    const auto worse = [](const Candidate& a, const Candidate& b) {
        return a.score != b.score ? a.score > b.score : a.target < b.target;
    };
    std::make_heap(heap.begin(), heap.end(), worse);
    const Corner corner = this->corner(apex);
    while (!heap.empty()) {
        std::pop_heap(heap.begin(), heap.end(), worse);
        Candidate& best = heap.back();
        if (!best.measured) {
            best.measured = true;
            ++_measured;
            if (measure(apex, corner, search, best))
                std::push_heap(heap.begin(), heap.end(), worse);
            else
                heap.pop_back();
            continue;
        }
        const Diagonal diagonal{apex, best.target};
        if (search == Search::Widest || _convex || !crosses(apex, best.target)) {
            _chosen = diagonal;
            return true;
        }
        if (!_blocked) _blocked = diagonal;
        heap.pop_back();
    }
    return false;
}

/// Adds to the score of a diagonal how far it strays from the surface. False for one that leads outside or is
/// too bad.
template <class T>
bool Splitter<T>::measure(int apex, const Corner& atA, Search search, Candidate& candidate) const {
    const PVVertex<T>&a = vertex(apex), &b = vertex(candidate.target);
    const JtVec2d d = JtVec2d(b.param) - JtVec2d(a.param);
    const double distance = length(d);
    if (!(distance >= epsilon)) return false;
    const JtVec2d direction = d * (1 / distance);
    const bool folded = std::abs(crossOfVectors(atA.toPrevious, atA.toNext)) < epsilon &&
                        dot(atA.toPrevious, atA.toNext) > epsilon;
    if ((!folded && pointsOut(direction, atA)) || pointsOut(-direction, corner(candidate.target)))
        return false;
    if (search == Search::Any) return std::isfinite(candidate.score);

    const JtVec3d chord = JtVec3d(b.position) - JtVec3d(a.position);
    const JtVec3d along = chord * (1 / std::max(length(chord), tiny));
    // A tangent plane that ends half the polygon away says that the surface turns back in between.
    if (!(std::max(strayOfTangent(a, d, along), strayOfTangent(b, d, along)) < 0.5 * _size)) return false;
    const double tilt =
        std::max({std::abs(dot(JtVec3d(b.normal), along)), std::abs(dot(JtVec3d(a.normal), along)),
                  1 - std::abs(double(dot(a.normal, b.normal)))});
    if (tilt * tilt >= 0.01) // leans six degrees against the surface
        candidate.score += tilt * tilt;

    std::pair<T, T> strays;
    _edgeError(strays, _polygon, _ring[apex], _ring[candidate.target]);
    const auto [deviation, stretch] = strays;
    if (search == Search::Preferred && !(deviation <= 1 && stretch < 3)) return false;
    // Within the tolerance the shorter one is better: a long one may stray elsewhere than in its middle. One
    // that is too long needs no penalty, since short ones come first.
    if (deviation > 1) candidate.score += deviation;
    return deviation < 5; // later splits of the edges mend that much
}

template <class T> bool Splitter<T>::crosses(int apex, int target) {
    const JtVec2<T>&a = vertex(apex).param, &b = vertex(target).param;
    if (_count >= 16) { // shorter rings are walked sooner than the tree
        const std::uint64_t before = _context.edgeInfo.tests();
        const bool hit = _context.edgeInfo.querySegment(a, b);
        _measured += long(_context.edgeInfo.tests() - before) / 8;
        return hit;
    }
    for (int i = 0, previous = _count - 1; i < _count; previous = i++) {
        const JtVec2<T>& v = vertex(i).param;
        if (quill::segmentsCross(vertex(previous).param, v, a, b) ||
            classifyTriangle2d(a, v, b) == Turn::Straight)
            return true;
    }
    return false;
}

/// Leaves the two halves where the polygon lay, and what was added behind it.
template <class T> void Splitter<T>::split(const Diagonal& diagonal, int start) {
    const auto [a, j] = diagonal;
    std::rotate(_ring, _ring + a, _ring + _count);
    std::rotate(_marks, _marks + a, _marks + _count);
    const int target = a < j ? j - a : j + _count - a;
    _ring[_count] = _ring[0];
    _ring[_count + 1] = _ring[target];
    const auto mark = [&](int previous, int at, int next) {
        _marks[at] = markOf(classifyTriangle2d(vertex(previous).param, vertex(at).param, vertex(next).param));
    };
    mark(target - 1, target, 0);
    mark(target, 0, 1);
    mark(_count - 1, _count, _count + 1);
    mark(_count, _count + 1, target + 1);
    _context.scratch.pending.emplace_back(start, target + 1);
    _context.scratch.pending.emplace_back(start + target + 1, _count - target + 1);
}

/// Whether the triangles lie side by side: if they do, they have the area of the polygon.
template <class T> bool fills(const PVStrips& strips, const PVPolygon<T>& polygon) {
    double covered = 0;
    for (std::size_t s = 1; s < strips.ends.size(); ++s)
        for (std::uint32_t i = strips.ends[s - 1]; i + 2 < strips.ends[s]; ++i) {
            const std::uint32_t* t = &strips.indices[i];
            covered += std::abs(quill::crossOf(polygon.vertices[t[0]].param, polygon.vertices[t[1]].param,
                                               polygon.vertices[t[2]].param)) /
                       2;
        }
    const double area = std::abs(double(polygon.signedArea()));
    return std::abs(covered - area) <= 1e-3 * area; // slivers and rounding; an overlap covers far more
}

/// Hands the strips and vertices of a polygon over.
template <class T> void output(const PVPolygon<T>& polygon, JtParaTessCntxThread& context) {
    PVStrips& strips = context.strips;
    strips.resizeVertices(polygon.vertices.size());
    for (std::size_t i = 0; i < polygon.vertices.size(); ++i) strips.setVertex(i, polygon.vertices[i]);
    if (context.currentFaceReversed) strips.turnOver();
    context.flushPrimitives();
}

} // namespace

int pvFindFlagRun(std::uint8_t* marks, int count) {
    const int first = int(std::find(marks, marks + count, 0) - marks);
    if (first >= count) return 0;
    const auto wrapped = [&](int i) { return i < count ? i : i - count; };
    int longest = 0;
    for (int from = first, to = first; from < first + count; from = to) { // between unmarked places
        do ++to;
        while (marks[wrapped(to)]);
        const int half = (to - from) / 2;
        for (int k = 1; k <= half; ++k)
            for (int place : {wrapped(from + k), wrapped(to - k)})
                marks[place] = std::uint8_t((marks[place] & straight) | std::min(k, 127));
        longest = std::max(longest, half);
    }
    return longest;
}

template <class T>
bool pvpolygonTriangulate(const PVPolygon<T>& polygon, JtParaTessCntxThread& context, int mode) {
    if (!context.strips.consistent()) return Jt::rethrowError();
    auto& scratch = context.scratch;
    int n = polygon.count();
    scratch.ring.resize(3 * n + 2);
    scratch.flags.resize(3 * n + 2);
    const auto ring = scratch.ring.begin();
    std::iota(ring, ring + n, 0);
    if (polygon.reversed) std::reverse(ring, ring + n);

    const auto turnAt = [&](int place) {
        const auto at = [&](int i) -> const JtVec2<T>& { return polygon.vertices[ring[i]].param; };
        return classifyTriangle2d(at((place + n - 1) % n), at(place), at((place + 1) % n));
    };
    if (mode == 1)
        for (int i = 0; i < n && n > 3;) {
            const Turn turn = turnAt(i);
            if (turn == Turn::Straight || turn == Turn::Back)
                std::copy(ring + i + 1, ring + n--, ring + i);
            else
                ++i;
        }
    for (int i = 0; i < n; ++i) scratch.flags[i] = markOf(turnAt(i));
    const PVDefPgonEdgeErrFtor<T> anyDiagonal;
    const PVPgonEdgeErrFtor<T>& edgeError = polygon.edgeError ? *polygon.edgeError : anyDiagonal;
    quill::LinePartners<T>(polygon, edgeError, scratch.partners);
    const double rest = Splitter<T>(polygon, edgeError, context).run(n);
    const bool filled = (!context.onlyGood || rest < 1e-3) && fills(context.strips, polygon);
    output(polygon, context);
    return filled;
}
template bool pvpolygonTriangulate(const PVPolygon<float>&, JtParaTessCntxThread&, int);
template bool pvpolygonTriangulate(const PVPolygon<double>&, JtParaTessCntxThread&, int);
