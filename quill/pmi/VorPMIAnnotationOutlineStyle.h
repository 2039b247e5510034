#pragma once

#include <quill/pmi/VorPMIMember.h>

/// The look of one side of an outline.
class QUILL_API VorPMIAnnotationOutlineStyle : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIAnnotationOutlineStyle, VorPMIANNOTATIONOUTLINESTYLE)
};
