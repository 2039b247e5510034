#pragma once

#include <quill/xt/VorXTCurve.h>

/// A chain of straight pieces; `segments` holds its `numSegments` points.
class QUILL_API VorXTPolyline : public VorXTCurve {
    VOR_CLASS(VorXTPolyline, VorXTPOLYLINE)
    VOR_XT_EQUALITY(VorXTPolyline)

    int getInternals(VorUnits units, int& numSegments, double*& segments, int& closed, double& baseParameter,
                     int& error) const;
    int getInternals(int& numSegments, double*& segments, int& closed, double& baseParameter,
                     int& error) const;
};
