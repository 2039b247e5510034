#pragma once

#include <quill/JtBrep/geometry/Surface.h>

namespace Jt {

/// For surfaces whose second derivatives cost next to nothing once the first are known.
template <class T>
void tangentsFromDerivatives(const Surface<T>& surface, const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du,
                             JtVec3<T>& dv) {
    SurfaceDerivs<T> d;
    surface.evaluateDerivatives(uv, d);
    p = d.point;
    du = d.du;
    dv = d.dv;
}

} // namespace Jt
