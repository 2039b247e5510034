#pragma once

#include <quill/xt/VorXTGeometryFault.h>

/// A problem at one point of a curve or surface. The library reports none so far.
class QUILL_API VorXTSinglePointGeometryFault : public VorXTGeometryFault {
  public:
    VOR_CLASS_TYPE(VorXTSinglePointGeometryFault, VorXTSINGLEPOINTGEOMETRYFAULT)

    VorXTSinglePointGeometryFault(const VorXTSinglePointGeometryFault& other)
        : VorXTGeometryFault(other) {} ///< an empty fault
    VorXTSinglePointGeometryFault& operator=(const VorXTSinglePointGeometryFault&) { return *this; }

    /// Where the problem is, in metres; the origin when that isn't known.
    int getPoint(double& x, double& y, double& z) const;
    int getPoint(double*& xyz) const; ///< a new array: VorEntityFactory::deleteMemory

  private:
    friend class _VorXTFault;
    VorXTSinglePointGeometryFault() = default;
    ~VorXTSinglePointGeometryFault() override = default;
};
