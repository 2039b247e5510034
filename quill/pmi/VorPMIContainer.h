#pragma once

#include <quill/pmi/VorPMIDesignGroup.h>

/// A named collection of PMI.
class QUILL_API VorPMIContainer : public VorPMIDesignGroup {
  public:
    VOR_PMI_HANDLE(VorPMIContainer, VorPMICONTAINER)
};
