#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A weld at one position.
class QUILL_API VorPMISpotWeld : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMISpotWeld, VorPMISPOTWELD)

    VOR_POINT(ApproachDirection)
    VOR_POINT(ClampingDirection)
    VOR_PROPERTY(Delta, int)
    VOR_PROPERTY(Diameter, double)
    VOR_PROPERTY(DisplayType, VorPMIDisplayType)
    VOR_PROPERTY(GroupId, VorString)
    VOR_PROPERTY(JointId, VorString)
    VOR_POINT(NormalDirection)
    VOR_POINT(Position)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(Thickness, double)
    VOR_PROPERTY(Thicknesses, int)
    VOR_PROPERTY(Type, VorPMISpotWeldType)
    VOR_MEMBER(ProcessText, VorPMIText)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)

    /// Which kind of the file format the annotation is saved as: 4, 24, 32, 40 or 64.
    int setPMIType(int type, const VorString& name);
};
