#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// Areas of a surface that other PMI applies to.
class QUILL_API VorPMIRegion : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIRegion, VorPMIREGION)
};
