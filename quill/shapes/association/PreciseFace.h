#pragma once

#include <quill/tarn/base/Vectors.h>

#include <memory>
#include <optional>
#include <vector>

class VorEntity;
class VorFace;

namespace quill {

/// A face of a B-rep or of the kernel as its strips are compared with it: in their units.
class PreciseFace {
  public:
    static std::unique_ptr<PreciseFace> of(const VorFace& face);
    static std::unique_ptr<PreciseFace> ofKernel(int face, double metresAUnit);
    virtual ~PreciseFace() = default;

    /// One use of an edge by a loop of the face.
    struct Edge {
        JtVec3f ends[2];
        float precision[2] = {}, curvePrecision = 0; ///< how far it may be off by its own account
        int loop = 0;
        VorEntity* coedge = nullptr; ///< of a B-rep
        int fin = 0;                 ///< of the kernel
    };

    virtual std::optional<JtBox3f> box() const = 0;
    virtual bool edges(std::vector<Edge>& out) const = 0; ///< without those that have no curve
    virtual std::optional<float> distanceToCurve(const Edge& edge, const JtVec3f& point) const = 0;
    virtual bool corners(std::vector<JtVec3f>& out) const = 0;
};

} // namespace quill
