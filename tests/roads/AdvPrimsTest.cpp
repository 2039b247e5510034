/*
 * Sends parts with sets of advanced primitives through the exporter and importer and compares what
 * returns. Most tests build a set, pass the part through thereAndBack, which also demands that no
 * fault codes arise, and compare text descriptions. Others look at the files themselves, at
 * bounds, at load options and at a damaged file. Primitives are known by handles, and a set ties
 * materials to those handles.
 */
#include "content/AdvPrims.h"
#include "Models.h"
#include "Road.h"

#include <gmock/gmock.h>

#include <random>

using namespace content;
using namespace content::advPrims;
using testing::EndsWith;

namespace {

class AdvPrimRoad : public RoadTest {
  protected:
    VorEntityPtr<VorPart> run = F::createPart("run", 1);

    // Creates and attaches a set on first use, so merely calling this gives a part an empty set.
    static VorAdvPrimSet& setOf(VorPart& part) {
        VorAdvPrimSet* set = nullptr;
        part.getAdvPrim(set);
        if (!set) part.setAdvPrim(set = F::createAdvPrimSet());
        return *set;
    }
    static VorPart& child(VorHierarchy* assembly, int index) {
        return *static_cast<VorPart*>(static_cast<VorAssembly*>(assembly)->child(index));
    }
    // A returned 0 is no sign of failure, since handles start at 0; a failure shows through the
    // expectation.
    static VorAdvPrimHandle addDisk(VorPart& part, double radius) {
        VorAdvPrimHandle handle = 0;
        EXPECT_TRUE(setOf(part).addPrimitive(F::createAdvPrimDisk(origin, xAxis, zAxis, radius), handle));
        return handle;
    }
    // Reads back run.jt, so the part must bear the name "run". Repeated calls with the same
    // directory write over the earlier file.
    VorEntityPtr<VorPart> thereAndBack(VorPart* part, const std::string& below = "out") {
        EXPECT_TRUE(write(part, below));
        EXPECT_EQ(codes, Codes());
        const VorEntityPtr<VorHierarchy> back = read(below + "/run.jt");
        EXPECT_EQ(codes, Codes());
        return static_cast<VorPart*>(back.get());
    }
};

TEST_F(AdvPrimRoad, everyKindComesBackUnderItsHandleAlsoTheSecondTime) {
    // The axes are orthogonal, as 3 * -1 + 1 * 3 + 0 * 0.7 = 0, but not of unit length.
    const double x[] = {3, 1, 0}, z[] = {-1, 3, 0.7};
    addAdvPrims(*run, x, z);
    const std::string before = describeAdvPrims(*run);
    // Handles run from 0 to 13; 2, 5, 8 and 11 have neither material.
    EXPECT_THAT(before, EndsWith("'primer' 0.75 on 0 3 6 9 12\n'zinc' 0.125 on 1 4 7 10 13\n"));
    const auto once = thereAndBack(run), twice = thereAndBack(once); // over the file that it came from
    EXPECT_EQ(describeAdvPrims(*run), before);
    EXPECT_EQ(describeAdvPrims(*once), before);
    EXPECT_EQ(describeAdvPrims(*twice), before);
    EXPECT_EQ(twice->numPolyLODs(), 0);
    int major = 0, minor = 0;
    twice->getJtFileVersion(major, minor);
    EXPECT_EQ(std::pair(major, minor), std::pair(10, 6));
}

TEST_F(AdvPrimRoad, theSameSetMakesTheSameFile) {
    addAdvPrims(*run);
    const auto back = thereAndBack(run, "first");
    ASSERT_TRUE(write(run, "again"));
    // The part that was read must give the same bytes as the one built in memory, so nothing may
    // depend on where the set came from.
    ASSERT_TRUE(write(back, "back"));
    EXPECT_TRUE(files("again") == files("first"));
    EXPECT_TRUE(files("back") == files("first"));
}

TEST_F(AdvPrimRoad, aSetFromAFileTakesMore) {
    addAdvPrims(*run);
    const auto back = thereAndBack(run);
    VorEntityPtr<VorAttrib> zinc;
    setOf(*back).getAttrib(1, zinc);
    // The new disk gets handle 14, continuing after the 13 read from the file.
    setOf(*back).addAttrib(addDisk(*back, 9), zinc);
    // A primitive has one material at a time, so handle 3 moves from the primer's list to that of
    // zinc.
    setOf(*back).addAttrib(3, zinc); // in place of the primer
    back->setMaterial(static_cast<VorMaterial*>(zinc.get()));
    const auto again = thereAndBack(back);
    EXPECT_THAT(describeAdvPrims(*again),
                EndsWith(": 9 / 0\n'primer' 0.75 on 0 6 9 12\n'zinc' 0.125 on 1 3 4 7 10 13 14\n"));
    VorMaterial* ofPart = nullptr;
    again->getMaterial(ofPart);
    ASSERT_TRUE(ofPart);
    EXPECT_EQ(ofPart->name(), "zinc");
}

TEST_F(AdvPrimRoad, partsOfOneFileMayShareSetsAndMaterials) {
    const auto a = models::part("a"), b = models::part("b"), c = models::part("c");
    const auto red = paint("red", 1), blue = paint("blue", 0);
    red->addProp(F::createProperty("Coats", 2));
    setOf(*a).addAttrib(addDisk(*a, 1), red);
    setOf(*b).addAttrib(addDisk(*b, 2), blue);
    setOf(*b).addAttrib(addDisk(*b, 3), red);
    // Parts b and c now hold the same set object, and red is used by two sets as well as by the
    // shape of a.
    c->setAdvPrim(&setOf(*b));
    VorShape* skin = nullptr;
    a->getPolyShape(skin, 0, 0);
    skin->setMaterial(red);
    const auto plant = models::assembly("plant", {a, b, c, models::placed(b, 1, 0, 0)});
    // Puts the whole assembly into plant.jt, so that the shared sets and materials meet in one
    // file.
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(plant));

    const auto back = read("out/plant.jt");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(describeAdvPrims(child(back, i)), describeAdvPrims(child(plant, i)));
    EXPECT_EQ(describe::geometry(child(back, 0), ""), describe::geometry(*a, ""));
    VorEntityPtr<VorAttrib> redAgain;
    setOf(child(back, 0)).getAttrib(0, redAgain);
    EXPECT_EQ(describe::properties(*redAgain), describe::properties(*red));
    // After reading, parts b and c have separate sets: a disk added to one must not appear in the
    // other.
    addDisk(child(back, 1), 4);
    EXPECT_EQ(describeAdvPrims(child(back, 2)), describeAdvPrims(*c));
}

TEST_F(AdvPrimRoad, primitivesGiveAPartItsBoundsAndItsFile) {
    addDisk(*run, 2);
    VorAdvPrimHandle handle = 0;
    // A centre that is not a number can't be bounded. This disk is left out of the box but still
    // counted after reading.
    const double nowhere[] = {std::nan(""), 0, 1e300};
    ASSERT_TRUE(setOf(*run).addPrimitive(F::createAdvPrimDisk(nowhere, xAxis, zAxis, 1), handle));
    VorPoint *min = nullptr, *max = nullptr;
    const auto back = thereAndBack(run);
    ASSERT_TRUE(back->getBBox(min, max));
    double corners[6];
    min->get(corners[0], corners[1], corners[2]);
    max->get(corners[3], corners[4], corners[5]);
    // The first disk alone gives this box: centre 1,2,3 and radius 2 span -1 to 3 in x and 0 to 4
    // in y, flat at z = 3.
    EXPECT_EQ(numbers(corners, 6), " -1 0 3 3 4 3");
    EXPECT_EQ(setOf(*back).numPrimitives(VorEntity::VorADVPRIMDISKDEF), 2);
}

TEST_F(AdvPrimRoad, anEmptySetComesBackAndARemovedOneDoesNot) {
    setOf(*run);
    VorAdvPrimSet* set = nullptr;
    const auto back = thereAndBack(run);
    back->getAdvPrim(set);
    EXPECT_TRUE(set);
    back->setAdvPrim(nullptr);
    // Having no set is not an error: the getter returns true and writes null over the pointer
    // found before.
    EXPECT_TRUE(thereAndBack(back)->getAdvPrim(set));
    EXPECT_FALSE(set);
}

TEST_F(AdvPrimRoad, primitivesComeWithAnyGeometryAlsoWhenShapesWait) {
    run->addPolyShape(models::square(), 0);
    addAdvPrims(*run);
    // The option stays on for the reads that follow. The part is then written again without its
    // shapes having been asked for, and they must still reach the file.
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto waiting = thereAndBack(run);
    EXPECT_EQ(describeAdvPrims(*waiting), describeAdvPrims(*run));
    const auto again = thereAndBack(waiting, "again");
    EXPECT_EQ(describeAdvPrims(*again), describeAdvPrims(*run));
    EXPECT_EQ(again->numPolyShapes(0), 1);
    importer->setBrepLoadOption(I::VorBREP_ONLY);
    EXPECT_EQ(describeAdvPrims(*thereAndBack(run)), describeAdvPrims(*run));
    // Primitives count as geometry, so this option drops them, although loading only breps above
    // kept them.
    importer->setBrepLoadOption(I::VorNO_GEOM);
    EXPECT_EQ(describeAdvPrims(*thereAndBack(run)), "");
}

TEST_F(AdvPrimRoad, aCylinderTakesFewBytesAndADamagedSetIsNotWrittenAsIfItWereWhole) {
    // A fixed seed gives the same cylinders on each run.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> any(0.1, 1);
    constexpr int count = 1000;
    for (int i = 0; i < count; ++i) {
        double v[9];
        for (double& number : v) number = any(random);
        VorAdvPrimHandle handle = 0;
        setOf(*run).addPrimitive(F::createAdvPrimCylinder(v, v + 3, v + 6, any(random), any(random), 1),
                                 handle);
    }
    EXPECT_EQ(setOf(*thereAndBack(run)).numPrimitives(VorEntity::VorADVPRIMCYLINDERDEF), count);
    std::string bytes = files().at("run.jt");
    // Each cylinder has 11 random numbers, 88 bytes as doubles; the limit of 150 covers these and
    // its share of the rest.
    EXPECT_LT(bytes.size(), 150u * count);

    // Flips one bit in the middle of the file, which the primitives dominate by size.
    bytes[bytes.size() / 2] ^= 1;
    // The temporary stream is closed at the end of this statement, so the bytes are on disk before
    // the read.
    std::ofstream(directory / "damaged.jt", std::ios::binary) << bytes;
    const auto damaged = read("damaged.jt");
    // The part itself still arrives, with a fault code for its primitives. Writing it is then
    // refused, so the loss can't pass into a new file unnoticed.
    ASSERT_TRUE(damaged);
    EXPECT_EQ(codes, Codes{VorFault::VorCREATE_PRIM_FAULT});
    EXPECT_FALSE(write(damaged));
}

} // namespace
