/*
 * A decorated car is exported into memory, imported from there and compared with the original as
 * text, while the working directory must stay without files. A second test runs exports that have
 * no root or nothing to write. The fixture owns the buffer an export hands out and frees it when
 * the test ends.
 */
#include "Models.h"
#include "Road.h"

namespace {

class BufferRoad : public RoadTest {
  protected:
    ~BufferRoad() override {
        if (bytes) VorEntityFactory::deleteMemory(static_cast<void*>(bytes));
    }
    unsigned char* bytes = nullptr;
    int length = 0;
};

TEST_F(BufferRoad, leadsThereAndBackWithoutAnyFile) {
    const auto car = models::decoratedCar();
    // Taken before the export, so the comparisons also catch an export that alters the model it
    // writes.
    const std::string before = describe::node(*car);
    ASSERT_TRUE(exporter->exportJt(car, bytes, length)); // no path, and the format for files: one part each
    EXPECT_EQ(describe::node(*car), before);
    ASSERT_GT(length, 0);
    const VorEntityPtr<VorHierarchy> back = importer->import(bytes, length);
    ASSERT_TRUE(back);
    EXPECT_EQ(describe::node(*back), before);
    EXPECT_EQ(fileNames("."), std::vector<std::string>());
}

TEST_F(BufferRoad, endsAtOnceWithoutAModel) {
    VorEntityList* faults = nullptr;
    EXPECT_FALSE(exporter->exportJt(nullptr, bytes, length, faults));
    const VorEntityPtr<VorEntityList> list = faults;
    ASSERT_EQ(list->length(), 1);
    EXPECT_EQ(static_cast<VorFault*>((*list)[0])->getCode(), VorFault::VorINVALID_ROOT);
    EXPECT_FALSE(exporter->exportJt(nullptr));
    EXPECT_FALSE(exporter->exportJt(models::assembly("empty", {}), bytes, length)); // nothing to write
    // The failed exports leave no buffer, so the destructor has nothing to free, and length tells
    // failure by -1, not by its initial 0.
    EXPECT_EQ(bytes, nullptr);
    EXPECT_EQ(length, -1);
}

} // namespace
