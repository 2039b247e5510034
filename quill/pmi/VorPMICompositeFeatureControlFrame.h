#pragma once

#include <quill/pmi/VorPMIVisualEntity.h>

class VorPMIFeatureControlFrame;

/// Several feature control frames shown as one.
class QUILL_API VorPMICompositeFeatureControlFrame : public VorPMIVisualEntity {
  public:
    VOR_PMI_HANDLE(VorPMICompositeFeatureControlFrame, VorPMICOMPOSITEFEATURECONTROLFRAME)

    /// The entities belong to this one, and live until they are unset.
    int addFeatureControlFrame(VorPMIFeatureControlFrame*& fcf);
    int numFeatureControlFrames(int& number) const;
    int getFeatureControlFrame(int index, VorPMIFeatureControlFrame*& fcf) const;
    int unsetFeatureControlFrame(int index);
};
