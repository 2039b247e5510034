#pragma once

#include <quill/xt/VorXTEntity.h>

class VorXTMonikerGuid;

/// A lasting name of a face: a number within the name space of a GUID.
class QUILL_API VorXTEntityMoniker : public VorXTEntity {
    VOR_CLASS(VorXTEntityMoniker, VorXTENTITYMONIKER)

    /// The GUID is the manager's, and null once the library has stopped.
    int getInternals(int& entityId, VorXTMonikerGuid*& guid) const;
};
