#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// The zone of a sphere between two latitudes. A set takes it only when they rise, from -pi / 2 at the least
/// to pi / 2 at the most.
class QUILL_API VorAdvPrimSphereDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimSphereDef, VorADVPRIMSPHEREDEF)

    int setRadius(double radius);
    int setStartAngle(double startAngle);
    int setEndAngle(double endAngle);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius, double& startAngle,
                     double& endAngle, int& capped) const;
};
