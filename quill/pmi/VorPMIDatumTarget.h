#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A point, line or area that establishes a datum.
class QUILL_API VorPMIDatumTarget : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIDatumTarget, VorPMIDATUMTARGET)
};
