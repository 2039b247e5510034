#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A circle to refer to.
class QUILL_API VorPMIReferenceCircle : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceCircle, VorPMIREFERENCECIRCLE)

    VOR_POINT(Origin)
    VOR_POINT(Axis) ///< where the angles start
    VOR_POINT(Normal)
    VOR_PROPERTY(Radius, double)
    int getParameters(double& startT, double& endT) const;
    int setParameters(double startT, double endT, VorPMIPropertyVisibility visibility);
    int unsetParameters();

    // What a viewer draws: a polyline, x, y, z a point.
    int getCirclePoints(int& nPoints, double*& points) const;
    int setCirclePoints(int npoints, const double* points);
    int unsetCirclePoints();
};
