/*
 * Builds closed bodies as faces on swept surfaces, which share their edges by index into one
 * common list. A body begins with sweep() or cutSheet(), and drill() may then cut holes into what
 * sweep() made. A swept body's volume is summed up while its faces are added, so it holds only
 * once the last cap has closed the boundary. drill() first follows the outline of the hole over
 * the faces with rim(), which finds each place by meet(), and adds edges and faces only when its
 * last test has passed. The edge list only grows, so indices stay good.
 */
#pragma once

#include "Splines.h"

#include <map>
#include <numeric>
#include <optional>

namespace drawn {

/// The use of an edge by a loop, with its way through the parameter plane. A side at a pole has no edge.
struct Side {
    // Stands for a side that has shrunk to a point. It is no index into the edges, so code that
    // reads the edge of a side has to leave such sides out first, as sweep() does for rims and
    // caps.
    static constexpr int pole = -1;
    int edge;
    bool reversed;
    // Runs the way the loop does, also where reversed is set: then the edge runs the other way,
    // and only this curve has been turned.
    Spline uv;
};
using Loop = std::vector<Side>;

// Loops name edges of the Body that holds the face, so a face can't be read apart from it. Turning
// a face by its flag leaves the loops alone, because they follow the surface's normal and not the
// outward one.
struct Face {
    Surface surface;
    bool reversed = false;   ///< looks against the surface's normal
    std::vector<Loop> loops; ///< counter-clockwise around the face, as the surface's normal sees it
    bool isPlane = false;
    bool holeCrossesSeam = false; ///< then its holes have no sound place in the parameter plane
};

/// A closed body with its exact volume and area: outlines swept along a rail, and bores into its faces.
class Body {
  public:
    // The axes of the place may be longer than 1 and then scale the body. Their length is also the
    // measure for what edge() takes for a point and leave() for too near.
    explicit Body(const Frame& place) : _place(place) {}

    std::vector<Spline> edges;
    std::vector<Face> faces;
    double volume = 0, area = 0;
    double bend = 0;      ///< what a mesh may lose of the area for each unit of its chord
    // To be set before drill(): at 0, rim() accepts a curve only if it meets its samples exactly.
    double tolerance = 0; ///< how far the edges of holes may miss their faces

    /// Each outline is a chain that ends where it begins, or runs from the axis to the axis. Holes run the
    /// other way round than the first one. A rail that ends where it begins makes a ring, any other gets a
    /// cap at either end.
    void sweep(const std::vector<std::vector<Spline>>& outlines, const std::vector<Spline>& rail) {
        const int lengths = int(rail.size());
        const bool isRing = length(rail.front().start() - rail.back().end()) < 1e-9;
        // A rail of n pieces has the corners 0 to n, and the last one is the end of its last
        // piece.
        const auto corner = [&](int k) { return k < lengths ? rail[k].start() : rail.back().end(); };
        std::vector<Loop> caps[2];
        for (const std::vector<Spline>& outline : outlines) {
            const int pieces = int(outline.size());
            const bool closed = length(outline.front().start() - outline.back().end()) < 1e-9;
            // One map for each outline lets neighbours share edges, since they ask with the same
            // key. On a closed outline of 4 pieces, the wall of piece 3 asks for point 4, which
            // becomes point 0, the one that the wall of piece 0 begins at.
            std::map<std::array<int, 3>, int> known;
            const auto across = [&](int piece, int k) { // on the axis, one serves all corners of the rail
                if ((isRing && k == lengths) || isOnAxis(outline[piece])) k = 0;
                return edge(known, {0, piece, k}, outline[piece],
                            [&](const JtVec3d& p) { return swept(p, corner(k)); });
            };
            const auto along = [&](int point, int k) {
                const JtVec3d p = point < pieces ? outline[point].start() : outline.back().end();
                return edge(known, {1, closed ? point % pieces : point, k}, rail[k],
                            [&](const JtVec3d& r) { return swept(p, r); });
            };
            for (int i = 0; i < pieces; ++i) {
                // A level piece that is turned about the axis stays in a plane, so it makes one
                // flat face for the whole turn instead of a wall for each piece of the rail.
                if (isRing && isLevel(outline[i])) {
                    std::vector<Loop> rims(2);
                    for (int k = 0; k < lengths; ++k) {
                        rims[0].push_back({along(i + 1, k), false, {}});
                        // Put in front, so that the inner or outer rim runs backwards as a whole
                        // and not just in each of its sides.
                        rims[1].insert(rims[1].begin(), {along(i, k), true, {}});
                    }
                    if (outline[i].start()[0] > outline[i].end()[0])
                        std::swap(rims[0], rims[1]); // the wide one first
                    // A piece from radius 0 to 1 has a point for its inner rim. Once that is
                    // dropped, a full disc is left, and addCap() meets no side without an edge.
                    // The first side tells for the whole rim, as all of them shrink together.
                    std::erase_if(rims, [](const Loop& rim) { return rim[0].edge == Side::pole; });
                    addCap(std::move(rims));
                } else if (!isOnAxis(outline[i]))
                    for (int k = 0; k < lengths; ++k)
                        addWall({outline[i], rail[k], _place},
                                {across(i, k), along(i + 1, k), across(i, k + 1), along(i, k)});
            }
            if (isRing) continue;
            for (const int end : {0, 1}) {
                Loop cap;
                // The start is walked backwards and the end forwards, so that the two caps look
                // away from each other.
                for (int i = 0; i < pieces; ++i)
                    cap.push_back({across(end ? i : pieces - 1 - i, end ? lengths : 0), !end, {}});
                // An outline that has shrunk to a point, as at the tip of a cone, needs no cap.
                if (cap[0].edge != Side::pole) caps[end].push_back(std::move(cap));
            }
        }
        for (std::vector<Loop>& cap : caps)
            if (!cap.empty()) addCap(std::move(cap));
        _outsides = int(faces.size());
        // Which way the normals look depends on outline and rail. A circle lifted along z has them
        // outwards. A profile that rises at x = 1 and turns about z has the cross product of z and
        // y there, which is -x, so they look inwards and the volume adds up negative. All faces
        // agree with each other, so turning them together is enough.
        if (volume > 0) return;
        volume = -volume;
        for (Face& face : faces) face.reversed = !face.reversed;
    }

    /// A sheet: a piece of a surface, and the same moved by its thickness. In the parameters, the piece has
    /// straight sides that run counter-clockwise, and may lie past the end where the surface closes.
    void cutSheet(Surface surface, const std::vector<JtVec3d>& corners, const JtVec3d& thickness) {
        surface.frame = _place;
        // The thickness mustn't lie along z of the place, or the cross product vanishes and the
        // walls have no x axis.
        const JtVec3d way = _place.direction(thickness), z = unit(way), x = unit(cross(z, _place.z)),
                      y = cross(z, x);
        // The edges follow below in three runs: the sides, their moved copies and the uprights.
        // With 4 corners in an empty body the runs begin at 0, 4 and 8, so the loops can name
        // edges that are yet to be added.
        const int count = int(corners.size()), bottom = int(edges.size()), top = bottom + count,
                  upright = top + count;
        const JtVec3d middle = std::accumulate(corners.begin(), corners.end(), JtVec3d()) * (1. / count);
        // Tells whether the surface looks against the thickness. Then the first face looks
        // outwards as it is and the moved one has to be reversed, otherwise the other way round.
        const bool isBehind = dot(surface.point(middle[0], middle[1]).normal(), way) < 0;
        std::vector<Spline> sides;
        Loop loops[2];
        double content = 0;
        for (int i = 0; i < count; ++i) {
            const JtVec3d &from = corners[i], to = corners[(i + 1) % count], along = to - from;
            sides.push_back(fitted(
                [&](double t) {
                    const Surface::Point p = surface.point(from[0] + t * along[0], from[1] + t * along[1]);
                    return Jet{p.at, p.u * along[0] + p.v * along[1]};
                },
                64));
            for (const int end : {0, 1})
                loops[end].push_back({(end ? top : bottom) + i, false, line(from, to)});
            // Each side makes a triangle with the middle. At a part of the way out, a strip is
            // shorter by that same part, which is why it's a factor below. The middle has to see
            // all of every side, as it does in a convex piece, or triangles would overlap and
            // count twice.
            forEachGaussPoint(divided({0, 1}, 8), [&](double t, double dt) {
                const JtVec3d out = from + along * t - middle;
                forEachGaussPoint(divided({0, 1}, 8), [&](double part, double width) {
                    const Surface::Point p =
                        surface.point(middle[0] + out[0] * part, middle[1] + out[1] * part);
                    const JtVec3d n = cross(p.u, p.v) * (cross(out, along)[2] * part * width * dt);
                    // Twice, for the piece and its moved copy. The volume is what the patch passes
                    // through on its way along the thickness.
                    area += 2 * length(n);
                    content += std::abs(dot(n, way));
                });
            });
        }
        // The sides were fitted one by one, so their ends have to be brought together before
        // copies and uprights are made from them.
        sides = joinedUp(std::move(sides));
        for (const Spline& side : sides) addEdge(side);
        for (const Spline& side : sides) addEdge(side.mapped([&](const JtVec3d& p) { return p + way; }));
        for (const Spline& side : sides) addEdge(line(side.start(), side.start() + way));
        for (int i = 0; i < count; ++i) {
            // In the wall's own axes the thickness is z, so a straight lift serves as the rail.
            const Spline section =
                sides[i].mapped([&](const JtVec3d& p) { return JtVec3d(dot(p, x), dot(p, y), dot(p, z)); });
            addWall({section, line({1, 0, 0}, {1, 0, length(way)}), {{}, x, y, z}},
                    {bottom + i, upright + (i + 1) % count, top + i, upright + i});
            // The sides run counter-clockwise around the surface's normal. Crossed with the
            // thickness, they look outwards if that normal looks along the thickness, and inwards
            // if not.
            faces.back().reversed = isBehind;
        }
        addBend(surface), addBend(surface);
        faces.push_back({surface, !isBehind, {loops[0]}});
        surface.frame.origin += way;
        faces.push_back({surface, isBehind, {loops[1]}});
        // Replaces what addWall() has added up for the walls alone, since the two large faces were
        // never part of that sum.
        volume = content;
    }

    /// A hole that enters a face at a place of its parameters. There the mouth has its origin; along z, it is
    /// the way out of the body.
    struct Bore {
        int face;
        double u, v;
        // Its axes have to be of length 1, as drill() takes lengths measured in them for lengths
        // of the body.
        Frame mouth;
        std::vector<Spline> outline; ///< counter-clockwise around the origin of the mouth
        double depth = 0;            ///< 0: all the way through
        double tip = 0;              ///< how much deeper the point is that a blind one ends in
        double margin = 0; ///< how far its walls are drawn beyond the body, as a part of their length
    };
    /// Answers false, and changes nothing, where the hole doesn't fit.
    bool drill(const Bore& bore);

    /// The length of a line inside the body, from a place on its surface against z
    double thickness(const Frame& mouth) const {
        // Heights count along z, so an exit lies below 0. The answer 0 means that no exit was
        // found, which callers have to test for.
        const std::optional<Hit> exit = leave(mouth);
        return exit ? -exit->height : 0;
    }
    bool covers(const Face& face, double u, double v) const {
        if (!face.isPlane) // its holes are known by their middles
            return ((u > 0 && u < 1) || face.surface.section.isClosed()) &&
                   ((v > 0 && v < 1) || face.surface.rail.isClosed());
        bool inside = false;
        for (const Loop& loop : face.loops) {
            JtVec3d from = loop.back().uv.end();
            for (const Side& side : loop)
                for (int i = 1; i <= 64; ++i) {
                    const JtVec3d to = side.uv.at(i / 64.0);
                    // Comparing both ends in the same way counts a corner between two chords once.
                    // A level chord is left out, so the division has no zero below it. Each loop
                    // around the place flips the answer, so a place within a hole isn't covered.
                    if ((from[1] > v) != (to[1] > v) &&
                        u < std::lerp(from[0], to[0], (v - from[1]) / (to[1] - from[1])))
                        inside = !inside;
                    from = to;
                }
        }
        return inside;
    }

  private:
    /// Where a line meets a face
    struct Hit {
        int face;
        double u, v, height;
    };

    static bool isOnAxis(const Spline& piece) {
        return std::ranges::all_of(piece.poles,
                                   [](const Pole& p) { return std::hypot(p.at[0], p.at[1]) < 1e-12; });
    }
    static bool isLevel(const Spline& piece) {
        return piece.degree == 1 && piece.start()[2] == piece.end()[2];
    }

    template <class F>
    int edge(std::map<std::array<int, 3>, int>& known, const std::array<int, 3>& key, const Spline& curve,
             F&& place) {
        // Entered as a pole before the curve is made. If the curve turns out to be a point, that
        // is what stays in the map, and the next caller gets the same answer without making it
        // again.
        const auto [found, isNew] = known.try_emplace(key, Side::pole);
        if (!isNew) return found->second;
        Spline made = curve.mapped([&](const JtVec3d& p) { return _place(place(p)); });
        const double size = length(_place.x);
        if (std::ranges::all_of(made.poles,
                                [&](const Pole& p) { return length(p.at - made.start()) < 1e-12 * size; }))
            return Side::pole;
        return found->second = addEdge(std::move(made));
    }
    int addEdge(Spline curve) {
        // An edge counts with its length: a straight one of length 10 adds 10, as a strip as wide
        // as the chord may be lost along it.
        forEachGaussPoint(curve.knots,
                          [&](double t, double weight) { bend += weight * length(curve.jet(t).slope); });
        edges.push_back(std::move(curve));
        return int(edges.size()) - 1;
    }

    /// Around all of a surface
    static Loop border(const std::array<int, 4>& edges) {
        // The edges are expected in the order v = 0, u = 1, v = 1, u = 0, each running towards
        // larger parameters. The last two are therefore walked backwards, which i > 1 marks.
        constexpr double corners[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
        Loop loop;
        for (int i = 0; i < 4; ++i)
            loop.push_back(
                {edges[i], i > 1,
                 line({corners[i][0], corners[i][1], 0}, {corners[i + 1][0], corners[i + 1][1], 0})});
        return loop;
    }
    void addWall(const Surface& surface, const std::array<int, 4>& around) {
        faces.push_back({surface, false, {border(around)}});
        const auto fine = [](const std::vector<double>& knots) { // sharp bends want short pieces
            // A span gets 32 parts with 2 knots and 4 parts with 16. From 65 knots on the division
            // gives 0, and one part has to remain.
            return divided(knots, std::max(1, 64 / int(knots.size())));
        };
        forEachGaussPoint(fine(surface.section.knots), [&](double u, double du) {
            forEachGaussPoint(fine(surface.rail.knots), [&](double v, double dv) {
                const Surface::Point p = surface.point(u, v);
                const JtVec3d n = cross(p.u, p.v);
                area += length(n) * du * dv;
                // This is the cone from the origin of the place to the patch. Patches that look
                // back at the origin count negative, so over a closed boundary the cones add up to
                // the volume, wherever the origin lies.
                volume += dot(p.at - _place.origin, n) * du * dv / 3;
            });
        });
        addBend(surface);
    }
    void addBend(const Surface& surface) {
        const std::vector<double> us = divided(surface.section.knots, 8), vs = divided(surface.rail.knots, 8);
        for (std::size_t i = 1; i < us.size(); ++i)
            for (std::size_t k = 1; k < vs.size(); ++k) {
                const Surface::Point p = surface.point(us[i], vs[k]), u = surface.point(us[i - 1], vs[k]),
                                     v = surface.point(us[i], vs[k - 1]);
                // Takes how far the normal turns in one direction times the length of the patch in
                // the other. For a cylinder of height 3 the normal turns by 2 pi around and not at
                // all upwards, which adds about 18.8 for any radius.
                bend += length(p.normal() - u.normal()) * length(p.at - v.at) +
                        length(p.normal() - v.normal()) * length(p.at - u.at);
            }
    }

    void addCap(std::vector<Loop> loops) {
        // The place is read before addPlane() takes the loops away. Any other on the plane would
        // do, as its product with the normal is the same.
        const JtVec3d place = edges[loops[0][0].edge].start(), normal = addPlane(std::move(loops));
        area += length(normal);
        volume += dot(place - _place.origin, normal) / 3;
    }
    /// A plane that looks to where its loops run counter-clockwise; answers its normal, as long as its area
    JtVec3d addPlane(std::vector<Loop> loops, double margin = 0.1) {
        // Sides at a pole aren't allowed here, since the edge of every side is read.
        const JtVec3d origin = edges[loops[0][0].edge].start();
        JtVec3d normal;
        for (const Loop& loop : loops)
            for (const Side& side : loop)
                forEachGaussPoint(edges[side.edge].knots, [&](double t, double weight) {
                    const Jet p = edges[side.edge].jet(t);
                    // Half the cross product is the triangle between the origin and a bit of the
                    // edge. Around a loop these add up to its area as a vector, and a loop that
                    // runs the other way takes its hole out again.
                    normal += cross(p.at - origin, p.slope) * (side.reversed ? -weight / 2 : weight / 2);
                });

        const JtVec3d z = unit(normal),
                      x = unit(cross(z, std::abs(z[0]) < 0.7 ? JtVec3d(1, 0, 0) : JtVec3d(0, 1, 0))),
                      y = cross(z, x);
        JtBox3d box;
        const auto local = [&](const JtVec3d& p) {
            return JtVec3d(dot(p - origin, x), dot(p - origin, y), 0);
        };
        for (const Loop& loop : loops)
            for (const Side& side : loop)
                for (const Pole& pole : edges[side.edge].poles) box.extend(local(pole.at));
        // With a margin of 0.1, a box 10 wide becomes 12 wide, and the loops lie between 1/12 and
        // 11/12 of the surface.
        const JtVec3d low = box.min - box.extent() * margin, size = box.extent() * (1 + 2 * margin);
        for (Loop& loop : loops)
            for (Side& side : loop) {
                side.uv = edges[side.edge].mapped([&](const JtVec3d& p) {
                    const JtVec3d q = local(p) - low;
                    return JtVec3d(q[0] / size[0], q[1] / size[1], 0);
                });
                if (side.reversed) side.uv = side.uv.reversed();
            }
        // A line of that width, lifted along y
        const Surface surface{line({0, 0, 0}, {size[0], 0, 0}),
                              line({1, 0, 0}, {1, 0, size[1]}),
                              {origin + x * low[0] + y * low[1], x, -z, y}};
        faces.push_back({surface, false, std::move(loops), true});
        return normal;
    }

    /// Solves a x + b y + c z = d.
    static JtVec3d solved(const JtVec3d& a, const JtVec3d& b, const JtVec3d& c, const JtVec3d& d) {
        // Cramer's rule. If a, b and c lie in one plane, the answer is infinite or not a number,
        // and the caller has to notice.
        const double k = 1 / dot(a, cross(b, c));
        return JtVec3d(dot(d, cross(b, c)), dot(a, cross(d, c)), dot(a, cross(b, d))) * k;
    }
    /// Where the line through a place of the mouth meets a face, near a guess
    std::optional<Hit> meet(const Frame& mouth, const JtVec3d& across, Hit guess) const {
        // Newton's method: each step finds the changes of u, v and height that close the gap
        // between the line and the tangent plane. The answer may lie beyond the border of the
        // face, which is for covers() to judge.
        const Surface& surface = faces[guess.face].surface;
        for (int i = 0; i < 40; ++i) {
            const Surface::Point p = surface.point(guess.u, guess.v);
            const JtVec3d off = mouth(across + JtVec3d(0, 0, guess.height)) - p.at,
                          step = solved(p.u, p.v, -mouth.z, off);
            // The negated test also ends the search when the step isn't a number, as where the
            // line runs along the surface.
            if (!(std::abs(step[0]) + std::abs(step[1]) < 10)) return {};
            guess = {guess.face, guess.u + step[0], guess.v + step[1], guess.height + step[2]};
            if (std::abs(step[0]) + std::abs(step[1]) < 1e-12) return guess;
        }
        return {};
    }
    std::optional<Hit> leave(const Frame& mouth) const {
        std::optional<Hit> nearest;
        // Keeps out the place where the line begins, which lies on the surface at height 0.
        const double least = 1e-6 * length(_place.x);
        // Walls and floors of holes aren't tried. After cutSheet() the count is still 0, so a
        // sheet has no exit and thickness() answers 0.
        for (int f = 0; f < _outsides; ++f)
            for (const double u : divided(faces[f].surface.section.knots, 3))
                for (const double v : divided(faces[f].surface.rail.knots, 3)) {
                    const std::optional<Hit> hit = meet(mouth, {}, {f, u, v, 0});
                    if (hit && hit->height < -least && (!nearest || hit->height > nearest->height) &&
                        covers(faces[f], hit->u, hit->v))
                        nearest = hit;
                }
        if (!nearest) return {};
        const Face& face = faces[nearest->face];
        // The line runs against z, so it comes out where the outward normal looks against z too.
        const bool leaves =
            (dot(face.surface.point(nearest->u, nearest->v).normal(), mouth.z) < 0) != face.reversed;
        return leaves ? nearest : std::nullopt; // else the true one wasn't found
    }

    /// Where the walls of a hole meet a face: for each piece of the outline its edge, that in the face's
    /// parameters, and the height over the outline
    struct Rim {
        std::vector<Spline> edges, uvs, heights;
        double lowest = 1e300, highest = -1e300;
        double volume = 0, area = 0; ///< between the mouth's plane and the face, and of the face
    };
    std::optional<Rim> rim(const Bore& bore, const Hit& middle) const;
    Loop holeIn(Face& face, const Rim& rim, int firstEdge) const;

    struct Shaft {
        JtVec3d from, to;
        double radius;
    };
    static double distance(const Shaft& a, const Shaft& b) {
        double least = 1e300;
        // The least of 33 by 33 pairs of places, so the answer is never below the true distance.
        for (int i = 0; i <= 32; ++i)
            for (int k = 0; k <= 32; ++k)
                least = std::min(least, length(a.from + (a.to - a.from) * (i / 32.0) - b.from -
                                               (b.to - b.from) * (k / 32.0)));
        return least;
    }

    // Being const, it lets a Body be copied but not assigned.
    const Frame _place;
    int _outsides = 0; ///< faces before any hole was drilled
    std::vector<Shaft> _shafts;
};

inline std::optional<Body::Rim> Body::rim(const Bore& bore, const Hit& middle) const {
    const Face& face = faces[middle.face];
    Rim rim;
    std::optional<Hit> hit = middle;
    // Goes from the middle to the start of the outline in eighths. Each hit is the guess for the
    // next, which keeps the search on the same part of the face.
    for (int i = 1; hit && i <= 8; ++i) hit = meet(bore.mouth, bore.outline[0].start() * (i / 8.0), *hit);
    const std::optional<Hit> start = hit;
    for (const Spline& piece : bore.outline) {
        const std::optional<Hit> from = hit;
        // Begins with 8 pieces and doubles them up to 128. Of the 17 samples for 8 pieces, the 9
        // even ones shape the curves and the 8 odd ones check them.
        for (int pieces = 8;; pieces *= 2) {
            std::vector<Jet> edge, uv, height;
            double off = 0;
            hit = from;
            for (int i = 0; i <= 2 * pieces; ++i) {
                const double t = 0.5 * i / pieces;
                const Jet across = piece.jet(t);
                if (!(hit = hit ? meet(bore.mouth, across.at, *hit) : hit)) return {};
                const Surface::Point p = face.surface.point(hit->u, hit->v);
                // The same system as in meet(), with the motion of the line in place of the gap:
                // it tells how u, v and height change while the outline is followed.
                const JtVec3d on = bore.mouth.direction(across.slope),
                              slope = solved(p.u, p.v, -bore.mouth.z, on);
                edge.push_back({p.at, on + bore.mouth.z * slope[2]});
                uv.push_back({{hit->u, hit->v, 0}, {slope[0], slope[1], 0}});
                // The parameter goes along as x, so the curve can be drawn in the parameters of
                // the wall later on.
                height.push_back({{t, hit->height, 0}, {1, slope[2], 0}});
                rim.lowest = std::min(rim.lowest, hit->height);
                rim.highest = std::max(rim.highest, hit->height);
            }
            const auto everySecond = [](const std::vector<Jet>& jets) {
                std::vector<Jet> some;
                for (std::size_t i = 0; i < jets.size(); i += 2) some.push_back(jets[i]);
                return through(some);
            };
            const Spline drawn[] = {everySecond(edge), everySecond(uv), everySecond(height)};
            for (int i = 1; i < 2 * pieces; i += 2) {
                const JtVec3d q = drawn[1].at(0.5 * i / pieces);
                // Two misses count: that of the edge itself, and that of the surface at the curve
                // in its parameters.
                off = std::max({off, length(drawn[0].at(0.5 * i / pieces) - edge[i].at),
                                length(face.surface.point(q[0], q[1]).at - edge[i].at)});
            }
            if (off > tolerance && pieces < 128) continue;
            if (off > tolerance) return {};
            rim.edges.push_back(drawn[0]), rim.uvs.push_back(drawn[1]), rim.heights.push_back(drawn[2]);
            break;
        }
    }
    if (std::abs(hit->u - start->u) + std::abs(hit->v - start->v) > 1e-6) return {}; // it runs around a pole
    // A wider ring has to lie on the face as well. If the outline starts at a hundredth of the
    // body's size from its middle, the factor is 1.3 + 0.2 = 1.5, so small holes keep relatively
    // more distance from the border.
    const double wide = 1.3 + 2e-3 * length(_place.x) / length(bore.outline[0].start());
    for (std::size_t i = 0; i < bore.outline.size(); ++i)
        for (int k = 0; k < 16; ++k) {
            const JtVec3d uv = rim.uvs[i].at(k / 16.0), across = bore.outline[i].at(k / 16.0) * wide;
            const std::optional<Hit> beside = meet(bore.mouth, across, {middle.face, uv[0], uv[1], 0});
            if (!beside || !covers(face, beside->u, beside->v)) return {};
        }
    rim.edges = joinedUp(std::move(rim.edges));
    bool sound = true;
    for (std::size_t i = 0; i < bore.outline.size(); ++i)
        forEachGaussPoint(bore.outline[i].knots, [&](double t, double dt) {
            const Jet edge = bore.outline[i].jet(t);
            const JtVec3d uv = rim.uvs[i].at(t);
            forEachGaussPoint({0, 1}, [&](double part, double width) {
                const std::optional<Hit> at = meet(
                    bore.mouth, edge.at * part,
                    {middle.face, std::lerp(middle.u, uv[0], part), std::lerp(middle.v, uv[1], part), 0});
                // Once false it stays so, and the remaining places are passed over.
                if (!(sound = sound && at)) return;
                const double piece = cross(edge.at, edge.slope)[2] * part * width * dt;
                rim.volume += piece * at->height;
                // The patch was measured in the mouth's plane. Divided by the slant of the normal,
                // it becomes the area on the face.
                rim.area += piece / std::abs(dot(face.surface.point(at->u, at->v).normal(), bore.mouth.z));
            });
        });
    return sound ? std::optional(rim) : std::nullopt;
}

/// As a hole of the face, clockwise when seen against the surface's normal
inline Loop Body::holeIn(Face& face, const Rim& rim, int firstEdge) const {
    JtBox3d box;
    for (const Spline& uv : rim.uvs)
        for (const Pole& pole : uv.poles) box.extend(pole.at);
    // Moves the hole by whole numbers until its lower end lies from 0 to 1. One from 1.2 to 1.4
    // goes to 0.2 to 0.4, while one from -0.1 to 0.1 goes to 0.9 to 1.1 and so crosses the seam.
    const JtVec3d shift(-std::floor(box.min[0]), -std::floor(box.min[1]), 0);
    for (int d : {0, 1}) face.holeCrossesSeam |= box.max[d] + shift[d] > 1;
    Loop loop;
    double winding = 0;
    for (std::size_t i = 0; i < rim.uvs.size(); ++i) {
        loop.push_back(
            {firstEdge + int(i), false, rim.uvs[i].mapped([&](const JtVec3d& p) { return p + shift; })});
        for (std::size_t k = 1; k < rim.uvs[i].poles.size(); ++k)
            winding += cross(rim.uvs[i].poles[k - 1].at - rim.uvs[0].start(),
                             rim.uvs[i].poles[k].at - rim.uvs[0].start())[2];
    }
    if (winding < 0) return loop;
    std::ranges::reverse(loop);
    // To walk a loop backwards, the order of its sides, their flags and their curves all have to
    // change.
    for (Side& side : loop) side.reversed = true, side.uv = side.uv.reversed();
    return loop;
}

inline bool Body::drill(const Bore& bore) {
    const Frame& mouth = bore.mouth;
    const std::vector<Spline>& outline = bore.outline;
    const int pieces = int(outline.size());
    const std::optional<Rim> top = rim(bore, {bore.face, bore.u, bore.v, 0});
    if (!top) return false;
    const std::optional<Hit> exit = bore.depth > 0 ? std::nullopt : leave(mouth);
    const std::optional<Rim> bottom = exit ? rim(bore, *exit) : std::nullopt;
    // Past this line, an exit comes with a bottom, and no bottom means a blind hole.
    if (!bottom && bore.depth == 0) return false;

    double radius = 0, section = 0, round = 0;
    for (const Spline& piece : outline) {
        for (const Pole& pole : piece.poles) radius = std::max(radius, length(pole.at));
        forEachGaussPoint(piece.knots, [&](double t, double dt) {
            const Jet p = piece.jet(t);
            section += cross(p.at, p.slope)[2] * dt / 2;
            round += length(p.slope) * dt;
        });
    }
    const double low = bottom ? bottom->lowest : -bore.depth;
    // The rims have to stay apart by a twentieth of the radius, so that the wall has some height
    // all around.
    if ((bottom ? bottom->highest : low) > top->lowest - 0.05 * radius) return false;
    const Shaft shaft{mouth({0, 0, top->highest}), mouth({0, 0, low - bore.tip}), radius};
    for (const Shaft& other : _shafts)
        if (distance(shaft, other) < 1.1 * (radius + other.radius)) return false;
    if (!bottom)
        for (int i = 0; i < 4; ++i) { // its end stays inside
            // Four places spread evenly over the rim. With 3 pieces, i = 1 gives piece 0 at 0.75
            // and i = 2 gives piece 1 at 0.5.
            const int piece = i * pieces / 4;
            Frame side = mouth;
            side.origin = top->edges[piece].at(i * pieces / 4.0 - piece);
            if (thickness(side) < 1.05 * (top->highest - low + bore.tip)) return false;
        }
    // The tests are over: from here on the body changes and the answer is true.
    _shafts.push_back(shaft);

    const auto add = [&](auto&& edgeOf) {
        const int first = int(edges.size());
        for (int i = 0; i < pieces; ++i) addEdge(edgeOf(i));
        return first;
    };
    const auto lowered = [&](double z) {
        return [&, z](const JtVec3d& p) { return mouth(p + JtVec3d(0, 0, z)); };
    };
    const int upper = add([&](int i) { return top->edges[i]; });
    const int lower = add([&](int i) { return bottom ? bottom->edges[i] : outline[i].mapped(lowered(low)); });
    const int upright = add([&](int i) { return line(edges[lower + i].start(), edges[upper + i].start()); });
    faces[bore.face].loops.push_back(holeIn(faces[bore.face], *top, upper));
    if (exit) faces[exit->face].loops.push_back(holeIn(faces[exit->face], *bottom, lower));

    // With low at -4, the top at 0 and a margin of 0.5, the wall is drawn from -6 to 2, so its
    // foot and head lie at 0.25 and 0.75.
    const double beyond = bore.margin * (top->highest - low), from = low - beyond, to = top->highest + beyond;
    double wall = 0;
    for (int i = 0; i < pieces; ++i) {
        const auto inWall = [&](const Spline& heights) {
            return heights.mapped(
                [&](const JtVec3d& p) { return JtVec3d(p[0], (p[1] - from) / (to - from), 0); });
        };
        const Spline foot = inWall(bottom ? bottom->heights[i] : line({0, low, 0}, {1, low, 0})),
                     head = inWall(top->heights[i]);
        const int next = upright + (i + 1) % pieces;
        // The normal looks away from the middle of the hole and into the material, hence the face
        // is reversed.
        faces.push_back({{outline[i], line({1, 0, from}, {1, 0, to}), mouth},
                         true,
                         {{{lower + i, false, foot},
                           {next, false, line(foot.end(), head.end())},
                           {upper + i, true, head.reversed()},
                           {upright + i, true, line(head.start(), foot.start())}}}});
        forEachGaussPoint(outline[i].knots, [&](double t, double dt) {
            const double height = top->heights[i].at(t)[1] - (bottom ? bottom->heights[i].at(t)[1] : low);
            wall += length(outline[i].jet(t).slope) * height * dt;
        });
    }
    // Under a level top the volume of its rim is 0. With a section of 1, low at -3 and a tip of
    // 0.6, the body loses 3 for the shaft and 0.2 for the cone, 3.2 in all.
    volume -= top->volume - (bottom ? bottom->volume : (low - bore.tip / 3) * section);
    area += wall - top->area - (bottom ? bottom->area : 0);
    bend += wall / radius;
    if (bottom) return true;

    if (bore.tip == 0) {
        Loop floor;
        for (int i = 0; i < pieces; ++i) floor.push_back({lower + i, false, {}});
        // Unlike addCap(), this leaves volume and area alone; the volume is settled above.
        addPlane({floor}, bore.margin);
        area += section;
        return true;
    }
    const JtVec3d point(0, 0, low - bore.tip);
    const int slopes = add([&](int i) { return line(edges[lower + i].start(), mouth(point)); });
    for (int i = 0; i < pieces; ++i) {
        // The rail shrinks the outline to nothing at the point, so one side is a pole. As it leads
        // downwards, the normal looks into the hole and the face isn't reversed.
        faces.push_back({{outline[i], line({1, 0, low}, {0, 0, point[2]}), mouth},
                         false,
                         {border({lower + i, slopes + (i + 1) % pieces, Side::pole, slopes + i})}});
        forEachGaussPoint(outline[i].knots, [&](double t, double dt) {
            const Jet p = outline[i].jet(t);
            area += length(cross(p.at - JtVec3d(0, 0, -bore.tip), p.slope)) * dt / 2;
        });
    }
    bend += 2 * round;
    return true;
}

} // namespace drawn
