#pragma once

#include <quill/features/VorFeature.h>

/// A place by which a part is located in a fixture.
class QUILL_API VorDatumFeature : public VorFeature {
    VOR_CLASS(VorDatumFeature, VorDATUMFEATURE)

    VOR_FEATURE_MATRIX(Transform)
    VOR_FEATURE_VALUE(Derived, int)

    /// The directions in which the datum holds the part, each 0 or 1.
    int setControlDirections(int controlsX, int controlsY, int controlsZ);
    int getControlDirections(int& controlsX, int& controlsY, int& controlsZ) const;

    int setSectionPlane(const VorString& name, const double origin[3], const double xAxis[3],
                        const double zAxis[3]);
    int getSectionPlane(VorString& name, double origin[3], double xAxis[3], double zAxis[3]) const;
};
