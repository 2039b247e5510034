/*
 * Checks polygon sets with holes: which holes are accepted, how a hole is brought into the right
 * direction, and what triangles come out. A hole names its polygon by number, so the polygon has
 * to be added first. Triangulation is judged mainly by signed area, which drops by the size of
 * each hole and also shows triangles that face the wrong way. The last test prints a set to a file
 * and reads the text back.
 */
#include "Shapes.h"

#include <Folder.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/shapes/sets/_VorPolygonSet.h>
#include <quill/tarn/graph/Shapes.h>

#include <climits>
#include <cmath>

namespace {

using Factory = VorEntityFactory;

// The corners run counter-clockwise as seen from +z, as for an outer polygon. Holes run the other
// way and ask for clockwise.
Floats box(float x, float y, float size, bool clockwise = false) {
    const Floats corners = {x, y, 0, x + size, y, 0, x + size, y + size, 0, x, y + size, 0};
    if (!clockwise) return corners;
    return {x, y, 0, x, y + size, 0, x + size, y + size, 0, x + size, y, 0};
}

class PolygonTest : public LibraryTest {
  protected:
    VorEntityPtr<VorPolygonSet> set = Factory::createPolygonSet();

    int addHole(Floats verts, int polygon = 0) {
        return set->addHole(polygon, verts.data(), int(verts.size() / 3), nullptr, 0, nullptr, 0, nullptr, 0);
    }
    // Reads holes of polygon 0 only. The count starts at 0 and the pointers at null, so that a
    // failed call yields no coordinates.
    Floats hole(int number) {
        float *v, *n, *c, *t;
        int nv = 0, nn, nc, nt;
        v = n = c = t = nullptr;
        set->getHoleInternal(0, number, v, nv, n, nn, c, nc, t, nt);
        return taken(v, 3 * nv);
    }
    int holes() {
        // A result of -1 shows that the call wrote no answer, which a start value of 0 would hide.
        int count = -1;
        set->numHoles(0, count);
        return count;
    }
};

double area(const VorTriStripSet& set) {
    double sum = 0;
    VorEntityPtr core(const_cast<VorTriStripSet*>(&set));
    _VorShape::cast(core.get())->getJtShape()->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
        // This is half the z part of the cross product: (0, 0), (1, 0), (0, 1) gives +0.5, and the
        // same triangle in reverse gives -0.5.
        sum += 0.5 * cross(p[1] - p[0], p[2] - p[0])[2]; // turned over triangles count against it
    });
    return sum;
}

TEST_F(PolygonTest, TakesHolesOnlyWhereTheyCutThePolygon) {
    struct Case {
        const char* why;
        Floats verts;
        int polygon = 0;
    };
    addStrip(*set, box(0, 0, 10));
    ASSERT_TRUE(addHole(box(1, 1, 2, true)));
    // The bow tie's edges from (5, 5) to (7, 7) and from (7, 5) to (5, 7.5) cross. Its halves
    // differ in size, which leaves a signed area of 0.5 rather than 0.
    Floats tilted = box(5, 5, 1, true), bowTie = {5, 5, 0, 7, 7, 0, 7, 5, 0, 5, 7.5f, 0};
    tilted[2] = 1;
    // The polygon covers 0 to 10 on both axes and the hole already there 1 to 3. So 2 to 5
    // overlaps that hole, 1.5 to 2.5 lies within it, 0.5 to 4.5 surrounds it, and 8 to 12 crosses
    // the border.
    const Case cases[] = {
        {"number is out of range", box(5, 5, 1, true), 1},
        {"at least 3 vertices", {5, 5, 0, 6, 6, 0}},
        {"not in the same plane", tilted},
        {"Self-intersecting", bowTie},
        {"intersects existing hole#0", box(2, 2, 3, true)},
        {"contained in existing hole#0", box(1.5f, 1.5f, 1, true)},
        {"contains existing hole#0", box(0.5f, 0.5f, 4, true)},
        {"intersects outer polygon", box(8, 8, 4, true)},
        {"intersects outer polygon", box(0, 5, 2, true)}, // touches it
        {"not contained in outer polygon", box(20, 20, 1, true)},
    };
    for (const Case& c : cases) {
        Messages errors(VorInfo::VorERROR);
        EXPECT_FALSE(addHole(c.verts, c.polygon)) << c.why;
        EXPECT_THAT(errors.text(), HasSubstr(c.why));
    }
    EXPECT_EQ(holes(), 1);
    EXPECT_TRUE(addHole(box(5, 5, 2, true)));
    EXPECT_EQ(holes(), 2);
}

TEST_F(PolygonTest, TurnsAHoleTogetherWithItsColours) {
    set = Factory::createPolygonSet(perVertex, perVertex, none);
    Floats outer = box(0, 0, 10), norms = {0, 0, 1}, white = {1, 1, 1};
    set->addPrim(outer.data(), 4, norms.data(), 1, white.data(), 1, nullptr, 0, 0);
    // The same way as the polygon, and closed by its first vertex again.
    Floats verts = {1, 1, 0, 2, 1, 0, 2, 2, 0, 1, 1, 0}, zero = {0, 0, 0};
    Floats colors = {.1f, 0, 0, .2f, 0, 0, .3f, 0, 0, .4f, 0, 0};
    Messages warnings;
    ASSERT_TRUE(set->addHole(0, verts.data(), 4, zero.data(), 1, colors.data(), 4, nullptr, 0));
    EXPECT_THAT(warnings.text(), HasSubstr("should be anti-parallel"));
    EXPECT_THAT(warnings.text(), HasSubstr("Duplicate vertices detected"));

    float *v = nullptr, *n = nullptr, *c = nullptr, *t = nullptr;
    int nv, nn, nc, nt;
    ASSERT_TRUE(set->getHoleInternal(0, 0, v, nv, n, nn, c, nc, t, nt));
    // Reversed, the list starts with the closing vertex, and the old first one, now last, is
    // dropped as its duplicate. The colours go the same way: .4, .3 and .2 stay, .1 is dropped.
    EXPECT_EQ(taken(v, 3 * nv), (Floats{1, 1, 0, 2, 2, 0, 2, 1, 0}));
    EXPECT_EQ(taken(n, 3 * nn), Floats(9, 0)) << "a normal without length stays as it is";
    EXPECT_EQ(taken(c, 3 * nc), (Floats{.4f, 0, 0, .3f, 0, 0, .2f, 0, 0}));
}

TEST_F(PolygonTest, BecomesTrianglesThatLeaveTheHolesOpen) {
    const auto material = hold(Factory::createMaterial());
    set->addAttrib(material.get());
    const Floats ell = {0, 0, 0, 4, 0, 0, 4, 1, 0, 1, 1, 0, 1, 4, 0, 0, 4, 0, 0, 0, 0}; // closed twice
    addStrip(*set, ell);
    addStrip(*set, box(20, 0, 10));
    const auto plain = hold(Factory::createTriStripSet(set.get()));
    ASSERT_TRUE(plain);
    // The ell is a 4 by 1 bar with a 1 by 3 bar on it, 7 in all, and the box is 10 by 10.
    EXPECT_NEAR(area(*plain), 7 + 100, 1e-4);
    VorMaterial* taken = nullptr;
    EXPECT_TRUE(plain->getMaterial(taken));
    EXPECT_EQ(taken, material.get());

    ASSERT_TRUE(addHole(box(21, 1, 2, true), 1));
    ASSERT_TRUE(addHole(box(25, 5, 3, true), 1));
    const auto pierced = hold(Factory::createTriStripSet(set.get()));
    ASSERT_TRUE(pierced);
    EXPECT_NEAR(area(*pierced), 7 + 100 - 4 - 9, 1e-4);

    // Negating x turns counter-clockwise into clockwise, so the set has to reverse its vertex
    // lists as well. The hole therefore comes back last vertex first, and the area stays positive.
    const double mirror[] = {-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    ASSERT_TRUE(addHole({.5f, .5f, 0, .5f, .6f, 0, .6f, .5f, 0}));
    ASSERT_TRUE(set->applyTransform(hold(Factory::createTransform(mirror)).get()));
    EXPECT_EQ(hole(0), (Floats{-.6f, .5f, 0, -.5f, .6f, 0, -.5f, .5f, 0}));
    EXPECT_NEAR(area(*hold(Factory::createTriStripSet(set.get()))), 7 + 100 - 4 - 9 - .005, 1e-4);

    Messages warnings;
    // The cast picks the overload for polygon sets.
    EXPECT_FALSE(Factory::createTriStripSet(static_cast<VorPolygonSet*>(nullptr)));
    EXPECT_THAT(warnings.text(), HasSubstr("Skipping NULL or bad polygon set input."));
}

TEST_F(PolygonTest, ShowsWhatItCanOfAPolygonThatCrossesItself) {
    // The edges cross at (1, 1), which is none of the four vertices, and leave two lobes.
    addStrip(*set, {0, 0, 0, 2, 2, 0, 2, 0, 0, 0, 2, 0});
    addStrip(*set, {0, 0, 0, 1, 1, 0, 2, 2, 0}); // has no area
    const auto triangles = hold(Factory::createTriStripSet(set.get()));
    ASSERT_TRUE(triangles);
    EXPECT_EQ(_VorShape::cast(triangles.get())->getJtShape()->numTriangles(), 2);
}

TEST_F(PolygonTest, CanBeReadAsText) {
    addStrip(*set, {0, 0, 0, 9, 0, 0, 0, 9, 0});
    addHole({1, 1, 0, 1, 2, 0, 2, 1, 0});
    const Folder folder;
    const std::string path = folder / "polygons.txt";
    const auto& polygons = static_cast<_VorPolygonSet&>(*set);
    EXPECT_FALSE(polygons.print(path.c_str(), INT_MAX));
    EXPECT_TRUE(polygons.print(path.c_str(), 0));
    // On Linux /dev/full can be opened, but writing to it fails for want of space. So print() has
    // to notice failed writes too, which with buffered output may only show when the buffer is
    // flushed.
    for (const char* bad : {"/no/such/folder/polygons", "/dev/full"}) EXPECT_FALSE(polygons.print(bad, 0));
    EXPECT_THAT(contents(path), HasSubstr("   Number of polygons = 1\n"
                                          "   addPrim {\n"
                                          "      Number of vertices   = 3\n"
                                          "      Vertex coordinates =   {\n"
                                          "         0, 0, 0, \n"
                                          "         9, 0, 0, \n"
                                          "         0, 9, 0\n"
                                          "      } # end Vertex coordinates\n"
                                          "   } # end addPrim\n"
                                          "   Number of hole polygons = 1\n"
                                          "   addHole {\n"
                                          "      enclosing polygon = 0\n"
                                          "      Number of vertices   = 3\n"));
}

} // namespace
