/*
 * Saves models over the files they were read from, while some of their content is still unread,
 * out of reach or refused by the reader, and checks what survives and which loss is reported. A
 * test writes a model with the exporter, reads it back with the importer, changes the model or
 * moves its files, saves again and compares. The comparison uses the text from describe::node or
 * the fault codes of the latest call. Options set on the exporter and importer stay in force for
 * later calls, so the order of options, reads, moves and saves matters.
 */
#include "Models.h"
#include "Road.h"
#include "content/Brep.h"
#include "content/Cae.h"

#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

namespace {

class OverTheSameFiles : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {};

// The model is read part by part while its files are replaced.
TEST_P(OverTheSameFiles, oneChangeLeavesTheRestWhole) {
    const auto car = models::decoratedCar();
    exporter->setExportOption(GetParam());
    // The root and child 2, which is the part edited below, get explicit file names before the
    // first save.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), car->child(2)})
        node->setJtFilename(node->name() + ".jt");
    ASSERT_TRUE(write(car));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    // The second round reads what the first one saved over its own files, so a save that left them
    // damaged shows up here even if the model in memory still looked right.
    for (const char* round : {"first", "second"}) {
        const auto back = read("out/car.jt");
        ASSERT_TRUE(back);
        auto* body = static_cast<VorPart*>(static_cast<VorAssembly&>(*back).child(2));
        body->addProp(VorEntityFactory::createProperty(round, 1));
        // The original gets the same property as the copy, so it remains the expected value: after
        // two rounds both bodies carry "first" and "second".
        car->child(2)->addProp(VorEntityFactory::createProperty(round, 1));
        ASSERT_TRUE(write(back));
        EXPECT_EQ(codes, Codes());
        // With late loading on, this description may need content that was unread when the files
        // were replaced. It must still come out complete after the save.
        EXPECT_EQ(describe::node(*back), describe::node(*car));
    }
    // The last check reads everything at once and from a fresh model, so it judges the files alone
    // and not what the copy still holds in memory.
    importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

// The number of the option goes into the test name, because googletest accepts only letters,
// digits and underscores there and needs a different name for each value.
INSTANTIATE_TEST_SUITE_P(Formats, OverTheSameFiles,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                         VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                         VorCADExporter::VorCUSTOM),
                         [](const auto& info) { return "format" + std::to_string(info.param); });

using WhatIsGone = RoadTest;

TEST_F(WhatIsGone, isNotWrittenAsIfItWereEmpty) {
    ASSERT_TRUE(write(models::car()));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = read("out/car.jt");
    // The temporary stream is closed at the end of this statement, so the file is already
    // overwritten when the save looks for the wheel. The file still exists but holds no model any
    // more.
    std::ofstream(directory / "out/car/wheel.jt", std::ios::trunc) << "gone";
    EXPECT_FALSE(write(back, "saved"));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    // A save that can't get the wheel must leave nothing behind, not even the files of the parts
    // it could read.
    EXPECT_TRUE(fileNames("saved").empty());
}

// Unlike the test before, the model is saved over its own files and nothing of the wheel was asked
// for or changed. The save then succeeds without the wheel's file and only reports that it
// couldn't be opened.
TEST_F(WhatIsGone, isNamedThoughNothingOfItWasRead) {
    ASSERT_TRUE(write(models::car()));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto car = read("out/car.jt");
    fs::remove(directory / "out/car/wheel.jt");
    EXPECT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
}

TEST_F(WhatIsGone, isReadOnceItIsBack) {
    const auto car = models::car();
    ASSERT_TRUE(write(car));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = read("out/car.jt");
    // Moving the whole directory puts all the files out of reach at once. The failing save goes to
    // another directory, so that "out" is free when the files move back.
    fs::rename(directory / "out", directory / "away");
    EXPECT_FALSE(write(back, "saved"));
    auto& body = static_cast<VorPart&>(*static_cast<VorAssembly&>(*back).child(2));
    // The shape is added while the part's own content can't be read. The part must remember that
    // its file still has something to add to it.
    body.addPolyShape(models::square(9), 0);
    fs::rename(directory / "away", directory / "out");
    EXPECT_TRUE(write(back));
    const auto whole = read("out/car.jt");
    // Two shapes are the added square and the one from the file. One would mean that the failed
    // attempt was taken for an empty part, or that the added square was lost.
    EXPECT_EQ(static_cast<VorPart&>(*static_cast<VorAssembly&>(*whole).child(2)).numPolyShapes(0), 2);
}

TEST_F(WhatIsGone, isNoShapeOfAPartThatGetsABrep) {
    ASSERT_TRUE(write(models::part("plate"), "early"));
    // Without the recursive option fs::copy takes just the files directly in the directory, which
    // is enough for a single part.
    for (const char* other : {"late", "away"}) fs::copy(directory / "early", directory / other);
    std::string wanted;
    // The same Brep is added to a part that was read at once, to one read late, and to one whose
    // file is away at that moment. The first round sets the expected text, so its own comparison
    // can't fail; the other two have to match it.
    for (const std::string when : {"early", "late", "away"}) {
        SCOPED_TRACE(when);
        importer->setLateLoadOption(when == "early" ? I::VorLATE_LOAD_OFF : I::VorLATE_LOAD_ON);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        const auto plate = read(when + "/plate.jt");
        if (when == "away") fs::rename(directory / "away", directory / "hidden");
        content::addBrep(static_cast<VorPart&>(*plate));
        // The file is back before the save, so what is tested is only how the part behaves when a
        // Brep arrives while its old shapes can't be looked up.
        if (when == "away") fs::rename(directory / "hidden", directory / "away");
        EXPECT_TRUE(write(plate, when));
        const std::string now = describe::node(*read(when + "/plate.jt"));
        if (wanted.empty()) wanted = now;
        EXPECT_EQ(now, wanted);
    }
}

// It may belong to another edition of the product.
TEST_F(WhatIsGone, isReadFromTheCurrentDirectoryWithAFault) {
    const auto car = models::car();
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(car));
    const std::string whole = describe::node(*read("out/car.jt"));
    EXPECT_EQ(codes, Codes());
    fs::create_directory(directory / "library");
    // Only the files of the parts move. The file of the assembly stays in "out", so the parts are
    // no longer where it leads.
    fs::rename(directory / "out/car", directory / "library/car");
    const fs::path start = fs::current_path();
    // The current directory belongs to the whole process, so it is put back right after the read,
    // ahead of the checks. From "library" the relative path "car" leads to the parts again.
    fs::current_path(directory / "library");
    const auto back = read("out/car.jt");
    fs::current_path(start);
    EXPECT_EQ(describe::node(*back), whole);
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT}) << "one for all of them";
}

// The files that stay lead to its place.
TEST_F(WhatIsGone, isNotReplacedByASaveThatFails) {
    ASSERT_TRUE(write(models::assembly("car", {models::part("wheel"), models::part("body")})));
    // With the parts away, reading the assembly gives children whose content is still missing.
    fs::rename(directory / "out/car", directory / "away");
    const auto back = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*back);
    ASSERT_TRUE(top.replaceChild(top.child(0), models::part("wheel")));
    // The note is what makes the save fail: it has to be joined with the body's content, which is
    // away. The new wheel alone could be written, and the check below shows that it isn't.
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, static_cast<VorPart*>(top.child(1)));
    ASSERT_FALSE(write(back));
    EXPECT_EQ(fileNames(), std::vector<std::string>{"car.jt"});
    // What the failed save may have left of this directory has to go first, since a rename onto a
    // directory that isn't empty fails on POSIX systems. If there is nothing, remove_all does
    // nothing.
    fs::remove_all(directory / "out/car");
    fs::rename(directory / "away", directory / "out/car");
    EXPECT_TRUE(write(back));
    // Three files are the assembly, the new wheel and the body, which now has its old content and
    // the note.
    EXPECT_EQ(fileNames().size(), 3U);
}

TEST_F(WhatIsGone, joinsWhatItsNodeGotMeanwhile) {
    ASSERT_TRUE(write(models::decoratedCar()));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto back = read("out/car.jt");
    auto& body = static_cast<VorPart&>(*static_cast<VorAssembly&>(*back).child(2));
    fs::rename(directory / "out/car", directory / "away");
    // Both additions reach a part of which nothing was read and whose file is away. They must
    // neither fail nor stand in for the content of the file.
    body.addPolyShape(models::square(9), 0);
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &body);
    fs::rename(directory / "away", directory / "out/car");
    EXPECT_TRUE(write(back)) << messages;
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto whole = read("out/car.jt");
    auto& joined = static_cast<VorPart&>(*static_cast<VorAssembly&>(*whole).child(2));
    // The square that was added makes one of the three shapes, so two came from the file. The
    // single note is the added one.
    EXPECT_EQ(joined.numPolyShapes(0), 3);
    EXPECT_EQ(joined.numPMI(VorEntity::VorPMINOTE), 1);
}

// Nobody knows what the call would replace. The product is saved all the same.
TEST_F(WhatIsGone, staysAsItIs) {
    using U = VorUnitHierarchy;
    // Each edit replaces a value instead of adding one. While the file is away the old value is
    // unknown, so each call has to return 0 and leave the node as it was. Lambdas without captures
    // turn into plain function pointers, which lets the table be constexpr.
    constexpr int (*edits[])(U& node) = {
        [](U& node) { return node.setMaterial(models::material(0.375f, VorAttrib::VorSHARED)); },
        [](U& node) { return node.setMaterial(nullptr); },
        [](U& node) { return node.setTexImage(models::texture()); },
        [](U& node) { return node.setLight(VorEntityPtr(VorEntityFactory::createPointLight())); },
        [](U& node) { return node.setMass(7, U::VorDETERMINATION_CAD); },
        [](U& node) { return node.setIsComponent(1); },
        [](U& node) { return node.setUnits(VorINCHES); },
        [](U& node) { return node.setPMISortMethod(U::VorPMI_SORT_ALPHABETIC, U::VorPMI_SORT_ASCENDING); },
    };
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt"));
    fs::rename(directory / "out/car", directory / "away");
    const auto back = read("out/car.jt");
    for (const auto edit : edits)
        EXPECT_FALSE(edit(static_cast<U&>(*static_cast<VorAssembly&>(*back).child(2)))) << &edit - edits;
    // The save runs while the parts are still away, so it can't repair anything by reading them.
    // The comparison with the first description then shows that no refused edit got into the
    // files.
    EXPECT_TRUE(write(back)) << messages;
    fs::rename(directory / "away", directory / "out/car");
    EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
}

using WhatAHostRefuses = RoadTest;

TEST_F(WhatAHostRefuses, isNamedOnceWhenItsFileGoes) {
    const auto bolt = models::part("bolt");
    bolt->addProp(VorEntityFactory::createProperty("Author", "me"));
    ASSERT_TRUE(write(models::assembly("car", {bolt, models::part("nut")})));
    // Returning 0 turns the properties down, so the model that was read lacks the bolt's "Author"
    // while the file still has it.
    importer->setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; });
    const auto car = read("out/car.jt");
    // A save elsewhere leaves the original file alone, so nothing is lost and nothing is reported.
    // The save after it replaces the file that holds the property, and that is when the fault is
    // due.
    ASSERT_TRUE(write(car, "elsewhere"));
    EXPECT_EQ(codes, Codes());
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_NE(messages.find("properties"), std::string::npos);
    // By now the file no longer has the property, so a second save over it has nothing to report.
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
}

using WhatAnExportLeavesOut = RoadTest;

TEST_F(WhatAnExportLeavesOut, isNamedOnceWhenItGoes) {
    const auto block = models::part("block");
    block->setBrep(content::DrilledBlock({0, 0, 0}).brep());
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    // The rows build on each other. The first save drops the Brep from the file and reports it,
    // the second finds none to drop, the third writes it again from memory, and so the fourth has
    // one to drop and reports it once more.
    const struct {
        X::Options option;
        Codes codes;
    } saves[] = {{X::VorTESS_ONLY, {VorFault::VorLATE_LOAD_FAULT}},
                 {X::VorTESS_ONLY, {}},
                 {X::VorTESS_AND_BREP, {}},
                 {X::VorTESS_ONLY, {VorFault::VorLATE_LOAD_FAULT}}};
    for (const bool isRead : {false, true}) {
        // The last row leaves the exporter at VorTESS_ONLY, so the option is set back and the file
        // starts each round with a Brep. One round uses the model that wrote the file, the other a
        // model read from it.
        exporter->setExportOption(X::VorTESS_AND_BREP);
        ASSERT_TRUE(write(block));
        const auto part = isRead ? read("out/block.jt") : VorEntityPtr<VorHierarchy>(block.get());
        for (const auto& save : saves) {
            exporter->setExportOption(save.option);
            ASSERT_TRUE(write(part));
            EXPECT_EQ(codes, save.codes) << messages;
        }
    }
}

using WhatAFileSaysOfItself = RoadTest;

TEST_F(WhatAFileSaysOfItself, staysWhenItIsReplaced) {
    // A new exporter carries just this one property, but it also loses the options set on the one
    // before. The lambda returns nothing because ASSERT_TRUE needs a void function, and a failure
    // leaves only the lambda.
    const auto newExporter = [this](const char* key, const char* value) {
        exporter = VorEntityFactory::createCADExporter();
        const VorEntityPtr<VorProperty> property = VorEntityFactory::createProperty(key, VorString(value));
        ASSERT_TRUE(exporter->addInfoSegmentProp(property));
    };
    const auto heads = [this](const std::string& file) {
        VorEntityList* list = nullptr;
        EXPECT_TRUE(importer->getInfoSegmentProps((directory / file).c_str(), list));
        const VorEntityPtr<VorEntityList> properties = list;
        // Properties with JT_PROP in their text are left out, so that only those given to an
        // exporter are compared.
        std::string text;
        for (int i = 0; i < properties->length(); ++i)
            if (const std::string each = describe::property(*static_cast<VorProperty*>((*properties)[i]));
                each.find("JT_PROP") == std::string::npos)
                text += each;
        return text;
    };
    newExporter("Order", "17");
    ASSERT_TRUE(write(models::part("bolt")));
    const std::string order = heads("out/bolt.jt");
    ASSERT_NE(order.find("17"), std::string::npos);
    const auto bolt = read("out/bolt.jt");
    newExporter("Plant", "North");
    ASSERT_TRUE(write(bolt));
    ASSERT_TRUE(write(bolt, "elsewhere"));
    // The replaced file keeps "Order" from its first save and gains "Plant", while the new file
    // elsewhere has "Plant" alone. The expected text is therefore the old one followed by that of
    // the new file.
    EXPECT_EQ(heads("out/bolt.jt"), order + heads("elsewhere/bolt.jt"));
    newExporter("Order", "18");
    ASSERT_TRUE(write(bolt));
    // A key that the exporter sets itself wins over the one kept from the file, so 18 takes the
    // place of 17 instead of standing beside it.
    EXPECT_EQ(heads("out/bolt.jt").find("17"), std::string::npos);
    newExporter("Plant", "South");
    exporter->setExportOption(X::VorCUSTOM); // a new name of the node leaves the file its own
    const auto renamed = read("out/bolt.jt");
    renamed->setName("nut");
    ASSERT_TRUE(write(renamed));
    EXPECT_NE(heads("out/bolt.jt").find("18"), std::string::npos);
}

using WhatOthersNote = RoadTest;

TEST_F(WhatOthersNote, onNodesThatKeepNoNotesIsNamedOnceWhenItGoes) {
    // A single file holds the whole model, so both kinds of node can be found by opening car.jt
    // alone. It is written anew in each round and starts without a remark.
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto place = Jt::make<JtFSStorageLocation>(JtString((directory / "out/car.jt").native()));
    for (const bool isSolid : {false, true}) {
        ASSERT_TRUE(write(models::decoratedCar()));
        Jt::SharedPtr<JtPartition> file;
        ASSERT_TRUE(JtPartition::openPartition(place, nullptr, file));
        // The remark goes to an empty node appended to a group in one round, and in the other to
        // the first JtAggPrimSet that the traverser finds in the file.
        Jt::SharedPtr<JtNode> note = Jt::make<JtNode>();
        if (isSolid) {
            JtSearchTraverser solids(JtAggPrimSet::classTypeID());
            solids.traverse(file.get());
            ASSERT_FALSE(solids.hits().empty());
            note = Jt::SharedPtr<JtNode>(solids.hits().front());
        } else {
            static_cast<JtGroup&>(*file->child(0)).appendChild(note);
        }
        note->addProp(Jt::make<JtStringPropAtom>("Remark"), Jt::make<JtStringPropAtom>("check the bolts"));
        // The file is changed behind the importer's back, with the storage library itself. Reading
        // and saving it then loses the remark, which is reported once and not again.
        ASSERT_TRUE(file->save());
        const auto car = read("out/car.jt");
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
        EXPECT_NE(messages.find("loses now: properties"), std::string::npos) << messages;
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes());
    }
}

using WhatOthersWrite = RoadTest;

// Two processes save their products into one directory.
TEST_F(WhatOthersWrite, whileAnExportRunsIsNamedWhenItGoes) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("van", {models::part("bolt")}), "elsewhere"));
    // The callback can't capture anything, so the paths it needs have static storage.
    static fs::path from, to;
    from = directory / "elsewhere/bolt.jt", to = directory / "out/bolt.jt";
    // Copying the van's bolt into "out" during the export of the car plays the part of the other
    // process. With skip_existing a further call of the callback doesn't throw because the file is
    // already there.
    exporter->setJtFileWriteCallback([](X*, VorEntityList*) {
        fs::copy_file(from, to, fs::copy_options::skip_existing);
        return 0;
    });
    EXPECT_TRUE(write(models::assembly("car", {models::part("bolt")})));
    EXPECT_NE(messages.find("written last for another product"), std::string::npos) << messages;
}

using WhatAnotherModelNeeds = RoadTest;

TEST_F(WhatAnotherModelNeeds, isReadBeforeItGoes) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt"));
    for (const bool isAboutProperties : {true, false}) {
        importer->setFileImportOption(I::VorLOAD_FIRST);
        // This model is read first and only in part, so it still depends on the files that the
        // second model is about to replace with less than they held.
        const auto later = read("out/car.jt");
        importer->setFileImportOption(I::VorLOAD_ALL);
        if (isAboutProperties)
            importer->setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; });
        else
            importer->setBrepLoadOption(I::VorBREP_ONLY); // without the meshes, which are all there is
        ASSERT_TRUE(write(read("out/car.jt")));
        importer->setPropertiesCB(nullptr);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        // If the second save had lost nothing, the comparison of the first model would prove
        // nothing.
        EXPECT_NE(describe::node(*read("out/car.jt")), whole);
        EXPECT_EQ(describe::node(*later), whole);
        // Saving the first model brings the files back to their full content, which the next round
        // also starts from.
        ASSERT_TRUE(write(later));
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

using WhatAnOldVersionHides = RoadTest;

TEST_F(WhatAnOldVersionHides, isNamedBeforeItGoes) {
    const auto plate = models::part("plate");
    content::addCae(*plate);
    exporter->setExportOption(X::VorJT_VERSION_95);
    ASSERT_TRUE(write(plate));
    EXPECT_EQ(codes, Codes{VorFault::VorCAE_FAULT});
    // Dropping the results from memory makes sure that the next read can't find them there and has
    // only the file to go by.
    VorEntityFactory::getCaeManager()->destroyAll();
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    ASSERT_TRUE(write(read("out/plate.jt")));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
}

// Nobody has read them, though the mesh on which they lie was read.
TEST_F(WhatAnOldVersionHides, isNotReplacedByNewResults) {
    const auto block = models::part("block");
    block->setBrep(content::DrilledBlock().brep().get());
    content::addCae(*block);
    exporter->setExportOption(X::VorJT_VERSION_95);
    ASSERT_TRUE(write(block));
    const Files old = files();
    VorEntityFactory::getCaeManager()->destroyAll();
    importer = VorEntityFactory::createCADImporter();
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    const auto back = read("out/block.jt");
    content::addCae(static_cast<VorPart&>(*back), 100);
    // New results on the part make the difference to the test before: there the save went ahead
    // and named the loss, here it has to fail and leave the files as they were.
    EXPECT_FALSE(write(back));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_TRUE(files() == old);
}

using WhatIsLoaded = RoadTest;

TEST_F(WhatIsLoaded, comesOnceWhereverTheNodeIsFrom) {
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt")), body = directory / "out/car/body.jt";
    for (const auto option : {I::VorLOAD_FIRST, I::VorLOAD_ALL}) {
        importer->setFileImportOption(option);
        const auto car = read("out/car.jt");
        auto* part = static_cast<VorPart*>(static_cast<VorAssembly&>(*car).child(2));
        // The part loads its own file twice, once when it may not have been read yet and once when
        // it has. The description must not change, so nothing may appear double.
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(part->loadPart(body.c_str()));
        ASSERT_TRUE(write(car));
        importer->setFileImportOption(I::VorLOAD_ALL);
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

} // namespace
