#pragma once

#include <quill/tarn/base/memory/Array.h>
#include <quill/tarn/storage/Corrupt.h>

#include <cstdint>
#include <span>

namespace Jt {

/// Set by a program that looks for faults behind the checksums: they all count as right then. In any other
/// build it can't be set.
#ifdef QUILL_FUZZ
inline bool fuzzing = false;
#else
inline constexpr bool fuzzing = false;
#endif

using Bytes = Array<std::uint8_t>;
using ByteSpan = std::span<const std::uint8_t>;

/// Whole buffers, packed and unpacked at once. Each thread keeps its own tools for it.
class Deflate {
  public:
    /// Appends the packed form; its length comes back.
    static std::size_t pack(ByteSpan plain, Bytes& out);
    /// False unless the packed bytes give exactly as many as there is room for.
    static bool unpack(ByteSpan packed, std::span<std::uint8_t> plain);
    static std::uint32_t checksum(ByteSpan bytes, std::uint32_t before = 0);
    static bool isRight(std::uint32_t read, std::uint32_t right) { return fuzzing || read == right; }
};

} // namespace Jt
