#include "Bodies.h"
#include "Shapes.h"

#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <gtest/gtest.h>

#include <map>

namespace {

using namespace bodies;

struct Mesh {
    std::vector<std::array<JtVec3f, 3>> triangles;
    std::vector<std::array<JtVec3f, 3>> normals;
    Jt::SharedPtr<JtTriStripTopoMesh> mesh =
        Jt::make<JtTriStripTopoMesh>(Jt::Bindings::tCoords | Jt::Bindings::tNormals);
    std::vector<std::uint32_t> badFaces;

    double volume() const {
        double sum = 0;
        for (const auto& [a, b, c] : triangles) sum += dot(JtVec3d(a), cross(JtVec3d(b), JtVec3d(c))) / 6;
        return sum;
    }
    double area() const {
        double sum = 0;
        for (const auto& [a, b, c] : triangles) sum += length(cross(JtVec3d(b - a), JtVec3d(c - a))) / 2;
        return sum;
    }
    /// Sides of triangles that no other triangle has the other way round.
    int openSides() const {
        std::map<std::array<float, 6>, int> sides;
        for (const auto& t : triangles)
            for (int i = 0; i < 3; ++i) {
                const JtVec3f &a = t[i], &b = t[(i + 1) % 3];
                if (a == b) continue; // at a pole
                ++sides[{a[0], a[1], a[2], b[0], b[1], b[2]}];
                --sides[{b[0], b[1], b[2], a[0], a[1], a[2]}];
            }
        return int(
            std::count_if(sides.begin(), sides.end(), [](const auto& side) { return side.second != 0; }));
    }
    int turned() const {
        int count = 0;
        for (std::size_t i = 0; i < triangles.size(); ++i) {
            const auto& [a, b, c] = triangles[i];
            const JtVec3f across = cross(b - a, c - a);
            const JtVec3f normal = normals[i][0] + normals[i][1] + normals[i][2];
            count += dot(across, normal) < -1e-6f * length(across);
        }
        return count;
    }
};

Mesh tessellate(const Jt::SharedPtr<Brep>& brep, float chordal, float angular = 0, int threads = 1,
                int logic = JtBrepTessParams::tRefine, float longest = 0) {
    Mesh result;
    JtParaBrepTessellator tessellator(brep);
    tessellator.setThreadCount(threads);
    std::vector<Index> faces(brep->numFaces());
    for (Index f = 0; f < faces.size(); ++f) faces[f] = f;
    GuardedVertexInfoList info;
    tessellator.tessellate(faces, JtBrepTessParams(angular, -chordal, -longest, 0, 0, 0, false, logic),
                           result.mesh, info);
    result.badFaces = tessellator.badFaces();
    EXPECT_EQ(info.items.size(), result.mesh->numVtxRecs());

    Jt::TopoMeshConstInternals view;
    std::as_const(*result.mesh)._acquireInternals(view);
    Jt::Array<unsigned> triangles;
    result.mesh->appendTriangles(0, result.mesh->numPrims(), triangles);
    const Jt::VertexArrays& records = result.mesh->vtxRecPool()->arrays();
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        std::array<JtVec3f, 3> corners, normals;
        for (int k = 0; k < 3; ++k) {
            corners[k] = JtVec3f::from(&records.coords[3 * triangles[i + k]]);
            normals[k] = JtVec3f::from(&records.normals[3 * triangles[i + k]]);
        }
        result.triangles.push_back(corners);
        result.normals.push_back(normals);
    }
    return result;
}

struct KnownBody {
    const char* name;
    Jt::SharedPtr<Brep> brep;
    double volume, area;
};

std::vector<KnownBody> allBodies() {
    const double p = std::numbers::pi;
    const std::array<float, 16> heights{1, 1.2f, 1, 2, 1, 3, 2, 1, 2, 2, 4, 1, 1, 2, 1, 1.5f};
    double mean = 0;
    for (float h : heights) mean += h / 16.;
    return {
        {"box", box({-1, -2, -3}, {4, 5, 6}), 5 * 7 * 9., 2 * (35 + 45 + 63.)},
        {"cylinder", cylinder(3, 5), p * 45, p * (18 + 30)},
        {"cone", cone(3, 4), p * 12, p * (9 + 15)},
        {"sphere", sphere(3), p * 36, p * 36},
        {"torus", torus(5, 2), 2 * p * p * 5 * 4, 4 * p * p * 10},
        {"plate", plate(3, 2, .6f, 1), 36 - 9 * p * .36, 72 + 24 - 18 * p * .36 + 9 * 1.2 * p},
        {"hills", hills(heights), 9 * mean, 0},
    };
}

TEST(BrepTessellator, FillsBodiesWithoutGaps) {
    for (const KnownBody& body : allBodies()) {
        double volumeError = 1e30, areaError = 1e30;
        for (float chordal : {.1f, .00625f, .000390625f}) {
            SCOPED_TRACE(std::string(body.name) + " with chords of " + std::to_string(chordal));
            const Mesh mesh = tessellate(body.brep, chordal);
            EXPECT_TRUE(mesh.badFaces.empty());
            EXPECT_EQ(mesh.openSides(), 0);
            EXPECT_EQ(mesh.turned(), 0);
            // A sixteenth of the sag gives a sixteenth of the error, but for the rounding of step counts.
            const double volume = std::abs(mesh.volume() / body.volume - 1);
            const double area = body.area > 0 ? std::abs(mesh.area() / body.area - 1) : 0;
            EXPECT_LT(volume, std::max(volumeError / 12, 2e-5));
            EXPECT_LT(area, std::max(areaError / 12, 2e-5));
            volumeError = volume;
            areaError = area;
        }
        EXPECT_LT(volumeError, .002);
    }
}

TEST(BrepTessellator, TrimsEveryKindOfSurface) {
    for (const auto& [name, surface] : shapes::surfaces<float>())
        for (const auto& [chordal, angular] :
             {std::pair(2.f, 0.f), std::pair(0.f, .9f), std::pair(.3f, 0.f), std::pair(.01f, 0.f),
              std::pair(.001f, .3f), std::pair(0.f, .2f)}) {
            SCOPED_TRACE(std::string(name) + " with chords of " + std::to_string(chordal));
            const Mesh mesh = tessellate(inlay(surface), chordal, angular);
            EXPECT_TRUE(mesh.badFaces.empty());
            EXPECT_EQ(mesh.openSides(), 0);
            EXPECT_EQ(mesh.turned(), 0);
        }
}

TEST(BrepTessellator, FillsFacesWhoseDiagonalsAreAllTooLong) {
    for (const KnownBody& body : allBodies()) {
        SCOPED_TRACE(body.name);
        const Mesh mesh = tessellate(body.brep, .01f, .1f, 1, JtBrepTessParams::tRefine, .05f);
        EXPECT_TRUE(mesh.badFaces.empty());
        EXPECT_EQ(mesh.openSides(), 0);
        EXPECT_NEAR(mesh.volume(), body.volume, .01 * body.volume);
    }
}

TEST(BrepTessellator, MakesTheSameMeshWithAnyNumberOfThreads) {
    std::vector<Jt::SharedPtr<Brep>> some;
    for (const KnownBody& body : allBodies()) some.push_back(body.brep);
    const auto brep = crowd(some, 300, 20);
    const Mesh alone = tessellate(brep, .02f, .4f, 1), together = tessellate(brep, .02f, .4f, 8);
    EXPECT_EQ(alone.openSides(), 0);
    EXPECT_EQ(alone.triangles, together.triangles);
    EXPECT_EQ(alone.normals, together.normals);
    EXPECT_EQ(alone.mesh->numFaceGroups(), brep->numFaces());
}

TEST(BrepTessellator, RefinesLoopsThatWouldCross) {
    // A coarse polygon around a thin tube cuts through the one around its bore.
    const auto tube = cylinder(2, 1, 1.9f);
    for (float angular : {0.f, 1.5f}) {
        const Mesh mesh = tessellate(tube, 1, angular);
        EXPECT_TRUE(mesh.badFaces.empty());
        EXPECT_EQ(mesh.openSides(), 0);
        EXPECT_EQ(mesh.turned(), 0);
        const Mesh coarse =
            tessellate(tube, 1, angular, 1, JtBrepTessParams::tRefine + 1); // not allowed to refine
        EXPECT_EQ(coarse.badFaces, (std::vector<Index>{2, 3}));
    }
}

TEST(BrepTessellator, LeavesOutBadFacesOnly) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    const auto plane = [](const JtVec2f& low, const JtVec2f& high) {
        return ranged(new Jt::Plane<float>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}), {low, high});
    };
    // Face 5 is a side of a box with the coedges 20 to 23, face 6 that of a cylinder.
    const std::vector<std::pair<const char*, std::function<Index(Brep&)>>> ways{
        {"no surface", [&](Brep& b) { return b.surfaces[5] = {}, 5; }},
        {"no profile", [&](Brep& b) { return b.surfaces[5] = new Jt::SpunSurface<float>(), 5; }},
        {"no spline data", [&](Brep& b) { return b.surfaces[5] = new Jt::NURBSSurface<float>(), 5; }},
        {"range without width", [&](Brep& b) { return b.surfaces[5] = plane({0, 0}, {0, 0}), 5; }},
        {"range that is no number", [&](Brep& b) { return b.surfaces[5] = plane({none, 0}, {1, 1}), 5; }},
        {"radius near the limit",
         [&](Brep& b) { return static_cast<Jt::Cylinder<float>&>(*b.surfaces[6]).radius = 3e38f, 6; }},
        {"crossing loop",
         [&](Brep& b) {
             std::swap(b.coedgeEdges[20], b.coedgeEdges[21]);
             std::swap(b.uvCurves[20], b.uvCurves[21]);
             return 5;
         }},
        {"curve that is no number",
         [&](Brep& b) { return b.uvCurves[20] = new Jt::UVLine<float>({0, none}, {0, 9}), 5; }},
        {"curve without data", [&](Brep& b) { return b.uvCurves[20] = new Jt::NURBSUVCurve<float>(), 5; }},
        {"no curve", [&](Brep& b) { return b.uvCurves[20] = {}, 5; }},
        {"loop of one edge",
         [&](Brep& b) { return b.coedgeEdges[20] = b.coedgeEdges[21] = b.coedgeEdges[22] = Brep::none, 5; }},
    };
    for (int threads : {1, 4})
        for (const auto& [name, spoil] : ways) {
            SCOPED_TRACE(name);
            const auto brep = crowd({box({0, 0, 0}, {1, 2, 3}), cylinder(1, 1)}, 12, 9);
            const Index bad = spoil(*brep);
            brep->complete();
            const Mesh mesh = tessellate(brep, .01f, .3f, threads);
            EXPECT_EQ(mesh.badFaces, std::vector<Index>{bad});
            for (Index f = 0; f < brep->numFaces(); ++f)
                EXPECT_EQ(mesh.mesh->numPrims(f) == 0, f == bad) << f;
        }
}

TEST(BrepTessellator, GivesUpBothFacesOfABadEdge) {
    const auto brep = box({0, 0, 0}, {1, 2, 3});
    brep->xyzCurves[4] = new Jt::NURBSXYZCurve<float>();
    const Mesh mesh = tessellate(brep, .1f);
    EXPECT_EQ(mesh.badFaces, (std::vector<Index>{0, 5}));
}

TEST(BrepTessellator, KeepsClosedFacesAtAnyChord) {
    for (const auto& body : {sphere(3), torus(5, 2), cylinder(3, 5)})
        for (const float chordal : {1e30f, 6.f, 2.f, .5f, 1e-3f}) {
            SCOPED_TRACE(chordal);
            const Mesh mesh = tessellate(body, chordal);
            EXPECT_TRUE(mesh.badFaces.empty());
            EXPECT_GT(mesh.volume(), 20);
        }
}

TEST(BrepTessellator, KeepsTheWallOfATinyHoleOrNamesIt) {
    for (const float radius : {.005f, .002f, 1e-5f}) {
        SCOPED_TRACE(radius);
        const auto body = plate(1, 1000, radius, 10);
        const Mesh mesh = tessellate(body, 1, .5f);
        EXPECT_EQ(mesh.openSides(), 0);
        EXPECT_EQ(mesh.badFaces, radius > .001f ? std::vector<Index>() : std::vector<Index>{4});
        EXPECT_EQ(mesh.triangles.size() > 50, radius > .001f);
    }
}

TEST(BrepTessellator, RefusesWhatItCannotStart) {
    const auto brep = box({0, 0, 0}, {1, 2, 3});
    const auto mesh = Jt::make<JtTriStripTopoMesh>();
    GuardedVertexInfoList info;
    JtParaBrepTessellator tessellator(brep), empty({});
    EXPECT_THROW(tessellator.setThreadCount(0), Jt::StdException);
    EXPECT_THROW(tessellator.tessellate({6}, JtBrepTessParams(), mesh, info), Jt::StdException);
    EXPECT_THROW(tessellator.tessellate({Brep::none}, JtBrepTessParams(), mesh, info), Jt::StdException);
    EXPECT_THROW(tessellator.tessellate({0}, JtBrepTessParams(), {}, info), Jt::StdException);
    EXPECT_THROW(empty.tessellate({0}, JtBrepTessParams(), mesh, info), Jt::StdException);
    tessellator.tessellate({}, JtBrepTessParams(), mesh, info);
    EXPECT_EQ(mesh->numPrims(), 0u);

    // A second run appends to the first one.
    tessellator.tessellate({3, 1}, JtBrepTessParams(), mesh, info);
    tessellator.tessellate({5}, JtBrepTessParams(), mesh, info);
    EXPECT_EQ(mesh->numVtxRecs(), 12u);
    EXPECT_EQ(info.items.size(), 12u);
    for (unsigned f = 0; f < 6; ++f) EXPECT_EQ(mesh->numPrims(f) > 0, f % 2 == 1);
}

TEST(BrepTessellator, TakesLengthsRelativeToTheModelOrAbsolute) {
    struct Case {
        float chordal, length, edge, chordalOut, lengthOut, edgeOut;
    };
    for (const Case& c : {Case{.01f, 0, .1f, 2, 0, 20}, Case{-.5f, 0, .1f, .5f, 0, .1f},
                          Case{0, 0, .1f, 0, 0, .1f}, Case{0, .5f, -3, 0, 100, 3}}) {
        JtBrepTessParams params(.1f, c.chordal, c.length, 0, 0, c.edge);
        JtParaBrepTessellator::scaleTessParams(params, 200);
        EXPECT_FLOAT_EQ(params.chordalTol(), c.chordalOut);
        EXPECT_FLOAT_EQ(params.lengthTol(), c.lengthOut);
        EXPECT_FLOAT_EQ(params.minEdgeLength(), c.edgeOut);
    }
}

} // namespace
