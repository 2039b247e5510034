#pragma once

#include <quill/pmi/VorPMIMember.h>

/// A text that goes with a dimension.
class QUILL_API VorPMIDimensionText : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIDimensionText, VorPMIDIMENSIONTEXT)
};
