#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// Who is responsible for a product.
class QUILL_API VorPMIOrganisation : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIOrganisation, VorPMIORGANISATION)
};
