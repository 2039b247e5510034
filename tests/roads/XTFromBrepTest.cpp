/*
 * Checks how B-reps turn into XT bodies, either in place with convertBrep or on the way into a
 * file with the automatic export option. Most tests build a shell by hand from NURBS surfaces,
 * loops and edges, often with parts left out, loose or turned, and wrap it in a part. They then
 * convert it and judge the result by body type, closed meshes, volume, area or edge count, against
 * values worked out from the geometry. Conversion takes the regions out of the part's B-rep, so
 * whatever is to be measured on the B-rep itself has to be measured first.
 */
#include "XTRoad.h"

#include "Models.h"
#include "content/Brep.h"

#include <brep/Meshes.h>

#include <quill/export/_VorCADExporter.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTSession.h>

#include <gmock/gmock.h>

// A B-rep becomes XT bodies, for good or for an export.

using content::describeXT;
using testing::Contains;
using testing::IsEmpty;
using xt::Checked;

namespace {

// Two spans of degree 2, from 0 to 1 and from 1 to 2. The eight knots fit five control points, as
// 5 + 2 + 1 = 8. For a profile from pole to pole, 1 is the equator and 2 the upper pole.
const content::Numbers halfCircleKnots{0, 0, 0, 1, 1, 2, 2, 2};

/// A surface around an upright axis, through the radii and heights of its profile, each with a weight.
content::Numbers turned(const std::vector<std::array<double, 3>>& profile, const content::Point& at = {}) {
    // Each profile entry gives a ring of nine control points with four numbers each, where x, y
    // and z are already multiplied by the weight. Scaling all four by the profile's weight yields
    // the product of both weights, which a surface of revolution needs. A radius of 0 folds the
    // ring into a single point, a pole. The rings follow one another, so u runs around the axis
    // and v along the profile.
    content::Numbers points;
    for (const auto& [radius, height, weight] : profile)
        for (const double value :
             content::circle({at[0], at[1], at[2] + height}, {radius, 0, 0}, {0, radius, 0}))
            points.push_back(value * weight);
    return points;
}

/// In millimetres, with that shell as its B-rep
Ptr<VorPart> partWith(VorShell* shell, const char* name) {
    // The local pointers let go on return, so the part has to keep the B-rep, and the B-rep its
    // region. The caller must hold the returned pointer for as long as it uses the shell or its
    // faces.
    const Ptr<VorRegion> region = VorEntityFactory::createRegion();
    region->addChild(shell);
    const Ptr<VorBrep> brep = VorEntityFactory::createBrep();
    brep->addChild(region.get());
    const Ptr<VorPart> part = VorEntityFactory::createPart(name, 1);
    part->setUnits(VorMILLIMETERS);
    part->setBrep(brep.get());
    return part;
}

/// The tolerance is a share of the volume.
void expectSolidOnceConverted(VorPart& part, double volume, double tolerance) {
    // A failed ASSERT leaves only this helper and not the test that called it, so the caller
    // carries on with its next step.
    ASSERT_TRUE(part.convertBrep());
    int body = 0;
    ASSERT_TRUE(part.getBrep(0, body));
    EXPECT_EQ(quill::kernelBodyType(body), VorXTBody::VorBODY_TYPE_SOLID);
    VorEntityList* shapes = nullptr;
    ASSERT_TRUE(part.tessellateXTBrep(meshes::tolerances(), shapes));
    // The pointer takes over the list that the tessellation handed out. A body may be called solid
    // and still give leaky meshes, hence the check for closedness before the volume.
    const meshes::Solid solid{Ptr<VorEntityList>(shapes)};
    EXPECT_TRUE(solid.isClosed());
    EXPECT_NEAR(solid.volume, volume, tolerance * volume);
}

// The painted block goes out as bodies with meshes, and the model read back then gets an unpainted
// B-rep of the same shape. When only that B-rep is written, its faces lie exactly where painted
// meshes lie, yet they must come back without a material.
TEST_F(XTRoad, aPlainBrepTakesNoLooksFromTheMeshesOfBodiesBesideIt) {
    const content::DrilledBlock red;
    for (VorFace* face : red.faces) face->setMaterial(content::paint(1));
    exporter->setExportOption(X::VorAUTO_XTBREP_ON);
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const Ptr<VorHierarchy> model = through(partWith(red.shell, "block"));
    // The temporary pointer lives until the end of the statement, long enough for the part to take
    // hold of the B-rep.
    partOf(model).setBrep(Ptr<VorBrep>(content::DrilledBlock().brep()).get());
    exporter->setExportOption(X::VorAUTO_XTBREP_OFF);
    exporter->setExportOption(X::VorBREP_ONLY);
    const Ptr<VorHierarchy> back = through(model);
    VorBrep* brep = nullptr;
    ASSERT_TRUE(partOf(back).getBrep(brep) && brep);
    // Six sides and the bore.
    for (int f = 0; f < 7; ++f) {
        VorMaterial* material = nullptr;
        meshes::faceOf(*brep, f).getMaterial(material);
        EXPECT_EQ(material, nullptr) << f;
    }
}

// A failed conversion must leave the B-rep intact, since the second attempt starts from the same
// one. After the successful one, the part holds a body, and what is left of the B-rep has no
// region but still its three wires.
TEST_F(XTRoad, aBrepIsConvertedForGoodAndKeepsItsWires) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1);
    content::addBrep(*part);
    VorBrep* brep = nullptr;
    ASSERT_TRUE(part->getBrep(brep));
    meshes::faceOf(*brep, 2).setMaterial(content::paint(0.5f));
    // This is 0.5 + 1/512. The two faces are expected to keep separate colours through the file,
    // 0.5 and 0.501953, so close values may not be merged.
    meshes::faceOf(*brep, 3).setMaterial(content::paint(0.501953125f));   // one look to the eye
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_BODY_FILTER, 8); // sheets only
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(part->convertBrep());
    EXPECT_THAT(errors.text(), testing::HasSubstr("Reverting to JT brep"));
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_BODY_FILTER, 16);
    ASSERT_TRUE(part->convertBrep());

    const Ptr<VorHierarchy> model = through(part);
    EXPECT_THAT(written, IsEmpty());
    for (const char* face : {"face 101 edge [-0-9]+ colour 1 0 0.25 1", "face 102 edge [-0-9]+ colour 0.5 0",
                             "face 103 edge [-0-9]+ colour 0.501953 0"})
        EXPECT_THAT(describeXT(partOf(model)), testing::ContainsRegex(face));
    VorXTBody* body = nullptr;
    VorBrep* rest = nullptr;
    VorEntityList* faults = nullptr;
    // Starts at -1, so that the 0 expected below must have been written by the check.
    int count = -1;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    EXPECT_TRUE(body->checkValidity(count, faults, Checked()));
    const Ptr<VorEntityList> found = faults;
    EXPECT_EQ(count, 0);
    ASSERT_TRUE(partOf(model).getBrep(rest));
    EXPECT_EQ(rest->numChildren(VorEntity::VorREGION), 0);
    EXPECT_EQ(rest->numChildren(VorEntity::VorWIRE), 3);
}

// The bore is rebuilt so that its surface does not quite close and its boundary says nothing about
// a seam. It has just two loops, one for each rim, without parameter curves. The conversion has to
// find the seam itself and bridge gaps from a millionth to three thousandths.
TEST_F(XTRoad, aBrepIsConvertedThoughARoundFaceHasAGapAndNoSeam) {
    for (const double gap : {1e-6, 1e-4, 3e-3}) {
        const double x = 100.3, y = 200.6, z = 300.9; // where rounding shows
        const content::DrilledBlock block({x, y, z});
        VorFace& bore = *block.faces[6];
        content::Numbers wall;
        for (const double height : {z, z + 2}) {
            const content::Numbers rim = content::circle({x + 2, y + 2, height}, {1, 0, 0}, {0, 1, 0});
            wall.insert(wall.end(), rim.begin(), rim.end());
            // With four numbers to a point, the third from the end is the y of the last one. The
            // rim thus ends beside the point where it started.
            wall[wall.size() - 3] -= gap;
        }
        VorNURBSSurface* const surface = VorEntityFactory::createNURBSSurface(2, 1, 9, 2);
        surface->setKnots(content::circleKnots.data(), content::lineKnots.data());
        ASSERT_TRUE(surface->setControlPoints(wall.data(), 4));
        bore.setSurface(surface);
        // Drops the old loop, which has to go before the two rims become loops of their own.
        bore.deleteChild(0);
        for (const int top : {0, 1}) {
            VorLoop* hole = nullptr;
            VorCoedge* rim = nullptr;
            VorEdge* edge = nullptr;
            // The second loop of each of the first two faces is the hole, made of a single closed
            // edge. The bore uses that very edge again, so the faces stay connected through it.
            ASSERT_TRUE(block.faces[top]->getChild(hole, 1) && hole->getChild(rim, 0) && rim->getEdge(edge));
            content::addCoedge(content::addLoop(bore), edge, top ? -1 : 1, nullptr);
        }
        const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1);
        part->setUnits(VorMILLIMETERS);
        part->setBrep(block.brep());
        ASSERT_TRUE(part->convertBrep());
        VorEntityList* shapes = nullptr;
        ASSERT_TRUE(part->tessellateXTBrep(meshes::tolerances(), shapes));
        const meshes::Solid solid{Ptr<VorEntityList>(shapes)};
        EXPECT_TRUE(solid.isClosed());
        EXPECT_NEAR(solid.volume, block.volume, 0.5);
    }
}

// A face without loops covers its whole surface. The ball closes at its poles and the ring closes
// in both directions, so they bound a space; the tube is open at its ends and remains a sheet.
TEST_F(XTRoad, aBrepWithoutEdgesBecomesASolidWhereItClosesByItself) {
    using F = VorEntityFactory;
    const double bend = std::sqrt(0.5);
    const std::vector<std::array<double, 3>> half{
        {0, -1, 1}, {1, -1, bend}, {1, 0, 1}, {1, 1, bend}, {0, 1, 1}};
    std::vector<std::array<double, 3>> ring;
    // A circle of radius 1 around radius 3 and height 0, in the plane of the profile, with three
    // numbers to a point.
    const content::Numbers section = content::circle({3, 0}, {1, 0}, {0, 1});
    for (std::size_t i = 0; i < section.size(); i += 3)
        ring.push_back({section[i] / section[i + 2], section[i + 1] / section[i + 2], section[i + 2]});
    const std::tuple<const char*, content::Numbers, content::Numbers, VorXTBody::VorXTBodyType> cases[] = {
        {"ball", halfCircleKnots, turned(half), VorXTBody::VorBODY_TYPE_SOLID},
        {"ring", content::circleKnots, turned(ring), VorXTBody::VorBODY_TYPE_SOLID},
        {"tube", content::lineKnots, turned({{1, -1, 1}, {1, 1, 1}}), VorXTBody::VorBODY_TYPE_SHEET}};
    for (const auto& [name, knots, points, type] : cases) {
        SCOPED_TRACE(name);
        // A ring takes 9 * 4 = 36 numbers. The degree along the profile follows from the knots:
        // the ball has 180 / 36 = 5 rings and 8 knots, which gives 8 - 5 - 1 = 2, and the tube has
        // 2 rings and 4 knots, which gives 1.
        const int count = int(points.size()) / 36;
        VorNURBSSurface* const surface = F::createNURBSSurface(2, int(knots.size()) - count - 1, 9, count);
        surface->setKnots(content::circleKnots.data(), knots.data());
        ASSERT_TRUE(surface->setControlPoints(points.data(), 4));
        VorFace* const face = F::createFace(0);
        face->setSurface(surface);
        VorShell* const shell = F::createShell();
        shell->addChild(face);
        const Ptr<VorPart> part = partWith(shell, name);

        ASSERT_TRUE(part->convertBrep());
        VorXTBody* body = nullptr;
        ASSERT_TRUE(part->generateXTBodiesForEditing());
        ASSERT_TRUE(part->getBody(0, body, Checked()));
        VorXTBody::VorXTBodyType found{};
        ASSERT_TRUE(body->findType(found, Checked()));
        EXPECT_EQ(found, type);
    }
}

// One edge, the rim, is shared by the ball and the flat. The cases vary the direction and the mark
// of the loops and where the rim passes, while the expected volume depends on the distance of the
// flat alone.
TEST_F(XTRoad, aBallWithAFlatKeepsItsVolumeWhenItIsConverted) {
    using F = VorEntityFactory;
    const double radius = 10, bend = std::sqrt(0.5);
    const content::Numbers upright = turned(
        {{0, -radius, 1}, {radius, -radius, bend}, {radius, 0, 1}, {radius, radius, bend}, {0, radius, 1}});

    // A loop that is marked may run either way. The flat needs a boundary, whatever its loop says. The rim of
    // the last but one passes close by the poles; the last one passes through a pole just after its start.
    struct {
        double flat;
        int way;
        VorLoop::VorHoleType markOfFlat;
        double poleOnRim = 0; ///< as an angle from its start
    } const cases[] = {{6, -1, VorLoop::Vor_NOT_SET},    {6, -1, VorLoop::Vor_HOLE},
                       {6, 1, VorLoop::Vor_NOT_SET},     {6, 1, VorLoop::Vor_HOLE},
                       {0.006, 1, VorLoop::Vor_NOT_SET}, {6, -1, VorLoop::Vor_NOT_SET, 0.001}};
    for (const auto& [flat, way, markOfFlat, poleOnRim] : cases) {
        SCOPED_TRACE(testing::Message() << flat << " " << way << " " << markOfFlat << " " << poleOnRim);
        // The whole ball less the cap beyond the flat. For a flat at 6 the rim has radius 8 and
        // the cap height 4, so the volume is pi * (4000 - 16 * 26) / 3, about 3753. For 0.006
        // nearly half of the ball is cut off, and the rim passes the poles at that small distance.
        const double rimRadius = std::sqrt(radius * radius - flat * flat), height = radius - flat,
                     volume = std::numbers::pi *
                              (4 * std::pow(radius, 3) - height * height * (3 * radius - height)) / 3;
        // The flat lies at x = -flat, and its corners are ordered so that the normal points to
        // negative x, out of the solid.
        const content::Numbers plane{-flat, 20, -20, -flat, -20, -20, -flat, 20, 20, -flat, -20, 20};
        content::Numbers ball = upright;
        double y = rimRadius, z = 0; // where the rim starts
        if (poleOnRim > 0) {
            y = rimRadius * std::sin(poleOnRim), z = rimRadius * std::cos(poleOnRim);
            // Turns the ball about the y axis until its upper pole (0, 0, 10) comes to (-6, 0, 8),
            // which is on the rim. The turn is linear, so it can be applied to the weighted
            // coordinates as they are, and y and the weight stay the same. With an angle of 0.001
            // the rim starts 8 * 0.001 = 0.008 from that pole.
            for (std::size_t i = 0; i < ball.size(); i += 4) {
                const double out = upright[i], up = upright[i + 2];
                ball[i] = (out * rimRadius - up * flat) / radius;
                ball[i + 2] = (out * flat + up * rimRadius) / radius;
            }
        }
        VorShell* const shell = F::createShell();
        VorEdge* const rim = F::createEdge(0);
        rim->setCurve(content::filled(F::createXYZCurve(2, 9), content::circleKnots,
                                      content::circle({-flat, 0, 0}, {0, y, z}, {0, z, -y}), 4));
        const auto addFace = [&](VorNURBSSurface* surface, int direction, VorLoop::VorHoleType mark) {
            VorFace* const face = F::createFace(shell->numChildren());
            face->setSurface(surface);
            VorLoop& loop = content::addLoop(*face);
            loop.setHoleType(mark);
            content::addCoedge(loop, rim, direction, nullptr);
            shell->addChild(face);
        };
        VorNURBSSurface *const round = F::createNURBSSurface(2, 2, 9, 5), *const even = F::createNURBSSurface(
                                                                              1, 1, 2, 2);
        round->setKnots(content::circleKnots.data(), halfCircleKnots.data());
        even->setKnots(content::lineKnots.data(), content::lineKnots.data());
        ASSERT_TRUE(round->setControlPoints(ball.data(), 4) && even->setControlPoints(plane.data(), 3));
        // Where the pole is on the rim, the ball's loop carries no mark, so its direction alone
        // tells which side is kept.
        addFace(round, way, poleOnRim > 0 ? VorLoop::Vor_NOT_SET : VorLoop::Vor_HOLE);
        addFace(even, 1, markOfFlat);
        const Ptr<VorPart> part = partWith(shell, "ball");

        expectSolidOnceConverted(*part, volume, 0.005);

        const Ptr<VorHierarchy> model = through(part);
        // The volume is measured once more on another kind of mesh, made from the body after its
        // trip through a file.
        ASSERT_TRUE(partOf(model).generateULP(0.001f));
        EXPECT_NEAR(meshes::ofULP(partOf(model)).volume, volume, 0.005 * volume);
    }
}

// Only the first is whole: two edges that lie on each other are a seam. The last ones end beside the poles.
TEST_F(XTRoad, aSliverOfABallIsNotTakenForAllOfIt) {
    using F = VorEntityFactory;
    const double radius = 100, bend = std::sqrt(0.5);
    const std::vector<std::array<double, 3>> half{
        {0, -radius, 1}, {radius, -radius, bend}, {radius, 0, 1}, {radius, radius, bend}, {0, radius, 1}};
    // The width is measured along the equator, so the sides lie width / radius apart as an angle.
    // With 0 they coincide and the face is the whole ball; with 420 they enclose 4.2 of the 6.28
    // radians around the axis.
    for (const double width : {0., 1e-3, 0.05, 420.}) {
        SCOPED_TRACE(width);
        VorNURBSSurface* const surface = F::createNURBSSurface(2, 2, 9, 5);
        surface->setKnots(content::circleKnots.data(), halfCircleKnots.data());
        ASSERT_TRUE(surface->setControlPoints(turned(half).data(), 4));
        VorFace* const face = F::createFace(0);
        face->setSurface(surface);
        VorLoop& loop = content::addLoop(*face);
        for (const int way : {1, -1}) { // up the one side and down the other
            // The sides lie half a width to either side of the angle 1. In the widest case each is
            // also shifted sideways by a ten-thousandth, which moves its ends just across the
            // axis, beside the poles.
            const double angle = 1 + way * width / radius / 2, past = width > 1 ? -1e-4 : 0;
            content::Numbers points;
            for (const auto& [out, height, weight] : half)
                for (const double value :
                     {(out + past) * std::cos(angle), (out + past) * std::sin(angle), height, 1.})
                    points.push_back(value * weight);
            // Both curves run from the lower to the upper pole. The coedge turns the second one
            // round, so the loop goes up at the larger angle and down at the smaller and keeps the
            // strip between them on its left.
            VorEdge* const edge = F::createEdge(way + 1);
            edge->setCurve(content::filled(F::createXYZCurve(2, 5), halfCircleKnots, points, 4));
            content::addCoedge(loop, edge, way, nullptr);
        }
        VorShell* const shell = F::createShell();
        shell->addChild(face);
        const Ptr<VorPart> part = partWith(shell, "ball");
        ASSERT_TRUE(part->convertBrep());
        VorEntityList* shapes = nullptr;
        ASSERT_TRUE(part->tessellateXTBrep(meshes::tolerances(), shapes));
        // A strip between two meridians has the area 2 * radius * width: 0.2 for a width of 0.001
        // and 84000 for 420. The whole ball is the same formula with the full equator as its
        // width. A sliver mistaken for the ball would be wrong by several orders of magnitude.
        const double area = meshes::Solid(Ptr<VorEntityList>(shapes)).area(),
                     exact = 2 * radius * (width > 0 ? width : 2 * std::numbers::pi * radius);
        EXPECT_NEAR(area, exact, 0.1 * exact);
    }
}

// The outline of the ball runs along its seam. With parameter curves it may run either way; without them
// other systems let it end a little beside the poles.
TEST_F(XTRoad, aCutBallStaysASolidWhereverItsSeamEndsAndHoweverItRuns) {
    using F = VorEntityFactory;
    using content::Point;
    constexpr double radius = 10;
    // Seen from the centre, the missing patch covers the solid angle pi / 2 * sin(45 degrees), and
    // the cone under it has a third of that times the cube of the radius. Taking it from 4 * pi
    // leaves the factor 4 - bend / 2.
    const double bend = std::sqrt(0.5), height = radius * bend,
                 volume = (4 - bend / 2) * std::numbers::pi * std::pow(radius, 3) / 3;
    const content::Numbers knots{0, 0, 0, 1, 1, 1};
    // An exact circular arc as three weighted points. The weight is the cosine of half the angle,
    // found from the cosine of the whole one, so a quarter turn gives sqrt(0.5). The middle point
    // is where the tangents at both ends meet, stored multiplied by its weight. Both ends must be
    // equally far from the centre, and half a turn would make the weight 0.
    const auto arc = [](const Point& from, const Point& to, double heightOfCentre) {
        const Point centre{0, 0, heightOfCentre};
        double dot = 0, square = 0;
        for (int i = 0; i < 3; ++i) {
            dot += (from[i] - centre[i]) * (to[i] - centre[i]);
            square += (from[i] - centre[i]) * (from[i] - centre[i]);
        }
        const double weight = std::sqrt((1 + dot / square) / 2);
        content::Numbers points{from[0], from[1], from[2], 1, 0, 0, 0, weight, to[0], to[1], to[2], 1};
        for (int i = 0; i < 3; ++i)
            points[4 + i] = centre[i] * weight + ((from[i] + to[i]) / 2 - centre[i]) / weight;
        return points;
    };
    const auto edgeAlong = [&](const content::Numbers& points) {
        VorEdge* const edge = F::createEdge(0);
        edge->setCurve(content::filled(F::createXYZCurve(2, 3), knots, points, 4));
        return edge;
    };
    struct {
        const char* name;
        int way;
        bool hasCurves;
        double miss; ///< of the poles
    } const cases[] = {
        {"beside the poles", 1, false, 0.001}, {"counterclockwise", 1, true, 0}, {"clockwise", -1, true, 0}};
    for (const auto& [name, way, hasCurves, miss] : cases) {
        SCOPED_TRACE(name);
        VorShell* const shell = F::createShell();
        const auto addFace = [&](VorNURBSSurface* surface) -> VorFace& {
            VorFace* const face = F::createFace(shell->numChildren());
            face->setSurface(surface);
            shell->addChild(face);
            return *face;
        };
        const Point corners[] = {{radius, 0, 0}, {height, 0, height}, {0, height, height}, {0, radius, 0}};
        VorEdge *rims[4], *spokes[4];
        content::Numbers walls[4];
        for (int i = 0; i < 4; ++i) {
            // The second rim is a circle of latitude, so its centre is raised to its own height.
            // The others are arcs of great circles around the origin.
            walls[i] = arc(corners[i], corners[(i + 1) % 4], i == 1 ? height : 0);
            rims[i] = edgeAlong(walls[i]);
            spokes[i] = F::createEdge(0);
            // From the corner to the centre of the ball. Neighbouring walls use the spoke between
            // them in opposite directions.
            spokes[i]->setCurve(content::line(corners[i], Point{}));
        }
        VorEdge *const low = edgeAlong(arc({miss, 0, -radius}, corners[0], 0)), *const high = edgeAlong(arc(
                                                                                    corners[1],
                                                                                    {miss, 0, radius}, 0));

        VorNURBSSurface* const round = F::createNURBSSurface(2, 2, 9, 5);
        const content::Numbers ball = turned({{0, -radius, 1},
                                              {radius, -radius, bend},
                                              {radius, 0, 1},
                                              {radius, radius, bend},
                                              {0, radius, 1}});
        round->setKnots(content::circleKnots.data(), halfCircleKnots.data());
        ASSERT_TRUE(round->setControlPoints(ball.data(), 4));
        struct Step {
            VorEdge* edge; ///< none at a pole
            int direction;
            double u0, v0, u1, v1;
        };
        // One turn around the parameter rectangle of the ball, counterclockwise. It starts along
        // the lower pole, climbs the seam at u = 1, goes back along the upper pole and comes down
        // at u = 0, where it detours around the cut. The cut takes u from 0 to 0.25 and v from 1
        // to 1.5, as a quarter of u is 90 degrees and half of the upper span is 45 degrees. Both
        // seam pieces occur twice, once in each direction.
        std::vector<Step> outline{{nullptr, 1, 0, 0, 1, 0},       {low, 1, 1, 0, 1, 1},
                                  {rims[0], 1, 1, 1, 1, 1.5},     {high, 1, 1, 1.5, 1, 2},
                                  {nullptr, 1, 1, 2, 0, 2},       {high, -1, 0, 2, 0, 1.5},
                                  {rims[1], 1, 0, 1.5, .25, 1.5}, {rims[2], 1, .25, 1.5, .25, 1},
                                  {rims[3], 1, .25, 1, 0, 1},     {low, -1, 0, 1, 0, 0}};
        // Reversing the loop takes three changes that belong together: the order of the steps
        // here, and the direction and the ends of each parameter curve below.
        if (way < 0) std::ranges::reverse(outline);
        VorLoop& loop = content::addLoop(addFace(round));
        for (const auto& [edge, direction, u0, v0, u1, v1] : outline)
            if (hasCurves)
                content::addCoedge(loop, edge, direction * way,
                                   way > 0 ? content::uvLine(u0, v0, u1, v1)
                                           : content::uvLine(u1, v1, u0, v0));
            else if (edge)
                content::addCoedge(loop, edge, direction, nullptr);
        for (int i = 0; i < 4; ++i) {
            content::Numbers& points = walls[i];
            // Adds a second row in which the three points fall on the centre. They repeat the
            // weights of the arc, found at positions 3, 7 and 11, so the wall consists of straight
            // lines from the arc to the tip. The insertions go to the end and leave these
            // positions valid.
            for (const int weight : {3, 7, 11}) points.insert(points.end(), {0, 0, 0, points[weight]});
            VorNURBSSurface* const wall = F::createNURBSSurface(2, 1, 3, 2);
            wall->setKnots(knots.data(), content::lineKnots.data());
            ASSERT_TRUE(wall->setControlPoints(points.data(), 4));
            VorFace& face = addFace(wall);
            // The surface normals of the walls point into the solid. For the first wall, up along
            // the arc times inwards gives negative y, while the cut lies at positive y.
            face.setReverseNormals(1);
            VorLoop& border = content::addLoop(face);
            content::addCoedge(border, rims[i], 1, nullptr);
            content::addCoedge(border, spokes[(i + 1) % 4], 1, nullptr);
            content::addCoedge(border, spokes[i], -1, nullptr);
        }
        const Ptr<VorPart> part = partWith(shell, "ball");

        expectSolidOnceConverted(*part, volume, 0.01);
    }
}

// The cap of a large ball ends close to its pole, and has an edge there all the same.
TEST_F(XTRoad, aShallowDishStaysOne) {
    using F = VorEntityFactory;
    constexpr double radius = 100;
    const double w = std::sqrt(0.5);
    for (const double low : {1.99, 1.996, 1.999}) {
        SCOPED_TRACE(low);
        VorNURBSSurface* const ball = F::createNURBSSurface(2, 2, 9, 5);
        ball->setKnots(content::circleKnots.data(), content::Numbers{0, 0, 0, 1, 1, 2, 2, 2}.data());
        ball->setControlPoints(
            turned(
                {{0, -radius, 1}, {radius, -radius, w}, {radius, 0, 1}, {radius, radius, w}, {0, radius, 1}})
                .data(),
            4);
        VorFace* const face = F::createFace(0);
        face->setSurface(ball);
        VorLoop& loop = content::addLoop(*face);
        VorEdge* const seam = F::createEdge(0);
        content::addCoedge(loop, nullptr, 1, content::uvLine(0, low, 1, low));
        // The seam has no curve of its own and is described only by the parameter curves, at u = 1
        // on the way up and at u = 0 on the way back.
        content::addCoedge(loop, seam, 1, content::uvLine(1, low, 1, 2));
        content::addCoedge(loop, nullptr, 1, content::uvLine(1, 2, 0, 2));
        content::addCoedge(loop, seam, -1, content::uvLine(0, 2, 0, low));
        VorShell* const shell = F::createShell();
        shell->addChild(face);
        const VorEntityPtr<VorRegion> region = F::createRegion();
        region->addChild(shell);
        const VorEntityPtr<VorBrep> brep = F::createBrep();
        brep->addChild(region.get());
        const VorEntityPtr<VorPart> part = F::createPart("dish", 1);
        part->setUnits(VorMILLIMETERS);
        part->setBrep(brep.get());

        // Close to the pole, the surface moves at a speed of 2 * w * radius per unit of v, and
        // such a small cap is almost a flat disc. For 1.99 the rim has a radius of about 1.41 and
        // the area is about 6.28.
        const double rim = radius * w * 2 * (2 - low), area = std::numbers::pi * rim * rim; // nearly
        const auto areaOf = [](VorEntityList* shapes) { return meshes::Solid(shapes).areas[-1]; };
        VorEntityList* shapes = nullptr;
        // The B-rep itself is measured first, as the conversion below takes its faces. The fine
        // tolerance is needed for discs that are only fractions of a millimetre wide.
        part->tessellateVorBrep(meshes::tolerances(1e-4), shapes);
        EXPECT_NEAR(areaOf(shapes), area, 0.03 * area);
        ASSERT_EQ(part->convertBrep(), 1);
        shapes = nullptr;
        part->tessellateXTBrep(meshes::tolerances(1e-4), shapes);
        EXPECT_NEAR(areaOf(shapes), area, 0.03 * area);
    }
}

// Its edges have no curves in the parameter plane, and one of its corners is a pole.
TEST_F(XTRoad, aCornerOfABallStaysOneWhicheverWayItsLoopsRun) {
    using F = VorEntityFactory;
    // A quarter circle as x, y and weight, with x and y already multiplied by the weight. The loop
    // below combines it with a second quarter circle that runs from the equator to the pole.
    const double w = std::sqrt(0.5), pole[3][3] = {{1, 0, 1}, {w, w, w}, {0, 1, 1}};
    const content::Numbers knots{0, 0, 0, 1, 1, 1};
    content::Numbers eighth;
    for (const auto& [up, out, weight] : {std::array{0., 1., 1.}, {w, w, w}, {1., 0., 1.}})
        for (const auto& [x, y, each] : pole)
            eighth.insert(eighth.end(), {10 * out * x, 10 * out * y, 10 * up * each, weight * each});
    const std::vector<JtVec3d> outline{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
        hole{unit(JtVec3d(1, 1, 3)), unit(JtVec3d(1, 3, 1)), unit(JtVec3d(3, 1, 1))};
    for (const bool turned : {false, true})
        for (const bool isDrilled : {false, true}) {
            SCOPED_TRACE(testing::Message() << "turned: " << turned << ", drilled: " << isDrilled);
            VorNURBSSurface* const surface = F::createNURBSSurface(2, 2, 3, 3);
            surface->setKnots(knots.data(), knots.data());
            ASSERT_TRUE(surface->setControlPoints(eighth.data(), 4));
            VorFace* const face = F::createFace(0);
            face->setSurface(surface);
            double area = 0;
            for (std::vector<JtVec3d> corners : {outline, hole}) {
                if (area > 0 && !isDrilled) break;
                const JtVec3d &a = corners[0], &b = corners[1], &c = corners[2];
                // The solid angle of a triangle on the unit sphere, from its corners alone. The
                // outline has a triple product of 1 and no cosines, so 2 * atan(1) is pi / 2 and
                // the area is 157.08. The hole takes away about 37.25.
                const double angle =
                    2 * std::atan(std::abs(dot(a, cross(b, c))) / (1 + dot(a, b) + dot(b, c) + dot(c, a)));
                // The first pass finds the area at 0 and adds, the second subtracts. The same test
                // stops before the hole when the face is not to be drilled.
                area += area > 0 ? -100 * angle : 100 * angle;
                // Swapping two corners makes a loop run the other way. It is done to both loops,
                // so they still run against each other.
                if (turned) std::swap(corners[0], corners[1]);
                VorLoop& loop = content::addLoop(*face);
                for (int i = 0; i < 3; ++i) {
                    const JtVec3d from = 10 * corners[i], to = 10 * corners[(i + 1) % 3];
                    // The weight is again the cosine of half the angle. The centre is the origin
                    // here, so the weighted middle point is just half the sum of the ends over the
                    // weight.
                    const double weight = std::sqrt((1 + dot(from, to) / 100) / 2);
                    const JtVec3d middle = (from + to) * (0.5 / weight);
                    VorEdge* const edge = F::createEdge(0);
                    edge->setCurve(content::filled(F::createXYZCurve(2, 3), knots,
                                                   {from[0], from[1], from[2], 1, middle[0], middle[1],
                                                    middle[2], weight, to[0], to[1], to[2], 1},
                                                   4));
                    content::addCoedge(loop, edge, 1, nullptr);
                }
            }
            VorShell* const shell = F::createShell();
            shell->addChild(face);
            const Ptr<VorPart> part = partWith(shell, "corner");
            VorEntityList* shapes = nullptr;
            part->tessellateVorBrep(meshes::tolerances(), shapes);
            EXPECT_NEAR(meshes::Solid(Ptr<VorEntityList>(shapes)).area(), area, 0.03 * area);
            ASSERT_TRUE(part->convertBrep());
            shapes = nullptr;
            part->tessellateXTBrep(meshes::tolerances(), shapes);
            EXPECT_NEAR(meshes::Solid(Ptr<VorEntityList>(shapes)).area(), area, 0.03 * area);
        }
}

// Each system leaves out what others can find by themselves, or draws it loosely.
TEST_F(XTRoad, aConeBecomesASolidHoweverLittleItsBrepSays) {
    using F = VorEntityFactory;
    constexpr double radius = 10, height = 20;
    const content::Numbers wall = turned({{radius, 0, 1}, {0, height, 1}}),
                           plane{-radius, -radius, 0, radius, -radius, 0,
                                 -radius, radius,  0, radius, radius,  0};
    enum class Outline { emptyEdgeAtTip, besideTip, seamWithoutEdge, clockwiseRing };
    for (const auto outline :
         {Outline::emptyEdgeAtTip, Outline::besideTip, Outline::seamWithoutEdge, Outline::clockwiseRing}) {
        SCOPED_TRACE(int(outline));
        VorShell* const shell = F::createShell();
        const auto addFace = [&](int uDegree, const content::Numbers& uKnots, const content::Numbers& points,
                                 int dimension) -> VorLoop& {
            const int count = int(uKnots.size()) - uDegree - 1;
            VorNURBSSurface* const surface = F::createNURBSSurface(uDegree, 1, count, 2);
            surface->setKnots(uKnots.data(), content::lineKnots.data());
            // EXPECT is used because a failed ASSERT returns nothing, which a lambda with a result
            // cannot do.
            EXPECT_TRUE(surface->setControlPoints(points.data(), dimension));
            VorFace* const face = F::createFace(shell->numChildren());
            face->setSurface(surface);
            shell->addChild(face);
            return content::addLoop(*face);
        };
        VorEdge *const rim = F::createEdge(0), *const seam = F::createEdge(1);
        rim->setCurve(content::filled(F::createXYZCurve(2, 9), content::circleKnots,
                                      content::circle({0, 0, 0}, {radius, 0, 0}, {0, radius, 0}), 4));
        seam->setCurve(content::line({radius, 0, 0}, {0, 0, height}));

        VorLoop& loop = addFace(2, content::circleKnots, wall, 4);
        if (outline == Outline::emptyEdgeAtTip) {
            content::addCoedge(loop, rim, 1, nullptr);
            content::addCoedge(loop, seam, 1, nullptr);
            // An edge without a curve stands for the tip. There are no parameter curves either, so
            // only the order of the coedges shows where it belongs.
            content::addCoedge(loop, F::createEdge(2), 1, nullptr);
            content::addCoedge(loop, seam, -1, nullptr);
        } else if (outline == Outline::besideTip) {
            // The outline stops at v = 0.99999, which is 20 * 0.00001 = 0.0002 below the tip. The
            // narrow opening has to be closed for a solid to result.
            const double end = 0.99999;
            content::addCoedge(loop, rim, 1, content::uvLine(0, 0, 1, 0));
            content::addCoedge(loop, seam, 1, content::uvLine(1, 0, 1, end));
            content::addCoedge(loop, nullptr, 1, content::uvLine(1, end, 0, end));
            content::addCoedge(loop, seam, -1, content::uvLine(0, end, 0, 0));
        } else if (outline == Outline::seamWithoutEdge) {
            content::addCoedge(loop, rim, 1, content::uvLine(0, 0, 1, 0));
            // The seam and the tip have parameter curves only. The conversion has to recognise
            // that u = 1 and u = 0 are the same line in space.
            content::addCoedge(loop, nullptr, 1, content::uvLine(1, 0, 1, 1));
            content::addCoedge(loop, nullptr, 1, content::uvLine(1, 1, 0, 1));
            content::addCoedge(loop, nullptr, 1, content::uvLine(0, 1, 0, 0));
        } else {
            // Nothing but the rim, and turned against the direction it has in the other cases.
            // Seam and tip have to be found from the surface.
            content::addCoedge(loop, rim, -1, nullptr);
        }
        content::addCoedge(addFace(1, content::lineKnots, plane, 3), rim, 1, nullptr);
        VorFace* bottom = nullptr;
        // The normal of the base plane points up, into the cone, so it is reversed.
        ASSERT_TRUE(shell->getChild(bottom, 1) && bottom->setReverseNormals(1));

        expectSolidOnceConverted(*partWith(shell, "cone"), std::numbers::pi * radius * radius * height / 3,
                                 0.01);
    }
}

// The ends bound such a wall, so that a hole in it may be its first loop.
TEST_F(XTRoad, aDrilledWallKeepsItsHoleWhenItIsConverted) {
    using F = VorEntityFactory;
    constexpr int corners = 64;
    const content::Numbers low = content::circle({0, 0, -10}, {10, 0, 0}, {0, 10, 0}),
                           high = content::circle({0, 0, 10}, {10, 0, 0}, {0, 10, 0});
    // The list starts with one knot of 0, the loop adds 0 to 64, and 64 is added once more. That
    // makes 67, which fits 65 points of degree 1.
    content::Numbers points = low, rim, rimKnots{0};
    points.insert(points.end(), high.begin(), high.end());
    for (int i = 0; i <= corners; ++i) {
        // On the unrolled wall this is a circle of radius 4: the angle swings by 0.4, which is 4
        // along a radius of 10, and the height swings by 4 as well.
        const double turn = 2 * std::numbers::pi * i / corners, around = 2 + 0.4 * std::cos(turn);
        rim.insert(rim.end(), {10 * std::cos(around), 10 * std::sin(around), 4 * std::sin(turn)});
        rimKnots.push_back(i);
    }
    rimKnots.push_back(corners);

    for (const int way : {-1, 1}) {
        VorNURBSSurface* const wall = F::createNURBSSurface(2, 1, 9, 2);
        wall->setKnots(content::circleKnots.data(), content::lineKnots.data());
        ASSERT_TRUE(wall->setControlPoints(points.data(), 4));
        VorFace* const face = F::createFace(0);
        face->setSurface(wall);
        const auto bound = [&](VorXYZCurve* curve, int direction, VorLoop::VorHoleType mark) {
            VorEdge* const edge = F::createEdge(face->numChildren());
            edge->setCurve(curve);
            VorLoop& loop = content::addLoop(*face);
            loop.setHoleType(mark);
            content::addCoedge(loop, edge, direction, nullptr);
        };
        bound(content::filled(F::createXYZCurve(1, corners + 1), rimKnots, rim, 3), way, VorLoop::Vor_HOLE);
        bound(content::filled(F::createXYZCurve(2, 9), content::circleKnots, low, 4), 1,
              VorLoop::Vor_NOT_SET);
        bound(content::filled(F::createXYZCurve(2, 9), content::circleKnots, high, 4), -1,
              VorLoop::Vor_NOT_SET);
        VorShell* const shell = F::createShell();
        shell->addChild(face);
        const Ptr<VorPart> part = partWith(shell, "tube");
        VorBrep* brep = nullptr;
        ASSERT_TRUE(part->getBrep(brep));

        // About 1256.6 less 50.3. If the hole were filled, or taken for the outline, the area
        // would miss by far more than the 2 allowed.
        const double whole = 2 * std::numbers::pi * 10 * 20, hole = std::numbers::pi * 4 * 4;
        EXPECT_NEAR(meshes::of(*brep).areas[-1], whole - hole, 2) << way;
        ASSERT_TRUE(part->convertBrep());
        VorEntityList* shapes = nullptr;
        ASSERT_TRUE(part->tessellateXTBrep(meshes::tolerances(), shapes));
        EXPECT_NEAR(meshes::Solid(Ptr<VorEntityList>(shapes)).areas[-1], whole - hole, 2) << way;
    }
}

// Two parts hold one B-rep. Converting the first may not empty what the second still uses, so the
// first gets a B-rep of its own without regions. The wires in it are the same objects and no
// copies.
TEST_F(XTRoad, convertingABrepLeavesTheOtherPartsThatHoldIt) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1),
                       other = VorEntityFactory::createPart("other", 2);
    content::addBrep(*part);
    other->setUnits(VorMILLIMETERS);
    VorBrep *shared = nullptr, *own = nullptr;
    part->getBrep(shared);
    other->setBrep(shared);
    const Messages errors(VorInfo::VorERROR);
    ASSERT_TRUE(part->convertBrep());
    EXPECT_EQ(errors.text(), "");
    EXPECT_EQ(shared->numChildren(VorEntity::VorREGION), 1);
    ASSERT_TRUE(part->getBrep(own));
    EXPECT_EQ(own->numChildren(VorEntity::VorREGION), 0);
    VorWire *before = nullptr, *after = nullptr;
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(shared->getChild(before, i) && own->getChild(after, i));
        EXPECT_EQ(before, after);
    }
    // Nobody else needs the regions any more, so this time they leave the shared B-rep itself.
    ASSERT_TRUE(other->convertBrep()); // now the only one
    EXPECT_EQ(shared->numChildren(VorEntity::VorREGION), 0);
}

// The bodies made for an export are temporary. The second write must leave as many kernel entities
// as the first, and the part must have no body data afterwards.
TEST_F(XTRoad, aBrepIsWrittenAsBodiesWithOrWithoutTheKernelOptionAndStaysAsItWas) {
    for (const auto kernel : {VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorMARBEL_ON}) {
        restart(kernel);
        const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1);
        content::addBrep(*part);
        // Static, because a lambda that captures nothing can be passed as a plain function pointer
        // and can still reach such a variable. It is set back for each kernel setting, as it
        // outlives the round.
        static int shown;
        shown = 0;
        static_cast<_VorCADExporter&>(*exporter).setAutoXTBrepQACallback(
            [](JtBrep* brep, JtXTBrep* bodies, VorClientData*) { return shown += brep && bodies; }, nullptr);
        exporter->setExportOption(X::VorAUTO_XTBREP_ON);
        ASSERT_TRUE(write(part, "auto" + std::to_string(kernel)));
        const int entities = numKernelEntities();
        ASSERT_TRUE(write(part, "auto" + std::to_string(kernel)));
        EXPECT_THAT(codes, IsEmpty());
        EXPECT_EQ(shown, 2);
        EXPECT_EQ(numKernelEntities(), entities);
        EXPECT_FALSE(_VorPart::cast(part)->hasXTBrepData());
    }
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    // The folders carry the number of the kernel setting, so both results are read and compared
    // under the setting that came last.
    for (const char* file : {"auto0/block.jt", "auto1/block.jt"}) {
        const Ptr<VorHierarchy> model = read(file);
        EXPECT_THAT(describeXT(partOf(model)),
                    testing::ContainsRegex("face 106 edge [0-9]+ material 0 1 0.25 1"));
        EXPECT_NEAR(meshVolume(partOf(model)), content::DrilledBlock::volume, 0.3);
    }
}

// With a coedge missing, the loop of the third face does not close. The export reports this and
// falls back to the B-rep, and a direct conversion fails and leaves the part as it was.
TEST_F(XTRoad, aBrepThatMakesNoBodyIsWrittenAsItIs) {
    const content::DrilledBlock block;
    VorLoop* loop = nullptr;
    block.faces[2]->getChild(loop, 0);
    loop->deleteChild(0);
    const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1);
    part->setUnits(VorMILLIMETERS);
    part->setBrep(Ptr<VorBrep>(block.brep()).get());
    exporter->setExportOption(X::VorAUTO_XTBREP_ON);
    const Messages errors(VorInfo::VorERROR);
    const Ptr<VorHierarchy> model = through(part);
    EXPECT_THAT(errors.text(), testing::HasSubstr("Face 2 (id 102): A loop is open."));
    EXPECT_FALSE(part->convertBrep());
    VorBrep* brep = nullptr;
    EXPECT_THAT(written, Contains(VorFault::VorXT_FAULT));
    EXPECT_EQ(numBodies(partOf(model)), 0);
    EXPECT_TRUE(partOf(model).getBrep(brep));
}

// One region may yield several bodies. The expected lists show their order, with the solid before
// the sheet, and the same list has to come back from a file.
TEST_F(XTRoad, aRegionBecomesASolidAndASheetWhereItHoldsBoth) {
    const auto typesOf = [](VorPart& part) {
        std::vector<int> types;
        // Counts up until the part has no further body, so the length of the list is checked along
        // with the types.
        for (int i = 0, body = 0; part.getBrep(i, body); ++i) types.push_back(quill::kernelBodyType(body));
        return types;
    };
    enum class Region { alone, besideASheet, withoutEdges, loose, withAFin, withATurnedSide };
    const std::pair<Region, std::vector<int>> cases[] = {
        {Region::alone, {VorXTBody::VorBODY_TYPE_SOLID}},
        {Region::besideASheet, {VorXTBody::VorBODY_TYPE_SOLID, VorXTBody::VorBODY_TYPE_SHEET}},
        {Region::withoutEdges, {VorXTBody::VorBODY_TYPE_SOLID}},
        {Region::loose, {VorXTBody::VorBODY_TYPE_SOLID}},
        {Region::withAFin, {VorXTBody::VorBODY_TYPE_SOLID, VorXTBody::VorBODY_TYPE_SHEET}},
        {Region::withATurnedSide, {VorXTBody::VorBODY_TYPE_SHEET}}};
    for (const auto& [region, types] : cases) {
        SCOPED_TRACE(int(region));
        const content::DrilledBlock block, other({9, 0, 0}), touching({4, 4, 0});
        if (region == Region::besideASheet) block.shell->addChild(other.faces[1]);
        if (region == Region::withAFin) block.shell->addChild(touching.faces[2]);
        // Without shared edges, the faces have to be joined by where they lie. The added fin
        // touches the block along one edge of it and may not spoil the solid. The first loop of a
        // face has four coedges and any further one has a single coedge, hence the start at 3 or
        // 0.
        if (region == Region::withoutEdges || region == Region::loose || region == Region::withAFin)
            for (const VorFace* face : {block.faces[0], block.faces[1], block.faces[2], block.faces[3],
                                        block.faces[4], block.faces[5], block.faces[6], touching.faces[2]})
                for (int l = 0; l < face->numChildren(); ++l)
                    for (int c = l ? 0 : 3; c >= 0; --c) meshes::coedgeOf(*face, l, c).deleteEdge();
        if (region == Region::loose) // by a thousandth of a millimetre
            for (int f = 0; f < 6; ++f) {
                // The shift depends on the face, so neighbours miss each other by different
                // amounts. The fifth corner is not the first one again unless a is 0: with a =
                // 0.00025 the loop ends 0.0005 beside its start in u.
                const double a = 2.5e-4 * (f % 3 - 1), b = 1 + 2.5e-4 * (f % 2);
                const double corners[][2] = {{a, a}, {b, -a}, {b, b}, {-a, b}, {-a, a}};
                for (int c = 0; c < 4; ++c)
                    meshes::coedgeOf(*block.faces[f], 0, c)
                        .setCurve(content::uvLine(corners[c][0], corners[c][1], corners[c + 1][0],
                                                  corners[c + 1][1]));
            }
        // A closed block with one side facing inwards has no clear inside. It stays a sheet, and
        // the warning names the side.
        if (region == Region::withATurnedSide) block.faces[2]->setReverseNormals(1);
        const Messages warnings;
        const Ptr<VorPart> part = partWith(block.shell, "block");
        ASSERT_TRUE(part->convertBrep());
        EXPECT_EQ(typesOf(*part), types);
        EXPECT_EQ(warnings.text().find("Face 2 (id 102): A face is turned") != std::string::npos,
                  region == Region::withATurnedSide);
        const Ptr<VorHierarchy> model = through(part);
        EXPECT_EQ(typesOf(partOf(model)), types);
    }
}

using Quad = std::array<content::Point, 4>;

/// Its first edge may miss the corner where it starts.
VorFace* faceOn(const Quad& q, bool named, bool loose) {
    // The faces share this id, so messages tell them apart by their index. With named unset, a
    // coedge has only its parameter curve and no edge.
    VorFace* face = VorEntityFactory::createFace(100);
    VorNURBSSurface* plane = VorEntityFactory::createNURBSSurface(1, 1, 2, 2);
    content::Numbers points;
    // The corners go around the face, but control points are stored row by row, so the last two
    // change places.
    for (const int corner : {0, 1, 3, 2}) points.insert(points.end(), q[corner].begin(), q[corner].end());
    plane->setControlPoints(points.data(), 3);
    plane->setKnots(content::lineKnots.data(), content::lineKnots.data());
    face->setSurface(plane);
    VorLoop& loop = content::addLoop(*face);
    const double u[] = {0, 1, 1, 0, 0}, v[] = {0, 0, 1, 1, 0};
    for (int i = 0; i < 4; ++i) {
        // A fraction of the length of the edge: on a side of 1000 mm, the edge starts 0.4 mm after
        // the corner. The curve in space and the one in the parameter plane are shifted alike, so
        // they agree with each other but not with the end of the last edge.
        const double off = loose && i == 0 ? 4e-4 : 0;
        VorEdge* edge = named ? VorEntityFactory::createEdge() : nullptr;
        content::Point start = q[i];
        for (int d = 0; d < 3; ++d) start[d] += off * (q[(i + 1) % 4][d] - start[d]);
        if (edge) edge->setCurve(content::line(start, q[(i + 1) % 4]));
        content::addCoedge(loop, edge, 1, content::uvLine(u[i] + off, v[i], u[i + 1], v[i + 1]));
    }
    return face;
}

// The sheets are 1 mm apart, one above the other or side by side, while a loose corner misses by
// up to 0.4 mm. Whatever tolerance closes the corner must stay too small to join the sheets. Eight
// edges, four to a sheet, prove that none was merged.
TEST_F(XTRoad, sheetsCloseToEachOtherStayApartThoughACornerIsLoose) {
    const Quad bottom{{{0, 0, 0}, {1000, 0, 0}, {1000, 700, 0}, {0, 700, 0}}},
        top{{{0, 0, 1}, {0, 700, 1}, {1000, 700, 1}, {1000, 0, 1}}},
        beside{{{1001, 0, 0}, {2000, 0, 0}, {2000, 700, 0}, {1001, 700, 0}}};
    for (const Quad& other : {top, beside})
        for (const bool named : {true, false})
            for (const bool bothLoose : {false, true}) {
                SCOPED_TRACE(testing::Message() << (other == top ? "parallel" : "a slit")
                                                << (named ? ", named" : "") << (bothLoose ? ", both" : ""));
                VorShell* shell = VorEntityFactory::createShell();
                shell->addChild(faceOn(bottom, named, true));
                shell->addChild(faceOn(other, named, bothLoose));
                const Ptr<VorPart> part = partWith(shell, "sheets");
                const Messages warnings;
                ASSERT_TRUE(part->convertBrep());
                EXPECT_EQ(warnings.text().find("no solid"), std::string::npos);
                int body = 0;
                ASSERT_TRUE(part->getBrep(0, body));
                EXPECT_EQ(quill::kernelBodyType(body), VorXTBody::VorBODY_TYPE_SHEET);
                EXPECT_EQ(
                    marbel::Contents(*marbel::as<marbel::Body>(marbel::kernel().find(body))).edges.size(),
                    8u);
            }
}

// Many edges lie near others here without bounding a space: three layers half a millimetre apart,
// and strips only 0.4 mm wide. They are plain sheets, so no warning about a missed solid may
// appear.
TEST_F(XTRoad, layersOfASkinAndNarrowStripsAreNotTakenForAnAlmostClosedSolid) {
    std::vector<Quad> skin;
    for (const double z : {0., 0.5, 1.})
        for (const double x : {0., 500.})
            skin.push_back({{{x, 0, z}, {x + 500, 0, z}, {x + 500, 700, z}, {x, 700, z}}});
    const Quad strip{{{0, 0, 0}, {1000, 0, 0}, {1000, 0.4, 0}, {0, 0.4, 0}}},
        beside{{{0, 0.4, 0}, {1000, 0.4, 0}, {1000, 0.8, 0}, {0, 0.8, 0}}},
        upright{{{0, 0.4, 0}, {1000, 0.4, 0}, {1000, 0.4, 0.4}, {0, 0.4, 0.4}}};
    for (const std::vector<Quad>& faces : {skin, {strip, beside}, {strip, upright}}) {
        VorShell* shell = VorEntityFactory::createShell();
        for (const Quad& face : faces) shell->addChild(faceOn(face, false, false));
        const Messages warnings;
        ASSERT_TRUE(partWith(shell, "sheet")->convertBrep());
        EXPECT_EQ(warnings.text().find("no solid"), std::string::npos);
    }
}

TEST_F(XTRoad, aHoleOfManyShortEdgesStaysInItsSheet) {
    VorFace* face = faceOn({{{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}}, false, false);
    VorLoop& hole = content::addLoop(*face);
    constexpr int count = 1000;
    const auto at = [](int i) {
        // The negative angle makes the hole run clockwise, against the outline. The remainder
        // brings the last point back to exactly the first one.
        const double angle = -2 * std::numbers::pi * (i % count) / count;
        return std::array{0.5 + 0.001 * std::cos(angle), 0.5 + 0.001 * std::sin(angle)};
    };
    for (int i = 0; i < count; ++i)
        content::addCoedge(hole, nullptr, 1, content::uvLine(at(i)[0], at(i)[1], at(i + 1)[0], at(i + 1)[1]));
    VorShell* shell = VorEntityFactory::createShell();
    shell->addChild(face);
    const Ptr<VorPart> part = partWith(shell, "sheet");
    ASSERT_TRUE(part->convertBrep());
    int body = 0;
    ASSERT_TRUE(part->getBrep(0, body));
    EXPECT_EQ(marbel::Contents(*marbel::as<marbel::Body>(marbel::kernel().find(body))).edges.size(),
              4u + count);
}

// Six faces with 24 edges of their own, each face with one corner that is off by 0.28 or 0.4 mm.
// They can be joined only by their position, with a tolerance that bridges these gaps but not the
// height of 100 mm.
TEST_F(XTRoad, looseFacesThatShareNoEdgeBecomeASolid) {
    const auto at = [](int corner) {
        // The bits of the number pick the side for x, y and z: corner 5 is binary 101, which is
        // (1000, 0, 100).
        return content::Point{corner & 1 ? 1000. : 0, corner & 2 ? 700. : 0, corner & 4 ? 100. : 0};
    };
    for (const bool named : {true, false}) {
        SCOPED_TRACE(named);
        VorShell* shell = VorEntityFactory::createShell();
        for (const std::array<int, 4> q :
             {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {1, 3, 7, 5}, {3, 2, 6, 7}, {2, 0, 4, 6}})
            shell->addChild(faceOn({at(q[0]), at(q[1]), at(q[2]), at(q[3])}, named, true));
        const Ptr<VorPart> part = partWith(shell, "box");
        ASSERT_TRUE(part->convertBrep());
        int body = 0;
        ASSERT_TRUE(part->getBrep(0, body));
        EXPECT_EQ(quill::kernelBodyType(body), VorXTBody::VorBODY_TYPE_SOLID);
    }
}

// A lid that is off by 0.05 mm looks like a mistake and is reported, in the messages as well as in
// the codes of an export. A lid that fits gives a solid, and one 50 mm too high is an open box on
// purpose, so both stay silent.
TEST_F(XTRoad, facesThatAlmostCloseOffASpaceAreNamed) {
    const auto box = [](double off) { // its top lies that much too high
        const auto at = [=](int corner) {
            return content::Point{corner & 1 ? 1000. : 0, corner & 2 ? 700. : 0, corner & 4 ? 100. : 0};
        };
        VorShell* shell = VorEntityFactory::createShell();
        for (const std::array<int, 4> q :
             {std::array{4, 5, 7, 6}, {0, 2, 3, 1}, {0, 1, 5, 4}, {1, 3, 7, 5}, {3, 2, 6, 7}, {2, 0, 4, 6}}) {
            Quad corners{at(q[0]), at(q[1]), at(q[2]), at(q[3])};
            // The shell is still empty at the first face, which is the top, so only that one is
            // lifted.
            if (shell->numChildren() == 0)
                for (content::Point& corner : corners) corner[2] += off;
            shell->addChild(faceOn(corners, false, false));
        }
        return partWith(shell, "box");
    };
    for (const double off : {0., 0.05, 50.}) { // the last is meant to be open
        SCOPED_TRACE(off);
        const Messages warnings;
        ASSERT_TRUE(box(off)->convertBrep());
        EXPECT_EQ(warnings.text().find("part 'box' are no solid.\nFace 0 (id 100): Edges lie") !=
                      std::string::npos,
                  off == 0.05)
            << warnings.text();
        exporter->setExportOption(X::VorAUTO_XTBREP_ON);
        through(box(off));
        // The comparison counts as 1 or 0, so the fault has to be reported exactly once for the
        // middle case and not at all for the others.
        EXPECT_EQ(std::ranges::count(written, VorFault::VorXT_FAULT), off == 0.05);
    }
}

// Rounding to floats moves the points further the farther out they lie: the spacing is about
// 0.00006 at 700, 0.0005 at 5000 and 0.004 at 50000. Neither part has edges that could hold its
// faces together, so the conversion after reading has to allow for this.
TEST_F(XTRoad, partsFarFromTheOriginStaySolidsInFilesOfSinglePrecision) {
    constexpr double radius = 10;
    const double bend = std::sqrt(0.5);
    exporter->setExportOption(X::VorSINGLE);
    for (const double far : {700., 5000., 50000.}) {
        SCOPED_TRACE(far);
        const content::Point at{far + 0.1, -far / 3, far / 7};
        VorNURBSSurface* ball = VorEntityFactory::createNURBSSurface(2, 2, 9, 5);
        ball->setKnots(content::circleKnots.data(), halfCircleKnots.data());
        ASSERT_TRUE(ball->setControlPoints(turned({{0, -radius, 1},
                                                   {radius, -radius, bend},
                                                   {radius, 0, 1},
                                                   {radius, radius, bend},
                                                   {0, radius, 1}},
                                                  at)
                                               .data(),
                                           4));
        VorFace* face = VorEntityFactory::createFace(1);
        face->setSurface(ball);
        VorLoop& loop = content::addLoop(*face);
        const double u[] = {0, 1, 1, 0, 0}, v[] = {0, 0, 2, 2, 0};
        // One turn around the whole parameter rectangle, with both poles and both sides of the
        // seam, given only as parameter curves.
        for (int i = 0; i < 4; ++i)
            content::addCoedge(loop, nullptr, 1, content::uvLine(u[i], v[i], u[i + 1], v[i + 1]));
        VorShell* shell = VorEntityFactory::createShell();
        shell->addChild(face);
        const Ptr<VorHierarchy> withPoles = through(partWith(shell, "ball"));
        expectSolidOnceConverted(partOf(withPoles), 4 * std::numbers::pi * std::pow(radius, 3) / 3, 0.01);

        // The radius serves as the scale of the block here, which is why its volume grows with the
        // third power.
        const content::DrilledBlock block(at, radius);
        for (const VorFace* side : block.faces)
            for (int l = 0; l < side->numChildren(); ++l)
                for (int c = l ? 0 : 3; c >= 0; --c) meshes::coedgeOf(*side, l, c).deleteEdge();
        const Ptr<VorHierarchy> withoutEdges = through(partWith(block.shell, "block"));
        expectSolidOnceConverted(partOf(withoutEdges), block.volume * std::pow(radius, 3), 0.01);
    }
}

// Floats are 0.0625 apart at a million, so a tolerance taken from that spacing comes close to the
// thickness of the plate. Too generous a tolerance would press top and bottom together, and the
// volume of 175000 would be lost.
TEST_F(XTRoad, thinPartsFarFromTheOriginKeepTheirThickness) {
    constexpr double far = 1e6, thickness = 0.25; // whole numbers look like rounded ones
    const auto at = [](int corner) {
        return content::Point{far + (corner & 1 ? 1000 : 0), corner & 2 ? 700. : 0,
                              corner & 4 ? thickness : 0};
    };
    VorShell* shell = VorEntityFactory::createShell();
    for (const std::array<int, 4> q :
         {std::array{4, 5, 7, 6}, {0, 2, 3, 1}, {0, 1, 5, 4}, {1, 3, 7, 5}, {3, 2, 6, 7}, {2, 0, 4, 6}})
        shell->addChild(faceOn({at(q[0]), at(q[1]), at(q[2]), at(q[3])}, false, false));
    const Ptr<VorPart> part = partWith(shell, "plate");
    expectSolidOnceConverted(*part, 1000 * 700 * thickness, 0.01);
}

// Two blocks stand corner to corner and share one upright edge, where four faces meet. That is
// still accepted as a solid. With only three faces of the second block, one of them hangs on the
// edge alone, and the conversion has to fail.
TEST_F(XTRoad, aBrepThatTouchesItselfAlongAnEdgeBecomesASolid) {
    const auto coedgeOf = [](VorFace* face, int index) {
        VorLoop* loop = nullptr;
        VorCoedge* coedge = nullptr;
        face->getChild(loop, 0), loop->getChild(coedge, index);
        return coedge;
    };
    for (const std::size_t shared : {7, 3}) { // with three faces one of them hangs on the edge alone
        const content::DrilledBlock block, beside({4, 4, 0});
        VorEdge* edge = coedgeOf(block.faces[3], 1)->edge();
        // Both faces of the second block that end at this edge are switched to the edge of the
        // first, so the blocks are joined through one object and not just by position.
        coedgeOf(beside.faces[2], 3)->setEdge(edge);
        coedgeOf(beside.faces[5], 1)->setEdge(edge);
        for (std::size_t f = 0; f < shared; ++f) block.shell->addChild(beside.faces[f]);
        const Ptr<VorPart> part = VorEntityFactory::createPart("blocks", 1);
        part->setUnits(VorMILLIMETERS);
        part->setBrep(Ptr<VorBrep>(block.brep()).get());
        ASSERT_EQ(part->convertBrep(), shared == 7);
        if (shared < 7) continue;
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        const Ptr<VorHierarchy> model = through(part);
        VorXTBody* body = nullptr;
        VorXTBody::VorXTBodyType type;
        int count = 0;
        VorEntityList* faults = nullptr;
        ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
        EXPECT_TRUE(body->findType(type, Checked()) && body->checkValidity(count, faults, Checked()));
        const Ptr<VorEntityList> found = faults;
        EXPECT_EQ(type, VorXTBody::VorBODY_TYPE_SOLID);
        EXPECT_EQ(count, 0);
        EXPECT_NEAR(meshVolume(partOf(model)), 2 * content::DrilledBlock::volume, 0.6);
    }
}

// Late loading leaves the parts in their files until they are needed, and the same files are then
// written again. Their content has to be fetched before it is overwritten. Two trips show that
// nothing fades, and the part used twice is compared with the original as well as the separate
// one.
TEST_F(XTRoad, aPartInTwoPlacesAndFilesOfItsOwnIsReadLateAndWrittenOverThem) {
    const Ptr<VorPart> part = pin();
    exporter->setExportOption(X::VorPER_PART);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    ASSERT_TRUE(write(models::assembly("kit", {part, models::placed(part, 50, 0, 0), pin("other")})));
    for (int trip = 0; trip < 2; ++trip) ASSERT_TRUE(write(read("out/kit.jt")));
    const Ptr<VorHierarchy> model = read("out/kit.jt");
    EXPECT_EQ(describeXT(partOf(model, 0)), describeXT(*part));
    EXPECT_EQ(describeXT(partOf(model, 2)), describeXT(*part));
}

} // namespace
