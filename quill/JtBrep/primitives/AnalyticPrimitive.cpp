/*
 * Answers the topology questions of primitives that consist of a frame and a few numbers, and
 * builds such primitives from a bare array of values. Each question goes through the table of
 * kinds, which the code of the kind indexes, to a fixed topology that all primitives of the kind
 * share. The counts of faces, loops and coedges depend on whether the ends are capped; the count
 * of edges doesn't. coedgeIndex() turns a face, a loop and a coedge into the number with which
 * both tables of coedges are read.
 */
#include <quill/JtBrep/primitives/AnalyticPrimitive.h>

#include <quill/JtBrep/primitives/FlatPrimitives.h>
#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <span>
#include <string_view>
#include <utility>

namespace Jt {

/// First come the walls, each a loop of four coedges; then the flat faces, whose loops are circles.
struct PrimTopology {
    struct Counts {
        unsigned faces, loops, coedges;
    } open, capped;
    unsigned edges;
    // Faces below this number are walls. The box sets it to ~0u, so that its two ends count as
    // walls of four coedges too.
    unsigned walls;
    unsigned circles; // of a flat face
    // Walls come first, so an open primitive reads just the front of the same table: 16 of the 24
    // entries for a box.
    std::span<const std::uint8_t> edgeOfCoedge;
    std::string_view directions; // of the coedges: forwards or reversed
    bool checksCounts = false;   // a question about a face or a loop that isn't there raises
    bool capsTakeFour = false;   // the one coedge of a cap answers to the numbers 0 to 3
};

namespace {

constexpr std::uint8_t boxEdges[] = {0, 9, 4, 8,  1, 10, 5, 9, 2, 11, 6, 10,
                                     3, 8, 7, 11, 3, 2,  1, 0, 4, 5,  6, 7},
                       flatEdges[] = {0, 1}, tubeEdges[] = {0, 1, 2, 1, 0, 2},
                       pipeEdges[] = {0, 1, 2, 1, 3, 4, 5, 4, 0, 3, 2, 5};

// Each edge of a box belongs to two coedges that run against each other: edge 9 is coedge 1,
// forwards, and coedge 7, reversed.
constexpr PrimTopology box{{4, 4, 16}, {6, 6, 24}, 12, ~0u, 0, boxEdges, "FFRRFFRRFFRRFFRRRRRRFFFF"};
constexpr PrimTopology disk{{1, 1, 1}, {1, 1, 1}, 1, 0, 1, flatEdges, "F"};
constexpr PrimTopology ring{{1, 2, 2}, {1, 2, 2}, 2, 0, 2, flatEdges, "FR"};
constexpr PrimTopology tube{{1, 1, 4}, {3, 3, 6}, 3, 1, 1, tubeEdges, "FFRRRF", false, true};
// Callers count on four loops for an open pipe, although it has two.
constexpr PrimTopology pipe{{2, 4, 8}, {4, 6, 12}, 6, 2, 2, pipeEdges, "FFRRFFRRRFFR", true};

// The maker spreads the first `count` values over the constructor of P, with `capped` last where
// the kind has caps: make<P>(frame, values[0], values[1], capped) for a cylinder. Its lambda must
// capture nothing, or it couldn't become the plain function pointer in AnalyticKind.
template <class P, unsigned count, bool hasCaps>
constexpr AnalyticKind row(PrimKind kind, const PrimTopology& topology) {
    return {kind, count, hasCaps, topology,
            [](const PrimFrame& frame, const PrimValues& values, [[maybe_unused]] bool capped) {
                return [&]<std::size_t... i>(std::index_sequence<i...>) -> PrimitivePtr {
                    if constexpr (hasCaps)
                        return make<P>(frame, values[i]..., capped);
                    else
                        return make<P>(frame, values[i]...);
                }(std::make_index_sequence<count>());
            }};
}

// A row's position must equal its PrimKind value, because the lookups index with the code and
// don't compare it.
constexpr AnalyticKind kinds[] = { // by their codes
    row<GeneralBoxPrimitive<double>, 7, true>(PrimKind::box, box),
    row<CylinderPrimitive<double>, 2, true>(PrimKind::cylinder, tube),
    row<ConePrimitive<double>, 3, true>(PrimKind::cone, tube),
    row<SpherePrimitive<double>, 3, true>(PrimKind::sphere, tube),
    row<TorusPrimitive<double>, 3, true>(PrimKind::torus, tube),
    row<DiskPrimitive<double>, 1, false>(PrimKind::disk, disk),
    row<RingPrimitive<double>, 2, false>(PrimKind::ring, ring),
    row<CylinderPipePrimitive<double>, 3, true>(PrimKind::cylinderPipe, pipe),
    row<TorusPipePrimitive<double>, 4, true>(PrimKind::torusPipe, pipe)};

const PrimTopology& topologyOf(const AnalyticPrimitive& p) { return kinds[std::size_t(p.kind())].topology; }
const PrimTopology::Counts& countsOf(const AnalyticPrimitive& p) {
    return p.capped ? topologyOf(p).capped : topologyOf(p).open;
}

} // namespace

// Codes past the nine rows, such as 10 for an area, give null.
const AnalyticKind* findAnalyticKind(PrimKind kind) {
    return std::size_t(kind) < std::size(kinds) ? &kinds[std::size_t(kind)] : nullptr;
}

AnalyticPrimitive::AnalyticPrimitive(PrimKind kind, const PrimFrame& frame_, bool capped_, bool sound)
    : frame(frame_), capped(capped_), _kind(kind) {
    require(isValidFrame(frame) && sound);
}

bool AnalyticPrimitive::isEqual(const AecPrimitive& other) const {
    // Has to come before the cast, which checks nothing itself.
    if (other.kind() != _kind) return false;
    const auto& twin = static_cast<const AnalyticPrimitive&>(other);
    return frame == twin.frame && values() == twin.values() && capped == twin.capped;
}

unsigned AnalyticPrimitive::numFaces() const { return countsOf(*this).faces; }
unsigned AnalyticPrimitive::numLoops() const { return countsOf(*this).loops; }
unsigned AnalyticPrimitive::numCoedges() const { return countsOf(*this).coedges; }
unsigned AnalyticPrimitive::numEdges() const { return topologyOf(*this).edges; }

unsigned AnalyticPrimitive::numFaceLoops(unsigned face) const {
    const PrimTopology& topology = topologyOf(*this);
    require(!topology.checksCounts || face < numFaces());
    // Disks and rings have no walls, so their face 0 takes the number of circles, 1 or 2.
    return face < topology.walls ? 1 : topology.circles;
}

unsigned AnalyticPrimitive::numLoopCoedges(unsigned face, unsigned loop) const {
    const PrimTopology& topology = topologyOf(*this);
    require(!topology.checksCounts || loop < numFaceLoops(face));
    return face < topology.walls ? 4 : 1;
}

unsigned AnalyticPrimitive::coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const {
    const PrimTopology& topology = topologyOf(*this);
    // Checked for every kind, whatever checksCounts says, since the result indexes the tables
    // without another test.
    require(face < numFaces() && loop < numFaceLoops(face) &&
            coedge < (topology.capsTakeFour ? 4 : numLoopCoedges(face, loop)));
    // A wall takes four numbers, a flat face one for each circle. Face 3, loop 1 of a capped pipe
    // gives 4 * 2 + (3 - 2) * 2 + 1 = 11, which is edge 5.
    if (face < topology.walls) return 4 * face + coedge;
    return 4 * topology.walls + (face - topology.walls) * topology.circles + loop;
}

unsigned AnalyticPrimitive::coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const {
    return topologyOf(*this).edgeOfCoedge[coedgeIndex(face, loop, coedge)];
}

bool AnalyticPrimitive::isCoedgeReversed(unsigned face, unsigned loop, unsigned coedge) const {
    return topologyOf(*this).directions[coedgeIndex(face, loop, coedge)] == 'R';
}

} // namespace Jt
