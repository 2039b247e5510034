/*
 * Checks the primitives by comparing independent descriptions of the same shape: the mesh against
 * known area and volume, the edge curves against curves laid on the faces, exact ray hits against
 * hits on the mesh, and a primitive against what comes back from its record. Most checks run over
 * the sample lists, and small hand-worked cases pin down orders, numbers and error codes. The
 * helpers build a fresh mesh or record per call, and Measures reduces a mesh to a few totals.
 * Random input comes from fixed seeds, so changing the number or order of draws changes the cases
 * that follow.
 */
#include "Primitives.h"

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimRecords.h>
#include <quill/tarn/base/streams/JtBaseDataStream.h>

#include <gtest/gtest.h>

#include <map>

using namespace prims;

namespace {

using Indices = std::vector<std::uint32_t>;
using Flags = std::vector<std::uint8_t>;

// Turns an StdException into its code so that a test can compare it; 0 means the call returned
// normally. Exceptions of other types pass through and fail the test.
template <class F> int raised(F&& call) {
    try {
        call();
    } catch (const StdException& e) {
        return e.code();
    }
    return 0;
}

// With both tolerances left at 0 a full circle gets three segments, which keeps the index lists
// written out below short.
PrimTessMesh meshOf(const AecPrimitive<double>& primitive, double chordTol = 0, double angleTol = 0) {
    PrimTessWorkspace workspace;
    PrimTessMesh mesh;
    primitive.tessellate(chordTol, angleTol, workspace, mesh);
    return mesh;
}

// Walks the triangles of the strips once and sums what must hold for the whole mesh. Volume is
// meaningful just for a closed mesh, and facing is the sum of the area vectors, which cancels out
// on a closed mesh but keeps the signed area of a flat one.
struct Measures {
    double area = 0, volume = 0;
    int againstNormal = 0, openEdges = 0;
    JtVec3d facing;

    explicit Measures(const PrimTessMesh& mesh) {
        // Faces keep their own copies of shared points because their normals differ, so edges can
        // be matched between faces only after copies of a point are given one number.
        const Indices same = welded(mesh);
        std::map<std::pair<unsigned, unsigned>, int> edges;
        for (std::size_t strip = 1; strip < mesh.stripIndexEnds.size(); ++strip)
            for (unsigned first = mesh.stripIndexEnds[strip - 1], i = first;
                 i + 2 < mesh.stripIndexEnds[strip]; ++i) {
                unsigned v[] = {mesh.indices.at(i), mesh.indices.at(i + 1), mesh.indices.at(i + 2)};
                // The triangles of a strip alternate in winding; swapping two corners of the odd
                // ones makes them all run the same way.
                if ((i - first) % 2) std::swap(v[0], v[1]);
                const JtVec3d a(mesh.positions.at(v[0])), b(mesh.positions.at(v[1])),
                    c(mesh.positions.at(v[2]));
                const JtVec3d twice = cross(b - a, c - a);
                area += length(twice) / 2;
                // This is the signed volume of the tetrahedron between the triangle and the
                // origin. Over a closed mesh the parts outside cancel, wherever the origin lies.
                volume += dot(a, twice) / 6;
                facing += 0.5 * twice;
                for (int k = 0; k < 3; ++k) {
                    const unsigned from = same[v[k]], to = same[v[(k + 1) % 3]];
                    // Neighbours with matching winding run along their common edge in opposite
                    // directions, so a closed mesh leaves each balance at 0. Edges whose ends weld
                    // together, as at a pole, are skipped.
                    if (from != to) edges[std::minmax(from, to)] += from < to ? 1 : -1;
                    // Slivers are left out since rounding decides their direction. Writing the
                    // test as not greater than 0 also counts a normal that is not a number.
                    againstNormal += length(twice) > 1e-5 && !(dot(twice, JtVec3d(mesh.normals[v[k]])) > 0);
                }
            }
        for (const auto& [edge, balance] : edges) openEdges += balance != 0;
    }

    // Gives each position the index of an earlier one within 1e-5, or its own index if there is
    // none. Only positions without a match enter the map, so every number handed out stands for
    // itself.
    static Indices welded(const PrimTessMesh& mesh) {
        std::multimap<float, unsigned> byX;
        Indices same;
        for (const JtVec3f& p : mesh.positions) {
            auto found = unsigned(same.size());
            // Sorting by x limits the search to a narrow window, and the full distance is then
            // checked, since points with equal x can lie far apart.
            for (auto at = byX.lower_bound(p[0] - 1e-5f); at != byX.end() && at->first < p[0] + 1e-5f; ++at)
                if (length(mesh.positions[at->second] - p) < 1e-5f) found = at->second;
            if (found == same.size()) byX.emplace(p[0], found);
            same.push_back(found);
        }
        return same;
    }
};

PrimRayHit pick(const AecPrimitive<double>& primitive, const JtVec3d& start, const JtVec3d& direction) {
    PrimRayHit hit;
    primitive.intersectRay({start, direction}, hit);
    return hit;
}

// Share 0 is the start of the curve and 1 its end, whatever its parameter range, so a plane curve
// and a space curve can be compared at the same share.
template <class Curve> auto pointAt(const Curve& curve, double share) {
    double range[2];
    curve.getParamRange(range);
    typename Curve::Point p;
    curve.evaluate(range[0] + share * (range[1] - range[0]), p);
    return p;
}

// Meshes

TEST(PrimitiveMesh, isClosedFacesOutwardAndMeasuresAsThePrimitive) {
    std::mt19937 random(1);
    for (const PrimFrame& frame : {PrimFrame(), anyFrame(random), anyFrame(random)})
        for (const auto& [name, primitive, area, volume] : allSamples(frame)) {
            SCOPED_TRACE(name);
            const PrimTessMesh mesh = meshOf(*primitive, 1e-3);
            const Measures measured(mesh);
            // The end lists begin with a 0, so they hold one entry more than there are faces or
            // strips, and part n runs from entry n to entry n + 1.
            EXPECT_EQ(mesh.faceStripEnds.size(), primitive->numFaces() + 1);
            EXPECT_EQ(mesh.faceStripEnds.back() + 1, mesh.stripIndexEnds.size());
            EXPECT_EQ(mesh.stripIndexEnds.back(), mesh.indices.size());
            EXPECT_EQ(measured.againstNormal, 0);
            // Flat facets cut corners off round shapes, hence a margin of 2 percent even at a
            // chord tolerance of 1e-3.
            EXPECT_NEAR(measured.area, area, 0.02 * area);
            if (volume > 0) {
                EXPECT_EQ(measured.openEdges, 0);
                EXPECT_NEAR(measured.volume, volume, 0.02 * volume);
            }
            const JtBox3d box = primitive->boundingBox();
            int outside = 0;
            // Mesh positions are floats while the box is in doubles, so a point on the boundary
            // may round to just outside.
            for (const JtVec3f& p : mesh.positions)
                for (int i = 0; i < 3; ++i) outside += p[i] < box.min[i] - 1e-5 || p[i] > box.max[i] + 1e-5;
            EXPECT_EQ(outside, 0);
        }
}

TEST(PrimitiveMesh, enclosesSomethingAtACoarseTolerance) {
    for (const Sample& sample : allSamples({})) {
        if (sample.volume == 0) continue;
        const Measures measured(meshOf(*sample.primitive, 0.9));
        EXPECT_EQ(measured.openEdges, 0) << sample.name;
        // At this tolerance a unit circle becomes a triangle of area 1.30 in place of 3.14, so
        // much volume is lost, but a mesh that collapsed or turned inside out would fall below a
        // tenth.
        EXPECT_GT(measured.volume, 0.1 * sample.volume) << sample.name;
    }
}

TEST(PrimitiveMesh, hasAsManySegmentsAsTheTolerancesAskWithinBounds) {
    const struct {
        double chord, angle, radius, sweep;
        unsigned raw, rounded;
    } cases[] = {{0, 0, 1, 2 * pi, 3, 3},     {0.01, 0, 1, 2 * pi, 23, 24}, {0.6, 0, 1, 2 * pi, 3, 3},
                 {0, 0.5, 1, 2 * pi, 13, 24}, {0, 3, 1, 2 * pi, 3, 3},      {0, 0.6, 1, 2 * pi, 11, 12},
                 {0, 0, 1, 0, 0, 3},          {0, 0.25, 1, -1, 4, 6},       {1e-3, 0, 1e300, 1, 4096, 24},
                 {0, 1e-30, 1, 1, 4096, 24},  {0, 0, 1, std::nan(""), 0, 3}};
    // For chord 0.01 and radius 1 a segment may span 2 * acos(0.99) = 0.283, so a full circle
    // needs 22.2, raw 23. Rounding goes up through 3, 6, 12 and 24 and stops there, while the raw
    // count stops at 4096. A sweep that is not a number counts as no segments, and the sign of a
    // sweep does not matter.
    for (const auto& c : cases) {
        EXPECT_EQ(rawArcSegmentCount(c.chord, c.angle, c.radius, c.sweep), c.raw) << &c - cases;
        EXPECT_EQ(arcSegmentCount(c.chord, c.angle, c.radius, c.sweep), c.rounded) << &c - cases;
    }
    // The sweep of 1 takes the raw count, 4 segments and so 5 rings, while the tube takes the
    // rounded count of 24 points per ring.
    EXPECT_EQ(meshOf(TorusPrimitive<double>({}, 2, 1, -1, false), 0, 0.25).positions.size(), 5u * 24);
    EXPECT_EQ(raised([] { meshOf(TorusPrimitive<double>({}, 2, 1, 0, false)); }), JtARGUMENT);
}

TEST(PrimitiveMesh, hasItsStripsInAFixedOrder) {
    const PrimTessMesh cylinder = meshOf(CylinderPrimitive<double>({}, 1, 1, true));
    // The side strip ends on its first two vertices again, so the seam needs no copies. The caps
    // have vertices of their own, 6 to 11, and run in opposite directions.
    EXPECT_EQ(cylinder.indices, (Indices{1, 0, 3, 2, 5, 4, 1, 0, 6, 8, 7, 9, 10, 11}));
    EXPECT_EQ(cylinder.vertexFlags, (Flags{1, 1, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0}));
    // A tolerance of 1.1 gives six points, and the strip zigzags between the two sides of the
    // hexagon without a vertex in the centre.
    EXPECT_EQ(meshOf(DiskPrimitive<double>({}, 1), 0, 1.1).indices, (Indices{0, 1, 5, 2, 4, 3}));
    // The second run of eight indices goes round the other way from the first, so that the inner
    // wall faces the axis.
    const PrimTessMesh pipe = meshOf(CylinderPipePrimitive<double>({}, 2, 1, 1, true));
    EXPECT_EQ(pipe.indices, (Indices{1,  0,  3,  2,  5,  4,  1,  0,  7,  6,  11, 10, 9,  8,  7,  6,
                                     15, 14, 17, 13, 16, 12, 15, 14, 18, 19, 22, 20, 23, 18, 21, 22}));
    EXPECT_EQ(pipe.vertexFlags,
              (Flags{1, 1, 0, 0, 0, 0, 1, 1, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0}));
    // An open profile has flags at both of its ends, while the closed side above has them at its
    // first pair of vertices alone.
    const auto bow = profileOf({arc({}, {1, 0}, 1, pi)});
    EXPECT_EQ(meshOf(ExtrudedPrimitive<double>(bow, {}, {0, 0, 1}, false)).vertexFlags,
              (Flags{1, 1, 0, 0, 1, 1}));
    // Faces without strips still get their entries, so the rule of one entry more than faces holds
    // here too.
    EXPECT_EQ(meshOf(NullPrimitive<double>(2)).faceStripEnds, (Indices{0, 0, 0}));
}

TEST(PrimitiveMesh, ofAnAreaIsOneFaceWhateverItsLoopsDo) {
    // The hole at the rim touches the outer loop in the corner (0, 0) and has area 1.5, which
    // leaves 16 - 1.5. For the loops that cross or lie apart just the face count is checked, since
    // no filled area is laid down for them.
    const struct {
        const char* name;
        PrimLoopList loops;
        double area; // below 0: any
    } cases[] = {
        {"a point twice", areaOf({polygon({{0, 0}, {2, 0}, {2, 0}, {2, 2}, {0, 2}})}), 4},
        {"a hole at the rim", areaOf({rectangle(0, 0, 4, 4), polygon({{0, 0}, {1, 2}, {2, 1}})}), 14.5},
        {"crossing", areaOf({polygon({{0, 0}, {2, 2}, {2, 0}, {0, 2}})}), -1},
        {"a hole outside", areaOf({rectangle(0, 0, 1, 1), rectangle(2, 2, 3, 3)}), -1},
        {"on a line", areaOf({polygon({{0, 0}, {1, 0}, {2, 0}})}), 0}};
    for (const auto& [name, loops, area] : cases)
        for (const bool reverse : {false, true}) {
            PrimTessWorkspace workspace;
            workspace.reverseFaces = reverse;
            // Starting from a mesh that already holds a disk shows that tessellating appends: the
            // new strips must index past the old positions, and the list must end with two faces.
            PrimTessMesh mesh = meshOf(DiskPrimitive<double>({}, 1));
            const double before = Measures(mesh).facing[2];
            AreaPrimitive<double>(loops, {}).tessellate(0, 0, workspace, mesh);
            EXPECT_EQ(mesh.faceStripEnds.size(), 3u) << name;
            // The areas lie in the xy plane, so z of the summed area vectors is the signed area,
            // and taking away the disk leaves that of the new face.
            const double facing = Measures(mesh).facing[2] - before;
            if (area >= 0) {
                EXPECT_NEAR(facing, reverse ? -area : area, 1e-5) << name;
            }
        }
    // Two corners give a line out and back, which is refused, unlike the three corners on a line
    // above, which give a face of area 0.
    EXPECT_EQ(raised([] { meshOf(AreaPrimitive<double>(areaOf({polygon({{0, 0}, {1, 1}})}), {})); }),
              JtARGUMENT);
}

// Measures and topology

TEST(Primitive, knowsItsArea) {
    std::mt19937 random(2);
    const PrimFrame frame = anyFrame(random);
    for (const Sample& sample : analyticSamples(frame))
        EXPECT_NEAR(sample.primitive->area(), sample.area, 1e-12) << sample.name;
    for (const Sample& sample : sectionSamples(frame)) {
        // The cast holds because sectionSamples makes area, extruded and revolved primitives only,
        // and the code reads loops from each of them this way.
        const auto& lists = static_cast<const LoopPrimitive&>(*sample.primitive).loops.curveLists;
        // Works for rectangles: counterclockwise ones start at the bottom with their third line
        // starting at the top, and clockwise ones the reverse.
        const auto startsLow = [](const PrimCurveList& loop) {
            return pointAt(*loop[0], 0)[1] < pointAt(*loop[2], 0)[1];
        };
        // The size is tested first because the other samples have loops with too few curves for
        // startsLow.
        const bool holeAdds = lists.size() == 2 && startsLow(lists[0]) == startsLow(lists[1]); // wound alike
        // area() sums the loops by winding, so a hole wound like its outer loop adds its area of
        // 1: 9 + 1 = 10 in place of 8. That is 2 too much for a single face and 4 for a solid with
        // two caps.
        const double more = !holeAdds ? 0 : sample.volume > 0 ? 4 : 2;
        EXPECT_NEAR(sample.primitive->area(), sample.area + more, 0.01 * sample.area) << sample.name;
    }
}

TEST(Primitive, hasEdgesThatLieOnItsFacesAndLoopsThatClose) {
    std::mt19937 random(3);
    for (const auto& [name, primitive, area, volume] : allSamples(anyFrame(random))) {
        SCOPED_TRACE(name);
        unsigned loops = 0, coedges = 0;
        std::vector<int> uses(primitive->numEdges());
        for (unsigned face = 0; face < primitive->numFaces(); ++face) {
            const auto surface = primitive->faceSurface(face);
            for (unsigned loop = 0; loop < primitive->numFaceLoops(face); ++loop, ++loops)
                for (unsigned count = primitive->numLoopCoedges(face, loop), i = 0; i < count;
                     ++i, ++coedges) {
                    // Coedges are numbered in one run through faces, loops and positions, which
                    // the running counter follows.
                    EXPECT_EQ(primitive->coedgeIndex(face, loop, i), coedges);
                    const unsigned edge = primitive->coedgeEdge(face, loop, i);
                    const bool reversed = primitive->isCoedgeReversed(face, loop, i);
                    // A reversed coedge and a reversed face cancel out. In a closed solid the
                    // faces on either side of an edge then use it in opposite directions, so the
                    // sum is 0.
                    uses.at(edge) += reversed != primitive->isFaceReversed(face) ? -1 : 1;
                    const auto flat = primitive->coedgeUVCurve(face, loop, i);
                    // The point at 0.3 is there because it is not symmetric: a curve run backwards
                    // or with another speed would show, even where both ends coincide.
                    for (const double share : {0.0, 0.3, 1.0}) {
                        JtVec3d onFace;
                        surface->evaluate(pointAt(*flat, share), onFace);
                        const JtVec3d onEdge =
                            pointAt(*primitive->edgeCurve(edge), reversed ? 1 - share : share);
                        EXPECT_LT(length(onFace - onEdge), 1e-12) << "face " << face << ", edge " << edge;
                    }
                    // The last coedge is followed by the first, and a loop of one coedge by
                    // itself. Comparing in surface parameters is stricter than in space, where
                    // points on both sides of a seam coincide.
                    const auto next = primitive->coedgeUVCurve(face, loop, (i + 1) % count);
                    EXPECT_LT(length(pointAt(*flat, 1) - pointAt(*next, 0)), 1e-12);
                }
        }
        EXPECT_EQ(primitive->numLoops(), loops);
        EXPECT_EQ(primitive->numCoedges(), coedges);
        if (volume > 0 && name != "torus" && !name.starts_with("ball")) { // these have no caps
            EXPECT_EQ(uses, std::vector<int>(uses.size()));
        }
        const auto& p = *primitive;
        EXPECT_NE(raised([&] { p.faceSurface(p.numFaces()); }), 0);
        EXPECT_EQ(raised([&] { p.edgeCurve(p.numEdges()); }), JtARGUMENT);
        EXPECT_EQ(raised([&] { p.coedgeEdge(p.numFaces(), 0, 0); }), JtARGUMENT);
        EXPECT_EQ(raised([&] { p.coedgeEdge(0, 2, 0); }), JtARGUMENT);
        EXPECT_EQ(raised([&] { p.coedgeUVCurve(0, 0, 4); }), JtARGUMENT);
    }
}

TEST(Primitive, keepsTheNumbersThatCallersCountOn) {
    const CylinderPrimitive<double> cylinder({}, 1, 1, true);
    const CylinderPipePrimitive<double> open({}, 2, 1, 1, false);
    const ExtrudedPrimitive<double> duct(areaOf({rectangle(0, 0, 3, 3), rectangle(1, 1, 2, 2, true)}), {},
                                         {0, 0, 1}, true);
    EXPECT_EQ(cylinder.coedgeIndex(1, 0, 1), 4u);
    EXPECT_EQ(open.numLoops(), 4u);
    // The same missing face is reported with JtARGUMENT here and with JtSTATE by faceSurface, so
    // callers that tell codes apart depend on which call they make.
    EXPECT_EQ(raised([&] { open.numFaceLoops(2); }), JtARGUMENT);
    EXPECT_EQ(raised([&] { open.faceSurface(2); }), JtSTATE);
    EXPECT_EQ(duct.coedgeEdge(3, 0, 1), 8u);
    EXPECT_EQ(duct.coedgeEdge(7, 0, 1), 12u);
    EXPECT_TRUE(cylinder.isEqual(CylinderPrimitive<double>({}, 1, 1, true)));
    EXPECT_FALSE(cylinder.isEqual(CylinderPrimitive<double>({}, 1, 1, false)));
    EXPECT_FALSE(cylinder.isEqual(duct));
    EXPECT_TRUE(duct.isEqual(ExtrudedPrimitive<double>(duct.loops, {}, {0, 0, 1}, true)));
    EXPECT_FALSE(duct.isEqual(ExtrudedPrimitive<double>(duct.loops, {}, {0, 0, 2}, true)));
    // Comparing kinds that differ depends on the side: the cylinder answers false to a duct, but
    // the duct raises JtSTATE for a cylinder.
    EXPECT_EQ(raised([&] { duct.isEqual(cylinder); }), JtSTATE);
    // At 45 degrees the radius grows from 1 to 2 over the height of 1, so the top decides the
    // width of the box.
    const JtBox3d cone = ConePrimitive<double>({}, 1, pi / 4, 1, true).boundingBox();
    EXPECT_LT(length(cone.min - JtVec3d(-2, -2, 0)) + length(cone.max - JtVec3d(2, 2, 1)), 1e-14);
}

// Picks

/// The nearest triangle ahead
PrimRayHit pickInMesh(const PrimTessMesh& mesh, const PrimRay& ray) {
    PrimRayHit hit;
    for (std::size_t face = 1; face < mesh.faceStripEnds.size(); ++face)
        for (unsigned strip = mesh.faceStripEnds[face - 1]; strip < mesh.faceStripEnds[face]; ++strip)
            for (unsigned i = mesh.stripIndexEnds[strip]; i + 2 < mesh.stripIndexEnds[strip + 1]; ++i) {
                const auto corner = [&](unsigned k) {
                    return JtVec3d(mesh.positions[mesh.indices[i + k]]) - ray.start;
                };
                const JtVec3d a = corner(0), b = corner(1), c = corner(2), normal = cross(b - a, c - a);
                // The three products tell on which side of each edge the ray passes, and equal
                // signs mean it goes through the triangle. Rays that hit an edge exactly are
                // skipped. The odd triangles need no swap here, since winding flips all three
                // signs together.
                const double u = dot(ray.direction, cross(a, b)), v = dot(ray.direction, cross(b, c));
                if (u * v <= 0 || u * dot(ray.direction, cross(c, a)) <= 0) continue;
                // The divisor is the sum of the three products tested above, which share a sign,
                // so it is not 0.
                offerHit(ray, dot(a, normal) / dot(ray.direction, normal),
                         JtVec3d(mesh.normals[mesh.indices[i]]), int(face - 1), hit);
            }
    return hit;
}

TEST(PrimitivePick, meetsTheExactSurfaceWhereTheRayFirstMeetsTheMesh) {
    std::mt19937 random(4);
    const PrimFrame frame = anyFrame(random);
    for (const auto& [name, primitive, area, volume] : analyticSamples(frame)) {
        if (primitive->kind() == PrimKind::box) continue;
        SCOPED_TRACE(name);
        const PrimTessMesh mesh = meshOf(*primitive, 0, 0.25);
        int hits = 0, differing = 0;
        for (int i = 0; i < 60; ++i) {
            const JtVec3d start = frame.origin + (i % 2 ? 6 : 1.5) * anyVector(random); // inside too
            // Aiming near a random vertex makes hits frequent, while the offset lets some rays
            // graze or miss.
            const JtVec3d aim =
                JtVec3d(mesh.positions[random() % mesh.positions.size()]) + 0.5 * anyVector(random);
            const PrimRay ray{start, unit(aim - start)};
            const PrimRayHit exact = pick(*primitive, ray.start, ray.direction),
                             rough = pickInMesh(mesh, ray);
            // The limits allow for the facets: 0.15 along the ray, and normals up to about 32
            // degrees apart because the mesh gives that of a triangle's first corner.
            differing += exact.face != rough.face || std::abs(exact.t - rough.t) > 0.15 ||
                         (exact.face >= 0 && dot(exact.normal, rough.normal) < 0.85);
            if (exact.face < 0) continue;
            ++hits;
            // Starting from 1 makes the check below fail if the surface does not set a distance.
            double distance = 1;
            primitive->faceSurface(unsigned(exact.face))->distance(exact.point, distance);
            EXPECT_LT(std::abs(distance), 1e-7);
            EXPECT_NEAR(length(exact.normal), 1, 1e-12);
        }
        EXPECT_GT(hits, 15);
        EXPECT_LE(differing, 3); // those that graze
    }
}

TEST(PrimitivePick, findsKnownCrossings) {
    const TorusPrimitive<double> bend({}, 2, 0.5, pi / 2, true), thin({}, 1000, 0.1, 7, false),
        tiny({}, 2e-6, 1e-6, 2 * pi, false);
    const TorusPipePrimitive<double> bentPipe({}, 2, 0.5, 0.25, pi / 2, true);
    const CylinderPipePrimitive<double> pipe({}, 2, 1, 3, true), slim({}, 2, 1, 900, false);
    const SpherePrimitive<double> dome({}, 1, 0, pi / 2, false);
    const ConePrimitive<double> cone({}, 0, pi / 4, 1, true);
    const RingPrimitive<double> ring({}, 2, 1);
    const JtVec3d x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    // Each t follows from the sizes. The bend from above is met at 5 - 0.5. The ray into the bent
    // pipe's bore starts at x = 2 and meets the wall 2.25 from the axis, so at y = sqrt(5.0625 -
    // 4). In the slim pipe x grows by 0.004 per unit of z and reaches 1 after 250. The dome is met
    // from inside, yet its normal still points outward.
    const struct {
        const AecPrimitive<double>& primitive;
        JtVec3d start, direction;
        int face;
        double t = 0;
        JtVec3d normal = {};
    } cases[] = {
        {bend, {2, 0, 5}, -z, 0, 4.5, z},
        {bend, {-2, 0, 5}, -z, -1},
        {bend, {2, -5, 0}, y, 1, 5, -y},
        {bend, {0, 0, 5}, -z, -1},
        {bend, {0, 0, 0}, {0.6, 0.8, 0}, 0, 1.5, {-0.6, -0.8, 0}},
        {thin, {0, -5000, 0}, y, 0, 3999.9, -y},
        {thin, {1000, 0, 300}, -z, 0, 299.9, z},
        {tiny, {1, 0, 0}, -x, 0, 1 - 3e-6, x},
        {bentPipe, {2.375, -5, 0}, y, 2, 5, -y},
        {bentPipe, {2, -5, 0}, y, 1, 5 + std::sqrt(1.0625), {-2 / 2.25, -std::sqrt(1.0625) / 2.25, 0}},
        {pipe, {0, 0, 1}, x, 1, 1, -x},
        {pipe, {1.5, 0, -1}, z, 2, 1, -z},
        {pipe, {0, 0, 5}, -z, -1},
        {slim, {0, 0, 1}, unit(JtVec3d(0.004, 0, 1)), 1, std::hypot(250, 1), -x},
        {dome, {0, 0, -5}, z, 0, 6, z},
        {cone, {0, 0, -1}, z, 0, 1, z},
        {ring, {1, 0, 1}, -z, 0, 1, z},
        {ring, {1.5, 0, 0}, x, -1}};
    for (const auto& c : cases) {
        const PrimRayHit hit = pick(c.primitive, c.start, c.direction);
        ASSERT_EQ(hit.face, c.face) << &c - cases;
        if (c.face < 0) continue;
        // The margin grows with the distance, as the rays range from 1 to about 4000 long.
        EXPECT_NEAR(hit.t, c.t, 1e-9 * c.t) << &c - cases;
        EXPECT_LT(length(hit.normal - c.normal), 1e-6) << &c - cases;
    }
    // Directions must have unit length, since t is read as a distance; being off by a thousandth
    // is refused.
    EXPECT_EQ(raised([&] { pick(bend, {}, 1.001 * x); }), JtARGUMENT);
    EXPECT_EQ(raised([&] { pick(TorusPipePrimitive<double>({}, 1, 3, 2, 1, true), {}, x); }), JtARGUMENT);
}

// Records

std::vector<std::uint8_t> recordOf(const AecPrimitive<double>& primitive) {
    JtBaseDataStream out;
    primitive.write(out);
    return out.bytes();
}

// Bytes left over give a null pointer, so a reader that stops too early does not pass for a
// successful one.
PrimitivePtr fromRecord(PrimKind kind, std::span<const std::uint8_t> bytes) {
    JtBaseDataReader in(bytes);
    const PrimitivePtr primitive = readPrimitive(kind, in);
    return in.left() ? nullptr : primitive;
}

TEST(PrimitiveRecord, givesThePrimitiveBack) {
    for (const Sample& sample : allSamples({})) {
        const auto record = recordOf(*sample.primitive);
        // Comparing bytes works for every kind and demands that each number comes back exactly.
        EXPECT_EQ(recordOf(*fromRecord(sample.primitive->kind(), record)), record) << sample.name;
    }
}

// Only the sign of z is written, which costs most where z is nearly 0.
TEST(PrimitiveRecord, keepsAnyAxesAlsoTheSecondTime) {
    std::mt19937 random(5);
    for (int i = 0; i < 3000; ++i) {
        PrimFrame frame = anyFrame(random);
        // A third of the frames have z straight up, a third have both axes almost in the xy plane,
        // and the rest stay as drawn. The edits spoil the right angles, so the frame is made
        // orthonormal again.
        if (i % 3 == 0) frame.zAxis = {0, 0, 1};
        if (i % 3 == 1) frame.zAxis[2] *= 1e-7, frame.xAxis[2] *= 1e-7;
        orthonormalizeFrame(frame);
        PrimitivePtr disk = make<DiskPrimitive<double>>(frame, 1);
        // The second trip starts from the result of the first but is compared with the original
        // frame, so errors that build up would show.
        for (int trip = 0; trip < 2; ++trip) {
            disk = fromRecord(PrimKind::disk, recordOf(*disk));
            const PrimFrame& back = static_cast<const AnalyticPrimitive&>(*disk).frame;
            // A lost z comes from the root of 1 - x * x - y * y, and near 0 a rounding error of
            // 1e-16 under the root becomes 1e-8.
            ASSERT_LT(std::max(length(back.xAxis - frame.xAxis), length(back.zAxis - frame.zAxis)), 1e-7);
        }
    }
}

TEST(PrimitiveRecord, hasAFixedForm) {
    JtBaseDataStream disk;
    disk.writeVec3d({});
    // An axis is written as x, y and whether z is above 0: true for the z axis (0, 0, 1), false
    // for the x axis (1, 0, 0).
    disk.writeVec2d({0, 0}), disk.write(true);
    disk.writeVec2d({1, 0}), disk.write(false);
    disk.write(2.0);
    EXPECT_EQ(recordOf(DiskPrimitive<double>({}, 2)), disk.bytes());

    const auto record = recordOf(ExtrudedPrimitive<double>(profileOf({parabola()}), {}, {0, 0, 1}, false));
    JtBaseDataReader in(record);
    EXPECT_FALSE(in.readBool());
    for (const unsigned count : {1u, 1u}) EXPECT_EQ(in.readUnsigned(), count);
    EXPECT_EQ(in.readByte(), 0);
    for (const int number : {2, 3, 2}) EXPECT_EQ(in.readInt(), number);
    // The six knots 0 0 0 1 1 1 were given, and the values come out once each.
    EXPECT_EQ(in.readVecd(), (JtVec<double>{0, 1}));
}

TEST(PrimitiveRecord, thatIsDamagedRaisesOrGivesAPrimitiveThatCanBeAsked) {
    std::mt19937 random(6);
    int refused = 0, taken = 0;
    for (const Sample& sample : allSamples({}))
        for (int i = 0; i < 60; ++i) {
            auto record = recordOf(*sample.primitive);
            // Half the trials write 0x7F, which as the top byte of a double gives a huge number,
            // an infinity or no number at all. Every tenth record is also cut short, possibly to
            // nothing.
            record[random() % record.size()] = i % 2 ? 0x7F : std::uint8_t(random());
            if (i % 10 == 0) record.resize(random() % record.size());
            PrimitivePtr primitive;
            refused += raised([&] { primitive = fromRecord(sample.primitive->kind(), record); }) != 0;
            // Skips records that raised and those with bytes left over, so refused and taken need
            // not add up to the number of trials.
            if (!primitive) continue;
            ++taken;
            // This stands outside raised on purpose: a primitive that was accepted must give its
            // box without an exception, whereas its mesh may be refused but, if made, must have
            // every face.
            primitive->boundingBox();
            raised([&] {
                EXPECT_EQ(meshOf(*primitive, 0, 0.5).faceStripEnds.size(), primitive->numFaces() + 1);
            });
        }
    // The two limits keep the test from passing emptily, with nearly all records refused or nearly
    // all accepted, out of 54 samples with 60 trials each.
    EXPECT_GT(refused, 300);
    EXPECT_GT(taken, 300);
}

} // namespace
