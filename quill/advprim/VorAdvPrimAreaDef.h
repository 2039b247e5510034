#pragma once

#include <quill/advprim/VorAdvPrimAreaBaseDef.h>

class VorEntityList;

/// A flat sheet that faces z. The list of getInternals is a new one, the caller's.
class QUILL_API VorAdvPrimAreaDef : public VorAdvPrimAreaBaseDef {
    VOR_CLASS(VorAdvPrimAreaDef, VorADVPRIMAREADEF)

    int getInternals(double origin[3], double xAxis[3], double zAxis[3], VorEntityList*& loopList) const;
};
