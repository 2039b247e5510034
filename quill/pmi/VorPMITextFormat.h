#pragma once

#include <quill/pmi/VorPMIMember.h>

/// The look of a text, without the text.
class QUILL_API VorPMITextFormat : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITextFormat, VorPMITEXTFORMAT)
};
