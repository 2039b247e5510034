/*
 * Read access to one position, given as an array of doubles, with units named or left out.
 */
#pragma once

#include <quill/xt/VorXTGeometry.h>

/// The place of a vertex.
class QUILL_API VorXTPoint : public VorXTGeometry {
    VOR_CLASS(VorXTPoint, VorXTPOINT)
    VOR_XT_EQUALITY(VorXTPoint)

    int getInternals(VorUnits units, double*& position, int& error) const;
    int getInternals(double*& position, int& error) const;
};
