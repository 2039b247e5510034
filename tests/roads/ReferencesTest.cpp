/*
 * Exercises references held by notes, materials, default views, reference sets, layers and
 * motions, and checks which node they reach. A test builds a tree in which nodes are often alike
 * in name, tells them apart by marks, and records references, mostly through refer, under numbers
 * by which found and expected are compared. It then moves, renames, removes or reloads nodes and
 * compares again, often over several trips in which travelled replaces the tree. Pointers from
 * before a trip belong to the old tree, so nodes are fetched anew from its root.
 */
#include "References.h"

// A reference leads to the node that it was given for, whatever else goes by the same names.

namespace {

using models::assembly;
using models::part;
using models::placed;

/// The identifiers of a place stay with it, also those that the root of a library file brings along.
TEST_F(References, ToCopiesOfALibraryPartTellThemByTheIdsOfTheirPlaces) {
    using H = VorHierarchy;
    const auto idOf = [](const VorAssembly& parent, int child) {
        VorString id;
        parent.child(child)->getReferenceId(H::VorINST_CLONE_PDM, id);
        return (std::ostringstream() << id).str();
    };
    const auto bolt = part("bolt");
    bolt->setReferenceId(H::VorINST_CLONE_PDM, "library");
    // Written once and read twice, the library gives two separate parts with the same name and the
    // same identifier. Only their marks tell the test which is which.
    write(bolt, "library");
    const auto first = marked(read("library/bolt.jt"), "first");
    const auto second = read("library/bolt.jt");
    VorProperty* const mark = VorEntityFactory::createProperty("mark", "second", 0, 1);
    mark->setVisibility(VorProperty::VorHIDDEN_INSTANCE); // it becomes an instance in the file
    second->addProp(mark);
    // Inner is an instance of second and stands in sub, the first child of top, so the tree has it
    // before second itself. The identifiers own and library have to stay with these two places and
    // not go to whichever comes first.
    const VorEntityPtr<VorInstance> inner = placed(static_cast<VorPart*>(second.get()), 1, 0, 0);
    inner->setName("inner");
    inner->setReferenceId(H::VorINST_CLONE_PDM, "own");
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("sub", {inner}), first, second});
    refer(top, {second}, 1);
    for (int trip = 0; trip < 3; ++trip) {
        top = travelled(std::move(top));
        EXPECT_EQ(idOf(static_cast<VorAssembly&>(*top->child(0)), 0), "own");
        EXPECT_EQ(idOf(*top, 2), "library");
        EXPECT_EQ(found(top), expected);
    }
}

TEST_F(References, OneLibraryPartTwiceInAnAssembly) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const char* mark : {"first", "second", "third"}) top->addChild(imported(mark));
    const VorEntityPtr<VorHierarchy> before = imported("before");
    for (int i = 0; i < 3; ++i) refer(top, {top->child(i)}, i);
    // The reference numbered 0 passes on to the new node, since a replacement takes over the
    // place. Removing child 1 takes away second, and a child added afterwards is no successor, so
    // number 1 ends as a question mark.
    top->replaceChild(top->child(0), before); // which stands for it now
    expected[0] = "before";
    top->removeChild(1);
    top->addChild(imported("fourth")); // it doesn't
    expected[1] = "?";
    // Each trip adds one more part before the comparison, which gives the reference without a
    // target a fresh chance to settle on the wrong one. The fault appears from trip 1 on, when the
    // tree has been through a file.
    for (int trip = 0; trip < 3; ++trip) {
        EXPECT_EQ(codes, trip ? Codes{VorFault::VorPMI_FAULT} : Codes{}); // for the one that is gone
        top->addChild(imported("late"));                                  // under its name
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
    }
}

TEST_F(References, APathIntoAnotherPlaceOfItsAssemblyLeadsThere) {
    const auto marksOf = [](const Way& way) {
        std::string marks;
        for (VorHierarchy* node : way) marks += markOf(node);
        return marks;
    };
    // Other is an instance of door, so plate and screw are each reached on two ways. The instance
    // goes once without a name of its own and once as right, because a path may not depend on its
    // having one.
    for (const char* name : {"", "right"}) {
        const auto screw = marked(part("screw"), "s"), plate = marked(part("plate"), "p");
        const auto door = marked(assembly("door", {plate, screw}), "d");
        const VorEntityPtr<VorInstance> other = marked(placed(door, 1, 0, 0), "o");
        if (*name) other->setName(name);
        VorEntityPtr<VorAssembly> car = marked(assembly("car", {door, other}), "c");
        refer(plate, {car, other, screw}, 1);
        // Screw and plate both lie in door, so this way comes back as door, plate, without car.
        // The ways through other have to keep car and other, or they would end at door's own
        // place.
        refer(screw, {car, door, plate}, 2);
        refer(door, {car, other, screw}, 3);
        for (int trip = 0; trip < 3; ++trip) {
            auto* at = static_cast<VorAssembly*>(car->child(0));
            EXPECT_EQ(marksOf(wayOf(static_cast<VorPart*>(at->child(0)))), "cos") << name << trip;
            EXPECT_EQ(marksOf(wayOf(static_cast<VorPart*>(at->child(1)))), "dp") << name << trip;
            EXPECT_EQ(marksOf(wayOf(at)), "cos") << name << trip;
            car = travelled(std::move(car));
        }
    }
}

TEST_F(References, NamesMayHoldWhatSeparatesThemInPaths) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    int number = 0;
    // These are raw strings, so a backslash followed by 0 is two ordinary characters and no
    // terminator. Assembly and part get the same name. With two references per name the numbers
    // run from 0 to 11, and the marks use the even ones, from below 0 and sub 0 to below 10 and
    // sub 10.
    for (const char* name : {R"(C:\01\bolt)", R"(\0)", R"(\0\0)", "two\nlines",
                             "a;0;0:", R"($$NGID<chain>="JT_PROP_NAME"\0a\0\0)"}) {
        const auto below = marked(part(name), ("below " + std::to_string(number)).c_str());
        const auto sub = marked(assembly(name, {below}), ("sub " + std::to_string(number)).c_str());
        top->addChild(sub);
        refer(top, {sub}, number++);
        refer(top, {sub, below}, number++);
        auto* leader = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, sub));
        VorPMIReference end;
        const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
        way->append(below);
        EXPECT_TRUE(end.setPath(way));
        EXPECT_TRUE(leader->addLeader() && leader->setLeaderReference(0, end, Visible));
    }
    for (int trip = 0; trip < 3; ++trip) {
        EXPECT_EQ(found(top), expected) << trip;
        for (int i = 0; i < top->numChildren(); ++i) {
            auto* sub = static_cast<VorAssembly*>(top->child(i));
            VorPMIEntity* note = nullptr;
            int id = 0, type = 0;
            VorString text;
            EXPECT_TRUE(sub->getPMI(0, note, VorEntity::VorPMINOTE) &&
                        static_cast<VorPMINote*>(note)->getLeaderReference(0, id, type, text));
            EXPECT_EQ(markAt(sub, text), markOf(sub->child(0))) << trip << " " << i;
        }
        top = travelled(std::move(top));
    }
}

TEST_F(References, ASetHasItsGeometryBeforeAnybodyAsksForPMI) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    {
        const VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt")});
        VorReferenceSet* set = sets.createReferenceSet(top, "points");
        for (int i = 0; i < 2; ++i)
            EXPECT_TRUE(set->add(VorEntityFactory::createPMI(VorEntity::VorPMIREFERENCEPOINT, top)));
        ASSERT_TRUE(write(top));
    }
    importer->setLateLoadOption(VorCADImporter::VorLATE_LOAD_ON);
    // Each pass asks for the set directly after reading and removes one member, with late loading
    // on and no call for PMI before. The first goes from 2 to 1 and writes that, the second reads
    // it and goes from 1 to 0.
    for (int left : {1, 0}) {
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        VorReferenceSet* set = sets.getReferenceSet(0, static_cast<VorAssembly*>(top.get()));
        ASSERT_NE(set, nullptr);
        EXPECT_TRUE(set->remove(0, 1));
        EXPECT_EQ(set->numMembers(), left);
        ASSERT_TRUE(write(top));
    }
}

TEST_F(References, ACallbackMayDestroyTheSetsThatAnImportHasMade) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    {
        const auto bolt = part("bolt");
        bolt->addProp(VorEntityFactory::createProperty("SUBNODE", "1", 0, 0));
        const VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
        for (const char* name : {"first", "second"})
            EXPECT_TRUE(sets.createReferenceSet(top, name)->add(bolt, VorReferenceSet::VorLIGHTWEIGHT));
        ASSERT_TRUE(write(top));
    }
    // The callback captures nothing and fetches the manager itself. It destroys the set at index 0
    // while the import is still running, and the tree has just one part to trigger it. The set
    // called second moves up to index 0 and has to keep its member.
    importer->setPreActionImportCallback([](VorHierarchy* node, int, VorClientData*) {
        VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
        if (node->isOfType(VorEntity::VorPART)) sets.destroy(sets.getReferenceSet(0, nullptr));
        return 1;
    });
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    ASSERT_EQ(sets.numReferenceSets(nullptr), 1);
    VorReferenceSet* const left = sets.getReferenceSet(0, nullptr);
    EXPECT_EQ(left->name(), "second");
    EXPECT_EQ(left->numMembers(), 1);
}

TEST_F(References, HoldWhenCallbacksGiveNodesTheNamesOfTheirNeighbours) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    {
        const auto nut = marked(part("nut"), "nut"), screw = marked(part("screw"), "screw");
        const auto left = marked(part("left"), "left"), right = marked(part("right"), "right");
        const auto door = marked(assembly("door", {nut, screw}), "door");
        const auto car = marked(assembly("car", {right, door, left}), "car");
        refer(car, {left}, 1);
        refer(car, {door, screw}, 2);
        refer(door, {nut}, 3);
        refer(door, {car, right}, 4);
        refer(door, {car, door, screw}, 5);
        right->setIsComponent(1);
        EXPECT_TRUE(sets.createReferenceSet(car, "set")->add(right));
        const auto paint = models::material(1, VorAttrib::VorSHARED);
        const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : Way{door, screw}) way->append(node);
        VorReference place;
        EXPECT_TRUE(place.setPath(way) && paint->setOverride(place));
        car->addAttrib(paint);
        ASSERT_TRUE(write(car));
    }
    static bool keepsIds;
    const auto rename = [](VorHierarchy* node, int, VorClientData*) -> int {
        // The keys are marks, which stay the same, whereas names change: nut and screw swap
        // theirs, so do left and right, and car takes that of its child door. A path from the file
        // that is matched with the new names would end at a neighbour. Unless keepsIds is set, the
        // ids grow by 50 too.
        const std::map<std::string, const char*> names = {{"nut", "screw"},  {"screw", "nut"},
                                                          {"car", "door"},   {"left", "right"},
                                                          {"door", "frame"}, {"right", "left"}};
        int id = 0;
        EXPECT_TRUE(node->getId(id) && (keepsIds || node->setId(50 + id)));
        EXPECT_TRUE(node->setName(names.at(markOf(node))));
        return 1;
    };
    const auto expectAll = [&](VorAssembly& car) {
        EXPECT_EQ(codes, Codes{});
        auto* door = static_cast<VorAssembly*>(car.child(1));
        // Car is now called door, right is called left and nut is called screw, which shows that
        // the callback did its work before the references are compared.
        EXPECT_EQ(describe::text(car.name()) + describe::text(car.child(0)->name()) +
                      describe::text(door->child(0)->name()),
                  "doorleftscrew");
        std::map<int, std::string> all = found(&car);
        all.merge(found(door));
        EXPECT_EQ(all, expected);
        VorReferenceSet* const set = sets.getReferenceSet(0, &car);
        ASSERT_TRUE(set && set->numMembers() == 1);
        EXPECT_EQ(set->member(0), car.child(0));
        EXPECT_EQ(overriddenBy(car), door->child(1));
    };
    // Covers the eight combinations of late loading, the callback before or after the action, and
    // changed ids. The trace shows them as three digits, such as 101.
    for (const bool late : {false, true})
        for (const bool before : {false, true})
            for (const bool withIds : {false, true}) {
                SCOPED_TRACE(std::to_string(late) + std::to_string(before) + std::to_string(withIds));
                keepsIds = !withIds;
                importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
                (before ? importer->setPreActionImportCallback(rename)
                        : importer->setPostActionImportCallback(rename));
                VorEntityPtr<VorAssembly> car = static_cast<VorAssembly*>(read("out/car.jt").get());
                // The callbacks are taken off again so that the trips below read without renaming
                // nodes or raising their ids once more.
                importer->setPreActionImportCallback(nullptr);
                importer->setPostActionImportCallback(nullptr);
                for (int trip = 0; trip < 2; ++trip) {
                    expectAll(*car);
                    car = travelled(std::move(car));
                }
            }
}

// The next one may get the address of the old one.
TEST_F(References, WithinAnAssemblyHoldWhenItGoesToAnotherProduct) {
    // Whether the new product gets the address of the old one is up to the allocator, so the test
    // tries eight times.
    for (int i = 0; i < 8; ++i) {
        const auto bolt = marked(part("bolt"), "bolt");
        const auto plate = part("plate");
        const auto box = assembly("box", {plate, bolt});
        VorEntityPtr<VorAssembly> product = assembly("product", {box});
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, plate));
        // The way is given from product down, though the note and its target both lie in box. It
        // has to hold once product is gone.
        note->addReference(1, 49, pathOf({product, box, bolt}), -1);
        // Box leaves the product before that is dropped, and reset comes before the new assembly
        // is made. A plain assignment would build the new one while the old one still occupied its
        // memory, and the address could not come back.
        product->removeChild(box);
        product.reset();
        product = assembly("other", {box});
        int id = 0, type = 0;
        VorString text;
        EXPECT_TRUE(note->getReference(0, id, type, text));
        EXPECT_EQ(markAt(plate, text), "bolt") << i;
    }
}

// Its number is that of the node where the file places it first.
TEST_F(References, APartWithAnItemNumberMayComeFirstAtAnotherPlace) {
    const auto bolt = part("bolt"), twin = part("bolt");
    // A hidden instance property marks the place and not the part, which is needed because bolt
    // stands at two places with different marks.
    const auto at = [&](VorHierarchy* node, const char* mark) {
        VorProperty* property = VorEntityFactory::createProperty("mark", mark, 0, 1);
        property->setVisibility(VorProperty::VorHIDDEN_INSTANCE);
        node->addProp(property);
        return node;
    };
    const VorEntityPtr<VorInstance> earlier = placed(bolt, 1, 0, 0);
    VorEntityPtr<VorAssembly> top =
        assembly("top", {assembly("left", {at(earlier, "left")}),
                         assembly("right", {at(bolt, "right"), at(twin, "twin")})});
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{top, top->child(0), top->child(1)})
        node->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, node->name());
    // Both parts get the same number, so it can't tell bolt from twin within right, and the
    // instance in left comes before either.
    for (VorPart* each : {bolt.get(), twin.get()}) each->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "1");
    refer(top, {top->child(0), earlier}, 1);
    refer(top, {top->child(1), bolt}, 2);
    refer(top, {top->child(1), twin}, 3);
    for (int trip = 0; trip < 3; ++trip) {
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
    }
}

// The assembly then has the name and the id of that place.
TEST_F(References, LeadOnThroughAnAssemblyThatAFilePlacesFirstElsewhere) {
    VorMotionManager& motions = *VorEntityFactory::getMotionManager();
    const auto bolt = [](VorAssembly* box, int i) { return static_cast<VorPart*>(box->child(i)); };
    for (const char* place : {"", "place"})
        for (const auto format : {VorMotionManager::VorMotionFormat1, VorMotionManager::VorMotionFormat3,
                                  VorMotionManager::VorMotionFormat4}) {
            SCOPED_TRACE(format);
            VorEntityPtr<VorAssembly> top = assembly("top", {});
            {
                const auto box = assembly("box", {part("bolt"), marked(part("bolt"), "second")});
                box->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "4711");
                // Early comes before box in top, so a reader meets the box at the place of this
                // instance first. The note below is given its path by way of the box itself.
                const VorEntityPtr<VorHierarchy> first = VorEntityFactory::createInstance(box);
                if (*place) first->setName(place);
                top->addChild(assembly("early", {first}));
                top->addChild(box);
                static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, bolt(box, 0)))
                    ->addReference(7, 49, pathOf({top, box, bolt(box, 1)}), -1);
                VorReference way;
                way.setPath(pathOf({bolt(box, 1)}));
                VorTransform* frame = VorEntityFactory::createTransform();
                frame->translate(1.0, 2.0, 3.0);
                // The motions go to a file apart from the tree and are imported after the tree has
                // travelled. Their path names only the second bolt, which shares its name with the
                // first.
                VorMotionGroup* group = motions.createMotionGroup(box, VorMotionGroup::MTNEXP_ABSOLUTE);
                group->addMotion(way)->addFrames(&frame, 1);
                EXPECT_TRUE(motions.exportMotionGroup(group, directory.c_str(), format, "frames"));
            }
            top = travelled(std::move(top));
            VorHierarchy* node = static_cast<VorAssembly*>(top->child(0))->child(0);
            // What stands below early after reading may be an instance or the box itself, so the
            // test accepts either and goes on with the box.
            if (auto* instance = dynamic_cast<VorInstance*>(node)) node = instance->original();
            auto* box = static_cast<VorAssembly*>(node);
            VorUnits units{};
            VorMotion* motion = nullptr;
            VorMotionGroup* group = motions.importMotionGroup(box, (directory / "frames.lkm").c_str(), units);
            ASSERT_TRUE(group && group->getMotion(0, motion));
            EXPECT_TRUE(motion->getOccurrencePath().getLastLinkNode(node));
            EXPECT_EQ(markOf(node), "second");
            VorPMIEntity* note = nullptr;
            ASSERT_TRUE(bolt(box, 0)->getPMI(0, note, VorEntity::VorPMINOTE));
            int id = 0, type = 0;
            VorString path;
            static_cast<VorPMINote*>(note)->getReference(0, id, type, path);
            EXPECT_EQ(markAt(bolt(box, 0), path), "second");
        }
}

// A child may go by the name that its assembly has, now or in its file.
TEST_F(References, TakeNoAssemblyForItsChild) {
    write(assembly("box", {part("bolt")}), "library");
    VorEntityPtr<VorAssembly> outer = static_cast<VorAssembly*>(read("library/box.jt").get());
    const VorEntityPtr<VorHierarchy> inner = marked(read("library/box.jt"), "inner");
    outer->addChild(inner);
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
    // The way consists of inner alone, and inner has the same name as outer, which carries the
    // paint. Taking the first name for the starting assembly would lead to outer.
    nodes->append(inner);
    VorReference way;
    way.setPath(nodes);
    outer->addAttrib(paint);
    EXPECT_TRUE(paint->setOverride(way));
    VorEntityPtr<VorAssembly> top = assembly("top", {outer});
    write(top);
    {
        const VorEntityPtr<VorHierarchy> now = read("out/top.jt");
        EXPECT_EQ(markOf(overriddenBy(*static_cast<VorAssembly*>(now.get())->child(0))), "inner");
    }
    // Outer gives up the name box, but the file that it was read from still has it. With inner
    // removed, the reference has to lead nowhere and not to outer.
    outer->setName("other");
    refer(outer, {inner}, 1);
    outer->removeChild(inner);
    EXPECT_EQ(found(outer)[1], "?");
}

// The file calls its root as a child of the assembly that it gets into, or one above that, is called.
TEST_F(References, InAFileLeadToItsOwnNodesWhateverIsCalledAsItsRoot) {
    const auto box = [&](const char* mark) {
        const VorEntityPtr<VorAssembly> box = marked(VorEntityFactory::createAssembly("box", 0, 0), mark);
        box->setUnits(VorMILLIMETERS);
        box->addChild(marked(VorEntityFactory::createPart("bolt", 0, 0), mark));
        return box;
    };
    {
        const auto own = box("own");
        refer(own, {own, own->child(0)}, 1);
        refer(static_cast<VorPart*>(own->child(0)), {own}, 2);
        write(own, "library");
    }
    // Reference 1 sits on the box and leads to its bolt, reference 2 sits on the bolt and leads
    // back to the box. The parameter firstOwn is the index of that bolt among the children.
    const auto check = [&](VorAssembly* assembly, int firstOwn) {
        EXPECT_EQ(found(assembly)[1], "own");
        EXPECT_EQ(found(static_cast<VorPart*>(assembly->child(firstOwn)))[2], "own");
    };
    for (const bool isAbove : {false, true}) {
        SCOPED_TRACE(isAbove ? "the other one is above" : "the other one is a child");
        const VorEntityPtr<VorAssembly> target = assembly("target", {});
        // If the other box is above, target comes after the other's bolt, and loading gives target
        // its own bolt as child 0. Otherwise the other box is child 0 of target and the own bolt
        // becomes child 1. The value of !isAbove is just this index.
        VorEntityPtr<VorAssembly> top = isAbove ? box("other") : assembly("top", {});
        top->addChild(target);
        if (!isAbove) target->addChild(box("other"));
        ASSERT_TRUE(target->loadAssembly((directory / "library/box.jt").c_str()));
        check(target, !isAbove);
        top = travelled(std::move(top));
        check(static_cast<VorAssembly*>(top->child(top->numChildren() - 1)), !isAbove);
    }
    for (const auto late : {VorCADImporter::VorLATE_LOAD_OFF, VorCADImporter::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        const VorEntityPtr<VorAssembly> own = static_cast<VorAssembly*>(read("library/box.jt").get());
        // Here the other box joins after reading. With late loading the references may be resolved
        // only then, when the namesake is already a child.
        own->addChild(box("other"));
        check(own, 0);
    }
}

TEST_F(References, ADefaultViewIsFoundFromBesideItWhereverItGoes) {
    const auto bolt = marked(part("bolt"), "bolt"), nut = part("nut");
    const auto from = assembly("from", {bolt}), to = assembly("to", {nut}), top = assembly("top", {from, to});
    const VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, bolt);
    VorPMIReference first;
    quill::pmi::End(view->getId(), view->getCadType(), quill::core(pathOf({top, from, bolt}))).copyTo(first);
    // The same view is set on the part that has it and on one in another assembly, so it is looked
    // up from the target itself and from beside it.
    for (VorPart* start : {nut.get(), bolt.get()}) EXPECT_TRUE(start->setDefaultModelView(first));
    // After this move the way by which the view was given, through from, no longer exists.
    from->removeChild(bolt);
    top->addChild(bolt);
    for (VorPart* start : {nut.get(), bolt.get()}) {
        VorString path;
        EXPECT_TRUE(start->getDefaultModelView(first) && first.getPath(path));
        EXPECT_EQ(markAt(start, path), "bolt");
    }
}

TEST_F(References, ADefaultViewOfAnAssemblyItselfStaysThereBelowANamesake) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    {
        // Both are called box and one stands in the other, so a path of that single name, set on
        // inner, could be taken for outer.
        const VorEntityPtr<VorAssembly> inner = VorEntityFactory::createAssembly("box", 0, 0);
        const VorEntityPtr<VorAssembly> outer = VorEntityFactory::createAssembly("box", 0, 0);
        inner->addChild(part("bolt"));
        outer->addChild(placed(inner, 1, 0, 0)); // which the file has first
        top->addChild(outer);
        top->addChild(assembly("side", {inner}));
        const VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, inner);
        VorPMIReference first;
        quill::pmi::End(view->getId(), view->getCadType(), quill::core(pathOf({inner}))).copyTo(first);
        EXPECT_TRUE(inner->setDefaultModelView(first));
    }
    for (int trip = 0; trip < 3; ++trip) {
        top = travelled(std::move(top));
        auto* inner = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top->child(0))->child(0));
        VorPMIReference first;
        // A reference without links means the node where it begins, so node starts as inner and
        // changes only if there is a link to follow.
        VorHierarchy* node = inner;
        EXPECT_TRUE(inner->getDefaultModelView(first)) << trip;
        if (first.numLinks()) first.getLastLinkNode(node);
        EXPECT_EQ(node, inner) << trip;
    }
}

// Which has become the part
TEST_F(References, ALayerHoldsAPartThoughAFileHasAnotherPlaceFirst) {
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    {
        const auto bolt = part("bolt");
        const VorEntityPtr<VorHierarchy> first = VorEntityFactory::createInstance(bolt);
        first->setName("first");
        top->addChild(first);
        top->addChild(bolt);
        // The layer gets the part, not the instance before it. The place called first comes
        // earlier in the file, so after reading the part stands there, at child 0, and the layer
        // has to hold that node.
        layers.createLayer(3)->add(bolt);
    }
    for (int trip = 0; trip < 2; ++trip) {
        top = travelled(std::move(top));
        VorLayer* layer = nullptr;
        ASSERT_TRUE(layers.findLayer(3, layer));
        ASSERT_EQ(layer->numMembers(), 1);
        EXPECT_EQ(layer->member(0), top->child(0));
    }
}

// A file has components before all others, so a reader may meet one at another place first.
TEST_F(References, AComponentKeepsWhatItHas) {
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    {
        const auto bolt = part("bolt");
        bolt->setIsComponent(1);
        top->addChild(assembly("sub", {bolt}));
        // Top is built with sub first and this instance second. As components come first in the
        // file, reading yields the part as child 0 and sub as child 1, and its place in sub is met
        // later.
        top->addChild(VorEntityFactory::createInstance(bolt));
        layers.createLayer(3)->add(bolt);
    }
    for (int trip = 0; trip < 3; ++trip) {
        top = travelled(std::move(top));
        ASSERT_EQ(top->numChildren(), 2);
        auto* bolt = dynamic_cast<VorPart*>(top->child(0));
        auto* sub = dynamic_cast<VorAssembly*>(top->child(1));
        ASSERT_TRUE(bolt && sub && sub->numChildren() == 1);
        EXPECT_TRUE(bolt->isComponent()) << trip;
        VorProperty* stray = nullptr;
        EXPECT_FALSE(sub->child(0)->getProp("SUBNODE", stray)) << trip;
        VorLayer* layer = nullptr;
        ASSERT_TRUE(layers.findLayer(3, layer));
        ASSERT_EQ(layer->numMembers(), 1);
        EXPECT_EQ(layer->member(0), bolt) << trip;
    }
}

// Its own place is gone, and the path names none of the others.
TEST_F(References, StayInAnAssemblyThatIsPlacedOnceMore) {
    VorEntityPtr<VorAssembly> top = assembly("top", {marked(part("bolt"), "bolt")});
    const VorEntityPtr<VorHierarchy> bolt = top->child(0);
    refer(top, {bolt}, 1);
    {
        const VorEntityPtr<VorAssembly> sub = assembly("sub", {});
        // Sub has no place of its own, only three instances. When bolt moves into it, the part is
        // reached on three ways of equal rank, and the reference given for its old place has to
        // end at it all the same.
        for (int i = 0; i < 3; ++i) top->addChild(VorEntityFactory::createInstance(sub));
        top->removeChild(bolt);
        sub->addChild(bolt);
    }
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

TEST_F(References, KeepThePlaceThatTheyNameWhenTheirPartLosesItsOwn) {
    const auto bolt = part("bolt");
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
    {
        const auto screw = part("screw");
        const auto box = assembly("box", {VorEntityFactory::createInstance(bolt), screw});
        const auto other = marked(placed(box, 1, 0, 0), "other");
        top->addChild(box);
        top->addChild(other);
        // Box has two places, its own and other, and screw is reached through both. The reference
        // names other, and its holder bolt is about to lose its place in top and to remain only
        // through the instance in box.
        refer(bolt, {top, other, screw}, 1);
    }
    top->removeChild(bolt);
    for (int trip = 0; trip < 2; ++trip) {
        auto* box = static_cast<VorAssembly*>(top->child(0));
        auto* owner = trip ? static_cast<VorPart*>(box->child(0)) : bolt.get();
        EXPECT_EQ(wayOf(owner), (Way{top, top->child(1), box->child(1)})) << trip;
        if (trip == 0) top = travelled(std::move(top));
    }
}

// Many translators place an assembly only through instances. Others delete its own place.
TEST_F(References, StayInAnAssemblyWithoutItsOwnPlace) {
    for (const bool hadOne : {false, true}) {
        VorEntityPtr<VorAssembly> top = assembly("top", {});
        {
            const auto nut = part("nut"), bolt = part("bolt");
            const auto box = assembly("box", {nut, bolt});
            if (hadOne) top->addChild(box);
            for (int place = 1; place < 3; ++place) top->addChild(placed(box, place, 0, 0));
            // The references are set while all places exist. Removing child 0 afterwards takes
            // away the own place of box if it had one, which leaves two instances in both cases.
            refer(nut, {box, bolt}, 1);
            refer(bolt, {box}, 2);
            if (hadOne) top->removeChild(0);
        }
        for (int trip = 0; trip < 2; ++trip) {
            top = travelled(std::move(top));
            EXPECT_EQ(codes, Codes{}) << messages;
            auto* const box = static_cast<VorAssembly*>(top->child(0));
            auto *const nut = static_cast<VorPart*>(box->child(0)), *const bolt =
                                                                        static_cast<VorPart*>(box->child(1));
            EXPECT_EQ(wayOf(nut), (Way{box, bolt})) << hadOne << trip;
            EXPECT_EQ(wayOf(bolt), Way{box}) << hadOne << trip;
        }
    }
}

TEST_F(References, AnIdOfASiblingGivesWayToTheOneThatAHostSets) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const char* mark : {"first", "second", "third"}) top->addChild(marked(part("bolt"), mark));
    for (int i = 0; i < 3; ++i) refer(top, {top->child(i)}, i);
    for (int trip = 0; trip < 3; ++trip) {
        int taken = 0;
        top->child(trip)->getId(taken);
        // Trip 0 gives the id of child 0 to child 1, trip 1 that of 1 to 2, trip 2 that of 2 to 0.
        // All are called bolt, so with equal ids the names can't help, and the sibling has to take
        // another id.
        EXPECT_TRUE(top->child((trip + 1) % 3)->setId(taken));
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(found(top), expected) << trip;
    }
}

TEST_F(References, AnotherIdentifierTellsSiblingsThatShareNameAndId) {
    for (const auto type : {VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorINST_REFID_CAD}) {
        VorEntityPtr<VorAssembly> top = assembly("top", {});
        for (const char* mark : {"first", "second"}) {
            const auto screw = marked(VorEntityFactory::createPart("screw", 0, 0), mark);
            screw->setReferenceId(type, mark);
            top->addChild(screw);
        }
        top->addChild(part("beside"));
        const auto beside = [&] { return static_cast<VorPart*>(top->child(2)); };
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, beside()));
        // The two screws share name and id, and the path leads to the second. A reader that
        // ignores the other identifier would stop at the first.
        note->addReference(7, 49, pathOf({top, top->child(1)}), -1);
        ASSERT_TRUE(write(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        top = static_cast<VorAssembly*>(read("out/top.jt").get());
        VorPMIEntity* read = nullptr;
        int id = 0, of = 0;
        VorString path;
        ASSERT_TRUE(beside()->getPMI(0, read, VorEntity::VorPMINOTE));
        static_cast<VorPMINote*>(read)->getReference(0, id, of, path);
        EXPECT_EQ(markAt(beside(), path), "second") << type;
    }
}

TEST_F(References, WhatOnlyNamedInstancesPlaceKeepsItsOwnName) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    {
        const auto bolt = part("bolt"), screw = part("screw");
        const auto joint = assembly("joint", {screw});
        // Once this block ends, the units are held only by their named instances. Children 0 and 1
        // place bolt, 2 and 3 place joint, so an even index is the first place of either.
        for (VorUnitHierarchy* unit : std::initializer_list<VorUnitHierarchy*>{bolt, joint})
            for (const char* name : {"place 1", "place 2"}) {
                const auto place = placed(unit, 0, 0, 0);
                place->setName(name);
                top->addChild(place);
            }
    }
    const auto ownName = [&](int child) {
        VorProperty* name = nullptr;
        VorString key, value;
        if (top->child(child)->getProp("Name::", name)) name->getInternal(key, value);
        return value;
    };
    for (const auto format : {X::VorPER_PART, X::VorMONOLITHIC, X::VorPER_PART, X::VorFULL_SHATTER}) {
        fs::remove_all(directory / "out");
        exporter->setExportOption(format);
        top = travelled(std::move(top));
        ASSERT_EQ(top->numChildren(), 4);
        for (int i = 0; i < 4; ++i) EXPECT_EQ(top->child(i)->name(), i % 2 ? "place 2" : "place 1");
        EXPECT_EQ(ownName(0), "bolt");
        EXPECT_EQ(ownName(2), "joint");
    }
    EXPECT_EQ(fileNames(), (std::vector<std::string>{"joint.jt", "top.jt", "top/bolt.jt", "top/screw.jt"}));
    for (const int child : {0, 2}) {
        // A new name for the first place becomes the name of what it places: the kept name
        // vanishes, and the files are called nut and hinge instead of bolt and joint.
        top->child(child)->setName(child ? "hinge" : "nut");
        EXPECT_EQ(ownName(child), "");
    }
    write(top, "renamed");
    EXPECT_EQ(fileNames("renamed"), (std::vector<std::string>{"hinge.jt", "nut.jt", "screw.jt", "top.jt"}));
}

TEST_F(References, PMIOfASubAssemblyMayReferToNodesBesideIt) {
    const auto beside = marked(part("bolt"), "beside"), within = marked(part("bolt"), "within");
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("sub", {within}), beside});
    const auto sub = [&] { return static_cast<VorAssembly*>(top->child(0)); };
    refer(sub(), {within}, 1);
    refer(sub(), {top, beside}, 2);
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorMONOLITHIC}) {
        exporter->setExportOption(format);
        EXPECT_EQ(found(sub()), expected);
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        // The node beside sub gets a new name after every trip, so the next export has to write a
        // way that differs from the one just read. The comparisons before travelling and after
        // renaming both check it.
        top->child(1)->setName(("nut " + std::to_string(format)).c_str());
        EXPECT_EQ(found(sub()), expected);
    }
}

TEST_F(References, FollowAnImportedAssemblyToAnotherName) {
    const auto bolt = marked(part("bolt"), "bolt");
    const auto built = assembly("top", {assembly("engine", {bolt})});
    refer(built, {built->child(0), bolt}, 1);
    ASSERT_TRUE(write(built, "original"));
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        const VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("original/top.jt").get());
        // The new name is set before the test asks for the reference. With late loading the path
        // may still be in the form of the file, where the assembly is called engine.
        top->child(0)->setName("motor");
        EXPECT_EQ(found(travelled(top)), expected) << late;
    }
}

// A translator may give all its parts one name and id. Some stand at another place before.
TEST_F(References, TellSiblingsByTheIdsOfTheirItems) {
    const auto sub = assembly("sub", {});
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const int i : {0, 1, 2, 3}) {
        const std::string mark = "nut " + std::to_string(i);
        const auto nut = VorEntityPtr<VorPart>(VorEntityFactory::createPart("nut", 1, 0));
        VorProperty* property = VorEntityFactory::createProperty("mark", mark.c_str(), 0, 1);
        property->setVisibility(VorProperty::VorHIDDEN_INSTANCE);
        nut->addProp(property);
        nut->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, mark.c_str());
        sub->addChild(nut);
        // Nuts 1 and 3 get a place in top ahead of sub, so a reader meets them there first, while
        // 0 and 2 stand only in sub. Name and id are equal for all four, which leaves the item
        // identifier to tell them apart.
        if (i % 2) top->addChild(placed(nut, i, 0, 0));
    }
    top->addChild(sub);
    for (const int i : {0, 1, 2, 3}) refer(top, {sub, sub->child(i)}, i);
    for (int trip = 0; trip < 3; ++trip) {
        top = travelled(std::move(top));
        EXPECT_EQ(found(top), expected) << trip;
    }
}

} // namespace
