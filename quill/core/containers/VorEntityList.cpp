/*
 * Puts the journal and the list interface around Entities, which holds the items and checks what
 * is added, replaced or removed. A method opens a Call, records its arguments, lets _items do the
 * work and returns the status through the Call. The _arraySize that print() shows is a number kept
 * beside the items, not their real room: grown() raises it after additions, while clear() and
 * shrink() set it back.
 */
#include <quill/core/containers/_VorEntityList.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <ostream>

using quill::Call;
using quill::items;
using quill::post;

// size() reads _items, so _items must be declared before _arraySize in the class.
_VorEntityList::_VorEntityList(const VorEntityList& list) : _items(items(list)._items), _arraySize(size()) {}

int _VorEntityList::grown(int status) {
    // From 4, a size of 5 gives max(5, 8) = 8 and a size of 14 gives 14. A refused addition leaves
    // the size, and so this number, alone.
    if (size() > _arraySize) _arraySize = std::max(size(), 2 * _arraySize);
    return status;
}

_VorEntityList& _VorEntityList::operator=(const VorEntityList& list) {
    _items = items(list)._items;
    // A shorter list leaves _arraySize as it was.
    grown(1);
    return *this;
}

// The implicit assignment would take over the other list's _arraySize instead of going through
// grown().
_VorEntityList& _VorEntityList::operator=(const _VorEntityList& list) {
    return *this = static_cast<const VorEntityList&>(list);
}

int _VorEntityList::length() const {
    Call call(this, className, "length");
    return call.result(size());
}

void _VorEntityList::print(std::ostream& out) const {
    Call call(this, className, "print");
    if (call) call.in("out", static_cast<void*>(&out));
    out << "\normEntityList::print()\n-----------------------------------------\n_arraySize = "
        << std::to_string(_arraySize) << "\n_nodeCount = " << std::to_string(size()) << "\n\n";
}

int _VorEntityList::append(const VorEntityList& list) {
    Call call(this, className, "append");
    if (call) call.in("list", list);
    return call.status(grown(_items.append(items(list)._items)));
}

int _VorEntityList::append(VorEntity* newNode) {
    Call call(this, className, "append");
    if (call) call.in("newNode", newNode);
    return call.status(grown(_items.append(newNode)));
}

int _VorEntityList::insert(int index, VorEntity* entity) {
    Call call(this, className, "insert");
    if (call) {
        call.in("index", index);
        call.in("entity", entity);
    }
    return call.status(grown(_items.insert(index, entity)));
}

int _VorEntityList::remove(int startAt, int num) {
    Call call(this, className, "remove");
    if (call) {
        call.in("startAt", startAt);
        call.in("num", num);
    }
    // Removal leaves _arraySize alone, so print() may then show more room than items.
    return call.status(_items.remove(startAt, num));
}

int _VorEntityList::replace(int index, VorEntity* entity) {
    Call call(this, className, "replace");
    if (call) {
        call.in("index", index);
        call.in("entity", entity);
    }
    return call.status(_items.replace(index, entity));
}

int _VorEntityList::clear() {
    Call call(this, className, "clear");
    // Growth starts over: the next three single additions give 1, 2 and 4.
    _arraySize = 0;
    return call.status(_items.clear());
}

int _VorEntityList::find(VorEntity* entity, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) {
        call.in("entity", entity);
        call.out("index", index);
        call.in("startAt", startAt);
    }
    if (!_items.holds(startAt)) {
        // Index 0 fails only when the list is empty, which is a plain miss and gets no warning.
        if (startAt != 0)
            post(VorInfo::VorWARN, "VorEntityList::find(VorEntity*, int&, int)",
                 "Invalid starting index: ", startAt, " out of length ", size(), "\n");
        return call.status(0);
    }
    const auto found = std::find(begin() + startAt, end(), entity);
    if (found == end()) return call.status(0);
    // Set on success alone; a miss leaves the caller's value.
    index = int(found - begin());
    return call.status(1);
}

void _VorEntityList::shrink() {
    Call call(this, className, "shrink");
    _items.shrink();
    _arraySize = size();
}

// Compares types place by place, so two lists of different entities can be equal.
int _VorEntityList::operator==(const VorEntityList& otherList) const {
    const auto alike = [](const VorEntity* a, const VorEntity* b) {
        return a && b ? a->typeID() == b->typeID() : a == b;
    };
    return std::equal(begin(), end(), items(otherList).begin(), items(otherList).end(), alike);
}

int VorEntityList::operator==(const VorEntityList& otherList) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherList", otherList);
    return call.result(items(*this) == otherList);
}

VorEntity* VorEntityList::operator[](int index) const {
    Call call(this, className, "operator[]");
    if (call) call.in("index", index);
    return call.result(items(*this)[index]);
}
