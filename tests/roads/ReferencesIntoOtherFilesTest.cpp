/*
 * Writes a product, changes one of its files by itself, then reads the product again and checks
 * which nodes its references lead to. The usual test builds and writes in one block, edits the
 * single file in a second one so that no node of the first is still in memory, and compares found
 * with a map from reference number to mark, where "?" means that a reference leads nowhere. Many
 * also check the fault codes, since a guess or a loss has to be reported. Loops over cases delete
 * the output folder after each, because what the files remember would otherwise reach the next
 * case.
 */
#include "References.h"
#include "content/Motion.h"

#include <functional>

// An assembly is changed in its own file alone. The products that refer into it are read later.

namespace {

using models::assembly;
using models::part;
using models::placed;

// The product that refers to them isn't there meanwhile.
TEST_F(References, IntoAFileThatIsChangedAloneLeadToNoNewcomer) {
    // Gives box a file of its own, out/box.jt, which the second block can edit without the
    // product.
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto first = marked(part("bolt"), "first"), second = marked(part("bolt"), "second");
        const auto fourth = marked(part("bolt"), "fourth");
        const auto third = marked(placed(first, 1, 0, 0), "third");
        const auto box = assembly("box", {first, second, third, fourth});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box});
        int number = 0;
        // The numbers 0 to 3 follow the order of the children and are the keys of the map at the
        // end.
        for (VorHierarchy* bolt : std::initializer_list<VorHierarchy*>{first, second, third, fourth})
            refer(top, {box, bolt}, number++);
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        ASSERT_EQ(box->numChildren(), 4);
        // A replaced child hands its reference on, so 1 and 2 go to the replacements. Child 0 is
        // only renamed and keeps its own. Child 3 leaves without a successor, so its reference
        // must end at "?".
        box->replaceChild(box->child(1), marked(part("bolt"), "second's next"));
        box->replaceChild(box->child(2), marked(part("bolt"), "third's next"));
        box->child(0)->setName("screw");
        box->removeChild(3);
        // The newcomers have the name that the removed bolt had, and that the first one had until
        // its renaming. Neither reference may go to them.
        for (int i = 0; i < 4; ++i) box->addChild(marked(part("bolt"), "newcomer"));
        ASSERT_TRUE(write(box));
    }
    const auto top = read("out/top.jt");
    const std::map<int, std::string> now{{0, "first"}, {1, "second's next"}, {2, "third's next"}, {3, "?"}};
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
}

// Each of them has the id 0 in its own file.
TEST_F(References, IntoAFileThatIsChangedAloneLeadToTheRightOneOfManyLibraryParts) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const VorEntityPtr<VorAssembly> box = assembly("box", {}), top = assembly("top", {box});
        for (const char* mark : {"first", "second", "third", "fourth"}) box->addChild(imported(mark));
        for (int i = 0; i < 4; ++i) refer(top, {box, box->child(i)}, i);
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        ASSERT_EQ(box->numChildren(), 4);
        box->replaceChild(box->child(1), imported("second's next"));
        box->replaceChild(box->child(2), marked(part("Part1"), "third's next")); // which has another version
        // The id changes while the part stays, so reference 3 must still find it.
        box->child(3)->setId(70);
        // Comes after the other edits, because it moves each later child down by one index.
        box->removeChild(0);
        for (int i = 0; i < 4; ++i) box->addChild(imported("newcomer"));
        ASSERT_TRUE(write(box));
    }
    const auto top = read("out/top.jt");
    const std::map<int, std::string> now{{0, "?"}, {1, "second's next"}, {2, "third's next"}, {3, "fourth"}};
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
}

// Each edit is a session of its own. The product refers to both bolts, which are of version 1.
TEST_F(References, IntoAFileThatIsChangedAloneFollowWhatItRemembers) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Leaves the id to the library, unlike the calls of createPart below that pass one.
    const auto bolt = [this](int version, const char* mark) {
        return marked(VorEntityFactory::createPart("bolt", version), mark);
    };
    using Edit = std::function<void(VorAssembly & box)>;
    // The edit runs long after this call has returned, hence the copies of version and mark. It
    // replaces whatever is child 0 at that time.
    const auto replaceBy = [&](int version, const char* mark) -> Edit {
        return [=](VorAssembly& box) { box.replaceChild(box.child(0), bolt(version, mark)); };
    };
    const auto replaceAndAddOld = [&](VorAssembly& box) {
        // Keeps the old part while it is out of the box. It returns at the end, so the box then
        // holds next, second and first, in that order.
        const VorEntityPtr<VorHierarchy> old = box.child(0);
        replaceBy(2, "next")(box);
        box.addChild(old);
    };
    const auto addItsNamesake = [&](VorAssembly& box) {
        // Name, version and id are those that the first bolt was written with. The cases below
        // expect a reference to take such a part for the one that was meant, unlike newcomers
        // whose id the library gives.
        box.addChild(marked(VorEntityFactory::createPart("bolt", 1, 0), "newcomer"));
    };
    const auto rename = [](const char* name) {
        return [=](VorAssembly& box) { box.child(0)->setName(name); };
    };
    const auto remove = [](VorAssembly& box) { box.removeChild(0); };
    // Adds two kinds of newcomers, one that is created here and one that is read from a library
    // file. Neither may take over a reference to a bolt that has left.
    const auto addNewcomers = [&](VorAssembly& box) {
        box.addChild(bolt(1, "newcomer"));
        box.addChild(marked(read("library/bolt.jt"), "newcomer"));
    };
    const auto addNut = [](VorAssembly& box) { box.addChild(VorEntityFactory::createPart("nut", 1, 0)); };
    // Takes child 0 from "bolt" through "screw 0" to "screw 100". Its case expects the oldest name
    // to be forgotten by then, and the reference to lead nowhere rather than to a newcomer called
    // bolt.
    const auto renameOften = [&](VorAssembly& box) {
        for (int i = 0; i < 101; ++i) {
            // rename stores only the pointer. The temporary string lives until the end of this
            // statement, in which the edit is also run.
            rename(("screw " + std::to_string(i)).c_str())(box);
            unsigned char* file = nullptr; // which others may refer to
            int length = 0;
            // The export goes to memory, so the file on disk still has the state before the
            // session until the caller writes it.
            EXPECT_TRUE(exporter->exportJt(&box, file, length));
            VorEntityFactory::deleteMemory(file);
        }
    };
    // addNewcomers reads this file, so it has to be there before the cases run.
    ASSERT_TRUE(write(VorEntityPtr<VorPart>(VorEntityFactory::createPart("bolt", 1, 0)), "library"));
    constexpr int many = 150;
    // Each edit gets a read and a write of out/box.jt of its own, so two edits in a list are two
    // sessions, and an empty lambda is a save without changes. The last member is the mark that
    // reference 0 must reach; reference 1 must lead to second in all cases.
    const struct {
        const char* what;
        std::vector<Edit> edits;
        const char* first; // leads there
    } cases[] = {
        {"replaced", {replaceBy(2, "next")}, "next"},
        {"replaced again", {replaceBy(2, "next"), [](VorAssembly&) {}, replaceBy(3, "last")}, "last"},
        {"back to the old version", {replaceBy(2, "next"), replaceBy(1, "old")}, "old"},
        {"the old one beside it", {replaceAndAddOld}, "first"},
        {"and that replaced in its turn",
         {[&](VorAssembly& box) {
             replaceAndAddOld(box);
             // Child 2 is the old bolt that has just been added again. Replacing it passes the
             // reference on to last, not to next, which had stood in for it earlier in the
             // session.
             box.replaceChild(box.child(2), bolt(3, "last"));
         }},
         "last"},
        {"the new one removed", {replaceBy(2, "next"), [](VorAssembly& box) { box.removeChild(0); }}, "?"},
        {"newcomers later",
         {replaceBy(2, "next"),
          [&](VorAssembly& box) {
              // They have version 1 like the bolt that was replaced, but the reference has already
              // gone over to next, which is still there.
              for (int i = 0; i < 3; ++i) box.addChild(bolt(1, "newcomer"));
          }},
         "next"},
        {"an id that the host gives", {replaceBy(2, "next"), addItsNamesake}, "newcomer"},
        {"two that may be meant",
         {replaceBy(2, "next"), addItsNamesake,
          [&](VorAssembly& box) { box.replaceChild(box.child(2), bolt(3, "another")); }},
         "?"},
        {"renamed twice",
         {rename("screw"),
          [&](VorAssembly& box) {
              // The part has been called bolt, screw and pin by now. The newcomer takes the first
              // of these names in the same session, and the reference must still follow the part.
              rename("pin")(box);
              box.addChild(bolt(1, "newcomer"));
          }},
         "first"},
        {"renamed more often than it remembers", {renameOften, addNewcomers}, "?"},
        {"removed", {remove, addNewcomers}, "?"},
        {"removed long ago", {remove, [](VorAssembly&) {}, [](VorAssembly&) {}, addNewcomers}, "?"},
        {"removed under another name", {rename("screw"), remove, addNewcomers}, "?"},
        {"removed with many others",
         {[](VorAssembly& box) {
              for (int i = 0; i < many; ++i) box.addChild(part(("pin " + std::to_string(i)).c_str()));
          },
          [&](VorAssembly& box) {
              // The pins stand at 2 to 151, behind the two bolts. Removing index 2 again and again
              // takes just these, as the rest move down each time. With the first bolt that makes
              // 151 children removed in one session.
              for (int i = 0; i < many; ++i) box.removeChild(2);
              remove(box);
          },
          addNewcomers},
         "?"},
        {"renamed, and a sibling gets its name later",
         {addNut, rename("screw"), [](VorAssembly& box) { EXPECT_TRUE(box.child(2)->setName("bolt")); }},
         "first"},
        {"removed, and a sibling gets its name",
         {addNut, remove, [](VorAssembly& box) { EXPECT_TRUE(box.child(1)->setName("bolt")); }},
         "?"},
        {"removed, and the host gives its id", {remove, addItsNamesake}, "newcomer"},
        {"removed and added again",
         {[](VorAssembly& box) {
              // The pointer keeps the part between its removal and its return. The box holds
              // second and first afterwards, and as both steps fall into one session, the part
              // doesn't count as gone.
              const VorEntityPtr<VorHierarchy> first = box.child(0);
              box.removeChild(first);
              box.addChild(first);
          },
          addNewcomers},
         "first"},
        {"sorted, with another id",
         {[](VorAssembly& box) {
             const VorEntityPtr<VorHierarchy> first = box.child(0);
             box.removeChild(first);
             box.addChild(first);
             // Order and id change together, so neither the index nor the old id finds the part
             // any more.
             first->setId(7);
         }},
         "first"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        {
            // Both bolts agree in name and version; only the ids 0 and 1 tell them apart.
            const auto first = marked(VorEntityFactory::createPart("bolt", 1, 0), "first");
            const auto second = marked(VorEntityFactory::createPart("bolt", 1, 1), "second");
            const auto box = assembly("box", {first, second});
            const VorEntityPtr<VorAssembly> top = assembly("top", {box});
            refer(top, {box, first}, 0);
            refer(top, {box, second}, 1);
            ASSERT_TRUE(write(top));
        }
        for (const Edit& edit : each.edits) {
            const VorEntityPtr<VorHierarchy> box = read("out/box.jt");
            edit(static_cast<VorAssembly&>(*box));
            ASSERT_TRUE(write(box));
        }
        const std::map<int, std::string> now{{0, each.first}, {1, "second"}};
        VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("out/top.jt").get());
        // A lost reference has to be reported, and one that was followed mustn't be. The codes
        // must be looked at here, before the trip below adds a write and a read.
        EXPECT_EQ(codes.empty(), now.at(0) != "?") << messages;
        EXPECT_EQ(found(top), now);
        VorProperty* ofLibrary = nullptr;
        // What the library notes down about successors must not appear among the properties that a
        // host sees.
        EXPECT_FALSE(top->child(0)->getProp("NEXT_CHILD_IDS", ofLibrary));
        // Sends the product through files once more. What was settled must stay, and a reference
        // that led nowhere mustn't find a newcomer the second time.
        EXPECT_EQ(found(travelled(std::move(top))), now);
        fs::remove_all(directory / "out");
    }
}

// Each assembly numbers its places from 1 up.
TEST_F(References, IntoAFileThatIsChangedAloneLeadToNoPlaceOfThatNumberElsewhere) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        // Both places have the number 1, but the nut stands one level deeper, in the rack. Once
        // the bolt has gone, a search for that number below the box would find the nut.
        const auto bolt = marked(part("bolt"), "bolt"), nut = marked(part("nut"), "nut");
        for (VorHierarchy* const each : {bolt.get(), nut.get()})
            each->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "1");
        const auto box = assembly("box", {bolt, assembly("rack", {nut})}), top = assembly("top", {box});
        refer(top, {box, bolt}, 0);
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> box = read("out/box.jt");
        static_cast<VorAssembly&>(*box).removeChild(0);
        ASSERT_TRUE(write(box));
    }
    const auto top = read("out/top.jt");
    // Exactly one fault is expected, that of a lost reference. Had the nut been taken as a guess,
    // the code would be another one.
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT}) << messages;
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get()))[0], "?");
}

TEST_F(References, IntoAFileThatIsChangedAloneFollowIdentifiersThatWereReplaced) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    using H = VorHierarchy;
    for (const auto type : {H::VorITEM_REFID_PDM, H::VorITEM_REFID_CAD, H::VorINST_REFID_PDM,
                            H::VorINST_REFID_CAD, H::VorINST_CLONE_PDM}) {
        // The third child is placed from the bolt, so it gets an identifier of its own only where
        // the kind tells places apart, not items.
        const bool isOfItem = type == H::VorITEM_REFID_PDM || type == H::VorITEM_REFID_CAD;
        {
            const auto bolt = marked(part("bolt"), "bolt"), nut = marked(part("nut"), "nut");
            const auto place = marked(placed(bolt, 1, 0, 0), "place");
            bolt->setReferenceId(type, "1");
            nut->setReferenceId(type, "2");
            if (!isOfItem) place->setReferenceId(type, "3");
            const auto box = assembly("box", {bolt, nut, place});
            const VorEntityPtr<VorAssembly> top = assembly("top", {box});
            for (int i = 0; i < 3; ++i) refer(top, {box, box->child(i)}, i);
            ASSERT_TRUE(write(top));
        }
        {
            const VorEntityPtr<VorAssembly> box = static_cast<VorAssembly*>(read("out/box.jt").get());
            // Children 0 and 2 lose their identifier and their name in the same session, so
            // nothing of what the product wrote down still fits them. For the kinds that name
            // items, child 2 changes its name alone.
            box->child(0)->setReferenceId(type, "4");
            if (!isOfItem) box->child(2)->setReferenceId(type, "5");
            box->child(0)->setName("screw");
            box->child(2)->setName("screw place");
            ASSERT_TRUE(write(box));
        }
        const auto top = read("out/top.jt");
        EXPECT_EQ(codes, Codes{}) << type << messages;
        // Nothing was removed or replaced, so all three must lead to the marks they were given
        // with.
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected) << type;
        fs::remove_all(directory / "out");
    }
}

TEST_F(References, IntoAnAssemblyThatIsReplacedInAFileAloneLeadToWhatCorresponds) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The version applies to the box and to the bolts in it, so each edition differs from the last
    // on both levels of the path.
    const auto box = [this](int version, const char* first, const char* second) {
        const VorEntityPtr<VorAssembly> made = VorEntityFactory::createAssembly("box", version);
        for (const char* mark : {first, second})
            made->addChild(marked(VorEntityFactory::createPart("bolt", version), mark));
        return made;
    };
    {
        const auto old = box(1, "first", "second");
        const auto unit = assembly("unit", {old});
        const VorEntityPtr<VorAssembly> top = assembly("top", {unit});
        for (int i = 0; i < 2; ++i) refer(top, {unit, old, old->child(i)}, i);
        ASSERT_TRUE(write(top));
    }
    // Replaces the box in two separate sessions. The references were given for version 1 and have
    // to pass through version 2 to reach version 3. The two bolts of an edition agree in name and
    // version, so first must go to first and second to second.
    for (int version : {2, 3}) {
        const VorEntityPtr<VorHierarchy> root = read("out/unit.jt");
        auto* const unit = static_cast<VorAssembly*>(root.get());
        unit->replaceChild(unit->child(0), box(version, "first's next", "second's next"));
        ASSERT_TRUE(write(unit));
    }
    const auto top = read("out/top.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    const std::map<int, std::string> now{{0, "first's next"}, {1, "second's next"}};
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
}

// A host may fill the next one only once it stands there, while it still has the old one or not.
TEST_F(References, IntoAnAssemblyThatIsReplacedAndThenFilledInAFileAloneLeadToWhatCorresponds) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The first letter picks the name: "bolt" becomes a bolt, the two others become nuts with one
    // name and version. The edition goes before the mark, as in "old first nut".
    const auto fill = [this](VorAssembly& rack, const char* edition) {
        for (const char* const mark : {"bolt", "first nut", "second nut"})
            rack.addChild(marked(VorEntityFactory::createPart(*mark == 'b' ? "bolt" : "nut", 1),
                                 (std::string(edition) + mark).c_str()));
    };
    for (const bool holdsOld : {false, true})
        for (const bool hasAnother : {false, true}) {
            SCOPED_TRACE(std::to_string(holdsOld) + std::to_string(hasAnother));
            {
                const auto rack = assembly("rack", {}), box = assembly("box", {rack});
                fill(*rack, "old ");
                const VorEntityPtr<VorAssembly> unit = assembly("unit", {box}), top = assembly("top", {unit});
                for (int i = 0; i < 3; ++i) refer(top, {unit, box, rack, rack->child(i)}, i);
                ASSERT_TRUE(write(top));
            }
            {
                const VorEntityPtr<VorHierarchy> root = read("out/unit.jt");
                auto& unit = static_cast<VorAssembly&>(*root);
                // With holdsOld the replaced box stays in memory until after the write. Otherwise
                // nothing here keeps it once it has been replaced, and what corresponds must be
                // found without it.
                const VorEntityPtr<VorHierarchy> old = holdsOld ? unit.child(0) : nullptr;
                const auto box = assembly("box", {}), rack = assembly("rack", {});
                // The box is still empty when it takes its place, so at that moment there is
                // nothing in it that could be matched with the old children. The rack and its
                // parts come only afterwards.
                unit.replaceChild(unit.child(0), box);
                box->addChild(rack);
                fill(*rack, "next ");
                // Two old nuts then face three new ones that are all alike. Both references to
                // nuts are given up, while the one to the bolt still has a single match.
                if (hasAnother) rack->addChild(marked(VorEntityFactory::createPart("nut", 1), "newcomer"));
                ASSERT_TRUE(write(&unit));
            }
            const auto top = read("out/top.jt");
            EXPECT_EQ(codes.empty(), !hasAnother) << messages; // then nothing tells the nuts
            const std::map<int, std::string> now{{0, "next bolt"},
                                                 {1, hasAnother ? "?" : "next first nut"},
                                                 {2, hasAnother ? "?" : "next second nut"}};
            EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
            fs::remove_all(directory / "out");
        }
}

TEST_F(References, FollowChildrenThatMoveToTheNextEditionOfTheirAssemblyInItsFileAlone) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Tells whether the children move before their new rack takes its place in the unit, or after
    // it.
    for (const bool before : {false, true}) {
        SCOPED_TRACE(before);
        std::map<int, std::string> marks;
        {
            const auto rack = assembly("rack", {});
            for (const char* const mark : {"bolt", "first nut", "second nut"}) {
                // The right side of a plain assignment and then size are evaluated before the
                // entry is made, so the keys are 0, 1 and 2.
                marks[int(marks.size())] = mark;
                rack->addChild(marked(VorEntityFactory::createPart(*mark == 'b' ? "bolt" : "nut", 1), mark));
            }
            const VorEntityPtr<VorAssembly> unit = assembly("unit", {rack}), top = assembly("top", {unit});
            for (int i = 0; i < 3; ++i) refer(top, {unit, rack, rack->child(i)}, i);
            ASSERT_TRUE(write(top));
        }
        for (int session = 0; session < 2; ++session) {
            const VorEntityPtr<VorHierarchy> root = read("out/unit.jt");
            auto& unit = static_cast<VorAssembly&>(*root);
            const VorEntityPtr<VorHierarchy> old = unit.child(0);
            const auto rack = assembly("rack", {});
            if (!before) {
                unit.replaceChild(old, rack);
                // Puts a state on disk in which the new rack has no children. The references
                // mustn't be given up for that, as the children follow within the same session.
                ASSERT_TRUE(write(&unit)); // while it is still empty
            }
            // Takes child 0 until none is left, which keeps the order. The pointer holds each
            // child while it belongs to neither rack.
            for (auto& from = static_cast<VorAssembly&>(*old); from.numChildren() > 0;) {
                const VorEntityPtr<VorHierarchy> child = from.child(0);
                from.removeChild(child);
                rack->addChild(child);
            }
            // Here the new rack is already full when it takes the place, and the old one is empty.
            if (before) unit.replaceChild(old, rack);
            // Ends one session of two, so the same parts pass through two successive editions of
            // their rack.
            ASSERT_TRUE(write(&unit));
        }
        const auto top = read("out/top.jt");
        EXPECT_TRUE(codes.empty()) << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), marks);
        fs::remove_all(directory / "out");
    }
}

// As a translator does it each night. What the nodes were called stands beside the references.
TEST_F(References, IntoAFileThatIsWrittenAnewLeadToWhatWasMeantOrNowhere) {
    using H = VorHierarchy;
    constexpr auto none = H::VorREFID_UNKNOWN, item = H::VorITEM_REFID_PDM, itemCAD = H::VorITEM_REFID_CAD,
                   place = H::VorINST_REFID_PDM, clone = H::VorINST_CLONE_PDM;
    // A node as the translator writes it. The mark is for the test alone, which follows nodes by
    // it; the other members are what the files say.
    struct Child {
        const char *mark, *name;
        int id;
        H::VorRefIdType type;
        const char* value;
        // A second identifier, for the place in CAD, beside the one of the given type. Left empty,
        // it isn't set.
        const char* placeCAD = "";
    };
    using Children = std::vector<Child>;
    using Marks = std::map<int, std::string>;
    // The children of the box on the first night, those on the next, and where the references must
    // lead after it. In no case is anything known of the time between, unlike in the tests that
    // edit a file they have read.
    const struct {
        const char* what;
        Children before, after;
        // The key is the index in before. In "copies of one item", a and b share item 1 and c has
        // item 2; the next file holds one of item 1 and c. So 2 leads to c for certain, 0 takes
        // the one copy that is there, and 1 is left with "?".
        Marks marks;
        // isGuessed says that the import must report at least one VorID_FAULT. That is apart from
        // a loss: in "another item" reference 0 ends at "?" although nothing is guessed.
        // isBoxKnown gives the box an identifier too, which then belongs to each path through it.
        bool isGuessed, isBoxKnown = false;
    } cases[] = {
        {"another item",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, item, "2"}},
         {{"b", "pin", 0, item, "2"}},
         {{0, "?"}, {1, "b"}},
         false},
        {"the next edition of an item",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, item, "2"}},
         {{"a", "pin", 0, item, "3"}, {"b", "pin", 1, item, "2"}},
         {{0, "a"}, {1, "b"}},
         true},
        {"a newcomer in front",
         {{"a", "pin", 0, itemCAD, "1"}, {"b", "pin", 1, itemCAD, "2"}},
         {{"new", "pin", 0, itemCAD, "3"}, {"a", "pin", 1, itemCAD, "1"}, {"b", "pin", 2, itemCAD, "2"}},
         {{0, "a"}, {1, "b"}},
         false},
        {"copies of one item",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, item, "1"}, {"c", "pin", 2, item, "2"}},
         {{"a", "pin", 0, item, "1"}, {"c", "pin", 1, item, "2"}},
         {{0, "a"}, {1, "?"}, {2, "c"}},
         true},
        {"a copy in front, under another name",
         {{"a", "pin left", 0, item, "1"}, {"b", "nut", 0, item, "2"}},
         {{"new", "pin right", 0, item, "1"}, {"a", "pin left", 0, item, "1"}, {"b", "nut", 0, item, "2"}},
         {{0, "a"}, {1, "b"}},
         false},
        {"a copy in front, under the same name",
         {{"a", "pin", 0, item, "1"}},
         {{"new", "pin", 0, item, "1"}, {"a", "pin", 1, item, "1"}},
         {{0, "new"}},
         true},
        {"copies, all under other names",
         {{"a", "pin", 0, item, "1"}},
         {{"a", "pin left", 0, item, "1"}, {"new", "pin right", 0, item, "1"}},
         {{0, "a"}},
         true},
        {"another name", {{"a", "pin", 0, item, "1"}}, {{"a", "peg", 0, item, "1"}}, {{0, "a"}}, false},
        {"a newcomer before copies, where CAD counts all places anew",
         {{"a", "pin", 0, item, "1", "1"}, {"b", "pin", 1, item, "1", "2"}},
         {{"new", "nut", 0, item, "2", "1"},
          {"a", "pin", 0, item, "1", "2"},
          {"b", "pin", 1, item, "1", "3"}},
         {{0, "a"}, {1, "b"}},
         false},
        {"one of three copies leaves, and CAD keeps the numbers of places",
         {{"a", "pin", 0, item, "1", "1"}, {"b", "pin", 1, item, "1", "2"}, {"c", "pin", 2, item, "1", "3"}},
         {{"b", "pin", 0, item, "1", "2"}, {"c", "pin", 1, item, "1", "3"}},
         {{0, "?"}, {1, "b"}, {2, "c"}},
         true},
        {"one of three copies leaves, and CAD counts the copies of each item anew",
         {{"n", "nut", 0, item, "2", "1"},
          {"a", "pin", 0, item, "1", "1"},
          {"b", "pin", 1, item, "1", "2"},
          {"c", "pin", 2, item, "1", "3"}},
         {{"n", "nut", 0, item, "2", "1"}, {"b", "pin", 0, item, "1", "1"}, {"c", "pin", 1, item, "1", "2"}},
         {{0, "n"}, {1, "b"}, {2, "c"}, {3, "?"}},
         true},
        {"another clone",
         {{"a", "pin", 0, clone, "7"}, {"b", "pin", 1, clone, "8"}, {"c", "pin", 2, clone, "9"}},
         {{"b", "pin", 0, clone, "8"}, {"c", "pin", 1, clone, "9"}},
         {{0, "?"}, {1, "b"}, {2, "c"}},
         false},
        {"places that are counted",
         {{"a", "pin", 0, place, "1"}, {"b", "nut", 0, place, "2"}},
         {{"b", "nut", 0, place, "1"}},
         {{0, "b"}, {1, "?"}},
         true},
        {"places that are counted on all levels, so that the text says all",
         {{"a", "pin", 0, place, "1"}, {"b", "nut", 0, place, "2"}},
         {{"b", "nut", 0, place, "1"}},
         {{0, "b"}, {1, "?"}},
         true,
         true},
        {"a place of which another item is known, in another order",
         {{"a", "pin", 0, place, "1"}, {"b", "pin", 1, item, "2"}},
         {{"b", "pin", 0, item, "2"}, {"a", "pin", 1, place, "1"}},
         {{0, "a"}, {1, "b"}},
         false},
        {"the same, and one has left",
         {{"a", "pin", 0, place, "1"}, {"b", "pin", 1, item, "2"}, {"c", "pin", 2, item, "3"}},
         {{"c", "pin", 0, item, "3"}, {"b", "pin", 1, item, "2"}},
         {{0, "?"}, {1, "b"}, {2, "c"}},
         false},
        {"a newcomer in the place of a part that only the host had added",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, none, ""}},
         {{"a", "pin", 0, item, "1"}, {"new", "pin", 1, item, "2"}},
         {{0, "a"}, {1, "new"}},
         true},
        {"a part that nobody else knows in the place of another",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, item, "2"}},
         {{"new", "pin", 0, none, ""}, {"b", "pin", 1, item, "2"}},
         {{0, "new"}, {1, "b"}},
         true},
        {"nothing new",
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, place, "2"}, {"c", "nut", 0, none, ""}},
         {{"a", "pin", 0, item, "1"}, {"b", "pin", 1, place, "2"}, {"c", "nut", 0, none, ""}},
         {{0, "a"}, {1, "b"}, {2, "c"}},
         false},
    };
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto box = [&](const Children& children, bool isKnown) {
        const auto box = assembly("box", {});
        if (isKnown) box->setReferenceId(place, "9");
        for (const Child& child : children) {
            // The id is passed on purpose, since a translator numbers anew each night: the pin
            // with id 1 on the first night may well have id 0 on the next.
            const VorEntityPtr<VorPart> part =
                marked(VorEntityFactory::createPart(child.name, 1, child.id), child.mark);
            // Without a type the part stays one that no other system can name, so only its name,
            // version and id remain to go by.
            if (child.type != none) part->setReferenceId(child.type, child.value);
            if (*child.placeCAD) part->setReferenceId(H::VorINST_REFID_CAD, child.placeCAD);
            box->addChild(part);
        }
        return box;
    };
    VorMotionManager& motions = *VorEntityFactory::getMotionManager();
    constexpr VorMotionManager::MotionFormat formats[] = {
        VorMotionManager::VorMotionFormat1, VorMotionManager::VorMotionFormat2,
        VorMotionManager::VorMotionFormat3, VorMotionManager::VorMotionFormat4};
    // The names take the members in the order of their declaration, so a new member of the struct
    // needs a name here as well.
    for (const auto& [what, before, after, marks, isGuessed, isBoxKnown] : cases) {
        {
            const auto old = box(before, isBoxKnown), top = assembly("top", {old});
            VorMotionGroup* const group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
            // Motion i goes to the same child as reference i, so that both can be held against the
            // same map later.
            for (int i = 0; i < old->numChildren(); ++i) {
                refer(top, {old, old->child(i)}, i);
                content::addMotion(*group, {old, old->child(i)}, {5. + i});
            }
            ASSERT_TRUE(write(top));
            // Each format writes a file whose name is its number; the loop further down puts the
            // same name together again. They have to be written now, while the first night's nodes
            // exist.
            for (const auto format : formats)
                ASSERT_TRUE(motions.exportMotionGroup(group, (directory / "out").c_str(), format,
                                                      std::to_string(format).c_str()));
        }
        // The product is saved once by a host that has loaded only its first level. What the file
        // says of nodes below must survive this, or the import has nothing left to compare the new
        // box with.
        importer->setFileImportOption(I::VorLOAD_FIRST); // who doesn't read the nodes hands that on
        ASSERT_TRUE(write(read("out/top.jt")));
        importer->setFileImportOption(I::VorLOAD_ALL);
        // Overwrites out/box.jt without having read it, as a translator does. Nothing links the
        // new nodes with the old ones but what both files say of them.
        ASSERT_TRUE(write(box(after, isBoxKnown)));
        VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        // Counts one kind of fault instead of comparing the list, because lost references add
        // codes of their own.
        EXPECT_EQ(std::ranges::count(codes, VorFault::VorID_FAULT) > 0, isGuessed) << what << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), marks) << what;
        for (const auto format : formats) {
            VorUnits units;
            const std::string file = "out/" + std::to_string(format) + ".lkm";
            // Has to be there before the import, since its text is taken right after to see what
            // that import said.
            const Messages warnings;
            const VorMotionGroup* const group =
                motions.importMotionGroup(top, (directory / file).c_str(), units);
            const std::string said = warnings.text();
            Marks moved;
            // If no group could be read, moved stays empty and the comparison below fails, without
            // a null pointer being followed.
            for (int i = 0; group && i < group->numMotions(); ++i) {
                VorMotion* motion = nullptr;
                group->getMotion(i, motion);
                VorHierarchy* last = nullptr;
                motion->getOccurrencePath().getLastLinkNode(last);
                // A path without a last node leaves the null pointer in place, so that a motion
                // which leads nowhere can be compared with "?" too.
                moved[i] = markOf(last);
            }
            EXPECT_EQ(moved, marks) << what << file;
            // Motions must be silent only when each one was found for certain; a guess and a loss
            // both call for a message.
            const bool isLost = std::ranges::count(marks, "?", &Marks::value_type::second) > 0;
            EXPECT_EQ(said.empty(), !isGuessed && !isLost) << what << file << said;
        }
        // Writes the product after its references have been settled. Read once more, they must
        // lead to the same nodes, so a guess mustn't be made anew with another result.
        ASSERT_TRUE(write(top));
        top = read("out/top.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), marks) << what << " again";
        // Lets go of the product before the files it came from are deleted.
        top.reset();
        fs::remove_all(directory / "out");
    }
}

// The next night's file is the same as the first one, though a host has edited that in between.
TEST_F(References, IntoAFileThatIsWrittenAsOnTheFirstDayLeadToWhatWasMeantSince) {
    const auto box = [this] { return boxOfPins({"a", "b", "c"}); };
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(assembly("top", {box()})));
    {
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        auto* const top = static_cast<VorAssembly*>(root.get());
        auto* const edited = static_cast<VorAssembly*>(top->child(0));
        // Removes a, so b and c become children 0 and 1. They then get the ids 0 and 1, and the
        // references are given for these.
        edited->removeChild(0);
        for (const int i : {0, 1}) ASSERT_TRUE(edited->child(i)->setId(i));
        for (const int i : {0, 1}) refer(top, {edited, edited->child(i)}, i);
        ASSERT_TRUE(write(root));
    }
    // Writes a, b and c as on the first day. The numbers 0 and 1 of the edited box now belong to
    // others, and the references must still reach b and c.
    ASSERT_TRUE(write(box()));
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected);
}

// What the new file remembers of names begins with itself, though its children were called alike before.
TEST_F(References, IntoAFileThatIsWrittenAnewLeadToWhatWasMeantAfterAnEditOfItAlone) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (const bool isEditedBefore : {false, true}) {
        SCOPED_TRACE(isEditedBefore);
        ASSERT_TRUE(write(assembly("top", {boxOfPins({"c", "a", "b"})})));
        {
            const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
            auto* const top = static_cast<VorAssembly*>(root.get());
            auto* const pins = static_cast<VorAssembly*>(top->child(0));
            // In this run the host first drops c and renumbers a and b, so the product is written
            // with other ids than those in the translator's file.
            if (isEditedBefore) {
                pins->removeChild(0);
                for (const int i : {0, 1}) ASSERT_TRUE(pins->child(i)->setId(i));
            }
            // The bool counts as 1 while c is still in front, which makes a and b children 1 and
            // 2; without c they are 0 and 1. Either way reference 0 means a and reference 1 means
            // b.
            for (const int i : {0, 1}) refer(top, {pins, pins->child(i + !isEditedBefore)}, i);
            ASSERT_TRUE(write(root));
        }
        // Neither order puts a and b where they stood when the references were written: either c
        // is in front again, or b has changed places with c.
        ASSERT_TRUE(write(isEditedBefore ? boxOfPins({"c", "a", "b"}) : boxOfPins({"b", "a", "c"})));
        {
            const VorEntityPtr<VorHierarchy> pins = read("out/box.jt");
            // Renames two of the three pins in the new file. The names it remembers from then on
            // were given to its own nodes, and mustn't be taken for those that the product knew.
            for (const int i : {0, 1}) static_cast<VorAssembly&>(*pins).child(i)->setName("bolt");
            ASSERT_TRUE(write(pins));
        }
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected);
    }
}

// The newcomer has the text that a path in the file above had before.
TEST_F(References, ThatAreNewLeadToWhatHasTheNameOfAnotherSinceAFileWasWrittenAnew) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        SCOPED_TRACE(late);
        const auto top = assembly("top", {boxOfPins({"a", "b"})});
        auto* const old = static_cast<VorAssembly*>(top->child(0));
        // Given for a, which is child 0 at this time. The new file puts b there.
        refer(top, {old, old->child(0)}, 0);
        ASSERT_TRUE(write(top));
        ASSERT_TRUE(write(boxOfPins({"b", "a"})));
        importer->setLateLoadOption(late);
        {
            const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
            auto* const again = static_cast<VorAssembly*>(root.get());
            auto* const pins = static_cast<VorAssembly*>(again->child(0));
            // Child 0 is b by now, so this path reads just as the one for a did in the file on
            // disk. Both are in the product at once and have to be kept apart.
            refer(again, {pins, pins->child(0)}, 1);
            const auto paint = models::material(.5F, VorAttrib::VorSHARED);
            again->addAttrib(paint);
            VorReference way;
            // The override holds the same new path as a second kind of reference, which found
            // doesn't cover; it is checked by itself at the end.
            EXPECT_TRUE(way.setPath(pathOf({pins, pins->child(0)})) && paint->setOverride(way));
            // Checked in memory first: the old reference must already lead to a and the new one to
            // b before the save.
            EXPECT_EQ(found(again), expected);
            ASSERT_TRUE(write(root));
        }
        // The last read is the same in both runs, so a difference can come only from the session
        // before, which wrote the product with late loading or without.
        importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(root.get())), expected);
        EXPECT_EQ(markOf(overriddenBy(*root)), "b");
    }
}

// Who has the names of the parts alone can't tell them, and mustn't settle it. Nor does one that is read.
TEST_F(References, IntoAFileThatIsWrittenAnewOutlastASaveByWhoHasLoadedSomeOfIt) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The new box holds b, c and a. With 0 no part is read, with 1 only b, with 2 also c. The pin
    // a, which reference 0 means, is never among them, so the session can't know where that should
    // lead.
    for (const int numParts : {0, 1, 2}) {
        SCOPED_TRACE(numParts);
        const auto top = assembly("top", {boxOfPins({"a", "b", "c"})});
        auto* const old = static_cast<VorAssembly*>(top->child(0));
        for (const int i : {0, 1}) refer(top, {old, old->child(i)}, i);
        ASSERT_TRUE(write(top));
        ASSERT_TRUE(write(boxOfPins({"b", "c", "a"})));
        importer->setFileImportOption(I::VorLOAD_FIRST);
        {
            const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
            auto* const pins = static_cast<VorAssembly*>(static_cast<VorAssembly*>(root.get())->child(0));
            // Loads the children of the box as nodes without their parts, from the file that was
            // written anew.
            ASSERT_TRUE(pins->loadAssembly((directory / "out/box.jt").c_str()));
            for (int i = 0; i < numParts; ++i) {
                VorString file;
                pins->child(i)->getJtFilename(file);
                ASSERT_TRUE(static_cast<VorPart*>(pins->child(i))->loadPart(file));
            }
            // This save has to hand on what the product said of the pins. If it wrote down a
            // choice between nodes it couldn't tell apart, the full read below would find the
            // wrong ones.
            ASSERT_TRUE(write(root));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(root.get())), expected);
    }
}

// Only the files of the parts tell who is who, and these come last.
TEST_F(References, OfALeaderIntoAFileThatIsWrittenAnewAwaitThePartsInHalfAModel) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto top = assembly("top", {boxOfPins({"a"})});
        auto* const pins = static_cast<VorAssembly*>(top->child(0));
        auto& note = static_cast<VorPMINote&>(*VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
        note.addLeader();
        note.setLeaderReference(0, 1, 49, pathOf({pins, pins->child(0)}), Visible);
        ASSERT_TRUE(write(top));
    }
    // Puts b in front of a, so the place where a stood now has another pin of the same name.
    ASSERT_TRUE(write(boxOfPins({"b", "a"})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
    auto* const top = static_cast<VorAssembly*>(root.get());
    auto* const pins = static_cast<VorAssembly*>(top->child(0));
    // A host loads its model level by level here: first the children of the box, then each part
    // from the file that its node names.
    ASSERT_TRUE(pins->loadAssembly((directory / "out/box.jt").c_str()));
    for (int i = 0; i < 2; ++i) {
        VorString file;
        pins->child(i)->getJtFilename(file);
        ASSERT_TRUE(static_cast<VorPart*>(pins->child(i))->loadPart(file));
    }
    VorPMIEntity* note = nullptr;
    int id = 0, type = 0;
    VorString path;
    // Asks for the path only now that both parts are there. The first call fills note before the
    // second one uses it.
    ASSERT_TRUE(top->getPMI(0, note, VorEntity::VorPMINOTE) &&
                static_cast<VorPMINote*>(note)->getLeaderReference(0, id, type, path));
    EXPECT_EQ(markAt(top, path), "a");
}

// Who calls their assembly otherwise has read that, but not its parts.
TEST_F(References, IntoAFileThatIsWrittenAnewOutlastAnEditOfItsPlaceInHalfAModel) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    using Edit = std::function<void(VorAssembly & top)>;
    const Edit rename = [](VorAssembly& top) { top.child(0)->setName("crate"); };
    const Edit renumber = [](VorAssembly& top) { top.child(0)->setId(7); };
    // Puts the box one level deeper. It is out of the tree for a moment, so the pointer has to
    // keep it.
    const Edit move = [](VorAssembly& top) {
        const VorEntityPtr<VorHierarchy> box = top.child(0);
        const auto group = assembly("group", {});
        top.removeChild(box);
        top.addChild(group);
        group->addChild(box);
    };
    for (const Edit& edit : {rename, renumber, move}) {
        const auto top = assembly("top", {boxOfPins({"a", "b"})});
        auto* const old = static_cast<VorAssembly*>(top->child(0));
        for (const int i : {0, 1}) refer(top, {old, old->child(i)}, i);
        ASSERT_TRUE(write(top));
        // Only the first level is read, so the edits change the way to the box while its pins are
        // unknown. The references have to be written with the new way and still say which pins
        // were meant.
        importer->setFileImportOption(I::VorLOAD_FIRST);
        {
            const VorEntityPtr<VorHierarchy> half = read("out/top.jt");
            edit(static_cast<VorAssembly&>(*half));
            ASSERT_TRUE(write(half));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto next = boxOfPins({"b", "a"});
        // After the renaming the product refers to crate.jt. The next file must have that name as
        // well, or it would lie beside the one that is read.
        if (fs::exists(directory / "out/crate.jt")) next->setName("crate");
        ASSERT_TRUE(write(next));
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(root.get())), expected);
        fs::remove_all(directory / "out");
    }
}

// What a file says of parts outlasts a save by who has read their assembly without them.
TEST_F(References, IntoAFileThatIsWrittenAnewAfterHalfAModelWasSavedLeadToWhatWasMeant) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const VorEntityPtr<VorPart> a = knownPin("a"), b = knownPin("b");
        const auto box = assembly("box", {a, b}), top = assembly("top", {box});
        refer(top, {box, a}, 0);
        refer(top, {box, b}, 1);
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        // Adds a pin to an assembly whose other parts haven't been read. Writing the box must not
        // drop what its file said of a and b.
        static_cast<VorAssembly*>(static_cast<VorAssembly*>(top.get())->child(0))->addChild(knownPin("c"));
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    // The new file has b in front of a and no longer holds c, so the references can't go by
    // position.
    ASSERT_TRUE(write(assembly("box", {knownPin("b"), knownPin("a")})));
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected);
}

// Who reads a file before writing it goes on to follow its nodes. What these were called elsewhere tells
// nothing.
TEST_F(References, IntoFilesThatAreEditedAloneFollowWhatTheseRemember) {
    constexpr auto item = VorHierarchy::VorITEM_REFID_PDM, place = VorHierarchy::VorINST_CLONE_PDM;
    // All pins here have the same name and version. Only their items tell them apart, and some
    // edits change these.
    const auto pin = [&](const char* mark, const char* itemId) {
        const VorEntityPtr<VorPart> part = marked(VorEntityFactory::createPart("pin", 1), mark);
        part->setReferenceId(item, itemId);
        return part;
    };
    // One read, edit and write of the file named here, which may be that of the box or that of a
    // part.
    struct Session {
        const char* file;
        std::function<void(VorHierarchy& root)> edit;
    };
    const auto revise = [&](VorHierarchy& part) { part.setReferenceId(item, "2"); };
    // The edit outlives this call, so it takes a copy of what it needs.
    const auto add = [&](const char* itemId) {
        return [=](VorHierarchy& box) { static_cast<VorAssembly&>(box).addChild(pin("new", itemId)); };
    };
    // In the first case, a begins as item 1 and becomes item 2 in its own file. Then a new pin of
    // item 2 joins the box. The item fits both, and the reference must stay with a, which was
    // there before.
    const struct {
        const char *what, *end;
        std::vector<Session> sessions;
        // Gives the box an identifier as well. The cases with it repeat a revision of the item
        // under a path whose text, by their description, contains it.
        bool hasItemInText = false;
    } cases[] = {
        {"a part that was revised, and one more", "a", {{"out/pin.jt", revise}, {"out/box.jt", add("2")}}},
        {"the same, where the text of the path says its item",
         "a",
         {{"out/pin.jt", revise}, {"out/box.jt", add("2")}},
         true},
        {"a part that was revised, and later renamed",
         "a",
         {{"out/pin.jt", revise},
          {"out/box.jt", [](VorHierarchy& box) { static_cast<VorAssembly&>(box).child(0)->setName("peg"); }}},
         true},
        {"a part that was removed, and later one of the same item",
         "?",
         {{"out/box.jt", [](VorHierarchy& box) { static_cast<VorAssembly&>(box).removeChild(0); }},
          {"out/box.jt", add("1")}}},
        {"a place that other systems know from now on",
         "a",
         {{"out/box.jt",
           [&](VorHierarchy& box) {
               // From now on a has an identifier for its place, and the newcomer gets the item
               // that a was known by. The reference mustn't go over to it.
               static_cast<VorAssembly&>(box).child(0)->setReferenceId(place, "7");
               add("1")(box);
           }}}},
    };
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (const auto& [what, end, sessions, hasItemInText] : cases) {
        {
            const VorEntityPtr<VorPart> a = pin("a", "1");
            const auto box = assembly("box", {a}), top = assembly("top", {box});
            if (hasItemInText) box->setReferenceId(item, "3");
            refer(top, {box, a}, 0);
            ASSERT_TRUE(write(top));
        }
        for (const auto& [file, edit] : sessions) {
            const VorEntityPtr<VorHierarchy> root = read(file);
            edit(*root);
            ASSERT_TRUE(write(root));
        }
        const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
        // Rules out guesses alone. The case that ends at "?" may report its loss under another
        // code.
        EXPECT_EQ(std::ranges::count(codes, VorFault::VorID_FAULT), 0) << what << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get()))[0], end) << what;
        fs::remove_all(directory / "out");
    }
}

// The file with the path holds the place as well.
TEST_F(References, LeadToTheSamePlacesWhateverItemsTheFilesOfPartsHold) {
    exporter->setExportOption(X::VorPER_PART);
    const VorEntityPtr<VorPart> pin = marked(VorEntityFactory::createPart("pin", 1, 0), "a");
    // The item is set before the first write, so the product's file and the part's file agree on
    // it until the part is revised.
    pin->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "1");
    {
        const auto box = assembly("box", {pin}), top = assembly("top", {box});
        refer(top, {box, pin}, 0);
        ASSERT_TRUE(write(top));
    }
    fs::path file;
    // The folder of the part is found by searching, not assumed. The path is made relative to the
    // test's directory because read takes it in that form.
    for (const auto& entry : fs::recursive_directory_iterator(directory / "out"))
        if (entry.path().filename() == "pin.jt") file = fs::relative(entry.path(), directory);
    const VorEntityPtr<VorHierarchy> next = read(file.string());
    next->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "2");
    // Goes back to the folder that it came from, so that the product picks up the revised part
    // there. Only the item in the part's file differs then, and this must not count as a guess.
    ASSERT_TRUE(write(next, file.parent_path().string()));
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    EXPECT_EQ(std::ranges::count(codes, VorFault::VorID_FAULT), 0) << messages;
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected);
}

TEST_F(References, ThatAnImportCannotLeadAreFaults) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Three holders of a path that are filled through different calls; each must report on import
    // when its node can't be found.
    enum Kind { leader, feature, view };
    const auto boltWithView = [] {
        const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1, 0);
        // The 6 is the id that the reference to a view names below, so that it has something to
        // lead to before the edit.
        VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, bolt)->setId(6);
        return bolt;
    };
    const auto check = [&](Kind kind, bool hasNamesakeBelow) {
        {
            // With a namesake, the rack holds a second bolt with the same name, version, id and
            // view. Otherwise it holds a nut, which nothing can mistake for the bolt.
            const auto bolt = boltWithView(), other = hasNamesakeBelow ? boltWithView() : part("nut");
            const auto box = assembly("box", {bolt, assembly("rack", {other})}), top = assembly("top", {box});
            const VorString path = pathOf({box, bolt});
            if (kind == leader) {
                auto& note =
                    static_cast<VorPMINote&>(*VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
                note.addLeader();
                note.setLeaderReference(0, 1, 49, path, Visible);
            } else if (kind == feature) {
                VorFeature* const seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
                seam->addAssociatedGeometry(1, 49, path);
                top->addFeature(seam);
            } else {
                VorPMIReference first;
                first.setPath(path);
                first.setEntityId(6);
                first.setEntityType(98);
                top->setDefaultModelView(first);
            }
            ASSERT_TRUE(write(top));
        }
        {
            const VorEntityPtr<VorHierarchy> box = read("out/box.jt");
            // Takes away the bolt that the path names; the rack with its part remains.
            static_cast<VorAssembly&>(*box).removeChild(0);
            ASSERT_TRUE(write(box));
        }
        // The tree isn't needed, only the codes that reading it leaves. They must consist of a
        // single fault: VorID_FAULT if a namesake may be taken, VorPMI_FAULT if there is nothing
        // to take.
        read("out/top.jt");
        // That may be the one that was meant, moved there.
        EXPECT_EQ(codes, Codes{hasNamesakeBelow ? VorFault::VorID_FAULT : VorFault::VorPMI_FAULT})
            << kind << messages;
        fs::remove_all(directory / "out");
    };
    for (const Kind kind : {leader, feature, view})
        for (const bool hasNamesakeBelow : {false, true}) check(kind, hasNamesakeBelow);
}

TEST_F(References, ThatAnExportReadsLateSayWhichNodeWasLikeliest) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1, 0),
                                other = VorEntityFactory::createPart("bolt", 1, 0);
    const auto box = assembly("box", {bolt, assembly("rack", {other})}), top = assembly("top", {box});
    static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top))
        ->addReference(1, 49, pathOf({box, bolt}), -1);
    ASSERT_TRUE(write(top));
    // Done after the product was written, and only the box is written again. So out/top.jt still
    // names the bolt that out/box.jt no longer has, while one like it stands in the rack.
    box->removeChild(bolt);
    ASSERT_TRUE(write(box));
    // With late loading the import leaves the reference as it is and reports nothing. The export
    // has to find its node, so the fault comes from the write.
    importer->setLateLoadOption(VorCADImporter::VorLATE_LOAD_ON);
    const VorEntityPtr<VorHierarchy> again = read("out/top.jt");
    EXPECT_EQ(codes, Codes{}) << messages;
    ASSERT_TRUE(write(again));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;
}

TEST_F(References, InOtherFilesLeadToWhatHasGotTheIdOfASiblingAsTheExportSays) {
    const auto bolts = [] {
        return assembly("box", {VorEntityPtr<VorPart>(VorEntityFactory::createPart("bolt", 1, 0)),
                                VorEntityPtr<VorPart>(VorEntityFactory::createPart("bolt", 1, 1))});
    };
    ASSERT_TRUE(write(bolts()));
    const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
    auto& box = static_cast<VorAssembly&>(*root);
    // Leaves the id 0 to nobody. That alone misleads no reference in another file, so the write
    // says nothing.
    box.child(0)->setId(7);
    ASSERT_TRUE(write(&box));
    EXPECT_EQ(codes, Codes{}) << messages;
    // The second bolt takes the id that its sibling had in the file before. References elsewhere
    // that name the id 0 would now lead to it, and the export has to say so.
    box.child(1)->setId(0);
    ASSERT_TRUE(write(&box));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;
    // Nothing has changed since, so the same warning isn't given twice.
    ASSERT_TRUE(write(&box));
    EXPECT_EQ(codes, Codes{}) << messages;
}

TEST_F(References, IntoAFileThatIsSavedAgainAloneLeadToNoNewcomer) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto bolt = marked(VorEntityFactory::createPart("bolt", 1), "bolt");
        const auto box = assembly("box", {bolt});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box});
        refer(top, {box, bolt}, 0);
        ASSERT_TRUE(write(top));
        // Goes on with the nodes that were just written, without reading the file. The renamed
        // part must be followed and the newcomer with its old name passed over, though only the
        // box is written this time.
        bolt->setName("screw");
        box->addChild(marked(VorEntityFactory::createPart("bolt", 1), "newcomer"));
        ASSERT_TRUE(write(box));
    }
    const auto top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), (std::map<int, std::string>{{0, "bolt"}}));
}

TEST_F(References, OfAllKindsIntoAFileThatIsChangedAloneLeadToTheNextEdition) {
    using E = VorEntity;
    constexpr int plane = 49;
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Returns the first annotation of the type and creates one only if there is none. So the
    // functions that give a path and those that ask for it reach the same annotation, also in a
    // tree that was just read.
    const auto annotation = [](VorUnitHierarchy& node, E::TypeID type) {
        VorPMIEntity* found = nullptr;
        return node.getPMI(0, found, type) ? found : VorEntityFactory::createPMI(type, &node);
    };
    int id = 0, type = 0;
    // For each kind of holder, one function that puts a path in and one that reads it back. If
    // there is nothing to read, some leave the path as it was, so the comparison with "next"
    // fails.
    const struct {
        const char* what;
        std::function<void(VorUnitHierarchy&, const VorString&)> give;
        std::function<void(VorUnitHierarchy&, VorString&)> ask;
    } kinds[] = {
        {"leader",
         [&](VorUnitHierarchy& top, const VorString& path) {
             auto& note = static_cast<VorPMINote&>(*annotation(top, E::VorPMINOTE));
             note.addLeader();
             note.setLeaderReference(0, 1, plane, path, Visible);
         },
         [&](VorUnitHierarchy& top, VorString& path) {
             static_cast<VorPMINote*>(annotation(top, E::VorPMINOTE))->getLeaderReference(0, id, type, path);
         }},
        {"view",
         [&](VorUnitHierarchy& top, const VorString& path) {
             static_cast<VorPMIModelView*>(annotation(top, E::VorPMIMODELVIEW))->addMember(1, plane, path);
         },
         [&](VorUnitHierarchy& top, VorString& path) {
             static_cast<VorPMIModelView*>(annotation(top, E::VorPMIMODELVIEW))->getMember(0, id, type, path);
         }},
        {"section",
         [&](VorUnitHierarchy& top, const VorString& path) {
             static_cast<VorPMISection*>(annotation(top, VorPMISection::classTypeID()))
                 ->addComponentReference(1, path);
         },
         [&](VorUnitHierarchy& top, VorString& path) {
             static_cast<VorPMISection*>(annotation(top, VorPMISection::classTypeID()))
                 ->getComponentReference(0, id, path);
         }},
        {"group",
         [&](VorUnitHierarchy& top, const VorString& path) {
             static_cast<VorPMIDesignGroup*>(annotation(top, VorPMIDesignGroup::classTypeID()))
                 ->addEntity(1, plane, path);
         },
         [&](VorUnitHierarchy& top, VorString& path) {
             static_cast<VorPMIDesignGroup*>(annotation(top, VorPMIDesignGroup::classTypeID()))
                 ->getEntity(0, id, type, path);
         }},
        {"override",
         [](VorUnitHierarchy& top, const VorString& path) {
             const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
             VorReference way;
             way.setPath(path);
             top.addAttrib(paint);
             paint->setOverride(way);
         },
         [](VorUnitHierarchy& top, VorString& path) {
             VorMaterial* paint = nullptr;
             VorReference way;
             if (top.getMaterial(paint) && paint->getOverride(way, 1)) way.getPath(path);
         }},
        {"default view",
         [](VorUnitHierarchy& top, const VorString& path) {
             VorPMIReference view;
             view.setPath(path);
             // The 6 is the id of the model view that each edition of the bolt gets below, so the
             // next edition has a matching view too.
             view.setEntityId(6);
             view.setEntityType(98);
             top.setDefaultModelView(view);
         },
         [](VorUnitHierarchy& top, VorString& path) {
             VorPMIReference view;
             if (top.getDefaultModelView(view)) view.getPath(path);
         }},
    };
    const auto bolt = [this](int version, const char* mark) {
        const auto made = marked(VorEntityFactory::createPart("bolt", version), mark);
        VorEntityFactory::createPMI(E::VorPMIMODELVIEW, made)->setId(6);
        return made;
    };
    {
        const auto old = bolt(1, "old");
        const auto box = assembly("box", {old});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box});
        for (const auto& kind : kinds) kind.give(*top, pathOf({box, old}));
        // Comes after the kinds, because annotation takes a note that is already there: the other
        // way round, the leader would share the note that refer makes.
        refer(top, {box, old}, 0); // a note and a feature
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        // Version 2 takes the place of version 1 in the box's file alone, so all holders in the
        // product still name the old edition when they are read.
        box->replaceChild(box->child(0), bolt(2, "next"));
        ASSERT_TRUE(write(box));
    }
    // The first trip reads the file from before the edit, the second the one that the first wrote.
    // So the next edition must be found and also be written down as the node that is meant from
    // then on, without a fault in either.
    for (int trip = 0; trip < 2; ++trip) {
        const VorEntityPtr<VorHierarchy> root = read("out/top.jt");
        EXPECT_EQ(codes, Codes{}) << messages;
        auto* const top = static_cast<VorAssembly*>(root.get());
        for (const auto& kind : kinds) {
            VorString path;
            kind.ask(*top, path);
            EXPECT_EQ(markAt(top, path), "next") << kind.what;
        }
        ASSERT_TRUE(write(top));
    }
}

} // namespace
