/*
 * Saves models through the library in several file formats and, in one case, a memory buffer,
 * loads them again and compares text descriptions taken before and after. A parameter pairs the
 * export format with eager or late loading. Between a save and the next load the fixture shuts the
 * library down and starts it anew, so only files, the byte buffer and plain values carry over.
 * Library handles therefore live in inner scopes or loop bodies that end before the next restart.
 * Further tests cover layer filters, adding to loaded nodes, and loading under another name.
 */
#include "WholeModel.h"
#include "Edits.h"
#include "Road.h"
#include "content/Motion.h"

#include <Xml.h>

#include <gmock/gmock.h>

namespace {

using F = VorEntityFactory;
using testing::HasSubstr;
using testing::Not;

/// The format, or none for a buffer; and whether content is loaded late.
using Way = std::pair<VorCADExporter::Options, bool>;

// Call restart() before save() or load(), as it makes the exporter and importer they use.
class WholeModel : public RoadTest, public testing::WithParamInterface<Way> {
  protected:
    /// Nothing of the library's is left afterwards.
    void restart(const char* journal = nullptr) {
        // Both handles must be let go while the library is still up, since fini() takes away what
        // they point into.
        exporter.reset();
        importer.reset();
        F::fini();
        F::init(F::VorMARBEL_ON, F::VorENVIRONMENT_CURRENT, journal);
        exporter = F::createCADExporter();
        importer = F::createCADImporter();
        exporter->setExportOption(X::VorRETRISTRIP_OFF);
        exporter->setExportOption(X::VorPART_SIMPLIFY_OFF);
        // Options belong to the exporter and importer just made, so each restart has to set them
        // again.
        exporter->setExportOption(GetParam().first);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        // The flag is cast straight to the option: false gives value 0, true gives value 1.
        importer->setLateLoadOption(I::LateLoadOption(GetParam().second));
    }

    bool isBuffer() const { return GetParam().first == X::VorNULL_OPTION; }

    // A failed ASSERT leaves only this method, not the calling test, which then goes on to its
    // next step.
    void save(VorHierarchy* root) {
        if (!isBuffer()) {
            // Only the file road compares the fault codes here; the buffer road checks just that
            // the export succeeds.
            ASSERT_TRUE(write(root));
            std::erase(codes, VorFault::VorPFGA_CONVERSION_FAULT); // wires in several looks, in a newer file
            EXPECT_EQ(codes, Codes{}) << messages;
            return;
        }
        unsigned char* bytes = nullptr;
        int length = 0;
        ASSERT_TRUE(exporter->exportJt(root, bytes, length));
        _buffer.assign(bytes, bytes + length);
        // The library allocated these bytes, so it frees them, once the fixture has its own copy.
        F::deleteMemory(bytes);
    }
    VorEntityPtr<VorAssembly> load() {
        if (isBuffer())
            return static_cast<VorAssembly*>(importer->import(_buffer.data(), int(_buffer.size())));
        const VorEntityPtr<VorHierarchy> root = read("out/car.jt");
        return static_cast<VorAssembly*>(root.get());
    }
    // The engine is found by its position, so this depends on the order in which whole::model()
    // fills the car.
    static VorEntityPtr<VorAssembly>
    named(VorEntityPtr<VorAssembly> car) { // for the format that goes by names
        car->setJtFilename("car.jt");
        car->child(3)->setJtFilename("inside/engine.jt");
        return car;
    }

  private:
    // Holds the last export in the fixture's own memory, which is why it outlives a restart.
    std::vector<unsigned char> _buffer;
};

// Trip 0 loads the first save and writes it again, trip 1 loads that, edits it and saves, and trip
// 2 loads the edited model. Each trip compares with the description last stored in expected.
TEST_P(WholeModel, ComesBackAfterEachEditAndRestart) {
    const fs::path journal = directory / "journal.xml";
    std::string expected, motions;
    restart();
    {
        const auto car = named(whole::model());
        // Taken before the motions are added, so the check after the save also requires that
        // motions leave the description unchanged.
        expected = whole::describe(*car);
        VorMotionGroup* group = content::addMotions(*car);
        motions = content::describeMotions(*group);
        ASSERT_TRUE(F::getMotionManager()->exportMotionGroup(group, directory.c_str(),
                                                             VorMotionManager::VorMotionFormat4, "car"));
        save(car);
        EXPECT_EQ(whole::describe(*car), expected) << "the export changed the model";
    }
    for (unsigned trip = 0; trip < 3; ++trip) {
        SCOPED_TRACE("trip " + std::to_string(trip));
        // Only trip 1, the one with edits, gets a journal. The restart of trip 2 shuts that
        // library session down before the journal is read at the end.
        restart(trip == 1 ? journal.c_str() : nullptr);
        const auto car = load();
        ASSERT_TRUE(car);
        if (trip == 2)
            std::erase(codes, VorFault::VorPMI_FAULT); // an edit may remove what the note points at
        EXPECT_EQ(codes, Codes{}) << messages;
        if (trip == 0) { // written again before anything asked for its content
            VorUnits units{};
            const VorMotionGroup* group =
                F::getMotionManager()->importMotionGroup(car, (directory / "car.lkm").c_str(), units);
            ASSERT_TRUE(group);
            EXPECT_EQ(content::describeMotions(*group), motions);
            // Saving ahead of describe() matters with late loading: the exporter has to fetch
            // content that nothing has asked for yet. The comparison below then shows whether this
            // car still has it all, and trip 1 whether the file does.
            save(car);
        }
        // Stops the test on a mismatch, because later trips build on this model.
        ASSERT_EQ(whole::describe(*car), expected);
        if (trip != 1) continue;
        // The number passed depends on the format alone, so the eager and late runs of one format
        // get the same one.
        Edits(*car, unsigned(GetParam().first) + 1).make(12);
        expected = whole::describe(*car);
        save(car);
    }
    EXPECT_TRUE(isXml(files("")["journal.xml"]));
}

// Five formats, each eager and late, and the buffer once, eager: 11 ways. The suites below pick
// entries by index, so keep the order or adapt them.
constexpr Way ways[] = {{VorCADExporter::VorPER_PART, false},     {VorCADExporter::VorPER_PART, true},
                        {VorCADExporter::VorQX_SHATTER, false},   {VorCADExporter::VorQX_SHATTER, true},
                        {VorCADExporter::VorFULL_SHATTER, false}, {VorCADExporter::VorFULL_SHATTER, true},
                        {VorCADExporter::VorMONOLITHIC, false},   {VorCADExporter::VorMONOLITHIC, true},
                        {VorCADExporter::VorCUSTOM, false},       {VorCADExporter::VorCUSTOM, true},
                        {VorCADExporter::VorNULL_OPTION, false}};
INSTANTIATE_TEST_SUITE_P(Ways, WholeModel, testing::ValuesIn(ways));

using WholeModelFiltered = WholeModel;

// Layer 1 gets wire 0, the block and a new note, layer 2 gets wire 1, and the filter "one" holds
// layer 1 only. With 3 wires, 0 and 2 come back: being on no layer does not exclude a wire.
TEST_P(WholeModelFiltered, HasThePMIAndTheWiresThatALayerFilterSelects) {
    restart();
    // A plain number kept outside the scope, as it is needed after the restart.
    int wires = 0;
    {
        const auto car = models::assembly("car", {whole::block()});
        auto& block = static_cast<VorPart&>(*car->child(0));
        VorLayerManager& layers = *F::getLayerManager();
        VorBrep* brep = nullptr;
        VorWire* wire = nullptr;
        block.getBrep(brep);
        wires = brep->numChildren(VorEntity::VorWIRE);
        // More than two, so that at least one wire stays on no layer.
        ASSERT_GT(wires, 2);
        for (int i : {0, 1}) {
            ASSERT_TRUE(brep->getChild(wire, i));
            layers.createLayer(1 + i)->add(wire);
        }
        // Counts on createLayer() giving back the existing layer for a number already in use;
        // otherwise the wire, the block, the note and the filter would not meet on one layer.
        layers.createLayer(1)->add(&block);
        layers.createLayer(1)->add(F::createPMI(VorEntity::VorPMINOTE, &block));
        layers.createLayerFilter(car, "one")->add(layers.createLayer(1));
        EXPECT_THAT(content::describePMI(block), HasSubstr("deburr")); // on another layer
        save(car);
    }
    restart();
    // Must come after the restart, which makes a new importer, and before the load that it is to
    // filter.
    importer->setLayerFilterOption("one");
    const auto car = load();
    ASSERT_EQ(car->numChildren(), 1);
    auto& block = static_cast<VorPart&>(*car->child(0));
    EXPECT_THAT(content::describePMI(block), Not(HasSubstr("deburr")));
    EXPECT_EQ(block.numPMI(VorEntity::VorPMIENTITY), 1);
    VorBrep* brep = nullptr;
    ASSERT_TRUE(block.getBrep(brep));
    ASSERT_EQ(brep->numChildren(VorEntity::VorWIRE), wires - 1); // one is on another layer, one on none
    for (int i = 0; i < wires - 1; ++i) {
        VorWire* wire = nullptr;
        ASSERT_TRUE(brep->getChild(wire, i));
        const VorEntityPtr<VorEntityList> path = F::createEntityList();
        for (VorEntity* step : std::initializer_list<VorEntity*>{car, &block, wire}) path->append(step);
        int matched = 0;
        // The call's success and the match are separate results, and both must hold. The path runs
        // from the root down to the wire.
        EXPECT_TRUE(F::getLayerManager()->matchLayerFilters("one", path, matched) && matched) << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Ways, WholeModelFiltered, testing::Values(ways[0], ways[1]));

using WholeModelLoaded = WholeModel;

// Takes a part or an assembly; whatever is not a part is cast to an assembly.
void addSomeOfEach(VorUnitHierarchy& node) {
    node.addProp(F::createProperty("Added", 1));
    F::createPMI(VorEntity::VorPMINOTE, &node);
    node.addFeature(content::sampleFeature(VorFeature::Rivet, 4711));
    F::getLayerManager()->createLayer(7)->add(&node);
    if (node.isOfType(VorEntity::VorPART))
        static_cast<VorPart&>(node).addPolyShape(models::square(5), 0);
    else
        static_cast<VorAssembly&>(node).addChild(models::part("added"));
}

/// A node that takes what its own file holds, or that comes with an import
TEST_P(WholeModelLoaded, JoinsWhatIsAddedAsAnImportedOneDoes) {
    std::vector<std::string> names{"car"};
    restart();
    {
        save(whole::model());
        for (const auto make : whole::parts) {
            const auto part = make();
            names.push_back(describe::text(part->name()));
            ASSERT_TRUE(write(part)); // over that of the car
        }
    }
    for (const std::string& name : names) {
        SCOPED_TRACE(name);
        const std::string file = directory / "out" / (name + ".jt");
        std::string expected;
        // The imported node goes first and sets expected; the node filled by loadPart() or
        // loadAssembly() is then held against it.
        for (const bool isLoaded : {false, true}) {
            restart();
            {
                VorEntityPtr<VorHierarchy> node;
                if (!isLoaded) {
                    node = read("out/" + name + ".jt");
                } else if (name == "car") {
                    const VorEntityPtr<VorAssembly> car = F::createAssembly("car", 1);
                    ASSERT_TRUE(car->loadAssembly(file.c_str()));
                    // The outer handle takes hold of the node before the local one goes out of
                    // scope.
                    node = car.get();
                } else {
                    const VorEntityPtr<VorPart> part = F::createPart(name.c_str(), 1);
                    ASSERT_TRUE(part->loadPart(file.c_str()));
                    node = part.get();
                }
                addSomeOfEach(static_cast<VorUnitHierarchy&>(*node));
                exporter->setExportOption(X::VorAUTO_REDUCE_ON); // nothing here is the only part
                ASSERT_TRUE(write(node, "new")) << messages;
            }
            restart();
            const std::string found = whole::describe(*read("new/" + name + ".jt"));
            if (isLoaded)
                EXPECT_EQ(found, expected);
            else
                expected = found;
            // Both passes write the same names, so leftovers of the first could otherwise be read
            // in the second.
            fs::remove_all(directory / "new");
        }
    }
}

// The note in whole::model() refers to a face by a path that begins at the car. Here the root is
// called truck, and a clean list of codes after reading shows that the reference raised no fault.
TEST_P(WholeModelLoaded, KeepsWhatItsPMIRefersToUnderAnotherName) {
    restart();
    save(whole::model());
    restart();
    {
        const VorEntityPtr<VorAssembly> truck = F::createAssembly("truck", 1);
        ASSERT_TRUE(truck->loadAssembly((directory / "out/car.jt").c_str()));
        ASSERT_TRUE(write(truck)) << messages;
    }
    restart();
    ASSERT_TRUE(read("out/truck.jt"));
    EXPECT_EQ(codes, Codes{}) << messages;
}

// Per part, full shatter and monolithic, all eager. The buffer cannot be used here, since these
// tests open the files under out by name.
INSTANTIATE_TEST_SUITE_P(Ways, WholeModelLoaded, testing::Values(ways[0], ways[4], ways[6]));

} // namespace
