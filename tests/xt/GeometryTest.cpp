/*
 * Checks the XT curves and surfaces of the factory F by making them with one unit of length and
 * reading them back in another. Numbers go in through a creator and come out of getInternals or
 * getNurbsRepresentation as newly allocated arrays, which the test passes to taken() to be copied
 * and released. An output pointer must be null again before the next such call, so reads and
 * releases alternate. Refusals are told by a null object or a false result, with a code in the
 * error that the tests share.
 */
#include "XT.h"

#include <climits>

namespace {

using Geometry = XTTest;
const int twice[] = {2, 2};
const double zeroOne[] = {0, 1};

// The creator is told millimetres and the session is then set to centimetres, so 1000 must come
// back as 100 and the radius 50 as 5. The angle 0.25 is no length and stays. The reference of
// length 3 and the axis of length 5 come back with length 1.
TEST_F(Geometry, LengthsAreConvertedAndDirectionsNormalised) {
    const Vec at{1000, 0, 0}, reference{3, 0, 0}, axis{0, 0, 5};
    const Ptr<VorXTCone> cone =
        F::createXTCone(VorMILLIMETERS, at.data(), reference.data(), axis.data(), 50, 0.25, error);
    double *l = nullptr, *r = nullptr, *a = nullptr, radius = 0, angle = 0;
    F::setUnits(VorCENTIMETERS, error);
    ASSERT_TRUE(cone->getInternals(l, r, a, radius, angle, error));
    EXPECT_THAT(taken(l, 3), near({100, 0, 0}));
    EXPECT_THAT(taken(r, 3), near({1, 0, 0}));
    EXPECT_THAT(taken(a, 3), near({0, 0, 1}));
    EXPECT_THAT((std::vector{radius, angle}), near({5, 0.25}));
    EXPECT_EQ(cone->getXTType(), 4);

    // Collects warnings from here on, so it has to exist before the call that gives one.
    const Messages warnings;
    // An unknown unit does not make the read fail: it returns true with error 1008 and the values
    // are in metres, hence 50 mm as 0.05. A caller who looks at the result alone would miss the
    // wrong scale.
    EXPECT_TRUE(cone->getInternals(VorUNKNOWN, l, r, a, radius, angle, error));
    EXPECT_EQ(error, 1008);
    EXPECT_DOUBLE_EQ(radius, 0.05);
    EXPECT_THAT(warnings.text(), HasSubstr("VorXTCone::getInternals\nUnable to determine XT scale value."));
    EXPECT_FALSE(cone->getInternals(l, r, a, radius, angle, error)); // the arrays are still there
    EXPECT_EQ(error, 1001);
    // The refused call left the three arrays of the read before it in place, so they are still to
    // be released here.
    for (double* array : {l, r, a}) taken(array, 0);
}

// A curve in space has dimension 3, or 4 when a weight follows each point. With one coordinate
// fewer the points are parameters on a surface, which are no lengths. So {1000, 2000, 3000, 2}
// becomes {1, 2, 3, 2}, while {7, 8, 2} stays as it is.
TEST_F(Geometry, OnlyControlPointsInSpaceAreScaledAndNeverTheirWeights) {
    const struct {
        int dimension;
        bool rational;
        std::vector<double> given, inMetres;
    } cases[] = {{3, false, {0, 0, 0, 1000, 2000, 3000}, {0, 0, 0, 1, 2, 3}},
                 {4, true, {0, 0, 0, 1, 1000, 2000, 3000, 2}, {0, 0, 0, 1, 1, 2, 3, 2}},
                 {2, false, {0, 0, 7, 8}, {0, 0, 7, 8}},
                 {3, true, {0, 0, 1, 7, 8, 2}, {0, 0, 1, 7, 8, 2}}};
    for (const auto& c : cases) {
        // Degree 1 with 2 points needs 2 + 1 + 1 = 4 knots. They are given as the two values 0 and
        // 1 with multiplicity 2 each.
        const Ptr<VorXTBCurve> curve =
            F::createXTBCurve(VorMILLIMETERS, 1, 2, c.dimension, c.rational, c.given.data(), 2, twice,
                              zeroOne, false, false, Checked());
        int degree = 0, count = 0, dimension = 0, numKnots = 0, *multiplicities = nullptr;
        // periodic and closed start as true, so that finding false below proves they were written.
        bool rational = false, periodic = true, closed = true;
        double *points = nullptr, *knots = nullptr;
        ASSERT_TRUE(curve->getInternals(degree, count, dimension, rational, points, numKnots, multiplicities,
                                        knots, periodic, closed, error));
        EXPECT_THAT(taken(points, count * dimension), near(c.inMetres));
        EXPECT_THAT(taken(multiplicities, numKnots), ElementsAre(2, 2));
        EXPECT_THAT(taken(knots, numKnots), ElementsAre(0, 1));
        EXPECT_EQ(std::tie(degree, rational, periodic, closed), std::tuple(1, c.rational, false, false));
    }
}

TEST_F(Geometry, CreatorsRefuseWhatCannotServeAndSpareItsParts) {
    const double points[] = {0, 0, 0, 1, 0, 0};
    // These two are kept as plain pointers without a reference. A creator that took and dropped a
    // reference on its way to a refusal would destroy them, and the later lines would then use
    // dead objects.
    VorXTPolyline* polyline = F::createXTPolyline(2, points, 0, 0, error); // nobody holds these two
    VorXTPlane* flat = plane(origin);
    // The argument, and so the creator call, is evaluated before the body reads error, which is
    // why the code belongs to that very call.
    const auto errorOf = [&](const void* made) { return made ? 0 : error; };
    EXPECT_EQ(errorOf(F::createXTCircle(origin.data(), alongX.data(), nullptr, 1, error)), 1001);
    // The origin stands where the reference direction goes: a vector of length 0 cannot be
    // normalised.
    EXPECT_EQ(errorOf(F::createXTTorus(origin.data(), origin.data(), alongZ.data(), 2, 1, error)), 1001);
    EXPECT_EQ(errorOf(F::createXTPolyline(0, points, 0, 0, error)), 1001);
    EXPECT_EQ(errorOf(F::createXTBCurve(1, -2, 3, false, points, 2, twice, zeroOne, false, false, error)),
              1001);
    // 65536 times 65536 is 2 to the power of 32, which does not fit a 32-bit int. The counts must
    // be refused before anything is read, since points holds just six numbers.
    EXPECT_EQ(errorOf(F::createXTBSurf(1, 1, 65536, 65536, 3, false, points, 2, 2, twice, twice, zeroOne,
                                       zeroOne, false, false, false, false, error)),
              1001);
    EXPECT_EQ(errorOf(F::createXTOffset(nullptr, 1, error)), 1001);
    EXPECT_EQ(errorOf(F::createXTSPCurve(flat, polyline, error)), 1007);
    EXPECT_EQ(errorOf(F::createXTSwept(polyline, alongZ.data(), error)), 1007);
    EXPECT_EQ(errorOf(F::createXTSphere(origin.data(), alongX.data(), alongZ.data(), -1, error)), 11902);
    EXPECT_EQ(errorOf(F::createXTFace(error, -2)), 1004);
    // Asking both for their type shows that they outlived the refusals above.
    EXPECT_EQ(polyline->getXTType() + flat->getXTType(), 9);
    polyline->unref();
    flat->unref();
}

// The offset holds the spun surface and that holds the line, so one Ptr at the top keeps the chain
// alive. The line's count of 1 is the spun surface's reference. The distance 50 is given in
// centimetres and read as 0.5 metres.
TEST_F(Geometry, ASurfaceHoldsWhatItIsBuiltOn) {
    const Vec beside{2, 0, 0};
    VorXTLine* line = F::createXTLine(beside.data(), alongZ.data(), error);
    VorXTSpun* spun = F::createXTSpun(line, origin.data(), alongZ.data(), error);
    const Ptr<VorXTOffset> offset = F::createXTOffset(VorCENTIMETERS, spun, 50, error);
    VorXTSurface* below = nullptr;
    double distance = 0;
    ASSERT_TRUE(offset->getInternals(below, distance, error));
    EXPECT_EQ(below, spun);
    EXPECT_DOUBLE_EQ(distance, 0.5);
    EXPECT_EQ(line->refCount(), 1);
    // below still points to the surface from the first read, so this call fails, and it also
    // clears the pointer.
    EXPECT_FALSE(offset->getInternals(below, distance, error));
    EXPECT_EQ(below, nullptr);

    // Equality is that of the object, not of its shape: two planes made from the same origin
    // differ.
    EXPECT_TRUE(*offset == *offset);
    EXPECT_TRUE(*Ptr<VorXTPlane>(plane(origin)) != *Ptr<VorXTPlane>(plane(origin)));
}

TEST_F(Geometry, TheNurbsFormIsInTheSessionsUnits) {
    F::setUnits(VorMILLIMETERS, error);
    const Ptr<VorXTCylinder> wall =
        F::createXTCylinder(origin.data(), alongX.data(), alongZ.data(), 30, error);
    int n[7] = {}, *uMult = nullptr, *vMult = nullptr;
    bool b[5] = {};
    double *points = nullptr, *uKnots = nullptr, *vKnots = nullptr;
    // In n come the two degrees, the two pole counts, the numbers per pole and the two knot
    // counts, in that order. The range runs from (0, 0) to (1, 0.01).
    const auto ask = [&](VorXTSurface* surface) {
        return surface->getNurbsRepresentation(0, 0, 1, 0.01, {}, n[0], n[1], n[2], n[3], n[4], b[0], points,
                                               n[5], n[6], uMult, vMult, uKnots, vKnots, b[1], b[2], b[3],
                                               b[4], error);
    };
    ASSERT_TRUE(ask(wall));
    const std::vector<double> poles = taken(points, n[2] * n[3] * n[4]);
    EXPECT_THAT(std::vector(poles.begin(), poles.begin() + 4), near({30, 0, 0, 1}));
    // The last pole lies at u = 1 radian and at height 10. The range end 0.01 is thus taken in
    // metres even though the poles are in millimetres.
    EXPECT_THAT(std::vector(poles.end() - 4, poles.end()), near({30 * std::cos(1), 30 * std::sin(1), 10, 1}));
    // Releasing the rest also makes the pointers null for the second use of ask.
    taken(uMult, 0), taken(vMult, 0), taken(uKnots, 0), taken(vKnots, 0);

    const Messages warnings;
    EXPECT_FALSE(ask(Ptr<VorXTMesh>(F::createXTMesh(error))));
    // The degree is reset and error is 0 as well, so this refusal shows in the result and the
    // warning but not in the code.
    EXPECT_EQ(n[0] + error, 0);
    EXPECT_THAT(warnings.text(), HasSubstr("Unsupported surface type (VorXTMesh)"));
}

} // namespace
