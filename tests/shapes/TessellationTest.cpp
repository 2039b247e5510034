/*
 * Checks tessellation settings and the grouping of strips by face. The first fixture sets values
 * through the host's interface and reads them back there and in the core's parameters, where a
 * negative chordal tolerance stands for an absolute one. The second builds strip sets with chosen
 * face groups and follows the strip numbers into groups, whether added by hand or collected from a
 * list of sets.
 */
#include "Shapes.h"

#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/shapes/association/_VorTessGroup.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>

#include <cmath>

namespace {

using Factory = VorEntityFactory;
using Params = VorTessParams;

class TessParamsTest : public LibraryTest {
  protected:
    VorEntityPtr<VorTessParams> params = Factory::createTessParams(0, 0.5f, 0, 0, 0, 0, 0, 0, "fine");

    // Starts from -1, which no expected tolerance equals, so a read that stores nothing shows up
    // as a wrong value.
    double chordal() {
        double value = -1;
        params->getParameter(Params::VorTESSELLATION_CHORDAL, value);
        return value;
    }
    int isRelative() {
        int value = -1;
        params->getParameter(Params::VorTESSELLATION_RELATIVE_CHORDAL, value);
        return value;
    }
    float inCore() {
        JtBrepTessParams core;
        static_cast<_VorTessParams&>(*params).toJtBrepTessParams(core);
        return core.chordalTol();
    }
};

TEST_F(TessParamsTest, KeepsTheModeOfTheChordalToleranceInItsSign) {
    const auto set = [&](double value) {
        return params->setParameter(Params::VorTESSELLATION_CHORDAL, value);
    };
    const auto setRelative = [&](int on) {
        params->setParameter(Params::VorTESSELLATION_RELATIVE_CHORDAL, on);
    };
    EXPECT_EQ(isRelative(), 1);
    EXPECT_FALSE(set(3)) << "three times the model";
    setRelative(0);
    EXPECT_EQ(inCore(), -0.5f);
    EXPECT_TRUE(set(3));
    EXPECT_EQ(chordal(), 3);
    EXPECT_EQ(inCore(), -3);
    EXPECT_EQ(isRelative(), 0);

    // A negative tolerance at creation means absolute, and the host reads back its size, 0.5.
    // Setting 0.25 then turns the mode to relative, unlike above, where the mode had been set
    // explicitly and stayed absolute after set(3).
    params = Factory::createTessParams(0, -0.5f, 0, 0, 0, 0, 0, 0, "");
    EXPECT_EQ(isRelative(), 0);
    EXPECT_EQ(chordal(), 0.5);
    EXPECT_TRUE(set(0.25)) << "a new set takes relative values";
    EXPECT_EQ(isRelative(), 1);
    JtBrepTessParams absolute;
    // This copy gives a negative tolerance although the settings are relative at this point.
    static_cast<_VorTessParams&>(*params).copyToBrepTessParamsNegTol(absolute);
    EXPECT_EQ(absolute.chordalTol(), -0.25f);
}

TEST_F(TessParamsTest, RefusesValuesOutOfRangeAndOfAnotherType) {
    struct Case {
        Params::TessParamOption option;
        double value;
        int ok;
        const char* why = "";
    };
    // The cases share one params object and run in order, so a refused value is compared with what
    // an earlier case left behind: after 4 is refused, the angle is still float(M_PI). The refused
    // minimum angle 0.8 lies just above a quarter of pi, about 0.785.
    const Case cases[] = {
        {Params::VorTESSELLATION_ANGULAR, 3, 1},
        {Params::VorTESSELLATION_ANGULAR, float(M_PI), 1}, // rounded up
        {Params::VorTESSELLATION_MIN_ANGLE, float(M_PI_4), 1},
        {Params::VorTESSELLATION_ANGULAR, 4, 0},
        {Params::VorTESSELLATION_ANGULAR, NAN, 0},
        {Params::VorTESSELLATION_MIN_ANGLE, 0.8, 0},
        {Params::VorTESSELLATION_LENGTH, 50, 1},
        {Params::VorTESSELLATION_MAX_ASPECT, -1, 0},
        {Params::VorBREP_HOLE_REMOVAL_FRACTION, -7, 1},
        {Params::VorSIMPLIFIER_FRACTION, 1.5, 0, "[0.0f,1.0f].\n   TheValue = 1.5"},
        {Params::VorTESSELLATION_TRIM_SUPPRESS, 1, 0, "cannot be represented as a floating point number."},
        {Params::TessParamOption(13), 1, 0, "Unsupported value of VorTessParams::TessParamOption."},
    };
    for (const Case& c : cases) {
        Messages errors(VorInfo::VorERROR);
        EXPECT_EQ(params->setParameter(c.option, c.value), c.ok) << c.option << " " << c.value;
        EXPECT_THAT(errors.text(), HasSubstr(c.why));
        double stored = 0;
        params->getParameter(c.option, stored);
        // An accepted value must read back exactly and a refused one must not have been stored.
        // NAN equals nothing, so for that case this line holds whatever was stored.
        EXPECT_EQ(stored == c.value, c.ok != 0);
    }
}

TEST_F(TessParamsTest, ComparesAndCopiesAllSettings) {
    // The two objects differ just in their last argument, so that string takes part in the
    // comparison and is copied by the assignment.
    const auto other = hold(Factory::createTessParams(0, 0.5f, 0, 0, 0, 0, 0, 0, "coarse"));
    EXPECT_FALSE(*params == *other);
    *other = *params;
    EXPECT_TRUE(*params == *other);
}

class TessGroupTest : public LibraryTest {
  protected:
    static VorEntityPtr<VorTriStripSet> strips(std::vector<unsigned> groups) {
        VorEntityPtr set = Factory::createTriStripSet();
        for (unsigned group : groups) addStrip(*set, square(), group);
        return set;
    }
    static Indices stripsOf(const VorTessGroup& group) {
        int count = 0, number;
        group.getNumSets(count);
        Indices numbers;
        // Stops at the first number that can't be read, so a count that is too high gives a
        // shorter list instead of repeated numbers.
        for (int i = 0; i < count && group.getSetNum(i, number); ++i) numbers.push_back(unsigned(number));
        return numbers;
    }
};

TEST_F(TessGroupTest, CollectsStripsOfOneSetInOrder) {
    const auto set = strips({0, 0, 0});
    const auto group = hold(Factory::createTessGroup());
    Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(group->addSetNum(0)) << "no set yet";
    EXPECT_TRUE(group->setTriStripSet(set.get()));
    // Added as 2, 0 but read back as 0, 2: the group keeps its numbers sorted. In the next loop 2
    // is refused as a duplicate, 3 and -1 as outside the set's three strips.
    for (int number : {2, 0}) EXPECT_TRUE(group->addSetNum(number));
    for (int number : {2, 3, -1}) EXPECT_FALSE(group->addSetNum(number));
    EXPECT_THAT(errors.text(),
                HasSubstr("('3') is out of range.\nValid values for the assigned VorTriStripSet are [0,2]."));
    EXPECT_THAT(stripsOf(*group), ElementsAre(0, 2));

    EXPECT_TRUE(group->setFace(17));
    // False here means that nothing changed, as the face is 17 already.
    EXPECT_FALSE(group->setFace(17));
    const auto twin = hold(Factory::createTessGroup());
    twin->setTriStripSet(set.get());
    twin->addSetNum(0);
    twin->addSetNum(2);
    EXPECT_FALSE(*group == *twin);
    twin->setFace(17);
    EXPECT_TRUE(*group == *twin);
    // Assigning a set empties the list even if it is the same set, so numbers have to be added
    // after the set is chosen.
    EXPECT_TRUE(group->setTriStripSet(set.get()));
    EXPECT_THAT(stripsOf(*group), IsEmpty());
}

TEST_F(TessGroupTest, GroupsTheStripsOfSeveralSetsByTheirFace) {
    const auto a = strips({7, 9, 7}), b = strips({8}), clash = strips({9});
    const VorEntityPtr sets = new _VorEntityList;
    for (const auto& set : {a, b}) sets->append(set.get());
    VorEntityList* groups = nullptr;
    ASSERT_TRUE(VorTessGroup::buildGroupList(sets.get(), groups));
    const VorEntityPtr held = groups;
    ASSERT_EQ(groups->length(), 3);
    // Set a came with face groups 7, 9, 7. Building the list reorders its strips to 7, 7, 9, so
    // face 7 has strips 0 and 1, and face 9, last of the three groups, has strip 2.
    EXPECT_THAT(stripsOf(static_cast<VorTessGroup&>(*(*groups)[0])), ElementsAre(0, 1))
        << "sorted by face group";
    EXPECT_THAT(stripsOf(static_cast<VorTessGroup&>(*(*groups)[2])), ElementsAre(2));

    // Face 9 now occurs in two sets, but a group refers to one set. The call fails and nulls the
    // output pointer; the earlier list lives on through held.
    sets->append(clash.get());
    Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(VorTessGroup::buildGroupList(sets.get(), groups));
    EXPECT_FALSE(groups);
    EXPECT_THAT(errors.text(), HasSubstr("Unable to create VorTessGroup for multiple VorTriStripSets."));
}

} // namespace
