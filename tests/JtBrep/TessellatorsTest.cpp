/*
 * Runs the parametric tessellators over curves and surfaces with known shapes and measures what
 * comes out: how far chords stray, how sharply neighbouring chords turn, how many lines are spent,
 * and whether the ends of a range are hit. The later tests work one level below, on the mesh grid,
 * on the strips laid over its cells, and on the refinement of strips that come from a laced
 * region. A test sets the tolerances on a tessellator first, then the surface or curve and its
 * range, and lets the geometry fill the tessellator, whose grid or point lists are then read back.
 */
#include "Regions.h"
#include "Shapes.h"

#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>
#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>
#include <quill/JtBrep/tessellation/RefineStrips.h>

#include <gtest/gtest.h>

namespace {

using namespace shapes;
using Jt::UVBox;

// Distance of q from the line through a and b: the cross product is the area of the parallelogram
// over the chord, and dividing by the chord's length leaves its height. For a = (0, 0, 0), b = (2,
// 0, 0) and q = (1, 0.5, 0) that is 1 / 2 = 0.5. A chord of no length would divide by zero, so
// there the distance to a is taken.
double fromChord(const JtVec3d& a, const JtVec3d& q, const JtVec3d& b) {
    const JtVec3d d = b - a;
    return dot(d, d) > 0 ? length(cross(q - a, d)) / length(d) : length(q - a);
}

template <class T>
void cover(JtParaSurfTessellator<T>& tessellator, const Jt::SharedPtr<Jt::Surface<T>>& surface) {
    // The surface drives the work: it fills the tessellator's grid from the box and the tolerances
    // it finds there, so the tolerances must be set before this call.
    tessellator.surface = surface;
    tessellator.paramBox = surface->paramRange();
    surface->initParamGrid(&tessellator);
}

TEST(Tessellators, CoverSurfacesWithinTolerances) {
    JtParaBrepSurfaceTessellator<double> tessellator;
    for (const auto& [name, surface] : surfaces<double>())
        for (const auto& [chordal, angular] :
             {std::pair(.1, 0.), std::pair(.01, 0.), std::pair(0., .2), std::pair(.01, .3)}) {
            SCOPED_TRACE(name + std::string(" with chords of ") + std::to_string(chordal));
            tessellator.chordalTol = chordal;
            tessellator.angularTol = angular;
            cover(tessellator, surface);
            const auto& grid = tessellator.grid;
            const UVBox<double> range = surface->paramRange();
            EXPECT_EQ(grid.node(0, 0).param, range.min);
            EXPECT_EQ(grid.node(grid.numRows() - 1, grid.numColumns() - 1).param, range.max);
            EXPECT_LT(grid.numRows() * grid.numColumns(), 20000);
            const auto at = [&](const JtVec2d& uv) {
                JtVec3d p;
                surface->evaluate(uv, p);
                return p;
            };
            double worst = 0, sharpest = 0;
            for (int i = 0; i < grid.numRows(); ++i)
                for (int j = 0; j < grid.numColumns(); ++j) {
                    const JtVec2d uv = grid.node(i, j).param;
                    // The two pairs step to the next row, which advances u, and to the next
                    // column, which advances v. Parameters must grow strictly in the direction of
                    // the step, and the surface at the middle of the step shows how far the chord
                    // strays.
                    for (const auto& [di, dj] : {std::pair(1, 0), std::pair(0, 1)}) {
                        if (i + di >= grid.numRows() || j + dj >= grid.numColumns()) continue;
                        const JtVec2d next = grid.node(i + di, j + dj).param;
                        EXPECT_GT(next[di ? 0 : 1], uv[di ? 0 : 1]);
                        worst = std::max(worst, fromChord(at(uv), at((uv + next) * .5), at(next)));
                        if (i + 2 * di >= grid.numRows() || j + 2 * dj >= grid.numColumns()) continue;
                        const JtVec2d last = grid.node(i + 2 * di, j + 2 * dj).param;
                        // Rounding can lift the product of two unit vectors just above 1, where
                        // acos gives NaN. std::max would then keep the old value and the turn
                        // would go unnoticed, hence the clamp.
                        sharpest = std::max(
                            sharpest, std::acos(std::clamp(
                                          dot(unit(at(next) - at(uv)), unit(at(last) - at(next))), -1., 1.)));
                    }
                }
            // A tolerance of 0 puts no demand on its measure, so the bound falls back to one that
            // is loose for shapes of this size. Otherwise five percent of leeway is given.
            EXPECT_LT(worst, chordal > 0 ? 1.05 * chordal : 10);
            EXPECT_LT(sharpest, angular > 0 ? 1.05 * angular : pi);
        }
}

TEST(Tessellators, TakeOnlyTheLinesTheyNeed) {
    const float turn = float(2 * pi);
    struct Case {
        const char* name;
        Jt::SharedPtr<Jt::Surface<float>> surface;
        float chordal, angular, length;
        int rows, columns;
    };
    const auto on = [](auto* surface, UVBox<float> range) {
        surface->range = range;
        return Jt::SharedPtr<Jt::Surface<float>>(surface);
    };
    const JtVec3f x(1, 0, 0), z(0, 0, 1), o;
    const auto flat = Jt::make<Jt::NURBSSurface<float>>();
    const float knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 4, 0, 0, 0, 4, 0, 4, 4, 0};
    flat->set(1, 1, 2, 2, knots, knots, points, 3);
    // Rows and columns count grid lines, one more than the steps between them. A chord over the
    // angle h strays by r(1 - cos(h/2)): with radius 10 and 0.1 that allows h = 0.283, a turn
    // takes 23 steps, and 24 lines result. With 4 it allows 1.85, hence 4 steps and 5 lines. On
    // the patch, sides of 4 with edges up to 1.1 need 4 steps as well. The huge cylinder asks for
    // far more than it gets and stops at 4096 steps.
    for (const Case& c :
         {Case{"plane", on(new Jt::Plane<float>(x, z, o), {{0, 0}, {9, 9}}), .1f, .1f, 0, 2, 2},
          Case{"cylinder", on(new Jt::Cylinder<float>(x, z, o, 10), {{0, 0}, {turn, 1}}), .1f, 0, 0, 24, 2},
          Case{"coarse cylinder", on(new Jt::Cylinder<float>(x, z, o, 10), {{0, 0}, {turn, 1}}), 4, 0, 0, 5,
               2},
          Case{"almost flat cylinder", on(new Jt::Cylinder<float>(x, z, o, 1e9f), {{0, 0}, {1e-6f, 1}}), .1f,
               0, 0, 2, 2},
          Case{"huge cylinder", on(new Jt::Cylinder<float>(x, z, o, 1e9f), {{0, 0}, {turn, 1}}), 1e-9f, 0, 0,
               4097, 2},
          Case{"sphere", on(new Jt::Sphere<float>(x, z, o, 1), {{0, -turn / 4}, {turn, turn / 4}}), 0, 0, 0,
               5, 3},
          Case{"half a tube", on(new Jt::Torus<float>(x, z, o, 5, 1), {{0, 0}, {turn, turn / 2}}), 0, 0, 0, 5,
               4},
          Case{"flat patch", flat, .01f, .1f, 0, 2, 2},
          Case{"flat patch with short edges", flat, .01f, .1f, 1.1f, 5, 5}}) {
        SCOPED_TRACE(c.name);
        // A new tessellator for each case, so that no tolerance or grid of the case before carries
        // over.
        JtParaBrepSurfaceTessellator<float> tessellator;
        tessellator.chordalTol = c.chordal;
        tessellator.angularTol = c.angular;
        tessellator.lengthTol = c.length;
        cover(tessellator, c.surface);
        EXPECT_EQ(tessellator.grid.numRows(), c.rows);
        EXPECT_EQ(tessellator.grid.numColumns(), c.columns);
    }
    JtParaBrepSurfaceTessellator<float> tessellator;
    // A box that runs backwards, one that is infinite and one with a NaN. Each must be refused
    // with an exception before any stepping begins to depend on it.
    for (const UVBox<float>& bad :
         {UVBox<float>({2, 0}, {0, 1}), UVBox<float>({0, 0}, {std::numeric_limits<float>::infinity(), 1}),
          UVBox<float>({std::nanf(""), 0}, {1, 1})})
        EXPECT_THROW(cover(tessellator, on(new Jt::Cylinder<float>(x, z, o, 1), bad)), Jt::StdException);
    EXPECT_THROW(flat->initParamGrid(nullptr), Jt::StdException);
}

TEST(Tessellators, CutTheGridToTheBox) {
    JtParaBrepSurfaceTessellator<double> tessellator(hill<double>(false));
    tessellator.chordalTol = .05;
    // The box reaches below the surface, whose v begins at -1, so the grid must start at -1 there.
    // The other three limits lie within the surface and have to be met exactly, though none of
    // them is a knot.
    tessellator.paramBox = UVBox<double>({.3, -5}, {1.2, .5});
    tessellator.surface->initParamGrid(&tessellator);
    const auto& grid = tessellator.grid;
    EXPECT_EQ(grid.node(0, 0).param, JtVec2d(.3, -1));
    EXPECT_EQ(grid.node(grid.numRows() - 1, grid.numColumns() - 1).param, JtVec2d(1.2, .5));
}

TEST(Tessellators, SampleUniformly) {
    JtParaBrepSurfUniTessellator<double> tessellator;
    const auto cylinder = Jt::make<Jt::Cylinder<double>>(JtVec3d(1, 0, 0), JtVec3d(0, 0, 1), JtVec3d(), 10.);
    cylinder->range = UVBox<double>({0, 0}, {pi / 2, 35});
    tessellator.surface = cylinder;
    tessellator.paramBox = cylinder->range;
    tessellator.chordalTol = .1;
    tessellator.tessellate();
    // v runs straight up the cylinder and needs its two ends alone. Once edges are limited to 10,
    // the height of 35 takes 4 steps and therefore 5 values. The quarter turn in u needs 6 steps
    // at a chord of 0.1, so the bound of 5 values leaves some room.
    EXPECT_EQ(tessellator.vValues.size(), 2u);
    EXPECT_GE(tessellator.uValues.size(), 5u);
    EXPECT_EQ(tessellator.points.size(), tessellator.uValues.size() * 2);
    tessellator.lengthTol = 10;
    tessellator.tessellate();
    EXPECT_EQ(tessellator.vValues.size(), 5u);
    for (double unreachable : {0., 1e-14}) { // ends all the same
        tessellator.chordalTol = unreachable;
        tessellator.tessellate();
        EXPECT_LE(tessellator.uValues.size(), 1001u);
    }
}

TEST(Tessellators, SampleCurvesWithinTolerances) {
    std::vector<Named<Jt::XYZCurve<float>>> all = xyzCurves<float>();
    all.push_back({"curve on a surface",
                   new Jt::SPXYZCurve<float>(hill<float>(false),
                                             Jt::make<Jt::UVLine<float>>(JtVec2f(0, -1), JtVec2f(2, 1)))});
    JtParaXYZCurveTessellator<float> tessellator;
    for (const auto& [name, curve] : all)
        for (const auto& [chordal, angular] :
             {std::pair(.1f, 0.f), std::pair(.001f, 0.f), std::pair(0.f, .1f)}) {
            SCOPED_TRACE(name);
            tessellator.curve = curve;
            tessellator.chordalTol = chordal;
            tessellator.angularTol = angular;
            curve->tessellate(&tessellator);
            // std::tie makes references to the lists of the tessellator, so nothing is copied and
            // the names follow what the last call wrote.
            const auto& [points, params] = std::tie(tessellator.points, tessellator.params);
            ASSERT_EQ(points.size(), params.size());
            float range[2];
            curve->getParamRange(range);
            EXPECT_EQ(params.front(), range[0]);
            EXPECT_NEAR(params.back(), range[1], 1e-6);
            for (std::size_t i = 0; i + 1 < params.size(); ++i) {
                EXPECT_LT(params[i], params[i + 1]);
                JtVec3f middle;
                curve->evaluate((params[i] + params[i + 1]) / 2, middle);
                // The distance is worked out in double, because at a tolerance of 0.001 the cross
                // product of float differences would add noise of its own.
                const double sag = fromChord(JtVec3d(points[i]), JtVec3d(middle), JtVec3d(points[i + 1]));
                EXPECT_LT(sag, chordal > 0 ? 1.05 * chordal : 10);
                if (i == 0) continue;
                const float cosine = dot(unit(points[i] - points[i - 1]), unit(points[i + 1] - points[i]));
                EXPECT_GT(cosine, angular > 0 ? std::cos(1.01 * angular) : -1);
            }
        }
}

TEST(Tessellators, KeepRequiredParameters) {
    JtParaXYZCurveTessellator<double> tessellator(wave<double>(false));
    tessellator.chordalTol = .1;
    tessellator.angularTol = .05; // smooths a lot
    // The range is 2 to 5. What lies outside or beside its ends is dropped.
    tessellator.requiredParams = {-1, 2.001, 2.4, 3.123, 3.124, 4.9, 7};
    tessellator.curve->tessellate(&tessellator);
    const auto& params = tessellator.params;
    // The values are looked up by exact equality, so a required parameter must come through
    // unchanged and not merely have a neighbour nearby. The search presumes sorted values, which
    // is checked further down.
    for (double t : {2., 2.4, 3.123, 4.9, 5.})
        EXPECT_TRUE(std::binary_search(params.begin(), params.end(), t)) << t;
    EXPECT_GE(params.front(), 2);
    EXPECT_LE(params.back(), 5);
    EXPECT_TRUE(std::is_sorted(params.begin(), params.end()));
    EXPECT_TRUE(tessellator.requiredParams.empty());
    EXPECT_THROW(JtParaXYZCurveTessellator<double>().reset(), Jt::StdException);
}

TEST(Tessellators, FollowASpringThroughAllItsTurns) {
    constexpr int turns = 60, poles = 8 * turns + 1;
    constexpr float chord = 0.01f; // which takes 70 samples a turn
    const float across[] = {0, 0, 1, 1};
    std::vector<float> knots{0}, points;
    // Quadratic arcs of a quarter turn: knots 0 to 240 twice each, with one more at both ends,
    // make 484 values for 481 poles. Two arcs share the pole where they meet.
    for (int i = 0; i <= 4 * turns; ++i) knots.insert(knots.end(), 2, float(i));
    knots.push_back(4 * turns);
    for (const float rim : {0.f, 1.f})
        for (int i = 0; i < poles; ++i) {
            // Odd poles are the corners between quarter arcs. Such a corner lies at 10 / cos 45°,
            // and its weight is cos 45°, so the weighted x and y are simply 10 times cosine and
            // sine. The height has no such factor and must be multiplied by the weight.
            const double angle = i * pi / 4, weight = i % 2 ? std::sqrt(0.5) : 1;
            for (const double value :
                 {10 * std::cos(angle), 10 * std::sin(angle), (0.2 * i + rim) * weight, weight})
                points.push_back(float(value));
        }
    const auto curve = Jt::make<Jt::NURBSXYZCurve<float>>();
    // The curve reads the first 481 poles of the list, which are the lower rim of the surface.
    // That is why the u values of the grid can be checked on the curve below.
    curve->set(2, poles, knots.data(), points.data(), 4);
    const auto surface = Jt::make<Jt::NURBSSurface<float>>();
    surface->set(2, 1, poles, 2, knots.data(), across, points.data(), 4);

    JtParaXYZCurveTessellator<float> alongCurve(curve);
    JtParaBrepSurfaceTessellator<float> overSurface;
    alongCurve.chordalTol = overSurface.chordalTol = chord;
    curve->tessellate(&alongCurve);
    cover(overSurface, Jt::SharedPtr<Jt::Surface<float>>(surface));
    std::vector<float> lines;
    for (int i = 0; i < overSurface.grid.numRows(); ++i)
        lines.push_back(overSurface.grid.node(i, 0).param[0]);
    for (const std::vector<float>& params :
         {std::vector(alongCurve.params.begin(), alongCurve.params.end()), lines}) {
        double worst = 0;
        for (std::size_t i = 1; i < params.size(); ++i) {
            JtVec3f from, middle, to;
            curve->evaluate(params[i - 1], from);
            curve->evaluate((params[i - 1] + params[i]) / 2, middle);
            curve->evaluate(params[i], to);
            worst = std::max(worst, fromChord(JtVec3d(from), JtVec3d(middle), JtVec3d(to)));
        }
        EXPECT_LT(worst, 1.05 * chord);
        EXPECT_LT(params.size(), 200u * turns);
    }
    // Coordinates near 10 lie about 1e-6 apart in float, so a chord of 1e-7 can't be reached by
    // splitting. The number of samples must stay bounded all the same.
    alongCurve.chordalTol = 1e-7f; // where rounding makes every place rough
    curve->tessellate(&alongCurve);
    EXPECT_LT(alongCurve.params.size(), 3000u);
}

TEST(Tessellators, EndAtCornersWhereParametersCantBeSplit) {
    // So far from 0, neighbouring floats lie 8 apart.
    const float knots[] = {1e8f, 1e8f, 1e8f + 8, 1e8f + 24, 1e8f + 24}, across[] = {0, 0, 1, 1};
    const float points[] = {0, 0, 0, 9, 0, 0, 9, 9, 0, 0, 0, 9, 9, 0, 9, 9, 9, 9};
    const auto curve = Jt::make<Jt::NURBSXYZCurve<float>>();
    curve->set(1, 3, knots, points, 3);
    const auto surface = Jt::make<Jt::NURBSSurface<float>>();
    surface->set(1, 1, 3, 2, knots, across, points, 3);
    JtParaXYZCurveTessellator<float> alongCurve(curve);
    JtParaBrepSurfaceTessellator<float> overSurface(surface);
    alongCurve.angularTol = overSurface.angularTol = .1f;
    alongCurve.lengthTol = overSurface.lengthTol = .1f;
    curve->tessellate(&alongCurve);
    surface->initParamGrid(&overSurface);
    EXPECT_LE(alongCurve.params.size(), 10u);
    EXPECT_LE(overSurface.grid.numRows(), 10);
}

TEST(Tessellators, PutLinesIntoAGrid) {
    MeshGrid<PVVertex<float>> grid;
    const auto line = [](int n, float u) {
        std::vector<PVVertex<float>> vertices(n);
        for (int i = 0; i < n; ++i) vertices[i].param = {u, float(i)};
        return vertices;
    };
    grid.init(3, 4);
    for (int i = 0; i < 3; ++i) grid.replaceLine(line(4, float(i)), i, 0);
    EXPECT_TRUE(grid.insertLine(line(4, .5f), 1, 0));
    // The grid has four rows by now, so a column takes four nodes. Twenty columns go in at index
    // 2: the old columns 0 and 1 stay, the old 3 moves to 23, and column 5 is one of the new ones,
    // with its u of 9.
    for (int times = 0; times < 20; ++times)
        EXPECT_TRUE(grid.insertLine(line(4, 9), 2, 1)); // outgrows the storage
    EXPECT_EQ(grid.numColumns(), 24);
    const float us[] = {0, .5f, 1, 2};
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(grid.node(i, 0).param, JtVec2f(us[i], 0));
        EXPECT_EQ(grid.node(i, 23).param, JtVec2f(us[i], 3));
        EXPECT_EQ(grid.node(i, 5).param[0], 9);
    }
    // A row needs 24 nodes here. The refused line must leave the grid as it was, and the error
    // state is cleared so that it doesn't outlast the test.
    EXPECT_FALSE(grid.insertLine(line(3, 0), 0, 0));
    EXPECT_EQ(grid.numRows(), 4);
    JtErrorState::clearError();
}

TEST(Tessellators, LayStripsOverKeptCells) {
    MeshGrid<PVVertex<float>> grid;
    JtParaTessCntxThread context;
    grid.init(3, 5);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 5; ++j) grid.node(i, j).position = {float(i), float(j), 0};
    grid.resetCells();
    grid.inside(0, 2) = false;
    for (bool reversed : {false, true}) {
        context.currentFaceReversed = reversed;
        context.output.clear();
        grid.buildStrips(context);
        const PVStrips& out = context.output;
        // The upper row of cells breaks at the cell that was taken out: two cells need 6 indices,
        // one needs 4, and the four cells of the other row need 10. That makes 14 triangles of
        // half a unit each, an area of 7.
        EXPECT_EQ(out.ends, (std::vector<std::uint32_t>{0, 6, 10, 20}));
        double area = 0;
        for (int s = 0; s < out.numStrips(); ++s)
            for (std::uint32_t i = out.ends[s]; i + 2 < out.ends[s + 1]; ++i) {
                const JtVec3f a = out.positions[out.indices[i]], b = out.positions[out.indices[i + 1]],
                              c = out.positions[out.indices[i + 2]];
                // Every second triangle of a strip turns the other way, so the sign is flipped
                // back for those. A reversed face must turn the whole strip over.
                const float twice = cross(b - a, c - a)[2] * ((i - out.ends[s]) % 2 ? -1 : 1);
                EXPECT_EQ(twice, reversed ? -1 : 1);
                area += twice / 2;
            }
        EXPECT_EQ(area, reversed ? -7 : 7);
    }
}

TEST(Tessellators, FollowABendHoweverTheLinesOfTheGridAreSlanted) {
    JtParaTessCntxThread context;
    for (const auto& [rows, columns] : {std::pair(9, 5), {5, 9}})
        for (const bool reversed : {false, true}) {
            MeshGrid<PVVertex<float>> grid;
            grid.init(rows, columns);
            for (int i = 0; i < rows; ++i)
                for (int j = 0; j < columns; ++j) { // around a tube, there and back
                    // The angle grows with the row and with the distance from column 2, so lines
                    // of constant angle cross the cells along one diagonal before that column and
                    // along the other after it. A cell spans 0.3 around and 0.1 up, an area of
                    // about 0.03.
                    const float angle = 0.3f * float(i + std::abs(j - 2));
                    PVVertex<float>& node = grid.node(i, j);
                    node.normal = {std::cos(angle), std::sin(angle), 0};
                    node.position = node.normal + JtVec3f(0, 0, 0.1f * float(j));
                    if (reversed) node.normal = -node.normal;
                }
            grid.resetCells();
            context.currentFaceReversed = reversed;
            context.output.clear();
            grid.buildStrips(context);
            const PVStrips& out = context.output;
            const int cells = (rows - 1) * (columns - 1);
            EXPECT_LT(out.numStrips(), cells);
            double area = 0;
            int triangles = 0;
            for (int s = 0; s < out.numStrips(); ++s)
                for (std::uint32_t i = out.ends[s]; i + 2 < out.ends[s + 1]; ++i, ++triangles) {
                    // Swapping the first two corners of the odd triangles gives all of them the
                    // turning sense of the first in the strip.
                    const std::uint32_t odd = (i - out.ends[s]) % 2, *t = &out.indices[i];
                    const JtVec3f a = out.positions[t[odd]], b = out.positions[t[1 - odd]],
                                  c = out.positions[t[2]], across = cross(b - a, c - a);
                    EXPECT_GT(dot(across, out.normals[t[0]]), 0);
                    area += length(across) / 2;
                }
            EXPECT_EQ(triangles, 2 * cells);
            EXPECT_NEAR(area / (0.03 * cells), 1, 0.03);
        }
}

TEST(Tessellators, TidyUpARegionFullOfNeedles) {
    Jt::Sphere<float> ball({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 10);
    ball.range = {{0, 0}, {1, 1}};
    Jt::NURBSSurface<float> sheet; // both directions run along its bend
    const float knots[] = {0, 0, 0, 1, 1, 1};
    std::vector<float> points;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            // Control values of the square of s = 5u + 20v, while x is s itself, so z = -x²/20
            // holds all over the sheet. For i = j = 2: 25 + 200 + 400 = 625, the square of 25.
            const int squared = 25 * (i == 2) + 50 * i * j + 400 * (j == 2);
            points.insert(points.end(), {2.5f * float(i + 4 * j), 1.5f * float(j), float(-squared) / 20});
        }
    sheet.set(2, 2, 3, 3, knots, knots, points.data(), 3);
    const struct {
        const Jt::Surface<float>& surface;
        double hole, area;
        std::size_t mostIndices;
    } cases[] = {{ball, .45, 12.37, 12000}, {sheet, .25, 14.54, 8000}};
    for (const auto& [surface, radius, trueArea, mostIndices] : cases) {
        JtParaTessCntxThread context;
        JtParaLaceEngine::Region ring;
        for (const bool hole : {false, true}) {
            ring.push_back(context.acquirePVPolygon<float>(hole));
            for (const JtVec2f& uv : regions::circle<float>(.5, .5, hole ? radius : .5, 1500, hole, hole)) {
                PVVertex<float> v;
                v.param = uv;
                surface.evaluateTangentsNormal(uv, v.position, v.derivU, v.derivV, v.normal);
                v.sourceRef = PVSourceRef::onLoop(0, false, 0, 0);
                ring.back()->addVertex(v);
            }
        }
        // The ring is laced with a chord so fine that no diagonal meets it, which makes the engine
        // fall back to sweeping. The strips are then refined with the coarser chord, and the area
        // shows whether tidying has kept the ring whole.
        const JtBrepTessParams none(0, 1e-7f), some(0, 0.01f);
        const Jt::UVBox<float> range = surface.paramRange();
        const quill::Creases creases(surface, range);
        const JtParaLaceEngine engine(surface, range, creases, none);
        ASSERT_EQ(engine.lace(ring, context), JtParaLaceEngine::Swept); // none of its diagonals is good
        std::vector<quill::BorderChord> coarse;
        EXPECT_EQ(quill::refineStrips(context.output, surface, range, creases, some, context,
                                      quill::StripsKind::Untidy, coarse),
                  0);
        const PVStrips& out = context.output;
        double area = 0;
        for (std::size_t s = 1; s < out.ends.size(); ++s)
            for (std::uint32_t i = out.ends[s - 1]; i + 2 < out.ends[s]; ++i) {
                const auto at = [&](std::uint32_t k) { return JtVec3d(out.positions[out.indices[i + k]]); };
                area += length(cross(at(1) - at(0), at(2) - at(0))) / 2;
            }
        EXPECT_NEAR(area, trueArea, 0.02);
        EXPECT_LT(out.indices.size(), mostIndices);
    }
}

TEST(Tessellators, FaceTrianglesOfAConeTheRightWayUpToItsTip) {
    struct Case {
        const char* name;
        float height;
        std::vector<JtVec2f> places; // in the unit square, with the tip above
        std::vector<std::uint32_t> triangles;
    };
    const Case cases[] = {
        {"an edge to the tip that leans over a point",
         25,
         {{.8822f, .006f}, {.9f, 0}, {.9f, 1}, {.8836f, 1}, {.88257f, .294f}},
         {0, 3, 4, 0, 2, 3, 0, 1, 2}},
        {"a long edge that runs along an arc, close to another",
         3.7f,
         {{.6515f, 0}, {.6556f, 0}, {.66f, 0}, {.7069f, .1012f}, {.65f, .1f}},
         {0, 1, 3, 1, 2, 3, 0, 3, 4}},
        {"an edge to a sample of the tip on the other side", 1000, {{.1f, 0}, {.2f, 0}, {.6f, 1}}, {0, 1, 2}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The angle is chosen so that the radius of 100 shrinks to nothing at the given height. v
        // = 1 in the unit square is therefore the tip.
        Jt::Cone<float> cone({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 100, -std::atan(100 / c.height));
        cone.range = {{0, 0}, {6.28f, c.height}};
        JtParaTessCntxThread context;
        PVStrips& strips = context.output;
        strips.resizeVertices(c.places.size());
        for (std::size_t i = 0; i < c.places.size(); ++i) {
            PVVertex<float> vertex;
            vertex.param = c.places[i];
            cone.evaluateTangentsNormal({6.28f * vertex.param[0], c.height * vertex.param[1]},
                                        vertex.position, vertex.derivU, vertex.derivV, vertex.normal);
            // The position is set to the exact tip, while the normal stays the one at the sample's
            // own angle. Samples of the tip share a place but not a normal.
            if (vertex.param[1] == 1) vertex.position = {0, 0, c.height};
            vertex.sourceRef = PVSourceRef::onLoop(std::uint32_t(i), false, 0, 0);
            strips.setVertex(i, vertex);
        }
        strips.indices = c.triangles;
        for (std::size_t i = 3; i <= c.triangles.size(); i += 3) strips.ends.push_back(std::uint32_t(i));
        JtBrepTessParams params;
        params.setChordalTol(0.01f);
        std::vector<quill::BorderChord> coarse;
        quill::refineStrips(strips, cone, cone.range, quill::Creases(cone, cone.range), params, context,
                            quill::StripsKind::Laced, coarse);
        for (std::size_t s = 1; s < strips.ends.size(); ++s)
            for (std::uint32_t i = strips.ends[s - 1]; i + 2 < strips.ends[s]; ++i) {
                const std::uint32_t* const t = &strips.indices[i];
                const JtVec3f ab = strips.positions[t[1]] - strips.positions[t[0]],
                              ac = strips.positions[t[2]] - strips.positions[t[0]];
                const JtVec3f across = cross(ab, ac) * ((i - strips.ends[s - 1]) % 2 ? -1.f : 1.f);
                // The cross product divided by a side is the height over it. Below a thousandth
                // the direction of the triangle is mere rounding and says nothing.
                if (length(across) <= 0.001f * std::max(length(ab), length(ac))) continue; // a needle
                for (int k = 0; k < 3; ++k) EXPECT_GT(dot(across, strips.normals[t[k]]), 0);
            }
    }
}

TEST(Tessellators, TakeNoPoleForACreaseThoughRoundingScattersIt) {
    for (const float bend : {0.f, 1.f}) { // of the side across from the pole
        std::vector<float> points;
        for (int i = 0; i < 5; ++i)
            points.insert(points.end(), {50 + float(i), 70 + bend * float(i % 4 == 2), 20});
        // The second row is a pole: five points in one place, but with every other one moved by
        // about one float step. The double knot allows a crease at u = 1. With bend 1 the first
        // row really has a corner there, with bend 0 it is straight, and then the scatter at the
        // pole must not count as one.
        for (int i = 0; i < 5; ++i) points.insert(points.end(), {52, 75 + 8e-6f * float(i % 2), 20});
        const float across[] = {0, 0, 0, 1, 1, 2, 2, 2}, along[] = {0, 0, 1, 1};
        Jt::NURBSSurface<float> fan;
        fan.set(2, 1, 5, 2, across, along, points.data(), 3);
        EXPECT_EQ(quill::Creases(fan, fan.paramRange()).crossing({0, 0}, {1, .9f}).has_value(), bend > 0);
    }
}

} // namespace
