#pragma once

#include <cstddef>
#include <type_traits>

namespace quill {

/// Places of one size, side by side in large pages. A page goes back when the last of its places is free.
/// Like the entities that lie in it, a pool belongs to one thread at a time.
class Pool {
  public:
    constexpr explicit Pool(std::size_t placeBytes) : _placeBytes(placeBytes) {}

    void* take();
    void giveBack(void* place) noexcept;

  private:
    struct Page;
    void list(Page& page) noexcept;
    void unlist(Page& page) noexcept;

    const std::size_t _placeBytes;
    Page* _withRoom = nullptr; // the first of them
};

/// For a final class of which a model has hundreds of thousands: in a pool they are made in a fraction of the
/// time, and a walk over them reads the memory in its order.
template <class T> class Pooled {
  public:
#ifndef __SANITIZE_ADDRESS__ // which only sees what comes from the allocator
    static void* operator new(std::size_t) { return pool().take(); }
    static void operator delete(void* place) noexcept { pool().giveBack(place); }

  private:
    static Pool& pool() {
        static_assert(std::is_final_v<T> && alignof(T) <= alignof(std::max_align_t));
        static constinit Pool ofThisClass(sizeof(T));
        return ofThisClass;
    }
#endif
};

} // namespace quill
