#include "Store.h"

#include <quill/attributes/VorLayer.h>
#include <quill/attributes/VorLayerManager.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/pmi/VorPMICompositeFeatureControlFrame.h>
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/VorPMINote.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <climits>

using namespace quill::pmi;
using StoreNode = StoreFixture;

TEST_F(StoreNode, EveryClassIsMadeByItsTypeAndKnownAgainByItsRecord) {
    const Messages errors(VorInfo::VorERROR);
    int made = 0;
    for (int type = 1; type <= 287; ++type) {
        const VorPMIEntity* entity = make(E::TypeID(type));
        if (!entity) continue;
        EXPECT_EQ(entity->typeID(), type);
        EXPECT_EQ(entity->getImpl()->id(), ++made);
        if (const auto* impl = genericImpl(entity)) {
            EXPECT_EQ(classOfRecord(impl->pmiData()), type);
        }
    }
    EXPECT_EQ(made, 45);
    EXPECT_NE(errors.text().find("addParameterDimension"), std::string::npos);
    EXPECT_EQ(generic(E::VorPMIDIMENSION).name(), JtString("Dimension46"));
    EXPECT_FALSE(VorEntityFactory::createPMI(E::VorPMINOTE, nullptr));
}

TEST_F(StoreNode, EntitiesAreCountedByClassWhileTheyComeAndGo) {
    VorPMIEntity *container = make(E::VorPMICONTAINER), *view = make(E::VorPMIMODELVIEW),
                 *group = make(E::VorPMIDESIGNGROUP), *note = make(E::VorPMINOTE), *found = nullptr;
    EXPECT_EQ(part->numPMI(E::VorPMINOTE), 1);
    VorPMIEntity* balloon = make(E::VorPMIBALLOON);
    int index = 0;
    for (VorPMIEntity* expected : {note, balloon, group, view, container}) {
        part->getPMI(index++, found, E::VorPMIENTITY);
        EXPECT_EQ(found, expected);
    }
    EXPECT_EQ(part->numPMI(E::VorPMIFOLDER), 2);
    EXPECT_EQ(part->numPMI(E::VorPMIDESIGNGROUP), 1);
    EXPECT_TRUE(part->deletePMI(0, E::VorPMINOTE));
    part->getPMI(0, found, E::VorPMINOTE);
    EXPECT_EQ(found, balloon);
    EXPECT_FALSE(part->getPMI(-1, found, E::VorPMINOTE));

    balloon->getImpl()->setId(40);
    EXPECT_FALSE(part->findPMI(40, E::VorPMINOTE, found));
    EXPECT_TRUE(part->findPMI(40, E::VorPMIBALLOON, found));
    EXPECT_EQ(generic().id(), 41);
    balloon->getImpl()->setId(INT_MAX);
    EXPECT_EQ(generic().id(), 4);
}

TEST_F(StoreNode, AnEntityMovesWithItsReferencesAndGetsAFreeId) {
    const VorEntityPtr<VorPart> other = VorEntityFactory::createPart("other", 1);
    auto& note = generic(); // only the part holds it
    refer(note, 5, endFace);
    make(E::VorPMINOTE, other);
    ASSERT_TRUE(other->addPMI(note.getEntity()));
    EXPECT_EQ(note.id(), 2);
    EXPECT_EQ(referencesOf(note), Texts{"5/49/18"});
    EXPECT_EQ(std::pair(part->numPMI(E::VorPMIENTITY), part->numPMIAssociation()), std::pair(0, 0));
    VorPMIReference from, to;
    int reason = 0, id = 0;
    EXPECT_TRUE(other->GetPMIAssociation(0, reason, from, to, nullptr) && from.getEntityId(id) && id == 2);

    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(other->addPMI(note.getEntity()));
    EXPECT_EQ(errors.text(), "ERROR: VorPMIEntity already exists on part");
}

TEST_F(StoreNode, OnlyTheNodeOfAnEntityDeletesIt) {
    const VorEntityPtr<VorPart> other = VorEntityFactory::createPart("other", 1);
    make(E::VorPMINOTE, other);
    VorPMIEntity* note = make(E::VorPMINOTE);
    const Messages warnings;
    EXPECT_FALSE(other->deletePMI(note));
    EXPECT_TRUE(part->deletePMI(note));
    EXPECT_FALSE(part->deletePMI(note)); // nobody holds it any more
    EXPECT_NE(warnings.text().find("Unable to delete VorPMIEntity."), std::string::npos);
}

TEST_F(StoreNode, ANewEntityGetsAnIdThatNothingHereHasHadOrNamed) {
    _VorPMIEntityImpl& view = *make(E::VorPMIMODELVIEW)->getImpl();
    VorPMIEntity* note = make(E::VorPMINOTE);
    refer(view, note->getId(), endNote);
    part->deletePMI(note);
    EXPECT_EQ(make(E::VorPMINOTE)->getId(), 3);
    refer(view, 50, endNote); // of an entity that is yet to come back
    EXPECT_EQ(make(E::VorPMINOTE)->getId(), 51);
}

TEST_F(StoreNode, OnlyOneHandleEverOwnsTheData) {
    VorPMIEntity *first = make(E::VorPMINOTE), *second = make(E::VorPMINOTE);
    second->setImpl(first->getImpl());
    EXPECT_EQ(std::pair(first->getId(), second->getId()), std::pair(1, 2));
    VorPMIModelViewList *list = VorEntityFactory::createModelViewList(part),
                        *other = VorEntityFactory::createModelViewList(part);
    other->setImpl(list->getImpl());
    EXPECT_NE(other->getImpl(), list->getImpl());
}

TEST_F(StoreNode, ARegionShowsEachReferenceWhereItWasAdded) {
    auto& region = generic(E::VorPMIREGION);
    for (int face = 3; face-- > 0;) { // a file has them in any order
        auto& record = region.manager()->addPMIAssociation(End(region.id(), region.referenceType()),
                                                           End(face, endFace), reasonToGeometry);
        record.indexPath = {face};
        region.attachAssociation(record, 1);
    }
    refer(region, 7, endFace);
    refer(region, 8, endEdge);
    EXPECT_EQ(referencesOf(region, 2), (Texts{"0/49/18@0", "1/49/18@1", "2/49/18@2"}));
    EXPECT_EQ(referencesOf(region), (Texts{"7/49/18", "8/48/18"}));
}

TEST_F(StoreNode, AnUnsetReasonDependsOnBothEnds) {
    for (const auto& [type, to, reason] : {std::tuple{E::VorPMIDESIGNGROUP, endModelView, 73},
                                           {E::VorPMIDESIGNGROUP, endEdge, 18},
                                           {E::VorPMIVIEWSET, endNote, 14},
                                           {E::VorPMICONTAINER, endFace, 20},
                                           {E::VorPMIMODELVIEW, endNote, 72},
                                           {E::VorPMIMODELVIEW, endFace, 10},
                                           {E::VorPMINOTE, endContainer, 10},
                                           {E::VorPMINOTE, endFace, 18},
                                           {E::VorPMINOTE, endWireRecord, 11}}) {
        _VorPMIEntityImpl& entity = *make(type)->getImpl();
        refer(entity, 7, to);
        EXPECT_EQ(referencesOf(entity), Texts{"7/" + std::to_string(to) + "/" + std::to_string(reason)});
    }
}

TEST_F(StoreNode, IndexPathsCloseTheirGaps) {
    auto& frame = generic(E::VorPMIFEATURECONTROLFRAME);
    int id = 0;
    for (const IndexPath& path : {IndexPath{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {1, 1, 1}, {2, 0, 1}})
        refer(frame, ++id, endDatumFeatureSymbol, path);
    EXPECT_EQ(frame.numReferences(1, {1}), 3);
    frame.unsetReferencesOf({1, 0, 0}, 1);
    frame.unsetReferencesOf({0}, 1);
    EXPECT_EQ(referencesOf(frame, 1), (Texts{"3/34/11@0.0.0", "4/34/11@0.1.1", "5/34/11@1.0.1"}));
    EXPECT_EQ(part->numPMIAssociation(), 3);
    refer(frame, ++id, endDatumFeatureSymbol, {0, 0, 2});
    frame.unsetReferencesOf({0, 0, 1}, 1);
    frame.unsetReferencesOf({1, 0, 0}, 1);
    EXPECT_EQ(referencesOf(frame, 1),
              (Texts{"3/34/11@0.0.0", "6/34/11@0.0.1", "4/34/11@0.1.1", "5/34/11@1.0.0"}));
}

TEST_F(StoreNode, AssociationsFollowTheIdOfTheirOwnerAndGoWithIt) {
    auto& composite = generic(E::VorPMICOMPOSITEFEATURECONTROLFRAME);
    VorPMIEntity *first = nullptr, *second = nullptr;
    composite.addSubEntity(first);
    composite.addSubEntity(second);
    const VorEntityPtr<VorPMIEntity> held[] = {first, second};
    for (auto* entity : {first, second}) refer(*entity->getImpl(), 9, endDatumFeatureSymbol, {0, 0, 0});
    VorPMIReference from, to;
    composite.addIntersectionReference(from, to, 3, false);

    composite.setId(30);
    second->setId(77); // which no file keeps
    for (int i = 0, reason, id; i < 4; ++i) {
        ASSERT_TRUE(part->GetPMIAssociation(i, reason, from, to, nullptr));
        from.getEntityId(id);
        EXPECT_EQ(id, 30);
    }
    composite.unsetSubEntity(0);
    EXPECT_EQ(part->numPMIAssociation(), 3);
    part->deletePMI(composite.getEntity());
    EXPECT_EQ(part->numPMIAssociation(), 0);
    const Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(refer(*second->getImpl(), 1, endFace), -1);
}

TEST_F(StoreNode, ManyAssociationsGoFromAmongThoseOfOthers) {
    auto &going = generic(), &staying = generic();
    for (int face = 0; face < 60; ++face) refer(face % 3 ? going : staying, face, endFace);
    part->DeletePMIAssociation(0, 4);
    part->deletePMI(going.getEntity());
    ASSERT_EQ(std::pair(part->numPMIAssociation(), staying.numReferences()), std::pair(18, 18));
    VorPMIReference from, to;
    for (int i = 0, reason, face; i < 18; ++i) {
        part->GetPMIAssociation(i, reason, from, to, nullptr);
        to.getEntityId(face);
        EXPECT_EQ(face, 6 + 3 * i);
    }
}

TEST_F(StoreNode, PathsOutliveTheirNodeInWhateverOrderOthersLeft) {
    const VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly("assembly", 1);
    assembly->addChild(part);
    VorReference occurrence;
    const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
    nodes->append(part);
    occurrence.setPath(nodes);
    nodes->clear();
    VorString path;
    occurrence.getPath(path);
    auto& note = generic(E::VorPMINOTE, assembly);
    for (int face = 0, reason = -1; face < 5; ++face) note.addReference(face, endFace, path, reason);
    for (int index : {1, 0}) note.unsetReference(index);
    EXPECT_TRUE(note.referenceList(0)[0]->destination.liesBelow(*assembly));

    assembly->removeChild(part);
    part.reset();
    for (const auto* record : note.referenceList(0)) {
        EXPECT_FALSE(record->destination.liesBelow(*assembly));
        EXPECT_FALSE(record->destination.path().empty());
    }
}

TEST_F(StoreNode, DeletingHalfOfAnIntersectionEndsThePair) {
    auto& note = generic();
    VorPMIReference from, to;
    note.addIntersectionReference(from, to, 3, true);
    part->DeletePMIAssociation(1, 1);
    EXPECT_EQ(note.numIntersectionPairs(), 0);
    part->deletePMI(note.getEntity());
    EXPECT_TRUE(part->DeletePMIAssociation(0, 1));
}

TEST_F(StoreNode, StoredSubEntitiesAreLoadedBeforeOneIsAdded) {
    auto& callout = generic(E::VorPMICALLOUTDIMENSION);
    for (const char* key : {"ParameterDimension[0]", "ParameterDimension[0].value", "ParameterDimension[1]",
                            "ParameterDimension[1].value", "ParameterDimension[1].name"})
        callout.setProperty(key, JtString(key).part(18), visible);
    callout.unsetSubEntity(0);
    VorPMIEntity* sub = nullptr;
    callout.addSubEntity(sub);
    EXPECT_EQ(callout.numSubEntities(), 2);
    EXPECT_EQ(callout.numEntries(), 0);
    ASSERT_TRUE(callout.getSubEntity(0, sub));
    EXPECT_EQ(sub->getImpl()->name(), JtString("[1].name"));
    EXPECT_EQ(contentOf(*genericImpl(sub)), Texts{"value=[1].value"});
}

TEST_F(StoreNode, AnEntityOutlivesItsNodeButNotOnALayer) {
    VorEntityPtr<VorPMIEntity> note = make(E::VorPMINOTE);
    VorLayer* layer = VorEntityFactory::getLayerManager()->createLayer(3);
    ASSERT_TRUE(layer->add(note));
    refer(*note->getImpl(), 1, endFace);
    part.reset();
    EXPECT_FALSE(note->getImpl()->ownerNode());
    EXPECT_EQ(note->getImpl()->numReferences(), 0);
    EXPECT_EQ(layer->numMembers(), 1);
    note.reset();
    EXPECT_EQ(layer->numMembers(), 0);
}
