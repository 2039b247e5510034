/*
 * Checks that references to PMI and nodes reach the same target after a tree was edited, written
 * and read, and that a write reports those that lead to no PMI. The tests build small trees, let
 * notes, leaders, sections or default views point at a target with a telling name or mark, and
 * look up what lies at the end of the path they get back. Many edits happen while the files with
 * the references are still unread, by late loading or by loading the first file alone, so what
 * these files say is out of date by then. The order of reading, editing and asking is therefore
 * part of each test.
 */
#include "References.h"
#include "content/Brep.h"

#include <functional>

// PMI refers to other PMI, in its own node or in another one.

namespace {

using models::assembly;
using models::part;
using models::placed;

// Of the seven references, the 5 in the bolt finds the target, and the face in the nut asks for no
// PMI. The other five miss: 8, 7, 8 and the leader's 9 in the bolt, and 3 in the nut.
TEST_F(ReferencesToPMI, ByIdsThatNoPMIHasAreOneFault) {
    const auto bolt = part("bolt"), nut = part("nut");
    const VorEntityPtr<VorAssembly> top = assembly("top", {bolt, nut});
    add<VorPMINote>(bolt, "target")->setId(5);
    auto* const note = add<VorPMINote>(top, "note");
    for (const int id : {5, 8, 7, 8}) note->addReference(id, 40, pathOf({bolt}), -1);
    note->addReference(3, 40, pathOf({nut}), -1);
    note->addReference(7, 49, pathOf({nut}), -1); // a face
    note->addLeader(), note->setLeaderReference(0, 9, 40, pathOf({bolt}), Visible);
    EXPECT_TRUE(write(top));
    // All misses of one write are gathered into a single fault, and the write itself still
    // succeeds.
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT});
    // The ids of a node come sorted and without repeats: 8 was added twice and stands once, and
    // the leader's 9 joins those of the plain references.
    EXPECT_EQ(messages,
              "References lead to no PMI: 'bolt' has none with the ids 7, 8, 9; 'nut' has none with "
              "the id 3.\n");
}

// What else the import has left out makes no difference.
TEST_F(ReferencesToPMI, AreMissedInAPartWithGeometry) {
    const auto bolt = part("bolt");
    content::addBrep(*bolt);
    auto* const target = add<VorPMINote>(bolt, "target");
    // The empty path means the note's own node, so the reference stays within the bolt.
    add<VorPMINote>(bolt, "note")->addReference(target->getId(), target->getCadType(), "", -1);
    ASSERT_TRUE(write(bolt));
    // A new importer takes the place of the fixture's, so no option set on that one applies to
    // this read.
    importer = VorEntityFactory::createCADImporter();
    const auto back = read("out/bolt.jt");
    VorPMIEntity* gone = nullptr;
    // The target was added first and so has index 0. Deleting it leaves the note behind with a
    // reference to an id that is gone.
    ASSERT_TRUE(static_cast<VorPart&>(*back).getPMI(0, gone, VorEntity::VorPMINOTE));
    static_cast<VorPart&>(*back).deletePMI(gone);
    EXPECT_TRUE(write(back));
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT});
}

// Each from one node to PMI of another that doesn't lie below it
TEST_F(ReferencesToPMI, FollowANodeFromBesideIt) {
    const auto bolt = part("bolt"), nut = part("nut");
    const auto sub = assembly("sub", {part("screw")});
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt, nut, sub});
    auto* view = add<VorPMIModelView>(bolt, "view");
    const int type = view->getCadType();
    VorPMIReference way;
    // The same end is needed as an object too, for the leader and the default view, while the
    // plain reference below takes id, type and path one by one.
    quill::pmi::End(view->getId(), type, quill::core(pathOf({top, bolt}))).copyTo(way);
    // Looks into top anew at each call. That matters below, where top is replaced after each trip
    // and pointers into the former tree would be stale.
    const auto unit = [&](int child) { return static_cast<VorUnitHierarchy*>(top->child(child)); };
    for (const int beside : {1, 2}) {
        auto* note = add<VorPMINote>(unit(beside), "note");
        note->addReference(view->getId(), type, pathOf({top, bolt}), -1);
        note->addLeader(), note->setLeaderReference(0, way, Visible);
        unit(beside)->setDefaultModelView(way);
    }
    // Puts together six names, three for each of the two nodes: from the note's reference, its
    // leader and the default view. A reference that can't be had gives "-", so a failure also
    // shows its place in the string.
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
        // On the middle trip the bolt takes the name of the screw, and top and sub exchange
        // theirs. A path that was followed by old names would then end at the wrong node or
        // nowhere. The last trip turns the names back.
        unit(0)->setName(trip == 1 ? "screw" : "bolt");
        top->setName(trip == 1 ? "sub" : "top");
        unit(2)->setName(trip == 1 ? "top" : "sub");
        // Asked once before the trip, when only the names have changed, and once after it, so a
        // failure tells which of the two broke the way.
        EXPECT_EQ(leads(), "viewviewviewviewviewview") << trip;
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(leads(), "viewviewviewviewviewview") << trip;
    }
}

// One copy of a library assembly in another, and a part of it placed elsewhere, too
TEST_F(ReferencesToPMI, StayWithinTheirCopyOfAnAssembly) {
    {
        // In the library the bolt's note and default view lead to the nut beside it, by a path
        // that starts at their common assembly.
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
    // Reading the file twice gives two trees with the same names and ids. Only the marks set below
    // tell their nuts apart.
    const VorEntityPtr<VorHierarchy> outer = read("library/joint.jt"), inner = read("library/joint.jt");
    for (VorHierarchy* joint : {outer, inner})
        marked(child(joint, 1), joint == outer ? "outer nut" : "inner nut");
    // The inner joint becomes child 2 of the outer one, behind bolt and nut, which is where the
    // loop looks for it.
    static_cast<VorAssembly&>(*outer).addChild(inner);
    VorEntityPtr<VorAssembly> top = assembly(
        "top",
        {assembly("places", {placed(static_cast<VorUnitHierarchy*>(child(outer, 0)), 1, 0, 0)}), outer});
    for (int trip = 0; trip < 3; ++trip) {
        for (const bool isInner : {false, true}) {
            VorHierarchy* joint = isInner ? child(child(top, 1), 2) : child(top, 1);
            VorHierarchy* node = child(joint, 0);
            // The outer bolt has a second place under "places", so the child found here may be an
            // instance. The PMI is asked of the part behind it.
            if (auto* place = dynamic_cast<VorInstance*>(node)) node = place->original();
            auto* bolt = static_cast<VorUnitHierarchy*>(node);
            const std::string expected = isInner ? "inner nut" : "outer nut";
            int id = 0, type = 0;
            VorString path;
            get<VorPMINote>(bolt)->getReference(0, id, type, path);
            EXPECT_EQ(markAt(bolt, path), expected) << trip;
            VorPMIReference first;
            // The default view must stay in its copy just as the note does, though it takes the
            // other way of storing a path.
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
        // The joint stands in two places, under side and directly under top, and the notes in its
        // inner assembly name the place under side.
        const auto bolt = part("bolt");
        const auto inner = assembly("inner", {part("nut")});
        const auto joint = assembly("joint", {bolt, inner});
        const auto plate = part("plate");
        const auto side = assembly("side", {joint, plate});
        const auto top = assembly("top", {side, placed(joint, 1, 0, 0)});
        // Note 0 leads up to the joint that holds it, note 1 to the bolt in that joint. The check
        // below relies on this order.
        for (const Way& way : {Way{top, side, joint}, Way{top, side, joint, bolt}})
            add<VorPMINote>(inner, "note")->addReference(7, 49, pathOf(way), -1);
        ASSERT_TRUE(write(top));
    }
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    auto* const side = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top.get())->child(0));
    // Place 0 is the joint under side, place 1 the one directly under top.
    for (int place = 0; place < 2; ++place) {
        auto* const joint = static_cast<VorAssembly*>(place ? static_cast<VorAssembly*>(top.get())->child(1)
                                                            : side->child(0));
        auto* const inner = static_cast<VorUnitHierarchy*>(joint->child(1));
        for (int i = 0; i < 2; ++i) {
            VorPMIEntity* note = nullptr;
            ASSERT_TRUE(inner->getPMI(i, note, VorEntity::VorPMINOTE));
            VorPMIReference way;
            int reason = 0, origin = 0;
            VorHierarchy* node = nullptr;
            EXPECT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, way, reason, origin));
            EXPECT_TRUE(way.getLastLinkNode(node));
            // In place 1 the stored path still says top, side, joint, but the note must end at the
            // joint it lies in itself, which is child 1 of top.
            EXPECT_EQ(node, i == 0 ? joint : joint->child(0)) << place;
        }
    }
}

// What refers to it was not read before, and knows the names of the file alone.
TEST_F(ReferencesToPMI, FollowANodeFromBesideItWithLateLoading) {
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
    // The edits are never written, so both passes start from the same file.
    for (const bool moves : {false, true}) {
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        auto* top = static_cast<VorAssembly*>(root.get());
        const VorEntityPtr<VorHierarchy> bolt = top->child(0);
        // Nut and sub are fetched before the bolt is removed, as that moves them down from 1 and 2
        // to 0 and 1.
        auto* nut = static_cast<VorUnitHierarchy*>(top->child(1));
        auto* sub = static_cast<VorAssembly*>(top->child(2));
        if (moves)
            top->removeChild(0), sub->addChild(bolt);
        else
            bolt->setName("pin");
        int id = 0, type = 0;
        VorString path;
        // The note is asked for only after the edit. Asked earlier, it would be read while the
        // names still fit, and nothing would be tested.
        const auto* note = get<VorPMINote>(nut);
        EXPECT_TRUE(note->getReference(0, id, type, path));
        EXPECT_EQ(nameAt(nut, id, type, path), "target") << moves;
        EXPECT_TRUE(note->getLeaderReference(0, id, type, path));
        EXPECT_EQ(nameAt(nut, id, type, path), "target") << moves;
        VorProperty* mark = nullptr;
        EXPECT_FALSE(nut->getProp("PMI_LEADS_BESIDE", mark)); // which is the file's own
    }
}

// The bolt is identified by "old" in the file and by "new" in the tree when the note is first
// asked for, and the reference still has to find it.
TEST_F(ReferencesToPMI, FollowAnIdentifierThatChangesBeforeTheyAreRead) {
    exporter->setExportOption(X::VorJT_VERSION_105);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto bolt = part("bolt");
    bolt->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, "old");
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt});
    add<VorPMINote>(top, "note")
        ->addReference(add<VorPMINote>(bolt, "target")->getId(), 40, pathOf({bolt}), -1);
    top = travelled(std::move(top));
    // Must come before the note is touched, so that the stored path is read against an identifier
    // that has already changed.
    top->child(0)->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, "new");
    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(get<VorPMINote>(top)->getReference(0, id, type, path));
    EXPECT_EQ(nameAt(top, id, type, path), "target");
}

// Two notes know the tree as it was when their files were written: one beside the target, one further down.
TEST_F(ReferencesToPMI, FollowFromFilesThatWereNotRead) {
    // Puts another "bolt" with a note of its own into the tree. A reference that goes by the old
    // name alone would end at "newcomer" instead of "target".
    const auto addNewcomer = [](VorAssembly& to) {
        const VorEntityPtr<VorPart> newcomer = part("bolt");
        add<VorPMINote>(newcomer, "newcomer");
        to.addChild(newcomer);
    };
    // The local pointer keeps the node alive while it has no parent. Removing it shifts the later
    // children down by one, but the destination is a reference taken before that.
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
             // The detour over "other" keeps the two siblings from having the same name in
             // between.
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
             // The new assembly goes to the end as child 3, so sub is still child 2 when it moves.
             // Its note then lies one level deeper than its file knows.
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
    // The nut lies beside the target, the screw one level further down in sub. Each gets a plain
    // reference and a leader to the same target.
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
            // Set anew for each edit, since the check at the end of the last one switched to
            // loading everything. With the first file alone, the notes stay unread while the tree
            // changes.
            importer->setFileImportOption(I::VorLOAD_FIRST);
            const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
            edit(static_cast<VorAssembly&>(*top));
            // Files left from the edit before could otherwise stand in for some that this write
            // fails to make. "out" stays untouched, so every edit starts from the same files.
            fs::remove_all(directory / "next");
            ASSERT_TRUE(write(top, "next"));
            importer->setFileImportOption(I::VorLOAD_ALL);
            // One edit renames the root, and its file is then car.jt instead of top.jt.
            const auto now = read("next/" + describe::text(top->name()) + ".jt");
            int notes = 0;
            // The edits put the notes in different places, so the whole tree is searched, with a
            // stack of nodes still to visit.
            for (std::vector<VorHierarchy*> open{now}; !open.empty();) {
                auto* const node = static_cast<VorUnitHierarchy*>(open.back());
                open.pop_back();
                if (node->isOfType(VorEntity::VorASSEMBLY))
                    for (int i = 0; i < static_cast<VorAssembly*>(node)->numChildren(); ++i)
                        open.push_back(static_cast<VorAssembly*>(node)->child(i));
                const auto* note = node->numPMI(VorEntity::VorPMINOTE) ? get<VorPMINote>(node) : nullptr;
                int id = 0, type = 0;
                VorString path;
                // The target and the newcomer are notes without a leader and are passed over here.
                if (!note || !note->getLeaderReference(0, id, type, path)) continue;
                EXPECT_EQ(nameAt(node, id, type, path), "target") << node->name();
                EXPECT_TRUE(note->getReference(0, id, type, path));
                EXPECT_EQ(nameAt(node, id, type, path), "target") << node->name();
                ++notes;
            }
            // A note whose leader was lost would be passed over above like one that never had any,
            // so only this count reveals it.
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
    // Note 0 gets its leader from a list of nodes, note 1 from a path as text. Both name top,
    // outer and sub, which are not below the note.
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
    // Renamed after both leaders are set, so a path that kept the old name of outer would be out
    // of date when the tree is written.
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
    // The path from the nut runs through sub and inner to the pin, and with full shattering each
    // of them lies in a file of its own.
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
        // Taken before the nut is removed, which makes sub child 0 of the root.
        VorHierarchy* node = root->child(1);
        if (moves) {
            const VorEntityPtr<VorHierarchy> noted = root->child(0);
            root->removeChild(0);
            static_cast<VorAssembly*>(node)->addChild(noted);
        }
        // Goes down the path and renames each node on it: sub becomes "frame", inner "core" and
        // pin "stud". Afterwards none of the names below the root that the note was written with
        // is left.
        for (const char* name : {"frame", "core", "stud"}) {
            ASSERT_TRUE(node->setName(name));
            if (node->isOfType(VorEntity::VorASSEMBLY)) node = static_cast<VorAssembly*>(node)->child(0);
        }
        fs::remove_all(directory / "next");
        ASSERT_TRUE(write(top, "next"));
        importer->setFileImportOption(I::VorLOAD_ALL);
        top = read("next/top.jt");
        // The tree read before is gone with the assignment, so root has to be fetched from the new
        // one.
        root = static_cast<VorAssembly*>(top.get());
        // If the note moved, the nut is child 1 of the former sub, behind inner. Otherwise it is
        // still child 0 of the root.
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

// Only the first file is read, and the place that the path leads through goes to another assembly.
TEST_F(ReferencesToPMI, FollowAPlaceOfAnAssemblyThatIsNotRead) {
    const auto bolt = part("bolt"), nut = part("nut");
    const auto inner = assembly("inner", {bolt}), sub = assembly("sub", {inner}),
               other = assembly("other", {nut});
    // A second place of sub. The note's path leads through this one and not through sub itself, so
    // moving it away changes the path.
    const VorEntityPtr<VorInstance> second = VorEntityFactory::createInstance(sub);
    const auto whole = assembly("top", {sub, second, other});
    const int target = add<VorPMINote>(bolt, "target")->getId();
    add<VorPMINote>(nut, "note")->addReference(target, 40, pathOf({whole, second, inner, bolt}), -1);
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(whole));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    auto* root = static_cast<VorAssembly*>(top.get());
    // Keeps the instance alive until it is added to its new parent.
    const VorEntityPtr<VorHierarchy> moved = root->child(1);
    root->removeChild(1);
    // With the instance removed, other has moved from index 2 to 1. It holds the nut, so the place
    // now lies in the same assembly as the note that leads through it.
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

// The file calls its root and a child by names and ids that others have where it is loaded.
TEST_F(ReferencesToPMI, FollowWhatAFileGetsOtherNamesFor) {
    // Both formats matter: with one file the bolt comes along with the library, with a file for
    // each part it is read later.
    for (const auto format : {X::VorMONOLITHIC, X::VorPER_PART}) {
        exporter->setExportOption(format);
        {
            const auto bolt = part("bolt"), nut = part("nut");
            const auto library = assembly("library", {bolt, nut});
            const int ids[] = {add<VorPMINote>(bolt, "bolt's")->getId(),
                               add<VorPMINote>(library, "root's")->getId()};
            // Entry 0 leads to the bolt's note, entry 1 to that of the library's root. The nut
            // gets a note and a section for each, so the same index finds both kinds below.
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
        // The bolt and the assembly that are there already have notes called "another", so a
        // reference that ends at one of them gives itself away by the name.
        for (VorUnitHierarchy* node : std::initializer_list<VorUnitHierarchy*>{other, sub})
            add<VorPMINote>(node, "another")->setId(9);
        // The assembly takes the place of the library's root. It already has a bolt as child 0, so
        // the loaded bolt becomes child 1 and the nut child 2.
        ASSERT_TRUE(sub->loadAssembly((directory / "library/library.jt").c_str()));
        VorEntityPtr<VorAssembly> top = assembly("top", {sub});
        for (int trip = 0; trip < 2; ++trip) {
            auto* const nut =
                static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(top->child(0))->child(2));
            // The condition counts as 1 when true: with a file for each part, the first trip
            // starts at "root's". In the other cases i starts at 0 and both targets are checked.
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

// Both planes leave the assembly that the set was made for, one by moving to the bolt and one by
// being deleted, and in either case the set has to drop it.
TEST_F(ReferencesToPMI, OfASetLetGoWhatLeavesItsAssembly) {
    const auto bolt = part("bolt");
    const auto top = assembly("top", {bolt});
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(top, "planes");
    // These pointers hold the planes for the whole test, whatever node they belong to.
    const VorEntityPtr<VorPMIEntity> moved = add<VorPMIReferencePlane>(top, "moved"),
                                     deleted = add<VorPMIReferencePlane>(top, "deleted");
    for (const auto& plane : {moved, deleted}) ASSERT_TRUE(set->add(plane));
    EXPECT_TRUE(bolt->addPMI(moved) && top->deletePMI(deleted));
    EXPECT_EQ(set->numMembers(), 0);
}

} // namespace
