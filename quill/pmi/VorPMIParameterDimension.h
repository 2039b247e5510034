#pragma once

#include <quill/pmi/VorPMIDimension.h>

/// One value of a callout dimension.
class QUILL_API VorPMIParameterDimension : public VorPMIDimension {
  public:
    VOR_PMI_HANDLE(VorPMIParameterDimension, VorPMIPARAMETERDIMENSION)

    VOR_PROPERTY(Parameter, VorPMIParameterType)
};
