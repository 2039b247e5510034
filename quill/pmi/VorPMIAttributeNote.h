#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A note that shows the values of attributes.
class QUILL_API VorPMIAttributeNote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIAttributeNote, VorPMIATTRIBUTENOTE)

    VOR_VALUES(AttributeName, AttributeName, VorString, int)
    VOR_PROPERTY(IncludeLabels, int)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
};
