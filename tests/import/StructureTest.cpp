/*
 * Checks how the node tree of one or more files becomes a hierarchy of assemblies, parts and
 * instances. Most cases write a tree, import it and compare the outline, which shows kind, name,
 * id and nesting in one string, and then the fault codes. They cover names taken apart into
 * version and id, parts used in several places, references to other files that are missing or run
 * in a ring, and nodes left out by options. The last group installs callbacks that watch, filter
 * or abort the import. One string collects what the watching callbacks report, so it has to be
 * cleared before use.
 */
#include "Importing.h"

#include <sys/resource.h>

namespace {

using StructureTest = ImportTest;

// The first place of the bolt becomes the part itself under the name and id of the place; the
// second becomes an instance that refers to it. The nameless node around them does not show up,
// and its children land directly in the car. A name such as "nut.part;3;7:" gives version 3 and id
// 7.
TEST_F(StructureTest, anInstanceAndItsPartAreOnePartAndFurtherInstancesPlaceIt) {
    const auto bolt = partNode("bolt.part;0;1:");
    write("car.jt",
          {with(with(with(named<KivMetaDataNode>(""), placed("bolt.part;0;1:", bolt)),
                     placed("bolt.part;0;2:", bolt)),
                partNode("nut.part;3;7:"))},
          "car.asm;0;5:");
    EXPECT_EQ(outline(import("car.jt")), "car#5([bolt#1] >bolt#2 [nut#7])");
    EXPECT_TRUE(faultCodes().empty());
    // An instance must lead to the very part that was built for the first place, not to an equal
    // one.
    EXPECT_EQ(childOf<VorInstance>(root, 1)->original(), childOf(root, 0));
    EXPECT_EQ(childOf(root, 2)->version(), 3);
    EXPECT_EQ(childOf<VorPart>(root, 0)->numPolyShapes(0), 1);
}

// One name as it stands in a file, with the outline and version expected from it.
struct NameCase {
    const char* property;
    const char* outline;
    int version;
};
class NodeNameTest : public ImportTest, public testing::WithParamInterface<NameCase> {};

TEST_P(NodeNameTest, isTakenApart) {
    // The name belongs to a part below an assembly, so the part is child 0 and is read apart from
    // the name of the file.
    write("file.jt", {partNode(GetParam().property)}, "a.asm;0;0:");
    import("file.jt");
    EXPECT_EQ(outline(childOf(root, 0)), GetParam().outline);
    EXPECT_EQ(childOf(root, 0)->version(), GetParam().version);
}

// The name is followed by version and id, separated by semicolons, with an optional colon at the
// end. A known ending such as .part, .prt or .model is dropped, but the .5 of "M8.5;2;3:" belongs
// to the name. Without these fields the version is 0 and the id -1, and "Body:1" loses its ":1".
// The id may be negative or hexadecimal: 0x10 gives 16.
INSTANTIATE_TEST_SUITE_P(
    names, NodeNameTest,
    testing::Values(NameCase{"gear.part;3;12:", "[gear#12]", 3}, NameCase{"gear.prt;3;-12", "[gear#-12]", 3},
                    NameCase{"Body:1", "[Body#-1]", 0}, NameCase{"a:b.part;1;2", "[a:b#2]", 1},
                    NameCase{"Müller.part;0;0x10:", "[Müller#16]", 0},
                    NameCase{"bolt.model;2;3:", "[bolt#3]", 2}, NameCase{"M8.5;2;3:", "[M8.5#3]", 2}));

TEST_F(StructureTest, aFileWithoutANameIsCalledAfterItself) {
    // Neither the file nor its only part has a name. Both melt into one part that is called wheel
    // after wheel.jt and has no id.
    write("wheel.jt", {partNode("")});
    EXPECT_EQ(outline(import("wheel.jt")), "[wheel#-1]");
    VorString file;
    EXPECT_EQ(root->getJtFilename(file), 1);
    // The file name of a node comes with its full path, unlike the name made from it.
    EXPECT_EQ(file, name("wheel.jt"));
}

TEST_F(StructureTest, whatIsBelowAPartIsItsContentWhateverItsName) {
    const auto part = named<KivPartNode>("body.part;0;2:");
    const auto skin = samples::surface(1, 1);
    skin->addProp(Jt::jtPropName, make<JtStringPropAtom>("skin"));
    // The group and the surface carry names like structure nodes would. Below a part they are
    // still geometry and must not appear as children, so the part shows one shape and the outline
    // shows one node.
    with(part, with(named<JtGroup>("faces"), skin));
    // The place and the part have different names and ids. The result takes those of the place,
    // left body and 1, not body and 2.
    write("a.jt", {placed("left body.part;0;1:", part)}, "a.asm;0;0:");
    EXPECT_EQ(outline(import("a.jt")), "a#0([left body#1])");
    EXPECT_EQ(childOf<VorPart>(root, 0)->numPolyShapes(0), 1);
}

TEST_F(StructureTest, anAssemblyIsBuiltOnceOrForEachPlace) {
    // The wheel is used twice inside the axle and the axle twice in the car, so sharing happens on
    // two levels at once.
    const auto wheel = partNode("wheel.part;0;4:");
    const auto axle =
        with(with(named<KivMetaDataNode>("axle.asm;0;3:"), wheel), placed("right.part;0;5:", wheel));
    write("car.jt", {placed("axle.asm;0;3:", axle), placed("axle.asm;0;6:", axle)}, "car.asm;0;1:");
    // Instanced, the second axle is a single node that refers to the first, and its wheels are not
    // repeated.
    EXPECT_EQ(outline(import("car.jt")), "car#1(axle#3([wheel#4] >right#5) >axle#6)");
    // Exploded, the second axle becomes an assembly of its own with id 6. Parts are still built
    // once: both wheels in it are instances of the part in the first axle.
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    EXPECT_EQ(outline(import("car.jt")), "car#1(axle#3([wheel#4] >right#5) axle#6(>wheel#4 >right#5))");
    EXPECT_TRUE(faultCodes().empty());
}

TEST_F(StructureTest, nodesKeepTheIdsThatAFileHas) {
    const auto wheel = partNode("wheel.part;0;4:");
    // Three places claim the id 4. All three stay in the model with the id the file gives them
    // instead of getting new ones, and the clash is reported by one fault.
    write(
        "car.jt",
        {placed("left.part;0;4:", wheel), placed("wheel.part;0;4:", wheel), placed("wheel.part;0;4:", wheel)},
        "car.asm;0;1:");
    EXPECT_EQ(outline(import("car.jt")), "car#1([left#4] >wheel#4 >wheel#4)");
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorCREATE_INSTANCE_FAULT});
}

TEST_F(StructureTest, namesWithoutAKindGoByWhatIsBelow) {
    // Neither name has an ending or an id. The group becomes an assembly because a part lies below
    // it, and the part node stays a part; both get the id -1.
    write("a.jt", {partNode("bracket"), with(named<JtGroup>("frame"), partNode("bar.part;0;1:"))},
          "a.asm;0;0:");
    EXPECT_EQ(outline(import("a.jt")), "a#0([bracket#-1] frame#-1([bar#1]))");
}

TEST_F(StructureTest, onlyTheNodeOfTheFileItselfWhenAskedFor) {
    write("a.jt", {partNode("b.part;0;1:")}, "a.asm;0;0:");
    // The assembly of the file comes without its children, so its outline has empty brackets.
    importer->setSingleImport(1);
    EXPECT_EQ(outline(import("a.jt")), "a#0()");
}

// Several files

TEST_F(StructureTest, aFileThatSeveralOthersNameIsOnePart) {
    // Saving does not create directories, so they have to be there before the files are written.
    std::filesystem::create_directory(path("left"));
    std::filesystem::create_directory(path("right"));
    write("left/bolt.jt", {partNode("")}, "bolt.part;0;1:");
    write("right/bolt.jt", {partNode("", 2)}, "bolt.part;0;2:");
    // Two files share the name bolt.jt in different directories, and the first is named twice.
    // Files must be told apart by their whole path: that gives two parts, and the third place is
    // an instance of the first.
    write("car.jt",
          {placed("bolt.part;0;1:", partition("left/bolt.jt")),
           placed("bolt.part;0;2:", partition("right/bolt.jt")),
           placed("bolt.part;0;3:", partition("left/bolt.jt"))},
          "car.asm;0;0:");
    EXPECT_EQ(outline(import("car.jt")), "car#0([bolt#1] [bolt#2] >bolt#3)");
    EXPECT_EQ(childOf<VorInstance>(root, 2)->original(), childOf(root, 0));
    VorString file;
    childOf(root, 1)->getJtFilename(file);
    EXPECT_EQ(file, name("right/bolt.jt"));
}

TEST_F(StructureTest, filesThatAreMissingOrNotWantedAreReportedAndTheRestComes) {
    write("bolt.jt", {partNode("")}, "bolt.part;0;1:");
    // lost.jt is never written. The place still becomes a part with its name and id, so the
    // assembly keeps its shape, and one fault reports the missing file.
    write("car.jt",
          {placed("lost.part;0;1:", partition("lost.jt")), placed("bolt.part;0;2:", partition("bolt.jt"))},
          "car.asm;0;0:");
    EXPECT_EQ(outline(import("car.jt")), "car#0([lost#1] [bolt#2])");
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorFILE_OPEN_FAULT});
    // With the first file only, both references stay unread: the one that exists is reported like
    // the missing one, which makes two codes. The bolt is in the structure but has no levels.
    importer->setFileImportOption(I::VorLOAD_FIRST);
    import("car.jt");
    EXPECT_EQ(faultCodes(), std::vector(2, VorFault::VorFILE_OPEN_FAULT));
    EXPECT_EQ(childOf<VorPart>(root, 1)->numPolyLODs(), 0);
}

TEST_F(StructureTest, filesThatNameEachOtherEndWhereTheRingCloses) {
    std::filesystem::create_directory(path("car"));
    // The two files refer to each other. The place car#3 in the inner file would lead back to the
    // file the import started from, so it is left out with one fault and the seat next to it still
    // comes.
    write("car.jt", {placed("car.asm;0;1:", partition("car/car.jt"))}, "car.asm;0;0:");
    write("car/car.jt", {partNode("seat.part;0;2:"), placed("car.asm;0;3:", partition("car.jt"))},
          "car.asm;0;1:");
    EXPECT_EQ(outline(import("car.jt")), "car#0(car#1([seat#2]))");
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorCREATE_INSTANCE_FAULT});
}

TEST_F(StructureTest, aModelMayLieInMoreFilesThanAProcessMayHaveOpen) {
    // Twice the limit set below, so the import would run out of handles if it kept each file open
    // until the end.
    constexpr int files = 60;
    // Nameless, so the 60 parts become direct children of the assembly and can be reached by
    // index.
    const SharedPtr<KivMetaDataNode> all = named<KivMetaDataNode>("");
    for (int i = 0; i < files; ++i) {
        const std::string number = std::to_string(i), part = "p" + number + ".part;0;0:";
        write(number + ".jt", {partNode("")}, part);
        with(all, placed(part, partition(number + ".jt")));
    }
    write("all.jt", {all}, "all.asm;0;0:");
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Lowers the soft limit to 30 and leaves the hard one alone. An ordinary process could not
    // raise a lowered hard limit again, and the old value could not be restored.
    const rlimit few{files / 2, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    import("all.jt");
    // Put back before the checks, as the limit holds for the whole process and would otherwise
    // reach the cases that follow.
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_TRUE(faultCodes().empty());
    // The part of the last file has its shape, so reading did not stop quietly at the limit.
    EXPECT_EQ(childOf<VorPart>(root, files - 1)->numPolyShapes(0), 1);
}

// The host follows and decides

std::string told;
// One line for each node, indented by one blank per level. The string is shared by both callbacks
// because they are plain functions and the order between them is what the test compares.
int tellBefore(VorHierarchy* node, int level, VorClientData*) {
    told += std::string(std::size_t(level), ' ') + quill::utf8(node->name()) + "\n";
    return 1;
}
// The slash marks the end of a node, as in a closing tag, so the text shows whether children come
// between the two calls.
int tellAfter(VorHierarchy* node, int level, VorClientData*) {
    told += std::string(std::size_t(level), ' ') + "/" + quill::utf8(node->name()) + "\n";
    return 1;
}

TEST_F(StructureTest, callbacksAccompanyEachNodeOnce) {
    const auto bolt = partNode("");
    write("car.jt",
          {with(with(named<KivMetaDataNode>(""), placed("bolt.part;0;1:", bolt)),
                placed("bolt.part;0;2:", bolt))},
          "car.asm;0;5:");
    importer->setPreActionImportCallback(tellBefore);
    importer->setPostActionImportCallback(tellAfter);
    // The string outlives the test, so text from an earlier run in the same process would still be
    // in it.
    told.clear();
    import("car.jt");
    // The car is told at level 0 and closed after its children. The second bolt is told too
    // although it is an instance, while the nameless node in the file gets no call.
    EXPECT_EQ(told, "car\n"
                    " bolt\n /bolt\n"
                    " bolt\n /bolt\n"
                    "/car\n");
}

TEST_F(StructureTest, aCallbackLeavesNodesOutOrOnlyTheirFrame) {
    write("car.jt",
          {with(named<KivMetaDataNode>("axle.asm;0;1:"), partNode("wheel.part;0;2:")),
           partNode("seat.part;0;3:")},
          "car.asm;0;0:");
    // This callback sees the node of the file before anything is built from it, so it goes by the
    // raw name property. 1 drops the node but lets its children move up, which is how the wheel
    // lands in the car; 0 drops the node with all below it, as for the seat; 2 takes it as usual.
    importer->setPreActionCB([](JtNode*& node) {
        const JtString name = quill::nameProperty(*node);
        return name == "axle.asm;0;1:" ? 1 : name == "seat.part;0;3:" ? 0 : 2;
    });
    EXPECT_EQ(outline(import("car.jt")), "car#0([wheel#2])");
}

TEST_F(StructureTest, aCallbackThatRaisesEndsTheImportAndLeavesNothingBehind) {
    write("a.jt", {partNode("b.part;0;1:")}, "a.asm;0;0:");
    // Throws something that is not derived from std::exception, so a handler for that class alone
    // would let it through to the host.
    importer->setPreActionImportCallback([](VorHierarchy*, int, VorClientData*) -> int { throw 1; });
    // Remembers the newest entity before the import, or 0 when there is none, to tell later which
    // ones were made during it.
    const long before = VorEntity::tailAllocation() ? VorEntity::tailAllocation()->allocIndex() : 0;
    EXPECT_EQ(import("a.jt"), nullptr);
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorUNKNOWN_FAULT});
    // Walks from the newest entity back to the remembered one. Other entities may well be left,
    // the fault list among them, so only parts and assemblies count as remains of the aborted
    // model.
    for (const VorEntity* e = VorEntity::tailAllocation(); e && e->allocIndex() > before;
         e = e->prevAllocation())
        EXPECT_FALSE(e->isOfType(VorEntity::VorPART) || e->isOfType(VorEntity::VorASSEMBLY));
    // The same importer is used again, which shows that the abort did not leave it in a state that
    // spoils the next import.
    importer->setPreActionImportCallback(nullptr);
    EXPECT_EQ(outline(import("a.jt")), "a#0([b#1])");
}

} // namespace
