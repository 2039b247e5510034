#pragma once

#include <quill/pmi/VorPMIFolder.h>

/// A group of PMI and geometry that belong together.
class QUILL_API VorPMIDesignGroup : public VorPMIFolder {
  public:
    VOR_PMI_HANDLE(VorPMIDesignGroup, VorPMIDESIGNGROUP)
};
