#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A note on a bundle of wires or its dressing.
class QUILL_API VorPMIBundleDressingNote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIBundleDressingNote, VorPMIBUNDLEDRESSINGNOTE)

    VOR_PROPERTY(Type, VorPMIBundleDressingType) ///< validate() asks for it
    VOR_VALUES(AttributeName, AttributeName, VorString, int)
    VOR_PROPERTY(IncludeLabels, int)
    VOR_PROPERTY(LocationOnCurve, double)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
};
