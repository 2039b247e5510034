#pragma once

#include <quill/tarn/base/Vectors.h>

namespace Jt {

/// A box in a parameter plane; empty until it takes a point in. Also the parameter range of a surface.
template <class T> class UVBox {
  public:
    JtVec2<T> min{limit, limit};
    JtVec2<T> max{-limit, -limit};

    UVBox() = default;
    UVBox(const JtVec2<T>& low, const JtVec2<T>& high) : min(low), max(high) {}

    void makeEmpty() { *this = UVBox(); }
    bool valid() const { return max[0] >= min[0] && max[1] >= min[1]; }
    T width() const { return max[0] - min[0]; }
    T height() const { return max[1] - min[1]; }
    void extend(const JtVec2<T>& p) {
        for (int i = 0; i < 2; ++i) {
            min[i] = std::min(min[i], p[i]);
            max[i] = std::max(max[i], p[i]);
        }
    }
    void extend(const UVBox& box) {
        if (!box.valid()) return;
        extend(box.min);
        extend(box.max);
    }
    /// The nearest point inside. What is no number stays so.
    JtVec2<T> clamp(JtVec2<T> p) const {
        for (int i = 0; i < 2; ++i) p[i] = p[i] < min[i] ? min[i] : p[i] > max[i] ? max[i] : p[i];
        return p;
    }
    bool holds(const JtVec2<T>& p, T margin = 0) const {
        return p[0] >= min[0] - margin && p[0] <= max[0] + margin && p[1] >= min[1] - margin &&
               p[1] <= max[1] + margin;
    }
    bool overlaps(const UVBox& b) const {
        return min[0] <= b.max[0] && b.min[0] <= max[0] && min[1] <= b.max[1] && b.min[1] <= max[1];
    }
    bool operator==(const UVBox&) const = default;

  private:
    static constexpr T limit = T(std::numeric_limits<float>::max());
};

} // namespace Jt
