#pragma once

#include <quill/brep/VorSurface.h>

/// A B-spline surface, with knots and weights as VorNURBSCurve has them in each direction. Control points run
/// along u first.
class QUILL_API VorNURBSSurface : public VorSurface {
    VOR_CLASS(VorNURBSSurface, VorNURBSSURFACE)

    VorSurfaceType type() const override;
    void setType(VorSurfaceType type) override;

    /// In either order; knots that come first are checked with the points.
    int setKnots(const double* uKnots, const double* vKnots);
    int setControlPoints(const double* ctlPts, int nCoordsPerPoint); ///< 3, or 4 with weights
    /// The caller frees the arrays with VorEntityFactory::deleteMemory.
    int getInternals(int& du, int& dv, int& nKnotsU, int& nKnotsV, int& nu, int& nv, double*& knu,
                     double*& knv, double*& ctlPoints, int& dimension) const;

    /// By type; geometry doesn't count.
    int operator==(const VorNURBSSurface& otherSurface) const;
    int operator!=(const VorNURBSSurface& other) const { return !(*this == other); }
};
