#pragma once

#include <concepts>
#include <limits>

// Small differences of either sign become small numbers.

namespace Jt {

template <std::unsigned_integral T> T zigzag(T difference) {
    return T(T(difference << 1) ^ T(0 - T(difference >> (std::numeric_limits<T>::digits - 1))));
}
template <std::unsigned_integral T> T unzigzag(T value) { return T(T(value >> 1) ^ T(0 - T(value & 1))); }

} // namespace Jt
