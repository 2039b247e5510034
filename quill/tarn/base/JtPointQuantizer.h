#pragma once

#include <quill/tarn/base/Vectors.h>

#include <array>
#include <cstdint>

/// Turns the points of a box into whole numbers, equal for equal points.
class JtPointQuantizer {
  public:
    using Code = std::array<std::uint32_t, 3>;

    void setBBox(const JtBox3f& box) { _box = box; }
    void setNumBitsPrecision(int bits); ///< 1 to 32, which it has at first
    Code
    convertVecToCode(const JtVec3f& point) const; ///< outside the box: the nearest code; 0 on a flat axis

  private:
    JtBox3f _box;
    double _highest = 4294967295.0;
};
