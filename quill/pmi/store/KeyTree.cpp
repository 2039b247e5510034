/*
 * Stores values under keys such as "note[2].item[0].x" in a tree, so that removing an item of a
 * list renumbers those after it without rewriting their keys. Each tree has plain values and named
 * lists, and an item of a list may have a value, a tree below it or both. spotOf walks a key down
 * to its tree and is the way in for reading, writing and removing. A list keeps its unbroken run
 * from index 0 in _items and items past a gap in _beyond. pathOf goes the other way and works out
 * the key from the present indices.
 */
#include <quill/pmi/store/KeyTree.h>

#include <quill/pmi/store/Keys.h>

#include <algorithm>
#include <utility>

namespace quill::pmi {

// Lists

KeyTree::Item* KeyTree::List::find(int index) {
    // Live items begin at _first, as take may leave blank slots in front. The index must not be
    // negative; spotOf passes on none that are.
    if (index < size()) return &_items[_first + std::size_t(index)];
    const auto found = _beyond.find(index);
    return found == _beyond.end() ? nullptr : &found->second;
}

void KeyTree::List::append(Item item) {
    // Serials rise along the run, which lets indexOf search by halves. A tree made while its item
    // was in _beyond has serial 0, so it is brought up to date here.
    item.serial = ++_lastSerial;
    if (item.below) item.below->_serial = item.serial;
    _items.push_back(std::move(item));
}

void KeyTree::List::closeUp() {
    // Moves items over from _beyond once the gap before them is filled. With 3 in the run and 4
    // and 5 beyond, making 3 brings in all of them, and the run has 6.
    while (!_beyond.empty() && _beyond.begin()->first == size())
        append(std::move(_beyond.extract(_beyond.begin()).mapped()));
}

KeyTree::Item& KeyTree::List::make(int index) {
    if (Item* known = find(index)) return *known;
    if (index > size()) return _beyond[index];
    append({});
    closeUp();
    // Looked up anew, because appending may have moved the items.
    return *find(index);
}

// The shorter side moves, so that lists can go from either end.
KeyTree::Item KeyTree::List::take(int index) {
    Item gone;
    const bool isBeyond = index >= size();
    if (!isBeyond) {
        const auto first = _items.begin() + std::ptrdiff_t(_first), at = first + index;
        gone = std::move(*at);
        // For index 2 of 10, items 0 and 1 move up one slot and the first slot is left blank; for
        // index 7, those behind it move down. Items take their serials along, so the order holds.
        if (index < size() / 2) {
            std::move_backward(first, at, at + 1);
            *first = {};
            // The blank slots are dropped when they are more than half of the vector, so the cost
            // of the erase is spread over many calls.
            if (++_first > _items.size() / 2) {
                _items.erase(_items.begin(), _items.begin() + std::ptrdiff_t(_first));
                _first = 0;
            }
        } else {
            _items.erase(at);
        }
        if (index < _counted) --_counted;
    } else if (const auto found = _beyond.find(index); found != _beyond.end()) {
        gone = std::move(found->second);
        _beyond.erase(found);
    }
    // The items beyond move down by one too, through a second map, so that a changed key can't
    // meet one still waiting. With 3 in the run and one at 4, taking the empty place 3 gives it
    // key 3, and closeUp appends it.
    std::map<int, Item> moved;
    for (auto at = _beyond.upper_bound(index); at != _beyond.end();) {
        auto node = _beyond.extract(at++);
        --node.key();
        moved.insert(moved.end(), std::move(node));
    }
    _beyond.merge(moved);
    closeUp();
    return gone;
}

// The count ends at the first item without a value: values at 0, 1 and 3 give 2. It resumes from
// the last result, so repeated calls don't start over.
int KeyTree::List::count() const {
    while (_counted < size() && _items[_first + std::size_t(_counted)].value) ++_counted;
    return _counted;
}

int KeyTree::List::indexOf(const KeyTree& below) const {
    // A serial above 0 means that the item is in the run, where a binary search finds it; those
    // beyond are compared one by one.
    if (below._serial > 0)
        return int(
            std::lower_bound(_items.begin() + std::ptrdiff_t(_first), _items.end(), below._serial,
                             [](const Item& item, std::uint64_t serial) { return item.serial < serial; }) -
            _items.begin() - std::ptrdiff_t(_first));
    for (const auto& [index, item] : _beyond)
        if (item.below.get() == &below) return index;
    return -1;
}

// Hands the items to the caller with their trees. _lastSerial isn't reset, so items appended later
// still get higher serials.
std::vector<KeyTree::Item> KeyTree::List::clear() {
    std::vector<Item> gone = std::move(_items);
    for (auto& [index, item] : _beyond) gone.push_back(std::move(item));
    _items.clear();
    _beyond.clear();
    _first = 0;
    _counted = 0;
    return gone;
}

// Finding the way

KeyTree::List* KeyTree::findList(const JtString& key, int from, int end) const {
    for (const auto& list : _lists)
        if (list->name.size() == end - from &&
            std::equal(list->name.begin(), list->name.end(), key.begin() + from))
            return list.get();
    return nullptr;
}

KeyTree& KeyTree::treeBelow(List& list, Item& item) {
    if (!item.below) {
        item.below = std::make_unique<KeyTree>();
        item.below->_parent = this;
        // The tree remembers its list but not its index, which changes when items before it are
        // taken.
        item.below->_list = &list;
        item.below->_serial = item.serial;
    }
    return *item.below;
}

/// Without `make`, the tree is null when the way ends early. The item itself need not be there.
KeyTree::Spot KeyTree::spotOf(const JtString& key, bool make) const {
    auto* tree = const_cast<KeyTree*>(this);
    int from = 0;
    for (int open = key.find(JtString::Unit('[')); open >= 0;
         open = key.find(JtString::Unit('['), open + 1)) {
        int close = 0;
        const int index = indexAt(key, open, close);
        // A bracket that holds no index stays part of the name, and the search goes on behind it.
        if (index < 0) continue;
        List* list = tree->findList(key, from, open);
        if (!list && !make) return {};
        if (!list) list = tree->_lists.emplace_back(new List(key.part(from, open - from))).get();
        // The key ends with this index, so it names an item. The item isn't made here even with
        // make; that is up to the caller.
        if (close + 1 == key.size()) return {tree, list, index, {}};
        Item* item = make ? &list->make(index) : list->find(index);
        if (!item || (!item->below && !make)) return {};
        tree = &tree->treeBelow(*list, *item);
        from = close + 1;
        open = close;
    }
    // In "note[2].x" the tail is ".x", with its dot. It borrows the characters of the key, so the
    // key must outlive the Spot.
    return {tree, nullptr, -1, JtString::borrowing(key.data() + from, key.size() - from)};
}

const KeyTree::Atom* KeyTree::find(const JtString& key) const {
    const Spot spot = spotOf(key, false);
    if (!spot.tree) return nullptr;
    if (!spot.list) {
        const PMIPropHash::Entry* entry = spot.tree->_values.findEntry(spot.tail);
        return entry ? &entry->value : nullptr;
    }
    const Item* item = spot.list->find(spot.index);
    // An item that was made for the sake of its tree has no value and counts as not found.
    return item && item->value ? &item->value : nullptr;
}

bool KeyTree::put(const JtString& key, const Atom& value) {
    const Spot spot = spotOf(key, true);
    if (!spot.list) return spot.tree->_values.put(sharedKey(spot.tail), value);
    // For an item of a list, true means that it had no value before.
    return !std::exchange(spot.list->make(spot.index).value, value);
}

bool KeyTree::erase(const JtString& key) {
    const Spot spot = spotOf(key, false);
    if (!spot.tree) return false;
    if (!spot.list) return spot.tree->_values.erase(spot.tail);
    Item* item = spot.list->find(spot.index);
    spot.list->forget(spot.index);
    // Clears the value alone and leaves the tree below, while remove takes the whole item out and
    // moves later ones down.
    return item && std::exchange(item->value, nullptr);
}

std::vector<KeyTree::Item> KeyTree::remove(const JtString& path) {
    std::vector<Item> gone;
    const Spot spot = spotOf(path, false);
    if (!spot.tree) return gone;
    if (spot.list) {
        gone.push_back(spot.list->take(spot.index));
        return gone;
    }
    const auto isBelow = [&](const JtString& key) {
        // The dot keeps longer names apart: "a.b" covers "a.b" and "a.b.c", but not "a.bc".
        return beginsWith(key, spot.tail) && (key.size() == spot.tail.size() || key[spot.tail.size()] == '.');
    };
    // Keys are collected first, because erasing during the walk would disturb it.
    std::vector<Atom> keys;
    for (const auto& [key, value] : spot.tree->_values)
        if (isBelow(key->text())) {
            keys.push_back(key);
            gone.push_back({value, nullptr});
        }
    for (const Atom& key : keys) spot.tree->_values.erase(key->text());
    for (const auto& list : spot.tree->_lists)
        if (list->name.size() > spot.tail.size() && isBelow(list->name))
            std::ranges::move(list->clear(), std::back_inserter(gone));
    return gone;
}

int KeyTree::countItems(const JtString& list) const {
    // The index makes spotOf stop at the list; whether item 0 exists doesn't matter.
    const Spot spot = spotOf(list + "[0]", false);
    return spot.tree ? spot.list->count() : 0;
}

bool KeyTree::hasBelow(const JtString& path) const {
    // Needs a name of its own, because the tail of the Spot borrows from it.
    const JtString start = path + ".";
    const Spot spot = spotOf(start, false);
    if (!spot.tree) return false;
    for (const auto& [key, value] : spot.tree->_values)
        if (beginsWith(key->text(), spot.tail)) return true;
    return std::ranges::any_of(spot.tree->_lists, [&](const auto& list) {
        bool any = false;
        // A list counts once an item has a value, or a tree with values; items left empty don't.
        if (beginsWith(list->name, spot.tail))
            list->forEach(
                [&](int, const Item& item) { any |= item.value || (item.below && item.below->numValues()); });
        return any;
    });
}

// Walks

int KeyTree::numValues() const {
    int count = _values.size();
    for (const auto& list : _lists)
        list->forEach([&](int, const Item& item) {
            count += (item.value ? 1 : 0) + (item.below ? item.below->numValues() : 0);
        });
    return count;
}

void KeyTree::forEach(const std::function<void(const JtString&, const Atom&)>& call) const {
    forEach({}, call);
}

void KeyTree::forEach(const JtString& start,
                      const std::function<void(const JtString&, const Atom&)>& call) const {
    for (const auto& [key, value] : _values) call(start.empty() ? key->text() : start + key->text(), value);
    for (const auto& list : _lists) {
        const JtString name = start + list->name;
        list->forEach([&](int index, const Item& item) {
            if (!item.value && !item.below) return;
            // Keys in the tree below bring their own dot, so "note[2]" and ".x" simply join to
            // "note[2].x".
            const JtString path = itemKey(name, index);
            if (item.value) call(path, item.value);
            if (item.below) item.below->forEach(path, call);
        });
    }
}

void KeyTree::forEachTree(const std::function<void(const KeyTree&)>& call) const {
    call(*this);
    for (const auto& list : _lists)
        list->forEach([&](int, const Item& item) {
            if (item.below) item.below->forEachTree(call);
        });
}

KeyTree::Place KeyTree::findPlace(const JtString& path) const {
    const Spot spot = spotOf(path, false);
    // A path to an item leads to the tree below it with an empty tail, and any other to the tree
    // that holds the key. The tree is null when the way isn't there.
    if (!spot.list) return {spot.tree, spot.tail};
    const Item* item = spot.list->find(spot.index);
    return {item ? item->below.get() : nullptr, {}};
}

KeyTree::Place KeyTree::makePlace(const JtString& path) {
    const Spot spot = spotOf(path, true);
    if (!spot.list) return {spot.tree, spot.tail};
    return {&spot.tree->treeBelow(*spot.list, spot.list->make(spot.index)), {}};
}

JtString KeyTree::pathOf(const Place& place) {
    const KeyTree& tree = *place.tree;
    if (!tree._parent) return place.tail;
    // Climbs to the root, asking each list for the present index of its tree, so the path is right
    // even after earlier items were taken.
    return itemKey(pathOf({tree._parent, tree._list->name}), tree._list->indexOf(tree)) + place.tail;
}

} // namespace quill::pmi
