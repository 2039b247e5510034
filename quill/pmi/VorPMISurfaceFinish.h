#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A surface texture symbol.
class QUILL_API VorPMISurfaceFinish : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMISurfaceFinish, VorPMISURFACEFINISH)
};
