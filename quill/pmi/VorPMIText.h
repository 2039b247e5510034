#pragma once

#include <quill/pmi/VorPMIMember.h>

/// A text of an annotation: its items, and the look that they have unless they say otherwise.
class QUILL_API VorPMIText : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIText, VorPMITEXT)
};
