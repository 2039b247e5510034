#pragma once

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/primitives/AecPrimitive.h>

// The surfaces and curves that primitives of several kinds are made of.

namespace Jt {

template <class S, class... Size>
SharedPtr<Surface<double>> makeSurface(const PrimFrame& frame, const UVBox<double>& range, Size... sizes) {
    const auto surface = make<S>(frame.xAxis, frame.zAxis, frame.origin, sizes...);
    surface->range = range;
    return surface;
}

SharedPtr<Surface<double>> makeDiscPlane(const PrimFrame& frame, double radius);
SharedPtr<XYZCurve<double>> makeXYZLine(const JtVec3d& start, const JtVec3d& end);
SharedPtr<XYZCurve<double>> makeXYZCircle(const PrimFrame& frame, double radius, double sweep = fullTurn);
SharedPtr<UVCurve<double>> makeUVLine(const JtVec2d& start, const JtVec2d& end);
SharedPtr<UVCurve<double>> makeUVCircle(double radius, bool counterClockwise); ///< a full one about 0
/// One of the four sides of a range, counter-clockwise from its lowest corner.
SharedPtr<UVCurve<double>> makeUVSide(const UVBox<double>& range, unsigned side);

/// Clears the hit. Raises unless the ray has a unit direction.
void beginPick(const PrimRay& ray, PrimRayHit& hit);
/// Takes a crossing that lies ahead, and before the one in `hit`.
void offerHit(const PrimRay& ray, double t, const JtVec3d& normal, int face, PrimRayHit& hit);
/// Offers the crossing with a flat ring, rims included; with an inner radius of 0 that is a disc.
void intersectDisc(const PrimFrame& frame, double outerRadius, double innerRadius, int face,
                   const PrimRay& ray, PrimRayHit& hit);

/// The real roots of a t^2 + b t + c, the lower one first.
struct QuadraticRoots {
    QuadraticRoots(double a, double b, double c);
    const double* begin() const { return _roots; }
    const double* end() const { return _roots + _count; }

  private:
    double _roots[2] = {};
    int _count = 0;
};

} // namespace Jt
