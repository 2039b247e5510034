#pragma once

#include <quill/pmi/VorPMIFitDesignation.h>

/// One fit of a callout fit designation.
class QUILL_API VorPMIParameterFitDesignation : public VorPMIFitDesignation {
  public:
    VOR_PMI_HANDLE(VorPMIParameterFitDesignation, VorPMIPARAMETERFITDESIGNATION)

    VOR_PROPERTY(Parameter, VorPMIParameterType)
};
