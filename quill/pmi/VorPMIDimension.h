#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A measured value with its tolerances.
class QUILL_API VorPMIDimension : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIDimension, VorPMIDIMENSION)
};
