#include <quill/tarn/base/LargePages.h>

#include <cerrno>
#include <cstdint>

#ifdef __linux__
#include <sys/mman.h>
#endif

namespace Jt {

void preferLargePages([[maybe_unused]] void* block, [[maybe_unused]] std::size_t bytes) noexcept {
#ifdef MADV_HUGEPAGE
    constexpr std::uintptr_t page = 2u << 20;
    const auto address = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t start = (address + page - 1) / page * page, end = (address + bytes) / page * page;
    if (start >= end) return;
    const int before = errno; // a system without large pages says so there, which is no error of ours
    madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
    errno = before;
#endif
}

} // namespace Jt
