#pragma once

#include <atomic>
#include <cstdint>

namespace Jt {

/// What the library may ask of the machine.
class Platform {
  public:
    static Platform* instance();

    int nProc() const { return _processors; } ///< 1 or more
    int maxTaskThreads() const { return _taskThreads.load(std::memory_order_relaxed); }
    bool setMaxTaskThreads(int count); ///< false below 1 and above nProc()

  private:
    Platform();

    const int _processors;
    std::atomic<int> _taskThreads;
};

/// Nanoseconds since 1970. Later than all that this process has had before, also when the clock is set back.
std::int64_t laterTime();

} // namespace Jt
