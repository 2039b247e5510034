/*
 * Builds the bounded planes, lines and circles that primitives hand out as B-rep geometry, and
 * does the part of ray picking that they share. A pick starts with beginPick, which empties the
 * hit; after that each candidate crossing goes through offerHit, which keeps the nearest one, so
 * candidates may come in any order.
 */
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

SharedPtr<Surface<double>> makeDiscPlane(const PrimFrame& frame, double radius) {
    return makeSurface<Plane<double>>(frame, {{-radius, -radius}, {radius, radius}});
}

SharedPtr<XYZCurve<double>> makeXYZLine(const JtVec3d& start, const JtVec3d& end) {
    return make<XYZLine<double>>(start, unit(end - start), 0.0, length(end - start));
}

SharedPtr<XYZCurve<double>> makeXYZCircle(const PrimFrame& frame, double radius, double sweep) {
    return make<XYZCircle<double>>(frame.xAxis, frame.zAxis, frame.origin, radius, 0.0, sweep);
}

SharedPtr<UVCurve<double>> makeUVLine(const JtVec2d& start, const JtVec2d& end) {
    return make<UVLine<double>>(start, end);
}

SharedPtr<UVCurve<double>> makeUVCircle(double radius, bool counterClockwise) {
    return make<UVCircle<double>>(JtVec2d(), JtVec2d(1, 0), radius, counterClockwise, 0.0, fullTurn);
}

SharedPtr<UVCurve<double>> makeUVSide(const UVBox<double>& range, unsigned side) {
    const JtVec2d corners[] = {
        range.min, {range.max[0], range.min[1]}, range.max, {range.min[0], range.max[1]}};
    // The wrap lets callers add an offset without a check: side 5 runs from corner 1 to corner 2,
    // just as side 1 does.
    return makeUVLine(corners[side % 4], corners[(side + 1) % 4]);
}

void beginPick(const PrimRay& ray, PrimRayHit& hit) {
    // offerHit compares with hit.t, so a hit left from an earlier pick would hide crossings
    // farther away.
    hit = {};
    require(isUnitVector(ray.direction));
}

void offerHit(const PrimRay& ray, double t, const JtVec3d& normal, int face, PrimRayHit& hit) {
    if (t >= 0 && t < hit.t) hit = {t, face, ray.at(t), normal};
}

void intersectDisc(const PrimFrame& frame, double outerRadius, double innerRadius, int face,
                   const PrimRay& ray, PrimRayHit& hit) {
    const double approach = dot(frame.zAxis, ray.direction);
    // A ray parallel to the plane has no single crossing. Negated, so that a NaN leaves here too.
    if (!(std::abs(approach) > 1e-15)) return;
    const double t = dot(frame.origin - ray.start, frame.zAxis) / approach;
    const JtVec3d out = ray.at(t) - frame.origin;
    if (dot(out, out) <= outerRadius * outerRadius && dot(out, out) >= innerRadius * innerRadius)
        offerHit(ray, t, frame.zAxis, face, hit);
}

// In the form that subtracts no two numbers of one size, and that holds for a = 0.
QuadraticRoots::QuadraticRoots(double a, double b, double c) {
    const double discriminant = b * b - 4 * a * c;
    if (!(discriminant >= 0)) return;
    // The root takes the sign of b, so the two add up and don't cancel. For 1, -3, 2 the
    // discriminant is 1 and q is 2, which gives 2 / 1 = 2 and 2 / 2 = 1, swapped below into 1, 2.
    const double q = -0.5 * (b + std::copysign(std::sqrt(discriminant), b));
    if (a != 0) _roots[_count++] = q / a;
    if (q != 0) _roots[_count++] = c / q;
    if (_count == 2 && _roots[0] > _roots[1]) std::swap(_roots[0], _roots[1]);
}

} // namespace Jt
