#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A point at which a part is to be measured.
class QUILL_API VorPMIMeasurementPoint : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIMeasurementPoint, VorPMIMEASUREMENTPOINT)

    VOR_POINT(CoordinationDirection)
    VOR_PROPERTY(DisplayType, VorPMIDisplayType)
    VOR_PROPERTY(Level, VorString)
    VOR_POINT(MeasurementDirection)
    VOR_POINT(NormalDirection)
    VOR_POINT(Position)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)

    /// Which kind of the file format the annotation is saved as: 66, 288, 289, 290, 292 or 296.
    int setPMIType(int type, const VorString& name);
};
