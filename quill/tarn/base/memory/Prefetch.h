#pragma once

#include <cstddef>
#include <cstdint>

namespace Jt {

enum class Access { read, write }; ///< to write, other processors must give their copies up first

/// Tells the processor that so many bytes, `ahead` of a place, are wanted soon. They needn't exist.
template <Access access = Access::read>
void prefetch(const void* place, std::size_t bytes = 1, std::size_t ahead = 0) noexcept {
    for (std::size_t at = 0; at < bytes; at += 64) {
        [[maybe_unused]] const std::uintptr_t address = reinterpret_cast<std::uintptr_t>(place) + ahead + at;
#if defined(__GNUC__) && defined(__x86_64__) // where the compiler would only ever ask to read
        if constexpr (access == Access::write) {
            asm volatile("prefetchw (%0)" : : "r"(address));
            continue;
        }
#endif
#ifdef __GNUC__
        __builtin_prefetch(reinterpret_cast<const void*>(address), access == Access::write);
        asm volatile(""); // or the compiler drops every call of a function that does nothing else
#endif
    }
}

} // namespace Jt
