/*
 * Follows primitives through a mesh: how they are added in any group order, sorted, checked,
 * copied between meshes, transformed, merged and turned into strips. Primitives are lists of
 * indices into a record pool, and several meshes may use one pool, so many tests ask who owns the
 * records and who sees a change to them. Expected values come from a simple model kept alongside,
 * from small squares and grids, or from a second mesh that took another route to the same content.
 */
#include "Meshes.h"

#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

#include <numbers>
#include <random>

using meshes::add;
using meshes::Indices;
using meshes::indicesOf;

namespace {

const std::vector<JtVec3f> square = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};

// A host may look at each primitive that it adds, whatever the order of their groups.
TEST(TopoMesh, ShowsPrimitivesInOrderWhileTheirGroupsComeInAny) {
    JtTopoMesh mesh;
    std::vector<std::pair<unsigned, unsigned>> expected; // group and first record, in the order of the mesh
    std::mt19937 random(36);
    const float coords[9] = {};
    for (unsigned i = 0; i < 900; ++i) {
        // The first 400 groups fall from 400 to 1, so each new primitive belongs in front of all
        // the others. After that the groups are random and mostly land between existing ones.
        const unsigned group = i < 400 ? 400 - i : unsigned(random()) % 300;
        ASSERT_TRUE(mesh.addPrimitive(group, 3, coords));
        // Inserting behind the last equal group keeps primitives of one group in the order they
        // came. Each primitive brings three records, so number i starts at record 3 * i.
        expected.insert(std::ranges::upper_bound(expected, group, {}, &std::pair<unsigned, unsigned>::first),
                        {group, 3 * i});
        // The first, a random and the last place are looked at after each addition, before
        // anything has asked for the sorted arrays.
        for (const unsigned prim : {0U, unsigned(random()) % (i + 1), i})
            mesh.lookAtPrim(prim, [&](std::span<const unsigned> records) {
                ASSERT_EQ(records.size(), 3U);
                ASSERT_EQ(records[0], expected[prim].second) << prim << " of " << i + 1;
            });
        // About one round in 300 sorts in between, so lookups also run on a mesh that is partly
        // sorted and partly new.
        if (random() % 300 == 0) mesh.prims(); // which sorts it
    }
    // The places end at 899; one behind them gives an empty list.
    mesh.lookAtPrim(900, [](std::span<const unsigned> records) { EXPECT_TRUE(records.empty()); });
}

} // namespace

TEST(TopoMesh, SortsPrimitivesByGroupWhateverTheOrderTheyCameIn) {
    const auto mesh = meshes::make(square);
    // In order of group this gives primitive 0 from group 2, then 1 and 2 from group 7 as they
    // came, then 3 from the last group.
    ASSERT_TRUE(add(*mesh, 7, {0, 1, 2}) && add(*mesh, 2, {1, 2, 3}) && add(*mesh, 7, {2, 3, 0}) &&
                add(*mesh, 4000000000u, {3, 0, 1}));
    EXPECT_EQ(mesh->numPrims(), 4u);
    // The count is the highest group number plus one and not the number of groups in use, which is
    // three.
    EXPECT_EQ(mesh->numFaceGroups(), 4000000001u);
    EXPECT_EQ(indicesOf(*mesh, 0), (Indices{1, 2, 3}));
    EXPECT_EQ(indicesOf(*mesh, 1), (Indices{0, 1, 2}));
    EXPECT_EQ(indicesOf(*mesh, 2), (Indices{2, 3, 0}));
    EXPECT_EQ(mesh->numPrims(7), 2u);
    EXPECT_EQ(mesh->numPrims(3), 0u);
    // An empty group starts where the next primitive in order would be: group 3 comes after the
    // single primitive of group 2.
    EXPECT_EQ(mesh->faceGroupStart(3), 1u);
    EXPECT_EQ(mesh->firstFacetOnPrim(2).group, 7u);
    EXPECT_EQ(mesh->firstFacetOnPrim(3).group, 4000000000u);
    EXPECT_FALSE(mesh->firstFacetOnPrim(4).valid());

    Jt::TopoMeshConstInternals view;
    std::as_const(*mesh)._acquireInternals(view);
    // The end of a group is the number of primitives in all groups up to it, whether it has any
    // itself: 0 before group 2, 1 up to group 6, 3 from group 7.
    EXPECT_EQ(view.groupEnd(0), 0u);
    EXPECT_EQ(view.groupEnd(2), 1u);
    EXPECT_EQ(view.groupEnd(6), 1u);
    EXPECT_EQ(view.groupEnd(7), 3u);
}

// Looking between two primitives must not change where either ends up.
TEST(TopoMesh, SortsTheSameWheneverSomebodyLooks) {
    std::minstd_rand random(5);
    for (int round = 0; round < 50; ++round) {
        const auto once = meshes::make(square), often = meshes::make(square);
        for (int i = 0; i < 40; ++i) {
            const unsigned group = random() % 7;
            Indices strip(3 + random() % 3);
            for (unsigned& index : strip) index = random() % 4;
            ASSERT_TRUE(add(*once, group, strip) && add(*often, group, strip));
            // Asking for the arrays sorts what has come so far. One mesh does so after about two
            // of three additions, the other once at the end.
            if (random() % 3) often->prims();
        }
        const Jt::PrimArrays &a = once->prims(), &b = often->prims();
        // The raw arrays are compared, so a different order within a group would show as well.
        ASSERT_TRUE(std::ranges::equal(a.groups, b.groups) && std::ranges::equal(a.primEnds, b.primEnds) &&
                    std::ranges::equal(a.indices, b.indices))
            << round;
    }
}

TEST(TopoMesh, RefusesBadPrimitivesWhole) {
    const auto mesh = meshes::make(square);
    ASSERT_TRUE(add(*mesh, 0, {0, 1, 2}));
    // The second primitive would run from 3 back to 1.
    const unsigned falling[] = {0, 3, 1}, indices[] = {0, 1, 2};
    EXPECT_FALSE(add(*mesh, 0, {0, 1, 4})) << "the record behind the last";
    EXPECT_FALSE(mesh->addPrimitives(0, 2, falling, indices));
    EXPECT_FALSE(mesh->addPrimitives(0, 1, nullptr, indices));
    // The mesh has one primitive, so a range of two reaches past its end, even when it is its own
    // source.
    EXPECT_FALSE(mesh->addPrimitives(0, *mesh, 0, 2));
    EXPECT_FALSE(mesh->addPrimitive(0, 0, square[0].data()));
    // The primitive already there uses records 0 to 2, which an empty pool doesn't have.
    EXPECT_FALSE(mesh->setVtxRecPool(Jt::make<JtVertexRecordPool>()));
    // No refused call may leave a primitive or a record behind.
    EXPECT_EQ(mesh->numPrims(), 1u);
    EXPECT_EQ(mesh->numVtxRecs(), 4u);
}

TEST(TopoMesh, AdoptsOnlySoundPrimitives) {
    const auto mesh = meshes::make(square);
    const auto adopted = [&](std::vector<Jt::FaceGroup> groups, Indices ends, Indices indices) {
        Jt::PrimArrays prims;
        prims.groups = Jt::Array<Jt::FaceGroup>(groups);
        prims.primEnds = Jt::Array<unsigned>(ends);
        prims.indices = Jt::Array<unsigned>(indices);
        return mesh->adopt(std::move(prims));
    };
    const Indices six = {0, 1, 2, 2, 3, 0};
    // A group entry holds its number and its first primitive. The ends have a leading 0 and so one
    // entry more than there are primitives: 0, 3, 6 for two triangles.
    EXPECT_TRUE(adopted({{1, 0}, {5, 1}}, {0, 3, 6}, six));
    EXPECT_EQ(mesh->numFaceGroups(), 6u);
    // Even without primitives the leading 0 is needed.
    EXPECT_FALSE(adopted({{1, 0}}, {}, {}));
    EXPECT_FALSE(adopted({{1, 0}}, {1, 6}, six));
    EXPECT_FALSE(adopted({{1, 0}}, {0, 7}, six));
    // Ends may not fall, as from 5 to 3 here.
    EXPECT_FALSE(adopted({{1, 0}}, {0, 5, 3, 6}, six));
    EXPECT_FALSE(adopted({{1, 0}}, {0, 3}, {0, 1, 4}));
    // Primitives need a group.
    EXPECT_FALSE(adopted({}, {0, 6}, six));
    // The first group has to begin with primitive 0, or that one would belong to none.
    EXPECT_FALSE(adopted({{1, 1}}, {0, 3, 6}, six));
    // A group number may appear once.
    EXPECT_FALSE(adopted({{1, 0}, {1, 1}}, {0, 3, 6}, six));
    // Group 2 would begin behind the last primitive and be empty; groups without primitives are
    // not listed.
    EXPECT_FALSE(adopted({{1, 0}, {2, 2}}, {0, 3, 6}, six));
    // The refusals left the two primitives adopted first.
    EXPECT_EQ(mesh->numPrims(), 2u);
    EXPECT_TRUE(adopted({}, {0}, {}));
}

TEST(TopoMesh, CopiedPrimitivesShareTheirRecordsWhileTheTargetIsLocked) {
    constexpr unsigned rows = 40;
    const auto source = meshes::grid(rows), target = Jt::make<JtTopoMesh>();
    target->lockWrite(true);
    // The test comes before the decrement, so the unsigned counter runs from 39 to 0 and stops
    // without wrapping around into the loop. Rows arrive in falling groups.
    for (unsigned group = rows; group-- > 0;)
        ASSERT_TRUE(target->addPrimitives(group + 10, *source, source->faceGroupStart(group),
                                          source->numPrims(group)));
    target->lockWrite(false);
    // Neighbouring rows share a line of points. Copied row by row on their own they would need 40
    // * 82 = 3280 records in place of 41 * 41 = 1681.
    EXPECT_EQ(target->numVtxRecs(), source->numVtxRecs());
    for (unsigned prim = 0; prim < rows; ++prim) {
        const Indices copy = indicesOf(*target, prim), original = indicesOf(*source, prim);
        ASSERT_EQ(copy.size(), original.size());
        for (std::size_t i = 0; i < copy.size(); ++i)
            EXPECT_EQ(meshes::position(*target, copy[i]), meshes::position(*source, original[i]));
    }

    const auto neighbour = Jt::clone(source, false);
    // The shallow clone uses the source's pool, so the copied row needs no new records and the
    // pool stays shared.
    ASSERT_TRUE(neighbour->addPrimitives(9, *source, 0, 1));
    EXPECT_EQ(neighbour->vtxRecPool(), source->vtxRecPool());
    EXPECT_EQ(neighbour->numPrims(), rows + 1);
    EXPECT_EQ(source->numPrims(), rows);
    // Here the mesh reads from the arrays it is adding to. Rows 1 to 3 go behind row 0 in group 0,
    // so primitive 1 is now a copy of row 1, as the neighbour has it in its own group.
    ASSERT_TRUE(source->addPrimitives(0, *source, 1, 3)) << "its own ones";
    EXPECT_EQ(indicesOf(*source, 1), indicesOf(*neighbour, 1));
}

TEST(TopoMesh, CopiedPrimitivesDontShareRecordsThatWereMovedSince) {
    const auto source = meshes::grid(2), target = Jt::make<JtTopoMesh>();
    ASSERT_TRUE(target->addPrimitives(0, *source, 0, 1));
    JtMatrix4d move;
    // The fourth row of the matrix holds the translation.
    move[3][2] = 5;
    ASSERT_TRUE(target->transform(move));
    // Rows 0 and 1 share a line of points, but the target's copy of it now lies at z = 5. Reusing
    // those records would pull row 1 out of place, so it needs fresh ones.
    ASSERT_TRUE(target->addPrimitives(0, *source, 1, 1));
    for (const unsigned record : target->primIndices(0)) EXPECT_EQ(meshes::position(*target, record)[2], 5);
    for (const unsigned record : target->primIndices(1)) EXPECT_EQ(meshes::position(*target, record)[2], 0);
}

TEST(TopoMesh, CompactedKeepsOnlyUsedRecordsAndTheirOrder) {
    const auto mesh = meshes::make({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}});
    ASSERT_TRUE(add(*mesh, 3, {4, 1, 3}));
    const auto compact = mesh->compacted();
    EXPECT_EQ(compact->numVtxRecs(), 3u);
    // Records 1, 3 and 4 are kept in this order and become 0, 1 and 2, so the indices 4, 1, 3 turn
    // into 2, 0, 1.
    EXPECT_EQ(indicesOf(*compact, 0), (Indices{2, 0, 1}));
    EXPECT_EQ(compact->faceGroupOfPrim(0), 3u);
    EXPECT_EQ(meshes::position(*compact, 2), (JtVec3f{4, 0, 0}));
    // With nothing to drop, the mesh itself comes back and not a copy.
    EXPECT_EQ(compact->compacted(), compact);
}

TEST(TopoMesh, AssignmentAndDeepClonesOwnTheirRecords) {
    const auto source = meshes::grid(1);
    const auto deep = Jt::clone(source, true);
    // The reference outlives the temporary pointer because deep still holds the mesh.
    JtTopoMesh& assigned = *Jt::SharedPtr<JtTopoMesh>(deep);
    JtMatrix4d move;
    move[3][0] = 10;
    ASSERT_TRUE(source->transform(move));
    // The source was moved after the deep clone was made, and the clone's records didn't follow.
    EXPECT_EQ(meshes::position(assigned, 0), (JtVec3f{0, 0, 0}));
    assigned = *source;
    EXPECT_NE(assigned.vtxRecPool(), source->vtxRecPool());
    EXPECT_EQ(meshes::position(assigned, 0), (JtVec3f{10, 0, 0}));
    EXPECT_EQ(indicesOf(assigned, 0), indicesOf(*source, 0));
}

TEST(TopoMesh, TransformKeepsNormalsOnTheirSurface) {
    const auto mesh = Jt::make<JtTopoMesh>(2 | meshes::normals);
    const float s = std::numbers::sqrt2_v<float> / 2, coords[] = {1, 1, 0}, normals[] = {s, s, 0};
    ASSERT_TRUE(mesh->addPrimitive(0, 1, coords, normals));
    JtMatrix4d stretch; // a slope of 45 degrees becomes flatter, seen from the other side
    stretch[0][0] = -3;
    ASSERT_TRUE(mesh->transform(stretch));
    const auto record = mesh->vtxRecPool()->getVtxRecord(0);
    EXPECT_EQ(record.coords[0], -3);
    // Normals go with the inverse transpose, not with the matrix: (s, s) becomes (-s / 3, s),
    // which at unit length is (-1, 3) / sqrt(10). Multiplied like a point it would lean along the
    // stretched slope.
    EXPECT_NEAR(record.normals[0], -1 / std::sqrt(10.0), 1e-6);
    EXPECT_NEAR(record.normals[1], 3 / std::sqrt(10.0), 1e-6);
}

TEST(TopoMesh, AMirrorLeavesTheOutsideOut) {
    const auto strips = meshes::make({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}, {2, 0, 0}, {2, 1, 0}});
    // Both odd and even lengths are needed. Read backwards, 0 2 1 faces the other way, but 1 0 3 2
    // still gives the same two triangles with the same facing, so reversing the indices turns only
    // strips of odd length.
    ASSERT_TRUE(add(*strips, 0, {0, 2, 1}) && add(*strips, 1, {1, 0, 3, 2}) &&
                add(*strips, 1, {1, 0, 3, 2, 5}) && add(*strips, 2, {1, 0, 3, 2, 5, 4}));
    const auto polygon = Jt::make<JtTopoMesh>(meshes::coords, JtTopoMesh::tPolygons);
    // The polygon uses the pool of the strips. Transforming the strips moves its corners too, so
    // its winding must turn without a call of its own.
    ASSERT_TRUE(polygon->setVtxRecPool(strips->vtxRecPool()) && add(*polygon, 0, {0, 4, 5, 1}));
    std::vector<meshes::Triangle> before[3];
    for (unsigned group = 0; group < 3; ++group) before[group] = meshes::triangles(*strips, group);

    JtMatrix4d mirror;
    mirror[0][0] = -1;
    // The first mirror turns each primitive over; the second brings points and winding back to the
    // start.
    for (const bool isTurned : {true, false}) {
        ASSERT_TRUE(strips->transform(mirror));
        for (unsigned group = 0; group < 3; ++group) {
            std::vector<meshes::Triangle> now = meshes::triangles(*strips, group);
            for (auto& [a, b, c] : now)
                if (isTurned) std::swap(b, c);
            std::ranges::sort(now);
            EXPECT_EQ(now, before[group]) << group;
        }
        EXPECT_EQ(indicesOf(*polygon, 0), isTurned ? (Indices{1, 5, 4, 0}) : (Indices{0, 4, 5, 1}));
    }
}

TEST(TopoMesh, MergesThePoolsOfMeshesAndLeavesTheirSourcesAlone) {
    const auto first = meshes::grid(2), second = meshes::grid(3);
    // Shallow clones, so the last two use one pool. It must go into the master once: 9 + 16
    // records and not 9 + 16 + 16.
    std::vector<Jt::SharedPtr<JtTopoMesh>> clones = {Jt::clone(first, false), Jt::clone(second, false),
                                                     Jt::clone(second, false)};
    const auto master = Jt::make<JtTriStripTopoMesh>(meshes::coords);
    ASSERT_TRUE(JtTopoMesh::mergePoolList(*master, clones, false));
    EXPECT_EQ(master->numVtxRecs(), first->numVtxRecs() + second->numVtxRecs());
    for (const auto& clone : clones) EXPECT_EQ(clone->vtxRecPool(), master->vtxRecPool());
    // The indices of the clones now count within the merged pool, yet have to reach the same
    // points.
    EXPECT_EQ(meshes::position(*clones[2], indicesOf(*clones[2], 2)[0]),
              meshes::position(*second, indicesOf(*second, 2)[0]));
    // The source keeps its own numbering, where its first strip starts with 4, 0.
    EXPECT_EQ(indicesOf(*second, 0)[1], 0u);

    // Records with normals don't fit those with coordinates alone, so the whole list is refused.
    clones.push_back(Jt::make<JtTopoMesh>(2 | meshes::normals));
    EXPECT_FALSE(JtTopoMesh::mergePoolList(*Jt::make<JtTopoMesh>(), clones));
}

TEST(TriStripperEngine, MakesLongerStripsOfTheSameTriangles) {
    const auto source = Jt::make<JtTopoMesh>(), grid = meshes::grid(12, 4);
    // One pool for both, so their triangles can be compared by record number.
    ASSERT_TRUE(source->setVtxRecPool(grid->vtxRecPool()));
    for (const Jt::FaceGroup& group : grid->faceGroups()) { // one by one
        Jt::Array<unsigned> flat;
        grid->appendTriangles(group.firstPrim, grid->numPrims(group.number), flat);
        // The groups become 0, 2 and 4. The engine has to keep the gaps and not number them anew.
        for (std::size_t i = 0; i < flat.size(); i += 3)
            add(*source, 2 * group.number, {flat[i], flat[i + 1], flat[i + 2]});
    }
    const auto target = Jt::make<JtTopoMesh>();
    ASSERT_TRUE(JtTriStripperEngine().apply(*target, *source));
    EXPECT_LT(target->numPrims(), source->numPrims() / 4);
    EXPECT_EQ(target->numFaceGroups(), source->numFaceGroups());
    EXPECT_EQ(target->vtxRecPool(), source->vtxRecPool());
    for (unsigned group = 0; group < 3; ++group)
        EXPECT_EQ(meshes::triangles(*target, 2 * group), meshes::triangles(*grid, group)) << group;
    // 12 by 12 squares make 288 triangles. Strips joined through triangles without area would
    // count more.
    EXPECT_EQ(target->numAtoms(), 288u) << "none that only leads a strip on";
}
