#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace quill {

enum class SideKind : std::uint8_t { Fresh, Settled, Border }; // Settled: needs no further look

struct Triangle {
    std::uint32_t corners[3];
    SideKind sides[3] = {}; // from corner k on
};

struct TriangleSide {
    std::uint32_t low, high; // its ends
    std::uint32_t triangle;
    int number;
    bool operator<(const TriangleSide& s) const { return low != s.low ? low < s.low : high < s.high; }
};

/// Lists the sides that aren't settled, so that those of one edge stand together.
inline void listFreshSides(const std::vector<Triangle>& triangles, std::vector<TriangleSide>& sides) {
    sides.clear();
    for (std::uint32_t t = 0; t < triangles.size(); ++t)
        for (int k = 0; k < 3; ++k) {
            if (triangles[t].sides[k] != SideKind::Fresh) continue;
            const auto [low, high] = std::minmax(triangles[t].corners[k], triangles[t].corners[(k + 1) % 3]);
            sides.push_back({low, high, t, k});
        }
    std::sort(sides.begin(), sides.end());
}

/// Which triangles lie beside each other, while diagonals between them are turned.
class TriangleNeighbours {
  public:
    using Index = std::uint32_t;
    static constexpr Index none = ~0u;

    struct Quad { // two triangles, abc and bad
        Index triangle, neighbour;
        int side, across;
        Index a, b, c, d;
    };

    explicit TriangleNeighbours(std::vector<Triangle>& triangles) : _triangles(triangles) {}

    /// Makes all sides fresh.
    void find() {
        for (Triangle& t : _triangles) std::fill_n(t.sides, 3, SideKind::Fresh);
        std::vector<TriangleSide> sides;
        listFreshSides(_triangles, sides);
        _opposites.assign(3 * _triangles.size(), none);
        for (std::size_t i = 1; i < sides.size(); ++i) {
            const TriangleSide &s = sides[i - 1], &o = sides[i];
            if (!(s < o) &&
                _triangles[s.triangle].corners[s.number] != _triangles[o.triangle].corners[o.number])
                pair(3 * s.triangle + Index(s.number), 3 * o.triangle + Index(o.number));
        }
    }

    /// Side k of triangle t stands for 3 t + k; none at the border.
    Index opposite(Index triangle, int side) const { return _opposites[3 * triangle + Index(side)]; }

    /// False at the border.
    bool quadAt(Index triangle, int side, Quad& q) const {
        const Index other = opposite(triangle, side);
        if (other == none) return false;
        const Triangle &t = _triangles[triangle], &u = _triangles[other / 3];
        const int across = int(other % 3);
        q = {triangle,
             other / 3,
             side,
             across,
             t.corners[side],
             t.corners[(side + 1) % 3],
             t.corners[(side + 2) % 3],
             u.corners[(across + 2) % 3]};
        return true;
    }

    /// Afterwards the triangles are adc and dbc.
    void turnDiagonal(const Quad& q) {
        const auto next = [&](Index of, int number, int steps) { return opposite(of, (number + steps) % 3); };
        const Index around[] = {next(q.neighbour, q.across, 1), next(q.triangle, q.side, 2),
                                next(q.neighbour, q.across, 2),
                                next(q.triangle, q.side, 1)}; // at ad, ca, db, bc
        _triangles[q.triangle] = {{q.a, q.d, q.c}};
        _triangles[q.neighbour] = {{q.d, q.b, q.c}};
        pair(3 * q.triangle, around[0]);
        pair(3 * q.triangle + 2, around[1]);
        pair(3 * q.neighbour, around[2]);
        pair(3 * q.neighbour + 1, around[3]);
        pair(3 * q.triangle + 1, 3 * q.neighbour + 2);
    }

  private:
    void pair(Index one, Index other) {
        _opposites[one] = other;
        if (other != none) _opposites[other] = one;
    }

    std::vector<Triangle>& _triangles;
    std::vector<Index> _opposites;
};

} // namespace quill
