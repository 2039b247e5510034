#pragma once

#include <quill/journal/Call.h>

namespace quill {

/// The whole of a getter with one output that can't fail:
///
///     return give(Call(this, className, "getType"), "type", type, _type);
template <class T, class V> int give(Call&& call, const char* name, T& out, const V& value) {
    if (call) call.out(name, out);
    out = value;
    return call.status(1);
}

} // namespace quill
