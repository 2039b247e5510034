/*
 * Holds a nominal size with its fit, the way both are written, and the course of the dimension
 * line. Hole, shaft and pitch diameter follow one pattern: a deviation, a grade, and a lower and
 * an upper delta. The properties for style, zeros, placement and alignment concern the writing and
 * leave the size itself as it is. Several switches start on, among them the leading and trailing
 * zeros, so code that wants them off has to set them to 0 and can't count on an untouched
 * annotation.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;
// Used for the tolerance alone: the value has a whole text as its member, ValueText, while the
// tolerance has just a format, ToleranceTextFormat.
class VorPMITextFormat;

/// A size given by limits and fits.
class QUILL_API VorPMIFitDesignation : public VorPMIAnnotation {
  public:
    // A fit class is stored in two parts, so split it before setting it: H7 becomes the text "H"
    // in HoleDeviation and the number 7 in HoleGrade. NarrowLeaderAngle is in radians, so its
    // default of 60 degrees reads as about 1.047; passing 60 would mean 60 radians.
    VOR_PMI_HANDLE(VorPMIFitDesignation, VorPMIFITDESIGNATION)

    // The size and its fit classes
    VOR_PROPERTY(Value, double)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(TolerancePrecision, int)
    VOR_PROPERTY(Type, VorPMIDimensionType) ///< radial by default
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_PROPERTY(HoleDeviation, VorString) ///< the "H" of H7
    VOR_PROPERTY(HoleGrade, int)
    VOR_PROPERTY(HoleLowerDelta, double)
    VOR_PROPERTY(HoleUpperDelta, double)
    VOR_PROPERTY(ShaftDeviation, VorString)
    VOR_PROPERTY(ShaftGrade, int)
    VOR_PROPERTY(ShaftLowerDelta, double)
    VOR_PROPERTY(ShaftUpperDelta, double)
    VOR_PROPERTY(PitchDiameterDeviation, VorString)
    VOR_PROPERTY(PitchDiameterGrade, int)
    VOR_PROPERTY(PitchDiameterLowerDelta, double)
    VOR_PROPERTY(PitchDiameterUpperDelta, double)
    VOR_PROPERTY(PatternCount, int)
    VOR_PROPERTY(FeatureOfSize, int)
    VOR_PROPERTY(Manual, int)
    VOR_PROPERTY(IsReference, int)
    VOR_PROPERTY(NotToScale, int)
    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(AllOver, int)
    VOR_PROPERTY(Inspection, int)
    VOR_FLAG(FreeState)
    VOR_FLAG(Statistical)

    // How the text is written
    VOR_PROPERTY(Style, VorPMIDimensionStyle) ///< radial by default
    VOR_PROPERTY(Alignment, VorPMIFitDesignationAlignment)
    VOR_PROPERTY(LimitDisplay, VorPMILimitDisplay)
    VOR_PROPERTY(LimitFitAlignment, VorPMIFitDesignationAlignment)
    VOR_PROPERTY(LimitFitOrder, VorPMILimitFitOrder)
    VOR_PROPERTY(LimitFitParentheses, VorPMILimitFitParentheses)
    VOR_PROPERTY(LimitFitSingleLine, int) ///< on by default
    VOR_PROPERTY(DisplayClearance, int)
    VOR_PROPERTY(DisplayTolerance, int)
    VOR_PROPERTY(HorizontalLine, int) ///< on by default
    VOR_PROPERTY(InspectionDisplay, VorPMIInspectionDisplay)
    VOR_PROPERTY(ReferenceDisplay, VorPMIDimensionReferenceDisplay)
    VOR_PROPERTY(ToleranceDisplay, VorPMIDimensionToleranceDisplay)
    VOR_PROPERTY(ZeroToleranceDisplay, VorPMIDimensionZeroToleranceDisplay)
    VOR_PROPERTY(ValueLeadingZero, int)      ///< on by default
    VOR_PROPERTY(ValueTrailingZero, int)     ///< on by default
    VOR_PROPERTY(ToleranceLeadingZero, int)  ///< on by default
    VOR_PROPERTY(ToleranceTrailingZero, int) ///< on by default
    VOR_PROPERTY(UnitText, int)
    VOR_PROPERTY(DiameterPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(LinearPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(RadialPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(TextOrientationType, VorPMITextOrientation)
    VOR_PROPERTY(TextLeaderPosition, VorPMITextLeaderPosition)
    VOR_MEMBER(ValueText, VorPMIText)
    VOR_MEMBER(ToleranceTextFormat, VorPMITextFormat)

    // Up to four texts around it
    VOR_ITEMS(FitDesignationText, FitDesignationText)
    VOR_ITEM_PROPERTY(FitDesignationTextPosition, VorPMIDimensionPlacement)
    VOR_ITEM_MEMBER(FitDesignationTextText, VorPMIText)

    // The dimension line
    VOR_PROPERTY(Origin, VorPMIDimensionOrigin)
    VOR_POINT(Direction)
    VOR_POINT(FoldLocation)
    VOR_PROPERTY(DimensionLineBetweenArrows, int)
    VOR_PROPERTY(DimensionLineTrim, int)
    VOR_PROPERTY(DimensionLineSplit, VorPMIDimensionLineSplit)
    VOR_PROPERTY(SingleSided, int)
    VOR_PROPERTY(SingleSideFirst, int) ///< on by default
    VOR_PROPERTY(SingleSideLength, double)
    VOR_PROPERTY(NarrowLeaderAngle, double) ///< in radians; 60 degrees by default
    VOR_PROPERTY(NarrowOffset, double)      ///< 0.01 by default
};
