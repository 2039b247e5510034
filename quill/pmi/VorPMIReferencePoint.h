/*
 * Adds one position to reference geometry; it goes in as doubles, but files keep single precision.
 */
#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A point to refer to.
class QUILL_API VorPMIReferencePoint : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferencePoint, VorPMIREFERENCEPOINT)

    int getPoint(double& x, double& y, double& z) const;
    int setPoint(double x, double y, double z);
    int unsetPoint();
};
