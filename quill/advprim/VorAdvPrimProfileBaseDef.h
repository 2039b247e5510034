#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

class VorAdvPrimProfile;

/// A definition with an open profile in the plane of x and y. It holds the profile itself, so that later
/// changes to it count. A set takes it once it has one.
class QUILL_API VorAdvPrimProfileBaseDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimProfileBaseDef, VorADVPRIMPROFILEBASEDEF)

    int setProfile(VorAdvPrimProfile* profile); ///< refuses a closed one
};
