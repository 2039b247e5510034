#include <quill/core/containers/Entities.h>

#include <quill/core/Message.h>
#include <quill/core/VorRefCounted.h>

#include <algorithm>
#include <functional>
#include <span>
#include <utility>

namespace quill {
namespace {

void hold(const VorEntity* entity) {
    if (entity && entity->isRefCounted()) static_cast<const VorRefCounted*>(entity)->ref();
}

void release(const VorEntity* entity) {
    if (entity && entity->isRefCounted()) static_cast<const VorRefCounted*>(entity)->unref();
}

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
    if (room > 0) _items.reserve(std::size_t(room));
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
    append(other.begin(), other.size());
    return *this;
}

int Entities::append(VorEntity* entity) {
    if (entity) {
        _items.push_back(entity);
        hold(entity);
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
    const std::size_t needed = _items.size() + std::size_t(count);
    const bool own = entities == _items.data();
    if (needed > _items.capacity()) _items.reserve(std::max(needed, 2 * _items.capacity()));
    if (own) entities = _items.data();
    for (int i = 0; i < count; ++i) {
        hold(entities[i]);
        _items.push_back(entities[i]);
    }
    return 1;
}

int Entities::insert(int index, VorEntity* entity) {
    if (!holds(index)) return refuse("VorEntityList::insert(int, VorEntity*)\n", index, size());
    if (!entity) return refuseNull("VorEntityList::insert( int, VorEntity* )");
    _items.insert(std::size_t(index), entity);
    hold(entity);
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
    if (entity == _items[std::size_t(index)]) {
        post(VorInfo::VorWARN, "VorEntityList::replace (int, VorEntity*)\n",
             "Attempt to replace entity with itself ignored.\n");
        return 0;
    }
    hold(entity); // first: it may live by the old item alone
    release(std::exchange(_items[std::size_t(index)], entity));
    return 1;
}

int Entities::clear() {
    const Items gone = std::move(_items);
    for (const VorEntity* entity : gone) release(entity);
    return 1;
}

VorEntity* Entities::operator[](int index) const {
    if (holds(index)) return _items[std::size_t(index)];
    refuse("VorEntityList::operator [] (int)\n", index, size());
    return nullptr;
}

// An item that dies may tell observers that look at this list: it leaves the list first.
void Entities::drop(int from, int count) {
    Items gone;
    gone.append(std::span(begin() + from, std::size_t(count)), std::identity());
    _items.erase(std::size_t(from), std::size_t(count));
    for (const VorEntity* entity : gone) release(entity);
}

} // namespace quill
