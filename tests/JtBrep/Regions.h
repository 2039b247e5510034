#pragma once

#include <quill/JtBrep/polygons/PVMonotone.h>
#include <quill/JtBrep/polygons/PVTriangulate.h>

#include <gtest/gtest.h>

#include <map>
#include <numbers>
#include <random>

// Plane regions to triangulate, and what is true of every sound triangulation.
namespace regions {

template <class T> double areaOf(const std::vector<JtVec2<T>>& loop) {
    double area = 0;
    for (std::size_t i = 0; i < loop.size(); ++i) {
        const JtVec2<T>&a = loop[i], &b = loop[(i + 1) % loop.size()];
        area += (double(a[0]) * b[1] - double(a[1]) * b[0]) / 2;
    }
    return area;
}

template <class T>
std::vector<JtVec2<T>> circle(double u, double v, double radius, int n, double start = 0,
                              bool clockwise = false) {
    std::vector<JtVec2<T>> loop;
    for (int i = 0; i < n; ++i) {
        const double angle = start + (clockwise ? -1 : 1) * 2 * std::numbers::pi * i / n;
        loop.push_back({u + radius * std::cos(angle), v + radius * std::sin(angle)});
    }
    return loop;
}

/// A ragged loop around a point that sees all of it.
template <class T> std::vector<JtVec2<T>> star(int n, unsigned seed) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> radius(0.1, 0.5);
    std::vector<JtVec2<T>> loop;
    for (int i = 0; i < n; ++i) {
        const double angle = 2 * std::numbers::pi * i / n, r = radius(random);
        loop.push_back({0.5 + r * std::cos(angle), 0.5 + r * std::sin(angle)});
    }
    return loop;
}

/// A strip wound up around the middle.
template <class T> std::vector<JtVec2<T>> spiral(int n) {
    std::vector<JtVec2<T>> loop;
    const auto at = [](double s, double r) -> JtVec2<T> {
        const double angle = 6 * std::numbers::pi * s;
        return {0.5 + r * std::cos(angle), 0.5 + r * std::sin(angle)};
    };
    for (int i = 0; i <= n; ++i) loop.push_back(at(double(i) / n, 0.15 + 0.3 * i / n));
    for (int i = n; i >= 0; --i) loop.push_back(at(double(i) / n, 0.10 + 0.3 * i / n));
    if (areaOf(loop) < 0) std::reverse(loop.begin(), loop.end());
    return loop;
}

/// The triangles of strips of points: each runs the given way round, together they fill the region, and every
/// edge inside is shared by two of them. `same` numbers points, so that copies of one point count as one.
template <class At, class Same>
void expectSound(const std::vector<std::uint32_t>& ends, std::size_t numVertices, At&& at, Same&& same,
                 double area) {
    ASSERT_FALSE(ends.empty());
    EXPECT_EQ(ends.front(), 0u);
    ASSERT_EQ(ends.back(), numVertices);
    const double sign = area < 0 ? -1 : 1;
    double sum = 0;
    int turned = 0;
    std::map<std::pair<std::size_t, std::size_t>, int> edges;
    for (std::size_t s = 1; s < ends.size(); ++s)
        for (std::uint32_t i = ends[s - 1]; i + 2 < ends[s]; ++i) {
            std::array<std::uint32_t, 3> t{i, i + 1, i + 2};
            if ((i - ends[s - 1]) % 2) std::swap(t[0], t[1]);
            const auto a = at(t[0]), b = at(t[1]), c = at(t[2]);
            const double triangle = ((double(b[0]) - a[0]) * (double(c[1]) - a[1]) -
                                     (double(b[1]) - a[1]) * (double(c[0]) - a[0])) /
                                    2;
            sum += triangle;
            if (sign * triangle < -1e-7) ++turned;
            for (int k = 0; k < 3; ++k) ++edges[{same(t[k]), same(t[(k + 1) % 3])}];
        }
    EXPECT_EQ(turned, 0);
    EXPECT_NEAR(sum, area, 1e-5 * std::abs(area));
    for (const auto& [edge, uses] : edges)
        if (uses != 1)
            ADD_FAILURE() << "edge " << edge.first << "-" << edge.second << " used " << uses << " times";
}

} // namespace regions
