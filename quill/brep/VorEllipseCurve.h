#pragma once

#include <quill/brep/VorAnalyticCurve.h>

class VorPoint;

/// An ellipse, or an arc of one. What getInternals hands out, arrays too, stays the curve's: never free it.
class QUILL_API VorEllipseCurve : public VorAnalyticCurve {
    VOR_CLASS(VorEllipseCurve, VorELLIPSECURVE)

    void getInternals(VorPoint*& stPt, VorPoint*& endPt, VorPoint*& cntPt, double& majRadius,
                      double& minRadius, double*& normal, double*& majAxis);
};
