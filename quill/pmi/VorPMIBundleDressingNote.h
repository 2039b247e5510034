#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A note on a bundle of wires or its dressing.
class QUILL_API VorPMIBundleDressingNote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIBundleDressingNote, VorPMIBUNDLEDRESSINGNOTE)
};
