/*
 * Holds the processor count, a task thread limit within it, and a clock whose answers strictly
 * rise across all threads.
 */
#include <quill/tarn/base/Platform.h>

#include <algorithm>
#include <chrono>
#include <thread>

namespace Jt {

// The standard library may answer 0 when it can't tell the count.
Platform::Platform()
    : _processors(std::max(1, int(std::thread::hardware_concurrency()))), _taskThreads(_processors) {}

Platform* Platform::instance() {
    static Platform platform;
    return &platform;
}

bool Platform::setMaxTaskThreads(int count) {
    if (count < 1 || count > _processors) return false;
    _taskThreads.store(count, std::memory_order_relaxed);
    return true;
}

std::int64_t laterTime() {
    using std::chrono::nanoseconds;
    static std::atomic<std::int64_t> last{0};
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    std::int64_t before = last.load(), time;
    // With 100 handed out last and the clock at 90, this gives 101. A failed exchange reloads the
    // last time, so two threads can't get the same one.
    do time = std::max<std::int64_t>(std::chrono::duration_cast<nanoseconds>(now).count(), before + 1);
    while (!last.compare_exchange_weak(before, time));
    return time;
}

} // namespace Jt
