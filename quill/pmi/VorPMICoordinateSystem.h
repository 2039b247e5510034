#pragma once

#include <quill/pmi/VorPMIReferenceGeometry.h>

/// A coordinate system to refer to.
class QUILL_API VorPMICoordinateSystem : public VorPMIReferenceGeometry {
  public:
    VOR_PMI_HANDLE(VorPMICoordinateSystem, VorPMICOORDINATESYSTEM)

    int getCoordinateFrame(double origin[3], double xAxis[3], double yAxis[3]) const;
    int setCoordinateFrame(const double origin[3], const double xAxis[3], const double yAxis[3]);
    int unsetCoordinateFrame(); ///< leaves the origin 0, 0, 0 and the axes 1, 0, 0 and 0, 0, 1
    VOR_VISIBLE_PROPERTY(EndArrows, VorPMIReferenceGeometryArrowType) ///< none by default
};
