#pragma once

#include <quill/xt/VorXTCurve.h>

/// A B-spline curve, with distinct knots and their multiplicities. Rational points are (wx, wy, wz, w). Only
/// points in space are lengths: those of a curve in a parameter plane (dimension 2, or 3 with weights) are
/// never scaled.
class QUILL_API VorXTBCurve : public VorXTCurve {
    VOR_CLASS(VorXTBCurve, VorXTBCURVE)
    VOR_XT_EQUALITY(VorXTBCurve)

    int getInternals(VorUnits units, int& degree, int& numCtlPts, int& dimension, bool& isRational,
                     double*& ctlPts, int& numKnots, int*& knotMult, double*& knots, bool& isPeriodic,
                     bool& isClosed, int& error) const;
    int getInternals(int& degree, int& numCtlPts, int& dimension, bool& isRational, double*& ctlPts,
                     int& numKnots, int*& knotMult, double*& knots, bool& isPeriodic, bool& isClosed,
                     int& error) const;
};
