/*
 * Checks the list of entities for order, ownership and its answers to bad arguments, then its
 * search for properties by key. Items count themselves in a shared variable, so each test can tell
 * a lost reference from one too many. The long tests keep a second record of what the list should
 * hold, either a vector or the expected places, and compare after each change or group of changes.
 * Edits answer 1 when they are accepted and 0 when they are refused.
 */
#include <quill/attributes/VorProperty.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/_VorEntityList.h>

#include <Library.h>

#include <vector>

namespace {

// Tells whether it is alive, and may hold another one as an instance holds the node it places.
class Item : public VorRefCounted {
    VOR_CLASS_TYPE(Item, VorMATERIAL)
  public:
    explicit Item(int& alive, VorEntity* held = nullptr) : _alive(alive), _held(held) { ++_alive; }
    ~Item() override { --_alive; }

  private:
    int& _alive;
    // Released after the destructor's body, so an item that nobody else holds ends together with
    // its holder.
    VorEntityPtr<VorEntity> _held;
};

class EntityList : public testing::Test {
  protected:
    // Plain pointers without references: good for comparing identity and order, not for use after
    // an item has left the list.
    std::vector<const VorEntity*> content() const { return {list.begin(), list.end()}; }
    Item* add() {
        // Nobody but the list holds the new item, so the returned pointer is good until its last
        // place is removed.
        Item* item = new Item(alive);
        list.append(item);
        return item;
    }

    // Declared before list so that it outlives it; items that are left at the end of a test still
    // count down here.
    int alive = 0;
    _VorEntityList list;
};

TEST_F(EntityList, HoldsOneReferenceForEachPlace) {
    Item* item = add();
    list.append(item);
    list.append(list); // takes the items that it had before
    EXPECT_EQ(list.size(), 4);
    EXPECT_EQ(item->refCount(), 4);
    // Takes two of the four places, and with them two of the four references.
    list.remove(1, 2);
    EXPECT_EQ(item->refCount(), 2);
    list.clear();
    EXPECT_EQ(alive, 0);
}

TEST_F(EntityList, RemovesRangesAndTails) {
    for (int i = 0; i < 5; ++i) add();
    const std::vector<const VorEntity*> all = content();
    // A place must lie between 0 and length - 1, so 5 is refused in a list of 5. A count of 0 at a
    // good place is accepted and removes nothing.
    EXPECT_EQ(list.remove(5, 1), 0);
    EXPECT_EQ(list.remove(-1, 1), 0);
    EXPECT_EQ(list.remove(2, 0), 1);
    EXPECT_EQ(list.size(), 5);
    EXPECT_EQ(list.remove(2, 1), 1);
    EXPECT_EQ(content(), (std::vector{all[0], all[1], all[3], all[4]}));
    // A count beyond the end means the whole tail. Adding 1 and INT_MAX would overflow an int, so
    // the end can't be found by a plain sum.
    EXPECT_EQ(list.remove(1, INT_MAX), 1);
    EXPECT_EQ(content(), std::vector{all[0]});
    EXPECT_EQ(alive, 1);
}

// A long one that is emptied from its front keeps places there.
TEST_F(EntityList, StaysInOrderWhileItIsEmptiedFromAnyEnd) {
    for (int i = 0; i < 2'000; ++i) add();
    std::vector<const VorEntity*> left = content();
    const auto remove = [&](std::size_t at, int count) {
        // A fatal assertion in here leaves just this lambda, and the loop below goes on.
        ASSERT_EQ(list.remove(int(at), count), 1);
        left.erase(left.begin() + std::ptrdiff_t(at), left.begin() + std::ptrdiff_t(at) + count);
        ASSERT_EQ(content(), left);
    };
    for (int step = 0; !left.empty(); ++step) {
        remove(0, 1);
        // The divisor runs from 1 to 7, which moves the place from the last three items towards
        // the front. With more than 30 items the quotient is at least 31 / 7 = 4, so taking 3 off
        // can't wrap below zero.
        if (left.size() > 30) remove(left.size() / (1 + std::size_t(step) % 7) - 3, 3);
        if (step % 100 == 0) {
            // This item gets two places, one at the end and one a third of the way in, and so
            // lives until both are gone.
            Item* const item = add();
            left.push_back(item);
            ASSERT_TRUE(list.insert(int(left.size() / 3), item));
            left.insert(left.begin() + std::ptrdiff_t(left.size() / 3), item);
            if (step == 200) list.shrink();
        }
        ASSERT_EQ(list.length(), int(left.size()));
    }
    EXPECT_EQ(alive, 0);
}

TEST_F(EntityList, ReplacesAnItemByWhatOnlyThatItemHeld) {
    Item* inner = new Item(alive);
    list.append(new Item(alive, inner));
    // The old item holds the last reference to inner. The list must take its own before it lets
    // the old item go, or inner would end with it: alive goes from 2 to 1, not to 0.
    EXPECT_EQ(list.replace(0, inner), 1);
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(list[0], inner);
    EXPECT_EQ(inner->refCount(), 1);
}

TEST_F(EntityList, RefusesBadPlacesAndNull) {
    Item* item = new Item(alive);
    // Keeps the item alive through the first insert, which is refused and takes no reference.
    VorEntityPtr<Item> hold = item;
    EXPECT_EQ(list.insert(0, item), 0); // only before an existing item
    list.append(item);
    EXPECT_EQ(list.insert(1, item), 0);
    EXPECT_EQ(list.insert(0, nullptr), 0);
    EXPECT_EQ(list.replace(0, item), 0);
    EXPECT_EQ(list.replace(1, item), 0);
    EXPECT_EQ(list.replace(0, nullptr), 0);
    EXPECT_EQ(list.append(static_cast<VorEntity*>(nullptr)), 0);
    EXPECT_EQ(list[1], nullptr);
    EXPECT_EQ(list.size(), 1);
    // One for hold and one for the single place; none of the refused calls has left a reference
    // behind.
    EXPECT_EQ(item->refCount(), 2);
}

TEST_F(EntityList, FindsByIdentityFromAPlaceOn) {
    add();
    Item* item = add();
    add();
    list.append(item);
    // A value that is no place shows that a failed search leaves index untouched.
    int index = -7;
    EXPECT_EQ(list.find(item, index, 4), 0);
    EXPECT_EQ(index, -7);
    EXPECT_EQ(list.find(item, index, 0), 1);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(list.find(item, index, 2), 1);
    EXPECT_EQ(index, 3);
}

TEST_F(EntityList, ItemsThatDieSeeAListWithoutThem) {
    struct Watcher : VorRefCounted {
        VorEntityList& list;
        int& seen;
        Watcher(VorEntityList& list, int& seen) : list(list), seen(seen) {}
        // An item has to be out of the list before it ends: the removal shows 1 item left, the
        // clear shows 0.
        ~Watcher() override { seen = list.length(); }
    };
    int seen = -1;
    add();
    list.append(new Watcher(list, seen));
    list.remove(1, 1);
    EXPECT_EQ(seen, 1);
    list.append(new Watcher(list, seen));
    // Also needed because seen is a local variable: the list belongs to the fixture and would
    // otherwise end the watcher after it.
    list.clear();
    EXPECT_EQ(seen, 0);
}

TEST_F(EntityList, ComparesClassesInOrder) {
    _VorEntityList other;
    EXPECT_TRUE(list == other);
    add();
    other.append(new Item(alive));
    // Two different objects of one class count as equal; identity plays no part.
    EXPECT_TRUE(list == other);
    VorEntity* none = nullptr;
    // The form that takes an array lets null in, while append() of a single null is refused.
    list.append(&none, 1);
    EXPECT_FALSE(list == other);
    other.append(new Item(alive));
    // Both lists now have two places, but a null doesn't match an item.
    EXPECT_FALSE(list == other);
}

class PropertyList : public LibraryTest {
  protected:
    _VorEntityList list;
};

TEST_F(PropertyList, FindsThemInALongListWhateverComesAndGoes) {
    const auto add = [&](int i) {
        list.append(VorEntityFactory::createProperty(("key" + std::to_string(i)).c_str(), i));
    };
    // Gives the place of the item that the search returns, or -1 if there is none.
    const auto found = [&](int i) {
        const VorEntity* item =
            list.searchByKey(("key" + std::to_string(i) + "::").c_str(), VorEntity::VorPROPERTY);
        return item ? int(std::find(list.begin(), list.end(), item) - list.begin()) : -1;
    };
    for (int i = 0; i < 1000; ++i) add(i);
    for (int i = 0; i < 1000; i += 10) EXPECT_EQ(found(i), i);
    add(7);
    add(1000);
    // The key is at 7 and at 1000, and the first one wins.
    EXPECT_EQ(found(7), 7);
    EXPECT_EQ(found(1000), 1001);
    list.remove(7, 1);
    // With place 7 gone, the second property of that key has moved from 1000 to 999.
    for (int i = 0; i < 20; ++i) EXPECT_EQ(found(7), 999);
    // After the removal, place 8 holds key9. The change is made on the property, not through the
    // list, and the search must still notice it.
    static_cast<VorProperty*>(list[8])->setVisibility(VorProperty::VorHIDDEN_SHARED);
    EXPECT_EQ(found(9), -1);
    list.replace(8, VorEntityFactory::createProperty("other", 1));
    list.insert(0, VorEntityFactory::createProperty("first", 1));
    // key10 had moved to 9 by the removal; the insert at the front brings it back to 10.
    for (int i = 0; i < 20; ++i) EXPECT_EQ(found(10), 10);
    list.append(VorEntityFactory::createEntityList()); // from now on each search says that it is none
    EXPECT_EQ(found(10), 10);
    list.clear();
    EXPECT_EQ(found(10), -1);
}

TEST_F(PropertyList, FindsPropertiesByTheirFileKey) {
    VorEntity* none = nullptr;
    VorProperty* visible = VorEntityFactory::createProperty("Mass", 3);
    VorProperty* hidden = VorEntityFactory::createProperty("Mass", 4, 1, 0);
    list.append(&none, 1);
    list.append(VorEntityFactory::createEntityList());
    list.append(hidden);
    list.append(visible);
    // Both properties are named Mass, and the hidden one comes first. The key with the colons
    // finds the visible one, the bare key the hidden one.
    EXPECT_EQ(list.searchByKey("Mass::", VorEntity::VorPROPERTY), visible);
    EXPECT_EQ(list.searchByKey("Mass", VorEntity::VorPROPERTY), hidden);
    EXPECT_EQ(list.searchByKey("", VorEntity::VorPROPERTY), nullptr);
    EXPECT_EQ(list.searchByKey("Mass", VorEntity::VorPART), nullptr);

    VorString key("before");
    VorProperty* value = visible;
    // Before the start, a null, an entity that is no property, and one past the end. Each failure
    // sets value to null but leaves key alone.
    for (const int bad : {-1, 0, 1, 4}) {
        EXPECT_EQ(list.getByIndex(bad, key, value, VorEntity::VorPROPERTY), 0);
        EXPECT_EQ(value, nullptr);
        EXPECT_EQ(key, "before");
    }
    EXPECT_EQ(list.getByIndex(3, key, value, VorEntity::VorPROPERTY), 1);
    EXPECT_EQ(value, visible);
    EXPECT_EQ(key, "Mass::");
}

} // namespace
