/*
 * Read access to a surface that rests on another one: it gives that underlying surface and the
 * distance, with units named or left out.
 */
#pragma once

#include <quill/xt/VorXTSurface.h>

/// Another surface, moved along its normals.
class QUILL_API VorXTOffset : public VorXTSurface {
    VOR_CLASS(VorXTOffset, VorXTOFFSET)
    VOR_XT_EQUALITY(VorXTOffset)

    int getInternals(VorUnits units, VorXTSurface*& underlyingSurface, double& offsetDistance,
                     int& error) const;
    int getInternals(VorXTSurface*& underlyingSurface, double& offsetDistance, int& error) const;
};
