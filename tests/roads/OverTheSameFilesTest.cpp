#include "Models.h"
#include "Road.h"

namespace {

class OverTheSameFiles : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {};

// The model is read part by part while its files are replaced.
TEST_P(OverTheSameFiles, oneChangeLeavesTheRestWhole) {
    const auto car = models::decoratedCar();
    exporter->setExportOption(GetParam());
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), car->child(2)})
        node->setJtFilename(node->name() + ".jt");
    ASSERT_TRUE(write(car));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    for (const char* round : {"first", "second"}) {
        const auto back = read("out/car.jt");
        ASSERT_TRUE(back);
        auto* body = static_cast<VorPart*>(static_cast<VorAssembly&>(*back).child(2));
        body->addProp(VorEntityFactory::createProperty(round, 1));
        car->child(2)->addProp(VorEntityFactory::createProperty(round, 1));
        ASSERT_TRUE(write(back));
        EXPECT_EQ(codes, Codes());
        EXPECT_EQ(describe::node(*back), describe::node(*car));
    }
    importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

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
    std::ofstream(directory / "out/car/wheel.jt", std::ios::trunc) << "gone";
    EXPECT_FALSE(write(back, "saved"));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_EQ(fileNames("saved"), (std::vector<std::string>{"car.jt", "car/body.jt"}));
}

} // namespace
