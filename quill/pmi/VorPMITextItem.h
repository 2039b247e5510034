#pragma once

#include <quill/pmi/VorPMIMember.h>

/// One piece of a text: a string or a symbol with its own look.
class QUILL_API VorPMITextItem : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITextItem, VorPMITEXTITEM)
};
