/*
 * Checks that references from PMI still lead to the right node and id after files are joined,
 * places removed or replaced, and models saved and read in part. The helper note() stores one
 * target both as a text path and as a list of nodes, and ends() follows what a node holds and
 * turns it into a short text such as "box nut 7". One expected string thus covers the reference,
 * the leader and the default view. Models are built in inner scopes or reset before reading, so
 * that no old nodes stay in use.
 */
#include "Models.h"
#include "Road.h"

#include <quill/pmi/store/_VorPMIEntityImpl.h>

#include <gmock/gmock.h>

// PMI in and around assemblies that stand at several places

namespace {

using models::assembly;
using models::part;
using models::placed;

// A way lists the nodes from the outermost down to the one that is meant. An empty way means that
// the id belongs to the owner of the note itself.
class PMIAtPlaces : public RoadTest {
  protected:
    using Way = std::vector<VorHierarchy*>;

    static VorPMIReference& leadTo(VorPMIReference& reference, const Way& way, int id, int type) {
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : way) nodes->append(node);
        // An empty way skips setPath altogether and leaves the reference without links. The
        // reference is returned so that a call can stand as an argument.
        EXPECT_TRUE(way.empty() || reference.setPath(nodes));
        reference.setEntityId(id);
        reference.setEntityType(type);
        return reference;
    }
    /// With one reference and one leader, by nodes and by text
    static VorPMINote* note(VorUnitHierarchy* owner, const Way& way, int id, int type) {
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, owner));
        VorPMIReference to;
        leadTo(to, way, id, type);
        VorString path;
        // The text is taken from the reference just built, so both forms start out with the same
        // target. It stays empty for an empty way.
        if (!way.empty()) to.getPath(path);
        note->addReference(id, type, path, -1);
        // The leader has to exist before its reference at index 0 can be set.
        note->addLeader(), note->setLeaderReference(0, to, Visible);
        return note;
    }
    /// The names on the way and the id at its end, or the difference between its nodes and its text
    static std::string follow(VorUnitHierarchy* from, const VorPMIReference& reference) {
        // No links give an empty text, and a path that can't be followed gives "nowhere ". That
        // keeps a broken path apart from one that was never set.
        const auto namesOf = [](const VorReference& path) {
            std::string names;
            VorEntityList* nodes = nullptr;
            VorHierarchy* last = nullptr;
            if (path.numLinks() == 0) return names;
            if (!path.getLastLinkNode(last) || !path.getPath(nodes)) return std::string("nowhere ");
            for (int i = 0; i < nodes->length(); ++i)
                names += describe::text(static_cast<VorHierarchy*>((*nodes)[i])->name()) + " ";
            // The list comes with a reference that the caller has to give back.
            nodes->unref();
            return names;
        };
        VorString text;
        VorReference read;
        // The text is resolved from the node that holds the PMI, into a reference that knows
        // nothing of the nodes found before.
        if (reference.numLinks()) reference.getPath(text), read.setPath(text), read.resolve(from, nullptr);
        int id = 0;
        reference.getEntityId(id);
        const std::string names = namesOf(reference), byText = namesOf(read);
        // If both forms lead to box and nut with id 7, the result is "box nut 7". If the text
        // can't be followed, it is "box nut or nowhere 7", which no expected value matches.
        return (names == byText ? names : names + "or " + byText) + std::to_string(id);
    }
    /// The same for the reference, the leader and the default view of the node; once, where they agree
    static std::string ends(VorUnitHierarchy* from, int index = 0) {
        VorPMIEntity* entity = nullptr;
        EXPECT_TRUE(from->getPMI(index, entity, VorEntity::VorPMINOTE));
        VorPMIReference way;
        int reason = 0, origin = 0;
        EXPECT_TRUE(static_cast<VorPMINote*>(entity)->getReference(0, way, reason, origin));
        std::string all = follow(from, way);
        // An end is compared with the whole text so far. Three equal ends give "frame 7", while a
        // leader that differs gives "frame 7, side 7".
        const auto add = [&](const std::string& end) {
            if (end != all) all += ", " + end;
        };
        if (static_cast<VorPMINote*>(entity)->getLeaderReference(0, way)) add(follow(from, way));
        if (from->getDefaultModelView(way)) add(follow(from, way));
        return all;
    }
    // The pointer is taken by value, so a caller that moves its model in gives up its hold on it
    // and the reset can free the old nodes before reading. The root must be an assembly named
    // "top", after which the file is called.
    VorEntityPtr<VorAssembly> travelled(VorEntityPtr<VorAssembly> model) {
        EXPECT_TRUE(write(model));
        model.reset();
        return static_cast<VorAssembly*>(read("out/top.jt").get());
    }
    static VorUnitHierarchy* unit(VorHierarchy* node) {
        if (auto* place = dynamic_cast<VorInstance*>(node)) node = place->original();
        return static_cast<VorUnitHierarchy*>(node);
    }
    // Goes down by child index and replaces each instance by its original on the way: below(top,
    // 2, 0) is the first child of whatever stands third in top. At least one index is needed, and
    // each node passed through must be an assembly.
    template <class... Indices> static VorUnitHierarchy* below(VorHierarchy* node, Indices... indices) {
        for (int i : {indices...}) node = static_cast<VorAssembly*>(unit(node))->child(i);
        return unit(node);
    }
};

TEST_F(PMIAtPlaces, KeepsToItsOwnWhenFilesWithTheSameIdsJoin) {
    // Both files use the same id for their model view, so loading one into the other makes the ids
    // clash. The sign and zero are covered as well.
    for (const int id : {-5, 0, 7}) {
        const auto filled = [&](const char* name) {
            const auto filled = part(name);
            VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, filled);
            view->setId(id), view->setName(name);
            note(filled, {}, id, view->getCadType())->setName(name);
            return filled;
        };
        ASSERT_TRUE(write(filled("newcomer"), "library"));
        const auto host = filled("host");
        const auto top = assembly("top", {host, placed(host, 1, 0, 0)});
        // This note lies outside the part and reaches its view through the second place. It has to
        // stay with the host's view although the part's ids may change on loading.
        note(top, {top->child(1)}, id, quill::pmi::endModelView);
        ASSERT_TRUE(host->loadPart((directory / "library/newcomer.jt").c_str()));
        const auto nameAt = [&](VorUnitHierarchy* from, int index) {
            VorPMIEntity *owner = nullptr, *view = nullptr;
            int now = 0, type = 0, leader = 0;
            VorString path, name;
            EXPECT_TRUE(from->getPMI(index, owner, VorEntity::VorPMINOTE));
            EXPECT_TRUE(static_cast<VorPMINote*>(owner)->getReference(0, now, type, path));
            EXPECT_TRUE(static_cast<VorPMINote*>(owner)->getLeaderReference(0, leader, type, path));
            EXPECT_EQ(now, leader);
            // The view is looked up in the host for all three notes, since both views live there
            // after loading. If the newcomer's view and note simply kept the id 7, both notes
            // would find the same view and one name below would be wrong.
            EXPECT_TRUE(host->findPMI(now, VorEntity::VorPMIMODELVIEW, view) && view->getName(name));
            return describe::text(name);
        };
        EXPECT_EQ(nameAt(host, 0), "host") << id;
        EXPECT_EQ(nameAt(host, 1), "newcomer") << id;
        EXPECT_EQ(nameAt(top, 0), "host") << id;
    }
}

TEST_F(PMIAtPlaces, LeadsToWhatHasReplacedOneFromWhereverItGoes) {
    const auto bolt = part("bolt");
    const auto box = assembly("box", {bolt});
    const auto second = placed(box, 1, 0, 0);
    const auto top = assembly("top", {box, second});
    VorPMINote* const moving = note(top, {second, bolt}, 7, quill::pmi::endFace);
    // The new box has a bolt of its own with the same name, and that is the node to which the way
    // must lead after the replacement.
    const auto next = assembly("box", {part("bolt")});
    EXPECT_TRUE(top->replaceChild(second, next));
    const auto end = [&] {
        VorPMIReference way;
        VorHierarchy* node = nullptr;
        return moving->getLeaderReference(0, way) && way.getLastLinkNode(node) ? node : nullptr;
    };
    EXPECT_EQ(end(), next->child(0));
    bolt->addPMI(moving); // into the edition before, which stands at the other place
    EXPECT_EQ(end(), next->child(0));
}

// Each occurrence of the bolt has its own nut beside it.
TEST_F(PMIAtPlaces, LeadsToItsNeighbourWhicheverOneAFileHasFirst) {
    VorEntityPtr<VorAssembly> top;
    {
        const auto bolt = part("bolt"), nut = part("nut");
        const auto box = assembly("box", {bolt, nut});
        const auto first = placed(box, 1, 0, 0);
        top = assembly("top", {assembly("hall", {first}), box, placed(box, 2, 0, 0)});
        note(bolt, {box, nut}, 7, quill::pmi::endFace);
    }
    // The counter equals the number of children of top, so places - 1 is the last box. First child
    // 1 goes, then the hall at 0, then the last box. Each save thus meets another first place of
    // the box, and the bolt must find the nut beside it each time.
    for (int places = 3; places > 0; --places) {
        top = travelled(std::move(top));
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(ends(below(top, places - 1, 0)), "box nut 7");
        top->removeChild(places > 2 ? 1 : 0);
    }
}

// The part stands in the assembly and beside it. Neither file is read before the assembly gets another name.
TEST_F(PMIAtPlaces, StartsWithTheViewOfAnAssemblyThatWasRenamedInHalfAModel) {
    {
        const auto plate = part("plate");
        const auto side = assembly("side", {plate});
        const auto top = assembly("top", {side, placed(plate, 1, 0, 0)});
        VorPMIEntity* view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, side);
        view->setId(7);
        note(plate, {top, side}, 7, view->getCadType());
        VorPMIReference first;
        plate->setDefaultModelView(leadTo(first, {top, side}, 7, view->getCadType()));
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    // Only the name of the assembly changes. The plate isn't touched, yet its note and its default
    // view have to follow the new name.
    static_cast<VorAssembly&>(*top).child(0)->setName("frame");
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_ALL);
    top = read("out/top.jt");
    // The plate is reached through its place beside the assembly. The way was given with top in
    // front, and is expected here to start with the frame.
    EXPECT_EQ(ends(below(top, 1)), "frame 7");
}

// Which place of an assembly comes first depends on the files that were read. What begins within it doesn't.
TEST_F(PMIAtPlaces, LeadsInHalfAModelWhereItWouldInTheWholeOne) {
    const auto remove = [](VorHierarchy* from, int index) {
        static_cast<VorAssembly*>(unit(from))->removeChild(index);
    };
    const std::pair<const char*, std::function<void(VorHierarchy * top)>> changes[] = {
        {"the first place", [&](VorHierarchy* top) { remove(top, 0); }},
        {"the first place, once it was read",
         [&](VorHierarchy* top) {
             // Adding a child makes the hall more than an unread place before it is removed, which
             // is the difference to the first case.
             static_cast<VorAssembly*>(below(top, 0))->addChild(part("new"));
             remove(top, 0);
         }},
        {"the place that half a model has first",
         [&](VorHierarchy* top) {
             static_cast<VorAssembly*>(below(top, 0))->addChild(part("new"));
             remove(top, 1);
         }},
        {"further down", [&](VorHierarchy* top) { remove(top, 0), remove(below(top, 0), 0); }},
        {"what holds files that refer to it", [&](VorHierarchy* top) { remove(below(top, 1), 0); }},
        {"all that half a model has",
         [&](VorHierarchy* top) { remove(top, 0), remove(top, 0), remove(top, 0); }},
    };
    const auto lastOf = [](const std::string& way) { // there may be several
        // For "box nut 7" the last two spaces stand at 3 and 7, so "nut 7" is returned. With one
        // name, as in "pin 2", no second space is found and the whole text stays. The check for 0
        // keeps id - 1 from wrapping around.
        const std::size_t id = way.rfind(' '), last = id ? way.rfind(' ', id - 1) : id;
        return way.substr(last == std::string::npos ? 0 : last + 1);
    };
    // The lambda calls itself, which is why it is held in a std::function. A node at several
    // places is listed once for each.
    const std::function<std::string(VorHierarchy*)> allEnds = [&](VorHierarchy* top) {
        VorUnitHierarchy* const node = unit(top);
        std::string all;
        for (int i = 0; i < node->numPMI(VorEntity::VorPMINOTE); ++i)
            all += describe::text(node->name()) + ": " + lastOf(ends(node, i)) + "\n";
        if (auto* assembly = dynamic_cast<VorAssembly*>(node))
            for (int i = 0; i < assembly->numChildren(); ++i) all += allEnds(assembly->child(i));
        return all;
    };
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        // The option itself is the index, so both values must be 0 or 1.
        std::string found[2];
        for (const auto option : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
            VorEntityPtr<VorHierarchy> top;
            {
                const auto bolt = part("bolt"), nut = part("nut"), pin = part("pin");
                const auto box = assembly("box", {bolt, nut}), frame = assembly("frame", {box, pin});
                const auto hall = assembly("hall", {frame, placed(box, 1, 0, 0)});
                const auto second = placed(frame, 2, 0, 0);
                top = assembly("top", {hall, second, placed(hall, 3, 0, 0),
                                       assembly("lobby", {placed(box, 4, 0, 0)}), placed(nut, 5, 0, 0)});
                // The four notes cover the directions a way can take: beside the nut within its
                // box, out of the box into the frame, from the top through one certain place, and
                // from the frame down into the box.
                note(nut, {box, bolt}, 1, quill::pmi::endFace);
                note(box, {frame, pin}, 2, quill::pmi::endFace);
                note(box, {top, second, pin}, 3, quill::pmi::endFace);
                note(frame, {box, bolt}, 4, quill::pmi::endFace);
            }
            // Files of the round before would otherwise be found and replaced by this save.
            fs::remove_all(directory / "out");
            ASSERT_TRUE(write(top));
            top.reset();
            importer->setFileImportOption(option);
            top = read("out/top.jt");
            change(top);
            ASSERT_TRUE(write(top));
            top.reset();
            // Both results are read back in full, so they can differ only by what the save of the
            // half model did.
            importer->setFileImportOption(I::VorLOAD_ALL);
            found[option] = allEnds(read("out/top.jt"));
        }
        EXPECT_EQ(found[I::VorLOAD_FIRST], found[I::VorLOAD_ALL]);
        // Two equal texts could both be empty. The box in the lobby survives every change, so the
        // nut's note to its bolt must be found in each case.
        EXPECT_THAT(found[I::VorLOAD_ALL], testing::HasSubstr("bolt 1"));
    }
}

} // namespace
