#pragma once

#include <quill/JtBrep/geometry/NURBSSurface.h>

namespace Jt {

// These take out knots as long as no point moves farther than the tolerance. Parameters stay what they were,
// and so do the ends of curves and the corners of surfaces.

void removeKnots(NURBSXYZCurve<double>& curve, double tolerance);
void removeKnots(NURBSUVCurve<double>& curve, const JtVec2d& tolerance); ///< in either direction
void removeKnots(NURBSSurface<double>& surface, double tolerance);

} // namespace Jt
