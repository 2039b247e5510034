/*
 * Holds properties as atoms in a key tree, together with a count, an optional order for access by
 * index and two flags that save searches. New values come in through putAtoms and leave through
 * removeKey or take, which keep the count and order in step with the tree. Atoms that hold a path
 * are renewed against the current start of paths when they are read.
 */
#include <quill/pmi/store/_VorPMIPropTableUser.h>

#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/pmi/store/PathAtom.h>

#include <algorithm>
#include <utility>
#include <vector>

using namespace quill;
using namespace quill::pmi;

std::vector<PMIPropHash::Entry> _VorPMIPropTableUser::entries() const {
    std::vector<PMIPropHash::Entry> all;
    all.reserve(std::size_t(_size));
    _tree.forEach([&](const JtString& key, const Atom& value) {
        const PathAtom* path = _hasPaths ? PathAtom::cast(value.get()) : nullptr;
        // The renewed atom only goes into the copy here; lookupAtom is what puts it back into the
        // tree.
        const Atom renewed = path ? path->renewed(startOfPaths()) : nullptr;
        all.push_back({sharedKey(key), renewed ? renewed : value});
    });
    return all;
}

std::vector<std::pair<JtString, Atom>> _VorPMIPropTableUser::references() const {
    std::vector<std::pair<JtString, Atom>> all;
    if (_refersToNothing) return all;
    _tree.forEach([&](const JtString& key, const Atom& value) {
        if (mayHoldReference(key)) all.emplace_back(key, value);
    });
    // An empty result is remembered until putAtoms adds a new key. Changing the value of a known
    // key can't spoil it, as the test looks at keys alone.
    _refersToNothing = all.empty();
    return all;
}

const PMIPropAtom* _VorPMIPropTableUser::lookupAtom(const JtString& key) const {
    const Atom* value = _tree.find(key);
    if (!value) return nullptr;
    const PathAtom* path = _hasPaths ? PathAtom::cast(value->get()) : nullptr;
    const Atom renewed = path ? path->renewed(startOfPaths()) : nullptr;
    if (!renewed) return value->get();
    // The tree has to take over the renewed atom, or the pointer returned below would outlive its
    // last holder. The key exists already, so the count stays right.
    _tree.put(key, renewed);
    return renewed.get();
}

const JtString* _VorPMIPropTableUser::lookup(const JtString& key) const {
    const PMIPropAtom* value = lookupAtom(key);
    return value ? &value->text() : nullptr;
}

bool _VorPMIPropTableUser::getAttrProperty(int index, VorString& key, VorString& value, int& isHidden) const {
    const bool found = index >= 0 && index < numEntries();
    if (found && _order.empty())
        _tree.forEach([&](const JtString& each, const Atom&) { _order.push_back(each); });
    // The key is copied out before the order may be cleared. In a table of 3, reading index 2
    // clears it; a table of 300 keeps its order. An index out of range gives an empty key.
    const JtString text = found ? _order[std::size_t(index)] : JtString();
    // Nearly all tables are small and read from first to last, and soon have their order again.
    constexpr int small = 256;
    if (index + 1 >= numEntries() && numEntries() < small) _order = {};
    key = toVorString(text);
    return getAttrProperty(text, value, isHidden);
}

bool _VorPMIPropTableUser::getAttrProperty(const JtString& key, VorString& value, int& isHidden) const {
    const PMIPropAtom* atom = lookupAtom(key);
    value = atom ? toVorString(atom->text()) : VorString();
    isHidden = atom && atom->hidden();
    return atom;
}

int _VorPMIPropTableUser::setProperty(const JtString& key, const JtString& value, Marks marks) {
    putAtoms(key, Jt::make<PMIPropAtom>(value, marks.hidden, marks.flags));
    return 1;
}

void _VorPMIPropTableUser::putAtoms(const JtString& key, const Atom& value) {
    if (key.empty() || !value) return;
    _hasPaths = _hasPaths || PathAtom::cast(value.get());
    const bool isNew = _tree.put(key, value);
    // A known key only gets its new value, and its place in the order stays.
    if (!isNew) return;
    _refersToNothing = false;
    ++_size;
    // An empty order means that none has been built, so it must not be started with this key
    // alone.
    if (!_order.empty()) _order.push_back(key);
}

void _VorPMIPropTableUser::merge(const _VorPMIPropTableUser& other) {
    if (&other == this) return;
    // Where both tables have a key, the other one's value wins.
    for (const auto& [key, value] : other.entries()) putAtoms(key->text(), value);
}

void _VorPMIPropTableUser::removeKey(const JtString& key) {
    if (key.empty() || !_tree.erase(key)) return;
    --_size;
    if (const int place = _order.find(key); place >= 0) _order.remove(std::size_t(place));
}

int _VorPMIPropTableUser::unsetKeyValue(const JtString& key) {
    int open = 0;
    const int index = lastIndex(key, open);
    // A key that doesn't end in an index is a single value, and keys below it stay.
    if (index < 0) {
        removeKey(key);
        return 1;
    }
    // Keys below the item are the host's own, unless a member stands for them. They fall to the next one.
    for (const KeyTree::Item& item : take(key))
        if (item.below)
            item.below->forEach([&](const JtString& below, const Atom& value) {
                // Later items have moved up, so the same key now names the next one. After "A[1]"
                // is taken, its leftover keys go to the former "A[2]", whose own values win.
                if (!_tree.find(key + below)) putAtoms(key + below, value);
            });
    return 1;
}

int _VorPMIPropTableUser::unsetWidth(const JtString& key) {
    for (const char* part : {"%s.name", "%s.meterWidth", "%s.pixelWidth"}) removeKey(formatKey(part, key));
    return 1;
}

int _VorPMIPropTableUser::removePath(const JtString& path) {
    if (!path.empty()) take(path);
    return 1;
}

std::vector<KeyTree::Item> _VorPMIPropTableUser::take(const JtString& path) {
    std::vector<KeyTree::Item> gone = _tree.remove(path);
    // Many keys may have gone and later items may have new indexes, so the order is built again
    // when needed.
    _order = {};
    for (const KeyTree::Item& item : gone) {
        // An item with a value and 3 values below it lowers the count by 4.
        _size -= item.value ? 1 : 0;
        if (!item.below) continue;
        _size -= item.below->numValues();
        item.below->forEachTree([this](const KeyTree& tree) { followRemoval({&tree, {}}); });
    }
    // Without an index at the end, members lie in a tree that remains and must be dropped by their
    // place. With one, that place may already belong to the item that moved up, whose members must
    // stay.
    if (int open = 0; lastIndex(path, open) < 0) followRemoval(_tree.findPlace(path));
    return gone;
}
