#pragma once

#include <quill/brep/VorCurve.h>

class VorXYZCurve;

/// A curve with a formula, from its start point to its end point. An arc runs counter-clockwise about its
/// normal, all the way round when both points are the same. What getInternals hands out stays the curve's.
class QUILL_API VorAnalyticCurve : public VorCurve {
    VOR_CLASS(VorAnalyticCurve, VorANALYTICCURVE)

    VorCurveType type() const override;
    int setType(VorCurveType aCurveType) override; ///< all but SPLINE

    /// A new curve that nobody references, of a line, circle or ellipse whose type is that of its class.
    int getXYZCurve(VorXYZCurve*& xyzCurve) const;
    /// The line, circle or ellipse that a curve is, with one reference for the caller; null, with success,
    /// when it is none of them.
    static int getCurve(VorXYZCurve* xyzCurve, VorAnalyticCurve*& aCurve);

  protected:
    VorCurveType _type = SPLINE;
};
