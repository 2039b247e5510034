#pragma once

#include <quill/tarn/base/Errors.h>

namespace Jt {

/// What a reader says when bytes are not what they must be.
[[noreturn]] inline void corrupt(std::source_location where = std::source_location::current()) {
    throwStdException(JtCORRUPT_FILE, where);
}

} // namespace Jt
