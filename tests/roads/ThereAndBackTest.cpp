/*
 * Writes models, reads them back and compares descriptions of both, which are texts, so that a
 * failure shows what differs. One test compares the files themselves, from two writings of one
 * model and from a model that was read and written again. Where codes are checked they have to be
 * empty, as neither way may report a fault.
 */
#include "FileText.h"
#include "Models.h"
#include "Road.h"

namespace {

using ThereAndBack = RoadTest;

TEST_F(ThereAndBack, aModelComesBackAsItWas) {
    const auto car = models::car();
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    // The file of the root lies in the folder itself, those of the parts in one that has the name
    // of the root.
    EXPECT_EQ(fileNames(), (std::vector<std::string>{"car.jt", "car/body.jt", "car/wheel.jt"}));
    const auto back = read("out/car.jt");
    ASSERT_TRUE(back);
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describe::node(*back), describe::node(*car));
}

TEST_F(ThereAndBack, soDoesAllThatNodesHold) {
    const auto car = models::decoratedCar();
    // Taken before the export, which must not change the model in memory either.
    const std::string before = describe::node(*car);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describe::node(*car), before);
    const auto back = read("out/car.jt");
    ASSERT_TRUE(back);
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describe::node(*back), before);
}

// No node places it, as one does for all others.
TEST_F(ThereAndBack, theRootKeepsWhatIsSaidOfItsPlace) {
    const auto car = models::car();
    for (const auto visibility : {VorProperty::VorPUBLIC_SHARED, VorProperty::VorPUBLIC_INSTANCE}) {
        // The value repeats the visibility, which tells the two properties of one key apart in the
        // text below.
        VorProperty* property = VorEntityFactory::createProperty("Seen", visibility);
        property->setVisibility(visibility);
        car->addProp(property);
    }
    ASSERT_TRUE(write(car));
    EXPECT_EQ(describe::properties(*read("out/car.jt")), " Seen/0=0 Seen/0=1");
}

TEST_F(ThereAndBack, aPropertyMayHaveTheKeyOfNames) {
    const auto car = models::car();
    const std::string before = describe::node(*car);
    // The description from before lacks these, so they may neither rename a node nor come back
    // with it.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), car->child(0), car->child(2)})
        node->addProp(VorEntityFactory::createProperty("JT_PROP_NAME", "another", 0, 0));
    ASSERT_TRUE(write(car));
    EXPECT_EQ(describe::node(*read("out/car.jt")), before);
}

// The order of nodes, properties and attributes included
TEST_F(ThereAndBack, theSameModelMakesTheSameFiles) {
    const auto car = models::decoratedCar();
    ASSERT_TRUE(write(car, "first"));
    ASSERT_TRUE(write(car, "again"));
    EXPECT_TRUE(files("again") == files("first"));
    const auto back = read("first/car.jt");
    ASSERT_TRUE(write(back, "back"));
    // Comes before the comparison of all files because a difference between texts can be read. The
    // one below also finds a file too many.
    for (const std::string& name : fileNames("first"))
        EXPECT_EQ(fileText::of(directory / "back" / name), fileText::of(directory / "first" / name));
    EXPECT_TRUE(files("back") == files("first"));
}

} // namespace
