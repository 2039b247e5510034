/*
 * Builds a small car whose references all end at its piston, writes it, lets a part, an assembly
 * or the root go to a higher version, and checks where the references end after the next read.
 * Nodes carry marks, and the fixture's helpers turn references into the marks of the nodes they
 * reach, so a test compares short strings instead of pointers into different trees. Later tests
 * move or delete parts, where a reference may have to end nowhere. Each pass removes "out" at its
 * end, so the next one finds no files of other versions.
 */
#include "References.h"
#include "content/Motion.h"

#include <fstream>
#include <functional>

// A product goes through its versions, and what leads to one of its parts goes along: notes of the product
// and of a neighbour, welds, the override of a material, a default view, and a motion.

namespace {

using models::assembly;
using models::part;
using M = VorMotionManager;

// With lasting ids the piston is "id-piston" wherever it sits. Counted ids repeat between
// assemblies: valve and gear are both "1", so such an id means something only together with its
// assembly.
enum Ids { none, lasting, counted }; // counted from 1 in each assembly
constexpr std::pair<Ids, const char*> allIds[] = {
    {none, ""}, {lasting, ", lasting ids"}, {counted, ", counted"}};

// Versions{1, 1, 2} raises the piston alone. The gearbox, the valve and the gear stay at 1
// whatever is asked for.
struct Versions {
    int root = 1, assembly = 1, part = 1;
};

class ReferencesToNextVersions : public References {
  protected:
    // The tests open and replace files of single nodes, such as out/engine.jt and out/valve.jt, so
    // each node needs a file of its own.
    ReferencesToNextVersions() { exporter->setExportOption(X::VorFULL_SHATTER); }

    /// "car(engine(valve, piston), gearbox(gear))", or with the piston in the gearbox
    VorEntityPtr<VorAssembly> car(Ids ids, Versions versions = {}, bool isMoved = false) {
        const auto named = [&](VorHierarchy* node, const char* id, int number) {
            if (ids != none)
                node->setReferenceId(
                    VorHierarchy::VorINST_REFID_CAD,
                    (ids == lasting ? std::string("id-") + id : std::to_string(number)).c_str());
        };
        // Every part gets a model view with the same id 7, so the id alone doesn't tell whose view
        // is meant; only the path to the part does.
        const auto made = [&](const char* name, int version, int number) {
            const auto part =
                marked(VorEntityPtr<VorPart>(VorEntityFactory::createPart(name, version)), name);
            part->addPolyShape(models::square(), 0);
            named(part, name, number);
            VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, part)->setId(7);
            return part;
        };
        const VorEntityPtr<VorAssembly> car = VorEntityFactory::createAssembly("car", versions.root),
                                        engine =
                                            VorEntityFactory::createAssembly("engine", versions.assembly),
                                        gearbox = VorEntityFactory::createAssembly("gearbox", 1);
        named(engine, "engine", 1), named(gearbox, "gearbox", 2);
        const auto valve = made("valve", 1, 1), piston = made("piston", versions.part, 2);
        car->addChild(engine), car->addChild(gearbox);
        engine->addChild(valve), gearbox->addChild(made("gear", 1, 1));
        // In either home the piston is added second, so it is child 1 of the engine or of the
        // gearbox and its counted id "2" fits both.
        VorAssembly* const home = isMoved ? gearbox : engine;
        home->addChild(piston);
        refer(car, {home, piston}, 0);
        // The piston doesn't lie below the valve, so this path starts at the root, while those
        // kept in the car itself start one level below it.
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, valve))
            ->addReference(0, 49, pathOf({car, home, piston}), -1);
        VorPMIReference path;
        content::setPath(path, {home, piston});
        const auto red = models::material(1, VorAttrib::VorSHARED);
        car->addAttrib(red);
        EXPECT_TRUE(red->setOverride(path));
        // The path object serves twice: the override has taken it as the way to the piston, and
        // with the id 7 it now leads to the view in that part.
        path.setEntityId(7), path.setEntityType(98);
        EXPECT_TRUE(car->setDefaultModelView(path));
        return car;
    }
    static VorHierarchy* at(VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); }
    // Searches depth first and gives the first node of that name, or null. A part fails the cast
    // to an assembly, which ends the descent there.
    static VorHierarchy* find(VorHierarchy* node, const std::string& name) {
        if (describe::text(node->name()) == name) return node;
        const auto* const assembly = dynamic_cast<VorAssembly*>(node);
        VorHierarchy* found = nullptr;
        for (int i = 0; assembly && !found && i < assembly->numChildren(); ++i)
            found = find(assembly->child(i), name);
        return found;
    }

    M& motions = *VorEntityFactory::getMotionManager();
    static constexpr auto formats = {M::VorMotionFormat1, M::VorMotionFormat2, M::VorMotionFormat3,
                                     M::VorMotionFormat4};
    // Needs a car that wasn't moved, as it takes the piston to be child 1 of child 0. The files
    // are named by the number of their format, from which moved() puts the names together again,
    // and they lie beside "out", so they outlast its removal.
    void saveMotion(VorAssembly* car) {
        VorMotionGroup* const group = motions.createMotionGroup(car, VorMotionGroup::MTNEXP_ABSOLUTE);
        content::addMotion(*group, {car, at(car, 0), at(at(car, 0), 1)}, {5});
        for (const auto format : formats)
            EXPECT_TRUE(
                motions.exportMotionGroup(group, directory.c_str(), format, std::to_string(format).c_str()));
    }
    static std::string noted(VorHierarchy* car) {
        const Way way = wayOf(static_cast<VorUnitHierarchy*>(find(car, "valve")));
        return way.empty() ? "?" : markOf(way.back());
    }
    /// The marks of all that they lead to, one behind the other
    std::string ends(VorHierarchy* root) {
        // The marks go into a set, where equal ones fall together: "piston " means that the car's
        // note, the valve's note, the override and the view all agree. One that goes astray adds a
        // word of its own.
        auto* const car = static_cast<VorAssembly*>(root);
        std::set<std::string> marks{found(car)[0], noted(car), markOf(overriddenBy(*car))};
        VorPMIReference view;
        VorHierarchy* node = nullptr;
        if (car->getDefaultModelView(view) && view.resolve(car, nullptr)) view.getLastLinkNode(node);
        marks.insert(markOf(node));
        return joined(marks);
    }
    // Reads the motion once from each format against the given tree. If a group or its motion is
    // missing, the node stays null and its mark shows that in the result.
    std::string moved(VorHierarchy* car) {
        std::set<std::string> marks;
        for (const auto format : formats) {
            VorUnits units{};
            VorHierarchy* node = nullptr;
            VorMotion* motion = nullptr;
            const VorMotionGroup* const group = motions.importMotionGroup(
                car, (directory / (std::to_string(format) + ".lkm")).c_str(), units);
            if (group && group->getMotion(0, motion)) motion->getOccurrencePath().getLastLinkNode(node);
            marks.insert(markOf(node));
        }
        return joined(marks);
    }
    // A set is sorted, and "?" comes before letters, so a partial loss reads "? piston " whichever
    // reference failed.
    static std::string joined(const std::set<std::string>& marks) {
        std::string all;
        for (const std::string& mark : marks) all += mark + " ";
        return all;
    }
    bool isLostSaid() const { return std::ranges::count(codes, VorFault::VorPMI_FAULT) > 0; }
};

TEST_F(ReferencesToNextVersions, LeadToThePartWhateverGotAHigherOne) {
    using Change = std::function<void(Ids, Versions)>;
    const std::pair<const char*, Change> ways[] = {
        {"replaced in the open product",
         [&](Ids ids, Versions next) {
             const auto car = read("out/car.jt");
             const auto other = this->car(ids, next);
             VorHierarchy *old = at(car, 0), *now = at(other, 0);
             // If the part has the higher version, the exchange happens one level lower, at the
             // piston instead of the engine.
             if (next.part > 1) old = at(old, 1), now = at(now, 1);
             // Between removeChild and replaceChild the new node has no parent, and this pointer
             // keeps it alive.
             const VorEntityPtr<VorHierarchy> held = now;
             static_cast<VorAssembly*>(now->parent())->removeChild(now);
             ASSERT_TRUE(static_cast<VorAssembly*>(old->parent())->replaceChild(old, now));
             ASSERT_TRUE(write(car));
         }},
        {"its file opened alone",
         [&](Ids ids, Versions next) {
             const auto other = this->car(ids, next);
             // For a new assembly the whole engine is written over its file and nothing else is
             // touched. Only a new part takes the longer way of opening the old engine and
             // exchanging child 1 in it.
             if (next.part == 1) return void(write(at(other, 0)));
             const auto engine = read("out/engine.jt");
             const VorEntityPtr<VorHierarchy> piston = at(at(other, 0), 1);
             static_cast<VorAssembly*>(piston->parent())->removeChild(piston);
             ASSERT_TRUE(static_cast<VorAssembly&>(*engine).replaceChild(at(engine, 1), piston));
             ASSERT_TRUE(write(engine));
         }},
        {"translated anew",
         [&](Ids ids, Versions next) {
             exporter->setExportOption(X::VorUPDATE);
             write(this->car(ids, next));
             // The exporter serves the later passes too, so the option must not stay at updating.
             exporter->setExportOption(X::VorALL);
         }},
    };
    for (const auto& [ids, said] : allIds)
        for (const auto& [name, next] : {std::pair("part", Versions{1, 1, 2}),
                                         {"assembly", {1, 2, 1}},
                                         {"root", {2, 1, 1}},
                                         {"all", {2, 2, 2}}})
            for (const auto& [way, change] : ways) {
                // The first two ways change something below the root and keep the old root, so a
                // new one can only come from translating anew. That leaves 8 of the 12 pairs for
                // each kind of ids. Comparing the pointers is enough, as way comes from this very
                // array.
                if (next.root > 1 && way != ways[2].first) continue;
                SCOPED_TRACE(std::string(name) + " " + way + said);
                {
                    // The block ends before the change, so what is checked later comes from the
                    // files and not from this tree.
                    const auto car = this->car(ids);
                    saveMotion(car);
                    ASSERT_TRUE(write(car));
                }
                change(ids, next);
                const auto car = read("out/car.jt");
                EXPECT_EQ(ends(car), "piston ");
                EXPECT_EQ(codes, Codes{}) << messages;
                EXPECT_EQ(moved(car), "piston ");
                fs::remove_all(directory / "out");
            }
}

// The neighbour's file stays as it was.
TEST_F(ReferencesToNextVersions, FindThePartInAnotherAssemblyByItsLastingId) {
    for (const auto& [ids, said] : allIds) {
        SCOPED_TRACE(said);
        {
            const auto car = this->car(ids);
            saveMotion(car);
            ASSERT_TRUE(write(car));
        }
        // Writing the moved car replaces the valve's file as well. Its old contents are put back
        // afterwards, so that its note still tells of a piston in the engine.
        const std::string valve = contents(directory / "out/valve.jt");
        ASSERT_TRUE(write(this->car(ids, {2, 2, 1}, true)));
        std::ofstream(directory / "out/valve.jt") << valve;
        const auto car = read("out/car.jt");
        // Only "id-piston" is still the same and unique after the move. A counted "2" is also the
        // gearbox's, and without ids the old path through the engine leads to nothing.
        EXPECT_EQ(noted(car), ids == lasting ? "piston" : "?");
        EXPECT_EQ(isLostSaid(), ids != lasting) << messages;
        const Messages warnings;
        EXPECT_EQ(moved(car), ids == lasting ? "? piston " : "? "); // two formats have names alone
        fs::remove_all(directory / "out");
    }
}

// Revisions to which the host gave one id
TEST_F(ReferencesToNextVersions, LeadNowhereWhenOneOfTwoRevisionsIsDeleted) {
    for (const int deleted : {0, 1})
        for (const bool isAlone : {false, true}) {
            SCOPED_TRACE(std::to_string(deleted) + (isAlone ? ", alone" : ""));
            {
                const auto box = assembly("box", {});
                const auto top = assembly("top", {box});
                // Both bolts share name and id and differ in their version, 1 and 2. The marks
                // show whether a reference slipped from the deleted one to the other.
                for (const int i : {0, 1}) {
                    box->addChild(
                        marked(VorEntityFactory::createPart("bolt", i + 1, 0), i ? "second" : "first"));
                    refer(top, {box, box->child(i)}, i);
                }
                ASSERT_TRUE(write(top));
            }
            {
                // If the box is opened alone, top.jt isn't written again, and its references meet
                // the loss only when it is read next.
                const auto root = read(isAlone ? "out/box.jt" : "out/top.jt");
                static_cast<VorAssembly&>(isAlone ? *root : *at(root, 0)).removeChild(deleted);
                ASSERT_TRUE(write(root));
            }
            const auto top = read("out/top.jt");
            expected[deleted] = "?";
            EXPECT_EQ(found(static_cast<VorAssembly*>(top.get())), expected);
            EXPECT_TRUE(isLostSaid());
            fs::remove_all(directory / "out");
        }
}

// Two doors have the same name, version and children and differ in id and file. When the left one
// loses its bolt, the reference must not settle for the right one's.
TEST_F(ReferencesToNextVersions, LeadToNoCopyOfTheAssemblyThatLostThePart) {
    for (const Ids ids : {none, lasting, counted})
        for (const bool isAlone : {false, true}) {
            SCOPED_TRACE(std::to_string(ids) + (isAlone ? ", alone" : ""));
            const auto door = [&](int id) {
                const VorEntityPtr<VorAssembly> door = VorEntityFactory::createAssembly("door", 1, id);
                door->setJtFilename(id ? "right.jt" : "left.jt");
                for (const char* name : {"bolt", "lid"}) {
                    const auto child = marked(part(name), id ? "right" : "left");
                    // The children get the same ids in both doors, "1" and "2" or "bolt" and
                    // "lid", so an id that fits doesn't prove that it is the right copy.
                    if (ids != none)
                        child->setReferenceId(VorHierarchy::VorINST_REFID_CAD,
                                              ids == counted ? *name == 'b' ? "1" : "2" : name);
                    door->addChild(child);
                }
                return door;
            };
            // The doors would compete for one name, so the files take the names set with
            // setJtFilename, which this option asks for.
            exporter->setExportOption(X::VorCUSTOM);
            {
                const auto top = assembly("top", {door(0), door(1)});
                top->setJtFilename("top.jt");
                refer(top, {top->child(0), at(at(top, 0), 0)}, 0);
                ASSERT_TRUE(write(top));
            }
            {
                const auto root = read(isAlone ? "out/left.jt" : "out/top.jt");
                static_cast<VorAssembly&>(isAlone ? *root : *at(root, 0)).removeChild(0);
                ASSERT_TRUE(write(root));
            }
            const auto top = read("out/top.jt");
            // "right" here would mean that the reference had moved on to the other door's bolt.
            EXPECT_EQ(found(static_cast<VorAssembly*>(top.get()))[0], "?");
            fs::remove_all(directory / "out");
        }
}

} // namespace
