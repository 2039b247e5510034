#pragma once

namespace Jt {

/// How many auxiliary fields a mesh may have in a file, each of which is compared with all others, and how
/// many active steps they may have together. Whoever binds fields for a file keeps to it: a mesh with more
/// can't be written.
constexpr int mostFields = 10'000, mostFieldSteps = 0xFF00;

} // namespace Jt
