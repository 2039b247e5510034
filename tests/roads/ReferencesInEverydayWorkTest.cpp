/*
 * Builds small assemblies, leads several kinds of reference to one node, edits the model as a user
 * would and checks which node they reach, in memory and again after a write and a read. The parts
 * carry marks, so tests compare marks instead of pointers, which would not outlast the files.
 * lead() sets up the carriers for one target, and ends() walks the whole tree to collect what they
 * reach into one set. Other tests look at equal names and ids, a box saved or edited without its
 * product, and files that wait to be read.
 */
#include "References.h"

#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <functional>
#include <set>

// The everyday jobs, with all that can lead to a node: a note, a feature, the override of a material, a layer
// and a reference set.

namespace {

using models::assembly;
using models::part;
using H = VorHierarchy;

class ReferencesInEverydayWork : public References {
  protected:
    static VorEntityPtr<VorPart> made(VorPart* part, const char* mark, const char* place = "") {
        const VorEntityPtr<VorPart> bolt = part;
        const auto add = [&](const char* key, const char* value) {
            VorProperty* const property = VorEntityFactory::createProperty(key, value, 0, 1);
            property->setVisibility(VorProperty::VorHIDDEN_SHARED);
            bolt->addProp(property);
        };
        add("mark", mark);
        add("SUBNODE", "1"); // or no reference set would take it
        bolt->setUnits(VorMILLIMETERS);
        bolt->addPolyShape(models::square(), 0);
        if (*place) bolt->setReferenceId(H::VorINST_REFID_CAD, place);
        return bolt;
    }
    static VorEntityPtr<VorPart> bolt(const char* mark, const char* name = "bolt", const char* place = "") {
        return made(VorEntityFactory::createPart(name, 1), mark, place);
    }
    // A literal 0 as second argument picks this overload, as it fits int exactly and would need a
    // conversion to become a null name. Tests use it to force equal ids on siblings.
    static VorEntityPtr<VorPart> bolt(const char* mark, int id) {
        return made(VorEntityFactory::createPart("bolt", 1, id), mark);
    }
    static VorAssembly* at(VorHierarchy* node, int i) {
        return static_cast<VorAssembly*>(static_cast<VorAssembly*>(node)->child(i));
    }

    // The target is the last node of the way. Only a part gets into a reference set: for the way
    // {box} the cast below gives null, and just the note, the override and the layer lead there.
    void lead(VorAssembly* top, const Way& way) {
        refer(top, way, 0);
        VorReference path;
        path.setPath(pathOf(way));
        const auto red = models::material(1, VorAttrib::VorSHARED);
        top->addAttrib(red);
        EXPECT_TRUE(red->setOverride(path));
        layers.createLayer(7)->add(way.back());
        auto* const part = dynamic_cast<VorPart*>(way.back());
        if (!part) return;
        VorReferenceSet* const set =
            sets.createReferenceSet(static_cast<VorAssembly*>(part->parent()), "set");
        EXPECT_TRUE(set->add(part, VorReferenceSet::VorLIGHTWEIGHT));
    }
    /// The marks of all nodes that they lead to, below that one
    std::set<std::string> ends(VorHierarchy* root) {
        auto* const top = static_cast<VorAssembly*>(root);
        // The override and each note add a mark in any case, "?" if they lead nowhere, whereas a
        // layer or set that finds nothing adds nothing. So {"first"} means that no carrier
        // strayed.
        std::set<std::string> marks{markOf(overriddenBy(*top))};
        for (const auto& [number, mark] : found(top)) marks.insert(mark);
        for (std::vector<VorHierarchy*> open{top}; !open.empty();) {
            VorHierarchy* const node = open.back();
            open.pop_back();
            VorLayer* layer = nullptr;
            int index = -1;
            if (layers.findLayer(7, layer) && layer && layer->find(node, index, 0))
                marks.insert(markOf(node));
            auto* const box = dynamic_cast<VorAssembly*>(node);
            for (int i = 0; box && i < sets.numReferenceSets(box); ++i) {
                VorReferenceSet* const set = sets.getReferenceSet(i, box);
                for (int k = 0; k < set->numMembers(); ++k)
                    marks.insert(markOf(static_cast<VorPart*>(set->member(k))));
            }
            for (int i = 0; box && i < box->numChildren(); ++i) open.push_back(box->child(i));
        }
        return marks;
    }
    bool isLostSaid() const { return std::ranges::count(codes, VorFault::VorPMI_FAULT) > 0; }

    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
};

// Each job starts from a new top with box {first, second, nut} and crate {nail}, and all carriers
// lead to the first bolt. The marks are compared right after the edit too, so that a failure shows
// whether the edit or the files caused it.
TEST_F(ReferencesInEverydayWork, FollowEditsOfTheModel) {
    using Marks = std::set<std::string>;
    const auto replaceBy = [](VorAssembly* parent, int i, VorHierarchy* next) {
        EXPECT_TRUE(parent->replaceChild(parent->child(i), next));
    };
    const struct {
        const char* what;
        std::function<void(VorAssembly* top, VorAssembly* box)> edit;
        Marks meant;
    } jobs[] = {
        {"renamed", [](auto*, auto* box) { box->child(0)->setName("screw"); }, {"first"}},
        {"given another id", [](auto*, auto* box) { box->child(0)->setId(9); }, {"first"}},
        {"called like a sibling",
         [](auto*, auto* box) {
             // The nut takes the id of the first bolt, then that bolt takes the name nut: both are
             // now nut with id 0. The checks prove that the clash is real and was not evaded by a
             // new number.
             int id = -1;
             EXPECT_TRUE(box->child(0)->getId(id) && box->child(2)->setId(id));
             EXPECT_TRUE(box->child(0)->setName("nut") && box->child(0)->getId(id) && id == 0);
             EXPECT_TRUE(box->child(2)->getId(id) && id == 0);
         },
         {"first"}},
        {"joined by one of its name and id",
         [](auto*, auto* box) {
             // The newcomer is a bolt with the id of the first one, and both must keep 0 after
             // addChild. The carriers have to stay with the older bolt.
             int id = -1;
             EXPECT_TRUE(box->child(0)->getId(id));
             const auto newcomer = bolt("newcomer", id);
             box->addChild(newcomer);
             EXPECT_TRUE(box->child(0)->getId(id) && id == 0 && newcomer->getId(id) && id == 0);
         },
         {"first"}},
        {"moved",
         [this](auto* top, auto* box) {
             sets.destroy(sets.getReferenceSet(0, box)); // it holds for one assembly
             const VorEntityPtr<H> bolt = box->child(0);
             box->removeChild(0);
             at(top, 1)->addChild(bolt);
         },
         {"first"}},
        {"deleted",
         [](auto*, auto* box) {
             // The newcomer gets the name and the id 0 that the deleted bolt had. A reference that
             // went by these alone would end at it, but it has to count as lost, hence "?".
             box->removeChild(0);
             box->addChild(bolt("newcomer", 0));
         },
         {"?"}},
        {"replaced", [&](auto*, auto* box) { replaceBy(box, 0, bolt("next")); }, {"next"}},
        {"replaced by one with another name",
         [&](auto*, auto* box) { replaceBy(box, 0, bolt("next", "bolt-B")); },
         {"next"}},
    };
    for (const auto layout : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const auto& [what, edit, meant] : jobs) {
            SCOPED_TRACE(std::string(what) + (layout == X::VorFULL_SHATTER ? ", each in a file" : ""));
            exporter->setExportOption(layout);
            VorEntityPtr<VorAssembly> top = assembly("top", {});
            {
                const auto box = assembly("box", {bolt("first"), bolt("second"), part("nut")});
                top->addChild(box);
                top->addChild(assembly("crate", {part("nail")}));
                lead(top, {box, box->child(0)});
                edit(top, box);
            }
            EXPECT_EQ(ends(top), meant);
            EXPECT_TRUE(write(top));
            // Lets go of the built model before its files are read, so that the second comparison
            // rests on what was written.
            top.reset();
            top = static_cast<VorAssembly*>(read("out/top.jt").get());
            EXPECT_EQ(ends(top), meant);
            EXPECT_EQ(isLostSaid(), meant == Marks{"?"}) << messages;
        }
}

// Note 0, override and layer lead to the box, note 1 to its second bolt. Once next stands in for
// the box, they have to end at next and at its own second bolt, so two marks are due.
TEST_F(ReferencesInEverydayWork, LeadToTheNextRevisionOfAnAssembly) {
    for (const auto layout : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const char* name : {"box", "box-B"})
            for (const bool isFilledBefore : {true, false}) {
                SCOPED_TRACE(std::string(name) +
                             (isFilledBefore ? ", filled before" : ", filled afterwards"));
                exporter->setExportOption(layout);
                VorEntityPtr<VorAssembly> top = assembly("top", {});
                {
                    const auto box = marked(assembly("box", {bolt("first"), bolt("second")}), "old");
                    const auto next = marked(assembly(name, {}), "next");
                    top->addChild(box);
                    lead(top, {box});
                    refer(top, {box, box->child(1)}, 1);
                    const auto fill = [&] {
                        for (const char* mark : {"next first", "next second"}) next->addChild(bolt(mark));
                    };
                    if (isFilledBefore) fill();
                    EXPECT_TRUE(top->replaceChild(box, next));
                    // Here the box gives way to one without children, so note 1 has no counterpart
                    // until fill() adds it and must not be dropped meanwhile.
                    if (!isFilledBefore) fill();
                }
                for (int trip = 0; trip < 2; ++trip) {
                    EXPECT_EQ(ends(top), (std::set<std::string>{"next", "next second"})) << trip;
                    top = travelled(std::move(top));
                    EXPECT_EQ(codes, Codes{}) << messages;
                }
            }
}

// As of a library part that several assemblies load
TEST_F(ReferencesInEverydayWork, LeadToTheirOwnAmongPartsOfOneNameAndId) {
    for (const auto layout : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const bool isFromFile : {false, true}) {
            exporter->setExportOption(layout);
            VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {})});
            for (const char* mark : {"first", "second", "third"}) {
                const VorEntityPtr<H> next =
                    isFromFile ? imported(mark) : VorEntityPtr<H>(bolt(mark, 0).get());
                at(top, 0)->addChild(next);
                int id = -1;
                // Makes sure that the box gave the later ones no new ids, as the test needs three
                // children that share name and id.
                EXPECT_TRUE(next->getId(id) && id == 0);
            }
            for (int i = 0; i < 3; ++i) refer(top, {top->child(0), at(top, 0)->child(i)}, i);
            for (int trip = 0; trip < 3; ++trip) {
                EXPECT_EQ(found(top), expected) << isFromFile << trip;
                top = travelled(std::move(top));
                EXPECT_EQ(codes, Codes{}) << messages;
            }
        }
}

TEST_F(ReferencesInEverydayWork, LeadNowhereFromASubAssemblyThatIsSavedAlone) {
    for (const auto layout : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(layout);
        {
            const auto box = assembly("box", {bolt("inside")});
            const auto top = assembly("top", {box, bolt("outside")});
            refer(box, {box->child(0)}, 0);
            // This way begins above the box, while note 0 stays below it. In memory both are
            // found, but alone/box.jt holds no outside bolt, so there note 1 gives "?" and a fault
            // is due.
            refer(box, {top, top->child(1)}, 1);
            EXPECT_EQ(found(box), expected);
            ASSERT_TRUE(write(box, "alone"));
        }
        const auto box = read("alone/box.jt");
        EXPECT_EQ(found(static_cast<VorAssembly*>(box.get())),
                  (std::map<int, std::string>{{0, "inside"}, {1, "?"}}));
        EXPECT_TRUE(isLostSaid());
    }
}

// CAD gives each place a number. The product that refers to them isn't open meanwhile.
TEST_F(ReferencesInEverydayWork, FindPlacesWithLastingIdsAfterTheirFileWasEditedAlone) {
    const struct {
        const char* what;
        std::function<void(VorAssembly* box)> edit;
        const char* meant;
    } jobs[] = {
        {"renamed", [](auto* box) { box->child(1)->setName("screw"); }, "second"},
        {"replaced", [](auto* box) { box->replaceChild(box->child(1), bolt("next", "bolt-B")); }, "next"},
        {"translated anew",
         [](auto* box) {
             while (box->numChildren()) box->removeChild(0);
             // All four are called bolt and come in another order than before, so the CAD id "2"
             // is what still tells the second.
             for (const auto& [mark, place] :
                  {std::pair("third", "3"), {"second", "2"}, {"first", "1"}, {"fourth", "4"}})
                 box->addChild(bolt(mark, "bolt", place));
         },
         "second"},
    };
    // Each round writes top and box as two files, changes box.jt alone, and then opens top.jt,
    // whose paths are still those of the first write. The replacement has no CAD id when it comes,
    // so the old place has to pass on what the path goes by.
    for (const auto& [what, edit, meant] : jobs) {
        exporter->setExportOption(X::VorFULL_SHATTER);
        {
            const auto box = assembly(
                "box", {bolt("first", "bolt", "1"), bolt("second", "bolt", "2"), bolt("third", "bolt", "3")});
            const auto top = assembly("top", {box});
            refer(top, {box, box->child(1)}, 0);
            VorReference path;
            path.setPath(pathOf({box, box->child(1)}));
            const auto red = models::material(1, VorAttrib::VorSHARED);
            top->addAttrib(red);
            red->setOverride(path);
            ASSERT_TRUE(write(top));
        }
        {
            const auto box = read("out/box.jt");
            edit(static_cast<VorAssembly*>(box.get()));
            ASSERT_TRUE(write(box));
        }
        const auto top = read("out/top.jt");
        EXPECT_EQ(codes, Codes{}) << what << messages;
        EXPECT_EQ(ends(top), std::set<std::string>{meant}) << what;
    }
}

TEST_F(ReferencesInEverydayWork, OpenNoFileForANewNameButThoseThatLeadOutside) {
    const auto isUnread = [](VorHierarchy* node) {
        return _VorUnitHierarchy::cast(node)->loadState().isUnread();
    };
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const VorEntityPtr<VorAssembly> top = assembly("top", {bolt("first")});
        for (const char* name : {"a", "b", "c"}) top->addChild(assembly(name, {part("nut")}));
        refer(at(top, 2), {top, top->child(0)}, 0);
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto top = read("out/top.jt");
    ASSERT_TRUE(at(top, 3)->loadAssembly((directory / "out/c.jt").c_str()));
    top->setName("car");
    static_cast<VorAssembly&>(*top).child(0)->setName("screw");
    // Child 1 is a, which nothing asked for and which refers to nothing outside. Child 2 is b,
    // whose note goes by the names that changed, so it had to be read. Child 3 is c, read by hand
    // above.
    EXPECT_EQ(std::vector({isUnread(at(top, 1)), isUnread(at(top, 2)), isUnread(at(top, 3))}),
              (std::vector{true, false, false}));
    EXPECT_EQ(found(at(top, 2)), expected);
}

} // namespace
