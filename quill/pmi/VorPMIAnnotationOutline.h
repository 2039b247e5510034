#pragma once

#include <quill/pmi/VorPMIMember.h>

/// The frame around an annotation, a text or a part of a table.
class QUILL_API VorPMIAnnotationOutline : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIAnnotationOutline, VorPMIANNOTATIONOUTLINE)
};
