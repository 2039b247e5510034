/*
 * Runs KivGESimpLODOptimizer over small models and checks the levels it makes. Builders put shapes
 * under groups and the groups under a JtRangeLOD, whose children are the levels from fine to
 * coarse. A test sets the switches, then the fractions, and passes that node to optimize, which
 * adds or replaces children in place, so the outcome is read off the same node. The switches come
 * first because they decide which lists of fractions are accepted. Without smart fractions,
 * fraction i belongs to child i and is measured against the finest level.
 */
#include "Surfaces.h"

#include <quill/export/content/Restripper.h>
#include <quill/export/levels/LodOptimiser.h>
#include <quill/tarn/graph/simplify/SeenTriangles.h>

#include <set>

namespace {

using Jt::make;
using Node = Jt::SharedPtr<JtNode>;

Node group(std::initializer_list<Node> children) {
    const Node node = make<JtGroup>();
    for (const Node& child : children) node->appendChild(child);
    return node;
}

/// Levels of detail with these ones, each a group of shapes.
Node levels(std::initializer_list<Node> groups) {
    const Node node = make<JtRangeLOD>();
    for (const Node& level : groups) node->appendChild(level);
    return node;
}

/// Each side is cut into so many squares each way.
Node cube(int squares, float x = 0) {
    // Six sides of squares strips with 2 * squares triangles each make 12 * squares * squares in
    // all: cube(1) has 12, cube(3) 108, cube(10) 1200. The edge length stays 1 whatever the number
    // of squares.
    const auto set = make<JtTriStripSet>();
    for (int side = 0; side < 6; ++side)
        for (int row = 0; row < squares; ++row) {
            std::vector<float> strip;
            for (int i = 0; i < 2 * squares + 2; ++i) {
                float point[3];
                // side / 2 picks the axis and side % 2 the end of it, so sides 0 and 1 lie at x =
                // 0 and x = 1.
                point[side / 2] = float(side % 2);
                // Successive points alternate between the two edges of the row. Adding side swaps
                // which edge comes first on every other side, so that opposite faces wind in
                // opposite senses and the cube is oriented consistently.
                const float u = float(row + (i + side) % 2) / float(squares),
                            v = float(i / 2) / float(squares);
                point[(side / 2 + 1) % 3] = u;
                point[(side / 2 + 2) % 3] = v;
                point[0] += x;
                strip.insert(strip.end(), point, point + 3);
            }
            set->topoMesh()->addPrimitive(0, unsigned(strip.size() / 3), strip.data());
        }
    return set;
}

std::vector<int> counts(const Node& levels) {
    std::vector<int> counts;
    for (const Node& level : levels->children()) counts.push_back(polygons(level));
    return counts;
}

class LodOptimiser : public testing::Test {
  protected:
    // The test framework builds a new fixture for each test, so switches and fractions don't carry
    // over from one test to the next.
    KivGESimpLODOptimizer optimizer;
    bool setFractions(const std::vector<float>& fractions) {
        return optimizer.setFractions(fractions.data(), int(fractions.size()));
    }
    // The smart switch also lets the optimiser go on past the given fractions, so tests that pass
    // true can't expect exactly as many levels as fractions.
    void setSwitches(bool smart, bool low) { // as exporters do
        optimizer.setSmartFractions(smart);
        optimizer.setExtendLevels(smart);
        optimizer.setAutoLowLevels(low);
    }
};

TEST_F(LodOptimiser, ChecksFractions) {
    EXPECT_TRUE(setFractions({2.0f, 0.5f})) << "the first one may be anything";
    // One list rises from 0.5 to 0.6, one goes below zero and one holds a NaN. A refused list must
    // leave the accepted one in force, which the size of 2 and the leading 2 below confirm.
    for (const std::vector<float>& wrong :
         {std::vector<float>{1, 0.5f, 0.6f}, {1, -0.1f}, {1, std::nanf("")}})
        EXPECT_FALSE(setFractions(wrong));
    const float* kept = nullptr;
    unsigned count = 0;
    optimizer.getFractions(kept, count);
    ASSERT_EQ(count, 2u);
    EXPECT_EQ(kept[0], 2);
    // Without smart fractions a list may rise again, but a later value above 1 is still refused.
    optimizer.setSmartFractions(false);
    EXPECT_TRUE(setFractions({1, 0.5f, 0.6f}));
    EXPECT_FALSE(setFractions({1, 1.5f}));
    EXPECT_FALSE(optimizer.setFractions(nullptr, 1));
    // A count of zero is a valid, empty list, unlike a null pointer with a count of 1 or a
    // negative count. With it in force, optimize succeeds and leaves the single level as it was.
    EXPECT_TRUE(optimizer.setFractions(kept, 0));
    EXPECT_FALSE(optimizer.setFractions(kept, -1));
    const Node node = levels({group({sphere(5, 2)})});
    EXPECT_TRUE(optimizer.optimize(node.get()));
    EXPECT_EQ(node->numChildren(), 1);
}

TEST_F(LodOptimiser, MakesTheLevelsThatAreAskedFor) {
    setSwitches(false, false);
    const auto ball = sphere(40, 0xA);
    number(*ball);
    const Node node = levels({group({ball, make<JtPointSet>()})});
    const int all = polygons(node->child(0));
    setFractions({1, 0.4f, 0.05f});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    const std::vector<int> made = counts(node);
    ASSERT_EQ(made.size(), 3u);
    EXPECT_EQ(made[0], all);
    // The tolerance is a tenth of the target, since decimation doesn't hit a count exactly.
    EXPECT_NEAR(made[1], 0.4 * all, 0.04 * all);
    EXPECT_NEAR(made[2], 0.05 * all, 0.005 * all);
    for (int level = 0; level < 3; ++level) {
        ASSERT_EQ(node->child(level)->numChildren(), 2) << "the points stay";
        const auto& set = static_cast<JtTriStripSet&>(*node->child(level)->child(0));
        // Fewer strips than half the triangles means more than two triangles to a strip on
        // average. This is asked of level 0 too, while the ball keeps one triangle per strip, so
        // level 0 must hold a shape other than the ball.
        EXPECT_LT(set.numPrims(), set.numTriangles() / 2) << "long strips";
        EXPECT_EQ(openEdges(set), 0);
    }
    EXPECT_EQ(ball->numPrims(), ball->numTriangles()) << "the model's own shape stays";
}

TEST_F(LodOptimiser, CopiesLevelsWithoutCopyingMeshes) {
    setSwitches(false, false);
    const auto ball = sphere(10, 2);
    const Node node = levels({group({ball})});
    setFractions({1, 1, 1});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    // Restripping comes before the checks because it too has to keep a mesh that several levels
    // share as one mesh.
    quill::Restripper().restrip({node});
    ASSERT_EQ(node->numChildren(), 3);
    const auto shape = [&](int level) { return static_cast<JtTriStripSet*>(node->child(level)->child(0)); };
    // Each level has a shape node of its own, yet a fraction of 1 changes nothing, so both nodes
    // can refer to the same mesh.
    EXPECT_NE(shape(0), shape(2));
    EXPECT_EQ(shape(0)->topoMesh(), shape(2)->topoMesh());
    EXPECT_EQ(polygons(node->child(2)), polygons(ball));
}

TEST_F(LodOptimiser, LeavesALevelWholeThatHasMoreThanTheFinest) {
    setSwitches(false, false);
    // The second level has 300 triangles against 108 in the first. A fraction of 1 asks for at
    // most 108, but the level must be left alone rather than cut down to that.
    const Node node = levels({cube(3), cube(5)});
    const std::vector<int> before = counts(node);
    setFractions({1, 1});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    EXPECT_EQ(counts(node), before);
}

TEST_F(LodOptimiser, LeavesOutLevelsThatSaveTooLittle) {
    setSwitches(true, false);
    const Node node = levels({group({sphere(50, 0xA)})});
    const int all = polygons(node->child(0));
    setFractions({1, 0.9f, 0.1f});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    const std::vector<int> made = counts(node);
    ASSERT_GT(made.size(), 3u) << "and further ones as long as they are worth it";
    // 0.9 of the triangles isn't worth a level, so the second one comes out near 0.4 and the
    // requested 0.1 follows it. Each level has to stay below half of the one before.
    EXPECT_NEAR(made[1], 0.4 * all, 0.04 * all);
    EXPECT_NEAR(made[2], 0.1 * all, 0.01 * all);
    for (std::size_t i = 1; i < made.size(); ++i) EXPECT_LT(made[i], made[i - 1] / 2);

    const Node small = levels({group({sphere(4, 2, 0, 2)})});
    ASSERT_LT(polygons(small->child(0)), 40);
    EXPECT_TRUE(optimizer.optimize(small.get()));
    // With so few triangles nothing is decimated, but the three fractions still yield three
    // levels, all with the full count.
    EXPECT_EQ(counts(small), std::vector<int>(3, polygons(small->child(0))));
}

TEST_F(LodOptimiser, LeavesOutLevelsThatLackAPart) {
    setSwitches(true, false);
    const Node row = make<JtGroup>();
    // Thirty separate cubes have 360 triangles, so a tenth is 36, little more than one per cube.
    // Decimating that far easily loses whole cubes.
    for (int i = 0; i < 30; ++i) row->appendChild(cube(1, 2 * float(i)));
    const Node node = levels({row});
    setFractions({1, 0.3f, 0.1f});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    for (const Node& level : node->children()) {
        std::set<int> seen;
        // Cube i spans x from 2 * i to 2 * i + 1, so half of any corner's x, cut to an integer,
        // gives i again. A level is complete if all 30 numbers turn up.
        Jt::forEachSeenTriangle(*level, [&](const JtVec3f* points) { seen.insert(int(points[0][0] / 2)); });
        EXPECT_EQ(seen.size(), 30u) << polygons(level);
    }
}

// What is decimated leaves its place for a while.
TEST_F(LodOptimiser, GivesTheShapesBackInTheirOrder) {
    setSwitches(true, false);
    const Node points = make<JtPointSet>(), first = sphere(20, 0xA), second = sphere(20, 2),
               third = sphere(20, 0xA);
    const Node inner = group({third});
    inner->addProp(make<JtStringPropAtom>(JtString("side")), make<JtStringPropAtom>(JtString("left")));
    const Node level = group({first, points, second, inner}), node = levels({level});
    // The single fraction asks for no coarser level; those that appear come from extending the
    // levels.
    setFractions({1});
    ASSERT_TRUE(optimizer.optimize(node.get()));
    ASSERT_GT(node->numChildren(), 1);
    EXPECT_EQ(node->child(0), level.get());
    ASSERT_EQ(level->numChildren(), 4);
    EXPECT_EQ(level->child(1), points.get());
    EXPECT_EQ(level->child(3), inner.get());
    ASSERT_EQ(inner->numChildren(), 1);
    EXPECT_EQ(polygons(inner), polygons(third));
    EXPECT_EQ(polygons(level->child(2)), polygons(second));
    // The point set isn't copied: each level's group refers to the same node and counts as one
    // more parent.
    EXPECT_EQ(points->numParents(), node->numChildren());
}

TEST_F(LodOptimiser, EndsWithHullAndBoxWhereTheyFit) {
    setSwitches(true, true);
    setFractions({1, 0.3f});
    const Node round = levels({group({sphere(40, 0xA)})});
    ASSERT_TRUE(optimizer.optimize(round.get()));
    const std::vector<int> made = counts(round);
    EXPECT_NEAR(made.back(), 90, 10) << "the hull; a box doesn't look like a ball";
    // Low levels need merely be smaller than their predecessor; the halving asked for without them
    // doesn't hold here.
    for (std::size_t i = 1; i < made.size(); ++i) EXPECT_LT(made[i], made[i - 1]);

    const Node square = levels({group({cube(10)})});
    optimizer.optimize(square.get());
    // A cube fills its bounding box, so the last level is the box itself: six sides of two
    // triangles, down from 1200.
    EXPECT_EQ(counts(square).back(), 12);
}

TEST_F(LodOptimiser, SaysWhenALevelCantBeMade) {
    setSwitches(false, false);
    setFractions({1, 0.1f});
    const auto triangle = make<JtTriStripSet>();
    const float coords[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    triangle->topoMesh()->addPrimitive(0, 3, coords);
    const Node node = levels({group({triangle})});
    // One triangle can't be reduced to a tenth. The call reports that, but still adds the second
    // level with the triangle whole, so the counts are 1 and 1.
    EXPECT_FALSE(optimizer.optimize(node.get()));
    EXPECT_EQ(counts(node), (std::vector<int>{1, 1}));
    EXPECT_FALSE(optimizer.optimize(levels({}).get()));
    EXPECT_FALSE(optimizer.optimize(nullptr));
}

TEST_F(LodOptimiser, LeavesLinesAlone) {
    setSwitches(false, false);
    setFractions({1, 0.1f});
    const auto line = make<JtPolylineSet>();
    const float coords[] = {0, 0, 0, 1, 0, 0};
    line->topoMesh()->addPrimitive(0, 2, coords);
    // The first model has one level and must gain a second; the other already has a second that
    // holds just the line. Nothing to decimate isn't a failure, unlike the lone triangle above.
    const Node drawing = levels({group({line})}), mixed = levels({group({sphere(10, 2)}), group({line})});
    for (const Node& node : {drawing, mixed}) {
        EXPECT_TRUE(optimizer.optimize(node.get()));
        ASSERT_EQ(node->numChildren(), 2);
        EXPECT_EQ(static_cast<JtPolylineSet*>(node->child(1)->child(0))->numPrims(), 1);
    }
}

TEST_F(LodOptimiser, EmptiesALevelOfNothing) {
    setSwitches(false, false);
    setFractions({1, 0});
    const Node node = levels({group({sphere(10, 2)})});
    optimizer.optimize(node.get());
    ASSERT_EQ(node->numChildren(), 2);
    EXPECT_GT(polygons(node->child(0)), 0);
    // A fraction of 0 keeps the level itself in place, so the number of levels still matches the
    // list.
    EXPECT_EQ(polygons(node->child(1)), 0);
}

} // namespace
