#pragma once

#include <quill/xt/VorXTSurface.h>

/// A cylinder about `axis`; u is the angle from `reference`.
class QUILL_API VorXTCylinder : public VorXTSurface {
    VOR_CLASS(VorXTCylinder, VorXTCYLINDER)
    VOR_XT_EQUALITY(VorXTCylinder)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, double& radius,
                     int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& radius, int& error) const;
};
