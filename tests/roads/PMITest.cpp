/*
 * Sends PMI through an export and an import and compares the text that describePMI gives for the
 * nodes before and after. PMIRoad holds a car, a shortcut to its body and thereAndBack(), which
 * writes the car, puts the fault codes of the export aside and reads the file again. The helpers
 * newPMI, refer and addPMI fill the nodes. With late loading the PMI stays in the file until it is
 * first asked for, so several cases act between the read and the first look at a node.
 */
#include "content/PMI.h"
#include "Models.h"
#include "Road.h"

#include <quill/core/environment/ExportState.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/tarn/base/text/UCS2Converter.h>
#include <quill/tarn/pmi/PMIDataManager.h>

using namespace content;
using namespace quill::pmi;

namespace {

class PMIRoad : public RoadTest {
  protected:
    using E = VorEntity;

    static VorUnitHierarchy& unit(VorHierarchy* node) { return static_cast<VorUnitHierarchy&>(*node); }
    static VorUnitHierarchy& bodyOf(VorHierarchy* root) {
        return unit(static_cast<VorAssembly*>(root)->child(2));
    }
    // Throws instead of returning null, so a missing entity ends the test with a message and
    // callers can use the reference at once.
    static _VorPMIEntityImpl& first(VorUnitHierarchy& node, E::TypeID type) {
        VorPMIEntity* entity = nullptr;
        if (!node.getPMI(0, entity, type)) throw std::runtime_error("no such PMI");
        return *entity->getImpl();
    }
    // The result is empty if the node has no such property.
    static std::string hintOf(VorHierarchy& node) {
        VorProperty* hint = nullptr;
        VorString key, text;
        if (node.getProp("JT_PMI_CONTENT_HINT", hint)) hint->getInternal(key, text);
        return quill::utf8(text);
    }
    /// From the car down to its body
    VorString pathToBody() const {
        VorReference reference;
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        // The list starts below the root; the car itself isn't part of a path.
        nodes->append(&body);
        reference.setPath(nodes);
        VorString path;
        reference.getPath(path);
        return path;
    }
    static VorHierarchy* wheelOf(VorHierarchy* root) {
        return static_cast<VorAssembly*>(static_cast<VorAssembly*>(root)->child(0))->child(0);
    }
    /// To a face of a wheel on the second axle
    bool leadToWheel(VorPMIReference& face) const {
        // wheelOf() takes the wheel from under the first axle while the path goes through the
        // second. This works because both axles are places of one node and so share their wheels.
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(car->child(1));
        nodes->append(wheelOf(car));
        return face.setPath(nodes) && face.setEntityId(5) && face.setEntityType(endFace);
    }
    /// The node that the first leader of the model's first note leads to
    static VorHierarchy* endOfLeader(VorHierarchy& root) {
        // Follows the first face of leader 0. A path that doesn't resolve gives null, so that the
        // caller's comparison fails instead of this function.
        const auto& note = static_cast<VorPMINote&>(*first(unit(&root), E::VorPMINOTE).getEntity());
        VorPMIReference face, second;
        EXPECT_TRUE(note.getLeaderReference(0, face, second));
        return face.resolve(&root, nullptr) ? End(face).unitFrom(unit(&root)) : nullptr;
    }
    // The codes of the export are copied before the read brings its own. A failed write is
    // recorded but doesn't keep the read from being tried.
    VorEntityPtr<VorHierarchy> thereAndBack(const std::string& below = "out") {
        EXPECT_TRUE(write(car, below));
        exportCodes = codes;
        return read(below + "/car.jt");
    }

    // The car has to be declared before body, which is initialised from it and refers into the
    // tree that it owns.
    const VorEntityPtr<VorAssembly> car = models::car();
    VorUnitHierarchy& body = bodyOf(car);
    Codes exportCodes;
};

TEST_F(PMIRoad, allComesBackAtOnceOrLateWithSectionsWholeOrBrokenUp) {
    addPMI(*car);
    addPMI(body);
    // Car and body get the same PMI, so one description serves for both nodes.
    const std::string before = describePMI(body);
    exporter->setExportOption(X::VorJT_VERSION_102);
    for (int compression : {0, 1})
        for (auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            VorEnvironment::setOption(VorEnvironment::VorPMI_SECTION_GROUP_COMPRESSION_ENABLED, compression);
            importer->setLateLoadOption(late);
            const auto back = thereAndBack();
            ASSERT_TRUE(back);
            EXPECT_EQ(exportCodes, Codes());
            EXPECT_EQ(codes, Codes());
            for (VorUnitHierarchy* node : {&unit(back), &bodyOf(back)}) {
                // The data manager is missing as long as the PMI is still in the file. This has to
                // be checked before describePMI, which asks for the PMI and thereby loads it.
                EXPECT_EQ(!_VorUnitHierarchy::cast(node)->get_VorPMIDataManager(),
                          late == I::VorLATE_LOAD_ON);
                EXPECT_EQ(describePMI(*node), before);
            }
            // The export must also leave the host's own model as it was, in each of the four
            // combinations.
            EXPECT_EQ(describePMI(body), before);
        }
    EXPECT_EQ(hintOf(body), "CuttingPlane,VisiblePMI,ModelViews,DesignGroups,UserAttribute");
}

TEST_F(PMIRoad, whatWasLeftInTheFileCountsForNewIdsAndForTheNextExport) {
    addPMI(*car);
    addPMI(body);
    exporter->setExportOption(X::VorJT_VERSION_95);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = thereAndBack();
    // The ids agree only if the new note counts on from those that are still in the file. The PMI
    // of the car itself isn't touched before the write, which therefore has to fetch it from the
    // file that it replaces.
    EXPECT_EQ(newPMI(bodyOf(back), E::VorPMINOTE).id(), newPMI(body, E::VorPMINOTE).id());
    ASSERT_TRUE(write(back)); // over the very files
    const auto again = read("out/car.jt");
    EXPECT_EQ(describePMI(unit(again)), describePMI(*car));
    EXPECT_EQ(describePMI(bodyOf(again)), describePMI(body));
}

TEST_F(PMIRoad, anExportCanBeRepeatedByteForByte) {
    addPMI(body);
    static_cast<VorPMIReferencePoint*>(newPMI(body, E::VorPMIREFERENCEPOINT).getEntity())->setLayer(3);
    // One model goes to two directories, so whatever depends on the run, such as an order by
    // address, would show as a difference.
    ASSERT_TRUE(write(car, "first") && write(car, "again"));
    EXPECT_TRUE(files("again") == files("first"));
}

TEST_F(PMIRoad, aDeletedEntityLeavesNothingForTheNextOneOfItsId) {
    addPMI(body);
    const auto back = thereAndBack();
    // The same edits are made on the model in memory and on the one read back. The new design
    // group follows directly on a deleted one, so anything still kept under the old id would turn
    // up in it.
    for (VorUnitHierarchy* node : {&body, &bodyOf(back)}) {
        for (auto type : {E::VorPMIDESIGNGROUP, E::VorPMICOMPOSITEFEATURECONTROLFRAME, E::VorPMIMODELVIEW})
            ASSERT_TRUE(node->deletePMI(0, type));
        newPMI(*node, E::VorPMIDESIGNGROUP);
        first(*node, E::VorPMIDIMENSION).setId(500);
        VorEntityFactory::getLayerManager()->createLayer(12)->remove(first(*node, E::VorPMINOTE).getEntity());
    }
    ASSERT_TRUE(write(back, "second"));
    const auto again = read("second/car.jt");
    std::string expected = describePMI(body);
    // The text 'front, back ' has 12 characters and 13 takes two more, so ' 11' starts at offset
    // 14. Erasing three characters leaves 'front, back 13'. The model in memory still lists the
    // deleted view, the file doesn't.
    expected.erase(expected.find("front, back 13 11") + 14, 3); // the list has lost its deleted view
    EXPECT_EQ(describePMI(bodyOf(again)), expected);
}

TEST_F(PMIRoad, theImporterChoosesWhosePMIItReads) {
    addPMI(*car);
    addPMI(body);
    // The file is written once with PMI on both nodes, so the differences below come from the load
    // option alone.
    ASSERT_TRUE(write(car));
    for (const auto& [option, ofAssembly, ofPart] : {std::tuple{I::VorNONE, false, false},
                                                     {I::VorPART_ONLY, false, true},
                                                     {I::VorASM_ONLY, true, false}}) {
        importer->setPMILoadOption(option);
        const auto back = read("out/car.jt");
        EXPECT_EQ(unit(back).numPMI(E::VorPMIENTITY) > 0, ofAssembly);
        EXPECT_EQ(bodyOf(back).numPMI(E::VorPMIENTITY) > 0, ofPart);
    }
}

TEST_F(PMIRoad, aNodeThatIsPlacedTwiceHasItsPMIOnce) {
    VorUnitHierarchy& axle = unit(car->child(0));
    addPMI(axle);
    addPMI(unit(static_cast<VorAssembly&>(axle).child(0)));
    // The axle and its child have the same PMI, so one description serves for both. PMI that was
    // added once for each place would show up as extra lines.
    for (auto structure : {X::VorPER_PART, X::VorMONOLITHIC, X::VorFULL_SHATTER}) {
        exporter->setExportOption(structure);
        const auto back = thereAndBack();
        auto& found = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*back).child(0));
        EXPECT_EQ(describePMI(found), describePMI(axle));
        EXPECT_EQ(describePMI(unit(found.child(0))), describePMI(axle));
    }
}

// The body has a note with the id that a plane of the car's group gets in the file.
TEST_F(PMIRoad, anIdInAnotherNodeIsNotTakenForOneOfThis) {
    auto& view = newPMI(*car, E::VorPMIMODELVIEW);
    const int groupId = newSectionGroup(*car, 2, "IntersectingPlanes").id();
    int reason = 10;
    // The references go to the body under the group's own id and the one after it. The id alone
    // would fit the car's PMI as well; the path is what says that the body is meant.
    for (int id : {groupId, groupId + 1})
        ASSERT_TRUE(view.addReference(id, endGeneric, pathToBody(), reason));
    const auto back = thereAndBack();
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describePMI(unit(back)), describePMI(*car));
    // The far end of a view's reference is in source, whereas the notes further down have it in
    // destination.
    EXPECT_EQ(first(unit(back), E::VorPMIMODELVIEW).referenceList(0)[0]->source.unitFrom(unit(back)),
              &bodyOf(back));
}

TEST_F(PMIRoad, containersStayWholeInEveryFileOfAnAutomaticVersion) {
    for (VorUnitHierarchy* node : {&unit(static_cast<VorAssembly*>(car->child(0))->child(0)), &body}) {
        // The two containers hold each other, so whatever follows members has to stop at a
        // container that it has already met.
        auto &outer = newPMI(*node, E::VorPMICONTAINER), &inner = newPMI(*node, E::VorPMICONTAINER);
        refer(outer, inner);
        refer(inner, outer);
        refer(inner, 5, endFace);
        refer(newPMI(*node, E::VorPMINOTE), outer);
        // A container without members has to come back too, along with the view's reference to it.
        auto& empty = newPMI(*node, E::VorPMICONTAINER);
        empty.setName("for later");
        refer(newPMI(*node, E::VorPMIMODELVIEW), empty);
    }
    int reason = -1;
    // Id 2 is the body's inner container, the second PMI that was made there.
    newPMI(*car, E::VorPMIMODELVIEW).addReference(2, endContainer, pathToBody(), reason);
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    // The second pass writes the same car again, so it would also notice if the first export had
    // changed it.
    for (int time : {1, 2}) {
        const auto back = thereAndBack(std::to_string(time));
        EXPECT_EQ(exportCodes, Codes());
        EXPECT_EQ(describePMI(bodyOf(back)), describePMI(body));
        EXPECT_EQ(describePMI(unit(back)), describePMI(*car));
    }
}

TEST_F(PMIRoad, olderVersionsGetTheMembersOfAContainer) {
    // The container has id 1, which is missing from the expected text: note 2 has its faces 5 and
    // 6 instead, and view 3 is left without references. Of the car's two views one refers to the
    // container and the other to id 77, which nothing in the body has. The four codes cover all
    // this.
    auto &faces = newPMI(body, E::VorPMICONTAINER), &note = newPMI(body, E::VorPMINOTE);
    for (int face : {5, 6}) refer(faces, face, endFace);
    refer(note, faces);
    refer(newPMI(body, E::VorPMIMODELVIEW), faces);
    int reason = -1;
    for (int id : {faces.id(), 77})
        newPMI(*car, E::VorPMIMODELVIEW).addReference(id, endContainer, pathToBody(), reason);
    exporter->setExportOption(X::VorJT_VERSION_101);
    const auto back = thereAndBack();
    EXPECT_EQ(exportCodes, (Codes{VorFault::VorPMI_CONTAINER_FAULT, VorFault::VorPMI_CONTAINER_FAULT,
                                  VorFault::VorPMI_FAULT, VorFault::VorPMI_FAULT}));
    EXPECT_EQ(describePMI(bodyOf(back)),
              "136 #2 Note2 0:2/40>5 49 10 0:2/40>6 49 10 in 1PMI\n148 #3 ModelView3\n2 associations\n");
}

TEST_F(PMIRoad, olderVersionsGetWhatIsInTheContainersOfOtherNodesAndOfContainers) {
    auto& axle = static_cast<VorAssembly&>(*car->child(0));
    auto &outer = newPMI(axle, E::VorPMICONTAINER), &inner = newPMI(axle, E::VorPMICONTAINER),
         &note = newPMI(axle, E::VorPMINOTE);
    // Collecting the members has to end although outer leads back to itself through inner.
    refer(outer, inner);
    refer(inner, outer);
    refer(inner, note);
    const auto pathFrom = [&](VorHierarchy* first, VorHierarchy* second) {
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : {first, second})
            if (node) nodes->append(node);
        VorReference reference;
        VorString path;
        reference.setPath(nodes);
        reference.getPath(path);
        return path;
    };
    VorHierarchy *wheel = axle.child(0), *second = car->child(1);
    int reason = reasonContains;
    newPMI(unit(wheel), E::VorPMINOTE).setId(3);
    // This member is in another node, one level below the container, so the container refers to it
    // by a path that starts at the axle.
    inner.addReference(3, endNote, pathFrom(wheel, nullptr), reason);
    auto &view = newPMI(*car, E::VorPMIMODELVIEW), &twin = newPMI(*car, E::VorPMIMODELVIEW);
    reason = reasonShows;
    // The view reaches the container through the second axle, so that path has to be put in front
    // of the members' own. The axle's note is then found under second, and the wheel's under
    // second and wheel.
    view.addReference(outer.id(), endContainer, pathFrom(second, nullptr), reason);

    exporter->setExportOption(X::VorJT_VERSION_95);
    const auto back = thereAndBack();
    EXPECT_EQ(exportCodes, Codes());
    // The twin gets its references after the export and so has none in the file. It spells out
    // what the first view should have after the read.
    twin.addReference(note.id(), endNote, pathFrom(second, nullptr), reason);
    twin.addReference(3, endNote, pathFrom(second, wheel), reason);
    const auto shownBy = [](_VorPMIEntityImpl& view) {
        std::string shown;
        for (const auto* record : view.referenceList(0)) shown += describePMIEnd(record->source) + "\n";
        return shown;
    };
    EXPECT_EQ(shownBy(first(unit(back), E::VorPMIMODELVIEW)), shownBy(twin));
}

// Hosts may take ids from elsewhere, where each class counts for itself.
TEST_F(PMIRoad, whatSharesItsIdWithAnotherKeepsItsReferencesAndPlanes) {
    refer(newPMI(body, E::VorPMITABLE), 1, endFace);
    newPMI(body, E::VorPMIFASTENER);
    refer(newPMI(body, E::VorPMIREGION), 2, endFace, {0});
    refer(newPMI(body, E::VorPMICONTAINER), 3, endFace);
    for (const char* type : {"Corner", "Box"})
        refer(newSectionGroup(body, *type == 'C' ? 3 : 6, type), 4, endNode);
    // All six entities get id 1. The region, the corner and the box must each give way, which
    // makes three codes, and they come back as 7, 8 and 9. The loops below give the model in
    // memory the same ids before the two are compared.
    for (int i = 0; i < 6; ++i) {
        VorPMIEntity* entity = nullptr;
        ASSERT_TRUE(body.getPMI(i, entity, E::VorPMIENTITY));
        entity->setId(1);
    }
    const auto back = thereAndBack();
    EXPECT_EQ(exportCodes, Codes(3, VorFault::VorPMI_FAULT));
    int id = 6; // the highest so far: the region and the groups come back behind it
    for (auto type : {E::VorPMIREGION, E::VorPMISECTIONGROUP})
        for (int i = 0; i < body.numPMI(type); ++i) {
            VorPMIEntity* entity = nullptr;
            ASSERT_TRUE(body.getPMI(i, entity, type));
            if (entity->getId() == 1) entity->setId(++id);
        }
    EXPECT_EQ(describePMI(bodyOf(back)), describePMI(body));
}

TEST_F(PMIRoad, aReferenceToAnIdThatTwoHaveIsReported) {
    // Two notes with one id are written without a report. It takes a reference to that id, which
    // could mean either of them, to cause one.
    auto& view = newPMI(body, E::VorPMIMODELVIEW);
    newPMI(body, E::VorPMINOTE).setId(7);
    newPMI(body, E::VorPMINOTE).setId(7);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    refer(view, 7, endNote);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT});
}

// A row has the number of planes, the type that the host set and the type that is expected. Two
// planes called Corner become IntersectingPlanes, six become Box, and two without a type become
// ParallelPlanes. For Box with three planes or none the group is left out. Every row reports one
// fault.
TEST_F(PMIRoad, aSectionGroupIsCorrectedOrLeftOut) {
    for (const auto& [planes, given, written] :
         {std::tuple<int, const char*, const char*>{2, nullptr, "ParallelPlanes"},
          {2, "Corner", "IntersectingPlanes"},
          {6, "Corner", "Box"},
          {3, "Box", nullptr},
          {0, "Box", nullptr}}) {
        const Messages errors(VorInfo::VorERROR);
        auto& group = newSectionGroup(body, planes, given);
        const auto back = thereAndBack();
        EXPECT_EQ(exportCodes, Codes{VorFault::VorPMI_FAULT});
        EXPECT_EQ(describePMI(bodyOf(back)), written ? describePMI(body) : "");
        // The correction is made in the host's own group as well, which is why body is described
        // after the export. A group that was left out keeps the type it had.
        EXPECT_EQ(*group.lookup("CLIP_GEOMETRY_TYPE"), written ? written : given);
        // Otherwise the next row would find two groups, and the rows that expect no PMI would
        // fail.
        body.deletePMI(group.getEntity());
    }
}

TEST_F(PMIRoad, eachPlaneKeepsItsOwnHatchingThroughASecondExport) {
    auto& group = newSectionGroup(body, 2, "IntersectingPlanes");
    // The axes differ between the planes while the angle is set once for both.
    group.setKeyValue("CLIP_HATCH_REF_AXIS[0]", 0.0, 1.0, 0.0, visible);
    group.setKeyValue("CLIP_HATCH_REF_AXIS[1]", 0.0, 0.0, 1.0, visible);
    group.setKeyValue("CLIP_HATCH_ANGLE", 0.5, visible);
    const auto back = thereAndBack();
    PMIDataManager core;
    IContainerInfo containers;
    // Exports the loaded PMI a second time, into memory, to look at the written property itself.
    // This needs PMI that has been read: with late loading the manager would still be null here.
    exportPMIData(*_VorUnitHierarchy::cast(&bodyOf(back))->get_VorPMIDataManager(), {}, core, containers,
                  nullptr);
    // Entry 1 is the second plane, with spacing 1, angle 0.5 and direction 0 0 1. If it had taken
    // over the first plane's axis, the text would end in 0 1 0.
    EXPECT_EQ(core.pmiDataGenericArray().at(1).getProperty("CLIP_HATCH_SPACING_ANGLE_DIR")->text(),
              "1 0.5 0 0 1");
}

TEST_F(PMIRoad, aNodeWithNothingButPMIIsNeitherEmptyNorReducedAway) {
    const VorEntityPtr<VorAssembly> root = VorEntityFactory::createAssembly("root", 1);
    VorPart* only = VorEntityFactory::createPart("only", 1);
    root->addChild(only);
    // The root has a single child and neither node has geometry, so PMI is all that can keep them
    // from being reduced or skipped. The custom structure goes with the file names that the loop
    // sets.
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    exporter->setExportOption(X::VorDEGEN_OUTPUT_SKIP_ON);
    exporter->setExportOption(X::VorCUSTOM);
    for (VorUnitHierarchy* node : {&unit(root), &unit(only)}) {
        node->setJtFilename(node->name() + ".jt");
        newPMI(*node, E::VorPMINOTE);
    }
    ASSERT_TRUE(write(root));
    const auto back = read("out/root.jt");
    ASSERT_TRUE(back && back->isOfType(E::VorASSEMBLY));
    EXPECT_EQ(unit(back).numPMI(E::VorPMINOTE), 1);
    EXPECT_EQ(unit(static_cast<VorAssembly&>(*back).child(0)).numPMI(E::VorPMINOTE), 1);
}

TEST_F(PMIRoad, referenceGeometryFindsItsSetsAndItsLayerAgain) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    VorPMIEntity* plane = newPMI(*car, E::VorPMIREFERENCEPLANE).getEntity();
    VorEntityFactory::getLayerManager()->createLayer(4)->add(plane);
    // The comma in the first name is there to be escaped: the names come back as one list with
    // commas between them, and a plain 'a,b,c' would read as three sets.
    for (const char* name : {"a,b", "c"}) ASSERT_TRUE(sets.createReferenceSet(car, name)->add(plane));
    // A set of the car refuses PMI that belongs to another node.
    EXPECT_FALSE(sets.getReferenceSet(0, car)->add(newPMI(body, E::VorPMIREFERENCEPLANE).getEntity()));
    const auto back = thereAndBack();
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describePMI(unit(back)), describePMI(*car));
    EXPECT_EQ(quill::referenceSetNames(*first(unit(back), E::VorPMIREFERENCEPLANE).getEntity()), "a\\,b,c");
    // Deleting the entity has to take it out of its sets as well.
    car->deletePMI(plane);
    EXPECT_EQ(sets.getReferenceSet(0, car)->numMembers(), 0);
}

TEST_F(PMIRoad, layerFiltersSelectPMIByItsOwnLayer) {
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    layers.createLayerFilter(car, "shown")->add(layers.createLayer(1));
    layers.createLayer(1)->add(&body);
    // The body is on layer 1, which the filter shows, yet the note on layer 2 is rejected, so a
    // note's own layer goes first. The row with -1 stands for a note without a layer, which
    // matches.
    for (const auto& [layer, matches] : {std::pair{1, 1}, {2, 0}, {-1, 1}}) {
        VorPMIEntity* note = newPMI(body, E::VorPMINOTE).getEntity();
        if (layer > 0) layers.createLayer(layer)->add(note);
        const VorEntityPtr<VorEntityList> path = VorEntityFactory::createEntityList();
        path->append(note);
        int matched = -1;
        EXPECT_TRUE(layers.matchLayerFilters("shown", path, matched));
        EXPECT_EQ(matched, matches);
        path->insert(0, car);
        EXPECT_FALSE(layers.matchLayerFilters("shown", path, matched)); // it is the body's
    }
    importer->setLayerFilterOption("shown");
    const auto back = thereAndBack();
    // Of the three notes just the one on layer 1 is loaded. The one without a layer isn't,
    // although matchLayerFilters accepted it above.
    EXPECT_EQ(describePMI(bodyOf(back)), "136 #1 Note1 layer 1 in 1PMI\n0 associations\n");
}

TEST_F(PMIRoad, everyClassComesBackAsItself) {
    const Messages errors(VorInfo::VorERROR);
    std::vector<const _VorPMIEntityImpl*> made;
    // Tries every type id in the range and skips those for which createPMI gives null. A section
    // group comes from its helper, because one without planes would be left out of the file.
    for (int type = E::VorPMIENTITY; type <= E::VorPMIEDGECONDITION; ++type) {
        VorPMIEntity* entity = type == E::VorPMISECTIONGROUP
                                   ? newSectionGroup(body, 6, "Box").getEntity()
                                   : VorEntityFactory::createPMI(E::TypeID(type), &body);
        if (!entity) continue;
        made.push_back(entity->getImpl());
        if (auto* generic = genericImpl(entity)) {
            generic->pmiData().valid = 1;
            generic->setName({});
        }
        // first() throws if there is no model view yet, so this relies on VorPMIMODELVIEW coming
        // before VorPMIVIEWSET in the enumeration.
        if (type == E::VorPMIVIEWSET) refer(*entity->getImpl(), first(body, E::VorPMIMODELVIEW));
        if (type == E::VorPMICONTAINER) refer(*entity->getImpl(), 1, endFace);
    }
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    const auto back = thereAndBack();
    // The count would reveal entities that were added on the way, which the search by id and type
    // below can't.
    EXPECT_EQ(bodyOf(back).numPMI(E::VorPMIENTITY), int(made.size()));
    for (const _VorPMIEntityImpl* entity : made) {
        VorPMIEntity* found = nullptr;
        ASSERT_TRUE(bodyOf(back).findPMI(entity->id(), entity->type(), found)) << entity->name();
        EXPECT_EQ(found->getCadType(), entity->referenceType());
        EXPECT_EQ(found->getImpl()->name(), entity->name());
        if (const auto* generic = genericImpl(found)) {
            EXPECT_EQ(generic->pmiData().valid, 1);
        }
    }
}

TEST_F(PMIRoad, validationValuesAndTheLayersOfAViewAreNoKeys) {
    auto* note = static_cast<VorPMINote*>(newPMI(body, E::VorPMINOTE).getEntity());
    body.setValidationVersion(1, 0);
    note->addValidationLength(VorPMIAnnotation::PolylineLength, 2.5, VorINCHES);
    VorLayerManager& manager = *VorEntityFactory::getLayerManager();
    const VorEntityPtr<VorEntityList> shown = VorEntityFactory::createEntityList();
    // The layers are given as 7 and 3, and the last check expects this very order, so storing them
    // sorted would fail.
    for (int layer : {7, 3}) shown->append(manager.createLayer(layer));
    manager.addLayers(static_cast<VorPMIModelView*>(newPMI(body, E::VorPMIMODELVIEW).getEntity()), shown);

    const auto back = thereAndBack();
    EXPECT_EQ(describePMI(bodyOf(back)), describePMI(body));
    double length = 0;
    VorUnits unit{};
    static_cast<VorPMINote*>(first(bodyOf(back), E::VorPMINOTE).getEntity())
        ->getValidationLength(VorPMIAnnotation::PolylineLength, length, unit);
    EXPECT_EQ(std::pair(length, unit), std::pair(2.5, VorINCHES));
    const auto* layers =
        _VorLayerManager::instance()->layersOfView(first(bodyOf(back), E::VorPMIMODELVIEW).getEntity());
    ASSERT_TRUE(layers);
    // createLayer returns the existing layer if there is one of that number, so the pointers can
    // be compared.
    EXPECT_TRUE(std::ranges::equal(*layers, std::vector{manager.createLayer(7), manager.createLayer(3)}));
}

TEST_F(PMIRoad, pmiThatCanNoLongerBeReadStopsTheNextExport) {
    addPMI(*car);
    exporter->setExportOption(X::VorJT_VERSION_95);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = thereAndBack();
    // Emptied after the read but before anything asks for the PMI. The first look then finds
    // nothing and reports an error, and the later write has to fail, since it would save a car
    // that has lost its PMI.
    fs::resize_file(directory / "out/car.jt", 0);
    const Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(unit(back).numPMI(E::VorPMIENTITY), 0);
    EXPECT_NE(errors.text().find("Unable to load the PMI of 'car'"), std::string::npos);
    EXPECT_FALSE(write(back, "second"));
}

TEST_F(PMIRoad, pathsFollowANodeThatChangesWhileThePMIIsStillInTheFile) {
    VorPMIReference face;
    ASSERT_TRUE(leadToWheel(face));
    auto& note = static_cast<VorPMINote&>(*newPMI(*car, E::VorPMINOTE).getEntity());
    // The face goes in both as a reference and as the end of a leader, because the checks below
    // look at both.
    note.addReference(face, -1, 1);
    note.addLeader();
    note.setLeaderReference(0, face, Visible);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    using Change = int (*)(VorHierarchy* root, VorHierarchy* wheel);
    // The first two changes are made to the wheel at the end of the path, the other two to the
    // axle on the way to it. Every pass reads the file anew, so the changes don't add up.
    for (const Change change : std::initializer_list<Change>{
             [](VorHierarchy*, VorHierarchy* wheel) { return wheel->setName("tyre"); },
             [](VorHierarchy*, VorHierarchy* wheel) { return wheel->setId(4711); },
             [](VorHierarchy* root, VorHierarchy*) {
                 return static_cast<VorAssembly*>(root)->child(1)->setId(4711);
             },
             [](VorHierarchy* root, VorHierarchy*) {
                 return static_cast<VorAssembly*>(root)->child(1)->setReferenceId(
                     VorHierarchy::VorINST_REFID_CAD, "rear");
             }}) {
        const auto back = thereAndBack();
        // At this point the paths in the file still have the old name or id. first() loads them
        // after the change, and they have to lead to the changed node all the same.
        ASSERT_TRUE(change(back, wheelOf(back)));
        const VorPMIAttrAssociation& record = *first(unit(back), E::VorPMINOTE).referenceList(0).at(0);
        EXPECT_EQ(record.destination.unitFrom(unit(back)), wheelOf(back));
        EXPECT_TRUE(record.origin) << record.destination.path();
        EXPECT_EQ(endOfLeader(*back), wheelOf(back));
    }
}

TEST_F(PMIRoad, aLeaderFindsItsNodeUnderEveryNameThatItHasHad) {
    VorPMIReference face;
    ASSERT_TRUE(leadToWheel(face));
    auto& note = static_cast<VorPMINote&>(*newPMI(*car, E::VorPMINOTE).getEntity());
    // There are two equal leaders so that one is left when the other is removed at the end.
    for (int i : {0, 1}) {
        note.addLeader();
        note.setLeaderReference(i, face, face, Visible);
    }
    VorEntityPtr<VorHierarchy> model = car.get();
    // Each name has a directory of its own, and the model read from one is renamed and written to
    // the next. The check before the write is about the path in memory, the one after it about the
    // path from the file.
    for (const char* name : {"hub", "tyre", "rim"}) {
        wheelOf(model)->setName(name);
        EXPECT_EQ(endOfLeader(*model), wheelOf(model));
        ASSERT_TRUE(write(model, name));
        model = read(std::string(name) + "/car.jt");
        EXPECT_EQ(endOfLeader(*model), wheelOf(model));
    }
    auto& last = static_cast<VorPMINote&>(*first(unit(model), E::VorPMINOTE).getEntity());
    wheelOf(model)->setName("wheel");
    // The second leader moves up to index 0, which is where endOfLeader() looks.
    ASSERT_TRUE(last.unsetLeader(0));
    EXPECT_EQ(endOfLeader(*model), wheelOf(model));
}

TEST_F(PMIRoad, eachOfManyPathsLeadsToItsOwnNode) {
    auto& note = static_cast<VorPMINote&>(*newPMI(*car, E::VorPMINOTE).getEntity());
    // The car already has three children, two axles and the body, so child(i) is the place that
    // was just added.
    constexpr int before = 3, added = 20;
    for (int i = before; i < before + added; ++i) {
        car->addChild(models::placed(&body, i, 0, 0));
        // The odd ones, ten of twenty, get a reference id. All the places share one body, so what
        // the path says about the place is what keeps them apart, with and without such an id.
        if (i % 2) car->child(i)->setReferenceId(VorHierarchy::VorINST_REFID_CAD, std::to_string(i).c_str());
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(car->child(i));
        VorPMIReference place;
        ASSERT_TRUE(place.setPath(nodes) && note.addReference(place, -1, 0));
    }
    const auto back = thereAndBack();
    const auto& references = first(unit(back), E::VorPMINOTE).referenceList(0);
    ASSERT_EQ(references.size(), std::size_t(added));
    for (int i = 0; i < added; ++i) {
        VorHierarchy* node = nullptr;
        references[std::size_t(i)]->destination.getLastLinkNode(node);
        EXPECT_EQ(node, static_cast<VorAssembly&>(*back).child(before + i)) << i;
    }
}

TEST_F(PMIRoad, whatAViewShowedOfADeletedEntityGoesToNoPlane) {
    // The region is made right after the group and so gets the next id, which in the file goes to
    // a plane of the group. Once the region is gone, the view's old reference to that id must not
    // land on the plane.
    auto& view = newPMI(body, E::VorPMIMODELVIEW);
    newSectionGroup(body, 2, "IntersectingPlanes");
    auto& region = newPMI(body, E::VorPMIREGION);
    refer(view, region);
    body.deletePMI(region.getEntity());
    EXPECT_EQ(describePMI(bodyOf(thereAndBack())), describePMI(body));
}

TEST_F(PMIRoad, aViewStaysOnItsLayer) {
    VorEntityFactory::getLayerManager()->createLayer(9)->add(newPMI(body, E::VorPMIMODELVIEW).getEntity());
    EXPECT_EQ(describePMI(bodyOf(thereAndBack())), "148 #1 ModelView1 layer 9\n0 associations\n");
}

TEST_F(PMIRoad, referencesOfSubEntitiesOfAnotherTypeFindAnOwner) {
    for (const auto& [type, subs] : {std::pair{E::VorPMILINEWELD, 1},
                                     {E::VorPMICALLOUTFITDESIGNATION, 1},
                                     {E::VorPMICALLOUTFITDESIGNATION, 2}}) {
        auto& holder = newGenericPMI(body, type);
        // The references belong to the sub-entities and not to the holder; with two of them they
        // go to faces 3 and 4.
        for (int i = 0; i < subs; ++i)
            if (VorPMIEntity* sub = nullptr; holder.addSubEntity(sub)) refer(*sub->getImpl(), 3 + i, endFace);
        const auto back = thereAndBack();
        EXPECT_EQ(describePMI(bodyOf(back)), describePMI(body));
        for (VorUnitHierarchy* node : {&body, &bodyOf(back)}) {
            // The references of the sub-entities have to go along with their holder. This also
            // clears the body for the next row.
            EXPECT_TRUE(node->deletePMI(0, type));
            EXPECT_EQ(node->numPMIAssociation(), 0);
        }
    }
}

TEST_F(PMIRoad, theLastEntityOfANodeIsGoneFromTheNextFile) {
    newPMI(body, E::VorPMINOTE);
    const auto back = thereAndBack();
    // The car has been in memory all along, while the other model came from a file that has the
    // note. With its last entity deleted, that model must not fall back on what the file had.
    for (VorHierarchy* root : std::initializer_list<VorHierarchy*>{car, back}) {
        ASSERT_TRUE(bodyOf(root).deletePMI(0, E::VorPMINOTE) && write(root, "second"));
        EXPECT_EQ(describePMI(bodyOf(read("second/car.jt"))), "");
    }
}

using PMIFonts = RoadTest;

// Uses the plain RoadTest because the factory is shut down halfway, and the car that PMIRoad holds
// would outlive it.
TEST_F(PMIFonts, aFontThatLooksDifferentUnderAKnownNameGetsAnother) {
    const auto addFont = [](float width) {
        const VorEntityPtr<VorPMIGlyph> glyph =
            VorEntityFactory::createGlyph(VorEntity::VorPMIPOLYGONGLYPH, 2);
        // A triangle with the corners (0, 0), (width, 0) and (0, 1). For a width of 1 or more the
        // largest coordinate is the width, which is how the end of the test tells the fonts apart.
        const float corners[] = {0, 0, width, 0, 0, 1};
        static_cast<VorPMIPolygonGlyph&>(*glyph).addPrimitive(1, 3, corners);
        VorPMIGlyph* const glyphs[] = {glyph};
        int code = 'A', font = 0;
        VorPMIGlyphSetTable::addGlyphSet("own", 1, &code, glyphs, font);
        return font;
    };
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    {
        // The block ends the part's life before the factory is shut down.
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        newGenericPMI(*part, VorEntity::VorPMINOTE).pmiData().texts = {{.text = "A", .font = addFont(1)}};
        ASSERT_TRUE(write(part));
    }
    // Both have to go before fini(). Just the importer is made anew, as nothing is written from
    // here on. After the restart the name 'own' is registered again, now for a glyph twice as
    // wide.
    exporter.reset();
    importer.reset();
    VorEntityFactory::fini();
    VorEntityFactory::init();
    importer = VorEntityFactory::createCADImporter();
    const int known = addFont(2);

    const auto back = read("out/part.jt");
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_GLYPHSET_FAULT});
    VorPMIEntity* note = nullptr;
    ASSERT_TRUE(static_cast<VorPart&>(*back).getPMI(0, note, VorEntity::VorPMINOTE));
    // The font registered first keeps its width of 2, and the text gets another font that has the
    // width of 1 from the file.
    for (const auto& [font, width] :
         {std::pair{known, 2.f}, {genericImpl(note)->pmiData().texts.at(0).font, 1.f}}) {
        VorPMIGlyph* glyph = nullptr;
        ASSERT_TRUE(VorPMIGlyphSetTable::getGlyphSetCharacter(font, 'A', glyph));
        const VorEntityPtr<VorPMIGlyph> held = glyph;
        int dimension, lines, *ends;
        float* points;
        ASSERT_TRUE(static_cast<VorPMIPolygonGlyph*>(glyph)->getOutline(dimension, lines, ends, points));
        // The last end is the total number of points, and each point has two floats.
        EXPECT_EQ(*std::max_element(points, points + 2 * ends[lines]), width);
        VorEntityFactory::deleteMemory(ends);
        VorEntityFactory::deleteMemory(points);
    }
}

TEST_F(PMIRoad, aTextThatIsNoUnicodeIsConstrainedAndReported) {
    // 0xD800 is the first half of a surrogate pair, and the b after it can't be the second, so
    // this is not valid UTF-16.
    const JtString::Unit broken[] = {'a', 0xD800, 'b', 0};
    newPMI(body, E::VorPMINOTE).setName(JtString(broken));
    const auto converter = PMIDataManager::s_pUCS2Converter;
    for (bool constrained : {false, true}) {
        quill::pmiStringConverters.onExport = constrained;
        const auto back = thereAndBack();
        // Unconstrained, the text passes unchanged and without a report; constrained, the lone
        // half becomes an underscore and one fault is reported. The bool counts as 0 or 1 here.
        EXPECT_EQ(exportCodes.size(), constrained);
        EXPECT_EQ(first(bodyOf(back), E::VorPMINOTE).name(),
                  constrained ? JtString("a_b") : JtString(broken));
        // Whatever converter the export uses meanwhile, the global pointer has to be back at its
        // old value afterwards.
        EXPECT_EQ(PMIDataManager::s_pUCS2Converter, converter);
    }
    // The setting is global and would otherwise carry over into later tests.
    quill::pmiStringConverters = {};
}

} // namespace
