#pragma once

#include <quill/tarn/base/Errors.h>

#include <cmath>
#include <numbers>

namespace quill {

constexpr double mostCells = 1e6; ///< of the grid of one face

/// The angle between samples of a circle: no chord sags by more than `chordal` or turns by more than
/// `angular`, where these are positive; never more than a quarter turn. The sine keeps its digits where the
/// cosine of a small angle on a large circle would round to 1.
template <class T> T arcStep(T radius, T chordal, T angular) {
    T step = std::numbers::pi_v<T> / 2;
    // A quarter turn sags by 0.29 of the radius.
    if (chordal > 0 && T(0.3) * radius > chordal) step = 4 * std::asin(std::sqrt(chordal / (2 * radius)));
    return angular > 0 && angular <= step ? angular : step;
}

/// How many steps cover a range. Finer ones than the limit drown in the rounding of single-precision points.
template <class T> int stepCount(T range, T step) {
    constexpr T limit = 4096;
    const T count = std::ceil(range / step);
    if (!std::isfinite(range) || !(count >= 0)) Jt::throwStdException(JtSTATE);
    return int(std::min(count, limit));
}

} // namespace quill
