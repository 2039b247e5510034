#pragma once

#include <quill/core/VorFault.h>

class _VorXTFault;

/// A problem of an XT body. States 1010 to 1015 come from the preparation: no body or parts that can't be
/// joined, disjoint, general, several bodies, type not accepted, type unknown. Higher ones are the kernel's.
class QUILL_API VorXTFault : public VorFault {
  public:
    VOR_CLASS_TYPE(VorXTFault, VorXTFAULT)

    VorXTFault(const VorXTFault& other) : VorFault(other) {} ///< an empty fault
    VorXTFault& operator=(const VorXTFault&) { return *this; }

    int getState() const;

  protected:
    friend class _VorXTFault;
    VorXTFault() = default;
    ~VorXTFault() override = default;
};
