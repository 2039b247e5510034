/*
 * Writes motions to a file from one product tree, reads them back on the same or another tree and
 * checks which nodes they land on, once for each of the four formats. A test makes a group on a
 * root, adds motions with paths from that root, exports it and imports the file with the root to
 * search. The last node of each motion's path is then the answer. Several nodes share a name on
 * purpose, so that a match by name alone shows up as a wrong node.
 */
#include <roads/Models.h>
#include <roads/Road.h>
#include <roads/content/Motion.h>

#include <gmock/gmock.h>

// A motion file is read on the next revision of its product.

namespace {

using M = VorMotionManager;
using testing::HasSubstr;

class EverydayMotion : public RoadTest, public testing::WithParamInterface<M::MotionFormat> {
  protected:
    struct Bolt {
        int id;
        const char* place;
    };
    // The bolts share one name, so they differ by id, by order and, where place is not null, by
    // the CAD reference id.
    static VorEntityPtr<VorAssembly> machine(int revision, const std::vector<Bolt>& bolts) {
        const VorEntityPtr<VorAssembly> machine = VorEntityFactory::createAssembly("machine", revision);
        const VorEntityPtr<VorAssembly> frame = VorEntityFactory::createAssembly("frame", revision, 0);
        machine->addChild(frame);
        for (const auto& [id, place] : bolts) {
            const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", revision, id);
            if (place) bolt->setReferenceId(VorHierarchy::VorINST_REFID_CAD, place);
            frame->addChild(bolt);
        }
        return machine;
    }
    /// The ids of the bolts that have the motions of the first revision, in the order of these
    std::vector<int> moved(const std::vector<Bolt>& before, const std::vector<Bolt>& after) {
        M& manager = *VorEntityFactory::getMotionManager();
        const auto first = machine(1, before), second = machine(2, after);
        auto* const frame = static_cast<VorAssembly*>(first->child(0));
        VorMotionGroup* const group = manager.createMotionGroup(first, VorMotionGroup::MTNEXP_ABSOLUTE);
        for (int i = 0; i < frame->numChildren(); ++i)
            content::addMotion(*group, {first, frame, frame->child(i)}, {i + 1.0});
        EXPECT_TRUE(manager.exportMotionGroup(group, directory.c_str(), GetParam(), "m"));
        VorUnits units{};
        const VorMotionGroup* const read =
            manager.importMotionGroup(second, (directory / "m.lkm").c_str(), units);
        std::vector<int> ids;
        for (int i = 0; read && i < read->numMotions(); ++i) {
            VorMotion* motion = nullptr;
            VorHierarchy* bolt = nullptr;
            // The -1 stays when the path leads to no bolt. The reference holds until the next
            // emplace_back.
            int& id = ids.emplace_back(-1);
            read->getMotion(i, motion);
            if (motion->getOccurrencePath().getLastLinkNode(bolt)) bolt->getId(id);
        }
        return ids;
    }
};

INSTANTIATE_TEST_SUITE_P(, EverydayMotion,
                         testing::Values(M::VorMotionFormat1, M::VorMotionFormat2, M::VorMotionFormat3,
                                         M::VorMotionFormat4));

TEST_P(EverydayMotion, GoesToTheBoltsThatWereThereBefore) {
    // With places a, b and c, the motions follow them to bolts 3, 4 and 1, where ids would have
    // given 1, 2, 3. If the places are all new, the ids decide, without a warning. If the ids are
    // all new, name and order decide, with a warning. A bolt that is gone leaves its motion
    // without a node; the motion does not pass to the next bolt.
    const struct {
        const char* what;
        std::vector<Bolt> before, after;
        std::vector<int> moved;
        const char* message;
    } rows[] = {
        {"the next revision of all parts", {{1}, {2}, {3}}, {{1}, {2}, {3}}, {1, 2, 3}, ""},
        {"one bolt less", {{1}, {2}, {3}}, {{1}, {3}}, {1, -1, 3}, "No node found for the motion"},
        {"one more, and other ids",
         {{1}, {2}, {3}},
         {{11}, {12}, {13}, {14}},
         {11, 12, 13},
         "has gone to what has its name now"},
        {"one more, another order, and ids of places",
         {{1, "a"}, {2, "b"}, {3, "c"}},
         {{1, "c"}, {2, "d"}, {3, "a"}, {4, "b"}},
         {3, 4, 1},
         ""},
        {"new ids of places", {{1, "a"}, {2, "b"}}, {{1, "x"}, {2, "y"}}, {1, 2}, ""},
    };
    // Relies on the order in which the formats are declared. The first two skip the rows with
    // reference ids.
    const bool hasNamesAlone = GetParam() < M::VorMotionFormat3;
    for (const auto& [what, before, after, expected, message] : rows) {
        if (before[0].place && hasNamesAlone) continue;
        const Messages warnings;
        EXPECT_EQ(moved(before, after), expected) << what;
        EXPECT_THAT(warnings.text(), HasSubstr(message)) << what;
        // Every text contains the empty string, so a row that expects silence needs this check of
        // its own.
        EXPECT_EQ(warnings.text().empty(), !*message) << what << warnings.text();
    }
}

// The file of a robot, and what it stands in, where it may have another id
TEST_P(EverydayMotion, GoesOnTheSameNodesFromAnAssemblyAbove) {
    const auto arm = models::part("arm"), hand = models::part("hand");
    const auto robot = models::assembly("Robot", {models::assembly("joint", {arm}), hand});
    // Both robot parts have namesakes outside it: this hand, and the arm that line puts ahead of
    // the product. A search by name from the top could land on those.
    const auto product = models::assembly("product", {models::part("belt"), robot, models::part("hand")});
    const auto line = models::assembly("line", {models::part("arm"), product});
    M& manager = *VorEntityFactory::getMotionManager();
    VorMotionGroup* const group = manager.createMotionGroup(robot, VorMotionGroup::MTNEXP_ABSOLUTE);
    content::addMotion(*group, {robot, robot->child(0), arm}, {1});
    content::addMotion(*group, {robot, hand}, {2});
    // With an empty name the file is called after the group's root, hence Robot.lkm below.
    ASSERT_TRUE(manager.exportMotionGroup(group, directory.c_str(), GetParam(), ""));
    const VorString file = (directory / "Robot.lkm").c_str();
    for (VorHierarchy* const root :
         std::initializer_list<VorHierarchy*>{robot, product, line, robot, product, line}) {
        // Comes up first in the third round, so the last four of the six reads meet an id that was
        // set after the file was written.
        if (root == line) robot->setId(7);
        const Messages warnings;
        VorUnits units{};
        const VorMotionGroup* const read = manager.importMotionGroup(root, file, units);
        ASSERT_TRUE(read && read->numMotions() == 2);
        for (const int i : {0, 1}) {
            VorMotion* motion = nullptr;
            VorHierarchy* node = nullptr;
            read->getMotion(i, motion);
            EXPECT_TRUE(motion->getOccurrencePath().getLastLinkNode(node));
            EXPECT_EQ(node, i ? hand : arm);
        }
        EXPECT_TRUE(importer->loadMotion(file, root));
        // One frame for each of the two motions. The sum must still be 2 after the sixth load, so
        // loading again may not add to the frames already there.
        EXPECT_EQ(arm->numFrames() + hand->numFrames(), 2);
        EXPECT_EQ(warnings.text(), "");
    }
}

TEST_P(EverydayMotion, WaitsForARobotThatWasNotRead) {
    M& manager = *VorEntityFactory::getMotionManager();
    {
        const auto robot = models::assembly("robot", {models::part("arm")});
        VorMotionGroup* const group = manager.createMotionGroup(robot, VorMotionGroup::MTNEXP_ABSOLUTE);
        content::addMotion(*group, {robot, robot->child(0)}, {1});
        ASSERT_TRUE(manager.exportMotionGroup(group, directory.c_str(), GetParam(), "m"));
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("cell", {robot, models::part("arm")})));
    }
    // Has to be set before the read. The robot's arm is then to be missing from the tree, while
    // the motion that names it must still come through the import.
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> cell = read("out/cell.jt");
    VorUnits units{};
    VorMotion* motion = nullptr;
    VorHierarchy* node = nullptr;
    const VorMotionGroup* const group = manager.importMotionGroup(cell, (directory / "m.lkm").c_str(), units);
    ASSERT_TRUE(group && group->getMotion(0, motion));
    // Either answer will do, a false return or a null node.
    EXPECT_FALSE(motion->getOccurrencePath().getLastLinkNode(node) && node); // rather than the cell's own arm
}

TEST_P(EverydayMotion, StaysWithTheNodeThatTheHostGivesAmongNamesakes) {
    const auto inner = models::part("pin"), outer = models::part("pin");
    // By names alone, hinge and then pin fits both pins, since the inner assembly is called hinge
    // as well. The motion belongs to the outer pin, and the root passed to the import settles
    // which hinge the path starts from.
    const auto hinge = models::assembly("hinge", {models::assembly("hinge", {inner}), outer});
    M& manager = *VorEntityFactory::getMotionManager();
    VorMotionGroup* const group = manager.createMotionGroup(hinge, VorMotionGroup::MTNEXP_ABSOLUTE);
    content::addMotion(*group, {hinge, outer}, {1});
    ASSERT_TRUE(manager.exportMotionGroup(group, directory.c_str(), GetParam(), "m"));
    VorUnits units{};
    VorMotion* motion = nullptr;
    VorHierarchy* node = nullptr;
    const VorMotionGroup* const read = manager.importMotionGroup(hinge, (directory / "m.lkm").c_str(), units);
    ASSERT_TRUE(read && read->getMotion(0, motion) && motion->getOccurrencePath().getLastLinkNode(node));
    EXPECT_EQ(node, outer);
}

} // namespace
