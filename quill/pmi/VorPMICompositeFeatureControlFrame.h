#pragma once

#include <quill/pmi/VorPMIVisualEntity.h>

/// Several feature control frames shown as one.
class QUILL_API VorPMICompositeFeatureControlFrame : public VorPMIVisualEntity {
  public:
    VOR_PMI_HANDLE(VorPMICompositeFeatureControlFrame, VorPMICOMPOSITEFEATURECONTROLFRAME)
};
