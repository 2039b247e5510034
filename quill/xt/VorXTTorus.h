/*
 * Read access to a torus: a location, the two directions that orient it, and its major and minor
 * radius, with the units named or left out.
 */
#pragma once

#include <quill/xt/VorXTSurface.h>

/// A ring about `axis`.
class QUILL_API VorXTTorus : public VorXTSurface {
    VOR_CLASS(VorXTTorus, VorXTTORUS)
    VOR_XT_EQUALITY(VorXTTorus)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                     double& majorRadius, double& minorRadius, int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& majorRadius,
                     double& minorRadius, int& error) const;
};
