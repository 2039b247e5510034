#pragma once

#include <quill/advprim/VorAdvPrimCurve.h>

/// A free-form curve. It is one once it has a degree from 1 to 16, more control points than that, and knots
/// that never fall and of which the first and the last degree + 1 are equal.
class QUILL_API VorAdvPrimNURBSCurve : public VorAdvPrimCurve {
    VOR_CLASS(VorAdvPrimNURBSCurve, VorADVPRIMNURBSCURVE)

    int setKnots(const double* knots); ///< degree + numCtlPoints + 1 of them
    /// Two numbers a point, or three with a weight: w x, w y, w.
    int setControlPoints(const double* ctlPts, int nCoordsPerPoint);
    /// Release both arrays with VorEntityFactory::deleteMemory. One that was never set is null.
    int getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots, double*& ctlPoints,
                     int& nCoordsPerPoint) const;
};
