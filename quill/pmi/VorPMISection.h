#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

/// A cut through the model.
class QUILL_API VorPMISection : public VorPMIGenericEntity {
  public:
    VOR_PMI_HANDLE(VorPMISection, VorPMISECTION)
};
