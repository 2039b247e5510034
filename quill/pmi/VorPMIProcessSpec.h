#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The specification of a process.
class QUILL_API VorPMIProcessSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIProcessSpec, VorPMIPROCESSSPEC)
};
