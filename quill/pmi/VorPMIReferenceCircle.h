#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A circle to refer to.
class QUILL_API VorPMIReferenceCircle : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceCircle, VorPMIREFERENCECIRCLE)
};
