#pragma once

#include <quill/pmi/VorPMIFitDesignation.h>

/// A fit designation made of parameter fit designations.
class QUILL_API VorPMICalloutFitDesignation : public VorPMIFitDesignation {
  public:
    VOR_PMI_HANDLE(VorPMICalloutFitDesignation, VorPMICALLOUTFITDESIGNATION)
};
