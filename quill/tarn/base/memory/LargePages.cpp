/*
 * Hands out runs of large pages and keeps returned ones for reuse. A request tries the spare store
 * first, then the system; if that fails, the store is emptied and the system asked once more
 * before an exception is raised. Short runs that come back enter the store, long ones go straight
 * to the system. One mutex guards the store, so threads may take and give back at the same time.
 */
#include <quill/tarn/base/memory/LargePages.h>

#include <quill/tarn/base/Errors.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <mutex>

#include <sys/mman.h>

namespace Jt::LargePages {
namespace {

struct Run {
    void* memory;
    std::size_t pages;
};

// Rounds up, so 3 MB makes 2 pages. take() and giveBack() both count this way, so their byte
// counts must lead to the same number.
std::size_t pagesFor(std::size_t bytes) { return (bytes + pageBytes - 1) / pageBytes; }

#if defined(MADV_HUGEPAGE) && defined(MADV_FREE) && !defined(QUILL_PLAIN_MEMORY)

constexpr std::size_t mostSparePages = 32, mostIdlePages = 1024;

void* fromSystem(std::size_t bytes) {
    const int error = errno; // a system without large pages says so there, which is no error of ours
    const std::size_t length = pagesFor(bytes) * pageBytes;
    void* const mapped =
        ::mmap(nullptr, length + pageBytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) return nullptr;
    // If the mapping starts at 5 MB this is 1 MB: the run begins at 6 MB and the other 1 MB of the
    // extra page is cut from the tail. It is 0 for an aligned start, and munmap rejects a length
    // of 0.
    const std::size_t before = (0 - reinterpret_cast<std::uintptr_t>(mapped)) % pageBytes;
    char* const memory = static_cast<char*>(mapped) + before;
    if (before) ::munmap(mapped, before);
    ::munmap(memory + length, pageBytes - before);
    // The last page is a large one when most of it is used.
    ::madvise(memory, (bytes + pageBytes / 2) / pageBytes * pageBytes, MADV_HUGEPAGE);
    errno = error;
    return memory;
}
void toSystem(Run run) { ::munmap(run.memory, run.pages * pageBytes); }
/// The system may take the page when it is short of memory; until then it serves again at no cost.
bool offerToSystem(void* page) { return ::madvise(page, pageBytes, MADV_FREE) == 0; }

#else

// With 0 here, giveBack() frees a run of one page or more at once.
constexpr std::size_t mostSparePages = 0, mostIdlePages = 0;

void* fromSystem(std::size_t bytes) {
    void* memory = nullptr;
    return ::posix_memalign(&memory, pageBytes, bytes) == 0 ? memory : nullptr;
}
void toSystem(Run run) { std::free(run.memory); }
bool offerToSystem(void*) { return false; }

#endif

/// What was given back: the latest runs as they are, the oldest first, and single pages from before them.
class Spare {
  public:
    // Only an exact page count fits, and the newest run wins. The memory may still hold old bytes.
    void* take(std::size_t pages) {
        const std::lock_guard lock(_mutex);
        for (std::size_t i = _count; i-- > 0;)
            if (_runs[i].pages == pages) return remove(i).memory;
        return pages == 1 && _idleCount ? _idle[--_idleCount] : nullptr;
    }
    void keep(Run run) {
        const std::lock_guard lock(_mutex);
        // giveBack() passes at most 8 pages, so there is still a run to remove whenever this
        // holds.
        while (_pages + run.pages > mostSparePages) {
            const Run oldest = remove(0);
            if (oldest.pages == 1 && _idleCount != mostIdlePages && offerToSystem(oldest.memory))
                _idle[_idleCount++] = oldest.memory;
            else
                toSystem(oldest);
        }
        _runs[_count++] = run;
        _pages += run.pages;
    }
    void clear() {
        const std::lock_guard lock(_mutex);
        while (_count) toSystem(remove(0));
        while (_idleCount) toSystem({_idle[--_idleCount], 1});
    }

  private:
    Run remove(std::size_t i) {
        const Run run = _runs[i];
        // Closes the gap in order, so that index 0 stays the oldest, which keep() evicts first.
        std::copy(_runs.begin() + i + 1, _runs.begin() + _count--, _runs.begin() + i);
        _pages -= run.pages;
        return run;
    }

    std::mutex _mutex;
    std::array<Run, mostSparePages + 1> _runs{};
    std::array<void*, mostIdlePages + 1> _idle{};
    std::size_t _count = 0, _pages = 0, _idleCount = 0;
};
constinit Spare spare;

} // namespace

void* take(std::size_t bytes) {
    void* memory = spare.take(pagesFor(bytes));
    if (!memory) memory = fromSystem(bytes);
    if (!memory) {
        shrink();
        memory = fromSystem(bytes);
    }
    if (!memory) throwStdException(JtALLOCATION);
    return memory;
}

void giveBack(void* memory, std::size_t bytes) noexcept {
    const Run run{memory, pagesFor(bytes)};
    if (run.pages > mostSparePages / 4)
        toSystem(run);
    else
        spare.keep(run);
}

void shrink() noexcept { spare.clear(); }

std::size_t nextOffset() noexcept {
    static std::atomic<std::size_t> arrays{0};
    // Goes 0, 448, 896 up to 4032, then 384. As 7 is odd, all 64 multiples of 64 below 4096 come
    // up before one repeats.
    return arrays.fetch_add(1, std::memory_order_relaxed) * 7 * 64 % offsetsBelow;
}

} // namespace Jt::LargePages
