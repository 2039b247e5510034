/*
 * Checks what holds for a whole session: creators without a kernel, the unit setting, objects that
 * outlive the kernel, the ties between objects and kernel entities, edit tracking and the journal.
 * Several tests end the session with fini and start another, and objects of the first must then
 * report errors rather than work again. Ties are looked up by kernel tag, and they must follow the
 * entities and objects that are still alive.
 */
#include "XT.h"

#include <Xml.h>
#include <quill/marbel/Bridge.h>

using namespace quill;

namespace {

using Session = XTTest;

// A plain TEST without the fixture, because the session must be up while the kernel is not.
TEST(WithoutKernel, CreatorsRefuseAndLeaveTheErrorAlone) {
    VorEntityFactory::init();
    {
        const Messages warnings;
        // 7 is an arbitrary mark. createXTLine leaves it alone, while createXTMesh sets 0 although
        // it returns null too.
        int error = 7;
        EXPECT_EQ(F::createXTLine(origin.data(), alongX.data(), error), nullptr);
        EXPECT_EQ(error, 7);
        EXPECT_EQ(warnings.text(),
                  "WARNING: VorXTEntityFactory::createXTLine( )\n"
                  "XT support is disabled. VorXTEntity derived objects are not available.\n");
        EXPECT_EQ(F::createXTMaterial(), nullptr);
        EXPECT_EQ(F::createXTMesh(error), nullptr);
        EXPECT_EQ(error, 0);
        VorString version = "untouched";
        EXPECT_FALSE(getMarbelKernelVersionString(version));
        EXPECT_EQ(version, "untouched");
    }
    VorEntityFactory::fini();
}

TEST_F(Session, WhatIsNoUnitFallsBackToMetres) {
    VorUnits units = VorUNKNOWN;
    // Miles first, so that the fallback shows: the refused unit does not leave the old setting but
    // puts metres in its place.
    EXPECT_TRUE(F::setUnits(VorMILES, error));
    const Messages warnings;
    EXPECT_FALSE(F::setUnits(VorUnits(12), error));
    EXPECT_EQ(error, 1008);
    EXPECT_THAT(warnings.text(),
                HasSubstr("VorXTEntityFactory::setUnits\nUnable to determine XT scale value."));
    F::getUnits(units, error);
    EXPECT_EQ(units, VorMETERS);
}

TEST_F(Session, ObjectsThatOutliveTheKernelOnlyReportErrors) {
    const Ptr<VorXTBody> old = prism();
    const Ptr<VorXTEntityMoniker> moniker = F::createXTEntityMoniker(1, guid());
    facesOf(old)[0]->addEntityMoniker(moniker);
    // The body gets its kernel counterpart before the session ends, so there is a tie that could
    // wrongly be followed later.
    prepare(old);
    VorEntityFactory::fini();
    const Messages quiet(VorInfo::VorERROR);
    // The first round runs with no kernel and the second with a new one. A new session must not
    // bring the old objects back to life.
    for (const bool running : {false, true}) {
        if (running) start();
        VorXTBody::VorXTBodyType type;
        VorEntityList* faults = nullptr;
        int count = 0;
        EXPECT_FALSE(old->findType(type, error));
        EXPECT_FALSE(old->checkValidity(count, faults, error));
        EXPECT_FALSE(old->deleteChild(0, error));
        EXPECT_FALSE(old->print(file.c_str(), error));
        EXPECT_FALSE(old->printXML(file.c_str(), error));
        EXPECT_NE(error, 0);
    }
    int id = 0;
    // Starts as another guid, so that null afterwards proves the call wrote it.
    VorXTMonikerGuid* gone = guid();
    moniker->getInternals(id, gone);
    EXPECT_EQ(gone, nullptr);

    const Ptr<VorXTBody> fresh = prism(); // and the second session works as the first
    const int face = kernelFacesOf(prepare(fresh).at(0)).at(0);
    EXPECT_TRUE(VorXTFace::setXTMaterial(face, color(1, 0, 0), error));
    // A region from the ended session cannot become part of a body of the new one.
    EXPECT_FALSE(fresh->addChild(child<VorXTRegion>(old.get(), 0), error));
}

TEST_F(Session, AggressiveCleanupRenewsTheStoreWithTheLastObject) {
    VorEnvironment::setOption(VorEnvironment::VorXT_AGGRESSIVE_MEMORY_CLEANUP, 1);
    Ptr<VorXTBody> body = cylinder();
    const int storeTag = tagOf(body), kernelBody = prepare(body).at(0);
    // This holds the kernel body, so that it can outlive the last object and be loaded again.
    const auto part = Jt::make<JtXTBrep>();
    part->appendXtPart({kernelBody});
    body.reset();
    int cls = 0;
    // The old store tag is unknown now, which shows that the store was renewed. The kernel body is
    // untouched and gives its three faces.
    EXPECT_EQ(MBL_ITEM_ask_class(storeTag, cls), MB_NO_ENTITY);
    EXPECT_EQ(facesOf(load(kernelBody)).size(), 3u);
    VorEnvironment::setOption(VorEnvironment::VorXT_AGGRESSIVE_MEMORY_CLEANUP, 0);
}

TEST_F(Session, ADyingObjectTakesOnlyItsOwnTiesWithIt) {
    Ptr<VorXTBody> first = cylinder();
    const int kernelBody = prepare(first).at(0);
    // Now two sets of objects stand for one kernel body. When the first set dies, the tag must
    // lead to the second, for the body and for its faces.
    const Ptr<VorXTBody> second = load(kernelBody);
    first.reset();
    EXPECT_EQ(findByKernelTag(kernelBody), second.get());
    EXPECT_EQ(findByKernelTag(kernelFacesOf(kernelBody)[0]), facesOf(second)[0]);
}

TEST_F(Session, KernelEntitiesThatEndedLeaveNoTies) {
    const Ptr<VorXTBody> body = prism(100);
    const int first = prepare(body).at(0);
    // A changed id makes the next prepare() replace the kernel body, so after four rounds the
    // first tag must lead nowhere.
    for (int i = 0; i < 4; ++i) facesOf(body)[0]->setEntityId(i, error), prepare(body);
    EXPECT_EQ(kernelTagToStoreTag(first), 0);
    EXPECT_EQ(findByKernelTag(prepare(body).at(0)), body.get());
}

TEST_F(Session, EditTrackingAnswersUnchangedOnceAndMissesNoEditBetweenImports) {
    const Ptr<VorXTBody> body = cylinder();
    const int face = kernelFacesOf(prepare(body).at(0))[0];
    // The order matters: edits since the last import are noted before tracking starts afresh, or
    // they would be lost.
    const auto import = [] {
        noteXTEditsBeforeImport();
        setXTSTTLoaded(true);
        ASSERT_TRUE(startXTEditTracking());
    };
    // Tracking has to be finished before the question is asked; the comma returns the second
    // result.
    const auto changed = [] { return finishXTEditTracking(), isXTDataChanged(); };
    import();
    EXPECT_FALSE(changed());
    // Nothing was edited, yet a second question without a new import gets the answer changed.
    EXPECT_TRUE(changed());

    import();
    // An edit made directly on the kernel face, followed by another import before anyone asks. It
    // must still be reported.
    JtXTBrepUtil::addXtFaceColor(face, 1, 0, 0);
    import();
    EXPECT_TRUE(changed());

    import();
    EXPECT_FALSE(changed());
    import();
    body->addBodyMoniker(F::createXTBodyMoniker(1, "host"));
    EXPECT_TRUE(changed());
}

TEST_F(Session, TheJournalNamesTheKernelAndEachCallOnce) {
    // The fixture's session has no journal at this path, so it is ended and one is started with
    // it.
    VorEntityFactory::fini();
    start(file.c_str());
    {
        const Ptr<VorXTCircle> circle =
            F::createXTCircle(origin.data(), alongX.data(), alongZ.data(), 2.5, error);
        double *at = nullptr, *reference = nullptr, *axis = nullptr, radius = 0, *points = nullptr,
               *knots = nullptr;
        // The radius was given in metres, so this read puts 2500 into the journal.
        circle->getInternals(VorMILLIMETERS, at, reference, axis, radius, error);
        int degree = 0, count = 0, dimension = 0, numKnots = 0, *multiplicities = nullptr;
        bool rational = false, periodic = false, closed = false;
        circle->getNurbsRepresentation(0, 1, {}, degree, count, dimension, rational, points, numKnots,
                                       multiplicities, knots, periodic, closed, error);
        for (double* array : {at, reference, axis, points, knots}) taken(array, 0);
        taken(multiplicities, 0);
        cylinder()->printXML("/nowhere/at/all", error);
    }
    VorEntityFactory::fini();
    // Read after fini, when the journal is finished. The objects above are gone by then because
    // their block has ended.
    const std::string journal = written();
    start();
    EXPECT_TRUE(isXml(journal));
    for (const char* part : {"name=\"Marbel Loom\"", "createXTCircle", "2500", "0 0 1",
                             "VorXTCurve::NurbsConversionOptions", "VorXTGeometry::G1"})
        EXPECT_THAT(journal, HasSubstr(part));
    // Without its first letter the pattern catches both spellings of the name, with a capital and
    // without.
    EXPECT_THAT(journal, Not(HasSubstr("ypeID")));
}

} // namespace
