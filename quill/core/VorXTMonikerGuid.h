#pragma once

#include <quill/core/VorGuid.h>

/// The lasting name of a piece of geometry, with the application that gave it.
class QUILL_API VorXTMonikerGuid : public VorGuid {
  public:
    VOR_CLASS_TYPE(VorXTMonikerGuid, VorXTMONIKERGUID)

    VorXTMonikerGuid(const VorXTMonikerGuid& other) : VorGuid(other) {}
    VorXTMonikerGuid& operator=(const VorXTMonikerGuid&) { return *this; }

    int setAppName(const VorString& appName);
    int getAppName(VorString& appName) const; ///< 0 when there is none

  protected:
    using VorGuid::VorGuid;
    ~VorXTMonikerGuid() override = default;
    friend class _VorGuidManagerImpl;
};
