#pragma once

#include <quill/brep/VorCurve.h>

/// A B-spline curve of degree 1 to 15. It has degree + 1 knots more than control points, and its first and
/// last degree + 1 knots are equal. A point with a weight is given as its coordinates times the weight, then
/// the weight; weights that are all 1 are dropped. The caller frees the arrays of getInternals with
/// VorEntityFactory::deleteMemory.
class QUILL_API VorNURBSCurve : public VorCurve {
    VOR_CLASS(VorNURBSCurve, VorNURBSCURVE)
};
