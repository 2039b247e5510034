#pragma once

#include <quill/JtBrep/UlpBrep.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>

#include <numbers>

// Solid bodies with known volumes, put together face by face.
namespace bodies {

using Index = std::uint32_t;
using Brep = Jt::UlpBrep<float>;
using std::numbers::pi;

class Builder {
  public:
    Jt::SharedPtr<Brep> brep = Jt::make<Brep>();

    Index vertex(const JtVec3f& p) {
        brep->points.push_back(p);
        return Index(brep->points.size()) - 1;
    }
    /// Without a curve the edge follows its first coedge.
    Index edge(Index start, Index end, Jt::SharedPtr<Jt::XYZCurve<float>> curve = {}) {
        brep->edgeVertices.push_back({start, end});
        brep->xyzCurves.push_back(curve);
        return Index(brep->edgeVertices.size()) - 1;
    }
    Index line(Index start, Index end) {
        return edge(start, end, new Jt::XYZLine<float>(brep->points[start], brep->points[end]));
    }

    /// Faces take the loops that follow, loops the coedges that follow.
    void face(Jt::SharedPtr<Jt::Surface<float>> surface, bool reversed = false) {
        brep->surfaces.push_back(surface);
        brep->reversedFaces.push_back(reversed);
        brep->faceLoops.push_back(brep->faceLoops.back());
    }
    void loop() {
        ++brep->faceLoops.back();
        brep->loopCoedges.push_back(brep->loopCoedges.back());
    }
    void coedge(Index edge, bool reversed, Jt::SharedPtr<Jt::UVCurve<float>> curve) {
        ++brep->loopCoedges.back();
        brep->coedgeEdges.push_back(edge);
        brep->reversedCoedges.push_back(reversed);
        brep->uvCurves.push_back(curve);
    }
    void coedge(Index edge, bool reversed, const JtVec2f& from, const JtVec2f& to) {
        coedge(edge, reversed, new Jt::UVLine<float>(from, to));
    }
    /// On a plane, a straight coedge follows from the ends of its edge.
    void coedge(Index edge, bool reversed) {
        JtVec2f ends[2];
        for (int i = 0; i < 2; ++i)
            brep->surfaces.back()->invert(brep->points[brep->edgeVertices[edge][i]], ends[i]);
        coedge(edge, reversed, ends[reversed], ends[!reversed]);
    }
    Jt::SharedPtr<Brep> finish() {
        brep->complete();
        return brep;
    }

    /// A plane face around the points, which run counter-clockwise when seen from outside.
    void plane(const std::vector<Index>& edges, const std::vector<bool>& reversed, const JtVec3f& normal) {
        const JtVec3f side = std::abs(normal[0]) < .9f ? JtVec3f(1, 0, 0) : JtVec3f(0, 1, 0);
        auto* surface = new Jt::Plane<float>(unit(cross(side, normal)), normal,
                                             brep->points[brep->edgeVertices[edges[0]][0]]);
        face(surface);
        loop();
        for (std::size_t i = 0; i < edges.size(); ++i) coedge(edges[i], reversed[i]);
        fit(*surface);
    }
    /// Cuts the range of a plane to its loops.
    void fit(Jt::Plane<float>& plane) {
        Jt::UVBox<float> box;
        for (Index c = brep->loopCoedges[brep->faceLoops[brep->faceLoops.size() - 2]];
             c < brep->coedgeEdges.size(); ++c) {
            Jt::UVBox<float> curve;
            brep->uvCurves[c]->getBBox(curve.min, curve.max);
            box.extend(curve);
        }
        plane.range = box;
    }
};

template <class S> S* ranged(S* surface, const Jt::UVBox<float>& range) {
    surface->range = range;
    return surface;
}

/// The eight corners and twelve edges of a box: 0 to 3 around the bottom, 4 to 7 around the top, 8 to 11
/// upwards.
inline void boxEdges(Builder& b, const JtVec3f& min, const JtVec3f& max) {
    const Index first = Index(b.brep->points.size());
    for (float z : {min[2], max[2]})
        for (const auto& [x, y] : {std::pair(min[0], min[1]), std::pair(max[0], min[1]),
                                   std::pair(max[0], max[1]), std::pair(min[0], max[1])})
            b.vertex({x, y, z});
    for (Index level : {first, first + 4})
        for (Index i = 0; i < 4; ++i) b.line(level + i, level + (i + 1) % 4);
    for (Index i = 0; i < 4; ++i) b.line(first + i, first + 4 + i);
}

inline void boxSides(Builder& b, Index e) {
    const JtVec3f out[] = {{0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
    for (Index i = 0; i < 4; ++i)
        b.plane({e + i, e + 8 + (i + 1) % 4, e + 4 + i, e + 8 + i}, {false, false, true, true}, out[i]);
}

inline void addBox(Builder& b, const JtVec3f& min, const JtVec3f& max) {
    const Index e = Index(b.brep->edgeVertices.size());
    boxEdges(b, min, max);
    boxSides(b, e);
    b.plane({e + 3, e + 2, e + 1, e}, {true, true, true, true}, {0, 0, -1});
    b.plane({e + 4, e + 5, e + 6, e + 7}, {false, false, false, false}, {0, 0, 1});
}

inline Jt::SharedPtr<Brep> box(const JtVec3f& min, const JtVec3f& max) {
    Builder b;
    addBox(b, min, max);
    return b.finish();
}

/// A disk as a loop of the plane face in hand.
inline void diskLoop(Builder& b, Index edge, bool reversed, const JtVec2f& centre, float radius, bool winding,
                     const JtVec2f& start = {1, 0}) {
    b.loop();
    b.coedge(edge, reversed, new Jt::UVCircle<float>(centre, start, radius, winding, 0, 2 * pi));
}

inline Index circle(Builder& b, const JtVec3f& centre, float radius, const JtVec3f& start = {1, 0, 0}) {
    const Index v = b.vertex(centre + radius * start);
    return b.edge(v, v, new Jt::XYZCircle<float>(start, {0, 0, 1}, centre, radius, 0, 2 * pi));
}

/// The side of a frustum between two circles about the z axis, or up to an apex when the second one is no
/// circle.
inline void side(Builder& b, Jt::Surface<float>* surface, Index bottom, Index top, float height,
                 bool reversed) {
    const Index from = b.brep->edgeVertices[bottom][0], to = b.brep->edgeVertices[top][0];
    const Index seam = b.line(from, to);
    b.face(surface, reversed);
    b.loop();
    b.coedge(bottom, false, {0, 0}, {2 * pi, 0});
    b.coedge(seam, false, {2 * pi, 0}, {2 * pi, height});
    b.coedge(top, true, {2 * pi, height}, {0, height});
    b.coedge(seam, true, {0, height}, {0, 0});
}

/// A cylinder, or with an inner radius a tube, whose bore begins an eighth of a turn later.
inline Jt::SharedPtr<Brep> cylinder(float radius, float height, float inner = 0) {
    Builder b;
    const float half = std::sqrt(.5f);
    const JtVec2f starts[] = {{1, 0}, {half, half}};
    const Jt::UVBox<float> square({-radius, -radius}, {radius, radius});
    std::vector<std::array<Index, 2>> rims; // bottom and top
    for (float r : {radius, inner}) {
        if (!(r > 0)) continue;
        const JtVec3f start(starts[rims.size()][0], starts[rims.size()][1], 0);
        rims.push_back({circle(b, {0, 0, 0}, r, start), circle(b, {0, 0, height}, r, start)});
        auto* wall = new Jt::Cylinder<float>(start, {0, 0, 1}, {0, 0, 0}, r);
        side(b, ranged(wall, {{0, 0}, {2 * pi, height}}), rims.back()[0], rims.back()[1], height, r == inner);
    }
    for (bool top : {false, true}) {
        const float sign = top ? 1.f : -1.f;
        b.face(ranged(new Jt::Plane<float>({1, 0, 0}, {0, 0, sign}, {0, 0, top ? height : 0}), square));
        diskLoop(b, rims[0][top], !top, {0, 0}, radius, true);
        if (inner > 0) diskLoop(b, rims[1][top], top, {0, 0}, inner, false, {half, sign * half});
    }
    return b.finish();
}

inline Jt::SharedPtr<Brep> cone(float radius, float height) {
    Builder b;
    const Index bottom = circle(b, {0, 0, 0}, radius), apex = b.vertex({0, 0, height}),
                top = b.edge(apex, apex);
    side(b,
         ranged(new Jt::Cone<float>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, radius, -std::atan(radius / height)),
                {{0, 0}, {2 * pi, height}}),
         bottom, top, height, false);
    b.face(ranged(new Jt::Plane<float>({1, 0, 0}, {0, 0, -1}, {0, 0, 0}),
                  {{-radius, -radius}, {radius, radius}}));
    diskLoop(b, bottom, true, {0, 0}, radius, true);
    return b.finish();
}

inline Jt::SharedPtr<Brep> sphere(float radius, const JtVec3f& centre = {}) {
    Builder b;
    const JtVec3f up(0, 0, radius);
    const Index south = b.vertex(centre - up), north = b.vertex(centre + up);
    const Index seam = b.edge(
        south, north, new Jt::XYZCircle<float>({1, 0, 0}, {0, -1, 0}, centre, radius, -pi / 2, pi / 2));
    const Index southPole = b.edge(south, south), northPole = b.edge(north, north);
    b.face(ranged(new Jt::Sphere<float>({1, 0, 0}, {0, 0, 1}, centre, radius),
                  {{0, -pi / 2}, {2 * pi, pi / 2}}));
    b.loop();
    b.coedge(southPole, false, {0, -pi / 2}, {2 * pi, -pi / 2});
    b.coedge(seam, false, {2 * pi, -pi / 2}, {2 * pi, pi / 2});
    b.coedge(northPole, false, {2 * pi, pi / 2}, {0, pi / 2});
    b.coedge(seam, true, {0, pi / 2}, {0, -pi / 2});
    return b.finish();
}

inline Jt::SharedPtr<Brep> torus(float major, float minor) {
    Builder b;
    const Index v = b.vertex({major + minor, 0, 0});
    const Index around =
        b.edge(v, v, new Jt::XYZCircle<float>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, major + minor, 0, 2 * pi));
    const Index tube =
        b.edge(v, v, new Jt::XYZCircle<float>({1, 0, 0}, {0, -1, 0}, {major, 0, 0}, minor, 0, 2 * pi));
    b.face(ranged(new Jt::Torus<float>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, major, minor),
                  {{0, 0}, {2 * pi, 2 * pi}}));
    b.loop();
    b.coedge(around, false, {0, 0}, {2 * pi, 0});
    b.coedge(tube, false, {2 * pi, 0}, {2 * pi, 2 * pi});
    b.coedge(around, true, {2 * pi, 2 * pi}, {0, 2 * pi});
    b.coedge(tube, true, {0, 2 * pi}, {0, 0});
    return b.finish();
}

/// A plate with round holes.
inline Jt::SharedPtr<Brep> plate(const JtVec3f& size, const std::vector<JtVec2f>& centres, float radius) {
    Builder b;
    boxEdges(b, {0, 0, 0}, size);
    boxSides(b, 0);
    std::vector<std::array<Index, 2>> holes;
    for (const JtVec2f& centre : centres) {
        const JtVec3f at(centre[0], centre[1], 0);
        holes.push_back({circle(b, at, radius), circle(b, at + JtVec3f(0, 0, size[2]), radius)});
        auto* wall = new Jt::Cylinder<float>({1, 0, 0}, {0, 0, 1}, at, radius);
        side(b, ranged(wall, {{0, 0}, {2 * pi, size[2]}}), holes.back()[0], holes.back()[1], size[2], true);
    }
    for (bool top : {false, true}) {
        const float sign = top ? 1.f : -1.f;
        b.face(ranged(new Jt::Plane<float>({1, 0, 0}, {0, 0, sign}, {0, 0, top ? size[2] : 0}),
                      {{0, top ? 0 : -size[1]}, {size[0], top ? size[1] : 0}}));
        b.loop();
        for (Index i = 0; i < 4; ++i) b.coedge(top ? 4 + i : 3 - i, !top);
        for (std::size_t i = 0; i < centres.size(); ++i)
            diskLoop(b, holes[i][top], top, {centres[i][0], sign * centres[i][1]}, radius, false);
    }
    return b.finish();
}

/// With n by n of them, `pitch` apart
inline Jt::SharedPtr<Brep> plate(int n, float pitch, float radius, float height) {
    std::vector<JtVec2f> centres;
    for (int i = 0; i < n * n; ++i)
        centres.push_back({(float(i % n) + .5f) * pitch, (float(i / n) + .5f) * pitch});
    return plate({pitch * float(n), pitch * float(n), height}, centres, radius);
}

/// A block of 3 by 3 whose top is a spline surface with the given heights above its control points, split
/// along a circle in its parameter plane into two faces.
inline Jt::SharedPtr<Brep> hills(const std::array<float, 16>& heights) {
    Builder b;
    const float knots[] = {0, 0, 0, 0, 1, 1, 1, 1};
    std::vector<float> points;
    for (int j = 0; j < 4; ++j)
        for (int i = 0; i < 4; ++i) points.insert(points.end(), {float(i), float(j), heights[4 * j + i]});
    const auto top = Jt::make<Jt::NURBSSurface<float>>();
    top->set(3, 3, 4, 4, knots, knots, points.data(), 3);

    const int corners[] = {0, 3, 15, 12}, steps[] = {1, 4, -1, -4}; // around the control points
    for (int c : corners) b.vertex({points[3 * c], points[3 * c + 1], 0});
    for (int c : corners) b.vertex({points[3 * c], points[3 * c + 1], points[3 * c + 2]});
    for (Index i = 0; i < 4; ++i) b.line(i, (i + 1) % 4);
    for (Index i = 0; i < 4; ++i) {
        std::vector<float> control;
        for (int k = 0; k < 4; ++k)
            control.insert(control.end(), &points[3 * (corners[i] + k * steps[i])],
                           &points[3 * (corners[i] + k * steps[i])] + 3);
        auto curve = Jt::make<Jt::NURBSXYZCurve<float>>();
        curve->set(3, 4, knots, control.data(), 3);
        b.edge(4 + i, 4 + (i + 1) % 4, curve);
    }
    for (Index i = 0; i < 4; ++i) b.line(i, 4 + i);

    const JtVec3f out[] = {{0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
    for (Index i = 0; i < 4; ++i) {
        auto* wall = new Jt::Plane<float>(unit(b.brep->points[(i + 1) % 4] - b.brep->points[i]), out[i],
                                          b.brep->points[i]);
        b.face(wall);
        b.loop();
        b.coedge(i, false);
        b.coedge(8 + (i + 1) % 4, false);
        std::vector<float> control; // the top, backwards
        for (int k = 3; k >= 0; --k) {
            JtVec2f uv;
            wall->invert(JtVec3f::from(&points[3 * (corners[i] + k * steps[i])]), uv);
            control.insert(control.end(), {uv[0], uv[1]});
        }
        auto curve = Jt::make<Jt::NURBSUVCurve<float>>();
        curve->set(3, 4, knots, control.data(), 2);
        b.coedge(4 + i, true, curve);
        b.coedge(8 + i, true);
        b.fit(*wall);
    }
    b.plane({3, 2, 1, 0}, {true, true, true, true}, {0, 0, -1});

    const JtVec2f uv[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, centre(.45f, .55f);
    JtVec3f start;
    top->evaluate(centre + JtVec2f(.2f, 0), start);
    const Index v = b.vertex(start), ring = b.edge(v, v);
    b.face(top);
    b.loop();
    for (Index i = 0; i < 4; ++i) b.coedge(4 + i, false, uv[i], uv[(i + 1) % 4]);
    diskLoop(b, ring, false, centre, .2f, false);
    b.face(top);
    diskLoop(b, ring, true, centre, .2f, true);
    return b.finish();
}

/// A patch of any surface with a round inlay in it, and on its back the same patch in one piece.
inline Jt::SharedPtr<Brep> inlay(const Jt::SharedPtr<Jt::Surface<float>>& surface) {
    Builder b;
    const Jt::UVBox<float> range = surface->paramRange();
    const JtVec2f corners[] = {
        range.min, {range.max[0], range.min[1]}, range.max, {range.min[0], range.max[1]}};
    const JtVec2f centre = (range.min + range.max) * .5f;
    const float radius = .3f * std::min(range.width(), range.height());
    const auto at = [&](const JtVec2f& uv) {
        JtVec3f p;
        surface->evaluate(uv, p);
        return b.vertex(p);
    };
    for (const JtVec2f& corner : corners) at(corner);
    for (Index i = 0; i < 4; ++i) b.edge(i, (i + 1) % 4);
    const Index v = at(centre + JtVec2f(radius, 0)), ring = b.edge(v, v);
    for (bool back : {false, true}) {
        b.face(surface, back);
        b.loop();
        for (Index i = 0; i < 4; ++i) b.coedge(i, false, corners[i], corners[(i + 1) % 4]);
        if (!back) diskLoop(b, ring, false, centre, radius, false);
    }
    b.face(surface);
    diskLoop(b, ring, true, centre, radius, true);
    return b.finish();
}

/// Appends a moved copy of a body.
inline void add(Brep& to, const Brep& body, const JtVec3f& offset) {
    const Index loops = to.faceLoops.back(), coedges = to.loopCoedges.back(), edges = to.numEdges(),
                points = Index(to.points.size());
    for (Index f = 0; f < body.numFaces(); ++f) {
        to.faceLoops.push_back(loops + body.faceLoops[f + 1]);
        to.reversedFaces.push_back(body.reversedFaces[f]);
        to.surfaces.push_back(body.surfaces[f].clone());
        to.surfaces.back()->translateAndScale(offset, 1);
    }
    for (Index l = 0; l < body.numLoops(); ++l) to.loopCoedges.push_back(coedges + body.loopCoedges[l + 1]);
    for (Index c = 0; c < body.numCoedges(); ++c) {
        to.coedgeEdges.push_back(edges + body.coedgeEdges[c]);
        to.reversedCoedges.push_back(body.reversedCoedges[c]);
        to.uvCurves.push_back(body.uvCurves[c]);
    }
    for (Index e = 0; e < body.numEdges(); ++e) {
        to.edgeVertices.push_back({points + body.edgeVertices[e][0], points + body.edgeVertices[e][1]});
        to.xyzCurves.push_back(body.xyzCurves[e].clone());
        if (to.xyzCurves.back()) to.xyzCurves.back()->translateAndScale(offset, 1);
    }
    for (const JtVec3f& p : body.points) to.points.push_back(p + offset);
}

/// Copies of bodies side by side, until there are so many faces.
inline Jt::SharedPtr<Brep> crowd(const std::vector<Jt::SharedPtr<Brep>>& bodies, Index faces, float pitch) {
    auto all = Jt::make<Brep>();
    for (int i = 0; all->numFaces() < faces; ++i)
        add(*all, *bodies[i % bodies.size()],
            {pitch * float(i % 40), pitch * float(i / 40 % 40), pitch * float(i / 1600)});
    all->complete();
    return all;
}

} // namespace bodies
