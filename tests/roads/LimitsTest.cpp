/*
 * Writes models that exceed what a file can hold and checks two outcomes. A hierarchy that is too
 * deep makes the whole write fail and leaves the files on disk unchanged, while a part with too
 * many CAE result arrays is still written without them and reports one fault code. Both tests also
 * read a file back.
 */
#include "Models.h"
#include "Road.h"
#include "content/Cae.h"

// What is more than a file holds is named, and costs nothing else.

namespace {

using Limits = RoadTest;

// Builds from the bottom up. The ground assembly is already the first floor, so the loop starts at
// 1: tower(3) gives tower, floor1, ground and, one level below, the part stone. Renaming the top
// last gives towers of different heights the same file name.
VorEntityPtr<VorAssembly> tower(int floors) {
    VorEntityPtr<VorAssembly> top = models::assembly("ground", {models::part("stone")});
    for (int i = 1; i < floors; ++i) top = models::assembly(("floor" + std::to_string(i)).c_str(), {top});
    top->setName("tower");
    return top;
}

TEST_F(Limits, aTowerThatIsTooHighNamesItsLowestNodeAndLeavesTheOldFile) {
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto high = tower(1900);
    ASSERT_TRUE(write(high));
    const Files before = files();
    const auto back = read("out/tower.jt");
    ASSERT_TRUE(back);
    int floors = 0;
    for (const VorHierarchy* node = back; node->isOfType(VorEntity::VorASSEMBLY); ++floors)
        node = static_cast<const VorAssembly*>(node)->child(0);
    EXPECT_EQ(floors, 1900);

    // This tower has the name of the first one and would replace its file, so comparing files()
    // shows that a failed write leaves the old file alone.
    EXPECT_FALSE(write(tower(2100)));
    EXPECT_NE(messages.find("2000 levels"), std::string::npos) << messages;
    EXPECT_NE(messages.find("'stone'"), std::string::npos) << messages;
    EXPECT_TRUE(files() == before);
}

// One kind of array too many, and one step too many of a single kind
TEST_F(Limits, arraysWithoutRoomAreLeftOutAndTheRestIsWritten) {
    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    for (const bool manySteps : {false, true}) {
        SCOPED_TRACE(manySteps);
        const VorEntityPtr<VorPart> part = models::part("part");
        content::addCae(*part);
        const int many = manySteps ? 65'281 : 10'001;
        VorCaeResult* result = manager.createCaeResult("many");
        VorCaeResultStep* step = nullptr;
        const VorString component = "x";
        for (int i = 0; i < many; ++i) {
            const std::string number = std::to_string(i);
            // With manySteps each pass creates a step that gets one array, always called "load".
            // Otherwise only the first pass creates a step, and it collects 10,001 arrays with
            // different names.
            if (manySteps || !step) result->add(step = manager.createCaeResultStep("many", number.c_str()));
            step->addResultQuantityArray(manager.createCaeResultQuantityArray(
                manySteps ? "load" : number.c_str(), "static", content::CaeArray::VorCAE_LOCATION_NODAL,
                VorINCHES, &component, content::CaeArray::VorCAE_RESULT_TYPE_SCALAR));
        }
        EXPECT_TRUE(write(part));
        EXPECT_EQ(codes, Codes{VorFault::VorCAE_INVALID_RESULT_ARRAY_DATA});
        EXPECT_NE(messages.find("of part 'part' are left out"), std::string::npos) << messages;
        manager.destroyAll();
        const auto back = read("out/part.jt");
        ASSERT_TRUE(back);
        EXPECT_EQ(codes, Codes());
        EXPECT_NE(content::describeCaeResults().find("strain"), std::string::npos);
        manager.destroyAll();
    }
}

} // namespace
