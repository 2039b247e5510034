#pragma once

#include <quill/core/Message.h>

#include <algorithm>
#include <iterator>
#include <type_traits>

// Lists that hosts count and reach by an index; what may be long and lose items is a FindableList. The texts,
// if any, are posted as a warning for a bad index:
//
//     return call.result<VorMotion*>(entityAt(_motions, index, "VorMotionGroup::getMotion( ).\n", "...\n"));

namespace quill {

template <class Items> int countOf(const Items& items) { return int(std::size(items)); }

template <class Items, class... Text> bool hasIndex(const Items& items, int index, const Text&... outside) {
    if (index >= 0 && index < countOf(items)) return true;
    if constexpr (sizeof...(outside) > 0) post(VorInfo::VorWARN, outside...);
    return false;
}

/// The address of an item; null outside the list.
template <class Items, class... Text> auto* itemAt(Items& items, int index, const Text&... outside) {
    return hasIndex(items, index, outside...) ? &items[std::size_t(index)] : nullptr;
}

/// What an item of a list of pointers, plain or owning, points to; null outside the list.
template <class Items, class... Text> auto* entityAt(const Items& items, int index, const Text&... outside) {
    const auto* item = itemAt(items, index, outside...);
    if constexpr (std::is_pointer_v<std::remove_cvref_t<decltype(*item)>>)
        return item ? *item : nullptr;
    else
        return item ? item->get() : nullptr;
}

/// The first place from `startAt` on that points to the entity; -1 when there is none.
template <class Items, class T> int indexOf(const Items& items, const T* entity, int startAt = 0) {
    if constexpr (requires { items.find(entity, startAt); }) {
        return hasIndex(items, startAt) ? items.find(entity, startAt) : -1;
    } else {
        for (int i = startAt; hasIndex(items, i); ++i)
            if (entityAt(items, i) == entity) return i;
        return -1;
    }
}

/// Takes out `count` items, or all from `start` on when that is negative or more than there are.
template <class Items, class... Text>
bool removeAt(Items& items, int start, int count, const Text&... outside) {
    if (!hasIndex(items, start, outside...)) return false;
    const int rest = countOf(items) - start;
    if (count < 0 || count > rest) count = rest;
    if constexpr (requires { items.remove(std::size_t(start), std::size_t(count)); })
        items.remove(std::size_t(start), std::size_t(count));
    else
        items.erase(items.begin() + start, items.begin() + start + count);
    return true;
}

} // namespace quill
