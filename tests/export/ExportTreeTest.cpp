/*
 * Tests the tree that an export builds from a model, in which a node occurs once however many
 * places lead to it. It is used in steps: construct it from a root, measure depths or assign file
 * names, divide it into files, then ask what a file contains. The names have to be assigned before
 * the division, since nodes that share a file name end up in one file. Expectations are written as
 * node names in the order of the tree, which makes that order part of what is tested.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportTree.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>

namespace {

using quill::ExportTree;

class TreeTest : public LibraryTest {
  protected:
    // Turns node indices into names joined by spaces, in the order given, so that an order can be
    // compared as one string.
    static std::string names(const ExportTree& tree, const std::vector<int>& nodes) {
        std::string text;
        for (int node : nodes)
            text += (text.empty() ? "" : " ") + quill::utf8(tree[node].block->node().name());
        return text;
    }
    static std::string names(const ExportTree& tree) {
        std::vector<int> all;
        for (int i = 0; i < tree.size(); ++i) all.push_back(i);
        return names(tree, all);
    }
    // Compares addresses, as names need not be unique. The result is -1 for a node outside the
    // tree, so use it as an index only for nodes that are in it.
    static int find(const ExportTree& tree, VorHierarchy* node) {
        for (int i = 0; i < tree.size(); ++i)
            if (&tree[i].block->node() == node) return i;
        return -1;
    }
    static VorEntityPtr<VorInstance> placed(VorUnitHierarchy* what, const char* name) {
        VorEntityPtr<VorInstance> instance = makeInstance(what);
        instance->setName(name);
        return instance;
    }
};

// The longest way is top, first, inner, second, part, which puts the part at depth 4 although it
// is also a direct child of top.
TEST_F(TreeTest, HoldsEachNodeOnceAndMeasuresTheLongestWay) {
    const auto top = makeAssembly("top"), inner = makeAssembly("inner");
    const auto part = makePart("part");
    top->addChild(placed(inner, "first"));
    top->addChild(part);
    top->addChild(inner);
    inner->addChild(placed(part, "second"));
    ExportTree tree(*top);
    tree.measureDepths();
    EXPECT_EQ(names(tree), "top first part inner second");
    EXPECT_EQ(tree[find(tree, inner)].depth, 2); // through its instance
    EXPECT_EQ(tree[find(tree, part)].depth, 4);
}

TEST_F(TreeTest, WhatOnlyInstancesPlaceStandsAtItsFirstOne) {
    const auto elsewhere = makeAssembly("elsewhere"), inner = makeAssembly("inner"),
               top = makeAssembly("top");
    const auto part = makePart("part");
    // The real parent of inner is outside the tree that starts at top, so within that tree only
    // instances lead to it.
    elsewhere->addChild(inner);
    inner->addChild(part);
    top->addChild(placed(part, "p1"));
    top->addChild(placed(inner, "i1"));
    top->addChild(placed(inner, "i2"));
    const ExportTree tree(*top);
    // The part stands below inner, its parent, and not behind p1, although p1 comes first. Inner
    // itself stands behind i1 and is not repeated for i2.
    EXPECT_EQ(names(tree), "top p1 i1 inner part i2");
}

TEST_F(TreeTest, AFileHoldsWhatItsInstancesPlaceFromWithinOthers) {
    const auto top = makeAssembly("top"), left = makeAssembly("left"), right = makeAssembly("right"),
               shared = makeAssembly("shared");
    const auto part = makePart("part"), own = makePart("own");
    top->addChild(left);
    top->addChild(right);
    left->addChild(shared);
    shared->addChild(part);
    shared->addChild(own);
    right->addChild(placed(part, "again"));
    right->addChild(placed(shared, "all"));
    right->addChild(placed(own, "other"));
    ExportTree tree(*top);
    // These four nodes get file names of their own; the casts give the list a single type.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(top), static_cast<VorHierarchy*>(left),
                               static_cast<VorHierarchy*>(right), static_cast<VorHierarchy*>(own)})
        tree[find(tree, node)].name = tree.addFileName(quill::core(node->name()));
    // Sharing the name of left puts these two nodes into its file.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(shared), static_cast<VorHierarchy*>(part)})
        tree[find(tree, node)].name = tree.addFileName("left");
    // One node for each file, in the order of the tree and not in the order in which the names
    // were given.
    EXPECT_EQ(names(tree, tree.divideIntoFiles()), "top left own right");

    auto content = tree.contentOf(find(tree, top));
    // The file of the root holds left and right as the heads of other files, without what lies
    // below them.
    EXPECT_EQ(names(tree, content.nodes), "top left right");
    EXPECT_EQ(names(tree, content.heads), "top left right");
    content = tree.contentOf(find(tree, left));
    EXPECT_EQ(names(tree, content.nodes), "left shared part own");
    EXPECT_EQ(names(tree, content.parts), "part");
    content = tree.contentOf(find(tree, right));
    // The instances below right lead to nodes that live in other files. The file takes these in
    // too, and they come before right itself.
    EXPECT_EQ(names(tree, content.nodes), "shared part own right again all other");
    // Own is among the nodes but not among the parts, because its geometry stays in its own file.
    EXPECT_EQ(names(tree, content.parts), "part");
    EXPECT_FALSE(tree.holds(content, find(tree, own))); // it has a file of its own
}

} // namespace
