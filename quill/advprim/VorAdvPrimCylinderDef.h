/*
 * Declares the calls that change and read a cylinder's radius, height and capping, beside the
 * placement calls it inherits from VorAdvPrimDef.
 */
#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A cylinder along z, standing on the origin.
class QUILL_API VorAdvPrimCylinderDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimCylinderDef, VorADVPRIMCYLINDERDEF)

    int setRadius(double radius);
    int setHeight(double height);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius, double& height,
                     int& capped) const;
};
