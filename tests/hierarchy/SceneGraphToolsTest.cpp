/*
 * Checks the text that PrintGraph writes for a structure, and two functions that take shapes out
 * of a Jt tree. SplitTree builds that tree in its constructor, and its tests then look at what
 * stayed under the groups, what came out and what was recorded in the list of moves. The test
 * framework makes a new fixture for each test, so taking a tree apart in one doesn't disturb the
 * other.
 */
#include <hierarchy/Nodes.h>
#include <quill/hierarchy/VorPrintGraph.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/tarn/graph/Shapes.h>

namespace {

class SceneGraphTools : public LibraryTest {};

TEST_F(SceneGraphTools, AStructureIsPrintedWithItsDepth) {
    auto top = makeAssembly("A");
    top->addChild(makePart("P"));
    Messages out(VorInfo::VorMESSAGE);
    PrintGraph(top);
    PrintGraph(nullptr);
    EXPECT_EQ(out.text(), "1:  Asm (A)\n  2:    Prt (P)\nUnknown Node3(?)\n");
}

// root -> plain group -> tri-strips (2), points; root -> group with a property -> points, tri-strips of other
// vertices
class SplitTree : public SceneGraphTools {
  protected:
    // The values 0x2, 0x2 and 0xA decide the grouping by vertices: three tri-strip sets make two
    // trees.
    SplitTree() {
        root->appendChild(plain);
        root->appendChild(marked);
        plain->appendChild(strips);
        plain->appendChild(points);
        plain->appendChild(Jt::make<JtTriStripSet>(0x2));
        marked->appendChild(morePoints);
        marked->appendChild(Jt::make<JtTriStripSet>(0xA));
        marked->addProp(Jt::make<JtStringPropAtom>("key"), Jt::make<JtStringPropAtom>("value"));
    }

    const Jt::SharedPtr<JtNode> root = Jt::make<JtGroup>(), plain = Jt::make<JtGroup>(),
                                marked = Jt::make<JtGroup>();
    const Jt::SharedPtr<JtNode> strips = Jt::make<JtTriStripSet>(0x2), points = Jt::make<JtPointSet>(),
                                morePoints = Jt::make<JtPointSet>();
    std::vector<MovedShape> moved;
};

TEST_F(SplitTree, OtherShapesLeaveWithTheGroupsThatSaySomething) {
    Jt::SharedPtr<JtNode> others;
    EXPECT_TRUE(seperateNonTSSFromTree(root.get(), others, moved));
    EXPECT_EQ(plain->numChildren(), 2);
    EXPECT_EQ(marked->numChildren(), 1);
    ASSERT_EQ(others->numChildren(), 2);
    EXPECT_EQ(others->child(0), points.get());
    // The marked group has a property, so its points come out inside a group that carries it,
    // while the plain group's points stand directly under the result.
    EXPECT_EQ(others->child(1)->firstChild(), morePoints.get());
    EXPECT_EQ(others->child(1)->numProps(), 1);
    ASSERT_EQ(moved.size(), 2u);
    EXPECT_EQ(moved[1].parent, marked);

    // Nothing is left to take out now, so the call returns false and empties the pointer that
    // still held the first result.
    EXPECT_FALSE(seperateNonTSSFromTree(root.get(), others, moved));
    EXPECT_FALSE(others);
}

TEST_F(SplitTree, TriStripsGatherByTheirVertices) {
    std::vector<Jt::SharedPtr<JtNode>> trees;
    seperateTriStripSetsByBindings(root.get(), trees, moved);
    ASSERT_EQ(trees.size(), 2u);
    EXPECT_EQ(trees[0]->numChildren(), 2);
    EXPECT_EQ(trees[0]->firstChild(), strips.get());
    EXPECT_EQ(moved.size(), 3u);
    EXPECT_EQ(plain->numChildren(), 1);
}

} // namespace
