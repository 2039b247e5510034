#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A coordinate system to refer to.
class QUILL_API VorPMICoordinateSystem : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMICoordinateSystem, VorPMICOORDINATESYSTEM)
};
