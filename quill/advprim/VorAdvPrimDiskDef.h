#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// A flat disk about the origin that faces z.
class QUILL_API VorAdvPrimDiskDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimDiskDef, VorADVPRIMDISKDEF)

    int setRadius(double radius);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius) const;
};
