/*
 * Builds small models with notes, views and dimensions, and checks that references by id still
 * lead to the right entity after ids change, entities are replaced, or the model is saved and read
 * again. Several tests hand one set of checks to a helper that runs it on the model in memory and
 * once more on the one read back. Because that helper exchanges the model, the checks must fetch
 * their parts from it afresh. The others write and read by themselves, changing the load and
 * export options between the steps.
 */
#include "Models.h"
#include "References.h"

// What hosts do with PMI every day

namespace {

using models::part;

// Types that go with an id in a reference; the id alone doesn't say what kind of entity is meant.
constexpr int note = 40, face = 49;

class EverydayPMI : public ReferencesToPMI {
  protected:
    /// Where the first reference of each note leads, before the model is saved and after it is read again
    template <class F>
    static void expectBeforeAndAfter(VorEntityPtr<VorAssembly>& top, EverydayPMI& test, F&& look) {
        // The first look tells a fault in memory from one that comes with the file.
        look();
        // The caller's own pointer is exchanged, so a look that captures it by reference sees the
        // new model. Part pointers taken earlier belong to the old one.
        top = test.travelled(std::move(top));
        EXPECT_EQ(test.codes, Codes{}) << test.messages;
        look();
    }
    // The cast is unchecked: the first child must be a part.
    VorPart* partOf(VorAssembly* top) { return static_cast<VorPart*>(top->child(0)); }
};

// A translator makes all notes, writes the ids that they come with into its log, and goes through them once
// more.
TEST_F(EverydayPMI, NotesGetTheirCadIdsAndReferToEachOtherByThemInOneLoop) {
    constexpr int count = 20;
    auto top = models::assembly("top", {part("plate")});
    std::vector<VorPMINote*> notes;
    for (int i = 0; i < count; ++i) notes.push_back(add<VorPMINote>(partOf(top), std::to_string(i).c_str()));
    // Makes the notes have ids of their own before the CAD ids arrive, so that the two sets can
    // collide.
    for (VorPMINote* each : notes) each->getId();
    // As 7 and 20 have no common factor, this gives each of 1 to 20 once: 1, 8, 15, 2 and so on.
    const auto cadId = [](int i) { return 1 + i * 7 % count; }; // others have these until their turn comes
    for (int i = 0; i < count; ++i) {
        notes[std::size_t(i)]->setId(cadId(i));
        // Note 0 refers to id 2, which note 3 gets only three turns later. The last three refer
        // back to notes 0 to 2, which have theirs already.
        notes[std::size_t(i)]->addReference(cadId((i + 3) % count), note, {}, -1);
    }
    expectBeforeAndAfter(top, *this, [&] {
        VorPart* const plate = partOf(top);
        for (int i = 0; i < count; ++i) {
            VorPMIEntity* each = nullptr;
            int id = 0, type = 0;
            VorString path;
            ASSERT_TRUE(plate->getPMI(i, each, VorEntity::VorPMINOTE));
            EXPECT_EQ(each->getId(), cadId(i));
            EXPECT_TRUE(static_cast<VorPMINote*>(each)->getReference(0, id, type, path));
            // Names are the original indices, so note 0 must lead to "3" and note 19 to "2".
            EXPECT_EQ(nameAt(plate, id, type, path), std::to_string((i + 3) % count)) << i;
        }
    });
}

TEST_F(EverydayPMI, ANoteThatIsMadeAnewWithItsIdHasItsViewItsDimensionAndTheDefaultView) {
    auto top = models::assembly("top", {part("plate")});
    VorPart* plate = partOf(top);
    add<VorPMINote>(plate, "note")->setId(50);
    add<VorPMIModelView>(plate, "view")->setId(60);
    add<VorPMIModelView>(plate, "other view")->addMember(50, note);
    add<VorPMIDimension>(plate, "dimension")->addReference(50, note, {}, -1);
    VorPMIReference first;
    first.setEntityId(60), first.setEntityType(98);
    ASSERT_TRUE(plate->setDefaultModelView(first));
    // Index 0 is the entity added first, so "note" and "view" go while "other view" stays. They go
    // before their successors take the ids 50 and 60.
    for (const auto type : {VorEntity::VorPMINOTE, VorEntity::VorPMIMODELVIEW}) plate->deletePMI(0, type);
    add<VorPMINote>(plate, "changed note")->setId(50);
    add<VorPMIModelView>(plate, "changed view")->setId(60);
    expectBeforeAndAfter(top, *this, [&] {
        // On the second look the part is another object than the one captured.
        plate = partOf(top);
        int id = 0, type = 0;
        VorString path;
        EXPECT_TRUE(get<VorPMIDimension>(plate)->getReference(0, id, type, path));
        EXPECT_EQ(nameAt(plate, id, type, path), "changed note");
        EXPECT_TRUE(get<VorPMIModelView>(plate)->getMember(0, id, type, path));
        EXPECT_EQ(nameAt(plate, id, type, path), "changed note");
        EXPECT_TRUE(plate->getDefaultModelView(first) && first.getEntityId(id));
        EXPECT_EQ(nameAt(plate, id, 98, {}), "changed view");
    });
}

// The attribute's value looks like an id, and "1" may well be one. It must come back as it was and
// cause no message.
TEST_F(EverydayPMI, TheNumberOfAnOrderIsNoReference) {
    const auto plate = part("plate");
    for (const char* order : {"1", "4711"})
        add<VorPMINote>(plate, order)
            ->addGeneralAttribute("OrderRef", order, "", "", MeasureEnumNONE, DataTypeSTRING, 1, Visible);
    ASSERT_TRUE(write(plate));
    EXPECT_EQ(messages, "");
    importer->setPreActionImportCallback([](VorHierarchy* node, int, VorClientData*) {
        add<VorPMINote>(static_cast<VorPart*>(node), "a translator's own");
        return 1;
    });
    const auto back = read("out/plate.jt");
    // The note that the callback adds stands at index 0, ahead of those from the file.
    for (int i : {1, 2}) {
        VorPMIEntity* each = nullptr;
        VorString order;
        int isHidden = 0;
        ASSERT_TRUE(static_cast<VorPart&>(*back).getPMI(i, each, VorEntity::VorPMINOTE));
        static_cast<VorPMINote*>(each)->getAttrProperty("OrderRef", order, isHidden);
        EXPECT_EQ(order, VorString(i == 1 ? "1" : "4711"));
    }
}

TEST_F(EverydayPMI, ADefaultViewGoesWithItsView) {
    const auto plate = part("plate");
    const auto top = models::assembly("top", {plate});
    const auto setView = [](VorUnitHierarchy* first, const VorPMIModelView& view, const VorString& path) {
        VorPMIReference way;
        // Builds the reference from the view's present id and type, with the path from the node
        // that holds it.
        quill::pmi::End(view.getId(), view.getCadType(), quill::core(path)).copyTo(way);
        return first->setDefaultModelView(way);
    };
    ASSERT_TRUE(setView(plate, *add<VorPMIModelView>(plate, "front"), {}));
    // The assembly's default view lies in the plate, so it needs the path there; the plate's own
    // has an empty one.
    ASSERT_TRUE(setView(top, *add<VorPMIModelView>(plate, "side"), pathOf({plate})));
    /// Of the assembly and the part
    const auto haveViews = [&](const std::string& below) {
        // Reads with the importer's current options, so PMI must be switched on again before a
        // call that is to find views.
        const auto root = read(below + "/top.jt");
        VorPMIReference way;
        auto& assembly = static_cast<VorAssembly&>(*root);
        return std::pair(assembly.getDefaultModelView(way), partOf(&assembly)->getDefaultModelView(way));
    };
    using Views = std::pair<int, int>;
    ASSERT_TRUE(write(top));
    EXPECT_EQ(haveViews("out"), Views(1, 1));

    importer->setPMILoadOption(I::VorNONE);
    auto bare = read("out/top.jt");
    // Only the assembly is written, from a model without PMI. Both default views must still be
    // there afterwards.
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(bare));
    EXPECT_EQ(codes, Codes{}) << messages;
    importer->setPMILoadOption(I::VorPART_AND_ASM);
    EXPECT_EQ(haveViews("out"), Views(1, 1));
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
    ASSERT_TRUE(write(bare, "supplier"));
    EXPECT_EQ(codes, Codes{}) << messages;
    // In a new folder the views themselves are missing, so no default may point to them.
    EXPECT_EQ(haveViews("supplier"), Views(0, 0));

    // Removes "front", the plate's default. "side" stays, and with it the default of the assembly,
    // hence 1 and 0 after two saves.
    plate->deletePMI(0, VorEntity::VorPMIMODELVIEW);
    for (int save = 0; save < 2; ++save) {
        ASSERT_TRUE(write(top));
        EXPECT_EQ(codes, Codes{}) << messages;
    }
    EXPECT_EQ(haveViews("out"), Views(1, 0));
}

TEST_F(EverydayPMI, ARemarkThatMovesToTheNextEditionOfItsPartEndsOnTheSameFaceThere) {
    // The variable keeps the old bolt, and the remark with it, alive after the assembly has let it
    // go.
    const auto before = part("bolt"), next = part("bolt");
    auto top = models::assembly("top", {before});
    auto* remark = add<VorPMINote>(before, "remark");
    remark->addReference(7, face, {}, -1);
    remark->addLeader(), remark->setLeaderReference(0, 7, face, {}, Visible);
    ASSERT_TRUE(top->replaceChild(before, next) && next->addPMI(remark));
    expectBeforeAndAfter(top, *this, [&] {
        int id = 0, type = 0, count = 0;
        VorString path;
        const auto* const moved = get<VorPMINote>(partOf(top));
        // A single reference: the move must neither lose it nor add a second.
        EXPECT_TRUE(moved->numReference(count) && count == 1);
        EXPECT_TRUE(moved->getReference(0, id, type, path));
        EXPECT_TRUE(id == 7 && type == face && path.isEmpty()) << path;
        EXPECT_TRUE(moved->getLeaderReference(0, id, type, path));
        EXPECT_TRUE(id == 7 && type == face && path.isEmpty()) << path;
    });
}

} // namespace
