#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// An axis to refer to.
class QUILL_API VorPMIReferenceAxis : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceAxis, VorPMIREFERENCEAXIS)
};
