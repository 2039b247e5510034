#pragma once

#include <cstddef>
#include <cstdint>

namespace Jt {

/// Tells the processor that so many bytes, `ahead` of a place, are wanted soon. They needn't exist.
inline void prefetch([[maybe_unused]] const void* place, [[maybe_unused]] std::size_t bytes = 1,
                     [[maybe_unused]] std::size_t ahead = 0) noexcept {
#ifdef __GNUC__
    for (std::size_t at = 0; at < bytes; at += 64)
        __builtin_prefetch(
            reinterpret_cast<const void*>(reinterpret_cast<std::uintptr_t>(place) + ahead + at));
#endif
}

} // namespace Jt
