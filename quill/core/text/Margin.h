#pragma once

#include <algorithm>
#include <string>

namespace quill {

constexpr int mostLevels = 1000;

/// What stands before a line of a dump, again for each level. Hosts may give the level, and no number of
/// theirs is to fill the disk with blanks.
inline std::string margin(int level, const char* step = "   ") {
    std::string text;
    for (int i = std::clamp(level, 0, mostLevels); i > 0; --i) text += step;
    return text;
}

} // namespace quill
