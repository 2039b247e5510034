/*
 * Makes a ball-shaped mesh for tests and measures what is left of a surface after an operation, by
 * polygon count and by edges without a partner. Open edges are judged by the positions of corners
 * alone, so it doesn't matter whether triangles share vertices or even lie in different shapes.
 */
#pragma once

#include <RecordNumbers.h>
#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/PairEdges.h>

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <map>
#include <numbers>

// Surfaces for tests of what changes them.

/// A ball of radius 1, triangle by triangle, or the belt between two of its `rings` circles. Its western half
/// is face group 0, its eastern one 1.
inline Jt::SharedPtr<JtTriStripSet> sphere(int rings, std::uint64_t bindings, int from = 0, int to = -1) {
    const auto set = Jt::make<JtTriStripSet>(bindings);
    // Steps wrap around at 2 * rings, so the last column ends on exactly the points where the
    // first began. The radius is set to 0 at the poles because sin(pi) isn't exactly 0 in floating
    // point; this makes all steps of a pole the same point.
    const auto at = [&](int ring, int step) {
        const double a = std::numbers::pi * ring / rings, b = std::numbers::pi * (step % (2 * rings)) / rings;
        const double r = ring == 0 || ring == rings ? 0 : std::sin(a);
        return std::array{float(r * std::cos(b)), float(r * std::sin(b)), float(std::cos(a))};
    };
    const std::array colors{0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f};
    const auto add = [&](unsigned group, auto a, auto b, auto c) {
        // At the poles one triangle of each pair collapses and is dropped. With 4 rings, 2 * 8 + 2
        // * 16 = 48 triangles remain.
        if (a == b || b == c || c == a) return;
        float coords[9];
        std::copy(a.begin(), a.end(), coords);
        std::copy(b.begin(), b.end(), coords + 3);
        std::copy(c.begin(), c.end(), coords + 6);
        // The coordinates go in twice: on a unit ball around the origin, a position is also the
        // outward normal.
        set->topoMesh()->addPrimitive(group, 3, coords, coords, colors.data());
    };
    for (int ring = from; ring < (to < 0 ? rings : to); ++ring)
        for (int step = 0; step < 2 * rings; ++step) {
            const unsigned group = step >= rings;
            add(group, at(ring, step), at(ring + 1, step), at(ring, step + 1));
            add(group, at(ring, step + 1), at(ring + 1, step), at(ring + 1, step + 1));
        }
    return set;
}

inline int polygons(const Jt::SharedPtr<JtNode>& node) {
    // The two start values differ, so a call that leaves them untouched fails the comparison.
    int low = -1, high = -2;
    EXPECT_TRUE(node && node->numPolygons(low, high) && low == high);
    return high;
}

/// Edges of the triangles below a node that no other triangle runs back along. Transforms don't count.
inline int openEdges(const JtNode& node) {
    std::map<std::array<float, 3>, unsigned> places;
    Jt::Array<unsigned> corners;
    // A lambda can't name itself, so it gets itself as an argument in order to recurse.
    const auto visit = [&](const auto& self, const JtNode& node) -> void {
        if (const auto* shape = Jt::as<JtShape>(&node))
            shape->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
                for (int k = 0; k < 3; ++k)
                    corners.push_back(places
                                          .try_emplace({p[k][0] + 0.0f, p[k][1] + 0.0f, p[k][2] + 0.0f},
                                                       unsigned(places.size()))
                                          .first->second);
            });
        for (int i = 0; i < node.numChildren(); ++i) self(self, *node.child(i));
    };
    visit(visit, node);
    int open = 0;
    // An edge without a partner is marked ~0u. The belt sphere(4, bindings, 1, 3) has two rims of
    // 8 edges, so it counts 16; the whole ball counts 0.
    for (const unsigned opposite : Jt::pairEdges(corners)) open += opposite == ~0u;
    return open;
}

inline JtMatrix4d moved(double x, double y, double z) {
    JtMatrix4d matrix;
    matrix[3][0] = x;
    matrix[3][1] = y;
    matrix[3][2] = z;
    return matrix;
}
