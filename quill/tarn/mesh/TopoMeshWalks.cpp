/*
 * Walks a mesh by handles: from primitives to their vertices, facets and half-edges, and from a
 * vertex or edge to its neighbours. Primitives are slices of one index array, cut by primEnds, and
 * face groups are runs of primitives in a list sorted by number. A handle that points nowhere, or
 * a step past the end, gives an invalid handle. Half-edges and the box tree depend on positions,
 * so they are built when first needed and again once the pool's version has changed.
 */
#include <quill/tarn/mesh/HalfEdges.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/search/BoxTree.h>
#include <quill/tarn/mesh/strips/StripTriangles.h>

#include <algorithm>

namespace {

using Jt::none;
constexpr unsigned weak = none - 1; // in place of a primitive: the vertex is a record itself

// Which of the ranges that end at these values holds a position.
unsigned rangeOf(const Jt::Array<unsigned>& ends, unsigned position) {
    // The list opens with the start of the first range, hence the - 1. With 0, 4, 7 position 4
    // gives range 1; with 0, 4, 4, 7 it gives 2, since an empty range holds nothing.
    return unsigned(std::upper_bound(ends.begin(), ends.end(), position) - ends.begin()) - 1;
}

// Needs the groups in ascending order of number. Gives the group itself or, when there is none,
// the next higher one, so callers that need an exact match compare the number.
auto firstFrom(std::span<const Jt::FaceGroup> groups, unsigned number) {
    return std::lower_bound(groups.begin(), groups.end(), number,
                            [](const Jt::FaceGroup& group, unsigned n) { return group.number < n; });
}

// Counts triangles, segments, polygons or points: 5 vertices make 3 triangles in a strip, 4
// segments in a polyline, 1 polygon or 5 points. The checks for short primitives keep the unsigned
// subtraction from wrapping.
std::size_t atomsOf(JtTopoMesh::PrimType type, std::size_t vertices) {
    switch (type) {
    case JtTopoMesh::tTriStrips:
        return vertices < 3 ? 0 : vertices - 2;
    case JtTopoMesh::tPolylines:
        return vertices < 2 ? 0 : vertices - 1;
    case JtTopoMesh::tPolygons:
        return vertices > 0;
    case JtTopoMesh::tPoints:
        break;
    }
    return vertices;
}

} // namespace

// For a group that doesn't exist this is the start of the next higher one, or the end of all
// primitives.
unsigned JtTopoMesh::faceGroupStart(unsigned group) const {
    const auto groups = faceGroups();
    const auto found = firstFrom(groups, group);
    return found == groups.end() ? numPrims() : found->firstPrim;
}

// A group ends where the next one starts. If group 2 starts at 0 and group 5 at 4, with 7
// primitives in all, group 2 has 4, group 5 has 3 and group 3 has 0.
unsigned JtTopoMesh::numPrims(unsigned group) const {
    const auto groups = faceGroups();
    const auto found = firstFrom(groups, group);
    if (found == groups.end() || found->number != group) return 0;
    return (found + 1 == groups.end() ? numPrims() : found[1].firstPrim) - found->firstPrim;
}

unsigned JtTopoMesh::faceGroupOfPrim(unsigned prim) const {
    if (prim >= numPrims()) return none;
    const auto groups = faceGroups();
    const auto after =
        std::upper_bound(groups.begin(), groups.end(), prim,
                         [](unsigned p, const Jt::FaceGroup& group) { return p < group.firstPrim; });
    // The last group that starts at or before the primitive. This relies on the first group
    // starting at 0; otherwise the step back would leave the list.
    return after[-1].number;
}

std::span<const unsigned> JtTopoMesh::primIndices(unsigned prim) const {
    if (prim >= numPrims()) return {};
    const Jt::PrimArrays& all = prims();
    // primEnds needs one entry more than there are primitives, so that the last one has an end
    // too.
    return {all.indices.data() + all.primEnds[prim], all.primEnds[prim + 1] - all.primEnds[prim]};
}

std::size_t JtTopoMesh::numAtoms(unsigned prim) const { return atomsOf(_primType, primIndices(prim).size()); }

std::size_t JtTopoMesh::numAtoms() const {
    std::size_t count = 0;
    for (unsigned prim = 0; prim < numPrims(); ++prim)
        count += atomsOf(_primType, _prims.primEnds[prim + 1] - _prims.primEnds[prim]);
    return count;
}

void JtTopoMesh::appendTriangles(unsigned firstPrim, unsigned count, Jt::Array<unsigned>& triangles) const {
    if (_primType != tTriStrips || firstPrim >= numPrims()) return;
    // A count that is too large means all the rest; subtracting first keeps the sum from
    // overflowing.
    count = std::min(count, numPrims() - firstPrim);
    const auto& ends = prims().primEnds;
    // Three corners for each index is more than strips can need: 5 indices get room for 15 corners
    // and use at most 9. The room comes before the pointer is taken, as growth may move the array;
    // the resize at the end counts in what was written.
    triangles.makeRoom(triangles.size() + 3 * std::size_t(ends[firstPrim + count] - ends[firstPrim]));
    unsigned* end = triangles.end();
    for (unsigned prim = firstPrim; prim < firstPrim + count; ++prim)
        Jt::forStripTriangles(primIndices(prim),
                              [&](const unsigned* corners) { end = std::copy_n(corners, 3, end); });
    triangles.resize(std::size_t(end - triangles.data()));
}

Jt::FacetHandle JtTopoMesh::firstFacetOnPrim(unsigned prim) const {
    if (numAtoms(prim) == 0) return {};
    return {faceGroupOfPrim(prim), prim, 0};
}

Jt::VtxHandle JtTopoMesh::firstVtxOnPrim(unsigned prim) const {
    if (primIndices(prim).empty()) return {};
    return {faceGroupOfPrim(prim), prim, 0};
}

// Here the primitive is counted within its group, not within the mesh.
Jt::VtxHandle JtTopoMesh::firstVtxOnPrim(unsigned group, unsigned prim) const {
    return prim < numPrims(group) ? firstVtxOnPrim(faceGroupStart(group) + prim) : Jt::VtxHandle();
}

Jt::VtxHandle JtTopoMesh::nextVtxOnPrim(const Jt::VtxHandle& vtx) const {
    // A weak handle ends here too: its primitive number is past the last, so it has no indices.
    if (!vtx.valid() || vtx.vtx + 1 >= primIndices(vtx.prim).size()) return {};
    return {vtx.group, vtx.prim, vtx.vtx + 1};
}

unsigned JtTopoMesh::vtxRec(const Jt::VtxHandle& vtx) const {
    if (!vtx.valid()) return none;
    // A weak handle holds the record itself in vtx, which is checked against the records instead
    // of a strip.
    if (vtx.prim == weak) return vtx.vtx < numVtxRecs() ? vtx.vtx : none;
    const std::span<const unsigned> indices = primIndices(vtx.prim);
    return vtx.vtx < indices.size() ? indices[vtx.vtx] : none;
}

// The result no longer depends on a place in a primitive, only on the record. A weak handle comes
// back unchanged.
Jt::VtxHandle JtTopoMesh::makeWeak(const Jt::VtxHandle& vtx) const {
    const unsigned record = vtxRec(vtx);
    return record == none ? Jt::VtxHandle() : Jt::VtxHandle{vtx.group, weak, record};
}

Jt::FacetHandle JtTopoMesh::createPrimitive(unsigned group, const Jt::VtxHandle* vertices, unsigned n) {
    Jt::Array<unsigned> records;
    for (unsigned i = 0; i < n; ++i) {
        records.push_back(vtxRec(vertices[i]));
        // All vertices are looked up before anything is added, so one bad handle leaves the mesh
        // as it was.
        if (records.back() == none) return {};
    }
    const unsigned starts[] = {0, n};
    if (n == 0 || !addPrimitives(group, 1, starts, records.data())) return {};
    // The new primitive is the last of its group: if the group starts at 4 and now has 3, it is
    // number 6.
    return {group, faceGroupStart(group) + numPrims(group) - 1, 0};
}

bool JtTopoMesh::ensureTopology() {
    if (_primType == tTriStrips) joinEdges(); // the others have no half-edges
    return true;
}

// Only the pool's version is compared, so a change of primitives that leaves it alone must drop
// _halfEdges itself.
void JtTopoMesh::joinEdges() {
    if (_halfEdges && _halfEdges->version == _pool->version()) return;
    _pool->collocate();
    _halfEdges = std::make_unique<Jt::HalfEdges>(*this);
}

Jt::VtxHandle JtTopoMesh::nextEquivVtx(const Jt::VtxHandle& vtx) {
    if (vtxRec(vtx) == none || vtx.prim == weak) return {};
    joinEdges();
    // Equivalents are places in the whole index array. With primEnds 0, 4, 7, vertex 1 of
    // primitive 1 is place 5, and an answer of 2 turns back into vertex 2 of primitive 0.
    const unsigned next = _halfEdges->equivalent[_prims.primEnds[vtx.prim] + vtx.vtx];
    const unsigned prim = rangeOf(_prims.primEnds, next);
    return {faceGroupOfPrim(prim), prim, next - _prims.primEnds[prim]};
}

Jt::HEdgeHandle JtTopoMesh::anyHalfEdge(const Jt::VtxHandle& vtx) {
    const unsigned record = vtxRec(vtx);
    if (record == none || _primType != tTriStrips) return {};
    joinEdges();
    const Jt::HalfEdges& edges = *_halfEdges;
    // Where surfaces only touch, the vertex's own triangles say which one is meant.
    if (vtx.prim != weak)
        for (unsigned facet = vtx.vtx < 2 ? 0 : vtx.vtx - 2; facet <= vtx.vtx; ++facet)
            for (unsigned char corner = 0; corner < 3; ++corner) {
                // Triangle i uses vertices i to i + 2, so vertex 5 can lie in triangles 3, 4 and
                // 5. A facet past the end has an invalid source and never matches.
                const Jt::HEdgeHandle edge{vtx.group, vtx.prim, facet, corner};
                if (sourceVtx(edge) == vtx && isProper(edge)) return edge;
            }
    const unsigned place = edges.places.at(record); // none: another mesh's record
    return place == none ? Jt::HEdgeHandle() : handle(edges.leaving[place]);
}

// A triangle with an area, not one that only leads a strip on.
bool JtTopoMesh::isProper(const Jt::HEdgeHandle& edge) const {
    // Places are compared, not records: two records in one position make the triangle flat as
    // well. Needs joinEdges() first and a facet within the strip.
    const std::span<const unsigned> strip = primIndices(edge.prim);
    const auto place = [&](unsigned i) { return _halfEdges->places.at(strip[edge.facet + i]); };
    return place(0) != place(1) && place(1) != place(2) && place(2) != place(0);
}

Jt::HEdgeHandle JtTopoMesh::handle(unsigned edge) const {
    if (edge == none) return {};
    // Half-edges are numbered 3 to a facet across all primitives. With facetEnds 0, 2, 5, edge 10
    // is corner 1 of facet 3, which is facet 1 of primitive 1.
    const unsigned prim = rangeOf(_halfEdges->facetEnds, edge / 3);
    return {faceGroupOfPrim(prim), prim, edge / 3 - _halfEdges->facetEnds[prim],
            static_cast<unsigned char>(edge % 3)};
}

Jt::HEdgeHandle JtTopoMesh::nextHEdge(const Jt::HEdgeHandle& edge) const {
    if (!edge.valid()) return {};
    return {edge.group, edge.prim, edge.facet, static_cast<unsigned char>((edge.corner + 1) % 3)};
}

Jt::HEdgeHandle JtTopoMesh::prevHEdge(const Jt::HEdgeHandle& edge) const {
    if (!edge.valid()) return {};
    // Adding 2 steps back by one without going negative: corner 0 gives 2.
    return {edge.group, edge.prim, edge.facet, static_cast<unsigned char>((edge.corner + 2) % 3)};
}

Jt::HEdgeHandle JtTopoMesh::oppositeHEdge(const Jt::HEdgeHandle& edge) {
    // This check keeps the index below in range, and keeps joinEdges() from running for meshes
    // without half-edges.
    if (!sourceVtx(edge).valid()) return {};
    joinEdges();
    return handle(_halfEdges->opposite[3 * (_halfEdges->facetEnds[edge.prim] + edge.facet) + edge.corner]);
}

Jt::VtxHandle JtTopoMesh::sourceVtx(const Jt::HEdgeHandle& edge) const {
    if (!edge.valid() || edge.corner > 2 || _primType != tTriStrips || edge.facet >= numAtoms(edge.prim))
        return {};
    return {edge.group, edge.prim, Jt::HalfEdges::corner(edge.facet, edge.corner)};
}

Jt::VtxHandle JtTopoMesh::targetVtx(const Jt::HEdgeHandle& edge) const { return sourceVtx(nextHEdge(edge)); }

const Jt::BoxTree& JtTopoMesh::boxTree() {
    if (!_boxTree || _boxTreeVersion != _pool->version()) {
        _boxTree = Jt::guarded([&] { return std::make_unique<Jt::BoxTree>(*this); });
        // Set last, so that a build that raises is tried again on the next call. A rebuild
        // destroys the old tree, and with it any reference handed out earlier.
        _boxTreeVersion = _pool->version();
    }
    return *_boxTree;
}
