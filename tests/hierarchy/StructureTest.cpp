/*
 * Checks the rules by which assemblies, parts and instances are put together: one parent for a
 * node, no circles, correct reference counts and release without leaks. The tests build small
 * structures through the factory helpers, try both allowed and refused changes, and confirm that a
 * refused change left the structure as it was. One test builds chains of 100000 levels, so that
 * recursion over the structure would show as an exhausted stack. The last tests cover data that a
 * node holds and file details that an instance takes from its original.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/VorClientData.h>
#include <quill/hierarchy/VorTraverser.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>

namespace {

class Structure : public LibraryTest {
  protected:
    // Walks the list of living entities, so comparing the count before and after a test shows
    // nodes that were not released, even when nothing points to them any more.
    static long alive() { // nodes
        long count = 0;
        for (VorEntity* e = VorEntity::headAllocation(); e; e = e->nextAllocation())
            count += e->isOfSubType(VorEntity::VorHIERARCHY);
        return count;
    }
};

TEST_F(Structure, ANodeStandsInOneAssemblyOnce) {
    auto top = makeAssembly("top"), other = makeAssembly("other");
    auto part = makePart("part");
    EXPECT_TRUE(top->addChild(part));
    EXPECT_FALSE(top->addChild(part));
    EXPECT_FALSE(other->addChild(part));
    EXPECT_FALSE(other->removeChild(part));
    EXPECT_EQ(part->parent(), top);
    // One reference is the local pointer's and one is the parent's; the refused calls above must
    // not have added another.
    EXPECT_EQ(part->refCount(), 2);
    EXPECT_FALSE(top->addChild(nullptr));
    EXPECT_FALSE(top->removeChild(1));
    EXPECT_EQ(part->parent(), top);
    EXPECT_TRUE(top->removeChild(part));
    EXPECT_EQ(part->parent(), nullptr);
    EXPECT_TRUE(other->addChild(part));
}

TEST_F(Structure, AReplacementKeepsThePosition) {
    auto top = makeAssembly("top");
    auto a = makePart("a"), b = makePart("b"), c = makePart("c");
    top->addChild(a);
    top->addChild(b);
    EXPECT_FALSE(top->replaceChild(a, a));
    EXPECT_FALSE(top->replaceChild(nullptr, c));
    // At this point c isn't a child of top, so there is no position to give to the new part.
    EXPECT_FALSE(top->replaceChild(c, makePart("d")));
    EXPECT_TRUE(top->replaceChild(a, c));
    EXPECT_EQ(top->child(0), c);
    EXPECT_EQ(top->child(1), b);
    EXPECT_EQ(top->child(2), nullptr);
    EXPECT_EQ(a->parent(), nullptr);
    EXPECT_EQ(a->refCount(), 1);
}

TEST_F(Structure, AnInstanceKeepsItsOriginalAndCounts) {
    auto part = makePart("part");
    EXPECT_EQ(part->numInstances(), 0);
    auto first = makeInstance(part), second = makeInstance(part), third = makeInstance(part);
    EXPECT_EQ(part->numInstances(), 3);
    // Releasing the first and the last instance leaves the middle one, so the count must be right
    // whichever end goes first.
    first.reset();
    third.reset();
    EXPECT_EQ(part->numInstances(), 1);
    EXPECT_EQ(second->original(), part);
    EXPECT_EQ(second->name(), VorString("part"));
    // A plain pointer kept for comparison adds no reference of its own, so after the reset the
    // instance is what keeps the part alive.
    const VorHierarchy* original = part;
    part.reset();
    EXPECT_EQ(second->original(), original);
    Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(VorEntityFactory::createInstance(nullptr), nullptr);
}

// Directly, through what stands above, and through instances.
TEST_F(Structure, NoAssemblyContainsItself) {
    auto top = makeAssembly("top"), middle = makeAssembly("middle"), low = makeAssembly("low");
    auto part = makePart("part");
    auto ofTop = makeInstance(top), ofMiddle = makeInstance(middle);
    EXPECT_FALSE(top->addChild(top));
    EXPECT_FALSE(top->addChild(ofTop));
    EXPECT_TRUE(top->addChild(ofMiddle));
    EXPECT_TRUE(middle->addChild(low));
    EXPECT_TRUE(low->addChild(part));
    // The circle would run top, ofMiddle, middle, low, top. The parents of low end at middle, so
    // finding it means also following the instances of middle up to where they stand.
    EXPECT_FALSE(low->addChild(top));
    EXPECT_FALSE(low->addChild(ofTop));
    EXPECT_FALSE(low->replaceChild(part, top));
    EXPECT_EQ(part->parent(), low);
    EXPECT_EQ(top->parent(), nullptr);
    // A second occurrence of the same part is no circle; an instance gives it a place of its own,
    // even in the same assembly.
    EXPECT_TRUE(low->addChild(makeInstance(part)));
    EXPECT_TRUE(top->addChild(makeInstance(low)));
}

// Nothing that goes through a structure may need a stack as deep as the structure.
TEST_F(Structure, ADeepStructureIsBuiltWalkedAndReleased) {
    const long before = alive();
    constexpr int depth = 100000;
    VorEntityPtr<VorAssembly> root = makeAssembly("a");
    VorAssembly* lowest = root;
    for (int i = 0; i < depth; ++i) { // downwards, every other step through an instance
        auto next = makeAssembly("a");
        // Even steps add an instance of the new assembly and odd steps the assembly itself, so the
        // check for circles and the release both have to pass through 50000 instances.
        ASSERT_TRUE(i % 2 ? lowest->addChild(next) : lowest->addChild(makeInstance(next)));
        lowest = next;
    }
    EXPECT_FALSE(lowest->addChild(root));
    root.reset();
    for (int i = 0; i < depth; ++i) { // upwards
        auto above = makeAssembly("a");
        // In the first round root is still empty, so there is nothing to put under the new
        // assembly.
        ASSERT_TRUE(!root || above->addChild(root));
        root = above;
    }
    // Static, so that the callback can reach it without a capture.
    static int deepest;
    VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser();
    traverser->setupPostActionCallback([](VorHierarchy*, int level, VorClientData*) {
        deepest = std::max(deepest, level);
        return 1;
    });
    EXPECT_EQ(traverser->traverseGraph(root, nullptr), 1);
    // Levels count from 0, so a chain of 100000 assemblies ends at level 99999.
    EXPECT_EQ(deepest, depth - 1);
    traverser.reset();
    root.reset();
    EXPECT_EQ(alive(), before);
}

TEST_F(Structure, WhatANodeHoldsMayBeSetAgain) {
    class Data : public VorClientData {};
    auto part = makePart("part");
    part->setClientData(new Data);
    // Setting what is already held must not drop the last reference before taking the new one, or
    // the data would be gone; the count stays 1.
    part->setClientData(part->getClientData());
    EXPECT_EQ(part->getClientData()->refCount(), 1);
    part->setBBox(VorEntityFactory::createPoint(1, 2, 3), nullptr);
    VorPoint *min = nullptr, *max = nullptr;
    part->getBBox(min, max);
    // The point passed in is one the node itself holds, so releasing the old corners before
    // keeping the new ones would destroy it.
    part->setBBox(min, min);
    part->getBBox(min, max);
    EXPECT_EQ(min, max);
}

TEST_F(Structure, AnInstanceComesFromItsOriginalsFile) {
    auto part = makePart("part");
    auto instance = makeInstance(part);
    part->setJtFilename("a.jt");
    instance->setJtFilename("b.jt");
    VorString name;
    int major = 0, minor = 0;
    EXPECT_TRUE(instance->getJtFilename(name, major, minor));
    EXPECT_EQ(name, VorString("a.jt"));
    // The name is known but no version was set, so the call still succeeds and gives -1, while
    // getJtFileVersion returns false until a version is set on the original.
    EXPECT_EQ(major, -1);
    EXPECT_FALSE(instance->getJtFileVersion(major, minor));
    _VorHierarchy::cast(part)->setJtFileVersion(10, 5);
    EXPECT_TRUE(instance->getJtFileVersion(major, minor));
    EXPECT_EQ(minor, 5);
}

} // namespace
