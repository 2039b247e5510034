#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A point, line or area that establishes a datum.
class QUILL_API VorPMIDatumTarget : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIDatumTarget, VorPMIDATUMTARGET)

    VOR_PROPERTY(Type, VorPMIDatumTargetType)
    VOR_PROPERTY(AreaShape, VorPMIDatumTargetAreaShape)
    VOR_PROPERTY(Label, VorString)
    VOR_PROPERTY(Index, int)
    VOR_PROPERTY(Size, VorString)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_PROPERTY(Diameter, double)
    VOR_PROPERTY(InnerDiameter, double)
    VOR_PROPERTY(Radius, double)
    VOR_PROPERTY(Length, double)
    VOR_PROPERTY(Width, double)
    VOR_POINT(Point1)
    VOR_POINT(Point2)
    VOR_PROPERTY(Planar, int)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(ShapeTextOutsideSymbol, int)
    VOR_PROPERTY(Terminator, VorPMIDatumTerminator)
    VOR_PROPERTY(TextStubDirection, VorPMIDimensionStubDirection)
    VOR_PROPERTY(TextStubLength, double)
    VOR_PROPERTY(Movable, int)
    VOR_PROPERTY(MovableModifierAngle, double) ///< refused while the next one is set
    /// refused while the modifier has an angle
    VOR_PROPERTY(MovableTargetStubDirection, VorPMIDimensionStubDirection)
    VOR_PROPERTY(MovableTargetStubLength, double)
};
