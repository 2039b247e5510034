#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The identification of a part.
class QUILL_API VorPMIPartSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIPartSpec, VorPMIPARTSPEC)
};
