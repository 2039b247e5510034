/*
 * Holds on to a model while the library is stopped and started, and checks that such nodes are
 * refused by an export, don't disturb the next run and can still be released. The fixture writes a
 * whole model once, and the tests read it from that file in one run and use it in another.
 */
#include "Restart.h"
#include "WholeModel.h"

// A host that stops the library, starts it again and still has its nodes

namespace {

using F = VorEntityFactory;

class KeptNodes : public RestartTest {
  protected:
    // The first restart can reach the start() below, which the base's constructor could not. The
    // second ends the run that built the model, so the tests begin with the file alone.
    KeptNodes() {
        restart();
        EXPECT_TRUE(write(whole::model()));
        restart();
    }
    // The base goes first, since these settings need a running library and an importer. They are
    // made again at every start.
    void start() override {
        RestartTest::start();
        F::createPropertyFilter()->addFilter("Translation Date");
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    }
};

// Their layers, sets, fonts and results have ended with the library.
TEST_F(KeptNodes, AreNotExported) {
    const auto car = read("out/car.jt");
    const std::string before = whole::describe(*car);
    restart();
    // The assembly belongs to the present run and only its child to the last, so the check has to
    // look below the root.
    const VorEntityPtr<VorAssembly> around = F::createAssembly("around", 1);
    around->addChild(car);
    for (const VorEntityPtr<VorHierarchy>& root : {car, VorEntityPtr<VorHierarchy>(around)}) {
        EXPECT_FALSE(write(root));
        EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
        EXPECT_NE(messages.find("The library was stopped since. Build or import the model again."),
                  std::string::npos);
    }
    const auto again = read("out/car.jt");
    EXPECT_EQ(whole::describe(*again), before);
    EXPECT_TRUE(write(again, "new")) << messages;
}

// A host may have forgotten them.
TEST_F(KeptNodes, LeaveTheNextRunAlone) {
    const auto car = read("out/car.jt");
    restart();
    // Starts at -1, so that a call that sets nothing can't pass for a count of 0.
    int fonts = -1;
    EXPECT_TRUE(VorPMIGlyphSetTable::numGlyphSets(fonts) && fonts == 0);
    EXPECT_EQ(F::getLayerManager()->numLayers(), 0);
    EXPECT_EQ(F::getReferenceSetManager()->numReferenceSets(nullptr), 0);
    EXPECT_EQ(F::getCaeManager()->numResults(), 0);
}

TEST_F(KeptNodes, LeaveNothingBehindOnceTheyAreReleased) {
    for (const auto kernel : {F::VorMARBEL_ON, F::VorMARBEL_OFF}) {
        SCOPED_TRACE(kernel);
        auto car = read("out/car.jt");
        stop();
        F::init(kernel);
        // Released in a later run than the one that made it, which is the case under test.
        car.reset();
        F::fini();
        std::string left;
        for (const VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
            left += std::to_string(entity->typeID()) + "\n";
        EXPECT_EQ(left, "");
        // The library is stopped at this point, and the next pass has to read the file again.
        start();
    }
}

// Two components of a host may start and stop the library on their own.
TEST_F(KeptNodes, AreWrittenWholeThoughACallbackStopsTheLibrary) {
    const auto car = read("out/car.jt");
    const std::string before = whole::describe(*car);
    // Stops and starts the library in the middle of the export, which must still write everything
    // it began with.
    exporter->setPartExportPreCallback([](X*, VorPart*, int, int) {
        F::fini();
        F::init(F::VorMARBEL_ON);
        return X::VorRESPONSE_CONTINUE;
    });
    ASSERT_TRUE(write(car, "new")) << messages;
    // The count is checked because the callback may run again after it has stopped the library.
    importer->setPreActionImportCallback([](VorHierarchy*, int, VorClientData*) {
        if (F::initCount()) F::fini();
        return 1;
    });
    EXPECT_TRUE(read("new/car.jt"));
    EXPECT_EQ(F::initCount(), 0);
    start();
    EXPECT_EQ(whole::describe(*read("new/car.jt")), before);
}

} // namespace
