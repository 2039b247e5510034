/*
 * Keeps entity pointers in a vector, together with one reference on each counted item, and records
 * calls in the journal. The methods check their arguments and leave the work to add(), drop() and
 * empty(), which open no Call and so also serve the constructor, destructor and assignment. Items
 * leave the vector before their references are released, because a release may end an entity whose
 * observers look at the list. The VorEntityList operators at the end open a Call and pass on to
 * the implementing list's own.
 */
#include <quill/core/_VorEntityList.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <ostream>
#include <utility>

using quill::Call;
using quill::items;
using quill::lineEnd;
using quill::post;

namespace {

// A null or uncounted entity is stored with no reference, so the list doesn't keep it alive.
void hold(const VorEntity* entity) {
    if (entity && entity->isRefCounted()) static_cast<const VorRefCounted*>(entity)->ref();
}

void release(const VorEntity* entity) {
    if (entity && entity->isRefCounted()) static_cast<const VorRefCounted*>(entity)->unref();
}

int refuse(const char* heading, const char* what, int index, int length) {
    post(VorInfo::VorWARN, heading, what, index, " out of length ", length, "\n");
    return 0;
}

int refuseNull(const char* heading) {
    post(VorInfo::VorWARN, heading, lineEnd, "NULL pointer detected.", lineEnd);
    return 0;
}

} // namespace

_VorEntityList::_VorEntityList(int initSize) {
    if (initSize > 0) _items.reserve(std::size_t(initSize));
}

_VorEntityList::_VorEntityList(const VorEntityList& list) { add(items(list).begin(), items(list).size()); }

_VorEntityList::~_VorEntityList() {
    try {
        empty();
    } catch (...) { // an item that fails while it dies must not take the list's holder with it
    }
}

// Strong: a list that can't grow stays as it was.
void _VorEntityList::add(VorEntity* const* entities, int count) {
    // One reservation covers the whole batch. With 4 items in room for 4, adding 1 reserves max(5,
    // 8) = 8 and adding 10 reserves max(14, 8) = 14.
    const std::size_t before = _items.size(), needed = before + std::size_t(count);
    // When the list is appended to itself, reserve() may move the storage and leave the argument
    // dangling, so it is pointed at the new storage. The loop then reads only the old items, as
    // count was taken before.
    const bool own = entities == _items.data();
    if (needed > _items.capacity()) _items.reserve(std::max(needed, 2 * _items.capacity()));
    if (own) entities = _items.data();
    for (int i = 0; i < count; ++i) {
        // push_back() has its room already, so it can't fail and leave a reference without an
        // item.
        hold(entities[i]);
        _items.push_back(entities[i]);
    }
}

// An item that dies may tell observers that look at this list: it leaves the list first.
void _VorEntityList::drop(int from, int count) {
    const auto first = _items.begin() + from;
    if (count == 1) {
        const VorEntity* gone = *first;
        _items.erase(first);
        release(gone);
        return;
    }
    // This copy may fail for want of memory, so it comes before the erase, while the list is still
    // whole.
    const std::vector<VorEntity*> gone(first, first + count);
    _items.erase(first, first + count);
    for (const VorEntity* entity : gone) release(entity);
}

void _VorEntityList::empty() {
    const std::vector<VorEntity*> gone = std::exchange(_items, {});
    for (const VorEntity* entity : gone) release(entity);
}

_VorEntityList& _VorEntityList::operator=(const VorEntityList& list) {
    // Without this, drop() would empty the source before it is copied.
    if (this == &list) return *this;
    if (!_items.empty()) drop(0, size());
    add(items(list).begin(), items(list).size());
    return *this;
}

// The implicit assignment would copy the pointers without taking or releasing references.
_VorEntityList& _VorEntityList::operator=(const _VorEntityList& list) {
    return *this = static_cast<const VorEntityList&>(list);
}

int _VorEntityList::length() const {
    Call call(this, className, "length");
    return call.result(size());
}

// The _arraySize shown is the vector's capacity. std::to_string() keeps the digits free of the
// stream's number format.
void _VorEntityList::print(std::ostream& out) const {
    Call call(this, className, "print");
    if (call) call.in("out", static_cast<void*>(&out));
    out << "\normEntityList::print()\n-----------------------------------------\n_arraySize = "
        << std::to_string(_items.capacity()) << "\n_nodeCount = " << std::to_string(size()) << "\n\n";
}

int _VorEntityList::append(const VorEntityList& list) {
    Call call(this, className, "append");
    if (call) call.in("list", list);
    add(items(list).begin(), items(list).size());
    return call.status(1);
}

int _VorEntityList::append(VorEntity* newNode) {
    Call call(this, className, "append");
    if (call) call.in("newNode", newNode);
    if (!newNode) {
        post(VorInfo::VorWARN, "VorEntityList::add( VorEntity* )\n", "NULL pointer detected.\n");
        return call.status(0);
    }
    add(&newNode, 1);
    return call.status(1);
}

// The count is tested before the pointer, so null with a count of 0 succeeds. Null entries in the
// array are stored, though append() of a single null is refused.
int _VorEntityList::append(VorEntity* const* entities, int count) {
    if (count < 1) return 1;
    if (!entities) {
        post(VorInfo::VorWARN, "VorEntityList::add( VorEntity**, int )\n", "NULL pointer detected.\n");
        return 0;
    }
    add(entities, count);
    return 1;
}

int _VorEntityList::insert(int index, VorEntity* entity) {
    Call call(this, className, "insert");
    if (call) {
        call.in("index", index);
        call.in("entity", entity);
    }
    // The index must name an existing item, so nothing can be inserted at the end or into an empty
    // list.
    if (!holds(index))
        return call.status(
            refuse("VorEntityList::insert(int, VorEntity*)\n", "Invalid index: ", index, size()));
    if (!entity) return call.status(refuseNull("VorEntityList::insert( int, VorEntity* )"));
    // The reference follows the insertion, which may fail when it has to grow.
    _items.insert(_items.begin() + index, entity);
    hold(entity);
    return call.status(1);
}

int _VorEntityList::remove(int startAt, int num) {
    Call call(this, className, "remove");
    if (call) {
        call.in("startAt", startAt);
        call.in("num", num);
    }
    if (!holds(startAt)) {
        post(VorInfo::VorDEBUG, "VorEntityList::remove(int, int)\n", "Invalid index: ", startAt,
             " out of length ", size(), "\n");
        return call.status(0);
    }
    // With 5 items and startAt 3, rest is 2: num 10 or -1 removes both, and num 0 removes nothing
    // but still succeeds.
    const int rest = size() - startAt;
    if (num != 0) drop(startAt, num < 0 ? rest : std::min(num, rest));
    return call.status(1);
}

int _VorEntityList::replace(int index, VorEntity* entity) {
    Call call(this, className, "replace");
    if (call) {
        call.in("index", index);
        call.in("entity", entity);
    }
    if (!holds(index))
        return call.status(
            refuse("VorEntityList::replace(int, VorEntity*)", "Invalid index: ", index, size()));
    if (!entity) return call.status(refuseNull("VorEntityList::replace( int, VorEntity* )"));
    if (entity == _items[index]) {
        post(VorInfo::VorWARN, "VorEntityList::replace (int, VorEntity*)\n",
             "Attempt to replace entity with itself ignored.\n");
        return call.status(0);
    }
    hold(entity); // first: it may live by the old item alone
    release(std::exchange(_items[index], entity));
    return call.status(1);
}

int _VorEntityList::clear() {
    Call call(this, className, "clear");
    empty();
    return call.status(1);
}

// Compares addresses and writes index only on success. In a, b, a the search for a gives 0 from 0
// and 2 from 1.
int _VorEntityList::find(VorEntity* entity, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) {
        call.in("entity", entity);
        call.out("index", index);
        call.in("startAt", startAt);
    }
    if (!holds(startAt)) {
        // Searching an empty list from 0 is an ordinary miss. Going on from one past the last item
        // is not: it posts a warning.
        if (startAt != 0)
            refuse("VorEntityList::find(VorEntity*, int&, int)", "Invalid starting index: ", startAt, size());
        return call.status(0);
    }
    const auto found = std::find(_items.begin() + startAt, _items.end(), entity);
    if (found == _items.end()) return call.status(0);
    index = int(found - _items.begin());
    return call.status(1);
}

void _VorEntityList::shrink() {
    Call call(this, className, "shrink");
    _items.shrink_to_fit();
}

// Equal means the same length and the same type at each place, not the same entities. Null matches
// only null.
int _VorEntityList::operator==(const VorEntityList& otherList) const {
    const auto alike = [](const VorEntity* a, const VorEntity* b) {
        return a && b ? a->typeID() == b->typeID() : a == b;
    };
    return std::equal(begin(), end(), items(otherList).begin(), items(otherList).end(), alike);
}

VorEntity* _VorEntityList::operator[](int index) const {
    if (holds(index)) return _items[std::size_t(index)];
    refuse("VorEntityList::operator [] (int)\n", "Invalid index: ", index, size());
    return nullptr;
}

// items() gives the implementing list, so this reaches the operator above and not itself.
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
