#pragma once

#include <quill/attributes/VorAttrib.h>

/// An attribute that XT data keep themselves.
class QUILL_API VorXTAttrib : public VorAttrib {
    VOR_CLASS(VorXTAttrib, VorXTATTRIB)

    int operator==(const VorXTAttrib& otherAttrib) const;
    int operator!=(const VorXTAttrib& otherAttrib) const { return !(*this == otherAttrib); }
};
