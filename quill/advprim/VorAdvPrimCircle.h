#pragma once

#include <quill/advprim/VorAdvPrimCurve.h>

/// An arc: the start point turns about the centre.
class QUILL_API VorAdvPrimCircle : public VorAdvPrimCurve {
    VOR_CLASS(VorAdvPrimCircle, VorADVPRIMCIRCLE)

    int setCenter(const double center[2]);
    int setStartPt(const double startPt[2]);
    int setAngle(double angle); ///< in radians; counter-clockwise when it is above 0
    int getInternals(double center[2], double startPt[2], double& angle) const;
};
