/*
 * Declares the accessors through which a caller reads and writes a dimension: its value and
 * deviations, how they are formatted and placed, its lines and the texts around it. Single values
 * are properties, richer parts are member objects, and the texts before, above, below or after the
 * value are short lists whose position and text are reached per item. Choices are passed as the
 * numbers of the enums in VorPMIEnums.h, and those don't share one unset value: ToleranceDisplay
 * has -1 for it, InspectionDisplay has 0, and Type has none, so 0 there already means a curve
 * length.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIDimensionGeneralToleranceISO;
// Shared by the value, dual value and style texts, the dual unit symbols and the text of each list
// item below. It stays an incomplete type here, so inline code in this header can't call into it.
class VorPMIText;
// Needed for ToleranceTextFormat alone; the declaration can go if that member does.
class VorPMITextFormat;

/// A measured value with its tolerances.
class QUILL_API VorPMIDimension : public VorPMIAnnotation {
  public:
    // Besides what VOR_CLASS declares, this defaults the copy constructor. Copying ends in the one
    // of VorPMIEntity, which leaves the new object's _impl null, so a copied dimension doesn't
    // share or duplicate the value and tolerances: its getId() and getCadType() answer -1 and its
    // operations fail. Pass dimensions by pointer or reference where the data is needed. A data
    // field added to this class would be copied all the same, and so would differ from everything
    // kept behind _impl.
    VOR_PMI_HANDLE(VorPMIDimension, VorPMIDIMENSION)

    // Value and tolerances
    VOR_PROPERTY(Value, double)
    VOR_PROPERTY(ValueDenominator, int)
    VOR_PROPERTY(UpperDelta, double)
    VOR_PROPERTY(UpperDeltaDenominator, int)
    VOR_PROPERTY(LowerDelta, double)
    VOR_PROPERTY(LowerDeltaDenominator, int)
    VOR_PROPERTY(ToleranceDisplay, VorPMIDimensionToleranceDisplay)
    VOR_PROPERTY(ZeroToleranceDisplay, VorPMIDimensionZeroToleranceDisplay)
    VOR_PROPERTY(ZeroToleranceSign, VorPMIZeroToleranceSign)

    // Kind and classification
    VOR_PROPERTY(Type, VorPMIDimensionType)
    VOR_PROPERTY(Style, VorPMIDimensionStyle)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_PROPERTY(Causality, VorPMIDimensionCausality)
    VOR_PROPERTY(Origin, VorPMIDimensionOrigin)
    VOR_PROPERTY(Basic, int)
    VOR_PROPERTY(IsReference, int)
    VOR_PROPERTY(ReferenceDisplay, VorPMIDimensionReferenceDisplay)
    VOR_PROPERTY(ReferenceContent, VorPMIReferenceContent)
    VOR_PROPERTY(Inspection, int)
    VOR_PROPERTY(InspectionDisplay, VorPMIInspectionDisplay)
    VOR_PROPERTY(Documentation, int)
    VOR_PROPERTY(NotToScale, int)
    VOR_PROPERTY(FeatureOfSize, int)
    VOR_PROPERTY(Manual, int)
    VOR_PROPERTY(MajorAngle, int)
    VOR_PROPERTY(Projected, int)
    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(AllOver, int)
    VOR_PROPERTY(PatternCount, int)

    // Number format
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(TolerancePrecision, int)
    VOR_PROPERTY(Fraction, int)
    VOR_PROPERTY(FractionSize, VorPMIFractionSize)
    VOR_PROPERTY(DimensionLeadingZero, int)
    VOR_PROPERTY(DimensionTrailingZero, int)
    VOR_PROPERTY(ToleranceLeadingZero, int)
    VOR_PROPERTY(ToleranceTrailingZero, int)
    VOR_PROPERTY(AngleFormat, VorPMIAngleFormat)
    VOR_PROPERTY(ToleranceAngleFormat, VorPMIAngleFormat)
    VOR_PROPERTY(AngleNumerator, double)
    VOR_PROPERTY(UnitText, int)

    // Limits, fits and threads
    VOR_PROPERTY(LimitDisplay, VorPMILimitDisplay)
    VOR_PROPERTY(LimitFitOrder, VorPMILimitFitOrder)
    VOR_PROPERTY(LimitFitParentheses, VorPMILimitFitParentheses)
    VOR_PROPERTY(FitGrade, int)
    VOR_PROPERTY(Grade, int)
    VOR_PROPERTY(Deviation, VorString)
    VOR_PROPERTY(PitchDiaDeviation, VorString)
    VOR_PROPERTY(PitchDiaGrade, int)
    VOR_PROPERTY(ThreadClass, int)

    // Dual (second unit) values
    VOR_PROPERTY(DualType, VorPMIDimensionDualType)
    VOR_PROPERTY(DualPrecision, int)
    VOR_PROPERTY(DualTolerancePrecision, int)
    VOR_PROPERTY(DualUnit, VorString)
    VOR_PROPERTY(DualUnits, VorString)
    VOR_PROPERTY(DualUnitText, int)
    VOR_PROPERTY(DualValueDenominator, int)
    VOR_PROPERTY(DualUpperDeltaDenominator, int)
    VOR_PROPERTY(DualLowerDeltaDenominator, int)

    // Placements and orientation
    VOR_PROPERTY(DiameterPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(LinearPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(RadialPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(StatisticalPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(DualPlacement, VorPMIDimensionPlacement)
    VOR_PROPERTY(TextLeaderPosition, VorPMITextLeaderPosition)
    VOR_PROPERTY(TextOrientationType, VorPMITextOrientation)
    VOR_PROPERTY(Alignment, VorPMIFitDesignationAlignment)

    // Dimension and leader lines
    VOR_POINT(Direction)
    VOR_POINT(FoldLocation)
    VOR_PROPERTY(DimensionLineTrim, int)
    VOR_PROPERTY(DimensionLineBetweenArrows, int)
    VOR_PROPERTY(DualDimensionLineCenter, int)
    VOR_PROPERTY(OrdinateBaselineZero, int)
    VOR_PROPERTY(NarrowLeaderAngle, double)
    VOR_PROPERTY(NarrowOffset, double)
    VOR_PROPERTY(SingleSided, int)
    VOR_PROPERTY(SingleSideFirst, int)
    VOR_PROPERTY(SingleSideLength, double)

    // Text spacing
    VOR_PROPERTY(AppendedTextSpaceFactor, double)
    VOR_PROPERTY(ToleranceTextSpaceFactor, double)

    // Marks and members
    VOR_FLAG(FreeState)
    VOR_FLAG(Statistical)
    VOR_MEMBER(GeneralToleranceISO, VorPMIDimensionGeneralToleranceISO)
    VOR_MEMBER(ValueText, VorPMIText)
    VOR_MEMBER(DualValueText, VorPMIText)
    VOR_MEMBER(StyleText, VorPMIText)
    VOR_MEMBER(ToleranceTextFormat, VorPMITextFormat)
    VOR_MEMBERS(DualUnitSymbol, VorPMIText, int)

    // Texts around the value
    VOR_ITEMS(DimensionText, DimensionText) ///< at most 4
    VOR_ITEM_PROPERTY(DimensionTextPosition, VorPMIDimensionPlacement)
    VOR_ITEM_MEMBER(DimensionTextText, VorPMIText)
    VOR_ITEMS(DualDimensionText, DualDimensionText) ///< at most 4
    VOR_ITEM_PROPERTY(DualDimensionTextPosition, VorPMIDimensionPlacement)
    VOR_ITEM_MEMBER(DualDimensionTextText, VorPMIText)
    VOR_ITEMS(ReferenceText, ReferenceText)                            ///< at most 2
    VOR_ITEM_PROPERTY(ReferenceTextPosition, VorPMIDimensionPlacement) ///< before or after
    VOR_ITEM_MEMBER(ReferenceTextText, VorPMIText)
};
