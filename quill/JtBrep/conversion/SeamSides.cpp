#include <quill/JtBrep/conversion/BodyConversion.h>
#include <quill/JtBrep/conversion/Tolerances.h>

// Where a face is cut open, its outline runs along both sides of the cut. Each with an edge of its own, they
// would be sampled apart, and the mesh would be open there. Those of a seam that was given so would count as
// borders of the face.

namespace quill {

using namespace Jt;

class BodyConversion::SeamSides {
  public:
    SeamSides(BodyConversion& run, Index face, int direction, double cut) : _run(run), _along(1 - direction) {
        const double period = run.chartOf(face).axes[direction].period;
        for (Index l : run._faces[face].loops)
            for (Index c : run._loops[l].coedges) {
                const Coedge& coedge = run._coedges[c];
                if (run._edges[coedge.edge].coedges.size() > 1 || !run.isOnCut(c, direction, cut)) continue;
                const auto [low, high] = std::minmax({place(c, 0), place(c, 1)});
                const bool isUpper = coedge.uv(0.5)[direction] > cut + period / 2;
                if (low < high) _sides[isUpper].push_back({c, low, high});
            }
    }

    void join() {
        for (std::vector<Side>& sides : _sides) std::ranges::sort(sides, std::greater(), &Side::low);
        while (!_sides[0].empty() && !_sides[1].empty()) {
            Side pair[2];
            for (int i = 0; i < 2; ++i) pair[i] = _sides[i].back(), _sides[i].pop_back();
            const double low = std::max(pair[0].low, pair[1].low),
                         high = std::min(pair[0].high, pair[1].high);
            const double slack = 0.1 * std::min(pair[0].length(), pair[1].length());
            if (high - low <= slack || rises(pair[0].coedge) == rises(pair[1].coedge)) {
                const int longer = pair[1].high > pair[0].high;
                _sides[longer].push_back(pair[longer]);
                continue;
            }
            for (int i = 0; i < 2; ++i) { // one may have vertices that the other hasn't
                if (low - pair[i].low > slack) pair[i] = cutOff(pair[i], low);
                if (pair[i].high - high > slack) _sides[i].push_back(cutOff(pair[i], high));
            }
            _run.shareEdge(pair[0].coedge, pair[1].coedge);
        }
    }

  private:
    struct Side {
        Index coedge;
        double low, high; // along the cut
        double length() const { return high - low; }
    };

    double place(Index c, double part) const { return _run._coedges[c].uv(part)[_along]; }
    bool rises(Index c) const { return place(c, 0) < place(c, 1); }

    /// Answers the part above.
    Side cutOff(Side& side, double at) {
        const bool up = rises(side.coedge);
        double before = 0, after = 1;
        for (int halvings = 0; halvings < 50; ++halvings) {
            const double middle = (before + after) / 2;
            ((place(side.coedge, middle) < at) == up ? before : after) = middle;
        }
        _run.splitEdge(side.coedge, before);
        const Index first = side.coedge, second = Index(_run._coedges.size() - 1);
        const Side above{up ? second : first, at, side.high};
        side = {up ? first : second, side.low, at};
        return above;
    }

    BodyConversion& _run;
    const int _along;
    std::vector<Side> _sides[2]; // at either end of the sheet; the lowest last
};

/// Of two coedges that run against each other.
void BodyConversion::shareEdge(Index kept, Index other) {
    if (!_edges[_coedges[kept].edge].curve) std::swap(kept, other);
    const Coedge& from = _coedges[kept];
    Coedge& to = _coedges[other];
    Edge &edge = _edges[from.edge], &gone = _edges[to.edge];
    for (const bool end : {false, true}) join(edge.ends[end != from.reversed], gone.ends[end == to.reversed]);
    gone.coedges.clear();
    edge.coedges.push_back(other);
    to.edge = from.edge;
    to.reversed = !from.reversed;
    to.along = !from.along;
}

/// How far apart two coedges lie that run back along each other. Nothing when that is too far.
std::optional<double> BodyConversion::missOfSides(Index a, Index b, double tolerance) {
    double before = 1, miss = 0;
    for (const double part : {0.0, 0.3, 0.7, 1.0}) {
        const JtVec3d x = pointOf(a, part);
        const bool isEnd = part == 0 || part == 1;
        const double across = isEnd ? 1 - part : nearestPart([&](double s) { return pointOf(b, s); }, x);
        miss = std::max(length(pointOf(b, across) - x), miss); // also what is no number
        if (across > before || !(miss <= tolerance)) return {};
        before = across;
    }
    return miss;
}

/// In the plane the sides of a seam are whole periods apart. Those of a thin strip lie there beside each
/// other, and so may those of a seam in a loop through a pole: all of these lie as near as edges in that loop
/// meet, or the face is a sliver between them, or its rest.
void BodyConversion::shareSeams(Index l) {
    struct Side {
        Index coedge;
        double place; // the same for both, along a direction that no model lines up with
    };
    const std::vector<Index>& coedges = _loops[l].coedges;
    std::vector<Side> sides;
    for (const Index c : coedges)
        if (_edges[_coedges[c].edge].coedges.size() == 1)
            sides.push_back({c, dot(pointOf(c, 0) + pointOf(c, 1), JtVec3d(0.35, 0.29, 0.21))});
    std::ranges::sort(sides, {}, &Side::place);
    const SurfaceChart& chart = chartOf(_loops[l].face);
    const double size = _faces[_loops[l].face].size,
                 tolerance = std::max(_loops[l].slack, within::drawn * size);
    const double usual = std::max(_loops[l].gap, within::drawn * size);
    std::vector<std::array<Index, 2>> seams, beside;
    const bool isAtPole = std::ranges::any_of(coedges, [this](Index c) { return poleAt(c, 1); });
    bool isSliver = !isAtPole;
    for (auto a = sides.begin(); a != sides.end(); ++a)
        for (auto b = a + 1; b != sides.end() && b->place - a->place <= tolerance; ++b)
            if (const std::optional<double> miss = missOfSides(a->coedge, b->coedge, tolerance)) {
                const Coedge &here = _coedges[a->coedge], &there = _coedges[b->coedge];
                const bool isWide = *miss > usual; // at a pole nobody knows which turn a side is in
                const bool isApart = here.curve && there.curve && !(isAtPole && isWide) &&
                                     chart.turnsTowards(here.uv(0.5), there.uv(0.5)) != JtVec2d();
                (isApart ? seams : beside).push_back({a->coedge, b->coedge});
                isSliver = isSliver || (!isApart && isWide);
            }
    if (!isSliver) seams.insert(seams.end(), beside.begin(), beside.end());
    const auto isFree = [this](Index c) { return _edges[_coedges[c].edge].coedges.size() == 1; };
    for (const auto& [a, b] : seams)
        if (isFree(a) && isFree(b)) shareEdge(a, b);
}

/// What was drawn only in the plane may be loose there. An edge beside the cut is that of a slot.
bool BodyConversion::isOnCut(Index c, int direction, double cut) {
    const Coedge& coedge = _coedges[c];
    const double period = chartOf(_loops[coedge.loop].face).axes[direction].period,
                 slack = (_edges[coedge.edge].curve ? within::drawn : within::loose) * period;
    return std::ranges::all_of(std::array{0.0, 0.5, 1.0}, [&](double part) {
        return std::abs(std::remainder(coedge.uv(part)[direction] - cut, period)) <= slack;
    });
}

void BodyConversion::joinSeam(Index f, int direction, double cut) {
    SeamSides(*this, f, direction, cut).join();
}

} // namespace quill
