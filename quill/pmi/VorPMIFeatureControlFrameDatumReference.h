#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIText;

/// One datum of a datum group.
class QUILL_API VorPMIFeatureControlFrameDatumReference : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameDatumReference, VorPMIFEATURECONTROLFRAMEDATUMREFERENCE)

    VOR_PROPERTY(Label, VorString) ///< refused while there is a text label
    VOR_PROPERTY(Modifier, VorPMIFCFModifier)
    VOR_PROPERTY(Projected, int)
    VOR_FLAG(FreeState)
    VOR_MEMBER(TextLabel, VorPMIText) ///< refused while there is a label

    /// The entity that the datum names. The getter answers -1 for all numbers when there is none.
    int getReference(int& dstId, int& dstType, VorString& path, int& reason) const;
    int setReference(int dstId, int dstType, const VorString& path, int reason,
                     VorPMIPropertyVisibility visibility);
    int unsetReference();
};
