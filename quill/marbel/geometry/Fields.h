/*
 * Lists the values of each kind of record as a tuple of references, so that one visitor can go
 * through any record without knowing its kind. Shape's constructor tests them this way. The
 * visitor meets them in the order written here, and a kind of record without an overload doesn't
 * compile.
 */
#pragma once

#include <quill/marbel/geometry/Shape.h>

#include <tuple>

// The values of each record, without its tags: what is tested for being finite, saved and read.

namespace marbel {

inline auto fields(MBL_point& r) { return std::tie(r.position); }
inline auto fields(MBL_line& r) { return std::tie(r.location, r.direction); }
inline auto fields(MBL_circle& r) { return std::tie(r.location, r.axis, r.reference, r.radius); }
inline auto fields(MBL_ellipse& r) { return std::tie(r.location, r.axis, r.reference, r.radius1, r.radius2); }
inline auto fields(MBL_bcurve& r) {
    return std::tie(r.degree, r.numCtlPts, r.dimension, r.rational, r.ctlPts, r.numKnots, r.knotMult, r.knots,
                    r.periodic, r.closed);
}
inline auto fields(MBL_pline& r) { return std::tie(r.numPoints, r.points, r.closed, r.baseParameter); }
// Such a curve is given wholly by the surface and curve it refers to, which referencesOf finds, so
// it has no values of its own.
inline auto fields(MBL_spcurve&) { return std::tie(); }
inline auto fields(MBL_plane& r) { return std::tie(r.location, r.axis, r.reference); }
inline auto fields(MBL_cyl& r) { return std::tie(r.location, r.axis, r.reference, r.radius); }
inline auto fields(MBL_cone& r) { return std::tie(r.location, r.axis, r.reference, r.radius, r.halfAngle); }
inline auto fields(MBL_sphere& r) { return std::tie(r.location, r.axis, r.reference, r.radius); }
inline auto fields(MBL_torus& r) {
    return std::tie(r.location, r.axis, r.reference, r.majorRadius, r.minorRadius);
}
inline auto fields(MBL_bsurf& r) {
    return std::tie(r.uDegree, r.vDegree, r.uNumCtlPts, r.vNumCtlPts, r.dimension, r.rational, r.ctlPts,
                    r.uNumKnots, r.vNumKnots, r.uKnotMult, r.vKnotMult, r.uKnots, r.vKnots, r.uPeriodic,
                    r.vPeriodic, r.uClosed, r.vClosed);
}
inline auto fields(MBL_offset& r) { return std::tie(r.distance); }
inline auto fields(MBL_spun& r) { return std::tie(r.location, r.axis); }
inline auto fields(MBL_swept& r) { return std::tie(r.direction); }
inline auto fields(Mesh& r) { return std::tie(r.points, r.normals, r.corners, r.cornerNormals, r.complete); }

// Goes from left to right. The visitor must accept each type of field, from flags and counts to
// vectors, and gets the record's own fields, so what it writes changes the record.
template <class Visit> void forEachField(Record& record, Visit&& visit) {
    std::visit([&](auto& r) { std::apply([&](auto&... field) { (visit(field), ...); }, fields(r)); }, record);
}

} // namespace marbel
