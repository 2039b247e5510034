/*
 * Runs two polygon triangulators over the same planar regions, pvTriangulateContours on PVPolygon
 * contours and pvMonotoneTriangulateModes on bare loops, and hands their triangles to
 * regions::expectSound with the area they must cover. Regions list the outer boundary first and
 * the holes after it, an order on which both the expected area and the hole flags depend. Further
 * tests pass an error measure to steer the choice of diagonals, or give input that must be
 * refused. The last two check the edge tree and the labelling of marks on their own.
 */
#include "Regions.h"

#include <quill/JtBrep/polygons/PlaneTests.h>

namespace {

using regions::circle;

// Lays the loop in the plane z = 0 with position equal to parameter, so results can be checked in
// either space. The normal and derivatives are those of that plane, and each source reference
// takes the vertex's index, read from count() before the vertex is added.
template <class T> Jt::SharedPtr<PVPolygon<T>> flat(const std::vector<JtVec2<T>>& loop, bool hole = false) {
    auto polygon = Jt::make<PVPolygon<T>>(hole);
    for (const JtVec2<T>& p : loop) {
        PVVertex<T> v;
        v.param = p;
        v.position = {p[0], p[1], T(0)};
        v.normal = {0, 0, 1};
        v.derivU = {1, 0, 0};
        v.derivV = {0, 1, 0};
        v.sourceRef = PVSourceRef::onLoop(std::uint32_t(polygon->count()), false, 0, 0);
        polygon->addVertex(v);
    }
    return polygon;
}

struct Region {
    const char* name;
    PVLoops<float> loops;
    // Adds the first loop and subtracts the others. The absolute value makes the direction of a
    // loop irrelevant: "frame" gives 1 - 0.25 = 0.75 though its hole runs the other way.
    double area() const {
        double sum = 0;
        for (std::size_t i = 0; i < loops.size(); ++i)
            sum += (i ? -1 : 1) * std::abs(regions::areaOf(loops[i]));
        return sum;
    }
};

std::vector<Region> allRegions() {
    std::vector<Region> all{
        {"triangle", {{{0, 0}, {1, 0}, {0, 1}}}},
        {"upright square", {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}},
        {"rectangle with points on its sides",
         {{{0, 0}, {.5, 0}, {1, 0}, {1, 1}, {.7, 1}, {.5, 1}, {.2, 1}, {0, 1}}}},
        {"square on its corner", {{{.5, 0}, {1, .5}, {.5, 1}, {0, .5}}}},
        {"L", {{{0, 0}, {1, 0}, {1, .5}, {.5, .5}, {.5, 1}, {0, 1}}}},
        {"comb",
         {{{0, 0},
           {1, 0},
           {1, 1},
           {.9, 1},
           {.9, .1},
           {.7, .1},
           {.7, 1},
           {.6, 1},
           {.6, .1},
           {.3, .1},
           {.3, 1},
           {0, 1}}}},
        {"circle", {circle<float>(.5, .5, .5, 40)}},
        {"spiral", {regions::spiral<float>(60)}},
        {"frame", {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, {{.25, .25}, {.25, .75}, {.75, .75}, {.75, .25}}}},
        {"ring", {circle<float>(.5, .5, .5, 48), circle<float>(.5, .5, .3, 32, .1, true)}},
    };
    // The first argument runs from 9 for seed 1 to 204 for seed 40.
    for (unsigned seed = 1; seed <= 40; ++seed)
        all.push_back({"star", {regions::star<float>(int(4 + seed * 5), seed)}});
    Region plate{"plate of holes", {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}};
    // Centres form a 6 by 6 grid through remainder and integer quotient: i = 7 lands at (.25,
    // .25). They lie 1/6 apart and 1/12 from the sides, so holes of radius .06 touch neither each
    // other nor the square.
    for (int i = 0; i < 36; ++i)
        plate.loops.push_back(circle<float>((i % 6 + .5) / 6, (i / 6 + .5) / 6, .06, 12, .3 * i, true));
    all.push_back(plate);
    return all;
}

TEST(PolygonTriangulators, SplitRegionsIntoSoundTriangles) {
    JtParaTessCntxThread context;
    for (const Region& region : allRegions())
        for (const bool shortcut : {true, false}) {
            SCOPED_TRACE(std::string(region.name) + " of " + std::to_string(region.loops[0].size()));
            std::vector<Jt::SharedPtr<PVPolygon<float>>> contours;
            // Only the first loop finds contours empty and becomes the outer boundary; every later
            // one is flagged as a hole.
            for (const auto& loop : region.loops) contours.push_back(flat(loop, !contours.empty()));
            // One context serves all the runs, so the strips of the previous run have to go before
            // the next.
            context.output.clear();
            context.convexShortcut = shortcut;
            EXPECT_TRUE(pvTriangulateContours(contours, context));
            const PVStrips& out = context.output;
            std::map<std::pair<float, float>, std::size_t> numbers; // the ends of a bridge come twice
            regions::expectSound(
                out.ends, out.indices.size(), [&](std::size_t i) { return out.positions[out.indices[i]]; },
                [&](std::size_t i) {
                    const JtVec3f& p = out.positions[out.indices[i]];
                    // A position seen before keeps its number and a new one gets the count so far,
                    // so copies of a vertex at the same place count as one.
                    return numbers.try_emplace({p[0], p[1]}, numbers.size()).first->second;
                },
                region.area());
        }
}

TEST(PolygonTriangulators, SweepRegionsIntoSoundTriangles) {
    std::vector<std::uint32_t> ends;
    std::vector<PVLoopPoint> points;
    // Taken by value, because the loops are reversed in place below.
    for (Region region : allRegions())
        for (const int mode : {0, 1, 2})
            for (const bool flip : {false, true}) {
                SCOPED_TRACE(std::string(region.name) + " of " + std::to_string(region.loops[0].size()));
                // The reversals add up over the six runs of a region: those without flip get the
                // loops reversed, those with flip get them back in their original direction.
                for (auto& loop : region.loops)
                    std::reverse(loop.begin(), loop.end()); // any direction will do
                ASSERT_TRUE(pvMonotoneTriangulateModes(region.loops, mode, flip, ends, points));
                // Loop and point number make one vertex id, unique while a loop has fewer than a
                // million points. With flip the triangles must turn the other way, hence the
                // negative area.
                regions::expectSound(
                    ends, points.size(),
                    [&](std::size_t i) { return region.loops[points[i].loop][points[i].point]; },
                    [&](std::size_t i) { return points[i].loop * std::size_t(1000000) + points[i].point; },
                    flip ? -region.area() : region.area());
            }
}

TEST(PolygonTriangulators, PreferDiagonalsAlongParameterLines) {
    // An L with a vertex at every half step: all diagonals can follow the lines u or v = const.
    const auto polygon = flat<float>({{0, 0}, {.5, 0}, {1, 0}, {1, .5}, {.5, .5}, {.5, 1}, {0, 1}, {0, .5}});
    JtParaTessCntxThread context;
    context.convexShortcut = false;
    ASSERT_TRUE(pvTriangulateContours<float>({polygon}, context));
    std::map<std::pair<float, float>, int> corners;
    int slanted = 0;
    const PVStrips& out = context.output;
    // Strip s spans ends[s] up to ends[s + 1], and every three consecutive indices in it form a
    // triangle.
    for (int s = 0; s < out.numStrips(); ++s)
        for (std::uint32_t i = out.ends[s]; i + 2 < out.ends[s + 1]; ++i)
            for (int k = 0; k < 3; ++k) {
                // Comparing with zero is exact here, since all coordinates are multiples of one
                // half.
                const JtVec3f d =
                    out.positions[out.indices[i + k]] - out.positions[out.indices[i + (k + 1) % 3]];
                slanted += d[0] != 0 && d[1] != 0;
            }
    EXPECT_EQ(slanted, 6); // the hypotenuses of three squares, seen from both sides
}

TEST(PolygonTriangulators, FollowTheSurfaceWhereTheyCanChoose) {
    struct OnlyOneDiagonal : PVPgonEdgeErrFtor<double> {
        void operator()(std::pair<double, double>& result, const PVPolygon<double>&, int i,
                        int j) const override {
            // In a hexagon numbers differ by 3 only between opposite corners. These three
            // diagonals cost nothing and the others cost 2, but they all cross in the middle, so a
            // triangulation can hold just one.
            result = {std::abs(i - j) == 3 ? 0.0 : 2.0, 0.0};
        }
    } measure;
    const auto polygon = flat(circle<double>(.5, .5, .5, 6));
    JtParaTessCntxThread context;
    context.convexShortcut = false;
    ASSERT_TRUE(pvTriangulateContours<double>({polygon}, context, &measure));
    int across = 0;
    const std::vector<std::uint32_t>& indices = context.output.indices;
    // Reads the indices as separate triangles, three at a time, and relies on them following the
    // order of the loop's points.
    for (std::size_t i = 0; i < indices.size(); i += 3)
        for (int k = 0; k < 3; ++k)
            across += std::abs(int(indices[i + k]) - int(indices[i + (k + 1) % 3])) == 3;
    EXPECT_EQ(across, 2); // one diagonal through the middle, in the two triangles beside it
}

TEST(PolygonTriangulators, CallNoSquareFilledWithoutItsHair) {
    struct NoneIsGoodInTheHair : PVPgonEdgeErrFtor<float> {
        void operator()(std::pair<float, float>& result, const PVPolygon<float>& polygon, int i,
                        int j) const override {
            // The square ends at u = .5, so an edge with either end beyond that lies in the hair
            // and gets an error of 20.
            const bool hair = std::max(polygon.vertices[i].param[0], polygon.vertices[j].param[0]) > .5f;
            result = {hair ? 20.f : 0.f, 0.f};
        }
    } measure;
    std::vector<JtVec2f> loop{{0, 0}, {.5, 0}};
    const auto wave = [](double s, double width) {
        return JtVec2f(.5 + .5 * s, .25 + .2 * std::sin(2 * std::numbers::pi * s) + width);
    };
    // Out along the lower side of the hair and back along the upper one, 1e-4 above it, which
    // keeps the whole outline a single loop.
    for (int i = 0; i <= 60; ++i) loop.push_back(wave(i / 60., 0));
    for (int i = 60; i >= 0; --i) loop.push_back(wave(i / 60., 1e-4));
    loop.insert(loop.end(), {{.5, .5}, {0, .5}});
    JtParaTessCntxThread context;
    context.onlyGood = true;
    const bool filled = pvTriangulateContours<float>({flat(loop)}, context, &measure);
    std::size_t triangles = 0;
    for (int s = 0; s < context.output.numStrips(); ++s)
        triangles += context.output.ends[s + 1] - context.output.ends[s] - 2;
    // Refusing is allowed, but success must mean complete: the loop has 2 + 61 + 61 + 2 = 126
    // points, and a loop without holes needs 124 triangles.
    EXPECT_TRUE(!filled || triangles + 2 == loop.size());
}

TEST(PolygonTriangulators, ReportWhatHasNoSoundTriangulation) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    // The third loop has a coordinate that is not a number, and the fourth repeats one point and
    // so encloses nothing. Both triangulators must return false for each entry.
    const std::vector<PVLoops<float>> bad{
        {{{0, 0}, {1, 1}, {1, 0}, {0, 1}}},                                             // crosses itself
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, {{.5, .5}, {.5, .8}, {1.5, .8}, {1.5, .5}}}, // hole reaches out
        {{{0, 0}, {1, 0}, {none, 1}, {0, 1}, {0, .5}}},
        {{{0, 0}, {0, 0}, {0, 0}, {0, 0}}},
    };
    for (const auto& loops : bad) {
        std::vector<std::uint32_t> ends;
        std::vector<PVLoopPoint> points;
        EXPECT_FALSE(pvMonotoneTriangulateModes(loops, 2, false, ends, points));
        JtParaTessCntxThread context;
        std::vector<Jt::SharedPtr<PVPolygon<float>>> contours;
        for (const auto& loop : loops) contours.push_back(flat(loop));
        EXPECT_FALSE(pvTriangulateContours(contours, context));
    }
}

TEST(PolygonTriangulators, FindCrossingsInTheTreeOfEdges) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(0, 1), little(-.05, .05);
    std::vector<std::pair<JtVec2d, JtVec2d>> segments;
    PVEdgeInfo tree;
    // The box has room for every segment: starts lie in 0 to 1 and offsets reach at most .05, so
    // ends stay within -.05 and 1.05.
    ASSERT_TRUE(tree.reset(Jt::UVBox<double>({-.1, -.1}, {1.1, 1.1})));
    for (int i = 0; i < 500; ++i) {
        const JtVec2d a(anywhere(random), anywhere(random));
        segments.emplace_back(a, a + JtVec2d(little(random), little(random)));
        tree.insertSegment(segments.back().first, segments.back().second);
    }
    int hits = 0;
    for (int i = 0; i < 2000; ++i) {
        const JtVec2d a(anywhere(random), anywhere(random)), b = a + JtVec2d(little(random), little(random));
        // Testing against every segment in turn gives the answer the tree has to match.
        const bool crosses = std::any_of(segments.begin(), segments.end(), [&](const auto& s) {
            return quill::segmentsCross(s.first, s.second, a, b);
        });
        EXPECT_EQ(tree.querySegment(a, b), crosses);
        hits += crosses;
    }
    // Without enough real crossings, a tree that always answered no could pass the comparison.
    EXPECT_GT(hits, 100);
    // A box without width in its first coordinate must be refused.
    EXPECT_FALSE(tree.reset(Jt::UVBox<double>({0, 0}, {0, 1})));
}

TEST(PolygonTriangulators, MeasureRunsOfMarks) {
    // Each mark is relabelled with its distance from the nearer end of its run, counted from 1,
    // and longest is the largest label, not the run's length: four marks become 1, 2, 2, 1 and
    // give 2. Runs wrap around the end of the array, as in the third case, where the last entry
    // joins the first two. The high bit of 0x81 survives. If everything is marked, no run has an
    // end, so nothing changes and the result is 0.
    struct Case {
        std::vector<std::uint8_t> marks, labelled;
        int longest;
    };
    for (auto& [marks, labelled, longest] : std::vector<Case>{{{0, 1, 1, 1, 1, 0}, {0, 1, 2, 2, 1, 0}, 2},
                                                              {{0, 0x81, 1}, {0, 0x81, 1}, 1},
                                                              {{1, 1, 0, 0x81}, {2, 1, 0, 0x81}, 2},
                                                              {{1, 1, 1}, {1, 1, 1}, 0}}) {
        // Labels are written over the marks, so this call has to come before the comparison below.
        EXPECT_EQ(pvFindFlagRun(marks.data(), int(marks.size())), longest);
        EXPECT_EQ(marks, labelled);
    }
}

} // namespace
