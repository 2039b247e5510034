#pragma once

#include <quill/xt/VorXTSurface.h>

class VorXTCurve;

/// A curve, moved along a direction. Its normal is the cross product: along the curve, that direction.
class QUILL_API VorXTSwept : public VorXTSurface {
    VOR_CLASS(VorXTSwept, VorXTSWEPT)
    VOR_XT_EQUALITY(VorXTSwept)

    int getInternals(VorXTCurve*& curve, double*& direction, int& error) const;
};
