#include <quill/tarn/base/threads/Parallel.h>

#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/threads/ShortWait.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

namespace Jt {
namespace {

struct Job {
    std::size_t count, helpersWanted;
    const std::function<void(std::size_t, std::size_t)>& work;
    std::atomic<std::size_t> next{0};
    std::atomic<std::size_t> helpers{0}; // at work now; changed under the pool's mutex
    std::exception_ptr failure;
    std::mutex failureMutex;

    void help(std::size_t thread) {
        try {
            for (std::size_t i; (i = next.fetch_add(1)) < count;) work(i, thread);
        } catch (...) {
            next = count;
            const std::lock_guard lock(failureMutex);
            if (!failure) failure = std::current_exception();
        }
    }
};

/// Threads that wait for work. Whoever brings some takes part, and only waits for what others have begun: on
/// a busy machine nothing takes longer than without them.
class Pool {
  public:
    ~Pool() { stop(); }

    void stop() {
        if (::getpid() != _process) { // a forked process has the handles, but not the threads
            for (std::thread& thread : std::exchange(_threads, {})) thread.detach();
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
        if (job.helpersWanted == 0 || ::getpid() != _process) return job.help(0);
        std::unique_lock lock(_mutex, std::defer_lock);
        lockSoon(lock);
        startThreads(job.helpersWanted);
        _jobs.push_back(&job);
        ++_brought;
        lock.unlock();
        _wake.notify_all();
        job.help(0);

        const auto finished = [&] { return job.helpers == 0; };
        comesSoon(finished);
        lockSoon(lock);
        std::erase(_jobs, &job);
        _done.wait(lock, finished);
    }

  private:
    void startThreads(std::size_t count) {
        try {
            while (!_stop && _threads.size() < count) _threads.emplace_back([this] { wait(); });
        } catch (const std::system_error&) { // no more threads to be had: those that are there do it
        }
    }
    void wait() {
        std::unique_lock lock(_mutex);
        while (true) {
            _wake.wait(lock, [&] { return _stop || !_jobs.empty(); });
            if (_stop) return;
            Job& job = *_jobs.front();
            const std::size_t thread = job.helpersWanted--;
            if (job.helpersWanted == 0) _jobs.erase(_jobs.begin());
            ++job.helpers;
            lock.unlock();
            job.help(thread);
            lockSoon(lock);
            std::erase(_jobs, &job); // nothing of it is left to begin
            if (--job.helpers == 0) _done.notify_all();
            if (!_jobs.empty()) continue;

            const unsigned brought = _brought; // work mostly comes in several steps
            lock.unlock();
            comesSoon([&] { return _brought != brought; });
            lockSoon(lock);
        }
    }

    const pid_t _process = ::getpid();
    std::mutex _mutex;
    std::condition_variable _wake, _done;
    std::vector<Job*> _jobs; // that want more helpers
    std::vector<std::thread> _threads;
    std::atomic<unsigned> _brought{0}; // jobs so far
    bool _stop = false;
};

Pool& pool() {
    static Pool waiting;
    return waiting;
}

} // namespace

void stopParallel() { pool().stop(); }

std::size_t usableThreads(std::size_t wanted) {
    return std::min(wanted, std::size_t(Platform::instance()->maxTaskThreads()));
}

void parallel(std::size_t count, std::size_t threads, const std::function<void(std::size_t)>& work) {
    parallel(count, threads, [&work](std::size_t item, std::size_t) { work(item); });
}

void parallel(std::size_t count, std::size_t threads,
              const std::function<void(std::size_t, std::size_t)>& work) {
    threads = usableThreads(std::min(threads, count));
    Job job{count, threads > 1 ? threads - 1 : 0, work};
    pool().run(job);
    if (job.failure) std::rethrow_exception(job.failure);
}

} // namespace Jt
