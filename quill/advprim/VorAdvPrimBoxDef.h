#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// Two parallel rectangles and the sides between them. The base has a corner at the origin and reaches along
/// x and y; all sizes are above 0.
class QUILL_API VorAdvPrimBoxDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimBoxDef, VorADVPRIMBOXDEF)

    /// From the origin to the same corner of the top, along the axes of the model.
    int setTopOrigin(const double topOrigin[3]);
    int setXBaseSize(double xBaseSize);
    int setYBaseSize(double yBaseSize);
    int setXTopSize(double xTopSize);
    int setYTopSize(double yTopSize);
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double topOrigin[3],
                     double& xBaseSize, double& yBaseSize, double& xTopSize, double& yTopSize,
                     int& capped) const;
};
