#pragma once

#include <quill/tarn/base/Vectors.h>

namespace Jt {

/// Makes the axis a unit vector, and the reference direction one at a right angle to it. Zero vectors stay.
template <class T> void orthonormalizeFrame(JtVec3<T>& axis, JtVec3<T>& refDir) {
    axis = unit(axis);
    refDir = unit(cross(cross(axis, refDir), axis));
}

} // namespace Jt
