#pragma once

#include <quill/marbel/Codes.h>

namespace marbel {

/// Ends a call of the layer from any depth; the call answers the code.
struct Refusal {
    int code;
};

inline void require(bool holds, int code = MB_BAD_ARGUMENT) {
    if (!holds) throw Refusal{code};
}

/// Runs `work` and answers how it ended.
template <class Work> int answerOf(Work&& work) noexcept {
    try {
        work();
        return MB_OK;
    } catch (const Refusal& refusal) {
        return refusal.code;
    } catch (...) { // an evaluator or the allocator refused the numbers
        return MB_BAD_ARGUMENT;
    }
}

} // namespace marbel
