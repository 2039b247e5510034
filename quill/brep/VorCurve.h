#pragma once

#include <quill/shapes/VorGeometry.h>

/// Root of the curves of B-reps.
class QUILL_API VorCurve : public VorGeometry {
    VOR_CLASS(VorCurve, VorCURVE)

    VOR_ENUM_AND(UNKNOWN, VorCurveType, SPLINE, STRAIGHT, CIRCULAR_ARC, ELLIPTIC_ARC, PARABOLIC_ARC,
                 HYPERBOLIC_ARC, COMPOSITE, RATIONAL_SPLINE, DEGENERATE_CURVE)

    /// What the host says that it is. Nothing checks it.
    virtual VorCurveType type() const = 0;
    virtual int setType(VorCurveType type) = 0;
};
