#pragma once

#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>

/// One thread of work. While idle it can be copied; the copy has the same routine and no thread of its own.
class JtThread {
  public:
    using Routine = void (*)(void* argument);

    explicit JtThread(Routine routine = nullptr, void* argument = nullptr)
        : _routine(routine), _argument(argument) {}
    JtThread(const JtThread& other) : JtThread(other._routine, other._argument) {}
    JtThread& operator=(const JtThread& other);
    virtual ~JtThread(); ///< waits for a thread that still runs

    void setKickoffRoutine(Routine routine, void* argument);
    bool create(); ///< false without a routine, while the thread runs, or when the system has no thread left
    /// True once the thread has ended. What its routine raised is raised again here.
    bool waitForExit(unsigned milliseconds = 0xFFFFFFFF);

    static void setThreadName(const char* name); ///< names the calling thread
    static unsigned currentID();                 ///< 1 or more, never used again for another thread
    static bool isEqual(unsigned a, unsigned b) { return a == b; }

  private:
    void run(Routine routine, void* argument);

    Routine _routine;
    void* _argument;
    std::thread _thread;
    std::mutex _mutex;
    std::condition_variable _ended;
    bool _running = false;
    std::exception_ptr _raised;
};

/// Holds threads back until as many as the release count wait, then lets them all go. It serves again at
/// once, and what a thread wrote before it waited is seen by all after it.
class JtBarrier {
  public:
    void setReleaseCount(unsigned count);
    void wait();

  private:
    std::mutex _mutex;
    std::condition_variable _released;
    unsigned _count = 1;
    unsigned _waiting = 0;
    std::atomic<unsigned> _round{0};
};
