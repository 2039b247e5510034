/*
 * Lets a writer hold the recursive mutex until its last release, while a reader takes it only to
 * add itself to the reader count. Writing therefore needs both the mutex and a count of zero.
 * Depth and writer id change only under the mutex.
 */
#include <quill/tarn/base/threads/JtMutex.h>

#include <quill/tarn/base/Errors.h>

namespace {

/// 1 or more, and never that of an earlier thread.
unsigned ownId() {
    static std::atomic<unsigned> last{0};
    static thread_local const unsigned id = ++last;
    return id;
}

} // namespace

bool JtMutex::mine() const noexcept { return _writer.load(std::memory_order_relaxed) == ownId(); }

void JtMutex::lockWrite(bool lock) {
    if (!lock) {
        if (_depth.load(std::memory_order_relaxed) < 1 || !mine()) Jt::throwStdException(JtSTATE);
        // After two locks the first release leaves a depth of 1 and keeps the id. The id is
        // cleared before the mutex is freed, or it could wipe out that of the next writer.
        if (--_depth == 0) _writer.store(0, std::memory_order_relaxed);
        _mutex.unlock();
        return;
    }
    while (true) {
        for (int readers; (readers = _readers.load(std::memory_order_acquire)) > 0;) _readers.wait(readers);
        _mutex.lock();
        if (_readers.load(std::memory_order_acquire) == 0) break; // none can come while the mutex is held
        _mutex.unlock();
    }
    _writer.store(ownId(), std::memory_order_relaxed);
    ++_depth;
}

void JtMutex::lockRead(bool lock) {
    if (mine()) return lockWrite(lock); // counted as a reader, the writer would wait for itself
    if (lock) {
        const std::lock_guard entry(_mutex);
        _readers.fetch_add(1, std::memory_order_relaxed);
    } else {
        if (_readers.load(std::memory_order_relaxed) < 1) Jt::throwStdException(JtSTATE);
        // Pairs with the acquire loads in lockWrite, so the writer comes after all that the
        // readers did.
        if (_readers.fetch_sub(1, std::memory_order_release) == 1) _readers.notify_all();
    }
}

void ReadWriteMutexGuard::lock() {
    if (_locked) return;
    _mutex->lockWrite(true);
    _locked = true;
}

void ReadWriteMutexGuard::unlock() {
    if (!_locked) return;
    _locked = false;
    _mutex->lockWrite(false);
}
