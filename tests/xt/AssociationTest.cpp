/*
 * Tests how a tessellation association ties faces to groups of triangle strips. Groups are either
 * built from bodies and shapes or put together by hand with groupWith(), then looked up by face or
 * strip, verified against the geometry, and asked for the boundary edges that match a face's fins
 * or coedges. The last test applies an association to a part, which reorders the strips, and
 * checks that the groups follow. Each test starts with an empty association of its own from the
 * fixture.
 */
#include "Meshes.h"

#include <set>

using namespace quill;

namespace {

class Association : public XTTest {
  protected:
    void TearDown() override { association.reset(); }

    // Works for both kinds of face the tests use, entities and kernel numbers. The group starts as
    // null, so a lookup that finds nothing and writes nothing gives null.
    template <class Face> VorTessGroup* groupOf(Face face) const {
        VorTessGroup* group = nullptr;
        association->getGroupByFace(face, group);
        return group;
    }

    template <class T> static Ptr<VorEntityList> listOf(const Ptr<T>& entity) {
        Ptr<VorEntityList> list = VorEntityFactory::createEntityList();
        list->append(entity);
        return list;
    }

    /// One triangle a strip, which lies at the height of its number.
    static Ptr<VorTriStripSet> steps(const std::vector<unsigned>& faceGroups) {
        Ptr<VorTriStripSet> set = VorEntityFactory::createTriStripSet();
        for (float z = 0; const unsigned group : faceGroups) {
            float corners[] = {0, 0, z, 1, 0, z, 0, 1, z};
            // The cast gives the null argument a type, which a bare nullptr lacks when the
            // compiler has to choose or deduce a parameter type. The heights make strips
            // recognisable after they have been reordered.
            set->addPrim(corners, 3, nullptr, 0, nullptr, 0, static_cast<float*>(nullptr), 0, group);
            ++z;
        }
        return set;
    }

    static Ptr<VorTessGroup> groupWith(VorTriStripSet* set, const std::vector<int>& strips) {
        Ptr<VorTessGroup> group = VorEntityFactory::createTessGroup();
        group->setTriStripSet(set);
        for (const int strip : strips) group->addSetNum(strip);
        return group;
    }

    /// Face group and height of each strip.
    static std::vector<std::pair<unsigned, double>> stripsOf(VorTriStripSet* set) {
        const auto mesh = meshOf(set);
        std::vector<std::pair<unsigned, double>> strips;
        for (unsigned p = 0; p < mesh->numPrims(); ++p)
            strips.emplace_back(mesh->faceGroupOfPrim(p), placeOf(*mesh, mesh->primIndices(p)[0])[2]);
        return strips;
    }

    /// A square in z = 0 whose edges are straight B-spline curves.
    static Ptr<VorFace> square(std::vector<VorCoedge*>& coedges) {
        // The first corner is repeated at the end, so edge i can take two points from corners + 3
        // * i: edge 3 runs from (0, 10, 0) back to (0, 0, 0). The poles go row by row instead, so
        // their last two points are in the other order. Degree 1 with two poles needs the four
        // knots 0, 0, 1, 1.
        const double corners[] = {0, 0, 0, 10, 0, 0, 10, 10, 0, 0, 10, 0, 0, 0, 0},
                     poles[] = {0, 0, 0, 10, 0, 0, 0, 10, 0, 10, 10, 0}, knots[] = {0, 0, 1, 1};
        VorNURBSSurface* surface = VorEntityFactory::createNURBSSurface(1, 1, 2, 2);
        surface->setKnots(knots, knots);
        surface->setControlPoints(poles, 3);
        Ptr<VorFace> face = VorEntityFactory::createFace();
        face->setSurface(surface);
        VorLoop* loop = VorEntityFactory::createLoop();
        face->addChild(loop);
        for (int i = 0; i < 4; ++i) {
            VorXYZCurve* curve = VorEntityFactory::createXYZCurve(1, 2);
            curve->setKnots(knots);
            curve->setControlPoints(corners + 3 * i, 3);
            VorEdge* edge = VorEntityFactory::createEdge();
            edge->setCurve(curve);
            // The caller's vector is appended to and not cleared, so its first four entries are in
            // edge order only if it came in empty. It holds plain pointers and keeps no coedge
            // alive.
            coedges.push_back(VorEntityFactory::createCoedge());
            coedges.back()->setEdge(edge);
            loop->addChild(coedges.back());
        }
        return face;
    }

    Ptr<VorTessAssociation> association = VorEntityFactory::createTessAssociation();
};

TEST_F(Association, EachFaceFindsItsStripsAndTheirBorderItsFins) {
    F::setUnits(VorMILLIMETERS, error);
    for (const Ptr<VorXTBody>& body : {cylinder(10, 20), prism(5, 10, 20), prism(200, 10, 20)}) {
        facesOf(body)[1]->setXTMaterial(color(1, 0, 0), error);
        // The one association serves all three bodies in turn, so the groups of the body before
        // have to go first.
        association->clear();
        ASSERT_TRUE(association->buildAssociations(listOf(body), tessellated(body)));
        for (VorXTFace* face : facesOf(body)) {
            VorTessGroup* group = groupOf(face);
            ASSERT_NE(group, nullptr);
            EXPECT_TRUE(group->verify(VorMILLIMETERS, 0.001f));
            VorEntityList* found = nullptr;
            VorLineStripSet* lines = nullptr;
            ASSERT_TRUE(group->getBoundaryEdges(found, lines, VorMILLIMETERS));
            const Ptr<VorEntityList> fins = found;
            const auto mesh = meshOf(Ptr<VorLineStripSet>(lines));
            // Every fin of the face is expected exactly once. erase() returns 0 for a fin that is
            // foreign or was already reported, and whatever is left at the end had no line strip.
            std::set<VorEntity*> expected;
            for (const VorXTLoop* loop : impl(*face).loops)
                expected.insert(impl(*loop).fins.begin(), impl(*loop).fins.end());
            ASSERT_EQ(int(mesh->numPrims()), fins->length());
            for (int i = 0; i < fins->length(); ++i) {
                ASSERT_EQ(expected.erase((*fins)[i]), 1u);
                const _VorXTFin& fin = impl(*static_cast<VorXTFin*>((*fins)[i]));
                int sense = 0;
                fin.getSense(sense, error);
                // Strip i has to begin where fin i begins: at the start of its edge if the sense
                // is nonzero, otherwise at the end. An edge without a spoke there has no vertex to
                // compare with, so only the pairing is checked.
                const VorXTSpoke* spoke = sense ? impl(*fin.edge).start : impl(*fin.edge).end;
                if (!spoke) continue;
                double* start = nullptr;
                impl(*impl(*spoke).vertex).point->getInternals(start, error);
                EXPECT_LT(
                    length(placeOf(*mesh, mesh->primIndices(i)[0]) - JtVec3d::from(taken(start, 3).data())),
                    1e-4);
            }
            EXPECT_THAT(expected, IsEmpty());
        }
    }
}

TEST_F(Association, KernelFacesBringTheirScale) {
    const Ptr<VorXTBody> body = prism();
    VorEntityList* made = nullptr;
    // The shapes are made in centimetres. With VorUNKNOWN the group has to accept them without
    // being told the unit, even with a negative tolerance; naming metres below contradicts the
    // shapes and must fail.
    body->tessellate(VorCENTIMETERS, tolerances(1), made);
    const Ptr<VorEntityList> shapes = made;
    int kernelBody = prepare(body).at(0), *fins = nullptr;
    ASSERT_TRUE(association->buildAssociations(&kernelBody, 1, shapes));
    VorTessGroup* top = groupOf(kernelFacesOf(kernelBody)[1]);
    EXPECT_TRUE(top->verify(VorUNKNOWN, -0.01f));
    VorLineStripSet* lines = nullptr;
    ASSERT_TRUE(top->getBoundaryEdges(fins, lines, VorUNKNOWN));
    EXPECT_EQ(taken(fins, Ptr<VorLineStripSet>(lines)->numOfSets()).size(), 4u);

    const Messages warnings;
    EXPECT_FALSE(top->verify(VorMETERS, 0.1f));
    EXPECT_THAT(warnings.text(), HasSubstr("outside of the expected bounding box"));
    EXPECT_FALSE(top->getBoundaryEdges(fins, lines, VorMETERS));
}

TEST_F(Association, AHostsStripsWithoutFlagsAreCutAtTheCornersOfABrepFace) {
    const Ptr<VorTriStripSet> set = VorEntityFactory::createTriStripSet();
    for (int row = 0; row < 50; ++row) { // its points lie closer together than the tolerance
        const float low = row / 5.f, high = (row + 1) / 5.f;
        float corners[] = {0, low, 0, 10, low, 0, 0, high, 0, 10, high, 0};
        set->addPrim(corners, 4);
    }
    std::vector<VorCoedge*> coedges;
    const Ptr<VorTessGroup> group = groupWith(set, {0, 49});
    group->setFace(square(coedges));
    EXPECT_TRUE(group->verify(VorUNKNOWN, 0));

    VorLineStripSet* lines = nullptr;
    ASSERT_TRUE(group->getBoundaryEdges(lines));
    // The outline of all fifty rows: 50 segments up each side and one across each end make 102,
    // although the group was given just the numbers 0 and 49.
    EXPECT_EQ(meshOf(Ptr<VorLineStripSet>(lines))->numAtoms(0), 102u);
    VorEntityList* found = nullptr;
    ASSERT_TRUE(group->getBoundaryEdges(found, lines, VorUNKNOWN));
    const Ptr<VorEntityList> edges = found;
    const auto mesh = meshOf(Ptr<VorLineStripSet>(lines));
    ASSERT_EQ(edges->length(), 4);
    for (int i = 0; i < 4; ++i) {
        // The edges may come back in any order, so each is looked up among the coedges. Coedges 1
        // and 3 run along y, past all 50 rows; 0 and 2 run along x, where one segment spans the
        // square.
        const auto side = std::ranges::find(coedges, (*edges)[i]) - coedges.begin();
        EXPECT_EQ(mesh->numAtoms(i), side % 2 ? 50u : 1u);
    }
}

TEST_F(Association, NoFaceAndNoStripHasTwoGroups) {
    const Ptr<VorTriStripSet> set = steps({0, 0, 1, 2});
    ASSERT_TRUE(association->buildAssociations(listOf(set)));
    VorTessGroup *first = nullptr, *second = nullptr;
    // The number passed here is a strip, not a face group: strips 0 and 1 both have face group 0,
    // so they share a group.
    association->getGroupByFace(set, 0, first);
    association->getGroupByFace(set, 1, second);
    EXPECT_EQ(first, second);
    // Three refusals: a group that is already in, a group whose strip 2 belongs to another one,
    // and a group without strips.
    EXPECT_FALSE(association->addTessGroup(first));
    EXPECT_FALSE(association->addTessGroup(groupWith(set, {2})));
    EXPECT_FALSE(association->addTessGroup(groupWith(set, {})));
    // The face groups 0, 1 and 2 gave three groups, so index 3 is out of range. A count that is
    // too large is cut to what is there: this removes groups 1 and 2 and frees strips 2 and 3 for
    // the groups below.
    EXPECT_FALSE(association->removeTessGroups(3, 1));
    EXPECT_TRUE(association->removeTessGroups(1, 100));

    const Ptr<VorTessGroup> one = groupWith(set, {2}), two = groupWith(set, {3});
    one->setFace(77);
    two->setFace(77);
    EXPECT_TRUE(association->addTessGroup(one));
    // Strip 3 is free, but face 77 already has a group. Once that group is removed, the same call
    // succeeds.
    EXPECT_FALSE(association->addTessGroup(two));
    EXPECT_TRUE(association->removeTessGroup(one) && association->addTessGroup(two));
    // The group outlives its association through the test's own Ptr, and must not keep a parent
    // that is gone.
    association.reset();
    EXPECT_EQ(two->parent(), nullptr);
}

TEST_F(Association, ApplyingNumbersStripsByTheirFacesAndKeepsTheGroupsTrue) {
    std::vector<VorCoedge*> coedges;
    const Ptr<VorFace> faces[] = {square(coedges), square(coedges), square(coedges)};
    VorBrep* brep = VorEntityFactory::createBrep();
    VorRegion* region = VorEntityFactory::createRegion();
    VorShell* shell = VorEntityFactory::createShell();
    brep->addChild(region);
    region->addChild(shell);
    for (VorFace* face : faces) shell->addChild(face);
    const Ptr<VorTriStripSet> set = steps({0, 0, 0, 0, 0, 0});
    const Ptr<VorPart> part = partWith(nullptr);
    part->setBrep(brep);
    part->addPolyShape(set, 0);

    // The second face has no strips, strip 4 no group, and one group no face.
    const Ptr<VorTessGroup> last = groupWith(set, {0, 5}), first = groupWith(set, {2}),
                            stray = groupWith(set, {1, 3});
    last->setFace(faces[2]);
    first->setFace(faces[0]);
    // The groups go in out of face order, so the order of the result can only come from the faces
    // in the brep.
    for (VorTessGroup* group : {stray.get(), last.get(), first.get()}) association->addTessGroup(group);
    using Strip = std::pair<unsigned, double>;
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(association->applyAssociations(part));
        // Each pair is the new face group and the old strip number. Face 0 had strip 2, face 2 had
        // strips 0 and 5, and the group without a face gets 3, one past the last face. Strip 4 is
        // dropped. The second round must change nothing.
        EXPECT_THAT(stripsOf(set),
                    ElementsAre(Strip(0, 2), Strip(2, 0), Strip(2, 5), Strip(3, 1), Strip(3, 3)));
        VorTessGroup* owner = nullptr;
        // Strip 2 is now the one at height 5, so the group's own strip numbers must have been
        // rewritten along with the set.
        association->getGroupByFace(set, 2, owner);
        EXPECT_EQ(owner, last.get());
    }
}

} // namespace
