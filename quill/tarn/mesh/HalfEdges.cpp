/*
 * Works out which records, vertices and triangle edges of a mesh meet, from the rings of its
 * collocated pool. Records come first, since they number the places by which vertices and edges
 * are joined. Edges are paired for strips alone.
 */
#include <quill/tarn/mesh/HalfEdges.h>

#include <algorithm>
#include <utility>

namespace Jt {
HalfEdges::HalfEdges(const JtTopoMesh& mesh)
    : version(mesh.vtxRecPool()->version()), places(mesh.numVtxRecs()) {
    joinRecords(mesh);
    joinVertices(mesh.prims());
    facetEnds.push_back(0);
    if (mesh.primType() == JtTopoMesh::tTriStrips) joinEdges(mesh.prims());
}

void HalfEdges::joinRecords(const JtTopoMesh& mesh) {
    VertexRecordPoolConstInternals view;
    std::as_const(*mesh.vtxRecPool())._acquireInternals(view);
    places.expect(std::min<std::size_t>(mesh.prims().indices.size(), view.numVtxRecs));
    unsigned place = 0;
    for (const unsigned record : mesh.prims().indices) {
        if (places.at(record) != none) continue;
        places[record] = place;
        // Gives the whole ring one number, so its other records are passed over later. A negative
        // next means the record is alone.
        for (int next = view.nextEquivalent(record); next >= 0 && unsigned(next) != record;
             next = view.ring[next])
            places[unsigned(next)] = place;
        ++place;
    }
    leaving.resize(place, none);
}

void HalfEdges::joinVertices(const PrimArrays& prims) {
    Array<unsigned> last;
    last.resize(leaving.size(), none);
    equivalent.resize(prims.indices.size());
    for (unsigned vertex = 0; vertex < equivalent.size(); ++vertex) {
        unsigned& before = last[places.at(prims.indices[vertex])];
        // Hooks the vertex in behind the last one on its place: 2, 5 and 9 give 2 to 5, 5 to 9 and
        // 9 back to 2.
        equivalent[vertex] = before == none ? vertex : std::exchange(equivalent[before], vertex);
        before = vertex;
    }
}

void HalfEdges::joinEdges(const PrimArrays& prims) {
    Array<unsigned> corners; // of each triangle, the places of its vertices
    corners.reserve(3 * prims.indices.size());
    facetEnds.reserve(prims.primEnds.size());
    for (std::size_t p = 0; p + 1 < prims.primEnds.size(); ++p) {
        const unsigned* strip = prims.indices.data() + prims.primEnds[p];
        const unsigned vertices = prims.primEnds[p + 1] - prims.primEnds[p];
        // Written with a sum, as vertices - 2 would wrap for a strip of one.
        for (unsigned facet = 0; facet + 2 < vertices; ++facet)
            for (unsigned c = 0; c < 3; ++c) corners.push_back(places.at(strip[corner(facet, c)]));
        facetEnds.push_back(unsigned(corners.size() / 3));
    }
    opposite = pairEdges(corners);
    // Edge 7 belongs to the triangle whose corners start at 6. The last edge to leave a place
    // wins.
    for (unsigned edge = 0; edge < corners.size(); ++edge)
        if (isProperTriangle(corners.data() + edge / 3 * 3)) leaving[corners[edge]] = edge;
}

} // namespace Jt
