#pragma once

#include <quill/advprim/VorAdvPrimAreaBaseDef.h>

class VorEntityList;

/// An area that is pushed along a straight path. The list of getInternals is a new one, the caller's.
class QUILL_API VorAdvPrimExtrudedAreaDef : public VorAdvPrimAreaBaseDef {
    VOR_CLASS(VorAdvPrimExtrudedAreaDef, VorADVPRIMEXTRUDEDAREADEF)

    int setPath(const double path[3]); ///< along the axes of the placement
    int setIsCapped(int capped);
    int getInternals(double origin[3], double xAxis[3], double zAxis[3], double path[3], int& capped,
                     VorEntityList*& loopList) const;
};
