/*
 * Checks the scene graph itself: the links between parents and children, what nodes compute from
 * what stands below them, copying, and how attributes combine on the way down. Nodes are shared,
 * so one may stand in several places and has a parent entry for each. The graphs are built by hand
 * from groups, instances and small triangles, some of them extremely deep or with heavily shared
 * levels, so that recursion per level or a visit per place would fail.
 */
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <gtest/gtest.h>

namespace {

using Jt::make;
using Jt::SharedPtr;

// A right triangle at the origin with both legs of the given size. Its area is size * size / 2, so
// size 2 gives 2.
SharedPtr<JtTriStripSet> triangle(float size = 1) {
    const auto set = make<JtTriStripSet>();
    const float corners[] = {0, 0, 0, size, 0, 0, 0, size, 0};
    set->topoMesh()->addPrimitive(0, 3, corners);
    return set;
}

// The move stands in the last row of the matrix, which is why a placement is read at [3][0]
// further down.
SharedPtr<JtXform> translation(float x, float y, float z) {
    const float rows[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1};
    const auto xform = make<JtXform>();
    xform->setMatrix(rows);
    return xform;
}

TEST(Node, KeepsTheOrderOfChildrenAndKnowsParents) {
    const auto group = make<JtGroup>();
    const auto a = make<JtGroup>(), b = make<JtGroup>(), c = make<JtGroup>();
    // Inserting b at 1 pushes c back and gives a, b, c.
    ASSERT_TRUE(group->appendChild(a) && group->appendChild(c) && group->insertChild(b, 1));
    EXPECT_EQ(group->findChild(b.get()), 1);
    EXPECT_EQ(b->parent(0), group.get());
    ASSERT_TRUE(group->replaceChild_(1, a)); // one node may stand twice in one place
    // Parents are counted by place: the children now are a, a, c, so the group counts twice for a.
    EXPECT_EQ(a->numParents(), 2);
    EXPECT_EQ(b->numParents(), 0);
    ASSERT_TRUE(group->removeChild(0));
    EXPECT_EQ(group->firstChild(), a.get());
    EXPECT_EQ(a->numParents(), 1);
    // An index beyond the end gives null, not an error.
    EXPECT_EQ(group->child(7), nullptr);
}

TEST(Node, RefusesWhatWouldBreakTheGraph) {
    const auto top = make<JtGroup>(), middle = make<JtGroup>(), low = make<JtGroup>();
    ASSERT_TRUE(top->appendChild(middle) && middle->appendChild(low));
    const auto instance = make<JtInstance>();
    // Low now has two parents, middle and the instance.
    ASSERT_TRUE(instance->appendChild(low));

    EXPECT_FALSE(low->appendChild(top)) << "a node would hold itself";
    EXPECT_FALSE(low->appendChild(low));
    // Replacing is checked like appending, since top already holds middle and a loop would arise.
    EXPECT_FALSE(middle->replaceChild_(0, top));
    EXPECT_FALSE(instance->appendChild(middle)) << "an instance has one child";
    EXPECT_FALSE(triangle()->appendChild(low)) << "a shape has none";
    EXPECT_FALSE(top->appendChild(nullptr));
    EXPECT_FALSE(top->insertChild(low, 5));
    // The refused calls must not leave half an insertion behind.
    EXPECT_EQ(top->numChildren(), 1);
}

TEST(Node, ParentsThatGoAreForgottenInAnyOrder) {
    const auto part = make<KivPartNode>();
    Jt::SharedPtrVec<JtInstance> instances;
    for (int i = 0; i < 1000; ++i) {
        instances.push_back(make<JtInstance>());
        instances.back()->appendChild(part);
    }
    for (std::size_t i = 0; i < 1000; ++i)
        if (i % 7) instances[i]->removeAllChildren();
    // Kept are the instances 0, 7, 14 and so on up to 994, which makes 143.
    ASSERT_EQ(part->numParents(), 143);
    // The parents that remain keep the order in which they were added, though others between them
    // went.
    for (int i = 0; i < 143; ++i) EXPECT_EQ(part->parent(i), instances[std::size_t(i) * 7].get());
    // Destroying an instance must take it off the part's list of parents, or the part would keep
    // dangling pointers.
    instances.clear();
    EXPECT_EQ(part->numParents(), 0);
}

TEST(Node, AGraphMayBeDeeperThanTheStackAllows) {
    SharedPtr<JtNode> top = triangle(2);
    // Kept for its address alone, which tells the copy from the original. It is not followed after
    // the original has gone.
    const JtNode* const shape = top.get();
    // At this depth a function that called itself for each level would exhaust the stack. That
    // goes for measuring, copying, searching and destroying.
    for (int i = 0; i < 300000; ++i) {
        const auto above = make<JtGroup>();
        above->appendChild(top);
        top = above;
    }
    EXPECT_EQ(top->area(), 2);
    int low = 0, high = 0;
    EXPECT_TRUE(top->numPolygons(low, high) && low == 1);
    SharedPtr<JtNode> copy = Jt::clone(top, true);
    // Releases the whole chain from the top while the copy lives on. The copy goes the same way at
    // the end.
    top.reset();
    JtSearchTraverser shapes(JtTriStripSet::classTypeID());
    shapes.traverse(copy.get());
    ASSERT_EQ(shapes.hits().size(), 1u);
    EXPECT_NE(shapes.hits()[0], shape);
    copy.reset();
}

TEST(Node, BoundsCoverWhatStandsBelowAtItsPlaces) {
    const auto part = make<KivPartNode>();
    part->appendChild(triangle(2));
    const auto assembly = make<KivMetaDataNode>();
    for (float x : {0.0f, 10.0f}) {
        const auto instance = make<JtInstance>();
        instance->appendAttribute(translation(x, 0, 1));
        instance->appendChild(part);
        assembly->appendChild(instance);
    }
    // The triangle covers 0 to 2 in x and y. Moved by (0, 0, 1) and (10, 0, 1), it reaches from 0
    // to 12 in x and lies at z = 1.
    EXPECT_EQ(assembly->bBox(), (JtBox3f{{0.f, 0.f, 1.f}, {12.f, 2.f, 1.f}}));
    EXPECT_FLOAT_EQ(assembly->area(), 4);
    // The part's own box is in its own coordinates, without the moves of the instances above it.
    EXPECT_EQ(part->bBoxRaw(1), (JtBox3f{{0.f, 0.f, 0.f}, {2.f, 2.f, 0.f}}));

    assembly->removeAllChildren();
    EXPECT_EQ(assembly->bBox().max[0], 12) << "without extent below, a node keeps the bounds it had";

    const JtBox3f given{{-5.f, -5.f, -5.f}, {5.f, 5.f, 5.f}};
    part->setBBox(given);
    // The given box is larger than the triangle below and must survive an update that could
    // compute it anew.
    part->update(255);
    EXPECT_EQ(part->bBox(), given);
}

// Sixty levels that each hold the next one twice: 2^60 places, but sixty nodes.
TEST(Node, SharedLevelsAreVisitedOnce) {
    SharedPtr<JtNode> top = triangle();
    for (int i = 0; i < 60; ++i) {
        // The same node goes in twice, so the number of places doubles with each level while one
        // node is added.
        const auto above = make<JtGroup>();
        above->appendChild(top);
        above->appendChild(top);
        top = above;
    }
    EXPECT_EQ(top->bBox().max[0], 1);
    int low = 0, high = 0;
    // 2^60 triangles do not fit an int, and the call reports this by returning false.
    EXPECT_FALSE(top->numPolygons(low, high)) << "more than an int tells";
    JtSearchTraverser search(JtTriStripSet::classTypeID());
    EXPECT_TRUE(search.traverse(top.get()));
    // Hits are counted by node, not by place.
    EXPECT_EQ(search.hits().size(), 1u);
    const auto copy = Jt::clone(top, true);
    // A deep copy keeps the sharing: both places hold the same new node. Copying place by place
    // would never end.
    EXPECT_EQ(copy->child(0), copy->child(1));
    EXPECT_NE(copy->child(0), top->child(0));
}

TEST(Node, CountsPolygonsOfLevelsAsARange) {
    const auto levels = make<JtRangeLOD>();
    for (int triangles : {5, 2}) {
        const auto group = make<JtGroup>();
        for (int i = 0; i < triangles; ++i) group->appendChild(triangle());
        levels->appendChild(group);
    }
    int low = 0, high = 0;
    ASSERT_TRUE(levels->numPolygons(low, high));
    // The levels are alternatives, so their counts are not added up to 7. The range goes from the
    // smallest to the largest, whichever comes first.
    EXPECT_EQ(low, 2);
    EXPECT_EQ(high, 5);
}

TEST(Node, ACopyHasListsOfItsOwn) {
    const auto part = make<KivPartNode>();
    const auto shape = triangle();
    part->appendChild(shape);
    part->appendAttribute(make<Jt::Material>());
    part->addProperty("key::", make<JtInt32PropAtom>(3), false);

    const auto shallow = Jt::clone(part, false);
    // A shallow copy holds the same child, which thereby gets a second parent for a while.
    EXPECT_EQ(shallow->child(0), shape.get());
    shallow->removeAllChildren();
    shallow->removeAllAttributes();
    shallow->removeAllProps(true);
    // One child, one attribute and one property, untouched by emptying the copy.
    EXPECT_EQ(part->numChildren() + part->numAttributes() + part->numProps(true), 3);
    // The copy has let go of the shape, so the part is its one parent again.
    EXPECT_EQ(shape->numParents(), 1);

    const auto deep = Jt::clone(part, true);
    const auto* copy = Jt::as<JtTriStripSet>(deep->child(0));
    ASSERT_TRUE(copy && copy != shape.get());
    // Emptying the original shows that the deep copy does not share its mesh.
    shape->clear();
    EXPECT_EQ(copy->numTriangles(), 1);
}

TEST(Node, StateTakesTheNearestAttributeUnlessAFinalOneStandsAbove) {
    const auto top = make<JtGroup>(), low = make<JtGroup>();
    top->appendChild(low);
    const auto general = make<Jt::Material>(), near = make<Jt::Material>(), third = make<Jt::Material>();
    third->setPaletteIndex(3);
    top->appendAttribute(general);
    top->appendAttribute(translation(1, 2, 3));
    low->appendAttribute(translation(10, 0, 0));
    // Asks for the state anew on each call, so the flags changed between the checks take effect.
    const auto material = [&](std::uint32_t palette = JtAttribute::noPalette) {
        return low->state(1, palette)->attribute(JtState::s_iPosMtl);
    };
    EXPECT_EQ(material(), general.get());
    // Placements add up on the way down, 1 + 10 = 11, where a material replaces the one above it.
    EXPECT_EQ(low->state()->placement()[3][0], 11);
    low->appendAttribute(third);
    low->appendAttribute(near);
    // Both materials hang on the same node, and near was added last. With palette 3, the one
    // marked with that index is taken instead.
    EXPECT_EQ(material(), near.get());
    EXPECT_EQ(material(3), third.get());
    // A final attribute above holds against the nearer one, until that one forces its way, and
    // again once it is ignored.
    general->setFinal(true);
    EXPECT_EQ(material(), general.get());
    near->setForceAccum(true);
    EXPECT_EQ(material(), near.get());
    near->setIgnoreFlag(true);
    EXPECT_EQ(material(), general.get());
}

} // namespace
