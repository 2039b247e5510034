#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A cylinder to refer to.
class QUILL_API VorPMIReferenceCylinder : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceCylinder, VorPMIREFERENCECYLINDER)
};
