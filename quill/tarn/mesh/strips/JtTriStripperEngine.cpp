/*
 * Lays the triangles of a strip mesh out anew as longer strips, each face group by itself. The
 * groups are split into runs, and each run fills arrays of its own: a group is unpacked into
 * separate triangles, these are sorted when there are many, and strips are then laid greedily
 * across shared edges. Last, the runs are put behind one another in their old order, so it doesn't
 * matter which thread ends first. The vertex records stay as they are; only the indices that name
 * them change.
 */
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/PairEdges.h>

#include <algorithm>
#include <bit>
#include <numeric>

namespace {

using Jt::none;

/// Lays strips over triangles one by one. Each starts where few neighbours are left, since such a triangle
/// would soon be left alone, and takes the longest of its three ways.
class Strips {
  public:
    explicit Strips(Jt::PrimArrays& prims) : _prims(prims) {}

    // Appends to what earlier calls laid, so one object serves several groups in turn. The corners
    // are only borrowed and must stay in place until the call returns.
    void lay(std::span<const unsigned> corners) {
        _corners = corners;
        _opposite = Jt::pairEdges(corners);
        const unsigned end = unsigned(corners.size() / 3);
        _seen.clear();
        _seen.resize(end, 0);
        _walk = 0;
        for (unsigned triangle = 0; triangle < end; ++triangle) noteLonely(triangle);
        // Lonely triangles go first, the latest noted before the others, and the plain count only
        // goes on when there are none. A triangle can be noted twice, or be taken while it waits,
        // hence the test before laying.
        for (unsigned next = 0; next < end || !_lonely.empty();) {
            unsigned triangle = next;
            if (_lonely.empty())
                ++next;
            else
                triangle = _lonely.back(), _lonely.pop_back();
            if (isFree(triangle)) layFrom(triangle);
        }
    }

  private:
    static constexpr unsigned taken = none;

    bool isFree(unsigned triangle) const { return _seen[triangle] != taken; }
    bool isFreeAcross(unsigned edge) const { return _opposite[edge] != none && isFree(_opposite[edge] / 3); }
    void noteLonely(unsigned triangle) {
        const unsigned edge = 3 * triangle;
        if (isFree(triangle) && isFreeAcross(edge) + isFreeAcross(edge + 1) + isFreeAcross(edge + 2) < 2)
            _lonely.push_back(triangle);
    }

    // The edges through which a strip enters its triangles when it begins along this one.
    void follow(unsigned edge, Jt::Array<unsigned>& way) {
        way.clear();
        // A new number voids the marks of earlier walks, so nothing has to be cleared between
        // them.
        ++_walk;
        // Strips leave their triangles by the next and the previous edge in turn. Entered along v0
        // v1, the first triangle adds v2 and is left through v1 v2; the second is entered along v2
        // v1, adds v3 and is left through v2 v3. The test against the walk's own number ends it
        // where it meets itself, as on a closed ring.
        for (bool left = true; edge != none && isFree(edge / 3) && _seen[edge / 3] != _walk; left = !left) {
            _seen[edge / 3] = _walk;
            way.push_back(edge);
            edge = _opposite[left ? Jt::nextEdge(edge) : Jt::prevEdge(edge)];
        }
    }
    // The triangle must be free: then each walk has at least one edge, and there is a first one to
    // start from. Among ways of equal length the earliest stays.
    void layFrom(unsigned triangle) {
        follow(3 * triangle, _best);
        for (unsigned edge = 3 * triangle + 1; edge < 3 * triangle + 3; ++edge) {
            follow(edge, _way);
            if (_way.size() > _best.size()) _way.swap(_best);
        }
        // The first edge gives two corners and each triangle one more, so 5 triangles take 7
        // indices instead of 15.
        _prims.indices.push_back(_corners[_best[0]]);
        _prims.indices.push_back(_corners[Jt::nextEdge(_best[0])]);
        for (const unsigned edge : _best) {
            _prims.indices.push_back(_corners[Jt::prevEdge(edge)]);
            _seen[edge / 3] = taken;
        }
        _prims.primEnds.push_back(unsigned(_prims.indices.size()));
        // Neighbours are counted only after the whole strip is taken; before that, triangles about
        // to go would still pass as free.
        for (const unsigned edge : _best)
            for (const unsigned side : {edge, Jt::nextEdge(edge), Jt::prevEdge(edge)})
                if (isFreeAcross(side)) noteLonely(_opposite[side] / 3);
    }

    Jt::PrimArrays& _prims;
    std::span<const unsigned> _corners;
    Jt::Array<unsigned> _opposite, _lonely, _way, _best;
    Jt::Array<unsigned> _seen; // the last walk over each triangle, or taken
    unsigned _walk = 0;
};

/// Brings triangles that came in no order near their neighbours in memory, as far as the order of their
/// vertices tells who those are. Else nearly every step from one to the next waits for the memory.
void sortByVertex(Jt::Array<unsigned>& corners) {
    const std::size_t count = corners.size() / 3;
    if (count < 4096) return;
    unsigned* const triangles = corners.data();
    const auto [low, high] = std::minmax_element(triangles, triangles + 3 * count);
    // Makes the buckets so wide that there are at most half as many as triangles. With 10000
    // triangles over vertices 0 to 39999, 39999 / 5000 is 7, the shift is 3, and there are 5000
    // buckets.
    const unsigned lowest = *low, shift = unsigned(std::bit_width((*high - lowest) / (count / 2)));
    const auto bucket = [&](const unsigned* t) { return (std::min({t[0], t[1], t[2]}) - lowest) >> shift; };
    Jt::Array<unsigned> starts;
    starts.resize(std::size_t((*high - lowest) >> shift) + 2, 0);
    // Counting one place further on makes the sums below give the first place of each bucket.
    for (std::size_t t = 0; t < count; ++t) ++starts[bucket(triangles + 3 * t) + 1];
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    const Jt::Array<unsigned> unsorted(std::span<const unsigned>(triangles, 3 * count));
    for (const unsigned* t = unsorted.begin(); t != unsorted.end(); t += 3)
        std::copy_n(t, 3, triangles + 3 * std::size_t(starts[bucket(t)]++));
}

/// Face groups one after the other, with so many indices that another thread is worth its while
struct Run {
    std::span<const Jt::FaceGroup> groups;
    Jt::PrimArrays prims;
};

std::vector<Run> runsOf(const JtTopoMesh& mesh) {
    constexpr unsigned worthAThread = 16384;
    const Jt::PrimArrays& prims = mesh.prims();
    const std::span<const Jt::FaceGroup> groups = prims.groups;
    std::vector<Run> runs;
    // A run is closed once it has enough indices, or at the last group. Groups with 10000, 8000
    // and 5000 indices give one run of the first two and one of the third.
    for (std::size_t first = 0, next = 1; next <= groups.size(); ++next) {
        const unsigned end = next < groups.size() ? groups[next].firstPrim : mesh.numPrims();
        if (next < groups.size() &&
            prims.primEnds[end] - prims.primEnds[groups[first].firstPrim] < worthAThread)
            continue;
        runs.push_back({groups.subspan(first, next - first), {}});
        first = next;
    }
    return runs;
}

Jt::PrimArrays joined(const std::vector<Run>& runs) {
    std::size_t numPrims = 0, numIndices = 0;
    for (const Run& run : runs) numPrims += run.prims.primEnds.size(), numIndices += run.prims.indices.size();
    Jt::PrimArrays all;
    all.primEnds.reserveToFill(numPrims + 1);
    all.indices.reserveToFill(numIndices);
    all.primEnds.push_back(0);
    for (const auto& [groups, prims] : runs) {
        // If the runs so far hold two strips that end at 5 and 9, a group at strip 0 of the next
        // run moves to 2, and an end of 4 becomes 13.
        const unsigned firstPrim = unsigned(all.primEnds.size()) - 1,
                       firstIndex = unsigned(all.indices.size());
        for (const auto& [group, first] : prims.groups) all.groups.push_back({group, firstPrim + first});
        for (const unsigned end : prims.primEnds) all.primEnds.push_back(firstIndex + end);
        all.indices.append(prims.indices.data(), prims.indices.size());
    }
    return all;
}

} // namespace

bool JtTriStripperEngine::apply(JtTopoMesh& target, const JtTopoMesh& source) const {
    if (source.primType() != JtTopoMesh::tTriStrips || target.primType() != JtTopoMesh::tTriStrips)
        return false;
    std::vector<Run> runs = runsOf(source);
    Jt::parallel(runs.size(), runs.size(), [&](std::size_t r) {
        Jt::PrimArrays& prims = runs[r].prims;
        Strips strips(prims);
        Jt::Array<unsigned> corners;
        for (const auto& [group, firstPrim] : runs[r].groups) {
            corners.clear();
            source.appendTriangles(firstPrim, source.numPrims(group), corners);
            if (corners.empty()) continue;
            sortByVertex(corners);
            // The ends of a run have no leading 0, so their number is that of the next strip.
            prims.groups.push_back({group, unsigned(prims.primEnds.size())});
            strips.lay(corners);
        }
    });
    Jt::PrimArrays prims = joined(runs);
    prims.numFaceGroups = source.numFaceGroups();
    const Jt::SharedPtr<JtVertexRecordPool> pool = source.vtxRecPool(); // the target may be the source
    target.removeAllPrimitives();
    return target.setVtxRecPool(pool) && target.adopt(std::move(prims));
}
