#pragma once

#include <quill/core/VorString.h>
#include <quill/xt/VorXTEntity.h>

/// A lasting name of a body: an application and its number for the body.
class QUILL_API VorXTBodyMoniker : public VorXTEntity {
    VOR_CLASS(VorXTBodyMoniker, VorXTBODYMONIKER)

    int getInternals(int& bodyId,
                     VorString& appName) const; ///< 0 without an application; no file keeps such a one
};
