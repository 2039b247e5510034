#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIText;

/// A text that goes with a dimension.
class QUILL_API VorPMIDimensionText : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIDimensionText, VorPMIDIMENSIONTEXT)

    VOR_PROPERTY(Position, VorPMIDimensionPlacement)
    VOR_MEMBER(Text, VorPMIText)
};
