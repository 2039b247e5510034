/*
 * Runs each simplifier on small surfaces whose volume, area or record count can be worked out by
 * hand, then compares the result with its source. The helpers measure volume over a whole node
 * tree and build a box of loose triangles, which gives stripping, normals and collocation
 * something to join. Several tests reuse the same result node for successive calls, so refusals
 * are also met with a result left from before.
 */
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include "Surfaces.h"

#include <algorithm>
#include <set>

namespace {

using Jt::make;
using Node = Jt::SharedPtr<JtNode>;

double volume(const Node& node) {
    double sum = 0;
    // A lambda can't call itself by name, so it gets itself as an argument. The walk adds up the
    // triangles of each shape and applies no transform of its own on the way down.
    const auto visit = [&](const auto& self, const JtNode& node) -> void {
        if (const auto* shape = Jt::as<JtShape>(&node))
            shape->forEachTriangle(
                [&](const JtVec3f* p, const JtVec3f*) { sum += double(dot(p[0], cross(p[1], p[2]))) / 6; });
        for (int i = 0; i < node.numChildren(); ++i) self(self, *node.child(i));
    };
    visit(visit, *node);
    return sum;
}

/// A box from the origin, triangle by triangle, without normals.
Jt::SharedPtr<JtTriStripSet> box(float x, float y, float z) {
    const auto set = make<JtTriStripSet>();
    // The bits of a corner number pick its coordinates: 1 for x, 2 for y, 4 for z, so corner 5
    // lies at (x, 0, z). Each face lists its corners in strip order and is split into places 0, 1,
    // 2 and 2, 1, 3; the bottom face 0, 2, 1, 3 gives 0, 2, 1 and 1, 2, 3, both facing down.
    const int faces[6][4] = {{0, 2, 1, 3}, {4, 5, 6, 7}, {0, 1, 4, 5},
                             {2, 6, 3, 7}, {0, 4, 2, 6}, {1, 3, 5, 7}};
    for (const auto& face : faces)
        for (const auto& corners : {std::array{0, 1, 2}, std::array{2, 1, 3}}) {
            std::vector<float> coords;
            for (const int corner : corners) {
                const int at = face[corner];
                coords.insert(coords.end(), {at & 1 ? x : 0, at & 2 ? y : 0, at & 4 ? z : 0});
            }
            // Each triangle brings three records of its own, 36 for the box, so neighbours meet in
            // position only and share no record.
            set->topoMesh()->addPrimitive(0, 3, coords.data());
        }
    return set;
}

TEST(TriStripper, MakesLongStripsOfSingleTriangles) {
    const auto ball = sphere(30, 0x1A);
    number(*ball);
    const auto red = make<Jt::Material>();
    ball->appendAttribute(red);
    Node result;
    ASSERT_TRUE(JtTriStripper().simplify(ball, result));
    const auto& strips = static_cast<JtTriStripSet&>(*result);
    EXPECT_EQ(strips.numTriangles(), ball->numTriangles());
    EXPECT_LT(strips.numPrims(), ball->numPrims() / 8);
    EXPECT_LT(strips.topoMesh()->numVtxRecs(), ball->topoMesh()->numVtxRecs() / 5);
    // Face groups 0 and 1 must both still have strips; a strip that ran across the two would lose
    // this division.
    EXPECT_TRUE(strips.topoMesh()->numPrims(0) && strips.topoMesh()->numPrims(1)) << "face groups";
    EXPECT_EQ(strips.bindings(), ball->bindings());
    EXPECT_EQ(strips.attribute(0), red.get());
    EXPECT_NEAR(volume(result), volume(ball), 1e-4);
    EXPECT_EQ(ball->numPrims(), ball->numTriangles()) << "the source stays";
}

TEST(TriStripper, TakesPolygonsToo) {
    // an L: a fan from its first corner would leave it
    const float coords[] = {2, 1, 0, 1, 1, 0, 1, 2, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0};
    const auto polygons = make<JtPolygonSet>();
    polygons->topoMesh()->addPrimitive(3, 6, coords);
    polygons->appendAttribute(make<Jt::Material>());
    Node result;
    ASSERT_TRUE(JtTriStripper().simplify(polygons, result));
    EXPECT_EQ(polygons->numPrims(), 1);
    // The L is a square of side 2 without one unit square: 4 - 1 = 3. Triangles that covered the
    // notch would add to the area.
    EXPECT_FLOAT_EQ(result->area(), 3);
    EXPECT_EQ(result->numAttributes(), 1);
    EXPECT_EQ(static_cast<JtTriStripSet&>(*result).topoMesh()->faceGroupOfPrim(0), 3u);

    // No node, shapes without primitives and an empty group offer no triangles. The result still
    // holds the strips from above, so it must be cleared and not just left alone.
    for (const Node& nothing :
         {Node(), Node(make<JtTriStripSet>()), Node(make<JtPolygonSet>()), Node(make<JtGroup>())}) {
        EXPECT_FALSE(JtTriStripper().simplify(nothing, result));
        EXPECT_FALSE(result);
    }
}

TEST(Normals, AreSharpAtCreasesAndSmoothElsewhere) {
    const auto edgy = box(1, 2, 3), round = sphere(20, 2);
    number(*edgy);
    JtDecimationSimplifier simplifier;
    Node result;
    ASSERT_TRUE(simplifier.apply(edgy, result) && result->numChildren() == 1);
    auto* set = Jt::as<JtTriStripSet>(result->firstChild());
    ASSERT_TRUE(set && Jt::Bindings(set->bindings()).normals());
    // The two triangles of a face share a normal and can share records, so the 36 loose ones come
    // down to 24. Faces that meet at a corner can't, as a record has just one normal.
    EXPECT_EQ(set->topoMesh()->numVtxRecs(), 24u) << "three normals at each of eight corners";
    set->forEachTriangle([](const JtVec3f* p, const JtVec3f* normals) {
        const JtVec3f face = unit(cross(p[1] - p[0], p[2] - p[0]));
        for (int k = 0; k < 3; ++k) EXPECT_NEAR(dot(face, normals[k]), 1, 1e-5);
    });

    ASSERT_TRUE(simplifier.apply(round, result));
    set = Jt::as<JtTriStripSet>(result->firstChild());
    EXPECT_EQ(set->topoMesh()->numVtxRecs(), 2 + 19 * 40u) << "one for each place";
    set->forEachTriangle([](const JtVec3f* p, const JtVec3f* normals) {
        // On a unit sphere around the origin a point is its own outward normal, so the dot product
        // comes close to 1.
        for (int k = 0; k < 3; ++k) EXPECT_GT(dot(p[k], normals[k]), 0.99f);
    });

    simplifier.setComplexityTarget(0.5f);
    ASSERT_TRUE(simplifier.apply(round, result));
    // The share is held to a tolerance of 0.05, not to an exact count.
    EXPECT_NEAR(polygons(result) / double(polygons(round)), 0.5, 0.05);
    EXPECT_FALSE(simplifier.apply(make<JtPointSet>(), result));
}

TEST(Collocation, JoinsWhatLiesCloseAndNothingElse) {
    // a box whose triangles have drifted apart by a thousandth of its size
    const auto loose = box(1, 1, 1);
    Jt::TopoMeshInternals view;
    loose->topoMesh()->_acquireInternals(view);
    // The term i * 7 % 5 - 2 runs from -2 to 2, so a coordinate moves by at most 0.001: number 0
    // by -0.001, number 1 by nothing, number 2 by +0.001. Copies of a corner thus end up at most
    // 0.002 apart on an axis, which lies between the two ratios tried below.
    for (unsigned i = 0; i < 3 * view.numVtxRecs; ++i) view.coords[i] += 0.0005f * float(int(i * 7 % 5) - 2);
    loose->topoMesh()->_releaseInternals(view);
    EXPECT_GT(openEdges(*loose), 0);

    JtCollocateSimplifier simplifier;
    Node result;
    simplifier.setCollocationRatio(0.0001f);
    ASSERT_TRUE(simplifier.apply(loose, result));
    EXPECT_GT(openEdges(*result), 0);
    simplifier.setCollocationRatio(0.005f);
    ASSERT_TRUE(simplifier.apply(loose, result));
    EXPECT_EQ(openEdges(*result), 0);
    // Closing the gaps must not cost a triangle: six faces of two are still there.
    EXPECT_EQ(polygons(result), 12);
    simplifier.setCollocationRatio(2);
    EXPECT_FALSE(simplifier.apply(loose, result)) << "nothing is left in one point";
}

TEST(Enclosure, HoldsEverythingBelowANodeTightly) {
    const auto group = make<JtGroup>();
    const auto ball = sphere(40, 2);
    const auto place = make<JtXform>();
    // The transform sits on the ball and not on the group, so the simplifiers have to gather
    // attributes on their way down to get the right place.
    place->setMatrix(moved(5, 0, 0).data());
    const auto blue = make<Jt::Material>();
    blue->setPaletteIndex(3);
    ball->appendAttribute(place);
    ball->appendAttribute(blue);
    group->appendChild(ball);

    Node cuboid, hull;
    ASSERT_TRUE(JtBBoxSimplifier().simplify(group, cuboid));
    EXPECT_EQ(polygons(cuboid), 12);
    EXPECT_NEAR(volume(cuboid), 8, 1e-3);
    // The unit ball is moved to x = 5 and so begins at 4. The move has gone into the bounds.
    EXPECT_NEAR(cuboid->bBox().min[0], 4, 1e-5);
    // Of the ball's two attributes neither is simply handed on: the one left on the cuboid has no
    // palette index, though blue had 3.
    ASSERT_EQ(cuboid->numAttributes(), 1);
    EXPECT_EQ(cuboid->attribute(0)->paletteIndex(), JtAttribute::noPalette);

    JtHullSimplifier simplifier;
    EXPECT_FALSE(simplifier.simplify(group, hull)) << "no planes";
    simplifier.AddCubeFacePlanes();
    simplifier.AddCubeEdgePlanes();
    simplifier.AddCubeVertexPlanes();
    ASSERT_TRUE(simplifier.simplify(group, hull));
    EXPECT_GE(polygons(hull), 36);
    // The hull must lie around the ball, so its volume can't fall below 4/3 pi, and it must fit
    // much closer than the cuboid with its 8.
    EXPECT_LT(volume(hull), 4.8); // the ball has 4.19
    EXPECT_GT(volume(hull), 4.19);

    // A plate has two faces, an empty group none.
    const auto plate = make<JtTriStripSet>();
    const float coords[] = {0, 0, 1, 2, 0, 1, 0, 3, 1, 2, 3, 1};
    plate->topoMesh()->addPrimitive(0, 4, coords);
    ASSERT_TRUE(simplifier.simplify(plate, hull));
    // The plate is 2 by 3 and flat. With a front and a back of 6 each, the hull has area 12 and no
    // thickness.
    EXPECT_NEAR(hull->area(), 12, 1e-3);
    EXPECT_FALSE(simplifier.simplify(make<JtGroup>(), hull));
    EXPECT_FALSE(JtBBoxSimplifier().simplify(nullptr, hull));
}

TEST(RayEvaluator, TellsHowWellAStandInFits) {
    JtRaySimpEvaluator evaluator;
    const auto score = [&](const Node& source, const Node& simplified) {
        // The two start values differ, so a score that was never written can't pass as equal.
        // Equal scores from two runs also mean that the evaluator's rays don't change from call to
        // call.
        float score = -1, again = -2;
        EXPECT_TRUE(evaluator.evaluate(source, simplified, score) &&
                    evaluator.evaluate(source, simplified, again));
        EXPECT_EQ(score, again);
        return score;
    };
    const auto ball = sphere(60, 2), coarse = sphere(8, 2), flat = box(9, 9, 0.5f);
    const auto bracket = make<JtGroup>(); // two thin walls
    bracket->appendChild(box(10, 10, 1));
    bracket->appendChild(box(1, 10, 10));
    Node cuboid;
    EXPECT_FLOAT_EQ(score(ball, ball), 1);
    EXPECT_GT(score(ball, coarse), 0.9f);
    JtBBoxSimplifier().simplify(flat, cuboid);
    EXPECT_GT(score(flat, cuboid), 0.95f);
    JtBBoxSimplifier().simplify(ball, cuboid);
    // A unit ball fills 4.19 of the 8 in its cuboid, so the corners cost it much of the score.
    EXPECT_LT(score(ball, cuboid), 0.55f);
    JtBBoxSimplifier().simplify(bracket, cuboid);
    EXPECT_LT(score(bracket, cuboid), 0.55f);
    const auto away = make<JtGroup>();
    const auto place = make<JtXform>();
    place->setMatrix(moved(3, 0, 0).data());
    // The transform goes on a copy; on the ball itself it would move the source as well. Moved by
    // 3, the copy spans 2 to 4 in x and no longer meets the ball, which ends at 1.
    const Node copy = Jt::clone(Node(ball), false);
    copy->appendAttribute(place);
    away->appendChild(copy);
    EXPECT_LT(score(ball, away), 0.1f);

    float any;
    EXPECT_FALSE(evaluator.evaluate(ball, nullptr, any));
    EXPECT_FALSE(evaluator.evaluate(make<JtGroup>(), make<JtGroup>(), any));
}

} // namespace
