#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A plane to refer to.
class QUILL_API VorPMIReferencePlane : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferencePlane, VorPMIREFERENCEPLANE)

    int getPlane(double*& planePoints) const;   ///< the corners, and the first one again
    int setPlane(const double planePoints[12]); ///< four corners
    int unsetPlane();
};
