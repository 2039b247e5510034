#pragma once

#include <quill/xt/VorXTSurface.h>

/// A plane with the normal `axis`; u runs along `reference`.
class QUILL_API VorXTPlane : public VorXTSurface {
    VOR_CLASS(VorXTPlane, VorXTPLANE)
    VOR_XT_EQUALITY(VorXTPlane)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, int& error) const;
};
