/*
 * Tests what is derived from a mesh's primitives: the half-edges that link neighbouring triangles,
 * the rings of vertices at one place, weak vertices that carry over to another mesh, and the box
 * tree over its atoms. The expected numbers come from small grids, a tetrahedron and one strip
 * that repeats records. Walks around a vertex combine previous, next and opposite half-edges, so a
 * wrong link shows as a wrong count or an open fan.
 */
#include "Meshes.h"

#include <quill/tarn/mesh/search/BoxTree.h>

#include <limits>
#include <set>

using meshes::add;

namespace {

// All half-edges around a vertex, as a boundary search walks them; `open` when the walk meets a border.
std::vector<Jt::HEdgeHandle> fan(JtTopoMesh& mesh, const Jt::VtxHandle& vtx, bool& open) {
    std::vector<Jt::HEdgeHandle> edges;
    const Jt::HEdgeHandle start = mesh.anyHalfEdge(vtx);
    Jt::HEdgeHandle edge = start;
    open = false;
    do {
        edges.push_back(edge);
        // The previous half-edge of the triangle ends at the vertex, so its opposite starts there,
        // in the neighbouring triangle.
        edge = mesh.oppositeHEdge(mesh.prevHEdge(edge));
    } while (edge.valid() && edge != start && edges.size() < 100);
    if (edge == start) return edges;
    open = true;
    // A border stopped the first walk, so the triangles on the other side of the start are still
    // to come. The opposite of a half-edge from the vertex ends there, and the next one leaves it
    // again.
    for (edge = mesh.oppositeHEdge(start); edge.valid() && edges.size() < 100;
         edge = mesh.oppositeHEdge(edge)) {
        edge = mesh.nextHEdge(edge);
        edges.push_back(edge);
    }
    return edges;
}

unsigned borderEdges(JtTopoMesh& mesh) {
    unsigned count = 0;
    for (unsigned prim = 0; prim < mesh.numPrims(); ++prim)
        for (unsigned facet = 0; facet < mesh.numAtoms(prim); ++facet)
            for (unsigned char corner = 0; corner < 3; ++corner)
                count += !mesh.oppositeHEdge({mesh.faceGroupOfPrim(prim), prim, facet, corner}).valid();
    // A border edge belongs to one triangle and so is counted once.
    return count;
}

} // namespace

TEST(HalfEdges, JoinTrianglesAcrossStripsAndGroups) {
    const auto mesh = meshes::grid(5);
    ASSERT_TRUE(mesh->ensureTopology());
    // Four sides of five edges each.
    EXPECT_EQ(borderEdges(*mesh), 20u);

    bool open;
    const Jt::VtxHandle inner = mesh->firstVtxOnPrim(2, 0); // the left border of the third row
    EXPECT_EQ(fan(*mesh, inner, open).size(), 3u);
    EXPECT_TRUE(open);
    // Place 4 in the strip of row 2 is record 20, at (2, 3). Three triangles of row 2 below it and
    // three of row 3 above it make the closed fan of six.
    const Jt::VtxHandle middle{2, 2, 4};
    const auto edges = fan(*mesh, middle, open);
    EXPECT_FALSE(open);
    EXPECT_EQ(edges.size(), 6u);
    std::set<unsigned> groups;
    for (const Jt::HEdgeHandle& edge : edges) {
        EXPECT_EQ(mesh->vtxRec(mesh->sourceVtx(edge)), mesh->vtxRec(middle));
        const Jt::HEdgeHandle opposite = mesh->oppositeHEdge(edge);
        EXPECT_EQ(mesh->oppositeHEdge(opposite), edge);
        EXPECT_EQ(mesh->vtxRec(mesh->targetVtx(opposite)), mesh->vtxRec(middle));
        groups.insert(edge.group);
    }
    EXPECT_EQ(groups, (std::set<unsigned>{2, 3}));
}

TEST(HalfEdges, CloseASurfaceWhoseTrianglesHaveRecordsOfTheirOwn) {
    const JtVec3f corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const auto mesh = meshes::make(std::vector<JtVec3f>(1000, {5, 5, 5})); // records of other shapes
    for (const auto& [a, b, c] : {meshes::Triangle{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {2, 0, 3}}) {
        const JtVec3f triangle[] = {corners[a], corners[b], corners[c]};
        ASSERT_TRUE(mesh->addPrimitive(0, 3, triangle[0].data()));
    }
    // The four faces have twelve records and share none, so the edges can be joined only by
    // position.
    EXPECT_EQ(borderEdges(*mesh), 0u);
    bool open;
    EXPECT_EQ(fan(*mesh, mesh->firstVtxOnPrim(0), open).size(), 3u);

    // Three primitives meet at each corner: the ring names them all and comes back.
    const Jt::VtxHandle start = mesh->firstVtxOnPrim(1);
    std::set<unsigned> prims;
    // The start lies on corner 0, which the primitives 0, 1 and 3 use. Without the start's own
    // that leaves 0 and 3, each met once before the ring closes.
    for (Jt::VtxHandle vtx = mesh->nextEquivVtx(start); vtx != start; vtx = mesh->nextEquivVtx(vtx)) {
        ASSERT_TRUE(vtx.valid());
        EXPECT_TRUE(prims.insert(vtx.prim).second);
    }
    EXPECT_EQ(prims, (std::set<unsigned>{0, 3}));
}

TEST(HalfEdges, PassOverTrianglesThatOnlyLeadAStripOn) {
    const auto mesh = meshes::make({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {2, 0, 0}, {2, 1, 0}});
    // Of the eight triangles four repeat a record: 2 3 3, 3 3 1, 3 1 1 and 1 1 4. Real ones are 0
    // 1 2, 1 2 3, 1 4 3 and 4 3 5.
    ASSERT_TRUE(add(*mesh, 0, {0, 1, 2, 3, 3, 1, 1, 4, 3, 5}));
    mesh->ensureTopology();
    for (unsigned i = 0; i < 10; ++i) {
        // Each of the ten places must find a half-edge of a triangle with area, also those whose
        // own triangles have none.
        const Jt::HEdgeHandle edge = mesh->anyHalfEdge({0, 0, i});
        ASSERT_TRUE(edge.valid());
        EXPECT_EQ(mesh->vtxRec(mesh->sourceVtx(edge)), meshes::indicesOf(*mesh, 0)[i]);
        EXPECT_NE(mesh->vtxRec(mesh->targetVtx(edge)), meshes::indicesOf(*mesh, 0)[i]);
    }
    bool open;
    EXPECT_EQ(fan(*mesh, {0, 0, 1}, open).size(), 3u) << "two triangles left of the vertex, one right of it";
}

TEST(TopoMesh, WeakVerticesMakePrimitivesInAnotherMesh) {
    const auto mesh = meshes::grid(2);
    const auto border = Jt::make<JtTopoMesh>(meshes::coords, JtTopoMesh::tPolylines);
    // A weak vertex is used here by a second mesh, so both have to number the same records.
    ASSERT_TRUE(border->setVtxRecPool(mesh->vtxRecPool()));
    ASSERT_TRUE(border->ensureTopology());
    const Jt::VtxHandle line[] = {mesh->makeWeak({0, 0, 1}), mesh->makeWeak({1, 1, 3})};
    const Jt::FacetHandle facet = border->createPrimitive(6, line, 2);
    ASSERT_TRUE(facet.valid());
    EXPECT_EQ(facet.group, 6u);
    // Place 1 of the first strip is record 0, and place 3 of the second is record 4.
    EXPECT_EQ(meshes::indicesOf(*border, 0), (meshes::Indices{0, 4}));
    EXPECT_FALSE(mesh->makeWeak({0, 0, 99}).valid());
    const Jt::VtxHandle broken[] = {line[0], {}};
    EXPECT_FALSE(border->createPrimitive(6, broken, 2).valid());
    EXPECT_EQ(border->numPrims(), 1u);
}

TEST(BoxTree, HoldsEveryAtomOnceInsideItsBoxes) {
    const auto mesh = meshes::grid(20);
    const Jt::BoxTree& tree = mesh->boxTree();
    ASSERT_EQ(tree.numAtoms(), 800u);
    std::vector<int> met(800);
    std::vector<JtVec3f> points;
    const std::function<void(const Jt::BoxTree::Node&)> visit = [&](const Jt::BoxTree::Node& node) {
        if (!node.leaf()) {
            visit(tree.child(node, 0));
            visit(tree.child(node, 1));
            return;
        }
        for (const unsigned atom : tree.atoms(node)) {
            ++met[atom];
            tree.polygon(atom, points);
            ASSERT_EQ(points.size(), 3u);
            JtBox3f box = node.box;
            for (const JtVec3f& point : points) box.extend(point);
            // Extending a box by points inside it changes nothing, so equality means that the leaf
            // holds the whole triangle.
            EXPECT_EQ(box, node.box);
        }
    };
    visit(tree.root());
    // Each atom has to be met exactly once; one missed or found in two leaves lowers the count.
    EXPECT_EQ(std::count(met.begin(), met.end(), 1), 800);
    // A strip has 40 triangles, so atom 40 is the first of the second one.
    EXPECT_EQ(tree.primOfAtom(40), 1u);
    EXPECT_EQ(tree.primOfAtom(800), ~0u);

    add(*mesh, 0, {0, 1, 2});
    EXPECT_EQ(mesh->boxTree().numAtoms(), 801u) << "built anew after a change";
}

TEST(BoxTree, StandsCoordinatesThatAreNoNumbers) {
    std::vector<JtVec3f> points;
    // Each third x is not a number and each fifth y is infinite. Comparisons with such an x are
    // always false, so a split that relies on them could lose points or never end.
    for (int i = 0; i < 100; ++i)
        points.push_back(
            {i % 3 ? float(i) : std::numeric_limits<float>::quiet_NaN(), i % 5 ? 0 : INFINITY, 0});
    const auto mesh = Jt::make<JtTopoMesh>(meshes::coords, JtTopoMesh::tPoints);
    ASSERT_TRUE(mesh->addPrimitive(0, 100, points[0].data()));
    EXPECT_EQ(mesh->boxTree().numAtoms(), 100u);
}
