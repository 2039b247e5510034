/*
 * Builds small record pools with known coordinates and checks what they hold after adding, moving,
 * widening, adopting, linking and merging. The helpers below make a pool of a few points and bind
 * an integer field to it, and the tests then read the pool's flat arrays, where a record's place
 * times its dimension gives its first number. Refused calls are checked together with accepted
 * ones. The merge tests add meshes that share a pool, since their indices and their view of the
 * data must follow the records.
 */
#include "Meshes.h"

namespace {

using Floats = std::vector<float>;
constexpr std::uint64_t texture2 = Jt::Bindings::channelWord(0, 2),
                        texture3 = Jt::Bindings::channelWord(0, 3);
// The x of each point equals its place, so a coordinate read back tells which record it came from.
const Floats points = {0, 0, 0, 1, 0, 0, 2, 0, 0};

// Gives a pool with one record for three numbers of coords. Tests that name their own variable
// pool have to call this as ::pool, because the local name hides it.
Jt::SharedPtr<JtVertexRecordPool> pool(std::uint64_t bindings, const Floats& coords = points) {
    const auto pool = Jt::make<JtVertexRecordPool>(bindings);
    unsigned first;
    EXPECT_TRUE(pool->addVtxRecords(unsigned(coords.size() / 3), first, coords.data()));
    return pool;
}

// Kind, steps and the active step are set before binding. After binding, ints(0) can be indexed by
// the record numbers of the pool.
Jt::SharedPtr<Jt::AuxVertexField> intField(JtVertexRecordPool& pool) {
    const auto field = Jt::make<Jt::AuxVertexField>();
    JtGUID guid;
    guid.createGUID();
    field->setGUID(guid);
    field->setKind(Jt::AuxVertexField::tInt32);
    field->setSteps(1);
    field->activateStep(0);
    pool.bindAuxField(field);
    return field;
}

Floats floats(const Jt::Array<float>& array) { return {array.begin(), array.end()}; }

} // namespace

TEST(VertexBindings, ChannelsKeepTheirDimension) {
    for (int channel = 0; channel < 8; ++channel)
        for (int dimension = 0; dimension <= 4; ++dimension) {
            const Jt::Bindings bindings(2 | Jt::Bindings::channelWord(channel, dimension));
            // Channel numbers run from 0 to 7, so -1 and 8 lie just outside and must give 0 like a
            // channel that isn't bound.
            for (int c = -1; c <= 8; ++c) EXPECT_EQ(bindings.channel(c), c == channel ? dimension : 0);
        }
}

TEST(VertexPool, TakesWhatIsBoundAndFillsWhatIsMissing) {
    const auto pool =
        Jt::make<JtVertexRecordPool>(2 | Jt::Bindings::tColors4 | Jt::Bindings::tFlags | texture2);
    // Three numbers are given for a color bound with four, so the fourth is filled with 1. The
    // second record gets no color and becomes four zeros.
    const Floats colors = {1, 2, 3}, texture = {7, 8};
    const float* const channels[8] = {texture.data()};
    const bool flag = true;
    unsigned first;
    // Normals are passed though the pool has none bound. They must be ignored and leave the
    // normals array empty.
    ASSERT_TRUE(pool->addVtxRecords(1, first, points.data(), points.data(), colors.data(), channels, &flag));
    ASSERT_TRUE(pool->addVtxRecords(1, first, points.data() + 3));
    EXPECT_EQ(first, 1u);
    EXPECT_EQ(floats(pool->arrays().colors), (Floats{1, 2, 3, 1, 0, 0, 0, 0}));
    EXPECT_EQ(floats(pool->arrays().channels[0]), (Floats{7, 8, 0, 0}));
    EXPECT_TRUE(pool->arrays().normals.empty());

    const Jt::VertexRecordPoolConstInternals record = pool->getVtxRecord(1);
    EXPECT_EQ(record.coords[0], 1);
    EXPECT_EQ(record.flags[0], 0);
    EXPECT_EQ(record.normals, nullptr);
    EXPECT_THROW(pool->getVtxRecord(2), Jt::StdException);
    // As an unsigned number, 0xFFFFFFFF is what a count of -1 turns into. This call and the next
    // must fail without adding a record, so the count stays 2.
    EXPECT_FALSE(pool->addVtxRecords(0xFFFFFFFF, first, points.data())) << "a negative count of a host";
    EXPECT_FALSE(pool->addVtxRecords(1, first, nullptr));
    EXPECT_EQ(pool->numVtxRecs(), 2u);
}

TEST(VertexPool, MakesRecordsOfUsedPointsOnly) {
    const auto target = pool(2);
    // Point 1 is used twice but gets one record, and points 0, 3 and 5 get none. New records
    // follow the order of the points, not of the indices: after the three old ones, 1 becomes 3, 2
    // becomes 4 and 4 becomes 5. The map ends at the highest used index and holds ~0u for unused
    // points.
    const unsigned indices[] = {4, 1, 1, 2};
    Floats coords;
    for (int i = 0; i < 6; ++i) coords.insert(coords.end(), {float(i), 0, 0});
    JtVec<unsigned> map;
    unsigned first = 3;
    ASSERT_TRUE(target->addVtxRecords(indices, 4, first, map, coords.data()));
    EXPECT_EQ(map, (JtVec<unsigned>{~0u, 3, 4, ~0u, 5}));
    EXPECT_EQ(first, 3u);
    EXPECT_EQ(target->numVtxRecs(), 6u);
    EXPECT_EQ(target->getVtxRecord(5).coords[0], 4);
}

TEST(VertexPool, CopiesItsOwnRecordsMoved) {
    const auto twice = pool(2 | meshes::normals);
    JtMatrix4f move;
    // Row 3 of the matrix holds the translation, so this moves by 5 along y.
    move[3][1] = 5;
    unsigned first;
    // Source and target are the same pool, so its arrays grow while they are being copied from.
    // Records 0 to 2 must stay as they were, with the moved copies behind them.
    ASSERT_TRUE(twice->addVtxRecords(first, *twice, move));
    EXPECT_EQ(first, 3u);
    EXPECT_EQ(floats(twice->arrays().coords), (Floats{0, 0, 0, 1, 0, 0, 2, 0, 0, 0, 5, 0, 1, 5, 0, 2, 5, 0}));
}

TEST(VertexPool, BindingsGrowButLoseNothing) {
    const auto pool = ::pool(2 | texture2);
    // Dropping a bound channel or making it narrower would lose numbers, so both are refused.
    // Going from 2 to 3 is accepted and gives 3 records 9 numbers.
    EXPECT_FALSE(pool->setBindings(2));
    EXPECT_FALSE(pool->setBindings(2 | Jt::Bindings::channelWord(0, 1)));
    ASSERT_TRUE(pool->setBindings(2 | texture3 | meshes::normals));
    EXPECT_EQ(pool->arrays().channels[0].size(), 9u);
    EXPECT_EQ(pool->arrays().normals.size(), 9u);
}

TEST(VertexPool, AdoptsOnlyArraysThatFit) {
    const auto pool = Jt::make<JtVertexRecordPool>(2 | meshes::normals);
    const auto arrays = [](std::size_t coords, std::size_t normals) {
        Jt::VertexArrays arrays;
        arrays.coords.resize(coords, 1);
        arrays.normals.resize(normals, 2);
        return arrays;
    };
    // Six coordinates make two records, which need six normals, not three. Seven are no whole
    // number of records, even with as many normals.
    EXPECT_FALSE(pool->adopt(arrays(6, 3)));
    EXPECT_FALSE(pool->adopt(arrays(7, 7)));
    EXPECT_TRUE(pool->adopt(arrays(6, 6)));
    EXPECT_EQ(pool->numVtxRecs(), 2u);
}

TEST(VertexPool, CollocationLinksEqualPositionsWhateverTheirFieldsSay) {
    // Records 0, 2 and 3 share a position because -0.0f equals 0. Record 4 is only 0.0001 away,
    // yet must stay alone: there is no tolerance.
    const Floats coords = {1, 0, 0, 5, 5, 5, 1, -0.0f, 0, 1, 0, 0, 1, 0, 0.0001f};
    const auto pool = ::pool(2, coords);
    ASSERT_TRUE(pool->collocate());
    // Collects the records linked with one record by following the ring until it returns to the
    // start or a negative number ends it. The members are sorted because their order in the ring
    // doesn't matter here.
    const auto ring = [&](unsigned from) {
        Jt::VertexRecordPoolConstInternals all;
        std::as_const(*pool)._acquireInternals(all);
        std::vector<unsigned> members = {from};
        for (int next = all.nextEquivalent(from); next >= 0 && unsigned(next) != from; next = all.ring[next])
            members.push_back(unsigned(next));
        std::sort(members.begin(), members.end());
        return members;
    };
    EXPECT_EQ(ring(2), (std::vector<unsigned>{0, 2, 3}));
    EXPECT_EQ(ring(1), (std::vector<unsigned>{1}));
    EXPECT_EQ(ring(4), (std::vector<unsigned>{4}));

    const auto field = intField(*pool);
    // Binding a field makes the earlier links invalid, so collocate has to run again. Record 3
    // then differs from 0 and 2 in its field but must still be linked with them.
    EXPECT_FALSE(pool->isCollocated());
    field->ints(0)[3] = 7;
    pool->collocate();
    EXPECT_EQ(ring(0), (std::vector<unsigned>{0, 2, 3}));
}

TEST(VertexPool, CollocationStaysQuickWhereRecordsWithIdsPileUp) {
    // With 300000 records at one point and a different id on each, comparing them pair by pair
    // would take about 45 billion steps.
    const auto pool = ::pool(2, Floats(3 * 300000, 1.0f));
    const auto field = intField(*pool);
    for (unsigned i = 0; i < pool->numVtxRecs(); ++i) field->ints(0)[i] = int(i) + 1;
    EXPECT_TRUE(pool->collocate());
    EXPECT_EQ(pool->isCollocated(), true);
}

TEST(AuxVertexField, GrowsWithThePoolAndBelongsToOne) {
    const auto first = pool(2), second = pool(2);
    const auto field = intField(*first);
    field->ints(0)[2] = 9;
    unsigned at;
    // The pool grows from 3 to 4 records and the field with it: the old value stays and the new
    // one starts at 0.
    first->addVtxRecords(1, at, points.data());
    EXPECT_EQ(field->ints(0)[2], 9);
    EXPECT_EQ(field->ints(0)[3], 0);
    EXPECT_EQ(field->doubles(0), nullptr);
    EXPECT_EQ(field->ints(1), nullptr);
    // A bound field is refused by a second pool and also by the one that has it already.
    EXPECT_THROW(first->bindAuxField(field), Jt::StdException);
    EXPECT_THROW(second->bindAuxField(field), Jt::StdException);
    EXPECT_THROW(field->setKind(41), Jt::StdException);

    ASSERT_TRUE(first->unbindAuxField(field->guid()));
    EXPECT_FALSE(first->unbindAuxField(field->guid()));
    EXPECT_NO_THROW(second->bindAuxField(field));
    // The field had 4 values in the first pool and is cut to the 3 records of the second.
    EXPECT_EQ(field->numRecords(), 3u);
}

TEST(VertexPool, MergeTakesFieldsAndMeshesAlong) {
    const auto plain = meshes::make({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    const auto rich = meshes::make({{5, 0, 0}, {6, 0, 0}, {5, 1, 0}}, 2 | meshes::normals);
    ASSERT_TRUE(meshes::add(*plain, 0, {0, 1, 2}) && meshes::add(*rich, 0, {2, 1, 0}));
    const auto field = intField(*rich->vtxRecPool());
    field->ints(0)[1] = 42;

    // The records of rich go behind the three of plain, so its indices 2, 1, 0 become 5, 4, 3 and
    // the field value of record 1 moves to record 4. The field is found again by its GUID.
    ASSERT_TRUE(plain->vtxRecPool()->merge(rich->vtxRecPool()));
    EXPECT_EQ(rich->vtxRecPool(), plain->vtxRecPool());
    EXPECT_EQ(meshes::indicesOf(*rich, 0), (meshes::Indices{5, 4, 3}));
    EXPECT_EQ(meshes::position(*rich, 4), (JtVec3f{6, 0, 0}));
    EXPECT_EQ(plain->vtxRecPool()->auxField(field->guid())->ints(0)[4], 42);

    // The shared pool has normals now, but each mesh shows just what it was bound with.
    Jt::TopoMeshConstInternals view;
    std::as_const(*plain)._acquireInternals(view);
    EXPECT_EQ(view.normals, nullptr) << "the mesh that had no normals has none now";
    std::as_const(*rich)._acquireInternals(view);
    EXPECT_NE(view.normals, nullptr);
}

TEST(VertexPool, MergedMeshesTakeTextureCoordinatesAsWideAsTheyWere) {
    const auto flat = Jt::make<JtTopoMesh>(2 | texture2), deep = Jt::make<JtTopoMesh>(2 | texture3);
    ASSERT_TRUE(deep->vtxRecPool()->merge(flat->vtxRecPool()));
    const std::vector<float> pairs = {1, 2, 3, 4};
    const float* const channels[8] = {pairs.data()};
    // The mesh still reads two numbers a point, as it was made, while the shared pool stores
    // three. The third is filled with 0.
    ASSERT_TRUE(flat->addPrimitive(0, 2, points.data(), nullptr, nullptr, channels));
    EXPECT_EQ(floats(deep->vtxRecPool()->arrays().channels[0]), (Floats{1, 2, 0, 3, 4, 0}));
}
