/*
 * Constructing the object does all the work: it overwrites the caller's list with one pair of
 * vertex indices per polygon vertex, -1 for none. Two linking passes, one per parameter axis, fill
 * the pairs on their own, then a last pass compares the two kinds of link and thins them. The
 * object keeps only references, so the results live on in the caller's vector.
 */
#pragma once

#include <quill/JtBrep/polygons/PVPolygon.h>
#include <quill/tarn/base/BoxIndex.h>

#include <numeric>

namespace quill {

/// Partners for diagonals along parameter lines: the nearest vertex above or below, left or right.
template <class T> class LinePartners {
  public:
    LinePartners(const PVPolygon<T>& polygon, const PVPgonEdgeErrFtor<T>& edgeError,
                 std::vector<std::pair<int, int>>& partners)
        : _polygon(polygon), _edgeError(edgeError), _partners(partners) {
        partners.assign(polygon.vertices.size(), {-1, -1});
        link(0);
        link(1);
        // Equal entries are either both -1 already or one vertex found on both axes, which gives
        // no clear direction, so both links go.
        for (auto& [along, across] : partners)
            if (along == across) along = across = -1;
        dropCrossing();
    }

  private:
    static constexpr double sameLine = 0.01; // as far as points on one parameter line may lie apart

    double at(int vertex, int axis) const { return _polygon.vertices[vertex].param[axis]; }
    int& partner(int vertex, int axis) const {
        return axis == 0 ? _partners[vertex].first : _partners[vertex].second;
    }

    /// Links vertices with about the same parameter `axis`.
    void link(int axis) {
        std::vector<int> order(_partners.size());
        std::iota(order.begin(), order.end(), 0);
        // "About the same" orders nothing strictly; a stable sort stays in bounds all the same.
        std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
            const float difference = float(at(a, axis)) - float(at(b, axis));
            return std::abs(double(difference)) > sameLine ? difference < 0
                                                           : at(a, 1 - axis) < at(b, 1 - axis);
        });
        const int n = int(order.size());
        for (int first = 0, end = 1; first < n; first = end++) {
            while (end < n && at(order[end], axis) - at(order[end - 1], axis) <= sameLine) ++end;
            for (int i = first; i < end && end - first > 1; ++i) {
                // The smaller gap wins and a tie goes to the previous vertex: with 0.3 before and
                // 0.2 after, the next one is taken.
                const bool toNext =
                    i == first || (i + 1 < end && gap(order, i, axis) > gap(order, i + 1, axis));
                const int other = order[toNext ? i + 1 : i - 1];
                // Consecutive indices already share a polygon edge. The vertex then stays without
                // a partner on this axis; no farther one is tried.
                if (std::abs(other - order[i]) != 1) partner(order[i], axis) = other;
            }
        }
    }
    double gap(const std::vector<int>& order, int i, int axis) const {
        return at(order[i], 1 - axis) - at(order[i - 1], 1 - axis);
    }

    double error(int a, int b) const {
        std::pair<T, T> e;
        _edgeError(e, _polygon, a, b);
        return double(e.first) + e.second;
    }

    /// Of two linked pairs whose diagonals cross, the one that strays farther from the surface goes.
    void dropCrossing() {
        const int n = int(_partners.size());
        std::vector<int> rows;
        for (int j = 0; j < n; ++j) {
            const int b = _partners[j].second;
            if (b < 0) continue;
            // A mutual link is one diagonal stored twice; keeping it at one end means it is tested
            // once.
            if (_partners[b].second == j) _partners[b].second = -1;
            rows.push_back(j);
        }
        const auto boxOf = [&](int a, int b) {
            Jt::UVBox<T> box;
            for (const int vertex : {a, b}) box.extend(_polygon.vertices[vertex].param);
            return box;
        };
        Jt::BoxIndex<Jt::UVBox<T>, 2> boxes;
        boxes.addAll(rows.size(),
                     [&](std::size_t row) { return boxOf(rows[row], _partners[rows[row]].second); });
        std::vector<std::size_t> near;
        for (int i = 0; i < n; ++i) {
            const int a = _partners[i].first;
            if (a < 0) continue;
            if (_partners[a].first == i) _partners[a].first = -1;
            near.clear();
            boxes.find(boxOf(i, a), [&](std::size_t row) { near.push_back(row); });
            // Each decision changes what later ones see, so the order must not depend on the
            // index.
            std::sort(near.begin(), near.end());
            for (const std::size_t row : near) {
                const int j = rows[row], b = _partners[j].second;
                // The box is only a first filter. A row may have lost its link meanwhile, and
                // strict comparisons let diagonals meet at an end. One at u 0.5 from v 0.1 to 0.9
                // crosses one at v 0.4 from u 0.2 to 0.8.
                if (b < 0 || !between(at(i, 0), at(j, 0), at(b, 0)) || !between(at(j, 1), at(i, 1), at(a, 1)))
                    continue;
                if (error(j, b) > error(i, a)) {
                    _partners[j].second = -1;
                } else {
                    _partners[i].first = -1;
                    break;
                }
            }
        }
    }
    static bool between(double x, double a, double b) { return (a < x && x < b) || (b < x && x < a); }

    const PVPolygon<T>& _polygon;
    const PVPgonEdgeErrFtor<T>& _edgeError;
    std::vector<std::pair<int, int>>& _partners;
};

} // namespace quill
