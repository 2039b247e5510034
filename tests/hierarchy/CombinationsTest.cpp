/*
 * Builds a small model by pushing a parent and a child onto an entity stack and combining them,
 * and checks which pairs are accepted.
 */
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorEntityStack.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/shapes/VorTriStripSet.h>

#include <Library.h>

namespace {

using F = VorEntityFactory;

class Combinations : public LibraryTest {
  protected:
    // The child must be pushed last, since the upper entity goes into the one below it. Accepted
    // or refused, the child has to leave the stack and the parent has to stay, so that one pop
    // empties it for the next call.
    int combine(VorEntity* parent, VorEntity* child) {
        stack->push(parent);
        stack->push(child);
        const int ok = stack->combineEntities();
        EXPECT_EQ(stack->pop(), parent);
        EXPECT_TRUE(stack->isEmpty());
        return ok;
    }
    VorEntityPtr<VorEntityStack> stack = F::createEntityStack();
    VorEntityPtr<VorAssembly> root = F::createAssembly("root", 0);
    VorEntityPtr<VorPart> part = F::createPart("part", 0);
};

TEST_F(Combinations, BuildAModelFromItsLeaves) {
    EXPECT_TRUE(combine(part, F::createMaterial()));
    EXPECT_TRUE(combine(part, F::createTransform()));
    // Held in a pointer because it is used twice: first as parent of a material, then as child of
    // the part.
    VorEntityPtr<VorTriStripSet> shape = F::createTriStripSet();
    EXPECT_TRUE(combine(shape, F::createMaterial()));
    EXPECT_TRUE(combine(part, shape));
    EXPECT_EQ(part->numAttribs(VorEntity::VorMATERIAL), 1);
    EXPECT_EQ(part->numAttribs(VorEntity::VorTRANSFORM), 1);
    EXPECT_EQ(part->numPolyLODs(), 1);
    EXPECT_TRUE(combine(root, part));
    EXPECT_TRUE(combine(root, F::createInstance(part)));
    EXPECT_TRUE(combine(root, F::createAssembly("below", 0)));
    EXPECT_EQ(root->numChildren(), 3);
}

TEST_F(Combinations, FailWhenTheParentRefuses) {
    EXPECT_FALSE(combine(root, root)); // it would hold itself
    EXPECT_EQ(root->numChildren(), 0);
    // A part takes attributes and shapes, but no instance below it.
    EXPECT_FALSE(combine(part, F::createInstance(part)));
}

} // namespace
