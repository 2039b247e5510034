#include "Shapes.h"

#include <quill/shapes/_VorTriStripSet.h>
#include <quill/tarn/graph/Shapes.h>

namespace {

using Factory = VorEntityFactory;
using TriStripSetTest = LibraryTest;
constexpr auto none = VorShape::VorNONE, perVertex = VorShape::VorVERTEX;

TEST_F(TriStripSetTest, FlagsVerticesWhenItWasMadeForThat) {
    const auto flagged = hold(Factory::createTriStripSet(perVertex, none, none, none));
    const auto plain = hold(Factory::createTriStripSet(VorShape::VorFACET, none, none, none));
    const auto add = [](VorTriStripSet& set, std::vector<int> flags) {
        Floats verts = square();
        return set.addPrim(verts.data(), 4, flags.data(), int(flags.size()), nullptr, 0, nullptr, 0, nullptr,
                           0, 0);
    };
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
    EXPECT_FALSE(set->getTessGrpId(2, group));
    EXPECT_EQ(group, 9u);
}

TEST_F(TriStripSetTest, AddressesTheVerticesOfANewCoreShape) {
    const VorEntityPtr set = new _VorTriStripSet;
    const Jt::SharedPtr first = new JtTriStripSet, second = new JtTriStripSet;
    set->init(first.get());
    addStrip(*set, square());
    VorVertexPool *before = nullptr, *after = nullptr;
    set->getVertexPool(before);
    const VorEntityPtr held = before;
    EXPECT_TRUE(set->init(second.get()));
    set->getVertexPool(after);
    EXPECT_NE(after, before);
    EXPECT_FALSE(set->init(Jt::SharedPtr(new JtPointSet).get())) << "another kind";
    EXPECT_EQ(set->getJtShape(), second.get());
}

} // namespace
