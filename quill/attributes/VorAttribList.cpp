/*
 * Keeps the attributes of a holder in order and finds them by index among those of one type,
 * optionally with shared ones first or inherited ones only. Two notes save work on repeated
 * questions: _counted has the number of items of one type, and _last has where the latest search
 * stopped. _last.index is the number of hits before _last.step. Adding and removing must keep both
 * notes true, or later searches give the wrong item.
 */
#include <quill/attributes/_VorAttribList.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/core/entities/TypeRegistry.h>

#include <algorithm>

namespace {

bool isAny(VorEntity::TypeID type) { return type == VorEntity::VorNONE || type == VorEntity::VorATTRIB; }

bool isOf(const VorEntity* attrib, VorEntity::TypeID type) {
    const VorEntity::TypeID own = attrib->typeID();
    return own == type || isAny(type) || quill::isOfSubTypeById(own, type);
}

VorAttrib::Scope scopeOf(const VorEntity* attrib) {
    return _VorAttrib::partOf(static_cast<const VorAttrib*>(attrib))->scope();
}

} // namespace

int _VorAttribList::add(VorAttrib* attrib) {
    if (!attrib || !_items.append(attrib)) return 0;
    _counted.number += isOf(attrib, _counted.type);
    // Only the second round of sharedFirst can be that far. With three items and step 5, a fourth
    // item takes step 3 of the first round, so the search moves on to step 6, still at place 2.
    if (_last.step >= size()) _last.index += isHit(size() - 1), ++_last.step; // it went by there already
    return 1;
}

/// Whether the search finds something at that step
bool _VorAttribList::isHit(int step) const {
    const VorEntity* const attrib = begin()[step % size()];
    if (!isOf(attrib, _last.type)) return false;
    // Two rounds over the list: the first takes shared items, the second the others. With A
    // inherited and B shared, B is hit at step 1 and A at step 2.
    if (_last.order == sharedFirst) return (scopeOf(attrib) == VorAttrib::VorSHARED) == (step < size());
    return _last.order == asTheyCame || scopeOf(attrib) == VorAttrib::VorINHERITED;
}

/// Goes on from where the last search for the same ended, either way.
VorAttrib* _VorAttribList::seek(int index, VorEntity::TypeID type, Order order) const {
    // From index 10, a question for 4 starts anew, while one for 6 walks back. A changed scope may
    // alter which steps are hits, so the old count is dropped.
    if (type != _last.type || order != _last.order || index < _last.index / 2 ||
        _last.scopeChanges != _VorAttrib::scopeChanges)
        _last = {type, order, 0, 0, _VorAttrib::scopeChanges};
    while (_last.index > index) _last.index -= isHit(--_last.step);
    for (const int end = order == sharedFirst ? 2 * size() : size(); _last.step < end; ++_last.step) {
        if (!isHit(_last.step)) continue;
        // The step stays on the hit and isn't counted yet, so the same question is answered at
        // once.
        if (_last.index == index) return static_cast<VorAttrib*>(begin()[_last.step % size()]);
        ++_last.index;
    }
    return nullptr;
}

VorAttrib* _VorAttribList::get(int index, VorEntity::TypeID type) const {
    if (index < 0 || index >= size()) return nullptr;
    return isAny(type) ? static_cast<VorAttrib*>(begin()[index]) : seek(index, type, asTheyCame);
}

VorAttrib* _VorAttribList::getSharedFirst(int index, VorEntity::TypeID type) const {
    return index < 0 ? nullptr : seek(index, type, sharedFirst);
}

VorAttrib* _VorAttribList::getInherited(int index, VorEntity::TypeID type) const {
    return seek(index, type, inheritedOnly);
}

int _VorAttribList::num(VorEntity::TypeID type) const {
    if (isAny(type)) return size();
    // Only one type is remembered; another one costs a new count.
    if (type != _counted.type)
        _counted = {type, int(std::ranges::count_if(
                              _items, [=](const VorEntity* attrib) { return isOf(attrib, type); }))};
    return _counted.number;
}

// The index counts among items of that type. If there is none, removeAttrib gets null and answers
// 0.
int _VorAttribList::remove(int index, VorEntity::TypeID type) { return removeAttrib(get(index, type)); }

// The first place
int _VorAttribList::removeAttrib(VorAttrib* attrib) {
    const auto* const found = std::ranges::find(_items, attrib);
    return attrib && found != end() && removeAt(int(found - begin()));
}

bool _VorAttribList::holds(const VorAttrib* attrib) const {
    return std::ranges::find(_items, attrib) != end();
}

// Whoever hears of the end of an attribute may look for others: what is remembered follows first.
int _VorAttribList::removeAt(int place) {
    _counted.number -= isOf(begin()[place], _counted.type);
    // The later step goes first. With three items, place 1 and step 5, steps 4 and 1 are both
    // behind the search, which ends at 3. The other way round, step 4 would be missed.
    for (const int step : {place + size(), place})
        if (step < _last.step) _last.index -= isHit(step), --_last.step;
    return _items.remove(place, 1);
}

int _VorAttribList::removeAll(VorEntity::TypeID type) {
    _last = {}, _counted = {};
    if (isAny(type)) return _items.clear();
    if (size() == 0) return 0;
    // Backwards, so that a removal doesn't shift places still to come. The size is asked again in
    // case the list has shrunk further meanwhile.
    for (int place = size(); --place >= 0;)
        if (place < size() && isOf(begin()[place], type)) removeAt(place);
    return 1;
}
