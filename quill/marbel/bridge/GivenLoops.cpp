/*
 * Joins the sides of faces taken from a B-rep into shared edges and brings their loops in order.
 * measureGaps comes first: it finds how loosely the faces were drawn and leaves a precision on
 * edges, by which joinSides tells slivers. joinSides lists coedges without a partner as sides,
 * pairs those that run along each other and merges their edges, best pairs first. settleLoops then
 * turns loops by their areas and removes edges that are points, and alignWithNeighbours turns
 * loops without an area by the edges they share. findAlmostClosed judges what is still open after
 * that.
 */
#include <quill/marbel/bridge/GivenLoops.h>

#include <quill/JtBrep/conversion/SurfaceChart.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Session.h>

#include <map>
#include <unordered_set>

namespace marbel {
namespace {

// Order and senses have to change together, or the end of one fin would no longer meet the start
// of the next.
void turn(Loop& loop) {
    std::ranges::reverse(loop.fins);
    for (Fin* fin : loop.fins) fin->sense = !fin->sense, fin->curve.sense = !fin->curve.sense;
}

// Looks at places along the curve, not just at its ends, as those of a ring coincide however large
// it is.
bool isPoint(const Stretch& stretch, double tiny) {
    JtBox3d box;
    for (double t : evenly(stretch.from, stretch.to, 5)) box.extend(stretch.curve().at(t));
    return box.diagonal() <= tiny;
}
bool isPoint(const Fin& fin, double tiny) {
    const auto stretch = stretchOf(*fin.edge);
    require(bool(stretch), MB_BROKEN_BODY);
    return isPoint(*stretch, tiny);
}

/// However loosely it was drawn there: beside the pole it would be a tiny opening.
bool isAtPole(const Fin& fin, const Face& face, const quill::SurfaceChart& chart, double widestGap) {
    const auto flat = uvStretchOf(fin, face);
    if (!flat || fin.edge->curve.geometry || fin.edge->holders.size() > 1) return false;
    std::vector<UV> places;
    JtBox3d box;
    for (const double t : evenly(flat->from, flat->to, 4)) {
        const Point p = flat->curve().at(t);
        box.extend(chart.point(places.emplace_back(p[0], p[1])));
    }
    return box.diagonal() <= widestGap && chart.poleAlong(places);
}

/// A coedge that has no partner yet.
struct Side {
    Fin* fin;
    const Face* face;
    Stretch stretch;
    Point ends[2];
    double place; ///< along a direction that no model lines up with

    /// Nothing when it doesn't run along the other one within the tolerance.
    std::optional<double> gapTo(const Side& other, bool against, double tolerance) const {
        double gap = 0;
        const auto meet = [&](const Point& a, const Point& b) {
            return (gap = std::max(gap, length(a - b))) <= tolerance;
        };
        if (!meet(ends[0], other.ends[against]) || !meet(ends[1], other.ends[!against])) return {};
        const Stretch way = other.stretch.along(!against);
        double reached = 0; // a ring ends where it begins, whichever way it runs
        for (const double share : {0.25, 0.5, 0.75}) {
            const Point p = stretch.curve().at(std::lerp(stretch.from, stretch.to, share));
            // On a ring both ways pass the test of the ends. Followed the wrong way, the places
            // come out as 0.75, 0.5 and 0.25, and the second is refused for not lying beyond the
            // first.
            const double t = way.curve().nearest(p),
                         before = std::exchange(reached, (t - way.from) / (way.to - way.from));
            if (!(reached > before && meet(p, way.curve().at(t)))) return {};
        }
        return gap;
    }
};
struct Pair {
    // Point into the vector of sides, which must not grow or be sorted while pairs exist.
    Side *a, *b;
    bool against;
    double gap;
};

std::vector<Side> sidesOf(const std::vector<GivenFace>& faces, auto&& isWanted) {
    std::vector<Side> sides;
    for (const GivenFace& made : faces)
        for (const GivenLoop& each : made.loops)
            for (Fin* fin : each.loop->fins) {
                const auto stretch = isWanted(*fin->edge) ? stretchOf(*fin->edge) : std::nullopt;
                if (!stretch) continue;
                const Stretch way = stretch->along(fin->sense);
                const Point start = way.end(0), end = way.end(1);
                // The sum of both ends is the same whichever way the side runs, so sides that lie
                // together get nearly the same number, and sorting by it brings them close in the
                // list.
                const double place = dot(start + end, Point(0.7071, 0.5773, 0.4142));
                sides.push_back({fin, made.face, way, {start, end}, place});
            }
    return sides;
}
std::vector<Side> openSidesOf(const std::vector<GivenFace>& faces, bool alsoNamed) {
    std::vector<Side> open = sidesOf(faces, [alsoNamed](const Edge& edge) {
        // One holder is the fin itself. Attributes mark an edge that the B-rep names; those are
        // left out unless alsoNamed is set.
        return edge.holders.size() <= 1 && (alsoNamed || edge.attribs.empty());
    });
    std::ranges::stable_sort(open, {}, &Side::place);
    return open;
}

std::vector<Pair> pairsOf(std::vector<Side>& open, double loosest) {
    std::vector<Pair> pairs;
    // Relies on the order from openSidesOf. Ends that are each off by loosest shift place by about
    // twice that, so sides farther on needn't be tried.
    for (auto a = open.begin(); a != open.end(); ++a)
        for (auto b = a + 1; b != open.end() && b->place - a->place <= 2 * loosest; ++b)
            for (const bool against : {true, false})
                if (const auto gap = a->gapTo(*b, against, loosest)) {
                    pairs.push_back({&*a, &*b, against, *gap});
                    break;
                }
    return pairs;
}

/// Pairs of faces that lie on each other and would share all sides.
std::unordered_set<const Face*> findStacked(const std::vector<Pair>& pairs, double loosest) {
    struct Ring {
        std::unordered_set<const Face*> neighbours;
        Point sum;
        int sides = 0;
    };
    std::unordered_map<const Face*, Ring> rings;
    for (const Pair& pair : pairs)
        for (const auto& [side, other] : {std::pair(pair.a, pair.b), std::pair(pair.b, pair.a)}) {
            Ring& ring = rings[side->face];
            ring.neighbours.insert(other->face);
            ring.sum = ring.sum + side->stretch.curve().at((side->stretch.from + side->stretch.to) / 2);
            ++ring.sides;
        }
    std::unordered_set<const Face*> stacked;
    for (const auto& [face, ring] : rings) {
        const Face* other = *ring.neighbours.begin();
        // Left out are faces with several neighbours, with just a seam of their own, or whose
        // neighbour has others too.
        if (ring.neighbours.size() > 1 || other == face || rings.at(other).neighbours.size() > 1) continue;
        // The middle of the common sides is taken to both surfaces. For two bulging faces with
        // four common sides the places lie apart by their height, and the faces enclose something;
        // for two layers they nearly coincide.
        const Point middle = ring.sum * (1. / ring.sides);
        const auto nearestOn = [&](const Face& on) {
            const Surface& surface = on.surface.shape()->surface();
            return surface.at(surface.nearest(middle));
        };
        if (length(nearestOn(*face) - nearestOn(*other)) <= 2 * loosest) stacked.insert({face, other});
    }
    return stacked;
}

/// Those whose gaps may as well be slits between separate sheets: some side has no partner or several, or two
/// faces lie on each other.
std::unordered_set<const Face*> findVague(const std::vector<Side>& open, const std::vector<Pair>& pairs,
                                          double loosest) {
    std::unordered_map<const Side*, int> partners;
    for (const Pair& pair : pairs) ++partners[pair.a], ++partners[pair.b];
    std::unordered_set<const Face*> vague = findStacked(pairs, loosest);
    // A side with no partner or with 2 makes its face vague, one with exactly 1 doesn't. A side
    // that is a mere point may lack one.
    for (const Side& side : open)
        if (const auto found = partners.find(&side);
            found == partners.end() ? !isPoint(side.stretch, loosest) : found->second > 1)
            vague.insert(side.face);
    return vague;
}

/// Which way the face goes from its side beside a place.
Point inwardsFrom(const Side& side, const Point& place) {
    const Curve& curve = side.stretch.curve();
    const double step = 1e-3 * (side.stretch.to - side.stretch.from), t = curve.nearest(place);
    const Surface& surface = side.face->surface.shape()->surface();
    // This is the normal of the face, not of the surface. With normal (0,0,1) and the way (1,0,0)
    // the result is (0,1,0), left of the way, where the inside lies if the loop runs
    // counterclockwise about the normal.
    const Point normal = surface.normal(surface.nearest(place)) * (side.face->surface.sense ? 1. : -1.);
    return unit(cross(normal, curve.at(t + step) - curve.at(t - step)));
}

/// Whether the face lies between two of its sides, and not around them. Where the parameters don't tell, the
/// loop does, which follows the surface's normal yet.
bool isBetween(const Pair& pair, const GivenLoop& loop) {
    const Face& face = *pair.a->face;
    const Surface& surface = face.surface.shape()->surface();
    // An area other than 0 decides at once: between, unless the loop is a hole on a surface that
    // closes in itself, where the face lies around it.
    if (areaOf(*loop.loop, face) != 0) return loop.isOuter || !isWithoutBorder(surface);
    const Stretch &way = pair.a->stretch, &other = pair.b->stretch;
    const Point here = way.curve().at((way.from + way.to) / 2),
                there = other.curve().at(other.curve().nearest(here));
    // inwardsFrom uses the face's normal, but settleLoops hasn't turned the loops of faces with
    // sense false yet. For those the direction comes out reversed, which comparing with the sense
    // makes good.
    return (dot(inwardsFrom(*pair.a, here), there - here) > 0) == face.surface.sense;
}

/// Loops of which nothing would be left once their sides are joined, though these lie farther apart than
/// edges in them meet: no seam is meant there, but a sliver.
std::unordered_set<const Loop*> findSlivers(const std::vector<GivenFace>& faces,
                                            const std::vector<Pair>& pairs, const SideGaps& gaps) {
    std::map<std::pair<const Fin*, const Fin*>, const Pair*> between;
    std::unordered_set<const Loop*> closing, slivers;
    for (const Pair& pair : pairs)
        if (const Loop* loop = holderOf<Loop>(pair.a->fin); loop == holderOf<Loop>(pair.b->fin)) {
            between[std::minmax<const Fin*>(pair.a->fin, pair.b->fin)] = &pair;
            closing.insert(loop);
        }
    const auto isSliver = [&](const GivenLoop& loop) {
        std::vector<const Fin*> left;
        const Pair* widest = nullptr;
        // The precision comes from measureGaps, which has to run before this.
        double usual = gaps.exact;
        for (const Fin* fin : loop.loop->fins) {
            usual = std::max(usual, fin->edge->precision);
            // Works like matching brackets: a fin cancels the one left before it if they are a
            // pair. In a loop A B B' A' nothing is left; in A B A' B', the outline of a torus, all
            // four are.
            const auto pair = left.empty() ? between.end() : between.find(std::minmax(left.back(), fin));
            if (pair != between.end()) {
                if (!widest || pair->second->gap > widest->gap) widest = pair->second;
                left.pop_back();
            } else if (!isPoint(*fin, gaps.loosest)) {
                left.push_back(fin);
            }
        }
        return left.empty() && widest && widest->gap > usual && isBetween(*widest, loop);
    };
    for (const GivenFace& made : faces)
        for (const GivenLoop& each : made.loops)
            if (closing.contains(each.loop) && isSliver(each)) slivers.insert(each.loop);
    return slivers;
}

/// The vector area, which follows from the border. Those of a closed body add up to nothing.
Point vectorAreaOf(const GivenFace& made) {
    Point twice;
    std::optional<Point> origin;
    for (const GivenLoop& each : made.loops)
        for (const Fin* fin : each.loop->fins)
            if (const auto way = stretchOf(*fin)) {
                const std::vector<double> ts = way->samples();
                if (!origin) origin = way->end(0);
                // Each step adds twice the triangle seen from the origin: a unit square seen from
                // its corner gives 1 + 1, halved to 1.
                for (std::size_t i = 1; i < ts.size(); ++i)
                    twice += cross(way->curve().at(ts[i - 1]) - *origin, way->curve().at(ts[i]) - *origin);
            }
    return twice * 0.5;
}

/// The edge that the B-rep names first stays.
void join(const Pair& pair) {
    Fin *kept = pair.a->fin, *other = pair.b->fin;
    const auto rank = [](const Fin* fin) {
        // false sorts first: a named edge is kept before an unnamed one, one with a curve before
        // one without, then the lower tag.
        return std::tuple(fin->edge->attribs.empty(), !fin->edge->curve.geometry, fin->edge->tag);
    };
    if (rank(other) < rank(kept)) std::swap(kept, other);
    Edge& gone = *other->edge;
    kept->edge->precision = std::max(kept->edge->precision, gone.precision);
    // The two edges may run opposite ways. If the kept fin has sense true and the pair runs
    // against, the other fin needs false on the kept edge; if it has true now, the senses have to
    // be reversed.
    const bool runsBack = other->sense != (kept->sense != pair.against);
    // The edge may have been joined before, so it can have several fins, and they move together.
    for (Fin* fin : finsOf(gone)) {
        fin->sense = fin->sense != runsBack;
        link(*fin, fin->edge, kept->edge);
    }
    kernel().remove(gone);
}

/// Edges of one face that are a point, as drawn. Many short ones in a row are a curve, and a whole loop of
/// them is a hole.
std::unordered_set<const Fin*> findPoints(const Loop& loop, double drawn) {
    const std::vector<Fin*>& fins = loop.fins;
    const auto isShort = [&](const Fin* fin) {
        return fin->edge->holders.size() == 1 && isPoint(*fin, drawn);
    };
    // Starting behind a long edge keeps a row from being cut in two by where the list begins.
    // Without a long edge the whole loop is a hole and nothing in it is a point.
    const auto first = std::ranges::find_if_not(fins, isShort);
    std::unordered_set<const Fin*> points;
    if (first == fins.end()) return points;
    std::vector<const Fin*> row;
    JtBox3d box;
    for (std::size_t i = 1; i <= fins.size(); ++i) {
        const Fin* fin = fins[(std::size_t(first - fins.begin()) + i) % fins.size()];
        if (isShort(fin)) {
            row.push_back(fin);
            const auto stretch = stretchOf(*fin->edge);
            for (const int end : {0, 1}) box.extend(stretch->end(end));
            continue;
        }
        if (box.diagonal() <= drawn) points.insert(row.begin(), row.end());
        row.clear(), box = {};
    }
    return points;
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
bool hasSeam(const Loop& loop) {
    std::unordered_set<const Edge*> edges;
    return !std::ranges::all_of(loop.fins, [&](const Fin* fin) { return edges.insert(fin->edge).second; });
}

} // namespace

double measureGaps(const std::vector<GivenFace>& faces, double widestGap) {
    double widest = 0; // of a face
    const auto measure = [&](const Point& a, const Point& b, std::initializer_list<Edge*> edges) {
        const double gap = length(a - b);
        // Written so that a distance that isn't a number is passed over too.
        if (!(gap <= widestGap)) return; // an opening, or another place
        widest = std::max(widest, gap);
        for (Edge* edge : edges) edge->precision = std::max(edge->precision, gap);
    };
    std::vector<double> gaps;
    for (const GivenFace& made : faces) {
        widest = 0;
        bool hasOwn = false, tells = false;
        for (const GivenLoop& each : made.loops) {
            const std::vector<Fin*>& fins = each.loop->fins;
            for (std::size_t i = 0; i < fins.size(); ++i) {
                const Fin &fin = *fins[i], &next = *fins[(i + 1) % fins.size()];
                const auto own = stretchOf(fin), after = stretchOf(next);
                hasOwn = hasOwn || (own && fin.edge->holders.size() == 1 && !isPoint(*own, widestGap));
                tells = tells || fins.size() > 1 || fin.curve.geometry; // a ring alone closes however loose
                if (own && after) measure(own->end(1), after->end(0), {fin.edge, next.edge});
                if (!own || !fin.curve.geometry || !fin.edge->curve.geometry) continue;
                const Stretch shared = stretchOf(*fin.edge)->along(fin.sense);
                for (const int end : {0, 1}) measure(own->end(end), shared.end(end), {fin.edge});
            }
        }
        if (hasOwn && tells) gaps.push_back(widest);
    }
    if (gaps.empty()) return 0;
    // The lower middle: of 1, 2, 3 and 50 it is 2, so one badly drawn face doesn't widen the
    // tolerance for the rest.
    const auto middle = gaps.begin() + std::ptrdiff_t((gaps.size() - 1) / 2);
    std::ranges::nth_element(gaps, middle);
    return *middle;
}

void joinSides(const std::vector<GivenFace>& faces, const SideGaps& gaps, bool alsoNamed) {
    const auto [exact, finest, loosest] = gaps;
    // Sides serve as keys by their address below, so this vector stays as it is until the end.
    std::vector<Side> open = openSidesOf(faces, alsoNamed);
    std::vector<Pair> pairs = pairsOf(open, loosest);
    const std::unordered_set<const Loop*> slivers = findSlivers(faces, pairs, gaps);
    std::erase_if(pairs, [&](const Pair& pair) {
        const Loop* loop = holderOf<Loop>(pair.a->fin);
        return loop == holderOf<Loop>(pair.b->fin) && slivers.contains(loop);
    });

    std::unordered_map<const Side*, std::vector<const Pair*>> pairsAt;
    // These pointers hold until pairs is thinned out or sorted below; after that just the keys are
    // used.
    for (const Pair& pair : pairs) pairsAt[pair.a].push_back(&pair), pairsAt[pair.b].push_back(&pair);
    std::unordered_set<const Side*> done;

    // Where a solid touches itself exactly, all sides get one edge: only later it is known which way each
    // runs.
    for (const Side& side : open) {
        const auto found = pairsAt.find(&side);
        // Three partners mean four sides at one edge, which can run two and two. One partner is
        // left to the sorted pass below, and an even number makes an odd count of sides, which
        // separateTouching would refuse.
        if (found == pairsAt.end() || found->second.size() < 3 || found->second.size() % 2 == 0) continue;
        const auto isFree = [&](const Pair* pair) {
            return pair->gap <= finest && !done.contains(pair->a) && !done.contains(pair->b);
        };
        if (!std::ranges::all_of(found->second, isFree)) continue;
        for (const Pair* pair : found->second) done.insert({pair->a, pair->b}), join(*pair);
    }

    // Else the nearest come first, and something open that ends at a solid is left over.
    std::unordered_set<const Face*> rims;
    for (const Side& side : open)
        if (!pairsAt.contains(&side)) rims.insert(side.face);
    if (loosest > finest) {
        const std::unordered_set<const Face*> vague = findVague(open, pairs, loosest);
        std::erase_if(pairs, [&](const Pair& pair) {
            return pair.gap > finest && (vague.contains(pair.a->face) || vague.contains(pair.b->face));
        });
    }
    std::ranges::stable_sort(pairs, {}, [&](const Pair& pair) {
        // Loops still follow the surfaces' normals here, so neighbours with equal senses should
        // run against each other and those with different ones alike. Pairs that do get false and
        // come first among those with as many rims; the gap decides last.
        const bool runAlike = pair.against != (pair.a->face->surface.sense == pair.b->face->surface.sense);
        return std::tuple(rims.contains(pair.a->face) + rims.contains(pair.b->face), runAlike, pair.gap);
    });
    for (const Pair& pair : pairs)
        if (!done.contains(pair.a) && !done.contains(pair.b)) {
            done.insert({pair.a, pair.b});
            join(pair);
        }
}

void settleLoops(GivenFace& made, const Slack& slack) {
    const Face& face = *made.face;
    const Surface& surface = face.surface.shape()->surface();
    const quill::SurfaceChart chart(surface.underlying());
    std::vector<GivenLoop>& loops = made.loops;
    for (GivenLoop& each : loops) {
        Loop& loop = *each.loop;
        // At a pole an edge needs no curve, and one that is a point tells no way along it.
        for (Fin* fin : std::vector(loop.fins))
            if (loop.fins.size() > 1 && !fin->curve.geometry &&
                (!stretchOf(*fin) || isPoint(*fin, slack.tiny)))
                kernel().remove(*fin);
        // Comes after the removal, since a fin left without a curve is refused here.
        requireClosed(loop, slack.widestGap);
        // Loops follow the surface's normal up to here and the face's from here on; the area is
        // taken after that, as its sign is what they are judged by.
        if (!face.surface.sense) turn(loop);
        each.area = areaOf(loop, face);
    }
    // Where nothing else bounds the face, its first loop does, whatever it says of itself.
    const bool isFirstHole =
        !loops.empty() && !loops[0].isOuter && !hasSeam(*loops[0].loop) &&
        (std::any_of(loops.begin() + 1, loops.end(),
                     [](const GivenLoop& each) { return each.isOuter || each.area == 0; }) ||
         chart.closed());
    for (const GivenLoop& each : loops) {
        const bool isFirst = &each == &loops[0];
        const bool isBoundary = each.isOuter || (loops.size() == 1 && !isFirstHole);
        // The border needs a positive area and holes a negative one, while 0 is left for
        // alignWithNeighbours. Of two unmarked loops with areas 5 and 1 on a surface that isn't
        // closed, the first stays as it is and the second is turned.
        if (isBoundary ? each.area < 0 : each.area > 0 && (!isFirst || isFirstHole)) turn(*each.loop);
    }
    for (const GivenLoop& each : loops) {
        // Found for the whole loop before any fin goes, since rows are judged by what lies beside
        // them.
        const std::unordered_set<const Fin*> points = findPoints(*each.loop, slack.finest);
        for (Fin* fin : std::vector(each.loop->fins))
            if (points.contains(fin) || isPoint(*fin, slack.tiny) ||
                isAtPole(*fin, face, chart, slack.widestGap))
                kernel().remove(*fin);
    }
    // A loop that was nothing but points goes from the kernel and from the list, so later steps
    // meet none without fins.
    std::erase_if(loops, [](const GivenLoop& each) {
        const bool isEmpty = each.loop->fins.empty();
        if (isEmpty) kernel().remove(*each.loop);
        return isEmpty;
    });
}

const Face* findAlmostClosed(const std::vector<GivenFace>& faces, double widestGap) {
    std::vector<Side> open = openSidesOf(faces, true);
    const std::vector<Pair> pairs = pairsOf(open, widestGap);
    std::unordered_set<const Side*> paired;
    for (const Pair& pair : pairs) paired.insert({pair.a, pair.b});
    const auto isLeft = [&](const Side& side) {
        return !paired.contains(&side) && !isPoint(side.stretch, widestGap);
    };
    // Every side needs a partner within the gap, unless it is a point: where a whole face is
    // missing there is no answer.
    if (std::ranges::any_of(open, isLeft) || !findStacked(pairs, widestGap).empty()) return nullptr;
    Point sum;
    double whole = 0;
    for (const GivenFace& made : faces) {
        const Point area = vectorAreaOf(made);
        sum += area;
        whole += length(area);
    }
    // The six faces of a unit cube add up to 0 of 6. Two unit layers that face the same way give 2
    // of 2, far above the hundredth allowed.
    if (length(sum) > 0.01 * whole) return nullptr; // they look to one side, like the layers of a skin
    const auto first = std::ranges::find_if(faces, [&](const GivenFace& made) {
        return std::ranges::find(open, made.face, &Side::face) != open.end();
    });
    return first == faces.end() ? nullptr : first->face;
}

void alignWithNeighbours(const std::vector<GivenFace>& faces) {
    std::unordered_set<const Loop*> open;
    std::vector<const Loop*> settled;
    for (const GivenFace& made : faces)
        for (const GivenLoop& each : made.loops)
            each.area == 0 ? void(open.insert(each.loop)) : settled.push_back(each.loop);
    const auto partnerOf = [](const Fin* fin) -> const Fin* {
        const std::vector<Fin*> fins = finsOf(*fin->edge);
        // The comparison gives the index of the other fin; an edge with one fin or more than two
        // has no partner.
        return fins.size() == 2 ? fins[fins[0] == fin] : nullptr;
    };
    // True if no settled neighbour fits. A partner with the same sense runs the wrong way, and a
    // single one with the other sense is enough to leave the loop as it is. Partners in open
    // loops, such as across the loop's own seam, don't count.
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
        if (isInsideOut(*made.face))
            for (Loop* loop : loops)
                if (isOpen(loop)) turn(*loop);
        for (const Loop* loop : loops)
            if (open.erase(loop)) settled.push_back(loop);
        // Runs before the next face is looked at, so that faces connected to this one follow it
        // and aren't decided each for itself.
        spread();
    }
}

bool isWithoutBorder(const Surface& surface) { return quill::SurfaceChart(surface.underlying()).closed(); }

} // namespace marbel
