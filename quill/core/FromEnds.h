#pragma once

#include <iterator>

namespace quill {

/// Any place of the list that points to the entity; -1 when there is none. Hosts take items away in any
/// order, but most often from one end.
template <class Items, class T> int anyIndexOf(const Items& items, const T* entity) {
    for (int front = 0, back = int(std::size(items)) - 1; front <= back; ++front, --back) {
        if (*(std::begin(items) + front) == entity) return front;
        if (*(std::begin(items) + back) == entity) return back;
    }
    return -1;
}

} // namespace quill
