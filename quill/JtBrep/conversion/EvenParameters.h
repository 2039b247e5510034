#pragma once

#include <quill/JtBrep/geometry/NURBSSurface.h>

namespace quill {

/// Lets knots begin at 0 and end between 1 and 2, wherever and however wide they were: a mesh mustn't depend
/// on that. A power of two costs no digits.
std::vector<double> evenKnots(const double* given, std::size_t count, double& offset, double& scale);
Jt::SharedPtr<Jt::Surface<double>> withEvenKnots(const Jt::NURBSSurface<double>& surface,
                                                 Jt::UVReparam<double>& map);

/// Null for a surface whose parameters are about as wide in one direction as in the other, as most are.
/// Otherwise one with the same points, for which that is so: no search gets along with a millionfold
/// difference.
Jt::SharedPtr<Jt::Surface<double>> unlessEven(const Jt::Surface<double>& surface, Jt::UVReparam<double>& map);

void scaleCurve(Jt::SharedPtr<Jt::UVCurve<double>>& curve, const JtVec2d& factors);

} // namespace quill
