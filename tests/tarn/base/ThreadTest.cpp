/*
 * Checks the read-write mutex and the parallel runner under real contention, by counting in shared
 * variables and comparing the totals once the work has ended. The limit on task threads belongs to
 * the one platform instance, so the tests that lower it set it back to the processor count at
 * their end. Later tests cover exceptions from items, background work, signal masks and a forked
 * child, where the threads themselves are what is being examined.
 */
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/threads/JtMutex.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace {

// Returns when the threads are done, because the destructor of each jthread joins. Work may
// therefore refer to locals of the caller.
void runOn(int threads, const std::function<void(int)>& work) {
    std::vector<std::jthread> workers;
    for (int i = 0; i < threads; ++i) workers.emplace_back(work, i);
}

} // namespace

TEST(JtMutex, KeepsReadersAndWritersApart) {
    JtMutex mutex;
    long a = 0, b = 0;
    int torn = 0;
    // Threads 1 and 3 write, 2000 rounds each, which gives the 4000 expected below; threads 0 and
    // 2 read.
    runOn(4, [&](int me) {
        for (int i = 0; i < 2000; ++i) {
            if (me % 2) {
                // A thread may take the write lock again while it holds it, and each take needs
                // its own release. The lock is free for others only after the last one.
                mutex.lockWrite(true);
                mutex.lockRead(true); // a writer may read
                mutex.lockWrite(true);
                // Two separate steps, so that a reader let in between them would see a and b
                // differ.
                ++a, ++b;
                mutex.lockWrite(false);
                mutex.lockRead(false);
                mutex.lockWrite(false);
            } else {
                mutex.lockRead(true);
                const bool same = a == b;
                mutex.lockRead(false);
                if (!same) {
                    // Readers share their lock, so counting here needs the write lock. The read
                    // lock has been returned before.
                    const ReadWriteMutexGuard guard(mutex);
                    ++torn;
                }
            }
        }
    });
    EXPECT_EQ(a, 4000);
    EXPECT_EQ(torn, 0);
    EXPECT_EQ(mutex.lockCount(), 0);
    EXPECT_THROW(mutex.lockWrite(false), Jt::StdException);
    EXPECT_THROW(mutex.lockRead(false), Jt::StdException);
}

TEST(Parallel, DoesEachItemOnceWithinTheLimitAlsoWhereWorkBringsMore) {
    Jt::Platform& platform = *Jt::Platform::instance();
    for (int limit = 1; limit <= std::min(3, platform.nProc()); ++limit) {
        platform.setMaxTaskThreads(limit);
        std::atomic<int> done = 0, atWork = 0, most = 0, wrongNumbers = 0;
        // 40 items with 5 inner items each make 200. Both calls ask for up to 100 threads, and the
        // platform's limit must hold for the two levels together.
        Jt::parallel(40, 100, [&](std::size_t, std::size_t thread) {
            wrongNumbers += thread >= std::size_t(limit);
            Jt::parallel(5, 100, [&](std::size_t) {
                const int now = ++atWork;
                // Raises the maximum to now unless another thread has stored as much already. A
                // failed exchange reloads seen, so the condition is tested against the newer
                // value.
                for (int seen = most; now > seen && !most.compare_exchange_weak(seen, now);) {
                }
                std::this_thread::sleep_for(std::chrono::microseconds(200)); // long enough to call others
                --atWork, ++done;
            });
        });
        EXPECT_EQ(done, 200);
        EXPECT_EQ(wrongNumbers, 0);
        EXPECT_LE(most, limit);
    }
    platform.setMaxTaskThreads(platform.nProc());
}

TEST(Parallel, RaisesWhatOneItemRaisedAndGoesOn) {
    // The first, a middle and the last of the 1000 items.
    for (const std::size_t bad : {0u, 500u, 999u}) {
        const auto work = [bad](std::size_t i) {
            if (i == bad) Jt::throwStdException(JtABORTED);
            std::this_thread::sleep_for(std::chrono::microseconds(1));
        };
        EXPECT_THROW(Jt::parallel(1000, 8, work), Jt::StdException);
        // Runs the items below bad, none of which throws, right after a call that did. With 0
        // there are no items.
        EXPECT_NO_THROW(Jt::parallel(bad, 8, work));
    }
}

TEST(Parallel, GoesOnBesideTheCallerOrWhenHeWaits) {
    Jt::Platform& platform = *Jt::Platform::instance();
    for (int limit = 1; limit <= std::min(3, platform.nProc()); ++limit) {
        platform.setMaxTaskThreads(limit);
        std::atomic<bool> mayEnd = false;
        std::atomic<int> done = 0;
        // Spins until it may end, then adds 10 to done. Run three times, it leaves 10, 20 and 30,
        // and throws at 20, which is the second run.
        const auto work = [&] {
            while (!mayEnd) std::this_thread::yield();
            Jt::parallel(10, 10, [&](std::size_t) { ++done; });
            if (done == 20) Jt::throwStdException(JtABORTED);
        };
        Jt::Background first(work);
        // Must return although the first work still spins, since mayEnd is set only afterwards.
        // This has to hold even with a limit of one thread.
        Jt::parallel(10, 10, [](std::size_t) {}); // others get theirs meanwhile
        mayEnd = true;
        first.wait();
        EXPECT_EQ(done, 10);
        Jt::Background second(work);
        EXPECT_THROW(second.wait(), Jt::StdException);
        // The exception was handed over by the first wait and is not raised again.
        EXPECT_NO_THROW(second.wait());
        {
            // The destructor has to wait for the work, or done could still be below 30 after the
            // block.
            const Jt::Background third(work);
        }
        EXPECT_EQ(done, 30);
    }
    platform.setMaxTaskThreads(platform.nProc());
}

// A host may block signals later, and wait for them on a thread of its own.
TEST(Parallel, LeavesSignalsToTheThreadsOfTheHost) {
    std::atomic<int> helped = 0, wrong = 0;
    Jt::stopParallel();
    Jt::parallel(8, 8, [&](std::size_t, std::size_t thread) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5)); // so that others help
        sigset_t blocked;
        // With a null set the call changes nothing and just reads the mask of the current thread.
        pthread_sigmask(SIG_BLOCK, nullptr, &blocked);
        helped += thread > 0;
        // Thread 0 is the caller and must keep SIGTERM open, while helpers must block it. SIGSEGV
        // has to stay open in both, as it concerns the thread that faults.
        wrong += sigismember(&blocked, SIGTERM) != (thread > 0) || sigismember(&blocked, SIGSEGV);
    });
    EXPECT_TRUE(helped > 0 || Jt::usableThreads(2) < 2);
    EXPECT_EQ(wrong, 0);
}

TEST(Parallel, LetsAForkedProcessEnd) {
    const auto wait = [](std::size_t) { std::this_thread::sleep_for(std::chrono::milliseconds(1)); };
    Jt::parallel(8, 8, wait); // now some threads sleep
    // Only the thread that calls fork exists in the child, so helpers that the parent had are gone
    // there.
    const pid_t child = fork();
    if (child == 0) {
        // If the child hangs, SIGALRM ends it after 20 seconds. WIFEXITED is then false and the
        // test fails instead of waiting forever.
        alarm(20);
        Jt::parallel(8, 8, wait);
        // Unlike _exit, this runs exit handlers and the destructors of statics, so the shutdown is
        // tested too.
        std::exit(0);
    }
    int status = 0;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    EXPECT_TRUE(WIFEXITED(status));
}
