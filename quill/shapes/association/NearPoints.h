#pragma once

#include <quill/tarn/base/Vectors.h>

#include <algorithm>
#include <vector>

namespace quill {

/// Points in the order in which they lie along a skew line. Those near each other in space are near each
/// other there too, so a search needs to look at few.
class NearPoints {
  public:
    void add(const JtVec3f& point) { _order.emplace_back(along(point), _order.size()); }
    void sort() { std::ranges::sort(_order); }

    /// Calls `visit` with the number of each point that may lie within `reach`, which it may lower on the
    /// way.
    template <class F> void visit(const JtVec3f& at, const float& reach, F&& visit) const {
        const double here = along(at);
        auto up = std::ranges::lower_bound(_order, std::pair(here, std::size_t(0))), down = up;
        const auto off = [&](auto place) { return std::abs(place->first - here); };
        for (;;) {
            const bool canRise = up != _order.end() && off(up) <= reach,
                       canFall = down != _order.begin() && off(down - 1) <= reach;
            if (!canRise && !canFall) return;
            if (canRise && (!canFall || off(up) <= off(down - 1)))
                visit((up++)->second);
            else
                visit((--down)->second);
        }
    }

  private:
    static double along(const JtVec3f& p) { return 0.48 * p[0] + 0.62 * p[1] + 0.62 * p[2]; }

    std::vector<std::pair<double, std::size_t>> _order;
};

} // namespace quill
