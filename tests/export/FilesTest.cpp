/*
 * Checks how a model is divided into files, how these are named, and what happens when it is saved
 * again over files it came from. Most tests write a model, compare the file names and fault codes,
 * then read the result and compare its description with that of the model. Options stay set on the
 * exporter between calls, so a test that goes through several modes has to set back what an
 * earlier round changed. The later tests cover the reduction of an assembly with a single part to
 * that part, and the cases in which it must not happen.
 */
#include <roads/Models.h>
#include <roads/Road.h>

namespace {

using Names = std::vector<std::string>;

// A division into files together with the file names it has to give for the decorated car.
struct FormatCase {
    const char* name;
    VorCADExporter::Options format;
    Names files;
};
class FormatTest : public RoadTest, public testing::WithParamInterface<FormatCase> {};

// Both axles are one assembly and all wheels one part, wherever their files end.
TEST_P(FormatTest, DividesTheModelAndLosesNothing) {
    const auto car = models::decoratedCar();
    const std::string before = describe::node(*car);
    exporter->setExportOption(GetParam().format);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    // The expected names are sorted, so the order in which the files were written does not matter
    // here.
    EXPECT_EQ(fileNames(), GetParam().files);
    const auto back = read("out/car.jt");
    EXPECT_EQ(codes, Codes());
    ASSERT_TRUE(back);
    // The description is the same for each division: shared nodes have to come back, whichever
    // file they were put into.
    EXPECT_EQ(describe::node(*back), before);
}

INSTANTIATE_TEST_SUITE_P(
    All, FormatTest,
    testing::Values(
        FormatCase{"EachPart", VorCADExporter::VorPER_PART, {"car.jt", "car/body.jt", "car/wheel.jt"}},
        FormatCase{"EachAssembly", VorCADExporter::VorQX_SHATTER, {"axle.jt", "car.jt"}},
        FormatCase{"EachNode", VorCADExporter::VorFULL_SHATTER, {"axle.jt", "body.jt", "car.jt", "wheel.jt"}},
        FormatCase{"OneForAll", VorCADExporter::VorMONOLITHIC, {"car.jt"}}),
    [](const auto& info) { return info.param.name; });

class FilesTest : public RoadTest {
  protected:
    // What the host hears, in its order
    static inline std::string heard;
    // Adds what has happened and the names of the nodes to the text. It returns 0 so that the
    // callbacks below can pass its result on directly.
    static int hear(const char* what, VorEntityList* nodes) {
        heard += what;
        for (int i = 0; i < nodes->length(); ++i)
            heard += " " + describe::text(static_cast<VorHierarchy*>((*nodes)[i])->name());
        heard += "; ";
        return 0;
    }
    void listen() {
        // A test calls this again before each export, so that the text holds the events of that
        // export alone.
        heard.clear();
        exporter->setJtFileWriteCallback([](X*, VorEntityList* nodes) { return hear("write", nodes); });
        exporter->setJtFileSkipCallback([](X*, VorEntityList* nodes) { return hear("skip", nodes); });
    }
};

TEST_F(FilesTest, NamesFromTheHostLieBelowThoseAbove) {
    const auto car = models::car();
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    exporter->setExportOption(X::VorCUSTOM);
    // This mode takes its file names from the nodes, so a root without one is refused before
    // anything is written.
    EXPECT_FALSE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_CUSTOM_FAULT});

    car->setJtFilename("a/top.jt");
    axle->setJtFilename("b/axle.jt");
    axle->child(0)->setJtFilename("wheel.jt");
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    // Each name is taken relative to the folder of the file above: b/axle.jt under a/top.jt
    // becomes a/b/axle.jt, and wheel.jt lands beside it. The body has no name and stays in the
    // file of its parent.
    EXPECT_EQ(fileNames(), (Names{"a/b/axle.jt", "a/b/wheel.jt", "a/top.jt"}));
    const std::string before = describe::node(*car);
    const auto back = read("out/a/top.jt");
    EXPECT_EQ(describe::node(*back), before);

    // The names that an import found lead into the new place
    static_cast<VorAssembly*>(back.get())->child(2)->setName("chassis");
    exporter->setExportPath((directory / "elsewhere").c_str());
    ASSERT_TRUE(exporter->exportJt(back));
    // The folder a of the root is gone, since names are kept relative to the root. What lies below
    // it keeps its folder b.
    EXPECT_EQ(fileNames("elsewhere"), (Names{"b/axle.jt", "b/wheel.jt", "top.jt"}));
    EXPECT_EQ(describe::node(*read("elsewhere/top.jt")), describe::node(*back));
}

TEST_F(FilesTest, TwoNodesWithOneNameFromTheHostAreReported) {
    const auto car = models::assembly("car", {models::part("left"), models::part("right")});
    car->setJtFilename("car.jt");
    for (int i : {0, 1}) car->child(i)->setJtFilename("side.jt");
    exporter->setExportOption(X::VorCUSTOM);
    EXPECT_TRUE(write(car));
    // The export succeeds all the same; the shared name is reported once and not for each of the
    // two nodes.
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME});
}

TEST_F(FilesTest, EmptyPlacesOfTheHostAreLeftOut) {
    const VorEntityPtr<VorPart> hollow = VorEntityFactory::createPart("hollow", 1);
    const auto nothing = models::assembly("nothing", {});
    const auto car = models::assembly("car", {hollow, nothing, models::part("body")});
    for (VorHierarchy* node : {car->child(0), car->child(1), car->child(2), static_cast<VorHierarchy*>(car)})
        node->setJtFilename(node->name() + ".jt");
    // The same name as that of the real body. It leads to no report of a duplicate, because the
    // empty part is left out.
    hollow->setJtFilename("body.jt");
    exporter->setExportOption(X::VorCUSTOM);
    EXPECT_TRUE(write(car));
    // One for the hollow part and one for the assembly without children. Both still come back from
    // the file of the car, as the next comparison shows.
    EXPECT_EQ(codes, Codes(2, VorFault::VorEXPORT_DEGENERATE_FAULT));
    EXPECT_EQ(fileNames(), (Names{"body.jt", "car.jt"}));
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
    EXPECT_EQ(codes, Codes{});

    exporter->setExportOption(X::VorFULL_SHATTER);
    EXPECT_TRUE(write(car, "full"));
    EXPECT_EQ(describe::node(*read("full/car.jt")), describe::node(*car));
    // In this mode empty nodes are written without a fault.
    EXPECT_EQ(codes, Codes{});
    // As the root, an empty assembly cannot just be left out.
    EXPECT_FALSE(write(nothing)) << "a file was asked for";
}

TEST_F(FilesTest, OfTwoNodesWithOneImportedNameTheLaterGetsAFreeOne) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto top = models::assembly("top", {});
    for (float size : {1.f, 2.f}) {
        const std::string in = "in" + std::to_string(int(size));
        ASSERT_TRUE(
            write(models::assembly("van", {models::assembly("sub", {models::part("bolt", size)})}), in));
        const VorEntityPtr<VorHierarchy> root = read(in + "/van.jt");
        auto& van = static_cast<VorAssembly&>(*root);
        // Holds the node while it has no parent; otherwise removing it from the van could destroy
        // it.
        const VorEntityPtr<VorHierarchy> sub = van.child(0);
        van.removeChild(0);
        sub->setId(int(size)); // or the file would hold another one for the second
        top->addChild(sub);
    }
    top->setJtFilename("top.jt");
    exporter->setExportOption(X::VorCUSTOM);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{});
    // The root, two of sub and two of bolt. The nodes come from separate imports with equal names,
    // so one of each pair had to get another name.
    EXPECT_EQ(fileNames().size(), 5u);
    EXPECT_EQ(describe::node(*read("out/top.jt")), describe::node(*top));
}

// An old product has become a part of a new one that is called like it.
TEST_F(FilesTest, ARootWhoseFileGetsAnotherNameIsReported) {
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorMONOLITHIC}) {
        SCOPED_TRACE(std::to_string(format));
        const std::string folder = "out" + std::to_string(format);
        exporter->setExportOption(format);
        ASSERT_TRUE(write(models::assembly("van", {models::part("bolt")}), folder));
        // The inner van was read from van.jt, which it keeps. The new root of the same name
        // therefore has to go to van_1.jt.
        const auto van = models::assembly("van", {read(folder + "/van.jt")});
        // Saving a second time has to give the same name and the same report again, not a further
        // number.
        for (int save = 0; save < 2; ++save) {
            ASSERT_TRUE(write(van, folder));
            EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME});
        }
        const auto back = read(folder + "/van_1.jt");
        ASSERT_TRUE(back);
        EXPECT_EQ(describe::node(*back), describe::node(*van));
    }
}

TEST_F(FilesTest, AModelFromMemoryIsNamedAfterItsRoot) {
    unsigned char* bytes = nullptr;
    int length = 0;
    ASSERT_TRUE(exporter->exportJt(models::car(), bytes, length));
    const VorEntityPtr<VorHierarchy> car = importer->import(bytes, length);
    // The import does not need the bytes any longer, so the host can release them before the model
    // is written.
    VorEntityFactory::deleteMemory(static_cast<void*>(bytes));
    exporter->setExportOption(X::VorCUSTOM);
    ASSERT_TRUE(write(car));
    // No file name was ever set. The import took one from the root, and the parts without names
    // stay in that file.
    EXPECT_EQ(fileNames(), Names{"car.jt"});
}

TEST_F(FilesTest, AnUpdateLeavesTheFilesOfPartsThatAreAsTheyWere) {
    const auto car = models::decoratedCar();
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Belongs to another group than the division into files, so both stay chosen.
    exporter->setExportOption(X::VorUPDATE);
    listen();
    ASSERT_TRUE(write(car));
    EXPECT_EQ(heard, "write wheel; write axle wheel; write body; write car axle body; ");
    listen();
    ASSERT_TRUE(write(car));
    // Only files of parts can be skipped. Those of assemblies are written each time, even if
    // nothing has changed.
    EXPECT_EQ(heard, "skip wheel; write axle wheel; skip body; write car axle body; ");
    axle->addChild(models::part("hub"));
    listen();
    ASSERT_TRUE(write(car));
    // The new part is written and the unchanged wheel beside it is still skipped.
    EXPECT_EQ(heard, "skip wheel; write hub; write axle wheel hub; skip body; write car axle body; ");
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

TEST_F(FilesTest, OneKindOfFileAlone) {
    const auto car = models::car();
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(car, "assemblies"));
    // Parts are not written at all here, although the file of the car names them.
    EXPECT_EQ(fileNames("assemblies"), Names{"car.jt"});
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(car, "parts"));
    EXPECT_EQ(fileNames("parts"), (Names{"car/body.jt", "car/wheel.jt"}));
}

// Somebody has renamed or copied it.
TEST_F(FilesTest, AFileOfAnotherNameThanItsRootStays) {
    ASSERT_TRUE(write(models::car()));
    fs::rename(directory / "out/car.jt", directory / "out/delivery.jt");
    const std::string before = contents(directory / "out/delivery.jt");
    // The root is still called car, while the file it came from is now called delivery.
    const VorEntityPtr<VorHierarchy> car = read("out/delivery.jt");
    car->addProp(VorEntityFactory::createProperty("edit", 1));
    for (int save = 0; save < 2; ++save) {
        // Writes car.jt after the node and leaves the renamed file alone, the second time too.
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(contents(directory / "out/delivery.jt"), before);
    }
    // Now the name found by the import counts and not that of the node, so the renamed file is the
    // one that is replaced.
    exporter->setExportOption(X::VorCUSTOM);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{});
    EXPECT_NE(contents(directory / "out/delivery.jt"), before);
}

// A translator has a process for each part, and one for the structure, which never sees geometry.
TEST_F(FilesTest, AssembliesNameThePartsThatOthersHaveWritten) {
    for (const X::Options format : {X::VorFULL_SHATTER, X::VorCUSTOM}) {
        SCOPED_TRACE(format);
        exporter->setExportOption(format);
        // The round before has left the exporter at assemblies only, in which the part below would
        // not be written.
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        const auto written = models::part("bolt");
        written->setJtFilename("bolt.jt");
        ASSERT_TRUE(write(written));
        // Has the name of the written part but no geometry, like a node in the process that only
        // knows the structure.
        const VorEntityPtr<VorPart> named = VorEntityFactory::createPart("bolt", 1);
        const auto car = models::assembly("car", {named, models::placed(named, 1, 0, 0)});
        car->setJtFilename("car.jt");
        named->setJtFilename("bolt.jt");
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes{});
        const auto read = this->read("out/car.jt");
        ASSERT_TRUE(read);
        // The geometry comes from the file of the other export, found by the name that the car
        // gives for it.
        EXPECT_EQ(static_cast<VorPart*>(static_cast<VorAssembly&>(*read).child(0))->numPolyShapes(0), 1);
        fs::remove_all(directory / "out");
    }
}

// Assemblies alone: what they name is where it was, or the host hears of it.
TEST_F(FilesTest, PartsThatAreNotWrittenStayWhereTheyAre) {
    for (X::Options format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(format);
        // Undoes the choice made at the end of the previous round.
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("bolt", 2)})));
        const VorEntityPtr<VorHierarchy> root = read("out/car.jt");
        auto& car = static_cast<VorAssembly&>(*root);
        // Takes away the first of two namesakes. The second must go on naming its own file and not
        // move up to the name that has become free.
        car.removeChild(0);
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        ASSERT_TRUE(write(root));
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(car));

        for (const char* name : {"washer", "nut"}) car.addChild(models::part(name));
        ASSERT_TRUE(write(root));
        // The new parts have no files yet, so the assembly names something that is not there. The
        // two missing files share one fault.
        EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT}) << "for both";
        // Writing the parts afterwards fills the gap, so that the assembly already written reads
        // back complete.
        exporter->setExportOption(X::VorPARTS_ONLY);
        ASSERT_TRUE(write(root));
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(car));
        fs::remove_all(directory / "out");
    }
}

TEST_F(FilesTest, TheOnlyFileWithAPartIsNotReplacedByOneThatNamesIt) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::decoratedCar()));
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    const Files before = files();
    exporter->setExportOption(X::VorPER_PART);
    const Messages errors(VorInfo::VorERROR);
    for (bool skips : {false, true}) {
        // Two ways to the same danger: parts are not written at all, or the host skips each of
        // them.
        exporter->setExportOption(skips ? X::VorASSEMBLY_AND_PARTS : X::VorASSEMBLY_ONLY);
        if (skips)
            exporter->setPartExportPreCallback([](X*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
        // The single file is the only place with the geometry. Replacing it by one that merely
        // names the parts would lose them, so the export is refused.
        EXPECT_FALSE(write(car)) << skips;
        EXPECT_EQ(files(), before) << skips;
        // In another folder nothing is replaced, so the export goes through and reports that the
        // named files are missing there.
        EXPECT_TRUE(write(car, "elsewhere")) << skips;
        EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT}) << "for the two parts";
    }
}

TEST_F(FilesTest, PartsThatAreSkippedStayWithinReach) {
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(models::car()));
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    const std::string whole = describe::node(*car);
    // Switches from files in a folder of the car to files beside it. The skipped parts are not
    // written to the new place, so the new assembly files have to name the old one.
    exporter->setExportOption(X::VorFULL_SHATTER);
    exporter->setPartExportPreCallback([](X*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
    const Messages errors(VorInfo::VorERROR);
    EXPECT_TRUE(write(car));
    EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
}

TEST_F(FilesTest, APartIsNotTakenForAnotherOfItsNameInTheFile) {
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
    const VorEntityPtr<VorHierarchy> root = read("out/car.jt");
    auto& car = static_cast<VorAssembly&>(*root);
    car.removeChild(1);
    // A different part with the name of the one just removed. The old nut.jt still holds the
    // geometry of size 2 and not that of size 3.
    car.addChild(models::part("nut", 3));
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(root));
    // The name alone is not enough: the file is there but holds another part, so it counts as
    // missing.
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(root));
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(root));
    // After the parts have been written, the same export finds the right file and has nothing to
    // report.
    EXPECT_EQ(codes, Codes{});
}

TEST_F(FilesTest, NoTwoNewOnesDifferOnlyInCase) {
    const VorEntityPtr<VorPart> big = VorEntityFactory::createPart("Bolt", 1, 7),
                                small = VorEntityFactory::createPart("bolt", 1, 9);
    const auto car = models::assembly("car", {big, small});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car));
    // Compared without regard to case the second name is taken, so its id 9 is added. On file
    // systems that ignore case the two files would otherwise be one.
    EXPECT_EQ(fileNames(), (Names{"Bolt.jt", "bolt_9.jt", "car.jt"}));

    exporter->setExportOption(X::VorCUSTOM);
    car->setJtFilename("car.jt");
    big->setJtFilename("Bolt.jt");
    small->setJtFilename("bolt.jt");
    // The parts have no shapes and would be left out in this mode if empty nodes were skipped.
    exporter->setExportOption(X::VorDEGEN_OUTPUT_SKIP_OFF);
    ASSERT_TRUE(write(car, "old"));
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(read("old/car.jt"), "old"));
    // Names that were read from files are kept even if they differ only in case. This expectation
    // needs a file system that tells the two apart.
    EXPECT_EQ(fileNames("old"), (Names{"Bolt.jt", "bolt.jt", "car.jt"})) << "they stay where they are";
}

TEST_F(FilesTest, AFileOfBothTypesIsLeftOutWithAWord) {
    // In this mode the bolt lies in the file of its assembly, so that file is neither purely an
    // assembly nor purely a part.
    exporter->setExportOption(X::VorQX_SHATTER);
    for (X::Options type : {X::VorASSEMBLY_ONLY, X::VorPARTS_ONLY}) {
        exporter->setExportOption(type);
        ASSERT_TRUE(write(models::assembly("car", {models::part("bolt")})));
        // Nothing is written, yet the export counts as successful and gives the reason in a fault.
        EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DEGENERATE_FAULT});
        EXPECT_EQ(fileNames(), Names{});
    }
}

TEST_F(FilesTest, ASinglePartStandsForItsAssembly) {
    const auto body = models::part("body");
    const auto car = models::assembly("car", {body});
    VorTransform* inner = VorEntityFactory::createTransform();
    inner->translate(1.0, 0.0, 0.0);
    VorTransform* outer = VorEntityFactory::createTransform();
    // The part is moved by 1 along x and then turned by 90 degrees about z with its assembly,
    // which takes (1, 0, 0) to (0, 1, 0). In the wrong order it would stay at (1, 0, 0).
    outer->rotate(VorTransform::VorZ, VorTransform::VorDEGREES, 90.0);
    body->setTransform(inner);
    car->setTransform(outer);
    car->setMaterial(models::material(0.5f, VorAttrib::VorSHARED));
    for (const char* author : {"me", "us", "they"})
        car->addProp(VorEntityFactory::createProperty("Author", author));
    body->addProp(VorEntityFactory::createProperty("Author", "you"));
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    const std::string before = describe::node(*car);
    for (int time = 0; time < 2; ++time) { // then over its own file
        ASSERT_TRUE(write(car));
        // The reduction affects the file only; the assembly in memory keeps its structure.
        EXPECT_EQ(describe::node(*car), before);
    }
    EXPECT_EQ(fileNames(), Names{"car.jt"});
    const auto back = read("out/car.jt");
    ASSERT_TRUE(back && back->isOfType(VorEntity::VorPART));
    // The three values of the assembly and the one of the part are all kept under the same key,
    // none replacing another.
    EXPECT_EQ(describe::properties(*back), " Author/0='me' Author/0='they' Author/0='us' Author/0='you'");
    VorTransform* combined = nullptr;
    back->getTransform(combined);
    double* elements = nullptr;
    combined->getTElements(elements);
    EXPECT_NEAR(elements[12], 0, 1e-12);
    EXPECT_NEAR(elements[13], 1, 1e-12); // moved first, then turned
    // The array was allocated for the caller, who has to release it this way.
    VorEntityFactory::deleteMemory(static_cast<void*>(elements));
    VorMaterial* material = nullptr;
    back->getMaterial(material);
    EXPECT_TRUE(material);

    car->addChild(models::part("seat"));
    ASSERT_TRUE(write(car));
    // With a second child there is no single part any more, so the car gets an assembly file and a
    // folder for its parts again.
    EXPECT_EQ(fileNames(), (Names{"car.jt", "car/body.jt", "car/seat.jt"}));

    exporter->setExportOption(X::VorASSEMBLY_ONLY); // for which a part is none
    const auto alone = models::assembly("alone", {models::part("nut")});
    ASSERT_TRUE(write(alone, "alone"));
    // Reduced to its part, the assembly would be left out by this choice and no file would be
    // written at all.
    EXPECT_EQ(fileNames("alone"), Names{"alone.jt"});
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);

    for (const bool isLit : {true, false}) {
        const auto whole = models::assembly("whole", {models::part("lamp")});
        if (isLit) models::light(*whole);  // which no part can take over
        for (const float red : {0.f, 1.f}) // nor several materials
            if (!isLit) whole->addAttrib(models::material(red, VorAttrib::VorSHARED));
        ASSERT_TRUE(write(whole, "whole"));
        // A full comparison, which fails if the assembly has been reduced or the light or one of
        // the materials has been dropped.
        EXPECT_EQ(describe::node(*read("whole/whole.jt")), describe::node(*whole));
    }

    const auto sorted = models::assembly("sorted", {models::part("nut")});
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    for (int kind = 0; kind < 3; ++kind) { // nor these
        if (kind == 0) layers.createLayer(4)->add(sorted);
        if (kind == 1) layers.createLayerFilter(sorted, "shown");
        if (kind == 2) sets.createReferenceSet(sorted, "all");
        ASSERT_TRUE(write(sorted, "sorted"));
        EXPECT_EQ(describe::node(*read("sorted/sorted.jt")), describe::node(*sorted));
        // Takes the layer back, and the next line the filter, so that the following round tests
        // its own kind alone.
        layers.createLayer(4)->remove(sorted);
        if (kind == 1) layers.destroy(layers.layerFilter(0));
    }

    using U = VorUnitHierarchy;
    // Facts that belong to the assembly itself. Each function sets one of them on a new assembly,
    // so that each has to prevent the reduction on its own.
    void (*const sayings[])(U&) = {[](U& node) { node.setMass(12.5, U::VorDETERMINATION_CAD); },
                                   [](U& node) { node.setReferenceId(U::VorITEM_REFID_PDM, "item-7"); },
                                   [](U& node) { node.setIsComponent(1); },
                                   [](U& node) { node.setUnits(VorINCHES); }};
    for (const auto say : sayings) { // nor what is said of the assembly as such
        const auto known = models::assembly("known", {models::part("nut")});
        say(*known);
        ASSERT_TRUE(write(known, "known"));
        EXPECT_EQ(describe::node(*read("known/known.jt")), describe::node(*known));
    }
    const auto shown = models::assembly("shown", {models::part("nut")});
    ASSERT_TRUE(shown->setPMISortMethod(U::VorPMI_SORT_ALPHABETIC, U::VorPMI_SORT_ASCENDING));
    ASSERT_TRUE(write(shown, "shown"));
    // Only the type is checked here: the sort method has to keep the assembly from being reduced.
    EXPECT_TRUE(read("shown/shown.jt")->isOfType(VorEntity::VorASSEMBLY));

    const auto unitless = models::part("nut"); // it has the unit of the assembly
    // With a unit of its own the part could not take that of the assembly. Without one the
    // reduction is possible, and the centimetres move to the part.
    unitless->setUnits(VorUNKNOWN);
    const auto metric = models::assembly("metric", {unitless});
    metric->setUnits(VorCENTIMETERS);
    ASSERT_TRUE(write(metric, "metric"));
    const auto nut = read("metric/metric.jt");
    VorUnits units{};
    ASSERT_TRUE(nut->isOfType(VorEntity::VorPART));
    static_cast<U&>(*nut).getUnits(units);
    EXPECT_EQ(units, VorCENTIMETERS);

    car->addChild(models::placed(body, 5, 0, 0)); // two places are no single part
    ASSERT_TRUE(write(car, "two"));
    EXPECT_EQ(describe::node(*read("two/car.jt")), describe::node(*car));
}

// In a file a part has one material.
TEST_F(FilesTest, AnAssemblyWhoseColourShowsOnItsPartStaysOne) {
    using A = VorAttrib;
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    const float red[] = {1, 0, 0, 1};
    // With both flags unset the two materials can become one and the result is a part. A final
    // colour outside, or a suppressing one inside, decides which colour shows, and a single
    // material could not say that.
    for (const auto& [outer, inner, stays] :
         {std::tuple(A::VorFIELD_INHERITANCE_UNSET, A::VorFIELD_INHERITANCE_UNSET, false),
          std::tuple(A::VorFIELD_INHERITANCE_FINALIZE, A::VorFIELD_INHERITANCE_UNSET, true),
          std::tuple(A::VorFIELD_INHERITANCE_UNSET, A::VorFIELD_INHERITANCE_SUPPRESS, true)}) {
        const auto body = models::part("body");
        const auto car = models::assembly("car", {body});
        const auto colour = models::material(0.5f, A::VorSHARED), own = models::material(0.25f, A::VorSHARED);
        colour->setAmbientColor(red, outer);
        own->setAmbientColor(red, inner);
        car->setMaterial(colour);
        body->setMaterial(own);
        ASSERT_TRUE(write(car));
        EXPECT_EQ(read("out/car.jt")->isOfType(VorEntity::VorASSEMBLY), stays) << outer << inner;
        // Removes the result so that the next round starts without an old file.
        fs::remove_all(directory / "out");
    }
}

// They would become one transform.
TEST_F(FilesTest, AnAssemblyWithANamedTransformBesideThatOfItsPartStaysOne) {
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    for (const char* name : {"", "socket"}) {
        const auto body = models::part("body");
        const auto car = models::assembly("car", {body});
        for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), static_cast<VorHierarchy*>(body)}) {
            VorTransform* place = VorEntityFactory::createTransform();
            place->translate(1.0, 0.0, 0.0);
            // Only the transform of the part gets the name. Combined with that of the assembly
            // there would be one transform left and no clear owner for it.
            if (node == body) place->setName(name);
            node->setTransform(place);
        }
        ASSERT_TRUE(write(car));
        const auto back = read("out/car.jt");
        EXPECT_EQ(back->isOfType(VorEntity::VorASSEMBLY), *name != 0);
        // Without the name the file holds a part instead of the assembly, so the whole description
        // is comparable only in the other case.
        if (*name) {
            EXPECT_EQ(describe::node(*back), describe::node(*car));
        }
        fs::remove_all(directory / "out");
    }
}

TEST_F(FilesTest, AnAssemblyThatOthersLeadToStaysOne) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto wheel = models::part("wheel");
    VorTransform* place = VorEntityFactory::createTransform();
    place->translate(1.0, 0.0, 0.0);
    wheel->setTransform(place);
    const auto axle = models::assembly("axle", {wheel});
    const auto car = models::assembly("car", {axle, models::part("body")});
    // Each node gets a file here, and car.jt names axle.jt as an assembly.
    ASSERT_TRUE(write(car));
    // The axle has a single part and would now be reduced. The car's file would then lead to a
    // part with a combined transform instead of its assembly.
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    for (const bool isAlone : {false, true}) { // without the car, of which nothing is known then
        // First the axle from memory, whose parent is known, then one read from its own file
        // alone. Both go over the old axle.jt.
        ASSERT_TRUE(write(isAlone ? read("out/axle.jt") : VorEntityPtr<VorHierarchy>(axle.get())));
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car)) << isAlone;
    }
    ASSERT_TRUE(write(read("out/axle.jt"), "elsewhere"));
    // In a new folder no other file leads to it, so here the reduction takes place.
    EXPECT_TRUE(read("elsewhere/axle.jt")->isOfType(VorEntity::VorPART));
}

TEST_F(FilesTest, NodesOfOneNameGetFilesOfTheirOwn) {
    const auto car = models::assembly("car", {});
    // The name points to the folder above, which must not lead the files out of the output
    // directory.
    for (float size : {1.f, 2.f, 3.f}) car->addChild(models::part("../plate", size));
    VorEntityFactory::createPropertyFilter();
    exporter->setExportOption(X::VorCLEANSE_FILENAMES_OFF);
    ASSERT_TRUE(write(car));
    // Lists from the base directory so that a file outside the output would show. The two dots
    // have become an underscore, and the later namesakes get numbers.
    EXPECT_EQ(fileNames("."),
              (Names{"out/car.jt", "out/car/_/plate.jt", "out/car/_/plate_1.jt", "out/car/_/plate_2.jt"}));
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

TEST_F(FilesTest, NamesakesGetTheirIdThenTheirVersionThenANumber) {
    const auto car = models::assembly("car", {});
    const struct {
        const char* name;
        int version, id;
    } parts[] = {{"bolt", 1, 1},   {"bolt_8", 1, 2}, {"bolt_8_2", 1, 3},
                 {"bolt_9", 1, 4}, {"bolt", 2, 8},   {"bolt", 2, 9}};
    for (const auto& [name, version, id] : parts)
        car->addChild(VorEntityPtr<VorPart>(VorEntityFactory::createPart(name, version, id)));
    ASSERT_TRUE(write(car));
    // The bolt with id 8 finds bolt_8 and then, with its version, bolt_8_2 taken, so it gets the
    // number 1. The one with id 9 finds only bolt_9 taken and becomes bolt_9_2.
    EXPECT_EQ(fileNames("out/car"),
              (Names{"bolt.jt", "bolt_1.jt", "bolt_8.jt", "bolt_8_2.jt", "bolt_9.jt", "bolt_9_2.jt"}));
}

TEST_F(FilesTest, WhatOnlyInstancesStillPlaceIsWritten) {
    const auto wheel = models::part("wheel");
    const auto axle = models::assembly("axle", {wheel});
    // Neither the axle nor the wheel is a direct child of the car; an export that followed direct
    // children alone would miss the axle and all below it.
    const auto car = models::assembly("car", {models::placed(axle, 1, 0, 0), models::placed(wheel, 2, 0, 0)});
    for (X::Options format : {X::VorPER_PART, X::VorQX_SHATTER, X::VorFULL_SHATTER, X::VorMONOLITHIC}) {
        exporter->setExportOption(format);
        ASSERT_TRUE(write(car));
        const auto back = read("out/car.jt");
        ASSERT_TRUE(back);
        // The only place of the axle comes back as the assembly itself. The checks on the next
        // lines have to stop the test if the types differ, as the casts do not check them.
        auto* first = static_cast<VorAssembly*>(static_cast<VorAssembly*>(back.get())->child(0));
        ASSERT_TRUE(first->isOfType(VorEntity::VorASSEMBLY)) << format;
        ASSERT_TRUE(first->child(0)->isOfType(VorEntity::VorPART)) << format;
        // One shape shows that the geometry was written and found again, not just the structure.
        EXPECT_EQ(static_cast<VorPart*>(first->child(0))->numPolyShapes(0), 1) << format;
        fs::remove_all(directory / "out");
    }
}

} // namespace
