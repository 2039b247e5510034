#pragma once

#include <quill/pmi/VorPMIMember.h>

/// Geometry that belongs to one display area of an annotation.
class QUILL_API VorPMIDisplayAreaGeometryGroup : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIDisplayAreaGeometryGroup, VorPMIDISPLAYAREAGEOMETRYGROUP)
};
