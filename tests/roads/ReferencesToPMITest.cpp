#include "References.h"

#include <functional>

// PMI refers to other PMI, in its own node or in another one.

namespace {

using models::assembly;
using models::part;
using models::placed;

TEST_F(ReferencesToPMI, FollowAnEntityToAnotherIdAndToAnotherNode) {
    const auto bolt = part("bolt"), nut = part("nut");
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt, nut});
    auto* datum = add<VorPMIDatumTarget>(bolt, "datum");
    auto* system = add<VorPMICoordinateSystem>(bolt, "system");
    auto* view = add<VorPMIModelView>(bolt, "view");
    auto *note = add<VorPMINote>(bolt, "note"), *far = add<VorPMINote>(top, "far note");
    VorPMIReference toDatum, toView;
    quill::pmi::End(datum->getId(), datum->getCadType(), quill::core(pathOf({bolt}))).copyTo(toDatum);
    quill::pmi::End(view->getId(), view->getCadType()).copyTo(toView);
    far->addReference(toDatum, -1, 0);
    far->addLeader(), far->setLeaderReference(0, toDatum, Visible);
    note->addReference(datum->getId(), datum->getCadType(), {}, -1);
    note->addReference(view->getId(), view->getCadType(), {}, -1); // not by being shown there
    note->addLeader(), note->setLeaderReference(0, datum->getId(), datum->getCadType(), {}, Visible);
    view->addMember(datum->getId(), datum->getCadType());
    bolt->setDefaultModelView(toView);
    add<VorPMICoordinateNote>(bolt, "place")->setCoordinateSystemRef(system->getId(), Visible);

    const int systemType = system->getCadType();
    const auto leads = [&] {
        std::string names;
        int id = 0, type = 0, count = 0;
        VorString path;
        auto* part = static_cast<VorUnitHierarchy*>(top->child(0));
        const auto add = [&](VorUnitHierarchy* from) { names += nameAt(from, id, type, path) + ", "; };
        for (VorUnitHierarchy* from : {static_cast<VorUnitHierarchy*>(top), part}) {
            const auto* each = get<VorPMINote>(from);
            each->numReference(count);
            for (int i = 0; i < count; ++i) each->getReference(i, id, type, path), add(from);
            each->getLeaderReference(0, id, type, path), add(from);
        }
        const auto* shown = get<VorPMIModelView>(part);
        shown->numMembers(count);
        for (int i = 0; i < count; ++i) shown->getMember(i, id, type, path), add(part);
        VorPMIReference first;
        part->getDefaultModelView(first);
        first.getEntityId(id), first.getEntityType(type), first.getPath(path), add(part);
        get<VorPMICoordinateNote>(part)->getCoordinateSystemRef(id);
        type = systemType, add(part);
        return names;
    };
    const std::string expected = "datum, datum, datum, view, datum, datum, view, system, ";
    EXPECT_EQ(leads(), expected);
    for (int id = 1000;
         VorPMIEntity * entity : std::initializer_list<VorPMIEntity*>{datum, system, view, note, far})
        entity->setId(id += 100);
    EXPECT_EQ(leads(), expected);
    for (const bool moves : {false, true}) {
        auto *from = static_cast<VorPart*>(top->child(0)), *to = static_cast<VorPart*>(top->child(1));
        if (moves) to->addPMI(get<VorPMIDatumTarget>(from));
        EXPECT_EQ(leads(), expected) << moves;
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(leads(), expected) << moves;
    }
}

// Its number is all that a coordinate note says of it.
TEST_F(ReferencesToPMI, ThatTheNextEditionDoesNotHaveAreFaults) {
    enum { same, otherIds, none, deleted };
    for (const int what : {same, otherIds, none, deleted}) {
        const auto bolt = part("bolt"), next = part("bolt");
        const VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
        const auto annotate = [&](VorPart* at, int id) {
            add<VorPMIDatumTarget>(at, "datum")->setId(id);
            add<VorPMIModelView>(at, "view")->setId(id + 1);
        };
        annotate(bolt, 5);
        const int type = get<VorPMIDatumTarget>(bolt)->getCadType();
        VorPMIReference view;
        quill::pmi::End(6, get<VorPMIModelView>(bolt)->getCadType(), quill::core(pathOf({bolt})))
            .copyTo(view);
        ASSERT_TRUE(top->setDefaultModelView(view));
        auto* note = add<VorPMINote>(top, "note");
        note->addReference(5, type, pathOf({bolt}), -1);
        note->addLeader(), note->setLeaderReference(0, 5, type, pathOf({bolt}), Visible);
        if (what != none) annotate(next, what == otherIds ? 15 : 5);
        if (what == deleted) bolt->deletePMI(get<VorPMIDatumTarget>(bolt));
        if (what != deleted) top->replaceChild(bolt, next);
        EXPECT_TRUE(write(top));
        const bool isMissing = what == otherIds || what == none;
        EXPECT_EQ(codes, Codes(isMissing ? 3 : 0, VorFault::VorPMI_FAULT)) << what << messages;
    }
}

TEST_F(ReferencesToPMI, FollowAFeatureToAnotherId) {
    VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt"), part("nut")});
    const auto partAt = [&](int i) { return static_cast<VorPart*>(top->child(i)); };
    auto* group = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
    partAt(0)->addFeature(group);
    const auto rivet = [](int id, const char* name) {
        VorFeature* feature = VorEntityFactory::createFeature(VorFeature::Rivet);
        EXPECT_TRUE(feature->setId(id) && feature->setName(name));
        return feature;
    };
    VorFeature *meant = rivet(5, "meant"), *later = rivet(5, "later");
    EXPECT_TRUE(group->addFeature(meant) && partAt(0)->addFeature(later));
    const int type = meant->getCadType();
    const auto refer = [&](VorUnitHierarchy* from, const VorString& path) {
        auto* note = add<VorPMINote>(from, "note");
        note->addReference(5, type, path, -1);
        note->addLeader(), note->setLeaderReference(0, 5, type, path, Visible);
    };
    refer(partAt(0), {});
    refer(partAt(1), pathOf({top, partAt(0)}));
    const auto check = [&](int id) {
        for (int i : {0, 1}) {
            const auto* note = get<VorPMINote>(partAt(i));
            int found = 0, of = 0;
            VorString path;
            EXPECT_TRUE(note->getReference(0, found, of, path) && found == id) << i << " leads to " << found;
            EXPECT_TRUE(note->getLeaderReference(0, found, of, path) && found == id) << i;
        }
    };
    EXPECT_TRUE(later->setId(6)); // references by an id that two have mean the first
    check(5);
    EXPECT_TRUE(meant->setId(8));
    check(8);
    top = travelled(std::move(top));
    check(8);
    VorFeature *groupThen = nullptr, *then = nullptr;
    ASSERT_TRUE(partAt(0)->getFeature(1, groupThen) && groupThen->isOfType(VorEntity::VorFEATUREGROUP));
    ASSERT_TRUE(static_cast<VorFeatureGroup*>(groupThen)->getFeature(0, then));
    EXPECT_TRUE(then->setId(9));
    check(9);
}

TEST_F(ReferencesToPMI, LeadToACoordinateSystemOnlyWithinItsNode) {
    enum Move { noteAlone, systemAlone, noteFirst, systemFirst, thereAndBack };
    for (const bool isRead : {false, true})
        for (const Move move : {noteAlone, systemAlone, noteFirst, systemFirst, thereAndBack}) {
            SCOPED_TRACE(move);
            VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt"), part("nut")});
            const auto unit = [&](int child) { return static_cast<VorUnitHierarchy*>(top->child(child)); };
            for (int i : {0, 1}) add<VorPMICoordinateSystem>(unit(i), i ? "other" : "meant")->setId(5);
            add<VorPMICoordinateNote>(unit(0), "note")->setCoordinateSystemRef(5, Visible);
            if (isRead) top = travelled(std::move(top));
            const VorEntityPtr<VorPMIEntity> note = get<VorPMICoordinateNote>(unit(0)),
                                             system = get<VorPMICoordinateSystem>(unit(0));
            if (move == systemFirst || move == systemAlone) unit(1)->addPMI(system);
            if (move != systemAlone) unit(1)->addPMI(note);
            if (move == noteFirst) unit(1)->addPMI(system);
            if (move == thereAndBack) unit(0)->addPMI(note);
            const std::string expected = move < noteFirst ? "no entity" : "meant";
            for (int trip = 0; trip < 2; ++trip) {
                VorUnitHierarchy* const home = unit(move != systemAlone && move != thereAndBack);
                int id = 0;
                EXPECT_TRUE(get<VorPMICoordinateNote>(home)->getCoordinateSystemRef(id));
                EXPECT_EQ(nameAt(home, id, quill::pmi::endCoordinateSystem, {}), expected) << trip;
                top = travelled(std::move(top));
            }
        }
}

TEST_F(ReferencesToPMI, FollowWhileIdsMeet) {
    for (const int step : {1, -1}) {
        const auto bolt = part("bolt");
        const VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
        auto *near = add<VorPMINote>(bolt, "near"), *far = add<VorPMINote>(top, "far");
        std::vector<VorPMIModelView*> views;
        for (const char* name : {"a", "b", "c", "d"}) views.push_back(add<VorPMIModelView>(bolt, name));
        const int type = views[0]->getCadType();
        for (int i = 0; i < 4; ++i) {
            const int id = views[std::size_t(i)]->getId();
            near->addReference(id, type, {}, -1);
            near->addLeader(), near->setLeaderReference(i, id, type, {}, Visible);
            far->addReference(id, type, pathOf({bolt}), -1);
        }
        VorPMIReference first;
        quill::pmi::End(views[1]->getId(), type).copyTo(first);
        bolt->setDefaultModelView(first);
        // Each takes the id of its neighbour, which goes on next.
        for (int round = 0; round < 2; ++round)
            for (VorPMIModelView* view : views) view->setId(view->getId() + step);

        std::string names;
        int id = 0, found = 0;
        VorString path;
        for (int i = 0; i < 4; ++i) {
            near->getReference(i, id, found, path), names += nameAt(bolt, id, found, path);
            near->getLeaderReference(i, id, found, path), names += nameAt(bolt, id, found, path);
            far->getReference(i, id, found, path), names += nameAt(top, id, found, path);
        }
        bolt->getDefaultModelView(first), first.getEntityId(id);
        EXPECT_EQ(names + nameAt(bolt, id, type, {}), "aaabbbcccdddb") << step;
    }
}

// A translator gives each entity the number that it has in its source, and refers by these numbers.
TEST_F(ReferencesToPMI, WaitForAnEntityThatIsYetToGetItsId) {
    const auto bolt = part("bolt");
    const VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
    auto *near = add<VorPMICoordinateNote>(top, "near"), *far = add<VorPMICoordinateNote>(top, "far");
    near->setId(1), far->setId(2);
    const int type = near->getCadType();
    near->addLeader(), near->setLeaderReference(0, 3, type, {}, Visible);
    near->setCoordinateSystemRef(3, Visible);
    far->addReference(1, type, pathOf({bolt}), -1);
    for (VorUnitHierarchy* node : std::initializer_list<VorUnitHierarchy*>{top, bolt})
        for (const int number : {9, node == bolt ? 1 : 3})
            add<VorPMINote>(node, number == 9 ? "other" : "meant")->setId(number);
    int id = 0, found = 0;
    VorString path;
    near->getLeaderReference(0, id, found, path);
    EXPECT_EQ(nameAt(top, id, found, path), "meant");
    near->getCoordinateSystemRef(id);
    EXPECT_EQ(id, 3);
    far->getReference(0, id, found, path);
    EXPECT_EQ(nameAt(top, id, found, path), "meant");
}

// Each from one node to PMI of another that doesn't lie below it
TEST_F(ReferencesToPMI, FollowAnEntityFromBesideIt) {
    const auto bolt = part("bolt"), nut = part("nut");
    const auto sub = assembly("sub", {part("screw")});
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt, nut, sub});
    auto* view = add<VorPMIModelView>(bolt, "view");
    const int type = view->getCadType();
    VorPMIReference way;
    quill::pmi::End(view->getId(), type, quill::core(pathOf({top, bolt}))).copyTo(way);
    const auto unit = [&](int child) { return static_cast<VorUnitHierarchy*>(top->child(child)); };
    for (const int beside : {1, 2}) {
        auto* note = add<VorPMINote>(unit(beside), "note");
        note->addReference(view->getId(), type, pathOf({top, bolt}), -1);
        note->addLeader(), note->setLeaderReference(0, way, Visible);
        unit(beside)->setDefaultModelView(way);
    }
    const auto leads = [&] {
        std::string names;
        for (const int beside : {1, 2}) {
            int id = 0, found = 0;
            VorString path;
            const auto* note = get<VorPMINote>(unit(beside));
            names += note->getReference(0, id, found, path) ? nameAt(unit(beside), id, found, path) : "-";
            names +=
                note->getLeaderReference(0, id, found, path) ? nameAt(unit(beside), id, found, path) : "-";
            VorPMIReference first;
            names += unit(beside)->getDefaultModelView(first) && first.getEntityId(id) && first.getPath(path)
                         ? nameAt(unit(beside), id, type, path)
                         : "-";
        }
        return names;
    };
    for (int trip = 0; trip < 3; ++trip) {
        get<VorPMIModelView>(unit(0))->setId(70 + trip);
        unit(0)->setName(trip == 1 ? "screw" : "bolt");
        top->setName(trip == 1 ? "sub" : "top");
        unit(2)->setName(trip == 1 ? "top" : "sub");
        EXPECT_EQ(leads(), "viewviewviewviewviewview") << trip;
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(leads(), "viewviewviewviewviewview") << trip;
    }
}

// One copy of a library assembly in another, and a part of it placed elsewhere, too
TEST_F(ReferencesToPMI, StayWithinTheirCopyOfAnAssembly) {
    {
        const auto bolt = part("bolt"), nut = part("nut");
        const auto joint = assembly("joint", {bolt, nut});
        const auto* target = add<VorPMINote>(nut, "target");
        add<VorPMINote>(bolt, "note")->addReference(target->getId(), 40, pathOf({joint, nut}), -1);
        VorPMIReference first;
        quill::pmi::End(add<VorPMIModelView>(nut, "view")->getId(), 98, quill::core(pathOf({joint, nut})))
            .copyTo(first);
        bolt->setDefaultModelView(first);
        write(joint, "library");
    }
    const auto child = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    const VorEntityPtr<VorHierarchy> outer = read("library/joint.jt"), inner = read("library/joint.jt");
    for (VorHierarchy* joint : {outer, inner})
        marked(child(joint, 1), joint == outer ? "outer nut" : "inner nut");
    static_cast<VorAssembly&>(*outer).addChild(inner);
    VorEntityPtr<VorAssembly> top = assembly(
        "top",
        {assembly("places", {placed(static_cast<VorUnitHierarchy*>(child(outer, 0)), 1, 0, 0)}), outer});
    for (int trip = 0; trip < 3; ++trip) {
        for (const bool isInner : {false, true}) {
            VorHierarchy* joint = isInner ? child(child(top, 1), 2) : child(top, 1);
            VorHierarchy* node = child(joint, 0);
            if (auto* place = dynamic_cast<VorInstance*>(node)) node = place->original();
            auto* bolt = static_cast<VorUnitHierarchy*>(node);
            const std::string expected = isInner ? "inner nut" : "outer nut";
            int id = 0, type = 0;
            VorString path;
            get<VorPMINote>(bolt)->getReference(0, id, type, path);
            EXPECT_EQ(markAt(bolt, path), expected) << trip;
            VorPMIReference first;
            ASSERT_TRUE(bolt->getDefaultModelView(first) && first.getLastLinkNode(node)) << trip;
            EXPECT_EQ(markOf(node), expected) << trip;
        }
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
    }
}

// Each place has an assembly of its own then, whose references name the first one.
TEST_F(ReferencesToPMI, StayWithinTheirPlaceOfAnAssemblyThatAnImportExplodes) {
    {
        const auto bolt = part("bolt");
        const auto inner = assembly("inner", {part("nut")});
        const auto joint = assembly("joint", {bolt, inner});
        const auto plate = part("plate");
        const auto side = assembly("side", {joint, plate});
        const auto top = assembly("top", {side, placed(joint, 1, 0, 0)});
        for (const Way& way : {Way{top, side, joint}, Way{top, side, joint, bolt}, Way{top, side, plate}})
            add<VorPMINote>(inner, "note")->addReference(7, 49, pathOf(way), -1);
        ASSERT_TRUE(write(top));
    }
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    auto* const side = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top.get())->child(0));
    for (int place = 0; place < 2; ++place) {
        auto* const joint = static_cast<VorAssembly*>(place ? static_cast<VorAssembly*>(top.get())->child(1)
                                                            : side->child(0));
        auto* const inner = static_cast<VorUnitHierarchy*>(joint->child(1));
        for (int i = 0; i < 3; ++i) { // what lies beside the joint is there once
            VorPMIEntity* note = nullptr;
            ASSERT_TRUE(inner->getPMI(i, note, VorEntity::VorPMINOTE));
            VorPMIReference way;
            int reason = 0, origin = 0;
            VorHierarchy* node = nullptr;
            EXPECT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, way, reason, origin));
            EXPECT_TRUE(way.getLastLinkNode(node));
            EXPECT_EQ(node, i == 0 ? joint : i == 1 ? joint->child(0) : side->child(1)) << place;
        }
    }
}

// The file has the joint first where nothing lies beside it.
TEST_F(ReferencesToPMI, LeadBesideAnyPlaceOfAnAssemblyThatAnImportExplodes) {
    {
        const auto joint = assembly("joint", {part("nut")});
        const auto plate = part("plate");
        const auto side = assembly("side", {joint, plate});
        const auto top = assembly("top", {placed(joint, 1, 0, 0), side});
        add<VorPMINote>(joint, "note")->addReference(7, 49, pathOf({top, side, plate}), -1);
        ASSERT_TRUE(write(top));
    }
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    auto* const top = static_cast<VorAssembly*>(root.get());
    auto* const side = static_cast<VorAssembly*>(top->child(1));
    for (VorHierarchy* joint : {top->child(0), side->child(0)}) {
        const Way way = wayOf(static_cast<VorAssembly*>(joint));
        EXPECT_TRUE(!way.empty() && way.back() == side->child(1));
    }
}

// What refers to it was not read before, and knows the names of the file alone.
TEST_F(ReferencesToPMI, FollowAnEntityFromBesideItWithLateLoading) {
    exporter->setExportOption(X::VorJT_VERSION_105);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    {
        const auto bolt = part("bolt"), nut = part("nut");
        const auto top = assembly("top", {bolt, nut, assembly("sub", {part("screw")})});
        auto* note = add<VorPMINote>(nut, "note");
        const int id = add<VorPMINote>(bolt, "target")->getId();
        note->addReference(id, 40, pathOf({top, bolt}), -1);
        note->addLeader(), note->setLeaderReference(0, id, 40, pathOf({top, bolt}), Visible);
        write(top);
    }
    for (int change = 0; change < 4; ++change) {
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        auto* top = static_cast<VorAssembly*>(root.get());
        const VorEntityPtr<VorHierarchy> bolt = top->child(0);
        auto* nut = static_cast<VorUnitHierarchy*>(top->child(1));
        auto* sub = static_cast<VorAssembly*>(top->child(2));
        if (change == 0) get<VorPMINote>(static_cast<VorUnitHierarchy*>(bolt.get()))->setId(9);
        if (change == 1) sub->addPMI(get<VorPMINote>(static_cast<VorUnitHierarchy*>(bolt.get())));
        if (change == 2) bolt->setName("pin");
        if (change == 3) top->removeChild(0), sub->addChild(bolt);
        int id = 0, type = 0;
        VorString path;
        const auto* note = get<VorPMINote>(nut);
        EXPECT_TRUE(note->getReference(0, id, type, path));
        EXPECT_EQ(nameAt(nut, id, type, path), "target") << change;
        EXPECT_TRUE(note->getLeaderReference(0, id, type, path));
        EXPECT_EQ(nameAt(nut, id, type, path), "target") << change;
        VorProperty* mark = nullptr;
        EXPECT_FALSE(nut->getProp("PMI_LEADS_BESIDE", mark)); // which is the file's own
    }
}

TEST_F(ReferencesToPMI, FollowAnIdentifierThatChangesBeforeTheyAreRead) {
    exporter->setExportOption(X::VorJT_VERSION_105);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto bolt = part("bolt");
    bolt->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, "old");
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
    add<VorPMINote>(top, "note")
        ->addReference(add<VorPMINote>(bolt, "target")->getId(), 40, pathOf({bolt}), -1);
    top = travelled(std::move(top));
    top->child(0)->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, "new");
    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(get<VorPMINote>(top)->getReference(0, id, type, path));
    EXPECT_EQ(nameAt(top, id, type, path), "target");
}

// Two notes know the tree as it was when their files were written: one beside the target, one further down.
TEST_F(ReferencesToPMI, FollowFromFilesThatWereNotRead) {
    const auto addNewcomer = [](VorAssembly& to) {
        const VorEntityPtr<VorPart> newcomer = part("bolt");
        add<VorPMINote>(newcomer, "newcomer");
        to.addChild(newcomer);
    };
    const auto move = [](VorAssembly& from, int child, VorAssembly& to) {
        const VorEntityPtr<VorHierarchy> node = from.child(child);
        from.removeChild(child);
        to.addChild(node);
    };
    const std::pair<const char*, std::function<void(VorAssembly & top)>> edits[] = {
        {"the target gets another name", [&](auto& top) { top.child(0)->setName("pin"), addNewcomer(top); }},
        {"it goes elsewhere",
         [&](auto& top) { move(top, 0, static_cast<VorAssembly&>(*top.child(2))), addNewcomer(top); }},
        {"two exchange their names",
         [](auto& top) {
             top.child(1)->setName("other");
             top.child(0)->setName("nut");
             top.child(1)->setName("bolt");
         }},
        {"two exchange their identifiers",
         [](auto& top) {
             top.child(0)->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "second");
             top.child(1)->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "first");
         }},
        {"one of the notes goes elsewhere",
         [&](auto& top) {
             const auto outer = assembly("outer", {});
             top.addChild(outer);
             move(top, 2, *outer);
         }},
        {"the root gets another name", [](auto& top) { top.setName("car"); }},
    };
    const auto bolt = part("bolt"), nut = part("nut"), screw = part("screw");
    const auto whole = assembly("top", {bolt, nut, assembly("sub", {screw})});
    bolt->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "first");
    nut->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "second");
    const int target = add<VorPMINote>(bolt, "target")->getId();
    for (VorUnitHierarchy* from : {nut, screw}) {
        auto* note = add<VorPMINote>(from, "note");
        note->addReference(target, 40, pathOf({whole, bolt}), -1);
        note->addLeader(), note->setLeaderReference(0, target, 40, pathOf({whole, bolt}), Visible);
    }
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(format);
        ASSERT_TRUE(write(whole));
        for (const auto& [what, edit] : edits) {
            SCOPED_TRACE(what);
            importer->setFileImportOption(I::VorLOAD_FIRST);
            const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
            edit(static_cast<VorAssembly&>(*top));
            fs::remove_all(directory / "next");
            ASSERT_TRUE(write(top, "next"));
            importer->setFileImportOption(I::VorLOAD_ALL);
            const auto now = read("next/" + describe::text(top->name()) + ".jt");
            int notes = 0;
            for (std::vector<VorHierarchy*> open{now}; !open.empty();) {
                auto* const node = static_cast<VorUnitHierarchy*>(open.back());
                open.pop_back();
                if (node->isOfType(VorEntity::VorASSEMBLY))
                    for (int i = 0; i < static_cast<VorAssembly*>(node)->numChildren(); ++i)
                        open.push_back(static_cast<VorAssembly*>(node)->child(i));
                const auto* note = node->numPMI(VorEntity::VorPMINOTE) ? get<VorPMINote>(node) : nullptr;
                int id = 0, type = 0;
                VorString path;
                if (!note || !note->getLeaderReference(0, id, type, path)) continue;
                EXPECT_EQ(nameAt(node, id, type, path), "target") << node->name();
                EXPECT_TRUE(note->getReference(0, id, type, path));
                EXPECT_EQ(nameAt(node, id, type, path), "target") << node->name();
                ++notes;
            }
            EXPECT_EQ(notes, 2);
        }
    }
}

// Their paths name nodes above the note, though all they need is the last one.
TEST_F(ReferencesToPMI, OfALeaderFollowNodesAboveIt) {
    const auto bolt = part("bolt");
    const auto sub = assembly("sub", {bolt});
    const auto outer = assembly("outer", {sub});
    VorEntityPtr<VorAssembly> top = assembly("top", {outer});
    const int target = add<VorPMINote>(bolt, "target")->getId();
    for (const bool isText : {false, true}) {
        auto* note = add<VorPMINote>(sub, "note");
        note->addLeader();
        const VorString path = pathOf({top, outer, sub, bolt});
        const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : Way{top, outer, sub, bolt}) way->append(node);
        VorPMIReference nodes;
        nodes.setPath(way);
        nodes.setEntityId(target);
        nodes.setEntityType(40);
        EXPECT_TRUE(isText ? note->setLeaderReference(0, target, 40, path, Visible)
                           : note->setLeaderReference(0, nodes, Visible));
    }
    outer->setName("frame");
    top = travelled(std::move(top));
    auto* const back = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top->child(0))->child(0));
    for (int i = 0; i < 2; ++i) {
        VorPMIEntity* note = nullptr;
        int id = 0, type = 0;
        VorString path;
        ASSERT_TRUE(back->getPMI(i, note, VorEntity::VorPMINOTE));
        EXPECT_TRUE(static_cast<VorPMINote*>(note)->getLeaderReference(0, id, type, path));
        EXPECT_EQ(nameAt(back, id, type, path), "target") << i;
    }
}

// Notes refer to nodes that lie deeper in files that are yet to be read, when a change has their own file
// read.
TEST_F(ReferencesToPMI, GoOnIntoFilesThatAreReadLater) {
    const auto pin = part("pin"), nut = part("nut");
    const auto inner = assembly("inner", {pin});
    const auto sub = assembly("sub", {inner});
    const auto whole = assembly("top", {nut, sub});
    const int target = add<VorPMINote>(pin, "target")->getId();
    auto* note = add<VorPMINote>(nut, "note");
    note->addReference(target, 40, pathOf({whole, sub, inner, pin}), -1);
    note->addLeader(), note->setLeaderReference(0, target, 40, pathOf({whole, sub, inner, pin}), Visible);
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(whole));
    for (const bool moves : {false, true}) { // the note, into the assembly that its path leads through
        SCOPED_TRACE(moves);
        importer->setFileImportOption(I::VorLOAD_FIRST);
        VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        auto* root = static_cast<VorAssembly*>(top.get());
        VorHierarchy* node = root->child(1);
        if (moves) {
            const VorEntityPtr<VorHierarchy> noted = root->child(0);
            root->removeChild(0);
            static_cast<VorAssembly*>(node)->addChild(noted);
        }
        for (const char* name : {"frame", "core", "stud"}) {
            ASSERT_TRUE(node->setName(name));
            if (node->isOfType(VorEntity::VorASSEMBLY)) node = static_cast<VorAssembly*>(node)->child(0);
        }
        fs::remove_all(directory / "next");
        ASSERT_TRUE(write(top, "next"));
        importer->setFileImportOption(I::VorLOAD_ALL);
        top = read("next/top.jt");
        root = static_cast<VorAssembly*>(top.get());
        auto* const back = static_cast<VorUnitHierarchy*>(
            moves ? static_cast<VorAssembly*>(root->child(0))->child(1) : root->child(0));
        int id = 0, type = 0;
        VorString path;
        EXPECT_TRUE(get<VorPMINote>(back)->getReference(0, id, type, path));
        EXPECT_EQ(nameAt(back, id, type, path), "target");
        EXPECT_TRUE(get<VorPMINote>(back)->getLeaderReference(0, id, type, path));
        EXPECT_EQ(nameAt(back, id, type, path), "target");
    }
}

// New parts number their PMI alike, so each new id of one may concern what names any other.
TEST_F(ReferencesToPMI, FollowNewIdsInFilesThatAreReadInTurn) {
    const auto top = assembly("top", {assembly("first", {part("nut")}), assembly("second", {part("pin")})});
    auto* const notes = add<VorPMINote>(top, "names both");
    for (int i = 0; i < 2; ++i) {
        const VorEntityPtr<VorAssembly> sub = static_cast<VorAssembly*>(top->child(i));
        const VorEntityPtr<VorPart> end = static_cast<VorPart*>(sub->child(0));
        auto* const target = add<VorPMINote>(end, i ? "second" : "first");
        target->setId(7);
        notes->addReference(7, target->getCadType(), pathOf({top, sub, end}), -1);
    }
    exporter->setExportOption(X::VorQX_SHATTER);
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> read = this->read("out/top.jt");
    auto* const root = static_cast<VorAssembly*>(read.get());
    const auto ends = [&] {
        std::vector<int> ids;
        for (int i = 0, id = 0, type = 0; i < 2; ++i) {
            VorString path;
            get<VorPMINote>(root)->getReference(i, id, type, path);
            ids.push_back(id);
        }
        return ids;
    };
    for (int i = 0; i < 2; ++i) {
        auto* const sub = static_cast<VorAssembly*>(root->child(i));
        ASSERT_TRUE(sub->loadAssembly((directory / "out" / (i ? "second.jt" : "first.jt")).c_str()));
        auto* const target = get<VorPMINote>(static_cast<VorPart*>(sub->child(0)));
        for (const int id : {7, 100 + i, 200 + i}) {
            target->setId(id);
            EXPECT_EQ(ends(), i ? std::vector({200, id}) : std::vector({id, 7}));
        }
    }
}

// Nobody asks for the path between the coming of its node and the new id.
TEST_F(ReferencesToPMI, FollowNewIdsInNodesThatTheyHaveWaitedFor) {
    using F = VorEntityFactory;
    const auto hasCadId = [](VorHierarchy& node) {
        node.setReferenceId(VorHierarchy::VorINST_REFID_CAD, "c7");
    };
    static constexpr const char* idInCommon = "under another name, with an identifier in common";
    struct {
        const char* how;
        std::function<VorPart*(VorAssembly& top)> come;
    } const cases[] = {
        {"under its name",
         [](VorAssembly& top) {
             VorPart* const bolt = F::createPart("bolt", 1, 0);
             top.addChild(bolt);
             return bolt;
         }},
        {"under another one",
         [](VorAssembly& top) {
             VorPart* const screw = F::createPart("screw", 1, 0);
             top.addChild(screw);
             screw->setName("bolt");
             return screw;
         }},
        {"at another place of a part",
         [](VorAssembly& top) {
             VorPart* const nut = static_cast<VorPart*>(top.child(0));
             VorInstance* const place = F::createInstance(nut, 0);
             place->setName("bolt");
             top.addChild(place);
             return nut;
         }},
        {idInCommon,
         [&](VorAssembly& top) {
             VorPart* const screw = F::createPart("screw", 1, 0);
             hasCadId(*screw);
             top.addChild(screw);
             return screw;
         }},
    };
    for (const auto& [how, come] : cases) {
        SCOPED_TRACE(how);
        const VorEntityPtr<VorAssembly> top = assembly("top", {part("nut")});
        VorEntityPtr<VorPart> gone = F::createPart("bolt", 1, 0);
        if (how == idInCommon) hasCadId(*gone);
        top->addChild(gone);
        const VorString path = pathOf({top, gone});
        top->removeChild(gone);
        gone.reset();
        auto* const note = add<VorPMINote>(top, "names it");
        note->addReference(7, 40, path, -1);
        auto* const target = add<VorPMINote>(come(*top), "target");
        ASSERT_EQ(target->getCadType(), 40);
        for (const int now : {7, 8, 9}) {
            target->setId(now);
            int id = 0, type = 0;
            VorString led;
            note->getReference(0, id, type, led);
            EXPECT_EQ(id, now);
        }
    }
}

// An heir may get new ids, also once others have been looked for by the old ones.
TEST_F(ReferencesToPMI, FollowNewIdsInWhatTookThePlaceOfTheirPart) {
    const VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt"), part("nut")});
    auto* const note = add<VorPMINote>(top, "names both");
    const auto annotated = [&](int i) {
        auto* const target = add<VorPMINote>(static_cast<VorPart*>(top->child(i)), "target");
        target->setId(7);
        return target;
    };
    for (int i = 0; i < 2; ++i)
        note->addReference(7, annotated(i)->getCadType(), pathOf({top, top->child(i)}), -1);
    int id = 0, type = 0;
    top->child(0)->getId(id);
    const VorEntityPtr<VorHierarchy> next = VorEntityFactory::createPart("bolt", 1, id);
    top->replaceChild(top->child(0), next);
    auto* const target = annotated(0);
    auto* const other = get<VorPMINote>(static_cast<VorPart*>(top->child(1)));
    for (const int now : {8, 9}) {
        if (now == 9) other->setId(now); // whom the old id means is asked
        target->setId(now);
        VorString path;
        note->getReference(0, id, type, path);
        EXPECT_EQ(id, now);
        top->removeChild(next);
        top->addChild(next);
    }
}

// Only the first file is read, and the place that the path leads through goes to another assembly.
TEST_F(ReferencesToPMI, FollowAPlaceOfAnAssemblyThatIsNotRead) {
    const auto bolt = part("bolt"), nut = part("nut");
    const auto inner = assembly("inner", {bolt}), sub = assembly("sub", {inner}),
               other = assembly("other", {nut});
    const VorEntityPtr<VorInstance> second = VorEntityFactory::createInstance(sub);
    const auto whole = assembly("top", {sub, second, other});
    const int target = add<VorPMINote>(bolt, "target")->getId();
    add<VorPMINote>(nut, "note")->addReference(target, 40, pathOf({whole, second, inner, bolt}), -1);
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(whole));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    auto* root = static_cast<VorAssembly*>(top.get());
    const VorEntityPtr<VorHierarchy> moved = root->child(1);
    root->removeChild(1);
    static_cast<VorAssembly*>(root->child(1))->addChild(moved);
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_ALL);
    top = read("out/top.jt");
    auto* const back = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top.get())->child(1))->child(0);
    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(get<VorPMINote>(static_cast<VorUnitHierarchy*>(back))->getReference(0, id, type, path));
    EXPECT_EQ(nameAt(static_cast<VorUnitHierarchy*>(back), id, type, path), "target");
}

// The file calls its root, a child and a note by names and ids that others have where it is loaded.
TEST_F(ReferencesToPMI, FollowWhatAFileGetsOtherNamesFor) {
    for (const auto format : {X::VorMONOLITHIC, X::VorPER_PART}) {
        exporter->setExportOption(format);
        {
            const auto bolt = part("bolt"), nut = part("nut");
            const auto library = assembly("library", {bolt, nut});
            const int ids[] = {add<VorPMINote>(bolt, "bolt's")->getId(),
                               add<VorPMINote>(library, "root's")->getId()};
            for (const auto& [id, path] :
                 {std::pair(ids[0], pathOf({library, bolt})), {ids[1], pathOf({library})}}) {
                auto* note = add<VorPMINote>(nut, "note");
                note->addReference(id, 40, path, -1);
                note->addLeader(), note->setLeaderReference(0, id, 40, path, Visible);
                add<VorPMISection>(nut, "section")->addCurveReference(id, 40, path, Visible);
            }
            ASSERT_TRUE(write(library, "library"));
        }
        const auto other = part("bolt");
        const auto sub = assembly("sub", {other});
        for (VorUnitHierarchy* node : std::initializer_list<VorUnitHierarchy*>{other, sub})
            add<VorPMINote>(node, "another");
        ASSERT_TRUE(sub->loadAssembly((directory / "library/library.jt").c_str()));
        VorEntityPtr<VorAssembly> top = assembly("top", {sub});
        for (int trip = 0; trip < 2; ++trip) {
            auto* const nut =
                static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(top->child(0))->child(2));
            for (int i = trip == 0 && format == X::VorPER_PART; i < 2; ++i) { // its bolt is yet to be read
                const std::string expected = i ? "root's" : "bolt's";
                VorPMIEntity *note = nullptr, *section = nullptr;
                ASSERT_TRUE(nut->getPMI(i, note, VorEntity::VorPMINOTE) &&
                            nut->getPMI(i, section, VorEntity::VorPMISECTION));
                int id = 0, type = 0;
                VorString path;
                EXPECT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, id, type, path));
                EXPECT_EQ(nameAt(nut, id, type, path), expected);
                EXPECT_TRUE(static_cast<VorPMINote*>(note)->getLeaderReference(0, id, type, path));
                EXPECT_EQ(nameAt(nut, id, type, path), expected);
                EXPECT_TRUE(static_cast<VorPMISection*>(section)->getCurveReference(0, id, type, path));
                EXPECT_EQ(nameAt(nut, id, type, path), expected);
            }
            top = travelled(std::move(top));
        }
    }
}

TEST_F(ReferencesToPMI, OfADeletedEntityLeadToNoneThatGetsItsNumber) {
    for (const bool travels : {false, true}) {
        VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt")});
        const auto bolt = [&] { return static_cast<VorUnitHierarchy*>(top->child(0)); };
        auto *near = add<VorPMINote>(bolt(), "near"), *far = add<VorPMINote>(top, "far");
        auto* target = add<VorPMIDatumTarget>(bolt(), "target");
        const int id = target->getId(), type = target->getCadType();
        for (VorPMINote* note : {near, far}) {
            const VorString path = note == far ? pathOf({bolt()}) : VorString();
            note->addReference(id, type, path, -1);
            note->addLeader(), note->setLeaderReference(0, id, type, path, Visible);
        }
        bolt()->deletePMI(target);
        if (travels) top = travelled(std::move(top));
        add<VorPMIDatumTarget>(bolt(), "newcomer")->setId(id);
        for (VorUnitHierarchy* node : {bolt(), static_cast<VorUnitHierarchy*>(top)}) {
            const auto* note = get<VorPMINote>(node);
            int found = 0, of = 0;
            VorString path;
            if (note->getReference(0, found, of, path)) { // else no file had it
                EXPECT_EQ(nameAt(node, found, of, path), "no entity");
            }
            EXPECT_TRUE(note->getLeaderReference(0, found, of, path));
            EXPECT_EQ(nameAt(node, found, of, path), "no entity");
        }
        auto* late = add<VorPMINote>(bolt(), "late"); // it means the newcomer
        late->addReference(id, type, {}, -1);
        int found = 0, of = 0;
        VorString path;
        late->getReference(0, found, of, path);
        EXPECT_EQ(nameAt(bolt(), found, of, path), "newcomer");
    }
}

TEST_F(ReferencesToPMI, OfADeletedEntityLeadToNoneThatAFileBringsWithItsNumber) {
    {
        const auto library = part("library");
        add<VorPMINote>(library, "newcomer");
        ASSERT_TRUE(write(library));
    }
    const auto bolt = part("bolt"), nut = part("nut");
    const auto top = assembly("top", {bolt, nut});
    auto *target = add<VorPMINote>(bolt, "target"), *note = add<VorPMINote>(nut, "note");
    note->addReference(target->getId(), 40, pathOf({top, bolt}), -1);
    bolt->deletePMI(target);
    ASSERT_TRUE(bolt->loadPart((directory / "out/library.jt").c_str()));
    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(note->getReference(0, id, type, path));
    EXPECT_EQ(nameAt(nut, id, type, path), "no entity");
}

TEST_F(ReferencesToPMI, OfASetLetGoWhatLeavesItsAssembly) {
    const auto bolt = part("bolt");
    const auto top = assembly("top", {bolt});
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(top, "planes");
    const VorEntityPtr<VorPMIEntity> moved = add<VorPMIReferencePlane>(top, "moved"),
                                     deleted = add<VorPMIReferencePlane>(top, "deleted");
    for (const auto& plane : {moved, deleted}) ASSERT_TRUE(set->add(plane));
    EXPECT_TRUE(bolt->addPMI(moved) && top->deletePMI(deleted));
    EXPECT_EQ(set->numMembers(), 0);
}

} // namespace
