#pragma once

#include <quill/core/VorApi.h>

/// Which library this is.
class QUILL_API VorVersion {
  public:
    static constexpr const char* className = "VorVersion";
    VorVersion& operator=(const VorVersion&) { return *this; }

    static const char* version();
    static const char* build();
    static char status(); ///< 'R' for a release
};
