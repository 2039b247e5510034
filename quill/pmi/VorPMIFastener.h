#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A bolt, rivet or other fastener at a position.
class QUILL_API VorPMIFastener : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIFastener, VorPMIFASTENER)
};
