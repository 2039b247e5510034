/*
 * Read access to a sphere: a location, the two directions that orient it, and the radius, with the
 * units named or left out.
 */
#pragma once

#include <quill/xt/VorXTSurface.h>

/// A sphere with its poles on `axis`.
class QUILL_API VorXTSphere : public VorXTSurface {
    VOR_CLASS(VorXTSphere, VorXTSPHERE)
    VOR_XT_EQUALITY(VorXTSphere)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, double& radius,
                     int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& radius, int& error) const;
};
