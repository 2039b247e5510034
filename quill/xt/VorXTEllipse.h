/*
 * Reads an ellipse back as a centre, two directions and two radii; `radius2` lies at right angles
 * to both `axis` and `reference`.
 */
#pragma once

#include <quill/xt/VorXTCurve.h>

/// An ellipse about `axis`; `radius1` lies along `reference`.
class QUILL_API VorXTEllipse : public VorXTCurve {
    VOR_CLASS(VorXTEllipse, VorXTELLIPSE)
    VOR_XT_EQUALITY(VorXTEllipse)

    int getInternals(VorUnits units, double*& location, double*& reference, double*& axis, double& radius1,
                     double& radius2, int& error) const;
    int getInternals(double*& location, double*& reference, double*& axis, double& radius1, double& radius2,
                     int& error) const;
};
