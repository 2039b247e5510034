/*
 * Checks the graph's shapes at three levels: the solids that JtAggPrimSet makes from a few
 * vectors, the order in which its iterator gives them back, and the counts that vertex shapes
 * derive from one topological mesh. Solids are judged by enclosed volume and by the direction of
 * each triangle, so both missing faces and reversed ones show up.
 */
#include <quill/tarn/graph/JtAggPrimSet.h>

#include <gtest/gtest.h>

#include <numbers>

namespace {

using Jt::make;

// Six times the volume between the triangles and the origin; the true one only when all of them face
// outwards.
double volume(const JtShape& shape) {
    JtTriStripSet set;
    set.setTopoMesh(shape.topoMesh());
    double sum = 0;
    set.forEachTriangle([&](const JtVec3f* p, const JtVec3f* normals) {
        // Adds the signed volume of the tetrahedron between the triangle and the origin. Parts
        // outside the solid cancel, so the solids may stand away from the origin.
        sum += double(dot(p[0], cross(p[1], p[2]))) / 6;
        const JtVec3f face = cross(p[1] - p[0], p[2] - p[0]);
        // A triangle without area has no direction to compare, so it passes.
        EXPECT_TRUE(length(face) < 1e-6f || dot(face, normals[0] + normals[1] + normals[2]) > 0);
    });
    return sum;
}

TEST(Primitives, EachMakesAClosedMeshThatFacesOutwards) {
    // The vectors have lengths 2, 3 and 4: the box holds 24, the pyramid a third of it, the prism
    // half.
    const JtVec3f o(5, -3, 2), a(2, 0, 0), b(0, 3, 0), c(0, 0, 4);
    const struct {
        int kind;
        double volume;
        JtVec3f vectors[3];
    } solids[] = {
        {JtAggPrimSet::BOX, 24, {a, b, c}},       {JtAggPrimSet::BOX, 24, {b, a, c}}, // left-handed
        {JtAggPrimSet::PYRAMID, 8, {a, b, c}},    {JtAggPrimSet::PYRAMID, 8, {a, b, -c}},
        {JtAggPrimSet::TRI_PRISM, 12, {a, b, c}}, {JtAggPrimSet::TRI_PRISM, 12, {a, b, -c}},
    };
    for (const auto& solid : solids) {
        JtAggPrimSet set;
        ASSERT_TRUE(set.add(solid.kind, o, solid.vectors[0], solid.vectors[1], solid.vectors[2]));
        EXPECT_NEAR(volume(set), solid.volume, 1e-3) << solid.kind;
    }
    JtAggPrimSet cone, ball;
    ASSERT_TRUE(cone.add(JtAggPrimSet::CYLINDER, o, c, 2, 1));
    // A cone cut at radii 2 and 1 over height 4; flat facets cost some volume, hence the wide
    // tolerance.
    EXPECT_NEAR(volume(cone), std::numbers::pi * 4 / 3 * (4 + 2 + 1), 0.5);
    ASSERT_TRUE(ball.add(JtAggPrimSet::SPHERE, o, 3));
    EXPECT_NEAR(volume(ball), std::numbers::pi * 4 / 3 * 27, 4);
}

TEST(Primitives, AreReadForwardInTheOrderTheyCame) {
    JtAggPrimSet set(0x1A);
    EXPECT_EQ(set.numPrimitives(), -1);
    EXPECT_FALSE(set.add(JtAggPrimSet::BOX, {}, 1)) << "a box has three vectors";
    set.add(JtAggPrimSet::SPHERE, {}, 1, {1.f, 0.f, 0.f});
    set.add(JtAggPrimSet::SPHERE, {}, 2);
    EXPECT_EQ(set.numPrimitives(), 2);
    auto at = set.iterator();
    EXPECT_EQ(at.next()->color[0], 1);
    EXPECT_EQ(at.next()->scalars[0], 2);
    EXPECT_EQ(at.next(), nullptr);
    // Both spheres sit at the origin, so the larger radius gives the top.
    EXPECT_EQ(set.bBox().max[2], 2);
}

TEST(VertexShape, CountsWhatItsKindMakesOfThePrimitives) {
    const float square[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0};
    JtTriStripSet strips;
    JtPolygonSet polygons;
    JtPolylineSet lines;
    JtPointSet points;
    for (JtVertexShape* shape : std::initializer_list<JtVertexShape*>{&strips, &polygons, &lines, &points})
        ASSERT_TRUE(shape->topoMesh()->addPrimitive(0, 4, square));
    EXPECT_EQ(strips.numTriangles(), 2);
    EXPECT_EQ(polygons.numTriangles(), 2);
    EXPECT_EQ(polygons.numAtoms(), 1);
    // Four points in a row make three segments.
    EXPECT_EQ(lines.numAtoms(), 3);
    EXPECT_EQ(points.numAtoms(), 4);
    EXPECT_EQ(lines.numTriangles() + points.numTriangles(), 0);
    EXPECT_EQ(strips.numVerticesOnPrim(0), 4);

    EXPECT_FALSE(lines.setTopoMesh(strips.topoMesh()));
    ASSERT_TRUE(lines.setTopoMesh(nullptr));
    EXPECT_EQ(lines.topoMesh(), nullptr);
    EXPECT_EQ(lines.numPrims(), 0);
}

} // namespace
