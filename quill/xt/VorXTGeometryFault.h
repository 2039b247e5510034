#pragma once

#include <quill/xt/VorXTFault.h>

/// A problem of a curve or surface. The library reports none so far.
class QUILL_API VorXTGeometryFault : public VorXTFault {
  public:
    VOR_CLASS_TYPE(VorXTGeometryFault, VorXTGEOMETRYFAULT)

    VorXTGeometryFault(const VorXTGeometryFault& other) : VorXTFault(other) {} ///< an empty fault
    VorXTGeometryFault& operator=(const VorXTGeometryFault&) { return *this; }

  protected:
    friend class _VorXTFault;
    VorXTGeometryFault() = default;
    ~VorXTGeometryFault() override = default;
};
