#pragma once

#include <quill/brep/VorNURBSCurve.h>

/// A curve in space.
class QUILL_API VorXYZCurve : public VorNURBSCurve {
    VOR_CLASS(VorXYZCurve, VorXYZCURVE)

    VorCurveType type() const override;
    int setType(VorCurveType type) override;

    int setKnots(const double* knots);
    int setControlPoints(const double* ctlPts, int nCoordsPerPoint); ///< 3, or 4 with weights
    int getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots, double*& ctlPoints,
                     int& nCoordsPerPoint) const;
    /// From now on it counts as running backwards: files and meshes get it so, getInternals as it was set.
    int reverseDirection();

    /// By direction and type; geometry doesn't count.
    int operator==(const VorXYZCurve& otherCurve) const;
    int operator!=(const VorXYZCurve& other) const { return !(*this == other); }
};
