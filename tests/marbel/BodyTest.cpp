/*
 * Builds small bodies in the store, prepares them into kernel bodies and checks what comes out:
 * type, faults, mesh, boxes and parts. Most tests follow one path: make geometry, tie it to edges
 * and faces, gather these with body(), then turn the store tag into a kernel tag with prepared().
 * Store and kernel tags differ, so the MBL_ calls here mostly take the first and the MB_ calls the
 * second. A few tests skip topology and ask a spline surface directly for the point nearest to a
 * given one. The fixture's result and shell are shared state, read right after the call that set
 * them.
 */
#include "Solids.h"

#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/model/Session.h>

#include <functional>

using Bodies = Solids;

// Each row is prepared, has to be a solid without faults, and is then meshed. A closed mesh shows
// that neighbouring faces agree along their shared rims; the volume shows that the right side of
// each surface was filled.
TEST_F(Bodies, withoutSeamsOrParameterCurvesAreSoundSolidsThatMesh) {
    const auto line = [&](MBL_vector at, MBL_vector direction) {
        return make(MBL_STORE_create_line, {at, direction});
    };
    // The face and the lid below it use one rim edge in opposite directions, which closes the
    // solid. The rim has no vertex, and nothing marks the tip.
    const auto tip = [&](int surface, bool sense) {
        const int rim = edge(circle(0, 1));
        return std::vector{face(surface, sense, {{rim}}), lid(0, rim, false)};
    };
    const auto whole = [&](int surface, bool sense = true) { return std::vector{face(surface, sense, {})}; };
    const double w = std::sqrt(0.5);
    // The control points are homogeneous, (xw, yw, zw, w). The corner between (0, r) and (-r, 0)
    // is (-r, r), stored as (-r·w, r·w, 0, w) with w = √½. The multiplicities add up to 12, the 9
    // points plus degree 2 plus 1.
    const auto nurbsCircle = [&](double r) {
        return make(
            MBL_STORE_create_bcurve,
            {2,
             9,
             4,
             true,
             {0, r, 0,     1,      -r * w, r * w, 0, w, -r, 0, 0,     1,     -r * w, -r * w, 0, w, 0, -r,
              0, 1, r * w, -r * w, 0,      w,     r, 0, 0,  1, r * w, r * w, 0,      w,      0, r, 0, 1},
             8650,
             5,
             {3, 2, 2, 2, 3},
             {0, 1, 2, 3, 4}});
    };
    // The arc lies in the half plane y = 0, x ≥ 0, and touches the z axis at both ends, so
    // spinning it about z gives a sphere whose poles are single points.
    const auto halfCircle = [&](double r) { // from pole to pole
        return make(MBL_STORE_create_bcurve,
                    {2,
                     5,
                     4,
                     true,
                     {0, 0, -r, 1, r * w, 0, -r * w, w, r, 0, 0, 1, r * w, 0, r * w, w, 0, 0, r, 1},
                     8650,
                     3,
                     {3, 2, 3},
                     {0, 1, 2}});
    };
    const auto swept = [&](int curve) { return make(MBL_STORE_create_swept, {curve, zAxis}); };
    const auto spun = [&](int curve) { return make(MBL_STORE_create_spun, {curve, origin, zAxis}); };
    const auto offset = [&](int surface, double distance) {
        return make(MBL_STORE_create_offset, {surface, distance});
    };
    // The range around stops 1e-5 short of a full turn, so at radius 1 the two ends of the spline
    // stay about 1e-5 apart.
    const auto gapped = [&](int surface, double low, double high) { // splines that don't quite meet
        MBL_bsurf record;
        OK(MBL_SURF_ask_as_bsurf(surface, {1, 1e-9, true, {0, low, 2 * pi - 1e-5, high}}, record));
        return make(MBL_STORE_create_bsurf, record);
    };
    // The rim at z = 0.998 has radius √(1 - 0.998²) ≈ 0.063. The cap it cuts off holds only about
    // 1.3e-5, so the volume of the full sphere still serves as the expected one.
    const auto flatNearPole = [&](int surface, bool sense) {
        const int rim =
            edge(make(MBL_STORE_create_circle, {{0, 0, 0.998}, zAxis, yAxis, std::sqrt(1 - 0.998 * 0.998)}));
        return std::vector{face(surface, sense, {{-rim}}), lid(0.998, rim, true)};
    };
    // Half a unit circle from (1, 0, 0) to (-1, 0, 0). The sphere that uses it has its axis along
    // x, so the edge runs from pole to pole and is passed once each way in a single loop.
    const int seam = edge(circle(0, 1), vertex(xAxis), vertex({-1, 0, 0}));
    // The volumes come from closed formulas: the torus with radii 3 and 1 has 2π²·3·1² = 6π², the
    // cylinder of radius 1 from z = -1 to 1 has 2π. The offsets all end at radius 1, as 0.25 +
    // 0.75 or 0.5 + 0.5; the spun one needs a negative distance and sense false because its normal
    // points inwards. The column top is the greatest z.
    const struct {
        const char* name;
        std::vector<int> faces;
        double volume, top;
    } cases[] = {
        {"cube", cube(1, 3), 8, 3},
        {"cylinder", can(), 2 * pi, 1},
        {"cone", tip(make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, -pi / 4}), true), pi / 3, 1},
        {"dome", tip(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1}), true), 2 * pi / 3, 1},
        {"dome over the equator", tip(make(MBL_STORE_create_sphere, {origin, {0.6, 0, 0.8}, yAxis, 1}), true),
         2 * pi / 3, 1},
        {"sphere", {ball(2)}, 32 * pi / 3, 2},
        {"sphere with a seam",
         {face(make(MBL_STORE_create_sphere, {origin, xAxis, yAxis, 1}), true, {{seam, -seam}})},
         4 * pi / 3,
         1},
        {"torus", whole(make(MBL_STORE_create_torus, {origin, zAxis, xAxis, 3, 1})), 6 * pi * pi, 1},
        {"swept circle", can(swept(circle(0, 1))), 2 * pi, 1},
        {"swept spline", can(swept(nurbsCircle(1))), 2 * pi, 1},
        {"spline with a gap", can(gapped(make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 1}), -1, 1)),
         2 * pi, 1},
        {"spline to a tiny ring",
         tip(gapped(make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, -pi / 4}), 0, 1 - 1e-5), true),
         pi / 3, 1 - 1e-5},
        {"spun line", can(spun(line(xAxis, zAxis)), false), 2 * pi, 1},
        {"spun to a tip", tip(spun(line(xAxis, {-w, 0, w})), false), pi / 3, 1},
        {"spun circle", whole(spun(make(MBL_STORE_create_circle, {{3, 0, 0}, yAxis, xAxis, 1}))), 6 * pi * pi,
         1},
        {"spun from pole to pole", flatNearPole(spun(halfCircle(1)), false), 4 * pi / 3, 0.998},
        {"exact offset", can(offset(make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 0.25}), 0.75)), 2 * pi,
         1},
        {"offset between poles", whole(offset(spun(halfCircle(0.5)), -0.5), false), 4 * pi / 3, 1},
        {"fitted offset", can(offset(swept(nurbsCircle(0.5)), 0.5)), 2 * pi, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const int made = prepared(body(c.faces));
        EXPECT_EQ(result.faults.size(), 0u);
        EXPECT_EQ(typeOf(made), MB_BODY_solid);
        EXPECT_EQ(faultsOf(made), std::set<int>());
        const Meshed mesh = meshOf(*holding({made}));
        EXPECT_EQ(mesh.open, 0);
        // Chords cut corners, so the mesh may miss the exact volume by 2 %. A face filled on the
        // wrong side would miss it by far more.
        EXPECT_NEAR(mesh.volume, c.volume, 0.02 * c.volume);
        double box[6], inner[3];
        OK(MB_TOPOL_find_box(made, box));
        // The box may be up to 2 % too large at the top but must not cut into the body; 1e-9 only
        // allows for rounding.
        EXPECT_GE(box[5], c.top - 1e-9);
        EXPECT_LT(box[5], c.top * 1.02);
        // A point inside the face has to be found even where the face has no loop at all, as on
        // the whole sphere and torus.
        OK(MB_FACE_find_interior_vec(facesOf(made)[0], {}, inner));
    }
}

TEST_F(Bodies, haveTheTypeOfTheirContent) {
    // The store body is an argument, so body() has run before shell is read here, and the addition
    // goes into the body just made.
    const auto with = [&](int storeBody, const std::function<int(int)>& add) {
        OK(add(shell));
        return storeBody;
    };
    const auto freeEdge = [&](int to) { return MBL_SHELL_attach_edge(to, MBL_LAST, edge(circle(5, 1))); };
    // From nothing up to mixed content: a lone vertex makes an acorn, a lone edge a wire. The
    // closed can is still a sheet when body() gets false, and so is its first face alone. A loose
    // circle at z = 5 beside the solid can makes the whole general.
    const std::pair<int, int> cases[] = {
        {body({}), MB_BODY_minimum},
        {with(body({}), [&](int to) { return MBL_SHELL_attach_vertex(to, vertex(origin)); }), MB_BODY_acorn},
        {with(body({}), freeEdge), MB_BODY_wire},
        {body(can(), false), MB_BODY_sheet},
        {body({can()[0]}), MB_BODY_sheet},
        {with(body(can()), freeEdge), MB_BODY_general}};
    for (const auto& [tag, expected] : cases) {
        int type = 0;
        OK(MBL_BODY_find_type(tag, {}, type));
        EXPECT_EQ(type, expected);
        // The store's own answer and the type of the prepared kernel body must agree.
        EXPECT_EQ(typeOf(prepared(tag)), expected);
    }
}

// The vertex lies outside the unit circle by the gap. At 1e-6 the repair succeeds and no fault
// remains; at 1e-3 it reports MB_NOT_MENDED and the vertex stays off its curve. The 1e-5 in the
// conditions merely tells the two rounds apart.
TEST_F(Bodies, smallGapsBecomePrecisionAndLargeOnesFaults) {
    for (const double gap : {1e-6, 1e-3}) {
        const int v = vertex({1 + gap, 0, 0}), rim = edge(circle(0, 1), v, v),
                  disc = body({lid(0, rim, true)}, false);
        std::vector<int> bodies;
        std::vector<MBL_pair> tracking;
        // The repair has to come before prepared(), which then takes over what the repair did to
        // the store body.
        EXPECT_EQ(MBL_TOPOL_repair(1, &disc, {}, bodies, tracking), gap < 1e-5 ? MB_OK : MB_NOT_MENDED);
        EXPECT_EQ(faultsOf(prepared(disc)),
                  gap < 1e-5 ? std::set<int>() : std::set<int>{MB_VERTEX_OFF_CURVE});
        if (gap > 1e-5) {
            // The fault names the store's vertex, not a kernel entity, so a caller can find the
            // culprit in its own data.
            EXPECT_EQ(result.faults.at(0).first, std::vector{v});
        }
    }
}

TEST_F(Bodies, checkNamesWhatIsWrong) {
    const int plane = make(MBL_STORE_create_plane, {origin, zAxis, xAxis});
    const int a = vertex(origin), b = vertex(xAxis), c = vertex(yAxis), rim = edge(circle(0, 1));
    // In order: two edges a to b to c that never return to a; a circle at z = 0 on a plane at z =
    // 0.001; a face that was never given a surface; one rim used twice in the same direction; and
    // a plane without a loop, which has no bounds.
    const std::pair<int, int> cases[] = {
        {body({face(plane, true, {{edge(0, a, b), edge(0, b, c)}})}, false), MB_OPEN_LOOP},
        {body({lid(0.001, edge(circle(0, 1)), true)}, false), MB_EDGE_OFF_SURFACE},
        {body({make(MBL_STORE_create_face)}, false), MB_FACE_WITHOUT_SURFACE},
        {body({lid(0, rim, true), lid(0, rim, true)}, false), MB_WRONG_FINS},
        {body({face(plane, true, {})}, false), MB_BAD_VALUE}};
    for (const auto& [tag, state] : cases) EXPECT_EQ(faultsOf(prepared(tag)), std::set{state});

    // This body is refused as a whole, with no list of faults to look at, so the test calls the
    // preparation itself and compares its return value.
    const int curveless =
        body({face(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1}), true, {{edge(0, b, c)}})});
    EXPECT_EQ(MBL_PART_prepare_xt(curveless, {}, result), MB_BROKEN_BODY);
}

TEST_F(Bodies, facesThatLookTheWrongWayAreFound) {
    const int cylinder = make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 1}),
              cone = make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, -pi / 4}),
              rim = edge(circle(0, 1));
    // Flips the surface sense of one face. The vector is a copy but the tags in it are the same,
    // so the face itself stays turned in the store for whoever else holds it.
    const auto turned = [&](std::vector<int> faces, std::size_t which) {
        int surface = 0, sense = 0;
        OK(MBL_FACE_ask_surf(faces[which], surface, sense));
        OK(MBL_FACE_attach_surf(faces[which], surface, !sense));
        return faces;
    };
    // The vertices and edges of bodies whose faces have a seam. The meridian's circle has its axis
    // along -y, which makes it climb from (1, 0, 0) to the pole (0, 0, 1).
    const int start = vertex(xAxis), end = vertex({1, 0, 1}), pole = vertex(zAxis),
              low = edge(circle(0, 1), start, start), high = edge(circle(1, 1), end, end),
              seam = edge(make(MBL_STORE_create_line, {xAxis, zAxis}), start, end),
              meridian = edge(make(MBL_STORE_create_circle, {origin, {0, -1, 0}, xAxis, 1}), start, pole),
              sphere = make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1});
    // The wall has a single loop that goes around the bottom, up the seam, back around the top and
    // down the seam again, unlike a can wall with two separate rims.
    const auto seamedCan = [&](bool sense) {
        return std::vector{face(cylinder, sense, {{low, seam, -high, -seam}}), lid(0, low, false),
                           lid(1, high, true)};
    };
    // The loop goes up to the pole and back along the same meridian, so the pole is a vertex
    // inside the loop's path.
    const auto seamedDome = [&](bool sense) {
        return std::vector{face(sphere, sense, {{low, meridian, -meridian}}), lid(0, low, false)};
    };
    // The cone narrows to radius 0.5 at z = 0.5, where the sphere of radius √½ has √(0.5 - 0.25) =
    // 0.5 as well. Both normals there are (1, 1)/√2 outwards and up, so the faces join smoothly at
    // the neck.
    const int foot = edge(circle(0, 1)), neck = edge(circle(0.5, 0.5));
    const std::vector roundedCone{
        face(cone, true, {{foot}, {-neck}}), lid(0, foot, false),
        face(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, std::sqrt(0.5)}), true, {{neck}})};
    // The sound bodies have to be checked before the table below is built, because turned()
    // changes the faces of roundedCone in the store.
    for (const std::vector<int>& faces : {seamedCan(true), seamedDome(true), roundedCone})
        EXPECT_EQ(faultsOf(prepared(body(faces))), std::set<int>());

    // One face looks the wrong way in each row, be it flat, a wall with or without a seam, a cone
    // or the cap that joins smoothly to its neighbour.
    const std::vector<int> cases[] = {turned(cube(0, 1), 3), turned(can(), 1),
                                      can(cylinder, false),  seamedCan(false),
                                      seamedDome(false),     {face(cone, false, {{rim}}), lid(0, rim, false)},
                                      turned(roundedCone, 2)};
    for (const std::vector<int>& faces : cases) {
        const int tag = body(faces);
        EXPECT_EQ(faultsOf(prepared(tag)), std::set<int>{MB_TURNED_FACE});
        std::vector<MBL_fault> faults;
        // The store's inspection must report one fault, too: the turned face must not also put the
        // blame on its neighbours.
        OK(MBL_TOPOL_inspect(1, &tag, {}, faults));
        EXPECT_EQ(faults.size(), 1u);
    }

    // Each call makes a new edge and face but shares the two vertices. Two such balls in the same
    // place both look outwards, so neither is a turned face, and the fault is MB_INSIDE_OUT
    // instead.
    const int opposite = vertex({-1, 0, 0});
    const auto seamedBall = [&] {
        const int equator = edge(circle(0, 1), start, opposite);
        return face(sphere, true, {{equator, -equator}});
    };
    EXPECT_EQ(faultsOf(prepared(body({seamedBall(), seamedBall()}))), std::set<int>{MB_INSIDE_OUT});

    // The side a face looks to depends on the sense of its facade as well as on that of its
    // surface. Here only the facade is flipped, and the fault is the same.
    const int tag = body(can());
    int facade = 0;
    OK(MBL_SHELL_ask_facade(shell, 0, facade));
    OK(MBL_FACADE_set_sense(facade, false));
    EXPECT_EQ(faultsOf(prepared(tag)), std::set<int>{MB_TURNED_FACE});
}

TEST_F(Bodies, areCheckedAlsoWhereAnEdgeIsLessPreciseThanItsFaceIsWide) {
    const int low = edge(circle(0, 1)), high = edge(circle(1, 1));
    // A precision of 5 exceeds the whole can, whose radius and height are 1. Points on the wall
    // are then all within reach of this edge, yet the check must neither give up nor report a
    // fault.
    OK(MBL_EDGE_set_precision(low, 5));
    const int wall = face(make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 1}), true, {{low}, {-high}});
    EXPECT_EQ(faultsOf(prepared(body({wall, lid(0, low, false), lid(1, high, true)}))), std::set<int>());
}

// A ball with a conical pit whose point lies far to one side. At (-0.3, 0, 0.954) the pit leaves
// the rim almost along the ball's surface, so the two faces nearly fold onto each other there, and
// a check that compares directions close to the rim could take one for turned.
TEST_F(Bodies, aHoleThatMeetsItsWallSharplyAtOneSideTurnsNoFace) {
    const double radius = 0.3, height = std::sqrt(1 - radius * radius), slant = 0.04, depth = 0.07;
    // From the rim point at -x, the tip lies 0.07 along the ball's tangent and 0.07 · 0.04 =
    // 0.0028 inwards. That is about (-0.366, 0, 0.930), at distance 0.99965 from the centre, so
    // just 0.00035 below the surface.
    const double tip[] = {-radius + depth * (radius * slant - height), 0,
                          height - depth * (radius + height * slant)};
    MBL_bsurf pit;
    pit.uDegree = 2, pit.vDegree = 1, pit.dimension = 4, pit.rational = true;
    pit.uNumCtlPts = 9, pit.vNumCtlPts = 2, pit.uNumKnots = 5, pit.vNumKnots = 2;
    pit.uKnots = {0, 1, 2, 3, 4}, pit.vKnots = {0, 1};
    pit.uKnotMult = {3, 2, 2, 2, 3}, pit.vKnotMult = {2, 2};
    for (int i = 0; i < 9; ++i) {
        // A corner point lies at radius·√2 and is multiplied by its weight √½, so out is 0.3 for
        // corner points and points on the circle alike. The second point of each pair is the tip,
        // which makes that whole side of the patch a single point.
        const double weight = i % 2 ? std::sqrt(0.5) : 1, out = radius * (i % 2 ? 1 : weight);
        pit.ctlPts.insert(pit.ctlPts.end(),
                          {out * std::cos(i * pi / 4), out * std::sin(i * pi / 4), height * weight, weight,
                           tip[0] * weight, tip[1] * weight, tip[2] * weight, weight});
    }
    const int rim = edge(circle(height, radius));
    EXPECT_EQ(faultsOf(prepared(
                  body({face(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1}), true, {{-rim}}),
                        face(make(MBL_STORE_create_bsurf, pit), true, {{rim}})}))),
              std::set<int>());
}

TEST_F(Bodies, pointsOfASlantedFilletAreFoundOnTheirOwnSideOfIt) {
    MBL_bsurf fillet; // a piece of an arc, swept almost along itself
    fillet.uDegree = 2, fillet.vDegree = 1, fillet.dimension = 4, fillet.rational = true;
    fillet.uNumCtlPts = 3, fillet.vNumCtlPts = fillet.uNumKnots = fillet.vNumKnots = 2;
    fillet.uKnots = fillet.vKnots = {0, 1};
    fillet.uKnotMult = {3, 3}, fillet.vKnotMult = {2, 2};
    // The arc covers one radian, from 4.4 to 5.4. Its middle control point lies at 1/cos(0.5) and
    // has the weight cos(0.5), so cos and sin of the angle go in unscaled, while the shift by 25
    // in x and 2 in z has to be multiplied by the weight.
    const double start = 4.4, half = 0.5;
    for (int i = 0; i < 3; ++i)
        for (const double way : {0, 1}) {
            const double weight = i == 1 ? std::cos(half) : 1, angle = start + i * half;
            fillet.ctlPts.insert(fillet.ctlPts.end(), {std::cos(angle) + 25 * way * weight, std::sin(angle),
                                                       2 * way * weight, weight});
        }
    const marbel::Surface& surface =
        marbel::store().get<marbel::Geometry>(make(MBL_STORE_create_bsurf, fillet)).shape->surface();
    // Each of the 121 grid points is on the surface by construction, so the nearest point must
    // give it back; any distance left means the search stopped somewhere else.
    double widest = 0;
    for (int i = 0; i <= 10; ++i)
        for (int j = 0; j <= 10; ++j) {
            const marbel::Point p = surface.at({i / 10., j / 10.});
            widest = std::max(widest, length(surface.at(surface.nearest(p)) - p));
        }
    EXPECT_LT(widest, 1e-6);
}

TEST_F(Bodies, pointsOfASplineSphereAreFoundOnItAlsoNearItsSeamAndPoles) {
    MBL_bsurf record;
    OK(MBL_SURF_ask_as_bsurf(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1}),
                             {1, 1e-9, true, {0, -pi / 2, 2 * pi, pi / 2}}, record));
    const marbel::Surface& surface =
        marbel::store().get<marbel::Geometry>(make(MBL_STORE_create_bsurf, record)).shape->surface();
    double widest = 0;
    // The points come from the formula of the sphere and not from the spline, so the fit of the
    // spline counts towards the error too. Longitude 0 lies right on the seam, and at -89° a
    // circle of latitude has a radius of only 0.017.
    for (const int latitude : {-89, -85, -60, 0, 45, 80, 85, 88})
        for (int longitude = -180; longitude < 180; longitude += 5) {
            const double up = latitude * pi / 180, around = longitude * pi / 180;
            const marbel::Point p(std::cos(up) * std::cos(around), std::cos(up) * std::sin(around),
                                  std::sin(up));
            widest = std::max(widest, length(surface.at(surface.nearest(p)) - p));
        }
    EXPECT_LT(widest, 1e-6);
}

TEST_F(Bodies, aSearchFromFarAwayEndsOnTheRimOfASplineTube) {
    const double up[] = {0, 2}; // three arcs around
    MBL_bsurf record{.uDegree = 2, .vDegree = 1, .uNumCtlPts = 7, .vNumCtlPts = 2, .dimension = 4};
    // The odd control points are corners at radius 2 with weight ½, so their x and y are again cos
    // and sin. Only the height needs the division by 1 + i % 2. The points go along v first, then
    // around.
    for (int i = 0; i < 7; ++i)
        for (const double height : up)
            for (const double value :
                 {std::cos(i * pi / 3), std::sin(i * pi / 3), height / (1 + i % 2), 1. / (1 + i % 2)})
                record.ctlPts.push_back(value);
    record.rational = record.uClosed = true;
    record.uKnotMult = {3, 2, 2, 3}, record.uKnots = {0, 2 * pi / 3, 4 * pi / 3, 2 * pi};
    record.vKnotMult = {2, 2}, record.vKnots = {0, 1};
    record.uNumKnots = 4, record.vNumKnots = 2;
    const marbel::Shape shape(record);
    const marbel::Surface& surface = shape.surface();
    double widest = 0;
    for (int from = 0; from < 24; ++from)
        for (int to = 0; to < 24; ++to)
            for (const double height : up) {
                // The hint lies on the same rim as the point but at any of 24 angles, up to half a
                // turn away. The search must travel around the tube along the border of its range
                // without getting stuck at one of the knots.
                const marbel::Point p(std::cos(to * pi / 12), std::sin(to * pi / 12), height);
                const marbel::UV hint(from * pi / 12, height / 2);
                widest = std::max(widest, length(surface.at(surface.nearest(p, &hint)) - p));
            }
    EXPECT_LT(widest, 1e-7);
}

// The cone seen from above is a disc, and 0.01 radians are missing from it. Halfway up, where the
// radius is 0.5, the two sides of the slit are thus only about 0.005 apart.
TEST_F(Bodies, aSplineDiscWithANarrowSlitHasBothItsSides) {
    MBL_bsurf record;
    OK(MBL_SURF_ask_as_bsurf(make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, -pi / 4}),
                             {1, 1e-9, true, {0, 0, 2 * pi - 0.01, 1}}, record));
    const marbel::Shape shape(record);
    const marbel::Surface& surface = shape.surface();
    const marbel::Range& around = surface.range(0);
    for (const double side : {around.low, around.high})
        for (const double from : marbel::evenly(around.low, around.high, 12)) {
            const marbel::Point p = surface.at({side, 0.5});
            // The hints all lie at v = 1, the tip, where the different u meet in one point. Ending
            // on the wrong side of the slit would leave 0.005, far more than the 1e-9 allowed.
            const marbel::UV tip(from, 1);
            EXPECT_LT(length(surface.at(surface.nearest(p, &tip)) - p), 1e-9) << side << " from " << from;
        }
}

TEST_F(Bodies, splitIntoConnectedPartsAndCombineAgain) {
    std::vector<int> faces = cube(-4, 4), parts, regions;
    faces.push_back(ball(1)); // a cavity
    for (int f : cube(10, 11)) faces.push_back(f);
    const int whole = body(faces), first = prepared(whole);
    // Kept to show later that combining restores the same face tags in the same order, not just
    // the same number.
    const std::vector<int> before = facesOf(first);
    bool disjoint = false;
    OK(MBL_PART_ask_disjoint_xt(whole, disjoint));
    EXPECT_TRUE(disjoint);
    // The kernel body is split in place: the first part keeps the tag, with the 6 faces of the
    // large cube and the cavity, and the small cube becomes a new body.
    OK(MBL_PART_disjoin_xt(whole, {}, parts));
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0], first);
    EXPECT_EQ(facesOf(first).size(), 7u);
    EXPECT_EQ(typeOf(parts[1]), MB_BODY_solid);

    OK(MB_BODY_ask_regions(first, regions));
    // A body can't be combined into its own region, and the refusal must leave it usable for the
    // next call.
    EXPECT_EQ(MB_REGION_combine_bodies(regions[0], first), MB_BROKEN_BODY);
    OK(MB_REGION_combine_bodies(regions[0], parts[1]));
    // Combining uses up the other body, so its tag is dead and must not be deleted again.
    EXPECT_EQ(MB_ENTITY_delete(1, &parts[1]), MB_NO_ENTITY);
    EXPECT_EQ(facesOf(first), before);
    EXPECT_EQ(typeOf(first), MB_BODY_solid);
}

TEST_F(Bodies, generalOnesAreCutIntoManifoldParts) {
    const int v = vertex(xAxis), rim = edge(circle(0, 1), v, v),
              sphere = make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1});
    // Two halves of a sphere and a disc meet at one rim. Three faces at an edge are more than a
    // manifold allows.
    const int three =
        body({face(sphere, true, {{rim}}), lid(0, rim, false), face(sphere, true, {{-rim}})}, false);
    EXPECT_EQ(typeOf(prepared(three, {.general = {50552, 50571}, .manifold = true})), MB_BODY_general);
    // Without the general option the same store body is cut up when it is prepared, so the split
    // below finds two parts. They are sheets, as body() was called with false.
    prepared(three, {.manifold = true});
    std::vector<int> parts;
    OK(MBL_PART_disjoin_xt(three, {}, parts));
    ASSERT_EQ(parts.size(), 2u);
    for (int part : parts) EXPECT_EQ(typeOf(part), MB_BODY_sheet);
}

TEST_F(Bodies, storeAndKernelAreCopiesOfEachOther) {
    const std::vector<int> faces = can();
    const int original = body(faces), made = prepared(original);
    bool edited = true;
    OK(MBL_PART_ask_edited(original, edited));
    EXPECT_FALSE(edited);
    OK(MBL_ENTITY_delete_attached(faces[2], {}));
    OK(MBL_PART_ask_edited(original, edited));
    EXPECT_TRUE(edited);
    // The deletion reaches the store only. The kernel body keeps its three faces until the store
    // body is prepared again, which gives a body of its own with two and leaves the first one
    // alive.
    EXPECT_EQ(facesOf(made).size(), 3u);
    EXPECT_EQ(facesOf(prepared(original)).size(), 2u);

    int copy = 0;
    std::vector<MBL_pair> pairs;
    OK(MBL_STORE_create_part_xt(store, made, {}, copy, pairs));
    // The store's copy must not lean on the kernel body it came from, so that body goes before the
    // copy is prepared. The volume 2π shows that all three faces were copied.
    OK(MB_ENTITY_delete(1, &made));
    EXPECT_NEAR(meshOf(*holding({prepared(copy)})).volume, 2 * pi, 0.1);
}

TEST_F(Bodies, edgesTakeTheirRangeFromTheirVerticesAndFacesFromTheirLoops) {
    // The edge from (0, -1, 0) to (0, 1, 0) takes the half of the circle through +x. It passes the
    // circle's start, so its range runs on beyond 2π, from 1.5π to 2.5π. The straight side has no
    // curve and only its two vertices.
    const int a = vertex({0, -1, 0}), b = vertex({0, 1, 0});
    const int half = body({face(make(MBL_STORE_create_plane, {origin, zAxis, xAxis}), true,
                                {{edge(circle(0, 0.1))}, {edge(circle(0, 1), a, b), edge(0, b, a)}})},
                          false);
    const int kernelFace = facesOf(prepared(half))[0];
    std::vector<int> loops, edges;
    int outer = 0;
    double ends[2][3], range[2], box[4];
    OK(MB_FACE_ask_loops(kernelFace, loops));
    OK(MB_FACE_find_outer_loop(kernelFace, {}, outer));
    // The small ring comes first in the list, so taking the first loop for the outer one would
    // fail here.
    EXPECT_EQ(outer, loops[1]);
    OK(MB_LOOP_ask_edges(outer, edges));
    OK(MB_EDGE_ask_geometry(edges[0], true, ends, range));
    EXPECT_NEAR(range[0], 1.5 * pi, 1e-12);
    EXPECT_NEAR(range[1], 2.5 * pi, 1e-12);
    OK(MBL_FACE_find_uvbox(can()[0], {}, box));
    // A cylinder has no ends of its own: -1 and 1 come from the rims of the wall, 0 and 2π from
    // the full turn.
    EXPECT_EQ(std::to_array(box), (std::array{0., -1., 2 * pi, 1.}));
}

TEST_F(Bodies, meshesBecomeSheetsWithBordersOrSolids) {
    for (const int facets : {3, 4}) {
        const int mesh = make(MBL_STORE_create_mesh_empty, {});
        const std::vector<int> all{0, 2, 1, 0, 1, 3, 0, 3, 2, 1, 2, 3};
        int count = 0;
        // Index 4 is out of range with four vertices. The refused call must add nothing, or the
        // ids asked for below would be shifted.
        MBL_indexed data{false, 4, {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1}, 0, {}, 3, {0, 1, 4}};
        EXPECT_EQ(MBL_MESH_add_facet_indices(mesh, data, count), MB_BAD_ARGUMENT);
        // The assignment inside the call sets the count first: 9 indices for three facets of the
        // tetrahedron, 12 for all four.
        data.vertexIndices.assign(all.begin(), all.begin() + (data.numIndices = 3 * facets));
        OK(MBL_MESH_add_facet_indices(mesh, data, count));
        // An open mesh can't be read; it has to be completed first.
        EXPECT_EQ(MBL_MESH_ask_n_facets(mesh, {}, count), MB_MESH_OPEN);
        OK(MBL_MESH_complete(mesh, {}));
        MBL_indexed_answer answer;
        OK(MBL_MESH_ask_facet_indices(mesh, {.maximum = 1, .first = 1}, answer));
        // Positions count from 0 but ids from 1: the facet at position 1 has the id 2, and its
        // indices 0, 1, 3 come back as 1, 2, 4.
        EXPECT_EQ(answer.facetIds, std::vector{2});
        EXPECT_EQ(answer.vertexIds, (std::vector{1, 2, 4}));

        MBL_trimmed trimmed;
        std::vector<int> bodies;
        std::vector<MBL_pair> tracking;
        OK(MBL_STORE_make_face_trimmed(store, mesh, {}, 1e-5, true, {}, trimmed));
        OK(MBL_TOPOL_repair(1, &trimmed.face, {}, bodies, tracking));
        const int made = prepared(bodies.at(0));
        EXPECT_EQ(typeOf(made), facets == 4 ? MB_BODY_solid : MB_BODY_sheet);
        EXPECT_EQ(faultsOf(made), std::set<int>());
        EXPECT_EQ(holding({made})->numFacetBody(), 1);
        // With the fourth facet missing, its three sides are left as the border of a sheet.
        EXPECT_EQ(meshOf(*holding({made})).open, facets == 4 ? 0 : 3);
    }
}

TEST_F(Bodies, aConeWithSeamAndParameterLinesEndsAtItsTip) {
    const int cone = make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, -pi / 4}), foot = vertex(xAxis);
    // Neither edge has a curve. Where they run is known only from their vertices and the lines
    // attached below in the parameters of the cone.
    const int rim = edge(0, foot, foot), seam = edge(0, foot, vertex(zAxis)),
              wall = face(cone, true, {{rim, seam, -seam}});
    int loop = 0, fin = 0;
    OK(MBL_FACE_ask_loop(wall, 0, loop));
    // In the order of the loop's fins: around the foot at v = 0, up at u = 2π to the tip at v = 1,
    // and down again at u = 0. The third line runs with its fin, not with the seam edge, so it
    // starts at the tip.
    for (const std::vector<double>& ends :
         {std::vector{0., 0., 2 * pi, 0.}, {2 * pi, 0, 2 * pi, 1}, {0, 1, 0, 0}}) {
        const int line = make(MBL_STORE_create_bcurve, {1, 2, 2, false, ends, 8650, 2, {2, 2}, {0, 1}});
        // The fin goes in as the previous one and comes out as the next; 0 asks for the first.
        OK(MBL_LOOP_ask_fin(loop, fin, fin));
        OK(MBL_FIN_attach_curve(fin, make(MBL_STORE_create_spcurve, {cone, line}), true));
    }
    const int made = prepared(body({wall, lid(0, rim, false)}));
    double box[6];
    OK(MB_TOPOL_find_box(made, box));
    EXPECT_NEAR(box[2], 0, 1e-9);
    EXPECT_NEAR(box[5], 1, 1e-9);
    EXPECT_EQ(faultsOf(made), std::set<int>());
    EXPECT_NEAR(meshOf(*holding({made})).volume, pi / 3, 0.01);
}

// The cube of side 10 is larger than the ball of radius 2, and the inward sphere of radius 1 lies
// inside the ball. The second part must have both spheres; giving the cavity to the largest solid
// would leave it with one face.
TEST_F(Solids, aCavityStaysWithItsSolidAlsoWhenThatIsNotTheLargest) {
    std::vector<int> faces = cube(10, 20);
    faces.push_back(ball(2));
    faces.push_back(face(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, 1}), false, {}));
    const int whole = body(faces);
    prepared(whole);
    std::vector<int> parts;
    OK(MBL_PART_disjoin_xt(whole, {}, parts));
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(facesOf(parts[1]).size(), 2u);
}

TEST_F(Solids, aSolidInAHoleOrACavityIsNoCavity) {
    const int torus = make(MBL_STORE_create_torus, {origin, zAxis, xAxis, 10, 3});
    // The torus leaves a hole of radius 10 - 3 = 7 around the ball of radius 2, which is outside
    // of it and so a part of its own. Of three nested balls the second is the cavity of the first,
    // and the third is solid again. A wall of only 0.01 still makes one solid with a cavity.
    const struct {
        const char* name;
        std::vector<int> faces;
        std::size_t parts;
    } cases[] = {{"in a hole", {face(torus, true, {}), ball(2)}, 2},
                 {"in a cavity", {ball(10), ball(5), ball(2)}, 2},
                 {"a thin wall", {ball(10), ball(9.99)}, 1}};
    for (const auto& [name, faces, count] : cases) {
        SCOPED_TRACE(name);
        const int whole = body(faces);
        prepared(whole);
        bool disjoint = false;
        std::vector<int> parts;
        OK(MBL_PART_ask_disjoint_xt(whole, disjoint));
        EXPECT_EQ(disjoint, count > 1);
        OK(MBL_PART_disjoin_xt(whole, {}, parts));
        EXPECT_EQ(parts.size(), count);
    }
}
