#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <cstddef>
#include <new>

namespace Jt {

/// Makes counted objects side by side in blocks of memory, for those that come by the hundred thousand and
/// mostly go together. A block is given back when the last of its objects is gone; until then the room of the
/// others stays taken. One thread makes objects; any may let them go.
class ObjectBlocks {
  public:
    ObjectBlocks() = default;
    ObjectBlocks(const ObjectBlocks&) = delete;
    ObjectBlocks& operator=(const ObjectBlocks&) = delete;
    ~ObjectBlocks() { finishBlock(); }

    template <class T> T* make() {
        static_assert(sizeof(T) <= blockBytes / 8 && alignof(T) <= alignment);
        T* const object = new (room(sizeof(T))) T();
        object->_count.fetch_add(RefCounted::inBlock, std::memory_order_relaxed);
        ++_made;
        return object;
    }

  private:
    friend class RefCounted;
    struct Block;
    static constexpr std::size_t blockBytes = 1 << 15, alignment = 16;

    void* room(std::size_t bytes) {
        bytes = (bytes + alignment - 1) / alignment * alignment;
        if (bytes > _left) startBlock();
        _left -= bytes;
        return std::exchange(_next, _next + bytes);
    }
    void startBlock();
    void finishBlock() noexcept;
    static void leave(const void* object) noexcept;

    Block* _block = nullptr;
    std::byte* _next = nullptr;
    std::size_t _left = 0;
    int _made = 0; // in this block
};

} // namespace Jt
