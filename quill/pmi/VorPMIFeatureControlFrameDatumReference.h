#pragma once

#include <quill/pmi/VorPMIMember.h>

/// One datum of a datum group.
class QUILL_API VorPMIFeatureControlFrameDatumReference : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameDatumReference, VorPMIFEATURECONTROLFRAMEDATUMREFERENCE)
};
