/*
 * Checks how a vertex pool takes in records, numbers them and shares them among shapes. The add
 * helpers pack the result and the range of new records into Added, so one comparison covers a
 * whole call. Besides its position, a record gets an identifier in an auxiliary field of the core
 * pool, which identifiers reads directly. The last tests move several shapes onto one pool and
 * count the faults reported when that can't be done.
 */
#include "Shapes.h"

#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/shapes/vertices/_VorVertexPool.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

namespace {

using Factory = VorEntityFactory;
using VertexPoolTest = LibraryTest;
constexpr auto unbound = VorVertexPool::VorNONE, bound = VorVertexPool::VorVERTEX;

struct Added {
    int ok, first, end;
    bool operator==(const Added&) const = default;
};
// A refused call sets both ends of the range to -1. The add helpers leave them uninitialised, so
// the comparison relies on addVertices to write them.
constexpr Added refused = {0, -1, -1};

// A negative normCount means that the count follows from the array; pass another to claim a count
// that the array doesn't have.
Added add(VorVertexPool& pool, Floats verts, Floats norms = {}, int normCount = -1) {
    Added a;
    a.ok = pool.addVertices(verts.data(), int(verts.size() / 3), norms.empty() ? nullptr : norms.data(),
                            normCount < 0 ? int(norms.size() / 3) : normCount, nullptr, 0, nullptr, nullptr,
                            a.first, a.end);
    return a;
}
Added add(VorVertexPool& pool, VorVertexPool* other) {
    Added a;
    a.ok = pool.addVertices(other, a.first, a.end);
    return a;
}

std::vector<int> identifiers(_VorVertexPool& pool) {
    // The field is found by its identity among those bound to the core pool. A pool without it
    // gives an empty list.
    const auto field = pool.getCorePool()->auxField(quill::recordIdentifierField());
    return field ? std::vector<int>(field->ints(0), field->ints(0) + field->numRecords())
                 : std::vector<int>();
}

TEST_F(VertexPoolTest, NumbersItsRecordsInTheOrderInWhichTheyCame) {
    const auto pool = hold(Factory::createVertexPool(unbound, unbound, nullptr));
    EXPECT_EQ(add(*pool, square()), (Added{1, 0, 4}));
    EXPECT_EQ(add(*pool, {5, 5, 5}), (Added{1, 4, 5}));
    // Identifiers start at 1 and record numbers at 0, so record 4 has identifier 5. The numbering
    // runs on across calls.
    EXPECT_THAT(identifiers(static_cast<_VorVertexPool&>(*pool)), ElementsAre(1, 2, 3, 4, 5));

    float *v, *n, *c, *t[8];
    // Record 4 is copied, 9 ends the call, and 0 is not reached, which leaves the one vertex 5, 5,
    // 5.
    int nv, nn, nc, nt[8], some[] = {4, 9, 0};
    EXPECT_FALSE(pool->getInternals(some, 3, v, nv, n, nn, c, nc, t, nt)) << "9 isn't there";
    EXPECT_THAT(taken(v, 3 * nv), ElementsAre(5, 5, 5)) << "what came before it is handed out";
    EXPECT_TRUE(pool->getInternals(v, nv, n, nn, c, nc, t, nt));
    EXPECT_EQ(taken(v, 3 * nv).size(), 15u);
}

TEST_F(VertexPoolTest, WantsEveryArrayThatItStores) {
    const auto pool = hold(Factory::createVertexPool(bound, unbound, nullptr));
    Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(add(*pool, square()), refused);
    EXPECT_THAT(errors.text(), HasSubstr("Normal Array is NULL or out of bounds.\n"));
    EXPECT_EQ(add(*pool, square(), {0, 0, 1}), refused) << "one normal for four vertices";
    // The range starts at 0, which shows that the two refused calls left no records behind.
    EXPECT_EQ(add(*pool, {0, 0, 0}, {0, 0, 1}), (Added{1, 0, 1}));
}

TEST_F(VertexPoolTest, CopiesRecordsOfAPoolThatStoresEnough) {
    const auto plain = hold(Factory::createVertexPool(unbound, unbound, nullptr));
    const auto shaded = hold(Factory::createVertexPool(bound, unbound, nullptr));
    add(*plain, square());
    add(*shaded, {7, 7, 7}, {0, 0, 1});
    // Copying into a pool that stores less drops the normals. The other direction is refused,
    // because plain has no normals to give.
    EXPECT_EQ(add(*plain, shaded.get()), (Added{1, 4, 5}));
    EXPECT_EQ(add(*shaded, plain.get()), refused);
    // The five records present at the start are copied once, giving 5 up to 10; the loop must not
    // run on into the records it is adding. The copies get identifiers 6 to 10 of their own.
    EXPECT_EQ(add(*plain, plain.get()), (Added{1, 5, 10})) << "a pool can be added to itself";
    EXPECT_THAT(identifiers(static_cast<_VorVertexPool&>(*plain)),
                ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10));
    // A pool without a core pool is refused both as source and as target.
    const VorEntityPtr empty = new _VorVertexPool(nullptr);
    EXPECT_EQ(add(*plain, empty.get()), refused);
    EXPECT_EQ(add(*empty, square()), refused);
}

TEST_F(VertexPoolTest, LeavesTheIdsOfAFileAlone) {
    const Jt::SharedPtr core = new JtVertexRecordPool;
    const VorEntityPtr pool = new _VorVertexPool(core.get());
    const Jt::SharedPtr nodeIds = new Jt::AuxVertexField;
    const int step[] = {0};
    quill::setupAuxVertexField(nodeIds.get(), Jt::AuxVertexField::tInt32, 1, 1, 0, step, nullptr);
    // This integer field belongs to someone else and is bound before the pool adds records, so the
    // pool must tell its own identifiers apart by more than the type of the field.
    core->bindAuxField(nodeIds);
    add(*pool, square());
    // The field grows along with the pool, so there are four values to fill once the first square
    // is in. The second add must neither overwrite them nor take them for identifiers.
    std::fill_n(nodeIds->ints(0), 4, 77);
    add(*pool, square());
    EXPECT_EQ(nodeIds->ints(0)[0], 77);
    EXPECT_THAT(identifiers(*pool), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
}

TEST_F(VertexPoolTest, FindsAllRecordsAtAPointThoughEachHasItsIdentifier) {
    const auto set = hold(Factory::createTriStripSet());
    addStrip(*set, square(), 1);
    addStrip(*set, square(1), 2);
    VorVertexPool* pool = nullptr;
    set->getVertexPool(pool);
    static_cast<_VorVertexPool*>(pool)->preventCollocation(8);
    JtShape* core = _VorShape::cast(set.get())->getJtShape();
    std::vector<int> records;
    const float shared[] = {1, 1, 0}, nowhere[] = {9, 9, 9};
    EXPECT_TRUE(quill::findCollocatedVertices(core, shared, records));
    // The squares meet at x = 1. The point 1, 1, 0 is the last corner of the first strip, record
    // 3, and the third corner of the second, record 4 + 2 = 6.
    EXPECT_THAT(records, testing::UnorderedElementsAre(3, 6));
    records.clear();
    EXPECT_FALSE(quill::findCollocatedVertices(core, nowhere, records));
}

struct Merged {
    VorVertexPool* pool;
    VorEntityPtr<VorEntityList> faults;
    explicit Merged(std::vector<VorEntity*> shapes) {
        const VorEntityPtr list = new _VorEntityList;
        list->append(shapes.data(), int(shapes.size()));
        // Stays null if the merge reports no faults, so a test can tell success by an empty
        // pointer.
        VorEntityList* made = nullptr;
        pool = VorVertexPool::mergeShapeVertexPools(list.get(), made);
        faults = made;
    }
};

TEST_F(VertexPoolTest, BringsShapesOntoOnePool) {
    const auto a = hold(Factory::createTriStripSet()), b = hold(Factory::createTriStripSet());
    addStrip(*a, square(), 3);
    addStrip(*b, square(5), 4);
    const Merged merged({a.get(), b.get()});
    EXPECT_FALSE(merged.faults);
    VorVertexPool *ofA = nullptr, *ofB = nullptr;
    a->getVertexPool(ofA);
    b->getVertexPool(ofB);
    // Merging changes the shapes themselves: both now refer to the returned pool. Their corners
    // must read as before, though the records of at least one have moved.
    EXPECT_TRUE(merged.pool && merged.pool == ofA && merged.pool == ofB);
    EXPECT_EQ(Prim(*a).verts, square());
    EXPECT_EQ(Prim(*b).verts, square(5));
}

TEST_F(VertexPoolTest, SaysWhyShapesCantShareAPool) {
    const auto plain = hold(Factory::createTriStripSet());
    const auto shaded =
        hold(Factory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE));
    // No shapes, a null entry and differing normal bindings each give no pool and exactly one
    // fault.
    for (const auto& shapes :
         {std::vector<VorEntity*>{}, {plain.get(), nullptr}, {plain.get(), shaded.get()}}) {
        const Merged merged(shapes);
        EXPECT_FALSE(merged.pool);
        EXPECT_EQ(merged.faults ? merged.faults->length() : 0, 1);
    }
}

} // namespace
