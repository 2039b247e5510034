/*
 * Supplies the building blocks of geometry: a checked array, short vectors, boxes and square
 * matrices. Boxes keep their corners as vectors, and matrices multiply vectors as rows, so
 * transformations apply from left to right. Indices are tested in the array but not in the vectors
 * and matrices, where the caller must keep them in range.
 */
#pragma once

#include <quill/tarn/base/Errors.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <vector>

/// A growable array whose elements are checked when they are asked for by index. Loops over a whole array
/// take data() or iterators.
template <class T> class JtVec : public std::vector<T> {
  public:
    using std::vector<T>::vector;

    // Hides the operator of std::vector, which isn't virtual: access through a reference to the
    // base class goes unchecked.
    T& operator[](std::size_t i) { return std::vector<T>::operator[](checked(i)); }
    const T& operator[](std::size_t i) const { return std::vector<T>::operator[](checked(i)); }
    int length() const { return int(this->size()); }

  private:
    std::size_t checked(std::size_t i) const {
        // A negative int arrives as a huge unsigned number and is caught by the same test.
        if (i >= this->size()) [[unlikely]]
            Jt::throwStdException(JtINDEX);
        return i;
    }
};

/// A short vector of numbers.
template <class T, int n> class JtFixedVec {
  public:
    JtFixedVec() = default;
    // Takes exactly n numbers of any arithmetic types and converts each to T, so doubles may be
    // given for a vector of floats.
    template <class... U>
        requires(sizeof...(U) == n && (std::is_arithmetic_v<U> && ...))
    constexpr JtFixedVec(U... values) : _v{T(values)...} {}
    // Explicit, because going from double to float loses digits.
    template <class U> explicit constexpr JtFixedVec(const JtFixedVec<U, n>& other) {
        for (int i = 0; i < n; ++i) _v[i] = T(other[i]);
    }
    // The pointer must lead to at least n values.
    static constexpr JtFixedVec from(const T* values) {
        JtFixedVec v;
        for (int i = 0; i < n; ++i) v._v[i] = values[i];
        return v;
    }

    constexpr T& operator[](int i) { return _v[i]; }
    constexpr const T& operator[](int i) const { return _v[i]; }
    constexpr T* data() { return _v; }
    constexpr const T* data() const { return _v; }
    static constexpr int size() { return n; }

    constexpr JtFixedVec& operator+=(const JtFixedVec& b) {
        for (int i = 0; i < n; ++i) _v[i] += b._v[i];
        return *this;
    }
    constexpr JtFixedVec& operator-=(const JtFixedVec& b) {
        for (int i = 0; i < n; ++i) _v[i] -= b._v[i];
        return *this;
    }
    constexpr JtFixedVec& operator*=(T s) {
        for (int i = 0; i < n; ++i) _v[i] *= s;
        return *this;
    }
    // The left side comes in by value and serves as the working copy, so the caller's vector stays
    // unchanged.
    friend constexpr JtFixedVec operator+(JtFixedVec a, const JtFixedVec& b) { return a += b; }
    friend constexpr JtFixedVec operator-(JtFixedVec a, const JtFixedVec& b) { return a -= b; }
    friend constexpr JtFixedVec operator-(JtFixedVec a) { return a *= T(-1); }
    friend constexpr JtFixedVec operator*(JtFixedVec a, T s) { return a *= s; }
    friend constexpr JtFixedVec operator*(T s, JtFixedVec a) { return a *= s; }
    // Compares exactly, without a tolerance.
    friend constexpr bool operator==(const JtFixedVec& a, const JtFixedVec& b) {
        return std::equal(a._v, a._v + n, b._v);
    }

    friend constexpr T dot(const JtFixedVec& a, const JtFixedVec& b) {
        T sum = 0;
        for (int i = 0; i < n; ++i) sum += a._v[i] * b._v[i];
        return sum;
    }
    friend T length(const JtFixedVec& a) { return std::sqrt(dot(a, a)); }
    /// Unit length; a zero vector stays as it is.
    friend JtFixedVec unit(const JtFixedVec& a) {
        const T l = length(a);
        // (3, 4) has the length 5 and becomes (0.6, 0.8). The test keeps a zero vector from a
        // division by zero.
        return l > 0 ? a * (T(1) / l) : a;
    }

  private:
    // Starts at zero, which sums such as the one in multVecLeft() rely on.
    T _v[n] = {};
};

template <class T> using JtVec2 = JtFixedVec<T, 2>;
template <class T> using JtVec3 = JtFixedVec<T, 3>;
template <class T> using JtVec4 = JtFixedVec<T, 4>;
using JtVec2f = JtVec2<float>;
using JtVec2d = JtVec2<double>;
using JtVec3f = JtVec3<float>;
using JtVec3d = JtVec3<double>;
using JtVec4f = JtVec4<float>;

template <class T> constexpr JtVec3<T> cross(const JtVec3<T>& a, const JtVec3<T>& b) {
    // The order of a and b sets the sign: (1, 0, 0) with (0, 1, 0) gives (0, 0, 1), and swapped
    // (0, 0, -1).
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

/// An axis-aligned box; empty until it takes a point in.
template <class T> class JtBox3 {
  public:
    // The bounds start crossed over at the far ends, so the first point taken in replaces both.
    JtVec3<T> min{limit, limit, limit};
    JtVec3<T> max{-limit, -limit, -limit};

    void makeEmpty() { *this = JtBox3(); }
    // A box around a single point is valid, with an extent of zero.
    bool valid() const { return max[0] >= min[0] && max[1] >= min[1] && max[2] >= min[2]; }
    void extend(const JtVec3<T>& p) {
        for (int i = 0; i < 3; ++i) {
            // A NaN coordinate compares false and leaves the bounds as they were.
            min[i] = std::min(min[i], p[i]);
            max[i] = std::max(max[i], p[i]);
        }
    }
    void extend(const JtBox3& box) {
        // The corners of an empty box are the largest numbers there are; taking them in would
        // stretch this box over everything.
        if (!box.valid()) return;
        extend(box.min);
        extend(box.max);
    }
    // For an empty box the bounds cancel out and the centre is the origin, so ask valid() first
    // where that matters.
    JtVec3<T> centre() const { return (min + max) * T(0.5); }
    JtVec3<T> extent() const { return max - min; }
    // The extent of an empty box is no usable size, hence the 0.
    T diagonal() const { return valid() ? length(extent()) : T(0); }
    bool operator==(const JtBox3&) const = default;

  private:
    static constexpr T limit = std::numeric_limits<T>::max();
};
using JtBox3f = JtBox3<float>;
using JtBox3d = JtBox3<double>;

/// A square matrix for row vectors: a point times the matrix, the translation in the last row.
template <class T, int n> class JtSquareMatrix {
  public:
    JtSquareMatrix() { // identity
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) _m[i][j] = T(i == j);
    }
    // Expects n * n values, row after row; in a 4 by 4 matrix the translation is at 12, 13 and 14.
    explicit JtSquareMatrix(const T* rows) { std::copy_n(rows, n * n, &_m[0][0]); }
    template <class U> explicit JtSquareMatrix(const JtSquareMatrix<U, n>& other) {
        for (int i = 0; i < n * n; ++i) data()[i] = T(other.data()[i]);
    }

    T* operator[](int row) { return _m[row]; }
    const T* operator[](int row) const { return _m[row]; }
    T* data() { return &_m[0][0]; }
    const T* data() const { return &_m[0][0]; }

    // The product applies a first and then b: v times (a * b) is (v times a) times b, up to
    // rounding.
    friend JtSquareMatrix operator*(const JtSquareMatrix& a, const JtSquareMatrix& b) {
        JtSquareMatrix c;
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) {
                T sum = 0;
                for (int k = 0; k < n; ++k) sum += a._m[i][k] * b._m[k][j];
                c._m[i][j] = sum;
            }
        return c;
    }
    bool operator==(const JtSquareMatrix& other) const {
        return std::equal(data(), data() + n * n, other.data());
    }
    // Exact as well: a matrix that is off by rounding alone doesn't count as identity.
    bool isIdentity() const { return *this == JtSquareMatrix(); }

    /// v times this matrix.
    JtFixedVec<T, n> multVecLeft(const JtFixedVec<T, n>& v) const {
        JtFixedVec<T, n> out;
        // With n = 4, the last element of v decides whether the translation counts. For (1, 2, 3,
        // 1) and a pure shift by 10 along the first axis, out[0] is 1 * 1 + 1 * 10 = 11; with a
        // last element of 0 it stays 1.
        for (int j = 0; j < n; ++j)
            for (int k = 0; k < n; ++k) out[j] += v[k] * _m[k][j];
        return out;
    }

  private:
    // Has no initial value of its own, so each constructor must fill all of it.
    T _m[n][n];
};
using JtMatrix4f = JtSquareMatrix<float, 4>;
using JtMatrix4d = JtSquareMatrix<double, 4>;
