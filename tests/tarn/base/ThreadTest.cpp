#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/threads/JtMutex.h>
#include <quill/tarn/base/threads/JtThread.h>

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <vector>

namespace {

void runOn(int threads, std::function<void(int)> work) {
    struct Job {
        std::function<void(int)>* work;
        int index;
    };
    std::vector<Job> jobs;
    for (int i = 0; i < threads; ++i) jobs.push_back({&work, i});
    std::vector<JtThread> workers(jobs.size());
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        workers[i].setKickoffRoutine(
            [](void* argument) {
                const Job& job = *static_cast<Job*>(argument);
                (*job.work)(job.index);
            },
            &jobs[i]);
        ASSERT_TRUE(workers[i].create());
    }
    for (JtThread& worker : workers) EXPECT_TRUE(worker.waitForExit());
}

} // namespace

TEST(JtBarrier, SeparatesPhasesAgainAndAgain) {
    constexpr int threads = 4, rounds = 300;
    JtBarrier barrier;
    barrier.setReleaseCount(threads);
    std::array<int, threads> plain{}; // not atomic: the barrier alone orders it
    std::array<int, threads> wrong{};
    runOn(threads, [&](int me) {
        for (int round = 1; round <= rounds; ++round) {
            plain[std::size_t(me)] = round;
            barrier.wait();
            for (const int other : plain) wrong[std::size_t(me)] += other != round;
            barrier.wait();
        }
    });
    EXPECT_EQ(wrong, (std::array<int, threads>{}));
}

TEST(JtMutex, KeepsReadersAndWritersApart) {
    JtMutex mutex;
    long a = 0, b = 0;
    int torn = 0;
    runOn(4, [&](int me) {
        for (int i = 0; i < 2000; ++i) {
            if (me % 2) {
                mutex.lockWrite(true);
                mutex.lockRead(true); // a writer may read
                mutex.lockWrite(true);
                ++a, ++b;
                mutex.lockWrite(false);
                mutex.lockRead(false);
                mutex.lockWrite(false);
            } else {
                mutex.lockRead(true);
                const bool same = a == b;
                mutex.lockRead(false);
                if (!same) {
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

TEST(JtThread, HandsOverWhatItsRoutineRaised) {
    JtThread thread([](void*) { Jt::throwStdException(JtABORTED); });
    ASSERT_TRUE(thread.create());
    EXPECT_THROW(thread.waitForExit(), Jt::StdException);
    EXPECT_TRUE(thread.create()) << "it can run again";
    EXPECT_FALSE(JtThread().create()) << "without a routine";
}
