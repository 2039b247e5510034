#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A centerline or centre mark.
class QUILL_API VorPMICenterline : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICenterline, VorPMICENTERLINE)

    VOR_PROPERTY(CenterlineType, VorPMICenterlineType)                     ///< a centre mark by default
    VOR_PROPERTY(CircularCenterlineMethod, VorPMICircularCenterlineMethod) ///< by points by default
    VOR_PROPERTY(DisplayOption, VorPMICenterlineDisplay)
    VOR_PROPERTY(FullCircle, int)
    VOR_PROPERTY(IndividualExtensions, int)
    VOR_POINT(Center)
    VOR_PROPERTY(Angle, double)
    VOR_PROPERTY(CentercrossSize, double)
    VOR_PROPERTY(Overrun, double)
    VOR_PROPERTY(ShortDash, double)
    VOR_WIDTH(Width)

    // The points that it runs through
    int addPosition(double x, double y, double z, VorPMIPropertyVisibility visibility);
    int numPosition(int& number) const;
    VOR_ITEM_POINT(Position)
};
