/*
 * Runs the decimating simplifier on small generated surfaces and checks what must survive: the
 * requested share of polygons, closed seams, face groups, attributes and original vertex records.
 * Most tests build a graph, pass it through one helper that sets the target and simplifies, and
 * then inspect the returned graph beside the source. Inputs without gain, corners that are not
 * finite, and a callback that stops the work before it begins are covered as well.
 */
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/PairEdges.h>

#include "Surfaces.h"

#include <limits>
#include <map>
#include <set>

namespace {

using Jt::make;
using Node = Jt::SharedPtr<JtNode>;

// The result may be null even though both calls succeed, so callers test it before use. A refused
// target or a failed run is reported here as a test failure.
Node decimated(const Node& source, float fraction) {
    JtVtkDecimateProSimplifier simplifier;
    Node result;
    EXPECT_TRUE(simplifier.setComplexityTarget(fraction) && simplifier.simplify(source, result));
    return result;
}

TEST(Decimation, ReachesTheFractionWhateverTellsTheRecordsApart) {
    for (const std::uint64_t bindings : {0x2, 0xA, 0x1A}) {
        const auto ball = sphere(60, bindings);
        number(*ball);
        const int before = polygons(ball);
        for (const float fraction : {0.7f, 0.4f, 0.05f}) {
            const Node lighter = decimated(ball, fraction);
            ASSERT_TRUE(lighter && lighter->isA(JtTriStripSet::classTypeID()));
            // The tolerance is a tenth of the target, so a fraction of 0.05 may come out between
            // 0.045 and 0.055.
            EXPECT_NEAR(polygons(lighter) / double(before), fraction, 0.1 * fraction) << bindings;
        }
        // The source must not be changed, and the next fraction starts from it again.
        EXPECT_EQ(polygons(ball), before);
    }
}

TEST(Decimation, KeepsASurfaceClosedAcrossFaceGroupsAndSets) {
    const auto group = make<JtGroup>();
    // Two halves that meet at z = 0. They are separate sets, so the seam stays closed only if both
    // keep the same points along it.
    const auto north = sphere(40, 0xA, 0, 20), south = sphere(40, 0xA, 20, 40);
    const auto red = make<Jt::Material>();
    south->appendAttribute(red);
    group->appendChild(north);
    group->appendChild(south);
    const Node lighter = decimated(group, 0.3f);
    ASSERT_TRUE(lighter);
    ASSERT_EQ(lighter->numChildren(), 2);
    // The very same attribute object has to hang on the matching child, not a copy.
    EXPECT_EQ(lighter->child(1)->attribute(0), red.get());
    // Counted over the whole group, so a gap between north and south would show as open edges.
    EXPECT_EQ(openEdges(*lighter), 0);

    for (int i = 0; i < 2; ++i) {
        const auto& set = static_cast<JtTriStripSet&>(*lighter->child(i));
        const auto mesh = set.topoMesh();
        EXPECT_EQ(mesh->numFaceGroups(),
                  static_cast<JtTriStripSet*>(group->child(i))->topoMesh()->numFaceGroups());
        // each face group is a quarter of the ball, west or east
        for (unsigned prim = 0; prim < mesh->numPrims(); ++prim)
            for (const unsigned record : mesh->primIndices(prim)) {
                const float* p = mesh->vtxRecPool()->arrays().coords.data() + 3 * record;
                // Face group 0 has y of at least 0 and the other at most 0, with the sign of z
                // telling the two sets apart. Corners on a border belong to both sides, which the
                // small tolerance allows.
                EXPECT_TRUE(mesh->faceGroupOfPrim(prim) == 0 ? p[1] > -1e-5f : p[1] < 1e-5f);
                EXPECT_TRUE(i == 0 ? p[2] > -1e-5f : p[2] < 1e-5f);
            }
    }
}

TEST(Decimation, UsesTheRecordsThatWereThere) {
    // two leaves of a roof, each with a normal of its own along the ridge, and all wound against them
    const auto roof = make<JtTriStripSet>(0x20A);
    // One record is eight floats: three of position, three of normal and two of texture. Points on
    // the ridge occur with two normals and so make two records.
    std::set<std::vector<float>> records;
    for (int leaf = 0; leaf < 2; ++leaf)
        for (int x = 0; x < 10; ++x)
            for (int y = 0; y < 10; ++y) {
                std::vector<float> coords, normals, textures;
                for (const auto& [dx, dy] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}}) {
                    // s is the distance from the ridge. It falls with dy on leaf 0 and rises on
                    // leaf 1, which winds both leaves alike. The first square of leaf 0 starts at
                    // (0, 1, -1), that of leaf 1 at (0, 0, 0).
                    const float s = float(leaf ? y + dy : y + 1 - dy), slope = leaf ? -1.0f : 1.0f;
                    const std::vector<float> record{float(x + dx), slope * s, -s, 0, slope, 1,
                                                    float(x + dx), s};
                    records.insert(record);
                    coords.insert(coords.end(), record.begin(), record.begin() + 3);
                    normals.insert(normals.end(), record.begin() + 3, record.begin() + 6);
                    textures.insert(textures.end(), record.begin() + 6, record.end());
                }
                // The other seven channels are null and so carry nothing.
                const float* channels[8] = {textures.data()};
                roof->topoMesh()->addPrimitive(0, 4, coords.data(), normals.data(), nullptr, channels);
            }
    const Node lighter = decimated(roof, 0.1f);
    ASSERT_TRUE(lighter);
    const auto& result = static_cast<JtTriStripSet&>(*lighter);
    const Jt::VertexArrays& arrays = result.topoMesh()->vtxRecPool()->arrays();
    for (std::size_t i = 0; i < result.topoMesh()->numVtxRecs(); ++i) {
        std::vector<float> record(arrays.coords.data() + 3 * i, arrays.coords.data() + 3 * i + 3);
        record.insert(record.end(), arrays.normals.data() + 3 * i, arrays.normals.data() + 3 * i + 3);
        record.insert(record.end(), arrays.channels[0].data() + 2 * i, arrays.channels[0].data() + 2 * i + 2);
        // Compared float by float, so a record with a moved point or a blended normal would not be
        // found.
        EXPECT_TRUE(records.count(record));
    }
    float all = 0, wrong = 0; // a sliver may fold over
    result.forEachTriangle([&](const JtVec3f* p, const JtVec3f* normals) {
        // The length of the cross product is twice the area, which does not matter for a ratio.
        // The sum of the three y values tells by its sign which leaf the triangle is on.
        const float area = length(cross(p[1] - p[0], p[2] - p[0])), leaf = p[0][1] + p[1][1] + p[2][1];
        all += area;
        // A normal fits if its y has the sign of its leaf. Each corner counts by itself, so a
        // triangle with three wrong normals adds its area three times.
        for (int k = 0; k < 3; ++k) wrong += leaf * normals[k][1] > 0 ? 0 : area;
    });
    EXPECT_LT(wrong, 0.02f * all) << "normals from beyond the ridge";
}

TEST(Decimation, JoinsPartsThatAreTooManyToStay) {
    const auto crowd = make<JtGroup>();
    for (int i = 0; i < 200; ++i) {
        const auto ball = sphere(4, 0xA);
        // 20 balls a row and 3 apart. The integer division gives the row: ball 45 stands at x =
        // 15, y = 6.
        ball->topoMesh()->transform(moved(float(i % 20) * 3, float(i / 20) * 3, 0));
        crowd->appendChild(ball);
    }
    // Holds no triangles, so there is nothing to simplify, yet this same node must be found in the
    // result.
    const auto points = make<JtPointSet>();
    crowd->appendChild(points);
    const Node lighter = decimated(crowd, 0.05f);
    ASSERT_TRUE(lighter);
    // The upper bound is a tenth above the target. The lower one is loose and catches a result
    // that threw away too much.
    EXPECT_LT(polygons(lighter), 0.055 * polygons(crowd));
    EXPECT_GT(polygons(lighter), 0.02 * polygons(crowd));
    EXPECT_GE(lighter->findChild(points.get()), 0);
    for (int i = 0; i < lighter->numChildren(); ++i)
        EXPECT_TRUE(lighter->child(i) == points.get() || polygons(lighter->child(i)) > 0);
}

TEST(Decimation, WorksWithinEachPlacement) {
    const auto pair = make<JtGroup>();
    for (const float x : {0.0f, 100.0f}) {
        const auto ball = sphere(20, 2);
        const auto place = make<JtXform>();
        // The move is an attribute, so both balls have the same coordinates of their own and
        // should be reduced in the same way.
        place->setMatrix(moved(x, 0, 0).data());
        ball->appendAttribute(place);
        pair->appendChild(ball);
    }
    const Node lighter = decimated(pair, 0.2f);
    ASSERT_TRUE(lighter && lighter->numChildren() == 2);
    EXPECT_EQ(polygons(lighter->child(0)), polygons(lighter->child(1)));
    EXPECT_EQ(openEdges(*lighter->child(1)), 0);
}

TEST(Decimation, SaysSoWhenThereIsNothingToGain) {
    const auto triangle = make<JtTriStripSet>();
    Node result;
    JtVtkDecimateProSimplifier simplifier;
    EXPECT_FALSE(simplifier.simplify(nullptr, result));
    EXPECT_FALSE(simplifier.simplify(triangle, result)) << "empty";
    const float coords[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    triangle->topoMesh()->addPrimitive(0, 3, coords);
    // Here simplify() succeeds but leaves the result null, while for the empty set above it
    // returns false.
    EXPECT_FALSE(decimated(triangle, 0.4f));
    // NaN fails each comparison, so a test for values that are too small or too large would let it
    // pass.
    for (const float wrong : {0.0f, -1.0f, 1.1f, std::numeric_limits<float>::quiet_NaN()})
        EXPECT_FALSE(simplifier.setComplexityTarget(wrong));
}

TEST(Decimation, LeavesOutWhatHasNoPlace) {
    const auto ball = sphere(20, 2);
    // The corners are (0, 0, NaN), (1, 0, 0) and (0, infinity, 0). One of them kept would make the
    // diagonal of the bounds useless.
    const float nowhere[] = {0, 0, std::numeric_limits<float>::quiet_NaN(), 1, 0,
                             0, 0, std::numeric_limits<float>::infinity(),  0};
    ball->topoMesh()->addPrimitive(0, 3, nowhere);
    const Node lighter = decimated(ball, 0.5f);
    ASSERT_TRUE(lighter);
    EXPECT_TRUE(std::isfinite(lighter->bBox().diagonal()));
    EXPECT_EQ(openEdges(*lighter), 0);
}

TEST(Decimation, ShowsItsTrianglesBeforeItBegins) {
    // three triangles at one edge, and one by itself
    const auto fan = make<JtTriStripSet>();
    // The first three triangles share the edge from (0, 0, 0) to (1, 0, 0), and the second runs
    // along it backwards. Each brings its own coordinates, so the sharing must be found by
    // position.
    const float coords[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, /**/ 1, 0, 0, 0, 0, 0, 0, -1, 0,
                            0, 0, 0, 1, 0, 0, 0, 0, 1, /**/ 5, 0, 0, 6, 0, 0, 5, 1,  0};
    for (int i = 0; i < 4; ++i) fan->topoMesh()->addPrimitive(unsigned(i), 3, coords + 9 * i);
    // Called with the mapped triangles before the decimation. Returning false stops the run, which
    // is why simplify() fails below. The data pointer must be the vector that was registered with
    // the callback.
    const auto look = [](void* data, JtVtkDecimateProSimplifier& decimator, bool&) {
        const JtMappedTriSet& set = decimator.mappedTriSet();
        const auto corners = set.indexList();
        JtVec<int> neighbors;
        auto& found = *static_cast<std::vector<std::set<int>>*>(data);
        for (int t = 0; t < int(corners.size()) / 3; ++t) {
            // Asks across the edge between the first two corners. Triangle 3 has no neighbor
            // there, which still counts as success with an empty list.
            EXPECT_TRUE(set.findNeighbors(t, corners[std::size_t(3 * t)], corners[std::size_t(3 * t) + 1],
                                          neighbors));
            found.emplace_back(neighbors.begin(), neighbors.end());
        }
        // Refused are an edge with equal ends, a corner that belongs to triangle 3, and triangle
        // 4, which does not exist.
        EXPECT_FALSE(set.findNeighbors(0, corners[0], corners[0], neighbors));
        EXPECT_FALSE(set.findNeighbors(0, corners[0], corners[9], neighbors)) << "another triangle's corner";
        EXPECT_FALSE(set.findNeighbors(4, corners[0], corners[1], neighbors));
        return false;
    };
    std::vector<std::set<int>> found;
    JtVtkDecimateProSimplifier simplifier;
    simplifier.appendPreDecimationCB(look, &found);
    Node result;
    EXPECT_FALSE(simplifier.simplify(fan, result));
    // A triangle is not listed as its own neighbor. Sets are compared because the order of
    // neighbors does not matter.
    EXPECT_EQ(found, (std::vector<std::set<int>>{{1, 2}, {0, 2}, {0, 1}, {}}));
}

} // namespace
