/*
 * Gives read access to a B-spline surface in one call: the net of control points, and for each
 * direction the distinct knots with their multiplicities.
 */
#pragma once

#include <quill/xt/VorXTSurface.h>

/// A B-spline surface, given like a VorXTBCurve. Its control points run through v first.
class QUILL_API VorXTBSurf : public VorXTSurface {
    VOR_CLASS(VorXTBSurf, VorXTBSURF)
    VOR_XT_EQUALITY(VorXTBSurf)

    int getInternals(VorUnits units, int& uDegree, int& vDegree, int& uNumCtlPts, int& vNumCtlPts,
                     int& dimension, bool& isRational, double*& uvCtlPts, int& uNumKnots, int& vNumKnots,
                     int*& uKnotMult, int*& vKnotMult, double*& uKnots, double*& vKnots, bool& uIsPeriodic,
                     bool& vIsPeriodic, bool& uIsClosed, bool& vIsClosed, int& error) const;
    // A point at u index i and v index j starts at (i * vNumCtlPts + j) * dimension. With 3 points
    // along v and dimension 4, point (1, 2) starts at 20.
    int getInternals(int& uDegree, int& vDegree, int& uNumCtlPts, int& vNumCtlPts, int& dimension,
                     bool& isRational, double*& uvCtlPts, int& uNumKnots, int& vNumKnots, int*& uKnotMult,
                     int*& vKnotMult, double*& uKnots, double*& vKnots, bool& uIsPeriodic, bool& vIsPeriodic,
                     bool& uIsClosed, bool& vIsClosed, int& error) const;
};
