/*
 * Exercises the editable tree of bodies, faces, loops, fins and edges: the order of children, the
 * geometry and attributes a node accepts, and what survives a reload from a kernel body. The tests
 * read both the returned bool and the shared error, which the next call may overwrite. A refusal
 * need not set a code, as some calls return false and leave error at 0. An edge's interval and a
 * face's outer loop can be asked for only after prepare().
 */
#include "XT.h"

using namespace quill;

namespace {

using Topology = XTTest;

TEST_F(Topology, AListStaysInStepWithTheStore) {
    const Ptr<VorXTLoop> loop = F::createXTLoop(error), other = F::createXTLoop(error);
    std::vector<Ptr<VorXTFin>> fin;
    for (int i = 0; i < 6; ++i) fin.emplace_back(F::createXTFin(error));
    // Walks the children by index and the stored chain of fins side by side, and returns their
    // positions in fin. MBL_LOOP_ask_fin takes the previous tag and writes the next one into the
    // same variable: 0 asks for the first fin and comes back after the last, so the final check
    // rules out a surplus fin.
    const auto order = [&] {
        std::vector<int> numbers;
        int tag = 0;
        for (int i = 0; i < loop->numChildren(error); ++i) {
            MBL_LOOP_ask_fin(tagOf(loop), tag, tag);
            EXPECT_EQ(tag, tagOf(child<VorXTFin>(loop.get(), i)));
            numbers.push_back(
                int(std::find(fin.begin(), fin.end(), child<VorXTFin>(loop.get(), i)) - fin.begin()));
        }
        MBL_LOOP_ask_fin(tagOf(loop), tag, tag);
        EXPECT_EQ(tag, 0);
        return numbers;
    };
    // The list grows as 0, then 1 0, then 1 2 0, then 1 2 0 3. A null predecessor means the front,
    // and an index equal to the length, here 3, appends.
    loop->addChild(fin[0], error);
    loop->insertChild(fin[1], nullptr, error);
    loop->insertChild(fin[2], fin[1], error);
    loop->insertChild(fin[3], 3, error);
    EXPECT_THAT(order(), ElementsAre(1, 2, 0, 3));

    other->addChild(fin[5], error);
    EXPECT_FALSE(loop->insertChild(fin[4], fin[5], error)); // behind a stranger
    EXPECT_FALSE(loop->addChild(fin[5], error));            // another's child
    EXPECT_FALSE(loop->addChild(fin[0], error));            // twice
    EXPECT_FALSE(loop->addChild(static_cast<VorXTFin*>(nullptr), error));
    EXPECT_FALSE(loop->insertChild(fin[4], 5, error));
    EXPECT_EQ(error, 0);
    // Four children have the indices 0 to 3, so 4 is just out of range. Unlike the refused
    // insertions, this sets a code.
    EXPECT_FALSE(loop->deleteChild(4, error));
    EXPECT_EQ(error, 1002);
    EXPECT_TRUE(loop->deleteChild(1, error));
    EXPECT_THAT(order(), ElementsAre(1, 0, 3));
    // This fin was at index 1 and has left the loop; without one it takes no sense.
    EXPECT_FALSE(fin[2]->setSense(0, error));
    EXPECT_EQ(error, 11102);
}

TEST_F(Topology, GeometryIsTakenOnlyWhereItFits) {
    const Ptr<VorXTFin> fin = F::createXTFin(error);
    const Ptr<VorXTEdge> edge = F::createXTEdge(error);
    const Ptr<VorXTLine> line = F::createXTLine(origin.data(), alongX.data(), error);
    EXPECT_FALSE(fin->setCurve(line, error));
    EXPECT_EQ(error, 1007);
    EXPECT_FALSE(fin->deleteCurve(error));
    EXPECT_TRUE(edge->deleteCurve(error));

    VorXTCurve* held = nullptr;
    int sense = 1;
    // A sense of 2 is not refused but reads back as 0. The variable starts at 1, so that 0 cannot
    // be a leftover.
    EXPECT_TRUE(edge->setCurve(line, 2, error));
    edge->getCurve(held, sense, error);
    EXPECT_EQ(std::pair(held, sense), (std::pair<VorXTCurve*, int>(line, 0)));
    EXPECT_TRUE(edge->deleteCurve(error));
    // The getter added no reference and the edge has dropped its own, so only the Ptr here still
    // counts.
    EXPECT_EQ(line->refCount(), 1);

    const Messages warnings;
    EXPECT_FALSE(
        Ptr<VorXTFace>(F::createXTFace(error))->setSurface(Ptr<VorXTMesh>(F::createXTMesh(error)), error));
    EXPECT_THAT(warnings.text(), HasSubstr("mesh must be completed."));
}

TEST_F(Topology, PrecisionIntervalAndOuterLoop) {
    const Ptr<VorXTBody> body = cylinder();
    VorXTFace* top = facesOf(body)[2];
    VorXTEdge* edge = edgeOf(top);
    double precision = 0, from = 1, to = 1;
    EXPECT_FALSE(edge->setPrecision(-1e-6, error));
    EXPECT_EQ(error, 1006);
    // 0.002 mm are 2 micrometres; setter and getter each convert by the unit they are given.
    edge->setPrecision(VorMILLIMETERS, 0.002, error);
    edge->getPrecision(VorMICROMETERS, precision, error);
    EXPECT_DOUBLE_EQ(precision, 2);

    VorXTLoop* outer = nullptr;
    // Both queries fail before prepare(), but only findOuterLoop() reports a code.
    EXPECT_FALSE(edge->getInterval(from, to, error));
    EXPECT_EQ(error, 0);
    EXPECT_FALSE(top->findOuterLoop(outer, error));
    EXPECT_EQ(error, 11102);
    prepare(body);
    EXPECT_TRUE(edge->getInterval(from, to, error));
    EXPECT_NEAR(to - from, 2 * std::numbers::pi, 1e-9);
    EXPECT_TRUE(top->findOuterLoop(outer, error));
    EXPECT_EQ(outer, child<VorXTLoop>(top, 0));
}

// On the unrolled wall u runs once round, from 0 to 2 pi, and v from 0 to the height 2. The seam
// lies at u = 0 and at u = 2 pi, so its two fins must end up on opposite sides of the box,
// whichever fin the loop starts with.
TEST_F(Topology, TheBoxOfAFaceLiesWithinItsSurface) {
    const Corner low = corner({1, 0, 0}), high = corner({1, 0, 2});
    const auto closed = [&](const Corner& at) {
        const Ptr<VorXTEdge> edge = ring({0, 0, at.at[2]}, 1);
        edge->setStartSpoke(spokeAt(at), error);
        edge->setEndSpoke(spokeAt(at), error);
        return edge;
    };
    const Ptr<VorXTEdge> lower = closed(low), upper = closed(high), seam = straight(low, high);
    const Ptr<VorXTCylinder> wall =
        F::createXTCylinder(origin.data(), alongX.data(), alongZ.data(), 1, error);
    for (int turn = 0; turn < 4; ++turn) { // whichever fin comes first
        // Round the bottom, up the seam, back round the top and down the seam. The loop is built
        // anew each turn, so rotating it by turn puts each fin first once.
        std::vector<Use> loop = {{lower, 1}, {seam, 1}, {upper, 0}, {seam, 0}};
        std::rotate(loop.begin(), loop.begin() + turn, loop.end());
        double u1 = 9, v1 = 9, u2 = 9, v2 = 9;
        EXPECT_TRUE(face(wall, 1, {loop})->getUVBox(u1, v1, u2, v2, error));
        EXPECT_THAT((std::vector{u1, v1, u2, v2}), near({0, 0, 2 * std::numbers::pi, 2}));
    }
}

TEST_F(Topology, AFacesMaterialMayBeSetAgainWhileOnlyTheFaceHoldsIt) {
    const Ptr<VorXTFace> one = F::createXTFace(error);
    one->setXTMaterial(color(1, 0, 0), error);
    one->setMaterial(VorEntityFactory::createMaterial(), error);
    VorXTMaterial* held = nullptr;
    one->getXTMaterial(held, error);
    // The face owns the only reference to held. Setting it again must not release the old material
    // before taking the new one, or the comparison below would read a dead object.
    EXPECT_TRUE(one->setXTMaterial(held, error));
    EXPECT_TRUE(*held == *color(1, 0, 0));
    // The XT material counts as a VorATTRIB too, hence 2 here and 1 below.
    EXPECT_EQ(one->numAttribs(VorEntity::VorATTRIB), 2);
    EXPECT_EQ(one->numAttribs(VorEntity::VorXTATTRIB), 1);

    const Messages warnings;
    EXPECT_FALSE(one->addAttrib(color(0, 1, 0)));
    EXPECT_FALSE(one->addAttrib(Ptr<VorTransform>(VorEntityFactory::createTransform())));
    EXPECT_THAT(warnings.text(), HasSubstr("Only one VorXTMaterial"));
    EXPECT_THAT(warnings.text(), HasSubstr("supports only"));
    EXPECT_TRUE(one->setMaterial(nullptr, error));
    EXPECT_EQ(one->numAttribs(VorEntity::VorNONE), 1);
}

TEST_F(Topology, LoadingGivesOneObjectAnEntityWithIdsSensesAndGeometry) {
    const Ptr<VorXTBody> built = prism(3);
    built->setBodyId(0, error);
    facesOf(built)[1]->setEntityId(5, error);
    facesOf(built)[1]->setEntityId(6, error);
    edgeOf(facesOf(built)[1])->setEntityId(9, error);
    facesOf(built)[1]->setSurface(F::createXTOffset(plane(origin), 2, error), error);

    const Ptr<VorXTBody> body = load(prepare(built).at(0));
    const std::vector<VorXTFace*> faces = facesOf(body);
    // Three sides and two caps.
    ASSERT_EQ(faces.size(), 5u);
    int ids[4] = {}, sense = 1;
    body->getBodyId(ids[0], error);
    faces[0]->getEntityId(ids[1], error);
    faces[1]->getEntityId(ids[2], error);
    edgeOf(faces[1])->getEntityId(ids[3], error);
    // A face that was never given an id reports -1, and the later id 6 has replaced 5.
    EXPECT_THAT(ids, ElementsAre(0, -1, 6, 9));
    // Both faces border this edge, and loading must give them the same object rather than a copy
    // each.
    EXPECT_EQ(edgeOf(faces[1]), edgeOf(faces[2], 2));

    VorXTSurface *surface = nullptr, *below = nullptr;
    faces[0]->getSurface(surface, sense, error);
    EXPECT_EQ(sense, 0);
    faces[1]->getSurface(surface, error);
    ASSERT_TRUE(surface->isOfType(VorEntity::VorXTOFFSET));
    double distance = 0;
    static_cast<VorXTOffset*>(surface)->getInternals(below, distance, error);
    EXPECT_EQ(below->getXTType(), 2);
}

} // namespace
