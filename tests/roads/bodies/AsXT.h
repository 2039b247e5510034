/*
 * Builds an XT solid from a Body, recognising planes, cylinders, cones, spheres and tori in its
 * swept splines and falling back to B-surfaces elsewhere. asXT sets the units first, then makes
 * the edges with shared corners, then the faces, whose loops refer to those edges by index.
 * kernelSurface and kernelCurve choose the geometry, both relying on circleOf to tell arcs from
 * other curves. An analytic surface may have another normal than the spline it replaces, so its
 * sense is worked out along with it.
 */
#pragma once

#include "AsBrep.h"

#include <XTBodies.h>

namespace drawn {

using xt::F;

struct Circle {
    JtVec3d centre, axis;
    double radius;
};
// Puts a circle through the points at 0, 0.3 and 0.6, then checks samples of the curve against it.
// With the start at the origin, a = (2, 0, 0) and b = (0, 2, 0), n is (0, 0, 4) and the centre (1,
// 1, 0). The axis follows a x b, so the curve runs counter-clockwise about it.
inline std::optional<Circle> circleOf(const Spline& curve) {
    if (curve.degree != 2) return {};
    const JtVec3d p = curve.start(), a = curve.at(0.3) - p, b = curve.at(0.6) - p, n = cross(a, b);
    const JtVec3d centre = p + (cross(n, a) * dot(b, b) + cross(b, n) * dot(a, a)) * (0.5 / dot(n, n));
    const double radius = length(p - centre);
    // Points in a line give n = 0 and a radius that is not a number. The negated comparison
    // catches that too, which >= would not.
    if (!(radius < 1e6 * length(a))) return {}; // a straight one
    for (int i = 1; i < 16; ++i)
        if (std::abs(length(curve.at(i / 16.0) - centre) - radius) > 1e-9 * radius) return {};
    return Circle{centre, unit(n), radius};
}

/// Each knot once, and how often it stands there
struct Knots {
    // Repeats must be adjacent and exactly equal: 0, 0, 0, 0.5, 1, 1, 1 gives the values 0, 0.5, 1
    // and the counts 3, 1, 3.
    explicit Knots(const Spline& spline) {
        for (const double knot : spline.knots)
            if (values.empty() || knot != values.back())
                values.push_back(knot), counts.push_back(1);
            else
                ++counts.back();
    }
    std::vector<double> values;
    std::vector<int> counts;
};

/// An analytic surface where the face lies on one. `sense` becomes 1 if the face looks along its normal.
inline VorXTSurface* kernelSurface(const Face& face, int& sense) {
    using namespace xt;
    const auto& [section, rail, frame] = face.surface;
    const Surface::Point place = face.surface.point(0.37, 0.43);
    const double scale = length(frame.x);
    const JtVec3d normal = place.normal(), x = unit(frame.x), z = unit(frame.z);
    const std::optional<Circle> outline = circleOf(section), turn = circleOf(rail);
    sense = !face.reversed;
    // A straight section at constant height, turned about the axis, sweeps a flat disc or ring.
    // The plane takes the spline surface's own normal, so the sense just set holds.
    if (face.isPlane || (turn && section.degree == 1 && section.start()[2] == section.end()[2]))
        return F::createXTPlane(place.at.data(), x.data(), normal.data(), Checked());

    const JtVec3d local = swept(section.at(0.37), rail.at(0.43));
    const auto looksAwayFrom = [&](const JtVec3d& middle) {
        return (dot(normal, place.at - frame(middle)) > 0) != face.reversed;
    };
    /// Between two radii at two heights, around an upright axis there
    const auto cone = [&](const JtVec3d& axis, double radius, double height, double endRadius,
                          double endHeight) -> VorXTSurface* {
        if (radius < endRadius)
            std::swap(radius, endRadius), std::swap(height, endHeight); // not from the tip
        const JtVec3d at = frame({axis[0], axis[1], height});
        sense = looksAwayFrom({axis[0], axis[1], local[2]});
        if (radius == endRadius)
            return F::createXTCylinder(at.data(), x.data(), z.data(), radius * scale, Checked());
        // Positive where the radius grows with height: radius 0 at height 0 and 3 at height 3 are
        // swapped, and (0 - 3) / (0 - 3) gives 45 degrees. A turned profile with equal heights has
        // already become a plane, so it does not divide by zero here.
        const double angle = std::atan((endRadius - radius) / (endHeight - height));
        return F::createXTCone(at.data(), x.data(), z.data(), radius * scale, angle, Checked());
    };
    // With y = 0 throughout, x reads as the radius and z as the height.
    const bool isProfile =
        std::ranges::all_of(section.poles, [](const Pole& pole) { return pole.at[1] == 0; });
    if (turn && isProfile && section.degree == 1)
        return cone({}, section.start()[0], section.start()[2], section.end()[0], section.end()[2]);
    // An arc centred on the axis makes a sphere, one that clears the axis a torus. Ring 5 with
    // radius 2 is a torus; ring 1 with radius 2 would cross itself and stays a spline.
    if (const double ring = outline ? outline->centre[0] : 0;
        turn && isProfile && outline && (std::abs(ring) < 1e-9 || ring > outline->radius)) {
        const double out = std::hypot(local[0], local[1]);
        const JtVec3d at = frame({0, 0, outline->centre[2]});
        // The middle is the tube's centre nearest the sample point: local (3, 4) with ring 10
        // gives (6, 8).
        sense = looksAwayFrom({local[0] / out * ring, local[1] / out * ring, outline->centre[2]});
        if (std::abs(ring) < 1e-9)
            return F::createXTSphere(at.data(), x.data(), z.data(), outline->radius * scale, Checked());
        return F::createXTTorus(at.data(), x.data(), z.data(), ring * scale, outline->radius * scale,
                                Checked());
    }
    const double widens = rail.end()[0];
    // The rail's x scales the outline, so radius 4 with 0.5 ends at 2. Off the centre, scaling
    // would make the axis lean, so only an unscaled outline may stand there.
    if (rail.degree == 1 && outline && (widens == 1 || length(outline->centre) < 1e-9))
        return cone(outline->centre, outline->radius, rail.start()[2], outline->radius * widens,
                    rail.end()[2]);

    int dimension = 0;
    const std::vector<double> points = controlPoints(polesOf(face.surface, true), 3, dimension);
    const Knots u(section), v(rail);
    return F::createXTBSurf(section.degree, rail.degree, int(section.poles.size()), int(rail.poles.size()),
                            dimension, dimension == 4, points.data(), int(u.values.size()),
                            int(v.values.size()), u.counts.data(), v.counts.data(), u.values.data(),
                            v.values.data(), false, false, false, false, Checked());
}

inline VorXTCurve* kernelCurve(const Spline& curve) {
    using namespace xt;
    if (curve.degree == 1) {
        const JtVec3d from = curve.start(), along = curve.end() - from;
        return F::createXTLine(from.data(), along.data(), Checked());
    }
    if (const std::optional<Circle> circle = circleOf(curve)) {
        // Starting the circle where the spline starts, about the axis from circleOf, keeps its
        // direction the same as the spline's, which the uses of the edge count on.
        const JtVec3d start = curve.start() - circle->centre;
        return F::createXTCircle(circle->centre.data(), start.data(), circle->axis.data(), circle->radius,
                                 Checked());
    }
    int dimension = 0;
    const std::vector<double> points = controlPoints(curve.poles, 3, dimension);
    const Knots knots(curve);
    return F::createXTBCurve(curve.degree, int(curve.poles.size()), dimension, dimension == 4, points.data(),
                             int(knots.values.size()), knots.counts.data(), knots.values.data(), false, false,
                             Checked());
}

/// In millimetres; closed faces have rings alone, or a seam.
inline xt::Ptr<VorXTBody> asXT(const Body& body, bool seams) {
    using namespace xt;
    F::setUnits(VorMILLIMETERS, Checked());
    std::vector<Corner> corners;
    // The reference points into corners and may dangle once another corner is added, so use it
    // before the next call.
    const auto cornerAt = [&](const JtVec3d& at, double size) -> const Corner& {
        for (const Corner& known : corners)
            if (length(JtVec3d::from(known.at.data()) - at) < 1e-9 * size) return known;
        return corners.emplace_back(corner({at[0], at[1], at[2]}));
    };
    std::vector<Ptr<VorXTEdge>> edges;
    for (const Spline& curve : body.edges) {
        const Ptr<VorXTEdge>& edge = edges.emplace_back(F::createXTEdge(Checked()));
        edge->setCurve(kernelCurve(curve), Checked());
        // Without a seam to end on it, a closed edge is a ring and gets no corner.
        if (!seams && curve.isClosed()) continue;
        // Measured to the middle of the curve, as start and end of a closed one coincide and would
        // make the tolerance 0.
        const double size = length(curve.at(0.5) - curve.start());
        edge->setStartSpoke(spokeAt(cornerAt(curve.start(), size)), Checked());
        edge->setEndSpoke(spokeAt(cornerAt(curve.end(), size)), Checked());
    }
    Faces faces;
    for (const Face& face : body.faces) {
        const std::vector<Loop> loops = loopsOf(face, seams);
        std::vector<std::vector<Use>> uses;
        // The loops turn with face.reversed, not with sense, which speaks only of the surface
        // chosen. Just edges and directions are used, so the exchanged parameters do not matter.
        for (const Loop& loop : face.reversed ? fromBehind(loops) : loops) {
            uses.emplace_back();
            for (const Side& side : loop)
                if (side.edge != Side::pole) uses.back().push_back({edges[side.edge], !side.reversed});
        }
        int sense = 1;
        VorXTSurface* const surface = kernelSurface(face, sense);
        faces.push_back(xt::face(surface, sense, uses));
    }
    return xt::solid({faces});
}

} // namespace drawn
