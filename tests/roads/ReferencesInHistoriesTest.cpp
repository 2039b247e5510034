/*
 * Checks that references held by PMI, default views, material overrides and motions keep leading
 * to the same node through renames, moves and trips through files. One suite takes three siblings
 * with a shared identifier through a fixed sequence of steps. The other makes seeded random edits
 * and compares what is found with what was expected. Both tell nodes apart by a mark, since names
 * and identifiers are made equal or changed on purpose. A trip replaces the whole tree, so
 * whatever is needed after it must be fetched again from the new top.
 */
#include "References.h"

#include <random>

// Random histories, with an oracle that knows where each reference leads.

namespace {

using models::assembly;
using models::part;

// Siblings that share an identifier, as the copies of one library part do
class ReferencesToTwins : public ReferencesToPMI,
                          public testing::WithParamInterface<VorHierarchy::VorRefIdType> {
  protected:
    // Both casts are unchecked: the parent must be an assembly and the child a unit, as in the
    // trees built below.
    static VorUnitHierarchy* unitAt(VorHierarchy* parent, int child) {
        return static_cast<VorUnitHierarchy*>(static_cast<VorAssembly*>(parent)->child(child));
    }
    // Puts one path into six kinds of holder. straysFrom reads the first entry of each, so a kind
    // that is added here goes unchecked until it is read there too.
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
        // The 7 is the id that the test gives to the model view on the second twin.
        quill::pmi::End(7, 98, quill::core(path)).copyTo(view);
        node->setDefaultModelView(view);
    }
    /// Those that lead to another node than the second twin, and where to
    static std::map<std::string, std::string> straysFrom(VorUnitHierarchy* node) {
        std::map<std::string, std::string> strays;
        int id = 0, type = 0, reason = 0;
        VorString path;
        // Writes an entry only on failure, so an empty map means that all is well. A getter that
        // finds nothing counts as "nothing" whatever path holds, because path may still have the
        // text of the lookup before.
        const auto note = [&](const char* what, int found) {
            if (const std::string mark = found ? markAt(node, path) : "nothing"; mark != "second")
                strays[what] = mark;
        };
        // The getter is an argument, so it has filled path before the lambda reads that by
        // reference.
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
    // Varies the identifiers of the assemblies over the twins; a kind that equals zero leaves them
    // without one.
    for (const auto above : {VorREFID_UNKNOWN, VorITEM_REFID_PDM, VorINST_REFID_CAD, VorINST_CLONE_PDM}) {
        SCOPED_TRACE(above);
        const auto sub = assembly("sub", {}), box = assembly("box", {});
        for (const char* mark : {"first", "second", "third"}) {
            const VorEntityPtr<VorHierarchy> twin = imported(mark);
            // Only "third" begins with a t, so first and second become children 0 and 1 of sub,
            // and third goes into box.
            twin->setReferenceId(GetParam(), "4711");
            (*mark == 't' ? box : sub)->addChild(twin);
        }
        VorEntityPtr<VorAssembly> top = assembly("top", {sub, part("beside"), box});
        // The part beside the assemblies gets the twins' identifier as well, so the identifier
        // alone matches four nodes.
        unitAt(top, 1)->setReferenceId(GetParam(), "4711");
        if (above)
            for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{top, sub, box})
                node->setReferenceId(above, node->name());
        VorHierarchy* const second = sub->child(1);
        add<VorPMIModelView>(unitAt(sub, 1), "view")->setId(7);
        // A path from the top starts with the child below it, while a path from any node further
        // down starts with the top itself.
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

        // Reaches all holders through top and group at the time of the call, as travel replaces
        // both. The ASSERT leaves only this lambda, before motion is dereferenced; the steps after
        // it still run.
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
        // Motions have a file of their own. They are exported while group still belongs to the old
        // tree, and imported against the new top once that has been read.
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
        // From here on neither the name nor the identifier tells the twins apart.
        for (int i : {0, 1}) unitAt(unitAt(top, 0), i)->setName("bolt");
        expectAll("renamed");
        travel(VorMotionManager::VorMotionFormat4);
        expectAll("renamed and sent");
        // Holds the second twin while it has no parent. It then joins third, which has the same
        // identifier, and no reference is set anew, so all of them must follow the node.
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
    // Gives 0 to count - 1, so count mustn't be 0. Each call advances the generator: one draw more
    // or less changes the rest of a seed's history.
    unsigned below(std::size_t count) { return unsigned(random() % count); }
    // The cast is unchecked, so callers ask for the type before they use the result as an
    // assembly.
    VorAssembly* assemblyAt(unsigned i) { return static_cast<VorAssembly*>(top->child(int(i))); }

    /// Down from the top to any node, through instances too
    Way anyWay() {
        Way way;
        // The first step is taken whenever top has children. After it, below(3) is 0 one time in
        // three and ends the descent. A part ends it too, as the cast to an assembly gives null.
        // An instance is put in the way itself, but the descent goes on in its original.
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
        // Marks are never reused, not even by later seeds. With three children, the first copy
        // gets 1, 2 and 3 and its assembly 4; the next copy starts at 5.
        for (int i = 0; i < static_cast<VorAssembly&>(*sub).numChildren(); ++i)
            marked(static_cast<VorAssembly&>(*sub).child(i), std::to_string(++marks).c_str());
        return marked(sub, std::to_string(++marks).c_str());
    }
    // Makes one random change: 0 renames, 1 moves, 2 adds a part, 3 adds an assembly, 4 and 5 add
    // a reference, 6 and 7 set an identifier. None takes a node away for good, so expected never
    // has to be corrected.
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
            // Instances draw from entries 1 to 3 and so never get the item identifier; other nodes
            // draw from all four.
            node->setReferenceId(types[node->isOfType(VorEntity::VorINSTANCE) ? 1 + below(3) : below(4)],
                                 below(3) ? "a" : "b");
            break;
        case 0:
            node->setName(("n" + std::to_string(below(3))).c_str());
            break;
        case 1:
            // Only parts move, so no assembly can end up inside itself.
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
        // The first two copies are read with instances in either case. The parameter takes effect
        // afterwards, for the trips and for the copies that edit loads.
        importer->setAssemblyOption(I::VorINSTANCE_ASSEMBLY);
        top = assembly("top", {loaded(), loaded()});
        importer->setAssemblyOption(explode ? I::VorEXPLODE_ASSEMBLY : I::VorINSTANCE_ASSEMBLY);
        for (int trip = 0; trip < 4; ++trip) {
            // Makes 20 * 4 * 12 = 960 edits for each parameter. Comparing before the trip as well
            // tells an edit that misleads a reference from a file that does. expected grows over
            // all four trips, so the earliest references are checked after each of them.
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

} // namespace
