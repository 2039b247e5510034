#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// The general ISO tolerance that a dimension follows.
class QUILL_API VorPMIDimensionGeneralToleranceISO : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIDimensionGeneralToleranceISO, VorPMIDIMENSIONGENERALTOLERANCEISO)

    VOR_PROPERTY(ToleranceClass, VorPMIDimensionToleranceClassISO)
};
