#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIEdgeConditionDirection;

/// The state that an edge is to be left in.
class QUILL_API VorPMIEdgeCondition : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIEdgeCondition, VorPMIEDGECONDITION)

    VOR_PROPERTY(AllAround, int)

    // Limits for each direction, or one for both
    VOR_MEMBER(Horizontal, VorPMIEdgeConditionDirection)
    VOR_MEMBER(Vertical, VorPMIEdgeConditionDirection)
    VOR_MEMBER(VerticalHorizontal, VorPMIEdgeConditionDirection)
};
