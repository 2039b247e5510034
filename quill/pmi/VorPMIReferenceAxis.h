#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// An axis to refer to.
class QUILL_API VorPMIReferenceAxis : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceAxis, VorPMIREFERENCEAXIS)

    int getAxis(double*& axisPoints) const;
    int setAxis(const double axisPoints[6]); ///< start and end
    int unsetAxis();
    VOR_VISIBLE_PROPERTY(EndArrow, VorPMIReferenceGeometryArrowType) ///< none by default
};
