/*
 * Checks that references find their node again, or lead nowhere once it is gone, when names and
 * numbers repeat across a product and parts of it are written anew. The first class changes or
 * replaces the file of one sub-assembly and reads the product again. The second builds products
 * from short texts, lets notes, welds, views and motions lead from one place to another, and
 * compares the marks at their ends after trips through files. Both start from a full shatter, so
 * that one file can change while another stays. A lost reference shows as the mark "?".
 */
#include "References.h"
#include "Sketch.h"
#include "content/Motion.h"

#include <fstream>
#include <functional>

// Names and numbers mean something within one assembly only: the next one has the same again. A product
// refers to a part in an assembly whose file changes alone.

namespace {

class ReferencesAmongNamesakes : public References {
  protected:
    using H = VorHierarchy;

    ReferencesAmongNamesakes() { exporter->setExportOption(X::VorFULL_SHATTER); }

    VorEntityPtr<VorPart> part(const char* name, const char* mark = nullptr) {
        return marked(VorEntityFactory::createPart(name, 1, 0), mark ? mark : name);
    }
    /// Its children are numbered by identifiers of these kinds.
    static VorEntityPtr<VorAssembly> assembly(const char* name, std::initializer_list<VorHierarchy*> children,
                                              std::initializer_list<H::VorRefIdType> types = {}) {
        VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly(name, 1, 0);
        int number = 0;
        for (VorHierarchy* child : children) {
            // Counting starts again in each assembly: the first child has "1" under every kind in
            // types, whatever assembly it is in. With no types the children get no ids here.
            ++number;
            for (const auto type : types) child->setReferenceId(type, std::to_string(number).c_str());
            assembly->addChild(child);
        }
        return assembly;
    }
    /// What the product's reference to the end of that way leads to after the change
    std::string foundAfter(const std::function<void(VorAssembly& around, VorHierarchy& end)>& change,
                           const VorEntityPtr<VorAssembly>& product, const Way& way) {
        refer(product, way, 0);
        const std::string file = "out/" + describe::text(product->name()) + ".jt";
        EXPECT_TRUE(write(product));
        VorString around;
        {
            const VorEntityPtr<VorHierarchy> root = read(file);
            const Way there = wayOf(static_cast<VorAssembly*>(root.get()));
            // The next to last node is the assembly around the end, and its own file is the one to
            // change. The way needs two nodes or more; an empty one makes at() throw.
            static_cast<VorAssembly*>(there.at(there.size() - 2))->getJtFilename(around);
        }
        {
            const VorEntityPtr<VorHierarchy> root = read(describe::text(around));
            auto& assembly = static_cast<VorAssembly&>(*root);
            // Goes backwards because change may remove the child, which would move the later ones
            // forward.
            for (int i = assembly.numChildren(); i-- > 0;)
                if (markOf(assembly.child(i)) == expected[0]) change(assembly, *assembly.child(i));
            EXPECT_TRUE(write(root));
        }
        std::string marks;
        for (int trip = 0; trip < 2; ++trip) {
            const VorEntityPtr<VorHierarchy> root = read(file);
            marks += found(static_cast<VorAssembly*>(root.get()))[0];
            EXPECT_TRUE(write(root));
        }
        fs::remove_all(directory / "out");
        return marks;
    }
};

TEST_F(ReferencesAmongNamesakes, LeadToNoneOfTheSameNumberElsewhere) {
    constexpr auto clone = H::VorINST_CLONE_PDM, pdm = H::VorINST_REFID_PDM;
    const auto leave = [](VorAssembly& around, VorHierarchy& end) { around.removeChild(&end); };
    {
        // nut and rod are both number 1 in their assemblies. Once nut is removed, number 1 is
        // still found in frame, and the reference must not settle for it.
        const auto nut = part("nut");
        const auto unit = assembly("unit", {nut, part("pin")}, {clone, pdm}),
                   frame = assembly("frame", {part("rod"), part("lid")}, {clone, pdm});
        EXPECT_EQ(foundAfter(leave, assembly("product", {unit, frame}), {unit, nut}), "??");
    }
    {
        // The way to bolt is 2, then 1. Inside deeper the numbers 2 and 1 lead to another frame
        // and its nut, so once bolt is gone, a search that starts one level too low would end at
        // nut.
        const auto bolt = part("bolt");
        const auto deeper = assembly("frame", {part("pin"), assembly("frame", {part("nut")}, {pdm})}, {pdm}),
                   frame = assembly("frame", {bolt, part("rod")}, {pdm});
        EXPECT_EQ(foundAfter(leave, assembly("product", {deeper, frame}, {pdm}), {frame, bolt}), "??");
    }
}

// A host that gives no ids translates one sub-assembly anew over its file. Nothing but the children of an
// assembly, in their order, says which ids they get.
TEST_F(ReferencesAmongNamesakes, FindThemInAnAssemblyThatWasBuiltAnew) {
    const auto build = [&](const char* name) {
        VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly(name, 1);
        for (const char* mark : {"first", "second", "third"}) {
            const VorEntityPtr<VorPart> pin = marked(VorEntityFactory::createPart("pin", 1), mark);
            pin->addPolyShape(models::square(), 0);
            assembly->addChild(pin);
        }
        return assembly;
    };
    for (const X::Options layout : {X::VorFULL_SHATTER, X::VorQX_SHATTER}) {
        exporter->setExportOption(layout);
        {
            const VorEntityPtr<VorAssembly> car = VorEntityFactory::createAssembly("car", 1);
            // With a file for each part, those of both would be the same.
            if (layout == X::VorQX_SHATTER) car->addChild(build("front"));
            const VorEntityPtr<VorAssembly> rear = build("rear");
            car->addChild(rear);
            // The references are made in another order than the children have, so that matching
            // the two by position would fail: the first reference leads to child 2.
            for (const int child : {2, 0, 1}) refer(car, {rear, rear->child(child)}, child);
            ASSERT_TRUE(write(car));
        }
        ASSERT_TRUE(write(build("rear")));
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(found(static_cast<VorAssembly*>(car.get())), expected);
        fs::remove_all(directory / "out");
    }
}

/// A note, a weld, a view and a motion lead from one node of a product to another one.
class ReferencesInProducts : public References {
  protected:
    ReferencesInProducts() { exporter->setExportOption(X::VorFULL_SHATTER); }

    /// "01" is the second child of the first one.
    static Way at(VorHierarchy* root, const std::string& places) {
        // Starts with the root, so an empty text gives the root alone. In car(engine(valve 1,
        // piston 2), gearbox(gear 3, shaft 4)) the text "10" means the second child, gearbox, then
        // its first, gear. One digit per level allows places 0 to 9, and each node but the last
        // must be an assembly.
        Way way{root};
        for (const char place : places)
            way.push_back(static_cast<VorAssembly*>(way.back())->child(place - '0'));
        return way;
    }
    /// Each node is marked by its own text. Other systems may count the places of each assembly from 1.
    VorEntityPtr<VorAssembly> built(const char* text, bool isCounted) {
        const VorEntityPtr<VorHierarchy> root = sketch::built(text);
        for (Way open{root}; !open.empty();) {
            VorHierarchy* const node = open.back();
            open.pop_back();
            marked(node, sketch::shown(*node).c_str());
            auto* const assembly = dynamic_cast<VorAssembly*>(node);
            for (int i = 0; assembly && i < assembly->numChildren(); ++i) {
                open.push_back(assembly->child(i));
                if (isCounted)
                    open.back()->setReferenceId(VorHierarchy::VorINST_REFID_CAD,
                                                std::to_string(i + 1).c_str());
            }
        }
        return static_cast<VorAssembly*>(root.get());
    }
    /// A host may name the root, or begin below it.
    void lead(VorAssembly* root, const Way& from, const Way& to, bool fromRoot = true) {
        auto* const owner = static_cast<VorUnitHierarchy*>(from.back());
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        // Without the root the list starts at the second node. A way that is the root alone keeps
        // it, since the list would be empty otherwise.
        for (std::size_t i = fromRoot || to.size() == 1 ? 0 : 1; i < to.size(); ++i) nodes->append(to[i]);
        VorPMIReference path;
        EXPECT_TRUE(path.setPath(nodes));
        path.setEntityId(0), path.setEntityType(49);
        static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, owner))
            ->addReference(path, 1, 1);
        if (owner->isOfType(VorEntity::VorASSEMBLY)) { // welds of a part lead nowhere else
            VorFeature* const seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
            seam->addAssociatedGeometry(0, 49, pathOf(to));
            owner->addFeature(seam);
        }
        // The view is made on the target, and the path then takes the view's id. The nodes in the
        // path stay the same, so the motion added below uses them too.
        VorPMIEntity* const view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW,
                                                               static_cast<VorUnitHierarchy*>(to.back()));
        path.setEntityId(view->getId()), path.setEntityType(98);
        EXPECT_TRUE(owner->setDefaultModelView(path));
        VorMotionGroup* const group = motions.createMotionGroup(root, VorMotionGroup::MTNEXP_ABSOLUTE);
        VorTransform* frame = content::movedBy(5);
        group->addMotion(path)->addFrames(&frame, 1);
        // These files go beside the out directory and are written once, so ends reads the same
        // ones after each trip of the model.
        for (const auto format : formats)
            EXPECT_TRUE(
                motions.exportMotionGroup(group, directory.c_str(), format, std::to_string(format).c_str()));
    }
    /// The marks of all nodes that they lead to
    std::set<std::string> ends(VorHierarchy* root, const char* places) {
        auto* const owner = static_cast<VorUnitHierarchy*>(at(root, places).back());
        VorPMIReference view;
        VorHierarchy* node = nullptr;
        if (owner->getDefaultModelView(view)) view.getLastLinkNode(node);
        // A set keeps equal marks once, so agreement leaves a single element and one stray
        // reference adds a second.
        std::set<std::string> marks{markOf(node)};
        // A part gets no weld from lead, so found, which reads a feature beside each note, is not
        // for it.
        if (owner->isOfType(VorEntity::VorASSEMBLY))
            marks.insert(found(owner)[0]);
        else
            marks.insert(wayOf(owner).empty() ? "?" : markOf(wayOf(owner).back()));
        for (const auto format : formats) {
            VorUnits units{};
            VorMotion* motion = nullptr;
            const std::string file = std::to_string(format) + ".lkm";
            const VorMotionGroup* const group =
                motions.importMotionGroup(root, (directory / file).c_str(), units);
            // Cleared for each format, or a motion that is not found would pass with the node of
            // the view or of the format before.
            node = nullptr;
            if (group && group->getMotion(0, motion)) motion->getOccurrencePath().getLastLinkNode(node);
            marks.insert(markOf(node));
        }
        return marks;
    }

    VorMotionManager& motions = *VorEntityFactory::getMotionManager();
    static constexpr auto formats = {VorMotionManager::VorMotionFormat1, VorMotionManager::VorMotionFormat3};
};

TEST_F(ReferencesInProducts, LeadToTheNodeThatIsMeant) {
    const char* const car = "car(engine(valve 1, piston 2), gearbox(gear 3, shaft 4))";
    const char* const brackets = "car(bracket(bracket(nut 1), pin 2), rod 3)";
    const struct {
        const char *product, *from, *to, *again = nullptr; // where the first one stands once more
    } rows[] = {
        {car, "0", "1"},
        {car, "0", "10"},
        {car, "00", "1"},
        {car, "00", "11"},
        {car, "1", "0"},
        {car, "", "0"},
        {brackets, "0", "0"},
        {brackets, "01", "0"},
        {brackets, "000", "0"},
        {brackets, "00", "0"},
        {brackets, "00", "01"},
        {brackets, "000", "1"},
        {brackets, "0", "00"},
        {brackets, "1", "00"},
        {"car(engine(block(valve 1, piston 2)))", "00", "0"},
        {"bracket(bracket(nut 1), pin 2)", "1", ""},
        {"bracket(bracket(nut 1), pin 2)", "00", "1"},
        {"bracket(bracket(nut 1), pin 2)", "1", "00"},
        {"bracket(bracket(nut 1), pin 2)", "", "0"},
        {"car(box(rim(plate 1)), shelf(box(rod 2)))", "000", "0", "10"},
        {"car(box(rim(plate 1)), shelf(box(rod 2)))", "000", "10", "10"},
    };
    for (const auto& [isCounted, fromRoot] :
         {std::pair(false, false), {false, true}, {true, false}, {true, true}})
        for (const auto& [product, from, to, again] : rows) {
            SCOPED_TRACE(std::string(product) + " " + from + " to " + to + (isCounted ? ", counted" : "") +
                         (fromRoot ? ", from the root" : ""));
            VorEntityPtr<VorAssembly> root = built(product, isCounted);
            auto* const owner = static_cast<VorUnitHierarchy*>(at(root, from).back());
            // With "10" for again, the plate at "000" gets a second instance in the box below
            // shelf. The references are then owned by a part that stands in two places.
            if (again)
                static_cast<VorAssembly*>(at(root, again).back())
                    ->addChild(VorEntityFactory::createInstance(owner));
            lead(root, at(root, from), at(root, to), fromRoot);
            const std::set meant{markOf(at(root, to).back())};
            // The first pass looks at the model as built, the second at the one read back from its
            // file. The last model read is checked for faults alone.
            for (int trip = 0; trip < 2; ++trip) {
                EXPECT_EQ(ends(root, from), meant) << trip;
                root = travelled(std::move(root));
                EXPECT_EQ(codes, Codes{}) << messages;
            }
        }
}

// The file with the references stays as it was.
TEST_F(ReferencesInProducts, LeadToTheSameNodeInTheNextTranslationOrNowhere) {
    const char* const car = "car(body 1, engine(valve 2, piston 3), gearbox(gear 4))";
    const struct {
        const char *product, *to, *next, *meant;
    } rows[] = {
        {car, "11", "car(body 1, pump 9, engine(valve 2, piston 3), gearbox(gear 4))", "piston 3"},
        {car, "11", "car(body 1, engine(ring 9, valve 2, piston 3), gearbox(gear 4))", "piston 3"},
        {car, "11", "car(body 1, engine(piston 3, valve 2), gearbox(gear 4))", "piston 3"},
        {car, "11", "car(body 1, gearbox(gear 4), engine(valve 2, piston 3))", "piston 3"},
        {car, "11", "car(body 1, engine(valve 2), gearbox(gear 4, piston 3))", "?"},
        {"car(body 1, bolt 2, axle(bolt 3))", "1", "car(body 1, axle(bolt 3))", "?"},
        {"car(body 1, axle(bolt 2, nut 3))", "10", "car(body 1, bolt 4, axle(nut 3))", "?"},
    };
    // Counted numbers move with the places. Where ring is put before valve, piston had number 2
    // and now has 3, while 2 belongs to valve; the reference still has to reach piston.
    for (const bool isCounted : {false, true})
        for (const auto& [product, to, next, meant] : rows) {
            SCOPED_TRACE(std::string(product) + " " + to + " " + next + (isCounted ? ", counted" : ""));
            {
                const auto root = built(product, isCounted);
                lead(root, at(root, "0"), at(root, to));
                ASSERT_TRUE(write(root));
            }
            // Keeps the body with its references. The next write puts a body without them in its
            // place, and the old contents go back before the car is read.
            const std::string body = contents(directory / "out/body.jt");
            ASSERT_TRUE(write(built(next, isCounted)));
            std::ofstream(directory / "out/body.jt") << body;
            const auto root = read("out/car.jt");
            // A PMI fault has to be reported just when the target is gone, so a lost reference is
            // not silent and a found one raises none.
            EXPECT_EQ(std::ranges::count(codes, VorFault::VorPMI_FAULT) > 0, *meant == '?') << messages;
            const Messages warnings;
            EXPECT_EQ(ends(root, "0"), std::set<std::string>{meant});
            fs::remove_all(directory / "out");
        }
}

TEST_F(ReferencesInProducts, LeadNowhereOnceAnAssemblyThatWasNotReadIsRemoved) {
    for (const bool hasIds : {false, true}) {
        {
            const auto car = built("car(spare(tyre 1), wheels(tyre 2))", false);
            // Both tyres get the same id, so the one below wheels could be taken for the one that
            // goes with spare.
            for (const char* const places : {"00", "10"})
                if (hasIds) at(car, places).back()->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "id");
            lead(car, {car}, at(car, "00"));
            ASSERT_TRUE(write(car));
        }
        // Set back to VorLOAD_ALL below, since the same importer reads the copy, which has to be
        // loaded in full.
        importer->setFileImportOption(I::VorLOAD_FIRST);
        {
            const auto car = read("out/car.jt");
            static_cast<VorAssembly&>(*car).removeChild(0);
            ASSERT_TRUE(write(car, "copy"));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto car = read("copy/car.jt");
        EXPECT_TRUE(wayOf(static_cast<VorAssembly*>(car.get())).empty());
        // A note, a weld and a view led to the lost tyre, yet one fault is expected for them
        // together.
        EXPECT_EQ(std::ranges::count(codes, VorFault::VorPMI_FAULT), 1) << messages;
    }
}

} // namespace
