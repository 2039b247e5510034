// Hands over a drilled block as exact geometry, writes it with three levels of detail, and reads it back.

#include <quill/quill.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iostream>
#include <map>
#include <vector>

namespace {

using Factory = VorEntityFactory;
using Numbers = std::vector<double>;

// A curve needs as many knots as it has control points, plus its degree, plus one: 2 + 1 + 1 = 4
// for a line and 9 + 2 + 1 = 12 for a circle. The parameter runs from 0 to 1 along a line and from
// 0 to 4 round a circle, one unit for each quarter.
const Numbers lineKnots{0, 0, 1, 1}, circleKnots{0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4};

// The dimension is how many numbers each control point takes, with the weight counted in: 2 or 3
// in a parameter plane, 3 or 4 in space. It returns the curve so that calls can be nested.
template <class Curve> Curve* fill(Curve* curve, const Numbers& knots, const Numbers& points, int dimension) {
    curve->setKnots(knots.data());
    curve->setControlPoints(points.data(), dimension);
    return curve;
}

Numbers join(Numbers a, const Numbers& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// centre + x cos t + y sin t. Control points come multiplied by their weights.
Numbers circle(const Numbers& centre, const Numbers& x, const Numbers& y) {
    // The nine points go round the square that encloses the circle, and the last repeats the
    // first. Even ones lie on the circle with weight 1, odd ones are corners with weight 0.707.
    // With centre (20, 20, 0) and radius 10, point 0 is (30, 20, 0) and point 1 is the corner (30,
    // 30, 0), stored as 21.2, 21.2, 0, 0.707.
    const int cosines[] = {1, 1, 0, -1, -1, -1, 0, 1, 1}, sines[] = {0, 1, 1, 1, 0, -1, -1, -1, 0};
    Numbers points;
    for (int i = 0; i < 9; ++i) {
        const double weight = i % 2 ? std::sqrt(0.5) : 1;
        for (std::size_t c = 0; c < centre.size(); ++c)
            points.push_back((centre[c] + x[c] * cosines[i] + y[c] * sines[i]) * weight);
        points.push_back(weight);
    }
    return points;
}

VorEdge* edgeOf(VorXYZCurve* curve) {
    VorEdge* edge = Factory::createEdge();
    edge->setCurve(curve);
    return edge;
}

VorUVCurve* uvLine(const Numbers& ends) { return fill(Factory::createUVCurve(1, 2), lineKnots, ends, 2); }

// One pass of a loop along an edge. Two loops can share the edge, but each brings its own
// direction and its own parameter curve.
struct Use {
    VorEdge* edge;
    int direction;
    VorUVCurve* curve; // where it runs in the parameter plane of the face
};

void addLoop(VorFace* face, const std::vector<Use>& uses) {
    VorLoop* loop = Factory::createLoop();
    for (const Use& use : uses) {
        VorCoedge* coedge = Factory::createCoedge();
        coedge->setEdge(use.edge);
        coedge->setEdgeDirection(use.direction);
        coedge->setCurve(use.curve);
        loop->addChild(coedge);
    }
    face->addChild(loop);
}

// 40 by 40 by 20, with a bore of radius 10
VorBrep* drilledBlock() {
    VorShell* shell = Factory::createShell();
    std::vector<VorFace*> faces;
    // Makes a face, hangs it into the shell and notes it in faces, where its position is also its
    // number. The second direction is always a straight line between two rows of points. The
    // number of points in a row follows from the knots: 4 - 1 - 1 = 2 for a plane, 12 - 2 - 1 = 9
    // for the bore.
    const auto addFace = [&](int degree, const Numbers& knots, const Numbers& points, int dimension) {
        VorNURBSSurface* surface = Factory::createNURBSSurface(degree, 1, int(knots.size()) - degree - 1, 2);
        surface->setControlPoints(points.data(), dimension);
        surface->setKnots(knots.data(), lineKnots.data());
        faces.push_back(Factory::createFace(int(faces.size())));
        faces.back()->setSurface(surface);
        shell->addChild(faces.back());
        return faces.back();
    };

    // Faces that meet share the edge, so that their meshes meet too.
    const auto corner = [](int c) { return Numbers{c & 1 ? 40. : 0, c & 2 ? 40. : 0, c & 4 ? 20. : 0}; };
    std::map<std::pair<int, int>, VorEdge*> edges;
    const auto side = [&](int from, int to, const Numbers& uv) {
        const std::pair<int, int> ends = std::minmax(from, to);
        // A reference into the map, so that the edge made for the first face is stored and found
        // by the second. The key has the smaller corner first, and so does the curve; a face that
        // goes from 3 to 1 therefore uses edge 1-3 with direction -1.
        VorEdge*& edge = edges[ends];
        if (!edge)
            edge = edgeOf(fill(Factory::createXYZCurve(1, 2), lineKnots,
                               join(corner(ends.first), corner(ends.second)), 3));
        return Use{edge, from < to ? 1 : -1, uvLine(uv)};
    };
    // The bits of a corner number stand for x, y and z, so corner 5 is (40, 0, 20). Each face
    // lists its corners anticlockwise as seen from outside, and so each edge is used once in
    // either direction. The surface wants two rows that run the same way, hence the order q0, q1,
    // q3, q2. Bottom and top come first, as faces[0] and faces[1] get the holes below.
    for (const std::array<int, 4> q :
         {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {1, 3, 7, 5}, {3, 2, 6, 7}, {2, 0, 4, 6}})
        addLoop(addFace(1, lineKnots,
                        join(join(corner(q[0]), corner(q[1])), join(corner(q[3]), corner(q[2]))), 3),
                {side(q[0], q[1], {0, 0, 1, 0}), side(q[1], q[2], {1, 0, 1, 1}),
                 side(q[2], q[3], {1, 1, 0, 1}), side(q[3], q[0], {0, 1, 0, 0})});

    const Numbers low = circle({20, 20, 0}, {10, 0, 0}, {0, 10, 0}),
                  high = circle({20, 20, 20}, {10, 0, 0}, {0, 10, 0});
    VorEdge* lowRim = edgeOf(fill(Factory::createXYZCurve(2, 9), circleKnots, low, 4));
    VorEdge* highRim = edgeOf(fill(Factory::createXYZCurve(2, 9), circleKnots, high, 4));
    // The seam joins the points where both rims start, at angle 0.
    VorEdge* seam = edgeOf(fill(Factory::createXYZCurve(1, 2), lineKnots, {30, 20, 0, 30, 20, 20}, 3));
    // The rim again, in the parameter plane of a flat face. The face is 40 wide and its parameters
    // run from 0 to 1, so the radius of 10 becomes 0.25.
    const auto hole = [](const Numbers& x, const Numbers& y) {
        return fill(Factory::createUVCurve(2, 9), circleKnots, circle({.5, .5}, x, y), 3);
    };
    // On the bottom the first parameter runs along y and the second along x, so the two directions
    // are swapped. On the top they are not, but the rim is used backwards there, hence the minus
    // sign. Either way the hole runs against the outer loop.
    addLoop(faces[0], {{lowRim, 1, hole({0, .25}, {.25, 0})}});
    addLoop(faces[1], {{highRim, -1, hole({.25, 0}, {0, -.25})}});
    VorFace* bore = addFace(2, circleKnots, join(low, high), 4);
    // The loop goes round the rectangle of 4 by 1 that is the unrolled bore. The surface closes on
    // itself, so the seam is used twice, up at parameter 4 and down at 0.
    addLoop(bore, {{lowRim, 1, uvLine({0, 0, 4, 0})},
                   {seam, 1, uvLine({4, 0, 4, 1})},
                   {highRim, -1, uvLine({4, 1, 0, 1})},
                   {seam, -1, uvLine({0, 1, 0, 0})}});
    bore->setReverseNormals(1); // it looks towards the axis

    VorMaterial* brass = Factory::createMaterial();
    const float color[] = {0.8f, 0.6f, 0.2f, 1};
    brass->setDiffuseColor(color, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                           VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    bore->setMaterial(brass);

    VorRegion* region = Factory::createRegion();
    region->addChild(shell);
    VorBrep* brep = Factory::createBrep();
    brep->addChild(region);
    return brep;
}

bool writeAndReadBack() {
    const VorEntityPtr<VorPart> part = Factory::createPart("block", 1);
    part->setUnits(VorMILLIMETERS);
    part->setBrep(drilledBlock());

    const VorEntityPtr<VorCADExporter> exporter = Factory::createCADExporter();
    exporter->setExportPath("example-out");
    exporter->setExportOption(VorCADExporter::VorTESS_AND_BREP);
    if (exporter->exportJt(part) != 1) return false;

    const VorEntityPtr<VorCADImporter> importer = Factory::createCADImporter();
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS);
    importer->setShapeLoadOption(VorCADImporter::VorALL_LODS, 0);
    const VorEntityPtr<VorHierarchy> root = importer->import("example-out/block.jt");
    if (!root || !root->isOfType(VorEntity::VorPART)) return false;
    auto& read = static_cast<VorPart&>(*root);
    VorBrep* brep = nullptr;
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    // The same nesting as drilledBlock() built: brep, region, shell. Each call sets the pointer
    // that the next one uses.
    if (!read.getBrep(brep) || !brep->getChild(region, 0) || !region->getChild(shell, 0)) return false;
    std::cout << shell->numChildren() << " faces, " << read.numPolyLODs() << " levels of detail\n";
    // Six sides and the bore make seven faces. No mesh was handed over, so the three levels of
    // detail come from the library.
    return shell->numChildren() == 7 && read.numPolyLODs() == 3;
}

} // namespace

int main() {
    Factory::init();
    const bool ok = writeAndReadBack();
    Factory::fini();
    return ok ? 0 : 1;
}
