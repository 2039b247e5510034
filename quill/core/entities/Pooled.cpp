/*
 * Hands out places of equal size from large pages and takes them back. The pool's list holds just
 * the pages with room: take() serves from its first page, and giveBack() works out the page from
 * the address of the place. A page that fills leaves the list until one of its places returns, and
 * an emptied page is released.
 */
#include <quill/core/entities/Pooled.h>

#include <quill/tarn/base/memory/LargePages.h>
#include <quill/tarn/base/memory/Prefetch.h>

#include <cstdint>
#include <new>
#include <utility>

namespace quill {

using Jt::LargePages::pageBytes;

/// Stands at the beginning of a page. Pages are aligned to their size, so that every place finds its own.
struct alignas(std::max_align_t) Pool::Page {
    struct Freed {
        Freed* next;
    };
    Page *before = nullptr, *behind = nullptr; // among those with room
    Freed* freed = nullptr;
    std::size_t unusedFrom = sizeof(Page);
    std::size_t taken = 0;

    bool isFull(std::size_t placeBytes) const { return !freed && unusedFrom + placeBytes > pageBytes; }
};

void* Pool::take() {
    if (!_withRoom) list(*new (Jt::LargePages::take(pageBytes)) Page);
    Page& page = *_withRoom;
    void* place = page.freed;
    if (place) {
        page.freed = page.freed->next;
    } else {
        place = reinterpret_cast<std::byte*>(&page) + page.unusedFrom;
        page.unusedFrom += _placeBytes;
        Jt::prefetch<Jt::Access::write>(place, _placeBytes, 2048);
    }
    ++page.taken;
    if (page.isFull(_placeBytes)) unlist(page);
    return place;
}

void Pool::giveBack(void* place) noexcept {
    // Rounding the address down to a multiple of pageBytes leads to the page header. Were
    // pageBytes 4096, the address 8200 would lead to 8192.
    Page& page = *reinterpret_cast<Page*>(reinterpret_cast<std::uintptr_t>(place) / pageBytes * pageBytes);
    // This must be asked before the place joins the freed chain. Afterwards the page no longer
    // looks full, and it would not get back into the list.
    if (page.isFull(_placeBytes)) list(page);
    page.freed = new (place) Page::Freed{page.freed};
    if (--page.taken > 0) return;
    unlist(page);
    Jt::LargePages::giveBack(&page, pageBytes);
}

void Pool::list(Page& page) noexcept {
    page.before = nullptr;
    page.behind = std::exchange(_withRoom, &page);
    if (page.behind) page.behind->before = &page;
}

void Pool::unlist(Page& page) noexcept {
    (page.before ? page.before->behind : _withRoom) = page.behind;
    if (page.behind) page.behind->before = page.before;
}

} // namespace quill
