#pragma once

#include <quill/core/Indexed.h>
#include <quill/journal/Call.h>

// The steps that the hand-written calls of all feature classes share.

namespace quill::features {

/// Posts a warning and ends the call with 0.
template <class... Text> int refuse(Call& call, const Text&... why) {
    post(VorInfo::VorWARN, why...);
    return call.status(0);
}

/// The whole of a call that hands out an object of a list.
template <class Items, class T>
int giveAt(Call&& call, const char* name, const Items& items, int index, T*& out, const char* heading,
           const char* outside = "Supplied index is out of bounds.\n") {
    if (call) {
        call.in("index", index);
        call.out(name, out);
    }
    out = entityAt(items, index, heading, outside);
    return call.status(out != nullptr);
}

} // namespace quill::features
