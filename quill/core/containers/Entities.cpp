/*
 * Stores several entities in order and remembers for each whether it was counted when it came in.
 * A counted item gets a reference; an uncounted one that isn't null is noted with weakPlaces
 * instead, and from then on its flag is read rather than the entity. Additions run through
 * makeRoom() and then put(), which calls hold() before the pointer goes in. Removals run through
 * drop() or clear(), which take the items out before releasing them. While _counted exists it must
 * stay as long as _items.
 */
#include <quill/core/containers/Entities.h>

#include <quill/core/Message.h>
#include <quill/core/VorRefCounted.h>
#include <quill/core/containers/WeakPlaces.h>

#include <algorithm>
#include <utility>

namespace quill {
namespace {

bool isCounted(const VorEntity* entity) { return entity && entity->isRefCounted(); }

void release(const VorEntity* entity) { static_cast<const VorRefCounted*>(entity)->unref(); }

int refuse(const char* heading, int index, int length) {
    post(VorInfo::VorWARN, heading, "Invalid index: ", index, " out of length ", length, "\n");
    return 0;
}

int refuseNull(const char* heading) {
    post(VorInfo::VorWARN, heading, lineEnd, "NULL pointer detected.", lineEnd);
    return 0;
}

} // namespace

Entities::Entities(int room) {
    constexpr int mostRoom = 1 << 20; // it is only a hint
    if (room > 0) _items.reserve(std::size_t(std::min(room, mostRoom)));
}

Entities::~Entities() {
    try {
        clear();
    } catch (...) { // an item that fails while it dies must not take its holder with it
    }
}

Entities& Entities::operator=(const Entities& other) {
    if (this == &other) return *this;
    drop(0, size());
    append(other);
    return *this;
}

int Entities::append(VorEntity* entity) {
    if (entity) {
        makeRoom(1);
        put(size(), entity, isCounted(entity));
        return 1;
    }
    post(VorInfo::VorWARN, "VorEntityList::add( VorEntity* )\n", "NULL pointer detected.\n");
    return 0;
}

// A list that can't grow stays as it was. The entities may be its own.
int Entities::append(VorEntity* const* entities, int count) {
    if (count < 1) return 1;
    if (!entities) {
        post(VorInfo::VorWARN, "VorEntityList::add( VorEntity**, int )\n", "NULL pointer detected.\n");
        return 0;
    }
    // Its own items are read through the list, as makeRoom() may move the storage, and their flags
    // are copied, as an uncounted item may be gone and can't be asked.
    const bool own = entities == begin();
    makeRoom(count);
    for (int i = 0; i < count; ++i)
        put(size(), own ? at(i) : entities[i], own ? counted(i) : isCounted(entities[i]));
    return 1;
}

int Entities::append(const Entities& other) {
    // Taken before the loop, so that a list appended to itself comes to an end: a, b becomes a, b,
    // a, b.
    const int count = other.size();
    makeRoom(count);
    for (int i = 0; i < count; ++i) put(size(), other.begin()[i], other.counted(i));
    return 1;
}

int Entities::insert(int index, VorEntity* entity) {
    if (!holds(index)) return refuse("VorEntityList::insert(int, VorEntity*)\n", index, size());
    if (!entity) return refuseNull("VorEntityList::insert( int, VorEntity* )");
    makeRoom(1);
    put(index, entity, isCounted(entity));
    return 1;
}

int Entities::remove(int startAt, int num) {
    if (!holds(startAt)) {
        post(VorInfo::VorDEBUG, "VorEntityList::remove(int, int)\n", "Invalid index: ", startAt,
             " out of length ", size(), "\n");
        return 0;
    }
    const int rest = size() - startAt;
    drop(startAt, num < 0 ? rest : std::min(num, rest));
    return 1;
}

int Entities::replace(int index, VorEntity* entity) {
    if (!holds(index)) return refuse("VorEntityList::replace(int, VorEntity*)", index, size());
    if (!entity) return refuseNull("VorEntityList::replace( int, VorEntity* )");
    if (entity == at(index)) {
        post(VorInfo::VorWARN, "VorEntityList::replace (int, VorEntity*)\n",
             "Attempt to replace entity with itself ignored.\n");
        return 0;
    }
    // Read before hold() overwrites the flag; it decides below whether the old item loses a weak
    // place or a reference.
    const bool wasCounted = counted(index);
    hold(index, entity, isCounted(entity), false); // first: it may live by the old item alone
    const VorEntity* old = std::exchange(at(index), entity);
    if (!wasCounted) weakPlaces::remove(old, *this);
    if (!isCounted(entity)) weakPlaces::add(entity, *this, index);
    if (wasCounted) release(old);
    return 1;
}

int Entities::clear() {
    const Items gone = std::move(_items);
    const auto counted = std::move(_counted);
    // Without _counted all items are counted, and this loop does nothing. Weak places go before
    // the first release, so that nothing a release sets off finds one for an item that has left.
    for (std::size_t i = 0; i < gone.size() && counted; ++i)
        if (!(*counted)[i]) weakPlaces::remove(gone[i], *this);
    for (std::size_t i = 0; i < gone.size(); ++i)
        if (!counted || (*counted)[i]) release(gone[i]);
    return 1;
}

// Copies only pointers: references, flags and weak places stay as they are.
void Entities::shrink() { _items = Items(_items); }

VorEntity* Entities::operator[](int index) const {
    if (holds(index)) return begin()[index];
    warnOfIndex(index, size());
    return nullptr;
}

void warnOfIndex(int index, int length) { refuse("VorEntityList::operator [] (int)\n", index, length); }

void Entities::makeRoom(int count) {
    const std::size_t needed = _items.size() + std::size_t(count);
    if (needed > _items.capacity()) _items.reserve(std::max(needed, 2 * _items.capacity()));
}

void Entities::hold(int index, VorEntity* entity, bool isCounted, bool isNewPlace) {
    // The flags are made for the first uncounted item, while size() is still the old one. With
    // three counted items and an uncounted one put at 1, they start as 1, 1, 1 and become 1, 0, 1,
    // 1.
    if (!isCounted && !_counted) _counted = std::make_unique<std::vector<bool>>(std::size_t(size()), true);
    if (_counted && isNewPlace)
        _counted->insert(_counted->begin() + index, isCounted);
    else if (_counted)
        (*_counted)[std::size_t(index)] = isCounted;
    // Comes last, as making or growing the flags may fail.
    if (isCounted) static_cast<const VorRefCounted*>(entity)->ref();
}

void Entities::put(int index, VorEntity* entity, bool isCounted) {
    hold(index, entity, isCounted, true);
    _items.insert(std::size_t(index), entity);
    // A null entry has the flag 0 but no weak place.
    if (entity && !isCounted) weakPlaces::add(entity, *this, index);
}

// An item that dies may tell observers that look at this list: it leaves the list first.
void Entities::drop(int from, int count) {
    // Of a counted, an uncounted and a counted item, the middle one loses its weak place at once;
    // the others are released after all three have left.
    Items gone;
    for (int i = from; i < from + count; ++i)
        if (counted(i))
            gone.push_back(at(i));
        else
            weakPlaces::remove(at(i), *this);
    _items.erase(std::size_t(from), std::size_t(count));
    if (_counted) _counted->erase(_counted->begin() + from, _counted->begin() + from + count);
    for (const VorEntity* entity : gone) release(entity);
}

} // namespace quill
