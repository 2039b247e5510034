/*
 * Checks that a save reports what it is about to destroy: content that the import or export
 * options left out and that only the file being replaced still has. The tests write a model, read
 * it back with less than all, save it over its file or elsewhere, and compare the faults and
 * messages with what the files hold before and after. Files are compared as sets of text lines,
 * read with an importer of their own that loads as much as it can. The tests share one output
 * directory and one CAE manager, so both are reset between cases.
 */
#include "Restart.h"
#include "WholeModel.h"

#include <gmock/gmock.h>

// Options of an import and of an export leave something out, and then a save replaces the only file that has
// it.

namespace {

using F = VorEntityFactory;
using testing::HasSubstr;

class LostContent : public RestartTest {
  protected:
    // While a base is being constructed, a virtual call runs the base's version. From this
    // constructor on, the start below is the one that runs.
    LostContent() { restart(); }
    void start() override {
        RestartTest::start();
        // Files are compared line by line, so a property that differs from one write to the next
        // would spoil the comparison.
        F::createPropertyFilter()->addFilter("Translation Date");
    }
    // A box of 1 by 2 by 3 with its corner at x, 2, 3: the edges are three vectors of three
    // numbers, hence the lengths 3 and 9.
    static VorEntityPtr<VorBoxSet> box(float x) {
        VorEntityPtr<VorBoxSet> boxes = F::createBoxSet();
        float origin[] = {x, 2, 3}, edges[] = {1, 0, 0, 0, 2, 0, 0, 0, 3};
        boxes->addSet(origin, 3, edges, 9, nullptr, 0);
        return boxes;
    }
    // The levels differ in both shapes, with a square of side 9 and a box at 0 on level 0, and 5
    // and 1 on level 1. Losing or swapping a level therefore shows in the text.
    static void addShapes(VorPart& part) {
        for (int level = 0; level < 2; ++level) {
            part.addPolyShape(models::square(float(9 - 4 * level)), level);
            part.addPrimShape(box(float(level)), level);
        }
    }
    /// All that the file has, in whatever order its shapes stand
    std::multiset<std::string> linesOf(const std::string& file) {
        // An importer of its own, so that the options a test has set on the fixture's can't hide
        // anything from the comparison.
        const VorEntityPtr<I> all = F::createCADImporter();
        all->setShapeLoadOption(I::VorALL_LODS, 0);
        all->setBrepLoadOption(I::VorBREP_AND_TESS);
        all->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        std::istringstream text(whole::describe(*VorEntityPtr(all->import((directory / file).c_str()))));
        // The import has put CAE results into the manager, which all models share. This clears
        // those of other models too, so a caller that still needs results must look at them before
        // it calls this.
        F::getCaeManager()->destroyAll();
        // Equal lines are counted, so losing one of two equal shapes still makes a difference.
        std::multiset<std::string> lines;
        for (std::string line; std::getline(text, line);) lines.insert(line);
        return lines;
    }
    // Each case has to start from the full file, as the save before may have made it poorer. The
    // old directory goes first so that no file of another case stays behind.
    void restore() {
        fs::remove_all(directory / "out");
        fs::copy(directory / "original", directory / "out", fs::copy_options::recursive);
    }
    VorEntityPtr<VorPart> readPart(const std::string& file) {
        return static_cast<VorPart*>(VorEntityPtr(read(file)).handOut());
    }
};

// What the first test puts into a part. The name serves as the part's name and its file name, and
// the test finds those with CAE results by a name that begins with "results".
constexpr std::pair<const char*, void (*)(VorPart&)> fillings[] = {
    {"nothing", [](VorPart&) {}},
    {"note", [](VorPart& part) { F::createPMI(VorEntity::VorPMINOTE, &part); }},
    {"feature", [](VorPart& part) { part.addFeature(content::sampleFeature(VorFeature::Rivet, 7)); }},
    {"property", [](VorPart& part) { part.addProp(F::createProperty("Author", "me")); }},
    {"faces", [](VorPart& part) { part.setBrep(content::DrilledBlock().brep().get()); }},
    {"wires", [](VorPart& part) { content::addBrep(part); }}, // whose looks lie where PMI does
    {"harnesses", [](VorPart& part) { part.setWrep(content::harnesses()); }},
    {"bodies", [](VorPart& part) { content::addXT(part); }},
    {"primitives", [](VorPart& part) { content::addAdvPrims(part); }},
    {"results", [](VorPart& part) { content::addCae(part); }},
    {"results_and_faces",
     [](VorPart& part) {
         part.setBrep(content::DrilledBlock().brep().get());
         content::addCae(part);
     }},
    {"light",
     [](VorPart& part) {
         part.setBrep(content::DrilledBlock().brep().get());
         part.generateULP(0.01f);
         // With the brep taken off again, the light form is the only precise geometry that the
         // part has.
         part.setBrep(static_cast<VorBrep*>(nullptr));
     }},
};

// Ways to load less than all. Each runs after the test has asked for all levels and both kinds of
// geometry, so an entry sets only what it wants otherwise, and "all" sets nothing.
constexpr std::pair<const char*, void (*)(VorCADImporter&)> loads[] = {
    {"all", [](auto&) {}},
    {"finest level", [](auto& i) { i.setShapeLoadOption(VorCADImporter::VorHIGH_LOD, 0); }},
    {"second level", [](auto& i) { i.setShapeLoadOption(VorCADImporter::VorLOD_BY_INDEX, 1); }},
    {"coarsest level", [](auto& i) { i.setShapeLoadOption(VorCADImporter::VorLOW_LOD, 0); }},
    {"no geometry", [](auto& i) { i.setBrepLoadOption(VorCADImporter::VorNO_GEOM); }},
    {"meshes", [](auto& i) { i.setBrepLoadOption(VorCADImporter::VorTESS_ONLY); }},
    {"precise geometry", [](auto& i) { i.setBrepLoadOption(VorCADImporter::VorBREP_ONLY); }},
    {"no light form", [](auto& i) { i.setULPLoadOption(VorCADImporter::VorULP_LOAD_OFF); }},
    {"no PMI", [](auto& i) { i.setPMILoadOption(VorCADImporter::VorASM_ONLY); }},
    {"no features", [](auto& i) { i.setFeatureLoadOption(VorCADImporter::VorFEATURE_OFF); }},
    {"neither",
     [](auto& i) {
         i.setPMILoadOption(VorCADImporter::VorNONE);
         i.setFeatureLoadOption(VorCADImporter::VorFEATURE_OFF);
     }},
    {"no properties", [](auto& i) { i.setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; }); }},
};

// The wording expected for some pairs of filling and load, without the words before it and the
// full stop after. For pairs not listed, the test checks only whether a fault is reported, not
// what it says.
constexpr struct {
    const char *content, *way, *isSaid;
} names[] = {
    {"nothing", "no geometry", "levels of detail, solids"},
    {"nothing", "coarsest level", "levels of detail, solids"},
    {"note", "neither", "PMI"},
    {"feature", "neither", "features"},
    {"wires", "no geometry", "levels of detail, precise geometry, solids"},
    {"light", "no geometry", "light precise geometry"},
    {"results", "no geometry", "levels of detail, solids, CAE results"},
};

// Each filling is written once in full and then loaded in each way. Saving elsewhere must be
// silent, since the file read still has everything. Saving over that file must report a fault
// exactly when it comes out different.
TEST_F(LostContent, isNamedWhenItGoesAndOnlyThen) {
    for (const auto& [name, fill] : fillings) {
        const std::string file = std::string(name) + ".jt";
        {
            const auto part = whole::emptyPart(name);
            fill(*part);
            // A part with the light form is left without other shapes.
            if (!part->hasULP()) addShapes(*part);
            ASSERT_TRUE(write(part, "original"));
            F::getCaeManager()->destroyAll();
        }
        const auto before = linesOf("original/" + file);
        for (const auto& [way, choose] : loads)
            for (const int isManagerOn : {0, 1}) {
                // Turning the manager off matters only to fillings with CAE results, so the others
                // run just once.
                if (!isManagerOn && !file.starts_with("results")) continue;
                SCOPED_TRACE(std::string(name) + ", " + way +
                             (isManagerOn ? "" : ", without the CAE manager"));
                restore();
                importer = F::createCADImporter();
                importer->setShapeLoadOption(I::VorALL_LODS, 0);
                importer->setBrepLoadOption(I::VorBREP_AND_TESS);
                // Must come after the two options above, which it overrides in part.
                choose(*importer);
                VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, isManagerOn);
                const auto part = read("out/" + file);
                // With the manager off there is nothing to describe. The check after the saves
                // then also shows that saving has brought no results into the manager.
                const std::string results = isManagerOn ? content::describeCaeResults() : "";
                ASSERT_TRUE(write(part, "elsewhere"));
                EXPECT_EQ(codes, Codes());
                ASSERT_TRUE(write(part));
                // On again before the results are described and the file is read, so that both can
                // see them whatever the case was.
                VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1);
                EXPECT_EQ(content::describeCaeResults(), results);
                F::getCaeManager()->destroyAll();
                // Holds both ways: a change without a fault fails, and so does a fault without a
                // change.
                EXPECT_EQ(codes.empty(), linesOf("out/" + file) == before) << messages;
                // The names are compared as strings, since == on two const char* would compare
                // addresses.
                for (const auto& row : names)
                    if (row.content == std::string(name) && row.way == std::string(way)) {
                        EXPECT_THAT(messages, HasSubstr("loses now: " + std::string(row.isSaid) + "."));
                    }
                // A file saved with a loss must itself load without a fault.
                importer = F::createCADImporter();
                importer->setBrepLoadOption(I::VorBREP_AND_TESS);
                read("out/" + file);
                EXPECT_EQ(codes, Codes()) << messages;
                F::getCaeManager()->destroyAll();
            }
    }
}

// Neither PMI nor features are loaded, and only the plate has a note. The frame uses the same
// place in the file for the looks of its wires, which must not count as PMI.
TEST_F(LostContent, isNamedForThosePartsOfManyThatHadIt) {
    const auto frame = whole::emptyPart("frame"), plate = whole::emptyPart("plate");
    content::addBrep(*frame); // the looks of its wires lie where PMI does
    F::createPMI(VorEntity::VorPMINOTE, plate);
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(models::assembly("car", {frame, plate})));
    importer->setPMILoadOption(I::VorNONE);
    importer->setFeatureLoadOption(I::VorFEATURE_OFF);
    ASSERT_TRUE(write(read("out/car.jt")));
    // Exactly one fault, for the plate. The full stop in the text below shows that PMI is the last
    // thing listed.
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT}) << messages;
    EXPECT_THAT(messages, HasSubstr("loses now: PMI."));
}

TEST_F(LostContent, isNamedOnceThePartIsWritten) {
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(models::assembly("car", {models::part("plate")})));
    importer->setBrepLoadOption(I::VorNO_GEOM);
    const auto car = read("out/car.jt");
    static_cast<VorAssembly&>(*car).child(0)->setName("sheet");
    // Only the assembly is written here, so the file of the part still has its geometry and
    // nothing is lost yet.
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(car));
    EXPECT_THAT(codes, testing::Not(testing::Contains(VorFault::VorLATE_LOAD_FAULT))) << messages;
    // A new exporter drops the restriction to the assembly, so this save does write the part, and
    // now the fault is due.
    exporter = F::createCADExporter();
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
}

// The part is read without geometry and given a square on level 0 before it is saved. Having a
// shape again doesn't make up for the two levels that the file had.
TEST_F(LostContent, isNamedThoughTheHostHasPutSomethingInItsPlace) {
    const auto plate = models::part("plate", 9);
    plate->addPolyShape(models::square(5), 1);
    ASSERT_TRUE(write(plate, "original"));
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    restore();
    importer->setBrepLoadOption(I::VorNO_GEOM);
    const auto part = readPart("out/plate.jt");
    part->addPolyShape(models::square(7), 0);
    ASSERT_TRUE(write(part));
    EXPECT_THAT(messages, HasSubstr("levels of detail"));
    // The first save has replaced the file, so there is nothing left to lose and the second must
    // be silent.
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes());
}

TEST_F(LostContent, isNamedThoughTheHostTakesTheBrepAndKeepsItsMeshes) {
    const auto block = whole::emptyPart("block");
    content::addBrep(*block);
    ASSERT_TRUE(write(block, "original"));
    // Either way only one level is loaded. Taking the brep off is the host's own wish, but the
    // levels that it never saw are still a loss to be named.
    for (const auto& [meshes, level] :
         {std::pair(I::VorBREP_AND_TESS, I::VorLOW_LOD), {I::VorBREP_ELSE_TESS, I::VorHIGH_LOD}}) {
        restore();
        importer->setBrepLoadOption(meshes);
        importer->setShapeLoadOption(level, 0);
        const auto part = readPart("out/block.jt");
        part->setBrep(static_cast<VorBrep*>(nullptr));
        ASSERT_TRUE(write(part));
        EXPECT_THAT(messages, HasSubstr("levels of detail")) << meshes;
    }
}

// Content can drop out at a node, at a note or inside a brep. Each kind of loss must turn up in
// the save that writes the file it belongs to.
TEST_F(LostContent, isNamedAtEachNodeThatLayerFiltersHaveCutDown) {
    {
        const auto pin = models::part("pin"), nut = models::part("nut"), block = whole::emptyPart("block");
        content::addBrep(*block);
        const auto car = models::assembly("car", {pin, nut, block});
        VorBrep* brep = nullptr;
        VorWire* wire = nullptr;
        ASSERT_TRUE(block->getBrep(brep) && brep->getChild(wire, 0));
        VorLayerManager& layers = *F::getLayerManager();
        // Layer 1 gets the pin and the block, layer 2 the nut, one wire of the block and the note
        // on the pin. The filter "first" therefore cuts a node from the assembly, geometry from
        // the block and PMI from the pin.
        for (VorHierarchy* node : {pin, block}) layers.createLayer(1)->add(node);
        for (VorEntity* entity :
             std::initializer_list<VorEntity*>{nut, wire, F::createPMI(VorEntity::VorPMINOTE, pin)})
            layers.createLayer(2)->add(entity);
        VorLayerFilter* const all = layers.createLayerFilter(car, "all");
        for (const int layer : {1, 2}) all->add(layers.createLayer(layer));
        layers.createLayerFilter(car, "first")->add(layers.createLayer(1));
        ASSERT_TRUE(write(car));
    }
    const auto before = linesOf("out/car.jt");
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    // With both layers let through nothing is missing, so a filter alone must cause neither a
    // fault nor a change.
    importer->setLayerFilterOption("all");
    ASSERT_TRUE(write(read("out/car.jt")));
    EXPECT_EQ(codes, Codes()) << messages;
    EXPECT_EQ(linesOf("out/car.jt"), before);
    importer->setLayerFilterOption("first");
    const auto car = read("out/car.jt");
    // The parts are saved first: the pin lacks its note and the block its wire.
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(car));
    EXPECT_THAT(messages, testing::AllOf(HasSubstr("PMI"), HasSubstr("precise geometry")));
    // The missing nut is a matter of the assembly, so it is reported only when that is written.
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(car));
    EXPECT_THAT(messages, HasSubstr("nodes"));
}

// A host writes the product and a light copy each night, and goes on with the product.
TEST_F(LostContent, isInNoCopyThatTheHostMakesOfWhatItWorksOn) {
    // Built anew for each use, so that no object carries over from one night to the next.
    const auto build = [] { return models::assembly("car", {models::assembly("frame", {whole::block()})}); };
    ASSERT_TRUE(write(build(), "original"));
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorQX_SHATTER})
        for (const bool isLightFirst : {false, true}) {
            // Each pair of format and order starts without files, since the first night is meant
            // to find none.
            fs::remove_all(directory / "out");
            std::size_t numFiles = 0;
            for (int night = 0; night < 4; ++night) {
                SCOPED_TRACE(std::to_string(format) + ", night " + std::to_string(night) +
                             (isLightFirst ? ", light copy first" : ""));
                restart();
                exporter->setExportOption(format);
                VorEntityPtr<VorHierarchy> car = build().get();
                // Nights 0 and 1 save a newly built model, at first to an empty directory and then
                // over its files. Night 2 saves one read from elsewhere, and night 3 one read from
                // the product itself, with the light copy gone.
                if (night == 2) car = read("original/car.jt");
                if (night == 3) car = read("out/car.jt"), fs::remove(directory / "out/copy.jt");
                std::multiset<std::string> light;
                for (int save = 0; save < 3; ++save) {
                    // Light and full saves take turns. With the product first they run car, copy,
                    // car, otherwise copy, car, copy.
                    const bool isLight = (save % 2 == 1) != isLightFirst;
                    car->setName(isLight ? "copy" : "car");
                    exporter->setExportOption(isLight ? X::VorTESS_ONLY : X::VorTESS_AND_BREP);
                    ASSERT_TRUE(write(car)) << messages;
                    // On the first and last night the first two saves may report something. From
                    // the third on, and on the nights between, they must not.
                    if (save > 1 || night == 1 || night == 2) {
                        EXPECT_EQ(codes, Codes()) << messages;
                    }
                    // Keeps the copy as the first light save of the night made it. The full save
                    // after it must not change it.
                    if (light.empty() && isLight) light = linesOf("out/copy.jt");
                }
                EXPECT_EQ(linesOf("out/copy.jt"), light);
                // The product must still have more than the copy, which a save without precise
                // geometry over a shared file would undo.
                EXPECT_GT(linesOf("out/car.jt").size(), light.size());
                if (night == 0) numFiles = files().size();
                // These nights write what is there already, so they must replace files and not add
                // more under new names.
                if (night == 1 || night == 2) {
                    EXPECT_EQ(files().size(), numFiles);
                }
            }
        }
}

// Neither has a file yet for what the host has added since, and the other one has.
TEST_F(LostContent, isInNoCopyThatIsMadeAgainOfAnEditedModel) {
    // The two files are saved in turn while the model grows. After each save the file that was not
    // its target is compared with what it held before.
    for (const auto format : {X::VorFULL_SHATTER, X::VorQX_SHATTER})
        for (const bool isLightFirst : {false, true}) {
            SCOPED_TRACE(std::to_string(format) + (isLightFirst ? ", light copy first" : ""));
            fs::remove_all(directory / "out");
            exporter->setExportOption(format);
            const auto car = models::assembly("car", {models::assembly("frame", {whole::block()})});
            std::multiset<std::string> other;
            for (int save = 0; save < 5; ++save) {
                const bool isLight = (save % 2 == 1) != isLightFirst;
                // The first two saves make both files. From save 2 on an axle is added before
                // each, so the target is always behind the model, and the other file must not
                // change with it.
                if (save > 1)
                    car->addChild(
                        models::assembly(("axle" + std::to_string(save)).c_str(), {whole::block()}));
                car->setName(isLight ? "copy" : "car");
                exporter->setExportOption(isLight ? X::VorTESS_ONLY : X::VorTESS_AND_BREP);
                ASSERT_TRUE(write(car)) << messages;
                if (save > 0) {
                    EXPECT_EQ(linesOf(isLight ? "out/car.jt" : "out/copy.jt"), other) << save;
                }
                // This is the file just written. As the saves take turns, it is the one that the
                // next save has to leave alone.
                other = linesOf(isLight ? "out/copy.jt" : "out/car.jt");
            }
        }
}

// linesOf follows the car into the files of its parts, so the car also changes if a part file that
// the copy shares with it is overwritten with less.
TEST_F(LostContent, goesFromNoOriginalWhenItsCopyGetsPoorer) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {whole::block(), models::part("nut")})));
    const auto before = linesOf("out/car.jt");
    const auto copy = read("out/car.jt");
    copy->setName("copy");
    exporter->setExportOption(X::VorUPDATE);
    ASSERT_TRUE(write(copy));
    // Ends the update, so that the next save writes the whole copy, now with meshes only.
    exporter->setExportOption(X::VorALL);
    exporter->setExportOption(X::VorTESS_ONLY);
    ASSERT_TRUE(write(copy));
    EXPECT_EQ(linesOf("out/car.jt"), before);
    EXPECT_LT(linesOf("out/copy.jt").size(), before.size());
}

// The file above a sub-assembly leads to its parts, and so does that of an assembly whose children a host has
// taken.
TEST_F(LostContent, goesFromNoModelThatTheCopyWasTakenOutOf) {
    {
        // With a file for each part, the car and the copy taken out of it could lead to the same
        // ones. The braces let go of this model before any of it is read.
        exporter->setExportOption(X::VorPER_PART);
        const auto frame = models::assembly("frame", {whole::block(), models::part("nut")});
        ASSERT_TRUE(write(models::assembly("car", {frame}), "original"));
    }
    const auto before = linesOf("original/car.jt");
    exporter->setExportOption(X::VorCUSTOM);
    for (const bool isPoorer : {false, true})
        for (const bool isNewRoot : {false, true}) {
            SCOPED_TRACE(std::string(isPoorer ? "without notes" : "whole") + (isNewRoot ? ", new root" : ""));
            restore();
            importer->setPMILoadOption(isPoorer ? I::VorNONE : I::VorPART_AND_ASM);
            const VorEntityPtr<VorAssembly> car = static_cast<VorAssembly*>(read("out/car.jt").get());
            VorEntityPtr<VorAssembly> copy = static_cast<VorAssembly*>(car->child(0));
            if (isNewRoot) {
                // Holds the block while it has no parent, between leaving the frame and joining
                // the new root.
                const VorEntityPtr<VorHierarchy> block = copy->child(0);
                copy->removeChild(block);
                copy = models::assembly("copy", {block});
            }
            copy->setJtFilename("copy.jt");
            ASSERT_TRUE(write(copy));
            // Other messages may come, but no loss may be named: even without its notes, the copy
            // goes to a file of its own and the car still has them.
            EXPECT_EQ(messages.find("loses now"), std::string::npos) << messages;
            EXPECT_EQ(linesOf("out/car.jt"), before);
        }
}

TEST_F(LostContent, isToldOfAPartThatHasMovedToWhereNothingIsSaved) {
    exporter->setExportOption(X::VorQX_SHATTER);
    // Two choices in one number: the low bit tells whether the model is read back first, the half
    // which side is saved first. Way 3 reads it and begins with the right side.
    for (const int way : {0, 1, 2, 3}) {
        const bool isRead = way & 1;
        const int first = way / 2;
        VorEntityPtr<VorAssembly> car =
            models::assembly("car", {models::assembly("left", {models::part("pin"), models::part("nut")}),
                                     models::assembly("right", {models::part("bolt")})});
        ASSERT_TRUE(write(car));
        if (isRead) car = static_cast<VorAssembly*>(read("out/car.jt").get());
        auto &from = static_cast<VorAssembly&>(*car->child(0)),
             &to = static_cast<VorAssembly&>(*car->child(1));
        // Keeps the pin alive after the left side has let go of it.
        const VorEntityPtr<VorHierarchy> moved = from.child(0);
        ASSERT_TRUE(from.removeChild(moved) && to.addChild(moved));
        for (const int each : {first, 1 - first}) {
            ASSERT_TRUE(write(car->child(each)));
            // The count is 1 or 0, so the list has one fault or none. It is due only when the left
            // side is saved first, as the right side then has no file with the pin yet. Once it
            // has one, neither save loses anything.
            EXPECT_EQ(codes, Codes(first == 0 && each == 0, VorFault::VorLATE_LOAD_FAULT)) << way << messages;
        }
    }
}

// An export in the light form takes all else off the part.
TEST_F(LostContent, isBackAfterADeliveryInTheLightForm) {
    // The plus turns each lambda into a plain function pointer, which gives both the one type that
    // the list needs.
    for (const auto fill : {+[](VorPart& part) { part.setBrep(content::DrilledBlock().brep().get()); },
                            +[](VorPart& part) { content::addXT(part); }}) {
        {
            const auto part = whole::emptyPart("block");
            fill(*part);
            addShapes(*part);
            exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
            ASSERT_TRUE(write(part, "original"));
        }
        const auto before = linesOf("original/block.jt");
        restore();
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        const auto part = readPart("out/block.jt");
        exporter->setExportOption(X::VorINCLUDE_ULP_ON);
        // The second delivery starts from a part whose levels the first has taken off, and must
        // still produce the light form.
        for (int delivery = 0; delivery < 2; ++delivery) {
            ASSERT_TRUE(write(part, "delivery"));
            EXPECT_EQ(codes, Codes{VorFault::VorULP_FAULT});
            // The export has changed the part in memory and not just the file, which is why the
            // later save has to bring the shapes back.
            EXPECT_EQ(part->numPolyLODs(), 0);
            EXPECT_TRUE(readPart("delivery/block.jt")->hasULP());
        }
        exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
        const VorEntityPtr<VorShape> added = models::square(3).get();
        // The host adds a shape while the others are still off the part. The save below must put
        // them back without losing this one or reporting a fault.
        part->addPolyShape(added, 0);
        ASSERT_TRUE(write(part));
        EXPECT_EQ(codes, Codes()) << messages;
        // Removes the added square, which is expected to be the last on its level. What remains
        // must match the file from before the deliveries.
        part->deletePolyShape(0, part->numPolyShapes(0) - 1);
        ASSERT_TRUE(write(part));
        EXPECT_EQ(linesOf("out/block.jt"), before);
    }
}

// Runs the same steps without a delivery and with one. The delivery must make no difference to
// what is left once the brep is gone.
TEST_F(LostContent, leavesThePartItsShapesWhenTheHostTakesItsBrepOffAfterADelivery) {
    // decltype doesn't evaluate the call, so no file named "" is read. It only borrows the type of
    // the result.
    std::vector<decltype(linesOf(""))> lines;
    for (const bool isDelivered : {false, true}) {
        const auto part = whole::emptyPart("block");
        part->setBrep(content::DrilledBlock().brep().get());
        addShapes(*part);
        exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
        ASSERT_TRUE(write(part));
        if (isDelivered) {
            exporter->setExportOption(X::VorINCLUDE_ULP_ON);
            ASSERT_TRUE(write(part, "delivery"));
            exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
        }
        // Taken off by the host itself, so the save has no loss to report. The shapes that were
        // added beside the brep must stay.
        part->setBrep(static_cast<VorBrep*>(nullptr));
        ASSERT_TRUE(write(part));
        EXPECT_EQ(codes, Codes()) << messages;
        EXPECT_GT(readPart("out/block.jt")->numPolyLODs(), 0);
        lines.push_back(linesOf("out/block.jt"));
    }
    // front is the run without a delivery, back the one with it.
    EXPECT_EQ(lines.front(), lines.back());
}

} // namespace
