#pragma once

#include <quill/xt/VorXTSurface.h>

/// A cone that has `radius` at `location` and widens along `axis`; `halfAngle` is in radians.
class QUILL_API VorXTCone : public VorXTSurface {
    VOR_CLASS(VorXTCone, VorXTCONE)
    VOR_XT_EQUALITY(VorXTCone)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, double& radius,
                     double& halfAngle, int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& radius, double& halfAngle,
                     int& error) const;
};
