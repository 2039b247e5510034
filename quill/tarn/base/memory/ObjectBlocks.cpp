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
    if (_scale < 2 * smallBytes) {
        _scale += bytes;
        return false;
    }
    finishBlock();
    const bool large = _scale >= LargePages::pageBytes;
    // The allocator's own few bytes fit between two small blocks: without them every second one would be
    // lost.
    const std::size_t usable = large ? LargePages::pageBytes : smallBytes - 16;
    void* memory = nullptr;
    if (large)
        memory = LargePages::take(usable);
    else if (::posix_memalign(&memory, smallBytes, usable) != 0)
        throw std::bad_alloc();
    _block = new (memory) Block;
    _next = static_cast<std::byte*>(memory) + sizeof(Block);
    _left = usable - sizeof(Block);
    _mark = large ? RefCounted::inLargeBlock : RefCounted::inSmallBlock;
    _scale += usable;
    return true;
}

void ObjectBlocks::finishBlock() noexcept {
    Block* const block = std::exchange(_block, nullptr);
    const int made = std::exchange(_made, 0);
    _left = 0;
    if (block && block->objects.fetch_add(made, std::memory_order_acq_rel) == -made) giveBack(block, _mark);
}

void ObjectBlocks::leave(const void* object, int mark) noexcept {
    const std::uintptr_t within = (mark == RefCounted::inLargeBlock ? LargePages::pageBytes : smallBytes) - 1;
    auto* const block = reinterpret_cast<Block*>(reinterpret_cast<std::uintptr_t>(object) & ~within);
    if (block->objects.fetch_sub(1, std::memory_order_acq_rel) == 1) giveBack(block, mark);
}

void ObjectBlocks::giveBack(Block* block, int mark) noexcept {
    if (mark == RefCounted::inLargeBlock)
        LargePages::giveBack(block, LargePages::pageBytes);
    else
        std::free(block);
}

void RefCounted::destroyInBlock() const noexcept {
    const int mark = _count.load(std::memory_order_relaxed) & marks;
    this->~RefCounted();
    ObjectBlocks::leave(this, mark);
}

} // namespace Jt
