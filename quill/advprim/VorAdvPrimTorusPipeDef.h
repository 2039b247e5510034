#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A pipe that is bent about z, from x towards y.
class QUILL_API VorAdvPrimTorusPipeDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimTorusPipeDef, VorADVPRIMTORUSPIPEDEF)

    int setMajRadius(double majRadius, double minOuterRadius, double minInnerRadius);
    int setAngle(double angle);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& majRadius,
                     double& minOuterRadius, double& minInnerRadius, double& angle, int& capped) const;
};
