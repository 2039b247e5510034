#include "References.h"
#include "content/Motion.h"

#include <set>

// A host may give all its parts one name and id. Whatever else a file holds of them tells them apart; where
// there is nothing, a fault says so.

namespace {

using models::assembly;
using models::part;

class ReferencesToEqualSiblings : public References {
  protected:
    using M = VorMotionManager;
    static constexpr auto formats = {M::VorMotionFormat3, M::VorMotionFormat4};

    ReferencesToEqualSiblings() { exporter->setExportOption(X::VorFULL_SHATTER); }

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
        return way.empty() ? "none" : markOf(way.back());
    }
    void change(const std::string& file, const std::function<void(VorAssembly&)>& edit) {
        const VorEntityPtr<VorHierarchy> assembly = read(file);
        edit(static_cast<VorAssembly&>(*assembly));
        ASSERT_TRUE(write(assembly));
    }

    VorMotionGroup* readMotions(VorHierarchy* top, M::MotionFormat format) {
        VorUnits units;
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
        const fs::path out = directory / "out", away = directory / "away";
        std::vector<std::string> names = fileNames();
        std::erase_if(names,
                      [&](const auto& name) { return files != partsMissing || !name.starts_with("nut"); });
        fs::create_directory(away);
        for (const std::string& name : names) fs::rename(out / name, away / name);
        importer->setFileImportOption(files == firstAlone ? I::VorLOAD_FIRST : I::VorLOAD_ALL);
        {
            const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
            std::vector<VorMotionGroup*> groups;
            for (const auto format : formats) groups.push_back(readMotions(top, format));
            EXPECT_TRUE(write(top)) << messages;
            for (std::size_t i = 0; i < groups.size(); ++i)
                EXPECT_TRUE(motions.exportMotionGroup(groups[i], out.c_str(), formats.begin()[i],
                                                      std::to_string(formats.begin()[i]).c_str()));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        for (const std::string& name : names) fs::rename(away / name, out / name);
    }

    M& motions = *VorEntityFactory::getMotionManager();
};

// Sub-assemblies count their parts anew, so the numbers say nothing against a name.
TEST_F(ReferencesToEqualSiblings, OfOtherAssembliesCanAllBeRenamedAlike) {
    const auto top = assembly("top", {assembly("left", {part("bolt")}),
                                      assembly("right", {part("bolt"), part("bolt"), part("nut")})});
    ASSERT_TRUE(write(top));
    for (VorHierarchy* const side : {top->child(0), top->child(1)}) {
        std::set<int> ids;
        const auto& parent = static_cast<VorAssembly&>(*side);
        for (int i = 0, id = 0; i < parent.numChildren(); ++i)
            EXPECT_TRUE(parent.child(i)->setName("screw") && parent.child(i)->getId(id) &&
                        ids.insert(id).second);
    }
}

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
                ASSERT_TRUE(set->add(box->child(2)) && set->add(box->child(1)));
                VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
                content::addMotion(*group, {box, box->child(1)}, {5});
                ASSERT_TRUE(write(top));
                EXPECT_EQ(codes, Codes{}) << messages;
                for (const auto format : formats)
                    EXPECT_TRUE(motions.exportMotionGroup(group, (directory / "out").c_str(), format,
                                                          std::to_string(format).c_str()));
            }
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

TEST_F(ReferencesToEqualSiblings, LeadRightWhereOneHasAnIdentifier) {
    const auto box = assembly("box", {nut("first"), nut("second", VorHierarchy::VorITEM_REFID_PDM)});
    VorEntityPtr<VorAssembly> top = assembly("top", {box});
    for (const int child : {0, 1}) refer(top, {box, box->child(child)}, child);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{}) << messages;
    top = travelled(std::move(top));
    EXPECT_EQ(found(top), expected);
}

// The second has nothing that the first lacks, so the text of a path to it leads to that.
TEST_F(ReferencesToEqualSiblings, GiveAFaultWhereOnlyTheFirstHasAnIdentifier) {
    const auto box = assembly("box", {nut("first", VorHierarchy::VorITEM_REFID_PDM), nut("second")}),
               top = assembly("top", {box});
    refer(top, {box, box->child(1)}, 1);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;
}

// The text of a path to the second one fits the first as well.
TEST_F(ReferencesToEqualSiblings, GiveOneFaultWhereNothingTells) {
    const auto box = assembly("box", {nut("first"), nut("second")}), top = assembly("top", {box});
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{}) << messages; // nothing refers to them
    refer(top, {box, box->child(1)}, 1);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;

    for (const int child : {0, 1}) {
        VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
        content::addMotion(*group, {box, box->child(child)}, {5});
        for (const auto format : formats)
            EXPECT_EQ(motions.exportMotionGroup(group, (directory / "out").c_str(), format, "m"), child == 0);
    }
}

TEST_F(ReferencesToEqualSiblings, StayWithTheOneThatHadAnIdentifierFirst) {
    for (const auto type : {VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD}) {
        {
            const auto box = assembly("box", {marked(part("bolt"), "bolt"), nut("nut", type)}),
                       top = assembly("top", {box});
            refer(top, {box, box->child(1)}, 1);
            ASSERT_TRUE(write(top));
        }
        change("out/box.jt", [&](VorAssembly& box) { box.child(0)->setReferenceId(type, "nut"); });
        EXPECT_EQ(foundIn("out/top.jt"), "nut");
        fs::remove_all(directory / "out");
    }
}

TEST_F(ReferencesToEqualSiblings, LeadNowhereOnceTheOneThatIsMeantHasLeft) {
    constexpr auto type = VorHierarchy::VorINST_REFID_CAD;
    const auto remove = [&] { change("out/box.jt", [](VorAssembly& box) { box.removeChild(1); }); };
    const auto buildAnew = [&] {
        const auto box = assembly("box", {nut("first", type)});
        box->setReferenceId(type, "box");
        ASSERT_TRUE(write(box));
    };
    for (const std::function<void()>& leave : {std::function<void()>(remove), {buildAnew}}) {
        {
            const auto box = assembly("box", {nut("first", type), nut("second", type)}),
                       top = assembly("top", {box});
            box->setReferenceId(type, "box");
            refer(top, {box, box->child(1)}, 1);
            ASSERT_TRUE(write(top));
        }
        leave();
        EXPECT_EQ(foundIn("out/top.jt"), "none");
        EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT}) << messages;
        fs::remove_all(directory / "out");
    }
}

// A PDM system that copies a structure gives its places other identifiers, but for those that survive that.
TEST_F(ReferencesToEqualSiblings, FollowThemIntoACopyOfTheirStructure) {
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
    ASSERT_TRUE(write(box("new")));
    EXPECT_EQ(foundIn("out/top.jt"), "second");
}

TEST_F(ReferencesToEqualSiblings, FollowEditsWhileTheFilesOfThePartsAreMissing) {
    constexpr auto type = VorHierarchy::VorITEM_REFID_PDM;
    const struct {
        std::function<void(VorAssembly& box)> edit;
        const char* found;
        Codes codes;
    } cases[] = {
        {[](VorAssembly& box) { box.removeChild(1); }, "none", {VorFault::VorPMI_FAULT}},
        {[](VorAssembly& box) { box.removeChild(0); }, "second", {}},
    };
    const fs::path out = directory / "out", away = directory / "away";
    for (const auto& [edit, found, codes] : cases) {
        {
            const auto box = assembly("box", {nut("first", type), nut("second", type)}),
                       top = assembly("top", {box});
            refer(top, {box, box->child(1)}, 1);
            ASSERT_TRUE(write(top));
        }
        fs::create_directory(away);
        for (const std::string& name : fileNames())
            if (name.starts_with("nut")) fs::rename(out / name, away / name);
        change("out/top.jt", [&](VorAssembly& top) { edit(static_cast<VorAssembly&>(*top.child(0))); });
        for (const auto& file : fs::directory_iterator(away))
            fs::rename(file.path(), out / file.path().filename());
        EXPECT_EQ(foundIn("out/top.jt"), found);
        EXPECT_EQ(this->codes, codes) << messages;
        fs::remove_all(out);
    }
}

// The box is read with the first change of what it holds.
TEST_F(ReferencesToEqualSiblings, FollowEditsOfHalfAModel) {
    constexpr auto type = VorHierarchy::VorINST_REFID_CAD;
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
            for (std::size_t i = 0; i < all.size(); ++i)
                ASSERT_TRUE(readMotions(&top, formats.begin()[i])->getMotion(0, all[i]));
            auto& box = static_cast<VorAssembly&>(*top.child(0));
            box.addChild(part("pin"));
            for (const VorMotion* motion : all) {
                VorHierarchy* last = nullptr;
                motion->getOccurrencePath().getLastLinkNode(last);
                EXPECT_EQ(last, box.child(1));
            }
            box.removeChild(removed);
        });
        importer->setFileImportOption(I::VorLOAD_ALL);
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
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
    static_cast<VorPart*>(box->child(1))->setIsComponent(1);
    ASSERT_TRUE(write(top));
    for (const auto format : formats) {
        motions.exportMotionGroup(group, (directory / "out").c_str(), format, std::to_string(format).c_str());
        EXPECT_EQ(markOf(movedIn(read("out/top.jt"), format)), "first") << format;
    }
}

TEST_F(ReferencesToEqualSiblings, GiveNoMotionToWhatOtherSystemsKnowAsAnotherPlace) {
    constexpr auto type = VorHierarchy::VorINST_CLONE_PDM;
    const auto box = assembly("box", {nut("first", type), nut("second", type)}), top = assembly("top", {box});
    VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
    content::addMotion(*group, {box, box->child(0)}, {5});
    ASSERT_TRUE(write(top));
    const auto anew = assembly("top", {assembly("box", {nut("second", type)})});
    for (const auto format : formats) {
        motions.exportMotionGroup(group, (directory / "out").c_str(), format, std::to_string(format).c_str());
        EXPECT_EQ(movedIn(anew, format), nullptr) << format;
    }
}

TEST_F(ReferencesToEqualSiblings, ANewOneHasTheNameOfOneThatHasLeft) {
    const auto replace = [&](VorAssembly& box) { box.replaceChild(box.child(1), nut("new")); };
    const auto add = [&](VorAssembly& box) { box.removeChild(1), box.addChild(nut("new")); };
    const auto remove = [](VorAssembly& box) { box.removeChild(1); };
    const auto addLater = [&](VorAssembly& box) { box.addChild(nut("new")); };
    const auto codesAfter = [&](std::initializer_list<std::function<void(VorAssembly&)>> edits) {
        write(assembly("box", {part("bolt"), nut("old")}));
        for (const auto& edit : edits) change("out/box.jt", edit);
        const Codes codes = this->codes;
        fs::remove_all(directory / "out");
        return codes;
    };
    EXPECT_EQ(codesAfter({replace}), Codes{});
    EXPECT_EQ(codesAfter({replace, replace}), Codes{});
    EXPECT_EQ(codesAfter({add}), Codes{VorFault::VorID_FAULT});
    EXPECT_EQ(std::ranges::count(codesAfter({remove, addLater}), VorFault::VorID_FAULT), 1);
}

// What refers to a child by an id alone finds who has it now.
TEST_F(ReferencesToEqualSiblings, SayWhenAnIdentifierGoesToAnother) {
    for (const auto type : {VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD,
                            VorHierarchy::VorINST_CLONE_PDM}) {
        SCOPED_TRACE(type);
        const auto called = [&](const char* name, const char* id) {
            const VorEntityPtr<VorPart> part = models::part(name);
            part->setReferenceId(type, id);
            return part;
        };
        const auto set = [&](int child, const char* id) {
            return [=](VorAssembly& box) { box.child(child)->setReferenceId(type, id); };
        };
        const auto remove = [](VorAssembly& box) { box.removeChild(1); };
        const auto add = [&](const char* name) {
            return [=](VorAssembly& box) { box.addChild(called(name, "7")); };
        };
        const auto replace = [&](VorAssembly& box) { box.replaceChild(box.child(1), called("nut", "7")); };
        using Edits = std::vector<std::function<void(VorAssembly&)>>;
        const struct {
            const char* what;
            Edits first, then; ///< in one session each
            int faults;
        } cases[] = {
            {"from one that stays", {set(1, "8"), set(0, "7")}, {}, 1},
            {"later", {set(1, "8")}, {set(0, "7")}, 1},
            {"from one that has left", {remove, set(0, "7")}, {}, 1},
            {"from one that has left before", {remove}, {set(0, "7")}, 1},
            {"to a new one", {remove}, {add("washer")}, 1},
            {"said once", {remove, set(0, "7")}, {set(0, "7")}, 1},
            {"to the same part again", {remove}, {add("nut")}, 0},
            {"to the next edition", {replace}, {replace}, 0},
            {"set again", {set(1, "7")}, {set(1, "7")}, 0},
            {"there and back", {set(1, "8"), set(1, "7")}, {}, 0},
            {"free", {set(0, "9")}, {set(1, "10")}, 0},
            {"shared", {set(0, "7"), remove}, {add("washer")}, 1},
            {"shared before", {set(0, "7")}, {remove, add("washer")}, 0},
        };
        for (const auto& [what, first, then, faults] : cases) {
            SCOPED_TRACE(what);
            ASSERT_TRUE(write(assembly("box", {part("bolt"), called("nut", "7")})));
            std::ptrdiff_t told = std::ranges::count(codes, VorFault::VorID_FAULT);
            for (const Edits& edits : {first, then}) {
                codes.clear();
                change("out/box.jt", [&](VorAssembly& box) {
                    for (const auto& edit : edits) edit(box);
                });
                told += std::ranges::count(codes, VorFault::VorID_FAULT);
            }
            EXPECT_EQ(told, faults) << messages;
            fs::remove_all(directory / "out");
        }
    }
}

// The sub-assemblies of a translator number their children alike.
TEST_F(ReferencesToEqualSiblings, SayWhenANamesakeInTheAssemblyAroundIsLeft) {
    const auto frame = [&](std::initializer_list<VorHierarchy*> children) {
        const VorEntityPtr<VorAssembly> frame = VorEntityFactory::createAssembly("frame", 1, 0);
        for (VorHierarchy* child : children) frame->addChild(child);
        return frame;
    };
    {
        const auto inner = frame({part("bolt"), nut("inner")}), outer = frame({nut("outer"), inner});
        refer(outer, {inner, inner->child(1)}, 1);
        ASSERT_TRUE(write(assembly("top", {outer})));
    }
    std::string innerFile;
    for (const std::string& name : fileNames())
        if (const VorEntityPtr<VorHierarchy> root = read("out/" + name);
            root->isOfType(VorEntity::VorASSEMBLY)) {
            auto& assembly = static_cast<VorAssembly&>(*root);
            if (markOf(assembly.child(assembly.numChildren() - 1)) == "inner") innerFile = "out/" + name;
        }
    change(innerFile, [](VorAssembly& inner) { inner.removeChild(1); });
    read("out/top.jt");
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;
}

} // namespace
