/*
 * Puts bodies together by hand, meshes them, and compares area, flatness, orientation and triangle
 * count with values worked out from the geometry. Sheet turns a surface and loops of sides into a
 * one-face body, and the helpers before it make the curves and surfaces. Most tests then go
 * through triangulate, either by expectSound, which examines the triangles one by one, or by
 * areaAt, which sums their area. Others convert the body with toUlpBrep and mesh that form. A test
 * that needs two coedges on one edge changes the edge numbers after the Sheet is built, so the
 * order in which sides are listed matters.
 */
#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/JtBrep/conversion/SurfaceChart.h>
#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/CurvePieces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <numbers>
#include <random>
#include <set>

// Faces as modellers have them.

namespace {

using namespace Jt;
using Body = TrimmedBody;
using Numbers = std::vector<double>;
using UV = SharedPtr<UVCurve<double>>;
using XYZ = SharedPtr<XYZCurve<double>>;

using std::numbers::pi;
// The frame that nearly everything here is built on. Some tests declare an x or z of their own,
// which then hides these.
const JtVec3d x(1, 0, 0), z(0, 0, 1), origin;

// Degree + 1 zeros followed by as many ones; resize fills just the places it adds. Degree 2 gives
// 0 0 0 1 1 1.
Numbers bezierKnots(int degree) {
    Numbers knots(degree + 1, 0.0);
    knots.resize(2 * degree + 2, 1.0);
    return knots;
}
// The degree follows from the number of points: nine numbers of dimension 3 are three points and
// make a quadratic. A dimension one above that of the space means weighted points, with the weight
// last.
template <class Nurbs> SharedPtr<Nurbs> bezier(const Numbers& points, int dimension) {
    const auto curve = make<Nurbs>();
    const int count = int(points.size()) / dimension;
    curve->set(count - 1, count, bezierKnots(count - 1).data(), points.data(), dimension);
    return curve;
}
SharedPtr<Surface<double>> patch(int uDegree, const Numbers& uKnots, const Numbers& points, int dimension) {
    const auto surface = make<NURBSSurface<double>>();
    // Straight in v, between two rows of control points that follow each other in the list. The
    // number per row comes from the knots: ten knots of degree 2 leave seven points, so 14 points
    // must be given.
    surface->set(uDegree, 1, int(uKnots.size()) - uDegree - 1, 2, uKnots.data(), bezierKnots(1).data(),
                 points.data(), dimension);
    return surface;
}
/// Stretched along each axis, with poles and a seam.
SharedPtr<Surface<double>> stretchedBall(const JtVec3d& radii) {
    // Profile of the half circle from pole to pole, as two quarter arcs whose corners are the odd
    // entries. v = 0 is the lower pole, v = 1 the equator and v = 2 the upper pole. The first and
    // last row shrink to one point each because their radius is 0.
    const double up[] = {-1, -1, 0, 1, 1}, out[] = {0, 1, 1, 1, 0};
    Numbers points;
    for (int j = 0; j < 5; ++j)
        for (int i = 0; i < 7; ++i) {
            // Around the axis there are three arcs of 120 degrees. Their corners, at odd i, lie at
            // twice the radius with weight 1/2, and the quarter arcs bring in the factor √0.5 for
            // odd j. Point i = 1, j = 1 has the weight √0.5 / 2 = 0.354.
            const double r = out[j] * (1 + i % 2), weight = (j % 2 ? std::sqrt(0.5) : 1) / (1 + i % 2);
            const JtVec3d p(r * std::cos(i * pi / 3), r * std::sin(i * pi / 3), up[j]);
            // The radii scale the points and leave the weights alone, which stretches the exact
            // ball into an exact ellipsoid.
            for (int d = 0; d < 3; ++d) points.push_back(p[d] * radii[d] * weight);
            points.push_back(weight);
        }
    const auto surface = make<NURBSSurface<double>>();
    surface->set(2, 2, 7, 5, Numbers{0, 0, 0, 1, 1, 2, 2, 3, 3, 3}.data(),
                 Numbers{0, 0, 0, 1, 1, 2, 2, 2}.data(), points.data(), 4);
    return surface;
}
UV uvLine(const JtVec2d& a, const JtVec2d& b) { return make<UVLine<double>>(a, b); }
XYZ line(const JtVec3d& a, const JtVec3d& b) { return make<XYZLine<double>>(a, b); }
// Angles start at the global x, so an axis given here has to be at right angles to it.
XYZ arc(const JtVec3d& centre, double radius, double from = 0, double to = 2 * pi, const JtVec3d& axis = z) {
    return make<XYZCircle<double>>(x, axis, centre, radius, from, to);
}

/// The shortest way on a ball around the origin
XYZ greatArc(const JtVec3d& from, const JtVec3d& to) {
    // The cross product gives the axis. atan2 of its length and the dot product stays accurate for
    // tiny angles as well as for large ones. Both points must have the same length, and they may
    // neither coincide nor be opposite, since no axis is left then.
    const JtVec3d across = cross(from, to);
    return make<XYZCircle<double>>(unit(from), unit(across), origin, length(from), 0.,
                                   std::atan2(length(across), dot(from, to)));
}

/// One face; each coedge has an edge of its own.
struct Sheet : Body {
    // Either curve may be missing. xyz runs as the edge does, and reversed says that the loop
    // passes it backwards. uv is given in the direction of the loop, so a reversed side has its
    // two curves running against each other.
    struct Side {
        XYZ xyz;
        UV uv = {};
        bool reversed = false;
    };
    // Without loops the face is the whole surface. Sides are numbered through all loops in the
    // order given: with four sides in the first loop, the first side of the second has edge 4.
    // Tests that replace edge numbers count on this.
    Sheet(SharedPtr<Surface<double>> surface, const std::vector<std::vector<Side>>& loops,
          LoopKind kind = LoopKind::Unknown) {
        Face& face = faces.emplace_back();
        face.surface = surface;
        for (const std::vector<Side>& sides : loops) {
            face.loops.push_back({{}, kind});
            for (const Side& side : sides) {
                // The number is taken before the edge is appended, so it is the index that the
                // edge is about to get.
                face.loops.back().coedges.push_back({Index(edges.size()), side.reversed, side.uv, {}});
                edges.push_back({side.xyz, {}});
            }
        }
    }
};
std::vector<Sheet::Side> around(const std::vector<JtVec2d>& corners) {
    std::vector<Sheet::Side> sides;
    // The modulo closes the polygon by a side from the last corner back to the first. These sides
    // exist in the parameter plane alone, and their place in space has to come from the surface.
    for (std::size_t i = 0; i < corners.size(); ++i)
        sides.push_back({{}, uvLine(corners[i], corners[(i + 1) % corners.size()])});
    return sides;
}

/// Through all corners, evenly
UV polyline(const std::vector<JtVec2d>& corners) {
    Numbers knots{0}, points;
    for (const JtVec2d& corner : corners) {
        // The size is read before the corner goes in, so the knots are 0, 0, 1, 2 and so on, with
        // the last one repeated after the loop. Three corners give 0 0 1 2 2, the five knots that
        // degree 1 needs.
        knots.push_back(double(points.size() / 2));
        points.insert(points.end(), {corner[0], corner[1]});
    }
    knots.push_back(knots.back());
    const auto curve = make<NURBSUVCurve<double>>();
    curve->set(1, int(corners.size()), knots.data(), points.data(), 2);
    return curve;
}

// What expectSound needs: area is the expected value in the units of the model, slack is the part
// of it that the result may be off by, and degrees is turned into radians before meshing.
struct Case {
    const char* name;
    Body body;
    double area, chord, degrees = 30, slack = 0.05;
};

std::vector<Case> cases() {
    const auto plane = make<Plane<double>>(x, z, origin);
    const auto cylinder = make<Cylinder<double>>(x, z, origin, 10.0);
    const JtVec3d far(4e5, 0, 0), up(0, 0, 5);
    // For an arc of 30 degrees: w is the weight of its middle point, the cosine of half the angle,
    // t places that point on the tangent, and c and s are the end of the arc. They are used by
    // band below.
    const double w = std::cos(pi / 12), t = std::tan(pi / 12), c = std::cos(pi / 6), s = std::sin(pi / 6);
    // The tube is thicker than the ring, so the surface passes through its axis. Between v = 2.5
    // and 3 the distance 2 + 5 cos v is negative, which is why the area of this case is written
    // with a minus sign: -7.5 · (1 - 2.287) = 9.65.
    const auto apple = make<Torus<double>>(x, z, origin, 2.0, 5.0);
    apple->range = {{0, 2.5}, {1.5, 3}};
    const auto ball = make<Sphere<double>>(x, z, origin, 10.0);
    // An ellipse of 5 by 0.05 swung around z at a distance of 20. The ring is 0.1 high, less than
    // the chord of 0.17 it is meshed with, and its two sides of 15 to 25 add up to 2π(625 - 225) =
    // 800π.
    const auto flatRing = make<SpunSurface<double>>(
        make<XYZEllipse<double>>(x, JtVec3d(0, 1, 0), JtVec3d(20, 0, 0), 5.0, 0.05, 0.0, 2 * pi), origin, z,
        2 * pi);
    Numbers pleats; // nine across, with ridges along v
    // Two rows of ten points whose heights alternate between 0 and 1. With degree 1 this makes
    // nine flat strips that are √2 wide and 9 long, folded sharply at the knots.
    for (int i = 0; i < 20; ++i)
        pleats.insert(pleats.end(), {double(i % 10), i < 10 ? 0. : 9., double(i % 2)});
    // The same knots as for the plain pleats, but divided by 9. Most of them have no exact binary
    // form, so a corner put at 2.5 / 9 or 1 / 3 meets them with rounding.
    Numbers ninths{0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 9};
    for (double& knot : ninths) knot /= 9;
    Numbers waist; // three arcs around, and narrow in its middle
    for (const double r : {10, 8, 10})
        for (int i = 0; i < 7; ++i)
            waist.insert(waist.end(), {r * std::cos(i * pi / 3), r * std::sin(i * pi / 3),
                                       double(waist.size() / 28) * 5 / (1 + i % 2), 1. / (1 + i % 2)});
    const auto waisted = make<NURBSSurface<double>>();
    waisted->set(2, 1, 7, 3, Numbers{0, 0, 0, 1, 1, 2, 2, 3, 3, 3}.data(), Numbers{0, 0, .5, 1, 1}.data(),
                 waist.data(), 4);
    Numbers round;
    for (const double height : {0, 20})
        for (int i = 0; i < 7; ++i)
            round.insert(round.end(), {10 * std::cos(i * pi / 3), 10 * std::sin(i * pi / 3),
                                       height / (1 + i % 2), 1. / (1 + i % 2)});
    const auto tube = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, round, 4);
    const auto window = [](double from, double to) {
        const auto at = [](double angle, double height) {
            return JtVec3d(10 * std::cos(angle), 10 * std::sin(angle), height);
        };
        // Runs along the lower arc, up, back along the upper arc and down. The upper arc is drawn
        // in the same sense as the lower one and is therefore passed in reverse, while the last
        // line is already drawn downwards. A window of 1 radian covers 10 by 10.
        return std::vector<Sheet::Side>{{arc({0, 0, 5}, 10, from, to)},
                                        {line(at(to, 5), at(to, 15))},
                                        {arc({0, 0, 15}, 10, from, to), {}, true},
                                        {line(at(from, 15), at(from, 5))}};
    };
    const double off = 1e-13;
    const auto bump = make<NURBSSurface<double>>();
    Numbers heights;
    for (int i = 0; i < 9; ++i)
        heights.insert(heights.end(), {50. * (i % 3), 50. * (i / 3), 100. * ((i % 3 == 1) + (i / 3 == 1))});
    bump->set(2, 2, 3, 3, bezierKnots(2).data(), bezierKnots(2).data(), heights.data(), 3);
    const auto slanted = [](double along) { // a bent sheet, whose second direction runs along the bend too
        const auto surface = make<NURBSSurface<double>>();
        Numbers points;
        // For a negative direction the sheet starts that much further along, so that the way stays
        // between 0 and 25 in both cases and the two sheets cover the same stretch of the bend.
        const double start = along < 0 ? -along : 0, across = 20;
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i) {
                const double way = start + along * i / 2 + across * j / 2;
                // Control values of the square of way = start + along·u + across·v. A linear term
                // takes i/2 and the mixed one i·j/4. For along = 5 and i = j = 2: 25 + 200 + 400 =
                // 625, which is 25². Dividing by 20 puts the sheet on z = -x²/20.
                const double squared = start * start + start * (along * i + across * j) +
                                       along * along * (i == 2) + along * across * i * j / 2 +
                                       across * across * (j == 2);
                points.insert(points.end(), {way, 1.5 * j, -squared / 20});
            }
        surface->set(2, 2, 3, 3, bezierKnots(2).data(), bezierKnots(2).data(), points.data(), 3);
        return Sheet(surface, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}})});
    };
    const auto band = [&](double r) {
        // Three weighted points of the arc from 0 to 30 degrees with radius r. The middle one has
        // its weight w multiplied into both coordinates.
        return Numbers{r, 0, 0, 1, r * w, r * t * w, 0, w, r * c, r * s, 0, 1};
    };
    // The outer arc at radius 19 and the inner at 18.498. The face ends at v = 0.996, that is at
    // 19 - 0.502 · 0.996 = 18.5, where its third edge is drawn.
    Numbers ring = band(19);
    for (double value : band(18.498)) ring.push_back(value);
    // The second row has the radius 0, so it is the tip: all its points lie in one place at height
    // 20, though they keep their weights.
    Numbers cone;
    for (const double tip : {0, 1})
        for (int i = 0; i < 7; ++i)
            cone.insert(cone.end(),
                        {(10 - 10 * tip) * std::cos(i * pi / 3), (10 - 10 * tip) * std::sin(i * pi / 3),
                         20 * tip / (1 + i % 2), 1. / (1 + i % 2)});

    // Areas follow from plain geometry where they can. The island case is 81 for the outline, less
    // 36 for the hole, plus 4 for the island, less 0.125 for the small triangle, whose corners run
    // the same way round as the outline's. The crescents are 100π less 64π. A whole cone of radius
    // 10 and height 20 has 10π times its slant of 22.36. Cases about folded or level shapes pass 0
    // for degrees, and thin ones get more slack, as their chords cut off a large part of them.
    return {
        {"two rings without a seam",
         Sheet(cylinder, {{{arc(origin, 10)}}, {{arc(up, 10, 1, 1 + 2 * pi), {}, true}}}), 100 * pi, 0.01},
        {"a cap without a coedge at its pole",
         Sheet(make<Sphere<double>>(x, z, origin, 2.0), {{{arc(origin, 2)}}}), 8 * pi, 0.01},
        {"a whole torus", Sheet(make<Torus<double>>(x, z, origin, 5.0, 1.0), {}), 20 * pi * pi, 0.01},
        {"far from the origin", Sheet(make<Plane<double>>(x, z, far), {{{arc(far, 8)}}}), 64 * pi, 0.1},
        {"two boundaries",
         Sheet(plane, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}), around({{2, 0}, {4, 0}, {4, 2}, {2, 2}})},
               Body::LoopKind::Outer),
         5, 0.01},
        {"two boundaries that don't say so",
         Sheet(plane, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}), around({{2, 0}, {4, 0}, {4, 2}, {2, 2}})}),
         5, 0.01},
        {"an island in a hole, and a hole that runs the wrong way",
         Sheet(plane, {around({{0, 0}, {9, 0}, {9, 9}, {0, 9}}), around({{1, 1}, {1, 7}, {7, 7}, {7, 1}}),
                       around({{2, 2}, {4, 2}, {4, 4}, {2, 4}}), around({{8, 8}, {8.5, 8}, {8.5, 8.5}})}),
         81 - 36 + 4 - 0.125, 0.01},
        {"windows all around a tube", Sheet(tube, {window(0.2, 1.2), window(3, 4), window(5, 6)}), 300, 0.01},
        {"the same, said to be boundaries",
         Sheet(tube, {window(5, 6), window(0.2, 1.2), window(3, 4)}, Body::LoopKind::Outer), 300, 0.01},
        {"a window past the end of a tube's parameters",
         Sheet(tube, {around({{5, .25}, {7, .25}, {7, .75}, {5, .75}})}, Body::LoopKind::Outer), 200 * pi / 3,
         0.01},
        {"a tab there, in an outline that is one curve",
         Sheet(tube,
               {{{{},
                  polyline({{3, 0},
                            {5, 0},
                            {6, 0},
                            {6, .25},
                            {7, .25},
                            {7, .75},
                            {6, .75},
                            {6, 1},
                            {5, 1},
                            {3, 1},
                            {3, 0}})}}},
               Body::LoopKind::Outer),
         700 * pi / 3, 0.01},
        {"all of a tube, drawn a little past both ends",
         Sheet(tube, {around({{-.015, 0}, {6.015, 0}, {6.015, 1}, {-.015, 1}})}, Body::LoopKind::Outer),
         400 * pi, 0.01},
        {"a hole that touches a side",
         Sheet(plane, {around({{20, 20}, {0, 20}, {0, 0}, {40, 0}, {40, 20}}),
                       {{arc({20, 15, 0}, 5, pi / 2, 2 * pi), {}, true},
                        {arc({20, 15, 0}, 5, 0, pi / 2), {}, true}}}),
         800 - 25 * pi, 0.045},
        {"holes that touch each other",
         Sheet(plane,
               {around({{0, 0}, {40, 0}, {40, 20}, {0, 20}}), around({{5, 10}, {10, 15}, {15, 10}, {10, 5}}),
                around({{25, 10}, {30, 15}, {35, 10}, {30, 5}}),
                around({{15, 10}, {20, 15}, {25, 10}, {20, 5}})}),
         650, 0.01},
        {"a crescent",
         Sheet(plane,
               {{{arc(origin, 10, 0, pi / 2)}, {arc(origin, 10, pi / 2, 2 * pi)}},
                {{arc({0, 2, 0}, 8, pi / 2, 2 * pi), {}, true}, {arc({0, 2, 0}, 8, 0, pi / 2), {}, true}}}),
         36 * pi, 0.029},
        {"a crescent that is sampled unevenly",
         Sheet(plane, {{{nurbsArc(origin, {0, 10, 0}, {-10, 0, 0}, 0, 1.5 * pi, 2)},
                        {nurbsArc(origin, {10, 0, 0}, {0, 10, 0}, 0, pi / 2)}},
                       {{nurbsArc(JtVec3d(0, 2, 0), {0, 8, 0}, {-8, 0, 0}, 0, 1.5 * pi, 2), {}, true},
                        {nurbsArc(JtVec3d(0, 2, 0), {8, 0, 0}, {0, 8, 0}, 0, pi / 2), {}, true}}}),
         36 * pi, 0.029},
        {"a slim face of two edges",
         Sheet(cylinder, {{{arc(origin, 10, 0, 0.3), uvLine({0, 0}, {0.3, 0})},
                           {{}, bezier<NURBSUVCurve<double>>({0.3, 0, 0.15, 0.2, 0, 0}, 2)}}}),
         0.2, 0.2, 30, 0.3},
        {"the inner part of a torus", Sheet(apple, {around({{0, 2.5}, {1.5, 2.5}, {1.5, 3}, {0, 3}})}),
         -7.5 * (1 + 5 * (std::sin(3) - std::sin(2.5))), 0.01},
        {"an S",
         Sheet(make<SweptSurface<double>>(
                   bezier<NURBSXYZCurve<double>>({0, 0, 0, 1, 3, 0, 2, -3, 0, 3, 0, 0}, 3), z, 1.0),
               {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}})}),
         4.786, 0.002, 0},
        {"a section whose line starts far away",
         Sheet(
             make<SweptSurface<double>>(make<XYZLine<double>>(JtVec3d(-3e7, 0, 0), x, 3e7, 3e7 + 1), z, 1.0),
             {around({{3e7, 0}, {3e7 + 1, 0}, {3e7 + 1, 1}, {3e7, 1}})}),
         1, 0.01, 30, 1e-6},
        {"a cone up to its apex",
         Sheet(patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, cone, 4), {around({{0, 0}, {6, 0}, {6, 1}, {0, 1}})}),
         223.6 * pi, 0.0035, 20},
        {"a notched cone up to its apex",
         Sheet(make<Cone<double>>(x, z, origin, 9.0, -std::atan(0.45)),
               {around({{0, 0}, {2.5, 0}, {3, 7}, {3.5, 0}, {2 * pi, 0}, {2 * pi, 20}, {0, 20}})}),
         589.6, 0.004, 20},
        {"a leaf at an apex, slimmer than the sag of its chords",
         Sheet(make<Cone<double>>(x, z, origin, 9.0, -std::atan(0.45)),
               {around({{0, 20}, {.065, 19}, {.13, 20}})}),
         0.0107, 0.1, 30, 0.3},
        {"holes that touch each other at a boundary between them",
         Sheet(ball, {around({{0, -1}, {1, -1}, {1, 1}, {0, 1}}), around({{1, -1}, {2, -1}, {2, 1}, {1, 1}}),
                      around({{1 - 4e-7, 0}, {.7, -.2}, {.7, .2}}),
                      around({{1 - 4e-7, 0}, {1.3, .2}, {1.3, -.2}})}),
         324.6, 0.01},
        {"twisted between straight edges",
         Sheet(patch(1, bezierKnots(1), {0, 0, 0, 10, 0, 0, 0, 10, 0, 10, 10, 10}, 3),
               {{{line(origin, {10, 0, 0})},
                 {line({10, 0, 0}, {10, 10, 10})},
                 {line({10, 10, 10}, {0, 10, 0})},
                 {line({0, 10, 0}, origin)}}}),
         128.08, 0.002},
        {"pleats around a hole",
         Sheet(patch(1, {0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 9}, pleats, 3),
               {around({{0, 0}, {9, 0}, {9, 1}, {0, 1}}), around({{2.5, .3}, {3, .8}, {7.2, .7}, {6, .2}})}),
         9 * std::sqrt(2) * (9 - 2.01), 0.01, 0},
        {"pleats that rounding moves",
         Sheet(patch(1, ninths, pleats, 3), {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}),
                                             around({{2.5 / 9, .3}, {1 / 3., .8}, {.8, .7}, {2 / 3., .2}})}),
         9 * std::sqrt(2) * (9 - 2.01), 0.01, 0},
        {"a waisted ring whose border rounding bends",
         Sheet(waisted, {around({{0, off}, {1, 0}, {2, off}, {3, 0}, {3, 1}, {2, 1 - off}, {1, 1}, {0, 1}})}),
         36 * pi * std::sqrt(29), 0.3, 0},
        {"a strip thinner than the sag of its chords",
         Sheet(ball, {around({{0, .8}, {1, .8}, {1, .8001}, {.37, .8001}, {0, .8001}})}),
         100 * (std::sin(.8001) - std::sin(.8)), 0.1, 30, 1},
        {"a thin curved band",
         Sheet(patch(2, bezierKnots(2), ring, 4),
               {{{bezier<NURBSXYZCurve<double>>(band(19), 4), uvLine({0, 0}, {1, 0})},
                 {{}, uvLine({1, 0}, {1, 0.996})},
                 {arc(origin, 18.5, 0, pi / 6),
                  bezier<NURBSUVCurve<double>>({1, 0.996, 0.5, 0.9962, 0, 0.996}, 2), true},
                 {{}, uvLine({0, 0.996}, {0, 0})}}}),
         18.75 * pi / 12, 1, 20, 0.5},
        {"slanted to the right", slanted(5), 24.75, 0.01, 0, 0.01},
        {"slanted to the left", slanted(-5), 24.75, 0.01, 0, 0.01},
        {"a small piece of a large surface",
         Sheet(bump, {around({{.4, .4}, {.42, .4}, {.42, .42}, {.4, .42}})}), 4.489, 3e-5, 0},
        {"a strip of a large surface", Sheet(bump, {around({{.4, .4}, {.409, .4}, {.409, .42}, {.4, .42}})}),
         2.02, 3e-5, 0},
        {"a narrow window of a tube", Sheet(tube, {window(3, 3.04)}), 4, 0.01},
        {"a ring flatter than its chords",
         Sheet(flatRing, {around({{0, 0}, {2 * pi, 0}, {2 * pi, 2 * pi}, {0, 2 * pi}})}), 800 * pi, 0.17, 0},
        {"a flat ring that is slit", Sheet(flatRing, {around({{0, 0}, {4, 0}, {4, 2 * pi}, {0, 2 * pi}})}),
         2 * pi * (10 * 20 + (5 + 5 * std::cos(4)) * (15 + 20 + 5 * std::cos(4)) / 2), 0.17, 0},
        {"a ball pressed flatter than its chords",
         Sheet(stretchedBall({.1, 10, 10}), {around({{0, 0}, {3, 0}, {3, 2}, {0, 2}})}), 200 * pi, 2.8, 0,
         0.4},
        {"a ball drawn out to a needle",
         Sheet(stretchedBall({.1, .1, 10}), {around({{0, 0}, {3, 0}, {3, 2}, {0, 2}})}), pi * pi, 0.4, 0,
         0.5},
        {"spun down to the axis",
         Sheet(make<SpunSurface<double>>(line(origin, {3, 0, 4}), origin, z, 2 * pi), {}), 15 * pi, 0.01},
    };
}

struct Triangles {
    SharedPtr<JtTriStripTopoMesh> mesh;
    Array<unsigned> corners; ///< three each
};

Triangles triangulate(const Body& body, double angle, double chord, int bindings = 0x4A) {
    Triangles made{make<JtTriStripTopoMesh>(bindings), {}};
    // fill answers with the faces it couldn't mesh, and here that list must be empty. The chord is
    // handed over negated, so callers give it as a positive length.
    EXPECT_TRUE(BodyMesher(body).fill(made.mesh, JtBrepTessParams(float(angle), float(-chord))).empty());
    // The mesh holds strips. They are unrolled into three corners per triangle, which spares the
    // callers the alternating sense of strips.
    made.mesh->appendTriangles(0, made.mesh->numPrims(), made.corners);
    return made;
}

/// Meshes a face and looks at it from all sides. Answers how many triangles it took.
std::size_t expectSound(const Case& c) {
    constexpr int withTextureCoordinates = 0x24A;
    const auto [mesh, corners] = triangulate(c.body, c.degrees * pi / 180, c.chord, withTextureCoordinates);
    const VertexArrays& records = mesh->vtxRecPool()->arrays();
    const Surface<double>& surface = *c.body.faces[0].surface;
    const UVBox<double> range = surface.paramRange();
    // Four things are gathered in one pass: the total area, the largest distance of a triangle
    // from the surface, the largest error of the texture places, and the number of triangles that
    // face away from their normals.
    double area = 0, worst = 0, askew = 0;
    int turned = 0, withoutNormal = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        JtVec3d p[3], normals;
        for (int k = 0; k < 3; ++k) {
            p[k] = JtVec3d(JtVec3f::from(&records.coords[3 * corners[i + k]]));
            const JtVec3d normal(JtVec3f::from(&records.normals[3 * corners[i + k]]));
            withoutNormal += length(normal) < 0.99;
            normals += normal;
            if (!surface.isA(NURBSSurface<double>::classTypeID())) continue; // others are cut to the face
            // The two texture numbers of a corner are its parameters, scaled to 0 to 1 over the
            // range of the surface. Scaled back and evaluated they must lead to the corner again.
            const float* const t = &records.channels[0][2 * corners[i + k]];
            JtVec3d q;
            // The clamp is needed because float rounding can carry the scaled value slightly past
            // the end of the range.
            surface.evaluate(range.clamp({std::lerp(range.min[0], range.max[0], double(t[0])),
                                          std::lerp(range.min[1], range.max[1], double(t[1]))}),
                             q);
            askew = std::max(askew, length(q - p[k]));
        }
        const JtVec3d across = cross(p[1] - p[0], p[2] - p[0]);
        area += length(across) / 2;
        // The normals of the three corners are summed and compared with the direction in which the
        // triangle turns. Flat needles give a product close to 0 with either sign, hence the small
        // margin.
        turned += dot(across, normals) < -1e-5; // beyond rounding
        // Inverting a point is slow, so about 200 triangles are taken at even distances: with 3000
        // of them, 9000 / 600 = 15 and every sixteenth is looked at. Those larger than half a
        // percent of the face are examined in any case, since a wrongly placed one is most likely
        // among them.
        if (i % (3 * (1 + corners.size() / 600)) != 0 && length(across) < 0.01 * c.area) continue;
        // A point off the centre, with half of the weight on the first corner, so that it doesn't
        // fall on a line of symmetry of the triangle.
        const JtVec3d inside = p[0] * 0.5 + (p[1] + p[2]) * 0.25;
        JtVec2d uv;
        JtVec3d foot, normal;
        surface.invert(inside, uv);
        surface.evaluateNormal(uv, foot, normal);
        // Measured along the normal at the foot, so a foot that inversion finds slightly to the
        // side hardly counts.
        worst = std::max(worst, std::abs(dot(inside - foot, normal)));
    }
    EXPECT_NEAR(area / c.area, 1, c.slack);
    EXPECT_EQ(turned, 0);
    EXPECT_EQ(withoutNormal, 0);
    EXPECT_LT(worst, 3 * c.chord);
    EXPECT_LT(askew, 0.01 * std::sqrt(c.area));
    return corners.size() / 3;
}

/// A cubic surface beside the points that f gives over the unit square, the nearer the more control points.
SharedPtr<Surface<double>> cubic(int nu, int nv, const std::function<JtVec3d(double, double)>& f) {
    // nu and nv must be at least 4, as the knots divide by count - 3. With 4 the knots are four
    // zeros and four ones, a single piece.
    const int count[] = {nu, nv};
    Numbers knots[2], at[2], points;
    for (int d = 0; d < 2; ++d) {
        for (int i = -3; i <= count[d]; ++i)
            knots[d].push_back(std::clamp(double(i) / (count[d] - 3), 0., 1.));
        for (int i = 0; i < count[d]; ++i)
            at[d].push_back((knots[d][i + 1] + knots[d][i + 2] + knots[d][i + 3]) / 3);
    }
    for (const double v : at[1])
        for (const double u : at[0]) {
            const JtVec3d p = f(u, v);
            points.insert(points.end(), {p[0], p[1], p[2]});
        }
    const auto surface = make<NURBSSurface<double>>();
    surface->set(3, 3, nu, nv, knots[0].data(), knots[1].data(), points.data(), 3);
    return surface;
}

TEST(TrimmedBody, SpendsFewTrianglesOnTwistedFaces) {
    const auto turned = [](double radius, double angle, double height) {
        return JtVec3d(radius * std::cos(angle), radius * std::sin(angle), height);
    };
    // Its parameter lines run around at a constant height, and along the helix.
    const auto root =
        cubic(30, 150, [&](double u, double v) { return turned(4.2, u * pi / 4 + v * 4 * pi, 2 * v); });
    const auto wavyRoot = cubic(30, 150, [&](double u, double v) {
        return turned(4.2 + 0.002 * std::sin(2 * pi * u), u * pi / 4 + v * 4 * pi, v);
    });
    const auto auger =
        cubic(4, 150, [&](double u, double v) { return turned(2 + 8 * u, v * 4 * pi, 20 * v); });
    const auto plate = patch(1, bezierKnots(1), {0, 0, 0, 10, 0, 0, 0, 10, 0, 10, 10, 10}, 3);
    Numbers cover; // between a wavy edge and one that also rises
    for (int i = 0; i < 16; ++i)
        cover.insert(cover.end(), {i % 8 * 400 / 7. + i / 8 * 300, i / 8 * 300.,
                                   Numbers{0, 9, -12, 15, -15, 12, -9, 0}[i % 8] + i / 8 * (i % 8)});
    struct Row {
        const char* name;
        SharedPtr<Surface<double>> surface;
        double area, chord;
        std::size_t most;
    };
    for (const Row& row : {Row{"the root of a thread", root, 2.1 * pi, 0.03, 200},
                           {"a fine root", root, 2.1 * pi, 0.001, 2500},
                           {"a root with a slight wave across", wavyRoot, 3.341, 0.001, 12000},
                           {"an auger", auger, 627.7, 0.0025, 15000},
                           {"a twisted plate", plate, 128.08, 0.002, 4500},
                           {"a slanted cover", patch(7, bezierKnots(7), cover, 3), 120000, 0.05, 120}}) {
        SCOPED_TRACE(row.name);
        const Sheet sheet(row.surface, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}})});
        // The bound on the number of triangles is the point of this test. expectSound runs first,
        // so a low count can't be bought with a loose or torn mesh.
        EXPECT_LT(expectSound({row.name, sheet, row.area, row.chord, 30, 0.02}), row.most);
    }
}

TEST(TrimmedBody, MeshesWhatModellersMake) {
    std::vector<Case> all = cases();
    const Case& crescent =
        *std::ranges::find(all, "a crescent", [](const Case& c) { return std::string(c.name); });
    // push_back may move the cases in memory, so the reference crescent can dangle afterwards. Its
    // parts are copied while the new case is put together, and from here on the new one is reached
    // by back().
    all.push_back({"a coarse crescent from behind", crescent.body, crescent.area, 1.44, 60, 0.1});
    all.back().body.faces[0].reversed = true;
    const auto wave =
        cubic(9, 4, [](double u, double v) { return JtVec3d(u, v, 0.05 * std::sin(2 * pi * u)); });
    all.push_back({"a bend whose corners lie level",
                   Sheet(wave, {around({{.05, .5}, {.5, .05}, {.95, .5}, {.5, .95}})}), .415, .001, 0, .01});
    for (const Case& c : all) {
        SCOPED_TRACE(c.name);
        expectSound(c);
    }
}

double areaAt(double chord, const Body& body) {
    // The angle is fixed at 0.1, so the chord is what the callers control. Areas are summed
    // without sign: a fold or a doubled triangle adds to the sum and shows as too much area.
    const auto [mesh, corners] = triangulate(body, 0.1, chord);
    const auto& coords = mesh->vtxRecPool()->arrays().coords;
    double area = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const auto corner = [&](int k) { return JtVec3d(JtVec3f::from(&coords[3 * corners[i + k]])); };
        area += length(cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
    }
    return area;
}

/// Sides of triangles that no other triangle closes.
int openSides(const Body& body, double chord) {
    // The angle is 0 here, so the chord decides how fine the mesh gets.
    const auto [mesh, triangles] = triangulate(body, 0, chord);
    const auto& coords = mesh->vtxRecPool()->arrays().coords;
    const auto at = [&](std::size_t i) { // with one zero
        const float* p = &coords[3 * triangles[i]];
        return std::array{p[0] + 0.f, p[1] + 0.f, p[2] + 0.f};
    };
    // Keyed by the places of the two ends and not by vertex numbers, because faces and the two
    // sides of a seam have vertices of their own in the same place.
    std::map<std::set<std::array<float, 3>>, int> sides;
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const auto a = at(i), b = at(i % 3 < 2 ? i + 1 : i - 2);
        // A side counts +1 in one direction and -1 in the other, so where two neighbouring
        // triangles agree on their sense, the sum is 0. A side whose ends coincide adds nothing.
        sides[{a, b}] += a < b ? 1 : a > b ? -1 : 0;
    }
    // A mesh that is nearly empty would have few open sides too, so a number of triangles is
    // required before the answer means anything.
    EXPECT_GT(triangles.size(), 300u);
    return int(std::ranges::count_if(sides, [](const auto& side) { return side.second != 0; }));
}

TEST(TrimmedBody, FindsAHoleOnItsOwnSideOfAFlatTube) {
    const double seam = 0.3, height = 10;
    // The two walls are at most 0.2 to 0.002 apart, and the area is meshed at a chord of 0.01. Of
    // a point on one wall, the opposite wall can be nearer than that chord, so nearness alone
    // doesn't tell the sides apart.
    for (const double thick : {0.1, 3e-3, 1e-3}) {
        SCOPED_TRACE(thick);
        const auto at = [&](double angle, double z) {
            return JtVec3d(10 * std::cos(angle), thick * std::sin(angle), z);
        };
        Numbers wall;
        for (const double z : {0., height})
            for (int i = 0; i < 7; ++i) {
                // Corners between arcs have twice the distance and half the weight, so x and y can
                // be used as they are. Only the height is divided.
                const JtVec3d p = at(seam + i * pi / 3, z / (1 + i % 2));
                wall.insert(wall.end(), {p[0], p[1], p[2], 1. / (1 + i % 2)});
            }
        const auto tube = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4);
        const auto across = [&](double z, double from, double to) {
            return nurbsArc(JtVec3d(0, 0, z), {10, 0, 0}, {0, thick, 0}, from, to);
        };
        for (const double from : {0.4, 2.2, 2.7, 2.9, 3.4, 5.3}) { // two of them around the rim
            SCOPED_TRACE(from);
            const double to = from + 0.6;
            // The hole runs up at the first angle, over the top, down at the second angle and back
            // along the bottom, against the sense of the outline. Its curves are given in space
            // alone.
            const Sheet body(tube, {around({{0, 0}, {6, 0}, {6, 1}, {0, 1}}),
                                    {{line(at(from, 2), at(from, 8))},
                                     {across(8, from, to)},
                                     {line(at(to, 8), at(to, 2))},
                                     {across(2, from, to), {}, true}}});
            // Thickness is ignored, so the hole's width is the way its x goes. From 2.2 to 2.8
            // that is |cos 2.2 - cos 2.8| = 0.35. Around the rim at π, x runs out to -1 and back,
            // so both parts are added: from 2.9 to 3.5 they are 0.03 + 0.06. The tube itself
            // covers 4 · 10 around and 10 up.
            const double width = from < pi && to > pi ? 2 + std::cos(from) + std::cos(to)
                                                      : std::abs(std::cos(from) - std::cos(to));
            EXPECT_NEAR(areaAt(0.01, body), 400 - 60 * width, 2);
        }
    }
}

TEST(TrimmedBody, MeshesSlimHolesWhoseTwoCurvesRunAtDifferentSpeeds) {
    const double width = 2, length = 35, share = 0.25;
    const JtVec3d middle(width / 2, length / 2, 0);
    const auto strip = patch(1, bezierKnots(1), {0, 0, 0, width, 0, 0, 0, length, 0, width, length, 0}, 3);
    for (double start = 0; start < 1.5; start += 0.1) {
        SCOPED_TRACE(start);
        const Sheet body(
            strip,
            {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}),
             {{make<XYZEllipse<double>>(x, z, middle, share * width, share * length, start, start + 2 * pi),
               nurbsArc(JtVec2d(.5, .5), {share, 0}, {0, share}, start, start + 2 * pi)}}});
        EXPECT_NEAR(areaAt(0.01, body), (1 - pi * share * share) * width * length, 0.2);
    }
}

TEST(TrimmedBody, ClosesAHoleWhoseSidesCrossBesideItsCorners) {
    Numbers flat;
    for (int i = 0; i < 9; ++i) flat.insert(flat.end(), {10. * (i % 3), 10. * (i / 3), 0});
    const auto sheet = make<NURBSSurface<double>>();
    sheet->set(2, 2, 3, 3, bezierKnots(2).data(), bezierKnots(2).data(), flat.data(), 3);
    // A triangle whose sides are bowed outwards by quadratic curves. It has an area of 0.018 in
    // the unit square, which is 7.2 of the 400 that the sheet covers.
    const JtVec2d corners[] = {{.4, .45}, {.5, .6}, {.6, .45}},
                  middles[] = {{.435, .5325}, {.565, .5325}, {.5, .435}};
    for (unsigned seed = 0; seed < 40; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto loosely = [&](const JtVec2d& p) {
            std::uniform_real_distribution<double> off(-1e-3, 1e-3);
            // The two numbers are drawn in separate statements. As arguments of one call their
            // order would be up to the compiler, and a seed could then give different holes.
            const double u = p[0] + off(random);
            return JtVec2d(u, p[1] + off(random));
        };
        std::vector<Sheet::Side> hole;
        for (int i = 0; i < 3; ++i) {
            const JtVec2d &from = corners[i], &over = middles[i], &to = corners[(i + 1) % 3];
            // Start and end are moved independently for each side. At a corner, neighbouring
            // curves in the plane therefore miss or cross each other by up to about 0.001, while
            // their curves in space still share the exact corner.
            const JtVec2d start = loosely(from), end = loosely(to);
            hole.push_back(
                {bezier<NURBSXYZCurve<double>>({20 * from[0], 20 * from[1], 0, 20 * over[0], 20 * over[1], 0,
                                                20 * to[0], 20 * to[1], 0},
                                               3),
                 bezier<NURBSUVCurve<double>>({start[0], start[1], over[0], over[1], end[0], end[1]}, 2)});
        }
        const Sheet body(sheet, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}), hole});
        EXPECT_NEAR(areaAt(1e-5, body), 392.8, 0.1);
    }
}

TEST(TrimmedBody, SpendsNoTrianglesOnCreases) {
    std::vector<Case> all = cases();
    const auto pleats = std::ranges::find(all, std::string("pleats around a hole"), &Case::name);
    ASSERT_NE(pleats, all.end());
    // The pleats are 1 high, so a chord of 1 allows them to be flattened. A flat mesh has 1/√2 of
    // the area, about 29 percent less, and the slack has to admit that.
    pleats->chord = 1;
    pleats->degrees = 20;
    pleats->slack = 0.4;
    EXPECT_LT(expectSound(*pleats), 200u);
}

TEST(TrimmedBody, MeshesAConeAtEveryChord) {
    const std::vector<Case> all = cases();
    const auto cone = std::ranges::find(all, std::string("a cone up to its apex"), &Case::name);
    ASSERT_NE(cone, all.end());
    // Many chords close to each other, because trouble at the apex may show at some of them and
    // not at others. Sag grows with the square of the step, so the number of triangles may grow as
    // 1/√chord: 300 are allowed at 0.01.
    for (double chord = 0.02; chord > 1e-4; chord *= 0.8) {
        SCOPED_TRACE(chord);
        Case c = *cone;
        c.chord = chord;
        EXPECT_LT(expectSound(c), 30 / std::sqrt(chord));
    }
}

TEST(TrimmedBody, SpendsNoTrianglesOnTheNarrowEndOfACone) {
    const double slope = 0.45, height = 19.95, end = 9 - slope * height; // a radius of 0.02
    const Sheet body(make<Cone<double>>(x, z, origin, 9.0, -std::atan(slope)),
                     {{{arc(origin, 9)}}, {{arc({0, 0, height}, end), {}, true}}});
    // Lateral area of a cut cone: π times the sum of both radii times the slant between them. The
    // upper radius is 9 - 0.45 · 19.95 = 0.0225, far less than the lower one.
    const double area = pi * (9 + end) * std::hypot(height, 9 - end);
    EXPECT_LT(expectSound({"", body, area, 0.003, 0}), 500u);
}

TEST(TrimmedBody, SpendsNoTrianglesOnBodiesThinnerThanTheChord) {
    // Two flat discs lying along different axes, and a needle. Their thickness of 0.02 is below
    // even the finest chord, so the curvature at their rims must not be followed.
    for (const JtVec3d& radii : {JtVec3d(.01, 10, 10), JtVec3d(10, .01, 10), JtVec3d(.01, .01, 10)}) {
        const Sheet body(stretchedBall(radii), {around({{0, 0}, {3, 0}, {3, 2}, {0, 2}})});
        for (const double chord : {3., 0.3, 0.1}) {
            const auto [mesh, corners] = triangulate(body, 0, chord);
            EXPECT_LT(corners.size() / 3, 1000u);
        }
    }
}

/// Bezier arcs that follow each other smoothly, as most modellers write what they have approximated.
void addArcs(const std::function<JtVec3d(double)>& path, int count, Numbers& points) {
    for (int i = 0; i <= count; ++i)
        for (const double side : {-1, 1}) {
            const bool end = i == (side < 0 ? 0 : count);
            // Around each joint one control point lies before it and one after, a third of the
            // derivative away. The difference over 0.02 is the derivative, and with the third that
            // makes 1 / 0.06. The path is also asked for places 0.01 beyond its ends, so it must
            // be defined there.
            const JtVec3d p = end ? path(i) : path(i) + side * (path(i + 0.01) - path(i - 0.01)) * (1 / 0.06);
            points.insert(points.end(), {p[0], p[1], p[2]});
        }
}
// Four knots at the ends and double ones between: count 3 gives 0 0 0 0 1 1 2 2 3 3 3 3. That fits
// the 2 · count + 2 points of addArcs, and the joints stay smooth to the first derivative.
Numbers knotsOfArcs(int count) {
    Numbers knots(4, 0);
    for (int i = 1; i < count; ++i) knots.insert(knots.end(), 2, i);
    knots.insert(knots.end(), 4, count);
    return knots;
}

/// A curve through points of a path, close enough to lie on any surface that the path follows.
XYZ drawn(const std::function<JtVec3d(double)>& path, int count = 32) { // over 0 to 1
    Numbers points;
    // The path is given over 0 to 1, whereas the curve made of it has the parameters 0 to count.
    addArcs([&](double step) { return path(step / count); }, count, points);
    const auto curve = make<NURBSXYZCurve<double>>();
    curve->set(3, 2 * count + 2, knotsOfArcs(count).data(), points.data(), 3);
    return curve;
}

TEST(TrimmedBody, MeshesFacesWhoseParametersAreFarWiderOneWay) {
    Numbers points;
    for (int i = 0; i < 16; ++i)
        points.insert(points.end(), {10. * (i % 4), 10. * (i / 4), i == 5 || i == 10 ? 6. : 0.});
    // Scaling the knots changes the parameters and leaves the shape alone, so one area has to come
    // out for all three. In the last case a unit of u means a billionth of what a unit of v does.
    for (const JtVec2d& width : {JtVec2d(1, 1), JtVec2d(1e-4, 1e3), JtVec2d(1e6, 1e-3)}) {
        SCOPED_TRACE(width[0]);
        Numbers knots[2] = {bezierKnots(3), bezierKnots(3)};
        for (int d = 0; d < 2; ++d)
            for (double& knot : knots[d]) knot *= width[d];
        const auto hill = make<NURBSSurface<double>>();
        hill->set(3, 3, 4, 4, knots[0].data(), knots[1].data(), points.data(), 3);
        const auto along = [&](const JtVec2d& from, const JtVec2d& to, double bulge) {
            return drawn([=](double t) {
                // The straight way in the unit square, pushed to its left by bulge · t(1 - t) of
                // its length, a quarter at the middle. Going from e to f and back with bulge 1
                // encloses a hole that runs clockwise.
                const JtVec2d way = to - from,
                              uv = from + way * t + JtVec2d(-way[1], way[0]) * (bulge * t * (1 - t));
                JtVec3d p;
                // The square is stretched to the knots here, so the edges lie at the same places
                // in space for each width.
                hill->evaluate({uv[0] * width[0], uv[1] * width[1]}, p);
                return p;
            });
        };
        const JtVec2d a(.1, .1), b(.9, .1), c(.9, .9), d(.1, .9), e(.3, .5), f(.7, .6);
        const Sheet body(hill, {{{along(a, b, 0)}, {along(b, c, 0)}, {along(c, d, 0)}, {along(d, a, 0)}},
                                {{along(e, f, 1)}, {along(f, e, 1)}}});
        EXPECT_NEAR(areaAt(0.01, body), 529.4, 0.5);
    }
}

TEST(TrimmedBody, MeshesRoundFacesWhoseHolesTouchTheirBorderWhereverItIsCut) {
    const double height = 3, half = 0.4, below = -1e-10; // by rounding
    // A frame around a slanted axis, so that no coordinate of the rim or the hole is a round
    // number.
    const JtVec3d axis = unit(JtVec3d(1, 2, 3)), front = unit(cross(axis, x)), left = cross(axis, front);
    const auto cone = make<Cone<double>>(front, axis, origin, 10.0, -std::atan(0.5));
    double hole = 0; // as long as the cone is high there
    for (int i = 0; i < 1000; ++i) {
        // The hole is summed over 1000 thin rings. Its width is a diamond's, widest at height 3
        // with 0.8 radians. There the radius is 10 - 1.5 = 8.5, and √1.25 turns height into slant.
        const double up = 2 * height * (i + .5) / 1000;
        hole +=
            2 * half * (1 - std::abs(up / height - 1)) * (10 - up / 2) * std::sqrt(1.25) * 2 * height / 1000;
    }
    // The start moves both the rim's ends and the hole around the cone, past the place where the
    // parameters of the surface begin.
    for (double start = 0; start < 6; start += 0.17) {
        SCOPED_TRACE(start);
        const auto side = [&](double from, double low, double to, double high) {
            return Sheet::Side{drawn([=](double t) {
                const double angle = start + std::lerp(from, to, t), up = std::lerp(low, high, t);
                return (front * std::cos(angle) + left * std::sin(angle)) * (10 - up / 2) + axis * up;
            })};
        };
        // The rim is two arcs that meet at the angles 0 and 2. The hole begins at the angle 0 as
        // well, lower than the rim by a rounding error, so it touches a vertex of the outline.
        const Sheet body(cone, {{side(0, 0, 2, 0), side(2, 0, 2 * pi, 0)},
                                {side(0, below, -half, height), side(-half, height, 0, 2 * height),
                                 side(0, 2 * height, half, height), side(half, height, 0, below)}});
        EXPECT_NEAR(areaAt(0.005, body), 100 * pi * std::sqrt(1.25) * 2 - hole, 2);
    }
}

TEST(TrimmedBody, SpendsNoTrianglesOnEdgesAsShortAsRounding) {
    const double height = 20, slant = std::hypot(10, height);
    const auto cone = make<Cone<double>>(x, z, origin, 10.0, -std::atan(10 / height));
    for (const double gap : {1e-6, 2e-7}) { // between the tip and a slim hole
        SCOPED_TRACE(gap);
        const auto half = [&](double from) {
            return Sheet::Side{drawn([=](double t) {
                // The hole is an ellipse 4 long and 0.1 wide, laid out on the unrolled cone with
                // along counted from the tip. It begins at the gap, which is far shorter than
                // anything the chord of 0.01 can notice.
                const double turn = 2 * pi * (from + t / 2), along = gap + 2 * (1 - std::cos(turn)),
                             across = 0.05 * std::sin(turn);
                // Back from the unrolled sheet: the distance from the tip becomes a fraction of
                // the slant, and the angle grows by slant / 10 = 2.24, since unrolling squeezes a
                // full turn into that much less.
                const double down = std::hypot(along, across) / slant,
                             angle = std::atan2(across, along) * slant / 10;
                return JtVec3d(10 * down * std::cos(angle), 10 * down * std::sin(angle), height * (1 - down));
            })};
        };
        const Sheet body(cone, {{{arc(origin, 10)}}, {half(0), half(0.5)}});
        const auto [mesh, corners] = triangulate(body, 0.2, 0.01);
        EXPECT_LT(corners.size() / 3, 400u);
    }
}

TEST(TrimmedBody, MeshesConesWhoseHolesEndBetweenAChordOfTheRimAndItsArc) {
    for (const double height : {1., 5., 12.}) {
        const auto cone = make<Cone<double>>(x, z, origin, 10.0, -std::atan(10 / height));
        for (double start = 0.1; start < 6; start += 0.97) {
            SCOPED_TRACE(testing::Message() << "height " << height << ", from " << start);
            const auto side = [&](double from, double low, double to, double high) {
                return Sheet::Side{drawn([=](double t) {
                    const double angle = start + std::lerp(from, to, t), up = std::lerp(low, high, t);
                    return JtVec3d(std::cos(angle), std::sin(angle), 0) * (10 - 10 * up) + z * (up * height);
                })};
            };
            const auto hole = [&](double at, double low) { // up to a fifth of the height
                // A diamond of 0.2 radians by a fifth of the height. Its lowest corner is 1e-5 or
                // 3e-5 of the height above the rim, nearer to the arc than the chords that replace
                // it at a tolerance of 0.2. That corner can therefore lie outside the straightened
                // rim.
                return std::vector{side(at, low, at - .1, .1), side(at - .1, .1, at, .2),
                                   side(at, .2, at + .1, .1), side(at + .1, .1, at, low)};
            };
            const Sheet body(cone, {{{arc(origin, 10)}}, hole(0, 3e-5), hole(2, 1e-5)});
            // A hole has an area of 0.02 in angle and height, at a mean radius of 9. Two of them
            // take 2 · 0.18 = 0.36 times the slant from the cone's 10π times the slant.
            expectSound({"", body, (10 * pi - 0.36) * std::hypot(10, height), 0.2});
        }
    }
}

TEST(TrimmedBody, LeavesNoTriangleUprightWhereAHoleTouchesTheSeam) {
    const auto ball = stretchedBall({10, 10, 10});
    for (const double chord : {0.5, 0.1, 0.02})
        for (double place = 0.61; place < 1.4; place += 0.09) {
            SCOPED_TRACE(testing::Message() << place << " up, at chord " << chord);
            const Sheet body(ball,
                             {around({{0, 0}, {3, 0}, {3, 2}, {0, 2}}),
                              around({{3, place}, {2.6, place - .15}, {2.2, place}, {2.6, place + .15}})});
            const auto [mesh, corners] = triangulate(body, 0.5, chord);
            const auto& coords = mesh->vtxRecPool()->arrays().coords;
            double least = 1; // the cosine between a triangle and the ball
            for (std::size_t i = 0; i < corners.size(); i += 3) {
                const auto at = [&](int k) { return JtVec3d(JtVec3f::from(&coords[3 * corners[i + k]])); };
                const JtVec3d ab = at(1) - at(0), ac = at(2) - at(0), across = cross(ab, ac);
                // Needles lower than a tenth of the chord are skipped, as their direction is
                // rounding. For the others the sum of the corners points outwards from the ball's
                // centre, so the cosine is near 1 for a triangle that lies on the ball and near 0
                // for one that stands upright.
                if (length(across) > 0.1 * chord * std::max({length(ab), length(ac), length(ac - ab)}))
                    least = std::min(least, dot(unit(across), unit(at(0) + at(1) + at(2))));
            }
            EXPECT_GT(least, 0.5);
        }
}

TEST(TrimmedBody, ClosesFacesBetweenHolesThatAlmostTouch) {
    // The second diamond begins at 15.00005 where the first ends at 15. The strip of face between
    // them is two hundred times narrower than the chord.
    const double gap = 5e-5;
    const auto diamond = [](double left) {
        return std::vector<JtVec2d>{{left, 10}, {left + 5, 15}, {left + 10, 10}, {left + 5, 5}};
    };
    const auto inSpace = [](const std::vector<JtVec2d>& corners) {
        std::vector<Sheet::Side> sides = around(corners);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const JtVec2d &a = corners[i], &b = corners[(i + 1) % corners.size()];
            // Replaces the side in the plane by one in space, so the hole has to be found on the
            // surface first.
            sides[i] = {line({a[0], a[1], 0}, {b[0], b[1], 0})};
        }
        return sides;
    };
    Body body = Sheet(make<Plane<double>>(x, z, origin), {inSpace({{0, 0}, {40, 0}, {40, 20}, {0, 20}}),
                                                          inSpace(diamond(5)), inSpace(diamond(15 + gap))});
    for (const int hole : {1, 2}) { // which another face fills
        Body::Face& inlay = body.faces.emplace_back();
        inlay.surface = body.faces[0].surface;
        // The loop is copied with its edge numbers, so the inlay shares its edges with the hole.
        // The samples on both sides of an edge must then be the same.
        inlay.loops.push_back(body.faces[0].loops[std::size_t(hole)]);
        // To run a loop backwards, the order of the coedges and the sense of each have to be
        // turned. One without the other would leave a chain that doesn't connect.
        std::ranges::reverse(inlay.loops[0].coedges);
        for (Body::Coedge& coedge : inlay.loops[0].coedges) coedge.reversed = !coedge.reversed;
    }
    const auto [mesh, corners] = triangulate(body, 0, 0.01);
    const float* const coords = mesh->vtxRecPool()->arrays().coords.data();
    std::map<std::pair<std::array<float, 2>, std::array<float, 2>>, int> sides;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto place = [&](std::size_t k) {
            const float* const p = coords + 3 * corners[k];
            return std::array{p[0], p[1]};
        };
        const auto a = place(i), b = place(i % 3 == 2 ? i - 2 : i + 1);
        // A side is stored under its ends in ascending order and counted up or down by its
        // direction. Sides between the plate and its inlays cancel out just as those within a face
        // do.
        a < b ? ++sides[{a, b}] : --sides[{b, a}];
    }
    for (const auto& [side, count] : sides) {
        const auto& [a, b] = side;
        // Both ends have to lie on the same border line. A side that merely touches the border
        // with one end must still be closed by a neighbour.
        const auto isBorder = [&](int d, float at) {
            return std::max(std::abs(a[d] - at), std::abs(b[d] - at)) < 1e-5f;
        };
        const bool border = isBorder(0, 0) || isBorder(0, 40) || isBorder(1, 0) || isBorder(1, 20);
        EXPECT_TRUE(count == 0 || border) << a[0] << ' ' << a[1] << " to " << b[0] << ' ' << b[1];
    }
}

TEST(TrimmedBody, KeepsFacesWithSlitsAsNarrowAsTheToleranceOfTheLightForm) {
    const auto onWall = [](double u, double v) {
        return JtVec3d(15 * std::cos(u / 8), 15 * std::sin(u / 8), v);
    };
    Numbers wall;
    for (const double v : {0, 15}) addArcs([&](double u) { return onWall(u, v); }, 8, wall);
    const auto surface = patch(3, knotsOfArcs(8), wall, 3);
    for (const double place : {3.7, 4.2}) {
        Numbers points; // a slit of 0.1 by 0.02
        const auto aroundSlit = [&](double step) {
            const double angle = -pi * step / 8;
            // 0.08 / 3 in u is an angle of 0.0033 at radius 15, half the slit's width of 0.1. The
            // step counts backwards, so the slit runs the way of a hole, and 16 steps complete the
            // turn.
            return onWall(place + 0.08 / 3 * std::cos(angle), 7 + 0.01 * std::sin(angle));
        };
        addArcs(aroundSlit, 16, points);
        const auto slit = make<NURBSXYZCurve<double>>();
        slit->set(3, 34, knotsOfArcs(16).data(), points.data(), 3);
        const Sheet sheet(surface, {around({{0, 0}, {8, 0}, {8, 1}, {0, 1}}), {{slit}}});
        // The tolerances lie below, at and above the slit's height of 0.02. With the larger ones
        // its two long sides can't be told apart by distance, and the face must still come through
        // the conversion and be meshed.
        for (const double tolerance : {0.01, 0.02, 0.04, 0.1}) {
            SCOPED_TRACE(tolerance);
            const auto mesh = make<JtTriStripTopoMesh>(0x4A);
            const auto light = toUlpBrep(sheet, 1, tolerance);
            EXPECT_TRUE(tessellateBody(light, JtBrepTessParams(0.2f, -0.03f), mesh).empty());
        }
    }
}

TEST(TrimmedBody, MeshesFoilsWhoseSkinIsCutCloseToTheNose) {
    const double width = 50, thick = 0.05, height = 30, turn = 2.5;
    // The noses of the ellipse are at the angles 0 and π. The first piece passes π by 0.1, the
    // second starts 0.12 before it, and the third passes 2π by 0.28.
    for (const double from : {0.748, 3.017, 4.064}) {
        SCOPED_TRACE(from);
        const auto across = [&](double at) {
            return make<XYZEllipse<double>>(x, z, JtVec3d(0, 0, at), width, thick, from, from + turn);
        };
        const auto up = [&](double angle) {
            const JtVec3d foot(width * std::cos(angle), thick * std::sin(angle), 0);
            return line(foot, foot + height * z);
        };
        const auto foil = make<SweptSurface<double>>(
            make<XYZEllipse<double>>(x, z, origin, width, thick, 0., 2 * pi), z, height);
        const Sheet skin(
            foil, {{{across(0)}, {up(from + turn)}, {across(height), {}, true}, {up(from), {}, true}}});
        double length = 0;
        for (double angle = from; angle < from + turn; angle += 0.001)
            length += width * std::abs(std::sin(angle)) * 0.001;
        EXPECT_LT(expectSound({"", skin, length * height, 0.1, 0}), 60u);
    }
}

/// Its axis is z. Both parameters run from 0 to 4.
SharedPtr<Surface<double>> stretchedRing(double stretch) {
    // A full circle as four quarter arcs. Odd entries are the corners of the square around it and
    // get the weight w. The tables serve both for the turn around the axis and for the one around
    // the tube.
    const double cosine[] = {1, 1, 0, -1, -1, -1, 0, 1, 1}, sine[] = {0, 1, 1, 1, 0, -1, -1, -1, 0};
    const double w = std::sqrt(0.5);
    const Numbers quarters{0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4};
    Numbers points;
    for (int j = 0; j < 9; ++j)
        for (int i = 0; i < 9; ++i) {
            // A point that is a corner in both directions has the product of both weights, 1/2.
            // The stretch is applied to x alone, which keeps the ring exact but makes it oval.
            const double out = 10 + 3 * cosine[j], weight = (i % 2 ? w : 1) * (j % 2 ? w : 1);
            points.insert(points.end(), {stretch * out * cosine[i] * weight, out * sine[i] * weight,
                                         3 * sine[j] * weight, weight});
        }
    const auto ring = make<NURBSSurface<double>>();
    ring->set(2, 2, 9, 9, quarters.data(), quarters.data(), points.data(), 4);
    return ring;
}

TEST(TrimmedBody, MeshesAHoleInAStretchedRingWithFewTriangles) {
    for (const double stretch : {8, 15})
        for (const double u : {1.3, 2.4}) {
            SCOPED_TRACE(u);
            const Sheet body(stretchedRing(stretch),
                             {around({{0, 0}, {4, 0}, {4, 4}, {0, 4}}),
                              around({{u, 1.2}, {u, 1.9}, {u + .5, 1.8}, {u + .4, 1.1}})});
            EXPECT_LT(expectSound({"", body, 770 * stretch, 8, 30, 0.1}), 400u);
        }
}

TEST(TrimmedBody, MeshesBandsWhoseSeamHasAnEdgeOnEachSide) {
    const auto ring = stretchedRing(1);
    // At 0 the band's seam lies on that of the surface, at the other two angles the surface's own
    // seam runs somewhere through the band.
    for (const double place : {0., 1., 4.}) // of the seam, around the axis
        for (const auto& [from, to, chord] :
             {std::tuple(0.5, 2.5, 0.05), {2., 8., 0.05}, {-0.001, 0.002, 0.001}}) {
            SCOPED_TRACE(testing::Message() << place << ": " << from << " to " << to);
            const JtVec3d out(std::cos(place), std::sin(place), 0);
            const auto rim = [&](double angle) {
                return make<XYZCircle<double>>(out, z, 3 * std::sin(angle) * z, 10 + 3 * std::cos(angle), 0.,
                                               2 * pi);
            };
            const XYZ seam = make<XYZCircle<double>>(out, cross(out, z), 10. * out, 3., from, to);
            // The seam is listed twice and Sheet makes two edges of it. They have the same place
            // but no number in common, so they can be matched by their shape alone.
            const Sheet band(ring, {{{rim(from)}, {seam}, {rim(to), {}, true}, {seam, {}, true}}});
            // A ring at the angle v has the circumference 2π(10 + 3 cos v), and v advances by 3
            // per radian. The last band is just 0.009 wide, with a chord of 0.001 to match.
            expectSound({"", band, 6 * pi * (10 * (to - from) + 3 * (std::sin(to) - std::sin(from))), chord});
        }
}

/// Of radius 10 around the z axis, with the seam at the angle 0.
SharedPtr<Surface<double>> roundTube() {
    Numbers points;
    for (const double up : {-10., 20.})
        for (int i = 0; i < 7; ++i)
            points.insert(points.end(), {10 * std::cos(i * pi / 3), 10 * std::sin(i * pi / 3),
                                         up / (1 + i % 2), 1. / (1 + i % 2)});
    return patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, points, 4);
}

TEST(TrimmedBody, KeepsASlotOpenThroughWhichTheSeamOfATubeRuns) {
    const auto tube = roundTube();
    double miss = 0; // between the ends of edges
    const auto window = [&](double first, double last, double low, double high, bool isHole) {
        const auto upright = [&](double angle) {
            // miss is captured by reference. Setting it further down therefore changes the edges
            // that later calls make, lifting them by that much off the ends of the arcs.
            const JtVec3d foot(10 * std::cos(angle), 10 * std::sin(angle), miss);
            return line(foot + low * z, foot + high * z);
        };
        const auto along = [&](double height) {
            return make<XYZCircle<double>>(x, z, height * z, 10., first, last);
        };
        const XYZ sides[] = {along(low), upright(last), along(high), upright(first)};
        std::vector<Sheet::Side> loop;
        // For a hole the same four curves are taken from the last to the first, and those passed
        // forwards and backwards change places. i > 1 is right for both orders, as the reversed
        // two come last in each.
        for (const int i : {0, 1, 2, 3})
            loop.push_back(isHole ? Sheet::Side{sides[3 - i], {}, i > 1} : Sheet::Side{sides[i], {}, i > 1});
        return loop;
    };
    for (const double side : {-0.05, -0.01, -0.001}) {
        // The outline spans 0.14 radians across the seam and the slot begins at 0.05, 0.01 or
        // 0.001 before it. The surface's seam at the angle 0 thus runs through the slot, at the
        // last value close beside its edge.
        const Sheet body(tube, {window(-0.07, 0.07, 0, 10, false), window(side, 0.05, 2, 8, true)});
        EXPECT_NEAR(areaAt(0.001, body), 10 * (0.14 * 10 - (0.05 - side) * 6), 0.02) << side;
    }
    // The second round has a tenth of the width, a finer chord and edges that miss each other at
    // their ends.
    miss = 1e-4;
    for (const double side : {-0.005, -0.001, -0.0001}) {
        const Sheet body(tube, {window(-0.007, 0.007, 0, 10, false), window(side, 0.005, 2, 8, true)});
        EXPECT_NEAR(areaAt(1e-5, body), 10 * (0.014 * 10 - (0.005 - side) * 6), 0.002) << side;
    }
}

// Where two surfaces meet, modellers fit the edge: its ends are exact, and between them it strays a little.
TEST(TrimmedBody, MeshesAWindowWhoseSideStraysFromTheSeam) {
    const auto tube = roundTube();
    const auto ring = [](double height) { return arc(height * z, 10, 1, 1 + 2 * pi); };
    for (const double last : {-0.6, 0.6})
        for (const double off : {-1e-3, -1e-4, 1e-4, 1e-3}) {
            const auto along = [&](double height) {
                return make<XYZCircle<double>>(x, z, height * z, 10., std::min(last, 0.), std::max(last, 0.));
            };
            const JtVec3d foot(10 * std::cos(last), 10 * std::sin(last), 0);
            const XYZ other = line(foot + 2 * z, foot + 8 * z),
                      onSeam = bezier<NURBSXYZCurve<double>>(
                          {10, 0, 2, 10, 3 * off, 4, 10, -3 * off, 6, 10, 0, 8}, 3);
            // Decides which upright side comes first, so that the window runs clockwise on
            // whichever side of the seam it lies.
            const bool isRight = last > 0; // of the seam
            const Sheet body(tube, {{{ring(0)}},
                                    {{ring(10), {}, true}},
                                    {{isRight ? onSeam : other},
                                     {along(8)},
                                     {isRight ? other : onSeam, {}, true},
                                     {along(2), {}, true}}});
            EXPECT_NEAR(areaAt(0.001, body), 10 * (2 * pi * 10 - 0.6 * 6), 0.1) << last << " " << off;
        }
}

// A pole lies on no side of the seam, wherever the parameters of an edge end there.
TEST(TrimmedBody, MeshesACapWhoseRimPassesThroughThePole) {
    const auto ball = stretchedBall({10, 10, 10});
    for (const double tilt : {0.1, 25 * pi / 180, 1.})
        for (int turn = 0; turn < 24; ++turn) {
            // The axis leans away from z by tilt, and the circle's points are tilt away from that
            // axis. One of them is therefore the pole itself.
            const JtVec3d out(std::cos(turn * pi / 12), std::sin(turn * pi / 12), 0),
                axis = std::sin(tilt) * out + std::cos(tilt) * z, centre = 10 * std::cos(tilt) * axis;
            // The local x points from the centre of the rim to the pole, so start 0 puts the ends
            // of the edge on the pole and π puts them opposite.
            const JtVec3d x = unit(10 * z - centre), y = cross(axis, x);
            const auto rim = [&](double start) {
                Numbers points;
                for (int i = 0; i < 7; ++i) {
                    const double angle = start + i * pi / 3, weight = 1. / (1 + i % 2);
                    const JtVec3d p =
                        centre * weight + 10 * std::sin(tilt) * (std::cos(angle) * x + std::sin(angle) * y);
                    points.insert(points.end(), {p[0], p[1], p[2], weight});
                }
                const auto curve = make<NURBSXYZCurve<double>>();
                curve->set(2, 7, Numbers{0, 0, 0, 2, 2, 4, 4, 6, 6, 6}.data(), points.data(), 4);
                return curve;
            };
            const double area = 200 * pi * (1 - std::cos(tilt));
            for (const double start : {0., 1., pi})
                EXPECT_NEAR(areaAt(0.01, Sheet(ball, {{{rim(start)}}})), area, 0.03 * area)
                    << tilt << " " << turn << " " << start;
        }
}

TEST(TrimmedBody, MeshesASliverOfABallAndNotItsRest) {
    const double radius = 210, width = 6e-5; // as an angle
    const auto ball = stretchedBall({radius, radius, radius});
    // It ends at the poles of the surface, or elsewhere. The first one begins at the surface's own seam.
    for (const JtVec3d& tip : {z, JtVec3d(1, 2, 2) * (1. / 3)}) {
        // The vector (-2, 2, -1) is at right angles to the slanted tip, and with z as the tip it
        // is simply not parallel to it. a and b then span the plane that the turns are counted in.
        const JtVec3d a = unit(cross(JtVec3d(-2, 2, -1), tip)), b = cross(tip, a);
        const auto side = [&](double angle, double from, double to) {
            const JtVec3d out = std::cos(angle) * a + std::sin(angle) * b;
            // Half a great circle that leaves the tip at the angle 0, passes out at π/2 and
            // arrives at the opposite point at π.
            return make<XYZCircle<double>>(tip, cross(tip, out), origin, radius, from, to);
        };
        // Undoes the angle that a has around z, so that the first side falls on the seam of the
        // ball at the direction x.
        const double start = tip == z ? -std::atan2(a[1], a[0]) : 0;
        for (double turn = start; turn < start + 6; turn += 0.25) {
            const XYZ first[] = {side(turn, 0, 2), side(turn, 2, pi)},
                      second[] = {side(turn + width, 0, 2), side(turn + width, 2, pi)};
            for (const Body::LoopKind kind : {Body::LoopKind::Unknown, Body::LoopKind::Outer}) {
                const Sheet whole(ball, {{{side(turn, 0, pi)}, {side(turn + width, 0, pi), {}, true}}}, kind),
                    halved(ball, {{{first[0]}, {first[1]}, {second[1], {}, true}, {second[0], {}, true}}},
                           kind);
                // The sliver covers 2 · 210² · 6e-5 = 5.3, the rest of the ball more than 550000.
                // Taking the loop the other way round would exceed the bound by far.
                EXPECT_LT(areaAt(0.5, whole), 50) << turn;
                EXPECT_LT(areaAt(0.5, halved), 50) << turn;
            }
        }
    }
}

TEST(TrimmedBody, MeshesAStripAlongAMeridianAndNotTheBall) {
    // The second long side lies in a plane 2e-4 beside the first, so its circle is smaller by a
    // trace, and both keep their distance even where meridians would meet at the pole.
    const double radius = 10, width = 2e-4, across = std::sqrt(radius * radius - width * width);
    const auto ball = make<Sphere<double>>(x, z, origin, radius);
    for (const double angle : {0., 0.7, 4.})
        for (const auto& [first, last] :
             {std::pair(0., pi), std::pair(-1.5, 1.5)}) { // over one pole at least
            const JtVec3d aside(std::cos(angle), std::sin(angle), 0);
            const auto along = [&](double off, double size) {
                return make<XYZCircle<double>>(z, aside, off * aside, size, first, last);
            };
            const auto end = [&](double way) {
                const JtVec3d out = std::cos(way) * z + std::sin(way) * cross(aside, z);
                // A short great arc from one long side to the other: its angle is the one whose
                // sine is width / radius, which ends it exactly on the parallel plane.
                return make<XYZCircle<double>>(out, cross(out, aside), origin, radius, 0.,
                                               std::asin(width / radius));
            };
            const Sheet body(ball, {{{along(0, radius)},
                                     {end(last)},
                                     {along(width, across), {}, true},
                                     {end(first), {}, true}}});
            EXPECT_LT(areaAt(0.05, body), 10) << angle << " " << first;
        }
}

// The edge that cuts the corner begins at the pole, as far as anybody can tell, and ends clear of it.
TEST(TrimmedBody, MeshesAFaceWhoseCornerIsCutBesideThePole) {
    const double radius = 10;
    const auto ball = make<Sphere<double>>(x, z, origin, radius);
    const auto at = [&](double longitude, double fromPole) {
        return radius * JtVec3d(std::sin(fromPole) * std::cos(longitude),
                                std::sin(fromPole) * std::sin(longitude), std::cos(fromPole));
    };
    for (const double start : {0., 1., 2., 3., 4., 5.})
        for (const double width : {0.5, 1.5})
            for (const auto& [first, last] : {std::pair(3e-5, 3e-4), std::pair(3e-4, 3e-5)}) {
                // Starts on the equator and goes up to two points beside the pole, 0.0003 and
                // 0.003 away from it. The cut between them hardly matters for the area, which is
                // that of the full wedge, width · radius².
                const JtVec3d corners[] = {at(start, pi / 2), at(start + width, pi / 2),
                                           at(start + width, first), at(start, last)};
                std::vector<Sheet::Side> sides;
                for (int i = 0; i < 4; ++i) sides.push_back({greatArc(corners[i], corners[(i + 1) % 4])});
                const double area = width * radius * radius;
                EXPECT_NEAR(areaAt(0.01, Sheet(ball, {sides})), area, 0.02 * area) << start << " " << width;
            }
}

// Of a corner that is just too far away to be the pole, the sides pass the pole still nearer.
TEST(TrimmedBody, MeshesATriangleWithACornerBesideThePole) {
    // Gives points of the unit ball. They are multiplied by 10 for the edges, while the formula
    // for the area needs them at length 1.
    const auto at = [](double longitude, double out) {
        return JtVec3d(out * std::cos(longitude), out * std::sin(longitude), std::sqrt(1 - out * out));
    };
    const SharedPtr<Surface<double>> balls[] = {make<Sphere<double>>(x, z, origin, 10.0),
                                                stretchedBall({10, 10, 10})};
    for (const double out : {5e-5, 1.1e-4, 2e-4, 1e-3})
        for (int turn = 0; turn < 24; ++turn)
            for (const double width : {0.1, 1.}) {
                const JtVec3d a = at(turn, out), b = at(2, 0.7), c = at(2 + width, 0.7);
                const double area =
                    200 * std::atan2(dot(a, cross(b, c)), 1 + dot(a, b) + dot(b, c) + dot(c, a));
                for (const SharedPtr<Surface<double>>& ball : balls) {
                    const Sheet body(ball, {{{greatArc(10 * a, 10 * b)},
                                             {greatArc(10 * b, 10 * c)},
                                             {greatArc(10 * c, 10 * a)}}});
                    EXPECT_NEAR(areaAt(0.01, body), area, 0.02 * area) << out << " " << turn << " " << width;
                }
            }
}

TEST(TrimmedBody, TakesAsFewTrianglesAtThePoleOfABallAsAnywhere) {
    const double radius = 10;
    const JtVec3d y(0, 1, 0);
    const SharedPtr<Surface<double>> balls[] = {make<Sphere<double>>(x, z, origin, radius),
                                                stretchedBall({radius, radius, radius})};
    const auto face = [&](const SharedPtr<Surface<double>>& ball, const std::vector<JtVec3d>& corners) {
        std::vector<Sheet::Side> sides;
        for (std::size_t i = 0; i < corners.size(); ++i)
            sides.push_back({greatArc(radius * corners[i], radius * corners[(i + 1) % corners.size()])});
        return Sheet(ball, {sides});
    };
    const auto square = [&](double width, const JtVec3d& up, const JtVec3d& right) {
        // Corners are reached from the middle by half of the width along up and along right, then
        // put back on the ball by unit. In the order -a, -b, a, b they run counterclockwise as
        // seen from outside.
        const JtVec3d out = cross(right, up), a = width / 2 * (up + right), b = width / 2 * (up - right);
        return std::vector{unit(radius * out - a), unit(radius * out - b), unit(radius * out + a),
                           unit(radius * out + b)};
    };
    const struct {
        const char* name;
        std::vector<JtVec3d> corners;
        // The first bound is for the analytic sphere, the second for the rational one.
        std::size_t most[2];
    } rows[] = {{"2 mm at the equator", square(2, z, y), {20, 20}},
                {"2 mm at the pole", square(2, y, x), {20, 20}},
                {"10 mm at the equator", square(10, z, y), {250, 500}},
                {"10 mm at the pole", square(10, y, x), {250, 250}},
                {"between three fillets", {x, y, z}, {530, 530}}};
    for (const auto& [name, corners, most] : rows)
        for (const int i : {0, 1}) {
            const std::size_t triangles = triangulate(face(balls[i], corners), 0.35, 0.01).corners.size() / 3;
            EXPECT_LE(triangles, most[i]) << name << ", " << (i ? "NURBS" : "sphere");
        }
}

TEST(TrimmedBody, MeshesACornerOfABallWhoseBoundaryRunsTheWrongWay) {
    // The corners go up before they go across, which is clockwise, though the loop is said to be
    // an outline. Taken literally it would enclose the other seven eighths. The expected 50π is
    // one eighth of 400π.
    const Sheet body(make<Sphere<double>>(x, z, origin, 10.0),
                     {around({{0, 0}, {0, pi / 2}, {pi / 2, pi / 2}, {pi / 2, 0}})}, Body::LoopKind::Outer);
    EXPECT_NEAR(areaAt(0.01, body), 50 * pi, 1);
}

TEST(TrimmedBody, LeavesABallTheParametersThatTexturesFollow) {
    const Sheet body(stretchedBall({10, 10, 10}), {{{greatArc({0, 0, 10}, {10, 0, 0})},
                                                    {greatArc({10, 0, 0}, {0, 10, 0})},
                                                    {greatArc({0, 10, 0}, {0, 0, 10})}}});
    const JtBrepTessParams params(0.3f, -0.1f);
    const auto afterAPlainMesh = make<BodyMesher>(body), alone = make<BodyMesher>(body);
    // The first mesher fills a mesh without texture coordinates beforehand. Whatever it keeps from
    // that must not change the parameters that the second fill writes, so both results are
    // compared exactly.
    afterAPlainMesh->fill(make<JtTriStripTopoMesh>(0x4A), params);
    const auto placesOf = [&](BodyMesher& mesher) {
        const auto mesh = make<JtTriStripTopoMesh>(0x24A);
        EXPECT_TRUE(mesher.fill(mesh, params).empty());
        return mesh->vtxRecPool()->arrays().channels[0];
    };
    EXPECT_EQ(placesOf(*afterAPlainMesh), placesOf(*alone));
}

TEST(TrimmedBody, MeshesABallWhoseBorePassesClosebyItsPole) {
    const auto surface = make<Sphere<double>>(x, z, origin, 10.0);
    const double half = 0.3;
    for (const double beside : {1e-4, 5.5e-4, 2e-3})
        for (const double longitude : {0.3, 1.6, 5.}) {
            SCOPED_TRACE(testing::Message() << beside << " from the pole, at " << longitude);
            // The bore's middle is lowered by its own angle of 0.3 and the distance beside, so its
            // rim passes the pole at that distance: 1e-4 radians are 0.001 on this ball.
            const double latitude = pi / 2 - half - beside;
            const JtVec3d middle(std::cos(latitude) * std::cos(longitude),
                                 std::cos(latitude) * std::sin(longitude), std::sin(latitude));
            const auto rim =
                make<XYZCircle<double>>(unit(cross(middle, x)), middle, middle * (10 * std::cos(half)),
                                        10 * std::sin(half), 0., 2 * pi);
            // The ball's 400π less the cap that the bore takes off, 200π(1 - cos 0.3), leaves this
            // sum.
            expectSound({"", Sheet(surface, {{{rim, {}, true}}}), 200 * pi * (1 + std::cos(half)), 0.03});
        }
}

TEST(TrimmedBody, MeshesABallWithABoreOnItsSeam) {
    const double rim = std::sqrt(84);
    // 84 + 16 = 100, so both points lie on the ball. They are where the bore of radius 4 cuts the
    // seam, above and below its middle.
    const JtVec3d high(rim, 0, 4), low(rim, 0, -4), middle(rim, 0, 0);
    for (const double side : {1, -1}) {
        const auto half = [&](double from) {
            return make<XYZCircle<double>>(z, side * x, middle, 4., from, from + pi);
        };
        // One loop around everything: down the seam to the bore, half around it, down to the lower
        // pole, back up, around the other half, and back to the upper pole. Sides 3 and 5 are
        // placeholders until they get their edges.
        Sheet knob(stretchedBall({10, 10, 10}),
                   {{{greatArc({0, 0, 10}, high)},
                     {half(0)},
                     {greatArc(low, {0, 0, -10})},
                     {{}, {}, true},
                     {half(pi)},
                     {{}, {}, true}}},
                   Body::LoopKind::Outer);
        std::vector<Body::Coedge>& sides = knob.faces[0].loops[0].coedges;
        // Edge 2 joins the bore to the lower pole and edge 0 the upper pole to the bore. Both are
        // now run along in each direction.
        sides[3].edge = 2; // back along the seam
        sides[5].edge = 0;
        expectSound({"", knob, 20 * pi * (10 + rim), 0.03});
    }
}

TEST(TrimmedBody, MeshesABallWithHolesAroundEveryMeridian) {
    const auto surface = make<Sphere<double>>(x, z, origin, 10.0);
    for (const int holes : {29, 47}) {
        SCOPED_TRACE(holes);
        // The angle shrinks with the root of the count, so for any number the holes take about the
        // same part: n · 200π · half²/2 = 64π of 400π.
        const double half = 0.8 / std::sqrt(holes); // an angle
        std::vector<std::vector<Sheet::Side>> rims;
        for (int i = 0; i < holes; ++i) { // in a spiral from pole to pole
            // Even steps in height give each hole an equal share of the ball's area, and steps of
            // 2.4 radians around the axis keep neighbours in the spiral apart.
            const double height = 1 - (2 * i + 1.) / holes, out = std::sqrt(1 - height * height);
            const JtVec3d middle(out * std::cos(2.4 * i), out * std::sin(2.4 * i), height);
            rims.push_back(
                {{make<XYZCircle<double>>(unit(cross(z, middle)), middle, middle * (10 * std::cos(half)),
                                          10 * std::sin(half), 0., 2 * pi),
                  {},
                  true}});
        }
        const double left = 400 * pi - holes * 200 * pi * (1 - std::cos(half));
        EXPECT_NEAR(areaAt(0.05, Sheet(surface, rims)), left, 0.01 * left);
    }
}

// One side begins just beside the pole, crosses the seam at a very flat angle and runs along it.
TEST(TrimmedBody, MeshesABallUpToASideThatHardlyLeavesTheSeam) {
    const double radius = 10, height = 5, out = std::sqrt(75);
    const SharedPtr<Surface<double>> ball = stretchedBall({radius, radius, radius});
    const auto at = [&](double angle) {
        return JtVec3d(out * std::cos(angle), out * std::sin(angle), height);
    };
    const auto upright = [&](const JtVec3d& from, const JtVec3d& to) {
        // The two points lie on a circle in an upright plane. across is the normal of that plane,
        // and the product with it gives the plane's distance from the origin, whose foot is the
        // circle's centre.
        const JtVec3d way = unit(JtVec3d(to[0] - from[0], to[1] - from[1], 0)), across = cross(way, z),
                      middle = dot(from, across) * across;
        const auto angleOf = [&](const JtVec3d& p) { return std::atan2(p[2], dot(p - middle, way)); };
        // to lies lower than from and has the smaller angle, so the curve runs from to up to from.
        // The flags below have to take that into account.
        return make<XYZCircle<double>>(way, across, middle, length(from - middle), angleOf(to),
                                       angleOf(from));
    };
    for (const double side : {-1, 1})
        for (const double wide : {-0.8, 0.8}) {
            // The upper end is 0.002 beside the pole and a little to one side of the seam, and the
            // lower end is 2e-4 to the other side. On its way down the edge therefore changes
            // sides at a very flat angle.
            const JtVec3d top(0.002, 3e-4 * side, radius);
            const double beyond = -2e-4 * side;
            const Sheet::Side along{upright(top, at(beyond)), {}, wide > 0},
                base{arc({0, 0, height}, out, std::min(beyond, wide), std::max(beyond, wide))},
                back{upright(top, at(wide)), {}, wide < 0};
            // The face lies on one or the other side of that edge, so the three sides are listed
            // in opposite orders to keep the outline counterclockwise.
            const Sheet body(ball,
                             {wide > 0 ? std::vector{along, base, back} : std::vector{back, base, along}});
            // A belt of the ball between two heights has the area angle · radius · difference of
            // heights, here 0.8 · 10 · 5 = 40.
            const double area = std::abs(wide) * radius * (radius - height);
            EXPECT_NEAR(areaAt(0.01, body), area, 0.02 * area) << side << " " << wide;
        }
}

// Both ends of such a profile are one point of the ring.
TEST(TrimmedBody, MeshesFacesOfARingWithoutAHoleUpToItsMiddle) {
    const double radius = 5, width = 0.8;
    // The profile's circle touches the axis: its distance from it is 5(1 + cos v), which is 0 at
    // -π and at π. Those two parameters are the same point in the middle of the ring.
    const auto profile = make<XYZCircle<double>>(x, cross(x, z), radius * x, radius, -pi, pi);
    for (const SharedPtr<Surface<double>>& ring :
         {SharedPtr<Surface<double>>(make<Torus<double>>(x, z, origin, radius, radius)),
          SharedPtr<Surface<double>>(make<SpunSurface<double>>(profile, origin, -z, 2 * pi))})
        for (const double end : {-pi, pi})
            for (const double angle : {0., 1., 6.}) { // one of them across the seam
                const double rim = end / 3, height = radius * std::sin(rim),
                             out = radius * (1 + std::cos(rim));
                const auto upright = [&](double at) {
                    const JtVec3d way(std::cos(at), std::sin(at), 0);
                    return make<XYZCircle<double>>(way, cross(way, z), radius * way, radius,
                                                   std::min(rim, end), std::max(rim, end));
                };
                // Upper and lower faces are mirror images, so the order of the two uprights and
                // the senses are exchanged to keep the outline's direction.
                const bool isUpper = end > 0;
                const Sheet body(ring, {{{arc(height * z, out, angle, angle + width), {}, !isUpper},
                                         {upright(isUpper ? angle + width : angle), {}, !isUpper},
                                         {upright(isUpper ? angle : angle + width), {}, isUpper}}});
                // The integral of 1 + cos v from π/3 to π is 2π/3 - sin(π/3), multiplied by the
                // tube's radius, the ring's radius and the angle of the wedge.
                const double area = width * radius * radius * (2 * pi / 3 - std::sin(pi / 3));
                EXPECT_NEAR(areaAt(0.005, body), area, 0.02 * area) << end << " " << angle;
            }
}

TEST(TrimmedBody, ClosesABallWhoseParametersMissItsPoles) {
    for (const double low : {2e-5, 1e-3}) {
        const double high = 2 - low;
        const Sheet body(stretchedBall({10, 10, 10}),
                         {around({{0, low}, {3, low / 2}, {3 + low, high}, {-low, high}})});
        const auto mesh = make<JtTriStripTopoMesh>(0x4A);
        EXPECT_TRUE(tessellateBody(toUlpBrep(body), JtBrepTessParams(0.3f, -0.1f), mesh).empty());
        std::set<std::array<float, 3>> poles;
        const auto& coords = mesh->vtxRecPool()->arrays().coords;
        // Collects the different places of vertices near the poles. A remaining hole would have a
        // ring of vertices around it, so exactly one place per pole shows that both are closed.
        for (std::size_t i = 0; i < coords.size(); i += 3)
            if (std::abs(coords[i + 2]) > 9.99f) poles.insert({coords[i], coords[i + 1], coords[i + 2]});
        EXPECT_EQ(poles.size(), 2u);
    }
}

TEST(TrimmedBody, ClosesSeamsWhoseSidesHaveNoEdgeInCommon) {
    for (const std::vector<JtVec2d>& corners :
         std::vector<std::vector<JtVec2d>>{{{0, 0}, {3, 0}, {3, 2}, {0, 2}},
                                           {{0, 0}, {3, 0}, {3, .7}, {3, 2}, {0, 2}},
                                           {{0, 0}, {3, 0}, {3, .7}, {3, 2}, {0, 2}, {0, 1.3}, {0, .7}}})
        for (const Body::LoopKind kind : {Body::LoopKind::Outer, Body::LoopKind::Unknown}) {
            Sheet ball(stretchedBall({10, 5, 3}), {around(corners)}, kind);
            // Takes the edge from a coedge that runs up the seam. Together with corners at 0.7 and
            // 1.3 on one side and not at the same places on the other, the two sides have to be
            // joined by where they lie.
            ball.faces[0].loops[0].coedges[1].edge = Body::none;
            EXPECT_EQ(openSides(ball, 0.01), 0) << corners.size() << " corners";
        }
}

TEST(TrimmedBody, ClosesATinyHoleWithAnEndThatRunsThroughAPole) {
    for (const SharedPtr<Surface<double>>& ball :
         {SharedPtr<Surface<double>>(make<Sphere<double>>(x, z, origin, 10.0)), stretchedBall({10, 10, 10})})
        for (const double width : {2e-4, 1e-3, 3e-3}) {
            SCOPED_TRACE(width);
            const JtVec2d along(std::cos(0.7), std::sin(0.7));
            const auto at = [&](double p, double q) {
                // Points beside the pole, counted along the slot and across it, then moved onto
                // the ball. The end of the slot from half to -half passes straight over the pole.
                return unit(JtVec3d(along[0] * p - along[1] * q, along[1] * p + along[0] * q, 10)) * 10;
            };
            const double half = width / 2, reach = 10 * width;
            const JtVec3d corners[] = {at(0, half), at(0, -half), at(reach, -half), at(reach, half)};
            std::vector<Sheet::Side> slot;
            for (int i = 0; i < 4; ++i) {
                const JtVec3d &a = corners[i], &b = corners[(i + 1) % 4], across = cross(a, b);
                slot.push_back({make<XYZCircle<double>>(unit(a), unit(across), origin, 10., 0.,
                                                        std::atan2(length(across), dot(a, b)))});
            }
            Body body = Sheet(ball, {slot, {{arc({0, 0, -8}, 6), {}, true}}});
            // The copy keeps the loops in their first sense, before the ball's own are turned
            // round. It serves as the pattern for the pieces that were cut out.
            const Body::Face cut = body.faces[0];
            for (Body::Loop& loop : body.faces[0].loops) {
                std::ranges::reverse(loop.coedges);
                for (Body::Coedge& coedge : loop.coedges) coedge.reversed = !coedge.reversed;
            }
            // Adds one face for the slot and one for the cap below. They use the same edges as the
            // ball, so the body as a whole is closed and must have no open side.
            for (const Body::Loop& loop : cut.loops) {
                body.faces.push_back(cut);
                body.faces.back().loops = {loop};
            }
            EXPECT_EQ(openSides(body, 0.003), 0);
        }
}

TEST(TrimmedBody, KeepsFacesWithTinyEdgesBesideTheSeam) {
    Numbers cone;
    for (const double radius : {10, 0})
        for (int i = 0; i < 7; ++i)
            cone.insert(cone.end(), {radius * std::cos(i * pi / 3), radius * std::sin(i * pi / 3),
                                     (20 - 2 * radius) / (1 + i % 2), 1. / (1 + i % 2)});
    for (const double beside : {1e-4, 6.2e-4, 2e-3}) {
        SCOPED_TRACE(beside);
        // Upper half of a cone whose tip is at v = 1, with an additional corner just beside the
        // seam that makes a tiny edge between 0 and beside.
        std::vector<Sheet::Side> sides = around({{6, 1}, {0, 1}, {0, .5}, {beside, .5 + 1e-9}, {6, .5}});
        // Drops the side along the tip, which is a single point in space. The coedges are then
        // numbered from the side that comes down the seam.
        sides.erase(sides.begin()); // at the tip
        Body tip =
            Sheet(patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, cone, 4),
                  {sides, around({{3.3e-4, .6}, {3.1e-4, .60002}, {1.2e-3, .6004}, {1.22e-3, .60038}})});
        // Edge 0 is the side coming down at u = 0. Coedge 3 goes up at u = 6, the same line in
        // space, so it becomes the reverse of that edge.
        tip.faces[0].loops[0].coedges[3].edge = 0; // the seam
        tip.faces[0].loops[0].coedges[3].reversed = true;
        // From half of the height up, a cone has a quarter of its area: 100π√5 / 4.
        expectSound({"", tip, 25 * pi * std::sqrt(5), 0.05});
    }
    for (const double beside : {0., 1e-5, 1e-4}) {
        SCOPED_TRACE(beside);
        std::vector<Sheet::Side> sides = around({{6, 1}, {0, 1}, {0, .5}, {6, .5}});
        sides.erase(sides.begin());
        const double left = 6 - beside; // the side of a hole that runs along the seam
        Body tip = Sheet(patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, cone, 4),
                         {sides, around({{left - 1e-5, .7}, {5.99, .7}, {5.99, .703}, {left, .703}})});
        tip.faces[0].loops[0].coedges[2].edge = 0;
        tip.faces[0].loops[0].coedges[2].reversed = true;
        EXPECT_NEAR(areaAt(0.05, tip), 25 * pi * std::sqrt(5), 2);
    }
}

TEST(TrimmedBody, MeshesSmallFacesOfBodiesThatAreDrawnLoosely) {
    const auto plane = make<Plane<double>>(x, z, origin);
    const auto square = [](const JtVec3d& at, double size, double gap) {
        const JtVec3d corners[] = {at, at + JtVec3d(size, 0, 0), at + JtVec3d(size, size, 0),
                                   at + JtVec3d(0, size, 0)};
        std::vector<Sheet::Side> sides;
        for (int i = 0; i < 4; ++i)
            sides.push_back({line(corners[i] + JtVec3d(0, gap, 0) * (i % 2), corners[(i + 1) % 4])});
        return sides;
    };
    for (const bool loosely : {false, true}) {
        Body body;
        for (int i = 0; i < 4; ++i) {
            const Sheet sheet(plane,
                              {square({20. * i, 0, 0}, i == 3 ? 0.2 : 10, i == 3 || loosely ? 0.01 : 0)});
            Body::Face& face = body.faces.emplace_back(sheet.faces[0]);
            // The numbers are shifted by the edges that the body has so far. This has to come
            // before the edges are appended, or the shift would be too large.
            for (Body::Coedge& coedge : face.loops[0].coedges) coedge.edge += Body::Index(body.edges.size());
            body.edges.insert(body.edges.end(), sheet.edges.begin(), sheet.edges.end());
        }
        // Elsewhere an edge is missing there.
        EXPECT_EQ(toUlpBrep(body)->facesLeftOut().size(), loosely ? 0u : 1u);
    }
}

TEST(TrimmedBody, KeepsTinyFacesThatAreExactInSpaceAlone) {
    const double size = 1000, off = 0.02;
    Numbers wall;
    for (const double height : {0., size}) wall.insert(wall.end(), {0, 0, height, size, 0, height});
    const auto surface = patch(1, {0, 0, 1, 1}, wall, 3);
    std::vector<Sheet::Side> hole; // a slit of 0.2 by 0.01
    const JtVec3d corners[] = {{500, 0, 500}, {500.1, 0, 500.005}, {500.2, 0, 500}, {500.1, 0, 499.995}};
    for (int i = 0; i < 4; ++i) {
        const JtVec3d &a = corners[i], &b = corners[(i + 1) % 4];
        // The curves in the plane are moved by up to 0.02 in both directions, differently for each
        // side, which is more than the slit's height of 0.01. Their loop no longer resembles the
        // slit, whereas the lines in space are exact.
        const JtVec2d moved(off * (i % 2), off * (i / 2));
        hole.push_back({line(a, b), uvLine((JtVec2d(a[0], a[2]) + moved) * (1 / size),
                                           (JtVec2d(b[0], b[2]) + moved) * (1 / size))});
    }
    // Once the slit's outline is a face of its own, once it is a hole in the whole wall. Either
    // way a vertex has to lie at each of its four corners.
    for (const bool isHole : {false, true}) {
        std::vector<std::vector<Sheet::Side>> loops{hole};
        if (isHole) loops.insert(loops.begin(), around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}));
        const auto mesh = make<JtTriStripTopoMesh>(0x4A);
        EXPECT_TRUE(
            tessellateBody(toUlpBrep(Sheet(surface, loops)), JtBrepTessParams(0, -0.1f), mesh).empty());
        const auto& coords = mesh->vtxRecPool()->arrays().coords;
        for (const JtVec3d& corner : corners) {
            double nearest = size;
            for (std::size_t i = 0; i < coords.size(); i += 3)
                nearest = std::min(nearest, length(JtVec3d(JtVec3f::from(&coords[i])) - corner));
            EXPECT_LT(nearest, 1e-3);
        }
    }
}

TEST(TrimmedBody, MeshesFacesWhoseEdgesMissThePole) {
    const auto moved = [](XYZ edge, const JtVec3d& by) {
        // Works on a clone, since the curve may be shared and the original must stay where it is.
        const SharedPtr<XYZCurve<double>> copy = edge.clone();
        copy->translateAndScale(by, 1);
        return XYZ(copy);
    };
    Numbers wall; // of a cone with its tip at the top
    for (const double tip : {0, 1})
        for (int i = 0; i < 7; ++i)
            wall.insert(wall.end(),
                        {10 * (1 - tip) * std::cos(i * pi / 3), 10 * (1 - tip) * std::sin(i * pi / 3),
                         20 * tip / (1 + i % 2), 1. / (1 + i % 2)});
    const auto cone = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4);
    const JtVec3d y(0, 1, 0);
    for (const double off : {-0.02, -0.005, 0.005, 0.02})
        for (const JtVec3d& way : {x, y, z, unit(x + y)}) {
            SCOPED_TRACE(testing::Message()
                         << off << " towards " << way[0] << " " << way[1] << " " << way[2]);
            expectSound({"",
                         Sheet(stretchedBall({10, 10, 10}),
                               {{{arc(origin, 10, 0, pi / 2)},
                                 {moved(make<XYZCircle<double>>(y, x, origin, 10., 0., pi / 2), way * off)},
                                 {moved(make<XYZCircle<double>>(x, -y, origin, 10., 0., pi / 2), way * -off),
                                  {},
                                  true}}}),
                         50 * pi, 0.05});
            Body body = Sheet(cone, {{{arc(origin, 10)}, {moved(line({10, 0, 0}, {0, 0, 20}), way * off)}}});
            // Adds the way back along the seam: edge 1 is the line from the rim to the tip, run in
            // reverse. It is moved by off, so it misses the rim as well as the tip.
            body.faces[0].loops[0].coedges.push_back({1, true, {}, {}});
            // The cone's lateral area is 10π · √500, the same as 50π · √20.
            expectSound({"", body, 50 * std::sqrt(20.) * pi, 0.05});
        }
}

TEST(TrimmedBody, KeepsATinyHoleInAFaceWhoseOutlineMissesItself) {
    const JtVec3d y(0, 1, 0);
    for (const JtVec3d& way : {unit(x + z), unit(x + y + z)}) { // on the seam, and elsewhere
        const double hole = 0.03, rim = std::sqrt(100 - hole * hole);
        const JtVec3d across = unit(cross(way, y));
        // The outline is the equator in two arcs with a gap of 0.003 radians, which is 0.03 at
        // this radius and just as wide as the hole's radius. A tolerance that closes the outline
        // could also swallow the hole.
        const Sheet half(stretchedBall({10, 10, 10}),
                         {{{arc(origin, 10, 0, pi)}, {arc(origin, 10, pi + 0.003, 2 * pi)}},
                          {{make<XYZCircle<double>>(across, way, way * rim, hole, 0., 2 * pi), {}, true}}});
        expectSound({"", half, 200 * pi, 0.05});
        const auto mesh = make<JtTriStripTopoMesh>(0x4A);
        EXPECT_TRUE(tessellateBody(toUlpBrep(half), JtBrepTessParams(0, -0.01f), mesh).empty());
        const auto& coords = mesh->vtxRecPool()->arrays().coords;
        double nearest = 10;
        for (std::size_t i = 0; i < coords.size(); i += 3)
            nearest = std::min(nearest, length(JtVec3d(JtVec3f::from(&coords[i])) - way * 10));
        // The vertex nearest to the hole's middle must lie on its rim. If the hole were filled or
        // dropped, one could lie nearer or the nearest would be far away.
        EXPECT_NEAR(nearest, hole, 1e-3);
    }
}

TEST(TrimmedBody, MeshesATubeWhoseSidesAreDrawnLoosely) {
    Numbers wall;
    for (const double height : {0, 20})
        for (int i = 0; i < 7; ++i)
            wall.insert(wall.end(), {10 * std::cos(i * pi / 3), 10 * std::sin(i * pi / 3),
                                     height / (1 + i % 2), 1. / (1 + i % 2)});
    const auto tube = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4);
    // The four corners are off in different ways, in u and in v. Neither the seam nor the rims are
    // met exactly, and yet the whole tube has to be covered.
    for (const double off : {1e-4, 1e-3, 5e-3})
        expectSound({"", Sheet(tube, {around({{off, 0}, {6 - off, off}, {6 + off, 1}, {-off, 1 - off}})}),
                     400 * pi, 0.05});
}

/// Twenty high, and open along a line by a gap that a modeller leaves or a designer means.
SharedPtr<Surface<double>> almostClosed(double gap, double top) {
    // The gap is a length at radius 10, so gap / 10 is its angle. What remains of the turn is
    // divided into four arcs of two steps each.
    const double step = (2 * pi - gap / 10) / 8;
    Numbers wall;
    for (const double tip : {0, 1})
        for (int i = 0; i < 9; ++i) {
            // Odd points are corners, at the radius divided by the cosine of one step and with
            // that cosine as their weight. The first point is half a gap past the angle 0 and the
            // last as far before it.
            const double w = i % 2 ? std::cos(step) : 1, r = (tip ? top : 10) / w, a = gap / 20 + i * step;
            wall.insert(wall.end(), {r * std::cos(a) * w, r * std::sin(a) * w, 20 * tip * w, w});
        }
    return patch(2, {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4}, wall, 4);
}

TEST(TrimmedBody, ClosesGapsThatNoEdgeRunsAlong) {
    const JtVec3d up(0, 0, 20);
    const XYZ bottom = arc(origin, 10);
    for (const double gap : {1e-4, 1e-3, 1e-2}) {
        SCOPED_TRACE(gap);
        const auto tube = almostClosed(gap, 10);
        expectSound({"without a seam", Sheet(tube, {{{bottom}}, {{arc(up, 10), {}, true}}}), 400 * pi, 0.05});
        const XYZ seam = line({10, 0, 0}, {10, 0, 20});
        Body seamed = Sheet(tube, {{{bottom}, {seam}, {arc(up, 10), {}, true}, {seam, {}, true}}});
        // Both passes along the seam use edge 1. It lies at the angle 0, in the middle of the gap,
        // and so touches neither of the surface's borders.
        seamed.faces[0].loops[0].coedges[3].edge = 1;
        expectSound({"with a seam", seamed, 400 * pi, 0.05});
        expectSound({"a piece across the gap",
                     Sheet(tube, {{{arc(origin, 10, -1, 1)},
                                   {line({10 * std::cos(1), 10 * std::sin(1), 0},
                                         {10 * std::cos(1), 10 * std::sin(1), 20})},
                                   {arc(up, 10, -1, 1), {}, true},
                                   {line({10 * std::cos(1), -10 * std::sin(1), 20},
                                         {10 * std::cos(1), -10 * std::sin(1), 0})}}}),
                     400, 0.05});
        // The upper radius equals the gap and no edge runs around it, so the opening at the tip is
        // to be treated like the gap and closed.
        expectSound({"a cone with a tiny ring for its tip", Sheet(almostClosed(gap, gap), {{{bottom}}}),
                     100 * pi * std::sqrt(5), 0.05});
    }
}

TEST(TrimmedBody, LeavesSlitsAndHolesOpenThatEdgesRunAlong) {
    const auto nearest = [](const Body& body, auto distance) {
        const auto mesh = make<JtTriStripTopoMesh>(0x4A);
        EXPECT_TRUE(tessellateBody(toUlpBrep(body), JtBrepTessParams(0.3f, -0.05f), mesh).empty());
        const auto& coords = mesh->vtxRecPool()->arrays().coords;
        // Starts with a distance that any vertex near the slit undercuts. The slit's own distance
        // gives 20 for the far side, where y is 0 too.
        double least = 20;
        for (std::size_t i = 0; i < coords.size(); i += 3)
            least = std::min(least, double(distance(JtVec3f::from(&coords[i]))));
        return least;
    };
    const JtVec3d up(0, 0, 20);
    for (const double gap : {0.002, 0.02, 0.2}) {
        SCOPED_TRACE(gap);
        const double half = gap / 20;
        const auto side = [&](double angle) {
            const JtVec3d foot(10 * std::cos(angle), 10 * std::sin(angle), 0);
            return line(foot, foot + up);
        };
        const Sheet slit(almostClosed(gap, 10), {{{arc(origin, 10, half, 2 * pi - half)},
                                                  {side(-half)},
                                                  {arc(up, 10, half, 2 * pi - half), {}, true},
                                                  {side(half), {}, true}}});
        // Here edges run along both sides of the same gap, which means that it is an opening. The
        // nearest vertices must stay half a gap away from y = 0, however narrow the slit is.
        expectSound({"", slit, 400 * pi, 0.05});
        EXPECT_NEAR(nearest(slit, [](JtVec3f p) { return p[0] > 0 ? std::abs(p[1]) : 20; }), gap / 2, 1e-5);
        const Sheet holed(almostClosed(0, gap), {{{arc(origin, 10)}}, {{arc(up, gap), {}, true}}});
        EXPECT_NEAR(nearest(holed, [](JtVec3f p) { return std::hypot(p[0], p[1]); }), gap, 1e-5);
    }
}

TEST(TrimmedBody, KeepsAHairWhoseSidesLieOnEachOther) {
    // The ring is 0.005 wide and 700 long. Every chord in the test is wider than that, so the two
    // arcs are the same line as far as the tolerance goes.
    const double inner = 999.995;
    const JtVec3d end(std::cos(.7), std::sin(.7), 0);
    const Sheet hair(make<Plane<double>>(x, z, origin), {{{arc(origin, 1000, 0, 0.7)},
                                                          {line(end * 1000., end * inner)},
                                                          {arc(origin, inner, 0, 0.7), {}, true},
                                                          {line({inner, 0, 0}, {1000, 0, 0})}}});
    for (const double chord : {1., 0.1, 0.03, 0.01}) {
        const auto [mesh, corners] = triangulate(hair, 0, chord);
        // A polygon without holes and with n corners is filled by n - 2 triangles. Equality shows
        // that each vertex on the border is used, even where a triangle has hardly any area.
        EXPECT_EQ(corners.size() / 3 + 2, mesh->vtxRecPool()->numVtxRecs()); // none is left out
    }
}

TEST(TrimmedBody, MeshesADiskOnAPlaneThatReachesAMillionTimesBeyond) {
    const auto plane = patch(1, bezierKnots(1), {-1e7, -1e7, 0, 1e7, -1e7, 0, -1e7, 1e7, 0, 1e7, 1e7, 0}, 3);
    // The plane measures 2e7, so a radius of 10 is 5e-7 in its parameters. The face has to be
    // judged by its own size and not by the surface's.
    const auto rim = make<UVCircle<double>>(JtVec2d(.5, .5), JtVec2d(1, 0), 5e-7, true, 0., 2 * pi);
    for (const bool inPlane : {false, true}) {
        const Body disk =
            Sheet(plane, {{{arc(origin, 10), inPlane ? UV(rim) : UV()}}}, Body::LoopKind::Outer);
        const auto [mesh, corners] = triangulate(disk, 0, 1e-3);
        const float* const coords = mesh->vtxRecPool()->arrays().coords.data();
        double area = 0;
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            const auto at = [&](int k) { return JtVec3d(JtVec3f::from(coords + 3 * corners[i + k])); };
            // Taken with its sign, so triangles that are turned over would lessen the sum.
            area += cross(at(1) - at(0), at(2) - at(0))[2] / 2;
        }
        EXPECT_NEAR(area, 100 * pi, 0.1);
    }
}

TEST(TrimmedBody, SpendsNoTrianglesWhereSidesOfOneEdgeLieOnEachOther) {
    const auto wall = make<Cylinder<double>>(x, z, origin, 10.0);
    const auto ball = make<Sphere<double>>(x, z, origin, 10.0);
    // A line that ends inside the face, run along there and back
    Body scribed =
        Sheet(wall, {around({{0, 0}, {.7, 0}, {.7, 12}, {.7, 0}, {1.57, 0}, {1.57, 20}, {0, 20}})});
    // Side 1 goes up to the end of the scribed line and side 2 comes back. As both are on edge 1,
    // the mesh can tell that nothing lies between them.
    scribed.faces[0].loops[0].coedges[2].edge = 1;
    scribed.faces[0].loops[0].coedges[2].reversed = true;
    // A quarter of the wall, 15.7 by 20, bends in one direction alone. Few triangles are enough as
    // long as the scribed line isn't mistaken for two borders.
    EXPECT_LT(expectSound({"", scribed, 314, 0.2}), 20u);
    // The seam that the ball is cut open at must keep clear of a flat, however small.
    for (const double radius : {8., 0.1, 0.01}) {
        const double height = std::sqrt(100 - radius * radius);
        const Body flat = Sheet(
            ball, {{{make<XYZCircle<double>>(JtVec3d(0, 1, 0), x, JtVec3d(height, 0, 0), radius, 0., 2 * pi),
                     {},
                     true}}});
        EXPECT_LT(expectSound({"", flat, 200 * pi * (1 + height / 10), 0.2}), 300u) << radius;
    }
}

TEST(TrimmedBody, FollowsABorderThatItsEdgeWasDrawnBeside) {
    Numbers points; // bent across, and slanted
    // Along v = 0 the sheet is straight: x = 10u and y = z = 0. Any place on that border can
    // therefore be checked by x / 10.
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) points.insert(points.end(), {5. * i + 8 * j, 5. * j, 4. * (j == 1)});
    NURBSSurface<double> sheet;
    sheet.set(2, 2, 3, 3, bezierKnots(2).data(), bezierKnots(2).data(), points.data(), 3);
    for (const double off : {1e-5, 1e-3, 0.1}) {
        SCOPED_TRACE(off);
        // The edge snakes around the border, beside the sheet and above it, by less than its
        // control points are moved.
        const auto edge = bezier<NURBSXYZCurve<double>>(
            {0, 0, 0, 2, -2 * off, 0, 4, 3 * off, off, 6, -4 * off, -off, 8, off, 0, 10, 0, 0}, 3);
        const UV found = quill::SurfaceChart(sheet).project(*edge, 0, 1, 10);
        JtVec<double> places;
        found->getGrevilleParams(places);
        // Counts the control points of the curve that was found. An attempt to follow the wriggles
        // where they leave the sheet would add many of them.
        EXPECT_LT(places.length(), 60);
        for (const double at : {0.1, 0.37, 0.5, 0.8}) {
            JtVec3d x;
            JtVec2d uv;
            edge->evaluate(at, x);
            found->evaluate(at, uv);
            // The place must follow the edge along the border, and must not wander into the sheet
            // by more than the edge strays.
            EXPECT_NEAR(uv[0], x[0] / 10, off);
            EXPECT_LT(uv[1], off);
        }
    }
}

TEST(TrimmedBody, SpendsNoTrianglesOnEdgesThatLieBesideTheSurface) {
    const double radius = 30, r = 5;
    const JtVec2d centre(1, 20);
    const auto at = [&](const JtVec2d& uv) {
        return JtVec3d(radius * std::cos(uv[0]), radius * std::sin(uv[0]), uv[1]);
    };
    for (const double bulge : {0.8, 0.9, 1.}) { // of the edges, whose curves in the plane stay round
        SCOPED_TRACE(bulge);
        std::vector<Sheet::Side> hole;
        for (int i = 4; i > 0; --i) {
            // Two ends of a quarter circle, a quarter turn apart and clockwise because i counts
            // down. u is an angle, so lengths across are divided by the wall's radius.
            const JtVec2d a(r / radius * std::cos(i * pi / 2), r * std::sin(i * pi / 2)),
                b(r / radius * std::sin(i * pi / 2), -r * std::cos(i * pi / 2));
            Numbers edge;
            // A plain quadratic through both ends. Its middle is at (a + b)(1 + 2 · bulge) / 4,
            // which for a bulge of 1 is 1.06 times the circle's radius of 5, so the edge and the
            // round curve in the plane are 0.3 apart there.
            for (const JtVec3d& p : {at(centre + a), at(centre + (a + b) * bulge), at(centre + b)})
                edge.insert(edge.end(), {p[0], p[1], p[2]});
            hole.push_back({bezier<NURBSXYZCurve<double>>(edge, 3), nurbsArc(centre, a, b, 0, pi / 2)});
        }
        const Sheet body(make<Cylinder<double>>(x, z, origin, radius),
                         {around({{0, 0}, {2, 0}, {2, 40}, {0, 40}}), hole});
        const auto [mesh, corners] = triangulate(body, 0.4, 0.02);
        EXPECT_LT(corners.size() / 3, 150u);
    }
}

TEST(TrimmedBody, KeepsABoreWhoseRimWasDrawnBesideItsPlace) {
    const double radius = 5, depth = 10;
    Numbers wall;
    for (const double height : {-depth, 0.})
        for (int i = 0; i < 7; ++i)
            wall.insert(wall.end(), {radius * std::cos(i * pi / 3), radius * std::sin(i * pi / 3),
                                     height / (1 + i % 2), 1. / (1 + i % 2)});
    const auto plane = patch(1, bezierKnots(1), {-20, -20, 0, 20, -20, 0, -20, 20, 0, 20, 20, 0}, 3);
    const auto tube = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4);
    for (const bool hasCurves : {false, true}) // in the plane of the wall
        for (const double start : {0., 2e-3})  // of the rim, from the wall's seam
            for (const double off : {3e-3, -3e-3, 1e-2, -1e-2}) {
                SCOPED_TRACE(testing::Message() << hasCurves << ", from " << start << ", off by " << off);
                // At the seam the three-arc circle advances by sin(π/3) radians per unit of u, so
                // a small angle is divided by that to find where the rim begins.
                const double u = start / std::sin(pi / 3);
                Sheet body(
                    plane,
                    {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}}),
                     {{arc({0, off, 0}, radius, start, start + 2 * pi),
                       nurbsArc(JtVec2d(.5, .5), {radius / 40, 0}, {0, -radius / 40}, -start, 2 * pi - start),
                       true}}});
                const Sheet bore(tube,
                                 {{{arc({0, 0, -depth}, radius), hasCurves ? uvLine({0, 0}, {6, 0}) : UV()}},
                                  {{{}, hasCurves ? uvLine({6 + u, 1}, {u, 1}) : UV(), true}}});
                body.faces.push_back(bore.faces[0]);
                // The face is seen from inside the bore, against the sense of the tube's surface.
                body.faces[1].reversed = true;
                body.edges.push_back(bore.edges[0]);
                // The plate has the edges 0 to 3 for its outline and 4 for the rim. The lower
                // circle was just added as 5, and the wall's upper loop takes edge 4, so plate and
                // wall share the rim.
                body.faces[1].loops[0].coedges[0].edge = 5;
                body.faces[1].loops[1].coedges[0].edge = 4;
                // The plate's 1600 less the hole's πr², plus 2πr · depth for the wall.
                EXPECT_NEAR(areaAt(0.01, body), 1600 + pi * radius * (2 * depth - radius), 1);
            }
}

TEST(TrimmedBody, MeshesAPinWhoseSeamsMissItsRims) {
    const double radius = 5, height = 10;
    Numbers wall;
    for (const double up : {0., height})
        for (int i = 0; i < 7; ++i)
            wall.insert(wall.end(), {radius * std::cos(i * pi / 3), radius * std::sin(i * pi / 3),
                                     up / (1 + i % 2), 1. / (1 + i % 2)});
    for (const double off : {1e-2, 0.12, 0.14, -1e-2, -0.12, -0.14}) {
        SCOPED_TRACE(off);
        // The seam is moved one way and the rims the other, so their ends miss by about twice the
        // offset, up to 0.28 on a pin of radius 5.
        const XYZ seam = line({radius, -off, 0}, {radius, -off, height});
        Sheet body(patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4),
                   {{{arc({0, off, 0}, radius)},
                     {seam},
                     {arc({0, 0, height}, radius), {}, true},
                     {seam, {}, true}}});
        body.faces[0].loops[0].coedges[3].edge = 1;
        const XYZ meridian = arc({0, -off, 0}, radius, 0, pi / 2, {0, 1, 0}); // down to the pole
        const Sheet end(stretchedBall({radius, radius, radius}),
                        {{{{}, {}, true}, {meridian}, {{}, {}, true}}});
        body.faces.push_back(end.faces[0]);
        // Edge 3 was the second copy of the seam and is free now that coedge 3 uses edge 1. The
        // meridian of the round end takes its place.
        body.edges[3] = end.edges[1];
        body.faces[1].loops[0].coedges[0].edge = 0;
        // The end's outline is the pin's lower rim and the meridian, down to the pole and back.
        // Both passes are on edge 3.
        for (const int side : {1, 2}) body.faces[1].loops[0].coedges[side].edge = 3;
        EXPECT_NEAR(areaAt(0.01, body), 2 * pi * radius * (height + radius), 2);
    }
}

/// Which loop is the wrong one shows by the others: by a hole, by a seam, or because the face is one piece.
TEST(TrimmedBody, MeshesRoundFacesWhoseLoopsWereGivenTheWrongWayRound) {
    const auto around = [](double u, double r, double z) {
        return JtVec3d(r * std::cos(u), r * std::sin(u), z);
    };
    struct Row {
        const char* name;
        SharedPtr<Surface<double>> surface;
        std::function<JtVec3d(double, double)> at;
        double low, high; // of the band that the face is
        bool hasEnd = true;
    };
    const auto onBall = [&](double u, double v) { return around(u, 10 * std::cos(v), 10 * std::sin(v)); };
    const auto onCone = [&](double u, double v) { return around(u, 10 - v / 2, v); };
    for (const Row& row :
         {Row{"a zone of a ball", make<Sphere<double>>(x, z, origin, 10.0), onBall, -0.5, 0.7},
          {"most of a free-form ball", stretchedBall({10, 10, 10}), onBall, -0.9, pi / 2, false},
          {"the outside of a ring", make<Torus<double>>(x, z, origin, 10.0, 3.0),
           [&](double u, double v) { return around(u, 10 + 3 * std::cos(v), 3 * std::sin(v)); }, -0.9, 1.1},
          {"the wall of a pin", make<Cylinder<double>>(x, z, origin, 10.0),
           [&](double u, double v) { return around(u, 10, v); }, 3, 13},
          {"a cone", make<Cone<double>>(x, z, origin, 10.0, -std::atan(0.5)), onCone, 3, 13},
          {"its tip", make<Cone<double>>(x, z, origin, 10.0, -std::atan(0.5)), onCone, 5, 20, false}}) {
        const double width = row.high - row.low, middle = row.low + 0.4 * width;
        const auto ring = [&](double v) {
            return drawn([&row, v](double t) { return row.at(2 * pi * t, v); });
        };
        const XYZ seam = drawn([&](double t) { return row.at(0, row.low + width * t); });
        for (const bool seamed : {false, true}) {
            std::vector<std::vector<Sheet::Side>> loops{{{ring(row.low)}}};
            // Unseamed, the two rings are loops of their own. Seamed, they are one loop: lower
            // ring, seam, upper ring backwards, seam backwards. A row without an upper end closes
            // at a pole or tip and leaves its ring out.
            if (seamed) loops[0].push_back({seam});
            if (row.hasEnd && !seamed) loops.emplace_back();
            if (row.hasEnd) loops.back().push_back({ring(row.high), {}, true});
            if (seamed) loops[0].push_back({seam, {}, true});
            // A seam at the angle 0 is kept well away from the hole. Without one, the hole is put
            // across the angle 0, where the surface itself is cut open.
            const double beside = seamed ? 2 : 0.1; // or where the face is cut open
            const auto hole = [&](double t) {
                return row.at(beside + 0.3 * std::cos(2 * pi * t),
                              middle + 0.2 * width * std::sin(2 * pi * t));
            };
            loops.push_back({{drawn(hole), {}, true}});
            Sheet body(row.surface, loops, Body::LoopKind::Hole);
            std::vector<Body::Loop>& given = body.faces[0].loops;
            given[0].kind = Body::LoopKind::Outer;
            if (seamed) given[0].coedges.back().edge = 1;
            // The area with the loops as they should be serves as the measure for the ones turned
            // round, so no formula for the hole is needed.
            const double area = areaAt(0.05, body);
            EXPECT_GT(area, 0);
            // Each bit of the number stands for a loop to turn round: with three loops the values
            // 1 to 7 cover every choice, and 5 turns the first and the last.
            for (unsigned turned = 1; turned < 1u << loops.size(); ++turned) {
                SCOPED_TRACE(testing::Message() << row.name << (seamed ? ", seamed, " : ", ") << turned);
                Body other = body;
                for (std::size_t l = 0; l < loops.size(); ++l)
                    if (turned >> l & 1) {
                        std::ranges::reverse(other.faces[0].loops[l].coedges);
                        for (Body::Coedge& c : other.faces[0].loops[l].coedges) c.reversed = !c.reversed;
                    }
                EXPECT_NEAR(areaAt(0.05, other) / area, 1, 0.002);
            }
        }
    }
}

TEST(TrimmedBody, MeshesAWallWithTinyHolesWhoseEdgesZigzag) {
    const double low = 300, height = 300, noise = 8e-3;
    const auto at = [&](double u, double up) {
        return JtVec3d((low - up / 2) * std::cos(u), (low - up / 2) * std::sin(u), up);
    };
    const auto wall = make<Cone<double>>(x, z, origin, low, -std::atan(0.5));
    const double area = pi * (low + low / 2) * std::hypot(height, low / 2);
    for (const double radius : {0.05, 0.3, 0.44})
        for (unsigned seed = 0; seed < 2; ++seed) {
            SCOPED_TRACE(testing::Message() << radius << ", seed " << seed);
            std::mt19937 random(seed);
            std::uniform_real_distribution<double> off(-noise, noise);
            const int count = 86;
            Numbers points;
            addArcs(
                [&](double step) {
                    const double turn = 2 * pi * step / count;
                    // At a height of 100 the wall's radius is 250, so the sine is divided by that
                    // to make a true circle. Sine across and cosine up make it run clockwise, as a
                    // hole does.
                    return at(1 + radius * std::sin(turn) / 250, 100 + radius * std::cos(turn));
                },
                count, points);
            // With a radius of 0.05 the joints are 0.0037 apart while each coordinate moves by up
            // to 0.008, so the edge goes back and forth over itself. The hole is tiny beside the
            // wall, whose area alone is checked.
            for (double& p : points) p += off(random);
            const auto edge = make<NURBSXYZCurve<double>>();
            edge->set(3, 2 * count + 2, knotsOfArcs(count).data(), points.data(), 3);
            const Sheet body(wall,
                             {{{arc(origin, low)}}, {{arc({0, 0, height}, low / 2), {}, true}}, {{edge}}});
            EXPECT_NEAR(areaAt(5, body) / area, 1, 0.02);
        }
}

TEST(TrimmedBody, MeshesARoundFaceWhoseSeamWindsAroundIt) {
    Numbers wall;
    for (const double height : {0, 20})
        for (int i = 0; i < 7; ++i)
            wall.insert(wall.end(), {10 * std::cos(i * pi / 3), 10 * std::sin(i * pi / 3),
                                     height / (1 + i % 2), 1. / (1 + i % 2)});
    const auto cylinder = patch(2, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}, wall, 4);
    for (const double turns : {0.1, 0.7, -3.2}) {
        SCOPED_TRACE(turns);
        const double from = 1.3, to = from + 6 * turns;
        // A parallelogram in the plane, 6 wide at every height, which is one turn. However far its
        // upper side is moved, even by several turns, it covers the tube once.
        Body body = Sheet(cylinder, {around({{from, 0}, {from + 6, 0}, {to + 6, 1}, {to, 1}})});
        body.faces[0].loops[0].coedges[3].edge = 1;
        body.faces[0].loops[0].coedges[3].reversed = true;
        expectSound({"", body, 400 * pi, 0.01});
    }
}

TEST(TrimmedBody, MeshesLongThinRodsHoweverTheyLie) {
    std::mt19937 random(7);
    std::uniform_real_distribution<> any(-1, 1);
    for (const double length : {200., 600., 2000.})
        for (int i = 0; i < 4; ++i) {
            const JtVec3d axis = unit(JtVec3d(any(random), any(random), any(random)));
            // The fixed vector makes a direction across the rod; a rod parallel to it would fail,
            // which the fixed seed leaves no chance to happen unnoticed.
            const JtVec3d side = unit(cross(axis, JtVec3d(0.3, 0.5, -0.7))), other = cross(axis, side);
            const JtVec3d start(200 * any(random), 200 * any(random), 200 * any(random));
            Numbers wall;
            for (const double height : {0., length})
                for (int k = 0; k < 9; ++k) {
                    // Nine points make four quarter arcs. Odd ones lie at 2 / √0.5 = 2.83 with the
                    // weight √0.5, and the coordinates are multiplied by it afterwards because the
                    // start of the rod is part of them.
                    const double weight = k % 2 ? std::sqrt(0.5) : 1, r = 2 / weight, a = k * pi / 4;
                    const JtVec3d p =
                        start + axis * height + side * (r * std::cos(a)) + other * (r * std::sin(a));
                    for (int d = 0; d < 3; ++d) wall.push_back(p[d] * weight);
                    wall.push_back(weight);
                }
            const Body body = Sheet(patch(2, {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4}, wall, 4),
                                    {around({{0, 0}, {4, 0}, {4, 1}, {0, 1}})});
            for (const double chord : {0.04, 0.01, 0.007, 0.002, 0.001}) {
                SCOPED_TRACE(testing::Message() << length << " long, chord " << chord);
                // The circumference of 4π times the length. The start is up to 200 away along each
                // axis, so float coordinates are coarse compared with the finest chords.
                EXPECT_NEAR(areaAt(chord, body) / (4 * pi * length), 1, 0.03);
            }
        }
}

TEST(TrimmedBody, SpendsNoTrianglesWhereAHoleLiesCloserToARimThanTheChord) {
    const auto rim = [](double half, double longitude, double start) {
        const JtVec3d middle(std::cos(longitude), std::sin(longitude), 0);
        return make<XYZCircle<double>>(std::cos(start) * z + std::sin(start) * cross(middle, z), middle,
                                       middle * (10 * std::cos(half)), 10 * std::sin(half), 0., 2 * pi);
    };
    const Body cap = Sheet(make<Sphere<double>>(x, z, origin, 10.0),
                           {{{rim(1.4, 0, 0.4)}}, {{rim(0.2, 1.1997, 1.4), {}, true}}});
    EXPECT_LT(expectSound({"", cap, 200 * pi * (std::cos(0.2) - std::cos(1.4)), 0.5, 30, 0.1}), 300u);
}

TEST(TrimmedBody, MeshesFacesThatLinesWereScribedOn) {
    const auto ball = make<Sphere<double>>(x, z, origin, 10.0);
    const auto scribed = [](Body body, Body::Index out) { // the next coedge runs back on it
        auto& coedges = body.faces[0].loops[0].coedges;
        // Puts both passes of the scribed line on one edge. The body comes in by value, so the
        // sheet that was handed over stays unchanged.
        coedges[out + 1].edge = coedges[out].edge;
        coedges[out + 1].reversed = true;
        return body;
    };
    const XYZ line = arc(origin, 10, 0.3, 1);
    // The only loop encloses nothing, so the face is the whole ball with a line on it.
    expectSound({"", scribed(Sheet(ball, {{{line}, {line, {}, true}}}), 0), 400 * pi, 0.02});

    const auto dome = make<NURBSSurface<double>>();
    Numbers points;
    for (int i = 0; i < 9; ++i)
        points.insert(points.end(), {5. * (i % 3), 5. * (i / 3), 6. * ((i % 3 == 1) + (i / 3 == 1))});
    dome->set(2, 2, 3, 3, bezierKnots(2).data(), bezierKnots(2).data(), points.data(), 3);
    // After the fourth side has come down to 0.6, side 4 runs into the face and side 5 comes back.
    // Then the outline goes on to its first corner.
    const auto sides = around({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, .6}, {.4, .1}, {0, .6}});
    for (const Body::LoopKind kind : {Body::LoopKind::Unknown, Body::LoopKind::Outer})
        for (const double chord : {0.3, 0.01, 3e-4})
            expectSound({"", scribed(Sheet(dome, {sides}, kind), 4), 138.3, chord, 0});
}

TEST(TrimmedBody, MeshesAFaceAlikeHoweverItIsParametrised) {
    const Numbers bent{0, 0, 0, 1, 0, 8, 3, 0, -6, 4, 0, 1};
    Numbers sheet = bent;
    // The second row is the same curve at y = 5, raised by one more for each point, which twists
    // the sheet slightly.
    for (int i = 0; i < 4; ++i) sheet.insert(sheet.end(), {bent[3 * i], 5, bent[3 * i + 2] + i});
    const auto triangles = [&](bool spun, double low, double width) {
        Numbers knots = bezierKnots(3);
        // Moves and stretches the knots without touching the control points, so the shape in space
        // stays the same. Box places the loops at the same fractions of the new range.
        for (double& knot : knots) knot = low + knot * width;
        const auto profile = make<NURBSXYZCurve<double>>();
        profile->set(3, 4, knots.data(), bent.data(), 3);
        const SharedPtr<Surface<double>> surface =
            spun ? make<SpunSurface<double>>(profile, JtVec3d(-2, 0, 0), z, 1.) : patch(3, knots, sheet, 3);
        const auto box = [&](double from, double to) {
            const double u[] = {low + from * width, low + to * width};
            return std::vector<JtVec2d>{{u[0], from}, {u[1], from}, {u[1], to}, {u[0], to}};
        };
        std::vector<JtVec2d> hole = box(0.3, 0.6);
        // Turning the corners round makes the box run clockwise, as its loop is declared a hole.
        std::ranges::reverse(hole);
        Sheet body(surface, {around(box(0, 1)), around(hole)}, Body::LoopKind::Outer);
        body.faces[0].loops[1].kind = Body::LoopKind::Hole;
        const auto [mesh, corners] = triangulate(body, 0, 1e-3);
        return double(corners.size()) / 3;
    };
    for (const bool spun : {false, true}) {
        const double usual = triangles(spun, 0, 1);
        EXPECT_GT(usual, 100);
        for (const auto& [low, width] : {std::pair(0., 1e-3), {2e-5, 1e-5}, {0., 1e3}, {-3e6, 1e6}}) {
            SCOPED_TRACE(testing::Message() << (spun ? "spun, " : "") << "from " << low << " on " << width);
            // The ranges go from 1e-5 wide to one at -3 million. Any step that were measured in
            // parameters and not in lengths would change the number of triangles.
            EXPECT_NEAR(triangles(spun, low, width) / usual, 1, 0.02);
        }
    }
}

TEST(TrimmedBody, HasTheBoxOfWhatItsFacesCover) {
    const auto endless = make<Plane<double>>(x, z, origin);
    // The plane reaches far beyond the face, so a box taken from the surface would be 1000 wide
    // where 20 is right.
    endless->range = {{-500, -500}, {500, 500}};
    const auto ball = make<Sphere<double>>(x, z, origin, 10.0);
    const auto tube = make<Torus<double>>(x, z, origin, 1000.0, 5.0);
    const auto wall = make<Cylinder<double>>(x, z, origin, 10.0);
    const double half = pi / 2;
    struct Covered {
        const char* name;
        Body body;
        JtVec3d low, high;
    };
    for (const Covered& c : {
             Covered{
                 "the end of a cylinder", Sheet(endless, {{{arc(origin, 10)}}}), {-10, -10, 0}, {10, 10, 0}},
             {"one given in the plane alone",
              Sheet(endless,
                    {{{{}, make<UVCircle<double>>(JtVec2d(3, 0), JtVec2d(0, 1), 2., true, 0., 2 * pi)}}},
                    Body::LoopKind::Outer),
              {1, -2, 0},
              {5, 2, 0}},
             {"a cap without a coedge at its pole",
              Sheet(ball, {{{arc({0, 0, 8}, 6)}}}),
              {-6, -6, 8},
              {6, 6, 10}},
             {"the rest of the ball",
              Sheet(ball, {{{arc({0, 0, 8}, 6), {}, true}}}),
              {-10, -10, -10},
              {10, 10, 8}},
             {"a piece of a huge torus",
              Sheet(tube, {around({{0, 0}, {.01, 0}, {.01, half}, {0, half}})}),
              {1000 * std::cos(.01), 0, 0},
              {1005, 1005 * std::sin(.01), 5}},
             {"a quarter of a wall",
              Sheet(wall, {around({{half, 0}, {pi, 0}, {pi, 5}, {half, 5}})}),
              {-10, 0, 0},
              {0, 10, 5}},
         }) {
        SCOPED_TRACE(c.name);
        const auto ulp = toUlpBrep(c.body);
        JtBox3d single;
        for (const JtVec3f& corner : {ulp->bbox().min, ulp->bbox().max})
            single.extend(JtVec3d(corner) + ulp->origin);
        for (const JtBox3d& box : {boxOf(c.body), single}) {
            EXPECT_LT(length(box.min - c.low), 0.02);
            EXPECT_LT(length(box.max - c.high), 0.02);
        }
    }
}

TEST(TrimmedBody, HasABoxThatItsRoundFacesAndEdgesFillHoweverTheyLie) {
    const JtVec3d axis = unit(JtVec3d(1, 2, 3)), across = unit(JtVec3d(2, -1, 0));
    const Body disc = Sheet(make<Plane<double>>(across, axis, origin),
                            {{{{}, make<UVCircle<double>>(JtVec2d(), JtVec2d(0, 1), 10., true, 0., 2 * pi)}}},
                            Body::LoopKind::Outer);
    const JtBox3d box = boxOf(disc);
    for (int k = 0; k < 3; ++k) {
        // A circle reaches 10 · √(1 - n²) along an axis, n being that component of its normal.
        // Along z the normal has 3 / √14, which gives 5.98.
        const double reach = 10 * std::sqrt(1 - axis[k] * axis[k]);
        EXPECT_NEAR(box.max[k], reach, 1e-5);
        EXPECT_NEAR(box.min[k], -reach, 1e-5);
    }
}

TEST(TrimmedBody, KeepsTheNumbersOfFacesAroundOneThatFails) {
    Body body = cases()[0].body;
    // Three faces, of which the first stays as it was, the second becomes empty, without surface
    // or loops, and the third a whole ball that needs no edges.
    body.faces.resize(3, body.faces[0]);
    body.faces[2] = Sheet(make<Sphere<double>>(x, z, origin, 1.0), {}).faces[0];
    body.faces[1] = {};
    EXPECT_EQ(toUlpBrep(body)->facesLeftOut(), std::vector<std::uint32_t>{1});
    const auto mesh = make<JtTriStripTopoMesh>(0x4A);
    EXPECT_EQ(tessellateBody(toUlpBrep(body), JtBrepTessParams(0.5f, 0.01f), mesh),
              std::vector<std::uint32_t>{1});
    // The ball is still face 2, although the face before it was left out. If the numbers had
    // closed up, this one would have no triangles.
    EXPECT_GT(mesh->numPrims(2), 0u);
}

TEST(TrimmedBody, LeavesOutAFaceThatADamagedWeightLetsRunToInfinity) {
    for (const double weight : {1., -0.5, -3.}) {
        Numbers points;
        for (const double up : {0, 1})
            for (const double out : {0, 1, 2}) {
                // The middle weight of the lower row alone. At u = 0.5 the denominator there is (1
                // + weight) / 2: 0.25 for -0.5, but -1 for -3. Below -1 it passes through 0 on the
                // way, and the surface runs to infinity.
                const double w = out == 1 && up == 0 ? weight : 1;
                points.insert(points.end(), {out * w, up * w, 0, w});
            }
        const Body body =
            Sheet(patch(2, bezierKnots(2), points, 4), {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}})});
        EXPECT_EQ(toUlpBrep(body)->facesLeftOut().size(), std::size_t(weight < -1)) << weight;
    }
}

TEST(TrimmedBody, AVertexFarOutCostsOnlyItsFace) {
    const auto plane = make<Plane<double>>(x, z, origin);
    Body body = Sheet(plane, {around({{0, 0}, {1, 0}, {1, 1}, {0, 1}})});
    Body other = Sheet(plane, {around({{2, 0}, {3, 0}, {3, 1}, {2, 1}})});
    // The second square's edges follow the first's, so its numbers move up by four. The body gets
    // eight edges, though without curves for the new ones.
    for (Body::Coedge& coedge : other.faces[0].loops[0].coedges) coedge.edge += 4;
    body.faces.push_back(other.faces[0]);
    body.edges.resize(8);
    for (Body::Index i = 0; i < 8; ++i) {
        // Corners of two unit squares, the second moved by 2 in x. The third and fourth of each
        // are the upper ones, so the four run counterclockwise.
        body.points.emplace_back(double(i / 4 * 2 + (i % 4 == 1 || i % 4 == 2)), double(i % 4 > 1), 0.0);
        body.edges[i].start = i;
        // The next corner of the same square: corner 3 goes back to 0, and 7 to 4.
        body.edges[i].end = i / 4 * 4 + (i + 1) % 4;
    }
    body.points[2] = {1e12, 0, 0};
    const auto mesh = make<JtTriStripTopoMesh>(0x4A);
    EXPECT_EQ(tessellateBody(toUlpBrep(body), JtBrepTessParams(), mesh), std::vector<std::uint32_t>{0});
    // Four vertices are left, those of the second square. The far point must neither widen the
    // first face nor spoil the precision of its neighbour.
    EXPECT_EQ(mesh->vtxRecPool()->numVtxRecs(), 4u);
}

TEST(TrimmedBody, TheGridOfARoughSurfaceStaysWithinBounds) {
    constexpr int n = 300;
    // Without a seed of its own the generator starts at its default, so the heights are the same
    // on each run.
    std::minstd_rand random;
    std::vector<float> knots{0}, points;
    for (int i = 0; i < n; ++i) knots.push_back(float(i));
    knots.push_back(n - 1);
    for (int i = 0; i < n * n; ++i)
        points.insert(points.end(), {float(i % n), float(i / n), float(random() % 50)});
    JtParaBrepSurfaceTessellator<float> tessellator;
    const auto surface = make<NURBSSurface<float>>();
    surface->set(1, 1, n, n, knots.data(), knots.data(), points.data(), 3);
    tessellator.surface = surface;
    tessellator.paramBox = surface->paramRange();
    tessellator.angularTol = float(pi / 4);
    surface->initParamGrid(&tessellator);
    EXPECT_LT(tessellator.grid.numRows() * tessellator.grid.numColumns(), 1'010'000);
}

} // namespace
