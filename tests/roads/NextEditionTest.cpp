/*
 * Checks that motions, reference set entries and layers of a node go on when replaceChild() puts
 * another node of the same name in its place. The usual course is to build and write a model, read
 * it, replace a child, and look at the tree in memory, at the file written from it, or at both.
 * The managers are shared with export and import, so what they hold reaches the model's file
 * without being passed to write(); motions go to files of their own through save(). Scopes matter,
 * because a layer counts an old node for as long as it is held.
 */
#include "Models.h"
#include "Road.h"
#include "content/Motion.h"

#include <set>

// What a host has said of a node from outside goes on with the one that replaces it under its name.

namespace {

using R = VorReferenceSet;
using M = VorMotionManager;

class NextEdition : public RoadTest {
  protected:
    // The managers below are bound before this body runs, since members are initialised first.
    NextEdition() { VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1); }

    // Both editions have the name "bolt", by which the new one is taken for the next of the old,
    // and differ in size. The hidden property sets them apart from a plain models::part("bolt"),
    // which some tests use instead.
    static VorEntityPtr<VorPart> bolt(float size) {
        const auto part = models::part("bolt", size);
        VorProperty* subnode = VorEntityFactory::createProperty("SUBNODE", "1", 0, 1);
        subnode->setVisibility(VorProperty::VorHIDDEN_SHARED);
        part->addProp(subnode);
        return part;
    }
    int save(VorMotionGroup* group, M::MotionFormat format) {
        // The file is named after the number of the format, and findMoving() builds the same name.
        // VorMotionFormat4 has the number 3, so its file is motions/3.lkm.
        const std::string name = std::to_string(format);
        return motions.exportMotionGroup(group, (directory / "motions").c_str(), format, name.c_str());
    }
    static double shiftOf(VorMotion& motion) {
        double* frame = nullptr;
        motion.getFrame(0)->getTElements(frame);
        // Of the 16 elements of the transform, number 12 is the shift along x. It is read before
        // the array goes back to the library, which allocated it.
        const double shift = frame[12];
        VorEntityFactory::deleteMemory(static_cast<void*>(frame));
        return shift;
    }
    // Imports the saved motions onto top and gives the node that moves, which is the last on the
    // path of the first motion. The result is null if the group or the motion is missing, so a
    // comparison with a real child then fails.
    VorHierarchy* findMoving(VorHierarchy* top, M::MotionFormat format) {
        VorUnits units;
        const std::string name = "motions/" + std::to_string(format) + ".lkm";
        VorMotionGroup* const group = motions.importMotionGroup(top, (directory / name).c_str(), units);
        VorMotion* motion = nullptr;
        VorHierarchy* last = nullptr;
        if (group && group->getMotion(0, motion)) motion->getOccurrencePath().getLastLinkNode(last);
        return last;
    }

    // The numbers of the layers that hold for the i-th child. An instance is resolved together
    // with the part it places, so a layer put on either can count. An empty set means no layer.
    std::set<int> layersOf(VorAssembly& box, int i) const {
        auto* const instance = dynamic_cast<VorInstance*>(box.child(i));
        const VorEntityPtr<VorEntityList> path = VorEntityFactory::createEntityList(0);
        path->append(box.child(i));
        if (instance) path->append(instance->original());
        VorEntityList* found = nullptr;
        layers.resolveLayers(path, found);
        const VorEntityPtr<VorEntityList> list = found;
        std::set<int> numbers;
        // found may still be null when nothing was resolved, which counts as no layers.
        for (int k = 0, id = 0; list && k < list->length(); ++k)
            if (static_cast<VorLayer*>((*list)[k])->getId(id)) numbers.insert(id);
        return numbers;
    }

    M& motions = *VorEntityFactory::getMotionManager();
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
};

TEST_F(NextEdition, TakesTheOldPlaceInMotionsReferenceSetsAndLayers) {
    const auto formats = {M::VorMotionFormat1, M::VorMotionFormat2, M::VorMotionFormat3, M::VorMotionFormat4};
    // Four rounds: all files loaded or only the first, each with the old bolt held by the host or
    // given up.
    for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST})
        for (const bool isOldHeld : {false, true}) {
            SCOPED_TRACE(std::to_string(files) + (isOldHeld ? " held" : ""));
            {
                // The scope lets go of this model before the file is read, so that the nodes below
                // are those of the file.
                const auto old = bolt(1);
                const auto box = models::assembly("box", {old});
                ASSERT_TRUE(sets.createReferenceSet(box, "fasteners")->add(old, R::VorLIGHTWEIGHT));
                ASSERT_TRUE(layers.createLayer(7)->add(old));
                ASSERT_TRUE(write(models::assembly("top", {box})));
            }
            importer->setFileImportOption(files);
            auto top = read("out/top.jt");
            auto* box = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*top).child(0));
            VorMotionGroup* const group = motions.createMotionGroup(static_cast<VorAssembly*>(top.get()),
                                                                    VorMotionGroup::MTNEXP_ABSOLUTE);
            // The path runs from the box to the bolt in it, and the motion has the single shift 5.
            content::addMotion(*group, {box, box->child(0)}, {5});

            // A held bolt outlives its replacement, so the new one must take its place without the
            // old one being gone.
            VorEntityPtr<VorHierarchy> old = isOldHeld ? box->child(0) : nullptr;
            ASSERT_TRUE(box->replaceChild(box->child(0), bolt(2)));
            // Saved after the replacement, so that the motion files have to lead to the new bolt.
            for (const auto format : formats) EXPECT_TRUE(save(group, format));
            ASSERT_TRUE(write(top)) << messages;
            EXPECT_EQ(messages, "");

            // A bolt still held would count as a member of layer 7, and exactly one is expected
            // below.
            old.reset();
            importer->setFileImportOption(I::VorLOAD_ALL);
            top = read("out/top.jt");
            box = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*top).child(0));
            for (const auto format : formats) EXPECT_EQ(findMoving(top, format), box->child(0)) << format;
            R* const set = sets.getReferenceSet(0, box);
            ASSERT_TRUE(set);
            // One and not two: the new bolt has taken over the entry instead of joining the old
            // one.
            EXPECT_EQ(set->numMembers(), 1);
            EXPECT_EQ(set->member(0), box->child(0));
            EXPECT_EQ(layers.createLayer(7)->numMembers(), 1);
            EXPECT_EQ(layers.createLayer(7)->member(0), box->child(0));
        }
}

// Of two places of an assembly one gets the next edition. What moves at the other one stays there.
TEST_F(NextEdition, MovesOnlyWhereItStands) {
    const auto boxOf = [] { return models::assembly("box", {models::part("lid")}); };
    for (const int replaced : {0, 1})
        for (const auto format : {M::VorMotionFormat1, M::VorMotionFormat4}) {
            const auto box = boxOf();
            const auto top = models::assembly("top", {box, models::placed(box, 1, 0, 0)});
            VorMotionGroup& group = *motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
            // Both places show the same box, so the lid is one node with two motions that differ
            // only in their paths.
            for (const int place : {0, 1}) content::addMotion(group, {top->child(place), box->child(0)}, {5});
            // The new box has a lid of its own. With replaced = 0 the instance at place 1 goes on
            // showing the old box and the old lid.
            top->replaceChild(top->child(replaced), boxOf());
            ASSERT_TRUE(save(&group, format));
            VorUnits units;
            const std::string file = directory / "motions" / (std::to_string(format) + ".lkm");
            const VorMotionGroup* const saved = motions.importMotionGroup(top, file.c_str(), units);
            ASSERT_TRUE(saved);
            EXPECT_EQ(saved->numMotions(), 2) << replaced << " " << format;
            for (const int place : {0, 1}) {
                VorMotion* motion = nullptr;
                VorHierarchy* last = nullptr;
                VorReference path;
                // A place is either a box itself or an instance of one, and original() leads to
                // the box in the second case. Which it is depends on the place replaced.
                auto* const stands = dynamic_cast<VorInstance*>(top->child(place));
                auto* const there =
                    static_cast<VorAssembly*>(stands ? stands->original() : top->child(place))->child(0);
                // The motions were added by paths that begin below top, and must also be found by
                // one that begins at top.
                content::setPath(path, {top, top->child(place), there});
                EXPECT_TRUE(saved->getMotion(path, motion)) << replaced << " " << format << " " << place;
                // Without a motion last stays null, and the comparison below fails instead of this
                // line.
                if (motion) motion->getOccurrencePath().getLastLinkNode(last);
                EXPECT_EQ(last, there);
            }
        }
}

// The old node may be held by its host, or stand at another place, and come back.
TEST_F(NextEdition, HasTheMotionOfItsPlaceFromTheStart) {
    const auto boxOf = [] { return models::assembly("box", {bolt(1)}); };
    // Gives the shift of the motion at a path, 0 if there is none and -1 if its path ends at
    // another node. The shifts expected are 5, 6, 15 and 16, so neither can pass for a hit.
    const auto placeOf = [](const VorMotionGroup& group, std::initializer_list<VorHierarchy*> nodes) {
        VorMotion* motion = nullptr;
        VorHierarchy* last = nullptr;
        VorReference path;
        content::setPath(path, nodes);
        if (!group.getMotion(path, motion)) return 0.0;
        motion->getOccurrencePath().getLastLinkNode(last);
        return last == *(nodes.end() - 1) ? shiftOf(*motion) : -1;
    };
    for (const int run : {0, 1, 2, 3}) {
        SCOPED_TRACE(run);
        // Runs 0 and 2 replace the first place, 1 and 3 the second. Runs 2 and 3 also put the new
        // box there empty and add its bolt afterwards, which must then find the motion that waits
        // for it.
        const int replaced = run % 2;
        const auto old = boxOf(), next = models::assembly("box", {});
        const auto top = models::assembly("top", {old, models::placed(old, 1, 0, 0)});
        // Held, so that this very node can be put back at the end.
        const VorEntityPtr<VorHierarchy> oldPlace = top->child(replaced);
        VorTransform* const frame = content::movedBy(7);
        // One frame on the place itself, which whatever stands there later must have too.
        oldPlace->addFrames(const_cast<VorTransform**>(&frame), 1);
        VorMotionGroup& group = *motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
        // Place i has the shift 5 + i and the bolt in it 15 + i, which makes four motions in all.
        for (const int i : {0, 1}) {
            content::addMotion(group, {top, top->child(i)}, {5.0 + i});
            content::addMotion(group, {top, top->child(i), old->child(0)}, {15.0 + i});
        }
        const bool isFilledAfterwards = run > 1;
        if (!isFilledAfterwards) next->addChild(bolt(2));
        top->replaceChild(oldPlace, next);
        if (isFilledAfterwards) next->addChild(bolt(2));
        const auto expectMotions = [&](VorAssembly& there) {
            for (const int i : {0, 1}) {
                // The place that was not replaced still shows the old box, so the old bolt is
                // expected there.
                VorAssembly& box = i == replaced ? there : *old;
                EXPECT_EQ(placeOf(group, {top, top->child(i)}), 5 + i);
                EXPECT_EQ(placeOf(group, {top, top->child(i), box.child(0)}), 15 + i);
            }
            EXPECT_EQ(top->child(replaced)->numFrames(), 1);
            EXPECT_EQ(group.numMotions(), 4);
        };
        expectMotions(*next);
        // The way back is a replacement too. The same four motions must lead to the old bolt
        // again, with none lost and none doubled.
        top->replaceChild(next, oldPlace);
        expectMotions(*old);
    }
}

// Whichever place gets the next edition
TEST_F(NextEdition, LeavesOtherPlacesOfTheOldNodeOnTheirLayers) {
    using Numbers = std::set<int>;
    // Two ways to load, with or without a layer on the second place, and three places to replace
    // make 12 rounds.
    for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST})
        for (const bool hasOwn : {false, true})
            for (const int replaced : {0, 1, 2}) {
                SCOPED_TRACE(std::to_string(files) + std::to_string(hasOwn) + std::to_string(replaced));
                {
                    const auto old = models::part("bolt");
                    const auto box = models::assembly(
                        "box", {old, models::placed(old, 1, 0, 0), models::placed(old, 2, 0, 0)});
                    // Layer 7 is put on the part, layer 8 on just one instance of it.
                    layers.createLayer(7)->add(old);
                    if (hasOwn) layers.createLayer(8)->add(box->child(1));
                    ASSERT_TRUE(write(box));
                }
                importer->setFileImportOption(files);
                {
                    const auto box = read("out/box.jt");
                    auto& assembly = static_cast<VorAssembly&>(*box);
                    assembly.replaceChild(assembly.child(replaced), models::part("bolt", 2));
                    ASSERT_TRUE(write(box));
                }
                importer->setFileImportOption(I::VorLOAD_ALL);
                const auto box = read("out/box.jt");
                for (const int i : {0, 1, 2}) {
                    // A place goes by the layer of its part: with hasOwn and replaced = 2, place 1
                    // still has {7}, though its instance is on 8. If place 1 is replaced, the new
                    // part gets the 8 of that place. If place 0 is replaced, place 1 has both.
                    Numbers wanted{7};
                    if (hasOwn && i == 1 && replaced == 0) wanted = {7, 8}; // it is the first place now
                    if (hasOwn && i == 1 && replaced == 1) wanted = {8};
                    EXPECT_EQ(layersOf(static_cast<VorAssembly&>(*box), i), wanted) << i;
                }
            }
}

// All get it, one after the other.
TEST_F(NextEdition, IsOnTheLayersOfEachPlaceThere) {
    for (const bool isPartOnOne : {false, true}) {
        SCOPED_TRACE(isPartOnOne);
        {
            const auto old = bolt(1);
            const auto box = models::assembly("box", {});
            for (const int i : {0, 1, 2}) {
                box->addChild(models::placed(old, i, 0, 0));
                // Place 0 gets no layer of its own; the others get the one with their number.
                if (i) layers.createLayer(i)->add(box->child(i));
            }
            if (isPartOnOne) layers.createLayer(7)->add(old);
            ASSERT_TRUE(write(box));
        }
        // Taken from the file before a replacement. The changed tree and the file written from it
        // are both held against this.
        std::vector<std::set<int>> before;
        {
            const auto box = read("out/box.jt");
            auto& assembly = static_cast<VorAssembly&>(*box);
            for (const int i : {0, 1, 2}) before.push_back(layersOf(assembly, i));
            const auto next = bolt(2);
            // The new bolt goes in as itself first and then as instances, so from the second step
            // on it already stands in the box. What it got at one place must not change what holds
            // at the others.
            assembly.replaceChild(assembly.child(0), next);
            for (const int i : {1, 2})
                assembly.replaceChild(assembly.child(i), models::placed(next, i, 0, 0));
            for (const int i : {0, 1, 2}) EXPECT_EQ(layersOf(assembly, i), before[std::size_t(i)]) << i;
            ASSERT_TRUE(write(box));
        }
        const auto box = read("out/box.jt");
        for (const int i : {0, 1, 2})
            EXPECT_EQ(layersOf(static_cast<VorAssembly&>(*box), i), before[std::size_t(i)]) << i;
    }
}

// Also where the other places of the old part are on one of them
TEST_F(NextEdition, IsShownByTheFilterOfEachLayerOfItsPlace) {
    {
        const auto old = models::part("bolt");
        const auto box = models::assembly("box", {old, models::placed(old, 1, 0, 0)});
        layers.createLayer(1)->add(old);
        // The second place is on layers 1 and 4. The old part, which stays at the first place, is
        // on 1 as well.
        for (const int layer : {1, 4}) {
            layers.createLayer(layer)->add(box->child(1));
            // Each filter has one layer and is named after it, so the name given to the importer
            // below picks that layer.
            layers.createLayerFilter(box, std::to_string(layer).c_str())->add(layers.createLayer(layer));
        }
        ASSERT_TRUE(write(box));
    }
    {
        const auto box = read("out/box.jt");
        auto& assembly = static_cast<VorAssembly&>(*box);
        ASSERT_TRUE(assembly.replaceChild(assembly.child(1), models::part("bolt", 2)));
        ASSERT_TRUE(write(box));
    }
    for (const char* filter : {"1", "4"}) {
        importer->setLayerFilterOption(filter);
        const auto box = read("out/box.jt");
        // A bolt that the filter left out would have no levels. The cast to a part holds because
        // place 1 was given the new part itself and no instance.
        EXPECT_TRUE(static_cast<VorPart*>(static_cast<VorAssembly&>(*box).child(1))->numPolyLODs()) << filter;
    }
}

TEST_F(NextEdition, LeavesEachPlaceItsLayersWhateverStandsThere) {
    const auto expect = [this](VorHierarchy& box, const std::vector<std::set<int>>& wanted) {
        // wanted has one set for each place, in the order of the children.
        for (std::size_t i = 0; i < wanted.size(); ++i)
            EXPECT_EQ(layersOf(static_cast<VorAssembly&>(box), int(i)), wanted[i]) << i;
    };
    VorEntityPtr<VorHierarchy> box;
    {
        const auto old = bolt(1);
        box = models::assembly("box", {old, models::placed(old, 1, 0, 0), models::placed(old, 2, 0, 0)});
        // Only the middle place is on a layer, not the bolt that it shows.
        layers.createLayer(9)->add(static_cast<VorAssembly&>(*box).child(1));
        ASSERT_TRUE(write(box));
        box = read("out/box.jt");
    }
    auto* assembly = static_cast<VorAssembly*>(box.get());
    const auto next = bolt(2);
    assembly->replaceChild(assembly->child(1), next);
    assembly->replaceChild(assembly->child(2), models::placed(next, 2, 0, 0));
    // Places 1 and 2 now show the same new bolt, yet 9 has to stay with place 1 alone.
    expect(*box, {{}, {9}, {}});
    ASSERT_TRUE(write(box));
    box = read("out/box.jt");
    expect(*box, {{}, {9}, {}});

    // read() gave a new tree, so the pointer into the former one has to be replaced.
    assembly = static_cast<VorAssembly*>(box.get());
    // Now the bolt of place 0 comes to place 1 as an instance. Layer 9 must hold for it there and
    // not spread to place 0.
    assembly->replaceChild(assembly->child(1),
                           models::placed(static_cast<VorPart*>(assembly->child(0)), 1, 0, 0));
    ASSERT_TRUE(write(box));
    box = read("out/box.jt");
    expect(*box, {{}, {9}, {}});
}

// Its further places go by it. Where it stood before, nobody has put it on a layer.
TEST_F(NextEdition, TakesItsLayersToFurtherPlaces) {
    using Numbers = std::set<int>;
    for (const int replaced : {0, 1})
        for (const bool stoodElsewhere : {false, true}) {
            SCOPED_TRACE(std::to_string(replaced) + (stoodElsewhere ? ", stood elsewhere" : ""));
            VorEntityPtr<VorHierarchy> box;
            {
                const auto old = bolt(1), next = bolt(2);
                const auto made = models::assembly("box", {old, models::placed(old, 1, 0, 0)});
                layers.createLayer(5)->add(old);
                const auto further = models::placed(next, 2, 0, 0);
                // The instance ends up as child 2 either way, and only the moment differs. Added
                // before the replacement, it stood there without a layer and keeps none. Added
                // afterwards, it goes by layer 5, which next has by then.
                if (stoodElsewhere) made->addChild(further);
                EXPECT_TRUE(made->replaceChild(made->child(replaced), next));
                if (!stoodElsewhere) made->addChild(further);
                box = made;
            }
            // Trip 0 looks at the tree in memory, trip 1 at the one read from its file.
            for (int trip = 0; trip < 2; ++trip) {
                for (const int i : {0, 1, 2})
                    EXPECT_EQ(layersOf(static_cast<VorAssembly&>(*box), i),
                              i == 2 && stoodElsewhere ? Numbers{} : Numbers{5})
                        << i << trip;
                ASSERT_TRUE(write(box));
                box = read("out/box.jt");
            }
        }
}

// Nothing of it was replaced, though it has no place of its own.
TEST_F(NextEdition, TakesNoLayerFromAPartThatOnlyInstancesPlace) {
    VorEntityPtr<VorHierarchy> box;
    {
        const auto part = bolt(1);
        box = models::assembly("box", {models::placed(part, 1, 0, 0), models::placed(part, 2, 0, 0)});
        layers.createLayer(7)->add(part);
        // Place 0 is on layer 1 and place 1 on layer 2, while the part they share is on 7.
        for (const int i : {0, 1}) layers.createLayer(i + 1)->add(static_cast<VorAssembly&>(*box).child(i));
    }
    for (const char* trip : {"first", "second"}) {
        SCOPED_TRACE(trip);
        ASSERT_TRUE(write(box));
        box = read("out/box.jt");
        ASSERT_TRUE(box);
        // Pairs of a layer and the place it must have as its one member. Layers 7 and 1 both lead
        // to child 0: after a trip the part and its first place are one node. Layer 2 stays with
        // child 1.
        for (const auto& [layer, place] : {std::pair{7, 0}, {1, 0}, {2, 1}}) {
            ASSERT_EQ(layers.createLayer(layer)->numMembers(), 1) << layer;
            EXPECT_EQ(layers.createLayer(layer)->member(0), static_cast<VorAssembly&>(*box).child(place));
        }
    }
}

// A host that sees to the new node itself finds nothing in its way.
TEST_F(NextEdition, HasWhatItsHostSaysInstead) {
    const auto old = bolt(1), next = bolt(2);
    const auto box = models::assembly("box", {old});
    R& set = *sets.createReferenceSet(box, "fasteners");
    set.add(old, R::VorLIGHTWEIGHT);
    layers.createLayer(7)->add(old);
    VorMotionGroup& group = *motions.createMotionGroup(box, VorMotionGroup::MTNEXP_ABSOLUTE);
    content::addMotion(group, {old}, {5, 6});
    // From here on next has what was said of old, and the host's own calls come on top of that.
    box->replaceChild(old, next);

    // Removing old must still succeed, and adding next must not make it count twice.
    EXPECT_TRUE(set.remove(old.get()));
    EXPECT_TRUE(set.add(next, R::VorLIGHTWEIGHT));
    EXPECT_EQ(set.numMembers(), 1);
    EXPECT_TRUE(layers.createLayer(8)->add(next));
    // old is still held and stays on 7, where next has joined it.
    EXPECT_EQ(layers.createLayer(7)->numMembers(), 2); // until the host takes it off
    // next already goes by the motion of old, with 5 and 6. One added for it takes the place of
    // that motion, so the file has a single motion that ends with 9.
    ASSERT_TRUE(content::addMotion(group, {next}, {9}));
    ASSERT_TRUE(save(&group, M::VorMotionFormat4));
    VorUnits units;
    const VorMotionGroup* const saved =
        motions.importMotionGroup(box, (directory / "motions/3.lkm").c_str(), units);
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->numMotions(), 1);
    EXPECT_TRUE(content::describeMotions(*saved).ends_with(" 9\n"));
}

// What was moved into it goes by a place that no reference names.
TEST_F(NextEdition, MayStandElsewhereToo) {
    const auto bolt = models::part("bolt");
    const auto box = models::assembly("box", {bolt}), bag = models::assembly("bag", {});
    const auto next = models::assembly("next", {models::part("bolt")});
    const auto top = models::assembly("top", {box, bag, next});
    VorReference path;
    // The path is set while the bolt is in the box. The bolt then moves to the bag, so the path
    // has to follow it there, and on to the bolt in what replaces the bag.
    content::setPath(path, {box, bolt});
    box->removeChild(bolt);
    bag->addChild(bolt);

    const auto place = models::placed(next, 1, 0, 0);
    // The instance must have the name of the bag to count as its next edition. What it places also
    // stands in top under the name "next".
    place->setName("bag");
    ASSERT_TRUE(top->replaceChild(bag, place));
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(path.resolve(top, nullptr));
    EXPECT_TRUE(path.getLastLinkNode(last));
    // The path ends at the bolt inside next, though it was set with another node of that name.
    EXPECT_EQ(last, next->child(0));
}

} // namespace
