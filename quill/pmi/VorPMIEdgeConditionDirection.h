#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// The limits of an edge condition in one direction.
class QUILL_API VorPMIEdgeConditionDirection : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIEdgeConditionDirection, VorPMIEDGECONDITIONDIRECTION)

    VOR_VALUES(Limit, Limit, VorString, unsigned) ///< at most 2
};
