#pragma once

#include <quill/core/Message.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/containers/_VorEntityList.h>

// What layers, filters and their manager do with their lists.

namespace quill {

/// The position of an item from `startAt` on. -1 and false, with a message for null, when there is none.
template <class List, class T>
bool findFrom(const List& list, const T* item, int& index, int startAt, const char* heading,
              const char* why) {
    if (!item) post(VorInfo::VorWARN, heading, why);
    index = list.find(item, startAt);
    return index >= 0;
}

} // namespace quill
