#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// Free text.
class QUILL_API VorPMINote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMINote, VorPMINOTE)
};
