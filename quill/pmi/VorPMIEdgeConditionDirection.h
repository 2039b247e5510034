#pragma once

#include <quill/pmi/VorPMIMember.h>

/// The limits of an edge condition in one direction.
class QUILL_API VorPMIEdgeConditionDirection : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIEdgeConditionDirection, VorPMIEDGECONDITIONDIRECTION)
};
