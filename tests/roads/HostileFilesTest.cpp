#include "Models.h"
#include "Road.h"

#include <tarn/storage/Repair.h>

#include <random>

namespace {

using HostileFiles = RoadTest;

// Files whose checksums are right, and whose numbers and texts may be anything. They are refused, or give a
// model that can be used and written.
TEST_F(HostileFiles, giveNothingOrAModelThatHolds) {
    unsigned char* buffer = nullptr;
    int length = 0;
    ASSERT_TRUE(exporter->exportJt(models::decoratedCar(), buffer, length));
    const std::vector<std::uint8_t> good(buffer, buffer + length);
    VorEntityFactory::deleteMemory(static_cast<void*>(buffer));
    const samples::Repair repair(good);

    const Messages warnings(VorInfo::VorWARN), errors(VorInfo::VorERROR);
    std::mt19937 random(7);
    int models = 0;
    for (int i = 0; i < 300; ++i) {
        std::vector<std::uint8_t> bad = good;
        for (unsigned n = random() % 4 + 1; n > 0; --n) bad[random() % bad.size()] = std::uint8_t(random());
        repair(bad);
        const VorEntityPtr<VorHierarchy> model = importer->import(bad.data(), int(bad.size()));
        if (!model) continue;
        ++models;
        describe::node(*model);
        if (exporter->exportJt(model, buffer, length))
            VorEntityFactory::deleteMemory(static_cast<void*>(buffer));
    }
    EXPECT_GT(models, 0);
}

} // namespace
