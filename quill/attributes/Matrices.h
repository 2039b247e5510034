#pragma once

#include <quill/tarn/base/Vectors.h>

#include <numbers>

// Matrices for row vectors, as transforms and textures use them.

namespace quill {

template <class T> JtSquareMatrix<T, 4> translation(T x, T y, T z) {
    JtSquareMatrix<T, 4> m;
    m[3][0] = x, m[3][1] = y, m[3][2] = z;
    return m;
}

template <class T> JtSquareMatrix<T, 4> scaling(T x, T y, T z) {
    JtSquareMatrix<T, 4> m;
    m[0][0] = x, m[1][1] = y, m[2][2] = z;
    return m;
}

/// About axis 0, 1 or 2, right-handed.
template <class T> JtSquareMatrix<T, 4> rotation(int axis, T degrees) {
    const double radians = degrees * std::numbers::pi / 180;
    const int a = (axis + 1) % 3, b = (axis + 2) % 3;
    JtSquareMatrix<T, 4> m;
    m[a][a] = m[b][b] = T(std::cos(radians));
    m[a][b] = T(std::sin(radians));
    m[b][a] = -m[a][b];
    return m;
}

} // namespace quill
