#include <quill/tarn/storage/Parallel.h>

#include <quill/tarn/base/Platform.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <vector>

namespace Jt {
namespace {

struct Job {
    std::size_t count, helpersWanted;
    const std::function<void(std::size_t)>& work;
    std::atomic<std::size_t> next{0};
    std::size_t helpers = 0; // at work now; with this the pool's mutex deals
    std::exception_ptr failure;
    std::mutex failureMutex;

    void help() {
        try {
            for (std::size_t i; (i = next.fetch_add(1)) < count;) work(i);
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
    ~Pool() {
        if (::getpid() != _process) { // a forked process has the handles, but not the threads
            for (std::thread& thread : _threads) thread.detach();
            return;
        }
        {
            const std::lock_guard lock(_mutex);
            _stop = true;
        }
        _wake.notify_all();
        for (std::thread& thread : _threads) thread.join();
    }

    void run(Job& job) {
        if (job.helpersWanted == 0 || ::getpid() != _process) return job.help();
        {
            const std::lock_guard lock(_mutex);
            startThreads(job.helpersWanted);
            _jobs.push_back(&job);
        }
        _wake.notify_all();
        job.help();
        std::unique_lock lock(_mutex);
        std::erase(_jobs, &job);
        _done.wait(lock, [&] { return job.helpers == 0; });
    }

  private:
    void startThreads(std::size_t count) {
        try {
            while (_threads.size() < count) _threads.emplace_back([this] { wait(); });
        } catch (const std::system_error&) { // no more threads to be had: those that are there do it
        }
    }
    void wait() {
        std::unique_lock lock(_mutex);
        while (true) {
            _wake.wait(lock, [&] { return _stop || !_jobs.empty(); });
            if (_stop) return;
            Job& job = *_jobs.front();
            if (--job.helpersWanted == 0) _jobs.erase(_jobs.begin());
            ++job.helpers;
            lock.unlock();
            job.help();
            lock.lock();
            if (--job.helpers == 0) _done.notify_all();
        }
    }

    const pid_t _process = ::getpid();
    std::mutex _mutex;
    std::condition_variable _wake, _done;
    std::vector<Job*> _jobs; // that want more helpers
    std::vector<std::thread> _threads;
    bool _stop = false;
};

} // namespace

void parallel(std::size_t count, std::size_t threads, const std::function<void(std::size_t)>& work) {
    static Pool pool;
    threads = std::min({threads, count, std::size_t(Platform::instance()->maxTaskThreads())});
    Job job{count, threads > 1 ? threads - 1 : 0, work, {}, 0, {}, {}};
    pool.run(job);
    if (job.failure) std::rethrow_exception(job.failure);
}

} // namespace Jt
