/*
 * Runs a routine on a std::thread and hands what it raised to whoever waits; a barrier holds
 * groups of threads together. create() starts run(), which stores the exception and clears
 * _running under the mutex, and waitForExit() joins before it raises. The barrier counts arrivals,
 * and a new round number tells the waiting threads that their group is complete.
 */
#include <quill/tarn/base/threads/JtThread.h>

#include <quill/tarn/base/threads/ShortWait.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <system_error>
#include <utility>

#include <pthread.h>

JtThread& JtThread::operator=(const JtThread& other) {
    setKickoffRoutine(other._routine, other._argument);
    return *this;
}

JtThread::~JtThread() {
    if (_thread.joinable()) _thread.join();
}

void JtThread::setKickoffRoutine(Routine routine, void* argument) {
    _routine = routine;
    _argument = argument;
}

bool JtThread::create() {
    // A thread that has ended stays joinable until waitForExit() joins it, so until then this
    // answers false.
    if (!_routine || _thread.joinable()) return false;
    _raised = nullptr;
    // Set before the start: a short routine could otherwise clear it first, and a timed wait would
    // never see the end.
    _running = true;
    try {
        _thread = std::thread([this, routine = _routine, argument = _argument] { run(routine, argument); });
    } catch (const std::system_error&) {
        return _running = false;
    }
    return true; // it may have ended already
}

void JtThread::run(Routine routine, void* argument) {
    std::exception_ptr raised;
    try {
        routine(argument);
    } catch (...) {
        raised = std::current_exception();
    }
    const std::lock_guard lock(_mutex);
    _raised = raised;
    _running = false;
    _ended.notify_all();
}

bool JtThread::waitForExit(unsigned milliseconds) {
    if (!_thread.joinable()) return true;
    if (milliseconds != 0xFFFFFFFF) {
        std::unique_lock lock(_mutex);
        if (!_ended.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return !_running; }))
            return false;
    }
    _thread.join();
    if (const std::exception_ptr raised = std::exchange(_raised, nullptr)) std::rethrow_exception(raised);
    return true;
}

void JtThread::setThreadName(const char* name) {
    char shortened[16] = {}; // the system refuses longer ones
    std::strncpy(shortened, name ? name : "", sizeof shortened - 1);
    pthread_setname_np(pthread_self(), shortened);
}

unsigned JtThread::currentID() {
    static std::atomic<unsigned> last{0};
    static thread_local const unsigned id = ++last;
    return id;
}

void JtBarrier::setReleaseCount(unsigned count) {
    const std::lock_guard lock(_mutex);
    _count = count;
}

void JtBarrier::wait() {
    std::unique_lock lock(_mutex, std::defer_lock);
    Jt::lockSoon(lock);
    // With a count of 3 the first two stay; the third sets the tally back to 0 for the next group
    // and raises the round.
    if (++_waiting >= _count) {
        _waiting = 0;
        ++_round;
        _released.notify_all();
        return;
    }
    // The round is read under the lock. After the unlock it may already be the next one, and the
    // thread would miss its release.
    const auto isReleased = [this, round = _round.load()] { return _round != round; };
    lock.unlock();
    Jt::comesSoon(isReleased);
    Jt::lockSoon(lock); // also then: who released the others must be done before one of them ends the barrier
    _released.wait(lock, isReleased);
}
