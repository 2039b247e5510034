#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/PairEdges.h>

#include <algorithm>
#include <bit>
#include <numeric>

namespace {

constexpr unsigned none = ~0u;

/// Lays strips over triangles one by one. Each starts where few neighbours are left, since such a triangle
/// would soon be left alone, and takes the longest of its three ways.
class Strips {
  public:
    Strips(const Jt::Array<unsigned>& corners, Jt::PrimArrays& prims)
        : _corners(corners), _prims(prims), _opposite(Jt::pairEdges(corners)) {
        _seen.resize(corners.size() / 3, 0);
    }

    void lay(unsigned first, unsigned end) { ///< over a range of the triangles
        _first = first;
        _end = end;
        for (unsigned triangle = first; triangle < end; ++triangle) noteLonely(triangle);
        for (unsigned next = first; next < end || !_lonely.empty();) {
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

    bool isFree(unsigned triangle) const {
        return triangle >= _first && triangle < _end && _seen[triangle] != taken;
    }
    bool isFreeAcross(unsigned edge) const { return _opposite[edge] != none && isFree(_opposite[edge] / 3); }
    void noteLonely(unsigned triangle) {
        const unsigned edge = 3 * triangle;
        if (isFree(triangle) && isFreeAcross(edge) + isFreeAcross(edge + 1) + isFreeAcross(edge + 2) < 2)
            _lonely.push_back(triangle);
    }

    // The edges through which a strip enters its triangles when it begins along this one.
    void follow(unsigned edge, Jt::Array<unsigned>& way) {
        way.clear();
        ++_walk;
        for (bool left = true; edge != none && isFree(edge / 3) && _seen[edge / 3] != _walk; left = !left) {
            _seen[edge / 3] = _walk;
            way.push_back(edge);
            edge = _opposite[left ? Jt::nextEdge(edge) : Jt::prevEdge(edge)];
        }
    }
    void layFrom(unsigned triangle) {
        follow(3 * triangle, _best);
        for (unsigned edge = 3 * triangle + 1; edge < 3 * triangle + 3; ++edge) {
            follow(edge, _way);
            if (_way.size() > _best.size()) _way.swap(_best);
        }
        _prims.indices.push_back(_corners[_best[0]]);
        _prims.indices.push_back(_corners[Jt::nextEdge(_best[0])]);
        for (const unsigned edge : _best) {
            _prims.indices.push_back(_corners[Jt::prevEdge(edge)]);
            _seen[edge / 3] = taken;
        }
        _prims.primEnds.push_back(unsigned(_prims.indices.size()));
        for (const unsigned edge : _best)
            for (const unsigned side : {edge, Jt::nextEdge(edge), Jt::prevEdge(edge)})
                if (isFreeAcross(side)) noteLonely(_opposite[side] / 3);
    }

    const Jt::Array<unsigned>& _corners;
    Jt::PrimArrays& _prims;
    Jt::Array<unsigned> _opposite, _lonely, _way, _best;
    Jt::Array<unsigned> _seen; // the last walk over each triangle, or taken
    unsigned _first = 0, _end = 0, _walk = 0;
};

/// Brings triangles that came in no order near their neighbours in memory, as far as the order of their
/// vertices tells who those are. Else nearly every step from one to the next waits for the memory.
void sortByVertex(Jt::Array<unsigned>& corners, std::size_t first) {
    const std::size_t count = (corners.size() - first) / 3;
    if (count < 4096) return;
    unsigned* const triangles = corners.data() + first;
    const auto [low, high] = std::minmax_element(triangles, triangles + 3 * count);
    const unsigned lowest = *low, shift = unsigned(std::bit_width((*high - lowest) / (count / 2)));
    const auto bucket = [&](const unsigned* t) { return (std::min({t[0], t[1], t[2]}) - lowest) >> shift; };
    Jt::Array<unsigned> starts;
    starts.resize(std::size_t((*high - lowest) >> shift) + 2, 0);
    for (std::size_t t = 0; t < count; ++t) ++starts[bucket(triangles + 3 * t) + 1];
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    const Jt::Array<unsigned> unsorted(std::span<const unsigned>(triangles, 3 * count));
    for (const unsigned* t = unsorted.begin(); t != unsorted.end(); t += 3)
        std::copy_n(t, 3, triangles + 3 * std::size_t(starts[bucket(t)]++));
}

} // namespace

bool JtTriStripperEngine::apply(JtTopoMesh& target, const JtTopoMesh& source) const {
    if (source.primType() != JtTopoMesh::tTriStrips || target.primType() != JtTopoMesh::tTriStrips)
        return false;
    Jt::Array<unsigned> corners;
    Jt::Array<Jt::FaceGroup> ends; // of each group's triangles
    for (const Jt::FaceGroup& group : source.faceGroups()) {
        const std::size_t first = corners.size();
        source.appendTriangles(group.firstPrim, source.numPrims(group.number), corners);
        sortByVertex(corners, first);
        ends.push_back({group.number, unsigned(corners.size() / 3)});
    }

    Jt::PrimArrays prims;
    prims.numFaceGroups = source.numFaceGroups();
    prims.primEnds.push_back(0);
    Strips strips(corners, prims);
    unsigned first = 0;
    for (const auto& [group, end] : ends) {
        if (first < end) prims.groups.push_back({group, unsigned(prims.primEnds.size()) - 1});
        strips.lay(first, end);
        first = end;
    }
    const Jt::SharedPtr<JtVertexRecordPool> pool = source.vtxRecPool(); // the target may be the source
    target.removeAllPrimitives();
    return target.setVtxRecPool(pool) && target.adopt(std::move(prims));
}
