#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/memory/Prefetch.h>

#include <cstddef>
#include <new>

namespace Jt {

/// Makes counted objects side by side in blocks of memory, for those that come by the hundred thousand and
/// mostly go together. A block is given back when the last of its objects is gone; until then the room of the
/// others stays taken, so blocks are small: a host may keep any one object for good. One thread makes
/// objects; any may let them go.
class ObjectBlocks {
  public:
    /// The first objects are made one by one, so that the unused end of the last block never matters. Who
    /// knows that many will come may say so.
    explicit ObjectBlocks(std::size_t expectedBytes = 0) : _scale(expectedBytes) {}
    ObjectBlocks(const ObjectBlocks&) = delete;
    ObjectBlocks& operator=(const ObjectBlocks&) = delete;
    ~ObjectBlocks() { finishBlock(); }

    template <class T, class... A> SharedPtr<T> make(A&&... arguments) {
        static_assert(sizeof(T) <= blockBytes / 8 && alignof(T) <= alignment);
        if (sizeof(T) > _left && !startBlock(sizeof(T))) return Jt::make<T>(std::forward<A>(arguments)...);
        void* const room = take(sizeof(T));
        T* object;
        if constexpr (sizeof...(A) == 0)
            object = new (room) T; // T() would wipe it first, which takes longer than all the rest
        else
            object = new (room) T(std::forward<A>(arguments)...);
        object->_count.store(RefCounted::inBlock + 1, std::memory_order_relaxed); // nobody else knows it yet
        ++_made;
        return SharedPtr<T>::adopt(object);
    }

    /// Room that stays for as long as the object that was made last; null when its block has none left.
    template <class T> T* roomBehindLast(std::size_t count) {
        static_assert(alignof(T) <= alignment);
        return count <= _left / sizeof(T) && _made ? static_cast<T*>(take(count * sizeof(T))) : nullptr;
    }

  private:
    friend class RefCounted;
    struct Block;
    static constexpr std::size_t blockBytes = 1 << 15, alignment = 8;

    void* take(std::size_t bytes) {
        bytes = (bytes + alignment - 1) / alignment * alignment;
        prefetch<Access::write>(_next, bytes, 2048);
        _left -= bytes;
        return std::exchange(_next, _next + bytes);
    }
    bool startBlock(std::size_t bytes); // false while it is too early for one
    void finishBlock() noexcept;
    static void leave(const void* object) noexcept;

    std::size_t _scale; // the bytes that were expected, and those that were taken
    int _made = 0;      // in this block
    Block* _block = nullptr;
    std::byte* _next = nullptr;
    std::size_t _left = 0;
};

} // namespace Jt
