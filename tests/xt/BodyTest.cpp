/*
 * Builds sound and spoiled bodies and compares what two checks, checkXTBody and checkValidity, say
 * of them. Other tests follow the kernel bodies that prepare() returns: when an edit renews them,
 * how a part keeps old ones alive, and how ids, colours and monikers get onto them and back. The
 * checks run through statesOf(), which leaves the faults and the return value in the fixture for
 * the lines after it. Thin walls, long splines and nested balls are there because a coarse look at
 * the geometry would judge them wrongly.
 */
#include "Meshes.h"

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/tarn/precise/JtXTBrep.h>

using namespace quill;

namespace {

// faults and checked hold the outcome of the latest statesOf(), so a test has to read them before
// it calls that again.
class Body : public XTTest {
  protected:
    using Check = int (*)(VorXTBody&, int&, VorEntityList*&, int&);
    // Lambdas without captures turn into plain function pointers, so a test can loop over both
    // checks.
    static constexpr Check ofKernel = [](VorXTBody& b, int& n, VorEntityList*& f, int& e) {
        return b.checkValidity(n, f, e);
    };
    static constexpr Check ofStore = [](VorXTBody& b, int& n, VorEntityList*& f, int& e) {
        return b.checkXTBody(n, f, e);
    };

    // Gives the states in the order of the faults. A count that the check leaves at -1 ends in an
    // empty list, just as a sound body does, so an empty list alone does not prove that the check
    // ran; checked tells that.
    std::vector<int> statesOf(VorXTBody* body, Check check = ofKernel) {
        faults = VorEntityFactory::createEntityList(0);
        // The check wants a reference to a raw pointer. faults stays the owner and is what the
        // loop below reads, so the check has to fill this very list.
        VorEntityList* list = faults;
        int count = -1;
        checked = check(*body, count, list, error);
        std::vector<int> states;
        for (int i = 0; i < count; ++i) {
            const auto& fault = *static_cast<VorXTFault*>((*faults)[i]);
            states.push_back(fault.getState());
            EXPECT_FALSE(fault.getMessage().isEmpty()) << fault.getState();
        }
        return states;
    }

    static VorXTBody::VorXTBodyType typeOf(VorXTBody* body) {
        VorXTBody::VorXTBodyType type;
        body->findType(type, Checked());
        return type;
    }

    static VorXTVertex* firstVertex(VorXTBody* body) {
        VorXTSpoke* spoke = nullptr;
        VorXTVertex* vertex = nullptr;
        edgeOf(facesOf(body)[1])->getStartSpoke(spoke, Checked());
        spoke->getChild(vertex, Checked());
        return vertex;
    }

    // Also answers for a tag whose body is gone, which the tests on lifetimes rely on.
    static bool isAlive(int kernelBody) { return isKernelEntityOfClass(kernelBody, MB_CLASS_body); }

    Ptr<VorEntityList> faults;
    int checked = 0;
};

TEST_F(Body, SoundSolidsPassBothChecks) {
    for (const Ptr<VorXTBody>& body : {cylinder(), prism(5)}) {
        EXPECT_EQ(typeOf(body), VorXTBody::VorBODY_TYPE_SOLID);
        EXPECT_THAT(statesOf(body, ofStore), IsEmpty());
        EXPECT_THAT(statesOf(body), IsEmpty());
        EXPECT_TRUE(checked);
    }
}

TEST_F(Body, ACheckSeesAnEditAndNamesTheEntity) {
    const Ptr<VorXTBody> body = prism();
    EXPECT_THAT(statesOf(body), IsEmpty());
    // 0.001 above (1, 0, 2), the end of an upright edge. The fault may give its place on the curve
    // or at the vertex: 2 and 2.001 are both within the 0.002 allowed below.
    const Vec off{1, 0, 2.001};
    firstVertex(body)->setPoint(F::createXTPoint(off.data(), error), error);
    for (const Check check : {ofStore, ofKernel}) {
        ASSERT_THAT(statesOf(body, check), testing::Contains(MB_VERTEX_OFF_CURVE));
        auto* fault = static_cast<VorXTMultipleEntityFault*>((*faults)[0]);
        VorEntityList* primary = nullptr;
        Vec at;
        ASSERT_TRUE(fault->getPrimaryEntities(primary));
        // Both checks must name the vertex of the body itself, the same pointer, and not a copy or
        // a kernel tag.
        EXPECT_EQ((*primary)[0], firstVertex(body));
        fault->getPoint(at[0], at[1], at[2]);
        EXPECT_NEAR(at[2], 2.001, 0.002);
    }
}

TEST_F(Body, ACheckSeesWhereALongSplineLeavesItsFaces) {
    constexpr int degree = 3;
    // A pulled of 0 stands for a straight spline, as pole 0 is an end of the edge and is not
    // moved.
    for (const auto& [poles, pulled] : {std::pair(42, 0),
                                        {42, 2},
                                        {42, 13},
                                        {42, 22},
                                        {42, 31},
                                        {42, 39},
                                        {203, 0},
                                        {203, 70},
                                        {203, 71},
                                        {203, 72}}) {
        // 42 poles of degree 3 make 39 pieces and 40 distinct knots. The multiplicities then add
        // up to 4 + 38 + 4 = 46, which is poles + degree + 1, as a clamped spline needs.
        const int pieces = poles - degree;
        std::vector<int> multiplicities(pieces + 1, 1);
        multiplicities.front() = multiplicities.back() = degree + 1;
        std::vector<double> knots, points; // along the upright edge from (1, 0, 0) to (1, 0, 2)
        for (int i = 0; i <= pieces; ++i) knots.push_back(i);
        const Ptr<VorXTBody> body = prism();
        for (int i = 0; i < poles; ++i) {
            // The mean of the three knots that belong to pole i, held within 0 and pieces. Poles
            // at these places make the spline run along the line at even speed. With 39 pieces,
            // pole 0 gets 0, pole 1 gets 1 / 3 and pole 41 gets 39, so z goes from 0 to 2.
            const double greville =
                (std::max(i - 2, 0) + std::clamp(i - 1, 0, pieces) + std::min(i, pieces)) / 3.;
            // The pole moves by 0.00005, the curve by less: about two thirds of that for a pole
            // far from the ends. A pole bends at most four pieces, so with 203 poles the bulge is
            // 4 / 200 of the edge, a stretch of 0.04 on a length of 2. Samples set too wide apart
            // would step over it.
            points.insert(points.end(), {i == pulled && i ? 1.00005 : 1., 0, 2 * greville / pieces});
        }
        edgeOf(facesOf(body)[2], 3)
            ->setCurve(F::createXTBCurve(degree, poles, 3, false, points.data(), pieces + 1,
                                         multiplicities.data(), knots.data(), false, false, Checked()),
                       Checked());
        for (const Check check : {ofStore, ofKernel}) {
            if (pulled)
                EXPECT_THAT(statesOf(body, check), testing::Contains(MB_EDGE_OFF_SURFACE)) << pulled;
            else
                EXPECT_THAT(statesOf(body, check), IsEmpty());
        }
    }
}

TEST_F(Body, AGapIsListedOnceAndTellsOfNothingElse) {
    const Ptr<VorXTBody> body = prism();
    const Vec off{1, 0, 2.001};
    firstVertex(body)->setPoint(F::createXTPoint(off.data(), error), error);
    const Messages warnings;
    VorEntityList* shapes = nullptr;
    body->tessellate(tolerances(1e-2), shapes);
    // Takes over the reference that tessellate() handed out and drops it at once, so that a
    // complaint about the count still lands in warnings.
    Ptr<VorEntityList>(shapes).reset();
    EXPECT_THAT(warnings.text(), Not(HasSubstr("zero reference count")));
    const std::vector<int> states = statesOf(body);
    std::set<std::pair<VorEntity*, VorEntity*>> places;
    for (const VorEntity* fault : items(*faults)) {
        VorEntityList *first = nullptr, *second = nullptr;
        static_cast<const VorXTMultipleEntityFault*>(fault)->getPrimaryEntities(first);
        static_cast<const VorXTMultipleEntityFault*>(fault)->getSecondaryEntities(second);
        // A pair of first entities that comes up twice makes emplace() return false. The cast
        // holds only as long as each fault listed here is one with several entities.
        EXPECT_TRUE(places.emplace((*first)[0], (*second)[0]).second);
    }
    EXPECT_EQ(places.size(), states.size());
}

// Between two slanted planes: the chords of its wall's longer side cut off more than the wall has.
TEST_F(Body, ACheckKnowsWhichWayTheWallOfAThinSliceLooks) {
    // The planes z = slope * x and z = steeper * x + down meet at x = edge, as the down term
    // cancels the added thickness there. Between them the wall is thickness * (x - edge) high, at
    // most 2.6 * thickness at x = 10; for 1.5e-4 that is 0.00039. reach is about 0.738, so each
    // split lies between -reach and reach.
    const double radius = 10, slope = -0.8, edge = 7.4, reach = std::acos(edge / radius);
    const auto slice = [&](double thickness, double split, bool turned) {
        const double steeper = slope + thickness, down = -thickness * edge;
        // A corner on the cylinder at the given angle, lifted onto the plane z = rise * x + z. At
        // -reach and reach both planes give the same point, so from and to serve both sides of the
        // wall.
        const auto on = [&](double angle, double rise, double z) {
            const double x = radius * std::cos(angle);
            return corner({x, radius * std::sin(angle), rise * x + z});
        };
        // A slanted plane cuts the cylinder in an ellipse. Its long half axis follows the slope
        // and is radius * hypot(1, rise), about 12.8 for a rise of -0.8; the short one stays at
        // radius.
        const auto side = [&](const Corner& from, const Corner& to, double rise, double z) {
            const Vec middle{0, 0, z}, along{1, 0, rise}, axis{-rise, 0, 1};
            Ptr<VorXTEdge> made = F::createXTEdge(Checked());
            made->setStartSpoke(spokeAt(from), Checked());
            made->setEndSpoke(spokeAt(to), Checked());
            made->setCurve(F::createXTEllipse(middle.data(), along.data(), axis.data(),
                                              radius * std::hypot(1, rise), radius, Checked()),
                           Checked());
            return made;
        };
        const Corner from = on(-reach, slope, 0), to = on(reach, slope, 0),
                     between = on(split, steeper, down);
        const Ptr<VorXTEdge> lower = side(from, to, slope, 0), first = side(from, between, steeper, down),
                             second = side(between, to, steeper, down), straightOn = straight(from, to);
        VorXTCylinder* wall =
            F::createXTCylinder(origin.data(), alongX.data(), alongZ.data(), radius, Checked());
        // The second loop runs the other way round while the sense of the face stays 1. The wall
        // then uses each edge in the same direction as its neighbour does, where a closed shell
        // needs opposite ones.
        const std::vector<Use> around{{lower, 1}, {second, 0}, {first, 0}},
            back{{first, 1}, {second, 1}, {lower, 0}};
        const Vec alongY{0, 1, 0};
        return solid({{face(wall, 1, {turned ? back : around}),
                       face(plane(origin, {slope, 0, -1}, alongY), 1, {{{straightOn, 1}, {lower, 0}}}),
                       face(plane({0, 0, down}, {-steeper, 0, 1}, alongY), 1,
                            {{{first, 1}, {second, 1}, {straightOn, 0}}})}});
    };
    for (const double thickness : {1.5e-4, 5e-4, 0.1})
        for (const double split : {-0.5, 0.1, 0.35, 0.6}) {
            EXPECT_THAT(statesOf(slice(thickness, split, false)), IsEmpty()) << thickness << " " << split;
            EXPECT_THAT(statesOf(slice(thickness, split, true)), testing::Contains(MB_TURNED_FACE))
                << thickness << " " << split;
        }
}

TEST_F(Body, ACheckSeesASolidThatIsInsideOut) {
    // outwards turns the senses of the faces and of their edge uses together. With 0 the
    // neighbours still fit each other along the edges and only the solid as a whole is wrong, so
    // one fault is expected and none about single faces.
    const auto can = [](double radius, double height, int outwards) {
        const Vec head{0, 0, height};
        const Ptr<VorXTEdge> lower = ring(origin, radius), upper = ring(head, radius);
        VorXTCylinder* wall =
            F::createXTCylinder(origin.data(), alongX.data(), alongZ.data(), radius, Checked());
        return solid({{face(wall, outwards, {{{lower, outwards}}, {{upper, !outwards}}}),
                       face(plane(origin), !outwards, {{{lower, !outwards}}}),
                       face(plane(head), outwards, {{{upper, outwards}}})}});
    };
    for (const double height : {2., 0.003}) // a foil is thinner than the chords of a coarse mesh
        for (const Check check : {ofStore, ofKernel}) {
            EXPECT_THAT(statesOf(can(1, height, 1), check), IsEmpty());
            EXPECT_THAT(statesOf(can(1, height, 0), check), ElementsAre(MB_INSIDE_OUT));
        }
}

TEST_F(Body, ACheckSeesWhichWayTheWallsOfSeveralLumpsAndCavitiesLook) {
    struct Ball {
        double x, radius;
        int outwards;
    };
    // Sound means that the walls look outwards and inwards in turn from the outside in: 3 out, 2
    // in, 1 out. Balls of equal size are the hard cases, since size cannot order them: the same
    // wall twice is wrong, while a cavity and a lump that fills it are right.
    const struct {
        const char* name;
        std::vector<Ball> balls;
        bool sound;
    } cases[] = {{"a cavity", {{0, 2, 1}, {0, 1, 0}}, true},
                 {"a cavity that looks into the material", {{0, 2, 1}, {0, 1, 1}}, false},
                 {"a thin wall", {{0, 2, 1}, {0, 1.9999, 0}}, true},
                 {"a small lump inside out", {{0, 2, 1}, {5, 0.5, 0}}, false},
                 {"one ball twice", {{0, 2, 1}, {0, 2, 1}}, false},
                 {"a lump in a cavity", {{0, 3, 1}, {0, 2, 0}, {0, 1, 1}}, true},
                 {"a lump that fills a cavity", {{0, 3, 1}, {0, 2, 0}, {0, 2, 1}}, true}};
    for (const auto& [name, balls, sound] : cases) {
        const Ptr<VorXTBody> body = F::createXTBody(Checked());
        VorXTRegion *outside = F::createXTRegion(Checked()), *inside = F::createXTRegion(Checked());
        body->addChild(outside, Checked()), body->addChild(inside, Checked());
        inside->setSolid(true, Checked());
        for (const auto& [x, radius, outwards] : balls) {
            const Vec centre{x, 0, 0};
            const Faces ball{
                face(F::createXTSphere(centre.data(), alongX.data(), alongZ.data(), radius, Checked()),
                     outwards, {})};
            // A whole sphere is a face without loops. Each one gives two shells, its front side
            // for the empty region and its back side for the solid one.
            outside->addChild(shellOf(ball, 1), Checked()), inside->addChild(shellOf(ball, 0), Checked());
        }
        // The vector has !sound elements: none for a sound body, and a single fault for a wrong
        // one, however many balls it has.
        EXPECT_EQ(statesOf(body, ofStore), std::vector<int>(!sound, MB_INSIDE_OUT)) << name;
        statesOf(body); // also tells of the preparation
        EXPECT_EQ(statesOf(body), std::vector<int>(!sound, MB_INSIDE_OUT)) << name;
    }
}

TEST_F(Body, ACheckComesToItsEndWhereTheOuterSideIsInNoRegion) {
    const Ptr<VorXTBody> body = F::createXTBody(Checked());
    VorXTRegion* inside = F::createXTRegion(Checked());
    body->addChild(inside, Checked()), inside->setSolid(true, Checked());
    // Keeps the shells of the front sides alive, as no region takes them. A walk from a wall's
    // back to its front then comes to a shell without a region and still has to end.
    std::vector<Ptr<VorXTShell>> outside;
    for (const double radius : {2, 1}) {
        const Faces ball{
            face(F::createXTSphere(origin.data(), alongX.data(), alongZ.data(), radius, Checked()),
                 radius > 1, {})};
        outside.emplace_back(shellOf(ball, 1)), inside->addChild(shellOf(ball, 0), Checked());
    }
    EXPECT_THAT(statesOf(body, ofStore), IsEmpty());
    EXPECT_TRUE(checked);
}

TEST_F(Body, TheTypeIsThatOfTheBodyWhateverItsPreparationMadeOfIt) {
    const Ptr<VorXTBody> body = solid({cylinderFaces(1, 1), cylinderFaces(1, 1, 5)});
    EXPECT_EQ(typeOf(body), VorXTBody::VorBODY_TYPE_GENERAL);
    EXPECT_THAT(statesOf(body, ofStore), ElementsAre(1012));
    // The preparation makes one solid kernel body of the two lumps. The type is asked before and
    // after, so that an answer taken from the prepared body would show.
    EXPECT_EQ(kernelBodyType(prepare(body).at(0)), VorXTBody::VorBODY_TYPE_SOLID);
    EXPECT_EQ(typeOf(body), VorXTBody::VorBODY_TYPE_GENERAL);
}

TEST_F(Body, AnOpenLoopFailsTheCheck) {
    const Ptr<VorXTBody> body = prism();
    child<VorXTLoop>(facesOf(body)[2], 0)->deleteChild(1, error);
    EXPECT_THAT(statesOf(body, ofStore), testing::Contains(MB_OPEN_LOOP));
    // Either a fault or a failed check will do. The order of the two sides matters, since
    // statesOf() sets checked before the right side reads it.
    EXPECT_TRUE(!statesOf(body).empty() || !checked);
}

TEST_F(Body, KernelBodiesAreRenewedAfterAnEditButNotUnderAPart) {
    const Ptr<VorXTBody> body = prism();
    const int first = prepare(body).at(0);
    EXPECT_THAT(prepare(body), ElementsAre(first));

    // The part now holds the first kernel body, which must outlive the edits made while the part
    // is there.
    auto part = Jt::make<JtXTBrep>();
    part->appendXtPart({first});
    facesOf(body)[0]->setEntityId(3, error);
    JtVec<int> looked;
    // This only looks: although the body was edited, it still gives the kernel body under the
    // part. It takes prepare() below to make a second one, and even that leaves the first alive.
    impl(*body)._getKernelBodies(looked, error);
    EXPECT_THAT(looked, ElementsAre(first));
    const int second = prepare(body).at(0);
    EXPECT_NE(second, first);
    EXPECT_TRUE(isAlive(first));

    // With the part gone nothing holds the old kernel bodies back. After the next edit a mere look
    // gives a new one, and both earlier tags are dead.
    part = nullptr;
    facesOf(body)[0]->setEntityId(4, error);
    impl(*body)._getKernelBodies(looked, error);
    EXPECT_TRUE(isAlive(looked.at(0)));
    EXPECT_FALSE(isAlive(first) || isAlive(second));
}

TEST_F(Body, SeparateLumpsBecomeOneKernelBodyOfEachType) {
    const Ptr<VorXTBody> body = solid({cylinderFaces(1, 1), cylinderFaces(1, 1, 5)});
    // A lone disc encloses nothing, so it cannot join the two solid lumps. The result is one
    // kernel body with the 6 faces of both cylinders and a second one for the sheet.
    const Ptr<VorXTFace> disc = face(plane({9, 0, 0}), 1, {{{ring({9, 0, 0}, 1), 1}}});
    child<VorXTRegion>(body.get(), 0)->addChild(shellOf({disc}, 1), error);
    EXPECT_THAT(statesOf(body), testing::Contains(1013));
    const JtVec<int> bodies = prepare(body);
    ASSERT_EQ(bodies.size(), 2u);
    EXPECT_EQ(kernelFacesOf(bodies[0]).size(), 6u);
    EXPECT_EQ(kernelBodyType(bodies[1]), VorXTBody::VorBODY_TYPE_SHEET);

    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_PREPARE_BEHAVIOR, 1);
    EXPECT_THAT(statesOf(solid({cylinderFaces(1, 1), cylinderFaces(1, 1, 5)})), testing::Contains(1011));
}

TEST_F(Body, APreparationThatKeepsNothingFails) {
    // The body is a solid, so this filter leaves nothing to check. That must come out as a fault
    // and as a failed return value, not as an empty list that looks sound.
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_BODY_FILTER, 8); // sheets alone
    EXPECT_THAT(statesOf(cylinder()), ElementsAre(1014));
    EXPECT_FALSE(checked);
}

TEST_F(Body, TheIdOfAKernelBody) {
    const Ptr<VorXTBody> body = cylinder();
    const int kernelBody = prepare(body).at(0);
    // Starts at 0 so that the -1 of a body without an id is seen to come from the call.
    int id = 0;
    EXPECT_TRUE(VorXTBody::getBodyId(kernelBody, id, error));
    EXPECT_EQ(id, -1);
    // The second call must replace the first id, and load() shows that the kernel body itself
    // carries the 9.
    EXPECT_TRUE(VorXTBody::setBodyId(kernelBody, 8, error) && VorXTBody::setBodyId(kernelBody, 9, error));
    load(kernelBody)->getBodyId(id, error);
    EXPECT_EQ(id, 9);
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(VorXTBody::setBodyId(kernelBody, 0, error));
    EXPECT_FALSE(VorXTBody::getBodyId(kernelFacesOf(kernelBody)[0], id, error));
    EXPECT_THAT(errors.text(), HasSubstr("bodyID is negative."));
    EXPECT_THAT(errors.text(), HasSubstr("XTBody is not valid."));
}

TEST_F(Body, FacesThatLookAlikeShareABucketAndColourTheKernel) {
    const Ptr<VorXTBody> body = prism();
    const std::vector<VorXTFace*> faces = facesOf(body);
    // Two separate materials with equal values. Faces 0 and 3 must meet in one bucket and the
    // uncoloured faces in another, which makes two.
    faces[0]->setXTMaterial(color(1, 0, 0, 0.25), error);
    faces[3]->setXTMaterial(color(1, 0, 0, 0.25), error);
    // Holds the kernel body made here, so that the tag in before stays valid when the edit below
    // brings on a new preparation.
    auto part = Jt::make<JtXTBrep>();
    part->appendXtPart(prepare(body));
    const int before = kernelTagOf(faces[3]);
    body->setBodyId(1, error);
    prepare(body);

    _VorEntityList buckets;
    BucketFinder finder(buckets);
    impl(*body)._collectFaceAttribBuckets(&finder);
    ASSERT_EQ(buckets.size(), 2);
    int index = -1;
    // The tag of the former kernel face must still lead to the bucket, while the colour is read
    // from the new face.
    EXPECT_TRUE(findBucketByFace(buckets, unsigned(before), index));
    EXPECT_EQ(index, 0);
    JtFixedVec<double, 4> rgba;
    VorXT::getXTFaceColor(kernelTagOf(faces[3]), rgba);
    EXPECT_EQ(rgba, (JtFixedVec<double, 4>(1, 0, 0, 0.25)));
}

class Monikers : public XTTest {
  protected:
    // Members are set up before this runs, so body is already there. The faces get the ids 1, 2
    // and 3, all under the one GUID.
    Monikers() {
        guid()->setAppName("modeller");
        body->addBodyMoniker(F::createXTBodyMoniker(42, "modeller"));
        for (int id = 0; VorXTFace * one : facesOf(body))
            one->addEntityMoniker(F::createXTEntityMoniker(++id, guid()));
    }

    // Writes the body's monikers first, then those of the faces in order, with a for the fixture's
    // GUID and b for a different one. The fixture's body gives "42modeller a1 a2 a3".
    static std::string namesOf(VorXTBody* of) {
        std::ostringstream text;
        for (const VorXTBodyMoniker* moniker : impl(*of).monikers)
            text << impl(*moniker).id << impl(*moniker).application;
        for (VorXTFace* one : facesOf(of))
            for (const VorXTEntityMoniker* moniker : impl(*one).monikers)
                text << (impl(*moniker).guid() == guid() ? " a" : " b") << impl(*moniker).id;
        return text.str();
    }

    Ptr<VorXTBody> body = cylinder();
    // Lets go of the body while the fixture is still whole, before its destructors run.
    void TearDown() override { body.reset(); }
};

TEST_F(Monikers, TheyComeBackHoweverOftenAndLateTheyAreWritten) {
    const int kernelBody = prepare(body).at(0);
    ASSERT_TRUE(impl(*body)._writeMonikers());
    facesOf(body)[1]->addEntityMoniker(
        F::createXTEntityMoniker(7, guid("{ffffffff-89ab-cdef-0123-456789abcdef}")));
    body->addBodyMoniker(F::createXTBodyMoniker(1, "")); // no file keeps this one
    ASSERT_TRUE(impl(*body)._writeMonikers());
    // Two GUIDs are in use by now, so there are two attributes. A second write that added to the
    // first instead of replacing it would leave more.
    EXPECT_EQ(kernelAttribs(kernelBody, xtGuidTableName).size(), 2u);

    const Ptr<VorXTBody> loaded = load(kernelBody);
    EXPECT_TRUE(impl(*loaded)._readMonikers());
    EXPECT_EQ(namesOf(loaded), "42modeller a1 a2 b7 a3");

    facesOf(loaded)[1]->deleteEntityMoniker(0); // the copy in the store must not bring it back
    // An edit, so that prepare() makes a kernel body anew and the monikers have to be written to
    // that one.
    loaded->setBodyId(1, error);
    const int edited = prepare(loaded).at(0);
    ASSERT_TRUE(impl(*loaded)._writeMonikers());
    const Ptr<VorXTBody> again = load(edited);
    impl(*again)._readMonikers();
    EXPECT_EQ(namesOf(again), "42modeller a1 b7 a3");
}

TEST_F(Monikers, BadNumbersFromAFileAreFailures) {
    const int kernelBody = prepare(body).at(0);
    // Writes the monikers afresh, which mends what the call before spoiled, then damages one
    // attribute and reads from a new copy. Reading must report failure and yet keep what can still
    // be made out.
    const auto readAfter = [&](int entity, const char* definition, auto spoil) {
        impl(*body)._writeMonikers();
        spoil(kernelAttribs(entity, definition).at(0));
        const Ptr<VorXTBody> loaded = load(kernelBody);
        EXPECT_FALSE(impl(*loaded)._readMonikers());
        return namesOf(loaded);
    };
    const int negative = -1, huge = 0x7fffffff, face = kernelFacesOf(kernelBody)[0];
    const double beyond = 1e300;
    // Without a usable GUID the monikers of all faces are lost, as they share it; the body's
    // moniker has none and stays.
    EXPECT_EQ(readAfter(kernelBody, xtGuidTableName, [&](int a) { MB_ATTRIB_set_ints(a, 2, 1, &negative); }),
              "42modeller");
    EXPECT_EQ(readAfter(kernelBody, xtGuidTableName, [&](int a) { MB_ATTRIB_set_ints(a, 2, 1, &huge); }),
              "42modeller");
    // 1e300 fits no int, so the body's moniker is dropped and the faces keep theirs.
    EXPECT_EQ(
        readAfter(kernelBody, xtBodyMonikerName, [&](int a) { MB_ATTRIB_set_doubles(a, 0, 1, &beyond); }),
        " a1 a2 a3");
    // The damage is on one face, so only its a1 is missing.
    EXPECT_EQ(readAfter(face, xtEntityMonikerName, [&](int a) { MB_ATTRIB_set_ints(a, 1, 0, &huge); }),
              "42modeller a2 a3");
}

} // namespace
