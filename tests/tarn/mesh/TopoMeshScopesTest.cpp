/*
 * Tests the helpers that add batches to a mesh and hold its locks for the length of a scope.
 * Batches carry a mark in both their points and their vertex info, so a record can be matched with
 * its info after several threads have added at once. The lock counts of the mesh and its record
 * pool show whether a scope, or a call that threw, has let go of what it took.
 */
#include "Meshes.h"

#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <thread>

namespace {

// Two triangles, 0 1 3 and 3 1 4, over five points. Point i and its info both start with the mark
// and i, which ties each record to its batch.
struct Batch {
    JtVec<unsigned> offsets = {0, 3, 6}, indices = {0, 1, 3, 3, 1, 4}; // point 2 is left out
    JtVec<JtVec3f> points = JtVec<JtVec3f>(5);
    JtVec<JtVertexInfo> info = JtVec<JtVertexInfo>(5);

    explicit Batch(unsigned mark) {
        for (unsigned i = 0; i < 5; ++i) {
            points[i] = {mark, i, 0};
            info[i] = {mark, i, 0};
        }
    }
    void addTo(const Jt::SharedPtr<JtTopoMesh>& mesh, GuardedVertexInfoList& list, unsigned group) {
        addPrimitivesToTopoMesh(group, offsets, indices, points, nullptr, nullptr, nullptr, nullptr, info,
                                mesh, list);
    }
};

} // namespace

TEST(AddPrimitivesToTopoMesh, KeepsTheInfoOfEachRecordWhileThreadsAddAtOnce) {
    const auto mesh = Jt::make<JtTopoMesh>(
        Jt::Bindings(2 | Jt::Bindings::channelWord(0, 2) | Jt::Bindings::channelWord(3, 2)).word());
    GuardedVertexInfoList list;
    std::vector<std::thread> threads;
    for (unsigned t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            for (unsigned i = 0; i < 200; ++i) Batch(t).addTo(mesh, list, t);
        });
    for (std::thread& thread : threads) thread.join();

    // Four threads add 200 batches of four used points each: 3200 records, with none for point 2.
    ASSERT_EQ(mesh->numVtxRecs(), 4u * 200 * 4);
    ASSERT_EQ(list.items.size(), mesh->numVtxRecs());
    // Records and list entries have to grow in one step; if another thread got in between,
    // positions and info would no longer match by number.
    for (unsigned record = 0; record < mesh->numVtxRecs(); ++record)
        EXPECT_EQ(meshes::position(*mesh, record),
                  (JtVec3f{list.items[record][0], list.items[record][1], 0}));
    // A batch goes into the group of its mark, so the x of a primitive's first record names its
    // group.
    for (unsigned prim = 0; prim < mesh->numPrims(); ++prim)
        EXPECT_EQ(meshes::position(*mesh, mesh->primIndices(prim)[0])[0], float(mesh->faceGroupOfPrim(prim)));
    EXPECT_EQ(mesh->lockCount(), 0);
}

TEST(AddPrimitivesToTopoMesh, ChangesNothingWhenTheBatchIsBad) {
    const auto mesh = Jt::make<JtTopoMesh>();
    GuardedVertexInfoList list;
    Batch outside(0), uninformed(0), empty(0);
    // The five points end at index 4, so this is the first index outside.
    outside.indices[2] = 5;
    uninformed.info.resize(4);
    empty.points.clear();
    EXPECT_THROW(outside.addTo(mesh, list, 0), Jt::StdException);
    EXPECT_THROW(uninformed.addTo(mesh, list, 0), Jt::StdException);
    EXPECT_THROW(Batch(0).addTo(nullptr, list, 0), Jt::StdException);
    // Without points there is nothing to add and no error, although the offsets and indices are
    // still filled.
    EXPECT_NO_THROW(empty.addTo(mesh, list, 0));
    EXPECT_EQ(mesh->numVtxRecs() + mesh->numPrims() + list.items.size(), 0u);
    EXPECT_EQ(mesh->lockCount(), 0);
}

TEST(ScopedTopoMeshWrite, LetsOneMeshGoBeforeItTakesAnother) {
    const auto first = Jt::make<JtTopoMesh>(), second = Jt::make<JtTopoMesh>();
    {
        ScopedTopoMeshWrite scope(first);
        // Setting the mesh that is already held must not lock it a second time: the count stays at
        // 1.
        scope.setMesh(first);
        EXPECT_EQ(first->lockCount(), 1);
        scope.setMesh(second);
        EXPECT_EQ(first->lockCount() + first->vtxRecPool()->lockCount(), 0);
        EXPECT_EQ(second->vtxRecPool()->lockCount(), 1);
    }
    EXPECT_EQ(second->lockCount() + second->vtxRecPool()->lockCount(), 0);
}

TEST(ScopedVertexRecordPoolAccess, ChangesCoordinatesInPlace) {
    const auto mesh = meshes::grid(1);
    // Collocated first, so that the write below has a state to undo.
    mesh->collocate();
    Jt::TopoMeshInternals view;
    {
        ScopedVertexRecordPoolAccess access(&view);
        access.setMesh(mesh);
        // Null doesn't let go of the mesh; the view still shows its one strip.
        access.setMesh(nullptr);
        ASSERT_EQ(view.numPrims, 1u);
        view.coords[0] = 3;
    }
    // Leaving the scope empties the view, so its pointers can't be used after the release.
    EXPECT_EQ(view.coords, nullptr);
    EXPECT_EQ(meshes::position(*mesh, 0)[0], 3);
    EXPECT_FALSE(mesh->vtxRecPool()->isCollocated());
}
