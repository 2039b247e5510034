#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A note that shows coordinates.
class QUILL_API VorPMICoordinateNote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICoordinateNote, VorPMICOORDINATENOTE)

    VOR_PROPERTY(Category, VorString)
    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(TextBox, int)

    // Each line of the note: whether it is shown, the texts around it, and a value in place of the measured
    // one
    VOR_PROPERTY(IncludeX, int)
    VOR_PROPERTY(XPrefix, VorString)
    VOR_PROPERTY(XSuffix, VorString)
    VOR_PROPERTY(XOverride, double)

    VOR_PROPERTY(IncludeY, int)
    VOR_PROPERTY(YPrefix, VorString)
    VOR_PROPERTY(YSuffix, VorString)
    VOR_PROPERTY(YOverride, double)

    VOR_PROPERTY(IncludeZ, int)
    VOR_PROPERTY(ZPrefix, VorString)
    VOR_PROPERTY(ZSuffix, VorString)
    VOR_PROPERTY(ZOverride, double)

    VOR_PROPERTY(IncludeI, int)
    VOR_PROPERTY(IPrefix, VorString)
    VOR_PROPERTY(ISuffix, VorString)
    VOR_PROPERTY(IOverride, double)

    VOR_PROPERTY(IncludeJ, int)
    VOR_PROPERTY(JPrefix, VorString)
    VOR_PROPERTY(JSuffix, VorString)
    VOR_PROPERTY(JOverride, double)

    VOR_PROPERTY(IncludeK, int)
    VOR_PROPERTY(KPrefix, VorString)
    VOR_PROPERTY(KSuffix, VorString)
    VOR_PROPERTY(KOverride, double)

    VOR_PROPERTY(IncludeLabel, int)
    VOR_PROPERTY(LabelPrefix, VorString)
    VOR_PROPERTY(LabelSuffix, VorString)

    VOR_PROPERTY(IncludeLevel, int)
    VOR_PROPERTY(LevelPrefix, VorString)
    VOR_PROPERTY(LevelSuffix, VorString)

    // What the coordinates are measured in
    VOR_PROPERTY(CoordinateSystemRef, int) ///< the id of a VorPMICoordinateSystem
    int getCoordinateSystem(double origin[3], double xAxis[3], double zAxis[3]) const;
    int setCoordinateSystem(const double origin[3], const double xAxis[3], const double zAxis[3],
                            VorPMIPropertyVisibility visibility);
    int unsetCoordinateSystem();
};
