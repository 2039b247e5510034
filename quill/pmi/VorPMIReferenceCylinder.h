#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A cylinder to refer to.
class QUILL_API VorPMIReferenceCylinder : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceCylinder, VorPMIREFERENCECYLINDER)

    VOR_POINT(Origin)
    VOR_POINT(Axis) ///< where the angles start
    VOR_POINT(Normal)
    VOR_PROPERTY(Radius, double)
    int getParameters(double& startU, double& endU, double& startV, double& endV) const;
    int setParameters(double startU, double endU, double startV, double endV,
                      VorPMIPropertyVisibility visibility);
    int unsetParameters();

    // What a viewer draws: a triangle strip, x, y, z a point.
    int getCylinderPoints(int& nPoints, double*& points) const;
    int setCylinderPoints(int npoints, const double* points);
    int unsetCylinderPoints();
};
