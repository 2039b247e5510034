/*
 * Gives a tree numbered references to some of its nodes, takes a node away, moves or renames it,
 * and checks where each reference then ends. The nodes carry marks, since many of them share a
 * name or an id: found returns a map from a reference's number to the mark at its end, or "?"
 * where it leads nowhere. Material overrides, notes, model views and reference sets are checked as
 * well, through the paths they hand back. Most trees also go through travelled, or are written and
 * read again, because a reference that is dead in memory must not come alive on the way.
 */
#include "References.h"

#include <functional>

// What led to a node that has left leads to nothing else that gets its names.

namespace {

using models::assembly;
using models::part;
using models::placed;

TEST_F(References, WhatLedToADeletedPartLeadsToNoNamesakeFurtherDown) {
    VorEntityPtr<VorAssembly> top =
        assembly("top", {marked(assembly("sub", {imported("deeper")}), "sub"), imported("deleted")});
    VorReference way;
    // addLink sets this pointer to the new link, so the node can be set only after that call.
    VorReferenceLink* link = nullptr;
    way.addLink(link);
    link->setNode(top->child(1));
    refer(top, {top->child(1)}, 1);
    refer(top, {top->child(0)}, 2);
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    top->addAttrib(paint);
    paint->setOverride(way);
    top->removeChild(1);
    // Trip 0 looks at the tree as it was just edited, trips 1 and 2 at what travelled gave back
    // after one and two journeys. Each trip gives top a new value, so material and node are
    // fetched afresh.
    for (int trip = 0; trip < 3; ++trip) {
        VorMaterial* material = nullptr;
        VorHierarchy* node = nullptr;
        ASSERT_TRUE(top->getMaterial(material));
        // way is overwritten here, so the next check looks at the path the material holds and not
        // at the one built above.
        EXPECT_TRUE(material->getOverride(way, 1)); // or it would cover the whole assembly
        // Either answer counts as leading nowhere: no last link, or a last link without a node.
        EXPECT_FALSE(way.getLastLinkNode(node) && node) << trip;
        EXPECT_EQ(found(top)[2], "sub") << trip;
        EXPECT_EQ(found(top)[1], "?") << trip;
        top = travelled(std::move(top));
    }
}

// It has another place, where its part may get another edition.
TEST_F(References, ThroughADeletedPlaceOfAnAssemblyStayDead) {
    for (const int deleted : {0, 1}) {
        SCOPED_TRACE(deleted);
        const auto box = assembly("box", {marked(part("bolt"), "old")});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box, placed(box, 2, 0, 0)});
        top->child(1)->setName("other");
        // This path begins with top itself and goes through one of the two places of the same box.
        // Both places end in the same bolt, so only the place tells the ways apart.
        refer(top, {top, top->child(deleted), box->child(0)}, 0);
        top->removeChild(deleted);
        // The box lives on at its other place, so this edit still reaches the tree. With place 0
        // deleted, a bolt marked "next" stands below "other", and reference 0 must not jump to it.
        box->replaceChild(box->child(0), marked(part("bolt"), "next"));
        expected = {{0, "?"}};
        EXPECT_EQ(found(top), expected);
    }
}

TEST_F(References, ToADeletedRevisionLeadToNoOtherOne) {
    for (const bool isFirst : {true, false}) {
        const auto box = assembly("box", {});
        VorEntityPtr<VorAssembly> top = assembly("top", {box});
        for (int i = 0; i < 2; ++i)
            box->addChild(marked(VorEntityFactory::createPart("bolt", i + 1, 0), i ? "second" : "first"));
        for (int i = 0; i < 2; ++i) refer(top, {box, box->child(i)}, i);
        // The deletion is done on the tree that came back, so box no longer serves and the
        // assembly is taken from top again.
        top = travelled(std::move(top));
        static_cast<VorAssembly*>(top->child(0))->removeChild(isFirst ? 0 : 1);
        // This map hides the fixture's expected. If the first revision is removed, reference 0
        // becomes "?" while 1 stays "second"; if the second is removed, 0 stays "first" and 1
        // becomes "?".
        const std::map<int, std::string> expected{{0, isFirst ? "?" : "first"},
                                                  {1, isFirst ? "second" : "?"}};
        for (int trip = 0; trip < 3; ++trip) {
            EXPECT_EQ(found(top), expected) << trip;
            top = travelled(std::move(top));
        }
    }
}

// Where the host numbers the children itself, revisions may have one id.
TEST_F(References, LeadToNoOtherRevisionThatHasTheSameId) {
    // The box gets a file of its own this way, which can then be edited while top.jt keeps the
    // references as first written.
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto bolt = [this](int version, const char* mark) {
        return marked(VorEntityFactory::createPart("bolt", version, 0), mark);
    };
    for (const bool isSorted : {false, true}) {
        {
            const auto first = bolt(1, "first"), second = bolt(2, "second");
            const auto box = assembly("box", {first, second});
            const VorEntityPtr<VorAssembly> top = assembly("top", {box});
            refer(top, {box, first}, 0);
            refer(top, {box, second}, 1);
            ASSERT_TRUE(write(top));
        }
        {
            const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
            auto* const box = static_cast<VorAssembly*>(root.get());
            // Both children are held here, because they leave the box below and may be added
            // again.
            const VorEntityPtr<VorHierarchy> first = box->child(0), second = box->child(1);
            box->removeChild(first);
            // Sorted, the box keeps both revisions but in reverse order, second before first, so a
            // reference that went by position would end at the wrong one. Otherwise only the
            // second is left, and reference 0 has nothing to lead to.
            if (isSorted) {
                box->removeChild(second);
                box->addChild(second);
                box->addChild(first);
            }
            ASSERT_TRUE(write(box));
        }
        // The references in top.jt date from before the edit and now meet the changed box.jt.
        const auto top = read("out/top.jt");
        const std::map<int, std::string> now{{0, isSorted ? "first" : "?"}, {1, "second"}};
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
    }
}

TEST_F(References, ToADeletedPartLeadToNoOtherOfItsItem) {
    for (const auto type : {VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorINST_CLONE_PDM}) {
        VorEntityPtr<VorAssembly> top = assembly("top", {});
        // Both bolts get the same name and the same reference id, so neither can tell the deleted
        // one from the one that stays.
        for (const char* mark : {"first", "second"}) {
            const auto bolt = marked(part("bolt"), mark);
            bolt->setReferenceId(type, "4711");
            top->addChild(bolt);
        }
        // The path is taken as text while the first bolt is still in place. The override below is
        // set from this text, whereas the other tests that paint give it nodes.
        const VorString path = pathOf({top->child(0)});
        refer(top, {top->child(0)}, 1);
        VorReference way;
        way.setPath(path);
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        top->addAttrib(paint);
        paint->setOverride(way);
        top->removeChild(0);
        expected[1] = "?";
        for (int trip = 0; trip < 2; ++trip) {
            EXPECT_EQ(found(top), expected) << type << trip;
            VorMaterial* material = nullptr;
            VorHierarchy* node = nullptr;
            EXPECT_TRUE(top->getMaterial(material) && material->getOverride(way, 1));
            EXPECT_FALSE(way.getLastLinkNode(node) && node) << type << trip;
            top = travelled(std::move(top));
        }
    }
}

// A newcomer may have the name and the id of what is gone. Its own file refers to it by these.
TEST_F(References, ToWhatIsGoneLeadToNoNewcomer) {
    // The library is written first: box.jt with a new bolt and a reference 1 to it, and bolt.jt
    // with that bolt alone. Number 1 belongs to the newcomer's file; the references to the old
    // bolt are 2 and 3.
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    {
        const auto bolt = marked(part("bolt"), "new");
        const auto box = assembly("box", {bolt});
        refer(box, {box, bolt}, 1);
        write(box, "library");
        write(bolt, "library");
    }
    struct Way {
        const char* name;
        const char* end; // of what refers to the old one
        std::function<void(VorAssembly&, VorAssembly&, VorHierarchy&)> change;
    };
    const auto remove = [](VorAssembly& box, VorAssembly&, VorHierarchy& bolt) { box.removeChild(&bolt); };
    // Between the two calls the bolt is in no assembly, so the caller must hold it. A reference
    // follows it to its new parent, which is why "moved" ends at "old".
    const auto move = [](VorAssembly& box, VorAssembly& beside, VorHierarchy& bolt) {
        box.removeChild(&bolt);
        beside.addChild(&bolt);
    };
    const Way ways[] = {
        {"deleted", "?", remove},
        {"moved", "old", move},
        {"moved and deleted", "?",
         [&](VorAssembly& box, VorAssembly& beside, VorHierarchy& bolt) {
             move(box, beside, bolt);
             beside.removeChild(&bolt);
         }},
        {"renamed", "old",
         [](VorAssembly&, VorAssembly&, VorHierarchy& bolt) { bolt.setName("former bolt"); }},
        {"replaced", "?",
         [](VorAssembly& box, VorAssembly&, VorHierarchy& bolt) { box.replaceChild(&bolt, part("plate")); }},
    };
    const std::pair<const char*, std::function<void(VorAssembly&)>> newcomers[] = {
        {"of the host",
         [&](VorAssembly& box) {
             const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1, 0);
             // If createPart gives no bolt, one from part takes its place, so a newcomer is added
             // in either case.
             box.addChild(bolt ? marked(bolt, "new") : marked(part("bolt"), "new"));
         }},
        {"of a file", [&](VorAssembly& box) { box.addChild(read("library/bolt.jt")); }},
        {"with its assembly",
         [&](VorAssembly& box) {
             // The file's content is loaded into the box that lost its bolt. Its own reference 1
             // must find the new bolt, although the old references with the same names must not.
             EXPECT_TRUE(box.loadAssembly((directory / "library/box.jt").c_str()));
             EXPECT_EQ(found(&box)[1], "new");
         }},
    };
    // Five changes, three newcomers and two ways of holding the old bolt make 30 rounds.
    for (const Way& way : ways)
        for (const auto& [newcomer, add] : newcomers)
            for (const bool isHeld : {false, true}) {
                SCOPED_TRACE(way.name + std::string(", then one ") + newcomer + (isHeld ? ", held" : ""));
                VorEntityPtr<VorAssembly> top =
                    assembly("top", {assembly("box", {marked(part("bolt"), "old")}), assembly("beside", {})});
                // The box is looked up at each use, since top is replaced after each trip and a
                // kept pointer would belong to the tree before.
                const auto boxOf = [&] { return static_cast<VorAssembly*>(top->child(0)); };
                const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
                VorEntityPtr<VorHierarchy> bolt = boxOf()->child(0);
                // Reference 2 starts at top and goes through the box, while 3 belongs to the box
                // itself and has the bolt as its only step. The paint on the box goes the same way
                // as 3.
                refer(top, {boxOf(), bolt}, 2);
                refer(boxOf(), {bolt}, 3);
                boxOf()->addAttrib(paint);
                const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
                nodes->append(bolt);
                VorReference path;
                EXPECT_TRUE(path.setPath(nodes) && paint->setOverride(path));
                nodes->clear();
                way.change(*boxOf(), static_cast<VorAssembly&>(*top->child(1)), *bolt);
                // If it isn't held, a deleted bolt can be gone before the newcomer is made. If it
                // is held, it outlives the newcomer's arrival, and the references must still not
                // take one for the other.
                if (!isHeld) bolt.reset();
                add(*boxOf());
                for (int trip = 0; trip < 3; ++trip) {
                    EXPECT_EQ(found(top)[2], way.end) << trip;
                    EXPECT_EQ(found(boxOf())[3], way.end) << trip;
                    VorMaterial* material = nullptr;
                    VorHierarchy* node = nullptr;
                    EXPECT_TRUE(boxOf()->getMaterial(material) && material->getOverride(path, 1)) << trip;
                    // The result isn't needed: node stays null if there is no last link, and
                    // markOf then has to give "?".
                    path.getLastLinkNode(node);
                    EXPECT_EQ(markOf(node), way.end) << trip;
                    // A held bolt is let go after the first check, so the later trips run without
                    // it in both cases.
                    bolt.reset();
                    top = travelled(std::move(top));
                }
            }
}

TEST_F(References, ThroughADeletedPlaceLeadNowhereUntilItIsBack) {
    for (const int deleted : {0, 1})
        for (const bool comesBack : {false, true}) {
            SCOPED_TRACE((deleted ? "instance" : "first place") + std::string(comesBack ? ", back" : ""));
            VorEntityPtr<VorAssembly> top = assembly("top", {marked(assembly("sub", {}), "sub")});
            {
                const auto bolt = marked(part("bolt"), "bolt");
                auto* sub = static_cast<VorAssembly*>(top->child(0));
                sub->addChild(bolt);
                top->addChild(marked(VorEntityFactory::createInstance(sub), "place"));
                // References 0 and 1 lead to the one bolt through the first place and the
                // instance; 2 and 3 lead to these two places themselves.
                for (const int i : {0, 1})
                    refer(top, {top->child(i), bolt}, i), refer(top, {top->child(i)}, 2 + i);
            }
            // Holding the place keeps the very same node, so that it can be added again below.
            VorEntityPtr<VorHierarchy> place = top->child(deleted);
            top->removeChild(place);
            const auto before = std::exchange(expected, {});
            // The number modulo 2 gives the place. With the instance deleted, 1 and 3 become "?",
            // while 0 stays "bolt" and 2 stays "sub".
            for (const auto& [number, mark] : before) expected[number] = number % 2 == deleted ? "?" : mark;
            EXPECT_EQ(found(top), expected);
            if (comesBack) {
                top->addChild(place);
                // Once the same node is back, all four references must work again, so the full map
                // is restored within the comparison.
                EXPECT_EQ(found(top), expected = before);
            }
            // Letting go of the place must change nothing: if it is back, the tree still has it,
            // and if not, its references were dead already.
            place.reset();
            EXPECT_EQ(found(top), expected);
            if (!comesBack) top = travelled(std::move(top));
            EXPECT_EQ(found(top), expected);
            // The fixture keeps this map between rounds, so it is emptied before the next tree is
            // built.
            expected.clear();
        }
}

TEST_F(References, ToAPartThatWasMovedAndDeletedLeadToNoNamesakeWhereItStoodBefore) {
    const auto numbered = [&](const char* mark, int id) {
        return marked(VorEntityPtr<VorPart>(VorEntityFactory::createPart("bolt", 0, id)), mark);
    };
    VorEntityPtr<VorAssembly> top =
        assembly("top", {assembly("sub", {numbered("moved", 1)}), assembly("other", {})});
    auto *sub = static_cast<VorAssembly*>(top->child(0)), *other = static_cast<VorAssembly*>(top->child(1));
    VorEntityPtr<VorHierarchy> moved = sub->child(0);
    refer(top, {sub, moved}, 1);
    sub->removeChild(moved);
    other->addChild(moved);
    // The reference was made when the bolt had id 1 in sub. It now gets id 2 in its new assembly,
    // and the namesake put into sub has that id too, so the old parent with the new id would name
    // the wrong part.
    moved->setId(2);
    sub->addChild(numbered("namesake", 2));
    // While the moved bolt exists, the reference follows it into the other assembly.
    EXPECT_EQ(found(top), expected);
    other->removeChild(moved);
    moved.reset();
    expected[1] = "?";
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

TEST_F(References, ToADeletedPartLeadToNoSiblingThatAHostGaveItsId) {
    for (const bool isKept : {false, true}) {
        VorEntityPtr<VorAssembly> top =
            assembly("top", {marked(part("bolt"), "1"), marked(part("bolt"), "2")});
        // The library must accept the same id for both siblings. With equal names and ids, just
        // the node itself tells them apart.
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(top->child(i)->setId(50));
        refer(top, {top->child(0)}, 1);
        VorEntityPtr<VorHierarchy> deleted = top->child(0);
        top->removeChild(deleted);
        // The answer must be the same whether the deleted part still exists outside the tree or
        // has been let go before the lookup.
        if (!isKept) deleted.reset();
        expected[1] = "?";
        EXPECT_EQ(found(top), expected) << isKept;
        EXPECT_EQ(found(travelled(std::move(top))), expected) << isKept;
    }
}

// It may get the address of the old one, and its id only once a path asks for it.
TEST_F(References, ToADeletedPartLeadToNoNewcomerOfItsName) {
    const auto top = assembly("top", {});
    for (const char* mark : {"old", "new"}) {
        const auto bolt = marked(part("bolt"), mark);
        top->addChild(bolt);
        // The first letter of the mark serves as the number, so the keys are 'o' for the old bolt
        // and 'n' for the new one. The old one is removed before the next round makes its
        // namesake.
        refer(top, {bolt}, *mark);
        if (*mark == 'o') top->removeChild(bolt);
    }
    EXPECT_EQ(found(top), (std::map<int, std::string>{{'o', "?"}, {'n', "new"}}));
}

// Whoever asks for the nodes instead of the text gets no other one either.
TEST_F(References, ToADeletedChildLeadToNoAssemblyOfItsName) {
    const auto top = VorEntityPtr<VorAssembly>(VorEntityFactory::createAssembly("box", 0, 0));
    auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    top->addAttrib(paint);
    VorPMIReference way;
    {
        // The inner assembly has the same name as top, so a lookup by name that goes astray could
        // end at top itself.
        const VorEntityPtr<VorAssembly> inner = VorEntityFactory::createAssembly("box", 0, 0);
        top->addChild(inner);
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(inner);
        way.setPath(nodes);
        way.setEntityId(7);
        way.setEntityType(49);
        EXPECT_TRUE(note->addReference(way, -1, 0) && paint->setOverride(way));
        // The same path is used again with another entity type, so the note, the paint and the
        // default model view all refer to the inner assembly.
        way.setEntityType(quill::pmi::endModelView);
        EXPECT_TRUE(top->setDefaultModelView(way));
        // Clearing the path before the removal makes sure that the checks below read what the
        // note, the view and the paint kept.
        way.clear();
        top->removeChild(inner);
    }
    VorHierarchy* node = nullptr;
    int reason = 0, origin = 0;
    EXPECT_TRUE(note->getReference(0, way, reason, origin));
    // Both calls have to fail. This is stricter than the checks above that also accept a last link
    // with a null node.
    EXPECT_FALSE(way.resolve(top, nullptr) || way.getLastLinkNode(node));
    EXPECT_TRUE(top->getDefaultModelView(way));
    EXPECT_FALSE(way.resolve(top, nullptr) || way.getLastLinkNode(node));
    VorReference painted;
    EXPECT_TRUE(paint->getOverride(painted, 1));
    EXPECT_FALSE(painted.getLastLinkNode(node));
}

TEST_F(References, ASetTakesNoNamesakeForAMemberThatLeftItsAssembly) {
    VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt"), part("bolt"), part("nut")});
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(top, "fixed");
    // The set gets the first bolt and the nut. The second bolt is no member, but has the name of
    // the one that leaves.
    for (const int child : {0, 2}) {
        static_cast<VorPart*>(top->child(child))->setIsComponent(1);
        ASSERT_TRUE(set->add(top->child(child)));
    }
    const VorEntityPtr<VorHierarchy> bolt = top->child(0);
    top->removeChild(bolt);
    ASSERT_TRUE(write(top));
    // The write succeeds but reports one fault for the member that has left. The set in memory
    // still counts two members; the file must have the nut alone, not the second bolt in place of
    // the first.
    EXPECT_EQ(codes, Codes{VorFault::VorREFSET_FAULT});
    EXPECT_EQ(set->numMembers(), 2);
    top = static_cast<VorAssembly*>(read("out/top.jt").get());
    EXPECT_EQ(codes, Codes());
    // The set is fetched anew, since the earlier pointer belongs to the tree that was written.
    set = VorEntityFactory::getReferenceSetManager()->getReferenceSet(0, top);
    ASSERT_EQ(set->numMembers(), 1);
    EXPECT_EQ(static_cast<VorHierarchy*>(set->member(0))->name(), "nut");
}

TEST_F(References, OfAnOverrideToAPartThatHasLeftLeadToNoneOfAnotherAssembly) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto numbered = [](VorHierarchy* node, int id) {
        node->setId(id);
        node->setReferenceId(VorHierarchy::VorINST_CLONE_PDM, std::to_string(id).c_str());
    };
    const auto bolt = part("bolt"), other = part("bolt");
    const auto frame = assembly("frame", {other}), unit = assembly("unit", {bolt}),
               top = assembly("top", {frame, unit});
    // Both bolts get the name "bolt", the id 2 and the reference id "2". Only their assemblies
    // differ, frame with 1 and unit with 3.
    numbered(bolt, 2), numbered(other, 2), numbered(frame, 1), numbered(unit, 3);
    VorReference path;
    path.setPath(pathOf({unit, bolt}));
    VorMaterial* const material = VorEntityFactory::createMaterial();
    top->addAttrib(material);
    ASSERT_TRUE(material->setOverride(path));
    ASSERT_TRUE(write(top));
    const VorEntityPtr<VorHierarchy> alone = read("out/unit.jt");
    // Just the unit's own file loses its bolt. The override in top.jt still has the path through
    // unit, and when read again it must not end at the bolt in frame.
    static_cast<VorAssembly*>(alone.get())->removeChild(0);
    ASSERT_TRUE(write(alone));
    const VorEntityPtr<VorHierarchy> again = read("out/top.jt");
    VorAttrib* found = nullptr;
    ASSERT_TRUE(again->getAttrib(0, found, VorEntity::VorMATERIAL));
    VorHierarchy* last = nullptr;
    static_cast<VorMaterial*>(found)->getOverride(path, true);
    path.getLastLinkNode(last);
    EXPECT_EQ(last, nullptr);
}

// The station's own file is edited, while the cell that refers into it isn't open.
TEST_F(References, ThroughADeletedPlaceLeadIntoNoLikeAssembly) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto numbered = [](auto node, const char* id) {
        node->setReferenceId(VorHierarchy::VorINST_REFID_CAD, id);
        return node;
    };
    // Two robots made here are alike in name, in their parts and in the arm's id; just the mark of
    // the arm differs.
    const auto robot = [&](const char* mark) {
        return assembly("robot", {numbered(marked(part("arm"), mark), "arm"), part("foot")});
    };
    const auto at = [](VorAssembly& parent, int i) -> VorAssembly& {
        return static_cast<VorAssembly&>(*parent.child(i));
    };
    const auto moveArm = [&](VorAssembly& station, VorAssembly& to) {
        const VorEntityPtr<VorHierarchy> arm = at(station, 0).child(0);
        at(station, 0).removeChild(arm);
        to.addChild(arm);
    };
    const auto remove = [](int i) { return [i](VorAssembly& station) { station.removeChild(i); }; };
    // The arm goes up into the station before both places are removed. Index 0 is right both
    // times, because the second place moves up when the first is gone. Both references then end at
    // the one arm, "left".
    const auto dissolve = [&](VorAssembly& station) {
        moveArm(station, station);
        for (int place = 0; place < 2; ++place) station.removeChild(0);
    };
    const struct {
        const char* what;
        bool areTwo; // robots, or one at two places
        std::function<void(VorAssembly& station)> edit;
        std::map<int, std::string> ends;
    } jobs[] = {
        {"first place deleted", false, remove(0), {{0, "?"}, {1, "left"}}},
        {"other place deleted", false, remove(1), {{0, "left"}, {1, "?"}}},
        {"first robot deleted", true, remove(0), {{0, "?"}, {1, "right"}}},
        {"other robot deleted", true, remove(1), {{0, "left"}, {1, "?"}}},
        {"dissolved", false, dissolve, {{0, "left"}, {1, "left"}}},
        {"arm moved",
         false,
         [&](auto& station) { moveArm(station, at(station, 2)); },
         {{0, "left"}, {1, "left"}}},
        {"renamed", false, [&](auto& station) { at(station, 0).setName("R2"); }, {{0, "left"}, {1, "left"}}},
    };
    for (const auto& [what, areTwo, edit, ends] : jobs) {
        SCOPED_TRACE(what);
        {
            const auto left = robot("left"), right = robot("right");
            // Either a second robot stands at the other place or the first one stands there again.
            // In the latter case both references end at the same arm, so deleting one place leaves
            // the other reading "left".
            const VorEntityPtr<VorHierarchy> second =
                areTwo ? VorEntityPtr<VorHierarchy>(right.get()) : VorEntityFactory::createInstance(left);
            const auto station = assembly("station", {numbered(left, "left"), numbered(second, "right"),
                                                      assembly("shelf", {part("box")})});
            const auto cell = assembly("cell", {station});
            refer(cell, {station, left, left->child(0)}, 0);
            refer(cell, {station, second, (areTwo ? right : left)->child(0)}, 1);
            ASSERT_TRUE(write(cell));
        }
        {
            // Only station.jt is written again; cell.jt keeps the paths from before the edit and
            // meets the new station when it is read below.
            const auto station = read("out/station.jt");
            edit(static_cast<VorAssembly&>(*station));
            ASSERT_TRUE(write(station));
        }
        const auto cell = read("out/cell.jt");
        // A reference that lost its way must be reported by exactly one fault on reading; a job
        // that merely moves or renames must read without any.
        const bool isOneLost = ends.at(0) == "?" || ends.at(1) == "?";
        EXPECT_EQ(codes, isOneLost ? Codes{VorFault::VorPMI_FAULT} : Codes{}) << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(cell.get())), ends);
        // The next round starts without the files of this one.
        fs::remove_all(directory / "out");
    }
}

} // namespace
