#include <quill/core/containers/_VorEntityStack.h>
#include <quill/core/containers/_VorEntityTable.h>
#include <quill/core/containers/_VorStack.h>

#include <Library.h>

namespace {

using Face = Thing<VorEntity::VorFACE>;
using Loop = Thing<VorEntity::VorLOOP>;
using Part = Thing<VorEntity::VorPART>;

class Containers : public LibraryTest {
  protected:
    int alive = 0;
    VorEntityPtr<VorEntityStack> stack = new _VorEntityStack;
};

TEST_F(Containers, EntityStackHoldsWhatIsOnIt) {
    VorEntityPtr<Loop> mine = new Loop(alive);
    EXPECT_TRUE(stack->push(mine));
    EXPECT_TRUE(stack->push(new Loop(alive)));
    EXPECT_FALSE(stack->push(nullptr));
    EXPECT_EQ(stack->size(), 2);
    stack->pop();
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(stack->pop(), mine.get());
    EXPECT_EQ(mine->refCount(), 1);
    EXPECT_EQ(stack->pop(), nullptr);
    EXPECT_TRUE(stack->isEmpty());
}

TEST_F(Containers, CombiningTellsWhyItFails) {
    Messages messages(VorInfo::VorMESSAGE);
    stack->push(new Loop(alive));
    EXPECT_FALSE(stack->combineEntities());
    EXPECT_EQ(messages.text(), "");
    stack->setDebugLevel(VorEntityStack::VorHIERARCHY_TRACE);
    EXPECT_FALSE(stack->combineEntities());
    stack->push(new Face(alive));
    EXPECT_FALSE(stack->combineEntities());
    EXPECT_EQ(alive, 1); // the face is gone, the loop is still there
    stack->push(new Thing<VorEntity::VorPOINT>(alive));
    EXPECT_FALSE(stack->combineEntities());
    EXPECT_EQ(messages.text(), "ERROR:  Too Few Entities on Stack to Combine!\n"
                               "   Pushed VorFace on stack\n"
                               "ERROR:  Can't Attach VorFace to VorLoop\n"
                               "   Pushed VorPoint on stack\n"
                               "ERROR:  Unknown Child Type on Stack!\n");
}

TEST_F(Containers, PartOnPartDropsTheUpperOne) {
    stack->push(new Part(alive));
    stack->push(new Part(alive));
    EXPECT_TRUE(stack->combineEntities());
    EXPECT_EQ(alive, 1);
}

TEST_F(Containers, TableKeepsTheFirstEntityOfAnId) {
    VorEntityPtr<VorEntityTable> table = new _VorEntityTable;
    VorEntityPtr<Loop> first = new Loop(alive), second = new Loop(alive);
    EXPECT_EQ(table->add(-7, first), 1);
    EXPECT_EQ(table->add(-7, second), 2);
    EXPECT_EQ(table->add(0, nullptr), -1);
    EXPECT_EQ(table->exists(-7), first.get());
    EXPECT_EQ(first->refCount(), 1);
    EXPECT_EQ(table->remove(-7), first.get());
    EXPECT_EQ(table->remove(-7), nullptr);
}

TEST_F(Containers, PointerStackIsLastInFirstOut) {
    VorEntityPtr<VorStack> pointers = new _VorStack;
    int a, b;
    EXPECT_TRUE(pointers->push(&a));
    EXPECT_TRUE(pointers->push(&b));
    EXPECT_FALSE(pointers->push(nullptr));
    EXPECT_EQ(pointers->top(), &b);
    EXPECT_EQ(pointers->pop(), &b);
    EXPECT_EQ(pointers->pop(), &a);
    EXPECT_EQ(pointers->pop(), nullptr);
    EXPECT_TRUE(pointers->isEmpty());
}

} // namespace
