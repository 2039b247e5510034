#include <quill/JtBrep/conversion/BodyConversion.h>

// Where a face is cut open, its outline runs along both sides of the cut. Each with an edge of its own, they
// would be sampled apart, and the mesh would be open there.

namespace quill {

using namespace Jt;

class BodyConversion::SeamSides {
  public:
    SeamSides(BodyConversion& run, Index face, int direction, double cut) : _run(run), _along(1 - direction) {
        const double period = run.chartOf(face).axes[direction].period;
        const auto isOnCut = [&](const Coedge& coedge) { // however loosely it was drawn
            for (const double part : {0.0, 0.5, 1.0})
                if (!(std::abs(std::remainder(coedge.uv(part)[direction] - cut, period)) <= 0.002 * period))
                    return false;
            return true;
        };
        for (Index l : run._faces[face].loops)
            for (Index c : run._loops[l].coedges) {
                const Coedge& coedge = run._coedges[c];
                if (run._edges[coedge.edge].coedges.size() > 1 || !isOnCut(coedge)) continue;
                const auto [low, high] = std::minmax({place(c, 0), place(c, 1)});
                if (low < high) _sides[rises(c)].push_back({c, low, high});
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
            if (high - low <= slack || (hasCurve(pair[0]) && hasCurve(pair[1]))) { // such a slit is meant
                const int longer = pair[1].high > pair[0].high;
                _sides[longer].push_back(pair[longer]);
                continue;
            }
            for (int i = 0; i < 2; ++i) { // one may have vertices that the other hasn't
                if (low - pair[i].low > slack) pair[i] = cutOff(pair[i], low);
                if (pair[i].high - high > slack) _sides[i].push_back(cutOff(pair[i], high));
            }
            share(pair[0].coedge, pair[1].coedge);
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
    bool hasCurve(const Side& side) const { return bool(_run._edges[_run._coedges[side.coedge].edge].curve); }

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

    void share(Index kept, Index other) {
        if (!_run._edges[_run._coedges[kept].edge].curve) std::swap(kept, other);
        const Coedge& from = _run._coedges[kept];
        Coedge& to = _run._coedges[other];
        Edge &edge = _run._edges[from.edge], &gone = _run._edges[to.edge];
        for (const bool end : {false, true})
            _run.join(edge.ends[end != from.reversed], gone.ends[end == to.reversed]);
        gone.coedges.clear();
        edge.coedges.push_back(other);
        to.edge = from.edge;
        to.reversed = !from.reversed;
        to.along = !from.along;
    }

    BodyConversion& _run;
    const int _along;
    std::vector<Side> _sides[2]; // that fall, and that rise; the lowest last
};

void BodyConversion::joinSeam(Index f, int direction, double cut) {
    SeamSides(*this, f, direction, cut).join();
}

} // namespace quill
