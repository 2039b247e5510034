#include <quill/JtBrep/polygons/PVTriangulate.h>

#include <quill/JtBrep/polygons/PlaneTests.h>

#include <array>
#include <limits>

namespace {

/// Contours as closed rings. A bridge joins two rings to one, which passes both its ends twice.
template <class T> class Rings {
  public:
    explicit Rings(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours, JtParaTessCntxThread& context);

    struct Bridge {
        int fromHole = -1, fromOuter = -1;
        std::size_t end = 0; ///< where `fromOuter` stands among the ends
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
    struct Place {
        const PVVertex<T>* vertex;
        int previous, next;
        int nextCandidate; // a ring of the places where a bridge may end
    };

    const PVVertex<T>& at(int place) const { return *_places[place].vertex; }
    void reduceCandidates(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                          JtParaTessCntxThread& context);
    bool opensTowards(int place, const JtVec2d& direction) const;
    double cost(const PVVertex<T>& a, const PVVertex<T>& b) const;

    void insertEnds(std::size_t before, int first, int last);
    bool isAnyNear(std::size_t from, const JtVec3<T>& position, double reach) const;

    std::vector<Place> _places;
    std::vector<int> _starts;
    double _size;

    // The candidates of the outer ring from its start on. A sheet with thousands of holes looks at them that
    // often, so the coordinates lie side by side, and most blocks of them are passed by at a glance.
    static constexpr std::size_t block = 32;
    std::vector<int> _ends;
    std::array<std::vector<T>, 3> _coordinates; // filled up to whole blocks
};

template <class T>
Rings<T>::Rings(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours, JtParaTessCntxThread& context) {
    JtBox3<T> box;
    for (const auto& contour : contours) {
        const int first = int(_places.size()), n = contour->count();
        _starts.push_back(first);
        for (int i = 0; i < n; ++i) {
            const int next = first + (i + 1) % n;
            _places.push_back({&contour->vertices[i], first + (i + n - 1) % n, next, next});
        }
        box.extend(contour->box);
    }
    _size = std::max(double(box.diagonal()), 1e-38);
    reduceCandidates(contours, context);
    if (contours.size() == 1) return;
    for (auto& coordinates : _coordinates) coordinates.assign(block, std::numeric_limits<T>::infinity());
    insertEnds(0, _starts[0], _starts[0]);
}

/// Of a ring of candidates, from one up to the one before another
template <class T> void Rings<T>::insertEnds(std::size_t before, int first, int last) {
    std::vector<int> places;
    int place = first;
    do places.push_back(place);
    while ((place = _places[place].nextCandidate) != last);
    _ends.insert(_ends.begin() + std::ptrdiff_t(before), places.begin(), places.end());
    for (std::size_t c = 0; c < 3; ++c) {
        std::vector<T> values;
        for (const int added : places) values.push_back(at(added).position[int(c)]);
        _coordinates[c].insert(_coordinates[c].begin() + std::ptrdiff_t(before), values.begin(),
                               values.end());
    }
}

/// Whether one of the next candidates is nearer than that.
template <class T> bool Rings<T>::isAnyNear(std::size_t from, const JtVec3<T>& position, double reach) const {
    const T *x = &_coordinates[0][from], *y = &_coordinates[1][from], *z = &_coordinates[2][from];
    const T limit = T(reach * reach * 1.001) + std::numeric_limits<T>::min(); // whatever rounding does
    int near = 0;
    for (std::size_t i = 0; i < block; ++i) {
        const T dx = x[i] - position[0], dy = y[i] - position[1], dz = z[i] - position[2];
        near |= dx * dx + dy * dy + dz * dz < limit;
    }
    return near;
}

/// Densely sampled holes don't need all their vertices as ends of a bridge: those where the hole has turned
/// enough will do, as long as the polygons they make don't cross.
template <class T>
void Rings<T>::reduceCandidates(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                                JtParaTessCntxThread& context) {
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
            _places[kept].nextCandidate = place;
            kept = place;
            reduced.back()->addVertex(at(place));
        }
        _places[kept].nextCandidate = first;
    }
    reduced.push_back(contours[0]);
    for (std::size_t i = 0; i < reduced.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (reduced[i]->paramRange.overlaps(reduced[j]->paramRange) && reduced[i]->count() > 2 &&
                reduced[j]->count() > 2 && reduced[i]->boundariesCross(*reduced[j])) {
                for (Place& place : _places) place.nextCandidate = place.next;
                return;
            }
}

/// Whether the direction leads into the region at this corner.
template <class T> bool Rings<T>::opensTowards(int place, const JtVec2d& d) const {
    const JtVec2d p(param(place));
    const JtVec2d toNext = JtVec2d(param(_places[place].next)) - p;
    const JtVec2d toPrevious = JtVec2d(param(_places[place].previous)) - p;
    const auto crossed = [](const JtVec2d& a, const JtVec2d& b) { return a[0] * b[1] - a[1] * b[0]; };
    const double angle = crossed(toNext, toPrevious);
    if (angle == 0 && dot(toNext, toPrevious) > 0) return true; // a spike: open all around
    const bool leftOfNext = crossed(toNext, d) >= 0, rightOfPrevious = crossed(d, toPrevious) >= 0;
    return angle >= 0 ? leftOfNext && rightOfPrevious : leftOfNext || rightOfPrevious;
}

template <class T> double Rings<T>::cost(const PVVertex<T>& a, const PVVertex<T>& b) const {
    const JtVec2<T> d = b.param - a.param;
    const JtVec3<T> chord = b.position - a.position;
    const double fromA = length(a.derivU * d[0] + a.derivV * d[1] - chord);
    const double fromB = length(chord - b.derivU * d[0] - b.derivV * d[1]);
    return (std::min(fromA, fromB) + 0.1 * length(chord)) / _size;
}

template <class T> typename Rings<T>::Bridge Rings<T>::findBridge(int hole, PVEdgeInfo* edges) const {
    Bridge best;
    double least = std::numeric_limits<float>::max();
    int a = _starts[hole];
    do {
        for (std::size_t end = 0; end < _ends.size(); ++end) {
            const double enough = 10 * least * _size;
            if (end % block == 0 && !isAnyNear(end, at(a).position, enough)) {
                end += block - 1;
                continue;
            }
            // The length alone is cheap, and most pairs are too far apart.
            const int b = _ends[end];
            const JtVec3<T> chord = at(b).position - at(a).position;
            if (double(dot(chord, chord)) < enough * enough) {
                const double c = cost(at(a), at(b));
                const JtVec2d direction = JtVec2d(param(b)) - JtVec2d(param(a));
                if (c < least && opensTowards(a, direction) && opensTowards(b, -direction) &&
                    !(edges && edges->querySegment(param(a), param(b)))) {
                    least = c;
                    best = {a, b, end};
                }
            }
        }
        a = _places[a].nextCandidate;
    } while (a != _starts[hole]);
    return best;
}

template <class T> void Rings<T>::join(const Bridge& bridge) {
    // ... previous(B), B', A', next(A), ... around the hole ..., A, B, next(B) ...
    const auto [a, b, end] = bridge;
    const int newB = int(_places.size()), newA = newB + 1;
    const Place placeA = _places[a], placeB = _places[b];
    _places.push_back({placeB.vertex, placeB.previous, newA, newA});
    _places.push_back({placeA.vertex, newB, placeA.next, placeA.nextCandidate});
    _places[placeB.previous].next = newB;
    _places[placeA.next].previous = newA;
    _places[a].next = b;
    _places[b].previous = a;
    // The candidates: whoever led to B leads to B' now, and A leads to B.
    const std::size_t behindLast = end ? end : _ends.size();
    _places[_ends[behindLast - 1]].nextCandidate = newB;
    _places[a].nextCandidate = b;
    insertEnds(behindLast, newB, b);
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
    if (!context.edgeInfo.reset(range)) return false;
    for (const auto& loop : loops) context.edgeInfo.insertPolygon(*loop);

    Rings<T> rings(loops, context);
    std::vector<int> holes;
    for (int h = 1; h < int(loops.size()); ++h) holes.push_back(h);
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
    return pvpolygonTriangulate(*polygon, context, loops.size() > 1 ? 0 : 2) && holes.empty();
}
template bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<float>>>&,
                                    JtParaTessCntxThread&, const PVPgonEdgeErrFtor<float>*);
template bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<double>>>&,
                                    JtParaTessCntxThread&, const PVPgonEdgeErrFtor<double>*);
