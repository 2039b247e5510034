#pragma once

#include <quill/pmi/VorPMIDimension.h>

/// A dimension made of parameter dimensions, as for a hole.
class QUILL_API VorPMICalloutDimension : public VorPMIDimension {
  public:
    VOR_PMI_HANDLE(VorPMICalloutDimension, VorPMICALLOUTDIMENSION)
};
