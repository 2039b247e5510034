#pragma once

#include <quill/JtBrep/geometry/NurbsCurves.h>

#include <algorithm>

namespace quill {

/// The B-spline basis functions that are not 0 at a parameter, with their derivatives up to the given order;
/// after Piegl and Tiller, The NURBS Book, chapter 2.
template <class T, int order> struct NurbsBasis {
    int first; ///< the control point that values[k][0] belongs to
    T values[order + 1][Jt::NurbsBase::maxDegree + 1];

    void set(const T* knots, int degree, int numVertices, T t) {
        const int span = findSpan(knots, degree, numVertices, t);
        first = span - degree;
        for (auto& row : values) std::fill_n(row, degree + 1, T(0));
        T* n = values[0];
        n[0] = 1;
        const T* u = knots + span;
        if (!(u[1] > u[0])) return; // a range without width: the first control point alone
        for (int d = 1; d <= degree; ++d) {
            const int k = degree - d + 1; // derivative k starts from the functions of degree - k
            if (k <= order) std::copy_n(n, d, values[k]);
            T saved = 0;
            for (int r = 0; r < d; ++r) {
                const T right = u[r + 1] - t, left = t - u[r + 1 - d];
                const T part = n[r] / (right + left);
                n[r] = saved + right * part;
                saved = left * part;
            }
            n[d] = saved;
        }
        for (int k = 1; k <= std::min(order, degree); ++k)
            for (int d = degree - k + 1; d <= degree; ++d) differentiate(u, d, values[k]);
    }

  private:
    /// The last span that begins at or before t and isn't empty.
    static int findSpan(const T* knots, int degree, int numVertices, T t) {
        int span = int(std::upper_bound(knots + degree, knots + numVertices, t) - knots) - 1;
        while (span > degree && !(knots[span] < knots[span + 1])) --span;
        return std::max(span, degree);
    }

    /// From the functions of degree d - 1 to the derivatives of those of degree d.
    static void differentiate(const T* u, int d, T* f) {
        for (int j = d; j >= 0; --j) {
            const T rising = j > 0 ? f[j - 1] / (u[j] - u[j - d]) : T(0);
            const T falling = j < d ? f[j] / (u[j + 1] - u[j + 1 - d]) : T(0);
            f[j] = T(d) * (rising - falling);
        }
    }
};

} // namespace quill
