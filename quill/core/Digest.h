#pragma once

#include <bit>
#include <cstdint>

namespace quill {

/// Puts a number into a digest, where the order counts.
inline void mix(std::uint64_t& digest, std::int64_t number) {
    digest = (std::rotl(digest, 29) ^ std::uint64_t(number)) * 0x9e3779b97f4a7c15;
}

} // namespace quill
