/*
 * Tests definitions of parametric primitives and the loops, profiles and curves that some of them
 * hold: what they return, which values they accept, and what they report. Most comparisons use the
 * text form, so that one string covers all values of a definition. Every test runs in the
 * LibraryTest fixture, which starts the library before the body and ends it afterwards. A Messages
 * object collects from its creation on, so a comparison with its text covers all reports on its
 * level since then.
 */
#include <Library.h>
#include <roads/content/AdvPrims.h>

#include <gmock/gmock.h>

using namespace content::advPrims;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

using Definition = LibraryTest;
// NaN makes every ordered comparison false, so a check such as value <= 0 would let it through.
// The tests use it to make sure that it is refused.
const double noNumber = std::nan(""), zero[] = {0, 0, 0}, up[] = {0, 1, 0};

// Cuts out the part from behind the colon to the one-digit flag after the slash.
// "VorAdvPrimDiskDef 0 1 0 ... : 2 / 0" gives "2 / 0", and a definition without values gives "/
// 0". Children printed after the flag are left out.
std::string valuesOf(const VorAdvPrimDef& def) {
    const std::string all = text(def);
    return all.substr(all.find(':') + 2, all.find('/') - all.find(':') + 1);
}

// The cast to a reference throws when the definition is of another kind, so a wrong index into the
// list can't go unnoticed.
template <class Def> Def& as(const VorEntityPtr<VorAdvPrimDef>& def) { return dynamic_cast<Def&>(*def); }

TEST_F(Definition, answersWhatItsCreatorTook) {
    // This table and the type numbers follow the order of everyKind().
    const char* const expected[] = {"0.5 0 2 1 2 3 4 / 1",
                                    "0 0.3 2 / 1",
                                    "2 -0.5 1.5708 / 0",
                                    "0.1 5 / 1",
                                    "2 1 3 / 0",
                                    "3 1 2 / 1",
                                    "4 2 1 3 / 1",
                                    "7 / 0",
                                    "7 6 / 0",
                                    "/ 0",
                                    "0 1 4 / 1",
                                    "-1 0 0 0 1 0 2 / 1",
                                    "0 1 4 / 0",
                                    "-1 0 0 0 1 0 6.28319 / 0"};
    const int types[] = {57, 58, 59, 60, 61, 62, 63, 64, 65, 67, 68, 69, 71, 72};
    // The axes are neither perpendicular nor of unit length, but the text must show them so.
    // Without its part along z, (2, 0, 5) leaves (2, 0, 0), which becomes 1 0 0.
    const double x[] = {2, 0, 5}, z[] = {0, 0, 3};
    for (std::size_t i = 0; const auto& def : everyKind(x, z)) {
        EXPECT_EQ(def->typeID(), types[i]);
        EXPECT_THAT(text(*def), HasSubstr("Def 1 2 3 1 0 0 0 0 1 :"));
        // The index moves on only here, after its last use for this definition.
        EXPECT_EQ(valuesOf(*def), expected[i++]);
    }
}

TEST_F(Definition, takesWhatItsSettersAcceptAndNothingElse) {
    // The references below point into this list, so it has to outlive them. Entry 9 is skipped, as
    // it has no values to set.
    const auto defs = everyKind();
    auto& box = as<VorAdvPrimBoxDef>(defs[0]);
    auto& cone = as<VorAdvPrimConeDef>(defs[1]);
    auto& sphere = as<VorAdvPrimSphereDef>(defs[2]);
    auto& cylinder = as<VorAdvPrimCylinderDef>(defs[3]);
    auto& pipe = as<VorAdvPrimCylinderPipeDef>(defs[4]);
    auto& torus = as<VorAdvPrimTorusDef>(defs[5]);
    auto& bentPipe = as<VorAdvPrimTorusPipeDef>(defs[6]);
    auto& disk = as<VorAdvPrimDiskDef>(defs[7]);
    auto& ring = as<VorAdvPrimRingDef>(defs[8]);
    auto& extruded = as<VorAdvPrimExtrudedAreaDef>(defs[10]);
    auto& revolved = as<VorAdvPrimRevolvedAreaDef>(defs[11]);
    auto& sheet = as<VorAdvPrimExtrudedProfileDef>(defs[12]);
    auto& shell = as<VorAdvPrimRevolvedProfileDef>(defs[13]);
    const Messages warnings;
    // Both chains of setters run before this body, in no fixed order. That doesn't matter as long
    // as refused calls change nothing, which the comparison of the values checks. The && chain
    // stops at the first refusal and the || chain at the first wrong acceptance, so either one
    // shows up as a failure.
    const auto check = [](const VorAdvPrimDef& def, bool accepted, bool anyBad, const char* values) {
        EXPECT_TRUE(accepted) << values;
        EXPECT_FALSE(anyBad) << values;
        EXPECT_EQ(valuesOf(def), values);
    };
    check(box,
          box.setTopOrigin(up) && box.setXBaseSize(5) && box.setYBaseSize(6) && box.setXTopSize(7) &&
              box.setYTopSize(8) && box.setIsCapped(0),
          box.setXBaseSize(0) || box.setYBaseSize(-1) || box.setXTopSize(noNumber) || box.setYTopSize(0) ||
              box.setTopOrigin(nullptr),
          "0 1 0 5 6 7 8 / 0");
    // A radius of 0 is fine, a height of 0 isn't. The semi-angle may be pi / 2 itself, but 1.6 is
    // already beyond it.
    check(cone, cone.setRadius(0) && cone.setSemiAngle(pi / 2) && cone.setHeight(3) && cone.setIsCapped(0),
          cone.setRadius(-1) || cone.setSemiAngle(0) || cone.setSemiAngle(1.6) || cone.setHeight(0),
          "0 1.5708 3 / 0");
    // The two angles are bound neither to a range nor to an order: 9 to -9 is accepted.
    check(sphere,
          sphere.setRadius(3) && sphere.setStartAngle(9) && sphere.setEndAngle(-9) && sphere.setIsCapped(1),
          sphere.setRadius(0), "3 9 -9 / 1");
    // The flag for caps is kept as given, here 5; the extruded area below turns the same 5 into 1.
    check(cylinder, cylinder.setRadius(1) && cylinder.setHeight(2) && cylinder.setIsCapped(5),
          cylinder.setRadius(noNumber), "1 2 / 5");
    // The outer radius must be larger than the inner one, and the inner one larger than 0.
    check(pipe, pipe.setOuterRadius(5, 4) && pipe.setHeight(6) && pipe.setIsCapped(1),
          pipe.setOuterRadius(2, 2) || pipe.setOuterRadius(2, 0), "5 4 6 / 1");
    // The major radius is given first and can't be smaller than the minor one; a negative angle is
    // accepted.
    check(torus, torus.setMajRadius(5, 4) && torus.setAngle(-1) && torus.setIsCapped(0),
          torus.setMajRadius(1, 2), "5 4 -1 / 0");
    // Here the major radius may be smaller than the outer one, as 1 is to 3, unlike for the torus.
    // The inner radius still can't exceed the outer, and an angle of more than a full turn is
    // accepted.
    check(bentPipe, bentPipe.setMajRadius(1, 3, 2) && bentPipe.setAngle(7) && bentPipe.setIsCapped(0),
          bentPipe.setMajRadius(0, 3, 2) || bentPipe.setMajRadius(9, 2, 3), "1 3 2 7 / 0");
    check(disk, disk.setRadius(2), disk.setRadius(0), "2 / 0");
    check(ring, ring.setOuterRadius(2, 1), ring.setOuterRadius(1, 2), "2 1 / 0");
    check(extruded, extruded.setPath(origin) && extruded.setIsCapped(5), extruded.setPath(zero), "1 2 3 / 1");
    // An angle of exactly 2 * pi is accepted, but 0 and 7 are not. The direction (1, 2, 3) is
    // refused, while the unit vectors along x here and along z for the shell below are taken.
    check(revolved,
          revolved.setRevolvingPoint(origin) && revolved.setRevolvingDir(xAxis) &&
              revolved.setAngle(2 * pi) && revolved.setIsCapped(0),
          revolved.setRevolvingDir(origin) || revolved.setAngle(0) || revolved.setAngle(7),
          "1 2 3 1 0 0 6.28319 / 0");
    check(sheet, sheet.setPath(origin), sheet.setPath(zero), "1 2 3 / 0");
    check(shell, shell.setRevolvingPoint(zero) && shell.setRevolvingDir(zAxis) && shell.setAngle(1),
          shell.setAngle(noNumber), "0 0 0 0 0 1 1 / 0");

    // The x axis is made perpendicular to z, here (0, 1, 0): (1, 2, 3) loses its y part, and (1,
    // 0, 3) divided by the root of 10 gives 0.31623 0 0.94868.
    EXPECT_TRUE(disk.setOrigin(up) && disk.setAxes(origin, up));
    EXPECT_FALSE(disk.setAxes(xAxis, xAxis) || disk.setAxes(zero, zAxis));
    EXPECT_EQ(text(disk), "VorAdvPrimDiskDef 0 1 0 0.31623 0 0.94868 0 1 0 : 2 / 0");
    // None of the refusals above may write a warning; the return value alone tells of them.
    EXPECT_EQ(warnings.text(), "");
}

TEST_F(Definition, isNotMadeOfValuesThatDescribeNothing) {
    // The index of the newest allocation, or 0 if there is none. An object left behind by one of
    // the failed creations would change it by the end of the test.
    const long alive = VorEntity::tailAllocation() ? VorEntity::tailAllocation()->allocIndex() : 0;
    {
        const Messages warnings;
        // Equal radii leave no wall, so creation gives null. It warns twice, from the check of the
        // values and from the factory.
        EXPECT_FALSE(F::createAdvPrimCylinderPipe(origin, xAxis, zAxis, 1, 1, 1, 1));
        EXPECT_EQ(warnings.text(), "WARNING:  _VorAdvPrimCylinderPipeDef::isValidPrimData()\n Invalid "
                                   "parameters for primitive creation.\n"
                                   "WARNING: VorEntityFactory::createAdvPrimCylinderPipe()\n      Failed to "
                                   "create cylinder pipe primitive. \n ");
        EXPECT_FALSE(F::createAdvPrimRevolvedProfile(origin, xAxis, zAxis, zero, origin, 1));
        // The text still holds the warnings of the pipe, so only its end is compared.
        EXPECT_THAT(warnings.text(), EndsWith("VorEntityFactory::createAdvPrimRevolveProfile()\n"));
    }
    EXPECT_FALSE(F::createAdvPrimArea(origin, zAxis, zAxis));
    EXPECT_FALSE(F::createAdvPrimDisk(origin, xAxis, zero, 1));
    EXPECT_FALSE(F::createAdvPrimDisk(origin, xAxis, zAxis, noNumber));
    EXPECT_FALSE(F::createAdvPrimDisk(nullptr, xAxis, zAxis, 1));
    EXPECT_FALSE(F::createAdvPrimExtrudedArea(origin, xAxis, zAxis, zero, 1));
    EXPECT_EQ(VorEntity::tailAllocation() ? VorEntity::tailAllocation()->allocIndex() : 0, alive);
}

TEST_F(Definition, ofAnAreaHoldsClosedLoops) {
    VorEntityPtr<VorAdvPrimAreaDef> area = F::createAdvPrimArea(origin, xAxis, zAxis);
    const auto open = chain(F::createAdvPrimLoop(), {line({0, 0}, {1, 0})}), closed = square(0, 1);
    const Messages errors(VorInfo::VorERROR);
    // Only the open loop gets a message, the null child is refused silently.
    EXPECT_FALSE(area->addChild(nullptr) || area->addChild(open));
    // The first loop becomes the boundary and later ones holes, which is why the open loop gets a
    // different message on the next try. The same loop may be added twice.
    EXPECT_TRUE(area->addChild(closed) && area->addChild(closed));
    EXPECT_FALSE(area->addChild(open));
    EXPECT_EQ(errors.text(),
              "ERROR: Invalid boundary loop : Curves are not connected head-to-tail to form close loop.\n"
              "ERROR: Invalid hole loop : Curves are not connected head-to-tail to form close loop.\n");
    // Starts out set, so that the failed lookup has to clear it.
    VorAdvPrimLoop* found = closed;
    EXPECT_FALSE(area->getChild(found, 2) || found || area->deleteChild(-1));
    // Deleting child 0 moves the second entry down to its index.
    EXPECT_TRUE(area->deleteChild(0) && area->getChild(found, 0));
    EXPECT_EQ(found, closed);
    EXPECT_EQ(area->numChildren(), 1);
    area.reset();
    // The loop was in the area twice; once the area is gone, only the reference of this test may
    // be left.
    EXPECT_EQ(closed->refCount(), 1);
}

TEST_F(Definition, ofAProfileHoldsAnOpenOne) {
    const VorEntityPtr<VorAdvPrimExtrudedProfileDef> def =
        F::createAdvPrimExtrudedProfile(origin, xAxis, zAxis, up);
    VorAdvPrimProfile* open = F::createAdvPrimProfile();
    open->addChild(line({0, 0}, {1, 0}));
    const Messages errors(VorInfo::VorERROR);
    // Setting the profile that is already held must not lose it; the text at the end still shows
    // its line.
    EXPECT_TRUE(def->setProfile(open) && def->setProfile(open));
    // A full circle ends where it starts, so it is closed and no profile. Null is refused without
    // a message.
    EXPECT_FALSE(def->setProfile(nullptr) ||
                 def->setProfile(chain(F::createAdvPrimProfile(), {arc({0, 0}, {1, 0}, 2 * pi)})));
    EXPECT_EQ(errors.text(), "ERROR: Invalid profile : Curves are not connected head-to-tail.\n");
    EXPECT_THAT(text(*def), EndsWith("( line 0 0 1 0 )"));
}

// Curves

using Curve = LibraryTest;

std::string endsOf(const VorEntityPtr<VorAdvPrimCurve>& curve) {
    // The nines show whether the call wrote anything: a curve without ends must still set all four
    // to 0.
    double ends[4] = {9, 9, 9, 9};
    const int known = curve->getEndPoints(ends, ends + 2);
    return (known ? "" : "none") + numbers(ends, 4);
}

TEST_F(Curve, endsWhereItsDataLeadOrSaysThatTheyDescribeNone) {
    // The arguments are centre, start and angle. A quarter turn from (1, 0) ends at (0, 1); in the
    // next line, a negative one with radius 2 around (1, 1) goes from (3, 1) to (1, -1).
    EXPECT_EQ(endsOf(arc({0, 0}, {1, 0}, pi / 2)), " 1 0 0 1");
    EXPECT_EQ(endsOf(arc({1, 1}, {3, 1}, -pi / 2)), " 3 1 1 -1");
    EXPECT_EQ(endsOf(line({1, 2}, {1, 2})), " 1 2 1 2");
    // With three coordinates the last is a weight, and the others are divided by it: (2, 4, 2) is
    // the point (1, 2).
    EXPECT_EQ(endsOf(nurbs(1, {0, 0, 1, 1}, {2, 4, 2, 3, 4, 1}, 3)), " 1 2 3 4");
    // In turn: no data set, degree 0, too few points for degree 2, a first knot that isn't
    // repeated, knots that span no range, and a first weight of 0.
    for (VorAdvPrimCurve* none :
         {F::createAdvPrimNURBSCurve(1, 2), nurbs(0, {0, 1, 2}, {0, 0, 1, 1}),
          nurbs(2, {0, 0, 0, 0, 0}, {0, 0, 1, 1}), nurbs(1, {0, 0.5, 1, 1}, {0, 0, 1, 1}),
          nurbs(1, {1, 1, 1, 1}, {0, 0, 1, 1}), nurbs(1, {0, 0, 1, 1}, {1, 1, 0, 2, 2, 1}, 3)})
        EXPECT_EQ(endsOf(none), "none 0 0 0 0");

    // Both curves start out degenerate and become usable through their setters, which read only
    // two coordinates. Half a turn around (1, 0) takes (1, 2) to (1, -2).
    const VorEntityPtr<VorAdvPrimLine> straight = line({0, 0}, {0, 0});
    const VorEntityPtr<VorAdvPrimCircle> round = arc({0, 0}, {0, 0}, 0);
    EXPECT_TRUE(straight->setStartPt(origin) && straight->setEndPt(up));
    EXPECT_TRUE(round->setCenter(xAxis) && round->setStartPt(origin) && round->setAngle(pi));
    EXPECT_EQ(endsOf(straight.get()) + endsOf(round.get()), " 1 2 0 1 1 2 1 -2");
}

TEST_F(Curve, ofFreeFormWarnsOfBadArguments) {
    const Messages warnings;
    // A negative degree brings a warning, but still an object, unlike the definitions, whose
    // creation gives null.
    const VorEntityPtr<VorAdvPrimNURBSCurve> curve = F::createAdvPrimNURBSCurve(-1, 3);
    EXPECT_FALSE(curve->setKnots(nullptr) || curve->setControlPoints(nullptr, 4));
    EXPECT_EQ(
        warnings.text(),
        "WARNING: VorAdvPrimNurbsCurve::VorAdvPrimNurbsCurve()\nInvalid input arguments.\n"
        "WARNING: VorAdvPrimNURBSCurve::setKnots()\nNULL pointer argument detected.\n"
        "WARNING: VorAdvPrimNURBSCurve::setControlPoints()\nNULL pointer argument detected.\n"
        "WARNING: VorAdvPrimNURBSCurve::setControlPoints()\nInvalid number of coordinates per point.\n");
    // The outputs start as nonzero values, so the zeros and null pointers expected below must come
    // from the call.
    int degree = 9, numKnots = 9, numPoints = 9, coordinates = 9;
    double some = 0, *knots = &some, *points = &some;
    EXPECT_TRUE(curve->getInternals(degree, numKnots, numPoints, knots, points, coordinates));
    EXPECT_FALSE(degree || numPoints || coordinates || knots || points);
}

TEST_F(Curve, joinsAChainOnlyAtItsEnd) {
    const auto loop = square(0, 1);
    const VorEntityPtr<VorAdvPrimCurve> apart = line({1, 1.0000000001}, {0, 1});
    const Messages errors(VorInfo::VorERROR);
    // The argument is the number of curves to keep, and it must be below the current count: 4 is
    // refused for a square.
    EXPECT_FALSE(loop->truncateChildren(4) || loop->truncateChildren(-1));
    EXPECT_TRUE(loop->truncateChildren(2));
    EXPECT_FALSE(loop->addChild(apart) || loop->addChild(nullptr));
    EXPECT_EQ(errors.text(),
              "ERROR: Invalid curve : Curve is not connected head-to-tail to previous curve .\n");
    EXPECT_EQ(loop->numChildren(), 2);

    // The gap may be as large as the rounding of the chain's coordinates.
    EXPECT_TRUE(loop->truncateChildren(0) && loop->addChild(line({1e6, 0}, {1, 1})) && loop->addChild(apart));
    // Near 1e6 doubles lie about 1.2e-10 apart, which covered the gap of 1e-10. With coordinates
    // up to 1 the rounding is around 2e-16, so the same gap is too wide again.
    EXPECT_TRUE(loop->truncateChildren(0) && loop->addChild(line({1, 0}, {1, 1})));
    EXPECT_FALSE(loop->addChild(apart));
}

TEST_F(Definition, refusesParallelAxesInAnyDirection) {
    const Messages warnings;
    const VorEntityPtr<VorAdvPrimDef> disk = F::createAdvPrimDisk(origin, xAxis, zAxis, 1);
    for (int i = 1; i < 20; ++i) {
        // x runs exactly against z, but the multiplication rounds, so the part of x across z may
        // come out tiny instead of 0. The check has to allow for that in many directions.
        const double z[] = {0.1 * i, 2, -3}, x[] = {-0.7 * z[0], -0.7 * z[1], -0.7 * z[2]};
        EXPECT_FALSE(VorEntityPtr<VorAdvPrimDef>(F::createAdvPrimDisk(origin, z, z, 1))) << i;
        EXPECT_FALSE(disk->setAxes(x, z)) << i;
        // A deviation of 1e-9 is far above rounding and must still count as a direction of its
        // own, so the tolerance can't simply be made wide.
        const double beside[] = {z[0] + 1e-9, z[1], z[2]};
        EXPECT_TRUE(disk->setAxes(beside, z)) << i;
    }
}

} // namespace
