#include <quill/core/entities/Identifiers.h>
#include <quill/core/entities/_IDCache.h>
#include <quill/tarn/base/JtCADTag.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <Library.h>

#include <random>
#include <set>

using namespace quill;

namespace {

class CadTags : public testing::Test {
  protected:
    CadTags() { PMIDataManager::s_bPersistCADTags = true; }
    ~CadTags() override { PMIDataManager::s_bPersistCADTags = false; }
};

TEST_F(CadTags, PackTypeAndId) {
    const struct {
        std::int64_t id;
        int type;
        JtCADTag tag;
    } cases[] = {{5, 3, std::int32_t(2563)},
                 {0x400000, 0, std::int64_t(0x80000000)},
                 {5, 600, std::int32_t((5 << 9) + 88)},
                 {std::int64_t(1) << 54, 0, std::numeric_limits<std::int64_t>::min()}};
    for (const auto& c : cases) {
        JtCADTag tag;
        EXPECT_TRUE(makeCADTag(c.id, c.type, tag));
        EXPECT_EQ(tag, c.tag) << c.id;
    }
    JtCADTag tag(1);
    EXPECT_FALSE(makeCADTag(0x80000000000000, 0, tag));
    EXPECT_EQ(tag, JtCADTag());
    PMIDataManager::s_bPersistCADTags = false;
    EXPECT_TRUE(makeCADTag(70000, 3, tag));
    EXPECT_EQ(tag, JtCADTag(std::int32_t(70000)));
}

TEST_F(CadTags, SplitIntoTypeAndId) {
    std::int64_t id;
    int type;
    EXPECT_TRUE(splitCADTag(JtCADTag(std::int32_t(2563)), id, type));
    EXPECT_EQ(id, 5);
    EXPECT_EQ(type, 3);
    EXPECT_TRUE(splitCADTag(JtCADTag(std::int32_t(-512)), id, type));
    EXPECT_EQ(id, -1);
    EXPECT_EQ(type, 0);
    EXPECT_FALSE(splitCADTag(JtCADTag(), id, type));
}

TEST_F(CadTags, IdsThatDoNotFitAreRefusedInBothDirections) {
    const struct {
        std::int64_t value;
        int id;
        bool ok;
    } cases[] = {{4294967295, -1, true},
                 {4294967296, 0, false},
                 {-2147483648, std::numeric_limits<int>::min(), true},
                 {-4294967297, -1, false}};
    for (const auto& c : cases) {
        int id = 77, type;
        EXPECT_EQ(decodeGeometryIdentifier(JtCADTag(c.value), id, false), c.ok) << c.value;
        EXPECT_EQ(id, c.id);
        EXPECT_EQ(decodePMIIdentifier(JtCADTag(c.value * 512), id, type), c.ok) << c.value;
        EXPECT_EQ(id, c.id);
    }
    Messages warnings;
    int id;
    decodeGeometryIdentifier(JtCADTag(std::int64_t(4294967296)), id, false);
    EXPECT_NE(warnings.text().find("out of supported range: 4294967296\n"), std::string::npos);
}

class IdCache : public testing::Test {
  protected:
    int next(const char* name = "n") {
        int id = -77;
        ids.generateId(name, id);
        return id;
    }
    _IDCache ids;
};

TEST_F(IdCache, HandsOutTheLowestFreeId) {
    EXPECT_EQ(next(), 0);
    EXPECT_EQ(next(), 0); // nothing is recorded until it is added
    ids.add("n", 5);
    EXPECT_EQ(next(), 0);
    EXPECT_EQ(next(), 1);
    ids.remove("n", 5);
    EXPECT_EQ(next(), 0); // the name is unknown again

    for (int i = 0; i < 4; ++i) ids.add("n", next());
    ids.remove("n", 0);
    EXPECT_EQ(next(), 0);
    EXPECT_EQ(next(), 1 + 3);
}

// Ids that searches have passed are given back and taken again in any order.
TEST_F(IdCache, FindsEachGapBetweenIdsThatItHasPassed) {
    for (int id = -2; id < 10; ++id) ids.add("n", id);
    EXPECT_EQ(next(), 10);
    for (int id : {6, 3, 4, 0, 9}) ids.remove("n", id);
    ids.add("n", 3);
    for (int id : {0, 4, 6, 9, 10, 11}) EXPECT_EQ(next(), id);
    ids.remove("n", -2);
    ids.add("n", 4);
    for (int id : {-2, 0, 6, 9, 10}) EXPECT_EQ(next(), id);
}

TEST_F(IdCache, CountsUses) {
    ids.add("n", 7);
    ids.add("n", 7);
    EXPECT_TRUE(ids.remove("n", 7));
    EXPECT_TRUE(ids.exists("n", 7));
    EXPECT_TRUE(ids.remove("n", 7));
    EXPECT_FALSE(ids.exists("n", 7));
    EXPECT_FALSE(ids.remove("n", 7));
    EXPECT_FALSE(ids.add("", 1));
    EXPECT_FALSE(ids.exists("", 1));
}

// Long lists are kept in another way than short ones; the answers and the order stay the same.
TEST_F(IdCache, KeepsOrderAndAnswersOverManyIds) {
    constexpr int many = 200000;
    for (int i = 0; i < many; ++i) ids.add("n", next());
    _IDCache copy(ids);
    for (int i = 0; i < many; ++i)
        if (i % 1000 != 7) ids.remove("n", i);
    EXPECT_TRUE(ids.exists("n", 7));
    EXPECT_FALSE(ids.exists("n", 8));
    for (int i = 2007; i < many; i += 1000) ids.remove("n", i);
    ids.add("n", 3);
    ids.add("n", 7);
    Messages listing(VorInfo::VorDEBUG);
    ids.printIDCache();
    EXPECT_EQ(listing.text(), "DEBUG: ID,Count :  n -> 7,2\t1007,1\t3,1\t\n");
    EXPECT_TRUE(copy.exists("n", many - 1));
}

// Ids come in rising runs and at random, names leave and come again, and two caches see the same shared text.
TEST_F(IdCache, AnswersAsAPlainSetWould) {
    const quill::SharedText name(JtString("n"));
    _IDCache other;
    std::set<int> used[2];
    std::mt19937 random(4);
    for (int step = 0; step < 60000; ++step) {
        const bool second = random() % 2, filling = step / 500 % 2 == 0, rising = step / 1000 % 2 == 0;
        _IDCache& cache = second ? other : ids;
        std::set<int>& expected = used[second];
        const int id = filling && rising ? step % 500 / 4 - 20 : int(random() % 125) - 20;
        ASSERT_EQ(cache.exists("n", id), expected.contains(id)) << step;
        if (filling) {
            ASSERT_EQ(cache.addIfFree(name, id), expected.insert(id).second) << step;
        } else if (!expected.empty()) {
            const int gone = expected.contains(id) ? id : *expected.begin();
            ASSERT_TRUE(cache.remove("n", gone) && expected.erase(gone)) << step;
        }
    }
}

} // namespace
