#pragma once

#include <quill/tarn/base/Vectors.h>

#include <vector>

namespace quill {

/// A closed polygon in space, as it is tested for holes. Lengths below 1e-6 count as none.
class PlanePolygon {
  public:
    PlanePolygon(const float* vertices, int count);

    int count() const { return int(_points.size()); }
    const JtVec3d& point(int i) const { return _points[std::size_t(i)]; }
    const JtVec3d& normal() const { return _normal; } ///< by the right hand; zero without a plane
    double distance(const JtVec3d& point) const { return dot(_normal, point) + _offset; }
    const JtBox3d& box() const { return _box; }
    JtBox3d reach() const; ///< what crosses or touches it meets this box

    bool crossesItself() const;
    bool crosses(const PlanePolygon& other) const; ///< touching counts
    bool contains(const PlanePolygon& other) const;

  private:
    JtVec3d next(int i) const { return _points[std::size_t(i + 1) % _points.size()]; }
    JtBox3d reachOfSide(int i) const;
    bool contains(const JtVec3d& point) const;

    std::vector<JtVec3d> _points;
    JtVec3d _normal;
    double _offset = 0;
    JtBox3d _box;
};

} // namespace quill
