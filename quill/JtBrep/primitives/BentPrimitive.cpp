#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {
namespace {

/// Of degree 4 at most, the highest coefficient first.
using Polynomial = std::span<const double>;

double valueOf(Polynomial f, double s) {
    double value = 0;
    for (const double coefficient : f) value = value * s + coefficient;
    return value;
}

struct Roots {
    double values[4];
    std::size_t count = 0;
};

/// By rising value. Between two roots of its derivative a polynomial has one root at most, which halving
/// finds; no step of a fixed length could, for a tube that is thin enough.
Roots findRoots(Polynomial f, double from, double to) {
    Roots roots;
    const std::size_t degree = f.size() - 1;
    if (degree == 0) return roots;
    double derivative[4];
    for (std::size_t i = 0; i < degree; ++i) derivative[i] = f[i] * double(degree - i);
    const Roots turns = findRoots({derivative, degree}, from, to);
    for (std::size_t i = 0; i <= turns.count; ++i) {
        double low = i == 0 ? from : turns.values[i - 1], high = i == turns.count ? to : turns.values[i];
        const double atLow = valueOf(f, low);
        if (!(atLow * valueOf(f, high) <= 0)) continue;
        for (int step = 0; step < 56 && atLow != 0; ++step) {
            const double middle = (low + high) / 2;
            (valueOf(f, middle) * atLow > 0 ? low : high) = middle;
        }
        roots.values[roots.count++] = low;
    }
    return roots;
}

/// Zero where p + s d lies on the torus about z with the major radius 1.
std::array<double, 5> torusRayQuartic(double minor, const JtVec3d& p, const JtVec3d& d) {
    const double along = dot(p, d), g = dot(p, p) - 1 - minor * minor;
    return {1, 4 * along, 4 * along * along + 2 * g + 4 * d[2] * d[2], 8 * p[2] * d[2] + 4 * along * g,
            g * g - 4 * (minor * minor - p[2] * p[2])};
}

} // namespace

JtBox3d BentPrimitive::boundingBox() const {
    const double reach = majRadius + minRadius;
    return blockBox(frame, reach, -reach, reach);
}

double BentPrimitive::area() const {
    return fullTurn * majRadius * (minRadius + minInnerRadius) * _sweep + capsArea();
}

PrimFrame BentPrimitive::rimFrame(End at) const {
    const JtVec3d out =
        at == start ? _plane.xAxis : _plane.direction(JtVec2d(std::cos(_sweep), std::sin(_sweep)));
    return {-out, cross(_plane.zAxis, out), _plane.origin + majRadius * out};
}

SharedPtr<Surface<double>> BentPrimitive::wallSurface(unsigned wall) const {
    return makeSurface<Torus<double>>(_plane, {{0, -halfTurn}, {_sweep, halfTurn}}, majRadius,
                                      rimRadius(wall));
}

SharedPtr<XYZCurve<double>> BentPrimitive::seam(unsigned wall) const {
    return makeXYZCircle(_plane, majRadius - rimRadius(wall), _sweep);
}

unsigned BentPrimitive::addWallGrid(unsigned wall, double chordTol, double angleTol,
                                    PrimTessWorkspace& workspace) const {
    const std::vector<JtVec2d> sweep = arcAngleTable(0, _sweep, chordTol, angleTol, majRadius + minRadius);
    for (const JtVec2d& around :
         circleAngleTable(chordTol, angleTol, minRadius)) // from the seam over the top
        for (const JtVec2d& out : sweep) {
            const JtVec3d normal =
                _plane.direction(JtVec3d(-around[0] * out[0], -around[0] * out[1], around[1]));
            workspace.add(_plane.point(majRadius * out) + rimRadius(wall) * normal, normal);
        }
    return unsigned(sweep.size());
}

bool BentPrimitive::sweeps(const JtVec2d& out) const {
    if (_sweep >= fullTurn) return true;
    return _sweep <= halfTurn ? out[0] >= std::cos(_sweep) && out[1] >= 0
                              : !(out[0] > std::cos(_sweep) && out[1] < 0);
}

// In units of the major radius, and from the ray's point nearest to the centre: so the quartic keeps its
// digits however large the torus is, and however far away the ray starts.
void BentPrimitive::intersectWall(unsigned wall, const PrimRay& ray, PrimRayHit& hit) const {
    require(majRadius > minRadius);
    const JtVec3d from = _plane.localPoint(ray.start) * (1 / majRadius),
                  d = _plane.localDirection(ray.direction);
    const double minor = rimRadius(wall) / majRadius, reach = 1.01 * (1 + minor), nearest = -dot(from, d);
    const JtVec3d p = from + nearest * d;
    if (!(length(p) < reach)) return;
    const Roots roots = findRoots(torusRayQuartic(minor, p, d), -reach, reach);
    for (const double s : std::span(roots.values, roots.count)) {
        const JtVec3d q = p + s * d;
        const JtVec2d out = unit(JtVec2d(q[0], q[1]));
        if (sweeps(out))
            offerHit(ray, (nearest + s) * majRadius, _plane.direction(unit(q - JtVec3d(out[0], out[1], 0))),
                     int(wall), hit);
    }
}

} // namespace Jt
