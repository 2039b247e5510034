/*
 * Builds a VorBrep from a Body, with seams, poles, parameter curves, edge sharing and surface
 * orientation varied by a seeded Dialect. asBrep creates the edges first, then for each face a
 * NURBS surface and the loops that loopsOf yields, with or without the seam. Where a surface has
 * its parameters exchanged, the pole order from polesOf, the loops from fromBehind and the normal
 * flag must all change together. The loop and pole helpers also serve AsXT.h.
 */
#pragma once

#include "../content/Brep.h"
#include "Kinds.h"

namespace drawn {

/// What translators do differently
struct Dialect {
    bool seams = true;           ///< closed faces have one loop with a seam, not rings alone
    bool parameterCurves = true; ///< coedges have curves of their own
    bool poles = true;           ///< and one runs along each pole
    bool sharedEdges = true;     ///< else each face brings its own, and meshes meet only within the chord
    bool turnedOver = false;     ///< every other surface has its parameters exchanged, and so looks inwards

    // The choices are drawn in a fixed order from one Random, so reordering the list changes what
    // an existing seed stands for.
    explicit Dialect(unsigned seed) {
        Random random(seed);
        for (bool* choice : {&seams, &parameterCurves, &poles, &sharedEdges}) *choice = random.chance(0.7);
        turnedOver = random.chance(0.5);
    }
    std::string text() const {
        std::string all;
        for (const auto& [choice, name] : {std::pair(seams, "seams"),
                                           {parameterCurves, "parameter curves"},
                                           {poles, "poles"},
                                           {sharedEdges, "shared edges"},
                                           {turnedOver, "turned over"}})
            all += (all.empty() ? "" : ", ") + std::string(choice ? "" : "no ") + name;
        return all;
    }
};

/// What is left of a loop without its seam: rings, or nothing
inline std::vector<Loop> withoutSeams(const Loop& loop) {
    // A side whose edge occurs twice in the loop is a seam, and the loop is cut there: a
    // cylinder's bottom, seam, top, seam gives {bottom}, {top} and {}. Poles are exempt, as two of
    // them share one marker without being a seam.
    std::vector<Loop> rings(1);
    for (const Side& side : loop)
        if (side.edge != Side::pole && std::ranges::count(loop, side.edge, &Side::edge) == 2)
            rings.emplace_back();
        else
            rings.back().push_back(side);
    if (rings.size() == 1) return rings;
    // The loop is cyclic, so what follows the last cut belongs in front of what precedes the
    // first.
    rings[0].insert(rings[0].begin(), rings.back().begin(), rings.back().end());
    rings.pop_back();
    // An empty ring passes all_of as well and goes too. A sphere's pole, seam, pole, seam leaves
    // nothing at all.
    std::erase_if(rings, [](const Loop& ring) {
        return std::ranges::all_of(ring, [](const Side& s) { return s.edge == Side::pole; });
    });
    for (Loop& ring : rings) std::erase_if(ring, [](const Side& side) { return side.edge == Side::pole; });
    return rings;
}

inline std::vector<Loop> loopsOf(const Face& face, bool seams) {
    // A hole across the seam forces the form without one, even where seams are asked for.
    if (face.isPlane || (seams && !face.holeCrossesSeam)) return face.loops;
    std::vector<Loop> loops = withoutSeams(face.loops[0]);
    loops.insert(loops.end(), face.loops.begin() + 1, face.loops.end());
    return loops;
}

/// As seen from behind, with the parameters exchanged
inline std::vector<Loop> fromBehind(std::vector<Loop> loops) {
    // Exchanging u and v mirrors the parameter plane and so the winding; reversing the order and
    // each side restores it. A curve from (0.2, 0.7) to (0.9, 0.7) becomes one from (0.7, 0.9) to
    // (0.7, 0.2).
    for (Loop& loop : loops) {
        std::ranges::reverse(loop);
        for (Side& side : loop)
            side = {side.edge, !side.reversed,
                    side.uv.reversed().mapped([](const JtVec3d& p) { return JtVec3d(p[1], p[0], 0); })};
    }
    return loops;
}

/// Coordinates times weights, then the weights if any differs from 1
inline std::vector<double> controlPoints(const std::vector<Pole>& poles, int coordinates, int& dimension) {
    // One weight other than 1 makes all poles carry theirs, to keep the stride uniform. A pole (2,
    // 4, 0) of weight 0.5 becomes 1, 2, 0, 0.5 with dimension 4.
    const bool rational = std::ranges::any_of(poles, [](const Pole& pole) { return pole.weight != 1; });
    std::vector<double> numbers;
    for (const auto& [at, weight] : poles) {
        for (int i = 0; i < coordinates; ++i) numbers.push_back(at[i] * weight);
        if (rational) numbers.push_back(weight);
    }
    dimension = coordinates + rational;
    return numbers;
}

/// Of a surface, with u or v running first
inline std::vector<Pole> polesOf(const Surface& surface, bool vFirst) {
    const auto &a = surface.section.poles, &b = surface.rail.poles;
    std::vector<Pole> poles;
    // With three section and two rail poles, vFirst gives a0b0, a0b1, a1b0 and so on, otherwise
    // a0b0, a1b0, a2b0, a0b1.
    for (std::size_t k = 0; k < a.size() * b.size(); ++k) {
        const Pole &p = a[vFirst ? k / b.size() : k % a.size()], &q = b[vFirst ? k % b.size() : k / a.size()];
        poles.push_back({surface.frame(swept(p.at, q.at)), p.weight * q.weight});
    }
    return poles;
}

template <class Curve> Curve* curveOf(Curve* made, const Spline& spline, int coordinates) {
    int dimension = 0;
    const std::vector<double> points = controlPoints(spline.poles, coordinates, dimension);
    return content::filled(made, spline.knots, points, dimension);
}

inline VorEntityPtr<VorBrep> asBrep(const Body& body, const Dialect& dialect) {
    using F = VorEntityFactory;
    VorEntityPtr<VorBrep> brep = F::createBrep();
    VorRegion* region = F::createRegion();
    VorShell* shell = F::createShell();
    brep->addChild(region), region->addChild(shell);
    const auto edgeOf = [&](int index) {
        VorEdge* edge = F::createEdge(index + 1);
        const Spline& curve = body.edges[index];
        edge->setCurve(curveOf(F::createXYZCurve(curve.degree, int(curve.poles.size())), curve, 3));
        return edge;
    };
    std::vector<VorEntityPtr<VorEdge>> edges;
    for (int i = 0; i < int(body.edges.size()); ++i) edges.push_back(edgeOf(i));

    for (const Face& face : body.faces) {
        // Counts the faces added so far, so the second, fourth and so on are turned. It must be
        // read before this face joins the shell.
        const bool over = dialect.turnedOver && shell->numChildren() % 2;
        const bool curves = dialect.parameterCurves && !face.holeCrossesSeam;
        const Spline &u = over ? face.surface.rail : face.surface.section,
                     &v = over ? face.surface.section : face.surface.rail;
        VorNURBSSurface* surface =
            F::createNURBSSurface(u.degree, v.degree, int(u.poles.size()), int(v.poles.size()));
        int dimension = 0;
        const std::vector<double> points = controlPoints(polesOf(face.surface, over), 3, dimension);
        surface->setKnots(u.knots.data(), v.knots.data());
        surface->setControlPoints(points.data(), dimension);
        VorFace* made = F::createFace(shell->numChildren() + 1);
        made->setSurface(surface);
        // Exchanging the parameters flips the surface normal, so the flag flips with it and the
        // face still looks the same way.
        made->setReverseNormals(face.reversed != over);
        shell->addChild(made);

        const std::vector<Loop> loops = loopsOf(face, dialect.seams);
        // True when the first loop was nothing but seams and poles and vanished: with one hole,
        // two loops shrink to one. Those left are then marked as holes, there being no outer loop.
        const bool onlyHoles = loops.size() < face.loops.size();
        for (const Loop& sides : over ? fromBehind(loops) : loops) {
            VorLoop* loop = F::createLoop();
            if (onlyHoles) loop->setHoleType(VorLoop::Vor_HOLE);
            made->addChild(loop);
            for (const Side& side : sides) {
                // A pole has no edge, so without a parameter curve its coedge would carry nothing.
                if (side.edge == Side::pole && !(dialect.poles && curves)) continue;
                VorCoedge* coedge = F::createCoedge();
                loop->addChild(coedge);
                if (side.edge != Side::pole) {
                    coedge->setEdge(dialect.sharedEdges ? edges[side.edge].get() : edgeOf(side.edge));
                    coedge->setEdgeDirection(side.reversed ? -1 : 1);
                }
                if (curves)
                    coedge->setCurve(
                        curveOf(F::createUVCurve(side.uv.degree, int(side.uv.poles.size())), side.uv, 2));
            }
        }
    }
    return brep;
}

} // namespace drawn
