#include <quill/pmi/store/_VorPMIPropTableUser.h>

#include <quill/pmi/store/PathAtom.h>

#include <algorithm>
#include <utility>
#include <vector>

using namespace quill;
using namespace quill::pmi;

const PMIPropHash& _VorPMIPropTableUser::entries() const {
    for (int i = 0; _hasPaths && i < _map.size(); ++i)
        if (const auto& [key, value] = _map.at(i); PathAtom::cast(value.get())) lookupAtom(key->text());
    return _map;
}

const PMIPropAtom* _VorPMIPropTableUser::lookupAtom(const JtString& key) const {
    const PMIPropAtom* value = _map.find(key);
    const PathAtom* path = _hasPaths ? PathAtom::cast(value) : nullptr;
    const Atom renewed = path ? path->renewed() : nullptr;
    if (!renewed) return value;
    _map.put(sharedKey(key), renewed);
    return renewed.get();
}

const JtString* _VorPMIPropTableUser::lookup(const JtString& key) const {
    const PMIPropAtom* value = lookupAtom(key);
    return value ? &value->text() : nullptr;
}

bool _VorPMIPropTableUser::getAttrProperty(int index, VorString& key, VorString& value, int& isHidden) const {
    const bool found = index >= 0 && index < numEntries();
    const JtString text = found ? _map.at(index).key->text() : JtString();
    key = toVorString(text);
    return getAttrProperty(text, value, isHidden);
}

bool _VorPMIPropTableUser::getAttrProperty(const JtString& key, VorString& value, int& isHidden) const {
    const PMIPropAtom* atom = lookupAtom(key);
    value = atom ? toVorString(atom->text()) : VorString();
    isHidden = atom && atom->hidden();
    return atom;
}

int _VorPMIPropTableUser::countItems(const JtString& list) const {
    constexpr int worthKeeping = 4;
    int count = 0;
    if (_knownItems)
        if (const auto known = _knownItems->find(list); known != _knownItems->end()) count = known->second;
    const int before = count;
    while (hasKey(itemKey(list, count))) ++count;
    if (count > before && count >= worthKeeping) {
        if (!_knownItems) _knownItems = std::make_unique<std::unordered_map<JtString, int>>();
        (*_knownItems)[list] = count;
    }
    return count;
}

int _VorPMIPropTableUser::setProperty(const JtString& key, const JtString& value, Marks marks) {
    putAtoms(key, Jt::make<PMIPropAtom>(value, marks.hidden, marks.flags));
    return 1;
}

void _VorPMIPropTableUser::putAtoms(const JtString& key, const Atom& value) {
    if (key.empty() || !value) return;
    _hasPaths = _hasPaths || PathAtom::cast(value.get());
    _map.put(sharedKey(key), value);
}

void _VorPMIPropTableUser::merge(const _VorPMIPropTableUser& other) {
    if (&other == this) return;
    for (const auto& [key, value] : other._map) _map.put(key, value);
    _hasPaths = _hasPaths || other._hasPaths;
}

void _VorPMIPropTableUser::removeKey(const JtString& key) {
    int open = 0;
    if (const int index = _knownItems ? lastIndex(key, open) : -1; index >= 0)
        if (const auto known = _knownItems->find(key.part(0, open)); known != _knownItems->end())
            known->second = std::min(known->second, index);
    _map.erase(key);
}

int _VorPMIPropTableUser::unsetKeyValue(const JtString& key) {
    const Removal removal(key);
    if (!removal.isItem()) {
        _map.erase(key);
    } else if (!shiftValues(removal)) {
        _map.erase(key);
        renumberAfterUnset(removal, false);
    }
    return 1;
}

int _VorPMIPropTableUser::unsetWidth(const JtString& key) {
    for (const char* part : {"%s.name", "%s.meterWidth", "%s.pixelWidth"}) removeKey(formatKey(part, key));
    return 1;
}

int _VorPMIPropTableUser::removePath(const JtString& path) {
    if (path.empty()) return 1;
    const Removal removal(path);
    if (!removal.isItem() || !shiftValues(removal)) renumberAfterUnset(removal, true);
    return 1;
}

// A list of plain values keeps its keys, so that thousands of items can go one by one. False when it is
// none, or isn't in order.
bool _VorPMIPropTableUser::shiftValues(const Removal& removal) {
    std::vector<Atom> keys, values;
    for (const auto& [key, value] : _map) {
        if (removal.spares(key->text())) continue;
        if (removal.itemAt(key->text()) != removal.index() + int(keys.size())) return false;
        keys.push_back(key), values.push_back(value);
    }
    if (keys.empty()) return false;
    for (std::size_t i = 1; i < keys.size(); ++i) _map.put(keys[i - 1], values[i]);
    _map.erase(keys.back()->text());
    recount(removal);
    followRemoval(removal);
    return true;
}

// All keys that move are out before the first comes back, or one would take the place of the next.
void _VorPMIPropTableUser::renumberAfterUnset(const Removal& removal, bool dropSubKeys) {
    std::vector<Atom> leaving;
    std::vector<std::pair<JtString, Atom>> moving;
    for (const auto& [key, value] : _map) {
        JtString moved;
        const Removal::Fate fate = removal.fateOf(key->text(), moved);
        if (fate == Removal::moves) moving.emplace_back(std::move(moved), value);
        if (fate == Removal::moves || (fate == Removal::goes && dropSubKeys)) leaving.push_back(key);
    }
    for (const Atom& key : leaving) _map.erase(key->text());
    for (const auto& [key, value] : moving) putAtoms(key, value);
    recount(removal);
    followRemoval(removal);
}

void _VorPMIPropTableUser::recount(const Removal& removal) {
    if (!_knownItems) return;
    std::erase_if(*_knownItems, [&](const auto& known) { return !removal.spares(known.first); });
    if (const auto own = _knownItems->find(removal.list());
        own != _knownItems->end() && own->second > removal.index())
        --own->second;
}
