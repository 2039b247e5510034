#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

/// PMI that can point at other things and carry a finished picture of itself.
class QUILL_API VorPMIVisualEntity : public VorPMIGenericEntity {
  public:
    VOR_PMI_HANDLE(VorPMIVisualEntity, VorPMIVISUALENTITY)
};
