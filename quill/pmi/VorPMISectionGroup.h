#pragma once

#include <quill/pmi/VorPMISection.h>

/// A cut by several planes.
class QUILL_API VorPMISectionGroup : public VorPMISection {
  public:
    VOR_PMI_HANDLE(VorPMISectionGroup, VorPMISECTIONGROUP)
};
