/*
 * Tests boundary representations: curves made on demand from a stored short form, edges that have
 * no curve, the checks of complete() and of the index queries, the bounding box, and the move of
 * parameter circles into space. Most tests build a sound body, change its tables directly, and
 * then look at what the queries return or throw. Where a reference is needed, a second body built
 * with the same arguments stays unchanged.
 */
#include "Bodies.h"

#include <quill/JtBrep/geometry/UlpGeometry.h>

#include <gtest/gtest.h>

#include <functional>

namespace {

using namespace bodies;

template <int n, class C> JtFixedVec<float, n> at(const C& curve, float t) {
    JtFixedVec<float, n> p;
    curve.evaluate(t, p);
    return p;
}

TEST(UlpBrep, MakesCurvesFromTheirShortForm) {
    const auto full = cylinder(3, 5), brief = cylinder(3, 5);
    brief->storedUVCurves.resize(brief->numCoedges());
    for (Index c = 0; c < brief->numCoedges(); ++c) {
        auto& stored = brief->storedUVCurves[c];
        // The range has to be read here, before the curve is dropped at the end of this pass.
        brief->uvCurves[c]->getParamRange(stored.range);
        if (const auto circle = Jt::as<Jt::UVCircle<float>>(brief->uvCurves[c])) {
            stored.kind = 2;
            stored.index = Index(brief->storedUVCircles.size());
            brief->storedUVCircles.push_back(circle);
        } else {
            // The points at 0 and 1 give the line's origin and its step per unit of t, so the
            // short form keeps the parametrization even where the range isn't 0 to 1.
            const JtVec2f start = at<2>(*brief->uvCurves[c], 0), end = at<2>(*brief->uvCurves[c], 1);
            stored.kind = 1;
            stored.index = Index(brief->storedUVLines.size());
            brief->storedUVLines.push_back({start, end - start});
        }
        brief->uvCurves[c] = {};
    }
    brief->complete();
    for (Index c = 0; c < full->numCoedges(); ++c) {
        const auto curve = brief->coedgeUVCurve(c);
        // Asking twice must give the same curve, not a new one for each call.
        EXPECT_EQ(curve, brief->coedgeUVCurve(c));
        float range[2];
        curve->getParamRange(range);
        for (float s : {0.f, .3f, 1.f}) {
            const float t = range[0] + s * (range[1] - range[0]);
            EXPECT_LE(length(at<2>(*curve, t) - at<2>(*full->coedgeUVCurve(c), t)), 1e-6f);
        }
    }
    // The curve has to go first, so that the query must turn to the stored entry. Index 99 lies
    // past the stored curves and gives a null curve, not an exception.
    brief->uvCurves[0] = {};
    brief->storedUVCurves[0].index = 99;
    EXPECT_FALSE(brief->coedgeUVCurve(0));
}

TEST(UlpBrep, LetsEdgesWithoutCurvesFollowTheirFirstCoedge) {
    const auto body = cylinder(3, 5);
    for (auto& curve : body->xyzCurves) curve = {};
    for (Index e = 0; e < body->numEdges(); ++e) {
        JtVec3f start, end;
        body->edgeXYZCurve(e)->getEndPoints(start, end);
        // Start and end are compared separately, so a derived curve that runs against its edge
        // fails too.
        EXPECT_LE(length(start - body->points[body->startVertex(e)]), 1e-5f);
        EXPECT_LE(length(end - body->points[body->endVertex(e)]), 1e-5f);
    }
}

TEST(UlpBrep, RefusesTablesAndIndicesThatDontFit) {
    const std::vector<std::function<void(Brep&)>> damages{
        [](Brep& b) { b.faceLoops.clear(); },
        [](Brep& b) { b.faceLoops.back() += 1; },
        [](Brep& b) { std::swap(b.loopCoedges[1], b.loopCoedges[2]); },
        [](Brep& b) { b.coedgeEdges[3] = b.numEdges(); },
        [](Brep& b) { b.surfaces.push_back({}); },
        [](Brep& b) { b.storedUVCurves.resize(1); },
    };
    for (std::size_t i = 0; i < damages.size(); ++i) {
        // Damage stays in a body, so each case gets a new box; the number in the message tells
        // which case failed.
        const auto body = box({0, 0, 0}, {1, 2, 3});
        damages[i](*body);
        EXPECT_THROW(body->complete(), Jt::StdException) << i;
    }
    const auto body = box({0, 0, 0}, {1, 2, 3});
    // A box has 6 faces with 4 coedges each, so 24 is the first index past the coedges, and it is
    // too large for the shorter tables as well.
    for (Index bad : {Index(24), Brep::none}) {
        EXPECT_THROW(body->faceSurface(bad), Jt::StdException);
        EXPECT_THROW(body->loopOnFace(0, bad), Jt::StdException);
        EXPECT_THROW(body->coedgeOnLoop(bad, 0), Jt::StdException);
        EXPECT_THROW(body->partnerCoedge(bad), Jt::StdException);
        EXPECT_THROW(body->edgeXYZCurve(bad), Jt::StdException);
    }
}

TEST(UlpBrep, HasABoxNearItsEdges) {
    // A bracket far from the origin keeps its size; a face that reaches too far doesn't count.
    const auto bracket = box({4000, 0, 0}, {4020, 10, 5});
    EXPECT_EQ(bracket->bbox().min, JtVec3f(4000, 0, 0));
    EXPECT_EQ(bracket->bbox().max, JtVec3f(4020, 10, 5));
    // The cast holds because the surfaces of a box are planes. The face now claims to reach to
    // 1e9, while its edges stay where they were.
    static_cast<Jt::Plane<float>&>(*bracket->surfaces[5]).range.max = {1e9f, 1};
    const JtBox3f cut = ulpBrepBox(bracket.get());
    EXPECT_LT(cut.diagonal(), 1e4f);
    EXPECT_TRUE(cut.min[0] <= 4000 && cut.max[0] >= 4020);
}

TEST(UlpBrep, TurnsPlaneCirclesIntoCirclesInSpace) {
    const Jt::SharedPtr<Jt::Surface<float>> plane = new Jt::Plane<float>({0, 1, 0}, {1, 0, 0}, {1, 2, 3});
    for (bool winding : {true, false}) {
        const Jt::SharedPtr<Jt::UVCurve<float>> circle =
            new Jt::UVCircle<float>({1, 2}, {0, 1}, 3, winding, 0, 4);
        const auto curve = uvCurveToXYZCurve(plane, circle);
        for (float t : {0.f, 1.f, 4.f}) {
            // The expected point takes the long way: the circle gives plane parameters and the
            // plane turns them into space. The converted curve must reach it at the same t, for
            // both windings.
            JtVec3f p;
            plane->evaluate(at<2>(*circle, t), p);
            EXPECT_LE(length(at<3>(*curve, t) - p), 1e-5f) << winding << " at " << t;
        }
        // On a cylinder, a circle in the parameters is no circle in space, so the conversion must
        // refuse it.
        const Jt::SharedPtr<Jt::Surface<float>> wall =
            new Jt::Cylinder<float>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 1);
        EXPECT_THROW(uvCurveToXYZCurve(wall, circle), Jt::StdException);
    }
}

} // namespace
