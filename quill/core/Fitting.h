#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstddef>
#include <utility>

// Files keep some numbers in fewer bits than hosts give them. A setter asks here, and refuses what would come
// back as another number.

namespace quill {

template <std::integral Stored, class T> bool fits(T value) { return std::in_range<Stored>(int(value)); }
/// A finite number must stay finite; how many digits remain doesn't count.
template <std::same_as<float> Stored> bool fits(double value) {
    return !std::isfinite(value) || std::isfinite(Stored(value));
}

/// Null fits.
template <class Stored, class T> bool allFit(const T* values, std::size_t count) {
    return !values || std::all_of(values, values + count, [](T value) { return fits<Stored>(value); });
}

} // namespace quill
