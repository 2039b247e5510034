#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// The mark at the centre of a circle.
class QUILL_API VorPMICircleCentre : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICircleCentre, VorPMICIRCLECENTRE)

    VOR_POINT(Position)
    VOR_POINT(AxisDirection)
    VOR_POINT(NormalDirection)
    VOR_PROPERTY(Diameter, double)
    VOR_PROPERTY(DiameterOverride, int)
    VOR_PROPERTY(DisplayType, VorPMIDisplayType)
    VOR_PROPERTY(Precision, int)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)
};
