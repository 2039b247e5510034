#pragma once

#include <quill/xt/VorXTGeometry.h>

/// What all surfaces can do. Parameters are never scaled: they count metres and radians.
class QUILL_API VorXTSurface : public VorXTGeometry {
    VOR_CLASS(VorXTSurface, VorXTSURFACE)
    VOR_XT_EQUALITY(VorXTSurface)

    struct NurbsConversionOptions {
        double dTolerance = 1e-5; ///< in the session's units
        bool bHaveUVBox = true;   ///< not looked at: the box always counts
        bool bForceCubic = false;
        bool bForceNonRational = false;
        ContinuityType nRequiredSurfContinuity = G1;
    };

    int getUVBox(double& dU1, double& dV1, double& dU2, double& dV2, int& nError) const;
    /// The surface as VorXTBSurf gives its values, in the session's units. A mesh has no such form.
    int getNurbsRepresentation(double dU1, double dV1, double dU2, double dV2,
                               const NurbsConversionOptions& NurbsOpts, int& uDegree, int& vDegree,
                               int& uNumCtlPts, int& vNumCtlPts, int& dimension, bool& isRational,
                               double*& uvCtlPts, int& uNumKnots, int& vNumKnots, int*& uKnotMult,
                               int*& vKnotMult, double*& uKnots, double*& vKnots, bool& uIsPeriodic,
                               bool& vIsPeriodic, bool& uIsClosed, bool& vIsClosed, int& nError) const;

    /// 1 B-surface, 2 plane, 3 cylinder, 4 cone, 5 sphere, 6 torus, 7 offset, 8 swept, 9 spun, 10 blend, 11
    /// mesh.
    int getXTType() const;
    void setXTType(int code);
};
