/*
 * Writes models split over several files, reads only some of them, and changes or exports the half
 * model while the rest waits. What counts is that a reference still ends where it did, which is
 * checked node by node through wayOf() or by the mark of the node that is reached. The export
 * option decides which nodes get a file of their own, so it has to be set before the model is
 * written. The import option then switches between the first file alone and all of them. The last
 * two tests run tables of edits through the same round of build, write, half read, edit, write and
 * full read.
 */
#include "References.h"
#include "content/Motion.h"

#include <functional>

// Some of the files that references lead into, or stand in, are yet to be read.

namespace {

using models::assembly;
using models::part;
using models::placed;

class ReferencesInHalfModels : public References {
  protected:
    /// The model of which only the first file was read before an export asked for the rest
    VorEntityPtr<VorHierarchy> readInTurn() {
        // Needs out/top.jt to be written before. The first file is read alone, then the option is
        // widened so that the export can fetch the others into one file, whole/top.jt. Both
        // options stay changed afterwards.
        importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
        const VorEntityPtr<VorHierarchy> half = read("out/top.jt");
        importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
        exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
        EXPECT_TRUE(write(half, "whole"));
        return read("whole/top.jt");
    }
};

TEST_F(ReferencesInHalfModels, KeepThePlaceThatTheyNameWhenFilesOnTheirWayAreReadInTurn) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto screw = part("screw");
        const auto inner = assembly("inner", {screw}), box = assembly("box", {inner});
        const auto other = placed(box, 1, 0, 0);
        const auto top = assembly("top", {box, other});
        // The second place holds the same box, so inner and screw are the same nodes on both ways.
        // Only the second step tells that the note means the place at child 1 and not the one at
        // child 0.
        refer(box, {top, other, inner, screw}, 1);
        EXPECT_TRUE(write(top));
    }
    const VorEntityPtr<VorHierarchy> now = readInTurn();
    auto* top = static_cast<VorAssembly*>(now.get());
    auto* box = static_cast<VorAssembly*>(top->child(0));
    auto* inner = static_cast<VorAssembly*>(box->child(0));
    EXPECT_EQ(wayOf(box), (Way{top, top->child(1), inner, inner->child(0)}));
}

// Which place of the box comes first depends on the files that were read.
TEST_F(ReferencesInHalfModels, StayInTheirAssemblyInHalfAModel) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto screw = part("screw");
        const auto inner = assembly("inner", {screw}), box = assembly("box", {inner}),
                   hall = assembly("hall", {box});
        const auto top = assembly("top", {hall, placed(box, 1, 0, 0), placed(inner, 2, 0, 0)});
        // The note stands in the screw and leads to inner, the assembly around it. As inner has
        // places below hall, below the second box and at the top, a way through another of them
        // would leave the screw's own assembly. So the way expected below is inner alone.
        refer(screw, {top, hall, box, inner}, 1);
        EXPECT_TRUE(write(top));
    }
    const VorEntityPtr<VorHierarchy> now = readInTurn();
    VorHierarchy* inner = now;
    for (int level = 0; level < 3; ++level) inner = static_cast<VorAssembly*>(inner)->child(0);
    EXPECT_EQ(wayOf(static_cast<VorPart*>(static_cast<VorAssembly*>(inner)->child(0))), Way{inner});
}

TEST_F(ReferencesInHalfModels, FollowANoteThatMovesBeforeTheirFileIsRead) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto hub = part("hub");
        const auto axle = assembly("axle", {hub}), car = assembly("car", {axle, part("frame")});
        refer(car, {axle, hub}, 1);
        ASSERT_TRUE(write(car));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    // The new variable hides the method read() even in its own initialiser, so this-> is needed.
    const VorEntityPtr<VorHierarchy> read = this->read("out/car.jt");
    EXPECT_EQ(messages.find("PMI association"), messages.npos) << messages;
    auto* const car = static_cast<VorAssembly*>(read.get());
    auto* const axle = static_cast<VorAssembly*>(car->child(0));
    auto* const frame = static_cast<VorPart*>(car->child(1));
    VorPMIEntity* note = nullptr;
    ASSERT_TRUE(car->getPMI(0, note, VorEntity::VorPMINOTE) && frame->addPMI(note));
    // The axle is read only after the note has come to the frame, so the path has to be kept until
    // then and must follow the new name as well. From the car it was axle, hub; the frame is not
    // above the axle, so there it begins at the car.
    ASSERT_TRUE(axle->loadAssembly((directory / "out/axle.jt").c_str()));
    axle->child(0)->setName("nave");
    EXPECT_EQ(wayOf(frame), (Way{car, axle, axle->child(0)}));
}

// The old node gives way to the id that a host sets, together with references that nobody has read so far.
TEST_F(References, StayWithANodeThatGivesWayBeforeTheyAreRead) {
    const auto bolt = marked(part("bolt"), "old"), user = part("user");
    const auto built = assembly("top", {user, bolt});
    refer(built, {bolt}, 1);
    refer(user, {built, bolt}, 2);
    ASSERT_TRUE(write(built, "original"));
    // Four ways for a newcomer to become a bolt with the id of the old one: added with it, given
    // it later, renamed to bolt, or put in place of a nut. Each leaves the newcomer as child 2 and
    // the old bolt as child 1.
    const std::function<void(VorAssembly&, int)> takeTheId[] = {
        [&](VorAssembly& top, int id) { top.addChild(VorEntityFactory::createPart("bolt", 0, id)); },
        [&](VorAssembly& top, int id) {
            top.addChild(part("bolt"));
            top.child(2)->setId(id);
        },
        [&](VorAssembly& top, int id) {
            top.addChild(VorEntityFactory::createPart("nut", 0, id));
            top.child(2)->setName("bolt");
        },
        [&](VorAssembly& top, int id) {
            top.addChild(part("nut"));
            top.replaceChild(top.child(2), VorEntityFactory::createPart("bolt", 0, id));
        },
    };
    // The model is half read in two ways, by its first file alone or with late loading. Each round
    // starts again from the folder original, which stays as it was because the results go to out.
    for (const bool isFirstFileAlone : {false, true})
        for (const auto& take : takeTheId) {
            importer->setLateLoadOption(isFirstFileAlone ? I::VorLATE_LOAD_OFF : I::VorLATE_LOAD_ON);
            importer->setFileImportOption(isFirstFileAlone ? I::VorLOAD_FIRST : I::VorLOAD_ALL);
            const VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("original/top.jt").get());
            int id = 0;
            top->child(1)->getId(id);
            take(*top, id);
            ASSERT_TRUE(write(top));
            importer->setFileImportOption(I::VorLOAD_ALL);
            const VorEntityPtr<VorAssembly> back = static_cast<VorAssembly*>(read("out/top.jt").get());
            EXPECT_EQ(back->numChildren(), 3);
            // Note 1 stands in top and note 2 in the user, child 0. Both have to follow the old
            // bolt, though the newcomer now has the name and id that they were written with.
            EXPECT_EQ(found(back)[1], "old");
            EXPECT_EQ(found(static_cast<VorUnitHierarchy*>(back->child(0)))[2], "old");
        }
}

// Files that may name the nut are read before it is renamed. All its siblings get ids then.
TEST_F(References, LeadToNoNewcomerWhenAnotherNodeIsRenamed) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto nut = part("nut"), user = part("user");
        const auto box = assembly("box", {nut}), top = assembly("top", {box, assembly("other", {user})});
        refer(user, {top, box, nut}, 1);
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    auto& box = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*top).child(0));
    box.addChild(part("nut"));
    int id = 0, next = 0;
    box.child(0)->getId(id);
    box.child(0)->setName("screw");
    box.child(1)->getId(next);
    // The newcomer is now the only nut in the box. With the old id it would be just what an unread
    // file calls the target, so it must have another. Both variables start at 0, so the check also
    // fails if neither is set.
    EXPECT_NE(next, id);
}

// Its own file calls it by the id that it had there.
TEST_F(References, HoldWithinAnAssemblyThatGivesWayBeforeItIsRead) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const char* mark : {"first", "second"}) {
        const auto user = part("user"), nut = marked(part("nut"), mark);
        // Both assemblies are called sub and hold a user and a nut, so a path followed in the
        // wrong one would still end at a nut; only the mark tells.
        const auto sub = assembly("sub", {user, nut});
        refer(user, {sub, nut}, 1);
        top->addChild(sub);
    }
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    top = static_cast<VorAssembly*>(read("out/top.jt").get());
    int id = 0;
    top->child(1)->getId(id);
    // The first sub takes the id of the second, which has to give way. Its file was written under
    // the old id, and the note in there must not end in the first sub for that.
    EXPECT_TRUE(top->child(0)->setId(id));
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_ALL);
    top = static_cast<VorAssembly*>(read("out/top.jt").get());
    for (const int i : {0, 1}) {
        auto* const sub = static_cast<VorAssembly*>(top->child(i));
        EXPECT_EQ(found(static_cast<VorUnitHierarchy*>(sub->child(0)))[1], i ? "second" : "first");
    }
}

// Only the first file is read at first. A part that it holds, or that a change has read, refers to a node in
// one that waits.
TEST_F(References, HoldWhileFilesThatTheyLeadThroughAreNotRead) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // copies need the date to be one part again
    using Model = VorEntityPtr<VorAssembly>;
    const auto childOf = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    const auto move = [](VorHierarchy* node, VorHierarchy* to) {
        // Held, since no assembly owns the node between the removal and the addition.
        const VorEntityPtr<VorHierarchy> held = node;
        static_cast<VorAssembly*>(node->parent())->removeChild(node);
        static_cast<VorAssembly*>(to)->addChild(held);
    };
    const auto note = [](VorUnitHierarchy* owner, const Way& way) {
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, owner))
            ->addReference(1, 49, pathOf(way), -1);
    };
    // Every build puts one note into the nut and the mark "target" on one node; every edit gets a
    // model of which only the first file was read. The format belongs to the case, as it decides
    // what waits.
    const struct {
        const char* what;
        X::Options format;
        std::function<Model()> build;
        std::function<void(VorAssembly& top)> edit;
    } cases[] = {
        {"the path begins at an assembly that holds the part only in another file", X::VorQX_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("sub"), "target");
             // The target is a part with the name of the assembly beside it. The edit then changes
             // the id of outer, through which the path goes.
             const auto outer = assembly("outer", {assembly("sub", {nut}), target});
             const auto top = assembly("top", {outer, placed(nut, 1, 0, 0)});
             note(nut, {top, outer, target});
             return top;
         },
         [](VorAssembly& top) { top.child(0)->setId(51); }},
        {"it begins at one that has the identifier of another node", X::VorQX_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto inner = assembly("inner", {nut}), sub = assembly("sub", {target, inner});
             const auto top = assembly("top", {assembly("outer", {sub}), placed(inner, 1, 0, 0)});
             // The nut and sub share one clone id, so a search by that id alone could end at
             // either. The edit does nothing: reading half the model and writing it again is the
             // whole case.
             for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{nut, sub})
                 node->setReferenceId(VorHierarchy::VorINST_CLONE_PDM, "1");
             note(nut, {top, top->child(0), sub, target});
             return top;
         },
         [](VorAssembly&) {}},
        {"the part leaves the assembly at which it begins", X::VorFULL_SHATTER,
         [&] {
             const auto nut = part("nut"), bolt = part("bolt");
             const auto target = marked(placed(bolt, 1, 0, 0), "target");
             const auto inner = assembly("inner", {target}), sub = assembly("sub", {nut}),
                        outer = assembly("outer", {bolt, inner, sub});
             const auto top = assembly("top", {outer});
             note(nut, {top, outer, inner, target});
             return top;
         },
         [&](VorAssembly& top) {
             // Child 2 of outer is sub, which moves to the top and takes the nut along, while the
             // target stays in inner below the renamed assembly.
             top.child(0)->setName("frame");
             move(childOf(top.child(0), 2), &top);
         }},
        {"it leads over an assembly that waits, and back into one that was read", X::VorFULL_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto sub = assembly("sub", {nut, target}),
                        inner = assembly("inner", {placed(sub, 1, 0, 0)}), outer = assembly("outer", {inner});
             const auto top = assembly("top", {outer, sub});
             // The way goes through outer to the other place of sub, whose target is the very part
             // that stands beside the nut.
             note(nut, {top, outer, inner, inner->child(0), target});
             return top;
         },
         [&](VorAssembly& top) {
             // Child 1 of top is sub, and its child 1 is the target. Once that part has moved to
             // the top, the way through outer no longer leads to it.
             top.child(1)->setName("frame");
             move(childOf(top.child(1), 1), &top);
         }},
        {"a sibling gets the identifier that tells the target", X::VorPER_PART,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             // After the edit the pin has the CAD id "1" too, so a path that went by this id alone
             // would fit both siblings.
             target->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "1");
             const auto top = assembly("top", {part("pin"), target, nut});
             note(nut, {top, target});
             return top;
         },
         [](VorAssembly& top) { top.child(0)->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "1"); }},
        {"it begins at an assembly that gets another identifier before it is read", X::VorFULL_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto sub = assembly("sub", {assembly("inner", {nut}), target});
             sub->setReferenceId(VorHierarchy::VorINST_REFID_PDM, "1");
             const auto top = assembly("top", {sub});
             note(nut, {top, sub, target});
             return top;
         },
         [](VorAssembly& top) { top.child(0)->setReferenceId(VorHierarchy::VorINST_REFID_PDM, "2"); }},
        {"the part goes, and has another place in an assembly that waits", X::VorQX_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto sub = assembly("sub", {nut, target});
             const auto top = assembly("top", {assembly("outer", {placed(nut, 1, 0, 0)}), sub});
             note(nut, {top, sub, target});
             return top;
         },
         [&](VorAssembly& top) {
             // The pin is added behind the others, so index 0 is still the nut. After its removal
             // the nut has just its place in outer, and the note has to reach the target from
             // there.
             auto& sub = static_cast<VorAssembly&>(*top.child(1));
             sub.addChild(part("pin"));
             sub.removeChild(0);
         }},
        {"the assembly of the part has another place in one that waits, and the target moves there",
         X::VorFULL_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto inner = assembly("inner", {nut}), sub = assembly("sub", {inner, target});
             const auto top = assembly("top", {sub, assembly("outer", {placed(inner, 1, 0, 0)})});
             note(nut, {top, sub, target});
             return top;
         },
         [&](VorAssembly& top) {
             static_cast<VorAssembly*>(top.child(0))->addChild(part("pin"));
             // Both arguments are evaluated before the move starts: child 1 is still outer here,
             // though it becomes child 0 as soon as sub is removed.
             move(top.child(0), top.child(1));
         }},
    };
    for (const auto& [what, format, build, edit] : cases)
        for (const char* to : {"out", "next"}) {
            SCOPED_TRACE(std::string(what) + ", " + to);
            exporter->setExportOption(format);
            // Files of the round before could otherwise stand in for ones that were not written.
            // With "out" the half model is written over the files that still wait, with "next"
            // beside them.
            for (const char* below : {"out", "next"}) fs::remove_all(directory / below);
            ASSERT_TRUE(write(build()));
            importer->setFileImportOption(I::VorLOAD_FIRST);
            VorEntityPtr<VorHierarchy> top = read("out/top.jt");
            edit(static_cast<VorAssembly&>(*top));
            ASSERT_TRUE(write(top, to));
            importer->setFileImportOption(I::VorLOAD_ALL);
            top = read(std::string(to) + "/top.jt");
            int owners = 0;
            for (std::vector<VorHierarchy*> open{top}; !open.empty();) {
                auto* const node = dynamic_cast<VorUnitHierarchy*>(open.back());
                open.pop_back();
                if (auto* const inner = dynamic_cast<VorAssembly*>(node))
                    for (int i = 0; i < inner->numChildren(); ++i) open.push_back(inner->child(i));
                VorPMIEntity* note = nullptr;
                if (!node || !node->getPMI(0, note, VorEntity::VorPMINOTE)) continue;
                int id = 0, type = 0;
                VorString path;
                EXPECT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, id, type, path));
                EXPECT_EQ(markAt(node, path), "target") << path;
                ++owners;
            }
            // None would mean that the note was lost, two that a part with two places came back as
            // copies.
            EXPECT_EQ(owners, 1);
        }
}

// A translator may give all its parts one name and id. Then only their own files say which one a path means.
TEST_F(References, TellSiblingsWhoseFilesWereNotRead) {
    using X = VorCADExporter;
    using I = VorCADImporter;
    const std::pair<const char*, std::function<void(VorAssembly & top, VorAssembly & box)>> edits[] = {
        {"none", [](auto&, auto&) {}},
        {"rename one", [](auto&, VorAssembly& box) { box.child(1)->setName("screw"); }},
        {"move one",
         [](VorAssembly& top, VorAssembly& box) {
             const VorEntityPtr<VorHierarchy> nut = box.child(1);
             box.removeChild(nut);
             top.addChild(nut);
         }},
        {"move all",
         [](VorAssembly& top, VorAssembly& box) {
             // The parameter is a plain reference, so this pointer has to keep the assembly alive
             // after top has removed it and until hall holds it.
             const VorEntityPtr<VorHierarchy> held = &box;
             top.removeChild(&box);
             const auto hall = assembly("hall", {&box});
             top.addChild(hall);
         }},
    };
    for (const auto& [what, edit] : edits)
        for (const bool areMissing : {false, true}) {
            // Renaming or moving one works on a nut itself, whose file is away then; the other two
            // edits leave the nuts in their box.
            if (areMissing && what != std::string("none") && what != std::string("move all")) continue;
            SCOPED_TRACE(what + std::string(areMissing ? ", while the files are missing" : ""));
            // The same numbers and file names are used in each round, so nothing of the last one
            // may remain.
            expected.clear();
            fs::remove_all(directory / "out");
            exporter->setExportOption(X::VorPER_PART);
            {
                const auto box = assembly("box", {}), user = assembly("user", {part("pin")}),
                           top = assembly("top", {box, user});
                for (const char* mark : {"x", "y", "z"}) {
                    const auto nut = VorEntityPtr<VorPart>(VorEntityFactory::createPart("nut", 1, 0));
                    nut->addPolyShape(models::square(), 0);
                    nut->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, mark);
                    box->addChild(marked(nut, mark));
                }
                for (const int i : {0, 1, 2}) refer(top, {box, box->child(i)}, i);
                // Numbers 0 to 2 lead to the same nuts as in top, so one expected map serves for
                // both owners.
                for (const int i : {0, 1, 2}) refer(user, {top, box, box->child(i)}, i);
                ASSERT_TRUE(write(top));
            }
            const auto moveNuts = [&](const fs::path& from, const fs::path& to) {
                fs::create_directories(to);
                for (const auto& file : fs::directory_iterator(from))
                    if (file.path().filename().string().starts_with("nut"))
                        fs::rename(file.path(), to / file.path().filename());
            };
            const fs::path place = directory / "out/top", away = directory / "away";
            if (areMissing) moveNuts(place, away);
            // With the nuts away, even LOAD_ALL cannot read them, and the export has to do
            // without; with LOAD_FIRST their files are in place but wait.
            importer->setFileImportOption(areMissing ? I::VorLOAD_ALL : I::VorLOAD_FIRST);
            {
                const auto top = read("out/top.jt");
                auto& root = static_cast<VorAssembly&>(*top);
                edit(root, static_cast<VorAssembly&>(*root.child(0)));
                EXPECT_TRUE(write(top)) << messages;
            }
            // The files return after the write and before the last read, which needs them to tell
            // the nuts apart.
            if (areMissing) moveNuts(away, place);
            importer->setFileImportOption(I::VorLOAD_ALL);
            const auto top = read("out/top.jt");
            auto& root = static_cast<VorAssembly&>(*top);
            EXPECT_EQ(found(&root), expected);
            // The place of user depends on the edit: a nut may follow it, or hall once the box has
            // left index 0. So it is sought by name from the end, and as the loop has no lower
            // bound, the model must hold a user.
            VorHierarchy* user = nullptr;
            for (int i = root.numChildren(); !user || !(user->name() == VorString("user"));)
                user = root.child(--i);
            EXPECT_EQ(found(static_cast<VorAssembly*>(user)), expected);
        }
}

} // namespace
