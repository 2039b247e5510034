#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTPoint;

/// Where edges meet.
class QUILL_API VorXTVertex : public VorXTTopology {
    VOR_CLASS(VorXTVertex, VorXTVERTEX)
    VOR_XT_EQUALITY(VorXTVertex)

    int setPoint(VorXTPoint* point, int& error);
    int getPoint(VorXTPoint*& point, int& error) const;
    int deletePoint(int& error);

    /// How far the vertex may lie off its edges.
    int setPrecision(VorUnits units, double precision, int& error);
    int setPrecision(double precision, int& error);
    int getPrecision(VorUnits units, double& precision, int& error) const;
    int getPrecision(double& precision, int& error) const;
};
