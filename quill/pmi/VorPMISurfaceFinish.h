#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A surface texture symbol.
class QUILL_API VorPMISurfaceFinish : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMISurfaceFinish, VorPMISURFACEFINISH)

    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(AllAroundLeader, int)
    VOR_PROPERTY(BottomExtensionLine, int)
    VOR_POINT(Direction)
    VOR_PROPERTY(InvertSymbol, int)
    VOR_PROPERTY(InvertText, int)
    VOR_PROPERTY(JisSurfaceTexture, unsigned)
    VOR_PROPERTY(Lay, VorPMISurfaceFinishLay)
    VOR_PROPERTY(LowerDelta, double)
    VOR_PROPERTY(MachiningAllowance, VorString)
    VOR_PROPERTY(MaxRoughness, VorString)
    VOR_PROPERTY(MaxRoughness2, VorString)
    VOR_PROPERTY(MinRoughness, VorString)
    VOR_PROPERTY(MinRoughness2, VorString)
    VOR_PROPERTY(Modifier, int)
    VOR_PROPERTY(Parenthesis, VorPMIParenthesis)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(Roughness, VorString)
    VOR_PROPERTY(Roughness2, VorString)
    VOR_PROPERTY(Roughness3, VorString)
    VOR_PROPERTY(RoughnessCutoff, VorString)
    VOR_PROPERTY(RoughnessSpacing, VorString)
    VOR_PROPERTY(SingleLine, int)
    VOR_PROPERTY(Standard, VorPMISurfaceFinishStandard)
    VOR_PROPERTY(ToleranceDisplay, VorPMIDimensionToleranceDisplay)
    VOR_PROPERTY(ToleranceLeadingZero, int)
    VOR_PROPERTY(ToleranceTrailingZero, int)
    VOR_PROPERTY(Type, VorPMISurfaceFinishType)
    VOR_PROPERTY(UpperDelta, double)
    VOR_PROPERTY(WavinessHeight, VorString)
    VOR_PROPERTY(WavinessSpacing, VorString)
    VOR_PROPERTY(ZeroToleranceDisplay, VorPMIDimensionZeroToleranceDisplay)
    VOR_MEMBER(LayText, VorPMIText)
    VOR_MEMBER(ProcessText, VorPMIText)
};
