#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A plane to refer to.
class QUILL_API VorPMIReferencePlane : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferencePlane, VorPMIREFERENCEPLANE)
};
