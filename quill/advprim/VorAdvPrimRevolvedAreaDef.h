#pragma once

#include <quill/advprim/VorAdvPrimAreaBaseDef.h>

class VorEntityList;

/// An area that is turned about an axis, which is given in the coordinates of the placement.
class QUILL_API VorAdvPrimRevolvedAreaDef : public VorAdvPrimAreaBaseDef {
    VOR_CLASS(VorAdvPrimRevolvedAreaDef, VorADVPRIMREVOLVEDAREADEF)

    int setRevolvingPoint(const double revPoint[3]);
    int setRevolvingDir(const double revDir[3]); ///< only a unit vector, within 1e-15
    int setAngle(double angle);                  ///< above 0 and up to 2 pi
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double revPoint[3], double revDir[3],
                     double& angle, int& capped, VorEntityList*& loopList) const; ///< a new list
};
