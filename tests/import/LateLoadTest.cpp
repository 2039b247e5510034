/*
 * Checks that with late loading an import brings the structure only, and that a part fetches its
 * shapes from the file when it is first asked for them. A part is waiting after the import, and a
 * question such as numPolyLODs or getPolyShape either loads it or marks it lost. The cases in
 * between change, replace or delete the file, rename the part, or keep several models alive, and
 * then ask. A model that outlives the next import is held in a VorEntityPtr, because the fixture
 * releases its own. Data from memory is the exception and is read in full at once.
 */
#include "Importing.h"

#include <quill/hierarchy/part/_VorPart.h>

namespace {

// Turns late loading on for every case and adds a standard car with one bolt in two places and a
// nut.
class LateLoadTest : public ImportTest {
  protected:
    // The members of ImportTest are built before this body runs, so the importer exists already.
    LateLoadTest() { importer->setLateLoadOption(I::VorLATE_LOAD_ON); }

    // rows is passed on as the number of levels, and the finest level has as many rows.
    // writeCar(3) therefore gives a bolt with levels of 3, 2 and 1 rows, and a test can tell from
    // the number of sets which version of the file it sees. The nut has one level and no id in its
    // name.
    void writeCar(int rows = 2) {
        const auto bolt = partNode("bolt.part;0;1:", rows);
        write("car.jt",
              {placed("bolt.part;0;1:", bolt), partNode("nut.prt", 1), placed("bolt.part;0;2:", bolt)},
              "car.asm;0;0:");
    }
    // Looks at the state of the part without asking for shapes, since such a question would itself
    // start the loading.
    static bool isPending(VorHierarchy* node) { return _VorPart::cast(node)->loadState().isWaiting(); }
    // The child has to be a part. In the car these are 0 and 1, while 2 is an instance of the
    // bolt.
    VorPart* part(int index) const { return childOf<VorPart>(root, index); }
};

TEST_F(LateLoadTest, shapesComeWhenTheyAreAskedFor) {
    writeCar();
    // With all levels wanted, the two levels of the bolt can be counted below.
    importer->setShapeLoadOption(I::VorALL_LODS, 0);
    EXPECT_EQ(outline(import("car.jt")), "car#0([bolt#1] [nut#-1] >bolt#2)");
    EXPECT_TRUE(isPending(part(0)) && isPending(part(1)));
    // This question is what loads the bolt. The nut next to it stays waiting until it is asked
    // itself, so loading goes part by part and not file by file.
    EXPECT_EQ(part(0)->numPolyLODs(), 2);
    EXPECT_FALSE(isPending(part(0)));
    EXPECT_TRUE(isPending(part(1)));
    EXPECT_EQ(part(0)->numPolyShapes(1), 1);
    EXPECT_EQ(part(1)->numPolyShapes(0), 1);
}

TEST_F(LateLoadTest, onlyTheLevelThatTheImportWanted) {
    writeCar(3);
    // The bolt has three levels but the import wants the lowest, so a later load must bring one
    // level. Its shape has 1 set, where the finest would have 3.
    importer->setShapeLoadOption(I::VorLOW_LOD, 0);
    import("car.jt");
    VorShape* shape = nullptr;
    EXPECT_EQ(part(0)->numPolyLODs(), 1);
    part(0)->getPolyShape(shape, 0, 0);
    EXPECT_EQ(shape->numOfSets(), 1);
}

TEST_F(LateLoadTest, aRenamedPartTakesItsShapesAlong) {
    writeCar();
    import("car.jt");
    // Renamed while its shapes are still in the file. The load that follows has to find them
    // although the node in the file is called "bolt.part;0;1:".
    part(0)->setName("screw");
    EXPECT_EQ(part(0)->numPolyShapes(0), 1);
}

TEST_F(LateLoadTest, namesakesGetTheirOwnShapes) {
    // Name, version and id are the same for both parts, so nothing but their place in the file
    // tells them apart. They differ in the rows of their finest level, 1 and 2.
    write("a.jt", {partNode("b.part;0;1:", 1), partNode("b.part;0;1:", 2)}, "a.asm;0;0:");
    import("a.jt");
    VorShape* shape = nullptr;
    // Asks the second part first. Handing out the shapes of namesakes in the order of the
    // questions would give part 1 a single set instead of i + 1 = 2.
    for (int i : {1, 0}) {
        EXPECT_TRUE(isPending(part(i)));
        part(i)->getPolyShape(shape, 0, 0);
        EXPECT_EQ(shape->numOfSets(), i + 1);
    }
}

TEST_F(LateLoadTest, aFileThatHasChangedSinceIsNotGuessedFrom) {
    writeCar(1);
    // The test needs its own hold on the model, because the import of other.jt below makes the
    // fixture release it.
    const VorEntityPtr<VorHierarchy> car = import("car.jt");
    writeCar(3);
    write("other.jt", {partNode("")}, "other.part;0;1:");
    import("other.jt"); // until then the old file is still open
    const Messages errors(VorInfo::VorERROR);
    auto* bolt = childOf<VorPart>(car, 0);
    // The new file has a bolt of the same name, but it is not the one that was imported. The
    // answer is no shapes, an error and the state lost, rather than shapes from different content.
    EXPECT_EQ(bolt->numPolyLODs(), 0);
    EXPECT_NE(errors.text().find("has changed"), std::string::npos) << errors.text();
    EXPECT_TRUE(_VorPart::cast(bolt)->loadState().isLost());
}

TEST_F(LateLoadTest, oneOfTwoFilesIsOnlyReadAsItWas) {
    // Runs the same steps twice, so the round without a replacement proves that the empty answer
    // in the other one is due to the changed file.
    for (const bool isReplaced : {false, true}) {
        write("a.jt", {partNode("one.part;0;0:"), partNode("two.part;0;0:")}, "a.asm;0;0:");
        const VorEntityPtr<VorHierarchy> a = import("a.jt");
        writeCar();
        import("car.jt");
        // Questions go back and forth between the two models: first a, then car, then a again. The
        // last one comes after the other file has been read in between.
        EXPECT_EQ(childOf<VorPart>(a, 0)->numPolyShapes(0), 1);
        EXPECT_EQ(part(0)->numPolyShapes(0), 1);
        // The replacement still contains a part named "two.part;0;0:", so a search by name would
        // succeed. It must be refused nevertheless.
        if (isReplaced) write("a.jt", {partNode("two.part;0;0:", 3)}, "a.asm;0;0:");
        const Messages errors(VorInfo::VorERROR);
        // The default wants the highest level alone, hence 1 for the unchanged file. A replaced
        // file gives 0 and the error below.
        EXPECT_EQ(childOf<VorPart>(a, 1)->numPolyLODs(), isReplaced ? 0 : 1);
        EXPECT_EQ(errors.text().find("has changed") != std::string::npos, isReplaced) << errors.text();
    }
}

TEST_F(LateLoadTest, twoModelsOfOneFileDontShareTheirShapes) {
    writeCar();
    const VorEntityPtr<VorHierarchy> first = import("car.jt");
    const VorEntityPtr<VorHierarchy> second = import("car.jt");
    VorShape *a = nullptr, *b = nullptr;
    childOf<VorPart>(first, 0)->getPolyShape(a, 0, 0);
    float points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0}, normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};
    // Adds a triangle to the shape of the first model, before the second model has loaded its own.
    // The bolt has 2 sets in the file, so the first counts 2 + 1 = 3, while the second must still
    // come to 2.
    a->addPrim(points, 3, normals, 3, nullptr, 0, nullptr, 0, 0);
    childOf<VorPart>(second, 0)->getPolyShape(b, 0, 0);
    EXPECT_EQ(a->numOfSets(), 3);
    EXPECT_EQ(b->numOfSets(), 2);
}

TEST_F(LateLoadTest, anImportReadsTheFileAsItIsNow) {
    writeCar(1);
    import("car.jt");
    // Overwrites the file under the same path with a finest level of 3 instead of 1 row. The next
    // import must see the new content, so nothing kept from the import before may answer for it.
    writeCar(3);
    import("car.jt");
    VorShape* shape = nullptr;
    part(0)->getPolyShape(shape, 0, 0);
    EXPECT_EQ(shape->numOfSets(), 3);
}

TEST_F(LateLoadTest, contentThatIsGoneIsReportedOnceAndRemembered) {
    write("bolt.jt", {partNode("")}, "bolt.part;0;1:");
    // The car refers to bolt.jt by path and has no shapes of its own for the bolt, so deleting
    // that file takes the content away after the structure is in.
    write("car.jt", {placed("bolt.part;0;1:", partition("bolt.jt"))}, "car.asm;0;0:");
    import("car.jt");
    EXPECT_TRUE(isPending(part(0)));
    std::filesystem::remove(path("bolt.jt"));
    {
        // The block ends this capture before the second question, which then has a text of its own
        // to check.
        const Messages errors(VorInfo::VorERROR);
        EXPECT_EQ(part(0)->numPolyLODs(), 0);
        // The message names the part without its kind, version and id, followed by the file it
        // should have come from.
        EXPECT_NE(errors.text().find("'bolt' from '" + path("bolt.jt")), std::string::npos) << errors.text();
    }
    const Messages errors(VorInfo::VorERROR);
    // Asking again gives the same answer without a second message, because the part remembers that
    // its content is lost.
    EXPECT_EQ(part(0)->numPolyLODs(), 0);
    EXPECT_EQ(errors.text(), "");
    EXPECT_TRUE(_VorPart::cast(part(0))->loadState().isLost());
}

TEST_F(LateLoadTest, aCallbackMayAskForShapesWhileTheImportRuns) {
    for (const char* file : {"a", "b"})
        write(std::string(file) + ".jt", {partNode("")}, std::string(file) + ".part;0;0:");
    write("car.jt",
          {placed("a.part;0;0:", partition("a.jt")), placed("b.part;0;0:", partition("b.jt")),
           partNode("c.part;0;0:")},
          "car.asm;0;0:");
    // Each part is asked for its shapes while the rest of the structure is still to come. Two
    // parts lie in files of their own and the third in car.jt, so reading shapes has to get along
    // with several files being walked through. The answer doubles as the return value: a part with
    // its one shape returns 1, like the other nodes.
    importer->setPostActionImportCallback([](VorHierarchy* node, int, VorClientData*) {
        return node->isOfType(VorEntity::VorPART) ? static_cast<VorPart*>(node)->numPolyShapes(0) : 1;
    });
    import("car.jt");
    EXPECT_EQ(outline(root), "car#0([a#0] [b#0] [c#0])");
    for (int i = 0; i < 3; ++i) EXPECT_EQ(part(i)->numPolyShapes(0), 1);
    EXPECT_TRUE(faultCodes().empty());
}

TEST_F(LateLoadTest, aBufferIsReadWhole) {
    // The file is built in memory, through a stream instead of a path, so there is nothing on disk
    // that could be read later.
    const auto stream = make<Jt::MemoryByteStream>();
    // Hides the root of the fixture; here it is the partition that gets written.
    const auto root = make<JtPartition>();
    root->appendChild(partNode("b.part;0;1:"));
    ASSERT_TRUE(root->saveAs(make<Jt::ProxyStorageLocation>(stream)));
    std::vector<unsigned char> bytes(stream->data(), stream->data() + stream->size());
    // Calls the importer directly, as the fixture's import() takes file names. The fault list is
    // still the one of the fixture, which releases it at the end.
    const VorEntityPtr<VorHierarchy> model = importer->import(bytes.data(), int(bytes.size()), faults);
    // Overwriting the bytes proves that the model took all it needs during the call: anything read
    // from them afterwards would be zeros.
    std::fill(bytes.begin(), bytes.end(), 0); // the host's again
    ASSERT_TRUE(model);
    // The model is complete in spite of the fault, which only tells the host that late loading was
    // not possible for a buffer.
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorLATE_LOAD_BUFFER_FAULT});
    EXPECT_FALSE(isPending(childOf(model, 0)));
    EXPECT_EQ(childOf<VorPart>(model, 0)->numPolyShapes(0), 1);
}

} // namespace
