#include "Shapes.h"

#include <quill/JtBrep/geometry/KnotRemoval.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>

#include <gtest/gtest.h>

namespace {

using namespace shapes;
using Jt::UVBox;

template <int n>
void expectNear(const JtFixedVec<double, n>& a, const JtFixedVec<double, n>& b, double tolerance) {
    EXPECT_LE(length(a - b), tolerance) << a[0] << " " << a[1] << " against " << b[0] << " " << b[1];
}

std::vector<JtVec2d> samples(const UVBox<double>& range) {
    std::vector<JtVec2d> all;
    for (double s : {0., .01, .3, .5, .83, 1.})
        for (double t : {0., .2, .5, .77, 1.})
            all.push_back(range.clamp({range.min[0] + s * range.width(), range.min[1] + t * range.height()}));
    return all;
}

JtVec3d at(const Jt::Surface<double>& surface, const JtVec2d& uv) {
    JtVec3d p;
    surface.evaluate(uv, p);
    return p;
}
template <int n> JtFixedVec<double, n> at(const Jt::Curve<double, n>& curve, double t) {
    JtFixedVec<double, n> p;
    curve.evaluate(t, p);
    return p;
}

TEST(Surfaces, HaveDerivativesThatFitTheirPoints) {
    for (const auto& [name, surface] : surfaces<double>()) {
        SCOPED_TRACE(name);
        const UVBox<double> range = surface->paramRange();
        const double h = 1e-4;
        for (JtVec2d uv : samples(range)) {
            for (int i = 0; i < 2; ++i) uv[i] = std::clamp(uv[i], range.min[i] + h, range.max[i] - h);
            if (std::abs(uv[0] - 1) < 2 * h) continue; // a knot, where the curvature jumps
            Jt::SurfaceDerivs<double> d;
            surface->evaluateDerivatives(uv, d);
            const JtVec2d u(h, 0), v(0, h);
            const auto p = [&](const JtVec2d& q) { return at(*surface, q); };
            expectNear(d.point, p(uv), 1e-12);
            expectNear(d.du, (p(uv + u) - p(uv - u)) * (1 / (2 * h)), 1e-5);
            expectNear(d.dv, (p(uv + v) - p(uv - v)) * (1 / (2 * h)), 1e-5);
            expectNear(d.duu, (p(uv + u) - 2. * p(uv) + p(uv - u)) * (1 / (h * h)), 1e-4);
            expectNear(d.dvv, (p(uv + v) - 2. * p(uv) + p(uv - v)) * (1 / (h * h)), 1e-4);
            expectNear(d.duv,
                       (p(uv + u + v) - p(uv + u - v) - p(uv - u + v) + p(uv - u - v)) * (1 / (4 * h * h)),
                       1e-4);

            JtVec3d q, du, dv, normal, same;
            surface->evaluateTangentsNormal(uv, q, du, dv, normal);
            surface->evaluateNormal(uv, q, same);
            expectNear(du, d.du, 1e-12);
            expectNear(dv, d.dv, 1e-12);
            expectNear(normal, unit(cross(du, dv)), 1e-12);
            expectNear(same, normal, 1e-12);
        }
    }
}

TEST(Surfaces, FindTheParametersOfTheirPoints) {
    for (const auto& [name, surface] : surfaces<double>()) {
        SCOPED_TRACE(name);
        for (const JtVec2d& uv : samples(surface->paramRange())) {
            const JtVec3d p = at(*surface, uv);
            JtVec2d found = uv + JtVec2d(.1, .1);
            double squared = -1, distance = -1;
            surface->closestParameter(p, found, squared);
            expectNear(found, uv, 1e-4);
            EXPECT_NEAR(squared, 0, 1e-8);
            surface->distance(p, distance);
            EXPECT_NEAR(distance, 0, 1e-4);
        }
    }
}

TEST(Surfaces, FindThePointsOfALeaningTubeAllAround) {
    const JtVec3d x(1, 0, 0), z(0, 0, 1), slope = unit(JtVec3d(0.1, 3, 1));
    const auto circle = Jt::make<Jt::XYZCircle<double>>(x, z, JtVec3d(4, 0, 0), 1.0, 0.0, 2 * pi);
    for (const Jt::SharedPtr<Jt::Surface<double>>& tube :
         {Jt::SharedPtr<Jt::Surface<double>>(new Jt::SweptSurface<double>(circle, slope, 3)),
          Jt::SharedPtr<Jt::Surface<double>>(new Jt::SpunSurface<double>(circle, {}, {0, 1, 0}, 6))})
        for (const JtVec2d& uv : samples(tube->paramRange())) {
            double distance = -1;
            tube->distance(at(*tube, uv), distance);
            EXPECT_NEAR(distance, 0, 1e-6) << uv[0] << " " << uv[1];
        }
}

TEST(Surfaces, FindParametersNearTheTopAsExactlyAsElsewhere) {
    const Jt::Sphere<float> sphere({1, 0, 0}, {0, 0, 1}, {}, 3);
    const Jt::Torus<float> torus({1, 0, 0}, {0, 0, 1}, {}, 5, 2);
    for (float v : {.3f, 1.5f, 1.57f, -1.569f})
        for (const Jt::Surface<float>* surface : {static_cast<const Jt::Surface<float>*>(&sphere),
                                                  static_cast<const Jt::Surface<float>*>(&torus)}) {
            JtVec3f p, normal;
            JtVec2f uv;
            surface->evaluateNormal({.5f, v}, p, normal);
            for (float off : {0.f, .5f}) { // also for points beside the surface
                surface->invert(p + off * normal, uv);
                EXPECT_NEAR(uv[1], v, 1e-6);
            }
        }
}

TEST(Surfaces, LieInTheirBoxes) {
    for (const auto& [name, surface] : surfaces<double>()) {
        SCOPED_TRACE(name);
        const JtBox3d box = surface->box();
        JtBox3d reached;
        JtVec3d low, high;
        surface->getNormalBox(low, high);
        for (const JtVec2d& uv : samples(surface->paramRange())) reached.extend(at(*surface, uv));
        const double slack = .02 * box.diagonal(); // two kinds bound samples only
        for (int k = 0; k < 3; ++k) {
            EXPECT_GE(reached.min[k], box.min[k] - slack);
            EXPECT_LE(reached.max[k], box.max[k] + slack);
            EXPECT_LE(low[k], high[k]);
        }
    }
    // A cylinder's box is as small as can be, also for a range below 0.
    Jt::Cylinder<double> half({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 2);
    half.range = UVBox<double>({-pi, 0}, {0, 5});
    expectNear(half.box().min, {-2, -2, 0}, 1e-12);
    expectNear(half.box().max, {2, 0, 5}, 1e-12);
    Jt::Torus<double> lying({0, 0, 1}, {1, 0, 0}, {0, 0, 0}, 4, 1);
    expectNear(lying.box().max, {1, 5, 5}, 1e-12);
}

TEST(Surfaces, EvaluateGridsLikePoints) {
    for (const auto& [name, surface] : surfaces<float>()) {
        SCOPED_TRACE(name);
        const UVBox<float> range = surface->paramRange();
        JtVec<float> us, vs, none;
        for (int i = 0; i <= 40; ++i)
            us.push_back(range.clamp({range.min[0] + range.width() * i / 40, 0})[0]);
        for (int i = 0; i <= 70; ++i)
            vs.push_back(range.clamp({0, range.min[1] + range.height() * i / 70})[1]);
        JtVec<JtVec3f> points;
        surface->evaluateGrid(us, vs, points);
        ASSERT_EQ(points.size(), us.size() * vs.size());
        for (std::size_t i = 0; i < us.size(); ++i)
            for (std::size_t j = 0; j < vs.size(); ++j) {
                JtVec3f p;
                surface->evaluate({us[i], vs[j]}, p);
                ASSERT_LE(length(p - points[i * vs.size() + j]), 1e-5f);
            }
        if (!surface->isA(Jt::SweptSurface<float>::classTypeID())) {
            EXPECT_THROW(surface->evaluateGrid(us, none, points), Jt::StdException);
        }
    }
}

TEST(Surfaces, MoveAndScaleWithTheirParameters) {
    const std::map<std::string, JtVec2d> growth{{"plane", {2, 2}},
                                                {"cylinder", {1, 2}},
                                                {"widening cone", {1, 2}},
                                                {"narrowing cone", {1, 2}},
                                                {"swept surface", {1, 2}}};
    for (const auto& [name, surface] : surfaces<double>()) {
        SCOPED_TRACE(name);
        const Jt::SharedPtr<Jt::Surface<double>> moved = surface.clone();
        EXPECT_TRUE(moved->isEqual(surface, 1e-12));
        moved->translateAndScale({1, 2, 3}, 2);
        EXPECT_FALSE(moved->isEqual(surface, 1e-6));
        EXPECT_FALSE(surface->isEqual({}, 1));
        const auto factors = growth.contains(name) ? growth.at(name) : JtVec2d(1, 1);
        for (const JtVec2d& uv : samples(surface->paramRange()))
            expectNear(at(*moved, {uv[0] * factors[0], uv[1] * factors[1]}),
                       (at(*surface, uv) + JtVec3d(1, 2, 3)) * 2., 1e-11);
        for (const auto& [otherName, other] : surfaces<double>())
            EXPECT_EQ(surface->isEqual(other, 1e-9), name == otherName);
    }
}

TEST(Surfaces, KeepTheirPlaceWhenTheirParametersAreRebased) {
    std::vector<Named<Jt::Surface<double>>> all = surfaces<double>();
    auto* apex = new Jt::Cone<double>({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 0, .5);
    all.push_back(ranged<double>("cone from its apex", apex, UVBox<double>({1, 0}, {2, 3})));
    for (const auto& [name, surface] : all) {
        const auto analytic = Jt::as<Jt::AnalyticSurface<double>>(surface.clone());
        if (!analytic) continue;
        SCOPED_TRACE(name);
        Jt::UVReparam<double> map;
        analytic->rebaseParameters(map);
        EXPECT_EQ(analytic->range.min[0], 0);
        for (const JtVec2d& uv : samples(surface->paramRange()))
            expectNear(at(*analytic, uv + map.offset), at(*surface, uv), 1e-12);
    }
}

TEST(Surfaces, FollowATrimmingCurveToTheRightPlace) {
    // The hill's point is asked for with a poor guess, but the curve is known to pass through it.
    const auto surface = hill<double>(true);
    const Jt::UVLine<double> line({.2, -.9}, {1.9, .8});
    for (double t : {0., .5, 1.1, 2.}) {
        for (double guess : {.1, 1., 2.3}) {
            const JtVec2d uv = at<2>(line, t);
            JtVec2d found;
            double squared, s = guess;
            surface->closestParameter(at(*surface, uv), found, squared, &s, &line);
            expectNear(found, uv, 2e-3);
        }
    }
    // Angles answer the turn that the hint lies in.
    Jt::Torus<double> torus({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 5, 2);
    JtVec2d uv(6.2, 3);
    double squared;
    torus.closestParameter(at(torus, {.05, -3}), uv, squared);
    expectNear(uv, {.05 + 2 * pi, -3 + 2 * pi}, 1e-12);
}

TEST(Surfaces, HaveNormalsAtPolesAndApexes) {
    Jt::Sphere<float> sphere({1, 0, 0}, {0, 0, 1}, {1, 2, 3}, 2);
    Jt::Cone<float> cone({1, 0, 0}, {0, 0, 1}, {0, 0, 0}, 0, float(pi / 4));
    const auto pinched = Jt::make<Jt::NURBSSurface<float>>();
    const float knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 1, 0};
    pinched->set(1, 1, 2, 2, knots, knots, points, 3);
    JtVec3f p, du, dv, normal;
    sphere.evaluateTangentsNormal({1, float(pi / 2)}, p, du, dv, normal);
    EXPECT_EQ(p, JtVec3f(1, 2, 5));
    EXPECT_EQ(du, JtVec3f());
    EXPECT_EQ(normal, JtVec3f(0, 0, 1));
    cone.evaluateTangentsNormal({0, 0}, p, du, dv, normal);
    EXPECT_NEAR(dot(normal, unit(JtVec3f(1, 0, -1))), 1, 1e-6);
    pinched->evaluateTangentsNormal({.5f, 0}, p, du, dv, normal);
    EXPECT_NEAR(std::abs(normal[2]), 1, 1e-6);
}

TEST(Surfaces, HaveSoundNormalsAtPolesOfAnySize) {
    const double half = std::sqrt(0.5);
    for (const double radius : {1e-4, 1., 1e4}) {
        std::vector<double> points; // an eighth of a sphere
        for (const auto& [out, up, weight] : {std::array{1., 0., 1.}, {1., 1., half}, {0., 1., 1.}})
            for (const auto& [x, y, w] : {std::array{1., 0., 1.}, {1., 1., half}, {0., 1., 1.}})
                for (const double value : {x * out * radius, y * out * radius, up * radius, 1.})
                    points.push_back(value * w * weight);
        const double knots[] = {0, 0, 0, 1, 1, 1};
        Jt::NURBSSurface<double> dome;
        dome.set(2, 2, 3, 3, knots, knots, points.data(), 4);
        for (const double v : {0., 0.5, 1.}) {
            JtVec3d p, du, dv, normal;
            dome.evaluateTangentsNormal({0.2, v}, p, du, dv, normal);
            expectNear(normal, unit(p), 2e-3);
        }
    }
}

TEST(Surfaces, FindTheNearestPlaceBeyondASlantedBorder) {
    const double knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 10, 0, 0, 20, 10, 0, 30, 10, 0};
    Jt::NURBSSurface<double> slanted;
    slanted.set(1, 1, 2, 2, knots, knots, points, 3);
    const struct {
        JtVec3d point;
        JtVec2d nearest;
    } cases[] = {{{6, -3, 1}, {0.6, 0}}, {{9.99, -0.01, 0}, {0.999, 0}}, {{24, 14, 0}, {0.4, 1}},
                 {{21, 3, 0}, {1, 0.5}}, {{3, 4, 0}, {0, 0.2}},          {{-3, -1, 0}, {0, 0}},
                 {{35, 12, 0}, {1, 1}},  {{16, 5, 2}, {0.6, 0.5}}};
    for (const auto& [point, nearest] : cases) {
        JtVec2d uv;
        slanted.invert(point, uv);
        EXPECT_NEAR(length(uv - nearest), 0, 1e-6) << point[0] << ' ' << point[1];
    }
}

TEST(Surfaces, FindTheirPointsHoweverNarrowTheirParametersLie) {
    for (const double width : {1e-7, 1e-4, 1., 1e7}) {
        SCOPED_TRACE(width);
        const double knots[] = {0, 0, 0, 0, width / 2, width, width, width, width};
        std::vector<double> points;
        for (int j = 0; j < 5; ++j)
            for (int i = 0; i < 5; ++i) points.insert(points.end(), {5. * i, 5. * j, (i + 2 * j) % 3 - 1.});
        const auto wavy = Jt::make<Jt::NURBSSurface<double>>();
        wavy->set(3, 3, 5, 5, knots, knots, points.data(), 3);
        const double ends[] = {0, 0, width, width};
        Jt::NURBSUVCurve<double> diagonal;
        diagonal.set(1, 2, std::array{0., 0., width, width}.data(), ends, 2);
        for (const double share : {0.07, 0.41, 0.83}) {
            const JtVec3d onDiagonal = at(*wavy, {share * width, share * width});
            JtVec2d uv;
            double t = (share + 0.05) * width, squared = -1, distance = -1;
            wavy->closestParameter(onDiagonal, uv, squared, &t, &diagonal);
            EXPECT_NEAR(t / width, share, 1e-3);
            wavy->distance(at(*wavy, {share * width, 0.3 * width}), distance);
            EXPECT_NEAR(distance, 0, 1e-6);
        }
    }
}

TEST(Surfaces, EndASearchWhereTangentsAreParallel) {
    const auto pinched = Jt::make<Jt::NURBSSurface<double>>();
    const double knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 1, 0};
    pinched->set(1, 1, 2, 2, knots, knots, points, 3);
    JtVec2d uv;
    pinched->invert({-1, -1, 0}, uv);
    EXPECT_TRUE(std::isfinite(uv[0]) && std::isfinite(uv[1]));
}

template <int n, class C> void expectCurveDerivatives(const C& curve) {
    double range[2];
    curve.getParamRange(range);
    const double h = 1e-4;
    for (double s : {.01, .2, .37, .6, .99}) {
        const double t = range[0] + s * (range[1] - range[0]);
        Jt::CurveDerivs<double, n> d;
        curve.evaluateDerivatives(t, d);
        expectNear(d.point, at<n>(curve, t), 1e-12);
        expectNear(d.first, (at<n>(curve, t + h) - at<n>(curve, t - h)) * (1 / (2 * h)), 1e-5);
        expectNear(d.second,
                   (at<n>(curve, t + h) - 2. * at<n>(curve, t) + at<n>(curve, t - h)) * (1 / (h * h)), 1e-4);
    }
    JtFixedVec<double, n> low, high;
    curve.getBBox(low, high);
    for (double s = 0; s <= 1; s += .125)
        for (int i = 0; i < n; ++i) {
            const double x = at<n>(curve, range[0] + s * (range[1] - range[0]))[i];
            EXPECT_TRUE(x >= low[i] - 1e-9 && x <= high[i] + 1e-9);
        }
}

template <class S> std::string printed(const S& shape) {
    char* text = nullptr;
    std::size_t size = 0;
    std::FILE* out = open_memstream(&text, &size);
    shape.print(out);
    std::fclose(out);
    const std::string copy(text, size);
    std::free(text);
    return copy;
}

TEST(Surfaces, DescribeThemselves) {
    const JtVec3d x(1, 0, 0), z(0, 0, 1), at(1, 2, 3);
    const std::string frame = "location: 1.000000 2.000000 3.000000\naxis: 0.000000 0.000000 1.000000\n"
                              "refDir: 1.000000 0.000000 0.000000\n";
    const std::string unset = "parameter: u=(-1.000000 -1.000000) v=(-1.000000 -1.000000)\n";
    EXPECT_EQ(printed(Jt::Plane<double>(x, z, at)), unset + "----Plane----" + frame + "\n");
    EXPECT_EQ(printed(Jt::Cone<double>(x, z, at, 4, .5)),
              unset + "----Cone----" + frame + "radius: 4.000000\nangle: 0.500000\n\n");
    EXPECT_EQ(printed(Jt::Torus<double>(x, z, at, 4, 2)),
              unset + "----Torus----" + frame + "major radius: 4.000000\nminor radius: 2.000000\n\n");
    const std::string line =
        "parameter: (0.000000 2.000000)\n----Line----\nlocation: 0.000000 0.000000 0.000000\n"
        "dir: 1.000000 0.000000 0.000000\n";
    const auto profile = Jt::make<Jt::XYZLine<double>>(JtVec3d(), JtVec3d(2, 0, 0));
    EXPECT_EQ(printed(Jt::SweptSurface<double>(profile, z, 5)),
              "----Swept----" + line +
                  "path dir: (0.0000000000 0.0000000000 1.0000000000) path extent=5.0000000000\n");
    EXPECT_EQ(
        printed(Jt::SpunSurface<double>(profile, at, z, 3)),
        "parameter: u=(0.0000000000 2.0000000000) v=(0.0000000000 3.0000000000)\n----Spun----" + line +
            "origin: (1.0000000000 2.0000000000 3.0000000000)axis: (0.0000000000 0.0000000000 1.0000000000)");
    Jt::NURBSSurface<double> patch;
    const double knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0};
    patch.set(1, 1, 2, 2, knots, knots, points, 3);
    const std::string o = "0.0000000000", i = "1.0000000000", k = o + " " + o + " " + i + " " + i + " \n";
    EXPECT_EQ(printed(patch), "\n=============== Nurbs =============\n"
                              "degree = (1, 1), n_vertices = (2, 2), vertex_dim = 3 \nKnu = " +
                                  k + "Knv = " + k + "======vertex matrix (Jt convention) ==========\n\n(" +
                                  o + "\t" + o + "\t" + o + "\t)(" + i + "\t" + o + "\t" + o + "\t)\n(" + o +
                                  "\t" + i + "\t" + o + "\t)(" + i + "\t" + i + "\t" + o + "\t)\n");
}

TEST(Curves, DescribeThemselves) {
    EXPECT_EQ(printed(Jt::XYZEllipse<double>({1, 0, 0}, {0, 0, 1}, {1, 2, 3}, 4, 2, 0, 1)),
              "parameter: (0.000000 1.000000)\n----Ellipse----\nlocation: 1.000000 2.000000 3.000000\n"
              "axis: 0.000000 0.000000 1.000000\nrefDir: 1.000000 0.000000 0.000000\nmajRadius: 4.000000\n"
              "minRadius: 2.000000\n");
    EXPECT_EQ(printed(Jt::UVCircle<double>({1, 2}, {0, 1}, 3, true, 0, 1)),
              "parameter: (0.000000 1.000000)\n----Circle----\ncenter: 1.000000 2.000000\nrefDir: 0.000000 "
              "1.000000\n"
              "radius: 3.000000\nwinding: 1\n\n");
    Jt::NURBSUVCurve<double> curve;
    const double knots[] = {0, 0, 1, 1}, points[] = {0, 0, 1, 0};
    curve.set(1, 2, knots, points, 2);
    EXPECT_EQ(printed(curve),
              "\n=============== Nurbs =============\n"
              "degree = 1, n_vertices = 2, vertex_dim = 2 \n"
              "Kn = 0.0000000000 0.0000000000 1.0000000000 1.0000000000 \n======vertex array =========\n"
              "(0.0000000000 0.0000000000 )(1.0000000000 0.0000000000 )\n");
}

TEST(Curves, HaveDerivativesThatFitTheirPoints) {
    for (const auto& [name, curve] : xyzCurves<double>()) {
        SCOPED_TRACE(name);
        expectCurveDerivatives<3>(*curve);
    }
    for (const auto& [name, curve] : uvCurves<double>()) {
        SCOPED_TRACE(name);
        expectCurveDerivatives<2>(*curve);
    }
}

TEST(Curves, FindTheParametersOfTheirPointsAndMove) {
    for (const auto& [name, curve] : xyzCurves<double>()) {
        SCOPED_TRACE(name);
        const auto moved = curve.clone();
        EXPECT_TRUE(moved->isEqual(curve, 1e-12));
        moved->translateAndScale({1, 2, 3}, 2);
        EXPECT_FALSE(moved->isEqual(curve, 1e-6));
        const double growth = curve->isA(Jt::XYZLine<double>::classTypeID()) ? 2 : 1;
        double range[2];
        curve->getParamRange(range);
        for (double s : {0., .1, .5, .9, 1.}) {
            const double t = range[0] + s * (range[1] - range[0]);
            const JtVec3d p = at<3>(*curve, t);
            expectNear(at<3>(*moved, t * growth), (p + JtVec3d(1, 2, 3)) * 2., 1e-12);
            double found = range[0] + std::clamp(s + .05, .001, .99) * (range[1] - range[0]), distance;
            curve->closestParameter(p, found);
            EXPECT_NEAR(found, t, 5e-3);
            curve->distance(p, distance);
            EXPECT_NEAR(distance, 0, 5e-3);
        }
    }
}

TEST(Curves, FindParametersWhereverTheirRangeLies) {
    for (const double start : {0., 1e5}) {
        const double knots[] = {start, start, start, start + 1, start + 1, start + 1},
                     points[] = {0, 0, 0, 5, 10, 0, 10, 0, 0};
        Jt::NURBSXYZCurve<double> curve;
        curve.set(2, 3, knots, points, 3);
        double t = start + 0.8;
        curve.closestParameter(at<3>(curve, start + 0.3), t);
        EXPECT_NEAR(t, start + 0.3, 1e-4);
    }
}

TEST(Curves, AndSurfacesLoseKnotsWithinATolerance) {
    constexpr int columns = 50, rows = 20;
    std::vector<double> us(3, 0), vs(2, 7);
    for (int i = 3; i <= columns; ++i) us.push_back(i - 3 - (i > 20)); // one of them twice
    for (int i = 2; i <= rows; ++i) vs.push_back(5 + i);
    us.resize(columns + 4, us.back()), vs.resize(rows + 3, vs.back());
    for (const bool rational : {false, true}) {
        std::vector<double> points;
        for (int j = 0; j < rows; ++j)
            for (int i = 0; i < columns; ++i) {
                const double weight = rational ? 2 + std::sin(0.1 * i) : 1;
                for (const double value : {100 + 0.2 * i, 0.2 * j, std::sin(0.2 * i) * std::cos(0.1 * j)})
                    points.push_back(value * weight);
                if (rational) points.push_back(weight);
            }
        Jt::NURBSSurface<double> surface;
        surface.set(3, 2, columns, rows, us.data(), vs.data(), points.data(), 3 + rational);
        Jt::NURBSXYZCurve<double> curve;
        curve.set(3, columns, us.data(), points.data(), 3 + rational);
        int before = columns * rows, longer = columns, n[4];
        for (const double tolerance : {1e-2, 1e-1}) {
            Jt::NURBSSurface<double> simple(surface);
            Jt::NURBSXYZCurve<double> thin(curve);
            removeKnots(simple, tolerance);
            removeKnots(thin, tolerance);
            simple.getDegreeAndNumVertices(n[0], n[1], n[2], n[3]);
            EXPECT_LT(n[2] * n[3], std::exchange(before, n[2] * n[3]));
            thin.getDegreeAndNumVertices(n[0], n[1]);
            EXPECT_LT(n[1], std::exchange(longer, n[1]));
            double moved = 0;
            for (int i = 0; i <= 100; ++i) {
                const double u = std::lerp(us.front(), us.back(), i / 100.);
                moved = std::max(moved, length(at<3>(thin, u) - at<3>(curve, u)));
                for (int j = 0; j <= 100; ++j) {
                    const JtVec2d uv(u, std::lerp(vs.front(), vs.back(), j / 100.));
                    moved = std::max(moved, length(at(simple, uv) - at(surface, uv)));
                }
            }
            EXPECT_LE(moved, tolerance);
            expectNear(at<3>(thin, us.back()), at<3>(curve, us.back()), 1e-12);
        }
    }
}

TEST(Curves, RunBetweenNewEndPoints) {
    const JtVec3d start(1, 1, 0), end(2, 3, 1);
    for (const auto& [name, curve] : xyzCurves<double>()) {
        if (name == std::string("ellipse")) continue;
        SCOPED_TRACE(name);
        curve->setEndPoints(start, end);
        JtVec3d a, b;
        curve->getEndPoints(a, b);
        expectNear(a, start, 1e-9);
        expectNear(b, end, 1e-9);
    }
    Jt::XYZCircle<float> half({1, 0, 0}, {0, 0, 1}, {}, 1);
    JtVec3f from, to;
    for (float turn = 3.141f; turn < 3.142f; turn += 1e-5f) {
        const JtVec3f last(std::cos(turn), std::sin(turn), 0);
        half.setEndPoints({1, 0, 0}, last);
        half.getEndPoints(from, to);
        EXPECT_LE(length(to - last), 1e-6f);
    }
}

TEST(Curves, TurnAroundAndScaleInTheParameterPlane) {
    for (const auto& [name, curve] : uvCurves<double>()) {
        SCOPED_TRACE(name);
        double before[2], after[2];
        curve->getParamRange(before);
        JtVec2d start, end, newStart, newEnd;
        curve->getEndPoints(start, end);
        const JtVec2d middle = at<2>(*curve, (before[0] + before[1]) / 2);
        const auto reversed = curve.clone();
        reversed->reverse();
        reversed->getEndPoints(newStart, newEnd);
        expectNear(newStart, end, 1e-12);
        expectNear(newEnd, start, 1e-12);
        const auto scaled = curve.clone();
        scaled->translate({1, -1});
        scaled->scale({2, name == std::string("circle") ? 2. : 3.});
        scaled->getParamRange(after);
        const JtVec2d moved = middle + JtVec2d(1, -1);
        expectNear(at<2>(*scaled, (after[0] + after[1]) / 2),
                   {moved[0] * 2, moved[1] * (name == std::string("circle") ? 2 : 3)}, 1e-12);
    }
}

TEST(Curves, RefuseDataThatDontFit) {
    struct Case {
        int degree, numVertices;
        std::vector<double> knots;
        int dimension;
    };
    const std::vector<double> points(100, 1.);
    for (const Case& c :
         {Case{0, 2, {0, 1, 1}, 3}, Case{17, 20, std::vector<double>(38, 0.), 3},
          Case{2, 2, {0, 0, 0, 1, 1}, 3}, Case{1, 2, {0, .5, 1, 1}, 3}, Case{1, 2, {0, 0, 1, .5}, 3},
          Case{1, 2, {0, 0, 1, 1}, 5}, Case{1, 2, {0, 0, std::nan(""), 1}, 3}}) {
        Jt::NURBSXYZCurve<double> curve;
        EXPECT_THROW(curve.set(c.degree, c.numVertices, c.knots.data(), points.data(), c.dimension),
                     Jt::StdException);
        JtVec3d low;
        double range[2];
        EXPECT_THROW(curve.getParamRange(range), Jt::StdException);
        EXPECT_THROW(curve.evaluate(0, low), Jt::StdException);
    }
    Jt::NURBSXYZCurve<double> empty;
    JtVec3d low, high;
    EXPECT_THROW(empty.getBBox(low, high), Jt::StdException);
    EXPECT_THROW(empty.setEndPoints({0, 0, 0}, {1, 1, 1}), Jt::StdException);
    EXPECT_THROW(Jt::make<Jt::NURBSSurface<float>>()->box(), Jt::StdException);
}

TEST(Curves, StayAtTheirFirstPointWithoutARange) {
    Jt::NURBSXYZCurve<double> curve;
    const double knots[] = {1, 1, 1, 1}, points[] = {2, 4, 6, 2, 0, 0, 0, 1};
    curve.set(1, 2, knots, points, 4);
    Jt::XYZCurveDerivs<double> d;
    curve.evaluateDerivatives(1, d);
    expectNear(d.point, {1, 2, 3}, 0);
    expectNear(d.first, {0, 0, 0}, 0);
    EXPECT_THROW(curve.evaluate(1.1, d.point), Jt::StdException);
}

TEST(Curves, FollowTheirSurfaceWhenItIsScaled) {
    for (const auto& [name, surface] : surfaces<float>()) {
        SCOPED_TRACE(name);
        const UVBox<float> box = surface->paramRange();
        auto line = Jt::make<Jt::UVLine<float>>(box.min, box.max);
        Jt::SPXYZCurve<float> curve(surface, line);
        JtVec3f start, end, newStart, newEnd, unmoved;
        curve.getEndPoints(start, end);
        curve.translateAndScale({1, 2, 3}, 3);
        curve.getEndPoints(newStart, newEnd);
        EXPECT_LE(length(newStart - (start + JtVec3f(1, 2, 3)) * 3.f), 2e-4f);
        EXPECT_LE(length(newEnd - (end + JtVec3f(1, 2, 3)) * 3.f), 2e-4f);
        surface->evaluate(box.min, unmoved);
        EXPECT_EQ(unmoved, start);
    }
    // The line that a swept surface carries is measured in lengths as well.
    const Jt::SharedPtr<Jt::Surface<float>> wall = Jt::make<Jt::SweptSurface<float>>(
        new Jt::XYZLine<float>({0, 0, 0}, {4, 0, 0}), JtVec3f(0, 0, 1), 2.f);
    Jt::SPXYZCurve<float> curve(wall, Jt::make<Jt::UVLine<float>>(JtVec2f(1, 0), JtVec2f(3, 2)));
    JtVec3f start, end;
    curve.translateAndScale({0, 0, 0}, 2);
    curve.getEndPoints(start, end);
    EXPECT_LE(length(start - JtVec3f(2, 0, 0)), 1e-5f);
    EXPECT_LE(length(end - JtVec3f(6, 0, 4)), 1e-5f);
}

} // namespace
