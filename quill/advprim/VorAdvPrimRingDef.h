#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A flat ring about the origin that faces z.
class QUILL_API VorAdvPrimRingDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimRingDef, VorADVPRIMRINGDEF)

    int setOuterRadius(double outerRadius, double innerRadius);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& outerRadius,
                     double& innerRadius) const;
};
