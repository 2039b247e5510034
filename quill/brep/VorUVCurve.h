#pragma once

#include <quill/brep/VorNURBSCurve.h>

/// A curve in the parameter plane of a face.
class QUILL_API VorUVCurve : public VorNURBSCurve {
    VOR_CLASS(VorUVCurve, VorUVCURVE)

    VorCurveType type() const override;
    int setType(VorCurveType type) override;

    int setKnots(const double* knots);
    int setControlPoints(const double* ctlPts, int nCoordsPerPoint); ///< 2, or 3 with weights
    int getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots, double*& ctlPoints,
                     int& nCoordsPerPoint) const;

    /// 1 when both have the very same arrays and one type.
    int operator==(const VorUVCurve& otherCurve) const;
    int operator!=(const VorUVCurve& other) const { return !(*this == other); }
};
