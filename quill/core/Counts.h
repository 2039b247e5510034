#pragma once

#include <climits>

namespace quill {

/// How many numbers an array of `count` records has; 0 when there are none, or more than an int can count.
/// What a host says of its arrays goes through this before anything is multiplied, read or reserved.
constexpr int numValues(long long count, int width) {
    return count > 0 && width > 0 && count <= INT_MAX / width ? int(count) * width : 0;
}

} // namespace quill
