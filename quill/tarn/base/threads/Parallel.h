#pragma once

#include <cstddef>
#include <functional>
#include <memory>

namespace Jt {

/// Calls work(0) to work(count - 1), in any order, on at most `threads` threads and never more than the
/// library may use. What one of them raises is raised here, when all have stopped.
void parallel(std::size_t count, std::size_t threads, const std::function<void(std::size_t)>& work);

/// The same for work that keeps something for each thread: it also gets the number of the one that it runs
/// on, which is below `threads`.
void parallel(std::size_t count, std::size_t threads,
              const std::function<void(std::size_t item, std::size_t thread)>& work);

/// The same again, but on the calling thread alone for the first moment: for loops that are mostly over
/// before the others would be awake.
void parallelIfLong(std::size_t count, std::size_t threads,
                    const std::function<void(std::size_t item, std::size_t thread)>& work);

/// A piece of work that another of the library's threads does while the caller goes on. It may call
/// parallel().
class Background {
  public:
    explicit Background(std::function<void()> work);
    ~Background(); ///< waits as well, but raises nothing
    /// Does it here if nobody has begun. What it raises is raised here, once.
    void wait();

  private:
    class Task;
    std::unique_ptr<Task> _task;
};

/// So many threads, or as many as the library may use.
std::size_t usableThreads(std::size_t wanted);

/// Ends the threads that wait for work; the next work starts new ones.
void stopParallel();

} // namespace Jt
