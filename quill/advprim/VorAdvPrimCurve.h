#pragma once

#include <quill/shapes/VorGeometry.h>

class _VorAdvPrimCurve;

/// A curve in the plane of a loop or a profile. Points are two numbers.
class QUILL_API VorAdvPrimCurve : public VorGeometry {
    VOR_CLASS(VorAdvPrimCurve, VorADVPRIMCURVE)

    /// Fails, with both at 0, for a curve whose data are missing or describe none.
    int getEndPoints(double startPt[2], double endPt[2]) const;

  private:
    friend class _VorAdvPrimCurve;
    virtual _VorAdvPrimCurve* part() const = 0;
};
