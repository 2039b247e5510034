#pragma once

#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>

// Contexts and actions stand in lists, which a context and a parser offer with the same operations.

namespace quill {

inline std::size_t numPatternChanges = 0; ///< of all contexts and actions, and of who holds them

template <class T> T* entryAt(Call& call, const _VorEntityList& list, int index) {
    if (call) call.in("index", index);
    return call.result(static_cast<T*>(list[index]));
}

template <class T> int addEntry(Call& call, _VorEntityList& list, const char* parameter, T* entity) {
    if (call) call.in(parameter, entity);
    ++numPatternChanges;
    return call.status(list.append(entity));
}

inline int deleteEntry(Call& call, _VorEntityList& list, int index) {
    if (call) call.in("index", index);
    ++numPatternChanges;
    return call.status(list.remove(index, 1));
}

template <class T> int deleteEntry(Call& call, _VorEntityList& list, const char* parameter, T* entity) {
    if (call) call.in(parameter, entity);
    int index = 0;
    ++numPatternChanges;
    return call.status(list.find(entity, index, 0) && list.remove(index, 1));
}

} // namespace quill
