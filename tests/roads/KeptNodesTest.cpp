#include "Restart.h"
#include "WholeModel.h"

// A host that stops the library, starts it again and goes on with its nodes

namespace {

using F = VorEntityFactory;

class KeptNodes : public RestartTest {
  protected:
    KeptNodes() {
        restart();
        EXPECT_TRUE(write(whole::model()));
        restart();
    }
    void start() override {
        RestartTest::start();
        F::createPropertyFilter()->addFilter("Translation Date");
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    }
};

TEST_F(KeptNodes, HaveAllThatTheyHad) {
    VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    const std::string before = whole::describe(*car);
    for (int i = 0; i < 2; ++i) restart();
    ASSERT_TRUE(write(car, "new")) << messages;
    EXPECT_EQ(codes, Codes{}) << messages;
    EXPECT_EQ(whole::describe(*car), before);
    car.reset();
    restart();
    EXPECT_EQ(whole::describe(*read("new/car.jt")), before);
}

TEST_F(KeptNodes, AreOnTheLayerThatTheyGotLast) {
    const VorEntityPtr<VorPart> part = F::createPart("part", 1);
    VorPMIEntity* note = F::createPMI(VorEntity::VorPMINOTE, part);
    for (const int layer : {5, 3}) {
        F::getLayerManager()->createLayer(layer)->add(note);
        restart();
    }
    ASSERT_TRUE(write(part, "new"));
    VorLayer* layer = nullptr;
    ASSERT_TRUE(F::getLayerManager()->findLayer(3, layer));
    EXPECT_EQ(layer->member(0), note);
}

// A host may have forgotten them.
TEST_F(KeptNodes, LeaveTheNextRunAlone) {
    const auto car = read("out/car.jt");
    restart();
    int fonts = -1;
    EXPECT_TRUE(VorPMIGlyphSetTable::numGlyphSets(fonts) && fonts == 0);
    EXPECT_EQ(F::getLayerManager()->numLayers(), 0);
    EXPECT_EQ(F::getReferenceSetManager()->numReferenceSets(nullptr), 0);
    EXPECT_EQ(F::getCaeManager()->numResults(), 0);
}

TEST_F(KeptNodes, HaveTheirResultsAfterARunWithOthers) {
    const auto car = read("out/car.jt");
    const std::string before = whole::describe(*car);
    restart();
    read("out/car.jt");
    restart();
    ASSERT_TRUE(write(car, "new")) << messages;
    EXPECT_EQ(codes, Codes{}) << messages;
    EXPECT_EQ(whole::describe(*car), before);
}

TEST_F(KeptNodes, LeaveNothingBehindOnceTheyAreReleased) {
    for (const auto kernel : {F::VorMARBEL_ON, F::VorMARBEL_OFF}) {
        SCOPED_TRACE(kernel);
        auto car = read("out/car.jt");
        stop();
        F::init(kernel);
        car.reset();
        F::fini();
        std::string left;
        for (const VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
            left += std::to_string(entity->typeID()) + "\n";
        EXPECT_EQ(left, "");
        start();
    }
}

TEST_F(KeptNodes, LoseNoLooksToARunWithoutTheKernel) {
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        SCOPED_TRACE(late);
        importer->setLateLoadOption(late);
        const auto car = read("out/car.jt");
        stop();
        F::init(F::VorMARBEL_OFF);
        exporter = F::createCADExporter();
        EXPECT_FALSE(write(car, "without"));
        restart();
        ASSERT_TRUE(write(car, "new")) << messages;
        const std::string before = whole::describe(*read("out/car.jt"));
        EXPECT_EQ(whole::describe(*read("new/car.jt")), before);
    }
}

TEST_F(KeptNodes, ShowTheKernelWhatTheirMeshesShowed) {
    struct {
        I::LateLoadOption late;
        I::BrepLoadOption geometry;
    } const cases[] = {{I::VorLATE_LOAD_OFF, I::VorBREP_ELSE_TESS},
                       {I::VorLATE_LOAD_ON, I::VorBREP_ELSE_TESS},
                       {I::VorLATE_LOAD_OFF, I::VorBREP_ONLY}}; // whose meshes are still in the file
    for (const auto& [late, geometry] : cases) {
        SCOPED_TRACE(late);
        SCOPED_TRACE(geometry);
        stop();
        F::init(F::VorMARBEL_OFF);
        importer = F::createCADImporter();
        importer->setLateLoadOption(late);
        importer->setBrepLoadOption(geometry);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        const VorEntityPtr<VorHierarchy> pin = read("out/car/pin.jt");
        restart();
        ASSERT_TRUE(write(pin, "new")) << messages;
        const std::string before = whole::describe(*read("out/car/pin.jt"));
        EXPECT_EQ(whole::describe(*read("new/pin.jt")), before);
    }
}

// Two components of a host may start and stop the library on their own.
TEST_F(KeptNodes, AreWrittenWholeThoughACallbackStopsTheLibrary) {
    const auto car = read("out/car.jt");
    const std::string before = whole::describe(*car);
    exporter->setPartExportPreCallback([](X*, VorPart*, int, int) {
        F::fini();
        F::init(F::VorMARBEL_ON);
        return X::VorRESPONSE_CONTINUE;
    });
    ASSERT_TRUE(write(car, "new")) << messages;
    importer->setPreActionImportCallback([](VorHierarchy*, int, VorClientData*) {
        if (F::initCount()) F::fini();
        return 1;
    });
    const auto again = read("new/car.jt");
    EXPECT_EQ(F::initCount(), 0);
    start();
    ASSERT_TRUE(write(again, "last")) << messages;
    EXPECT_EQ(whole::describe(*read("last/car.jt")), before);
}

// The results of two runs may go by the same numbers.
TEST_F(KeptNodes, AreNotWrittenWithoutTheirResults) {
    const auto first = read("out/car.jt");
    restart();
    const auto second = read("out/car.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    EXPECT_TRUE(write(second, "second"));
    EXPECT_FALSE(write(first, "first"));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
}

} // namespace
