#pragma once

#include <quill/JtBrep/primitives/AnalyticPrimitive.h>

// Primitives whose faces are all plane.

namespace Jt {

/// Two parallel rectangles and the four sides between them: a block, a frustum or a slanted prism. Faces 0 to
/// 3 are the sides, 4 is the base and 5 the top.
template <class T> class GeneralBoxPrimitive;
template <> class GeneralBoxPrimitive<double> final : public AnalyticPrimitive {
  public:
    const JtVec3d topOrigin; ///< from the origin to the top's first corner, along the axes of the model
    const double xBaseSize, yBaseSize, xTopSize, yTopSize;

    GeneralBoxPrimitive(const PrimFrame& frame, double topX, double topY, double topZ, double xBaseSize,
                        double yBaseSize, double xTopSize, double yTopSize, bool capped);
    PrimValues values() const override {
        return {topOrigin[0], topOrigin[1], topOrigin[2], xBaseSize, yBaseSize, xTopSize, yTopSize};
    }
    JtVec3d corner(unsigned index) const; ///< 0 to 3 around the base, 4 to 7 around the top

    JtBox3d boundingBox() const override;
    double area() const override;
    /// The normals of slanted sides are shorter than 1.
    void tessellate(double, double, PrimTessWorkspace&, PrimTessMesh& mesh) const override;
    SharedPtr<Surface<double>> faceSurface(unsigned face) const override;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const override;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const override;

  private:
    PrimFrame faceFrame(unsigned face) const;
};

/// What disk and ring share: a sheet in the frame's plane. Loop and edge 0 are the outer circle.
class CircularSheet : public AnalyticPrimitive {
  public:
    const double outerRadius, innerRadius; ///< a disk's inner one is 0

    PrimValues values() const final { return {outerRadius, innerRadius}; }

    JtBox3d boundingBox() const final { return blockBox(frame, outerRadius, 0, 0); }
    double area() const final { return halfTurn * (outerRadius * outerRadius - innerRadius * innerRadius); }
    void tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                    PrimTessMesh& mesh) const final;
    void intersectRay(const PrimRay& ray, PrimRayHit& hit) const final;
    SharedPtr<Surface<double>> faceSurface(unsigned face) const final;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const final;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const final;

  protected:
    CircularSheet(PrimKind kind, const PrimFrame& frame, double outer, double inner, bool sound)
        : AnalyticPrimitive(kind, frame, false, sound), outerRadius(outer), innerRadius(inner) {}

  private:
    double radiusOf(unsigned edge) const { return edge ? innerRadius : outerRadius; }
};

template <class T> class DiskPrimitive;
template <> class DiskPrimitive<double> final : public CircularSheet {
  public:
    DiskPrimitive(const PrimFrame& frame, double radius)
        : CircularSheet(PrimKind::disk, frame, radius, 0, radius > 0) {}
};

template <class T> class RingPrimitive;
template <> class RingPrimitive<double> final : public CircularSheet {
  public:
    RingPrimitive(const PrimFrame& frame, double outer, double inner)
        : CircularSheet(PrimKind::ring, frame, outer, inner, outer > inner && inner > 0) {}
};

} // namespace Jt
