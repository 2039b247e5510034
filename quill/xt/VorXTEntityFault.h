#pragma once

#include <quill/xt/VorXTFault.h>

/// A problem at certain entities.
class QUILL_API VorXTEntityFault : public VorXTFault {
  public:
    VOR_CLASS_TYPE(VorXTEntityFault, VorXTENTITYFAULT)

    VorXTEntityFault(const VorXTEntityFault& other) : VorXTFault(other) {} ///< an empty fault
    VorXTEntityFault& operator=(const VorXTEntityFault&) { return *this; }

    /// Where the problem is, in metres; the origin when that isn't known.
    int getPoint(double& x, double& y, double& z) const;
    int getPoint(double*& xyz) const; ///< a new array: VorEntityFactory::deleteMemory

  protected:
    friend class _VorXTFault;
    VorXTEntityFault() = default;
    ~VorXTEntityFault() override = default;
};
