#pragma once

#include <quill/xt/VorXTGeometry.h>

/// What all curves can do. Parameters are never scaled: they count metres and radians.
class QUILL_API VorXTCurve : public VorXTGeometry {
    VOR_CLASS(VorXTCurve, VorXTCURVE)
    VOR_XT_EQUALITY(VorXTCurve)

    struct NurbsConversionOptions {
        double dTolerance = 1e-5;   ///< in the session's units
        bool bHaveInterval = false; ///< whether the interval beside the options counts
        bool bForceCubic = false;
        bool bForceNonRational = false;
        ContinuityType nRequiredCurveContinuity = G1;
    };

    int getInterval(double& dStart, double& dEnd, int& nError) const;
    /// The curve as VorXTBCurve gives its values, in the session's units. A polyline has no such form.
    int getNurbsRepresentation(double pIntervalStart, double pIntervalEnd,
                               const NurbsConversionOptions& NurbsOpts, int& degree, int& numCtlPts,
                               int& dimension, bool& isRational, double*& ctlPts, int& numKnots,
                               int*& knotMult, double*& knots, bool& isPeriodic, bool& isClosed,
                               int& nError) const;

    /// 1 B-curve, 2 line, 3 circle, 4 ellipse, 5 SP-curve, 6 intersection curve, 7 polyline.
    int getXTType() const;
    void setXTType(int code);
};
