#pragma once

#include <cstddef>
#include <functional>

namespace Jt {

/// Calls work(0) to work(count - 1), in any order, on at most `threads` threads and never more than the
/// library may use. What one of them raises is raised here, when all have stopped.
void parallel(std::size_t count, std::size_t threads, const std::function<void(std::size_t)>& work);

} // namespace Jt
