#pragma once

#include <quill/pmi/views/SharedRows.h>
#include <quill/tarn/base/Vectors.h>

#include <cmath>

// How the planes of sections lie to each other. The vectors count as they are given, whatever their length.

namespace quill::pmi {

inline constexpr double planeTolerance = 1e-8;

inline bool sectionNormalsOrthogonal(const double* a, const double* b) {
    return std::abs(dot(JtVec3d::from(a), JtVec3d::from(b))) <= planeTolerance;
}
inline double crossLength(const double* a, const double* b) {
    return length(cross(JtVec3d::from(a), JtVec3d::from(b)));
}
inline bool sectionNormalsParallel(const double* a, const double* b) {
    return crossLength(a, b) <= planeTolerance;
}
inline bool clipNormalsIntersect(const double* a, const double* b) {
    return crossLength(a, b) > planeTolerance;
}

/// Whether this can be the reference axis of the plane with that normal; if not, a message says why.
inline bool isAxisOf(Access& access, const double* axis, const JtString& normalKey) {
    double normal[3];
    if (!readPoint(access.table(), normalKey, normal))
        return access.say("{name}().\nNeed to set normal first.\n");
    return sectionNormalsOrthogonal(axis, normal) ||
           access.say("{name}().\nReference axis must be orthogonal to the normal.\n");
}

} // namespace quill::pmi
