#pragma once

#include <quill/tarn/base/memory/Array.h>

namespace Jt {

/// A point of a surface. Points of one place and different labels lie along a seam: what is on either side
/// moves together, but stays apart.
struct SurfacePoint {
    float x, y, z;
    unsigned label;
};

struct ReductionLimits {
    float maxError = 10000;   ///< how far the surface may move, as a part of its extent
    bool keepBorders = false; ///< open borders stay as they are
};

/// Draws edges together, the least visible first, until about `target` triangles are left; more when there is
/// nothing more to draw together. Triangles are three corners each, and keep their order and their winding.
Array<unsigned> collapseEdges(const Array<unsigned>& corners, const Array<SurfacePoint>& points,
                              std::size_t target, const ReductionLimits& limits);

/// Puts together what lies close, connected or not, until no more than `target` triangles are left. Coarser,
/// but it always gets there. Labels don't count.
Array<unsigned> clusterPoints(const Array<unsigned>& corners, const Array<SurfacePoint>& points,
                              std::size_t target, const ReductionLimits& limits);

} // namespace Jt
