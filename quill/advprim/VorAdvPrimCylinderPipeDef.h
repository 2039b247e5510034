/*
 * Declares the calls that change and read a pipe's radii, height and capping; both radii go in
 * through one call, so neither is set alone.
 */
#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A straight pipe along z, standing on the origin.
class QUILL_API VorAdvPrimCylinderPipeDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimCylinderPipeDef, VorADVPRIMCYLINDERPIPEDEF)

    int setOuterRadius(double outerRadius, double innerRadius);
    int setHeight(double height);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& outerRadius,
                     double& innerRadius, double& height, int& capped) const;
};
