#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

/// Stands for a primitive of a file that couldn't be read: faces without geometry.
class QUILL_API VorAdvPrimNullDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimNullDef, VorADVPRIMNULLDEF)

    int getInternals(int& nFaces) const;
};
