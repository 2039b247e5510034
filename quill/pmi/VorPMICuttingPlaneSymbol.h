#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// The symbol that marks where a part is cut.
class QUILL_API VorPMICuttingPlaneSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICuttingPlaneSymbol, VorPMICUTTINGPLANESYMBOL)

    /// The type is set once. Unsetting it takes the planes, the curve and the depths along.
    VOR_PROPERTY(CuttingPlaneSymbol, VorPMICuttingPlaneSymbolType)

    // One plane. These are refused while there is a list of planes.
    VOR_POINT(PlaneOrigin) ///< 0, 0, 0 by default
    VOR_POINT(PlaneXAxis)  ///< 1, 0, 0 by default
    VOR_POINT(PlaneZAxis)  ///< 0, 0, 1 by default
    VOR_PROPERTY(MaterialSide,
                 int) ///< 0 turns the normal of a derived section round; 1 by default for a plane

    // Or up to six, for a symbol of the type plane that has none of the above
    int addPlane(const double origin[3], const double xaxis[3], const double zaxis[3], int materialSide,
                 VorPMIPropertyVisibility visibility);
    int numPlanes(int& number) const;
    int getPlane(int index, double origin[3], double xaxis[3], double zaxis[3], int& materialSide) const;
    int unsetPlane(int index);

    // The curve of an open or a closed cutter
    int getCurveRef(int& dstId, int& dstType, VorString& path) const;
    int setCurveRef(int dstId, int dstType, const VorString& path, VorPMIPropertyVisibility visibility);
    int unsetCurveRef();

    // How far a closed cutter reaches
    VOR_PROPERTY(ClosedCutterAftDistance, double)
    VOR_PROPERTY(ClosedCutterAftThroughAll, int)
    VOR_PROPERTY(ClosedCutterForeDistance, double)
    VOR_PROPERTY(ClosedCutterForeThroughAll, int)

    // How it is drawn
    VOR_MEMBER(CpsLetters, VorPMIText)
    VOR_PROPERTY(Standard, VorPMICuttingPlaneStandard)
    VOR_PROPERTY(LineStyle, VorPMILineStyle) ///< solid by default
    VOR_PROPERTY(MarginFraction, double)     ///< 0.05 by default
    VOR_PROPERTY(PlaneColour, VorString)
    VOR_PROPERTY(ShadedPlane, int)
    VOR_PROPERTY(SizeBasedOnCut, int)
    VOR_PROPERTY(TextPlaneOrientation, VorPMITextPlaneOrientation)
    VOR_PROPERTY(TwoArrows, int)
    VOR_PROPERTY(ArrowPlacement1, VorPMIPlaneArrowPlacement)
    VOR_PROPERTY(ArrowPlacement2, VorPMIPlaneArrowPlacement)
    VOR_PROPERTY(ArrowRotation, double)
    VOR_PROPERTY(ArrowTowardsCutter, int)
};
