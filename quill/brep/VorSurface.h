#pragma once

#include <quill/shapes/VorGeometry.h>

/// Root of the surfaces of B-reps.
class QUILL_API VorSurface : public VorGeometry {
    VOR_CLASS(VorSurface, VorSURFACE)

    VOR_ENUM_AND(UNKNOWN, VorSurfaceType, SCULPTURED, PLANE, CYLINDER, CONE, SPHERE, TORUS,
                 SURFACE_OF_REVOLUTION, EXTRUDED_SURFACE, RULED_SURFACE, QUADRIC_SURFACE, PLANAR_CIRCULAR,
                 PLANAR_QUADRILATERAL)

    /// What the host says that it is. Nothing checks it.
    virtual VorSurfaceType type() const = 0;
    virtual void setType(VorSurfaceType type) = 0;

    /// 1 when both are of one class.
    int operator==(const VorSurface& otherSurface) const;
    int operator!=(const VorSurface& other) const { return !(*this == other); }
};
