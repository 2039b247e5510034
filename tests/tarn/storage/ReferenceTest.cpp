/*
 * Tests how a partition in one file stands for a partition in another. The fixture saves a part
 * and an assembly that has the part as its child; opening the assembly gives a child that knows
 * its location, and ensurePartition() then reads the other file. The tests move, rename, link,
 * remove or replace files between these steps, to check how the reference is written, where it is
 * looked for, how the contents of both files are joined, and what error a failure leaves.
 */
#include "Opening.h"
#include "UseAll.h"

#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <gtest/gtest.h>

using namespace samples;

namespace {

/// An assembly in one file that refers to a part in another.
class Reference : public testing::Test {
  protected:
    Folder folder;
    // The search paths belong to the storage manager and not to a test, so they are reset for the
    // next one.
    void TearDown() override { JtFSStorageManager::reset(); }

    void saveBoth(const char* assemblyName, const char* partName) {
        fs::create_directories((folder / assemblyName).parent_path());
        fs::create_directories((folder / partName).parent_path());
        const auto part = make<JtPartition>(at(folder / partName));
        const auto node = make<KivPartNode>();
        node->appendChild(surface(3, 4));
        part->appendChild(node);
        part->addProp(Jt::jtPropName, make<JtStringPropAtom>("bolt.part;1;2:"));
        part->appendAttribute(moved(1, 2, 3));
        // The part has to be in its file before the assembly refers to it.
        ASSERT_TRUE(part->save() && part->close());
        EXPECT_EQ(part->numChildren(), 1) << "what a caller put in stays";

        const auto assembly = make<JtPartition>(at(folder / assemblyName));
        // The assembly's file gets the reference to the part's location, together with the part's
        // name, transform and bounds.
        assembly->appendChild(part);
        ASSERT_TRUE(assembly->save());
    }
    static JtPartition* below(JtPartition& partition) { return Jt::as<JtPartition>(partition.child(0)); }
};

TEST_F(Reference, IsOpenedWhenItIsAskedFor) {
    saveBoth("top/all.jt", "parts/bolt.jt");
    // From top/all.jt the part lies at ../parts/bolt.jt, and this also holds from moved/all.jt.
    fs::rename(folder / "top", folder / "moved"); // both are found as long as they lie alike
    const auto assembly = open(folder / "moved/all.jt");
    ASSERT_TRUE(assembly);
    JtPartition* part = below(*assembly);
    ASSERT_TRUE(part);
    EXPECT_EQ(part->storageLocation()->name(), JtString((folder / "parts/bolt.jt").c_str()));
    EXPECT_EQ(part->numChildren(), 0);
    EXPECT_GT(part->bBoxRaw(1).diagonal(), 0) << "known without opening it";
    EXPECT_EQ(part->partition(), assembly.get());

    // While this is set, ensurePartition() has to fail although the file is there; once it is
    // unset, the same call succeeds.
    part->setNoOpen(true);
    EXPECT_FALSE(part->ensurePartition());
    part->setNoOpen(false);
    ASSERT_TRUE(part->ensurePartition());
    EXPECT_EQ(part->numChildren(), 1);
    // One transform and one name property stand in both files. Simply adding them up would give 4.
    EXPECT_EQ(part->numAttributes() + part->numProps(true), 2) << "what both files say of it comes once";
    EXPECT_TRUE(part->close());
    EXPECT_EQ(part->numChildren(), 0);
    EXPECT_TRUE(part->ensurePartition()) << "and again";
}

TEST_F(Reference, AddsWhatTheReferringFileDidNotSay) {
    // Appends one material, one transform, one light and one property for each number in the
    // range. The property's value depends on where the range starts, so the same key has different
    // values in different calls: 1 for the range from 0, 11 for the one from 10.
    const auto say = [](JtPartition& partition, int from, int to, double zero) {
        for (int i = from; i < to; ++i) {
            const auto material = make<Jt::Material>();
            material->setShininess(float(i));
            partition.appendAttribute(material);
            partition.appendAttribute(moved(i, zero, 0));
            const auto light = make<JtPointLight>();
            light->setAngle(float(i));
            partition.appendAttribute(light);
            partition.appendProp({make<JtStringPropAtom>(JtString(std::to_string(i).c_str())),
                                  make<JtInt32PropAtom>(int(zero == 0) + from)});
        }
    };
    const auto file = make<JtPartition>(at(folder / "part.jt"));
    say(*file, 10, 30, 0.0);
    say(*file, 25, 30, 0.0); // repeated, and that is kept
    ASSERT_TRUE(file->save());

    const auto part = make<JtPartition>(at(folder / "part.jt"));
    // The numbers 10 to 19 are now on both sides. Their transforms differ only in the sign of a
    // zero, and their properties only in the value, and both must count as already said.
    say(*part, 0, 20, -0.0);
    ASSERT_TRUE(part->ensurePartition());
    std::vector<std::string> keys;
    for (const auto& prop : part->props())
        keys.push_back(Jt::as<JtStringPropAtom>(prop.key.get())->value().utf8());
    std::vector<std::string> expected;
    // The part's own 0 to 19 come first, then the file's 20 to 29, then its repeated 25 to 29.
    // That makes 35 keys, and with three attributes for each number 105 attributes.
    for (int i = 0; i < 30; ++i) expected.push_back(std::to_string(i));
    for (int i = 25; i < 30; ++i) expected.push_back(std::to_string(i));
    EXPECT_EQ(keys, expected);
    ASSERT_EQ(part->numAttributes(), 3 * int(expected.size()));
    for (int i = 0; i < part->numAttributes(); i += 3)
        EXPECT_EQ(std::to_string(int(Jt::as<Jt::Material>(part->attribute(i))->shininess())),
                  expected[i / 3]);
}

TEST_F(Reference, FollowsTheSearchPathsInTheirOrder) {
    saveBoth("all.jt", "bolt.jt");
    fs::create_directories(folder / "common");
    fs::copy(folder / "bolt.jt", folder / "common/bolt.jt");
    JtFSStorageManager::removeAllSearchPaths();
    JtFSStorageManager::appendSearchPath(JtString(((folder / "common").string() + "/").c_str()));
    // This entry stands for the directory of the referring file. As it comes second, the copy in
    // common wins as long as it exists.
    JtFSStorageManager::appendSearchPath(JtFSStorageManager::relativeToParent);
    EXPECT_EQ(below(*open(folder / "all.jt"))->storageLocation()->name(),
              JtString((folder / "common/bolt.jt").c_str()));
    fs::remove(folder / "common/bolt.jt");
    EXPECT_EQ(below(*open(folder / "all.jt"))->storageLocation()->name(),
              JtString((folder / "bolt.jt").c_str()));
    fs::remove(folder / "bolt.jt");
    const auto assembly = open(folder / "all.jt");
    // With no file left, the assembly still opens and has its child; only asking for the child's
    // contents fails.
    EXPECT_FALSE(below(*assembly)->ensurePartition());
    EXPECT_EQ(JtErrorState::error()->code(), JtNO_FILE);
}

// All were copied into one directory, as a PDM system checks files out.
TEST_F(Reference, IsFoundByItsBareNameBesideTheFileThatNamesIt) {
    saveBoth("car.jt", "car/bolt.jt");
    // The reference says car/bolt.jt, but the part now lies beside car.jt, where only its bare
    // name leads to it.
    fs::rename(folder / "car/bolt.jt", folder / "bolt.jt");
    EXPECT_TRUE(below(*open(folder / "car.jt"))->ensurePartition());
    // Here the bare name of car/car.jt is that of the assembly itself. Taking it would make the
    // file contain itself.
    saveBoth("car.jt", "car/car.jt");
    fs::remove(folder / "car/car.jt");
    EXPECT_FALSE(below(*open(folder / "car.jt"))->ensurePartition()) << "unless that is this one";
}

TEST_F(Reference, MayBeWrittenWithBackslashes) {
    // On this file system a backslash is an ordinary character, so this makes one file with a
    // backslash in its name. After the rename below, the same text has to be read as a directory
    // and a name.
    saveBoth("all.jt", "parts\\bolt.jt");
    EXPECT_TRUE(below(*open(folder / "all.jt"))->ensurePartition()) << "they may belong to a name";
    fs::create_directories(folder / "parts");
    fs::rename(folder / "parts\\bolt.jt", folder / "parts/bolt.jt");
    EXPECT_TRUE(below(*open(folder / "all.jt"))->ensurePartition());
}

// A link to the whole directory may lead to another release tomorrow.
TEST_F(Reference, StaysInItsDirectoryWhicheverLinkLeadsThere) {
    fs::create_directories(folder / "release/parts");
    fs::create_directory_symlink("release", folder / "current");
    // Two kinds of link: current leads to the whole release, while linked lies within it and leads
    // to a directory beside itself.
    fs::create_directory_symlink("../release/parts", folder / "release/linked");
    const auto reference = [&](const char* file, const char* parent) {
        return JtFSStorageManager::reference(at(folder / file).get(), at(folder / parent).get());
    };
    // Both paths end up in release, so the link current must not appear in the reference.
    EXPECT_EQ(reference("current/parts/bolt.jt", "release/all.jt"), JtString("parts/bolt.jt"));
    EXPECT_EQ(reference("release/bolt.jt", "current/all.jt"), JtString("bolt.jt"));
    // A link inside the directory is kept as it was written, unlike one that leads to the
    // directory.
    EXPECT_EQ(reference("release/linked/bolt.jt", "release/all.jt"), JtString("linked/bolt.jt"));
    EXPECT_EQ(reference("library/bolt.jt", "current/all.jt"), JtString("../library/bolt.jt"));

    fs::create_directories(folder / "store/parts");
    fs::create_directory_symlink("../store/parts", folder / "release/common");
    // The assembly really lies in store/parts, from where two steps up are needed to reach
    // release.
    EXPECT_EQ(reference("release/bolt.jt", "release/common/all.jt"), JtString("../../release/bolt.jt"));
    // The system follows common before it goes up, so the file meant is store/bolt.jt and not
    // release/bolt.jt. Shortening the path as text would give the wrong one.
    EXPECT_EQ(reference("release/common/../bolt.jt", "release/all.jt"), JtString("../store/bolt.jt"));
}

TEST_F(Reference, SearchPathsStartAfreshWithTheLibrary) {
    JtFSStorageManager::removeAllSearchPaths();
    JtLib::init();
    // The two paths are there again although all were removed before init().
    EXPECT_EQ(JtFSStorageManager::searchPaths().size(), 2u);
    JtLib::fini();
}

TEST_F(Reference, AFileThatContainsItselfStaysClosedBelowItself) {
    saveBoth("all.jt", "bolt.jt");
    fs::remove(folder / "bolt.jt");
    // A hard link gives one file two names, so comparing the paths can't tell that the assembly
    // refers to itself.
    fs::create_hard_link(folder / "all.jt", folder / "bolt.jt");
    const auto assembly = open(folder / "all.jt");
    ASSERT_TRUE(assembly);
    EXPECT_FALSE(below(*assembly)->ensurePartition());
    EXPECT_EQ(below(*assembly)->numChildren(), 0);
}

TEST_F(Reference, AFileThatWasReplacedOrCutMeanwhile) {
    ASSERT_TRUE(everything()->saveAs(at(folder / "a.jt")) && everything()->saveAs(at(folder / "b.jt")));
    const auto replaced = open(folder / "a.jt"), cut = open(folder / "b.jt");
    ASSERT_TRUE(make<JtPartition>()->saveAs(at(folder / "a.jt")));
    // Unlike the save above, this shortens the very file that is open, so the handle of cut sees
    // the loss.
    fs::resize_file(folder / "b.jt", 600);
    JtErrorState::clearError();
    useAll(*replaced);
    EXPECT_EQ(JtErrorState::error(), nullptr) << "the open handle still has the old file";
    // Holding a child forces close() to read what that child still needs from the file, which now
    // ends after 600 bytes.
    const SharedPtr<JtNode> held = cut->child(0);
    EXPECT_FALSE(cut->close()) << "what is held can't be taken in any more";
    EXPECT_EQ(JtErrorState::error()->code(), JtCORRUPT_FILE);
}

} // namespace
