#pragma once

#include <quill/shapes/VorGeometry.h>

class _VorAdvPrimDef;

/// Describes one primitive for a VorAdvPrimSet: its placement, and the few values of its kind. Angles are
/// radians. Where `capped` isn't 0, both ends are closed by flat faces.
///
/// Operations answer 1 for success. A setter that refuses a value answers 0, says nothing and changes
/// nothing. getInternals answers what the creator takes, in that order.
class QUILL_API VorAdvPrimDef : public VorGeometry {
    VOR_CLASS(VorAdvPrimDef, VorADVPRIMDEF)

    int setOrigin(const double origin[3]);
    /// They are made unit vectors at a right angle; the x axis gives way. Refuses two that span no plane.
    int setAxes(const double xAxis[3], const double zAxis[3]);

  private:
    friend class _VorAdvPrimDef;
    virtual _VorAdvPrimDef* part() const = 0;
};
