#include <quill/marbel/bridge/GivenLoops.h>

#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Session.h>

#include <unordered_set>

namespace marbel {
namespace {

void turn(Loop& loop) {
    std::ranges::reverse(loop.fins);
    for (Fin* fin : loop.fins) fin->sense = !fin->sense, fin->curve.sense = !fin->curve.sense;
}

bool isPoint(const Fin& fin, double tiny) {
    const auto stretch = stretchOf(*fin.edge);
    require(bool(stretch), MB_BROKEN_BODY);
    JtBox3d box;
    for (double t : evenly(stretch->from, stretch->to, 5)) box.extend(stretch->curve().at(t));
    return box.diagonal() <= tiny;
}

/// However loosely it was drawn there: beside the pole it would be a tiny opening.
bool isAtPole(const Fin& fin, const Face& face, double widestGap, double tiny) {
    const auto flat = uvStretchOf(fin, face);
    if (!flat || fin.edge->curve.geometry || fin.edge->holders.size() > 1) return false;
    const Surface& surface = face.surface.shape()->surface();
    const auto widthAt = [&](int moved, double place) {
        JtBox3d box;
        for (const double t : evenly(flat->from, flat->to, 5)) {
            const Point p = flat->curve().at(t);
            UV uv(p[0], p[1]);
            if (moved >= 0) uv[moved] = place;
            box.extend(surface.at(uv));
        }
        return box.diagonal();
    };
    const double width = widthAt(-1, 0);
    if (width > widestGap) return false;
    for (int across = 0; across < 2; ++across) {
        const Range& range = surface.range(across);
        if (!(width < 0.01 * widthAt(across, (range.low + range.high) / 2))) continue;
        if (widthAt(across, range.low) <= tiny || widthAt(across, range.high) <= tiny) return true;
    }
    return false;
}

/// Else a vertex would be made where there is none, and other faces be blamed for it.
void requireClosed(const Loop& loop, double widestGap) {
    for (std::size_t i = 0; i < loop.fins.size(); ++i) {
        const auto fin = stretchOf(*loop.fins[i]), next = stretchOf(*loop.fins[(i + 1) % loop.fins.size()]);
        require(fin && next, MB_MISSING_CURVE);
        require(length(fin->end(1) - next->end(0)) <= widestGap, MB_OPEN_LOOP);
    }
}

/// Such a loop is the outline of a face in the parameter plane.
bool hasSeam(const Loop& loop, bool withoutCurves = false) {
    std::unordered_set<const Edge*> edges;
    return !std::ranges::all_of(loop.fins, [&](Fin* fin) {
        return (withoutCurves && fin->curve.geometry) || edges.insert(fin->edge).second;
    });
}

} // namespace

void joinSides(const std::vector<GivenFace>& faces, double tolerance) {
    struct Side {
        Fin* fin;
        Stretch stretch;
        Point ends; ///< their sum
    };
    std::vector<Side> open;
    for (const GivenFace& made : faces)
        for (const GivenLoop& each : made.loops)
            for (Fin* fin : each.loop->fins)
                if (fin->edge->attribs.empty()) // else the B-rep names it
                    if (const auto stretch = stretchOf(*fin))
                        open.push_back({fin, *stretch, stretch->end(0) + stretch->end(1)});
    std::ranges::sort(open, {}, [](const Side& side) { return side.ends[0]; });
    const auto meet = [&](const Point& a, const Point& b) { return length(a - b) <= tolerance; };
    const auto runAlong = [&](const Stretch& a, const Stretch& b) {
        if (!meet(a.end(0), b.end(0)) || !meet(a.end(1), b.end(1))) return false;
        double reached = 0; // a ring ends where it begins, whichever way it runs
        return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
            const Point p = a.curve().at(std::lerp(a.from, a.to, share));
            const double t = b.curve().nearest(p),
                         before = std::exchange(reached, (t - b.from) / (b.to - b.from));
            return reached > before && meet(p, b.curve().at(t));
        });
    };
    for (auto a = open.begin(); a != open.end(); ++a) {
        std::vector<std::pair<Side*, bool>> others; // and whether they run against it
        for (auto b = a + 1; a->fin && b != open.end() && b->ends[0] - a->ends[0] <= 2 * tolerance; ++b)
            if (b->fin) {
                const bool against = runAlong(a->stretch, b->stretch.along(false));
                if (against || runAlong(a->stretch, b->stretch)) others.emplace_back(&*b, against);
            }
        if (others.size() % 2 == 0 && !others.empty()) others.pop_back(); // it has no partner
        for (const auto& [b, against] : others) {
            Fin& other = *std::exchange(b->fin, nullptr);
            Edge& gone = *other.edge;
            link(other, other.edge, a->fin->edge);
            other.sense = a->fin->sense != against;
            kernel().remove(gone);
        }
    }
}

void settleLoops(GivenFace& made, double widestGap, double tiny) {
    const Face& face = *made.face;
    const Surface& surface = face.surface.shape()->surface();
    std::vector<GivenLoop>& loops = made.loops;
    for (GivenLoop& each : loops) {
        Loop& loop = *each.loop;
        // At a pole an edge needs no curve, and one that is a point tells no way along it.
        for (Fin* fin : std::vector(loop.fins))
            if (loop.fins.size() > 1 && !fin->curve.geometry && (!stretchOf(*fin) || isPoint(*fin, tiny)))
                kernel().remove(*fin);
        requireClosed(loop, widestGap);
        if (!face.surface.sense) turn(loop);
        // Without parameter curves, an outline from pole to pole may end beside them, which leaves its area
        // to chance.
        if (!hasSeam(loop, true) || !isWithoutBorder(surface)) each.area = areaOf(loop, face);
    }
    // Where nothing else bounds the face, its first loop does, whatever it says of itself.
    const bool isFirstHole =
        !loops.empty() && !loops[0].isOuter && !hasSeam(*loops[0].loop) &&
        (std::any_of(loops.begin() + 1, loops.end(),
                     [](const GivenLoop& each) { return each.isOuter || each.area == 0; }) ||
         isWithoutBorder(surface));
    for (const GivenLoop& each : loops) {
        const bool isFirst = &each == &loops[0];
        const bool isBoundary = each.isOuter || (loops.size() == 1 && !isFirstHole);
        if (isBoundary ? each.area < 0 : each.area > 0 && (!isFirst || isFirstHole)) turn(*each.loop);
    }
    for (const GivenLoop& each : loops)
        for (Fin* fin : std::vector(each.loop->fins))
            if (isPoint(*fin, tiny) || isAtPole(*fin, face, widestGap, tiny)) kernel().remove(*fin);
    std::erase_if(loops, [](const GivenLoop& each) {
        const bool isEmpty = each.loop->fins.empty();
        if (isEmpty) kernel().remove(*each.loop);
        return isEmpty;
    });
}

void alignWithNeighbours(const std::vector<GivenFace>& faces) {
    std::unordered_set<const Loop*> open;
    std::vector<const Loop*> settled;
    for (const GivenFace& made : faces)
        for (const GivenLoop& each : made.loops)
            each.area == 0 ? void(open.insert(each.loop)) : settled.push_back(each.loop);
    const auto partnerOf = [](const Fin* fin) -> const Fin* {
        const std::vector<Fin*> fins = finsOf(*fin->edge);
        return fins.size() == 2 ? fins[fins[0] == fin] : nullptr;
    };
    const auto runsAgainstAll = [&](const Loop& loop) {
        for (const Fin* fin : loop.fins)
            if (const Fin* partner = partnerOf(fin);
                partner && !open.contains(holderOf<Loop>(partner)) && partner->sense != fin->sense)
                return false;
        return true;
    };
    const auto spread = [&] {
        while (!settled.empty()) {
            const Loop* loop = settled.back();
            settled.pop_back();
            for (const Fin* fin : loop->fins) {
                const Fin* partner = partnerOf(fin);
                Loop* other = partner ? holderOf<Loop>(partner) : nullptr;
                if (!other || !open.contains(other)) continue;
                if (runsAgainstAll(*other)) turn(*other);
                open.erase(other);
                settled.push_back(other);
            }
        }
    };
    spread();
    // Where no loop around them has an area, a face that is all there is the first.
    for (const GivenFace& made : faces) {
        const std::vector<Loop*>& loops = made.face->loops;
        const auto isOpen = [&](const Loop* loop) { return open.contains(loop); };
        if (std::ranges::none_of(loops, isOpen)) continue;
        if (std::ranges::all_of(loops, isOpen) && isInsideOut(*made.face))
            for (Loop* loop : loops) turn(*loop);
        for (const Loop* loop : loops)
            if (open.erase(loop)) settled.push_back(loop);
        spread();
    }
}

bool isWithoutBorder(const Surface& surface) {
    for (int across = 0; across < 2; ++across) {
        const Range &range = surface.range(across), &along = surface.range(1 - across);
        if (range.period()) continue;
        const auto widthAt = [&](double t) {
            JtBox3d box;
            for (double s : evenly(along.low, along.high, 5))
                box.extend(surface.at(across ? UV{s, t} : UV{t, s}));
            return box.diagonal();
        };
        const double pole = 1e-3 * widthAt((range.low + range.high) / 2);
        if (!(widthAt(range.low) <= pole && widthAt(range.high) <= pole)) return false;
    }
    return true;
}

} // namespace marbel
