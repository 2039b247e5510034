/*
 * Meshes a region with holes by turning it into one polygon without any. The contours go into the
 * context's edge tree and into linked rings; each hole is then tied to the outer ring by a bridge,
 * walked once in each direction, and the ring that results is handed to pvpolygonTriangulate.
 * Contour 0 is the outer one. Each bridge also goes into the edge tree, so that later bridges are
 * tested against it, and the places of a joined hole become possible ends for the holes that
 * follow.
 */
#include <quill/JtBrep/polygons/PVTriangulate.h>

#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/tarn/base/BoxIndex.h>

#include <limits>

namespace {

/// Contours as closed rings. A bridge joins two rings to one, which passes both its ends twice.
template <class T> class Rings {
  public:
    explicit Rings(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours, JtParaTessCntxThread& context);

    struct Bridge {
        int fromHole = -1, fromOuter = -1;
        explicit operator bool() const { return fromHole >= 0; }
    };
    /// The cheapest way from a hole to the outer ring. In the first pass nobody asks whether it crosses
    /// something.
    Bridge findBridge(int hole, PVEdgeInfo* edges) const;
    void join(const Bridge& bridge);

    const JtVec2<T>& param(int place) const { return at(place).param; }
    template <class F> void forOuter(F&& visit) const {
        int place = _starts[0];
        do visit(at(place));
        while ((place = _places[place].next) != _starts[0]);
    }

  private:
    // Links are indexes into _places, which grows with each bridge. The vertices are not copied,
    // so the contours must outlive the rings.
    struct Place {
        const PVVertex<T>* vertex;
        int previous, next;
        int nextCandidate; // a ring of the places where a bridge may end
        int previousCandidate;
    };

    const PVVertex<T>& at(int place) const { return *_places[place].vertex; }
    void reduceCandidates(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                          JtParaTessCntxThread& context);
    bool opensTowards(int place, const JtVec2d& direction) const;
    double cost(const PVVertex<T>& a, const PVVertex<T>& b) const;

    void addEnds(int first, int behindLast);

    std::vector<Place> _places;
    std::vector<int> _starts;
    double _size;

    // The candidates of the outer ring, in the order in which they came to it
    std::vector<int> _ends;
    // Box number i belongs to _ends[i]; the two may only grow together, as addEnds does it.
    Jt::BoxIndex<JtBox3<T>, 3> _endsInSpace;
};

template <class T>
Rings<T>::Rings(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours, JtParaTessCntxThread& context) {
    JtBox3<T> box;
    for (const auto& contour : contours) {
        const int first = int(_places.size()), n = contour->count();
        _starts.push_back(first);
        for (int i = 0; i < n; ++i) {
            const int next = first + (i + 1) % n;
            _places.push_back({&contour->vertices[i], first + (i + n - 1) % n, next, next, -1});
        }
        box.extend(contour->box);
    }
    // The lower bound keeps cost from dividing by zero when all points coincide.
    _size = std::max(double(box.diagonal()), 1e-38);
    reduceCandidates(contours, context);
    if (contours.size() == 1) return;
    for (const int start : _starts) {
        int place = start;
        do _places[_places[place].nextCandidate].previousCandidate = place;
        while ((place = _places[place].nextCandidate) != start);
    }
    addEnds(_starts[0], _starts[0]);
}

/// From one place of the outer ring's candidates up to the one before another
template <class T> void Rings<T>::addEnds(int first, int behindLast) {
    int place = first;
    // The test comes after the step, so that equal arguments mean the whole ring, as the
    // constructor needs it.
    do {
        _ends.push_back(place);
        _endsInSpace.add({at(place).position, at(place).position});
    } while ((place = _places[place].nextCandidate) != behindLast);
}

/// Densely sampled holes don't need all their vertices as ends of a bridge: those where the hole has turned
/// enough will do, as long as the polygons they make don't cross.
template <class T>
void Rings<T>::reduceCandidates(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                                JtParaTessCntxThread& context) {
    // Limits how far apart the kept places of a smooth hole can be. With 400 places in 2 contours
    // the run is 50, so the 51st place after a kept one is kept whatever its direction.
    const int longestRun = std::max(1, int(_places.size()) / (4 * int(contours.size())));
    std::vector<Jt::SharedPtr<PVPolygon<T>>> reduced;
    for (std::size_t c = 1; c < contours.size(); ++c) {
        const int first = _starts[c], n = contours[c]->count();
        reduced.push_back(context.acquirePVPolygon<T>());
        const auto direction = [&](int place) {
            return unit(at(_places[place].next).position - at(place).position);
        };
        int kept = first;
        reduced.back()->addVertex(at(first));
        for (int place = first + 1; place < first + n; ++place) {
            const JtVec3<T> out = direction(place);
            // Up to 60 degrees at one vertex, and 45 since the last that was kept
            if (place - kept <= longestRun && dot(out, direction(place - 1)) >= T(0.5) &&
                dot(out, direction(kept)) >= T(0.7071))
                continue;
            // Places that are passed over keep their own link, but no walk from the start of the
            // ring reaches them any more.
            _places[kept].nextCandidate = place;
            kept = place;
            reduced.back()->addVertex(at(place));
        }
        _places[kept].nextCandidate = first;
    }
    reduced.push_back(contours[0]);
    // One or two points enclose nothing that could be crossed.
    std::erase_if(reduced, [](const auto& polygon) { return polygon->count() <= 2; });
    Jt::BoxIndex<Jt::UVBox<T>, 2> boxes;
    boxes.addAll(reduced.size(), [&](std::size_t i) { return reduced[i]->paramRange; });
    bool cross = false;
    for (std::size_t i = 0; i < reduced.size() && !cross; ++i)
        boxes.find(reduced[i]->paramRange, [&](std::size_t other) {
            cross = cross || (other < i && reduced[i]->boundariesCross(*reduced[other]));
        });
    if (!cross) return;
    // One crossing is enough to give up the reduction for all holes, and each vertex is a
    // candidate again.
    for (Place& place : _places) place.nextCandidate = place.next;
}

/// Whether the direction leads into the region at this corner.
template <class T> bool Rings<T>::opensTowards(int place, const JtVec2d& d) const {
    const JtVec2d p(param(place));
    const JtVec2d toNext = JtVec2d(param(_places[place].next)) - p;
    const JtVec2d toPrevious = JtVec2d(param(_places[place].previous)) - p;
    const auto crossed = [](const JtVec2d& a, const JtVec2d& b) { return a[0] * b[1] - a[1] * b[0]; };
    // Positive for a convex corner, where the direction must pass both tests; at a reflex one
    // either will do. With next at (1,0) and previous at (0,1) from the corner, (1,1) is accepted
    // and (-1,0) is not. This counts on the region lying to the left of the ring. A hole of a
    // single point gives zeros throughout and is open all around.
    const double angle = crossed(toNext, toPrevious);
    if (angle == 0 && dot(toNext, toPrevious) > 0) return true; // a spike: open all around
    const bool leftOfNext = crossed(toNext, d) >= 0, rightOfPrevious = crossed(d, toPrevious) >= 0;
    return angle >= 0 ? leftOfNext && rightOfPrevious : leftOfNext || rightOfPrevious;
}

template <class T> double Rings<T>::cost(const PVVertex<T>& a, const PVVertex<T>& b) const {
    const JtVec2<T> d = b.param - a.param;
    const JtVec3<T> chord = b.position - a.position;
    // How far the tangent plane at one end misses the other end. The better of the two ends
    // counts, so a bridge over a flat part costs no more than its length, while one that cuts
    // through a bulge costs extra.
    const double fromA = length(a.derivU * d[0] + a.derivV * d[1] - chord);
    const double fromB = length(chord - b.derivU * d[0] - b.derivV * d[1]);
    return (std::min(fromA, fromB) + 0.1 * length(chord)) / _size;
}

template <class T> typename Rings<T>::Bridge Rings<T>::findBridge(int hole, PVEdgeInfo* edges) const {
    Bridge best;
    double least = std::numeric_limits<float>::max();
    std::vector<int> starts;
    JtBox3<T> box;
    for (int a = _starts[hole]; starts.empty() || a != _starts[hole]; a = _places[a].nextCandidate) {
        starts.push_back(a);
        box.extend(at(a).position);
    }
    // Around the hole, twice as far each time, until all are seen that could be cheaper than the best: a
    // tenth of its length is the least that a bridge costs.
    std::vector<std::size_t> near;
    for (double reach = std::max(double(box.diagonal()), 1e-3 * _size), seen = 0; seen < reach;) {
        const T margin = T(reach * 1.001);
        const JtVec3<T> around(margin, margin, margin);
        near.clear();
        _endsInSpace.find({box.min - around, box.max + around},
                          [&](std::size_t end) { near.push_back(end); });
        // Equal costs are decided by who comes first, so sorting makes the choice independent of
        // the order in which the index reports.
        std::sort(near.begin(), near.end());
        for (const int a : starts)
            for (const std::size_t end : near) {
                // The length alone is cheap, and most pairs are too far apart.
                const double enough = 10 * least * _size;
                const int b = _ends[end];
                const JtVec3<T> chord = at(b).position - at(a).position;
                if (!(double(dot(chord, chord)) < enough * enough)) continue;
                const double c = cost(at(a), at(b));
                const JtVec2d direction = JtVec2d(param(b)) - JtVec2d(param(a));
                // The query of the edge tree stands last because it is the most work, and is
                // spared for pairs that fail before it.
                if (c < least && opensTowards(a, direction) && opensTowards(b, -direction) &&
                    !(edges && edges->querySegment(param(a), param(b)))) {
                    least = c;
                    best = {a, b};
                }
            }
        seen = reach;
        // A bridge limits the search to the distance at which a cheaper one could still lie; if
        // that has been covered, the loop ends. Without a bridge the reach doubles, until all ends
        // were near and 0 stops it.
        reach = best ? 10 * least * _size : near.size() < _ends.size() ? 2 * reach : 0;
    }
    return best;
}

template <class T> void Rings<T>::join(const Bridge& bridge) {
    // ... previous(B), B', A', next(A), ... around the hole ..., A, B, next(B) ...
    const auto [a, b] = bridge;
    const int newB = int(_places.size()), newA = newB + 1;
    // Taken as copies, since push_back may move the places and the links are overwritten below
    // while their old values are still needed.
    const Place placeA = _places[a], placeB = _places[b];
    _places.push_back({placeB.vertex, placeB.previous, newA, newA, placeB.previousCandidate});
    _places.push_back({placeA.vertex, newB, placeA.next, placeA.nextCandidate, newB});
    _places[placeB.previous].next = newB;
    _places[placeA.next].previous = newA;
    _places[a].next = b;
    _places[b].previous = a;
    // The candidates in the same way
    _places[placeB.previousCandidate].nextCandidate = newB;
    _places[placeA.nextCandidate].previousCandidate = newA;
    _places[a].nextCandidate = b;
    _places[b].previousCandidate = a;
    // From B' round the hole to A: these places are new to the outer ring, while B has been among
    // the ends before.
    addEnds(newB, b);
}

} // namespace

template <class T>
bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                           JtParaTessCntxThread& context, const PVPgonEdgeErrFtor<T>* edgeError) {
    if (contours.empty()) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    std::vector<Jt::SharedPtr<PVPolygon<T>>> loops;
    Jt::UVBox<T> range;
    for (const auto& contour : contours) {
        if (!contour || contour->vertices.empty()) continue;
        loops.push_back(contour);
        range.extend(contour->paramRange);
    }
    if (loops.empty() || loops[0] != contours[0]) return true; // nothing to mesh
    // A range without area can't be meshed, and the tree has no region to work in then.
    if (!context.edgeInfo.reset(range)) return false;
    for (const auto& loop : loops) context.edgeInfo.insertPolygon(*loop);

    Rings<T> rings(loops, context);
    std::vector<int> holes;
    for (int h = 1; h < int(loops.size()); ++h) holes.push_back(h);
    // The quick passes take the cheapest bridge of a hole and drop it if it crosses an edge. They
    // go on while holes get joined, since each join offers new ends. After a pass without success
    // the search itself asks the tree about its candidates, and the first such pass that joins
    // nothing ends the loop.
    for (bool careful = false;;) {
        const std::size_t before = holes.size();
        std::erase_if(holes, [&](int hole) {
            const auto bridge = rings.findBridge(hole, careful ? &context.edgeInfo : nullptr);
            if (!bridge) return false;
            const JtVec2<T>&a = rings.param(bridge.fromHole), &b = rings.param(bridge.fromOuter);
            if (!careful && context.edgeInfo.querySegment(a, b)) return false;
            context.edgeInfo.insertSegment(a, b);
            rings.join(bridge);
            return true;
        });
        if (holes.empty() || (careful && holes.size() == before)) break;
        careful = careful || holes.size() == before;
    }

    const auto polygon = context.acquirePVPolygon<T>(false, edgeError);
    rings.forOuter([&](const PVVertex<T>& vertex) { polygon->addVertex(vertex); });
    // Holes that found no bridge are missing from the polygon. It is triangulated all the same,
    // but the answer is false.
    return pvpolygonTriangulate(*polygon, context, loops.size() > 1 ? 0 : 2) && holes.empty();
}
template bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<float>>>&,
                                    JtParaTessCntxThread&, const PVPgonEdgeErrFtor<float>*);
template bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<double>>>&,
                                    JtParaTessCntxThread&, const PVPgonEdgeErrFtor<double>*);
