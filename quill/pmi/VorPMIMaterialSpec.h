#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The specification of a material.
class QUILL_API VorPMIMaterialSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIMaterialSpec, VorPMIMATERIALSPEC)
};
