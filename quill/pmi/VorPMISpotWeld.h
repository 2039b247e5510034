#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A weld at one position.
class QUILL_API VorPMISpotWeld : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMISpotWeld, VorPMISPOTWELD)
};
