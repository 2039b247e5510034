#pragma once

#include <quill/xt/VorXTSurface.h>

class VorXTCurve;

/// A curve, turned about an axis. Its normal is the cross product: along the curve, along the turn.
class QUILL_API VorXTSpun : public VorXTSurface {
    VOR_CLASS(VorXTSpun, VorXTSPUN)
    VOR_XT_EQUALITY(VorXTSpun)

    int getInternals(VorUnits units, VorXTCurve*& curve, double*& location, double*& axis, int& error) const;
    int getInternals(VorXTCurve*& curve, double*& location, double*& axis, int& error) const;
};
