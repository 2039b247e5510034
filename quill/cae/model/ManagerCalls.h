#pragma once

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/journal/Call.h>

// The calls that the manager has for each of its four lists.

namespace quill {

inline _VorCaeManager& own(const VorCaeManager* manager) {
    return const_cast<_VorCaeManager&>(*static_cast<const _VorCaeManager*>(manager));
}

template <class Public, class List> Public* listedAt(Call&& call, const List& list, int index) {
    if (call) call.in("index", index);
    return call.result<Public*>(entityAt(list, index));
}

/// `ifNull` is the warning for a search for nothing.
template <class Public, class List>
int findListed(Call&& call, const List& list, const char* name, Public* entity, int& index, int startAt,
               const char* heading, const char* ifNull) {
    if (call) call.in(name, entity), call.out("index", index), call.in("startAt", startAt);
    index = -1;
    if (!entity)
        post(VorInfo::VorWARN, heading, ifNull);
    else if (startAt == 0 ||
             hasIndex(list, startAt, "VorEntityList::find(VorEntity*, int&, int)",
                      "Invalid starting index: ", startAt, " out of length ", list.size(), "\n"))
        index = indexOf(list, entity, startAt);
    return call.status(index >= 0);
}

} // namespace quill
