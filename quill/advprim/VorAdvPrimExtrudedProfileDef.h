#pragma once

#include <quill/advprim/VorAdvPrimProfileBaseDef.h>

/// The sheet that a profile leaves when it is pushed along a straight path.
class QUILL_API VorAdvPrimExtrudedProfileDef : public VorAdvPrimProfileBaseDef {
    VOR_CLASS(VorAdvPrimExtrudedProfileDef, VorADVPRIMEXTRUDEDPROFILEDEF)

    int setPath(const double path[3]); ///< along the axes of the placement
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double path[3],
                     VorAdvPrimProfile*& profile) const;
};
