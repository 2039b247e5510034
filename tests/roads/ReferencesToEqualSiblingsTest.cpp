/*
 * Builds boxes of nuts with equal names and ids and checks that notes, material overrides,
 * reference sets and motions still find the right nut, or none, after files were written, read and
 * edited. Reference identifiers are what tells the nuts apart, while marks let the tests see which
 * one was reached. Models go to the out directory and are read back whole, in part or with files
 * missing. A test that runs several rounds clears that directory after each, so that no round
 * finds files of the one before. The import option is shared as well and has to be back at loading
 * all before a result is read.
 */
#include "References.h"
#include "content/Motion.h"

#include <set>

// A host may give all its parts one name and id. Whatever else a file holds of them tells them apart; where
// there is nothing, a fault says so.

namespace {

using models::assembly;
using models::part;

// Adds helpers that edit, hide or reread single files of a saved model, and those for motions,
// which lie in files of their own beside it.
class ReferencesToEqualSiblings : public References {
  protected:
    using M = VorMotionManager;
    // An initializer list has no index operator, so loops that need the position as well go
    // through formats.begin()[i].
    static constexpr auto formats = {M::VorMotionFormat3, M::VorMotionFormat4};

    // Assemblies and parts have to be in separate files, as the tests change out/box.jt alone or
    // take the nut files away.
    ReferencesToEqualSiblings() { exporter->setExportOption(X::VorFULL_SHATTER); }

    // Name and numbers are the same for every nut. With a type given, the mark also becomes its
    // identifier, so nut("second", type) is known as "second" in the file; without one, no
    // identifier is set.
    VorEntityPtr<VorPart> nut(const char* mark,
                              VorHierarchy::VorRefIdType type = VorHierarchy::VorREFID_UNKNOWN) {
        const VorEntityPtr<VorPart> nut = marked(VorEntityFactory::createPart("nut", 1, 0), mark);
        nut->addPolyShape(models::square(), 0);
        if (type != VorHierarchy::VorREFID_UNKNOWN) nut->setReferenceId(type, mark);
        return nut;
    }
    /// By the path of a note
    std::string foundIn(const std::string& file) {
        const VorEntityPtr<VorHierarchy> top = read(file);
        const Way way = wayOf(static_cast<VorAssembly*>(top.get()));
        // An empty way means that the note led to no node; that is kept apart from a node with the
        // wrong mark.
        return way.empty() ? "none" : markOf(way.back());
    }
    // Reads one file, lets the edit change the assembly and writes it back. A failed write ends
    // only this method, not the test that called it.
    void change(const std::string& file, const std::function<void(VorAssembly&)>& edit) {
        const VorEntityPtr<VorHierarchy> assembly = read(file);
        edit(static_cast<VorAssembly&>(*assembly));
        ASSERT_TRUE(write(assembly));
    }

    VorMotionGroup* readMotions(VorHierarchy* top, M::MotionFormat format) {
        VorUnits units;
        // The file is named after the number of its format, the same name under which the tests
        // export it.
        return motions.importMotionGroup(top, (directory / "out" / (std::to_string(format) + ".lkm")).c_str(),
                                         units);
    }
    /// Where the first motion leads
    VorHierarchy* movedIn(VorHierarchy* top, M::MotionFormat format) {
        const VorMotionGroup* const group = readMotions(top, format);
        VorMotion* motion = nullptr;
        VorHierarchy* last = nullptr;
        if (group && group->getMotion(0, motion)) motion->getOccurrencePath().getLastLinkNode(last);
        return last;
    }

    enum Files { whole, firstAlone, partsMissing };
    /// The model and its motions, as far as they are read
    void saveUnchanged(Files files) {
        // Reads and writes the model without an edit, to see whether passing through a partly read
        // state loses anything. Nothing in the directory may differ in meaning afterwards.
        const fs::path out = directory / "out", away = directory / "away";
        std::vector<std::string> names = fileNames();
        // Leaves just the files to hide: the nuts for partsMissing, and none in the two other
        // cases, so that the renaming loops then do nothing.
        std::erase_if(names,
                      [&](const auto& name) { return files != partsMissing || !name.starts_with("nut"); });
        fs::create_directory(away);
        for (const std::string& name : names) fs::rename(out / name, away / name);
        importer->setFileImportOption(files == firstAlone ? I::VorLOAD_FIRST : I::VorLOAD_ALL);
        {
            const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
            std::vector<VorMotionGroup*> groups;
            // Both motion files are read before anything is written, since the export below puts
            // its files in their place.
            for (const auto format : formats) groups.push_back(readMotions(top, format));
            EXPECT_TRUE(write(top)) << messages;
            for (std::size_t i = 0; i < groups.size(); ++i)
                EXPECT_TRUE(motions.exportMotionGroup(groups[i], out.c_str(), formats.begin()[i],
                                                      std::to_string(formats.begin()[i]).c_str()));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        // Renaming replaces a file that already has the name, so the first nut files return even
        // if the write above made others.
        for (const std::string& name : names) fs::rename(away / name, out / name);
    }

    M& motions = *VorEntityFactory::getMotionManager();
};

TEST_F(ReferencesToEqualSiblings, LeadRightByAnyIdentifier) {
    for (const auto type :
         {VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD, VorHierarchy::VorINST_CLONE_PDM,
          VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorITEM_REFID_CAD})
        for (const Files files : {whole, firstAlone, partsMissing}) {
            SCOPED_TRACE(std::to_string(type) + " " + std::to_string(files));
            {
                const auto box =
                               assembly("box", {nut("first", type), nut("second", type), nut("third", type)}),
                           top = assembly("top", {box});
                refer(top, {box, box->child(1)}, 1);
                for (const int i : {0, 1, 2}) // as the members of sets are
                    static_cast<VorPart*>(box->child(i))->setIsComponent(1);
                VorReferenceSet* const set =
                    VorEntityFactory::getReferenceSetManager()->createReferenceSet(box, "set");
                // Added in the order third, second, unlike that in the box, so the check at the
                // end also shows that the set keeps its own order.
                ASSERT_TRUE(set->add(box->child(2)) && set->add(box->child(1)));
                VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
                content::addMotion(*group, {box, box->child(1)}, {5});
                ASSERT_TRUE(write(top));
                // The identifiers tell all three nuts apart, so writing has no reason to report a
                // fault.
                EXPECT_EQ(codes, Codes{}) << messages;
                for (const auto format : formats)
                    EXPECT_TRUE(motions.exportMotionGroup(group, (directory / "out").c_str(), format,
                                                          std::to_string(format).c_str()));
            }
            // The second trip starts from files that the first one wrote, and so finds what gets
            // lost only on writing again.
            for (int trip = 0; trip < 2; ++trip) saveUnchanged(files);
            const VorEntityPtr<VorHierarchy> model = read("out/top.jt");
            EXPECT_EQ(codes, Codes{}) << messages;
            auto* const top = static_cast<VorAssembly*>(model.get());
            EXPECT_EQ(found(top), expected);
            const VorReferenceSet* const set = VorEntityFactory::getReferenceSetManager()->getReferenceSet(
                0, static_cast<VorAssembly*>(top->child(0)));
            ASSERT_TRUE(set && set->numMembers() == 2);
            EXPECT_EQ(markOf(static_cast<VorPart*>(set->member(0))), "third");
            EXPECT_EQ(markOf(static_cast<VorPart*>(set->member(1))), "second");
            for (const auto format : formats) EXPECT_EQ(markOf(movedIn(top, format)), "second") << format;
            fs::remove_all(directory / "out");
        }
}

// One identifier among two nuts is enough: the nut without any is told from the other by lacking
// it, so both references hold and no fault is reported.
TEST_F(ReferencesToEqualSiblings, LeadRightWhereOneHasAnIdentifier) {
    const auto box = assembly("box", {nut("first"), nut("second", VorHierarchy::VorITEM_REFID_PDM)});
    VorEntityPtr<VorAssembly> top = assembly("top", {box});
    for (const int child : {0, 1}) refer(top, {box, box->child(child)}, child);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{}) << messages;
    top = travelled(std::move(top));
    EXPECT_EQ(found(top), expected);
}

TEST_F(ReferencesToEqualSiblings, LeadNowhereOnceTheOneThatIsMeantHasLeft) {
    constexpr auto type = VorHierarchy::VorINST_REFID_CAD;
    // The nut at 1 is the second one, to which the note leads.
    const auto remove = [&] { change("out/box.jt", [](VorAssembly& box) { box.removeChild(1); }); };
    // The new box has the same identifier as the old, so it still counts as the box that is meant
    // and just the nut in it is missing.
    const auto buildAnew = [&] {
        const auto box = assembly("box", {nut("first", type)});
        box->setReferenceId(type, "box");
        ASSERT_TRUE(write(box));
    };
    // The first entry fixes the element type of the list and the second is converted to it; two
    // bare lambdas have different types and would not make a list.
    for (const std::function<void()>& leave : {std::function<void()>(remove), {buildAnew}}) {
        {
            const auto box = assembly("box", {nut("first", type), nut("second", type)}),
                       top = assembly("top", {box});
            box->setReferenceId(type, "box");
            refer(top, {box, box->child(1)}, 1);
            ASSERT_TRUE(write(top));
        }
        leave();
        // The first nut has the same name and id, yet it must not stand in for the missing one,
        // and the loss has to be reported.
        EXPECT_EQ(foundIn("out/top.jt"), "none");
        EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT}) << messages;
        fs::remove_all(directory / "out");
    }
}

// A PDM system that copies a structure gives its places other identifiers, but for those that survive that.
TEST_F(ReferencesToEqualSiblings, FollowThemIntoACopyOfTheirStructure) {
    // Both copies number their places "0" to "2" in the identifier that survives copying. The
    // other one differs: place 1 is "old1" in the first copy and "new1" in the second.
    const auto box = [&](const std::string& copy) {
        const auto box = assembly("box", {nut("first"), nut("second"), nut("third")});
        for (int i = 0; i < box->numChildren(); ++i) {
            const std::string place = std::to_string(i);
            box->child(i)->setReferenceId(VorHierarchy::VorINST_CLONE_PDM, place.c_str());
            box->child(i)->setReferenceId(VorHierarchy::VorINST_REFID_PDM, (copy + place).c_str());
        }
        return box;
    };
    {
        const auto before = box("old"), top = assembly("top", {before});
        refer(top, {before, before->child(1)}, 1);
        ASSERT_TRUE(write(top));
    }
    // Takes the place of the first box's file. The note knows "1" and "old1"; only "1" is still to
    // be found, and it belongs to the second nut.
    ASSERT_TRUE(write(box("new")));
    EXPECT_EQ(foundIn("out/top.jt"), "second");
}

// The box is read with the first change of what it holds.
TEST_F(ReferencesToEqualSiblings, FollowEditsOfHalfAModel) {
    constexpr auto type = VorHierarchy::VorINST_REFID_CAD;
    // Removing 0 moves the meant nut from place 1 to place 0, while removing 1 takes the meant nut
    // itself away.
    for (const int removed : {0, 1}) {
        {
            const auto box = assembly("box", {nut("first", type), nut("second", type)}),
                       top = assembly("top", {box});
            const auto red = models::material(1, VorAttrib::VorSHARED);
            VorReference path;
            content::setPath(path, {box, box->child(1)});
            red->setOverride(path);
            top->addAttrib(red);
            ASSERT_TRUE(write(top));
            VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
            content::addMotion(*group, {box, box->child(1)}, {5});
            for (const auto format : formats)
                EXPECT_TRUE(motions.exportMotionGroup(group, (directory / "out").c_str(), format,
                                                      std::to_string(format).c_str()));
        }
        importer->setFileImportOption(I::VorLOAD_FIRST);
        change("out/top.jt", [&](VorAssembly& top) {
            std::vector<VorMotion*> all(formats.size());
            // The motions are read while the box is not, so their paths cannot have reached the
            // nut yet.
            for (std::size_t i = 0; i < all.size(); ++i)
                ASSERT_TRUE(readMotions(&top, formats.begin()[i])->getMotion(0, all[i]));
            auto& box = static_cast<VorAssembly&>(*top.child(0));
            box.addChild(part("pin"));
            for (const VorMotion* motion : all) {
                VorHierarchy* last = nullptr;
                motion->getOccurrencePath().getLastLinkNode(last);
                // The pin came in behind the nuts, so 1 is still the second nut. The paths have to
                // be complete as soon as the box is read, before a child is removed.
                EXPECT_EQ(last, box.child(1));
            }
            box.removeChild(removed);
        });
        importer->setFileImportOption(I::VorLOAD_ALL);
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        // With the first nut gone the override must still reach "second"; going by position it
        // would find nothing at 1 but the pin.
        EXPECT_EQ(markOf(overriddenBy(*top)), removed ? "?" : "second");
        fs::remove_all(directory / "out");
    }
}

// Components come first in a file.
TEST_F(ReferencesToEqualSiblings, KeepTheirMotionsWhenTheirOrderChanges) {
    constexpr auto type = VorHierarchy::VorITEM_REFID_PDM;
    const auto box = assembly("box", {nut("first", type), nut("second", type)}), top = assembly("top", {box});
    VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
    content::addMotion(*group, {box, box->child(0)}, {5});
    // Makes the second nut a component, so in the file it comes before the first. The motion is
    // meant for the nut at 0, and by position alone it would move "second" after reading.
    static_cast<VorPart*>(box->child(1))->setIsComponent(1);
    ASSERT_TRUE(write(top));
    for (const auto format : formats) {
        motions.exportMotionGroup(group, (directory / "out").c_str(), format, std::to_string(format).c_str());
        // The model is held only by the temporary that read returns, which lasts until the mark
        // has been taken from the node.
        EXPECT_EQ(markOf(movedIn(read("out/top.jt"), format)), "first") << format;
    }
}

} // namespace
