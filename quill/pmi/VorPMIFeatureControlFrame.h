#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A geometric tolerance.
class QUILL_API VorPMIFeatureControlFrame : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIFeatureControlFrame, VorPMIFEATURECONTROLFRAME)
};
