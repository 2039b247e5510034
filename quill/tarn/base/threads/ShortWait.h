#pragma once

#include <chrono>
#include <thread>

namespace Jt {

/// Whether something comes true within a moment, for which the thread stays awake. Putting a thread to sleep
/// and waking it takes longer than threads that work in steps mostly have to wait for each other. Others that
/// want the processor get it meanwhile.
template <class F> bool comesSoon(F&& isTrue) {
    if (isTrue()) return true;
    using Clock = std::chrono::steady_clock;
    for (const auto end = Clock::now() + std::chrono::microseconds(500); Clock::now() < end;) {
        std::this_thread::yield();
        if (isTrue()) return true;
    }
    return false;
}

/// Takes a lock that others hold only for a moment.
template <class Lock> void lockSoon(Lock& lock) {
    if (!comesSoon([&] { return lock.try_lock(); })) lock.lock();
}

} // namespace Jt
