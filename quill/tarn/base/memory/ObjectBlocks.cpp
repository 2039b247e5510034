#include <quill/tarn/base/memory/ObjectBlocks.h>

#include <quill/tarn/base/memory/LargePages.h>

#include <cstdint>
#include <cstdlib>

namespace Jt {

/// Stands at the beginning of a block. Blocks are aligned to their size, so that every object finds its own.
struct ObjectBlocks::Block {
    /// Less those that are gone; those made are added when the block is full.
    alignas(alignment) std::atomic<int> objects{0};
};

bool ObjectBlocks::startBlock(std::size_t bytes) {
    if (!poolsMemory || _scale < 2 * blockBytes) {
        _scale += bytes;
        return false;
    }
    finishBlock();
    // The allocator's own few bytes fit between two blocks: without them every second one would be lost.
    constexpr std::size_t usable = blockBytes - 16;
    void* memory = nullptr;
    if (::posix_memalign(&memory, blockBytes, usable) != 0) throw std::bad_alloc();
    _block = new (memory) Block;
    _next = static_cast<std::byte*>(memory) + sizeof(Block);
    _left = usable - sizeof(Block);
    return true;
}

void ObjectBlocks::finishBlock() noexcept {
    Block* const block = std::exchange(_block, nullptr);
    const int made = std::exchange(_made, 0);
    _left = 0;
    if (block && block->objects.fetch_add(made, std::memory_order_acq_rel) == -made) std::free(block);
}

void ObjectBlocks::leave(const void* object) noexcept {
    auto* const block =
        reinterpret_cast<Block*>(reinterpret_cast<std::uintptr_t>(object) & ~(blockBytes - 1));
    if (block->objects.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(block);
}

void RefCounted::destroyInBlock() const noexcept {
    this->~RefCounted();
    ObjectBlocks::leave(this);
}

} // namespace Jt
