#pragma once

#include <quill/pmi/VorPMIMember.h>

/// Datum references that act together in a tolerance compartment.
class QUILL_API VorPMIFeatureControlFrameDatumGroup : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameDatumGroup, VorPMIFEATURECONTROLFRAMEDATUMGROUP)
};
