/*
 * Checks what a triangle strip set keeps beside its geometry: vertex flags, face groups, its core
 * shape and its vertex pool. The tests add strips through the host's interface and read them back
 * through the getters. Some start from a set without a core shape, to see how init and simplify
 * deal with that.
 */
#include "Shapes.h"

#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/graph/Shapes.h>

namespace {

using Factory = VorEntityFactory;
using TriStripSetTest = LibraryTest;

TEST_F(TriStripSetTest, FlagsVerticesWhenItWasMadeForThat) {
    const auto flagged = hold(Factory::createTriStripSet(perVertex, none, none, none));
    const auto plain = hold(Factory::createTriStripSet(VorShape::VorFACET, none, none, none));
    const auto add = [](VorTriStripSet& set, std::vector<int> flags) {
        Floats verts = square();
        return set.addPrim(verts.data(), 4, flags.data(), int(flags.size()), nullptr, 0, nullptr, 0, nullptr,
                           0, 0);
    };
    // Flags are stored as 0 or 1, so the 5 reads back as 1. Their count must match the four
    // vertices, which is why three flags are refused. A set made with a facet binding for flags
    // takes none and reports none.
    EXPECT_TRUE(add(*flagged, {0, 5, 0, 1}));
    EXPECT_FALSE(add(*flagged, {1, 1, 1}));
    EXPECT_FALSE(add(*plain, {1}));
    EXPECT_TRUE(add(*plain, {}));

    float *v, *n, *c, *t;
    int nv, nn, nc, nt, *flags, flagCount;
    EXPECT_TRUE(flagged->getInternal(v, nv, flags, flagCount, n, nn, c, nc, t, nt, 0));
    EXPECT_THAT(taken(flags, flagCount), ElementsAre(0, 1, 0, 1));
    taken(v, 3 * nv);
    VorShape::Binding flagBinding, norms, colors, textures;
    EXPECT_TRUE(flagged->getBindings(flagBinding, norms, colors, textures));
    EXPECT_EQ(flagBinding, perVertex);
    EXPECT_TRUE(plain->getBindings(flagBinding, norms, colors, textures));
    EXPECT_EQ(flagBinding, none);
}

TEST_F(TriStripSetTest, TellsTheFaceGroupOfAStrip) {
    const auto set = hold(Factory::createTriStripSet());
    addStrip(*set, square(), 7);
    addStrip(*set, square(), 9);
    unsigned group = 1;
    EXPECT_TRUE(set->getTessGrpId(1, group));
    EXPECT_EQ(group, 9u);
    // Strips count from 0, so 2 is past the end, and the failed call leaves group at 9.
    EXPECT_FALSE(set->getTessGrpId(2, group));
    EXPECT_EQ(group, 9u);
}

TEST_F(TriStripSetTest, TakesOnlyACoreShapeOfItsKind) {
    const VorEntityPtr set = new _VorTriStripSet;
    const Jt::SharedPtr<JtShape> strips = new JtTriStripSet, points = new JtPointSet;
    Messages warnings;
    EXPECT_TRUE(set->init(strips.get()));
    EXPECT_FALSE(set->init(points.get()));
    // The refused point set must not have replaced the strips taken before.
    EXPECT_EQ(set->getJtShape(), strips.get());
    EXPECT_THAT(warnings.text(), HasSubstr("VorTriStripSet::init()\nCannot create from JtPointSet.\n"));
}

TEST_F(TriStripSetTest, SimplifiesIntoANewSet) {
    const auto set = hold(Factory::createTriStripSet());
    addStrip(*set, square());
    VorTriStripSet* simple = nullptr;
    set->simplify(simple, 0.01f, 15, 1);
    ASSERT_TRUE(simple);
    EXPECT_GT(hold(simple)->numOfSets(), 0);
    const VorEntityPtr empty = new _VorTriStripSet;
    empty->simplify(simple, 0.01f, 15, 1);
    // simple still held the first result's address before this call, so the null was written by
    // simplify itself.
    EXPECT_FALSE(simple);
}

TEST_F(TriStripSetTest, AddressesItsNewVerticesAfterNormalsWereMade) {
    const auto set = hold(Factory::createTriStripSet());
    addStrip(*set, square());
    addStrip(*set, {0, 0, 0, 1, 0, 0, 0, 0, 1});
    VorVertexPool *before = nullptr, *after = nullptr;
    set->getVertexPool(before);
    // Keeps the old pool alive, so a new one can't be given the same address and make the
    // comparison below fail by chance.
    const VorEntityPtr held = before;
    ASSERT_TRUE(set->createVertexNormals());
    VorShape::Binding norms, colors, textures;
    set->getBindings(norms, colors, textures);
    EXPECT_EQ(norms, perVertex);

    set->getVertexPool(after);
    EXPECT_NE(after, before);
    float corner[] = {5, 5, 5, 6, 5, 5, 5, 6, 5}, up[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};
    int first, end;
    // The pool now stores normals, so the new corners bring one each. The call returns the range
    // from first up to but not including end, and the strip is then built from those record
    // numbers, not from 0, 1, 2.
    ASSERT_TRUE(after->addVertices(corner, 3, up, 3, nullptr, 0, nullptr, nullptr, first, end));
    unsigned triangle[] = {unsigned(first), unsigned(first) + 1, unsigned(first) + 2};
    EXPECT_TRUE(set->addPrim(3, triangle, 0));
    EXPECT_EQ(Prim(*set, set->numOfSets() - 1).verts, Floats(corner, corner + 9));
}

} // namespace
