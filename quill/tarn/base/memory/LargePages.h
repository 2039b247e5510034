#pragma once

#include <cstddef>

namespace Jt {
/// Whether blocks, arenas and kept pages are in use. The tools that check addresses only see what comes from
/// the allocator one by one, and goes back there at once.
#ifdef QUILL_PLAIN_MEMORY
constexpr bool poolsMemory = false;
#else
constexpr bool poolsMemory = true;
#endif
} // namespace Jt

/// Memory for bulk data. Fresh memory costs a trip into the system for every page that is written; with small
/// pages that takes several times as long as the writing, and threads queue for it. This memory begins at a
/// large page, and the system is asked to back it with such pages where it can.
namespace Jt::LargePages {

constexpr std::size_t pageBytes = std::size_t(2) << 20;

void* take(std::size_t bytes); ///< raises when there is none
/// With as many bytes as it was taken for. Who reads one file after the other would have the system provide
/// the same pages again and again, so they are kept: up to 64 MB for good, others until the system needs
/// them.
void giveBack(void* memory, std::size_t bytes) noexcept;
void shrink() noexcept; ///< hands what was kept to the system

/// How far into its pages an array begins. Arrays that are filled side by side would otherwise all compete
/// for the same places in the processor's caches.
std::size_t nextOffset() noexcept;
constexpr std::size_t offsetsBelow = 4096;

} // namespace Jt::LargePages
