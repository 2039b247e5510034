#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The state that an edge is to be left in.
class QUILL_API VorPMIEdgeCondition : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIEdgeCondition, VorPMIEDGECONDITION)
};
