#pragma once

#include <quill/pmi/VorPMIMember.h>

/// A plane or direction indicator beside a tolerance compartment.
class QUILL_API VorPMIFeatureControlFrameIndicator : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameIndicator, VorPMIFEATURECONTROLFRAMEINDICATOR)
};
