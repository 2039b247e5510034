#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A place by which a part is held in position.
class QUILL_API VorPMILocator : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMILocator, VorPMILOCATOR)

    VOR_PROPERTY(SubType, VorPMILocatorSubtype)
    VOR_PROPERTY(Symbol, VorPMILocatorSymbol)
    VOR_PROPERTY(CoordinatePlane, VorPMILocatorCoordinatePlane)
    VOR_PROPERTY(ChangeLevel, VorPMILocatorChangeLevel)
    VOR_PROPERTY(MainHoleType, VorPMILocatorMainHoleType)
    VOR_PROPERTY(MainEdgeType, VorPMILocatorMainEdgeType)
    VOR_PROPERTY(MainSurfaceType, VorPMILocatorMainSurfaceType)
    VOR_PROPERTY(MainRectSlotFreeformType, VorPMILocatorMainRectSlotFreeformType)
    VOR_PROPERTY(FunctionalSubscript, VorString)
    VOR_POINT(HotSpotPosition)
    VOR_POINT(NormalDirection)
    VOR_POINT(PinDirection)
    VOR_POINT(PunchDirection)
    VOR_PROPERTY(Precision, int)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)
    VOR_MEMBER(Note, VorPMIText)
    VOR_MEMBER(PartNumber, VorPMIText)

    /// Which kind of the file format the annotation is saved as: 68 or 280.
    int setPMIType(int type, const VorString& name);
};
