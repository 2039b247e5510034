#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A size given by limits and fits.
class QUILL_API VorPMIFitDesignation : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIFitDesignation, VorPMIFITDESIGNATION)
};
