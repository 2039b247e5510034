/*
 * Models a geometric tolerance as one annotation whose nested parts are reached by number instead
 * of through objects of their own. Values of the whole frame take no index, those of a surrounding
 * text or a tolerance compartment take one, and those of a datum take three coordinates:
 * compartment, group and place in the group. Work therefore goes from the outside in: add a
 * compartment, add a datum to one of its groups, then fill in that datum. The frame also has
 * primary, secondary and tertiary groups as members, beside the datums kept per compartment.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIFeatureControlFrameDatumGroup;
class VorPMIFeatureControlFrameIndicator;
class VorPMIText;

/// A geometric tolerance.
class QUILL_API VorPMIFeatureControlFrame : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIFeatureControlFrame, VorPMIFEATURECONTROLFRAME)

    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(AllOver, int)
    VOR_PROPERTY(AngleFormat, VorPMIAngleFormat)
    VOR_PROPERTY(Characteristic, VorPMIFCFCharacteristic)
    VOR_PROPERTY(DatumOnLeader, VorPMIDatumOnLeader)
    VOR_POINT(Direction)
    VOR_PROPERTY(FCFTextUnderline, VorPMIFCFTextUnderline)
    VOR_PROPERTY(LeadingZero, int)
    VOR_PROPERTY(MaxBonus, int)
    VOR_PROPERTY(MaxBonusPrecision, int)
    VOR_PROPERTY(MaxBonusValue, double)
    VOR_PROPERTY(ProfileType, VorPMIFCFProfileType)
    VOR_PROPERTY(ProfileValue, double)
    VOR_PROPERTY(ProfileValue2, double)
    VOR_PROPERTY(ProjectedBelow, int)
    VOR_PROPERTY(ProjectedPrecision, int)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_PROPERTY(TrailingZero, int)
    VOR_MEMBER(Text, VorPMIText)
    VOR_MEMBER(Primary, VorPMIFeatureControlFrameDatumGroup)
    VOR_MEMBER(Secondary, VorPMIFeatureControlFrameDatumGroup)
    VOR_MEMBER(Tertiary, VorPMIFeatureControlFrameDatumGroup)

    // Texts around the frame
    VOR_ITEMS(FCFText, FCFText) ///< at most 4
    VOR_ITEM_PROPERTY(FCFTextPosition, VorPMIDimensionPlacement)
    VOR_ITEM_MEMBER(FCFTextText, VorPMIText)

    // Tolerance compartments
    VOR_ITEMS(ToleranceCompartment, ToleranceCompartment)
    VOR_ITEM_PROPERTY(ToleranceCompartmentValue, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentProjectedValue, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentPrecision, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentModifier, VorPMIFCFModifier)
    VOR_ITEM_PROPERTY(ToleranceCompartmentZoneShape, VorPMIFCFZoneShape)
    VOR_ITEM_PROPERTY(ToleranceCompartmentProjected, int)
    VOR_ITEM_POINT(ToleranceCompartmentProjectionVector)
    VOR_ITEM_PROPERTY(ToleranceCompartmentTangentPlane, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMaxBonus, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMaxBonusValue, double)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMaxBonusValueString, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentUnitBasis, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentUnitBasisValue, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentCommonZone, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentPrefix, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentSuffix, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentUnequal, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentUnequalValue, VorString)
    VOR_ITEM_PROPERTY(ToleranceCompartmentUnequalDisplay, VorPMIFCFUnequalDisplay)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMinimaxFeature, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentLeastSquaresFeature, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMinimumCircumscribedFeature, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentMaximumInscribedFeature, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentDerivedFeature, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentDynamicProfile, int)
    VOR_ITEM_PROPERTY(ToleranceCompartmentReciprocityRequirement, int)
    VOR_ITEM_FLAG(ToleranceCompartmentFreeState)
    VOR_ITEM_FLAG(ToleranceCompartmentStatistical)

    // Rich texts in the place of four plain values: each is refused while its counterpart is set.
    VOR_ITEM_MEMBER(ToleranceCompartmentTextPrefix, VorPMIText)
    VOR_ITEM_MEMBER(ToleranceCompartmentTextSuffix, VorPMIText)
    VOR_ITEM_MEMBER(ToleranceCompartmentTextUnitBasisValue, VorPMIText)
    VOR_ITEM_MEMBER(ToleranceCompartmentTextMaxBonusValue, VorPMIText)

    // Indicators before and after a compartment
    VOR_ITEM_MEMBERS(ToleranceCompartmentBeforeIndicator, VorPMIFeatureControlFrameIndicator)
    VOR_ITEM_MEMBERS(ToleranceCompartmentAfterIndicator, VorPMIFeatureControlFrameIndicator)

    // The datums of a compartment, in three groups. A datum has a label or a text label, never both.
    int addToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg);
    // Counts one group of one compartment, and the count comes back in `number`, apart from the
    // int result. With two datums in one group and one in another, the calls give 2 and 1; there
    // is no call for the sum of 3.
    int numToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg, int& number) const;
    // Takes all three coordinates, since the same `datumItem` occurs again in other groups and
    // compartments. Don't keep a text label obtained from the datum beyond this call: a member
    // pointer is good only until that child is unset.
    int unsetToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg, int datumItem);
    // The parameter list stands in its own parentheses so that the preprocessor takes it as one
    // macro argument; without them its commas would split it into three. The extended text further
    // down leaves out `datumItem`, because it belongs to the group and not to one datum. To change
    // a datum from a plain label to a text label, unset the plain one first.
    VOR_PROPERTY_AT((int tc, VorPMIFCFDatumGroup dg, int datumItem), ToleranceCompartmentDatumLabel,
                    VorString)
    VOR_PROPERTY_AT((int tc, VorPMIFCFDatumGroup dg, int datumItem), ToleranceCompartmentDatumModifier,
                    VorPMIFCFModifier)
    VOR_PROPERTY_AT((int tc, VorPMIFCFDatumGroup dg, int datumItem), ToleranceCompartmentDatumProjected, int)
    VOR_FLAG_AT((int tc, VorPMIFCFDatumGroup dg, int datumItem), ToleranceCompartmentDatumFreeState)
    VOR_MEMBER_AT((int tc, VorPMIFCFDatumGroup dg, int datumItem), ToleranceCompartmentDatumTextLabel,
                  VorPMIText)
    VOR_MEMBER_AT((int tc, VorPMIFCFDatumGroup dg), ToleranceCompartmentExtendedText, VorPMIText)

    /// The one link from a datum to the symbol that names it. `dstType` is that of such a symbol, 34.
    int setToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int dstId,
                                              int dstType, const VorString& path, int reason);
    // The four outputs have the order of the setter's last four arguments, so a link read from one
    // datum can be handed to the setter for another as it is.
    int getToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int& dstId,
                                              int& dstType, VorString& path, int& reason) const;
    // The same link without its reason. The compiler picks the overload by the number of
    // arguments, six here against seven above.
    int getToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int& dstId,
                                              int& dstType, VorString& path) const;
    // A datum has at most one link, so the three coordinates are enough to name it. The label is a
    // property apart from the link, with calls of its own.
    int unsetToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem);
};
