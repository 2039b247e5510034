#pragma once

#include <quill/tarn/base/memory/Array.h>

#include <memory>
#include <ranges>
#include <vector>

namespace Jt {

/// Room for many small lists of plain values that all go at the same time, with the arena. It belongs to one
/// thread at a time; any may read what it holds.
class Arena {
  public:
    /// A copy that stays where it is.
    template <std::ranges::contiguous_range Values> auto keep(const Values& values) {
        using T = std::ranges::range_value_t<Values>;
        static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= alignment);
        const std::size_t count = std::ranges::size(values);
        T* const kept = static_cast<T*>(take(count * sizeof(T)));
        std::uninitialized_copy_n(std::ranges::data(values), count, kept);
        return std::span<const T>(kept, count);
    }

  private:
    static constexpr std::size_t alignment = 8;

    void* take(std::size_t bytes) {
        bytes = (bytes + alignment - 1) / alignment * alignment;
        if (bytes > _left) startChunk(bytes);
        _left -= bytes;
        return std::exchange(_next, _next + bytes);
    }
    void startChunk(std::size_t least) {
        constexpr std::size_t small = 1 << 16, large = LargePages::pageBytes - LargePages::offsetsBelow;
        Array<std::byte>& chunk = _chunks.emplace_back();
        chunk.resizeToFill(poolsMemory ? std::max(least, _chunks.size() > 2 ? large : small) : least);
        _next = chunk.data();
        _left = chunk.size();
    }

    std::vector<Array<std::byte>> _chunks;
    std::byte* _next = nullptr;
    std::size_t _left = 0;
};

} // namespace Jt
