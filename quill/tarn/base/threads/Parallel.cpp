#include <quill/tarn/base/threads/Parallel.h>

#include <quill/tarn/base/Platform.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <exception>
#include <mutex>
#include <new>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

namespace Jt {
namespace {

using Clock = std::chrono::steady_clock;

class Job {
  public:
    using Work = std::function<void(std::size_t, std::size_t)>;

    Job(std::size_t count, std::size_t threads, const Work& work)
        : helpersWanted(threads > 1 ? threads - 1 : 0), _count(count),
          // Neighbouring items often lie in the same cache lines. Small portions even out the work at the
          // end.
          _portion(std::clamp<std::size_t>(count / (64 * std::max<std::size_t>(threads, 1)), 1, 32)),
          _work(work) {}

    /// True when nothing is left to begin, false when the time is up before.
    bool help(std::size_t thread, Clock::time_point end = Clock::time_point::max()) {
        try {
            for (std::size_t i; (i = _next.fetch_add(_portion)) < _count;) {
                for (const std::size_t after = std::min(i + _portion, _count); i < after; ++i)
                    _work(i, thread);
                if (end != Clock::time_point::max() && Clock::now() >= end) return _next >= _count;
            }
        } catch (...) {
            _next = _count;
            const std::lock_guard lock(_failureMutex);
            if (!_failure) _failure = std::current_exception();
        }
        return true;
    }
    void raiseFailure() const {
        if (_failure) std::rethrow_exception(_failure);
    }

    // Changed under the pool's mutex
    std::size_t helpersWanted;
    std::size_t helpers = 0; ///< at work now

  private:
    const std::size_t _count, _portion;
    const Work& _work;
    std::exception_ptr _failure;
    std::mutex _failureMutex;
    alignas(64) std::atomic<std::size_t> _next{0}; // written all the time
};

/// While it lives, new threads begin with all signals blocked but those of crashes and profilers: the others
/// are for the host's own threads, which may block them later.
class SignalsOfHost {
  public:
    SignalsOfHost() {
        sigset_t blocked;
        sigfillset(&blocked);
        for (const int own : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGSYS, SIGABRT, SIGPROF})
            sigdelset(&blocked, own);
        pthread_sigmask(SIG_BLOCK, &blocked, &_before);
    }
    ~SignalsOfHost() { pthread_sigmask(SIG_SETMASK, &_before, nullptr); }

  private:
    sigset_t _before;
};

/// Threads that sleep until there is work. Whoever brings some takes part, and only waits for what others
/// have begun: on a busy machine little takes longer than without them.
class Pool {
  public:
    ~Pool() { stop(); }

    void stop() {
        if (::getpid() != _process) { // a forked process has the handles, but not the threads
            for (std::thread& thread : std::exchange(_threads, {})) thread.detach();
            for (std::condition_variable* each : {&_wake, &_done}) // their end would wait for who slept there
                new (each) std::condition_variable;
            return;
        }
        std::unique_lock lock(_mutex);
        std::vector<std::thread> threads = std::exchange(_threads, {});
        _stop = true;
        lock.unlock();
        _wake.notify_all();
        for (std::thread& thread : threads) thread.join();
        lock.lock();
        _stop = false;
    }

    void run(Job& job) {
        if (begin(job))
            end(job);
        else
            job.help(0);
    }
    /// Others may begin with it. False when there are none.
    bool begin(Job& job) {
        if (job.helpersWanted == 0 || ::getpid() != _process) return false;
        std::unique_lock lock(_mutex);
        startThreads(job.helpersWanted);
        _jobs.push_back(&job);
        const std::size_t wanted = job.helpersWanted;
        lock.unlock();
        for (std::size_t i = 0; i < wanted; ++i) _wake.notify_one();
        return true;
    }
    void end(Job& job) {
        job.help(0);
        if (::getpid() != _process) return;
        std::unique_lock lock(_mutex);
        std::erase(_jobs, &job);
        _done.wait(lock, [&] { return job.helpers == 0; });
    }

  private:
    void startThreads(std::size_t count) {
        if (_threads.size() >= count) return;
        const SignalsOfHost blocked;
        try {
            while (!_stop && _threads.size() < count) _threads.emplace_back([this] { wait(); });
        } catch (const std::system_error&) { // no more threads to be had: those that are there do it
        }
    }
    void wait() {
        std::unique_lock lock(_mutex);
        while (true) {
            // Work that brings more of it doesn't get more threads than the library may use.
            _wake.wait(lock, [&] {
                return _stop || (!_jobs.empty() && _busy + 1 < usableThreads(_threads.size() + 1));
            });
            if (_stop) return;
            Job& job = *_jobs.front();
            const std::size_t thread = job.helpersWanted--;
            if (job.helpersWanted == 0) _jobs.erase(_jobs.begin());
            ++job.helpers, ++_busy;
            lock.unlock();
            job.help(thread);
            lock.lock();
            --_busy;
            std::erase(_jobs, &job); // nothing of it is left to begin
            if (--job.helpers == 0) _done.notify_all();
        }
    }

    const pid_t _process = ::getpid();
    std::mutex _mutex;
    std::condition_variable _wake, _done;
    std::vector<Job*> _jobs; // that want more helpers
    std::vector<std::thread> _threads;
    std::size_t _busy = 0;
    bool _stop = false;
};

Pool& pool() {
    static Pool waiting;
    return waiting;
}

void run(std::size_t count, std::size_t threads, const Job::Work& work, bool aloneAtFirst) {
    threads = usableThreads(std::min(threads, count));
    Job job(count, threads, work);
    constexpr auto moment = std::chrono::microseconds(100);
    if (!aloneAtFirst || threads < 2 || !job.help(0, Clock::now() + moment)) pool().run(job);
    job.raiseFailure();
}

} // namespace

class Background::Task {
  public:
    explicit Task(std::function<void()> work)
        : _work([work = std::move(work)](std::size_t, std::size_t) { work(); }),
          _job(1, usableThreads(2), _work) {
        pool().begin(_job);
    }
    ~Task() { pool().end(_job); }
    void wait() {
        pool().end(_job);
        _job.raiseFailure();
    }

  private:
    const Job::Work _work;
    Job _job;
};

Background::Background(std::function<void()> work) : _task(std::make_unique<Task>(std::move(work))) {}
Background::~Background() = default;
void Background::wait() {
    if (const auto task = std::move(_task)) task->wait();
}

void stopParallel() { pool().stop(); }

std::size_t usableThreads(std::size_t wanted) {
    return std::min(wanted, std::size_t(Platform::instance()->maxTaskThreads()));
}

void parallel(std::size_t count, std::size_t threads, const std::function<void(std::size_t)>& work) {
    parallel(count, threads, [&work](std::size_t item, std::size_t) { work(item); });
}

void parallel(std::size_t count, std::size_t threads,
              const std::function<void(std::size_t, std::size_t)>& work) {
    run(count, threads, work, false);
}

void parallelIfLong(std::size_t count, std::size_t threads,
                    const std::function<void(std::size_t, std::size_t)>& work) {
    run(count, threads, work, true);
}

} // namespace Jt
