/*
 * Builds precise geometry, a block with a bore, three wires and a harness, and writes the geometry
 * of a part as text. addBrep puts the pieces together: DrilledBlock makes faces that share edges,
 * addWires adds to the same brep, and harnesses makes the separate wrep. BrepText walks the same
 * trees through the getters and prints knots, control points, looks and topology. Curves and
 * surfaces are NURBS throughout, and control points with weights are stored already multiplied by
 * them.
 */
#pragma once

#include <quill/quill.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <sstream>
#include <string>
#include <vector>

// Precise geometry as a translator hands it over: a drilled block, wires, a harness.

namespace content {

using Numbers = std::vector<double>;
using Point = std::array<double, 3>;

// Knots number degree + points + 1: 1 + 2 + 1 = 4 for the line, 2 + 9 + 1 = 12 for the circle. The
// doubled inner knots split the circle into four quarter arcs.
inline const Numbers lineKnots{0, 0, 1, 1}, circleKnots{0, 0, 0, .25, .25, .5, .5, .75, .75, 1, 1, 1};

// The setters get no lengths, so the vectors must fit the degree and the number of points the
// curve was created with. The dimension counts the weight: 3 or 4 in space, 2 or 3 in u and v.
template <class Curve>
Curve* filled(Curve* curve, const Numbers& knots, const Numbers& points, int dimension) {
    curve->setKnots(knots.data());
    curve->setControlPoints(points.data(), dimension);
    return curve;
}

inline VorXYZCurve* line(const Point& a, const Point& b) {
    return filled(VorEntityFactory::createXYZCurve(1, 2), lineKnots, {a[0], a[1], a[2], b[0], b[1], b[2]}, 3);
}

inline VorUVCurve* uvLine(double u0, double v0, double u1, double v1) {
    return filled(VorEntityFactory::createUVCurve(1, 2), lineKnots, {u0, v0, u1, v1}, 2);
}

/// Nine weighted points of centre + x cos t + y sin t
inline Numbers circle(const Numbers& centre, const Numbers& x, const Numbers& y) {
    // The even points lie on the circle, the odd ones on the corners of the square around it. The
    // ninth repeats the first and closes the curve.
    const int cosines[] = {1, 1, 0, -1, -1, -1, 0, 1, 1}, sines[] = {0, 1, 1, 1, 0, -1, -1, -1, 0};
    Numbers points;
    for (int i = 0; i < 9; ++i) {
        // The square root of a half is the cosine of 45 degrees, the weight that makes a quadratic
        // quarter arc exactly round.
        const double weight = i % 2 ? std::sqrt(0.5) : 1;
        // Coordinates are multiplied by the weight, which follows them. With centre (.5, .5), x
        // (0, .25) and y (.25, 0), point 0 is .5, .75, 1 and point 1 is .75, .75 times .7071, so
        // .5303, .5303, .7071.
        for (std::size_t c = 0; c < centre.size(); ++c)
            points.push_back((centre[c] + x[c] * cosines[i] + y[c] * sines[i]) * weight);
        points.push_back(weight);
    }
    return points;
}

// Red and green are the parts that vary, and the ones BrepText prints.
inline VorMaterial* paint(float red, float green = 0) {
    VorMaterial* material = VorEntityFactory::createMaterial();
    const float color[] = {red, green, 0.25f, 1};
    material->setDiffuseColor(color, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                              VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    return material;
}

// Direction is 1 along the edge's own curve and -1 against it. The edge may be shared with other
// coedges; the curve lies in the u and v of this face and runs the way the loop does.
inline void addCoedge(VorLoop& loop, VorEdge* edge, int direction, VorUVCurve* curve) {
    VorCoedge* coedge = VorEntityFactory::createCoedge();
    coedge->setEdge(edge);
    coedge->setEdgeDirection(direction);
    coedge->setCurve(curve);
    loop.addChild(coedge);
}

inline VorLoop& addLoop(VorFace& face) {
    VorLoop* loop = VorEntityFactory::createLoop();
    face.addChild(loop);
    return *loop;
}

/// A block of 4 by 4 by 2 with a bore of radius 1, both times `size`. Its faces have the ids 100 to 106:
/// bottom, top, four sides, bore.
class DrilledBlock {
  public:
    // Holds for size 1: 4 * 4 * 2 less a bore of area pi and depth 2. Other sizes need it times
    // the cube of the size.
    static constexpr double volume = 32 - 2 * 3.141592653589793;

    // The point is the corner with the smallest coordinates, not the centre.
    explicit DrilledBlock(const Point& at = {}, double size = 1) {
        using F = VorEntityFactory;
        region->addChild(shell);
        // The bits of c pick the side: 1 for x, 2 for y, 4 for z. Corner 6 is thus at (0, 4, 2)
        // times the size from the first one.
        for (int c = 0; c < 8; ++c) {
            const Point& p = _corners[c] = {at[0] + (c & 1) * 4 * size, at[1] + (c & 2) * 2 * size,
                                            at[2] + (c & 4) * size / 2};
            _vertices[c] = F::createVertex(c);
            _vertices[c]->setPoint(F::createPoint(p[0], p[1], p[2]));
        }
        // Each quad goes round its face counter-clockwise as seen from outside, so the surface
        // normals point out of the block. The order fixes the ids and the places in faces: the
        // loop below needs bottom and top at 0 and 1.
        for (const std::array<int, 4> quad :
             {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {1, 3, 7, 5}, {3, 2, 6, 7}, {2, 0, 4, 6}})
            addSide(quad);

        // Collects the control points of both rims, the bottom one first; together they are the 9
        // by 2 net of the bore's surface.
        Numbers wall;
        VorEdge* rims[2];
        for (int top = 0; top < 2; ++top) {
            const Numbers rim = circle({at[0] + 2 * size, at[1] + 2 * size, at[2] + top * 2 * size},
                                       {size, 0, 0}, {0, size, 0});
            wall.insert(wall.end(), rim.begin(), rim.end());
            // The rims have ids 20 and 21 and the seam 22, clear of the block's straight edges,
            // which have 1 to 12.
            rims[top] = F::createEdge(20 + top);
            rims[top]->setCurve(filled(F::createXYZCurve(2, 9), circleKnots, rim, 4));
            // The hole in u and v, where radius 1 of 4 is .25. On the bottom u runs along y, hence
            // the swapped axes. On the top the rim is run backwards, so the curve goes from (.75,
            // .5) towards (.5, .25). Both holes are clockwise in u and v, against the outer loops.
            const Numbers hole =
                top ? circle({.5, .5}, {.25, 0}, {0, -.25}) : circle({.5, .5}, {0, .25}, {.25, 0});
            addCoedge(addLoop(*faces[top]), rims[top], top ? -1 : 1,
                      filled(F::createUVCurve(2, 9), circleKnots, hole, 3));
        }
        VorFace& bore = addFace(F::createNURBSSurface(2, 1, 9, 2), circleKnots, wall, 4);
        // The surface's own normal points away from the axis, into the material, so the face has
        // to turn it round.
        bore.setReverseNormals(1);
        VorEdge* seam = F::createEdge(22);
        // A rim point takes 4 numbers, so the top rim starts at 9 * 4 = 36. The first point of a
        // rim has weight 1, so its coordinates can be used as they are.
        seam->setCurve(line({wall[0], wall[1], wall[2]}, {wall[36], wall[37], wall[38]}));
        VorLoop& loop = addLoop(bore);
        // The loop runs round the unit square from (0, 0) by (1, 0), (1, 1) and (0, 1). The seam
        // is in it twice, up at u = 1 and down at u = 0, because the wall closes on itself there.
        addCoedge(loop, rims[0], 1, uvLine(0, 0, 1, 0));
        addCoedge(loop, seam, 1, uvLine(1, 0, 1, 1));
        addCoedge(loop, rims[1], -1, uvLine(1, 1, 0, 1));
        addCoedge(loop, seam, -1, uvLine(0, 1, 0, 0));
    }

    // Each call makes a new brep around the same region, so a change to a face shows in all of
    // them.
    VorEntityPtr<VorBrep> brep() const {
        VorEntityPtr<VorBrep> made = VorEntityFactory::createBrep();
        made->addChild(region.get());
        return made;
    }

    // The one member that holds on to its entity. Shell and faces are plain pointers to what hangs
    // below the region.
    const VorEntityPtr<VorRegion> region = VorEntityFactory::createRegion();
    VorShell* const shell = VorEntityFactory::createShell();
    std::vector<VorFace*> faces;

  private:
    // Takes knots for u alone: in v a surface must have degree 1 and two rows. The id comes from
    // the number of faces so far, so the order of the calls decides it.
    VorFace& addFace(VorNURBSSurface* surface, const Numbers& uKnots, const Numbers& points, int dimension) {
        surface->setControlPoints(points.data(), dimension);
        surface->setKnots(uKnots.data(), lineKnots.data());
        faces.push_back(VorEntityFactory::createFace(100 + int(faces.size())));
        faces.back()->setSurface(surface);
        shell->addChild(faces.back());
        return *faces.back();
    }

    void addSide(const std::array<int, 4>& quad) {
        Numbers points;
        // The quad goes round the face, but the net wants u to run fastest, so the last two
        // corners change places. Corners 0, 1, 2, 3 of the quad then lie at (0, 0), (1, 0), (1,
        // 1), (0, 1), as the coedges below assume.
        for (int i : {0, 1, 3, 2})
            points.insert(points.end(), _corners[quad[i]].begin(), _corners[quad[i]].end());
        VorLoop& loop =
            addLoop(addFace(VorEntityFactory::createNURBSSurface(1, 1, 2, 2), lineKnots, points, 3));
        const double u[] = {0, 1, 1, 0, 0}, v[] = {0, 0, 1, 1, 0};
        for (int i = 0; i < 4; ++i) {
            const int from = quad[i], to = quad[(i + 1) % 4], low = std::min(from, to),
                      high = std::max(from, to);
            // The key is sorted, so the two sides that meet here find the same edge. Side 0, 2, 3,
            // 1 goes from 3 to 1, and side 1, 3, 7, 5 from 1 to 3: one edge, with directions -1
            // and 1.
            VorEdge*& edge = _edges[{low, high}];
            if (!edge) {
                // The lookup has already put in the empty slot, so the size counts this edge and
                // the ids start at 1.
                edge = VorEntityFactory::createEdge(int(_edges.size()));
                // Drawn from the lower corner to the higher one whichever side comes first; the
                // direction of the coedge relies on it.
                edge->setCurve(line(_corners[low], _corners[high]));
                edge->setStartVertex(_vertices[low]);
                edge->setEndVertex(_vertices[high]);
                for (int end : {low, high}) _vertices[end]->addEdgeToList(edge);
            }
            addCoedge(loop, edge, from < to ? 1 : -1, uvLine(u[i], v[i], u[i + 1], v[i + 1]));
        }
    }

    Point _corners[8];
    VorVertex* _vertices[8];
    std::map<std::pair<int, int>, VorEdge*> _edges;
};

/// Three that cross in their middles: a red one, a green dashed one, and a plain one without an id.
inline void addWires(VorBrep& brep) {
    for (int i = 0; i < 3; ++i) {
        VorWire* wire = VorEntityFactory::createWire(i < 2 ? 7 + i : -1);
        // Wire 0 goes from (0, 0, 5) to (4, 4, 5), wire 1 from (0, 2, 5) to (4, 2, 5), wire 2 from
        // (0, 4, 5) to (4, 0, 5); all pass (2, 2, 5).
        wire->setCurve(line({0, 2. * i, 5}, {4, 4 - 2. * i, 5}));
        if (i < 2) wire->setMaterial(paint(float(1 - i), float(i)));
        if (i == 1) wire->setDrawStyle(VorWire::VorCENTER_DASHED, VorWire::VorCUSTOM, 4.5f);
        brep.addChild(wire);
    }
}

/// Two bundles in a row, and a wire through both.
inline VorWrep* harnesses() {
    using F = VorEntityFactory;
    VorHarness* harness = F::createHarness(2);
    VorWrepWire* wire = F::createWrepWire(3);
    wire->setMultiplicity(4);
    harness->addChild(wire);
    VorPoint* start = F::createPoint(0, 0, 9);
    for (int i = 0; i < 2; ++i) {
        VorBundle* bundle = F::createBundle(10 + i);
        bundle->setCurve(line({1. * i, 0, 9}, {i + 1., 0, 9}));
        bundle->setStartPoint(start);
        // The end point becomes the start of the next bundle, so the two share one point object
        // and not just its coordinates.
        bundle->setEndPoint(start = F::createPoint(i + 1, 0, 9));
        harness->addChild(bundle);
        VorSegment* segment = F::createSegment(20 + i);
        // Segments tie the wire to the bundles: the wire has one in each bundle that it runs
        // through.
        segment->setBundle(bundle);
        wire->addChild(segment);
    }
    VorWrep* wrep = F::createWrep(1);
    wrep->addChild(harness);
    return wrep;
}

/// All of it; the block's top is red and its bore green.
inline void addBrep(VorPart& part) {
    // Neither 0.1 nor a third is exact in binary, so coordinates that lose digits on the way give
    // a different text.
    const DrilledBlock block({0.1, 1 / 3., 0});
    block.faces[1]->setMaterial(paint(1));
    block.faces[6]->setMaterial(paint(0, 1));
    const VorEntityPtr<VorBrep> brep = block.brep();
    addWires(*brep);
    part.setUnits(VorMILLIMETERS);
    part.setBrep(brep.get());
    part.setWrep(harnesses());
}

/// A line for each face, coedge, wire and bundle, with every digit.
class BrepText {
  public:
    explicit BrepText(VorPart& part) {
        // Seventeen significant digits tell any two doubles apart.
        _out.precision(17);
        if (VorBrep* brep = nullptr; part.getBrep(brep)) put(*brep);
        VorHarness* harness = nullptr;
        if (VorWrep* wrep = nullptr; part.getWrep(wrep))
            for (int h = 0; wrep->getChild(harness, h); ++h) put(*harness);
    }
    std::string str() const { return _out.str(); }

  private:
    // Frees the array after printing it, so it takes only what getInternals handed out.
    void put(double* numbers, int count) {
        for (int i = 0; i < count; ++i) _out << " " << numbers[i];
        _out << ";";
        VorEntityFactory::deleteMemory(numbers);
    }
    // A missing curve, or one that gives no internals, leaves nothing in the text.
    template <class Curve> void putCurve(const Curve* curve) {
        int degree, numKnots, count, dimension;
        double *knots = nullptr, *points = nullptr;
        if (!curve || !curve->getInternals(degree, numKnots, count, knots, points, dimension)) return;
        put(knots, numKnots);
        put(points, count * dimension);
    }
    template <class T> void putLook(const char* kind, const T& entity) {
        // Remains -1, the number addWires uses for no id, if the entity doesn't set one.
        int id = -1;
        entity.getId(id);
        _out << kind << " " << id;
        float* color = nullptr;
        if (VorMaterial* material = nullptr;
            entity.getMaterial(material) && material && material->getDiffuseColor(color))
            _out << " painted " << color[0] << " " << color[1];
        VorEntityFactory::deleteMemory(color);
        if (VorTexImage* texture = nullptr; entity.getTexImage(texture) && texture) _out << " textured";
    }
    void put(const VorFace& face) {
        putLook("face", face);
        int reversed = 0, du, dv, ku, kv, nu, nv, dimension;
        face.getReverseNormals(reversed);
        _out << (reversed ? " reversed:" : ":");
        double *us = nullptr, *vs = nullptr, *points = nullptr;
        // The cast isn't checked: the faces must have NURBS surfaces, as those of DrilledBlock do.
        const auto* surface = static_cast<const VorNURBSSurface*>(face.surface());
        // The bore gives 12 and 4 knots and 9 * 2 * 4 = 72 numbers for its points.
        if (surface && surface->getInternals(du, dv, ku, kv, nu, nv, us, vs, points, dimension))
            put(us, ku), put(vs, kv), put(points, nu * nv * dimension);
        VorLoop* loop = nullptr;
        VorCoedge* coedge = nullptr;
        for (int l = 0; face.getChild(loop, l); ++l)
            for (int c = 0; loop->getChild(coedge, c); ++c) {
                int direction = 0, id = -1;
                coedge->getEdgeDirection(direction);
                _out << "\n  loop " << l << " runs " << direction;
                putCurve(coedge->curve());
                if (!coedge->edge()) continue;
                coedge->edge()->getId(id);
                // An edge gets the next free number when first met and keeps it, so a number that
                // comes again shows a shared edge even where ids are missing or equal. The seam
                // has the same number twice in one loop.
                _out << " edge " << _edges.emplace(coedge->edge(), _edges.size()).first->second << " id "
                     << id;
                putCurve(coedge->edge()->curve());
            }
        _out << "\n";
    }
    void put(VorBrep& brep) {
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        VorFace* face = nullptr;
        for (int r = 0; brep.getChild(region, r); ++r)
            for (int s = 0; region->getChild(shell, s); ++s) {
                _out << "region " << r << " shell " << s << "\n";
                for (int f = 0; shell->getChild(face, f); ++f) put(*face);
            }
        VorWire* wire = nullptr;
        for (int w = 0; brep.getChild(wire, w); ++w) {
            putLook("wire", *wire);
            VorWire::lineType type;
            VorWire::lineWidth width;
            float custom;
            wire->getDrawStyle(type, width, custom);
            _out << " style " << type << " " << width << " " << custom << ":";
            if (VorXYZCurve* curve = nullptr; wire->getCurve(curve)) putCurve(curve);
            _out << "\n";
        }
    }
    void put(const VorHarness& harness) {
        _out << "harness " << harness.tag() << "\n";
        VorBundle* bundle = nullptr;
        for (int b = 0; harness.getChild(bundle, b); ++b) {
            _out << "  bundle " << bundle->tag();
            // Null to begin with, so an end the bundle doesn't have is left out.
            VorPoint* ends[2] = {};
            bundle->getStartPoint(ends[0]), bundle->getEndPoint(ends[1]);
            for (const VorPoint* end : ends)
                if (Point p; end && end->get(p.data())) _out << " at " << p[0] << " " << p[1] << " " << p[2];
            if (VorXYZCurve* curve = nullptr; bundle->getCurve(curve)) putCurve(curve);
            _out << "\n";
        }
        VorWrepWire* wire = nullptr;
        VorSegment* segment = nullptr;
        // A wire whose multiplicity can't be read ends the loop. Below, a segment without a bundle
        // is shown as in -1.
        for (int w = 0, times = 0; harness.getChild(wire, w) && wire->getMultiplicity(times); ++w)
            for (int s = 0; wire->getChild(segment, s); ++s)
                _out << "  wire " << wire->tag() << " x" << times << " segment " << segment->tag() << " in "
                     << (segment->getBundle(bundle) && bundle ? bundle->tag() : -1) << "\n";
    }

    std::ostringstream _out;
    // Numbers run through all faces of the part, so it must not be cleared between them.
    std::map<const VorEdge*, std::size_t> _edges;
};

inline std::string describeBrep(VorPart& part) { return BrepText(part).str(); }

} // namespace content
