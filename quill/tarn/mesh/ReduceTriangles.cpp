/*
 * Shrinks triangle lists with meshoptimizer, either by collapsing edges or by clustering points.
 * Both ways return a new index array over the same points and leave their input as it was.
 */
#include <quill/tarn/mesh/ReduceTriangles.h>

#include <meshoptimizer.h>

namespace Jt {

Array<unsigned> collapseEdges(const Array<unsigned>& corners, const Array<SurfacePoint>& points,
                              std::size_t target, const ReductionLimits& limits) {
    Array<unsigned> kept(corners.size());
    // Leaves before points.data() is dereferenced below.
    if (kept.empty()) return kept;
    // The target is in triangles, the library counts indices: 100 triangles ask for 300, capped at
    // what there is. The buffer starts at full input size and is cut to the count returned.
    kept.resize(meshopt_simplify(kept.data(), corners.data(), corners.size(), &points.data()->x,
                                 points.size(), sizeof(SurfacePoint), std::min(3 * target, corners.size()),
                                 limits.maxError, limits.keepBorders ? meshopt_SimplifyLockBorder : 0,
                                 nullptr));
    return kept;
}

Array<unsigned> clusterPoints(const Array<unsigned>& corners, const Array<SurfacePoint>& points,
                              std::size_t target, const ReductionLimits& limits) {
    Array<unsigned> kept(corners.size());
    if (kept.empty()) return kept;
    kept.resize(meshopt_simplifySloppy(kept.data(), corners.data(), corners.size(), &points.data()->x,
                                       points.size(), sizeof(SurfacePoint),
                                       std::min(3 * target, corners.size()), limits.maxError, nullptr));
    return kept;
}

} // namespace Jt
