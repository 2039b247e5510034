#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A tube that is bent about z, from x towards y.
class QUILL_API VorAdvPrimTorusDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimTorusDef, VorADVPRIMTORUSDEF)

    int setMajRadius(double majRadius, double minRadius); ///< of the bend, and the smaller one of the tube
    int setAngle(double angle);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& majRadius, double& minRadius,
                     double& angle, int& capped) const;
};
