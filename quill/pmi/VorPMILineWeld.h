/*
 * Describes a weld symbol by general values for the whole symbol and two sets of properties, one
 * for each side of the joint. The sets match name for name, apart from ArrowSideAboveLine, which
 * has no partner on the other side. A property added to one side will usually need its twin on the
 * other. Texts and their format are members declared by macros, while the surface finish has its
 * own calls to add, get and unset it.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIDimensionText;
// Named only in the hand-written signatures below, as a pointer, so the declaration is enough;
// code that uses the finish itself needs the full class.
class VorPMISurfaceFinish;
class VorPMIText;
class VorPMITextFormat;

/// The symbol of a weld along a joint.
class QUILL_API VorPMILineWeld : public VorPMIAnnotation {
  public:
    // The sizes, groove angles and groove gaps of both sides are texts, whereas LineGap and the
    // two factors are numbers. A caller who wants to calculate with a size has to parse it first.
    VOR_PMI_HANDLE(VorPMILineWeld, VorPMILINEWELD)

    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(Contour, VorPMILineWeldContour)
    VOR_PROPERTY(Delta, int)
    VOR_PROPERTY(FieldSpaceFactor, double)
    VOR_PROPERTY(FieldWeld, int)
    VOR_PROPERTY(FieldWeldDirection, VorPMIFieldWeldDirection)
    VOR_PROPERTY(FieldWeldType, VorPMILineWeldFieldWeld)
    VOR_PROPERTY(Glue, int)
    VOR_PROPERTY(GrooveGapTextStyle, VorPMIGrooveGapTextStyle)
    VOR_PROPERTY(IdentificationBelowReference, int)
    VOR_PROPERTY(IdentificationLine, int)
    VOR_PROPERTY(JisArrowSidePartialPenetrationGrooveWeld, int)
    VOR_PROPERTY(JisOtherSidePartialPenetrationGrooveWeld, int)
    VOR_PROPERTY(JisStaggeredFilletWeld, int)
    VOR_PROPERTY(LineGap, double)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(ReferenceSign, int)
    VOR_PROPERTY(ReferenceSignType, VorPMILineWeldReferenceSign)
    VOR_PROPERTY(Solder, int)
    VOR_PROPERTY(StaggeredWeld, int)
    VOR_PROPERTY(Standard, VorPMILineWeldStandard)
    VOR_PROPERTY(SymbolSizeFactor, double)
    VOR_PROPERTY(Symmetric, int)

    // The arrow side
    VOR_PROPERTY(ArrowSideAboveLine, int)
    VOR_PROPERTY(ArrowSideCompoundLongitudinalSize, VorString)
    VOR_PROPERTY(ArrowSideCompoundMainSize, VorString)
    VOR_PROPERTY(ArrowSideCompoundStaggeredSize, VorString)
    VOR_PROPERTY(ArrowSideCompoundWeld, int)
    VOR_PROPERTY(ArrowSideFinishSymbol, VorPMILineWeldFinishSymbol)
    VOR_PROPERTY(ArrowSideGrooveAngle, VorString)
    VOR_PROPERTY(ArrowSideGrooveGap, VorString)
    VOR_PROPERTY(ArrowSideLongitudinalSize, VorString)
    VOR_PROPERTY(ArrowSideMainSize, VorString)
    VOR_PROPERTY(ArrowSideStaggeredSize, VorString)
    VOR_PROPERTY(ArrowSideSupplementalSymbol, VorPMILineWeldSupplementalSymbol)
    VOR_PROPERTY(ArrowSideSupplementalSymbol2, VorPMILineWeldSupplementalSymbol)
    VOR_PROPERTY(ArrowSideSymbol, VorPMILineWeldSymbol)

    // The other side
    VOR_PROPERTY(OtherSideCompoundLongitudinalSize, VorString)
    VOR_PROPERTY(OtherSideCompoundMainSize, VorString)
    VOR_PROPERTY(OtherSideCompoundStaggeredSize, VorString)
    VOR_PROPERTY(OtherSideCompoundWeld, int)
    VOR_PROPERTY(OtherSideFinishSymbol, VorPMILineWeldFinishSymbol)
    VOR_PROPERTY(OtherSideGrooveAngle, VorString)
    VOR_PROPERTY(OtherSideGrooveGap, VorString)
    VOR_PROPERTY(OtherSideLongitudinalSize, VorString)
    VOR_PROPERTY(OtherSideMainSize, VorString)
    VOR_PROPERTY(OtherSideStaggeredSize, VorString)
    VOR_PROPERTY(OtherSideSupplementalSymbol, VorPMILineWeldSupplementalSymbol)
    VOR_PROPERTY(OtherSideSupplementalSymbol2, VorPMILineWeldSupplementalSymbol)
    VOR_PROPERTY(OtherSideSymbol, VorPMILineWeldSymbol)

    // Members
    VOR_MEMBER(ProcessText, VorPMIText)
    VOR_MEMBER(GrooveGapTextFormat, VorPMITextFormat)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)
    VOR_MEMBERS(LeaderText, VorPMIDimensionText, int) ///< at most 2

    /// The one surface finish that the symbol may incorporate. The weld holds it.
    int addSurfaceFinish(VorPMISurfaceFinish*& finish);
    // The finish comes back through the pointer, apart from the int result. The weld goes on
    // holding it, so the caller doesn't become its owner.
    int getSurfaceFinish(VorPMISurfaceFinish*& finish) const;
    // Needs no index, as there is one finish at most. Don't go on using a pointer from
    // getSurfaceFinish after this, since the weld no longer holds the finish.
    int unsetSurfaceFinish();

    /// Which kind of the file format the annotation is saved as: 8, 16, 17, 18, 20, 33, 34 or 36.
    int setPMIType(int type, const VorString& name);
};
