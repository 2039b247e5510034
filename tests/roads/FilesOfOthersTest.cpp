/*
 * Checks what an export does to files that are already in its way, appear while it runs, or are
 * reached through symbolic links. The tests write a small model, change the directory or the
 * imported tree, write again, and then compare file contents, fault codes, and the description of
 * what a new import finds. Most of them ask for two things at once: the product that was just
 * written reads back complete, and files that belong to something else keep their contents. Since
 * a status callback is a plain function, what it needs lies in static variables that each round
 * sets anew.
 */
#include "Models.h"
#include "Road.h"

#include <gmock/gmock.h>

// What others have written where an export goes: before it, while it runs, and through links.

namespace {

// For an instance this gives the shared original, so an edit or a description concerns the part
// itself and not its placement.
VorHierarchy& placed(VorHierarchy& node) {
    return node.isOfType(VorEntity::VorINSTANCE) ? *static_cast<VorInstance&>(node).original() : node;
}

using FileThatComesMeanwhile = RoadTest;

// Somebody else puts a new screw there while an export is about to write its own.
TEST_F(FileThatComesMeanwhile, staysWhereItIs) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::part("screw", 5), "theirs"));
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    // This screw has never been in a file, and its natural name is screw.jt, the one that the
    // callback is going to occupy.
    static_cast<VorAssembly&>(*car).addChild(models::part("screw", 9));
    const auto wheel = read("out/wheel.jt");
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, static_cast<VorPart*>(wheel.get()));
    ASSERT_TRUE(write(wheel));
    // The callbacks capture nothing, as they have to convert to a function pointer, so they can
    // reach only static variables. The values are assigned in a separate statement because a
    // static initialiser would run just once per process.
    static fs::path from, to;
    from = directory / "theirs/screw.jt", to = directory / "out/screw.jt";
    for (const int moment : {1, 4}) { // before and after the first file was begun
        SCOPED_TRACE(moment);
        static int last;
        last = moment;
        // Takes away the screw of the previous round, since copy_file without options fails when
        // its target exists.
        fs::remove(to);
        exporter->setStatusCallback(
            [](void*, X::statusType, int, int, const VorString&) {
                // Counts down to the chosen call: with 4, three calls pass and the fourth puts the
                // file there.
                if (--last == 0) fs::copy_file(from, to);
                return X::VorRESPONSE_CONTINUE;
            },
            nullptr);
        EXPECT_FALSE(write(car));
        exporter->setStatusCallback(nullptr, nullptr);
        EXPECT_THAT(messages, testing::HasSubstr("meanwhile"));
        EXPECT_THAT(messages, testing::Not(testing::HasSubstr("lost"))) << "the old files are all there";
        EXPECT_EQ(files().at("screw.jt"), files("theirs").at("screw.jt"));
    }
    // Now the foreign file is there before the export begins, which is no conflict any more. It
    // keeps its contents, and the car's own screw of size 9 still has to come back, so it must
    // have gone to another name.
    EXPECT_TRUE(write(car));
    EXPECT_EQ(files().at("screw.jt"), files("theirs").at("screw.jt"));
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

// Two workers make copies without PMI beside the same product.
TEST_F(FileThatComesMeanwhile, isOfNoOtherCopy) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto screw = models::part("screw");
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, screw);
    ASSERT_TRUE(write(models::assembly("car", {screw, models::part("nut")})));
    // The copy lacks the note that screw.jt holds, so its screw can't simply take the place of
    // that file and needs another name, screw_0.jt, where the callback is quicker.
    importer->setPMILoadOption(I::VorNONE);
    const auto copy = read("out/car.jt");
    copy->setName("copy");
    static fs::path out;
    out = directory / "out";
    exporter->setStatusCallback(
        [](void*, X::statusType, int, int, const VorString&) {
            // The callback runs more than once in an export, so later calls have to pass over the
            // file that the first one made.
            fs::copy_file(out / "nut.jt", out / "screw_0.jt", fs::copy_options::skip_existing);
            return X::VorRESPONSE_CONTINUE;
        },
        nullptr);
    EXPECT_FALSE(write(copy));
    exporter->setStatusCallback(nullptr, nullptr);
    EXPECT_THAT(messages, testing::HasSubstr("meanwhile"));
    EXPECT_FALSE(fs::exists(out / "copy.jt")) << "it would lead to the file of the other copy";
    // The second attempt finds screw_0.jt taken from the start and gives its own screw yet another
    // name, so the nut's bytes stay where they are.
    EXPECT_TRUE(write(copy)) << messages;
    EXPECT_EQ(describe::node(*read("out/copy.jt")), describe::node(*copy));
    EXPECT_EQ(files().at("screw_0.jt"), files().at("nut.jt"));
}

using FilesOfYesterday = RoadTest;

// The bolt is kept for all models.
TEST_F(FilesOfYesterday, areReplaced) {
    // The bolt outlives the cars, so from the second night on it is a part that has already been
    // written, while the nut and the car are new objects.
    const auto bolt = models::part("bolt");
    Files first;
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (int night = 0; night < 3; ++night) {
            exporter->setExportOption(format);
            const auto car = models::assembly("car", {models::part("nut", 2), bolt});
            ASSERT_TRUE(write(car, std::to_string(format)));
            EXPECT_EQ(codes, Codes());
            // Taken out so that the next car can have it as a child.
            static_cast<VorAssembly&>(*car).removeChild(bolt);
            // The first night sets the measure, and the two that follow have to give the same
            // files, with neither leftovers nor numbered duplicates.
            if (night == 0) first = files(std::to_string(format));
            EXPECT_EQ(files(std::to_string(format)), first);
        }
}

TEST_F(FilesOfYesterday, areReplacedAfterASaveThatWasBrokenOff) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::car()));
    // The names are taken while wheel.jt still exists, so the count at the end includes it.
    const auto names = fileNames();
    fs::remove(directory / "out/wheel.jt");
    const auto car = models::car();
    static_cast<VorAssembly&>(*car).addChild(models::part("seat", 4));
    exporter->setStatusCallback(
        [](void*, X::statusType, int done, int, const VorString&) {
            // Breaks off in the middle, when two steps are reported as done.
            return done == 2 ? X::VorRESPONSE_ABORT : X::VorRESPONSE_CONTINUE;
        },
        nullptr);
    EXPECT_FALSE(write(car));
    // The car.jt on disk still names wheel.jt, so a wheel that is left by the broken export would
    // appear in the old product.
    EXPECT_FALSE(fs::exists(directory / "out/wheel.jt")) << "the old car would show the new wheel";
    exporter->setStatusCallback(nullptr, nullptr);
    EXPECT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    // All the former names and seat.jt, which is the one new part.
    EXPECT_EQ(fileNames().size(), names.size() + 1);
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

TEST_F(FilesOfYesterday, areNamedByNoNewProductThatCouldNotReplaceThem) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("body", 1)})));
    const Files before = files();
    // A directory that isn't empty can't be replaced by a file, so the export is bound to fail at
    // the seat. By then it must not have put the van's body of size 2 over the car's body of size
    // 1.
    fs::create_directories(directory / "out/seat.jt/in the way");
    EXPECT_FALSE(write(models::assembly("van", {models::part("body", 2), models::part("seat")})));
    EXPECT_EQ(files(), before);
}

TEST_F(FilesOfYesterday, areReplacedByAnotherProductWithAWarning) {
    for (const X::Options format : {X::VorFULL_SHATTER, X::VorQX_SHATTER}) {
        exporter->setExportOption(format);
        ASSERT_TRUE(write(models::assembly("car", {models::part("pin", 1), models::part("nut", 1)})));
        // Makes a new model for each call, so the second export can recognise its product only by
        // the files and not by the objects.
        const auto van = [] {
            return models::assembly("van", {models::part("pin", 2), models::part("cap")});
        };
        EXPECT_TRUE(write(van()));
        // The comparison serves as a count: one fault for VorFULL_SHATTER, where the van's pin
        // replaces the car's, and none for VorQX_SHATTER.
        EXPECT_EQ(codes, Codes(format == X::VorFULL_SHATTER, VorFault::VorLATE_LOAD_FAULT)) << messages;
        EXPECT_TRUE(write(van()));
        EXPECT_EQ(codes, Codes()) << "by tonight's export of the same product";
        // The next layout has to begin without the files of this one.
        fs::remove_all(directory / "out");
    }
}

// Names from an import, and those of which some characters don't go into a file's name, lead to them.
TEST_F(FilesOfYesterday, areNotReplacedBySomethingElseWithoutAWarning) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt")})));
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 2)}), "source"));
    ASSERT_TRUE(write(models::assembly("van", {models::part("bolt", 3)}), "source"));
    exporter->setExportOption(X::VorCUSTOM);
    for (const char* name : {"car", "van"})
        for (int night = 0; night < 2; ++night) {
            // The root is renamed, but with VorCUSTOM its file still has the name from the import,
            // so it lands on the car.jt or bolt.jt of the first export.
            const auto root = read("source/" + std::string(name) + ".jt");
            root->setName("copy");
            ASSERT_TRUE(write(root));
            // One fault on the first night, however many files were replaced, and none on the
            // second, when they are the product's own.
            EXPECT_EQ(codes, Codes(night == 0, VorFault::VorLATE_LOAD_FAULT)) << name << messages;
        }
    exporter->setExportOption(X::VorMONOLITHIC);
    // Both spellings lead to one file. The repeated "a-1" is the same product and passes silently,
    // while "a.1" is another one and gives a warning.
    for (const char* name : {"a-1", "a-1", "a.1"}) {
        ASSERT_TRUE(write(models::assembly(name, {models::part("bolt")}), "parts"));
        EXPECT_EQ(codes, Codes(name[1] == '.', VorFault::VorLATE_LOAD_FAULT)) << name << messages;
    }
}

// What a layout with fewer files has left of the assemblies leads to their parts, and to an assembly of both.
TEST_F(FilesOfYesterday, areTakenAgainWhenTheLayoutChangesBack) {
    // Four different pins share a name: with size 1 they measure 1, 2, 3 and 4. The kit stands in
    // both front and rear, so the names have to be told apart by more than the part's name or its
    // parent.
    const auto car = [](float size) {
        const auto kit = models::assembly("kit", {models::part("pin", size), models::part("nut", size)});
        const auto front = models::assembly("front", {kit, models::part("pin", size + 1)});
        const auto rear =
            models::assembly("rear", {models::part("pin", size + 2), models::placed(kit, 1, 2, 3)});
        return models::assembly("car", {front, rear, models::part("pin", size + 3)});
    };
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car(1)));
    const auto names = fileNames();
    float size = 1;
    // Each layout is followed by VorFULL_SHATTER, and each write has a greater size, so a file
    // that was wrongly kept from an earlier round would show in the description.
    for (const auto format : {X::VorMONOLITHIC, X::VorQX_SHATTER, X::VorMONOLITHIC, X::VorPER_PART})
        for (const auto next : {format, X::VorFULL_SHATTER}) {
            exporter->setExportOption(next);
            const auto again = car(++size);
            EXPECT_TRUE(write(again));
            EXPECT_EQ(messages, "");
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*again));
            // Removes the directory in which VorPER_PART keeps its parts, so that it doesn't count
            // among the names after the change back.
            fs::remove_all(directory / "out/car");
            EXPECT_TRUE(next != X::VorFULL_SHATTER || fileNames() == names) << "nothing piles up";
        }
}

using FileOfAll = RoadTest;

TEST_F(FileOfAll, staysWhenANewPartOfItIsSavedAlone) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1)})));
    const auto car = read("out/car.jt");
    // The part has the same name as the whole, so saved alone it would go to car.jt, the file that
    // holds everything.
    const auto part = models::part("car", 2);
    static_cast<VorAssembly&>(*car).addChild(part);
    ASSERT_TRUE(write(car));
    const Files whole = files();
    // Tried while the part still hangs in the car, and again when no parent tells that it came
    // from there.
    for (const bool isTakenOut : {false, true}) {
        if (isTakenOut) static_cast<VorAssembly&>(*car).removeChild(part);
        ASSERT_TRUE(write(part));
        EXPECT_EQ(files().at("car.jt"), whole.at("car.jt"));
    }
}

class LinkedFiles : public RoadTest {
  protected:
    LinkedFiles() { exporter->setExportOption(X::VorFULL_SHATTER); }
    static VorEntityPtr<VorAssembly> car() {
        return models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)});
    }
    // Puts a link into out, in place of whatever has that name; remove_all takes away an old link
    // but not what it leads to. A relative target counts from the directory of the link, and it
    // needn't exist.
    void link(const std::string& name, const std::string& target) {
        fs::remove_all(directory / "out" / name);
        fs::create_directories(directory / "out");
        fs::create_symlink(target, directory / "out" / name);
    }
};

TEST_F(LinkedFiles, areOnePartForAllTheirNames) {
    for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
        fs::remove_all(directory / "out");
        importer->setFileImportOption(files);
        ASSERT_TRUE(write(car()));
        // From here on both children of the car lead to bolt.jt.
        link("nut.jt", "bolt.jt");
        const auto edited = read("out/car.jt");
        // The children get different values, 1 and 0, so that it can be seen whether the edit of
        // one has displaced that of the other.
        for (int i : {1, 0}) { // the first one is read last
            VorHierarchy& node = placed(*static_cast<VorAssembly&>(*edited).child(i));
            node.addProp(VorEntityFactory::createProperty("edit", i));
        }
        ASSERT_TRUE(write(edited)) << messages;
        // The check needs both children in full, also in the round that was edited with
        // VorLOAD_FIRST.
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto now = read("out/car.jt");
        for (int i : {0, 1}) {
            const std::string text = describe::node(placed(*static_cast<VorAssembly&>(*now).child(i)));
            // find gives npos, the greatest value, when there is no match, so being less than the
            // size means found. Both edits have to be in the one file, whichever name leads there.
            EXPECT_TRUE(text.find("edit/0=0") < text.size() && text.find("edit/0=1") < text.size()) << text;
        }
    }
}

// Two different new parts meet two links to one target, which exists in the first round and is
// missing in the second. If both were written through their links, the later part would replace
// the earlier one.
TEST_F(LinkedFiles, holdNoMoreThanOneNewPart) {
    for (const bool isThere : {true, false}) {
        fs::remove_all(directory / "out");
        for (const char* name : {"bolt.jt", "nut.jt"}) link(name, "standard.jt");
        if (isThere) std::ofstream(directory / "out/standard.jt") << "old";
        const auto model = car();
        ASSERT_TRUE(write(model));
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*model));
    }
}

TEST_F(LinkedFiles, areNotThoseOfOneModelInADirectoryForSeveral) {
    exporter->setExportOption(X::VorPER_PART);
    fs::create_directories(directory / "out/parts");
    // With VorPER_PART a model's parts go into a directory of its name, so the car and the truck
    // share theirs without a hint in the names.
    for (const char* name : {"car", "truck"}) link(name, "parts");
    ASSERT_TRUE(write(models::assembly("truck", {models::part("gear", 3)})));
    const std::string truck = describe::node(*read("out/truck.jt"));
    ASSERT_TRUE(write(car()));
    const auto edited = read("out/car.jt");
    // The new gear would be car/gear.jt, which is the same file as truck/gear.jt and holds the
    // truck's gear of size 3.
    static_cast<VorAssembly&>(*edited).addChild(models::part("gear", 4));
    ASSERT_TRUE(write(edited));
    EXPECT_EQ(describe::node(*read("out/truck.jt")), truck);
}

TEST_F(LinkedFiles, areThoseOfTheModelThatCameThroughALinkToTheirDirectory) {
    for (const auto format : {X::VorPER_PART, X::VorCUSTOM}) {
        fs::remove_all(directory / "out");
        fs::remove_all(directory / "parts");
        const auto model = car();
        // These names are the ones that VorPER_PART gives as well, so the rest of the test holds
        // for both layouts.
        model->setJtFilename("car.jt");
        model->child(0)->setJtFilename("car/bolt.jt");
        model->child(1)->setJtFilename("car/nut.jt");
        exporter->setExportOption(format);
        ASSERT_TRUE(write(model));
        // The directory moves out of the product and a link takes its place, so the import reaches
        // the parts through the link.
        fs::rename(directory / "out/car", directory / "parts");
        link("car", "../parts");
        for (int edit : {1, 2}) {
            const auto edited = read("out/car.jt");
            static_cast<VorAssembly&>(*edited).child(0)->addProp(
                VorEntityFactory::createProperty("edit", edit));
            ASSERT_TRUE(write(edited));
            EXPECT_EQ(codes, Codes());
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*edited));
            // The edits go back into the two files behind the link. A third name would mean that
            // the export took its own files for foreign ones.
            EXPECT_EQ(fileNames("parts"), (std::vector<std::string>{"bolt.jt", "nut.jt"}));
        }
    }
}

// "current" may lead to the newest release, which has its parts in a directory beside it.
TEST_F(LinkedFiles, leadOutOfWhereTheyLead) {
    exporter->setExportOption(X::VorCUSTOM);
    const auto model = car();
    model->setJtFilename("car.jt");
    // Counted from store/release, the bolt is written to store/parts.
    model->child(0)->setJtFilename("../parts/bolt.jt");
    ASSERT_TRUE(write(model, "store/release"));
    fs::create_directories(directory / "user/parts");
    fs::create_directory_symlink("../store/release", directory / "user/current");
    exporter->setExportOption(X::VorMONOLITHIC);
    // In the second round user/parts has a bolt of size 7. It would be found by an import that
    // joined the part's name to the path as text, user/current/../parts, without following the
    // link first.
    for (const bool hasParts : {false, true}) {
        if (hasParts) write(models::part("bolt", 7), "user/parts");
        // The second path works only if the link is followed before "..": that leads to store and
        // on to release, whereas there is no user/release.
        for (const char* file : {"user/current/car.jt", "user/current/../release/car.jt"})
            EXPECT_EQ(describe::node(*read(file)), describe::node(*model)) << file << hasParts;
    }
}

TEST_F(LinkedFiles, areNotOnTheWayOfANameThatLeavesThem) {
    exporter->setExportOption(X::VorCUSTOM);
    fs::create_directories(directory / "store/parts");
    link("linked", "../store/parts");
    const auto model = car();
    model->setJtFilename("car.jt");
    // As text this name is bolt.jt beside the car. Followed through the link it would be
    // store/bolt.jt, outside of out.
    model->child(0)->setJtFilename("linked/../bolt.jt");
    ASSERT_TRUE(write(model));
    // The nut was given no file name and has no file of its own here.
    EXPECT_EQ(fileNames(), (std::vector<std::string>{"bolt.jt", "car.jt"}));
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*model));
}

using CommonParts = RoadTest;

// Each product names them, in a directory beside its own.
TEST_F(CommonParts, stayWithOthersWhenAProductIsWrittenBack) {
    using Files = std::vector<std::string>;
    exporter->setExportOption(X::VorCUSTOM);
    const auto model = models::assembly("car", {models::part("bolt")});
    model->setJtFilename("car.jt");
    model->child(0)->setJtFilename("../common/bolt.jt");
    ASSERT_TRUE(write(model));
    const std::string before = contents(directory / "common/bolt.jt");

    // The car alone is read, so its bolt remains a mere name, and writing the product back must
    // neither copy the common file nor touch it.
    importer->setFileImportOption(I::VorLOAD_FIRST);
    ASSERT_TRUE(write(read("out/car.jt")));
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(fileNames(), Files{"car.jt"}) << "it goes on naming what it hasn't read";
    EXPECT_EQ(contents(directory / "common/bolt.jt"), before);

    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto car = read("out/car.jt");
    VorHierarchy& bolt = *static_cast<VorAssembly&>(*car).child(0);
    // Set by the host after the import, the name counts as a wish, so this time the common file
    // itself is replaced.
    bolt.setJtFilename("../common/bolt.jt"); // the host means that one
    bolt.addProp(VorEntityFactory::createProperty("edit", 1));
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(fileNames(), Files{"car.jt"});
    const std::string edited = contents(directory / "common/bolt.jt");
    EXPECT_NE(edited, before);

    const std::string last = contents(directory / "common/bolt.jt");
    // Here the name comes from the import alone. The bolt is therefore written as the product's
    // own copy, with a fault to say so, and the common file stays. The next round finds that copy,
    // and there is nothing more to report.
    ASSERT_TRUE(write(read("out/car.jt")));
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME}) << "the product has left it";
    EXPECT_EQ(contents(directory / "common/bolt.jt"), last);
    ASSERT_TRUE(write(read("out/car.jt")));
    EXPECT_EQ(codes, Codes());
}

TEST_F(CommonParts, giveOneFaultForAllThatAProductHasLeft) {
    exporter->setExportOption(X::VorCUSTOM);
    const auto model =
        models::assembly("car", {models::part("bolt"), models::part("nut"), models::part("pin")});
    model->setJtFilename("car.jt");
    for (int i = 0; i < 3; ++i)
        model->child(i)->setJtFilename(VorString("../common/") + model->child(i)->name() + ".jt");
    ASSERT_TRUE(write(model));

    // Calls exportJt directly because the fault itself is needed here, with its context, and not
    // just its code.
    VorEntityList* found = nullptr;
    EXPECT_TRUE(exporter->exportJt(read("out/car.jt"), found));
    const VorEntityPtr<VorEntityList> faults = found;
    ASSERT_EQ(faults->length(), 1);
    VorEntityList* nodes = nullptr;
    ASSERT_TRUE(static_cast<VorFault*>((*faults)[0])->getContextEntities(nodes));
    // The single fault names all three parts.
    EXPECT_EQ(VorEntityPtr<VorEntityList>(nodes)->length(), 3);
}

// A partner gets the product alone, and sends it back.
TEST_F(CommonParts, mayBeMissingWhileTheirProductIsEdited) {
    for (const auto format : {X::VorCUSTOM, X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(X::VorCUSTOM);
        const auto model = models::assembly("car", {models::part("bolt"), models::part("nut", 2)});
        model->setJtFilename("car.jt");
        model->child(0)->setJtFilename("../common/bolt.jt");
        ASSERT_TRUE(write(model));
        // Hides the common directory, so the import finds the product without its bolt.
        fs::rename(directory / "common", directory / "away");
        const auto car = read("out/car.jt");
        static_cast<VorAssembly&>(*car).child(1)->addProp(VorEntityFactory::createProperty("edit", 1));
        // The same edit on the model that was kept gives the expected result, including the bolt
        // that the import couldn't read.
        model->child(1)->addProp(VorEntityFactory::createProperty("edit", 1));
        exporter->setExportOption(format);
        EXPECT_TRUE(write(car));
        EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
        // With the directory back, the rewritten product has to find its bolt again in each of the
        // three layouts, so the export must have kept the name that leads there.
        fs::rename(directory / "away", directory / "common");
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*model));
        // The next round renames a new common directory to the same place and back.
        fs::remove_all(directory / "common");
    }
}

TEST_F(CommonParts, areNamedWhenTheyHideANewFile) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
    fs::create_directories(directory / "common");
    fs::rename(directory / "out/bolt.jt", directory / "common/bolt.jt");
    // The absolute and the relative form of the path have to mean the same directory.
    for (const fs::path& common : {directory / "common", fs::relative(directory / "common")}) {
        SCOPED_TRACE(common);
        exporter->setCommonPartsPath(common.c_str());
        const int written = write(read("out/car.jt"));
        // Reset before the checks, so the next round starts from an exporter without the path.
        exporter->setCommonPartsPath("");
        EXPECT_TRUE(written);
        EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME});
        // Restores the start for the second round, in which the bolt is found in common and not
        // beside the car.
        fs::remove(directory / "out/bolt.jt");
    }
}

} // namespace
