#pragma once

#include <quill/JtBrep/UlpBrep.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <optional>

namespace Jt {

/// Faces as a modeller has them, with all that a modeller may leave out: seams of closed surfaces, coedges at
/// poles, curves in the parameter plane, curves of edges, vertices. The geometry is shared and never changed.
struct TrimmedBody {
    using Index = std::uint32_t;
    static constexpr Index none = 0xFFFFFFFF;
    /// From one parameter of a curve to another; it runs against the curve when the second is the smaller.
    /// Without one, the curve's whole range is meant. That of a line, circle or ellipse may lie anywhere.
    using Stretch = std::optional<std::array<double, 2>>;

    struct Edge {
        SharedPtr<const XYZCurve<double>> curve; ///< may be missing where the coedges have theirs
        Stretch stretch;                         ///< from the start of the edge to its end
        Index start = none, end = none;          ///< points
    };
    struct Coedge {
        Index edge = none;
        bool reversed = false;                  ///< against its edge
        SharedPtr<const UVCurve<double>> curve; ///< found from the edge's when missing
        Stretch stretch;                        ///< from the start of the coedge to its end
    };
    enum class LoopKind { Unknown, Outer, Hole }; ///< a face may have several outer loops when they say so
    struct Loop {
        std::vector<Coedge> coedges; ///< a loop without any says nothing
        LoopKind kind = LoopKind::Unknown;
    };
    struct Face {
        /// One of the library's classes. Planes, cylinders, cones, spheres and tori, and lines and circles as
        /// profiles, need no fitting range; that of a torus which crosses its axis tells which part is meant,
        /// and the profile of a spun surface ends where it meets the axis. NURBS are clamped; they count as
        /// periodic where opposite sides meet but for a small gap, and a side may be a tiny ring in place of
        /// a point. What is meant to be open there has edges.
        SharedPtr<const Surface<double>> surface;
        bool reversed = false;   ///< its normal against the surface's
        std::vector<Loop> loops; ///< in any order; none: all of a bounded surface
    };

    std::vector<Face> faces;
    std::vector<Edge> edges;
    std::vector<JtVec3d> points;
    /// Where it takes the direction of a loop to tell on which side the face lies: it lies on the left, seen
    /// from the face's normal when this is set, else from the surface's.
    bool loopsFollowFaceNormal = false;
};

/// The box of what the faces cover of their surfaces. Those without geometry are left out.
JtBox3d boxOf(const TrimmedBody& body);

/// The form that the tessellator needs, with lengths multiplied by `scale`. Raises nothing for a face that
/// can't be converted: it is left out, which `sourceFaces` and facesLeftOut() tell. Free-form geometry gets
/// simpler where no point moves farther than the tolerance, a length of the body, nor than suits a slim face.
SharedPtr<UlpBrep<float>> toUlpBrep(const TrimmedBody& body, double scale = 1, double tolerance = 0);

/// Meshes a converted body: face group i gets face i of the source. Answers the faces that got no triangles,
/// by rising number. Without a number of threads it takes as many as it may.
std::vector<std::uint32_t> tessellateBody(const SharedPtr<UlpBrep<float>>& body,
                                          const JtBrepTessParams& params, const SharedPtr<JtTopoMesh>& mesh,
                                          int threads = 0);

} // namespace Jt
