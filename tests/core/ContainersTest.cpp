/*
 * Puts the containers through adding, removing, searching and failing, and reads the outcome from
 * return values, reference counts and a counter of living objects. The fixture's entity stack and
 * counter serve the tests on entities, so a wrong release shows as a wrong number. The tests on
 * the plain list need no fixture: one repeats random edits on a std::vector and compares, the
 * other lets items look at the list while they end.
 */
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/containers/_VorEntityStack.h>
#include <quill/core/containers/_VorEntityTable.h>
#include <quill/core/containers/_VorStack.h>

#include <Library.h>

#include <random>

namespace {

using Face = Thing<VorEntity::VorFACE>;
using Loop = Thing<VorEntity::VorLOOP>;
using Part = Thing<VorEntity::VorPART>;

class Containers : public LibraryTest {
  protected:
    // Has to stay above stack: members end in reverse order, so entities that the stack still
    // holds can count themselves down here.
    int alive = 0;
    VorEntityPtr<VorEntityStack> stack = new _VorEntityStack;
};

TEST_F(Containers, EntityStackHoldsWhatIsOnIt) {
    VorEntityPtr<Loop> mine = new Loop(alive);
    EXPECT_TRUE(stack->push(mine));
    EXPECT_TRUE(stack->push(new Loop(alive)));
    EXPECT_FALSE(stack->push(nullptr));
    EXPECT_EQ(stack->size(), 2);
    // The stack has the sole reference to the second loop, so this ends it and alive falls from 2
    // to 1. A popped pointer is usable only while somebody else holds the entity, as mine does
    // below.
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
    // The failed attempt takes the upper entity off and drops it, so the next push makes a pair
    // with the loop again.
    EXPECT_FALSE(stack->combineEntities());
    EXPECT_EQ(alive, 1); // the face is gone, the loop is still there
    stack->push(new Thing<VorEntity::VorPOINT>(alive));
    EXPECT_FALSE(stack->combineEntities());
    // The text gathers everything since the trace was switched on. "Too Few" stands here once
    // although two attempts failed that way, since the first came before the switch.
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
    // The one reference is the test's own: the table holds none.
    EXPECT_EQ(first->refCount(), 1);
    EXPECT_EQ(table->remove(-7), first.get());
    EXPECT_EQ(table->remove(-7), nullptr);
    EXPECT_EQ(table->add(5, first), 1);
    EXPECT_EQ(table->add(6, first), 1);
    EXPECT_EQ(table->remove(5), first.get());
    // Ends the entity, which is still entered under 6. The entry goes with it, so the id is free
    // and the next add answers 1 instead of 2.
    first.reset();
    EXPECT_EQ(table->exists(6), nullptr);
    EXPECT_EQ(table->add(6, second), 1);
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

// Whatever comes, goes and is asked for, it answers as a plain list does.
TEST(FindableList, KeepsItsOrderHoweverLongItIs) {
    int things[300];
    quill::FindableList<int*> list;
    std::vector<int*> plain;
    // The fixed seed gives the same edits in each run, so a failure can be repeated.
    std::mt19937 random(36);
    const auto below = [&](std::size_t end) { return random() % end; };
    for (const std::size_t length : {40, 1'000, 0, 2'000, 3})
        while (plain.size() != length) {
            // Adds in 6 of 8 draws while the list is too short and in 2 of 8 while it is too long,
            // so the length drifts to its goal with both kinds of edit mixed.
            if (plain.empty() || below(8) < (plain.size() < length ? 6 : 2)) {
                plain.push_back(things + below(300));
                list.push_back(plain.back());
            } else {
                // Half of the removals hit a random place, the rest the first or the last one: 0
                // or 1 times size - 1.
                const std::size_t place = below(2) ? below(plain.size()) : below(2) * (plain.size() - 1);
                ASSERT_EQ(list.take(place), plain[place]);
                plain.erase(plain.begin() + std::ptrdiff_t(place));
            }
            int* const thing = things + below(300);
            const std::size_t start = below(plain.size() + 1);
            const auto found = std::find(plain.begin() + std::ptrdiff_t(start), plain.end(), thing);
            ASSERT_EQ(list.find(thing, int(start)), found == plain.end() ? -1 : found - plain.begin());
            // Counted from the back: a hit on the last of 3 items gives 3 - 0 - 1 = 2, and no hit
            // gives 3 - 3 - 1 = -1.
            ASSERT_EQ(list.findLast(thing),
                      plain.rend() - std::find(plain.rbegin(), plain.rend(), thing) - 1);
            ASSERT_TRUE(start == plain.size() || list[start] == plain[start]);
            ASSERT_TRUE(std::ranges::equal(list, plain));
        }
}

// Its end may set off a look at the list.
TEST(FindableList, LetsGoOfAnItemBeforeItEnds) {
    struct Item;
    using List = quill::FindableList<std::unique_ptr<Item>>;
    struct Item {
        List& list;
        const std::size_t left;
        // The item must be out of the list already: with 3 items, the two removed together both
        // see 1, and the last one sees 0 in clear().
        ~Item() { EXPECT_EQ(list.size(), left); }
    };
    for (const std::size_t length : {3, 100}) {
        List list;
        for (std::size_t i = 0; i < length; ++i)
            list.push_back(std::make_unique<Item>(list, i < 2 ? length - 2 : 0));
        list.remove(0, 2);
        EXPECT_EQ(list.find(nullptr), -1);
        list.clear();
    }
}

} // namespace
