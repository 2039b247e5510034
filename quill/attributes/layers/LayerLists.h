#pragma once

#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>

#include <algorithm>
#include <vector>

// What layers, filters and their manager do with their lists.

namespace quill {

/// The position of an item from `startAt` on. -1 and false, with a message for null, when there is none.
template <class T>
bool findFrom(const std::vector<T*>& list, const T* item, int& index, int startAt, const char* heading,
              const char* why) {
    index = -1;
    if (!item) {
        post(VorInfo::VorWARN, heading, why);
        return false;
    }
    if (startAt >= int(list.size())) return false;
    const auto found = std::find(list.begin() + std::max(startAt, 0), list.end(), item);
    if (found != list.end()) index = int(found - list.begin());
    return index >= 0;
}

} // namespace quill
