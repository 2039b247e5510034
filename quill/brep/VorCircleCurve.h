#pragma once

#include <quill/brep/VorAnalyticCurve.h>

class VorPoint;

/// A circle, or an arc of one. What getInternals hands out, arrays too, stays the curve's: never free it.
class QUILL_API VorCircleCurve : public VorAnalyticCurve {
    VOR_CLASS(VorCircleCurve, VorCIRCLECURVE)

    void getInternals(VorPoint*& stPt, VorPoint*& endPt, VorPoint*& cntPt, double*& normal);
};
