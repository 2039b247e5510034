/*
 * Triangulates a region with holes by a sweep from top to bottom. The constructor puts the points
 * of all loops into one array, ranks them and notes what the boundary does at each. addDiagonals
 * then walks them by rank and adds diagonals wherever the region would split or merge; emitPieces
 * follows edges and diagonals round each piece and emitPiece cuts it into triangles. Each step
 * relies on the one before. Failure shows as false, mostly because the loops cross or lie wrongly,
 * and the caller can then try the other sweep direction.
 */
#include <quill/JtBrep/polygons/PVMonotone.h>

#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/JtBrep/tessellation/StripWriter.h>

#include <numeric>
#include <set>

// Cuts the region into pieces that are monotone in the sweep direction, and those into triangles; after de
// Berg, Cheong, van Kreveld and Overmars, Computational Geometry, chapter 3.

namespace {

using quill::crossOf;

/// What the boundary does where the sweep, coming from above, meets a point.
enum class Kind { Start, End, Split, Merge, Up, Down };

// The points of all loops share one array, and previous and next are indexes into it.
struct Point {
    JtVec2d at;
    PVLoopPoint source;
    int previous, next; // with the inside on the left
    int rank = 0;       // in sweep order
    Kind kind = Kind::Start;
    int firstWay = -1; // the edges and diagonals that leave it, a list through Sweep::ways
};

// Made for a single run: the diagonals and the marks on the ways stay behind.
class Sweep {
  public:
    template <class T> Sweep(const PVLoops<T>& loops, int mode);

    bool run(quill::StripWriter& strips) { return addDiagonals() && emitPieces(strips); }
    const PVLoopPoint& source(std::uint32_t i) const { return points[i].source; }

  private:
    struct Way {
        int to;
        int nextWay;
        bool taken = false;
    };
    struct OpenEdge { // runs down from `upper`, with the region on its right-hand side in the plane
        int upper;
        // Can change inside the set because the order doesn't depend on it.
        mutable int helper; // the lowest point so far that sees the edge
    };
    struct FromLeft {
        const Sweep& sweep;
        using is_transparent = void;
        bool operator()(const OpenEdge& a, const OpenEdge& b) const;
        bool operator()(int point, const OpenEdge& edge) const { return sweep.side(edge, point) < 0; }
    };
    using OpenEdges = std::multiset<OpenEdge, FromLeft>;

    bool before(int a, int b) const { return points[a].rank < points[b].rank; }
    bool leftTurn(int a, int b, int c) const { return crossOf(points[a].at, points[b].at, points[c].at) > 0; }
    void rankPoints();
    void classify();
    void addWay(int from, int to) {
        ways.push_back({to, points[from].firstWay});
        points[from].firstWay = int(ways.size()) - 1;
    }
    void diagonal(int a, int b) {
        addWay(a, b);
        addWay(b, a);
    }
    double side(const OpenEdge& edge, int i) const { // negative on the left of it in the plane
        return crossOf(points[edge.upper].at, points[points[edge.upper].next].at, points[i].at);
    }
    bool addDiagonals();
    bool close(int i);
    bool handOver(int i);
    double turnMeasure(int a, int b, int c) const;
    int nextWay(int from, int at) const;
    bool emitPieces(quill::StripWriter& strips);
    bool emitPiece(quill::StripWriter& strips);

    std::vector<Point> points;
    std::vector<int> order;
    std::vector<Way> ways;
    // The comparison holds a reference to this very object, so a Sweep must not be copied or
    // moved.
    OpenEdges open{FromLeft{*this}};
    std::vector<OpenEdges::iterator> places; // by the upper point; the end where none is open
    std::vector<int> piece, falling, rising, stack;
};

template <class T> Sweep::Sweep(const PVLoops<T>& loops, int mode) {
    std::size_t total = 0;
    for (const auto& loop : loops) total += loop.size();
    points.reserve(total);
    for (std::uint32_t l = 0; l < loops.size(); ++l) {
        const auto& loop = loops[l];
        const int first = int(points.size()), n = int(loop.size());
        double area = 0;
        for (int i = 0; i < n; ++i) {
            area += crossOf(loop[0], loop[i], loop[(i + 1) % n]);
            const JtVec2d at(loop[i]);
            // Mode 1 turns the plane by a quarter, (x, y) to (y, -x), and so sweeps from small x
            // to large. Being a rotation, it leaves the sense of the loops as it was.
            points.push_back({mode == 1 ? JtVec2d(at[1], -at[0]) : at,
                              {l, std::uint32_t(i)},
                              first + (i + n - 1) % n,
                              first + (i + 1) % n});
        }
        // Loops may come in either sense. Swapping the links puts the inside on the left without
        // moving points, so source still names the caller's indexes.
        if ((area > 0) != (l == 0)) // the boundary runs counter-clockwise, holes clockwise
            for (int i = first; i < first + n; ++i) std::swap(points[i].previous, points[i].next);
    }
    rankPoints();
    classify();
}

void Sweep::rankPoints() {
    order.resize(points.size());
    std::iota(order.begin(), order.end(), 0);
    // No two points rank equal: at the same height the left one comes first, and of coinciding
    // ones that with the lower index. A level edge thus counts as falling to the right.
    std::sort(order.begin(), order.end(), [&](int a, int b) {
        const JtVec2d &p = points[a].at, &q = points[b].at;
        if (p[1] != q[1]) return p[1] > q[1];
        return p[0] != q[0] ? p[0] < q[0] : a < b;
    });
    for (std::size_t i = 0; i < order.size(); ++i) points[order[i]].rank = int(i);
}

void Sweep::classify() {
    ways.reserve(3 * points.size());
    for (int i = 0; i < int(points.size()); ++i) {
        Point& p = points[i];
        // With one neighbour above and one below the boundary passes through. With both on one
        // side the turn decides: both below is Start for a left turn and Split otherwise, both
        // above is End or Merge.
        const bool fromAbove = before(p.previous, i), toAbove = before(p.next, i);
        if (fromAbove != toAbove)
            p.kind = toAbove ? Kind::Up : Kind::Down;
        else if (leftTurn(p.previous, i, p.next))
            p.kind = toAbove ? Kind::End : Kind::Start;
        else
            p.kind = toAbove ? Kind::Merge : Kind::Split;
        // A boundary edge gets one way, with the inside on its left. Diagonals get two, as there
        // is a piece on either side.
        addWay(i, p.next);
    }
}

/// As the sweep meets them. The one that was opened later lies on one side of the other.
bool Sweep::FromLeft::operator()(const OpenEdge& a, const OpenEdge& b) const {
    const auto isLeft = [&](const OpenEdge& edge, const OpenEdge& other) {
        const double atUpper = sweep.side(other, edge.upper);
        return atUpper != 0 ? atUpper < 0 : sweep.side(other, sweep.points[edge.upper].next) < 0;
    };
    // The upper point of the later edge is tested against the earlier one, which was already open
    // at that height. The other way round, the point could lie far above the edge. If it lies on
    // the line, as when both edges start there, the lower end decides.
    return sweep.before(a.upper, b.upper) ? !isLeft(b, a) : isLeft(a, b);
}

/// Ends the edge that comes down to the point.
bool Sweep::close(int i) {
    OpenEdges::iterator& edge = places[points[i].previous];
    if (edge == open.end()) return false;
    // A merge point needs a diagonal to something below it, and the next point that ends its edge
    // or takes over as helper is the one that sees it.
    if (points[edge->helper].kind == Kind::Merge) diagonal(i, edge->helper);
    open.erase(edge);
    edge = open.end();
    return true;
}

/// Makes the point the helper of the nearest open edge on its left.
bool Sweep::handOver(int i) {
    // Finds the first edge that has the point on its left; the one before it is the neighbour
    // wanted.
    auto edge = open.upper_bound(i);
    if (edge == open.begin()) return false;
    --edge;
    if (points[i].kind == Kind::Split || points[edge->helper].kind == Kind::Merge) diagonal(i, edge->helper);
    edge->helper = i;
    return true;
}

bool Sweep::addDiagonals() {
    places.assign(points.size(), open.end());
    for (int i : order) {
        const Kind kind = points[i].kind;
        // The order of these three lines matters. The edge that ends here must be gone before the
        // left neighbour is looked up, and the one that starts here must not be there yet, or the
        // point would find its own edge.
        if ((kind == Kind::End || kind == Kind::Merge || kind == Kind::Down) && !close(i)) return false;
        if ((kind == Kind::Split || kind == Kind::Merge || kind == Kind::Up) && !handOver(i)) return false;
        if (kind == Kind::Start || kind == Kind::Split || kind == Kind::Down) places[i] = open.insert({i, i});
    }
    return open.empty();
}

/// From -2 for turning back on the right to 2 for turning back on the left.
double Sweep::turnMeasure(int a, int b, int c) const {
    const JtVec2d in = unit(points[b].at - points[a].at), out = unit(points[c].at - points[b].at);
    // Grows with the angle without computing it: 0 for straight on, 1 for a right angle, 2 for
    // turning back.
    const double bend = 1 - dot(in, out);
    return in[0] * out[1] - in[1] * out[0] > 0 ? bend : -bend;
}

/// The way that keeps closest to the inside of the piece whose edge led from `from` to `at`.
int Sweep::nextWay(int from, int at) const {
    int best = -1;
    double most = 0;
    for (int w = points[at].firstWay; w >= 0; w = ways[w].nextWay) {
        if (ways[w].taken || ways[w].to == from) continue;
        // The inside is on the left, so the sharpest left turn stays in the same piece, and a
        // milder one would cross into the neighbour's.
        const double turn = turnMeasure(from, at, ways[w].to);
        if (best < 0 || turn > most) {
            best = w;
            most = turn;
        }
    }
    return best;
}

bool Sweep::emitPieces(quill::StripWriter& strips) {
    bool all = true;
    // Going by rank makes the start the highest point of its piece: had the piece a higher one,
    // its ways would have been taken from there. The marks keep a piece from being emitted twice.
    for (int start : order)
        for (int first = points[start].firstWay; first >= 0; first = ways[first].nextWay) {
            if (ways[first].taken) continue;
            piece.assign(1, start);
            int way = first;
            for (int from = start; ways[way].to != start;) {
                ways[way].taken = true;
                const int at = ways[way].to;
                piece.push_back(at);
                way = nextWay(from, at);
                if (way < 0) return false;
                from = at;
            }
            ways[way].taken = true;
            // emitPiece stands first so that the remaining pieces are still written after one has
            // failed.
            all = emitPiece(strips) && all;
        }
    return all;
}

/// Triangulates a monotone piece, whose first point is its highest.
bool Sweep::emitPiece(quill::StripWriter& strips) {
    const int n = int(piece.size());
    if (n < 3) return false;
    const auto lowest =
        std::max_element(piece.begin(), piece.end(), [&](int a, int b) { return before(a, b); });
    // The piece in two chains, both from top to bottom. With points 0, 5, 7, 3 and 7 the lowest,
    // falling is 0, 5, 7 and rising is 3. If either isn't in sweep order, the piece is not
    // monotone and is refused.
    falling.assign(piece.begin(), lowest + 1);
    rising.assign(std::make_reverse_iterator(piece.end()), std::make_reverse_iterator(lowest + 1));
    const auto inOrder = [&](int a, int b) { return before(a, b); };
    if (!std::is_sorted(falling.begin(), falling.end(), inOrder) ||
        !std::is_sorted(rising.begin(), rising.end(), inOrder))
        return false;

    bool sound = true;
    const auto triangle = [&](bool onFalling, int upper, int lower, int tip) { // upper and lower on one side
        if (!onFalling) std::swap(upper, lower);
        // Swapping on the rising side gives all triangles the same sense. One without area passes;
        // one that is turned over is still written, but makes the result false.
        sound = sound && crossOf(points[upper].at, points[lower].at, points[tip].at) >= 0;
        strips.triangle(upper, lower, tip);
    };
    stack.assign(1, falling[0]);
    bool stackFalls = true; // the side of the points on the stack
    // Takes the chains together by rank. For the square A(0,1), B(0,0), C(1,0), D(1,1) the order
    // is A, D, B, C: D goes on the stack, B on the other side cuts D, A, B and leaves D, and C as
    // the last cuts D, B, C. A piece of n points gives n - 2 triangles.
    for (auto f = falling.begin() + 1, r = rising.begin(); f != falling.end() || r != rising.end();) {
        const bool falls = r == rising.end() || (f != falling.end() && before(*f, *r));
        const int at = falls ? *f++ : *r++;
        const bool last = f == falling.end() && r == rising.end();
        if (stack.size() > 1 && (last || falls != stackFalls)) {
            for (std::size_t i = 0; i + 1 < stack.size(); ++i)
                triangle(stackFalls, stack[i], stack[i + 1], at);
            // The last of the old side and the new point form the edge below which the rest of the
            // piece lies.
            stack.assign(1, stack.back());
        } else {
            while (stack.size() > 1) {
                const int lower = stack.back(), upper = stack[stack.size() - 2];
                // On the same side a triangle fits only where the chain bends the right way. A
                // hollow or straight corner stays on the stack for a later point.
                if (!(falls ? leftTurn(upper, lower, at) : leftTurn(at, lower, upper))) break;
                triangle(falls, upper, lower, at);
                stack.pop_back();
            }
        }
        stack.push_back(at);
        stackFalls = falls;
    }
    return sound;
}

} // namespace

template <class T>
bool pvMonotoneTriangulate(const PVLoops<T>& loops, int mode, bool flip, std::vector<std::uint32_t>& ends,
                           std::vector<PVLoopPoint>& references) {
    if (mode < 0 || mode > 1 || loops.empty()) Jt::throwStdException(JtARGUMENT);
    for (const auto& loop : loops)
        if (loop.size() < 3) Jt::throwStdException(JtARGUMENT);
    ends.assign(1, 0);
    Sweep sweep(loops, mode);
    std::vector<std::uint32_t> vertices;
    bool done = false;
    {
        // The block ends the writer before vertices is read, so that whatever its destructor does
        // is done by then.
        quill::StripWriter strips(ends, vertices, flip);
        done = sweep.run(strips);
    }
    references.clear();
    references.reserve(vertices.size());
    for (std::uint32_t vertex : vertices) references.push_back(sweep.source(vertex));
    return done;
}

template <class T>
bool pvMonotoneTriangulateModes(const PVLoops<T>& loops, int mode, bool flip,
                                std::vector<std::uint32_t>& ends, std::vector<PVLoopPoint>& references) {
    ends.assign(1, 0);
    references.clear();
    // Without loops there is nothing to do, whereas pvMonotoneTriangulate would raise.
    if (loops.empty()) return true;
    if (mode == 3) return false;
    if (mode != 2) return pvMonotoneTriangulate(loops, mode, flip, ends, references);
    // The second try starts afresh, as pvMonotoneTriangulate resets both outputs. If it fails too,
    // they hold what that try wrote.
    return pvMonotoneTriangulate(loops, 0, flip, ends, references) ||
           pvMonotoneTriangulate(loops, 1, flip, ends, references);
}

#define PV_MONOTONE(T)                                                                                       \
    template bool pvMonotoneTriangulate(const PVLoops<T>&, int, bool, std::vector<std::uint32_t>&,           \
                                        std::vector<PVLoopPoint>&);                                          \
    template bool pvMonotoneTriangulateModes(const PVLoops<T>&, int, bool, std::vector<std::uint32_t>&,      \
                                             std::vector<PVLoopPoint>&);
PV_MONOTONE(float)
PV_MONOTONE(double)
