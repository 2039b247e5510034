/*
 * Builds plane curves, loops and random frames, and from them lists of primitives paired with the
 * area and volume that geometry gives for them. The small helpers make lines, arcs and a parabola,
 * areaOf and profileOf turn curves into loop lists, and sectionSamples sweeps such lists while
 * analyticSamples starts from radii and angles. allSamples joins both results. The expected
 * numbers do not depend on the frame, so a test may pass a default frame or a random one.
 */
#pragma once

#include <quill/JtBrep/geometry/CurvePieces.h>
#include <quill/JtBrep/primitives/FlatPrimitives.h>
#include <quill/JtBrep/primitives/LoopPrimitives.h>
#include <quill/JtBrep/primitives/NullPrimitive.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>
#include <quill/JtBrep/primitives/RoundPrimitives.h>

#include <numbers>
#include <random>
#include <string>

// Primitives of every kind, with what is known about each.

namespace prims {

using namespace Jt;
using std::numbers::pi;

inline PrimCurveList polygon(const std::vector<JtVec2d>& corners, bool closed = true) {
    PrimCurveList lines;
    // Adding !closed on the left, not subtracting 1 from the size, keeps an empty list from
    // wrapping round: four corners give four lines when closed and three when open.
    for (std::size_t i = 0; i + !closed < corners.size(); ++i)
        lines.push_back(makeUVLine(corners[i], corners[(i + 1) % corners.size()]));
    return lines;
}

inline PrimCurveList rectangle(double left, double bottom, double right, double top, bool clockwise = false) {
    std::vector<JtVec2d> corners{{left, bottom}, {right, bottom}, {right, top}, {left, top}};
    // Reversal also moves the start from the bottom left to the top left corner, and the area test
    // tells the winding by that.
    if (clockwise) std::reverse(corners.begin(), corners.end());
    return polygon(corners);
}

inline PrimCurve arc(JtVec2d centre, JtVec2d towardsStart, double radius, double angle) {
    // The sign of the angle becomes the direction flag and its size the range, so -pi runs from 0
    // to pi the other way round.
    return make<UVCircle<double>>(centre, towardsStart, radius, angle > 0, 0.0, std::abs(angle));
}

/// From (2, 0) to (0, 0); with the line back it encloses 4/3.
inline PrimCurve parabola() {
    // The curve passes halfway to its middle control point (1, 2), so it peaks at (1, 1) and
    // encloses 2/3 of a 2 by 1 box.
    const double knots[] = {0, 0, 0, 1, 1, 1}, points[] = {2, 0, 1, 2, 0, 0};
    const auto curve = make<NURBSUVCurve<double>>();
    curve->set(2, 3, knots, points, 2);
    return curve;
}

inline PrimLoopList areaOf(std::vector<PrimCurveList> loops) { return {std::move(loops), true, {}}; }
inline PrimLoopList profileOf(PrimCurveList curves) { return {{std::move(curves)}, false, {}}; }

inline JtVec3d anyVector(std::mt19937& random) {
    std::uniform_real_distribution<double> number(-1, 1);
    return {number(random), number(random), number(random)};
}

inline PrimFrame anyFrame(std::mt19937& random) {
    PrimFrame frame{anyVector(random), anyVector(random), 5 * anyVector(random)};
    // The random axes are neither perpendicular nor of unit length until this call.
    orthonormalizeFrame(frame);
    return frame;
}

// A volume of 0 also tells the tests to skip the check that the mesh is closed.
struct Sample {
    std::string name;
    PrimitivePtr primitive;
    double area;
    double volume = 0; ///< 0 for a sheet
};

inline std::vector<Sample> analyticSamples(const PrimFrame& f) {
    const JtVec3d top = f.direction(JtVec3d(0.5, 0, 2));
    // For the zone, the sines are the heights of its two cuts: the band has area 2 pi (hi - lo),
    // and a cut at height h is a disk of area pi (1 - h * h).
    const double lo = std::sin(0.3), hi = std::sin(1.1), root2 = std::sqrt(2.0);
    // The two 1 by 3 ends give 6, the upright sides 2 * 2 = 4, and the two leaning sides are 3
    // wide and hypot(0.5, 2) long. The shift leaves the volume at 3 * 2.
    return {{"slanted box", make<GeneralBoxPrimitive<double>>(f, top[0], top[1], top[2], 1, 3, 1, 3, true),
             6 + 4 + 6 * std::hypot(0.5, 2), 6},
            {"cylinder", make<CylinderPrimitive<double>>(f, 1, 2, true), 6 * pi, 2 * pi},
            {"open cylinder", make<CylinderPrimitive<double>>(f, 1, 2, false), 4 * pi},
            {"cone", make<ConePrimitive<double>>(f, 1, pi / 4, 1, true), 3 * root2 * pi + 5 * pi, 7 * pi / 3},
            {"pointed cone", make<ConePrimitive<double>>(f, 0, pi / 4, 1, true), root2 * pi + pi, pi / 3},
            {"sphere", make<SpherePrimitive<double>>(f, 2, -pi / 2, pi / 2, true), 16 * pi, 32 * pi / 3},
            {"dome", make<SpherePrimitive<double>>(f, 1, 0, pi / 2, true), 3 * pi, 2 * pi / 3},
            {"zone", make<SpherePrimitive<double>>(f, 1, 0.3, 1.1, true),
             2 * pi * (hi - lo) + pi * (2 - lo * lo - hi * hi),
             pi * (hi - lo - (hi * hi * hi - lo * lo * lo) / 3)},
            {"bend", make<TorusPrimitive<double>>(f, 2, 0.5, pi / 2, true), pi * pi + pi / 2, pi * pi / 4},
            {"bend backwards", make<TorusPrimitive<double>>(f, 2, 0.5, -pi / 2, true), pi * pi + pi / 2,
             pi * pi / 4},
            {"wide bend", make<TorusPrimitive<double>>(f, 2, 1, 5, true), 22 * pi, 10 * pi},
            {"torus", make<TorusPrimitive<double>>(f, 2, 1, 2 * pi, false), 8 * pi * pi, 4 * pi * pi},
            {"disk", make<DiskPrimitive<double>>(f, 2), 4 * pi},
            {"ring", make<RingPrimitive<double>>(f, 2, 1), 3 * pi},
            {"pipe", make<CylinderPipePrimitive<double>>(f, 2, 1, 3, true), 24 * pi, 9 * pi},
            {"bent pipe", make<TorusPipePrimitive<double>>(f, 2, 1, 0.5, 2, true), 13.5 * pi, 3 * pi}};
}

/// Each way in which loops can run, and in which a sweep can leave its plane
inline std::vector<Sample> sectionSamples(const PrimFrame& f) {
    using Extruded = ExtrudedPrimitive<double>;
    using Revolved = RevolvedPrimitive<double>;
    const JtVec3d origin;
    std::vector<Sample> samples;
    // Bit 0 turns the outer loop, bit 1 the hole and bit 2 the sweep; way 5 is a clockwise outer
    // loop swept backwards.
    for (int way = 0; way < 8; ++way) {
        const std::string name = " " + std::to_string(way);
        const bool clockwise = way & 1, holeClockwise = way & 2;
        const double sign = way & 4 ? -1 : 1;
        const auto frame = areaOf({rectangle(1, 0, 4, 3, clockwise), rectangle(2, 1, 3, 2, holeClockwise)});
        // Both windings bulge towards positive x and close along the axis of revolution, so a full
        // turn gives a ball.
        const auto halfDisk = areaOf({{arc({}, {0, clockwise ? 1 : -1}, 1, clockwise ? -pi : pi),
                                       makeUVLine({0, clockwise ? -1 : 1}, {0, clockwise ? 1 : -1})}});
        const JtVec3d up(0, sign, 0);
        samples.push_back({"frame" + name, make<AreaPrimitive<double>>(frame, f), 8});
        samples.push_back({"duct" + name, make<Extruded>(frame, f, JtVec3d(0, 0, 2 * sign), true), 48, 16});
        // The section has area 8, perimeter 16 and its centre 2.5 from the axis. Turning by 2
        // moves that centre by 5, so the volume is 40 and the area 16 * 5 plus two caps of 8.
        samples.push_back({"bent duct" + name, make<Revolved>(frame, f, origin, up, 2, true), 96, 40});
        samples.push_back(
            {"ball" + name, make<Revolved>(halfDisk, f, origin, up, 2 * pi, false), 4 * pi, 4 * pi / 3});
    }
    const auto vault = areaOf({{makeUVLine({0, 0}, {2, 0}), parabola()}});
    const auto angle = profileOf(polygon({{1, 0}, {2, 0}, {2, 1}}, false));
    // The flat wall has area 2, the curved wall the length of the parabola, about 2.9579, and the
    // two caps 4/3 each.
    samples.push_back(
        {"vault", make<Extruded>(vault, f, JtVec3d(0, 0, 1), true), 2 + 2.9579 + 8.0 / 3, 4.0 / 3});
    samples.push_back({"rod",
                       make<Extruded>(areaOf({{arc({3, 1}, {1, 0}, 1, -2 * pi)}}), f, JtVec3d(0, 0, 1), true),
                       4 * pi, pi});
    const PrimCurve weighted = nurbsArc({3, 1}, {1, 0}, {0, -1}, 0, 2 * pi),
                    half = nurbsArc({}, {0, -1}, {1, 0}, 0, pi);
    samples.push_back(
        {"rod, rational", make<Extruded>(areaOf({{weighted}}), f, JtVec3d(0, 0, 1), true), 4 * pi, pi});
    samples.push_back({"ball, rational",
                       make<Revolved>(areaOf({{half, makeUVLine({0, 1}, {0, -1})}}), f, origin,
                                      JtVec3d(0, 1, 0), 2 * pi, false),
                       4 * pi, 4 * pi / 3});
    // The sweep is 5 long and square to the first line, which gives 5, but advances just 4 across
    // the second, which gives 4.
    samples.push_back({"sheet", make<Extruded>(angle, f, JtVec3d(0, 3, -4), false), 9});
    // The axis lies at x = -1, so the first line sweeps radii 2 to 3, giving 9 - 4 = 5, and the
    // second stays at radius 3, giving 2 * 3 = 6.
    samples.push_back({"shell", make<Revolved>(angle, f, JtVec3d(-1, 0, 0), JtVec3d(0, 1, 0), 2, false), 11});
    return samples;
}

inline std::vector<Sample> allSamples(const PrimFrame& frame) {
    std::vector<Sample> samples = analyticSamples(frame);
    for (Sample& sample : sectionSamples(frame)) samples.push_back(std::move(sample));
    return samples;
}

} // namespace prims
