/*
 * Checks curves, surfaces and wires through the public factory: arcs are turned into NURBS and
 * recognised again, unsound data is refused, and the newest data set on an object is what it
 * returns. Shapes are judged by the points that samples() gets from tessellating an edge, and raw
 * data by the copy that Nurbs takes. Both helpers come back empty on failure, which the tests for
 * bad input rely on. Arrays handed out by the library are copied and then released through the
 * factory.
 */
#include "Meshes.h"

#include <Library.h>
#include <roads/content/Brep.h>

#include <gmock/gmock.h>

#include <numbers>

namespace {

using content::Numbers;
using std::numbers::pi;
using testing::HasSubstr;
using F = VorEntityFactory;
using Curves = LibraryTest;

// The two directions are at right angles, 1*2 - 2*1 + 2*0 = 0, so together with their cross
// product they form a frame of unit vectors for the arcs.
const JtVec3d centre(3, -2, 7), normal = unit(JtVec3d(1, 2, 2)), major = unit(JtVec3d(2, -1, 0));

VorPoint* point(const JtVec3d& p) { return F::createPoint(p[0], p[1], p[2]); }
JtVec3d position(const VorPoint* p) {
    JtVec3d xyz;
    p->get(xyz.data());
    return xyz;
}

/// As an edge would be drawn
std::vector<JtVec3d> samples(VorXYZCurve* curve) {
    const VorEntityPtr<VorEdge> edge = F::createEdge();
    edge->setCurve(curve);
    VorLineStripSet* strip = nullptr;
    // Failure gives an empty list, so calling front() or back() on the result needs a curve known
    // to be sound.
    if (!edge->tessellate(meshes::tolerances(0.001), strip)) return {};
    float *points = nullptr, *none = nullptr;
    int count = 0, n = 0;
    // Only the points of the first set are wanted. The temporary pointer releases the strip after
    // the call, while the array of points is separate and is freed below.
    VorEntityPtr<VorShape>(strip)->getInternal(points, count, none, n, none, n, none, n, 0);
    std::vector<JtVec3d> all;
    for (int i = 0; i < count; ++i) all.emplace_back(JtVec3f::from(points + 3 * i));
    F::deleteMemory(points);
    return all;
}

struct Nurbs {
    explicit Nurbs(const VorXYZCurve& curve) {
        int numKnots = 0;
        double *k = nullptr, *p = nullptr;
        // When the curve has no data to give, the vectors stay empty and the counts keep what the
        // call left in them.
        if (!curve.getInternals(degree, numKnots, count, k, p, dimension)) return;
        knots.assign(k, k + numKnots), points.assign(p, p + count * dimension);
        F::deleteMemory(k), F::deleteMemory(p);
    }
    int degree = 0, count = 0, dimension = 0;
    Numbers knots, points;
};

TEST_F(Curves, ArcsBecomeNurbsAndAreKnownAgain) {
    // A minor radius of 5 equals the major one and makes a circle; 2 makes an ellipse.
    for (const double minor : {5., 2.})
        for (const auto& [from, sweep] :
             {std::pair(0., pi / 2), {0.3, 1.}, {1., pi}, {2., 4.}, {-1., 5.5}, {0., 2 * pi}}) {
            SCOPED_TRACE(testing::Message() << minor << " " << from << " " << sweep);
            const auto at = [&](double t) {
                return centre + major * (5 * std::cos(t)) + cross(normal, major) * (minor * std::sin(t));
            };
            // A full turn uses the very same angle for both ends, because sin and cos of from + 2
            // pi could differ in the last digits and the ends would no longer coincide.
            VorPoint *start = point(at(from)), *end = point(at(sweep == 2 * pi ? from : from + sweep));
            VorEntityPtr<VorAnalyticCurve> arc;
            if (minor == 5)
                arc = F::createCircleCurve(start, end, point(centre), normal.data());
            else
                arc = F::createEllipseCurve(start, end, point(centre), 5, minor, normal.data(), major.data());
            ASSERT_TRUE(arc);

            // The first round starts from the arc the factory made, the second from the one that
            // was recognised, so the recognised arc must itself convert and be recognised again.
            for (int round = 0; round < 2; ++round) {
                VorXYZCurve* made = nullptr;
                ASSERT_TRUE(arc->getXYZCurve(made));
                const VorEntityPtr<VorXYZCurve> curve = made;
                double turned = 0, angle = from;
                for (const JtVec3d& p : samples(curve)) {
                    // Dividing by each radius first gives back the parameter t of at(t), not the
                    // angle seen from the centre. On an ellipse those two differ.
                    const double next =
                        std::atan2(dot(p - centre, cross(normal, major)) / minor, dot(p - centre, major) / 5);
                    EXPECT_LT(length(p - at(next)), 1e-4);
                    // Each step is brought into the range from -pi to pi before it is added, so
                    // going from 3 to -3 counts as about 0.28 and not as -6. The sum then shows
                    // both the length and the direction of the sweep, even past half a turn.
                    turned += std::remainder(next - std::exchange(angle, next), 2 * pi);
                }
                EXPECT_NEAR(turned, sweep, 1e-4);

                Nurbs data(*curve);
                // The points have four values each, with the weight last.
                for (std::size_t w = 3; w < data.points.size(); w += 4) EXPECT_GT(data.points[w], 0);
                // Moving and stretching the knots, 0 to 2 and 1 to 12, leaves the shape as it was.
                // Recognition must not depend on the knots running from 0 to 1.
                for (double& knot : data.knots) knot = 2 + 10 * knot;
                curve->setKnots(data.knots.data());
                VorAnalyticCurve* known = nullptr;
                ASSERT_TRUE(VorAnalyticCurve::getCurve(curve, known));
                ASSERT_TRUE(known);
                EXPECT_EQ(known->typeID(), arc->typeID());
                // The smart pointer takes hold of the arc before the extra reference is given
                // back. In the other order the arc could be gone before it is held.
                arc = known;
                known->unref();
            }
        }
}

TEST_F(Curves, ASplineIsNoneOfThem) {
    VorAnalyticCurve* known = nullptr;
    // The small one spans just 0.003, so a fixed tolerance that is too coarse could take it for a
    // line.
    for (const double size : {1., 1e-3}) { // of a part in metres
        Numbers points{0, 0, 0, 1, 2, 0, 2, -1, 1, 3, 0, 0};
        for (double& value : points) value *= size;
        const VorEntityPtr<VorXYZCurve> spline =
            content::filled(F::createXYZCurve(3, 4), {0, 0, 0, 0, 1, 1, 1, 1}, points, 3);
        // True with a null result means that the curve was examined and is no analytic one. False
        // is kept for a call that could not be carried out, as with the null curve below.
        EXPECT_TRUE(VorAnalyticCurve::getCurve(spline, known));
        EXPECT_FALSE(known);
    }
    EXPECT_FALSE(VorAnalyticCurve::getCurve(nullptr, known));
}

TEST_F(Curves, BadArcsAreRefusedAndLeaveTheHostItsPoints) {
    const Messages warnings;
    VorPoint *a = point({1, 0, 0}), *b = point({0, 1, 0}), *far = point({0, 2, 0}), *middle = point({});
    const double z[] = {0, 0, 1}, x[] = {1, 0, 0}, zero[3] = {};
    // No axis, one without length, and one that lies in the plane of the points instead of at
    // right angles to it.
    for (const double* axis : {static_cast<const double*>(nullptr), zero, x})
        EXPECT_FALSE(F::createCircleCurve(a, b, middle, axis));
    // The two ends are at distances 1 and 2 from the centre, so no circle passes through both.
    EXPECT_FALSE(F::createCircleCurve(a, far, middle, z));
    EXPECT_FALSE(F::createCircleCurve(a, nullptr, middle, z));
    // With a major direction along y both points would lie on this ellipse, at 1 on the minor and
    // 2 on the major axis. Only the missing direction makes it bad.
    EXPECT_FALSE(F::createEllipseCurve(a, far, middle, 2, 1, z, zero));
    EXPECT_FALSE(F::createEllipseCurve(a, far, middle, 2, 1, z, nullptr));
    EXPECT_THAT(warnings.text(), HasSubstr("do not define a valid circle"));
    // The refused calls must not have taken or released the points, since the lines now use all
    // four of them.
    const VorEntityPtr<VorLineCurve> lines[] = {F::createLineCurve(a, b), F::createLineCurve(far, middle)};
    // Calling a line an elliptic arc gives it no centre or radii, so the conversion has to fail.
    lines[0]->setType(VorCurve::ELLIPTIC_ARC);
    VorXYZCurve* curve = nullptr;
    EXPECT_FALSE(lines[0]->getXYZCurve(curve));
}

TEST_F(Curves, ThoseWithoutSoundDataFailPolitely) {
    const Messages warnings;
    EXPECT_FALSE(F::createXYZCurve(16, 17));
    const Numbers many(64, 1.0);
    // The first pair is well formed and only lacks its data. The others have too few points for
    // the degree, a degree of zero, a negative count, and a count so large that adding the degree
    // to it overflows an int.
    for (const auto& [degree, count] : {std::pair(1, 2), {3, 2}, {0, 2}, {1, -1}, {3, INT_MAX}}) {
        const VorEntityPtr<VorXYZCurve> curve = F::createXYZCurve(degree, count);
        EXPECT_FALSE(curve->setKnots(nullptr));
        // No point has five values; the valid calls in these tests use 3 or 4.
        EXPECT_FALSE(curve->setControlPoints(many.data(), 5));
        EXPECT_EQ(Nurbs(*curve).points, Numbers{});
        EXPECT_TRUE(samples(curve).empty());
    }
    const VorEntityPtr<VorXYZCurve> none = F::createXYZCurve(1, -1);
    EXPECT_FALSE(none->setType(VorCurve::STRAIGHT));
    EXPECT_EQ(none->type(), VorCurve::SPLINE);
    // INT_MAX overflows as soon as the knots of one direction are counted. 65536 fits by itself,
    // but its square is 2^32. The array holds only 64 numbers, so the refusal has to come before
    // it is read.
    for (const int count : {INT_MAX, 1 << 16}) { // more than can be counted, in one direction or in both
        const VorEntityPtr<VorNURBSSurface> surface = F::createNURBSSurface(1, 1, count, count);
        EXPECT_FALSE(surface->setKnots(many.data(), many.data()));
        EXPECT_FALSE(surface->setControlPoints(many.data(), 3));
    }
}

TEST_F(Curves, OneThatWasReversedRunsBackwards) {
    const VorEntityPtr<VorXYZCurve> curve = content::line({0, 0, 0}, {1, 0, 0});
    curve->reverseDirection();
    EXPECT_EQ(samples(curve).front()[0], 1);
}

TEST_F(Curves, ASurfaceKeepsItsNewestKnots) {
    const VorEntityPtr<VorNURBSSurface> surface = F::createNURBSSurface(1, 1, 2, 2);
    const Numbers points{0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0}, newer{0, 0, 5, 5};
    ASSERT_TRUE(surface->setKnots(content::lineKnots.data(), content::lineKnots.data()));
    ASSERT_TRUE(surface->setControlPoints(points.data(), 3));
    // Knots and points are set a second time, and the final read must show the knots from 0 to 5,
    // not those of the first round.
    ASSERT_TRUE(surface->setKnots(newer.data(), newer.data()));
    ASSERT_TRUE(surface->setControlPoints(points.data(), 3));
    int n[7];
    double *us = nullptr, *vs = nullptr, *net = nullptr;
    ASSERT_TRUE(surface->getInternals(n[0], n[1], n[2], n[3], n[4], n[5], us, vs, net, n[6]));
    EXPECT_EQ(Numbers(us, us + 4), newer);
    for (double* array : {us, vs, net}) F::deleteMemory(array);

    // At degree 1 clamped knots start and end with a pair of equal values, which these do not.
    // They are accepted here and refused once the control points arrive.
    const Numbers open{0, 1, 2, 3};
    const VorEntityPtr<VorNURBSSurface> other = F::createNURBSSurface(1, 1, 2, 2);
    ASSERT_TRUE(other->setKnots(open.data(), open.data())); // nobody looks at them yet
    const Messages warnings;
    EXPECT_FALSE(other->setControlPoints(points.data(), 3));
    EXPECT_THAT(warnings.text(), testing::HasSubstr("Operation failed.\nThe knots aren't clamped: "));
}

// The curve is set in one form and read in the other. The second pass fails if the conversion from
// the first is still handed out.
TEST_F(Curves, AWireHasItsNewestCurveInBothForms) {
    const VorEntityPtr<VorWire> wire = F::createWire();
    for (int x = 1; x < 3; ++x) {
        wire->setCurve(content::line({0, 0, 0}, {1. * x, 0, 0}));
        VorCurve* curve = nullptr;
        ASSERT_TRUE(wire->getCurve(curve));
        ASSERT_TRUE(curve->isOfType(VorEntity::VorLINECURVE));
        VorPoint *start = nullptr, *end = nullptr;
        static_cast<VorLineCurve*>(curve)->getInternals(start, end);
        EXPECT_EQ(position(end)[0], x);
    }
    const VorEntityPtr<VorWire> other = F::createWire();
    for (int x = 1; x < 3; ++x) {
        other->setCurve(F::createLineCurve(point({}), point({1. * x, 0, 0})));
        VorXYZCurve* curve = nullptr;
        ASSERT_TRUE(other->getCurve(curve));
        EXPECT_EQ(samples(curve).back()[0], x);
    }
}

TEST_F(Curves, TheLastCurveOfAWireCountsWhateverItsForm) {
    const VorEntityPtr<VorWire> wire = F::createWire();
    for (int x = 1; x < 5; ++x) {
        // Odd lengths are set as NURBS and even ones as line curves, but the reading is always as
        // NURBS. After a switch of form, the end point shows whether an older curve was returned.
        if (x % 2)
            wire->setCurve(content::line({0, 0, 0}, {1. * x, 0, 0}));
        else
            wire->setCurve(F::createLineCurve(point({}), point({1. * x, 0, 0})));
        VorXYZCurve* curve = nullptr;
        ASSERT_TRUE(wire->getCurve(curve));
        EXPECT_EQ(samples(curve).back()[0], x);
    }
}

TEST_F(Curves, AWiresPropertyIsFoundUnderItsOwnName) {
    const VorEntityPtr<VorWire> wire = F::createWire();
    ASSERT_TRUE(wire->addProp(F::createProperty("gauge", 12)));
    int count = 0;
    EXPECT_TRUE(wire->deleteProp(VorString("gauge")));
    wire->numProps(count);
    EXPECT_EQ(count, 0);
}

} // namespace
