#pragma once

#include <quill/tarn/base/threads/JtThread.h>

#include <atomic>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace quill {

/// Threads that share out the items of one loop after another. The calling thread is one of them: with a crew
/// of 1 it works alone.
class WorkCrew {
  public:
    using Work = std::function<void(std::uint32_t item, int member)>;

    explicit WorkCrew(int size); ///< goes on with fewer when the system has no more threads
    ~WorkCrew();
    WorkCrew(const WorkCrew&) = delete;

    int size() const { return 1 + int(_threads.size()); }

    /// Returns when the work is done for every item; what it wrote is seen by whatever comes next. The first
    /// error that any of the threads meets ends the loop and is raised here.
    void forEach(std::uint32_t items, const Work& work);

  private:
    struct Member {
        WorkCrew* crew;
        int number;
    };
    static void run(void* member);
    void share(int member);

    std::vector<Member> _members;
    std::vector<JtThread> _threads;
    JtBarrier _barrier;
    const Work* _work = nullptr; // null sends the threads home
    std::uint32_t _items = 0;
    std::uint32_t _portion = 1;
    // Written all the time, so it keeps away from what everybody reads.
    alignas(64) std::atomic<std::uint32_t> _next{0};
    alignas(64) std::mutex _errorMutex;
    std::exception_ptr _error;
};

} // namespace quill
