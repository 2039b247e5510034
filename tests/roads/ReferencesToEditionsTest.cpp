/*
 * Replaces children of small assemblies through replaceChild and checks where notes, paths and
 * material overrides that led to the old child lead afterwards. The tests tell equal-looking parts
 * apart by marks: refer ties a numbered way to a node, and found gives back the mark that each
 * number reaches now. That is compared with expected, the fixture's map, in which a test
 * overwrites just the numbers whose target should change. Many tests then pass the model through
 * travelled and compare again, so the answer has to hold beyond the objects at hand. Old editions
 * are held or released on purpose, as a reference may have to lead on from one that is gone.
 */
#include "References.h"

#include <pthread.h>

#include <functional>

// What led to a node that a host replaced leads to the next edition of it.

namespace {

using models::assembly;
using models::part;
using models::placed;

// A host's thread may have little room on its stack.
TEST_F(References, HoldThroughThousandsOfEditionsThatAHostKeeps) {
    // It captures the locals of this function by reference, so the thread has to end before they
    // do; the join below sees to that.
    std::function<void()> work = [&] {
        // With 512 KiB of stack, 5000 editions leave about 104 bytes for each, so a search that
        // calls itself once per edition would run out of room.
        constexpr int many = 5000;
        const auto top = assembly("top", {part("bolt")});
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
        note->addReference(1, 49, pathOf({top->child(0)}), -1);
        std::vector<VorEntityPtr<VorHierarchy>> kept;
        // Asks the note anew each time and follows the text that it gives from top, so it tells
        // where the note leads at that moment.
        const auto target = [&] {
            int id = 0, type = 0;
            VorString text;
            note->getReference(0, id, type, text);
            return markAt(top, text);
        };
        for (int i = 0; i < many; ++i) {
            // The pointer is taken before the replacement, so that each old edition outlives its
            // place and the whole row of them stays in memory.
            kept.emplace_back(top->child(0));
            top->replaceChild(top->child(0), part("bolt"));
        }
        // Marks come only after all replacements, so the bolts are alike until then and a mark
        // shows which edition was reached. The middle one is kept[2500].
        marked(top->child(0), "last"), marked(kept[many / 2], "middle");
        EXPECT_EQ(target(), "last");
        // An old edition comes back to the place. Following replacements from kept[2500] leads
        // over the later ones to the last and from there to kept[2500] again, so the search has to
        // end at the one that stands in top and not go round.
        top->replaceChild(top->child(0), kept[many / 2]);
        EXPECT_EQ(target(), "middle");
    };
    // A lambda without captures converts to the plain function pointer that pthread_create takes;
    // the work itself travels through the void pointer.
    const auto run = [](void* given) -> void* {
        (*static_cast<std::function<void()>*>(given))();
        return nullptr;
    };
    pthread_attr_t little;
    pthread_attr_init(&little);
    pthread_attr_setstacksize(&little, 1 << 19);
    pthread_t host{};
    // On failure the assertion leaves the test here, so that no thread is joined that was never
    // started.
    ASSERT_EQ(pthread_create(&host, &little, run, &work), 0);
    pthread_join(host, nullptr);
    pthread_attr_destroy(&little);
}

// The old ones go on in another product, or in an archive of the host's.
TEST_F(References, LeadToTheNewEditionWhateverAHostDoesWithOldOnesElsewhere) {
    using Change = std::function<void(VorAssembly&, VorHierarchy*)>;
    const Change remove = [](VorAssembly& in, VorHierarchy* old) { in.removeChild(old); };
    // The part that comes in has the old one's name but no mark, so a reference that followed this
    // change in the other assembly would show by a missing number.
    const Change replace = [](VorAssembly& in, VorHierarchy* old) {
        in.replaceChild(old, part(describe::text(old->name()).c_str()));
    };
    for (const Change& change : {remove, replace})
        for (const int editions : {1, 3})
            for (const bool isHeld : {false, true}) {
                const auto other = assembly("other", {});
                VorEntityPtr<VorAssembly> top =
                    assembly("top", {marked(part("bolt"), "0"), assembly("box", {marked(part("nut"), "0")})});
                refer(top, {top->child(0)}, 0);
                // Leads through the box to the nut inside, so a new box alone is not enough: the
                // nut has to be found in it too.
                refer(top, {top->child(1), static_cast<VorAssembly*>(top->child(1))->child(0)}, 1);
                std::vector<VorEntityPtr<VorHierarchy>> old;
                for (int i = 1; i <= editions; ++i) {
                    const std::string mark = std::to_string(i);
                    // Both old children are noted before either is replaced. Three editions give
                    // six entries: the bolt and box marked 0, then those marked 1, then those
                    // marked 2.
                    old.insert(old.end(), {top->child(0), top->child(1)});
                    top->replaceChild(top->child(0), marked(part("bolt"), mark.c_str()));
                    top->replaceChild(top->child(1), assembly("box", {marked(part("nut"), mark.c_str())}));
                    // Each round moves both references on to the newest mark; after three editions
                    // both read "3".
                    expected = {{0, mark}, {1, mark}};
                }
                // All of them go into the other assembly before the first is changed there, so
                // editions that followed each other in top stand side by side in it.
                for (const auto& each : old) other->addChild(each);
                for (auto& each : old) {
                    change(*other, each);
                    if (!isHeld) each.reset();
                    // Compared after every single change, since a reference might get lost in
                    // between and be right again at the end.
                    EXPECT_EQ(found(top), expected);
                }
                EXPECT_EQ(found(travelled(std::move(top))), expected);
            }
}

// The host mends an already resolved path by hand, link by link. Half way through, the path mixes
// editions: link 0 is the new box while link 1 may still come from the old one.
TEST_F(References, LeadToWhatAHostPutsInPlaceOfReplacedNodes) {
    const auto old = assembly("box", {part("bolt")}), next = assembly("box", {part("bolt")});
    const auto top = assembly("top", {old});
    VorReference path;
    path.setPath(pathOf({old, old->child(0)}));
    ASSERT_TRUE(path.resolve(top, nullptr));
    top->replaceChild(old, next);
    const Way way{next, next->child(0)};
    for (int i = 0; i < 2; ++i) {
        VorReferenceLink* link = nullptr;
        ASSERT_TRUE(path.getLink(i, link));
        link->setNode(nullptr);
        // Resolving while the link is empty lets the path look for a node itself. The node that
        // the host sets afterwards has to win, so the result here does not matter.
        path.resolve(top, nullptr);
        link->setNode(way[std::size_t(i)]);
    }
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(path.getLastLinkNode(last));
    EXPECT_EQ(last, next->child(0));
}

// A group takes the place of a node and then takes in that very node. Old references have to lead
// to the node inside the group, not to the group that replaced it, so expected stays as refer left
// it.
TEST_F(References, LeadBackToWhatAGroupInItsPlaceTakesIn) {
    auto top = assembly(
        "top", {marked(part("bolt"), "bolt"), marked(assembly("box", {marked(part("nut"), "nut")}), "box")});
    refer(top, {top->child(0)}, 0);
    refer(top, {top->child(1)}, 1);
    refer(top, {top->child(1), static_cast<VorAssembly*>(top->child(1))->child(0)}, 2);
    for (const int i : {0, 1}) {
        // Holds the node while it is out of the tree, between the replacement and addChild, and
        // again between removeChild and the second addChild.
        const VorEntityPtr<VorHierarchy> inner = top->child(i);
        const auto group = marked(assembly("group", {marked(part("washer"), "washer")}), "group");
        top->replaceChild(inner, group);
        // Made while the group does not yet contain the node. The first round uses the numbers 3
        // and 5, the second 4 and 6, next to 0 to 2 from above.
        refer(top, {group, group->child(0)}, 3 + i);
        group->addChild(inner);
        refer(top, {group}, 5 + i);
        // Taking the node out and putting it back must not make the group its next edition again.
        group->removeChild(inner);
        group->addChild(inner);
    }
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

TEST_F(References, LeadNoMoreToTheEditionsOfAPlaceOnceTheyAreGivenAnotherWay) {
    const auto top = assembly("top", {part("bolt")});
    const VorEntityPtr<VorHierarchy> first = top->child(0);
    VorReference path;
    path.setPath(pathOf({first}));
    ASSERT_TRUE(path.resolve(top, nullptr));
    std::vector<VorEntityPtr<VorHierarchy>> held;
    for (int i = 0; i < 2; ++i) {
        held.push_back(top->child(0));
        top->replaceChild(held.back(), part("bolt"));
    }
    // Now held has three bolts in the order in which they stood at the place; the third is then
    // removed without a successor, so none of them is left in top.
    held.push_back(top->child(0));
    top->removeChild(0);
    path.resolve(top, nullptr); // looks at them all
    VorReferenceLink* link = nullptr;
    path.addLink(link);
    // The new last link is given the second bolt, which was itself replaced by the third. The
    // host's choice counts, so the path must not go on to held[2].
    link->setNode(held[1]);
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(path.getLastLinkNode(last));
    EXPECT_EQ(last, held[1].get());
}

// The note lies in the box and leads out of it to a bolt in top. The bolt is renamed while only
// the first file is read, so what the box's file says of it is out of date when both are read
// together again.
TEST_F(References, ToAReplacedPartFollowItWhileTheFileThatHasThemIsUnread) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {part("plate")}), part("bolt")});
    refer(static_cast<VorAssembly*>(top->child(0)), {top, top->child(1)}, 1);
    top->replaceChild(top->child(1), marked(part("bolt"), "next"));
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    top = static_cast<VorAssembly*>(read("out/top.jt").get());
    EXPECT_TRUE(top->child(1)->setName("screw"));
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    // Everything is to be loaded again by now, as the note can be looked at only once the box is
    // read.
    top = travelled(std::move(top));
    expected[1] = "next";
    EXPECT_EQ(found(static_cast<VorAssembly*>(top->child(0))), expected);
}

TEST_F(References, ToWhatNeverCameEndWithTheAssemblyThatItWasMeantToComeTo) {
    VorEntityPtr<VorAssembly> top = assembly("top", {part("plate"), assembly("box", {part("bolt")})});
    auto* box = static_cast<VorAssembly*>(top->child(1));
    // The path has to be taken while the bolt still stands in the box, for it is built from the
    // nodes. The note gets it only after the bolt has left, and then the box goes as well.
    const VorString path = pathOf({box, box->child(0)});
    box->removeChild(0);
    auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
    note->addReference(1, 49, path, -1);
    top->removeChild(1);
    top = travelled(std::move(top));
    EXPECT_EQ(markAt(top, path), "?");
}

// It stands at two places. What leads into the other one stays with the old edition.
TEST_F(References, IntoAnAssemblyLeadOnFromThePlaceThatWasReplaced) {
    // The same drawer stands twice in a box, so its one bolt is reached by two ways; with the box
    // itself at two places in top there are four.
    const auto box = [&](const char* name, const char* mark) {
        const auto drawer = assembly("drawer", {marked(part("bolt"), mark)});
        return assembly(name, {drawer, placed(drawer, 1, 0, 0)});
    };
    for (const int replaced : {0, 1})
        for (const bool isHeld : {false, true}) {
            SCOPED_TRACE(std::to_string(replaced) + (isHeld ? ", held" : ""));
            VorEntityPtr<VorAssembly> top = assembly("top", {});
            VorEntityPtr<VorHierarchy> old;
            {
                const auto first = box("box", "old");
                const VorEntityPtr<VorInstance> other = placed(first, 2, 0, 0);
                other->setName("other");
                top->addChild(first), top->addChild(other);
                auto* drawer = static_cast<VorAssembly*>(first->child(0));
                // The number holds both choices: i / 2 is the place in top and i % 2 the one in
                // the box. So 2 means the second box and its first drawer.
                for (int i = 0; i < 4; ++i)
                    refer(top, {top, top->child(i / 2), first->child(i % 2), drawer->child(0)}, i);
                old = top->child(replaced);
            }
            // The new box takes the name of the place that it replaces.
            top->replaceChild(old, box(replaced ? "other" : "box", "next"));
            if (!isHeld) old.reset();
            // Replacing place 1 changes the numbers 2 and 3 to "next", while 0 and 1 still read
            // "old".
            for (const int i : {0, 1}) expected[2 * replaced + i] = "next";
            for (int trip = 0; trip < 3; ++trip) {
                EXPECT_EQ(found(top), expected) << trip;
                // Only the first comparison is made with the old edition held; later rounds have
                // to do without it.
                old.reset();
                top = travelled(std::move(top));
            }
        }
}

// Into one that has only the place left which is replaced, or while the part has another place itself
TEST_F(References, ToAPartThatWasMovedIntoAReplacedAssemblyFollowItThere) {
    for (const bool hasOwnPlace : {false, true})
        for (const bool isHeld : {false, true}) {
            SCOPED_TRACE(hasOwnPlace ? "the part has another place" : "its assembly has lost its own");
            const auto bolt = marked(part("bolt"), "old");
            VorEntityPtr<VorAssembly> box = assembly("box", {part("lid")});
            VorEntityPtr<VorAssembly> top = assembly("top", {box, bolt});
            // The cast gives both branches one type. The part or its box gets a second place,
            // which becomes child 2.
            top->addChild(placed(hasOwnPlace ? static_cast<VorUnitHierarchy*>(bolt) : box, 1, 0, 0));
            top->child(2)->setName("other");
            refer(top, {top, bolt}, 0);
            if (!hasOwnPlace) top->removeChild(box);
            top->removeChild(bolt.get());
            box->addChild(bolt);
            // Without its own place the box is gone from the front and the bolt has been removed
            // too, so the second place has moved up to 0.
            VorHierarchy* const place = hasOwnPlace ? box.get() : top->child(0);
            // Copied as text, because the name is needed for the assembly that replaces this
            // place.
            const std::string name = describe::text(place->name());
            if (!isHeld) box.reset();
            top->replaceChild(place, assembly(name.c_str(), {part("lid"), marked(part("bolt"), "next")}));
            for (int trip = 0; trip < 2; ++trip) {
                EXPECT_EQ(found(top)[0], "next") << trip;
                top = travelled(std::move(top));
            }
        }
}

// The path still knows the assembly that the part has left.
TEST_F(References, ToAPartThatWasMovedOutOfAReplacedAssemblyFollowItInTheNextOneAbove) {
    const auto drawer = [] { return assembly("drawer", {part("lid")}); };
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {drawer()})});
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    {
        auto* const box = static_cast<VorAssembly*>(top->child(0));
        const VorEntityPtr<VorAssembly> old = static_cast<VorAssembly*>(box->child(0));
        const auto bolt = marked(part("bolt"), "old");
        old->addChild(bolt);
        refer(top, {top, box, old, bolt}, 0);
        VorReference path;
        path.setPath(pathOf({box, old, bolt}));
        top->addAttrib(paint);
        ASSERT_TRUE(paint->setOverride(path));
        // The bolt moves up from the drawer into the box, and then the drawer is replaced. The
        // note and the override were both made with the way through the old drawer.
        old->removeChild(bolt.get()), box->addChild(bolt);
        box->replaceChild(old, drawer());
    }
    // The new drawer has only a lid and the marked bolt lies directly in the new box, so the way
    // by the drawer ends nowhere and the bolt has to be sought one level higher.
    top->replaceChild(top->child(0), assembly("box", {drawer(), marked(part("bolt"), "next")}));
    VorReference path;
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(paint->getOverride(path, 1) && path.getLastLinkNode(last));
    EXPECT_EQ(markOf(last), "next");
    for (int trip = 0; trip < 2; ++trip) {
        EXPECT_EQ(found(top)[0], "next") << trip;
        top = travelled(std::move(top));
    }
}

// Its own place is in an edition that the host still holds.
TEST_F(References, StayInAnAssemblyThatIsLeftAtAnotherPlaceOnly) {
    const auto bolt = marked(part("bolt"), "bolt"), plate = part("plate");
    const auto box = assembly("box", {plate, bolt}), old = assembly("side", {box});
    const auto place = placed(box, 1, 0, 0);
    const VorEntityPtr<VorAssembly> top = assembly("top", {old, place});
    refer(box, {bolt}, 0);
    refer(plate, {box, bolt}, 0);
    // The new side has no box in it, so following this replacement would lose the bolt. The box
    // still stands in top through its other place, and the three ways into it have to stay there.
    top->replaceChild(old, assembly("side", {part("lid")}));
    const auto paint = models::material(0.5f, VorAttrib::VorINSTANCE);
    VorReference path;
    path.setPath(pathOf({bolt}));
    place->addAttrib(paint);
    ASSERT_TRUE(paint->setOverride(path));
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(paint->getOverride(path, 1) && path.getLastLinkNode(last));
    // Compares the node itself, since another bolt with the same mark would not do.
    EXPECT_EQ(last, bolt.get());
    EXPECT_EQ(found(box)[0], "bolt");
    EXPECT_EQ(found(plate)[0], "bolt");
}

TEST_F(References, IntoAnAssemblyLeadToItsNextEditionWhenItsChildrenWereTakenOutAndBack) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto box = [&](const char* mark) {
        return assembly("box", {marked(VorEntityFactory::createPart("bolt", 1, 0), mark)});
    };
    ASSERT_TRUE(write(box("next"), "library"));
    {
        const auto old = box("bolt");
        const auto middle = assembly("middle", {old});
        const VorEntityPtr<VorAssembly> top = assembly("top", {middle});
        refer(top, {middle, old, old->child(0)}, 0);
        ASSERT_TRUE(write(top));
    }
    {
        // Only the middle assembly is edited from here on. The file of top stays as it was
        // written, so its reference has to be led on by what the other files tell.
        const VorEntityPtr<VorAssembly> middle = static_cast<VorAssembly*>(read("out/middle.jt").get());
        VorAssembly& old = static_cast<VorAssembly&>(*middle->child(0));
        const VorEntityPtr<VorHierarchy> bolt = old.child(0);
        // The bolt goes out and comes back before its box is replaced, which must not cut the link
        // from the old box to the next one.
        old.removeChild(bolt);
        old.addChild(bolt);
        const auto next = read("library/box.jt");
        ASSERT_TRUE(middle->replaceChild(&old, next));
        // Starts at -1, so that a call that sets nothing cannot pass for the expected 0.
        int id = -1;
        static_cast<VorAssembly&>(*next).child(0)->getId(id);
        EXPECT_EQ(id, 0);
        ASSERT_TRUE(write(middle));
    }
    const auto top = read("out/top.jt");
    // The map is written out because expected still has the mark of the old bolt.
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), (std::map<int, std::string>{{0, "next"}}));
}

} // namespace
