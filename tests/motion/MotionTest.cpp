/*
 * Checks motions in memory, without motion files: the frames a motion holds, how a group finds the
 * motion for a path, and who owns what. The fixture keeps a car with a delta group. Its first two
 * children are an axle and an instance of it, so the wheel is one node at two places and a path is
 * needed to tell its motions apart. Many tests change the model between adding a motion and
 * looking it up, because the answer must follow the occurrence and not a node that merely has the
 * same name.
 */
#include <Library.h>
#include <roads/Models.h>
#include <roads/content/Motion.h>

#include <quill/motion/_VorMotionManager.h>

#include <gmock/gmock.h>

using namespace content;
using testing::HasSubstr;

namespace {

class MotionTest : public LibraryTest {
  protected:
    VorMotionManager& manager = *VorEntityFactory::getMotionManager();
    VorEntityPtr<VorAssembly> car = models::car();
    VorMotionGroup* group = manager.createMotionGroup(car, VorMotionGroup::MTNEXP_DELTA);
};

TEST_F(MotionTest, FramesThatAreAddedFollowThoseInUse) {
    VorMotion* motion = addMotion(*group, {car->child(0)}, {1, 2, 3});
    VorTransform *first = motion->getFrame(0), *third = motion->getFrame(2);
    // The count can only be reduced: the present one and negative ones are refused. Frames beyond
    // the new count are hidden, and getFrame() returns null for them.
    EXPECT_FALSE(motion->setNumFrames(3));
    EXPECT_FALSE(motion->setNumFrames(-1));
    ASSERT_TRUE(motion->setNumFrames(1));
    EXPECT_EQ(motion->getFrame(1), nullptr);

    // Adding replaces the hidden frames, and the third is among both the old and the new ones. It
    // must be referenced before the old ones are released, or it would be destroyed in between.
    VorTransform* more[] = {nullptr, third}; // which only the hidden frames hold
    ASSERT_TRUE(motion->addFrames(more, 2));
    VorEntityList* list = nullptr;
    ASSERT_TRUE(motion->getFrames(list));
    const VorEntityPtr<VorEntityList> frames = list;
    ASSERT_EQ(frames->length(), 3);
    EXPECT_EQ((*frames)[0], first);
    EXPECT_EQ((*frames)[1], nullptr);
    EXPECT_EQ((*frames)[2], third);
    // The motion and the list hold one reference each.
    EXPECT_EQ(third->refCount(), 2);
    EXPECT_TRUE(motion->addFrames(nullptr, 0));
    EXPECT_FALSE(motion->addFrames(nullptr, 2));
}

// The same wheel below two axles makes two occurrences, so both motions are accepted. A second one
// for either path is refused, as is an empty path.
TEST_F(MotionTest, AnOccurrenceHasOneMotionInAGroup) {
    VorHierarchy* wheel = static_cast<VorAssembly*>(car->child(0))->child(0);
    VorMotion* front = addMotion(*group, {car->child(0), wheel}, {});
    VorMotion* rear = addMotion(*group, {car->child(1), wheel}, {});
    ASSERT_TRUE(front && rear);

    const Messages warnings;
    VorReference path;
    EXPECT_EQ(group->addMotion(path), nullptr);
    setPath(path, {car->child(1), wheel});
    EXPECT_EQ(group->addMotion(path), nullptr);
    EXPECT_EQ(warnings.text(),
              "WARNING: VorMotionGroup::addMotion( ).\nAtleast one link must be supplied.\n"
              "WARNING: VorMotionGroup::addMotion( ).\n"
              "TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");

    VorMotion* found = nullptr;
    EXPECT_TRUE(group->getMotion(path, found) && found == rear);
    // A group destroys only its own motions. Afterwards the rear one moves up to index 0, and
    // asking for index 1 also sets the result to null.
    EXPECT_FALSE(manager.createMotionGroup(car, VorMotionGroup::MTNEXP_DELTA)->destroy(front));
    EXPECT_TRUE(group->destroy(front));
    EXPECT_TRUE(group->getMotion(0, found) && found == rear);
    EXPECT_FALSE(group->getMotion(1, found) || found);
}

TEST_F(MotionTest, AMotionIsFoundWhateverBecomesOfItsNodes) {
    VorReference front, rear;
    setPath(front, {car, car->child(0)});
    setPath(rear, {car, car->child(1)});
    VorMotion *first = group->addMotion(front), *second = group->addMotion(rear), *found = nullptr;
    VorReferenceLink* last = nullptr;
    // Changing a link inside the motion's own path moves the motion: the old path no longer finds
    // it, and the new one does at once.
    second->getOccurrencePath().getLink(1, last);
    last->setNode(car->child(2));
    EXPECT_FALSE(group->getMotion(rear, found));
    setPath(rear, {car, car->child(2)});
    EXPECT_TRUE(group->getMotion(rear, found) && found == second);

    const VorEntityPtr<VorHierarchy> renamed = car->child(2);
    renamed->setName("bonnet");
    EXPECT_TRUE(group->getMotion(rear, found) && found == second);
    car->removeChild(1); // an instance of the first axle
    car->removeChild(car->child(0));
    EXPECT_TRUE(group->getMotion(front, found) && found == first); // both know what it was called
    EXPECT_TRUE(group->destroy(first));
    EXPECT_FALSE(group->getMotion(front, found));
    EXPECT_TRUE(group->addMotion(front));
}

// Both turns use a bolt of equal name, revision and id. The second must find no motion and be free
// to add one, although the motion of the first was never destroyed explicitly.
TEST_F(MotionTest, AnOccurrenceInheritsNoMotionFromANamesakeThatIsGone) {
    VorReference path;
    VorMotion* found = nullptr;
    for (int turn = 0; turn < 2; ++turn) {
        const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1, 5);
        car->addChild(bolt);
        setPath(path, {car, bolt});
        EXPECT_FALSE(group->getMotion(path, found));
        EXPECT_TRUE(group->addMotion(path));
        path.clear();
        car->removeChild(bolt);
    }
}

// Taking the wheel out of the axle also takes it out of the instance, so both motions lose their
// place for a while. A lookup in that state must not spoil the later ones, which is why the second
// turn makes one. Paths with and without the car in front must find the same motion.
TEST_F(MotionTest, APartThatIsPutBackHasItsMotionAtEachPlace) {
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    const VorEntityPtr<VorHierarchy> wheel = axle->child(0);
    VorMotion* const motions[] = {addMotion(*group, {axle, wheel}, {1}),
                                  addMotion(*group, {car->child(1), wheel}, {2})};
    for (bool isLookedForMeanwhile : {false, true}) {
        VorReference path;
        VorMotion* found = nullptr;
        axle->removeChild(wheel);
        setPath(path, {car->child(1), wheel});
        if (isLookedForMeanwhile) group->getMotion(path, found);
        axle->addChild(wheel);
        for (int place = 0; place < 2; ++place)
            for (const bool isFromContext : {false, true}) {
                if (isFromContext)
                    setPath(path, {car, car->child(place), wheel});
                else
                    setPath(path, {car->child(place), wheel});
                EXPECT_TRUE(group->getMotion(path, found) && found == motions[place]);
                EXPECT_EQ(group->addMotion(path), nullptr);
            }
    }
}

// Each node is moved to the axle, and its motion must follow to the new path. The instance of the
// axle then shows the same node at a second place, which is a new occurrence and may get a motion
// of its own.
TEST_F(MotionTest, AnOccurrenceThatWasMovedKeepsItsOneMotion) {
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    const auto door = models::part("door"), handle = models::part("handle");
    const auto frame = models::assembly("frame", {handle});
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{door, frame}) car->addChild(node);
    VorMotion *ofDoor = addMotion(*group, {door}, {1}), *ofHandle = addMotion(*group, {frame, handle}, {2});
    car->removeChild(door);
    axle->addChild(door);
    frame->removeChild(handle);
    axle->addChild(handle);
    car->removeChild(frame); // which the path of the handle went through

    VorReference path;
    VorMotion* found = nullptr;
    for (const auto& [node, motion] :
         std::initializer_list<std::pair<VorHierarchy*, VorMotion*>>{{door, ofDoor}, {handle, ofHandle}}) {
        setPath(path, {axle, node});
        EXPECT_TRUE(group->getMotion(path, found) && found == motion);
        EXPECT_EQ(group->addMotion(path), nullptr);
        setPath(path, {car->child(1), node}); // the same part elsewhere
        EXPECT_TRUE(group->addMotion(path));
    }
}

// Its old paths all lead to where it is now.
TEST_F(MotionTest, OfTheMotionsThatAPartTakesAlongTheFirstThatIsLeftCounts) {
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    const VorEntityPtr<VorHierarchy> wheel = axle->child(0);
    VorReference paths[2];
    VorMotion* motions[2];
    for (int i = 0; i < 2; ++i) {
        motions[i] = addMotion(*group, {car->child(i), wheel}, {i + 1.0});
        setPath(paths[i], {car->child(i), wheel});
    }
    const auto frame = models::assembly("frame", {});
    car->addChild(frame);
    axle->removeChild(wheel);
    frame->addChild(wheel);
    // Both paths give the first motion while it exists, then the second, then none. Each turn
    // destroys the one just found, and destroying null reports failure.
    for (VorMotion* first : {motions[0], motions[1], static_cast<VorMotion*>(nullptr)}) {
        for (const VorReference& path : paths) {
            VorMotion* found = nullptr;
            group->getMotion(path, found);
            EXPECT_EQ(found, first);
        }
        EXPECT_EQ(group->destroy(first), first != nullptr);
    }
}

// Only the caller's reference to the frame is left once the car is gone, even though a list of its
// motions lives on.
TEST_F(MotionTest, AGroupGoesWithItsContextAndListsOutliveIt) {
    const VorEntityPtr<VorTransform> frame = addMotion(*group, {car, car->child(2)}, {1})->getFrame(0);
    addMotions(*car);
    VorEntityList* list = nullptr;
    group->getMotions(list);
    const VorEntityPtr<VorEntityList> motions = list;
    EXPECT_EQ(manager.numMotionGroups(), 2);
    car.reset();
    EXPECT_EQ(manager.numMotionGroups(), 0);
    EXPECT_EQ(frame->refCount(), 1);
    const VorEntityPtr<VorEntityList> copy = VorEntityFactory::createEntityList(*motions);
    // Each list entry counts as a reference: replacing entry 0 raises the frame's count to 2. The
    // group had one motion, so appending makes two entries, and removing both brings the count
    // back to 1.
    EXPECT_TRUE(copy->replace(0, frame));
    EXPECT_EQ(frame->refCount(), 2);
    EXPECT_TRUE(copy->append(*motions) && copy->remove(0, 2));
    EXPECT_EQ(frame->refCount(), 1);
}

// Frames added to a node directly are kept apart from the groups that the manager counts, so the
// fixture's group stays the only one and stays empty. Unlike a motion, a node accepts a null array
// with a count and adds nothing.
TEST_F(MotionTest, NodesHaveFramesOfTheirOwnInNoListedGroup) {
    VorHierarchy& body = *car->child(2);
    VorTransform *frames[] = {movedBy(1), movedBy(2)}, *frame = nullptr;
    EXPECT_TRUE(body.addFrames(nullptr, 5) && body.addFrames(frames, 0));
    EXPECT_EQ(body.numFrames(), 0);
    ASSERT_TRUE(body.addFrames(frames, 1) && body.addFrames(frames + 1, 1));
    EXPECT_EQ(manager.numMotionGroups(), 1);
    EXPECT_EQ(group->numMotions(), 0);
    EXPECT_TRUE(body.getFrame(1, frame) && frame == frames[1]);
    EXPECT_FALSE(body.setNumFrames(2));
    EXPECT_FALSE(body.setNumFrames(-1));
    EXPECT_TRUE(body.setNumFrames(1));
    EXPECT_EQ(body.numFrames(), 1);

    const Messages warnings;
    EXPECT_FALSE(body.getFrame(1, frame));
    EXPECT_THAT(warnings.text(), HasSubstr("Supplied index out of bounds."));
    EXPECT_TRUE(body.resetMotionList());
    EXPECT_FALSE(body.getFrame(0, frame));
    EXPECT_THAT(warnings.text(), HasSubstr("Node has no frames."));
}

// The part is destroyed at the end of each turn and its motion must go with it. If it stayed, the
// second part would start with the old frame, or the internal group would hold two motions instead
// of one.
TEST_F(MotionTest, ANodeInheritsNoFramesFromANamesakeThatIsGone) {
    for (int turn = 0; turn < 2; ++turn) {
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 1, 5);
        VorTransform* frame = movedBy(1);
        ASSERT_TRUE(part->addFrames(&frame, 1));
        EXPECT_EQ(part->numFrames(), 1);
        EXPECT_EQ(_VorMotionManager::instance()->legacyGroup->motions.size(), 1U);
    }
}

} // namespace
