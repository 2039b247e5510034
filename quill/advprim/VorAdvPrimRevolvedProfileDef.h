#pragma once

#include <quill/advprim/VorAdvPrimProfileBaseDef.h>

/// The sheet that a profile leaves when it is turned about an axis, which is given in the coordinates of the
/// placement.
class QUILL_API VorAdvPrimRevolvedProfileDef : public VorAdvPrimProfileBaseDef {
    VOR_CLASS(VorAdvPrimRevolvedProfileDef, VorADVPRIMREVOLVEDPROFILEDEF)

    int setRevolvingPoint(const double revPoint[3]);
    int setRevolvingDir(const double revDir[3]); ///< only a unit vector, within 1e-15
    int setAngle(double angle);                  ///< above 0 and up to 2 pi
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double revPoint[3], double revDir[3],
                     double& angle, VorAdvPrimProfile*& profile) const;
};
