#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

class VorCrosshatchPattern;
class VorPMICuttingPlaneSymbol;

/// A cut through the model. A model view shows it when it is one of the view's members.
class QUILL_API VorPMISection : public VorPMIGenericEntity {
  public:
    VOR_CLASS(VorPMISection, VorPMISECTION)
    VorPMISection(const VorPMISection& other) : VorPMIGenericEntity(other) {}

    // The plane. A section group refuses these; a derived section refuses changes.
    VOR_POINT(Position)
    VOR_POINT(Normal)
    VOR_POINT(ReferenceAxis) ///< of the crosshatch, at a right angle to the normal: set that first

    /// Copies the plane of a symbol on the same node (for a group its 2 or 6 planes) and holds the symbol. A
    /// refused call changes nothing. Unsetting removes the copied planes.
    int setDerivesFromCuttingPlaneSymbol(VorPMICuttingPlaneSymbol* derivesFrom,
                                         VorPMIPropertyVisibility visibility);
    int getDerivesFromCuttingPlaneSymbol(VorPMICuttingPlaneSymbol*& derivesFrom) const;
    int unsetDerivesFromCuttingPlaneSymbol();
    VOR_PROPERTY(NamedFromCuttingPlaneSymbol, int)

    // What is shown of the cut
    VOR_PROPERTY(Display, VorPMISectionDisplay)
    VOR_PROPERTY(Render, VorPMISectionStyle)
    VOR_PROPERTY(CapDisplay, int)
    VOR_PROPERTY(CapColour, VorString)
    VOR_PROPERTY(CapColourFromBody, int)
    VOR_PROPERTY(CurveDisplay, int)
    VOR_PROPERTY(CurveColour, VorString)
    VOR_PROPERTY(CurveColourFromBody, int)
    VOR_PROPERTY(ClipWireframeEntities, int)
    VOR_PROPERTY(RemoveCoincidentEntities, int) ///< on by default

    // The crosshatch. A pattern must have lines; the section's node keeps it, and the section its name.
    /// By material, the pattern is for bodies without a material.
    int setCrosshatchMethod(VorSectionCrosshatchMethod method, VorCrosshatchPattern* pattern,
                            VorPMIPropertyVisibility visibility);
    int getCrosshatchMethod(VorSectionCrosshatchMethod& method, VorCrosshatchPattern*& pattern) const;
    int unsetCrosshatchMethod();
    /// For materials without a pattern; only when hatching by material.
    VOR_PROPERTY(CrosshatchDefaultMaterialPattern, VorCrosshatchPattern*)
    int setCrosshatchParameters(double spacing, double angle, VorPMIPropertyVisibility visibility);
    int getCrosshatchParameters(double& spacing, double& angle) const;
    int unsetCrosshatchParameters();
    VOR_PROPERTY(CrosshatchColour, VorString)
    VOR_PROPERTY(CrosshatchRotate, int)
    VOR_PROPERTY(AssemblyCrosshatchMethod, VorAssemblyCrosshatch) ///< how neighbours differ
    VOR_PROPERTY(AssemblyCrosshatchAdjacency, double)             ///< 0.00127 by default

    // The components that are cut, or spared: choose which before the first is added.
    int setComponentReferenceState(VorPMISectionComponentState state);
    int getComponentReferenceState(VorPMISectionComponentState& state) const;
    int unsetComponentReferenceState();
    int addComponentReference(int dstId, const VorString& path);
    int numComponentReferences(int& number) const;
    int getComponentReference(int index, int& dstId, VorString& path) const;
    int unsetComponentReference(int index);

    // The curves of the cut
    int addCurveReference(int dstId, int dstType, const VorString& path, VorPMIPropertyVisibility visibility);
    int numCurveReferences(int& number) const;
    int getCurveReference(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetCurveReference(int index);

  private:
    VorPMISectionComponentState componentState() const;

    mutable int _componentState = -1; // until the host or the first reference has said
};
