/*
 * Draws test bodies from random numbers: helpers make chains of curves, a table of kinds turns
 * them into outlines and rails, and randomBody() chooses size and place, lets a kind draw and may
 * drill holes. Kinds draw in units of the size around the origin, and the place handed to Body
 * scales, turns and moves the result. One Random is passed through all steps, so an added or
 * removed draw changes whatever is drawn after it. Holes are only for bodies made by sweep(),
 * since drilling looks for an exit among the faces counted there.
 */
#pragma once

#include "Body.h"

#include <random>

// Random bodies of the kinds that CAD systems make. A kind and a seed always give the same body.
namespace drawn {

class Random {
  public:
    explicit Random(unsigned seed) : _engine(seed) { _engine.discard(8); }
    // The engine gives whole numbers below 2^32, so the share is at least 0 and less than 1. A
    // draw of 2^31 gives 0.5, and in(2, 4) is then 3.
    double in(double low, double high) { return std::lerp(low, high, double(_engine()) / 4294967296.0); }
    // Both ends have to be above 0. Between 0.01 and 1, half of the draws fall below 0.1.
    double log(double low, double high) {
        return std::exp(in(std::log(low), std::log(high)));
    } ///< as many small as large
    // From 0 to count - 1; the count mustn't be 0.
    int below(int count) { return int(_engine() % unsigned(count)); }
    bool chance(double share) { return in(0, 1) < share; }
    JtVec3d direction() {
        // Equal slices of a sphere's height have equal areas, so an even z and an even angle
        // spread the directions evenly over it.
        const double z = in(-1, 1), a = in(0, 2 * pi), r = std::sqrt(1 - z * z);
        return {r * std::cos(a), r * std::sin(a), z};
    }

  private:
    std::mt19937 _engine;
};

using Chain = std::vector<Spline>;

inline Frame frameAlong(const JtVec3d& origin, const JtVec3d& z, Random& random) {
    // Any direction across z will do for x. As z has length 1 and x is across it, y has length 1
    // too.
    const JtVec3d x = unit(cross(z, random.direction()));
    return {origin, x, cross(z, x), z};
}

/// Once around, in one piece or some
inline Chain circle(Random& random, const JtVec3d& centre, const JtVec3d& x, const JtVec3d& y) {
    // In 6 of 10 cases a single piece, otherwise 2 to 4. Where the circle starts is drawn too, so
    // seams don't all lie at the same angle.
    const int pieces = random.chance(0.6) ? 1 : 2 + random.below(3);
    const double start = random.chance(0.5) ? 0 : random.in(0, 2 * pi);
    Chain chain;
    for (int i = 0; i < pieces; ++i)
        chain.push_back(arc(centre, x, y, start + 2 * pi * i / pieces, start + 2 * pi * (i + 1) / pieces));
    return joinedUp(std::move(chain));
}

inline Chain polygon(const std::vector<JtVec3d>& corners) {
    Chain chain;
    // The last corner is joined to the first, so the corners aren't to repeat it.
    for (std::size_t i = 0; i < corners.size(); ++i)
        chain.push_back(line(corners[i], corners[(i + 1) % corners.size()]));
    return chain;
}
/// A polygon whose corners are cut by arcs up to that share of their sides
inline Chain rounded(const std::vector<JtVec3d>& corners, double share) {
    const std::size_t n = corners.size();
    Chain chain;
    for (std::size_t i = 0; i < n; ++i) {
        const JtVec3d &p = corners[i], &next = corners[(i + 1) % n], &before = corners[(i + n - 1) % n];
        // Both corners of a side may take up to half of it, so with a share below 1 a straight bit
        // is left between the arcs. Between sides of 2 and 1, a share of 0.9 cuts at 0.45 from the
        // corner.
        const double reach = share / 2 * std::min(length(next - p), length(before - p));
        const JtVec3d in = p + unit(before - p) * reach, out = p + unit(next - p) * reach;
        // Half the angle between the sides. Its sine as the weight of the middle pole makes the
        // curve a true arc, for a right angle 0.707. Rounding can push the product just past 1,
        // where acos has no answer, hence the clamp.
        const double half = std::acos(std::clamp(dot(unit(before - p), unit(next - p)), -1.0, 1.0)) / 2;
        if (!chain.empty()) chain.push_back(line(chain.back().end(), in));
        chain.push_back(joined(2, {{in}, {p, std::sin(half)}, {out}}));
    }
    // The line before the first arc was left out in the loop, as there was nothing yet to start
    // from. It closes the chain here.
    chain.push_back(line(chain.back().end(), chain.front().start()));
    return chain;
}
inline std::vector<JtVec3d> regular(int corners, double radius, double flat = 1) {
    std::vector<JtVec3d> made;
    for (int i = 0; i < corners; ++i)
        made.push_back(
            {radius * std::cos(2 * pi * i / corners), flat * radius * std::sin(2 * pi * i / corners), 0});
    return made;
}
inline Chain reversed(Chain chain) {
    // The order of the pieces has to turn along with each piece, or their ends wouldn't meet.
    // sweep() wants its holes run this way.
    std::ranges::reverse(chain);
    for (Spline& piece : chain) piece = piece.reversed();
    return chain;
}
/// Of the half plane that turned bodies are drawn in, from radii and heights
inline Chain profile(const std::vector<std::array<double, 2>>& points, bool closed = false) {
    Chain chain;
    // An open profile has one line less than points: 4 points give 3 lines, or 4 if closed.
    for (std::size_t i = 0; i + !closed < points.size(); ++i) {
        const auto &p = points[i], &q = points[(i + 1) % points.size()];
        chain.push_back(line({p[0], 0, p[1]}, {q[0], 0, q[1]}));
    }
    return chain;
}
inline Chain upright(double height, double scaleAtTop = 1) {
    // The distance of the rail from the axis scales the outline, so an end at x = 0.5 halves it
    // and one at 0 shrinks it to a point.
    return {line({1, 0, 0}, {scaleAtTop, 0, height})};
}
inline Chain around(Random& random) { return circle(random, {}, {1, 0, 0}, {0, 1, 0}); }
/// Along x, with so many waves, while it rises
inline Spline wavy(double depth, double waves, double rise = 0) {
    const double angle = 2 * pi * waves;
    // Runs from x = -0.5 to 0.5. The second part of the Jet is the derivative of the first by t
    // and has to be changed along with it.
    return fitted(
        [&](double t) {
            return Jet{{t - 0.5, depth * std::sin(angle * t), rise * t},
                       {1, angle * depth * std::cos(angle * t), rise}};
        },
        8);
}
/// Part of a turn
inline Chain sector(Random& random) { return {arc({}, {1, 0, 0}, {0, 1, 0}, 0, random.in(0.1, 1.9 * pi))}; }

// The functions in the table capture nothing, which lets them be plain pointers. They get an empty
// body and are to call sweep() or cutSheet() once; only after sweep() may a kind be drilled.
struct Kind {
    const char* name;
    void (*draw)(Body& body, Random& random);
    bool canBeDrilled = true;
};

// The place in this table goes into the seed, so a new kind belongs at the end: further up, it
// would change the bodies of those after it.
inline constexpr Kind kinds[] = {
    {"rod",
     [](Body& body, Random& random) {
         body.sweep({circle(random, {}, {1, 0, 0}, {0, 1, 0})}, upright(random.log(0.05, 3000)));
     }},
    {"tube",
     [](Body& body, Random& random) {
         // The wall takes between 0.003 and 0.9 of the radius, with thin ones as frequent as thick
         // ones.
         const double bore = 1 - random.log(0.003, 0.9);
         body.sweep({circle(random, {}, {1, 0, 0}, {0, 1, 0}),
                     reversed(circle(random, {}, {bore, 0, 0}, {0, bore, 0}))},
                    upright(random.log(0.05, 1000)));
     }},
    {"ball",
     [](Body& body, Random& random) {
         const double low = random.chance(0.5) ? -pi / 2 : random.in(-1.5, 0.3),
                      high = random.chance(0.7) ? pi / 2 : random.in(0.5, 1.5);
         Chain section{arc({}, {1, 0, 0}, {0, 0, 1}, low, high)};
         // Taken now, because an inserted line becomes the first piece and section[0] is then no
         // longer the arc.
         const JtVec3d from = section[0].start(), to = section[0].end();
         // A ball that is cut off gets a level line from the axis. Otherwise the arc begins on the
         // axis, where the cosine of pi / 2 comes out as about 6e-17; the pole is set to 0 so that
         // it lies there exactly.
         if (low > -pi / 2)
             section.insert(section.begin(), line({0, 0, from[2]}, from));
         else
             section[0].poles.front().at[0] = 0;
         if (high < pi / 2)
             section.push_back(line(to, {0, 0, to[2]}));
         else
             section.back().poles.back().at[0] = 0;
         body.sweep({section}, around(random));
     }},
    {"cone",
     [](Body& body, Random& random) {
         // The top may be wider than the foot, up to twice.
         const double height = random.log(0.05, 100), top = random.chance(0.6) ? 0 : random.log(0.001, 2);
         if (random.chance(0.3)) // as a prism that shrinks
             body.sweep({circle(random, {}, {1, 0, 0}, {0, 1, 0})}, upright(height, top));
         else if (top == 0)
             body.sweep({profile({{0, 0}, {1, 0}, {0, height}})}, around(random));
         else
             body.sweep({profile({{0, 0}, {1, 0}, {top, height}, {0, height}})}, around(random));
     }},
    {"ring",
     [](Body& body, Random& random) {
         // Below 1, so that the section stays clear of the axis it turns about.
         const double thick = random.log(0.01, 0.95);
         body.sweep({random.chance(0.7)
                         ? circle(random, {1, 0, 0}, {thick, 0, 0}, {0, 0, thick})
                         : profile({{1 - thick, 0}, {1, 0}, {1, thick}, {1 - thick, 2 * thick}}, true)},
                    around(random));
     }},
    {"plate",
     [](Body& body, Random& random) {
         const auto corners = regular(3 + random.below(5), 1, random.log(0.2, 1));
         std::vector<Chain> outlines{random.chance(0.5) ? polygon(corners)
                                                        : rounded(corners, random.log(0.01, 0.9))};
         const int holes = random.below(6);
         for (int i = 0; i < holes; ++i) { // around the middle, apart from each other
             // Holes reach at most 0.08 + 0.02 = 0.1 from the middle. Even a triangle pressed flat
             // to 0.2 has its long sides about 0.115 away. Five centres are 0.094 apart, more than
             // the 0.04 that two of the largest holes need.
             const double size = 0.02 * random.log(0.05, 1), a = 2 * pi * i / holes;
             outlines.push_back(reversed(
                 circle(random, {0.08 * std::cos(a), 0.08 * std::sin(a), 0}, {size, 0, 0}, {0, size, 0})));
         }
         body.sweep(outlines, upright(random.log(0.002, 1)));
     }},
    {"turned",
     [](Body& body, Random& random) {
         double radius = 1, height = 0;
         Chain section = profile({{0, 0}, {1, 0}});
         for (int i = 2 + random.below(5); i > 0; --i) {
             const double next = random.chance(0.3) ? radius : random.log(0.1, 2),
                          up = random.chance(0.2) ? 0 : random.log(0.05, 5);
             const JtVec3d from{radius, 0, height}, to{next, 0, height + up};
             // A level step is always straight. With the radius unchanged as well, it would have
             // no length and is skipped.
             const int how = up == 0 ? 0 : random.below(3);
             if (how == 0 && from == to) continue;
             if (how == 0)
                 section.push_back(line(from, to));
             else if (how == 1)
                 section.push_back(joined(
                     2, {{from},
                         {{random.chance(0.5) ? radius : next, 0, height + up / 2}, random.log(0.3, 3)},
                         {to}}));
             else
                 section.push_back(joined(3, {{from},
                                              {{random.log(0.1, 2), 0, height + up / 3}},
                                              {{random.log(0.1, 2), 0, height + up * 2 / 3}},
                                              {to}}));
             radius = next, height += up;
         }
         // If every step was skipped, a plain wall of height 1 is put in. The height is set within
         // the call, as the closing line below starts from it.
         if (section.size() == 1) section.push_back(line({1, 0, 0}, {1, 0, height = 1}));
         // Ends on the axis like the profile began, either level or in a point that rises above
         // the last radius.
         section.push_back(
             line(section.back().end(), {0, 0, height + (random.chance(0.7) ? 0 : random.log(0.1, 2))}));
         body.sweep({section}, around(random));
     }},
    {"thread",
     [](Body& body, Random& random) {
         // Root, flank, crest and flank by the angle; each turn lifts them by the pitch.
         const double root = random.in(0.6, 0.97), pitch = random.log(0.05, 3), turns = random.log(0.3, 20);
         // The angles only grow, so the outline goes around once. From root to crest the radius
         // changes evenly with the angle, which makes the flanks.
         const double at[] = {0, random.in(0.3, 1) * pi, pi, random.in(1.3, 1.9) * pi, 2 * pi},
                      radius[] = {root, root, 1, 1, root};
         Chain section;
         for (int i = 0; i < 4; ++i)
             section.push_back(fitted(
                 [&](double t) {
                     const double a = std::lerp(at[i], at[i + 1], t),
                                  r = std::lerp(radius[i], radius[i + 1], t), da = at[i + 1] - at[i],
                                  dr = radius[i + 1] - radius[i];
                     return Jet{{r * std::cos(a), r * std::sin(a), 0},
                                {dr * std::cos(a) - r * da * std::sin(a),
                                 dr * std::sin(a) + r * da * std::cos(a), 0}};
                 },
                 6));
         // One in five winds the other way.
         const double angle = 2 * pi * turns * (random.chance(0.2) ? -1 : 1);
         const Spline helix = fitted(
             [&](double t) {
                 return Jet{{std::cos(angle * t), std::sin(angle * t), pitch * turns * t},
                            {-angle * std::sin(angle * t), angle * std::cos(angle * t), pitch * turns}};
             },
             std::max(2, int(12 * turns)));
         body.sweep({joinedUp(section)}, {helix});
     },
     false},
    {"free-form",
     [](Body& body, Random& random) {
         // Wavy outlines that a wavy rail twists and widens
         const int waves = 2 + random.below(4), pieces = random.chance(0.4) ? 1 : 2 + random.below(3);
         // Deeper waves are allowed only if there are fewer of them: with 2 the depth stays below
         // 0.3, with 5 below 0.12, so the radius remains well above 0.
         const double depth = random.in(0, 0.6 / waves), height = random.log(0.2, 10),
                      twist = random.in(-1, 1), belly = random.in(-0.5, 0.5);
         Chain section;
         for (int i = 0; i < pieces; ++i)
             section.push_back(fitted(
                 [&](double t) {
                     // Piece i covers its share of the turn. The 24 given to the fit is shared out
                     // likewise, for instance 8 each for 3 pieces.
                     const double da = 2 * pi / pieces, a = da * (i + t), r = 1 + depth * std::cos(waves * a),
                                  dr = -waves * depth * std::sin(waves * a) * da;
                     return Jet{{r * std::cos(a), r * std::sin(a), 0},
                                {dr * std::cos(a) - r * da * std::sin(a),
                                 dr * std::sin(a) + r * da * std::cos(a), 0}};
                 },
                 24 / pieces));
         const Spline rail = fitted(
             [&](double t) {
                 const double a = twist * t, s = 1 + belly * std::sin(pi * t),
                              ds = belly * pi * std::cos(pi * t);
                 return Jet{{s * std::cos(a), s * std::sin(a), height * t},
                            {ds * std::cos(a) - s * twist * std::sin(a),
                             ds * std::sin(a) + s * twist * std::cos(a), height}};
             },
             6);
         body.sweep({joinedUp(section)}, {rail});
     }},
    {"wedge",
     [](Body& body, Random& random) {
         const double height = random.log(0.1, 10);
         Chain section;
         if (random.chance(0.5)) { // of a ball
             section = {arc({}, {1, 0, 0}, {0, 0, 1}, -pi / 2, pi / 2)};
             // Set to exactly 0, so that the closing line between the ends is known to lie on the
             // axis.
             section[0].poles.front().at[0] = section[0].poles.back().at[0] = 0;
         } else
             section =
                 profile(random.chance(0.5)
                             ? std::vector<std::array<double, 2>>{{0, 0}, {1, 0}, {0, height}}
                             : std::vector<std::array<double, 2>>{{0, 0}, {1, 0}, {1, height}, {0, height}});
         // A sector has caps, and their border needs this side. sweep() makes no wall from it and
         // uses one edge for both caps.
         section.push_back(line(section.back().end(), section.front().start())); // along the axis
         body.sweep({section}, sector(random));
     }},
    {"bend",
     [](Body& body, Random& random) {
         // The pipe is thinner than the turn's radius of 1, and its bore thinner than the pipe.
         const double thick = random.log(0.01, 0.9), bore = thick * random.in(0.2, 0.98);
         std::vector<Chain> outlines{circle(random, {1, 0, 0}, {thick, 0, 0}, {0, 0, thick})};
         if (random.chance(0.5))
             outlines.push_back(reversed(circle(random, {1, 0, 0}, {bore, 0, 0}, {0, 0, bore})));
         body.sweep(outlines, sector(random));
     }},
    {"wave", // as long as the face, whose corners lie level
     [](Body& body, Random& random) {
         const double depth = random.log(0.01, 0.1), belly = random.in(-0.1, 0.1), r = random.in(0.45, 0.5),
                      thick = random.log(0.01, 0.1);
         const Spline rail = joined(2, {{{1, 0, 0}}, {{1 + belly, 0, 0.5}}, {{1, 0, 1}}});
         // The corners stand on the middles of the sides of the parameter square, so the edges
         // cross it aslant.
         body.cutSheet({wavy(depth, 1), rail, {}},
                       {{.5 - r, .5, 0}, {.5, .5 - r, 0}, {.5 + r, .5, 0}, {.5, .5 + r, 0}}, {0, thick, 0});
     },
     false},
    {"window", // of a pipe, past the end of its parameters
     [](Body& body, Random& random) {
         // The window begins at or before u = 1 and ends at or after it, so it lies across the
         // seam. From 0.9 to 1.2 its middle is at 1.05, past the end as well, and the way out
         // there gives the direction of the thickness.
         const double start = random.in(0, 2 * pi), height = random.log(0.2, 5),
                      thick = random.log(0.003, 0.1), u = random.in(0.8, 1), v = random.in(0.1, 0.4),
                      toU = random.in(1, 1.2), toV = random.in(0.6, 0.9);
         const Spline around = joinedUp({arc({}, {1, 0, 0}, {0, 1, 0}, start, start + 2 * pi)})[0];
         body.cutSheet({around, line({1, 0, 0}, {1, 0, height}), {}},
                       {{u, v, 0}, {toU, v, 0}, {toU, toV, 0}, {u, toV, 0}},
                       around.at((u + toU) / 2) * thick);
     },
     false},
    {"twisted", // along straight lines between two wavy edges
     [](Body& body, Random& random) {
         const double depth = random.log(0.003, 0.05), waves = random.in(0.5, 3), rise = random.in(-1, 1),
                      twist = random.log(0.003, 0.1), width = random.log(0.3, 3),
                      thick = random.log(0.01, 0.1);
         // The rail ends a little aside of where it starts, which turns the far edge against the
         // near one.
         body.cutSheet({wavy(depth, waves, rise), line({1, 0, 0}, {1, twist, width}), {}},
                       {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {0, thick, 0});
     },
     false},
};

/// Drills up to four holes wherever they fit.
inline void drillHoles(Body& body, Random& random, double size) {
    JtBox3d box;
    for (const Spline& edge : body.edges)
        for (const Pole& pole : edge.poles) box.extend(pole.at);
    const double smallest = 1e-4 * box.diagonal();
    // Counted before the first hole, so that none starts in the wall or floor of another.
    const int outsides = int(body.faces.size());
    // Makes 1 to 8 tries. One that lands beside the face, finds no way out or doesn't fit leaves
    // no hole.
    for (int tries = 1 + random.below(8); tries > 0; --tries) {
        const int index = random.below(outsides);
        const Face& face = body.faces[index];
        const double u = random.in(0.02, 0.98), v = random.in(0.02, 0.98);
        if (!body.covers(face, u, v)) continue;
        const Surface::Point place = face.surface.point(u, v);
        const JtVec3d out = place.normal() * (face.reversed ? -1.0 : 1.0);
        // The tilt is at most 0.6 beside a normal of length 1, so the hole leans by no more than
        // about 37 degrees.
        const Frame mouth = frameAlong(place.at, unit(out + random.direction() * random.in(0, 0.6)), random);
        const double thickness = body.thickness(mouth),
                     radius = std::max(smallest, std::min(thickness, size) * random.log(0.003, 0.4));
        if (thickness == 0) continue;
        Chain outline;
        const int shape = random.below(4);
        // A slot three times as long as wide, a polygon of 3 to 6 corners, or in half of the cases
        // a circle. Each runs counter-clockwise, as Bore asks.
        if (shape == 0)
            outline = rounded({{radius, -radius / 3, 0},
                               {radius, radius / 3, 0},
                               {-radius, radius / 3, 0},
                               {-radius, -radius / 3, 0}},
                              0.9);
        else if (shape == 1)
            outline = polygon(regular(3 + random.below(4), radius));
        else
            outline = circle(random, {}, {radius, 0, 0}, {0, radius, 0});
        const double depth = random.chance(0.5) ? 0 : thickness * random.in(0.1, 0.7);
        // Has to be set before drill(), which reads it. The reference to the face isn't to be used
        // after that call, as added faces may move the others in memory.
        body.tolerance = radius * random.log(1e-5, 1e-3);
        body.drill({index, u, v, mouth, outline, depth,
                    depth > 0 && random.chance(0.5) ? radius * random.in(0.3, 1) : 0,
                    random.chance(0.5) ? 0 : random.log(0.01, 3)});
    }
}

/// Of a size in millimetres; oblique and far from the origin as often as not
inline Body randomBody(const Kind& kind, unsigned seed, double size = 0) {
    // The kind has to be an element of the table itself, not a copy. Seed 3 and the third kind
    // give 3 * 16 + 2 = 50. Up to 16 kinds have numbers of their own; a further one would share
    // them with the first kind at the next seed.
    Random random(seed * 16 + unsigned(&kind - kinds));
    // Drawn even when a size is given, so that the draws after it stay the same.
    const double scale = random.log(0.1, 1000);
    if (size == 0) size = scale;
    Frame place = random.chance(0.4) ? Frame() : frameAlong({}, random.direction(), random);
    if (random.chance(0.4)) place.origin = random.direction() * (size * random.log(1, 100));
    // Comes last, so that the origin isn't scaled again: it already counts in multiples of the
    // size.
    place.x *= size, place.y *= size, place.z *= size;
    Body body(place);
    kind.draw(body, random);
    if (kind.canBeDrilled && random.chance(0.5)) drillHoles(body, random, size);
    return body;
}

} // namespace drawn
