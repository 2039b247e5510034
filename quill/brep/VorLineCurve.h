#pragma once

#include <quill/brep/VorAnalyticCurve.h>

class VorPoint;

/// A straight line. The points that getInternals hands out stay the curve's.
class QUILL_API VorLineCurve : public VorAnalyticCurve {
    VOR_CLASS(VorLineCurve, VorLINECURVE)

    void getInternals(VorPoint*& stPt, VorPoint*& endPt) const;
};
