/*
 * Follows references from notes, welds, views and leaders to parts through saving, updating,
 * editing and reading back, and checks which node they reach. Nodes carry a mark that is separate
 * from their name, so a job can rename a part or use two of one name and still tell where a
 * reference ends. A job returns the marks it has reached, or "nowhere", and the fixture gathers
 * the messages of its saves and imports on the way. These must be empty unless the job is expected
 * to lose its target.
 */
#include "Notes.h"
#include "References.h"

#include <functional>

// What notes lead to in the everyday work of a translator, and of those who write notes into its files

namespace {

using models::assembly;
using H = VorHierarchy;

class NotesOnParts : public ReferencesToPMI {
  protected:
    using Model = VorEntityPtr<VorAssembly>;
    static constexpr int face = quill::pmi::endFace;

    // The mark defaults to the name. Parts that share a name need marks of their own, or a wrong
    // target would look like the right one.
    VorEntityPtr<VorPart> part(const char* name, const char* mark = nullptr) {
        return marked(models::part(name), mark ? mark : name);
    }
    // Neither cast is checked: the node has to be an assembly with a child at that index.
    static VorUnitHierarchy* at(H* node, int i) {
        return static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(node)->child(i));
    }
    static void note(VorUnitHierarchy* owner, const VorString& path) {
        add<VorPMINote>(owner, "note")->addReference(7, face, path, -1);
    }
    /// The car of one night. A note names its way from an assembly above.
    Model car(bool hasNotes, bool hasNoteInside = false) {
        const auto hub = part("hub"), wheel = part("wheel"), body = part("body");
        // The tests fetch nodes by index and rely on this order: in the car the axle is 0 and the
        // body 1, in the axle the hub is 0 and the wheel 1.
        const auto axle = assembly("axle", {hub, wheel});
        // At this point the axle has no parent yet, so the path of this note can start no higher
        // than the axle.
        if (hasNoteInside) note(hub, pathOf({axle, wheel}));
        const auto car = assembly("car", {axle, body});
        if (hasNotes) note(body, pathOf({car, axle, wheel}));
        return car;
    }
    void update(const Model& car) {
        exporter->setExportOption(X::VorUPDATE);
        EXPECT_TRUE(write(car));
        told += messages;
        // Holding the product keeps its nodes in memory, so the next update runs while an older
        // car with the same names still exists.
        alive.push_back(car); // as in a process that runs for days
    }
    /// The mark of what the first note of the node leads to
    static std::string endOf(H* owner) {
        VorPMIReference to;
        int reason = 0, origin = 0;
        H* last = nullptr;
        // The node must have a note. If its reference can't be read, the path stays empty, and the
        // next line decides on "nowhere".
        get<VorPMINote>(static_cast<VorUnitHierarchy*>(owner))->getReference(0, to, reason, origin);
        return to.getLastLinkNode(last) ? markOf(last) : "nowhere";
    }
    using Ids = std::vector<std::pair<H::VorRefIdType, const char*>>;
    /// The mark of what a host finds by one identifier for each link
    static std::string resolved(H* context, const Ids& ids) {
        VorReference path;
        for (const auto& [type, id] : ids) {
            VorReferenceLink* link = nullptr;
            path.addLink(link);
            link->setReferenceId(type, id);
        }
        H* last = nullptr;
        // The path has to be resolved in the context before its last node can be asked for, and &&
        // keeps that order.
        return path.resolve(context, nullptr) && path.getLastLinkNode(last) ? markOf(last) : "nowhere";
    }
    Model readCar() {
        // The pointer that read returns lasts to the end of this statement, so the car takes hold
        // of the assembly before it can be released.
        Model car = static_cast<VorAssembly*>(read("out/car.jt").get());
        told += messages;
        return car;
    }
    Model again(Model car) {
        // The result is another car than the one passed in, so callers look up their nodes anew in
        // what comes back.
        car = travelled(std::move(car));
        told += messages;
        return car;
    }

    std::vector<Model> alive;
    std::string told; // the faults of all saves and imports
};

// Last month's revision is open beside this one.
TEST_F(NotesOnParts, takenOverFromAnotherRevisionLeadToItsOwn) {
    const auto old = car(true);
    auto* const note = get<VorPMINote>(at(old, 1));
    note->addLeader();
    // The note now refers to the wheel twice, by its reference and by a leader, and both have to
    // follow it into the other revision.
    note->setLeaderReference(0, 7, face, pathOf({old, at(old, 0), at(at(old, 0), 1)}), Visible);
    ASSERT_TRUE(write(old, "old"));
    ASSERT_TRUE(write(car(false)));
    // Stays in scope to the end of the test, so that a wheel of the old revision is there to be
    // found by mistake.
    const auto before = read("old/car.jt");
    auto now = readCar();
    ASSERT_TRUE(at(now, 1)->addPMI(get<VorPMINote>(at(before, 1))));
    // The first round checks the note as taken over in memory, the second after the car has been
    // saved and read again.
    for (const bool isSaved : {false, true}) {
        if (isSaved) now = again(now);
        VorPMIReference to;
        int reason = 0, origin = 0;
        H* last = nullptr;
        auto* const taken = get<VorPMINote>(at(now, 1));
        EXPECT_TRUE(taken->getReference(0, to, reason, origin) && to.getLastLinkNode(last));
        // Compares the nodes themselves, because the wheels of both revisions bear the same mark.
        EXPECT_EQ(last, at(at(now, 0), 1));
        EXPECT_TRUE(taken->getLeaderReference(0, to) && to.getLastLinkNode(last));
        EXPECT_EQ(last, at(at(now, 0), 1));
    }
    EXPECT_EQ(told, "");
}

TEST_F(NotesOnParts, leadToThemInEverydayWork) {
    /// The second bolt is another part, and once more a place of the first.
    const auto besideBolts = [this](const std::function<void(VorAssembly&)>& edit) {
        std::string ends;
        for (const bool isPlace : {false, true}) {
            Model car;
            {
                // The inner block lets go of plate, bolt and box before the car travels, so that
                // only the car still holds them.
                const auto plate = part("plate"), bolt = part("bolt", "bolt 1");
                const auto box = assembly("box", {plate, bolt});
                if (isPlace)
                    box->addChild(marked(models::placed(bolt, 1, 0, 0), "bolt 2"));
                else
                    box->addChild(part("bolt", "bolt 2"));
                car = assembly("car", {box});
                // The children are plate 0, first bolt 1 and second bolt 2. The note must exist
                // before the edit, so that the edit hits a node that is already referred to.
                notes::add(*plate, {box->child(2)});
                edit(*box);
            }
            car = again(car);
            ends += endOf(at(at(car, 0), 0)) + (isPlace ? "" : ", ");
        }
        return ends;
    };
    // A job with isLost set must also leave a message: a reference may end nowhere, but not
    // silently.
    const struct {
        const char* job;
        std::function<std::string()> run;
        const char* end;
        bool isLost = false;
    } jobs[] = {
        {"update a product whose predecessor is still in memory",
         [&] {
             for (int night = 0; night < 2; ++night) update(car(true));
             return endOf(at(readCar(), 1));
         },
         "wheel"},
        {"the same, with a note in a sub-assembly before that has a parent",
         [&] {
             // Now the hub has a note as well, whose path starts at the axle, while that of the
             // body starts at the car. Both must reach the wheel.
             for (int night = 0; night < 2; ++night) update(car(true, true));
             const Model read = readCar();
             return endOf(at(read, 1)) + ", " + endOf(at(at(read, 0), 0));
         },
         "wheel, wheel"},
        {"update it below the note of another user",
         [&] {
             update(car(false));
             {
                 // The other user reads the saved car, adds a note to the body and writes it back.
                 // Two updates from cars without notes follow, and the note must outlast them.
                 const Model theirs = readCar();
                 note(at(theirs, 1), pathOf({theirs, theirs->child(0), at(at(theirs, 0), 1)}));
                 EXPECT_TRUE(write(theirs));
             }
             for (int night = 0; night < 2; ++night) update(car(false));
             return endOf(at(readCar(), 1));
         },
         "wheel"},
        {"remove the bolt beside the plate that has the note",
         [&] { return besideBolts([](VorAssembly& box) { box.removeChild(2); }); }, "nowhere, nowhere", true},
        {"replace it",
         [&] {
             return besideBolts(
                 [&](VorAssembly& box) { box.replaceChild(box.child(2), part("bolt", "next edition")); });
         },
         "next edition, next edition"},
        {"look for a path that leaves assemblies out",
         [&] {
             const auto bolt = part("bolt");
             const auto box = assembly("box", {assembly("tray", {bolt})});
             // The bin comes first and holds a bolt too, so a search for the bolt alone would meet
             // the wrong one. The path names only box and bolt and skips the tray between them.
             const Model car = assembly("car", {assembly("bin", {part("bolt", "other")}), box});
             return resolved(
                 car, {{H::VorITEM_REFID_NAME, "box.asm;1;0:"}, {H::VorITEM_REFID_NAME, "bolt.part;1;0:"}});
         },
         "bolt"},
        {"look for a part by the id that a clone of its product keeps",
         [&] {
             const auto bolt = part("bolt");
             bolt->setReferenceId(H::VorINST_CLONE_PDM, "bolt-7");
             const auto box = assembly("box", {bolt});
             // The path asked for starts at "van", which this product doesn't contain. The bolt
             // has to be found by its clone id, though its box stands in the car twice.
             const Model car = assembly("car", {box, models::placed(box, 2, 0, 0)});
             return resolved(car,
                             {{H::VorITEM_REFID_NAME, "van.asm;1;0:"}, {H::VorINST_CLONE_PDM, "bolt-7"}});
         },
         "bolt"},
        {"name a part further down by itself, and rename it",
         [&] {
             const auto bolt = part("bolt");
             Model car = assembly("car", {assembly("box", {bolt})});
             refer(car, {bolt}, 0); // in a note and a weld
             add<VorPMIModelView>(car, "view")->addMember(7, face, pathOf({bolt}));
             VorPMIReference first;
             first.setPath(pathOf({bolt}));
             // The view must be added to the bolt first, since the reference needs its id.
             first.setEntityId(add<VorPMIModelView>(bolt, "its view")->getId());
             first.setEntityType(quill::pmi::endModelView);
             EXPECT_TRUE(car->setDefaultModelView(first));
             // The car travels once before the renaming and once after it, so the name changes on
             // references that were themselves read from a file.
             car = again(car);
             at(at(car, 0), 0)->setName("screw");
             car = again(car);
             int id = 0, type = 0;
             VorString path;
             get<VorPMIModelView>(car)->getMember(0, id, type, path);
             H* viewed = nullptr;
             EXPECT_TRUE(car->getDefaultModelView(first) && first.getLastLinkNode(viewed));
             return found(car)[0] + ", " + markAt(car, path) + ", " + markOf(viewed);
         },
         "bolt, bolt, bolt"},
        {"rename the wheel on which the leader of a frame in another one ends",
         [&] {
             // The local car hides the method of that name, hence "this".
             Model car = this->car(false);
             H* const wheel = at(at(car, 0), 1);
             VorPMIFeatureControlFrame* frame = nullptr;
             add<VorPMICompositeFeatureControlFrame>(at(car, 1), "frames")->addFeatureControlFrame(frame);
             frame->addLeader();
             frame->setLeaderReference(0, 7, face, pathOf({car, car->child(0), wheel}), Visible);
             // The wheel is saved, renamed to tyre, saved again and renamed to rim. The leader is
             // then looked up without another save and must still reach the mark "wheel".
             for (const char* name : {"tyre", "rim"}) {
                 car = again(car);
                 at(at(car, 0), 1)->setName(name);
             }
             int id = 0, type = 0;
             VorString path;
             // The frame is fetched anew, as the earlier pointer belongs to the first car.
             get<VorPMICompositeFeatureControlFrame>(at(car, 1))->getFeatureControlFrame(0, frame);
             frame->getLeaderReference(0, id, type, path);
             return markAt(at(car, 1), path);
         },
         "wheel"},
        {"give last night's path to a part that is gone",
         [&] {
             const auto washer = part("washer");
             const auto box = assembly("box", {washer});
             // The path is taken while the washer is still in the box. Afterwards a namesake lies
             // one level deeper, and the note must not settle for it.
             const VorString path = pathOf({box, washer});
             box->removeChild(0);
             box->addChild(assembly("tray", {part("washer", "other")}));
             Model car = assembly("car", {box});
             note(car, path);
             return endOf(again(car));
         },
         "nowhere", true},
        {"give it to one with a lasting id that has moved, in an assembly that stands twice",
         [&] {
             const auto hub = part("hub"), wheel = part("wheel");
             wheel->setReferenceId(H::VorINST_REFID_CAD, "place-7");
             const auto axle = assembly("axle", {hub, wheel});
             const Model car = assembly("car", {axle, models::placed(axle, 2, 0, 0)});
             const VorString path = pathOf({axle, wheel});
             // The local variable still holds the wheel, so it survives its removal and can go
             // into the drum. The old path no longer fits, but the id "place-7" has moved along
             // with the part.
             axle->removeChild(1);
             axle->addChild(assembly("drum", {wheel}));
             note(hub, path);
             return endOf(at(at(again(car), 0), 0));
         },
         "wheel"},
    };
    for (const auto layout : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const auto& [job, run, end, isLost] : jobs) {
            SCOPED_TRACE(std::string(job) + (layout == X::VorFULL_SHATTER ? ", each in a file" : ""));
            // Jobs that update leave VorUPDATE set, so the options start over from VorALL before
            // the layout is chosen.
            exporter->setExportOption(X::VorALL);
            exporter->setExportOption(layout);
            told.clear();
            EXPECT_EQ(run(), end);
            EXPECT_EQ(!told.empty(), isLost) << told;
            // The products of this job must be gone before the next, or that one would find
            // predecessors it didn't make.
            alive.clear();
            fs::remove_all(directory / "out");
        }
}

} // namespace
