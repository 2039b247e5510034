#pragma once

#include <atomic>
#include <mutex>

/// A recursive reader/writer lock: many threads read, or one writes. The writer may lock again, for reading
/// too. A thread that only reads lets go before it writes.
class JtMutex {
  public:
    JtMutex() = default;
    JtMutex(const JtMutex&) noexcept {} // a copied owner has a free lock of its own
    JtMutex& operator=(const JtMutex&) noexcept { return *this; }

    void lockRead(bool lock); ///< false unlocks
    void lockWrite(bool lock);
    int lockCount() const noexcept { return _depth.load(std::memory_order_relaxed); } ///< depth of the writer

  private:
    bool mine() const noexcept;

    std::recursive_mutex _mutex;
    std::atomic<int> _readers{0};
    std::atomic<int> _depth{0};
    std::atomic<unsigned> _writer{0}; // id of the thread that holds the mutex
};
using ReadWriteMutex = JtMutex;

/// The write side of a lock for the length of a scope.
class ReadWriteMutexGuard {
  public:
    explicit ReadWriteMutexGuard(ReadWriteMutex& mutex, bool lockNow = true) : _mutex(&mutex) {
        if (lockNow) lock();
    }
    ReadWriteMutexGuard(const ReadWriteMutexGuard&) = delete;
    ReadWriteMutexGuard& operator=(const ReadWriteMutexGuard&) = delete;
    ~ReadWriteMutexGuard() { unlock(); }

    void lock();
    void unlock();

  private:
    ReadWriteMutex* _mutex;
    bool _locked = false;
};
