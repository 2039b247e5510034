/*
 * Tests how B-reps are turned into triangles, and how their parts are edited, shared, printed and
 * released. Many tests take a DrilledBlock, a block of 4 x 4 x 2 with a round hole of radius 1,
 * change it, tessellate it and pass the result to Solid, which gives the volume, the area of each
 * colour and whether the surface is closed. Others build a single face by hand under onlyFaceOf.
 * Messages gathers the warnings or errors in which a test then looks for a text.
 */
#include "Meshes.h"

#include <Folder.h>
#include <Library.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <roads/content/Brep.h>

#include <gmock/gmock.h>

#include <functional>
#include <limits>
#include <numbers>
#include <span>

namespace {

using content::DrilledBlock;
using meshes::coedgeOf;
using meshes::Solid;
using std::numbers::pi;
using testing::HasSubstr;
using F = VorEntityFactory;
using Brep = LibraryTest;

TEST_F(Brep, MeshesEachLookIntoASetOfItsOwn) {
    const DrilledBlock block;
    for (int side : {2, 3}) block.faces[side]->setMaterial(content::paint(1)); // equal, but not the same
    block.faces[6]->setMaterial(content::paint(0.5f));
    VorEntityList* made = nullptr;
    ASSERT_TRUE(block.brep()->tessellate(meshes::tolerances(0.001), made));
    // The two sides share a set because their materials are equal, the wall of the hole has its
    // own, and the four unpainted faces make the third.
    EXPECT_EQ(made->length(), 3);
    Solid solid(made);
    EXPECT_TRUE(solid.isClosed());
    EXPECT_NEAR(solid.volume, DrilledBlock::volume, 0.02);
    // Two sides of 4 x 2 give 16, and the wall, 2 pi around and 2 high, gives 4 pi.
    EXPECT_NEAR(solid.areas[1], 16, 1e-4);
    EXPECT_NEAR(solid.areas[0.5f], 4 * pi, 0.01);
}

TEST_F(Brep, MeshesOneFaceAndOneEdge) {
    const DrilledBlock block;
    VorTriStripSet* strips = nullptr;
    ASSERT_TRUE(block.faces[1]->tessellate(meshes::tolerances(0.001), strips));
    Solid top;
    top.add(*VorEntityPtr<VorShape>(strips));
    // Faces without a material are summed under -1. This one is a square of 16 less the hole.
    EXPECT_NEAR(top.areas[-1], 16 - pi, 0.01);

    VorLineStripSet* rim = nullptr;
    ASSERT_TRUE(coedgeOf(*block.faces[1], 1, 0).edge()->tessellate(meshes::tolerances(0.01, 0), rim));
    float *points = nullptr, *none = nullptr;
    int count = 0, n = 0;
    VorEntityPtr<VorShape>(rim)->getInternal(points, count, none, n, none, n, none, n, 0);
    // A chord that strays from a circle of radius 1 by at most 0.01 spans at most 0.283 radians,
    // so at least 23 of them are needed. The upper bound catches a rim cut far finer than was
    // asked.
    EXPECT_GT(count, 22);
    EXPECT_LT(count, 70);
    for (int i = 0; i < count; ++i)
        EXPECT_NEAR(std::hypot(points[3 * i] - 2, points[3 * i + 1] - 2), 1, 1e-5);
    F::deleteMemory(points);
}

TEST_F(Brep, TurnsTheRimOfAHoleByNoMoreThanTheAngle) {
    for (const double most : {5, 4, 3}) {
        VorEntityList* made = nullptr;
        // A distance of 1 is as large as the radius, so only the angle keeps the rim fine.
        ASSERT_TRUE(DrilledBlock().brep()->tessellate(meshes::tolerances(1, most * pi / 180), made));
        const VorEntityPtr<VorEntityList> shapes = made;
        std::vector<double> angles;
        for (int i = 0; i < shapes->length(); ++i)
            _VorShape::cast(static_cast<VorShape*>((*shapes)[i]))
                ->getJtShape()
                ->forEachTriangle([&](const JtVec3f* corners, const JtVec3f*) {
                    // Triangles share corners, so a point may be collected several times; once
                    // sorted, that only adds gaps of 0.
                    for (const JtVec3f& p : std::span(corners, 3))
                        if (p[2] == 2 && std::hypot(p[0] - 2, p[1] - 2) < 1.01)
                            angles.push_back(std::atan2(p[1] - 2, p[0] - 2) * 180 / pi);
                });
        std::ranges::sort(angles);
        // Closes the circle, so that the gap where atan2 jumps from 180 to -180 degrees is
        // measured too.
        angles.push_back(angles.front() + 360);
        double turn = 0;
        for (std::size_t i = 1; i < angles.size(); ++i) turn = std::max(turn, angles[i] - angles[i - 1]);
        EXPECT_LT(turn, 5) << most;
    }
}

TEST_F(Brep, FollowsWhatIsAddedAndDeletedAfterAMesh) {
    // The second block is twice as long in each direction and so counts as eight. It starts at x =
    // 9, clear of the first, which ends at 4.
    const DrilledBlock first, second({9, 0, 0}, 2);
    const auto brep = first.brep();
    const auto blocks = [&] {
        const Solid solid = meshes::of(*brep, 0.001);
        // The volume of an open surface means nothing, so -1 stands for it.
        return solid.isClosed() ? std::round(solid.volume / DrilledBlock::volume) : -1;
    };
    EXPECT_EQ(blocks(), 1);
    brep->addChild(second.region.get());
    EXPECT_EQ(blocks(), 9);
    brep->deleteChild(VorEntity::VorREGION, 0);
    EXPECT_EQ(blocks(), 8);
    second.shell->deleteChild(6); // which the B-rep isn't told
    // Without the wall of its hole the block is open, which shows only if the mesh is made from
    // the present faces and not kept from an earlier call.
    EXPECT_EQ(blocks(), -1);
}

TEST_F(Brep, HasABoxThatFollowsEditsUnlessItWasSet) {
    const DrilledBlock large({}, 100), small({5, 0, 0});
    const auto brep = large.brep();
    const auto reach = [&] {
        VorPoint *low = nullptr, *high = nullptr;
        double xyz[3] = {};
        if (brep->getBBox(low, high)) high->get(xyz);
        // Takes over the two points that getBBox hands out and releases them when the lambda
        // returns.
        const VorEntityPtr<VorPoint> corners[] = {low, high};
        return xyz[0];
    };
    // There is no box before calcBBox, so the 0 is left. Later the far side lies at 4 * 100, and
    // after the blocks are swapped at 5 + 4, without another call of calcBBox.
    EXPECT_EQ(reach(), 0);
    brep->calcBBox();
    EXPECT_EQ(reach(), 400);
    brep->deleteChild(VorEntity::VorREGION, 0);
    brep->addChild(small.region.get());
    EXPECT_EQ(reach(), 9);
    const VorEntityPtr<VorPoint> low = F::createPoint(0, 0, 0), high = F::createPoint(50, 50, 50);
    brep->setBBox(low, high);
    brep->addChild(large.region.get());
    brep->calcBBox();
    // A box that was set stays as it is, although large reaches to 400 and calcBBox is called.
    EXPECT_EQ(reach(), 50);
}

TEST_F(Brep, MakesUpForCurvesThatAreMissingOnOneSide) {
    for (const bool inPlane : {false, true}) {
        const DrilledBlock block;
        VorLoop* loop = nullptr;
        VorCoedge* coedge = nullptr;
        for (VorFace* face : block.faces)
            for (int l = 0; face->getChild(loop, l); ++l)
                for (int c = 0; loop->getChild(coedge, c); ++c)
                    inPlane ? coedge->deleteCurve() : coedge->edge()->deleteCurve();
        const Messages warnings;
        const Solid solid = meshes::of(*block.brep());
        EXPECT_TRUE(solid.isClosed()) << inPlane;
        EXPECT_NEAR(solid.volume, DrilledBlock::volume, 0.1);
    }
}

// Builds the chain from the B-rep down to one empty face. Each child is held by its parent, so the
// plain pointer is good only while the B-rep lives.
VorFace* onlyFaceOf(VorBrep& brep) {
    VorRegion* region = F::createRegion();
    VorShell* shell = F::createShell();
    VorFace* face = F::createFace(1);
    brep.addChild(region), region->addChild(shell), shell->addChild(face);
    return face;
}

TEST_F(Brep, MissesTheCurveOfAnEdgeOnlyWhereThatIsNoPole) {
    for (const double width : {0., 1.}) {
        const VorEntityPtr<VorBrep> brep = F::createBrep();
        VorFace* const face = onlyFaceOf(*brep);
        VorNURBSSurface* surface = F::createNURBSSurface(1, 1, 2, 2);
        // With a width of 0 the last two points coincide, and the side at v = 1 shrinks to a pole.
        surface->setControlPoints(content::Numbers{0, 0, 0, 1, 0, 0, 0, 1, 0, width, 1, 0}.data(), 3);
        surface->setKnots(content::lineKnots.data(), content::lineKnots.data());
        face->setSurface(surface);
        VorLoop& loop = content::addLoop(*face);
        const double corners[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
        for (int i = 0; i < 4; ++i) {
            VorEdge* edge = F::createEdge(i);
            // Edge 2 runs along that side. The other three all get the same line, since here it
            // only matters that they have a curve.
            if (i != 2) edge->setCurve(content::line({0, 0, 0}, {1, 0, 0}));
            content::addCoedge(
                loop, edge, 1,
                content::uvLine(corners[i][0], corners[i][1], corners[i + 1][0], corners[i + 1][1]));
        }
        const Messages warnings;
        meshes::of(*brep);
        EXPECT_EQ(warnings.text().find("edge has no xyz curve") == std::string::npos, width == 0);
    }
}

TEST_F(Brep, BearsPolesThatCurvesMissByRoundingOrThatAreNowhere) {
    const double past = std::nextafter(3 * 0.7, 9); // where a curve ends on a surface up to 3 * 0.7
    const content::Numbers knots{0, 0, 3 * 0.7, 3 * 0.7}, uvKnots{0.3, 0.3, past - 0.3, past - 0.3};
    for (const double w : {1., 0.}) { // with weights of 0 there is no face to mesh
        const VorEntityPtr<VorBrep> brep = F::createBrep();
        VorFace* const face = onlyFaceOf(*brep);
        VorNURBSSurface* surface = F::createNURBSSurface(1, 1, 2, 2);
        // The coordinates are already multiplied by their weight. With w = 1 the last two points
        // meet at (0, 1, 0); with w = 0 all their numbers are 0, and they have no place at all.
        surface->setControlPoints(content::Numbers{0, 0, 0, 1, 1, 0, 0, 1, 0, w, 0, w, 0, w, 0, w}.data(),
                                  4); // a triangle
        surface->setKnots(knots.data(), knots.data());
        face->setSurface(surface);
        VorLoop& loop = content::addLoop(*face);
        const double corners[][2] = {{0, 0}, {past, 0}, {past, past}, {0, past}, {0, 0}};
        for (int i = 0; i < 4; ++i) // edges without curves
            content::addCoedge(
                loop, F::createEdge(i), 1,
                content::filled(F::createUVCurve(1, 2), uvKnots,
                                {corners[i][0], corners[i][1], corners[i + 1][0], corners[i + 1][1]}, 2));
        // The triangle has two sides of length 1 at a right angle and so an area of 1/2.
        EXPECT_NEAR(meshes::of(*brep).areas[-1], w / 2, 1e-5);
    }
}

TEST_F(Brep, NamesAFaceThatIsBadAndMeshesTheOthers) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // The damages are, in turn: no surface, one without points, a degree of 3 with only two
    // points, points that are not numbers, a coedge with neither curve nor edge, and a loop with a
    // gap.
    const std::function<void(VorFace&)> damages[] = {
        [](VorFace& face) { face.setSurface(nullptr); },
        [](VorFace& face) { face.setSurface(F::createNURBSSurface(1, 1, 2, 2)); },
        [](VorFace& face) { face.setSurface(F::createNURBSSurface(3, 1, 2, 2)); },
        [=](VorFace& face) {
            static_cast<VorNURBSSurface*>(face.surface())
                ->setControlPoints(content::Numbers(12, nan).data(), 3);
        },
        [](VorFace& face) { coedgeOf(face, 0, 1).deleteCurve(), coedgeOf(face, 0, 1).deleteEdge(); },
        [](VorFace& face) {
            VorLoop* loop = nullptr;
            face.getChild(loop, 0), loop->deleteChild(1);
        },
    };
    for (const auto& damage : damages) {
        SCOPED_TRACE(&damage - damages);
        const Messages warnings;
        const DrilledBlock block;
        block.faces[6]->setMaterial(content::paint(1));
        damage(*block.faces[2]);
        const VorEntityPtr<VorPart> part = F::createPart("block", 1);
        part->setBrep(block.brep().get());
        ASSERT_TRUE(part->generateULP(0.01f));
        for (Solid solid : {meshes::of(*block.brep(), 0.001), meshes::ofULP(*part, 0.001)}) {
            // Two lids and three of the four sides are left, as face 2 is a side.
            EXPECT_NEAR(solid.areas[-1], 2 * (16 - pi) + 3 * 8, 0.02);
            EXPECT_NEAR(solid.areas[1], 4 * pi, 0.01); // a later face keeps its colour
        }
        EXPECT_THAT(warnings.text(), HasSubstr("Face 2 (id 102) could not be tessellated"));
        EXPECT_THAT(warnings.text(), HasSubstr("generateULP. Face 2 could not be converted"));
    }
}

TEST_F(Brep, LetsGoOfEverythingInAnyOrder) {
    const VorEntityPtr<VorPoint> point = F::createPoint();
    const VorEntityPtr<VorXYZCurve> curve = content::line({0, 0, 0}, {1, 0, 0});
    // Sorted at the start, so that next_permutation goes through all 24 orders before it reports
    // the end.
    int order[] = {0, 1, 2, 3};
    do {
        VorVertex* vertex = F::createVertex();
        VorEdge *edge = F::createEdge(), *earlier = F::createEdge();
        VorCoedge* coedge = F::createCoedge();
        VorLoop* loop = F::createLoop();
        VorEntityPtr<VorEntity> held[] = {vertex, edge, coedge, loop};
        vertex->setPoint(point), vertex->setPoint(point);
        // The coedge first gets earlier, then edge in its place, then edge again. Nothing in held
        // stands for earlier, so it has to go by itself; otherwise it would keep its reference to
        // curve, and the count below would be too high.
        for (VorEdge* each : {earlier, edge, edge}) {
            each->setCurve(curve);
            each->setStartVertex(vertex);
            vertex->addEdgeToList(each);
            coedge->setEdge(each);
        }
        loop->addChild(coedge);
        for (int i : order) held[i].reset();
        // Only the test's own reference may be left. Vertex and edge know each other, and if each
        // counted the other, neither would go and both would keep what they hold.
        EXPECT_EQ(point->refCount(), 1);
        EXPECT_EQ(curve->refCount(), 1);
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(Brep, SurvivesBeingGivenWhatOnlyItHolds) {
    const VorEntityPtr<VorFace> face = F::createFace();
    VorMaterial* material = content::paint(1);
    VorSurface* surface = F::createNURBSSurface(1, 1, 2, 2);
    const VorEntityPtr<VorPart> part = F::createPart("p", 1);
    VorWrep* wrep = F::createWrep();
    // In the second round each setter is given the object that it alone holds. Releasing the old
    // value before taking the new one would destroy it.
    for (int i = 0; i < 2; ++i) face->setMaterial(material), face->setSurface(surface), part->setWrep(wrep);
    for (const VorRefCounted* held : std::initializer_list<VorRefCounted*>{material, surface, wrep})
        EXPECT_EQ(held->refCount(), 1);
}

TEST_F(Brep, IsBuiltOnTheEntityStack) {
    const DrilledBlock block;
    const VorEntityPtr<VorEntityStack> stack = F::createEntityStack();
    const VorEntityPtr<VorPart> part = F::createPart("block", 1);
    for (VorEntity* entity :
         std::initializer_list<VorEntity*>{part, F::createBrep(), F::createRegion(), F::createShell()})
        stack->push(entity);
    // Each face is joined to the shell as soon as it is pushed, which leaves the shell on top for
    // the next one.
    for (VorFace* face : block.faces) {
        stack->push(face);
        ASSERT_TRUE(stack->combineEntities());
    }
    // Four entities are left and take three steps: shell into region, region into B-rep, B-rep
    // into part.
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(stack->combineEntities());
    VorEntityList* shapes = nullptr;
    ASSERT_TRUE(part->tessellateVorBrep(meshes::tolerances(), shapes));
    EXPECT_TRUE(Solid(shapes).isClosed());
}

TEST_F(Brep, PrintsItselfOrSaysThatItCannot) {
    const VorEntityPtr<VorPart> part = F::createPart("block", 1);
    content::addBrep(*part);
    VorBrep* brep = nullptr;
    VorWrep* wrep = nullptr;
    part->getBrep(brep), part->getWrep(wrep);
    const Folder folder;
    const fs::path file = folder / "printed";
    const Messages warnings;
    ASSERT_TRUE(brep->print(file.c_str()));
    const auto brepSize = fs::file_size(file);
    ASSERT_TRUE(wrep->print(file.c_str()));
    // The second print replaces the first in the same file, so the size had to be noted in
    // between.
    EXPECT_GT(brepSize, fs::file_size(file));
    EXPECT_GT(fs::file_size(file), 100u);
    EXPECT_EQ(warnings.text(), "");
    // Nothing can be created below a regular file, so this path cannot be opened, whatever rights
    // the user has.
    EXPECT_FALSE(brep->print((file / "below").c_str()));
    EXPECT_FALSE(wrep->print((file / "below").c_str()));
    EXPECT_NE(warnings.text(), "");
}

TEST_F(Brep, MakesNoLightFormOfNothingOrWithABadPrecision) {
    const VorEntityPtr<VorPart> part = F::createPart("block", 1);
    part->setUnits(VorINCHES);
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(part->generateULP(0.01f));
    EXPECT_THAT(errors.text(), HasSubstr("VorPart::generateULP. No Brep to generate ULP from!\n"));
    // The block is a temporary, so from here on the part has to keep the B-rep alive.
    part->setBrep(DrilledBlock().brep().get());
    // One value is too small and one too large. NaN compares false with any limit, so a check for
    // only those two cases would let it through.
    for (const float precision : {0.0005f, 0.2f, std::nanf("")}) EXPECT_FALSE(part->generateULP(precision));
    // After the refused calls there must be no light form at all, and so no triangles either.
    EXPECT_FALSE(part->hasULP());
    EXPECT_EQ(meshes::ofULP(*part).triangles, 0);
    for (const float precision : {0.001f, 0.1f}) EXPECT_TRUE(part->generateULP(precision));
    EXPECT_NEAR(meshes::ofULP(*part).volume, DrilledBlock::volume, 0.1);
}

} // namespace
