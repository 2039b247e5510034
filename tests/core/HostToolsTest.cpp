#include <Library.h>

#include <quill/core/VorIDCache.h>
#include <quill/core/VorPaths.h>
#include <quill/hierarchy/VorCADID.h>

namespace {

using HostTools = LibraryTest;

TEST_F(HostTools, PathsAreTakenApartInPlaceToo) {
    VorString name = "c:\\models/bolt m8.jt", directory;
    quill::dirname(name, directory);
    quill::basename(name);
    removeExtension(name);
    kivAPI_cleanseFilename(name);
    EXPECT_EQ(directory, "c:\\models/");
    EXPECT_EQ(name, "bolt_m8");
    EXPECT_FALSE(::which("sh").isEmpty());
}

TEST_F(HostTools, ACopyOfAnIdCacheGoesItsOwnWay) {
    IDCache first, second;
    first.add("bolt", 0);
    second = first;
    first.remove("bolt", 0);
    int id = -1;
    second.generateId("bolt", id);
    EXPECT_EQ(id, 1);
    EXPECT_FALSE(first.exists("bolt", 0));
}

TEST_F(HostTools, AnIdCacheLeavesOutWhatADerivedOneKnows) {
    struct Reserved : IDCache {
        bool exists(const VorString& name, int id) override { return id < 3 || IDCache::exists(name, id); }
    } ids;
    int id = -1;
    EXPECT_TRUE(ids.generateId("bolt", id));
    EXPECT_EQ(id, 3);
    ids.add("bolt", 3);
    for (const int next : {4, 5}) {
        ids.generateId("bolt", id);
        EXPECT_EQ(id, next);
    }
}

TEST_F(HostTools, ACadIdIsTakenApart) {
    const DecomposeCADID id("bolt.prt;3;2:");
    EXPECT_EQ(id.name, "bolt");
    EXPECT_EQ(std::tuple(id.type, id.version, id.id), std::tuple(DecomposeCADID::PART, 3, 2));
    EXPECT_FALSE(DecomposeCADID::isCADID("bolt", DecomposeCADID::NAME));
}

} // namespace
