/*
 * Checks what loadPart and loadAssembly do to nodes that already hold something. The tests write
 * small source files, load them into a node, and then query the node, compare its text description
 * with an earlier one, or write it again and read that back. Import options decide how much the
 * first read takes, and so what is left for a later load. Where a load is refused, the node has to
 * stay as it was.
 */
#include "Restart.h"
#include "WholeModel.h"

// Nodes that take the content of a file by loadPart and loadAssembly, beside what they have

namespace {

using F = VorEntityFactory;

class Loaded : public RestartTest {
  protected:
    // Once this constructor runs, a virtual call to start reaches the override below; from the
    // base constructor it would still reach the one of RestartTest.
    Loaded() { restart(); }
    void start() override {
        RestartTest::start();
        F::createPropertyFilter()->addFilter("Translation Date");
    }
    // Gives the full path that loadPart and loadAssembly are called with, whereas read takes one
    // like "out/plate.jt". Returning a path as std::string relies on a platform whose native path
    // strings are narrow.
    std::string path(const char* file) const { return directory / "out" / (std::string(file) + ".jt"); }
    // Restarts first, so importer options have to be set after this call, not before. The pointer
    // that read returns is a temporary and lives until describe has finished.
    std::string describeFile(const char* file) {
        restart();
        return whole::describe(*read("out/" + std::string(file) + ".jt"));
    }
};

// What an import has left out comes with another import.
TEST_F(Loaded, PartsReadTheirFileOnce) {
    // The flag hasAll is the result expected when loadPart names the very file that the part was
    // read from. Only the first row expects true; the others have left something out and expect
    // false. Either way the description must stay the same, so the load neither doubles content
    // nor adds the rest.
    constexpr struct {
        const char* what;
        void (*choose)(I& importer);
        bool hasAll;
    } imports[] = {
        {"the first level", [](I& i) { i.setShapeLoadOption(I::VorHIGH_LOD, 0); }, true},
        {"precise geometry alone", [](I& i) { i.setBrepLoadOption(I::VorBREP_ONLY); }, false},
        {"the last level", [](I& i) { i.setShapeLoadOption(I::VorLOW_LOD, 0); }, false},
        {"meshes alone", [](I& i) { i.setBrepLoadOption(I::VorTESS_ONLY); }, false},
        {"no geometry", [](I& i) { i.setBrepLoadOption(I::VorNO_GEOM); }, false},
        {"no PMI", [](I& i) { i.setPMILoadOption(I::VorNONE); }, false},
    };
    ASSERT_TRUE(write(whole::block()));
    for (const auto& [what, choose, hasAll] : imports)
        for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            SCOPED_TRACE(what + std::string(late == I::VorLATE_LOAD_ON ? ", late" : ""));
            restart();
            choose(*importer);
            // The reference description is taken before the late load option is set, so it also
            // shows that late loading doesn't change what the part finally contains.
            const std::string before = whole::describe(*read("out/block.jt"));
            importer->setLateLoadOption(late);
            const auto block = read("out/block.jt");
            EXPECT_EQ(static_cast<VorPart&>(*block).loadPart(path("block").c_str()), hasAll) << messages;
            EXPECT_EQ(whole::describe(*block), before);
        }
}

// Who works on the finest level has it of the parts that he changes, too.
TEST_F(Loaded, WhatWasNotReadComesWithAllItsLevels) {
    {
        const auto plate = models::part("plate", 3);
        for (const int level : {1, 2}) plate->addPolyShape(models::square(), level);
        // Shattering gives the plate a file of its own, which path("plate") needs below. That file
        // has three levels: level 0 from models::part and the two added here.
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("car", {plate})));
    }
    importer->setShapeLoadOption(I::VorHIGH_LOD, 0);
    importer->setFileImportOption(I::VorLOAD_FIRST);
    for (const bool isAskedFor : {false, true}) {
        const auto car = read("out/car.jt");
        auto& plate = static_cast<VorPart&>(*static_cast<VorAssembly&>(*car).child(0));
        if (isAskedFor)
            EXPECT_TRUE(plate.loadPart(path("plate").c_str()));
        else
            plate.addProp(F::createProperty("Checked", 1));
        // Adding a property brings in the plate under the import option, so only its finest level
        // is there. An explicit loadPart brings all three, although the option still asks for one.
        // Each round reads the car anew, so the first doesn't influence the second.
        EXPECT_EQ(plate.numPolyLODs(), isAskedFor ? 3 : 1);
    }
}

// Also one that stands in another node, while the part has no PMI of its own
TEST_F(Loaded, PartsKeepTheirDefaultView) {
    VorPMIReference view, now;
    // Sets only the id and type in the shared view. The first use therefore refers to a view of
    // the bolt itself, while the second gets a path afterwards that leads to the nut.
    const auto lookAtNewViewOf = [&](VorUnitHierarchy& node) {
        view.setEntityId(F::createPMI(VorEntity::VorPMIMODELVIEW, &node)->getId());
        view.setEntityType(98);
    };
    {
        const auto bolt = models::part("bolt");
        lookAtNewViewOf(*bolt);
        ASSERT_TRUE(bolt->setDefaultModelView(view) && write(bolt));
    }
    const auto part = models::part("own"), nut = models::part("nut");
    const auto top = models::assembly("top", {part, nut});
    lookAtNewViewOf(*nut);
    const VorEntityPtr<VorEntityList> nodes = F::createEntityList();
    // The path runs from the top assembly down to the nut, so the default view of one part is a
    // view that its sibling owns.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(top), static_cast<VorHierarchy*>(nut)})
        nodes->append(node);
    ASSERT_TRUE(view.setPath(nodes) && part->setDefaultModelView(view));
    ASSERT_TRUE(part->loadPart(path("bolt").c_str()));
    // The bolt's file brings a default view too, so finding the nut as owner proves that the
    // part's own choice has won.
    VorHierarchy* owner = nullptr;
    ASSERT_TRUE(part->getDefaultModelView(now) && now.resolve(part, nullptr) && now.getLastLinkNode(owner));
    EXPECT_EQ(owner, nut);

    // The bracket has no default view and must take the one of the file. Its own note or view was
    // created first and may have the same id, so the id now stored has to lead to the joined view
    // and not to the entity from before.
    for (const auto own : {VorEntity::VorPMINOTE, VorEntity::VorPMIMODELVIEW}) { // with the file's id
        const auto bracket = models::part("bracket");
        VorPMIEntity *before = F::createPMI(own, bracket), *first = nullptr;
        int id = -1;
        ASSERT_TRUE(bracket->loadPart(path("bolt").c_str()));
        ASSERT_TRUE(bracket->getDefaultModelView(now) && now.getEntityId(id));
        EXPECT_TRUE(bracket->findPMI(id, VorEntity::VorPMIMODELVIEW, first) && first != before);
    }

    const auto seam = models::part("seam"); // has none, and keeps that
    seam->addFeature(F::createFeature(VorFeature::AdhesiveBead));
    ASSERT_TRUE(write(models::part("plate")) && seam->loadPart(path("plate").c_str()));
    EXPECT_FALSE(seam->getDefaultModelView(now));
}

TEST_F(Loaded, PartsKeepTheirVisuals) {
    const auto legend = [](const char* text) {
        const VorEntityPtr<VorCae> visuals = F::createCAE();
        VorCaeLegend* const lines = F::createCAELegend();
        lines->appendString(text, 1, 0, 0);
        visuals->appendLegend(lines);
        return visuals;
    };
    const auto plate = models::part("plate"), own = models::part("own"), bare = models::part("bare");
    plate->setCAE(legend("of the file"));
    own->setCAE(legend("own"));
    ASSERT_TRUE(write(plate));
    // A part that has visuals keeps them, and one without takes those of the file. The two legends
    // have different texts, so the descriptions below show which one is there.
    for (VorPart* part : {own.get(), bare.get()}) ASSERT_TRUE(part->loadPart(path("plate").c_str()));
    EXPECT_EQ(content::describeCae(*own), "legend own\n");
    EXPECT_EQ(content::describeCae(*bare), "legend of the file\n");
}

VorPMINote& addNote(VorUnitHierarchy& node, const char* name) {
    auto& note = static_cast<VorPMINote&>(*F::createPMI(VorEntity::VorPMINOTE, &node));
    note.setName(name);
    return note;
}
// Searches by name because joining may give notes new ids. The first note of that name counts, and
// -1 means there is none.
int idOfNote(VorUnitHierarchy& node, const VorString& name) {
    VorPMIEntity* note = nullptr;
    VorString found;
    for (int i = 0; i < node.numPMI(VorEntity::VorPMINOTE); ++i)
        if (node.getPMI(i, note, VorEntity::VorPMINOTE) && note->getName(found) && found == name)
            return note->getId();
    return -1;
}

TEST_F(Loaded, FilesJoinWhatAPartHas) {
    for (const char* name : {"one", "two"}) {
        const auto part = models::part(name, name[0] == 'o' ? 1 : 2);
        const VorPMINote& first = addNote(*part, name);
        // Both sources create their notes in the same order, so their ids can coincide. The
        // reference goes by id and must still reach the right note after both files have joined.
        addNote(*part, "sees").addReference(first.getId(), first.getCadType(), "", -1);
        ASSERT_TRUE(write(part));
    }
    ASSERT_TRUE(write(whole::block()));
    restart();
    const VorEntityPtr<VorPart> part = F::createPart("one", 1);
    part->addPolyShape(models::square(3), 0); // whose unit is that of the files
    addNote(*part, "own");
    // The second "one" and "two" must succeed without adding anything. That leaves three shapes at
    // level 0: the part's own square and one from each of these two files. Loading them twice
    // would make five.
    for (const char* name : {"one", "two", "block", "one", "two"})
        EXPECT_TRUE(part->loadPart(path(name).c_str())) << name;
    addNote(*part, "later");
    ASSERT_TRUE(write(part, "joined")) << messages;

    restart();
    const auto back = read("joined/one.jt");
    auto& joined = static_cast<VorPart&>(*back);
    EXPECT_EQ(joined.numPolyShapes(0), 3);
    VorBrep* brep = nullptr;
    EXPECT_TRUE(joined.getBrep(brep));
    // A failed insert into ids reveals two entities with the same id, including the note added
    // after the loads. The set seen collects where the "sees" notes point; had both come to point
    // at one note, it would have a single entry and differ from the expected pair.
    std::set<int> ids, seen;
    VorPMIEntity* note = nullptr;
    for (int i = 0; i < joined.numPMI(VorEntity::VorPMIENTITY); ++i) {
        joined.getPMI(i, note, VorEntity::VorPMIENTITY);
        EXPECT_TRUE(ids.insert(note->getId()).second) << note->getId();
        VorString name, path;
        int id = 0, type = 0;
        if (note->getName(name) && name == VorString("sees") &&
            static_cast<VorPMINote*>(note)->getReference(0, id, type, path))
            seen.insert(id);
    }
    EXPECT_EQ(seen, (std::set{idOfNote(joined, "one"), idOfNote(joined, "two")}));
}

// From a distance, all that has joined is still there. An import may have left coarser levels in the file.
TEST_F(Loaded, LevelsOfDetailGoOnBehindTheLastOfEach) {
    // Names carry the number of levels, so "plate" with 3 becomes the part and file plate3.
    const auto file = [](const std::string& name, int levels) { return name + std::to_string(levels); };
    const auto addBox = [](VorPart& part, int level) {
        float corner[] = {0, 0, 0}, edges[] = {float(9 - level), 0, 0, 0, 1, 0, 0, 0, 1};
        VorBoxSet* const box = F::createBoxSet();
        box->addSet(corner, 3, edges, 9, nullptr, 0);
        part.addPrimShape(box, level);
    };
    for (const std::string name : {"plate", "block", "bolt"})
        for (int levels = 1; levels <= 4; ++levels) {
            const VorEntityPtr<VorPart> part = F::createPart(file(name, levels).c_str(), 1);
            part->setUnits(VorMILLIMETERS);
            for (int level = 0; level < levels; ++level) {
                part->addPolyShape(models::square(float(9 - level)), level);
                // Blocks get a Brep instead of boxes. Joined with a bolt, they therefore have one
                // primitive per level, the bolt's, where a plate has two.
                if (name != "block") addBox(*part, level);
            }
            if (name == "block") content::addBrep(*part);
            ASSERT_TRUE(write(part));
        }
    for (const auto option : {I::VorALL_LODS, I::VorHIGH_LOD})
        for (const std::string name : {"plate", "block"})
            for (const auto& [own, others] : {std::pair(1, 3), {2, 4}, {3, 3}, {4, 1}, {4, 3}}) {
                SCOPED_TRACE(testing::Message() << name << option << ", " << own << " and " << others);
                importer->setShapeLoadOption(option, 0);
                const auto plate = read("out/" + file(name, own) + ".jt");
                ASSERT_TRUE(
                    static_cast<VorPart&>(*plate).loadPart(path(file("bolt", others).c_str()).c_str()));
                ASSERT_TRUE(write(plate, "joined")) << messages;
                // The option under test applies to the first read and the join. Reading back needs
                // all levels, or the coarser ones would be missing from the counts below.
                importer->setShapeLoadOption(I::VorALL_LODS, 0);
                const auto back = read("joined/" + file(name, own) + ".jt");
                auto& joined = static_cast<VorPart&>(*back);
                EXPECT_EQ(joined.numPolyLODs(), std::max({own, others, 3}));
                for (int level = 0; level < joined.numPolyLODs(); ++level) {
                    // The side with fewer levels continues with its last one. For plate1 and
                    // bolt3, levels 1 and 2 must still hold a plate square beside the bolt's, so
                    // each of the three levels has two shapes.
                    EXPECT_EQ(joined.numPolyShapes(level), 2) << level;
                    EXPECT_EQ(joined.numPrimShapes(level), name == "plate" ? 2 : 1) << level;
                }
            }
}

TEST_F(Loaded, NodesKeepTheirIdsMassAndPlace) {
    using U = VorUnitHierarchy;
    const auto describe = [](auto node, const char* id, double mass, double x) {
        node->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, id);
        node->setMassUnits(U::VorKILOGRAMS);
        node->setMass(mass, U::VorDETERMINATION_CAD);
        VorTransform* const place = F::createTransform();
        place->translate(x, 0., 0.);
        node->setTransform(place);
        return node;
    };
    const auto plate = describe(models::part("plate"), "4711", 25, 1),
               bolt = describe(models::part("bolt"), "0815", 1, 2), bare = models::part("bare");
    bolt->setVolume(7, U::VorDETERMINATION_CAD);
    ASSERT_TRUE(write(bolt));
    const VorEntityPtr<VorPart> empty = F::createPart("empty", 1);
    // Three starting points: the plate has its own id, mass and place but no volume, the bare part
    // has only its shape, and the empty one has nothing. Each value that is missing comes from the
    // bolt, except the place, which only the empty part takes, since a transform would also move a
    // shape that is already there.
    for (VorPart* part : {plate.get(), bare.get(), empty.get()}) {
        ASSERT_TRUE(part->loadPart(path("bolt").c_str()));
        VorString id;
        double mass = 0, volume = 0;
        part->getReferenceId(VorHierarchy::VorITEM_REFID_PDM, id);
        part->getMass(mass, U::VorDETERMINATION_CAD);
        part->getVolume(volume, U::VorDETERMINATION_CAD);
        const bool isPlate = part == plate;
        EXPECT_EQ(id, VorString(isPlate ? "4711" : "0815"));
        EXPECT_EQ(mass, isPlate ? 25 : 1);
        EXPECT_EQ(volume, 7); // which the plate didn't say
        // The pointer matrix stays null for a part without a transform, which counts as x = 0.
        // Element 12 holds the x translation: 1 for the plate, 2 for the empty part. The array
        // belongs to the caller, who gives it back through deleteMemory.
        VorAttrib* place = nullptr;
        double* matrix = nullptr;
        if (part->getAttrib(0, place, VorEntity::VorTRANSFORM))
            static_cast<VorTransform*>(place)->getTElements(matrix);
        EXPECT_EQ(matrix ? matrix[12] : 0, isPlate ? 1 : part == bare ? 0 : 2);
        F::deleteMemory(matrix);
    }
}

// Wherever the damage is: the part is as before, and can be saved.
TEST_F(Loaded, ADamagedFileChangesNothing) {
    const auto block = whole::block();
    for (int i = 0; i < 50; ++i) addNote(*block, "check this");
    ASSERT_TRUE(write(block));
    // This variable may share its name with the namespace, because the lookup of a name before ::
    // ignores variables, and whole::describe still works below.
    const std::string whole = contents(path("block"));
    // Visits about fifty evenly spaced positions: 1000 bytes give a step of 20 and the offsets 0
    // to 980. The file must have at least 50 bytes, or the step would be 0 and the loop would
    // never end.
    for (std::size_t at = 0; at < whole.size(); at += whole.size() / 50) {
        std::string bytes = whole;
        // Inverting all bits makes sure that the byte differs from the old one. Each round starts
        // from a fresh copy, so exactly one byte is damaged.
        bytes[at] = char(~bytes[at]);
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before loadPart opens it.
        std::ofstream(path("bad"), std::ios::binary) << bytes;
        const auto plate = models::part("plate");
        const std::string before = whole::describe(*plate);
        EXPECT_FALSE(plate->loadPart(path("bad").c_str())) << at;
        EXPECT_EQ(whole::describe(*plate), before) << at;
        EXPECT_TRUE(write(plate, "saved")) << at << messages;
    }
}

// A part has one pattern of a name.
TEST_F(Loaded, SectionsSayThatTheyAreHatchedOtherwise) {
    const auto hatched = [](const char* name, float angle) {
        const auto part = models::part(name);
        const VorEntityPtr<VorCrosshatchPattern> steel = F::createCrosshatchPattern("steel");
        VorCrosshatchGroup* lines = nullptr;
        VorCrosshatchLineSegment dash{1, 0};
        steel->addGroup(lines);
        lines->addLine(1, &dash, 1);
        lines->setAngle(angle);
        static_cast<VorPMISection*>(F::createPMI(VorEntity::VorPMISECTION, part))
            ->setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, steel, Visible);
        return part;
    };
    ASSERT_TRUE(write(hatched("one", 45)));
    for (const float angle : {45.f, 30.f}) {
        const auto part = hatched("two", angle);
        const Messages warnings;
        EXPECT_TRUE(part->loadPart(path("one").c_str()));
        // Both parts call their pattern "steel". At 45 degrees it equals the one in the file and
        // nothing is said; at 30 the lines differ and a warning follows. The load succeeds in both
        // cases.
        EXPECT_EQ(warnings.text().find("conflicts with existing pattern") != std::string::npos, angle == 30);
    }
}

TEST_F(Loaded, NotesFollowTheirCoordinateSystemInAJoinedPart) {
    using E = VorEntity;
    const VorEntityPtr<VorPart> part = models::part("one");
    for (const char* name : {"one", "two"}) {
        // For "one" the source is the joining part itself, which isn't written; only "two" goes
        // through a file. Both create a system and then a note, so their ids can coincide.
        const VorEntityPtr<VorPart> source = name[0] == 'o' ? part : models::part(name);
        const VorPMIEntity* system = F::createPMI(E::VorPMICOORDINATESYSTEM, source);
        static_cast<VorPMICoordinateNote*>(F::createPMI(E::VorPMICOORDINATENOTE, source))
            ->setCoordinateSystemRef(system->getId(), Visible);
        if (source != part) {
            ASSERT_TRUE(write(source));
        }
    }
    ASSERT_TRUE(part->loadPart(path("two").c_str()));
    for (int i = 0; i < 2; ++i) {
        VorPMIEntity *system = nullptr, *note = nullptr;
        ASSERT_TRUE(part->getPMI(i, system, E::VorPMICOORDINATESYSTEM));
        ASSERT_TRUE(part->getPMI(i, note, E::VorPMICOORDINATENOTE));
        int id = 0;
        static_cast<VorPMICoordinateNote*>(note)->getCoordinateSystemRef(id);
        // Index 0 is checked as one pair and index 1 as the other. A reference that kept an id
        // from its file could make the second note follow the first system.
        EXPECT_EQ(id, system->getId()) << i;
    }
}

TEST_F(Loaded, AFileThatWasWrittenAnewIsNotTakenForTheOldOne) {
    const VorEntityPtr<VorPart> part = F::createPart("part", 1);
    for (const bool isNew : {true, false}) {
        const auto source = models::part("source");
        addNote(*source, isNew ? "first" : "second");
        ASSERT_TRUE(write(source));
        // In the first round the file joins, and loading it again also succeeds without a second
        // note. In the next round the same path holds other content, so both calls fail and the
        // count stays at 1.
        EXPECT_EQ(part->loadPart(path("source").c_str()), isNew) << messages;
        EXPECT_EQ(part->loadPart(path("source").c_str()), isNew) << messages;
        EXPECT_EQ(part->numPMI(VorEntity::VorPMIENTITY), 1);
    }
}

// It is read from there once that is back.
TEST_F(Loaded, NoFileTakesThePlaceOfOneThatIsAway) {
    for (const auto& part : {models::part("own"), models::part("other", 2)}) ASSERT_TRUE(write(part));
    const std::string before = describeFile("own");
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    // With late loading, content of the part still has to come from its file. The other file is
    // read last and kept in use by its pointer, so it would be the one at hand if the part looked
    // in the wrong place.
    const auto own = read("out/own.jt"), last = read("out/other.jt"); // whose file stays open
    fs::rename(path("own"), directory / "away.jt");
    EXPECT_FALSE(static_cast<VorPart&>(*own).loadPart(path("other").c_str()));
    // With its file away the part can't be completed, so the write has to fail instead of saving a
    // part with gaps.
    EXPECT_FALSE(write(own));
    fs::rename(directory / "away.jt", path("own"));
    // The failed attempts must not have spoiled the part: once the file is back, the same node can
    // be written, over the very file that its content comes from.
    ASSERT_TRUE(write(own)) << messages;
    EXPECT_EQ(describeFile("own"), before);
}

TEST_F(Loaded, FilesThatCannotJoinAreRefused) {
    const auto inches = models::part("inches");
    inches->setUnits(VorINCHES);
    for (const auto& part : {inches, whole::block(), whole::light(), models::part("shape")})
        ASSERT_TRUE(write(part));
    constexpr std::pair<const char*, const char*> pairs[] = {
        {"shape", "inches"}, {"block", "light"}, {"light", "shape"}, {"shape", "light"}};
    for (const auto& [own, other] : pairs) {
        const VorEntityPtr<VorPart> part = F::createPart("part", 1);
        // An empty part accepts any of these files, and that first load settles what can follow.
        // Light and shape refuse each other in both orders, and a refused file must leave no trace
        // in the description.
        ASSERT_TRUE(part->loadPart(path(own).c_str()));
        const std::string before = whole::describe(*part);
        EXPECT_FALSE(part->loadPart(path(other).c_str())) << own << " and " << other;
        EXPECT_EQ(whole::describe(*part), before);
    }
}

// Both files have two wheels, a note on the second one, and a set of that name that holds it.
TEST_F(Loaded, AssembliesKeepNamesakesApart) {
    for (const char* name : {"left", "right"}) {
        restart();
        // The second wheel gets size 2 on the left and 3 on the right. All wheels share one name,
        // so size is what tells them apart later.
        const auto first = models::part("wheel"), second = models::part("wheel", name[0] == 'l' ? 2 : 3);
        for (const auto& wheel : {first, second}) wheel->setIsComponent(1);
        const auto car = models::assembly(name, {first, second});
        const VorEntityPtr<VorEntityList> way = F::createEntityList();
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{car, second}) way->append(node);
        VorPMIReference face;
        face.setPath(way);
        face.setEntityId(7);
        face.setEntityType(quill::pmi::endFace);
        addNote(*car, name).addReference(face, 1, 1);
        F::getReferenceSetManager()->createReferenceSet(car, "set")->add(second);
        ASSERT_TRUE(write(car));
    }
    restart();
    const VorEntityPtr<VorAssembly> both = F::createAssembly("both", 1);
    // A fifth wheel, with id 0, is there before the loads. The assemblies that join must not take
    // its place or change its id.
    both->addChild(F::createPart("wheel", 1, 0));
    for (const char* name : {"left", "right"}) ASSERT_TRUE(both->loadAssembly(path(name).c_str()));
    int id = -1;
    EXPECT_TRUE(both->child(0)->getId(id) && id == 0);
    ASSERT_TRUE(write(both, "joined"));

    restart();
    const auto back = read("joined/both.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    auto& car = static_cast<VorAssembly&>(*back);
    // Describes a wheel by its geometry, since its name says nothing about which of the namesakes
    // it is.
    const auto sizeOf = [](VorEntity* node) { return describe::geometry(static_cast<VorPart&>(*node), ""); };
    std::set<std::string> marked, members;
    for (int i = 0; i < car.numPMI(VorEntity::VorPMINOTE); ++i) {
        VorPMIEntity* note = nullptr;
        car.getPMI(i, note, VorEntity::VorPMINOTE);
        VorPMIReference face;
        int reason = 0, origin = 0;
        VorHierarchy* wheel = nullptr;
        ASSERT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, face, reason, origin));
        ASSERT_TRUE(face.getLastLinkNode(wheel));
        marked.insert(sizeOf(wheel));
    }
    // Both notes must still point at the second wheel of their own file. If one had moved to a
    // namesake, a first wheel would turn up here, or the set would shrink to one entry.
    EXPECT_EQ(marked, (std::set{sizeOf(models::part("wheel", 2)), sizeOf(models::part("wheel", 3))}));
    // Both files bring a reference set called "set", and one joined set must hold the marked
    // wheels of both.
    const VorReferenceSet& set = *F::getReferenceSetManager()->getReferenceSet(0, &car);
    for (int i = 0; i < set.numMembers(); ++i) members.insert(sizeOf(set.member(i)));
    EXPECT_EQ(members, marked);
}

} // namespace
