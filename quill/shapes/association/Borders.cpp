/*
 * Follows the border of a face group through a triangle mesh and cuts it into pieces, either at
 * the flagged vertex records or so that each piece runs along one edge of a precise face. Border
 * walks the half-edges in its constructor and leaves closed loops of records. Matcher takes the
 * loops in turn, cuts each and searches for a chain of edges that covers it from end to end. Edges
 * that one loop takes stay marked for the later ones, so one Matcher must serve the whole face
 * group.
 */
#include <quill/shapes/association/Borders.h>

#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/shapes/association/NearPoints.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>
#include <limits>
#include <map>
#include <numeric>
#include <set>
#include <tuple>

using namespace quill;

namespace {

using Edge = PreciseFace::Edge;
using Loop = std::vector<unsigned>;    // vertex records; the last leads back to the first
using Cuts = std::vector<std::size_t>; // places in a loop, rising

constexpr float toleranceFraction = 0.05f; // of the face's diagonal
constexpr float far = std::numeric_limits<float>::max();

class Border {
  public:
    // Each border edge that no walk has passed yet starts a new one, so a hole gets a loop of its
    // own. The mesh and its vertex arrays are kept by reference and must outlive this object.
    Border(JtTopoMesh& mesh, unsigned group) : _mesh(mesh), _arrays(mesh.vtxRecPool()->arrays()) {
        const unsigned first = mesh.faceGroupStart(group), end = first + mesh.numPrims(group);
        for (unsigned prim = first; prim < end; ++prim)
            for (unsigned facet = 0; facet < mesh.numAtoms(prim); ++facet)
                if (hasArea(prim, facet))
                    for (unsigned char corner = 0; corner < 3; ++corner)
                        if (const Jt::HEdgeHandle edge{group, prim, facet, corner};
                            isBorder(edge) && !_passed.contains(key(edge)))
                            trace(edge);
    }

    JtVec3f at(unsigned record) const { return JtVec3f::from(&_arrays.coords[3 * std::size_t(record)]); }

    Cuts flagsOf(const Loop& loop) const {
        Cuts flagged;
        for (std::size_t i = 0; i < loop.size(); ++i)
            if (isFlagged(loop[i])) flagged.push_back(i);
        return flagged;
    }

    std::vector<Loop> loops;

  private:
    static std::tuple<unsigned, unsigned, unsigned> key(const Jt::HEdgeHandle& edge) {
        return {edge.prim, edge.facet, edge.corner};
    }
    // There may be fewer flags than records. A record beyond them counts as unflagged, and trace
    // relies on that for its starting value ~0u.
    bool isFlagged(unsigned record) const { return record < _arrays.flags.size() && _arrays.flags[record]; }

    // Compares places and not record numbers, since two records can share a place. Only the start
    // of a walk is tested so; the walk itself may pass through such a triangle.
    bool hasArea(unsigned prim, unsigned facet) const {
        const std::span<const unsigned> corners = _mesh.primIndices(prim).subspan(facet, 3);
        return at(corners[0]) != at(corners[1]) && at(corners[1]) != at(corners[2]) &&
               at(corners[2]) != at(corners[0]);
    }

    bool isBorder(const Jt::HEdgeHandle& edge) {
        const Jt::HEdgeHandle opposite = _mesh.oppositeHEdge(edge);
        return !opposite.valid() || opposite.group != edge.group;
    }

    /// Turns about the end of this one. Each half-edge has one opposite, so the turn ends.
    Jt::HEdgeHandle nextBorder(const Jt::HEdgeHandle& edge) {
        Jt::HEdgeHandle next = _mesh.nextHEdge(edge);
        for (std::size_t steps = _mesh.prims().indices.size(); steps; --steps) {
            if (isBorder(next)) return next;
            // `next` is no border here, so its opposite is valid and the turn stays in the same
            // group.
            next = _mesh.nextHEdge(_mesh.oppositeHEdge(next));
        }
        return {};
    }

    void trace(const Jt::HEdgeHandle& start) {
        Loop loop;
        Jt::HEdgeHandle edge = start;
        unsigned reached = ~0u;
        for (; edge.valid() && _passed.insert(key(edge)).second; edge = nextBorder(edge)) {
            // Two triangles may have records of their own in one place, and only one its flag.
            loop.push_back(isFlagged(reached) ? reached : _mesh.vtxRec(_mesh.sourceVtx(edge)));
            reached = _mesh.vtxRec(_mesh.targetVtx(edge));
        }
        // Only a walk that came back to its own start is a loop. The edges of a dropped one stay
        // in _passed, so they don't start another.
        if (!edge.valid() || key(edge) != key(start)) return;
        // The first record was chosen before the walk knew which record the last edge ends in, so
        // that one's flag is looked at now.
        if (isFlagged(reached)) loop[0] = reached;
        loops.push_back(std::move(loop));
    }

    JtTopoMesh& _mesh;
    const Jt::VertexArrays& _arrays;
    std::set<std::tuple<unsigned, unsigned, unsigned>> _passed;
};

/// Lets the loop begin at one of its cuts, and closes both: the first record comes again, and is the last
/// cut.
void openAt(std::size_t cut, Loop& loop, Cuts& cuts) {
    // `cut` must be one of the cuts, or no piece would begin at 0. With 10 records, cuts 2, 5, 9
    // and `cut` 5, the places become 7, 0, 4, sorted 0, 4, 7, and 10 closes them.
    std::ranges::rotate(loop, loop.begin() + std::ptrdiff_t(cut));
    for (std::size_t& place : cuts) place = (place + loop.size() - cut) % loop.size();
    std::ranges::sort(cuts);
    cuts.push_back(loop.size());
    loop.push_back(loop[0]);
}

// Both ends are included, so neighbouring pieces share the record at their cut.
std::vector<unsigned> slice(const Loop& loop, std::size_t from, std::size_t to) {
    return {loop.begin() + std::ptrdiff_t(from), loop.begin() + std::ptrdiff_t(to) + 1};
}

/// Finds the edges that a loop follows: each piece runs from one cut to a later one, between the ends of an
/// edge that no other piece has.
class Matcher {
  public:
    // tolerance reads _diagonal, so that member must stay declared before _reach. The ends of edge
    // e get the numbers 2e and 2e + 1, hence i / 2 and i % 2 in the searches.
    Matcher(const Border& border, const PreciseFace& face, std::vector<Edge> edges, float diagonal)
        : _border(border), _face(face), _edges(std::move(edges)), _used(_edges.size()), _diagonal(diagonal),
          _reach(tolerance(0)) {
        for (const Edge& edge : _edges)
            for (const int end : {0, 1}) {
                _ends.add(edge.ends[end]);
                _reach = std::max(_reach, edge.precision[end]);
            }
        _ends.sort();
    }

    /// False only for a loop that touches the ends of edges and doesn't follow them.
    bool match(const Loop& loop, std::vector<BorderPiece>& pieces) {
        if (matchAt(loop, _border.flagsOf(loop), pieces)) return true;
        // The failed try has freed its edges, so only those of earlier loops are missing here. If
        // no free end lies near the loop, it passes without adding a piece.
        const Cuts nearest = nearestToEnds(loop);
        return nearest.empty() || matchAt(loop, nearest, pieces);
    }

  private:
    struct Step {
        std::size_t to, edge; // `to` counts cuts
    };

    // With a diagonal of 10, an edge precise to 0.01 gets 0.5, and one that may be off by 0.8 gets
    // 0.8.
    float tolerance(float precision) const { return std::max(toleranceFraction * _diagonal, precision); }

    float gap(const Edge& edge, int end, unsigned record) const {
        const float distance = length(edge.ends[end] - _border.at(record));
        return distance < tolerance(edge.precision[end]) ? distance : far;
    }

    /// For a mesh whose flags don't tell where edges end.
    Cuts nearestToEnds(const Loop& loop) const {
        NearPoints records;
        for (const unsigned record : loop) records.add(_border.at(record));
        records.sort();
        std::set<std::size_t> places;
        for (std::size_t e = 0; e < _edges.size(); ++e)
            for (const int end : {0, 1}) {
                if (_used[e]) continue;
                std::pair<float, std::size_t> nearest{far, 0};
                float reach = _reach;
                // visit reads `reach` by reference, so each nearer record narrows the rest of the
                // search. Ends that share their nearest record give one cut.
                records.visit(_edges[e].ends[end], reach, [&](std::size_t place) {
                    nearest = std::min(nearest, std::pair(gap(_edges[e], end, loop[place]), place));
                    reach = std::min(reach, nearest.first);
                });
                if (nearest.first < far) places.insert(nearest.second);
            }
        return {places.begin(), places.end()};
    }

    float gapToAnyEnd(unsigned record) const {
        float least = far, reach = _reach;
        _ends.visit(_border.at(record), reach, [&](std::size_t i) {
            if (!_used[i / 2]) least = std::min(least, gap(_edges[i / 2], i % 2, record));
            reach = std::min(reach, least);
        });
        return least;
    }

    /// The edge that fits this piece best, of one loop of the face when `within` names one.
    std::optional<std::size_t> edgeOf(const Loop& loop, std::size_t from, std::size_t to,
                                      std::optional<int> within) const {
        // Ends alone can't tell two edges between the same corners apart, so a point in between is
        // compared with the curves. A piece of one segment has no record there, and its midpoint
        // serves.
        const std::size_t middle = (from + to) / 2;
        const JtVec3f probe =
            to - from > 1 ? _border.at(loop[middle]) : (_border.at(loop[from]) + _border.at(loop[to])) * 0.5f;
        // Mostly an edge ends right here. Only if none does, all within the tolerance are worth a look.
        std::map<std::size_t, float> fitting;
        // The reach grows from 1/1024 of _reach to 1/128, 1/16, 1/2 and the whole, five rounds at
        // most.
        for (float reach = _reach / 1024;; reach = std::min(8 * reach, _reach)) {
            fitting.clear();
            _ends.visit(_border.at(loop[from]), reach, [&](std::size_t i) {
                const Edge& edge = _edges[i / 2];
                if (_used[i / 2] || edge.loop != within.value_or(edge.loop)) return;
                const int end = i % 2;
                // Either end of the edge may lie at `from`, and the worse of the two gaps counts.
                // An edge met from both its ends keeps the better result.
                const float off = std::max(gap(edge, end, loop[from]), gap(edge, 1 - end, loop[to]));
                if (off == far) return;
                float& least = fitting.try_emplace(i / 2, off).first->second;
                least = std::min(least, off);
            });
            const bool all = !(reach < _reach);
            if (all && fitting.size() == 1) return fitting.begin()->first;
            // An edge not met yet is farther off than `reach`, so a sum within `reach` can't be
            // beaten and the wider rounds are spared.
            const auto [best, least] = nearestCurve(fitting, probe);
            if (all || least <= reach) return best;
        }
    }

    /// Of edges and how far their ends are off. Also answers how far it is off in all.
    std::pair<std::optional<std::size_t>, float> nearestCurve(const std::map<std::size_t, float>& edges,
                                                              const JtVec3f& probe) const {
        std::vector<std::pair<float, std::size_t>> order;
        for (const auto& [e, off] : edges) order.emplace_back(off, e);
        std::ranges::sort(order);
        std::optional<std::size_t> best;
        float least = far;
        for (const auto& [off, e] : order) {
            // A sum is never less than its `off`. Once 0.1 + 0.2 has given 0.3, an edge whose ends
            // are 0.35 off can't win, nor can those after it.
            if (off >= least) break;
            const float distance = _face.distanceToCurve(_edges[e], probe).value_or(far);
            if (distance < tolerance(_edges[e].curvePrecision) && off + distance < least)
                least = off + distance, best = e;
        }
        return {best, least};
    }

    /// A search with a way back. Many edges that lie close together could keep it busy for ever, hence its
    /// budget.
    bool matchAt(Loop loop, Cuts cuts, std::vector<BorderPiece>& pieces) {
        if (cuts.empty()) return false;
        // The first piece must begin where an edge does, so the loop is opened at the cut nearest
        // to a free end.
        openAt(
            *std::ranges::min_element(cuts, {}, [&](std::size_t place) { return gapToAnyEnd(loop[place]); }),
            loop, cuts);
        std::vector<Step> steps;
        const auto reached = [&] { return steps.empty() ? 0 : steps.back().to; };
        const auto back = [&] {
            const Step last = steps.back();
            steps.pop_back();
            _used[last.edge] = false;
            return last.to;
        };
        // `to` is the cut tried as the end of the next piece, which may skip cuts. If 0 to 1 fits
        // but nothing leads on from 1, back answers 1, the loop makes it 2, and 0 to 2 is tried.
        // Four cuts, the closing one included, allow 1064 tries.
        for (std::size_t to = 1, budget = 1000 + 16 * cuts.size(); reached() + 1 < cuts.size();
             ++to, --budget) {
            // The edges taken so far must be freed before giving up, or the second try and the
            // later loops would miss them.
            if (!budget || (to == cuts.size() && steps.empty())) {
                while (!steps.empty()) back();
                return false;
            }
            // The first piece may lie on any loop of the face; the later ones must stay on that
            // same loop.
            if (to == cuts.size())
                to = back();
            else if (const auto edge =
                         edgeOf(loop, cuts[reached()], cuts[to],
                                steps.empty() ? std::nullopt : std::optional(_edges[steps[0].edge].loop)))
                steps.push_back({to, *edge}), _used[*edge] = true;
        }
        for (std::size_t i = steps.size(); i-- > 0;) {
            pieces.push_back(
                {slice(loop, cuts[i ? steps[i - 1].to : 0], cuts[steps[i].to]), _edges[steps[i].edge]});
            if (_VorDebug::testOption(_VorDebug::VorBOUNDARY_EDGES, 1)) report(pieces.back());
        }
        return true;
    }

    void report(const BorderPiece& piece) const {
        std::vector<float> distances;
        for (const unsigned record : piece.records)
            if (const auto distance = _face.distanceToCurve(piece.edge, _border.at(record)))
                distances.push_back(*distance);
        if (distances.empty()) return;
        post(VorInfo::VorMESSAGE, "\tPrecise Edge Validated:\n", "\t\tLength:\t", piece.records.size() - 1,
             "\n", "\t\tMin Dist:\t", std::ranges::min(distances), "\n", "\t\tMax Dist:\t",
             std::ranges::max(distances), "\n", "\t\tAvg Dist:\t",
             std::reduce(distances.begin(), distances.end()) / float(piece.records.size()), "\n",
             "\t\tBBox Diag:\t", _diagonal, "\n");
    }

    const Border& _border;
    const PreciseFace& _face;
    const std::vector<Edge> _edges;
    std::vector<bool> _used;
    const float _diagonal;
    float _reach;     // the largest tolerance of an end
    NearPoints _ends; // two for each edge
};

} // namespace

std::vector<BorderPiece> quill::traceBorders(JtTopoMesh& mesh, unsigned faceGroup) {
    std::vector<BorderPiece> pieces;
    const Border border(mesh, faceGroup);
    for (Loop loop : border.loops) {
        Cuts cuts = border.flagsOf(loop);
        if (cuts.empty()) cuts = {0};
        // With 6 records and flags at 1 and 4, the cuts become 0, 3, 6 and give two pieces of four
        // records. A loop without flags gives one piece that begins and ends with the same record.
        openAt(cuts[0], loop, cuts);
        for (std::size_t i = 1; i < cuts.size(); ++i)
            pieces.push_back({slice(loop, cuts[i - 1], cuts[i]), {}});
    }
    return pieces;
}

bool quill::matchBorders(JtTopoMesh& mesh, unsigned faceGroup, const PreciseFace& face,
                         std::vector<BorderPiece>& pieces) {
    const std::optional<JtBox3f> box = face.box();
    std::vector<Edge> edges;
    if (!box || !face.edges(edges)) return false;
    const Border border(mesh, faceGroup);
    Matcher matcher(border, face, std::move(edges), box->diagonal());
    bool all = true;
    // A loop that fails doesn't stop the others, so pieces may have been added even when the
    // answer is false.
    for (const Loop& loop : border.loops)
        if (!matcher.match(loop, pieces)) {
            post(VorInfo::VorMESSAGE, "Failed to find precise edges for loop!\n");
            all = false;
        }
    // Strips that lie nowhere near the face don't pass for a face without a border.
    return all && (!pieces.empty() || border.loops.empty());
}
