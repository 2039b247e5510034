#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A cone that widens along z from a circle about the origin.
class QUILL_API VorAdvPrimConeDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimConeDef, VorADVPRIMCONEDEF)

    int setRadius(double radius);       ///< of the base; 0 for an apex
    int setSemiAngle(double semiAngle); ///< between the axis and the side, above 0 and below pi / 2
    int setHeight(double height);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius, double& semiAngle,
                     double& height, int& capped) const;
};
