#include <quill/tarn/base/Platform.h>

#include <algorithm>
#include <thread>

namespace Jt {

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

} // namespace Jt
