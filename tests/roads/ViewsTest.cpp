/*
 * Sends model views, sections, notes and glyph sets through an export and an import and checks
 * that they come back. A test builds a model, writes it, reads the file, and compares either a
 * text of the views from before with one from after, or single values looked up by name. Several
 * tests write what they read into a second folder, since a model that came from a file must
 * survive the trip too. Options and the glyph set table belong to the whole library, so some tests
 * shut it down and start it anew before they read.
 */
#include "content/Views.h"
#include "Road.h"

#include <quill/core/text/VorStringImpl.h>

#include <gmock/gmock.h>

using namespace content;
using testing::HasSubstr;

namespace {

class ViewsRoad : public RoadTest {
  protected:
    // The option belongs to this one importer. restart() makes another one and therefore sets it
    // again.
    ViewsRoad() { importer->setPMILoadOption(I::VorPART_AND_ASM); }

    // Both casts go unchecked: the root has to be an assembly and the child at that index a
    // VorUnitHierarchy.
    static VorUnitHierarchy& childOf(VorHierarchy* root, int index) {
        return *static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(root)->child(index));
    }
    // Never gives back a null: a name that isn't found throws with that name as the message, and
    // an entity of another type throws std::bad_cast from the cast to a reference. GoogleTest
    // turns either into a failed test, so callers use the result without a check.
    template <class T> static T& named(VorHierarchy* node, const char* name) {
        VorPMIEntity* entity = ViewsText::named(static_cast<VorUnitHierarchy&>(*node), name);
        return entity ? dynamic_cast<T&>(*entity) : throw std::runtime_error(name);
    }
    VorUnitHierarchy& addPart(const char* name) {
        VorPart* part = VorEntityFactory::createPart(name, 1);
        machine->addChild(part);
        return *part;
    }
    /// As a new process has it: without fonts and layers.
    void restart() {
        // The handles go first, because what they hold belongs to the library that fini() shuts
        // down. Afterwards machine is null, and a test that wants to go on with it has to assign a
        // new assembly.
        machine.reset();
        exporter.reset();
        importer.reset();
        VorEntityFactory::fini();
        VorEntityFactory::init();
        exporter = VorEntityFactory::createCADExporter();
        importer = VorEntityFactory::createCADImporter();
        importer->setPMILoadOption(I::VorPART_AND_ASM);
    }
    // A JT file opens with text such as "Version 9.3 JT". The first 8 characters are "Version" and
    // its blank, and the next 5 have room for "10.2 " as well as "9.3 J". std::stod stops where
    // the number ends, so these give 10.2 and 9.3.
    static double versionOf(const std::string& file) { return std::stod(file.substr(8, 5)); }

    VorEntityPtr<VorAssembly> machine = VorEntityFactory::createAssembly("machine", 1);
};

// Four rounds: two forms of keys, each with late loading off and on. The text taken before the
// first export is the measure for what that export leaves in memory, for what its file gives, and
// for what a file written from the import gives.
TEST_F(ViewsRoad, allComesBackInBothFormsOfKeysAndAgainAfterASecondExport) {
    for (const int form : {1, 2})
        for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            machine = VorEntityFactory::createAssembly("machine", 1);
            VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, form);
            addViews(*machine);
            addViews(addPart("housing"));
            const std::string before = describeViews(*machine);
            // Two texts that both lack a thing would still be equal. These checks make sure that
            // the text tells of the planes and the drawn glyphs before it serves as the measure.
            ASSERT_THAT(before,
                        HasSubstr("from B; state 0; plane 0 0 1 0 0 1 1 0 0; plane 0 0 4 0 0 -1 1 0 0;"));
            ASSERT_THAT(before, HasSubstr("i i drawn as 0 0 0.25 0 0.25 0.5"));
            ASSERT_TRUE(write(machine));
            EXPECT_EQ(describeViews(*machine), before) << "after the export";

            for (const char* file : {"out/machine.jt", "again/machine.jt"}) {
                // Nothing left in memory may help the import, so fonts and layers have to come
                // from the file. The form of the keys is set after the restart, for this read and
                // for the export that may follow.
                restart();
                VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, form);
                importer->setLateLoadOption(late);
                const VorEntityPtr<VorHierarchy> root = read(file);
                ASSERT_TRUE(root);
                EXPECT_EQ(codes, Codes{});
                // For "out/machine.jt" the first letter is 'o', so the import is exported once
                // more, which makes the file that the next pass reads. For "again/machine.jt" the
                // condition holds without writing.
                ASSERT_TRUE(file[0] != 'o' || write(root, "again"));
                EXPECT_EQ(describeViews(static_cast<VorAssembly&>(*root)), before) << file << form << late;
                // The housing got the same views as the machine, so one text serves for both
                // nodes.
                EXPECT_EQ(describeViews(childOf(root, 0)), before) << file << form << late;
            }
            fs::remove_all(directory / "out");
            fs::remove_all(directory / "again");
        }
}

// A file may say less of them than the model knows.
TEST_F(ViewsRoad, anExportChangesNoLooks) {
    VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 2);
    auto& axis = created<VorPMIReferenceAxis>(*machine, "axis");
    // 1 / 3.0 has no exact binary form, and the nearest float is another number than the nearest
    // double. A colour that went through single precision during the export and back into the
    // model would fail the exact comparison below.
    ASSERT_TRUE(axis.setWidth(WidthMeasurementPIXELS, 2.5) && axis.setDrawStyleWidth(TextThicknessTHICK) &&
                axis.setVisibility(1) && axis.setMaterialDiffuseColour(1 / 3.0, 0, 0, 1) && write(machine));
    VorPMITextLineThickness thickness{};
    int visibility = 0;
    double c[4] = {};
    EXPECT_TRUE(axis.getDrawStyleWidth(thickness) && thickness == TextThicknessTHICK);
    EXPECT_TRUE(axis.getVisibility(visibility) && visibility == 1);
    EXPECT_TRUE(axis.getMaterialDiffuseColour(c[0], c[1], c[2], c[3]) && c[0] == 1 / 3.0);
    // The ambient colour was never set, and the export must not fill it in.
    EXPECT_FALSE(axis.getMaterialAmbientColour(c[0], c[1], c[2], c[3]));
}

TEST_F(ViewsRoad, theDefaultViewFollowsItsNode) {
    VorUnitHierarchy& part = addPart("housing");
    auto& front = created<VorPMIModelView>(part, "front");
    // The reference names the view by the nodes that lead to it, an id and a type. The list starts
    // below the machine, which is the node that keeps the reference.
    const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
    nodes->append(&part);
    VorPMIReference view, found;
    ASSERT_TRUE(view.setPath(nodes.get()) && view.setEntityId(front.getId()) && view.setEntityType(98) &&
                machine->setDefaultModelView(view) && write(machine));

    VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
    // The new name comes between the two exports, so a path kept as the old text "housing" would
    // lead nowhere in the second file.
    ASSERT_TRUE(childOf(root, 0).setName("body") && write(root, "again"));
    root = read("again/machine.jt");
    const auto& assembly = static_cast<VorAssembly&>(*root);
    ASSERT_TRUE(assembly.getDefaultModelView(found) && found.resolve(root, nullptr));
}

// By the reason alone, a file tells a view in a folder from a folder in a view.
TEST_F(ViewsRoad, viewSetsAndViewsKeepWhatTheyHoldWhateverTheReason) {
    for (const int reason : {-1, 0, 10, 20, 73}) {
        machine = VorEntityFactory::createAssembly("machine", 1);
        auto& view = created<VorPMIModelView>(*machine, "front");
        auto& set = created<VorPMIViewSet>(*machine, "set");
        // The view goes into the set and the members go into the view under the same reason, so
        // both directions stand in one file and could be mixed up.
        ASSERT_TRUE(set.addModelView(view.getId(), 98, reason));
        for (auto type : {VorEntity::VorPMINOTE, VorEntity::VorPMIDESIGNGROUP, VorEntity::VorPMICONTAINER}) {
            VorPMIEntity* member = VorEntityFactory::createPMI(type, machine);
            ASSERT_TRUE(view.addMember(member->getId(), member->getCadType(), {}, reason));
        }
        ASSERT_TRUE(write(machine));
        const VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
        int views = 0, members = 0;
        // Counts from both holders: the set must still have its 1 view and the view its 3 members.
        // A link read in the wrong direction would upset these numbers.
        EXPECT_TRUE(named<VorPMIViewSet>(root, "set").numModelViews(views) && views == 1) << reason;
        EXPECT_TRUE(named<VorPMIModelView>(root, "front").numMembers(members) && members == 3) << reason;
    }
}

TEST_F(ViewsRoad, anImportedSectionGoesOnSparingItsComponents) {
    addViews(*machine);
    ASSERT_TRUE(write(machine));
    VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
    auto& section = named<VorPMISection>(root, "A-A");
    // The new reference is added before the one at index 0 goes. Component 6 alone may be left in
    // the second file, beside curve 8, which wasn't touched.
    ASSERT_TRUE(section.addComponentReference(6, {}) && section.unsetComponentReference(0));
    ASSERT_TRUE(write(root, "again"));
    root = read("again/machine.jt");
    EXPECT_THAT(describeViews(static_cast<VorAssembly&>(*root)), HasSubstr("state 1; component 6; curve 8;"));
}

TEST_F(ViewsRoad, listsThatWereReadCanBeEditedAndWrittenAgain) {
    VorPMIParameterDimension* parameter = nullptr;
    VorPMIParameterFitDesignation* fit = nullptr;
    addViews(*machine);
    machine->setValidationVersion(1, 0);
    auto& hole = created<VorPMICalloutDimension>(*machine, "hole");
    auto& fits = created<VorPMICalloutFitDesignation>(*machine, "fits");
    auto& front = named<VorPMIModelView>(machine, "front");
    // n marks the entries: 1 and then 2 for the dimensions, points and fits. The attributes have
    // brackets in the key and a line break in the value, which have to come through the file as
    // they are.
    for (const double n : {1, 2}) {
        ASSERT_TRUE(hole.addParameterDimension(parameter) && parameter->setValue(n, Visible));
        ASSERT_TRUE(front.addValidationPoint(n, 0, 0, 0, 0, 0));
        ASSERT_TRUE(fits.addParameterFitDesignation(fit) && fit->setValue(n, Visible));
        ASSERT_TRUE(front.addGeneralAttribute(n == 1 ? "Hole[0]" : "Hole[1]", "two\nlines", "", "",
                                              MeasureEnumNONE, DataTypeSTRING, 0, Visible));
    }
    // Index 1 is "Hole[1]", so the list value hangs on the attribute that outlives the edit below.
    ASSERT_TRUE(front.addGeneralAttributeListValue(1, "listed", Visible) &&
                front.addValidationCount(VorPMIModelView::Table, 3) && front.addValidationString("checked"));
    ASSERT_TRUE(write(machine));

    VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
    auto& readHole = named<VorPMICalloutDimension>(root, "hole");
    auto& readFront = named<VorPMIModelView>(root, "front");
    // From 1, 2 the first goes and 3 comes in at the end, which leaves 2, 3. The check after the
    // second import expects this as 2 + i.
    ASSERT_TRUE(readHole.unsetParameterDimension(0) && readHole.addParameterDimension(parameter) &&
                parameter->setValue(3, Visible));
    ASSERT_TRUE(named<VorPMICalloutFitDesignation>(root, "fits").unsetParameterFitDesignation(0));
    // Attribute 1 moves down to index 0 once the first is gone. The new point gets index 2, after
    // the two that were read, and is known by its last number, 6.
    ASSERT_TRUE(readFront.unsetGeneralAttribute(0) && readFront.addValidationPoint(0, 0, 0, 0, 0, 6) &&
                readFront.unsetStyle());
    ASSERT_TRUE(named<VorPMIRegion>(root, "region").unsetArea(0) &&
                named<VorPMIRegion>(root, "region").unsetFace(1));
    ASSERT_TRUE(named<VorPMISection>(root, "B-B").unsetDerivesFromCuttingPlaneSymbol());
    auto& slab = named<VorPMISectionGroup>(root, "B-B");
    const double x[] = {1, 0, 0}, y[] = {0, 1, 0};
    // A plane takes its place first and its direction second. Plane 0 faces along x and plane 1
    // along y, so they do intersect, and each gets the other's direction as its axis, at right
    // angles to its own.
    ASSERT_TRUE(slab.setGeometryType(SectionGroupGeometryINTERSECTINGPLANES, Visible) &&
                slab.addPlane(x, x, Visible) && slab.addPlane(y, y, Visible) &&
                slab.setPlaneReferenceAxis(0, y, Visible) && slab.setPlaneReferenceAxis(1, x, Visible));
    auto& point = named<VorPMIReferencePoint>(root, "point");
    ASSERT_TRUE(point.unsetLayer() && point.setDrawStyleWidth(TextThicknessNORMAL) && point.setVisibility(0));
    auto& axis = named<VorPMIReferenceAxis>(root, "axis");
    ASSERT_TRUE(axis.unsetEndArrow() && axis.unsetWidth() && axis.setDrawStyleWidth(TextThicknessTHICK));
    ASSERT_TRUE(named<VorPMIReferencePlane>(root, "plane").unsetVisibility());
    // Taken after the last edit and before the export, because the second import is compared with
    // the edited model and no longer with the first file.
    const std::string edited = describeViews(static_cast<VorAssembly&>(*root));
    ASSERT_THAT(edited, HasSubstr("curve 21; face 30;\n"));
    ASSERT_TRUE(write(root, "again"));

    root = read("again/machine.jt");
    EXPECT_EQ(describeViews(static_cast<VorAssembly&>(*root)), edited);
    double value = 0, other = 0;
    for (const int i : {0, 1})
        EXPECT_TRUE(named<VorPMICalloutDimension>(root, "hole").getParameterDimension(i, parameter) &&
                    parameter->getValue(value) && value == 2 + i);
    EXPECT_TRUE(named<VorPMICalloutFitDesignation>(root, "fits").getParameterFitDesignation(0, fit) &&
                fit->getValue(value) && value == 2);
    const auto& view = named<VorPMIModelView>(root, "front");
    int number = 0;
    VorString text;
    EXPECT_TRUE(view.numGeneralAttributes(number) && number == 1 &&
                view.getGeneralAttributeListValue(0, 0, text) && text == "listed");
    EXPECT_TRUE(view.getAttrProperty("Hole[1]", text, number) && text == "two\nlines");
    EXPECT_TRUE(view.getValidationCount(VorPMIModelView::Table, number) && number == 3 &&
                view.getValidationString(text) && text == "checked");
    EXPECT_TRUE(view.getValidationPoint(2, other, other, other, other, other, value) && value == 6);
}

// Ids may come from elsewhere: twice, below 0, or as -1 for none at all.
TEST_F(ViewsRoad, whatAFileNamesByIdKeepsToItsOwnWhateverIdTheHostChose) {
    // With 9, both views and both symbols have 9, and the slab and the box have 10. With -7 these
    // are -7 and -6. With -1 the slab and the box would have 0, but the slab then gets -1 as well,
    // so it has no id to be named by.
    for (const int id : {9, -1, -7}) {
        SCOPED_TRACE(id);
        machine = VorEntityFactory::createAssembly("machine", 1);
        const double low[] = {0, 0, 1}, high[] = {0, 0, 4}, up[] = {0, 0, 1};
        auto &front = created<VorPMIModelView>(*machine, "front"),
             &back = created<VorPMIModelView>(*machine, "back");
        auto &symbol = created<VorPMICuttingPlaneSymbol>(*machine, "A"),
             &twin = created<VorPMICuttingPlaneSymbol>(*machine, "B");
        for (auto* each : {&symbol, &twin}) {
            // Each section is tied to its symbol as an object, before the ids are set. Later both
            // symbols have one id, and a link that went by the id alone would give both sections
            // the same symbol.
            each->setCuttingPlaneSymbol(CutterTypePLANE, Visible);
            created<VorPMISection>(*machine, each == &symbol ? "A-A" : "B-B")
                .setDerivesFromCuttingPlaneSymbol(each, Visible);
        }
        auto& slab = created<VorPMISectionGroup>(*machine, "slab");
        slab.setGeometryType(SectionGroupGeometryPARALLELPLANES, Visible);
        for (const double* place : {low, high}) slab.addPlane(place, up, Visible);
        VorPMIModelViewList& order = *VorEntityFactory::createModelViewList(machine);
        for (VorPMIModelView* view : {&front, &back}) order.addMember(view);
        auto& box = created<VorPMIContainer>(*machine, "box");
        for (VorPMIEntity* entity : std::initializer_list<VorPMIEntity*>{&front, &back, &symbol, &twin})
            entity->setId(id);
        for (VorPMIEntity* entity : std::initializer_list<VorPMIEntity*>{&slab, &box}) entity->setId(id + 1);
        if (id == -1) slab.setId(id);
        // This link goes by number, so it has to wait until the slab has its final id.
        back.addMember(slab.getId(), slab.getCadType());
        ASSERT_TRUE(write(machine));

        const VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
        auto& node = static_cast<VorUnitHierarchy&>(*root);
        for (const auto& [section, from] : {std::pair{"A-A", "A"}, {"B-B", "B"}}) {
            VorPMICuttingPlaneSymbol* found = nullptr;
            // A failed call leaves found at null, which the comparison of addresses catches as
            // well.
            named<VorPMISection>(root, section).getDerivesFromCuttingPlaneSymbol(found);
            EXPECT_EQ(found, &named<VorPMICuttingPlaneSymbol>(root, from));
        }
        VorPMIModelViewList* list = nullptr;
        ASSERT_TRUE(node.GetPMIModelViewList(0, list));
        for (const int i : {0, 1}) {
            VorPMIEntity* view = nullptr;
            EXPECT_TRUE(list->getMember(i, view) &&
                        view == &named<VorPMIModelView>(root, i ? "back" : "front"));
        }
        int shown = 0, type = 0, planes = 0;
        VorString path;
        const auto& group = named<VorPMISectionGroup>(root, "slab");
        EXPECT_TRUE(group.numPlanes(planes) && planes == 2);
        EXPECT_TRUE(named<VorPMIModelView>(root, "back").getMember(0, shown, type, path));
        // The number itself may change on the way, so it is compared with the id that the slab has
        // after the import.
        EXPECT_TRUE(id == -1 || shown == group.getId()) << shown;
    }
}

TEST_F(ViewsRoad, aLoneValidationPointOrOriginComesBack) {
    machine->setValidationVersion(1, 0);
    auto& view = created<VorPMIModelView>(*machine, "front");
    ASSERT_TRUE(view.addValidationPoint(1, 2, 3, 4, 5, 6) &&
                view.addValidationOrigin(VorPMIModelView::AssociatedOrigin, 7, 8, 9) && write(machine));
    const VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
    const auto& back = named<VorPMIModelView>(root, "front");
    double v[9] = {};
    EXPECT_TRUE(back.getValidationPoint(0, v[0], v[1], v[2], v[3], v[4], v[5]));
    EXPECT_TRUE(back.getValidationOrigin(VorPMIModelView::AssociatedOrigin, 0, v[6], v[7], v[8]));
    EXPECT_THAT(v, testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9));
}

TEST_F(ViewsRoad, whatAFileSaysTwiceFollowsAnEdit) {
    VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 2);
    addViews(*machine);
    ASSERT_TRUE(write(machine));
    VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
    const auto textOf = [&](const char* name, const char* key) {
        VorString text;
        int hidden = 0;
        return named<VorPMIGenericEntity>(root, name).getAttrProperty(key, text, hidden) ? quill::utf8(text)
                                                                                         : "none";
    };
    ASSERT_EQ(textOf("A-A", "CLIP_HATCH_SPACING_ANGLE_DIR"), "1 0 1 0 0");
    auto& axis = named<VorPMIReferenceAxis>(root, "axis");
    // Each edit touches something that the file also says as a text property. Those texts came in
    // with the entities, so an export that passed them on unchanged would contradict the edit.
    ASSERT_TRUE(axis.setName("spindle") &&
                axis.addGeneralAttribute("rpm", "900", "", "", MeasureEnumNONE, DataTypeSTRING, 0, Visible));
    ASSERT_TRUE(named<VorPMISection>(root, "A-A").unsetDerivesFromCuttingPlaneSymbol() &&
                write(root, "again"));
    root = read("again/machine.jt");
    EXPECT_EQ(textOf("spindle", "QUILL MULTICAD NAME"), "spindle");
    // The lengths stand before the texts: 3 for "rpm" and 9 for "VorSTRING".
    EXPECT_THAT(textOf("spindle", "QUILL MULTICAD CUSTOM PROPERTY TYPES"), HasSubstr("3:rpm:9:VorSTRING:"));
    EXPECT_EQ(textOf("A-A", "CLIP_HATCH_SPACING_ANGLE_DIR"), "none");
}

// Or a set of the host's under that name would silently get the file's glyphs in place of its own.
TEST_F(ViewsRoad, aSetThatIsReadAlongWithWiresIsInTheTable) {
    {
        // The handles to the brep and its points end with this block, before restart() shuts the
        // library down.
        auto& part = static_cast<VorPart&>(addPart("wires"));
        const VorEntityPtr<VorBrep> brep = VorEntityFactory::createBrep();
        const VorEntityPtr<VorPoint> from = VorEntityFactory::createPoint(0, 0, 0),
                                     to = VorEntityFactory::createPoint(1, 0, 0);
        VorWire* wire = VorEntityFactory::createWire(1);
        wire->setCurve(VorEntityFactory::createLineCurve(from, to));
        brep->addChild(wire);
        part.setUnits(VorMILLIMETERS);
        part.setBrep(brep.get());
        addNoteIn(part, glyphSet("Set"));
    }
    exporter->setExportOption(X::VorTESS_AND_BREP);
    ASSERT_TRUE(write(machine));
    restart();
    // No notes are asked for, so the set can come in with the wires alone. It has to enter the
    // table all the same, where its name then counts as taken.
    importer->setPMILoadOption(I::VorNONE);
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    ASSERT_TRUE(read("out/machine.jt"));
    int font = 0;
    EXPECT_FALSE(VorPMIGlyphSetTable::addGlyphSet("Set", 0, nullptr, nullptr, font));
}

TEST_F(ViewsRoad, eachFileHasAVersionThatHoldsItsContent) {
    const double points[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    // Three kinds of parts, two of each, and the machine make the 7 files counted below. The
    // second of a kind needs the right version no less than the first.
    for (const char* twin : {"1", "2"}) {
        addNoteIn(addPart((std::string("glyphs") + twin).c_str()), glyphSet("Set"));
        created<VorPMIReferenceCylinder>(addPart((std::string("cylinder") + twin).c_str()), "c")
            .setCylinderPoints(3, points);
        VorUnitHierarchy& part = addPart((std::string("container") + twin).c_str());
        const VorPMINote& note = created<VorPMINote>(part, "note");
        created<VorPMIContainer>(part, "container").addEntity(note.getId(), note.getCadType());
    }
    for (const char* folder : {"out", "again"}) {
        ASSERT_TRUE(write(machine, folder));
        const Files written = files(folder);
        EXPECT_EQ(written.size(), 7u);
        // The files with a container need at least 10.2, those with glyphs or a cylinder 9.3. For
        // the machine's own file 0 lets any version pass.
        for (const auto& [name, bytes] : written)
            EXPECT_GE(versionOf(bytes), name == "machine.jt"                  ? 0
                                        : name.find("container") != name.npos ? 10.2
                                                                              : 9.3)
                << name;
    }
}

TEST_F(ViewsRoad, aSetThatClashesGetsANameOfItsOwn) {
    addNoteIn(*machine, glyphSet("Set", 0.5));
    const std::string before = describeViews(*machine);
    ASSERT_TRUE(write(machine));
    // With 0.5 the host's set equals the one in the file and both share it, which leaves "First"
    // and "Set". With 0.25 the glyphs differ under one name, so the file's set comes in as a third
    // one and a fault is reported.
    for (const double height : {0.5, 0.25}) {
        restart();
        const VorEntityPtr<VorAssembly> own = VorEntityFactory::createAssembly("own", 1);
        glyphSet("First");
        addNoteIn(*own, glyphSet("Set", height));
        const std::string ownBefore = describeViews(*own);
        VorEntityPtr<VorHierarchy> root = read("out/machine.jt");
        root = read("out/machine.jt"); // it shares the name with the first
        int sets = 0;
        VorPMIGlyphSetTable::numGlyphSets(sets);
        EXPECT_EQ(sets, height == 0.5 ? 2 : 3);
        EXPECT_EQ(codes, height == 0.5 ? Codes{} : Codes{VorFault::VorPMI_GLYPHSET_FAULT});
        // The imported note keeps the glyphs of its file and the host's note its own, whichever
        // set has the name.
        EXPECT_EQ(describeViews(static_cast<VorAssembly&>(*root)), before);
        EXPECT_EQ(describeViews(*own), ownBefore);
    }
}

} // namespace
