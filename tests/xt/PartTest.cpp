/*
 * Checks how a part keeps XT bodies, both as editable objects and as kernel bodies known by their
 * tags. A body enters as an object through addBody and setBody or by its tag through addBrep and
 * setBrep, and generateXTBodiesForEditing makes new objects from what the part holds. Edits to the
 * objects reach the part's kernel body when it is set or used again, not at once. The later tests
 * count kernel bodies to show who keeps them alive, and the last one covers groups of parts.
 */
#include "Meshes.h"

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/model/Session.h>
#include <quill/xt/VorXT.h>

using namespace quill;

namespace {

class Part : public XTTest {
  protected:
    // The tags come in a newly allocated array, which taken() copies and releases.
    static std::vector<int> tagsOf(VorPart* part) {
        int *tags = nullptr, count = 0;
        part->getBreps(tags, count);
        return taken(tags, count);
    }

    // Gives the part's first body without a reference for the caller. It must be asked for again
    // after generateXTBodiesForEditing, which puts new objects in place of the old.
    static VorXTBody* bodyOf(VorPart* part) {
        VorXTBody* body = nullptr;
        part->getBody(0, body, Checked());
        return body;
    }
};

TEST_F(Part, ItTakesBodiesOfItsUnitsAndOfAnAcceptedType) {
    const Ptr<VorPart> part = partWith(nullptr, VorMILLIMETERS);
    // The part is in millimetres while the session is still in metres, which is the reason for
    // error 1008. The same object is accepted once the units agree.
    VorXTBody* body = cylinder().handOut(); // nobody holds it, and a refusal leaves it so
    EXPECT_FALSE(part->addBody(body, error));
    EXPECT_EQ(error, 1008);
    F::setUnits(VorMILLIMETERS, error);
    EXPECT_TRUE(part->addBody(body, error));
    EXPECT_TRUE(part->addBody(prism(), error));
    EXPECT_EQ(tagsOf(part).size(), 2u);

    const Messages errors(VorInfo::VorERROR), warnings;
    // A body without any content is of a type that a part does not take.
    EXPECT_FALSE(part->addBody(Ptr<VorXTBody>(F::createXTBody(error)), error));
    EXPECT_THAT(errors.text(), HasSubstr("This XT body type is not accepted"));
    EXPECT_FALSE(part->addBrep(0));
    EXPECT_THAT(warnings.text(), HasSubstr("Invalid XT B-rep body."));
    const int second = tagsOf(part)[1];
    // This tag is meant to name no body. The replacement must be checked before the old bodies are
    // dropped, or the part would be left empty.
    EXPECT_FALSE(part->setBrep(second + 1000));
    EXPECT_EQ(tagsOf(part).size(), 2u); // a refusal costs nothing
    EXPECT_TRUE(part->setBrep(second));
    EXPECT_THAT(tagsOf(part), ElementsAre(second));
    // Tag 0 empties the part here, whereas addBrep refuses it.
    EXPECT_TRUE(part->setBrep(0));
    EXPECT_THAT(tagsOf(part), IsEmpty());
}

TEST_F(Part, GetChangeSetAgain) {
    const Ptr<VorPart> part = partWith(cylinder());
    const int before = tagsOf(part).at(0);
    // Setting an unchanged body keeps its kernel body, so the tag is the same as before.
    ASSERT_TRUE(part->setBody(bodyOf(part), error));
    EXPECT_THAT(tagsOf(part), ElementsAre(before));

    VorXTFace* top = facesOf(bodyOf(part))[2];
    const Vec head{0, 0, 3};
    // The top plane moves from height 2 to 3, and the circle that bounds it must move too, or the
    // edge would no longer lie on its face.
    top->setSurface(plane(head), error);
    edgeOf(top)->setCurve(F::createXTCircle(head.data(), alongX.data(), alongZ.data(), 1, error), error);
    // Divided by pi, the volume of a cylinder of radius 1 is its height.
    const auto volume = [&] {
        VorEntityList* shapes = nullptr;
        EXPECT_TRUE(part->tessellateXTBrep(tolerances(1e-4), shapes));
        return volumeOf(*Ptr<VorEntityList>(shapes)) / std::numbers::pi;
    };
    // The part still gives the old height, because the changed objects have not been set again.
    EXPECT_NEAR(volume(), 2, 0.01);
    ASSERT_TRUE(part->setBody(bodyOf(part), error));
    EXPECT_NEAR(volume(), 3, 0.01);
}

TEST_F(Part, NewEditableBodiesKeepWhatTheOldOnesAloneKnew) {
    const Ptr<VorPart> part = partWith(cylinder());
    bodyOf(part)->addBodyMoniker(F::createXTBodyMoniker(4, "host"));
    VorXTFace* wall = facesOf(bodyOf(part))[0];
    const Ptr<VorMaterial> material = VorEntityFactory::createMaterial();
    wall->addEntityMoniker(F::createXTEntityMoniker(9, guid()));
    wall->setMaterial(material, error);
    wall->setXTMaterial(color(0, 1, 0), error);

    // This part gets the tag alone and never sees the objects that carry the monikers and
    // materials.
    const Ptr<VorPart> other = partWith(nullptr);
    other->addBrep(tagsOf(part).at(0));
    // The first part comes twice, so that bodies generated from generated ones are covered and a
    // moniker that was added again would show as a count of 2.
    for (VorPart* one : {part.get(), part.get(), other.get()}) {
        ASSERT_TRUE(one->generateXTBodiesForEditing());
        // The faces are looked up anew, since the ones from before the call belong to the old
        // body.
        wall = facesOf(bodyOf(one))[0];
        VorMaterial* held = nullptr;
        VorXTMaterial* green = nullptr;
        wall->getMaterial(held, error);
        wall->getXTMaterial(green, error);
        EXPECT_EQ(held, material.get());
        EXPECT_TRUE(green && *green == *color(0, 1, 0));
        EXPECT_EQ(bodyOf(one)->numBodyMonikers(), 1);
        EXPECT_EQ(wall->numEntityMonikers(), 1);
    }
}

TEST_F(Part, ABodyThatIsTakenByItsTagKeepsItsMaterialsWithoutItsObjects) {
    const Ptr<VorMaterial> material = VorEntityFactory::createMaterial();
    // Counts the materials on the first shape, which is how a material kept with the kernel body
    // becomes visible without its face object.
    const auto look = [&](VorPart* part) {
        VorEntityList* shapes = nullptr;
        EXPECT_TRUE(part->tessellateXTBrep(tolerances(1e-2), shapes));
        const Ptr<VorEntityList> kept = shapes;
        return static_cast<VorShape*>((*shapes)[0])->numAttribs(VorEntity::VorMATERIAL);
    };
    // The plus sign turns each lambda into a plain function pointer. Without it the two would have
    // different types and could not stand in one list.
    for (const auto take : {+[](VorPart& part, int tag) { return part.addBrep(tag); },
                            +[](VorPart& part, int tag) { return part.setBrep(tag); }}) {
        Ptr<VorPart> part = partWith(cylinder());
        const Ptr<VorPart> other = partWith(nullptr);
        for (VorXTFace* face : facesOf(bodyOf(part))) face->setMaterial(material, error);
        take(*other, tagsOf(part).at(0));
        // The first part goes with its objects before the second is tessellated, so the material
        // cannot be read from them.
        part.reset();
        EXPECT_EQ(look(other), 1);
    }
}

TEST_F(Part, TwoThatHoldOneKernelBodyEditTheirOwn) {
    const Ptr<VorPart> part = partWith(cylinder()), other = partWith(nullptr);
    other->addBrep(tagsOf(part).at(0));
    // Both parts hold one kernel body up to here. Making it editable gives this part a copy of its
    // own, hence the different tags.
    ASSERT_TRUE(other->generateXTBodiesForEditing());
    EXPECT_NE(tagsOf(other), tagsOf(part));
    facesOf(bodyOf(other))[0]->setXTMaterial(color(0, 0, 1), error);
    VorEntityList* shapes = nullptr;
    // The kernel faces are looked at after a tessellation of the changed part, and the colour must
    // be on its face and not on the other part's.
    ASSERT_TRUE(other->tessellateXTBrep(tolerances(1e-2), shapes));
    Ptr<VorEntityList>(shapes).reset();
    EXPECT_TRUE(VorXT::checkEntityForColor(kernelTagOf(facesOf(bodyOf(other))[0])));
    EXPECT_FALSE(VorXT::checkEntityForColor(kernelTagOf(facesOf(bodyOf(part))[0])));
}

// The verdict must not depend on whether checkValidity has run: the first round asks before it and
// the second after it, and both must name the same fault.
TEST_F(Part, ItRefusesABodyForTheSameReasonWhateverWasCalledBefore) {
    const Ptr<VorPart> part = partWith(nullptr);
    const Vec heart{0, 0, 0}, top{0, 0, 1};
    const Corner low = corner(heart), high = corner(top);
    // All four faces share this edge from (0,0,0) to (0,0,1), like pages on a spine.
    const Ptr<VorXTEdge> hinge = straight(low, high);
    Faces wings;
    for (int i = 0; i < 4; ++i) {
        // The faces stand a quarter turn apart. For i = 1 the far corner is (0, 1, 0.5) and the
        // normal (-1, 0, 0), which is at right angles to both the hinge and the direction of that
        // corner.
        const double around = i * std::numbers::pi / 2;
        const Corner far = corner({std::cos(around), std::sin(around), 0.5});
        wings.push_back(face(plane(heart, {-std::sin(around), std::cos(around), 0}, alongZ), 1,
                             {{{hinge, 0}, {straight(low, far), 1}, {straight(far, high), 1}}}));
    }
    const Ptr<VorXTBody> body = F::createXTBody(error);
    const Ptr<VorXTRegion> region = F::createXTRegion(error);
    body->addChild(region, error);
    region->addChild(shellOf(wings, 1), error);
    for (int call = 0; call < 2; ++call) {
        VorEntityList* list = nullptr;
        EXPECT_FALSE(part->setBody(body, list, error));
        const Ptr<VorEntityList> faults = list;
        ASSERT_TRUE(faults && faults->length() > 0);
        EXPECT_TRUE(static_cast<VorFault*>((*faults)[0])->getMessage().contains("an edge that has no face"));
        int count = 0;
        body->checkValidity(count, list, error);
        Ptr<VorEntityList>(list).reset();
    }
}

// Tests compare this with an earlier count, so bodies that were there before do not matter.
int live() { // kernel bodies
    int count = 0;
    marbel::kernel().forEach([&](marbel::Entity& entity) { count += entity.cls == MBL_CLASS_body; });
    return count;
}

TEST_F(Part, AFaceThatWasTakenOffKeepsNoOldKernelBody) {
    const Ptr<VorXTBody> body = sheet(cylinderFaces(1, 1));
    const Ptr<VorPart> part = partWith(body);
    const int before = live();
    // Takes the third facade out of the first shell. Setting the body again needs a new kernel
    // body, and the unchanged count proves that the old one ended.
    child<VorXTFacade>(child<VorXTShell>(child<VorXTRegion>(body.get(), 0), 0), 2)->deleteChild(Checked());
    ASSERT_TRUE(part->setBody(body, error));
    EXPECT_EQ(live(), before);
}

TEST_F(Part, KernelBodiesOfManyFacesInUseEndSoonAfterThese) {
    const int before = live();
    std::vector<Ptr<VorXTFace>> held;
    for (int i = 0; i < 50; ++i) {
        const Ptr<VorXTBody> body = cylinder();
        // A single face is kept from each body. It alone must hold the kernel body once the body
        // object is gone at the end of the round.
        held.emplace_back(facesOf(body)[0]);
        prepare(body);
    }
    EXPECT_EQ(live(), before + 50);
    held.clear();
    // The count is not checked right after the faces are let go. The kernel bodies may linger
    // until more work is done, but four further parts must be enough to end them all.
    for (int i = 0; i < 4; ++i) partWith(cylinder());
    EXPECT_EQ(live(), before);
}

TEST_F(Part, KernelBodiesEndWithTheLastThatHoldsThem) {
    // Counts the entities in the store, which is separate from the kernel that live() counts in.
    const auto built = [] {
        int count = 0;
        marbel::store().forEach([&](marbel::Entity&) { ++count; });
        return count;
    };
    const int before = live();
    {
        Ptr<VorXTBody> body = prism();
        VorEntityList* faults = nullptr;
        int count = 0;
        body->checkValidity(count, faults, error);
        EXPECT_EQ(live(), before + 1);
        // Declared outside the inner block, so that the face outlives the part it is taken from.
        Ptr<VorXTFace> top;
        {
            const Ptr<VorPart> part = partWith(body);
            ASSERT_TRUE(part->generateXTBodiesForEditing());
            top = facesOf(bodyOf(part))[1];
        }
        body.reset();
        // Part and body are gone and the face is the last holder, yet its kernel body remains and
        // can still be tessellated below.
        EXPECT_EQ(live(), before + 1);
        VorTriStripSet* set = nullptr;
        EXPECT_TRUE(top->tessellate(tolerances(1e-2), set));
        Ptr<VorTriStripSet>(set).reset();
    }
    // Taken after the block, so the comparison covers just the cylinder of the next line. That
    // part is a temporary and ends with its statement.
    const int builtBefore = built();
    partWith(cylinder())->generateXTBodiesForEditing();
    EXPECT_EQ(live(), before);
    EXPECT_EQ(built(), builtBefore);
}

TEST_F(Part, MonikersAreWrittenOnlyWhenEveryFaceHasOne) {
    const Ptr<VorPart> part = partWith(cylinder());
    const Ptr<VorEntityList> faults = VorEntityFactory::createEntityList();
    _VorPart& inner = *_VorPart::cast(part);
    for (VorXTFace* one : facesOf(bodyOf(part))) {
        // Checked at the start of each round, this shows that the rounds with one and two named
        // faces wrote nothing. They add a fault each, which makes 2, and the third round writes
        // the attribute.
        EXPECT_THAT(kernelAttribs(tagsOf(part)[0], xtGuidTableName), IsEmpty());
        one->addEntityMoniker(F::createXTEntityMoniker(1, guid()));
        inner.applyXTMonikers(faults);
    }
    EXPECT_EQ(faults->length(), 2);
    EXPECT_EQ(kernelAttribs(tagsOf(part)[0], xtGuidTableName).size(), 1u);
    EXPECT_TRUE(inner.deleteXTMonikers());
    EXPECT_THAT(kernelAttribs(tagsOf(part)[0], xtGuidTableName), IsEmpty());
}

TEST_F(Part, PopulatingColoursSaysWhatItOverwrites) {
    const Ptr<VorPart> part = partWith(cylinder());
    const Ptr<VorEntityList> faults = VorEntityFactory::createEntityList();
    facesOf(bodyOf(part))[1]->setXTMaterial(color(1, 0, 0), error);
    // The first call finds no colour to overwrite. The second meets the one that the first left
    // and reports it once, with a path whose numbers start at 0.
    EXPECT_TRUE(_VorPart::cast(part)->autoPopulateXTFaceColors(faults));
    EXPECT_EQ(faults->length(), 0);
    EXPECT_TRUE(_VorPart::cast(part)->autoPopulateXTFaceColors(faults));
    ASSERT_EQ(faults->length(), 1);
    EXPECT_TRUE(static_cast<VorFault*>((*faults)[0])
                    ->getMessage()
                    .contains("Body#0 Region#0 Shell#0 Facade#1 Face#0."));
}

TEST_F(Part, SharingGroupsKeepTheirRules) {
    VorXTSharingManager* manager = F::getXTSharingManager();
    VorXTSharingGroup *group = manager->createGroup(), *other = manager->createGroup(), *found = nullptr;
    std::vector<Ptr<VorPart>> parts;
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(group->add(parts.emplace_back(partWith(cylinder()))));
    const Messages warnings;
    EXPECT_FALSE(other->add(parts[0]));
    EXPECT_THAT(warnings.text(), HasSubstr("Part has already been added to a group"));
    // Each pair is out of range for a group of three. The second number is not a plain count: 2
    // with 1 is refused, while 2 with -1 below takes out the last part. The huge value would
    // overflow if it were added to the start.
    for (const auto& [start, count] : {std::pair{2, 1}, {4, -1}, {1, 0x7fffffff}, {-1, 1}})
        EXPECT_FALSE(group->remove(start, count));
    EXPECT_TRUE(other->clear());
    EXPECT_TRUE(group->remove(2, -1));
    EXPECT_FALSE(manager->findGroup(parts[2], found));
    // Having left the first group, the part is free to join another.
    EXPECT_TRUE(other->add(parts[2]));

    parts[0].reset(); // a part that dies leaves its group, and the last one takes the group with it
    int index = -1;
    EXPECT_TRUE(group->find(parts[1], index));
    // The part moved up from index 1 when the one before it died.
    EXPECT_EQ(index, 0);
    parts[1].reset();
    EXPECT_EQ(manager->getGroup(0), other);
    EXPECT_FALSE(manager->deleteGroup(group));

    VorEntityFactory::fini(); // and one that outlives its group is free again
    start();
    // The manager is asked for again, because the pointer from before fini belongs to the ended
    // session.
    EXPECT_TRUE(F::getXTSharingManager()->createGroup()->add(parts[2]));
}

} // namespace
