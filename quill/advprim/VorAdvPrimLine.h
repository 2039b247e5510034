#pragma once

#include <quill/advprim/VorAdvPrimCurve.h>

/// A straight piece of a loop or a profile.
class QUILL_API VorAdvPrimLine : public VorAdvPrimCurve {
    VOR_CLASS(VorAdvPrimLine, VorADVPRIMLINE)

    int setStartPt(const double startPt[2]);
    int setEndPt(const double endPt[2]);
    int getInternals(double startPt[2], double endPt[2]) const;
};
