/*
 * Read access to a curve without ends, as a location and a direction, with the units named or left
 * out.
 */
#pragma once

#include <quill/xt/VorXTCurve.h>

/// A straight line without ends.
class QUILL_API VorXTLine : public VorXTCurve {
    VOR_CLASS(VorXTLine, VorXTLINE)
    VOR_XT_EQUALITY(VorXTLine)

    int getInternals(VorUnits units, double*& location, double*& direction, int& error) const;
    int getInternals(double*& location, double*& direction, int& error) const;
};
