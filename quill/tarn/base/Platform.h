#pragma once

#include <atomic>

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

} // namespace Jt
