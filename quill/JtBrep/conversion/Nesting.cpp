#include <quill/JtBrep/conversion/BodyConversion.h>
#include <quill/JtBrep/conversion/Tolerances.h>

// Loops that all close in the parameter plane: which of them bound the face, which are holes, and in which
// turn of its surface each lies.

namespace quill {

using namespace Jt;

class BodyConversion::Nesting {
  public:
    Nesting(BodyConversion& run, Index face) : _run(run), _chart(run.chartOf(face)) {
        for (Index l : run._faces[face].loops) {
            Ring& ring = _rings.emplace_back(Ring{&run._loops[l], run.outlineOf(run._loops[l].coedges)});
            for (const JtVec2d& p : ring.outline) ring.box.extend(p);
            ring.area = run.areaWithin(ring.loop->coedges, ring.outline);
        }
        for (const Ring& ring : _rings)
            if (ring.loop->kind != LoopKind::Hole &&
                (!_largest || std::abs(ring.area) >= std::abs(_largest->area)))
                _largest = &ring;
    }

    /// Of loops that don't say what they are, the largest is a boundary. Further ones run as it does, beside
    /// it or within a hole; any other is a hole, whichever way it runs.
    void tellKinds() {
        for (Ring& ring : _rings) {
            if (ring.loop->kind != LoopKind::Unknown) continue;
            bool bounds = &ring == _largest || ring.area * _largest->area > 0;
            if (bounds && &ring != _largest)
                for (const Ring& other : _rings) bounds ^= isWithin(ring, other);
            ring.loop->kind = bounds ? LoopKind::Outer : LoopKind::Hole;
        }
    }

    bool settle() {
        if (!_largest || (_largest->area < 0 && _chart.closed())) return false;
        tellKinds();
        for (Ring& ring : _rings)
            if (ring.isBoundary() && !bringOntoSurface(ring)) return false;
        for (Ring& ring : _rings)
            if (!ring.isBoundary()) moveInto(*_largest, ring);
        for (const Ring& ring : _rings)
            for (Index c : ring.loop->coedges) _run._coedges[c].shift += ring.shift;
        return true;
    }

  private:
    struct Ring {
        Loop* loop;
        Outline outline;
        UVBox<double> box = {};
        double area = 0;
        JtVec2d shift = {};

        bool isBoundary() const { return loop->kind == LoopKind::Outer; }
        JtVec2d middle() const { return (box.min + box.max) * 0.5; }
    };

    bool bringOntoSurface(Ring& boundary) const;
    void moveInto(const Ring& boundary, Ring& hole) const;
    bool isWithin(const Ring& ring, const Ring& other) const;

    BodyConversion& _run;
    const SurfaceChart& _chart;
    std::vector<Ring> _rings;
    const Ring* _largest = nullptr; // of the boundaries
};

/// False when it doesn't fit there in one piece.
bool BodyConversion::Nesting::bringOntoSurface(Ring& boundary) const {
    const auto isOfSeam = [this](Index c) { return _run.isOfSeam(c); };
    const JtVec2d beside = _chart.turnsTowards(boundary.middle(), _largest->middle());
    for (int d = 0; d < 2; ++d) {
        const SurfaceChart::Axis& axis = _chart.axes[d];
        if (axis.period == 0) continue;
        if (!axis.bounded()) {
            boundary.shift[d] = beside[d];
            continue;
        }
        // What covers the whole surface has its own sides there, however loosely they were drawn. Those of
        // one edge can be drawn anew.
        const double width = (boundary.box.max[d] - boundary.box.min[d]) / axis.period;
        const double slack =
            std::abs(width - 1) <= within::visible && !std::ranges::any_of(boundary.loop->coedges, isOfSeam)
                ? within::loose
                : std::min(within::onCut, within::visible * width);
        boundary.shift[d] = -axis.period * std::floor((boundary.box.min[d] - axis.low) / axis.period + slack);
        if (boundary.box.max[d] + boundary.shift[d] > axis.high + slack * axis.period) return false;
    }
    return true;
}

void BodyConversion::Nesting::moveInto(const Ring& boundary, Ring& hole) const {
    const JtVec2d middle = hole.middle();
    JtVec2d turns = _chart.turnsTowards(middle, boundary.middle());
    // A band that winds around its surface, like a thread, has room for a hole in each turn.
    for (int d = 0; d < 2; ++d) {
        const double period = _chart.axes[d].period;
        const auto [low, high] = std::pair(boundary.box.min[d], boundary.box.max[d]);
        if (period == 0 || high - low < 1.001 * period) continue;
        JtVec2d tried = turns;
        tried[d] = period * std::ceil((low - middle[d]) / period);
        for (int k = 0; k < 10000 && middle[d] + tried[d] < high; ++k, tried[d] += period)
            if (encloses(boundary.outline, middle + tried)) turns = tried;
    }
    hole.shift = turns + boundary.shift;
}

/// In any turn of the surface. Single points may lie on the other's outline, so most of a few count.
bool BodyConversion::Nesting::isWithin(const Ring& ring, const Ring& other) const {
    if (&ring == &other || std::abs(ring.area) >= std::abs(other.area)) return false;
    const JtVec2d turns = _chart.turnsTowards(ring.middle(), other.middle());
    for (int d = 0; d < 2; ++d)
        if (ring.box.max[d] + turns[d] < other.box.min[d] || ring.box.min[d] + turns[d] > other.box.max[d])
            return false;
    constexpr std::size_t tries = 5;
    std::size_t inside = 0;
    for (std::size_t k = 0; k < tries; ++k)
        inside += encloses(other.outline, ring.outline[k * ring.outline.size() / tries] + turns);
    return 2 * inside > tries;
}

bool BodyConversion::nest(Index f) { return Nesting(*this, f).settle(); }

void BodyConversion::tellKinds(Index f) { Nesting(*this, f).tellKinds(); }

} // namespace quill
