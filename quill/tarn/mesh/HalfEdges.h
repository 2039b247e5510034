#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/PairEdges.h>

namespace Jt {

/// How the triangles of a mesh hang together. Positions in it are flat: a vertex is a position among the
/// mesh's indices, a half-edge three times the number of its triangle plus its corner.
struct HalfEdges {
    explicit HalfEdges(const JtTopoMesh& mesh); ///< of a collocated pool

    /// The corners of a strip's triangle, counted from its first vertex. Every other triangle is turned, so
    /// that all look the same way.
    static unsigned corner(unsigned triangle, unsigned corner) {
        return triangle + (triangle % 2 == 1 && corner < 2 ? 1 - corner : corner);
    }

    std::uint64_t version;      ///< of the pool
    Array<unsigned> facetEnds;  ///< of each primitive, a leading 0
    Array<unsigned> opposite;   ///< of each half-edge, or none
    RecordMap places;           ///< of each record in a ring that the mesh uses: the number of that ring
    Array<unsigned> leaving;    ///< of each place: a half-edge that starts there, or none
    Array<unsigned> equivalent; ///< of each vertex: the next one on the same place, in a ring

  private:
    void joinRecords(const JtTopoMesh& mesh);
    void joinVertices(const PrimArrays& prims);
    void joinEdges(const PrimArrays& prims);
};

} // namespace Jt
