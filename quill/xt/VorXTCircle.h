/*
 * Reads a circle back as a centre, two directions and a radius; units apply to the centre and
 * radius, not to the directions.
 */
#pragma once

#include <quill/xt/VorXTCurve.h>

/// A circle about `axis` that starts towards `reference`.
class QUILL_API VorXTCircle : public VorXTCurve {
    VOR_CLASS(VorXTCircle, VorXTCIRCLE)
    VOR_XT_EQUALITY(VorXTCircle)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, double& radius,
                     int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& radius, int& error) const;
};
