#include "Models.h"
#include "Road.h"

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>

#include <pthread.h>

#include <functional>
#include <random>

// A reference leads to the node that it was given for, whatever else goes by the same names.

namespace {

using models::assembly;
using models::part;
using models::placed;

/// Everything that refers to nodes, and what each is meant to lead to. Nodes are known by a mark that
/// travels.
class References : public RoadTest {
  protected:
    References() { VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1); }

    static std::string markOf(VorHierarchy* node) {
        VorProperty* mark = nullptr;
        VorString key, value;
        if (!node || !node->getProp("mark", mark)) return "?";
        mark->getInternal(key, value);
        return (std::ostringstream() << value).str();
    }
    template <class Node> Node marked(Node node, const char* mark) {
        VorProperty* property = VorEntityFactory::createProperty("mark", mark, 0, 1);
        property->setVisibility(node->isOfType(VorEntity::VorINSTANCE) ? VorProperty::VorHIDDEN_INSTANCE
                                                                       : VorProperty::VorHIDDEN_SHARED);
        node->addProp(property);
        return node;
    }
    using Way = std::vector<VorHierarchy*>;

    /// The text that a host makes of the nodes below the context
    static VorString pathOf(const Way& way) {
        const VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : way) list->append(node);
        VorReference path;
        VorString text;
        EXPECT_TRUE(path.setPath(list) && path.getPath(text));
        return text;
    }
    /// A note and a feature of the context, each with one reference that has the number of the case
    void refer(VorUnitHierarchy* context, const Way& way, int number) {
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, context));
        note->addReference(number, 49, pathOf(way), -1);
        VorFeature* seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
        seam->addAssociatedGeometry(number, 49, pathOf(way));
        context->addFeature(seam);
        expected[number] = markOf(way.back());
    }
    static std::string markAt(VorHierarchy* context, const VorString& text) {
        VorReference path;
        VorHierarchy* last = nullptr;
        path.setPath(text);
        if (path.resolve(context, nullptr)) path.getLastLinkNode(last);
        return markOf(last);
    }
    /// Where the two differ, both marks
    std::map<int, std::string> found(VorUnitHierarchy* context) {
        std::map<int, std::string> marks;
        for (int i = 0; i < context->numPMI(VorEntity::VorPMINOTE); ++i) {
            VorPMIEntity* note = nullptr;
            context->getPMI(i, note, VorEntity::VorPMINOTE);
            int id = 0, type = 0;
            VorString text;
            static_cast<VorPMINote*>(note)->getReference(0, id, type, text);
            marks[id] = markAt(context, text);
            VorFeature* seam = nullptr;
            context->getFeature(i, seam);
            seam->getAssociatedGeometry(0, id, type, text);
            if (const std::string mark = markAt(context, text); mark != marks[id]) marks[id] += "/" + mark;
        }
        return marks;
    }
    /// The nodes to which the first note of the context leads
    static Way wayOf(VorUnitHierarchy* context) {
        VorPMIEntity* note = nullptr;
        int id = 0, type = 0;
        VorString text;
        context->getPMI(0, note, VorEntity::VorPMINOTE);
        static_cast<VorPMINote*>(note)->getReference(0, id, type, text);
        VorReference path;
        VorEntityList* nodes = nullptr;
        if (!path.setPath(text) || !path.resolve(context, nullptr) || !path.getPath(nodes)) return {};
        Way way;
        for (int i = 0; i < nodes->length(); ++i) way.push_back(static_cast<VorHierarchy*>((*nodes)[i]));
        nodes->unref();
        return way;
    }
    VorEntityPtr<VorAssembly> travelled(VorEntityPtr<VorAssembly> model) {
        const std::string file = "out/" + describe::text(model->name()) + ".jt";
        EXPECT_TRUE(write(model));
        model.reset();
        return static_cast<VorAssembly*>(read(file).get());
    }
    /// A part as it comes from a file of its own
    VorEntityPtr<VorHierarchy> imported(const char* mark) {
        if (!fs::exists(directory / "library/Part1.jt")) {
            const VorEntityPtr<VorPart> library = VorEntityFactory::createPart("Part1", 0, 0);
            library->addPolyShape(models::square(), 0);
            write(library, "library");
        }
        return marked(read("library/Part1.jt"), mark);
    }

    std::map<int, std::string> expected;
};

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
    write(bolt, "library");
    const auto first = marked(read("library/bolt.jt"), "first");
    const auto second = read("library/bolt.jt");
    VorProperty* const mark = VorEntityFactory::createProperty("mark", "second", 0, 1);
    mark->setVisibility(VorProperty::VorHIDDEN_INSTANCE); // it becomes an instance in the file
    second->addProp(mark);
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
    top->replaceChild(top->child(0), before); // which stands for it now
    expected[0] = "before";
    top->removeChild(1);
    top->addChild(imported("fourth")); // it doesn't
    expected[1] = "?";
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
    for (const char* name : {"", "right"}) {
        const auto screw = marked(part("screw"), "s"), plate = marked(part("plate"), "p");
        const auto door = marked(assembly("door", {plate, screw}), "d");
        const VorEntityPtr<VorInstance> other = marked(placed(door, 1, 0, 0), "o");
        if (*name) other->setName(name);
        VorEntityPtr<VorAssembly> car = marked(assembly("car", {door, other}), "c");
        refer(plate, {car, other, screw}, 1);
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

TEST_F(References, FromWithinAnItemLeadToThePlaceOfItThatTheyWereGivenFor) {
    VorEntityPtr<VorAssembly> car = assembly("car", {});
    {
        const auto screw = part("screw");
        const auto door = assembly("door", {screw});
        const VorEntityPtr<VorInstance> other = placed(screw, 1, 0, 0);
        car->addChild(assembly("side", {placed(door, 1, 0, 0), other}));
        car->addChild(door);
        refer(screw, {car, door}, 1);
        refer(screw, {car, car->child(0), other}, 2);
        refer(door, {car, door}, 1);
    }
    for (int trip = 0; trip < 3; ++trip) {
        car = travelled(std::move(car)); // the file has the other place first
        auto* side = static_cast<VorAssembly*>(car->child(0));
        auto* door = static_cast<VorAssembly*>(side->child(0));
        auto* screw = static_cast<VorPart*>(door->child(0));
        for (VorUnitHierarchy* owner :
             {static_cast<VorUnitHierarchy*>(screw), static_cast<VorUnitHierarchy*>(door)})
            for (int i = 0; i < owner->numPMI(VorEntity::VorPMINOTE); ++i) {
                VorPMIEntity* note = nullptr;
                ASSERT_TRUE(owner->getPMI(i, note, VorEntity::VorPMINOTE));
                int id = 0, type = 0;
                VorString text;
                VorReference path;
                VorHierarchy* last = nullptr;
                ASSERT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, id, type, text));
                EXPECT_TRUE(path.setPath(text) && path.resolve(owner, nullptr) && path.getLastLinkNode(last));
                EXPECT_EQ(last, id == 1 ? car->child(1) : side->child(1)) << trip << " " << text;
            }
    }
}

TEST_F(References, NamesMayHoldWhatSeparatesThemInPaths) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    int number = 0;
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
    static VorCADExporter* saver; // of the whole from within its import
    const auto rename = [](VorHierarchy* node, int level, VorClientData*) -> int {
        const std::map<std::string, const char*> names = {{"nut", "screw"},  {"screw", "nut"},
                                                          {"car", "door"},   {"left", "right"},
                                                          {"door", "frame"}, {"right", "left"}};
        int id = 0;
        EXPECT_TRUE(node->getId(id) && (keepsIds || node->setId(50 + id)));
        EXPECT_TRUE(node->setName(names.at(markOf(node))));
        EXPECT_TRUE(level > 0 || !saver || saver->exportJt(node));
        return 1;
    };
    const auto expectAll = [&](VorAssembly& car) {
        EXPECT_EQ(codes, Codes{});
        auto* door = static_cast<VorAssembly*>(car.child(1));
        EXPECT_EQ(describe::text(car.name()) + describe::text(car.child(0)->name()) +
                      describe::text(door->child(0)->name()),
                  "doorleftscrew");
        std::map<int, std::string> all = found(&car);
        all.merge(found(door));
        EXPECT_EQ(all, expected);
        VorReferenceSet* const set = sets.getReferenceSet(0, &car);
        ASSERT_TRUE(set && set->numMembers() == 1);
        EXPECT_EQ(set->member(0), car.child(0));
        VorMaterial* paint = nullptr;
        VorReference place;
        VorHierarchy* last = nullptr;
        EXPECT_TRUE(car.getMaterial(paint) && paint->getOverride(place, 1) && place.getLastLinkNode(last));
        EXPECT_EQ(last, door->child(1));
    };
    for (const bool late : {false, true})
        for (const bool before : {false, true})
            for (const bool withIds : {false, true}) {
                SCOPED_TRACE(std::to_string(late) + std::to_string(before) + std::to_string(withIds));
                keepsIds = !withIds;
                saver = before ? nullptr : exporter.get();
                importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
                (before ? importer->setPreActionImportCallback(rename)
                        : importer->setPostActionImportCallback(rename));
                exporter->setExportPath((directory / "inner").c_str());
                VorEntityPtr<VorAssembly> car = static_cast<VorAssembly*>(read("out/car.jt").get());
                importer->setPreActionImportCallback(nullptr);
                importer->setPostActionImportCallback(nullptr);
                for (int trip = 0; trip < 2; ++trip) {
                    expectAll(*car);
                    car = travelled(std::move(car));
                }
                if (saver) expectAll(static_cast<VorAssembly&>(*read("inner/door.jt")));
            }
}

TEST_F(References, OfAMaterialThatManyNodesShareBeginAtTheOneThatHasTheirEnd) {
    for (const auto layout : {X::VorPER_PART, X::VorMONOLITHIC}) {
        SCOPED_TRACE(layout);
        exporter->setExportOption(layout);
        VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {marked(part("bolt"), "bolt")})});
        auto* const box = static_cast<VorAssembly*>(top->child(0));
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        box->addAttrib(paint);
        for (int i = 0; i < 40; ++i) {
            const auto pin = part(("pin" + std::to_string(i)).c_str());
            pin->addAttrib(paint);
            top->addChild(pin);
        }
        VorReference path;
        path.setPath(pathOf({box->child(0)}));
        ASSERT_TRUE(paint->setOverride(path));
        box->child(0)->setName("screw");
        for (int trip = 0; trip < 3; ++trip) {
            VorMaterial* material = nullptr;
            VorHierarchy* last = nullptr;
            ASSERT_TRUE(top->child(0)->getMaterial(material) && material->getOverride(path, 1)) << trip;
            path.getLastLinkNode(last);
            EXPECT_EQ(markOf(last), "bolt") << trip;
            ASSERT_TRUE(top->child(40)->getMaterial(material)) << trip;
            bool isIgnored = true;
            quill::impl(*material).getIgnoreFlag(isIgnored);
            EXPECT_FALSE(trip && isIgnored) << trip; // it covers the pin itself
            top = travelled(std::move(top));
            EXPECT_EQ(codes, Codes{}) << trip;
        }
    }
}

TEST_F(References, WhatLedToADeletedPartLeadsToNoNamesakeFurtherDown) {
    VorEntityPtr<VorAssembly> top =
        assembly("top", {marked(assembly("sub", {imported("deeper")}), "sub"), imported("deleted")});
    VorReference way;
    VorReferenceLink* link = nullptr;
    way.addLink(link);
    link->setNode(top->child(1));
    refer(top, {top->child(1)}, 1);
    refer(top, {top->child(0)}, 2);
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    top->addAttrib(paint);
    paint->setOverride(way);
    top->removeChild(1);
    for (int trip = 0; trip < 3; ++trip) {
        VorMaterial* material = nullptr;
        VorHierarchy* node = nullptr;
        ASSERT_TRUE(top->getMaterial(material));
        EXPECT_TRUE(material->getOverride(way, 1)); // or it would cover the whole assembly
        EXPECT_FALSE(way.getLastLinkNode(node) && node) << trip;
        EXPECT_EQ(found(top)[2], "sub") << trip;
        EXPECT_EQ(found(top)[1], "?") << trip;
        top = travelled(std::move(top));
    }
}

TEST_F(References, WhatLedToAReplacedPartLeadsOnlyToThatWhichTookItsPlaceUnderItsName) {
    const auto named = [&](const char* name, const char* mark) { return marked(part(name), mark); };
    VorEntityPtr<VorAssembly> top =
        assembly("top", {named("bolt", "old bolt"), named("nut", "old nut"), imported("first")});
    for (int i = 0; i < 3; ++i) refer(top, {top->child(i)}, i);
    top->replaceChild(top->child(0), named("screw", "screw"));
    top->replaceChild(top->child(2), imported("second"));
    top->removeChild(1);
    for (const char* name : {"bolt", "nut", "bolt"}) top->addChild(named(name, "new"));
    expected = {{0, "?"}, {1, "?"}, {2, "second"}};
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

// "next" is the next edition of a part or assembly, which has the name of the old one.
TEST_F(References, ToAReplacedNodeLeadToItsNextEditionWhereverThatGoes) {
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    {
        const auto bolt = marked(part("bolt"), "next");
        const auto box = assembly("box", {bolt});
        write(box, "library");
        write(bolt, "library");
    }
    using Node = VorEntityPtr<VorHierarchy>;
    const auto next = [&] { return read("library/bolt.jt"); };
    const auto nextBox = [&] { return read("library/box.jt"); };
    Node between; // an edition that the host goes on holding
    struct Change {
        const char *name, *end;
        std::function<void(VorAssembly& top, VorAssembly& box, VorAssembly& beside, const Node& bolt)> make;
    };
    const Change changes[] = {
        {"renamed", "next",
         [&](auto&, auto& box, auto&, auto& bolt) {
             box.replaceChild(bolt, next());
             box.child(0)->setName("screw");
         }},
        {"moved", "next",
         [&](auto&, auto& box, auto& beside, auto& bolt) {
             box.replaceChild(bolt, next());
             const Node moved = box.child(0);
             box.removeChild(moved);
             beside.addChild(moved);
         }},
        {"deleted, with a newcomer", "?",
         [&](auto&, auto& box, auto&, auto& bolt) {
             box.replaceChild(bolt, next());
             box.removeChild(0);
             box.addChild(next());
         }},
        {"replaced", "next",
         [&](auto&, auto& box, auto&, auto& bolt) {
             box.replaceChild(bolt, marked(next(), "between"));
             box.replaceChild(box.child(0), next());
         }},
        {"replaced by the old one", "old",
         [&](auto&, auto& box, auto&, auto& bolt) {
             box.replaceChild(bolt, next());
             box.replaceChild(box.child(0), bolt);
         }},
        {"beside the old one", "old",
         [&](auto&, auto& box, auto& beside, auto& bolt) {
             box.replaceChild(bolt, next());
             beside.addChild(bolt);
         }},
        {"in its assembly", "next",
         [&](auto& top, auto& box, auto&, auto&) { top.replaceChild(&box, nextBox()); }},
        {"from another id", "next",
         [&](auto&, auto& box, auto&, auto& bolt) {
             bolt->setId(5);
             box.replaceChild(bolt, next());
         }},
        {"after a move", "next",
         [&](auto&, auto& box, auto& beside, auto& bolt) {
             box.removeChild(bolt);
             beside.addChild(bolt);
             beside.replaceChild(bolt, next());
         }},
        {"in its assembly, from another id", "next",
         [&](auto& top, auto& box, auto&, auto& bolt) {
             bolt->setId(5);
             top.replaceChild(&box, nextBox());
         }},
        {"in its assembly, twice", "next",
         [&](auto& top, auto& box, auto&, auto&) {
             top.replaceChild(&box, between = nextBox());
             top.replaceChild(between, nextBox());
         }},
        {"in another assembly that it was moved to", "next",
         [&](auto& top, auto& box, auto& beside, auto& bolt) {
             box.removeChild(bolt);
             beside.addChild(bolt);
             top.replaceChild(&beside, marked(assembly("beside", {next()}), "beside"));
         }},
        {"in its assembly, which is filled later", "next",
         [&](auto& top, auto& box, auto&, auto&) {
             const auto empty = assembly("box", {});
             top.replaceChild(&box, empty);
             empty->addChild(next());
         }},
        {"in its assembly, which gets two of the name later", "?",
         [&](auto& top, auto& box, auto&, auto&) {
             const auto empty = assembly("box", {});
             top.replaceChild(&box, empty);
             for (int i = 0; i < 2; ++i) empty->addChild(part("bolt"));
         }},
        {"in its assembly, and renamed there", "next",
         [&](auto& top, auto& box, auto&, auto&) {
             top.replaceChild(&box, nextBox());
             static_cast<VorAssembly*>(top.child(0))->child(0)->setName("screw");
         }},
        {"in its assembly, and deleted there, with a newcomer", "?",
         [&](auto& top, auto& box, auto&, auto&) {
             top.replaceChild(&box, nextBox());
             auto* const now = static_cast<VorAssembly*>(top.child(0));
             now->removeChild(0);
             now->addChild(next());
         }},
        {"in its assembly, after the old one was deleted", "?",
         [&](auto& top, auto& box, auto&, auto& bolt) {
             box.removeChild(bolt);
             top.replaceChild(&box, nextBox());
         }},
    };
    for (const Change& change : changes)
        for (const bool isHeld : {false, true}) {
            SCOPED_TRACE(change.name + std::string(isHeld ? ", held" : ""));
            VorEntityPtr<VorAssembly> top =
                assembly("top", {assembly("box", {marked(part("bolt"), "old")}), assembly("beside", {})});
            VorEntityPtr<VorAssembly> box = static_cast<VorAssembly*>(top->child(0));
            Node bolt = box->child(0);
            refer(top, {box, bolt}, 1);
            const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
            top->addAttrib(paint);
            {
                const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
                for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{box, bolt})
                    nodes->append(node);
                VorReference path;
                EXPECT_TRUE(path.setPath(nodes) && paint->setOverride(path));
            }
            change.make(*top, *box, static_cast<VorAssembly&>(*top->child(1)), bolt);
            if (!isHeld) box.reset(), bolt.reset();
            for (int trip = 0; trip < 2; ++trip) {
                EXPECT_EQ(found(top)[1], change.end) << trip;
                VorMaterial* material = nullptr;
                VorHierarchy* node = nullptr;
                VorReference path;
                EXPECT_TRUE(top->getMaterial(material) && material->getOverride(path, 1)) << trip;
                path.getLastLinkNode(node);
                EXPECT_EQ(markOf(node), change.end) << trip;
                box.reset(), bolt.reset();
                if (trip == 0) top = travelled(std::move(top));
            }
        }
}

// A host's thread may have little room on its stack.
TEST_F(References, HoldThroughThousandsOfEditionsThatAHostKeeps) {
    std::function<void()> work = [&] {
        constexpr int many = 5000;
        const auto top = assembly("top", {part("bolt")});
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
        note->addReference(1, 49, pathOf({top->child(0)}), -1);
        std::vector<VorEntityPtr<VorHierarchy>> kept;
        const auto target = [&] {
            int id = 0, type = 0;
            VorString text;
            note->getReference(0, id, type, text);
            return markAt(top, text);
        };
        for (int i = 0; i < many; ++i) {
            kept.emplace_back(top->child(0));
            top->replaceChild(top->child(0), part("bolt"));
        }
        marked(top->child(0), "last"), marked(kept[many / 2], "middle");
        EXPECT_EQ(target(), "last");
        top->replaceChild(top->child(0), kept[many / 2]);
        EXPECT_EQ(target(), "middle");
    };
    const auto run = [](void* given) -> void* {
        (*static_cast<std::function<void()>*>(given))();
        return nullptr;
    };
    pthread_attr_t little;
    pthread_attr_init(&little);
    pthread_attr_setstacksize(&little, 1 << 19);
    pthread_t host{};
    ASSERT_EQ(pthread_create(&host, &little, run, &work), 0);
    pthread_join(host, nullptr);
    pthread_attr_destroy(&little);
}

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
    top = travelled(std::move(top));
    expected[1] = "next";
    EXPECT_EQ(found(static_cast<VorAssembly*>(top->child(0))), expected);
}

TEST_F(References, ToWhatNeverCameEndWithTheAssemblyThatItWasMeantToComeTo) {
    VorEntityPtr<VorAssembly> top = assembly("top", {part("plate"), assembly("box", {part("bolt")})});
    auto* box = static_cast<VorAssembly*>(top->child(1));
    const VorString path = pathOf({box, box->child(0)});
    box->removeChild(0);
    auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
    note->addReference(1, 49, path, -1);
    top->removeChild(1);
    top = travelled(std::move(top));
    EXPECT_EQ(markAt(top, path), "?");
}

// As where a translator builds a structure from below.
TEST_F(References, GivenBeforeTheirNodesStandInOneTreeFollowThemToo) {
    enum Ending { renamed, itsAssemblyRenamed, moved, replaced, deleted };
    for (const bool isFromTop : {false, true})
        for (const Ending ending : {renamed, itsAssemblyRenamed, moved, replaced, deleted}) {
            SCOPED_TRACE((isFromTop ? "from the top, " : "") + std::to_string(ending));
            const auto bolt = marked(part("bolt"), "bolt"), next = marked(part("bolt"), "next");
            for (VorPart* each : {bolt.get(), next.get()}) each->setId(7);
            const auto box = assembly("box", {bolt}), side = assembly("side", {part("plate")});
            VorEntityPtr<VorAssembly> top = assembly("top", {box});
            const VorString path = pathOf({top, box, bolt});
            VorUnitHierarchy* const owner = isFromTop ? top : side;
            const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
            VorReference way;
            way.setPath(pathOf({box, bolt}));
            if (isFromTop) box->removeChild(bolt);
            top->addAttrib(paint);
            paint->setOverride(way);
            auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, owner));
            note->addReference(1, 49, path, -1);
            VorFeature* seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
            seam->addAssociatedGeometry(1, 49, path);
            owner->addFeature(seam);
            top->addChild(side);
            if (isFromTop) box->addChild(bolt);
            if (ending == renamed) bolt->setName("screw");
            if (ending == itsAssemblyRenamed) box->setName("case");
            if (ending == moved) box->removeChild(bolt), side->addChild(bolt);
            if (ending == replaced) box->replaceChild(bolt, next), next->setName("screw");
            if (ending == deleted) box->removeChild(bolt), box->addChild(next);
            expected[1] = ending == deleted ? "?" : ending == replaced ? "next" : "bolt";
            for (int trip = 0; trip < 2; ++trip) {
                auto* const from = static_cast<VorUnitHierarchy*>(isFromTop ? top.get() : top->child(1));
                EXPECT_EQ(found(from), expected) << trip;
                VorMaterial* material = nullptr;
                VorHierarchy* node = nullptr;
                EXPECT_TRUE(top->getMaterial(material) && material->getOverride(way, 1)) << trip;
                way.getLastLinkNode(node);
                EXPECT_EQ(markOf(node), expected[1]) << trip;
                top = travelled(std::move(top));
            }
        }
}

// It stands at two places. What leads into the other one stays with the old edition.
TEST_F(References, IntoAnAssemblyLeadOnFromThePlaceThatWasReplaced) {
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
                for (int i = 0; i < 4; ++i)
                    refer(top, {top, top->child(i / 2), first->child(i % 2), drawer->child(0)}, i);
                old = top->child(replaced);
            }
            top->replaceChild(old, box(replaced ? "other" : "box", "next"));
            if (!isHeld) old.reset();
            for (const int i : {0, 1}) expected[2 * replaced + i] = "next";
            for (int trip = 0; trip < 3; ++trip) {
                EXPECT_EQ(found(top), expected) << trip;
                old.reset();
                top = travelled(std::move(top));
            }
        }
}

// What names the other place stays with the id of the old one.
TEST_F(References, ToPMIFollowItInTheNextEditionOfOnePlace) {
    constexpr int endNote = 40;
    const auto bolt = [&] {
        const auto bolt = part("bolt");
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, bolt))->setId(5);
        return bolt;
    };
    VorEntityPtr<VorAssembly> top = assembly("top", {bolt()});
    const VorEntityPtr<VorInstance> other = placed(static_cast<VorPart*>(top->child(0)), 1, 0, 0);
    other->setName("other");
    top->addChild(other);
    for (int i = 0; i < 2; ++i)
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top))
            ->addReference(5, endNote, pathOf({top, top->child(i)}), -1);
    const auto next = bolt();
    top->replaceChild(top->child(0), next);
    VorPMIEntity* note = nullptr;
    ASSERT_TRUE(next->getPMI(0, note, VorEntity::VorPMINOTE));
    note->setId(9);
    for (int trip = 0; trip < 2; ++trip) {
        for (int i = 0; i < 2; ++i) {
            int id = 0, type = 0;
            VorString path;
            ASSERT_TRUE(top->getPMI(i, note, VorEntity::VorPMINOTE));
            EXPECT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, id, type, path));
            EXPECT_EQ(id, i == 0 ? 9 : 5) << trip;
        }
        top = travelled(std::move(top));
    }
}

// Namesakes with other ids correspond to each other in their order.
TEST_F(References, IntoAReplacedAssemblyLeadToTheSameOneOfSeveralNamesakes) {
    const auto box = [&](int firstId, const std::string& edition) {
        const VorEntityPtr<VorAssembly> box = assembly("box", {});
        for (int i = 0; i < 3; ++i) {
            const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 0, firstId + i);
            bolt->addPolyShape(models::square(), 0);
            box->addChild(marked(bolt, (edition + std::to_string(i)).c_str()));
        }
        return box;
    };
    VorEntityPtr<VorAssembly> top = assembly("top", {box(0, "old")});
    auto* const old = static_cast<VorAssembly*>(top->child(0));
    for (int i = 0; i < 3; ++i) refer(top, {old, old->child(i)}, i);
    for (const int firstId : {7, 20}) top->replaceChild(top->child(0), box(firstId, "next"));
    expected = {{0, "next0"}, {1, "next1"}, {2, "next2"}};
    for (int trip = 0; trip < 2; ++trip) {
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
    }
    static_cast<VorAssembly*>(top->child(0))->removeChild(0);
    top->replaceChild(top->child(0), box(40, "last")); // two have three to choose from
    expected = {{0, "?"}, {1, "?"}, {2, "?"}};
    EXPECT_EQ(found(top), expected);
    write(top);
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT});
}

// It has another place, where its part may get another edition.
TEST_F(References, ThroughADeletedPlaceOfAnAssemblyStayDead) {
    for (const int deleted : {0, 1}) {
        SCOPED_TRACE(deleted);
        const auto box = assembly("box", {marked(part("bolt"), "old")});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box, placed(box, 2, 0, 0)});
        top->child(1)->setName("other");
        refer(top, {top, top->child(deleted), box->child(0)}, 0);
        top->removeChild(deleted);
        box->replaceChild(box->child(0), marked(part("bolt"), "next"));
        expected = {{0, "?"}};
        EXPECT_EQ(found(top), expected);
    }
}

TEST_F(References, ThroughAReplacedPlaceHoldWhenAnEditionBelowIsTakenBack) {
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {marked(part("bolt"), "old")})});
    {
        auto* const box = static_cast<VorAssembly*>(top->child(0));
        top->addChild(placed(box, 2, 0, 0));
        top->child(1)->setName("other");
        const VorEntityPtr<VorHierarchy> bolt = box->child(0);
        refer(top, {top, top->child(1), bolt}, 0);
        box->replaceChild(bolt, marked(part("bolt"), "between"));
        top->replaceChild(top->child(1), assembly("other", {marked(part("bolt"), "next")}));
        box->replaceChild(box->child(0), bolt);
    }
    expected = {{0, "next"}};
    for (int trip = 0; trip < 2; ++trip) {
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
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
            top->addChild(placed(hasOwnPlace ? static_cast<VorUnitHierarchy*>(bolt) : box, 1, 0, 0));
            top->child(2)->setName("other");
            refer(top, {top, bolt}, 0);
            if (!hasOwnPlace) top->removeChild(box);
            top->removeChild(bolt.get());
            box->addChild(bolt);
            VorHierarchy* const place = hasOwnPlace ? box.get() : top->child(0);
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
        old->removeChild(bolt.get()), box->addChild(bolt);
        box->replaceChild(old, drawer());
    }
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

TEST_F(References, ToTwoEditionsSideBySideFollowBothIntoTheNextAssembly) {
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("box", {marked(part("bolt"), "first")})});
    {
        auto* const box = static_cast<VorAssembly*>(top->child(0));
        const VorEntityPtr<VorHierarchy> first = box->child(0);
        for (int i = 0; i < 8; ++i) refer(top, {box, first}, i);
        for (const char* mark : {"second", "third"})
            box->replaceChild(box->child(0), marked(part("bolt"), mark));
        box->addChild(first);
        refer(top, {box, box->child(0)}, 8);
    }
    top->replaceChild(top->child(0), assembly("box", {marked(part("bolt"), "next third"),
                                                      marked(part("bolt"), "next first")}));
    for (auto& [number, mark] : expected) mark = "next " + mark;
    for (int trip = 0; trip < 2; ++trip) {
        EXPECT_EQ(found(top), expected) << trip;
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
    top->replaceChild(old, assembly("side", {part("lid")}));
    const auto paint = models::material(0.5f, VorAttrib::VorINSTANCE);
    VorReference path;
    path.setPath(pathOf({bolt}));
    place->addAttrib(paint);
    ASSERT_TRUE(paint->setOverride(path));
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(paint->getOverride(path, 1) && path.getLastLinkNode(last));
    EXPECT_EQ(last, bolt.get());
    EXPECT_EQ(found(box)[0], "bolt");
    EXPECT_EQ(found(plate)[0], "bolt");
}

// The host still holds the old edition, in which their assembly has its own place.
TEST_F(References, FromWithinAnAssemblyLeadToTheNextEditionOfOneAroundIt) {
    for (const bool isReplaced : {true, false}) {
        const auto inner = assembly("inner", {part("bolt")}), next = marked(assembly("outer", {}), "next");
        const auto nut = marked(part("nut"), "nut");
        const auto old = marked(assembly("outer", {inner, nut}), "old");
        next->addChild(marked(part("nut"), "new nut"));
        VorEntityPtr<VorAssembly> top = assembly("top", {old, placed(inner, 1, 0, 0), part("plate")});
        refer(inner, {top, old}, 0);
        refer(inner, {top, old, nut}, 1);
        isReplaced ? top->replaceChild(old, next) : top->removeChild(old);
        expected = {{0, isReplaced ? "next" : "?"}, {1, isReplaced ? "new nut" : "?"}};
        EXPECT_EQ(found(inner), expected);
        for (int trip = 0; trip < 2; ++trip) {
            top = travelled(std::move(top));
            if (!isReplaced) top->addChild(marked(assembly("outer", {part("nut")}), "another"));
            VorHierarchy* const place = top->child(isReplaced ? 1 : 0);
            EXPECT_EQ(found(static_cast<VorUnitHierarchy*>(place)), expected) << trip;
        }
    }
}

// The product that refers to them isn't there meanwhile.
TEST_F(References, IntoAFileThatIsChangedAloneLeadToNoNewcomer) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto first = marked(part("bolt"), "first"), second = marked(part("bolt"), "second");
        const auto fourth = marked(part("bolt"), "fourth");
        const auto third = marked(placed(first, 1, 0, 0), "third");
        const auto box = assembly("box", {first, second, third, fourth});
        const VorEntityPtr<VorAssembly> top = assembly("top", {box});
        int number = 0;
        for (VorHierarchy* bolt : std::initializer_list<VorHierarchy*>{first, second, third, fourth})
            refer(top, {box, bolt}, number++);
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        ASSERT_EQ(box->numChildren(), 4);
        box->replaceChild(box->child(1), marked(part("bolt"), "second's next"));
        box->replaceChild(box->child(2), marked(part("bolt"), "third's next"));
        box->child(0)->setName("screw");
        box->removeChild(3);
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
        box->child(3)->setId(70);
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
    const auto bolt = [this](int version, const char* mark) {
        return marked(VorEntityFactory::createPart("bolt", version), mark);
    };
    using Edit = std::function<void(VorAssembly & box)>;
    const auto replaceBy = [&](int version, const char* mark) -> Edit {
        return [=](VorAssembly& box) { box.replaceChild(box.child(0), bolt(version, mark)); };
    };
    const auto replaceAndAddOld = [&](VorAssembly& box) {
        const VorEntityPtr<VorHierarchy> old = box.child(0);
        replaceBy(2, "next")(box);
        box.addChild(old);
    };
    const auto addItsNamesake = [&](VorAssembly& box) {
        box.addChild(marked(VorEntityFactory::createPart("bolt", 1, 0), "newcomer"));
    };
    const auto rename = [](const char* name) {
        return [=](VorAssembly& box) { box.child(0)->setName(name); };
    };
    const auto remove = [](VorAssembly& box) { box.removeChild(0); };
    const auto addNewcomers = [&](VorAssembly& box) {
        box.addChild(bolt(1, "newcomer"));
        box.addChild(marked(read("library/bolt.jt"), "newcomer"));
    };
    const auto addNut = [](VorAssembly& box) { box.addChild(VorEntityFactory::createPart("nut", 1, 0)); };
    const auto renameOften = [&](VorAssembly& box) {
        for (int i = 0; i < 101; ++i) {
            rename(("screw " + std::to_string(i)).c_str())(box);
            unsigned char* file = nullptr; // which others may refer to
            int length = 0;
            EXPECT_TRUE(exporter->exportJt(&box, file, length));
            VorEntityFactory::deleteMemory(file);
        }
    };
    ASSERT_TRUE(write(VorEntityPtr<VorPart>(VorEntityFactory::createPart("bolt", 1, 0)), "library"));
    constexpr int many = 150;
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
             box.replaceChild(box.child(2), bolt(3, "last"));
         }},
         "last"},
        {"the new one removed", {replaceBy(2, "next"), [](VorAssembly& box) { box.removeChild(0); }}, "?"},
        {"newcomers later",
         {replaceBy(2, "next"),
          [&](VorAssembly& box) {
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
             first->setId(7);
         }},
         "first"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        {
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
        EXPECT_EQ(codes.empty(), now.at(0) != "?") << messages;
        EXPECT_EQ(found(top), now);
        VorProperty* ofLibrary = nullptr;
        EXPECT_FALSE(top->child(0)->getProp("NEXT_CHILD_IDS", ofLibrary));
        EXPECT_EQ(found(travelled(std::move(top))), now);
        fs::remove_all(directory / "out");
    }
}

TEST_F(References, IntoAFileThatIsChangedAloneFollowIdentifiersThatWereReplaced) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    using H = VorHierarchy;
    for (const auto type : {H::VorITEM_REFID_PDM, H::VorITEM_REFID_CAD, H::VorINST_REFID_PDM,
                            H::VorINST_REFID_CAD, H::VorINST_CLONE_PDM}) {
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
            box->child(0)->setReferenceId(type, "4");
            if (!isOfItem) box->child(2)->setReferenceId(type, "5");
            box->child(0)->setName("screw");
            box->child(2)->setName("screw place");
            ASSERT_TRUE(write(box));
        }
        const auto top = read("out/top.jt");
        EXPECT_EQ(codes, Codes{}) << type << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected) << type;
        fs::remove_all(directory / "out");
    }
}

TEST_F(References, IntoAnAssemblyThatIsReplacedInAFileAloneLeadToWhatCorresponds) {
    exporter->setExportOption(X::VorFULL_SHATTER);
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
                const VorEntityPtr<VorHierarchy> old = holdsOld ? unit.child(0) : nullptr;
                const auto box = assembly("box", {}), rack = assembly("rack", {});
                unit.replaceChild(unit.child(0), box);
                box->addChild(rack);
                fill(*rack, "next ");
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
    for (const bool before : {false, true}) {
        SCOPED_TRACE(before);
        std::map<int, std::string> marks;
        {
            const auto rack = assembly("rack", {});
            for (const char* const mark : {"bolt", "first nut", "second nut"}) {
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
                ASSERT_TRUE(write(&unit)); // while it is still empty
            }
            for (auto& from = static_cast<VorAssembly&>(*old); from.numChildren() > 0;) {
                const VorEntityPtr<VorHierarchy> child = from.child(0);
                from.removeChild(child);
                rack->addChild(child);
            }
            if (before) unit.replaceChild(old, rack);
            ASSERT_TRUE(write(&unit));
        }
        const auto top = read("out/top.jt");
        EXPECT_TRUE(codes.empty()) << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), marks);
        fs::remove_all(directory / "out");
    }
}

TEST_F(References, ThatAnImportCannotLeadAreFaults) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    enum Kind { leader, feature, view };
    const auto boltWithView = [] {
        const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1, 0);
        VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, bolt)->setId(6);
        return bolt;
    };
    const auto check = [&](Kind kind, bool hasNamesakeBelow) {
        {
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
            static_cast<VorAssembly&>(*box).removeChild(0);
            ASSERT_TRUE(write(box));
        }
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
    box->removeChild(bolt);
    ASSERT_TRUE(write(box));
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
    box.child(0)->setId(7);
    ASSERT_TRUE(write(&box));
    EXPECT_EQ(codes, Codes{}) << messages;
    box.child(1)->setId(0);
    ASSERT_TRUE(write(&box));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}) << messages;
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
        bolt->setName("screw");
        box->addChild(marked(VorEntityFactory::createPart("bolt", 1), "newcomer"));
        ASSERT_TRUE(write(box));
    }
    const auto top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), (std::map<int, std::string>{{0, "bolt"}}));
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
        const VorEntityPtr<VorAssembly> middle = static_cast<VorAssembly*>(read("out/middle.jt").get());
        VorAssembly& old = static_cast<VorAssembly&>(*middle->child(0));
        const VorEntityPtr<VorHierarchy> bolt = old.child(0);
        old.removeChild(bolt);
        old.addChild(bolt);
        const auto next = read("library/box.jt");
        ASSERT_TRUE(middle->replaceChild(&old, next));
        int id = -1;
        static_cast<VorAssembly&>(*next).child(0)->getId(id);
        EXPECT_EQ(id, 0);
        ASSERT_TRUE(write(middle));
    }
    const auto top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), (std::map<int, std::string>{{0, "next"}}));
}

// Another product refers to the same children. What the host builds has numbers that the library chooses.
TEST_F(References, IntoAnAssemblyLeadToWhatItsNextEditionCallsAlikeElsewhere) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    using H = VorHierarchy;
    const auto bolt = [&](const char* mark, H::VorRefIdType type, const char* id) {
        auto made = marked(VorEntityFactory::createPart("bolt", 1), mark);
        if (type) made->setReferenceId(type, id);
        return made;
    };
    for (const auto type : {H::VorREFID_UNKNOWN, H::VorITEM_REFID_PDM, H::VorITEM_REFID_CAD,
                            H::VorINST_REFID_PDM, H::VorINST_REFID_CAD, H::VorINST_CLONE_PDM}) {
        SCOPED_TRACE(type);
        {
            const auto gone = bolt("gone", H::VorREFID_UNKNOWN, "");
            const auto box = assembly("box", {gone, bolt("first", type, "1"), bolt("second", type, "2")});
            for (const char* name : {"other", "top"}) {
                const VorEntityPtr<VorAssembly> top = assembly(name, {box});
                for (int i = 0; i < 3; ++i) refer(top, {box, box->child(i)}, i);
                ASSERT_TRUE(write(top));
                top->removeChild(box);
            }
        }
        {
            const VorEntityPtr<VorHierarchy> box = read("out/box.jt");
            static_cast<VorAssembly&>(*box).removeChild(0);
            ASSERT_TRUE(write(box));
        }
        const std::map<int, std::string> now{{0, "?"}, {1, "first's next"}, {2, "second's next"}};
        {
            const auto first = bolt("first's next", type, "1"), second = bolt("second's next", type, "2");
            const auto next = type ? assembly("box", {second, first}) : assembly("box", {first, second});
            for (int i = 0, id = 0; i < 2; ++i) next->child(i)->getId(id); // before others have theirs
            if (type) next->addChild(bolt("newcomer", type, "3"));
            const VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("out/top.jt").get());
            ASSERT_TRUE(top->replaceChild(top->child(0), next));
            EXPECT_EQ(found(top), now);
            ASSERT_TRUE(write(top));
        }
        {
            const VorEntityPtr<VorHierarchy> box = read("out/box.jt");
            static_cast<VorAssembly&>(*box).addChild(bolt("newcomer", H::VorREFID_UNKNOWN, ""));
            ASSERT_TRUE(write(box));
        }
        for (const char* file : {"out/top.jt", "out/other.jt"})
            EXPECT_EQ(found(static_cast<VorAssembly*>(VorEntityPtr<VorHierarchy>(read(file)).get())), now)
                << file;
        fs::remove_all(directory / "out");
    }
}

TEST_F(References, OfAllKindsIntoAFileThatIsChangedAloneLeadToTheNextEdition) {
    using E = VorEntity;
    constexpr int plane = 49;
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto annotation = [](VorUnitHierarchy& node, E::TypeID type) {
        VorPMIEntity* found = nullptr;
        return node.getPMI(0, found, type) ? found : VorEntityFactory::createPMI(type, &node);
    };
    int id = 0, type = 0;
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
        refer(top, {box, old}, 0); // a note and a feature
        ASSERT_TRUE(write(top));
    }
    {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        box->replaceChild(box->child(0), bolt(2, "next"));
        ASSERT_TRUE(write(box));
    }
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

TEST_F(References, ToADeletedRevisionLeadToNoOtherOne) {
    for (const bool isFirst : {true, false}) {
        const auto box = assembly("box", {});
        VorEntityPtr<VorAssembly> top = assembly("top", {box});
        for (int i = 0; i < 2; ++i)
            box->addChild(marked(VorEntityFactory::createPart("bolt", i + 1, 0), i ? "second" : "first"));
        for (int i = 0; i < 2; ++i) refer(top, {box, box->child(i)}, i);
        top = travelled(std::move(top));
        static_cast<VorAssembly*>(top->child(0))->removeChild(isFirst ? 0 : 1);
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
            const VorEntityPtr<VorHierarchy> first = box->child(0), second = box->child(1);
            box->removeChild(first);
            if (isSorted) {
                box->removeChild(second);
                box->addChild(second);
                box->addChild(first);
            }
            ASSERT_TRUE(write(box));
        }
        const auto top = read("out/top.jt");
        const std::map<int, std::string> now{{0, isSorted ? "first" : "?"}, {1, "second"}};
        EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), now);
    }
    const auto first = bolt(1, "first");
    const auto top = assembly("top", {first});
    std::string path = describe::text(pathOf({first}));
    path.replace(path.find(";1;"), 3, ";2;");
    auto* const note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
    note->addReference(0, 49, path.c_str(), -1);
    top->addChild(bolt(2, "late"));
    int id = 0, type = 0;
    VorString text;
    note->getReference(0, id, type, text);
    EXPECT_EQ(markAt(top, text), "late");
}

TEST_F(References, OfAMaterialNameTheWayOnWhichTheirNodeLiesNow) {
    const auto bolt = part("bolt");
    const auto box = assembly("box", {bolt}), beside = assembly("beside", {});
    const auto top = assembly("top", {box, beside});
    const auto wayOf = [](VorMaterial& material) {
        VorReference path;
        VorEntityList* nodes = nullptr;
        Way way;
        if (!material.getOverride(path, 1) || !path.getPath(nodes)) return way;
        for (int i = 0; i < nodes->length(); ++i) way.push_back(static_cast<VorHierarchy*>((*nodes)[i]));
        nodes->unref();
        return way;
    };
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    VorReference path;
    path.setPath(pathOf({box, bolt}));
    top->addAttrib(paint);
    ASSERT_TRUE(paint->setOverride(path));
    const auto move = [&](VorAssembly& from, VorAssembly& to) {
        from.removeChild(bolt.get()), to.addChild(bolt);
    };
    move(*box, *top);
    EXPECT_EQ(wayOf(*paint), Way{bolt});
    top->removeChild(box.get());
    EXPECT_EQ(wayOf(*paint), Way{bolt});
    move(*top, *beside);
    EXPECT_EQ(wayOf(*paint), (Way{beside, bolt}));
}

TEST_F(References, OfAMaterialAtAPlaceLeadBelowWhatStandsThere) {
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("arm", {part("other"), part("pin")})});
    {
        auto* const arm = static_cast<VorAssembly*>(top->child(0));
        const VorEntityPtr<VorInstance> place = placed(arm, 2, 0, 0);
        place->setName("place");
        top->addChild(place);
        VorReference pin;
        pin.setPath(pathOf({arm->child(1)}));
        VorMaterial* const material = VorEntityFactory::createMaterial();
        material->setOverride(pin);
        place->setMaterial(material);
    }
    for (int trip = 0; trip < 3; ++trip) {
        VorMaterial* material = nullptr;
        ASSERT_TRUE(top->child(1)->getMaterial(material));
        VorReference override;
        VorHierarchy* end = nullptr;
        EXPECT_TRUE(material->getOverride(override, 1) && override.getLastLinkNode(end)) << trip;
        EXPECT_EQ(end, static_cast<VorAssembly*>(top->child(0))->child(1)) << trip;
        top = travelled(std::move(top));
    }
}

// Which of them took it last makes no difference.
TEST_F(References, OfAMaterialOnTwoNodesHoldWhenOneOfThemGoes) {
    for (const bool isHeld : {false, true})
        for (const int gone : {0, 1}) {
            VorEntityPtr<VorAssembly> top =
                assembly("top", {assembly("left", {part("pin")}), assembly("right", {part("nut")})});
            const auto boxAt = [&](int i) { return static_cast<VorAssembly*>(top->child(i)); };
            VorEntityPtr<VorHierarchy> old = boxAt(gone);
            {
                const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
                for (const int i : {0, 1}) boxAt(i)->addAttrib(paint);
                VorReference way;
                way.setPath(pathOf({boxAt(1 - gone)->child(0)}));
                EXPECT_TRUE(paint->setOverride(way));
            }
            top->removeChild(gone);
            if (!isHeld) old.reset();
            boxAt(0)->child(0)->setName("bolt");
            for (int trip = 0; trip < 2; ++trip) {
                VorMaterial* paint = nullptr;
                VorReference way;
                VorHierarchy* last = nullptr;
                ASSERT_TRUE(boxAt(0)->getMaterial(paint));
                EXPECT_TRUE(paint->getOverride(way, 1) && way.getLastLinkNode(last))
                    << isHeld << gone << trip;
                EXPECT_EQ(last, boxAt(0)->child(0));
                top = travelled(std::move(top));
            }
        }
}

// The next one may get the address of the old one.
TEST_F(References, WithinAnAssemblyHoldWhenItGoesToAnotherProduct) {
    for (int i = 0; i < 8; ++i) {
        const auto bolt = marked(part("bolt"), "bolt");
        const auto plate = part("plate");
        const auto box = assembly("box", {plate, bolt});
        VorEntityPtr<VorAssembly> product = assembly("product", {box});
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, plate));
        note->addReference(1, 49, pathOf({product, box, bolt}), -1);
        product->removeChild(box);
        product.reset();
        product = assembly("other", {box});
        int id = 0, type = 0;
        VorString text;
        EXPECT_TRUE(note->getReference(0, id, type, text));
        EXPECT_EQ(markAt(plate, text), "bolt") << i;
    }
}

TEST_F(References, OfAFeatureAloneFollowAPartThatCameLater) {
    const auto bolt = part("bolt");
    bolt->setId(7);
    const auto top = assembly("top", {bolt, part("plate")});
    const VorString path = pathOf({bolt});
    top->removeChild(bolt);
    VorFeature* seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
    seam->addAssociatedGeometry(1, 49, path);
    top->addFeature(seam);
    top->addChild(marked(bolt, "bolt"));
    bolt->setName("screw");
    int id = 0, type = 0;
    VorString now;
    seam->getAssociatedGeometry(0, id, type, now);
    EXPECT_EQ(markAt(top, now), "bolt");
}

TEST_F(References, AFeatureFollowsTheNodesOfAllItsFaces) {
    const auto bolt = marked(part("bolt"), "bolt");
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("sub", {bolt}), marked(part("bolt"), "other")});
    const VorString path = pathOf({top->child(0), bolt});
    const VorEntityPtr<VorHoleFeature> hole =
        static_cast<VorHoleFeature*>(VorEntityFactory::createFeature(VorFeature::Hole));
    auto* group = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
    VorHoleComponent* bore = nullptr;
    VorHolePosition* position = nullptr;
    hole->addHoleComponent(bore), hole->addHolePosition(position);
    bore->addFace(1, path);
    top->addFeature(group);
    group->addFeature(hole);
    bore->addFace(2, path); // later than the group has been added
    hole->addAssociatedGeometry(3, 49, path);
    bolt->setName("screw");
    static_cast<VorAssembly*>(top->child(0))->removeChild(0);
    top->addChild(bolt);
    for (int trip = 0; trip < 3; ++trip) {
        VorFeature *grouped = nullptr, *child = nullptr;
        ASSERT_TRUE(top->getFeature(0, grouped) &&
                    static_cast<VorFeatureGroup*>(grouped)->getFeature(0, child));
        VorHoleElement* element = nullptr;
        static_cast<VorHoleFeature*>(child)->getHoleElement(0, element);
        int id = 0, type = 0;
        VorString text;
        for (int i : {0, 1})
            EXPECT_EQ(element->getFace(i, id, text) ? markAt(top, text) : "", "bolt") << trip;
        EXPECT_EQ(child->getAssociatedGeometry(0, id, type, text) ? markAt(top, text) : "", "bolt") << trip;
        top = travelled(std::move(top));
    }
    hole->addAssociatedGeometry(4, 49, path); // its assembly is gone
    EXPECT_EQ(hole->numAssociatedGeometry(), 2);
}

TEST_F(References, ToADeletedPartLeadToNoOtherOfItsItem) {
    for (const auto type : {VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorINST_CLONE_PDM}) {
        VorEntityPtr<VorAssembly> top = assembly("top", {});
        for (const char* mark : {"first", "second"}) {
            const auto bolt = marked(part("bolt"), mark);
            bolt->setReferenceId(type, "4711");
            top->addChild(bolt);
        }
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

// Its number is that of the node where the file places it first.
TEST_F(References, APartWithAnItemNumberMayComeFirstAtAnotherPlace) {
    const auto bolt = part("bolt"), twin = part("bolt");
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
                VorMotionGroup* group = motions.createMotionGroup(box, VorMotionGroup::MTNEXP_ABSOLUTE);
                group->addMotion(way)->addFrames(&frame, 1);
                EXPECT_TRUE(motions.exportMotionGroup(group, directory.c_str(), format, "frames"));
            }
            top = travelled(std::move(top));
            VorHierarchy* node = static_cast<VorAssembly*>(top->child(0))->child(0);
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
    nodes->append(inner);
    VorReference way;
    way.setPath(nodes);
    outer->addAttrib(paint);
    EXPECT_TRUE(paint->setOverride(way));
    VorEntityPtr<VorAssembly> top = assembly("top", {outer});
    write(top);
    {
        const VorEntityPtr<VorHierarchy> now = read("out/top.jt");
        VorMaterial* material = nullptr;
        VorHierarchy* node = nullptr;
        static_cast<VorAssembly*>(now.get())->child(0)->getMaterial(material);
        ASSERT_TRUE(material && material->getOverride(way, 1) && way.getLastLinkNode(node));
        EXPECT_EQ(markOf(node), "inner");
    }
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
    const auto check = [&](VorAssembly* assembly, int firstOwn) {
        EXPECT_EQ(found(assembly)[1], "own");
        EXPECT_EQ(found(static_cast<VorPart*>(assembly->child(firstOwn)))[2], "own");
    };
    for (const bool isAbove : {false, true}) {
        SCOPED_TRACE(isAbove ? "the other one is above" : "the other one is a child");
        const VorEntityPtr<VorAssembly> target = assembly("target", {});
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
        own->addChild(box("other"));
        check(own, 0);
    }
}

// A newcomer may have the name and the id of what is gone. Its own file refers to it by these.
TEST_F(References, ToWhatIsGoneLeadToNoNewcomer) {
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
             box.addChild(bolt ? marked(bolt, "new") : marked(part("bolt"), "new"));
         }},
        {"of a file", [&](VorAssembly& box) { box.addChild(read("library/bolt.jt")); }},
        {"with its assembly",
         [&](VorAssembly& box) {
             EXPECT_TRUE(box.loadAssembly((directory / "library/box.jt").c_str()));
             EXPECT_EQ(found(&box)[1], "new");
         }},
    };
    for (const Way& way : ways)
        for (const auto& [newcomer, add] : newcomers)
            for (const bool isHeld : {false, true}) {
                SCOPED_TRACE(way.name + std::string(", then one ") + newcomer + (isHeld ? ", held" : ""));
                VorEntityPtr<VorAssembly> top =
                    assembly("top", {assembly("box", {marked(part("bolt"), "old")}), assembly("beside", {})});
                const auto boxOf = [&] { return static_cast<VorAssembly*>(top->child(0)); };
                const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
                VorEntityPtr<VorHierarchy> bolt = boxOf()->child(0);
                refer(top, {boxOf(), bolt}, 2);
                refer(boxOf(), {bolt}, 3);
                boxOf()->addAttrib(paint);
                const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
                nodes->append(bolt);
                VorReference path;
                EXPECT_TRUE(path.setPath(nodes) && paint->setOverride(path));
                nodes->clear();
                way.change(*boxOf(), static_cast<VorAssembly&>(*top->child(1)), *bolt);
                if (!isHeld) bolt.reset();
                add(*boxOf());
                for (int trip = 0; trip < 3; ++trip) {
                    EXPECT_EQ(found(top)[2], way.end) << trip;
                    EXPECT_EQ(found(boxOf())[3], way.end) << trip;
                    VorMaterial* material = nullptr;
                    VorHierarchy* node = nullptr;
                    EXPECT_TRUE(boxOf()->getMaterial(material) && material->getOverride(path, 1)) << trip;
                    path.getLastLinkNode(node);
                    EXPECT_EQ(markOf(node), way.end) << trip;
                    bolt.reset();
                    top = travelled(std::move(top));
                }
            }
}

TEST_F(References, OfAMaterialWaitForAFileThatWasNotRead) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto bolt = marked(part("bolt"), "inner"), other = marked(part("other"), "outer");
        for (VorHierarchy* node : {bolt.get(), other.get()})
            node->setReferenceId(VorHierarchy::VorINST_CLONE_PDM, "same");
        const auto box = assembly("box", {bolt}), top = assembly("top", {box, other});
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : Way{box, bolt}) nodes->append(node);
        VorReference way;
        way.setPath(nodes);
        top->addAttrib(paint);
        EXPECT_TRUE(paint->setOverride(way));
        EXPECT_TRUE(write(top));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    EXPECT_TRUE(write(now, "elsewhere"));
    now = read("elsewhere/top.jt");
    VorMaterial* material = nullptr;
    VorReference way;
    VorHierarchy* node = nullptr;
    now->getMaterial(material);
    ASSERT_TRUE(material && material->getOverride(way, 1) && way.getLastLinkNode(node));
    EXPECT_EQ(markOf(node), "inner");
}

TEST_F(References, OfAMaterialFollowChangesBesideAFileThatWasNotRead) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto bolt = marked(part("bolt"), "bolt");
        const auto from = assembly("from", {bolt}), to = assembly("to", {});
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(bolt);
        VorReference way;
        way.setPath(nodes);
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        from->addAttrib(paint);
        EXPECT_TRUE(paint->setOverride(way));
        from->removeChild(bolt);
        to->addChild(bolt);
        EXPECT_TRUE(write(assembly("top", {from, to})));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    EXPECT_TRUE(static_cast<VorAssembly*>(now.get())->child(1)->setName("renamed"));
    EXPECT_TRUE(write(now, "elsewhere"));
    now = read("elsewhere/top.jt");
    VorMaterial* material = nullptr;
    VorReference way;
    VorHierarchy* node = nullptr;
    static_cast<VorAssembly*>(now.get())->child(0)->getMaterial(material);
    ASSERT_TRUE(material && material->getOverride(way, 1) && way.getLastLinkNode(node));
    EXPECT_EQ(markOf(node), "bolt");
}

// A host changes what refers to the parts of files between the reading of one and the next.
TEST_F(References, OfMaterialsAndFeaturesGoOnIntoFilesThatAreReadOneByOne) {
    constexpr int numFiles = 5;
    std::vector<VorString> paths;
    const auto paintOver = [](const VorString& text) {
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        VorReference way;
        way.setPath(text);
        EXPECT_TRUE(paint->setOverride(way));
        return paint;
    };
    const auto weldTo = [](const VorString& text) {
        VorFeature* weld = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
        weld->addAssociatedGeometry(1, 49, text);
        return weld;
    };
    exporter->setExportOption(VorCADExporter::VorQX_SHATTER);
    {
        const auto top = assembly("top", {});
        for (int i = 0; i < numFiles; ++i) {
            const auto bolt = marked(part("bolt"), std::to_string(i).c_str());
            const auto sub = assembly(("sub" + std::to_string(i)).c_str(), {bolt});
            top->addChild(sub);
            paths.push_back(pathOf({sub, bolt}));
        }
        auto* welds = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
        top->addFeature(welds);
        for (int i = 0; i < 3; ++i) {
            top->addAttrib(paintOver(paths[i]));
            welds->addFeature(weldTo(paths[i]));
        }
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> read = this->read("out/top.jt");
    auto& top = static_cast<VorAssembly&>(*read);
    const auto load = [&](int i) {
        auto* sub = static_cast<VorAssembly*>(top.child(i));
        const std::string file = (directory / "out" / ("sub" + std::to_string(i) + ".jt")).string();
        ASSERT_TRUE(sub->loadAssembly(file.c_str()));
        ASSERT_EQ(sub->numChildren(), 1);
        EXPECT_TRUE(sub->child(0)->setName("renamed"));
    };
    load(0);
    EXPECT_TRUE(top.deleteAttrib(1, VorEntity::VorMATERIAL));
    top.addAttrib(paintOver(paths[3]));
    VorFeature* welds = nullptr;
    ASSERT_TRUE(top.getFeature(0, welds));
    static_cast<VorFeatureGroup*>(welds)->addFeature(weldTo(paths[3]));
    load(1);
    VorAttrib* paint = nullptr;
    ASSERT_TRUE(top.getAttrib(0, paint, VorEntity::VorMATERIAL));
    VorReference last;
    last.setPath(paths[4]);
    EXPECT_TRUE(static_cast<VorMaterial*>(paint)->setOverride(last));
    VorFeature* weld = nullptr;
    ASSERT_TRUE(static_cast<VorFeatureGroup*>(welds)->getFeature(0, weld));
    weld->addAssociatedGeometry(2, 49, paths[4]);
    for (int i = 2; i < numFiles; ++i) load(i);

    std::string painted, welded;
    for (int i = 0; i < top.numAttribs(VorEntity::VorMATERIAL); ++i) {
        VorReference way;
        VorHierarchy* node = nullptr;
        top.getAttrib(i, paint, VorEntity::VorMATERIAL);
        if (static_cast<VorMaterial*>(paint)->getOverride(way, 1)) way.getLastLinkNode(node);
        painted += markOf(node);
    }
    EXPECT_EQ(painted, "423");
    for (int i = 0; static_cast<VorFeatureGroup*>(welds)->getFeature(i, weld); ++i)
        for (int j = 0; j < weld->numAssociatedGeometry(); ++j) {
            int id = 0, type = 0;
            VorString text;
            weld->getAssociatedGeometry(j, id, type, text);
            welded += markAt(&top, text);
        }
    EXPECT_EQ(welded, "04123");
}

TEST_F(References, ADefaultViewIsFoundFromBesideItWhereverItGoes) {
    const auto bolt = marked(part("bolt"), "bolt"), nut = part("nut");
    const auto from = assembly("from", {bolt}), to = assembly("to", {nut}), top = assembly("top", {from, to});
    const VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, bolt);
    VorPMIReference first;
    quill::pmi::End(view->getId(), view->getCadType(), quill::core(pathOf({top, from, bolt}))).copyTo(first);
    for (VorPart* start : {nut.get(), bolt.get()}) EXPECT_TRUE(start->setDefaultModelView(first));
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
                for (const int i : {0, 1})
                    refer(top, {top->child(i), bolt}, i), refer(top, {top->child(i)}, 2 + i);
            }
            VorEntityPtr<VorHierarchy> place = top->child(deleted);
            top->removeChild(place);
            const auto before = std::exchange(expected, {});
            for (const auto& [number, mark] : before) expected[number] = number % 2 == deleted ? "?" : mark;
            EXPECT_EQ(found(top), expected);
            if (comesBack) {
                top->addChild(place);
                EXPECT_EQ(found(top), expected = before);
            }
            place.reset();
            EXPECT_EQ(found(top), expected);
            if (!comesBack) top = travelled(std::move(top));
            EXPECT_EQ(found(top), expected);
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
    moved->setId(2);
    sub->addChild(numbered("namesake", 2));
    EXPECT_EQ(found(top), expected);
    other->removeChild(moved);
    moved.reset();
    expected[1] = "?";
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

// Its own place is gone, and the path names none of the others.
TEST_F(References, StayInAnAssemblyThatIsPlacedOnceMore) {
    VorEntityPtr<VorAssembly> top = assembly("top", {marked(part("bolt"), "bolt")});
    const VorEntityPtr<VorHierarchy> bolt = top->child(0);
    refer(top, {bolt}, 1);
    {
        const VorEntityPtr<VorAssembly> sub = assembly("sub", {});
        for (int i = 0; i < 3; ++i) top->addChild(VorEntityFactory::createInstance(sub));
        top->removeChild(bolt);
        sub->addChild(bolt);
    }
    EXPECT_EQ(found(top), expected);
    EXPECT_EQ(found(travelled(std::move(top))), expected);
}

TEST_F(References, ToADeletedPartLeadToNoSiblingThatAHostGaveItsId) {
    for (const bool isKept : {false, true}) {
        VorEntityPtr<VorAssembly> top =
            assembly("top", {marked(part("bolt"), "1"), marked(part("bolt"), "2")});
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(top->child(i)->setId(50));
        refer(top, {top->child(0)}, 1);
        VorEntityPtr<VorHierarchy> deleted = top->child(0);
        top->removeChild(deleted);
        if (!isKept) deleted.reset();
        expected[1] = "?";
        EXPECT_EQ(found(top), expected) << isKept;
        EXPECT_EQ(found(travelled(std::move(top))), expected) << isKept;
    }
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

TEST_F(References, KeepThePlaceThatTheyNameWhenFilesOnTheirWayAreReadInTurn) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto screw = part("screw");
        const auto inner = assembly("inner", {screw}), box = assembly("box", {inner});
        const auto other = placed(box, 1, 0, 0);
        const auto top = assembly("top", {box, other});
        refer(box, {top, other, inner, screw}, 1);
        EXPECT_TRUE(write(top));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    EXPECT_TRUE(write(now, "whole"));
    now = read("whole/top.jt");
    auto* top = static_cast<VorAssembly*>(now.get());
    auto* box = static_cast<VorAssembly*>(top->child(0));
    auto* inner = static_cast<VorAssembly*>(box->child(0));
    EXPECT_EQ(wayOf(box), (Way{top, top->child(1), inner, inner->child(0)}));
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

// Which place of the box comes first depends on the files that were read.
TEST_F(References, StayInTheirAssemblyInHalfAModel) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto screw = part("screw");
        const auto inner = assembly("inner", {screw}), box = assembly("box", {inner}),
                   hall = assembly("hall", {box});
        const auto top = assembly("top", {hall, placed(box, 1, 0, 0), placed(inner, 2, 0, 0)});
        refer(screw, {top, hall, box, inner}, 1);
        EXPECT_TRUE(write(top));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    EXPECT_TRUE(write(now, "whole"));
    now = read("whole/top.jt");
    VorHierarchy* inner = now;
    for (int level = 0; level < 3; ++level) inner = static_cast<VorAssembly*>(inner)->child(0);
    EXPECT_EQ(wayOf(static_cast<VorPart*>(static_cast<VorAssembly*>(inner)->child(0))), Way{inner});
}

// It may get the address of the old one, and its id only once a path asks for it.
TEST_F(References, ToADeletedPartLeadToNoNewcomerOfItsName) {
    const auto top = assembly("top", {});
    for (const char* mark : {"old", "new"}) {
        const auto bolt = marked(part("bolt"), mark);
        top->addChild(bolt);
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
        const VorEntityPtr<VorAssembly> inner = VorEntityFactory::createAssembly("box", 0, 0);
        top->addChild(inner);
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(inner);
        way.setPath(nodes);
        way.setEntityId(7);
        way.setEntityType(49);
        EXPECT_TRUE(note->addReference(way, -1, 0) && paint->setOverride(way));
        way.setEntityType(quill::pmi::endModelView);
        EXPECT_TRUE(top->setDefaultModelView(way));
        way.clear();
        top->removeChild(inner);
    }
    VorHierarchy* node = nullptr;
    int reason = 0, origin = 0;
    EXPECT_TRUE(note->getReference(0, way, reason, origin));
    EXPECT_FALSE(way.resolve(top, nullptr) || way.getLastLinkNode(node));
    EXPECT_TRUE(top->getDefaultModelView(way));
    EXPECT_FALSE(way.resolve(top, nullptr) || way.getLastLinkNode(node));
    VorReference painted;
    EXPECT_TRUE(paint->getOverride(painted, 1));
    EXPECT_FALSE(painted.getLastLinkNode(node));
}

TEST_F(References, AnIdOfASiblingGivesWayToTheOneThatAHostSets) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const char* mark : {"first", "second", "third"}) top->addChild(marked(part("bolt"), mark));
    for (int i = 0; i < 3; ++i) refer(top, {top->child(i)}, i);
    for (int trip = 0; trip < 3; ++trip) {
        int taken = 0;
        top->child(trip)->getId(taken);
        EXPECT_TRUE(top->child((trip + 1) % 3)->setId(taken));
        EXPECT_EQ(found(top), expected) << trip;
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(found(top), expected) << trip;
    }
}

TEST_F(References, TellNodesApartThatShareTheirNamesBelowEachOther) {
    const auto referTo = [](VorAssembly* from, VorAssembly* box, int id) {
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : Way{box, box->child(0)}) nodes->append(node);
        VorPMIReference way;
        way.setPath(nodes);
        way.setEntityId(id);
        way.setEntityType(49);
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, from));
        EXPECT_TRUE(note->addReference(way, -1, 0));
    };
    VorEntityPtr<VorAssembly> top;
    {
        VorEntityPtr<VorAssembly> boxes[3];
        for (auto& box : boxes) {
            box = VorEntityFactory::createAssembly("box", 0, 0);
            box->addChild(
                marked(VorEntityFactory::createPart("bolt", 0, 0), std::to_string(&box - boxes).c_str()));
            if (&box != boxes) (&box)[-1]->addChild(box);
        }
        for (int from : {0, 1, 2})
            for (int to : {0, 1, 2}) // to the top, "box" and "bolt" would be the text for the inner one too
                if (from != 1 || to != 0) referTo(boxes[from], boxes[to], to);
        top = boxes[0];
    }
    for (int trip = 0; trip < 4; ++trip) {
        VorAssembly* box = top;
        for (int from = 0; from < 3; ++from) {
            for (int i = 0; i < box->numPMI(VorEntity::VorPMINOTE); ++i) {
                VorPMIEntity* note = nullptr;
                int id = 0, type = 0;
                VorString text;
                ASSERT_TRUE(box->getPMI(i, note, VorEntity::VorPMINOTE));
                ASSERT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, id, type, text));
                EXPECT_EQ(markAt(box, text), std::to_string(id)) << trip << " from " << from << " " << text;
            }
            if (from < 2) box = static_cast<VorAssembly*>(box->child(1));
        }
        EXPECT_TRUE(write(top));
        EXPECT_EQ(codes, Codes{});
        top = static_cast<VorAssembly*>(read("out/box.jt").get());
    }
    referTo(static_cast<VorAssembly*>(top->child(1)), top, 0);
    EXPECT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT});
}

// From a place of a part the name of the part alone leads nowhere.
TEST_F(References, LeadAnOverrideOfOnePlaceToAnotherOfTheSamePart) {
    const auto bolt = part("bolt");
    const auto box = assembly("box", {bolt}), hall = assembly("hall", {placed(bolt, 1, 0, 0)});
    const auto top = assembly("top", {box, hall});
    VorReference path;
    const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
    for (VorHierarchy* node : Way{top, box, bolt}) way->append(node);
    ASSERT_TRUE(path.setPath(way));
    VorMaterial* const material = VorEntityFactory::createMaterial();
    hall->child(0)->addAttrib(material);
    ASSERT_TRUE(material->setOverride(path));
    ASSERT_TRUE(write(top));
    const VorEntityPtr<VorHierarchy> again = read("out/top.jt");
    EXPECT_EQ(codes, Codes{});
    const auto childOf = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    VorAttrib* found = nullptr;
    ASSERT_TRUE(childOf(childOf(again, 1), 0)->getAttrib(0, found, VorEntity::VorMATERIAL));
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(static_cast<VorMaterial*>(found)->getOverride(path, true) && path.getLastLinkNode(last));
    EXPECT_EQ(last, childOf(childOf(again, 0), 0));
}

TEST_F(References, KeepThePlaceThatAFileHasAfterAnotherOne) {
    using I = VorCADImporter;
    using X = VorCADExporter;
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const bool toItself : {true, false})
            for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
                exporter->setExportOption(format);
                {
                    const auto bolt = part("bolt"), nut = part("nut");
                    const auto pump = assembly("pump", {bolt, nut}),
                               frame = assembly("frame", {placed(pump, 1, 0, 0)}),
                               box = assembly("box", {placed(bolt, 1, 0, 0), placed(nut, 1, 0, 0)}),
                               top = assembly("top", {box, frame, pump});
                    refer(toItself ? bolt : nut, {top, pump, bolt}, 1);
                    EXPECT_TRUE(write(top));
                }
                importer->setFileImportOption(files);
                VorEntityPtr<VorHierarchy> model = read("out/top.jt");
                importer->setFileImportOption(I::VorLOAD_ALL);
                EXPECT_TRUE(write(model, "elsewhere"));
                EXPECT_EQ(codes, Codes{});
                if (toItself && format == X::VorFULL_SHATTER) { // the part alone has no top above it
                    model = read("elsewhere/bolt.jt");
                    EXPECT_EQ(codes, Codes{});
                    EXPECT_EQ(wayOf(static_cast<VorPart*>(model.get())), Way{model});
                }
                model = read("elsewhere/top.jt");
                auto* const top = static_cast<VorAssembly*>(model.get());
                auto* const box = static_cast<VorAssembly*>(top->child(0));
                const Way way = wayOf(static_cast<VorPart*>(box->child(toItself ? 0 : 1)));
                ASSERT_EQ(way.size(), 3u);
                EXPECT_EQ(way[1], top->child(2)) << format << toItself << files;
                EXPECT_STREQ(describe::text(way[2]->name()).c_str(), "bolt");
            }
}

TEST_F(References, AnExportNamesWhatAFileCannotTellApart) {
    const auto top = assembly("top", {});
    for (const char* mark : {"first", "second"}) {
        const auto screw = marked(VorEntityFactory::createPart("screw", 0, 0), mark);
        screw->setReferenceId(VorHierarchy::VorINST_CSID_MEMBER, mark); // which no path holds by itself
        top->addChild(screw);
    }
    EXPECT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{}); // nothing refers to them

    auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, top));
    for (int i : {0, 1}) {
        const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
        way->append(top->child(i));
        VorPMIReference face, given;
        face.setPath(way);
        face.setEntityId(7);
        face.setEntityType(49);
        note->addReference(face, -1, 0);
        int reason = 0, origin = 0;
        VorHierarchy* node = nullptr;
        EXPECT_TRUE(note->getReference(i, given, reason, origin) && given.getLastLinkNode(node));
        EXPECT_EQ(node, top->child(i));
    }
    EXPECT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorID_FAULT}); // for the second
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
    EXPECT_EQ(fileNames(), (std::vector<std::string>{"bolt.jt", "joint.jt", "screw.jt", "top.jt"}));
    for (const int child : {0, 2}) {
        top->child(child)->setName(child ? "hinge" : "nut");
        EXPECT_EQ(ownName(child), "");
    }
    write(top, "renamed");
    EXPECT_EQ(fileNames("renamed"), (std::vector<std::string>{"hinge.jt", "nut.jt", "screw.jt", "top.jt"}));
}

TEST_F(References, ASetTakesNoNamesakeForAMemberThatLeftItsAssembly) {
    VorEntityPtr<VorAssembly> top = assembly("top", {part("bolt"), part("bolt"), part("nut")});
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(top, "fixed");
    for (const int child : {0, 2}) {
        static_cast<VorPart*>(top->child(child))->setIsComponent(1);
        ASSERT_TRUE(set->add(top->child(child)));
    }
    const VorEntityPtr<VorHierarchy> bolt = top->child(0);
    top->removeChild(bolt);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorREFSET_FAULT});
    EXPECT_EQ(set->numMembers(), 2);
    top = static_cast<VorAssembly*>(read("out/top.jt").get());
    EXPECT_EQ(codes, Codes());
    set = VorEntityFactory::getReferenceSetManager()->getReferenceSet(0, top);
    ASSERT_EQ(set->numMembers(), 1);
    EXPECT_EQ(static_cast<VorHierarchy*>(set->member(0))->name(), "nut");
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
        top->child(1)->setName(("nut " + std::to_string(format)).c_str());
        EXPECT_EQ(found(sub()), expected);
    }
}

// The old node gives way to the id that a host sets, together with references that nobody has read so far.
TEST_F(References, StayWithANodeThatGivesWayBeforeTheyAreRead) {
    const auto bolt = marked(part("bolt"), "old"), user = part("user");
    const auto built = assembly("top", {user, bolt});
    refer(built, {bolt}, 1);
    refer(user, {built, bolt}, 2);
    ASSERT_TRUE(write(built, "original"));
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
            EXPECT_EQ(found(back)[1], "old");
            EXPECT_EQ(found(static_cast<VorUnitHierarchy*>(back->child(0)))[2], "old");
        }
}

TEST_F(References, FollowAnAssemblyToAnotherNameWhetherAnImportResolvesThemOrNot) {
    const auto bolt = marked(part("bolt"), "bolt");
    const auto built = assembly("top", {assembly("engine", {bolt})});
    refer(built, {built->child(0), bolt}, 1);
    ASSERT_TRUE(write(built, "original"));
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto resolve : {I::VorPATH_RESOLVE_OFF, I::VorPATH_RESOLVE_ON}) {
            importer->setLateLoadOption(late);
            importer->setPathResolveOption(resolve);
            const VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("original/top.jt").get());
            top->child(0)->setName("motor");
            EXPECT_EQ(found(travelled(top)), expected) << late << resolve;
        }
}

// Its own file calls it by the id that it had there.
TEST_F(References, HoldWithinAnAssemblyThatGivesWayBeforeItIsRead) {
    VorEntityPtr<VorAssembly> top = assembly("top", {});
    for (const char* mark : {"first", "second"}) {
        const auto user = part("user"), nut = marked(part("nut"), mark);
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
        const VorEntityPtr<VorHierarchy> held = node;
        static_cast<VorAssembly*>(node->parent())->removeChild(node);
        static_cast<VorAssembly*>(to)->addChild(held);
    };
    const auto note = [](VorUnitHierarchy* owner, const Way& way) {
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, owner))
            ->addReference(1, 49, pathOf(way), -1);
    };
    const struct {
        const char* what;
        X::Options format;
        std::function<Model()> build;
        std::function<void(VorAssembly& top)> edit;
    } cases[] = {
        {"the path begins at an assembly that holds the part only in another file", X::VorQX_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("sub"), "target");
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
             top.child(0)->setName("frame");
             move(childOf(top.child(0), 2), &top);
         }},
        {"it leads over an assembly that waits, and back into one that was read", X::VorFULL_SHATTER,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
             const auto sub = assembly("sub", {nut, target}),
                        inner = assembly("inner", {placed(sub, 1, 0, 0)}), outer = assembly("outer", {inner});
             const auto top = assembly("top", {outer, sub});
             note(nut, {top, outer, inner, inner->child(0), target});
             return top;
         },
         [&](VorAssembly& top) {
             top.child(1)->setName("frame");
             move(childOf(top.child(1), 1), &top);
         }},
        {"a sibling gets the identifier that tells the target", X::VorPER_PART,
         [&] {
             const auto nut = part("nut"), target = marked(part("bolt"), "target");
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
             move(top.child(0), top.child(1));
         }},
    };
    for (const auto& [what, format, build, edit] : cases)
        for (const char* to : {"out", "next"}) {
            SCOPED_TRACE(std::string(what) + ", " + to);
            exporter->setExportOption(format);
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
            EXPECT_EQ(owners, 1);
        }
}

// The top and a box hold the frame. Of both only the top was read when the frame gets other nodes, so the box
// knows them by the names that they had.
TEST_F(References, FollowWhatAFileThatWasNotReadHoldsToo) {
    const std::pair<const char*, std::function<void(VorAssembly & frame, VorHierarchy & gear)>> edits[] = {
        {"another name", [](auto&, auto& gear) { gear.setName("wheel"); }},
        {"another id", [](auto&, auto& gear) { gear.setId(70); }},
        {"another place",
         [](auto& frame, auto& gear) {
             const VorEntityPtr<VorHierarchy> held = &gear;
             frame.removeChild(&gear);
             static_cast<VorAssembly*>(frame.parent())->addChild(held);
         }},
    };
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorQX_SHATTER}) {
        exporter->setExportOption(format);
        {
            const auto bolt = marked(part("bolt"), "target"), user = part("user");
            const auto gear = assembly("gear", {bolt}), frame = assembly("frame", {gear});
            const VorEntityPtr<VorInstance> second = VorEntityFactory::createInstance(frame),
                                            third = VorEntityFactory::createInstance(frame);
            const auto box = assembly("box", {second, user}), rack = assembly("rack", {third}),
                       top = assembly("top", {frame, box, rack});
            const VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, bolt);
            VorPMIReference first;
            quill::pmi::End(view->getId(), view->getCadType(), quill::core(pathOf({third, gear, bolt})))
                .copyTo(first);
            rack->setDefaultModelView(first);
            refer(user, {top, box, second, gear, bolt}, 1);
            refer(box, {second, gear, bolt}, 2);
            for (const auto& [owner, way] :
                 {std::pair(top, Way{frame, gear, bolt}), {box, {second, gear, bolt}}}) {
                VorReference path;
                path.setPath(pathOf(way));
                VorMaterial* red = VorEntityFactory::createMaterial();
                red->setScope(VorAttrib::VorSHARED);
                owner->addAttrib(red);
                red->setOverride(path);
            }
            ASSERT_TRUE(write(top));
        }
        for (const auto& [what, edit] : edits) {
            SCOPED_TRACE(what);
            importer->setFileImportOption(I::VorLOAD_FIRST);
            VorEntityPtr<VorAssembly> top = static_cast<VorAssembly*>(read("out/top.jt").get());
            auto& frame = static_cast<VorAssembly&>(*top->child(0));
            frame.addChild(part("nut"));
            edit(frame, *frame.child(0));
            ASSERT_TRUE(write(top, "next"));
            importer->setFileImportOption(I::VorLOAD_ALL);
            top = static_cast<VorAssembly*>(read("next/top.jt").get());
            auto* const box = static_cast<VorAssembly*>(top->child(1));
            EXPECT_EQ(found(static_cast<VorUnitHierarchy*>(box->child(1)))[1], "target");
            EXPECT_EQ(found(box)[2], "target");
            auto* const rack = static_cast<VorAssembly*>(top->child(2));
            VorPMIReference view;
            VorString way;
            EXPECT_TRUE(rack->getDefaultModelView(view) && view.getPath(way));
            EXPECT_EQ(markAt(rack, way), "target");
            for (VorAssembly* owner : {top.get(), box}) {
                VorAttrib* red = nullptr;
                VorReference path;
                VorHierarchy* last = nullptr;
                ASSERT_TRUE(owner->getAttrib(0, red, VorEntity::VorMATERIAL));
                static_cast<VorMaterial*>(red)->getOverride(path, 1);
                path.getLastLinkNode(last);
                EXPECT_EQ(markOf(last), "target") << owner->name();
            }
        }
    }
}

/// PMI that refers to other PMI
class ReferencesToPMI : public References {
  protected:
    template <class T> static T* add(VorUnitHierarchy* node, const char* name) {
        VorPMIEntity* entity = VorEntityFactory::createPMI(T::classTypeID(), node);
        entity->setName(name);
        return static_cast<T*>(entity);
    }
    template <class T> static T* get(VorUnitHierarchy* node) {
        VorPMIEntity* entity = nullptr;
        EXPECT_TRUE(node->getPMI(0, entity, T::classTypeID()));
        return static_cast<T*>(entity);
    }
    /// The name of the entity that a reference from that node leads to
    static std::string nameAt(VorUnitHierarchy* from, int id, int type, const VorString& path) {
        VorHierarchy* node = from;
        VorReference way;
        if (way.setPath(path); !path.isEmpty() && !(way.resolve(from, nullptr) && way.getLastLinkNode(node)))
            return "no node";
        VorPMIEntity* entity = nullptr;
        for (int i = 0; static_cast<VorUnitHierarchy*>(node)->getPMI(i, entity, VorEntity::VorPMIENTITY); ++i)
            if (entity->getId() == id && entity->getCadType() == type)
                return entity->getImpl()->name().utf8();
        return "no entity";
    }
};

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

// Few numbers, so that they often meet
TEST_F(ReferencesToPMI, LeadToNoOtherEntityInAnyHistory) {
    for (unsigned seed = 1; seed <= 12; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto below = [&](int count) { return int(random() % unsigned(count)); };
        VorEntityPtr<VorAssembly> top =
            assembly("top", {part("bolt"), part("nut"), assembly("sub", {part("bolt")})});
        std::map<std::string, std::string> meant; // by the name of the note that refers to it
        int names = 0;
        const auto nodes = [&] {
            std::vector<Way> ways{{top}};
            for (int i = 0; i < 3; ++i) ways.push_back({top, top->child(i)});
            ways.push_back({top, top->child(2), static_cast<VorAssembly*>(top->child(2))->child(0)});
            return ways;
        };
        const auto check = [&] {
            for (const Way& way : nodes()) {
                auto* node = static_cast<VorUnitHierarchy*>(way.back());
                VorPMIEntity* entity = nullptr;
                for (int i = 0; node->getPMI(i, entity, VorEntity::VorPMINOTE); ++i) {
                    const auto known = meant.find(entity->getImpl()->name().utf8());
                    if (known == meant.end()) continue;
                    const auto* note = static_cast<VorPMINote*>(entity);
                    int count = 0, id = -1, type = -1;
                    VorString path;
                    note->numLeaders(count);
                    const bool leads = count ? note->getLeaderReference(0, id, type, path)
                                             : note->getReference(0, id, type, path);
                    const std::string found = leads ? nameAt(node, id, type, path) : "no entity";
                    EXPECT_EQ(found, known->second) << known->first;
                }
            }
        };
        const auto edit = [&] {
            const auto ways = nodes();
            const Way &way = ways[std::size_t(below(5))], &other = ways[std::size_t(below(5))];
            auto *node = static_cast<VorUnitHierarchy*>(way.back()),
                 *from = static_cast<VorUnitHierarchy*>(other.back());
            const int number = 1 + below(12), count = node->numPMI(VorEntity::VorPMINOTE);
            VorPMIEntity* entity = nullptr;
            if (count) node->getPMI(below(count), entity, VorEntity::VorPMINOTE);
            const std::string name = entity ? entity->getImpl()->name().utf8() : "";
            const bool isFree = nameAt(node, number, 40, {}) == "no entity";
            const std::string next = std::to_string(++names);
            switch (entity ? below(8) : 0) {
            case 0:
                if (auto* note = add<VorPMINote>(node, next.c_str()); isFree) note->setId(number);
                break;
            case 1:
                if (isFree) entity->setId(number);
                break;
            case 2:
                if (node == from) break;
                from->addPMI(entity);
                meant.erase(name); // its associations stay behind
                break;
            case 3:
                node->deletePMI(entity);
                for (auto& [note, target] : meant)
                    if (target == name) target = "no entity";
                meant.erase(name);
                break;
            case 4:
                node->setName(("n" + std::to_string(way.size() > 2 ? below(3) : names + 3)).c_str());
                break;
            default: {
                const VorString path = node == from ? VorString() : pathOf(way);
                auto* note = add<VorPMINote>(from, next.c_str());
                if (below(2))
                    note->addReference(entity->getId(), 40, path, -1);
                else
                    note->addLeader(), note->setLeaderReference(0, entity->getId(), 40, path, Visible);
                meant[next] = name;
            }
            }
        };
        for (int trip = 0; trip < 3; ++trip) {
            for (int i = 0; i < 30; ++i) edit();
            check();
            fs::remove_all(directory / "out");
            top = travelled(std::move(top));
            check();
            if (HasFailure()) return;
        }
    }
}

// Siblings that share an identifier, as the copies of one library part do
class ReferencesToTwins : public ReferencesToPMI,
                          public testing::WithParamInterface<VorHierarchy::VorRefIdType> {
  protected:
    static VorUnitHierarchy* unitAt(VorHierarchy* parent, int child) {
        return static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(parent)->child(child));
    }
    static void referFrom(VorUnitHierarchy* node, const VorString& path) {
        auto* note = add<VorPMINote>(node, "note");
        note->addReference(7, 49, path, -1);
        note->addLeader(), note->setLeaderReference(0, 7, 49, path, Visible);
        add<VorPMISection>(node, "section")->addComponentReference(7, path);
        add<VorPMIDatumFeatureSymbol>(node, "datum")->addDatumTargetReference(7, 35, path, -1);
        auto* table = add<VorPMITable>(node, "table");
        table->setRowCount(1, Visible), table->setColumnCount(1, Visible);
        VorPMITableRow* row = nullptr;
        VorPMITableCell* cell = nullptr;
        VorPMITableValue* value = nullptr;
        EXPECT_TRUE(table->addRow(row) && row->addCell(cell) && cell->addCellValue(value));
        value->setReference(7, 49, path, Visible);
        VorPMIReference view;
        quill::pmi::End(add<VorPMIModelView>(node, "view")->getId(), 98, quill::core(path)).copyTo(view);
        node->setDefaultModelView(view);
    }
    /// Those that lead to another node than the second twin, and where to
    static std::map<std::string, std::string> straysFrom(VorUnitHierarchy* node) {
        std::map<std::string, std::string> strays;
        int id = 0, type = 0, reason = 0;
        VorString path;
        const auto note = [&](const char* what, int found) {
            if (const std::string mark = found ? markAt(node, path) : "nothing"; mark != "second")
                strays[what] = mark;
        };
        note("reference", get<VorPMINote>(node)->getReference(0, id, type, path));
        note("leader", get<VorPMINote>(node)->getLeaderReference(0, id, type, path));
        note("section", get<VorPMISection>(node)->getComponentReference(0, id, path));
        note("datum",
             get<VorPMIDatumFeatureSymbol>(node)->getDatumTargetReference(0, id, type, path, reason));
        VorPMITableRow* row = nullptr;
        VorPMITableCell* cell = nullptr;
        VorPMITableValue* value = nullptr;
        EXPECT_TRUE(get<VorPMITable>(node)->getRow(0, row) && row->getCell(0, cell) &&
                    cell->getCellValue(0, value));
        note("table", value->getReference(id, type, path));
        VorPMIReference view;
        note("view", node->getDefaultModelView(view) && view.getPath(path));
        return strays;
    }
};

TEST_P(ReferencesToTwins, LeadToTheOneThatTheyWereGivenFor) {
    using enum VorHierarchy::VorRefIdType;
    VorMotionManager& motions = *VorEntityFactory::getMotionManager();
    for (const auto above : {VorREFID_UNKNOWN, VorITEM_REFID_PDM, VorINST_REFID_CAD, VorINST_CLONE_PDM}) {
        SCOPED_TRACE(above);
        const auto sub = assembly("sub", {}), box = assembly("box", {});
        for (const char* mark : {"first", "second", "third"}) {
            const VorEntityPtr<VorHierarchy> twin = imported(mark);
            twin->setReferenceId(GetParam(), "4711");
            (*mark == 't' ? box : sub)->addChild(twin);
        }
        VorEntityPtr<VorAssembly> top = assembly("top", {sub, part("beside"), box});
        unitAt(top, 1)->setReferenceId(GetParam(), "4711");
        if (above)
            for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{top, sub, box})
                node->setReferenceId(above, node->name());
        VorHierarchy* const second = sub->child(1);
        referFrom(top, pathOf({sub, second}));
        for (VorUnitHierarchy* from : {unitAt(top, 1), unitAt(sub, 0)})
            referFrom(from, pathOf({top, sub, second}));

        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{sub, second}) nodes->append(node);
        VorReference way;
        way.setPath(nodes);
        top->addAttrib(paint);
        paint->setOverride(way);
        VorMotionGroup* group = motions.createMotionGroup(top, VorMotionGroup::MTNEXP_ABSOLUTE);
        VorTransform* frame = VorEntityFactory::createTransform();
        frame->translate(1.0, 2.0, 3.0);
        group->addMotion(way)->addFrames(&frame, 1);

        const auto expectAll = [&](const char* when) {
            const std::map<std::string, std::string> none;
            EXPECT_EQ(straysFrom(top), none) << when;
            EXPECT_EQ(straysFrom(unitAt(top, 1)), none) << when;
            EXPECT_EQ(straysFrom(unitAt(unitAt(top, 0), 0)), none) << when;
            VorMaterial* material = nullptr;
            VorMotion* motion = nullptr;
            VorHierarchy* node = nullptr;
            EXPECT_TRUE(top->getMaterial(material) && material->getOverride(way, 1) &&
                        way.getLastLinkNode(node));
            EXPECT_EQ(markOf(node), "second") << when;
            ASSERT_TRUE(group && group->getMotion(0, motion)) << when;
            EXPECT_TRUE(motion->getOccurrencePath().getLastLinkNode(node));
            EXPECT_EQ(markOf(node), "second") << when;
        };
        const auto travel = [&](VorMotionManager::MotionFormat format) {
            VorUnits units{};
            motions.exportMotionGroup(group, (directory / "out").c_str(), format, "frames");
            top = travelled(std::move(top));
            EXPECT_EQ(codes, Codes{}) << messages;
            group = motions.importMotionGroup(top, (directory / "out/frames.lkm").c_str(), units);
        };
        expectAll("in memory");
        travel(VorMotionManager::VorMotionFormat4);
        expectAll("after a trip");
        travel(VorMotionManager::VorMotionFormat3);
        expectAll("after two");
        for (int i : {0, 1}) unitAt(unitAt(top, 0), i)->setName("bolt");
        expectAll("renamed");
        travel(VorMotionManager::VorMotionFormat4);
        expectAll("renamed and sent");
        const VorEntityPtr<VorHierarchy> moved = unitAt(unitAt(top, 0), 1);
        static_cast<VorAssembly*>(top->child(0))->removeChild(moved);
        static_cast<VorAssembly*>(top->child(2))->addChild(moved);
        expectAll("moved");
        travel(VorMotionManager::VorMotionFormat4);
        expectAll("moved and sent");
    }
}

INSTANTIATE_TEST_SUITE_P(Identifiers, ReferencesToTwins,
                         testing::Values(VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorITEM_REFID_CAD,
                                         VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD,
                                         VorHierarchy::VorINST_CLONE_PDM, VorHierarchy::VorINST_CSID_SUBSET,
                                         VorHierarchy::VorINST_CSID_MEMBER));

// Assemblies that number their parts alike, put together, changed and sent through files
class ReferencesInEdits : public References,
                          public testing::WithParamInterface<std::tuple<VorCADExporter::Options, bool>> {
  protected:
    unsigned below(std::size_t count) { return unsigned(random() % count); }
    VorAssembly* assemblyAt(unsigned i) { return static_cast<VorAssembly*>(top->child(int(i))); }

    /// Down from the top to any node, through instances too
    Way anyWay() {
        Way way;
        for (VorAssembly* at = top; at && at->numChildren() && (way.empty() || below(3));) {
            VorHierarchy* node = at->child(int(below(std::size_t(at->numChildren()))));
            way.push_back(node);
            if (auto* instance = dynamic_cast<VorInstance*>(node)) node = instance->original();
            at = dynamic_cast<VorAssembly*>(node);
        }
        return way;
    }
    VorEntityPtr<VorHierarchy> loaded() {
        const VorEntityPtr<VorHierarchy> sub = read("library/sub.jt");
        for (int i = 0; i < static_cast<VorAssembly&>(*sub).numChildren(); ++i)
            marked(static_cast<VorAssembly&>(*sub).child(i), std::to_string(++marks).c_str());
        return marked(sub, std::to_string(++marks).c_str());
    }
    void edit() {
        const Way way = anyWay();
        VorHierarchy* node = way.back();
        auto* parent = static_cast<VorAssembly*>(node->parent());
        auto* other = assemblyAt(below(std::size_t(top->numChildren())));
        const bool isPart = node->isOfType(VorEntity::VorPART);
        constexpr VorHierarchy::VorRefIdType types[] = {
            VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD,
            VorHierarchy::VorINST_CLONE_PDM};
        switch (below(8)) {
        case 6:
        case 7: // few, so that siblings share them
            node->setReferenceId(types[node->isOfType(VorEntity::VorINSTANCE) ? 1 + below(3) : below(4)],
                                 below(3) ? "a" : "b");
            break;
        case 0:
            node->setName(("n" + std::to_string(below(3))).c_str());
            break;
        case 1:
            if (!isPart || !other->isOfType(VorEntity::VorASSEMBLY)) break;
            {
                const VorEntityPtr<VorHierarchy> moving = node;
                parent->removeChild(node);
                other->addChild(moving);
            }
            break;
        case 2:
            if (other->isOfType(VorEntity::VorASSEMBLY))
                other->addChild(
                    marked(VorEntityFactory::createPart("bolt", 0), std::to_string(++marks).c_str()));
            break;
        case 3:
            if (top->numChildren() < 6) top->addChild(loaded());
            break;
        default:
            refer(top, way, ++cases);
        }
    }

    std::mt19937 random;
    VorEntityPtr<VorAssembly> top;
    int marks = 0, cases = 0;
};

TEST_P(ReferencesInEdits, LeadToTheNodesThatTheyWereGivenFor) {
    const auto [format, explode] = GetParam();
    exporter->setExportOption(format);
    write(assembly("sub", {part("bolt"), part("bolt"), part("nut")}), "library");
    for (unsigned seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        expected.clear();
        importer->setAssemblyOption(I::VorINSTANCE_ASSEMBLY);
        top = assembly("top", {loaded(), loaded()});
        importer->setAssemblyOption(explode ? I::VorEXPLODE_ASSEMBLY : I::VorINSTANCE_ASSEMBLY);
        for (int trip = 0; trip < 4; ++trip) {
            for (int i = 0; i < 12; ++i) edit();
            ASSERT_EQ(found(top), expected) << trip;
            top = travelled(std::move(top));
            ASSERT_EQ(found(top), expected) << trip;
            EXPECT_EQ(codes, Codes{}) << messages;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Formats, ReferencesInEdits,
                         testing::Combine(testing::Values(VorCADExporter::VorPER_PART,
                                                          VorCADExporter::VorFULL_SHATTER,
                                                          VorCADExporter::VorMONOLITHIC),
                                          testing::Bool()));

TEST_F(References, ToAPartThatHasLeftLeadToNoneThatGetsItsVersionAgain) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto pin = [this](int version, const char* mark) {
        return marked(VorEntityFactory::createPart("pin", version), mark);
    };
    {
        const auto frame = assembly("frame", {part("bolt"), pin(1, "first")}), top = assembly("top", {frame});
        refer(top, {frame, frame->child(1)}, 1);
        ASSERT_TRUE(write(top));
    }
    for (const int version : {2, 1}) {
        const VorEntityPtr<VorHierarchy> root = read("out/frame.jt");
        auto& frame = static_cast<VorAssembly&>(*root);
        if (version == 2) {
            frame.removeChild(frame.child(1));
            frame.addChild(pin(2, "second"));
        } else {
            frame.replaceChild(frame.child(1), pin(1, "third"));
        }
        ASSERT_TRUE(write(&frame));
    }
    const auto top = read("out/top.jt");
    EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), (std::map<int, std::string>{{1, "?"}}));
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
    numbered(bolt, 2), numbered(other, 2), numbered(frame, 1), numbered(unit, 3);
    VorReference path;
    path.setPath(pathOf({unit, bolt}));
    VorMaterial* const material = VorEntityFactory::createMaterial();
    top->addAttrib(material);
    ASSERT_TRUE(material->setOverride(path));
    ASSERT_TRUE(write(top));
    const VorEntityPtr<VorHierarchy> alone = read("out/unit.jt");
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
