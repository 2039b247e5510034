/*
 * Applies random edits to two equal bodies, one that stays in memory and one that is written and
 * read again in every round, and expects both to be described alike. PMIEdits holds the seeded
 * generator and the counters for new ids. The road test gives both sides the same seed, so the
 * comparison rests on both drawing the same numbers in the same order: a choice may depend on ids
 * and counts, but not on the order in which a file lists its entities. Two further tests build
 * fixed cases, one for intersections and one for lists of views.
 */
#include "Models.h"
#include "Road.h"
#include "content/PMI.h"

#include <quill/pmi/views/PMIMulticadData.h>

#include <random>

// PMI that goes through files between its edits ends as that of its twin, which never saw one.

namespace {

/// Changes the PMI of a node at random. Two nodes whose PMI describes alike and that get the same seed go on
/// describing alike.
class PMIEdits {
  public:
    // Each seed has a block of 1000 ids: seed 0 counts from 100001, seed 1 from 101001. An edit
    // takes at most two ids, so 40 edits stay well inside the block and rounds don't meet each
    // other's ids.
    PMIEdits(VorUnitHierarchy& node, unsigned seed)
        : _node(node), _random(seed), _lastId(100000 + 1000 * int(seed)), _lastEdge(_lastId) {}

    void make(int count) {
        using Edit = void (PMIEdits::*)();
        // Methods listed twice, such as text, come up with 2 in 24 instead of 1 in 24. A change to
        // this table changes what a seed does, but for both twins alike.
        constexpr Edit edits[] = {
            &PMIEdits::add,    &PMIEdits::add,       &PMIEdits::remove, &PMIEdits::renumber,
            &PMIEdits::refer,  &PMIEdits::datum,     &PMIEdits::region, &PMIEdits::region,
            &PMIEdits::frame,  &PMIEdits::composite, &PMIEdits::text,   &PMIEdits::text,
            &PMIEdits::leader, &PMIEdits::table,     &PMIEdits::view,   &PMIEdits::camera,
            &PMIEdits::derive, &PMIEdits::section,   &PMIEdits::planes, &PMIEdits::looks,
            &PMIEdits::looks,  &PMIEdits::group,     &PMIEdits::group,  &PMIEdits::pattern};
        for (int i = 0; i < count; ++i) (this->*edits[below(std::ssize(edits))])();
    }

  private:
    using E = VorEntity;
    // Gives 0 to end - 1. An end of 0 would divide by zero, so callers test a count before they
    // draw from it. Skipping a draw does no harm as long as both twins skip it, which equal counts
    // ensure.
    int below(std::ptrdiff_t end) { return int(_random() % std::size_t(end)); }

    /// One of that class, in whatever order a file gave them.
    template <class T> T* any() {
        // The map sorts by id, so the pick depends on ids alone. Of several entities with one id
        // the last one found stays. With nothing of the class there is no draw and the result is
        // null.
        std::map<int, VorPMIEntity*> found;
        VorPMIEntity* entity = nullptr;
        for (int i = 0; _node.getPMI(i, entity, T::classTypeID()); ++i) found[entity->getId()] = entity;
        return found.empty() ? nullptr
                             : static_cast<T*>(std::next(found.begin(), below(std::ssize(found)))->second);
    }

    void add() {
        // Cutting plane symbols and section groups aren't listed, since derive() and planes() make
        // those together with what belongs to them.
        constexpr E::TypeID types[] = {E::VorPMINOTE,
                                       E::VorPMIREGION,
                                       E::VorPMITABLE,
                                       E::VorPMIFEATURECONTROLFRAME,
                                       E::VorPMIMODELVIEW,
                                       E::VorPMICOMPOSITEFEATURECONTROLFRAME,
                                       E::VorPMIREFERENCEPOINT,
                                       E::VorPMIREFERENCEAXIS,
                                       E::VorPMIREFERENCECIRCLE,
                                       E::VorPMISECTION,
                                       E::VorPMICROSSHATCH,
                                       E::VorPMIDESIGNGROUP,
                                       E::VorPMICONTAINER,
                                       E::VorPMIDATUMFEATURESYMBOL};
        create(types[below(std::ssize(types))]);
    }
    void remove() {
        auto* gone = any<VorPMIEntity>();
        // A section would go on deriving from a symbol, but in no file.
        if (gone && !gone->isOfType(E::VorPMICUTTINGPLANESYMBOL)) _node.deletePMI(gone);
    }
    void renumber() {
        if (auto* entity = any<VorPMIEntity>()) entity->setId(++_lastId);
    }
    void refer() {
        if (auto* note = any<VorPMIAnnotation>()) refer(*note);
    }
    // Few edges, so that several references and intersections often have one in common
    VorPMIReference& edge() {
        // Two slots take turns, so the references from two calls in a row stay intact, as refer()
        // needs for a pair. A third call overwrites the first.
        quill::pmi::End(below(5), quill::pmi::endEdge).copyTo(_edge[++_edges % 2]);
        return _edge[_edges % 2];
    }
    void refer(VorPMIAnnotation& note) {
        int count = 0, pairs = 0;
        note.numReference(count);
        note.numIntersectionReferences(pairs);
        // 0 and 1 remove something, or do nothing if there is nothing to remove; 2 adds a
        // reference by bare id and type, 3 and 4 add an edge, and 5 to 7 add a pair of edges.
        const int choice = below(8), reason = below(2) ? 5 : 6;
        if (choice == 0 && count) note.unsetReference(below(count));
        if (choice == 1 && pairs) note.unsetIntersectionReference(below(pairs));
        if (choice == 2) note.addReference(below(9), 43 + below(10), {}, -1);
        if (choice == 3 || choice == 4) note.addReference(edge(), reason, below(2));
        if (choice > 4) {
            const VorPMIReference &first = edge(), &second = edge();
            note.addIntersectionReference(first, second, reason, below(2));
        }
    }
    void datum() {
        auto* symbol = any<VorPMIDatumFeatureSymbol>();
        if (!symbol) return;
        int count = 0;
        symbol->numDatumTargetReferences(count);
        if (count && below(3) == 0)
            symbol->unsetDatumTargetReference(below(count));
        else
            symbol->addDatumTargetReference(below(9), quill::pmi::endDatumTarget, {}, -1);
    }
    void region() {
        auto* region = any<VorPMIRegion>();
        if (!region) return;
        int areas = 0, curves = 0, faces = 0;
        region->numAreas(areas);
        region->numFaces(faces);
        // The counts are from before the edit, so an area added below isn't used in the same call.
        // Without areas the index 0 is never used, because those branches ask for areas or for
        // curves, which are then 0 too.
        const int area = areas ? below(areas) : 0;
        if (areas) region->numAreaCurveReferences(area, curves);
        const int choice = below(8);
        if (choice < 2) region->addFace(below(50), quill::pmi::endFace);
        if (choice == 2 && faces) region->unsetFace(below(faces));
        // A region without areas gets one whatever the choice, so with choice 0 it gains a face
        // and an area at once.
        if (choice == 3 || !areas) region->addArea();
        if (choice == 4 && areas) region->unsetArea(area);
        if (choice > 5 && areas) region->addAreaCurveReference(area, below(50), quill::pmi::endEdge);
        if (choice == 5 && curves) region->unsetAreaCurveReference(area, below(curves));
    }
    void change(VorPMIFeatureControlFrame& frame) {
        int compartments = 0, datums = 0;
        frame.numToleranceCompartment(compartments);
        if (!compartments || below(4) == 0) {
            frame.addToleranceCompartment();
            return;
        }
        // Choice 0 removes the compartment, and no other branch runs for that choice, so none uses
        // an index that has become stale. 3 to 5 point an existing datum at a symbol; if the group
        // has no datum they add one, as choice 2 does.
        const int at = below(compartments), choice = below(6);
        const auto group = VorPMIFCFDatumGroup(below(3));
        frame.numToleranceCompartmentDatum(at, group, datums);
        if (choice == 0) frame.unsetToleranceCompartment(at);
        if (choice == 1 && datums) frame.unsetToleranceCompartmentDatum(at, group, below(datums));
        if (choice == 2 || (choice > 2 && !datums)) frame.addToleranceCompartmentDatum(at, group);
        if (choice > 2 && datums)
            frame.setToleranceCompartmentDatumReference(at, group, below(datums), below(50),
                                                        quill::pmi::endDatumFeatureSymbol, {}, -1);
    }
    void frame() {
        if (auto* frame = any<VorPMIFeatureControlFrame>()) change(*frame);
    }
    void composite() {
        auto* composite = any<VorPMICompositeFeatureControlFrame>();
        if (!composite) return;
        int count = 0;
        // Stays null when a frame is removed, and the loop at the end then does nothing. After an
        // add or a get it is a frame inside the composite, which goes through the same change()
        // and refer() as a free one.
        VorPMIFeatureControlFrame* frame = nullptr;
        composite->numFeatureControlFrames(count);
        if (!count || below(3) == 0)
            composite->addFeatureControlFrame(frame);
        else if (below(3) == 0)
            composite->unsetFeatureControlFrame(below(count));
        else if (composite->getFeatureControlFrame(below(count), frame))
            frame->setName(below(2) ? "" : "frame");
        for (int i = 0; frame && i < 4; ++i) change(*frame), refer(*frame);
    }
    void text() {
        auto* note = any<VorPMINote>();
        if (!note) return;
        int texts = 0, items = 0;
        VorPMIText* text = nullptr;
        note->numText(texts);
        if (texts && below(4) == 0) {
            note->unsetText(below(texts));
            return;
        }
        // Without texts there is no draw, and getText is tried just when the draw gives 0. One of
        // getText and addText has to fill the pointer before the next line uses it.
        if (!texts || below(2) || !note->getText(below(texts), text)) note->addText(text);
        text->numItem(items);
        // The item has a line break and a %s in it, so a text that was split at lines or taken for
        // a format on its way would come back changed.
        if (items && below(2))
            text->unsetItem(below(items));
        else
            text->addItem("deburr\n%s");
        VorPMIAnnotationOutline* outline = nullptr;
        if (!text->getOutline(outline)) text->addOutline(outline);
        outline->setWidth(WidthMeasurementPIXELS, 1 + below(4), Hidden);
    }
    void leader() {
        auto* note = any<VorPMIAnnotation>();
        if (!note) return;
        int leaders = 0, jogs = 0;
        note->numLeaders(leaders);
        if (!leaders || below(3) == 0) {
            note->addLeader();
            return;
        }
        const int at = below(leaders);
        // A new jog has 0.1, which has no exact binary form, and 1e300, which is beyond the range
        // of float. Passing either through float would change it.
        note->numLeaderJogs(at, jogs);
        if (below(4) == 0)
            note->unsetLeader(at);
        else if (jogs && below(3) == 0)
            note->unsetLeaderJog(at, below(jogs));
        else
            note->addLeaderJog(at, below(9), 0.1, 1e300, Visible);
    }
    void table() {
        auto* table = any<VorPMITable>();
        if (!table) return;
        table->setRowCount(9, Visible);
        table->setColumnCount(9, Visible);
        unsigned rows = 0, cells = 0;
        VorPMITableRow* row = nullptr;
        VorPMITableCell* cell = nullptr;
        table->numRow(rows);
        if (rows && below(4) == 0) {
            table->unsetRow(unsigned(below(rows)));
            return;
        }
        // If addRow fails, the edit goes on in row 0, so that row points at something below.
        if (!table->addRow(row)) table->getRow(0, row);
        row->numCell(cells);
        if (cells && below(2)) row->unsetCell(unsigned(below(cells)));
        if (row->addCell(cell)) cell->setMergeAcross(unsigned(below(5)), Visible);
    }
    void view() {
        auto* view = any<VorPMIModelView>();
        const auto* shown = any<VorPMIAnnotation>();
        if (!view || !shown) return;
        int count = 0;
        view->numMembers(count);
        if (count && below(3) == 0)
            view->unsetMember(below(count));
        else
            view->addMember(shown->getId(), shown->getCadType());
    }

    // Entities that this class makes on the node itself come through here. Parts that an owner
    // makes, such as the frames of a composite, don't, and keep the id that they are given.
    VorPMIEntity* create(E::TypeID type) {
        VorPMIEntity* entity = VorEntityFactory::createPMI(type, &_node);
        entity->setId(++_lastId); // by itself it would depend on those that went before the file was written
        entity->setName("new");
        return entity;
    }
    void camera() {
        auto* view = any<VorPMIModelView>();
        if (!view) return;
        view->setEyePosition(below(9), 0.1, -1e30);
        // Taking 1 off lets the styles start at -1: they run from -1 to 5 here and from -1 to 2
        // for hidden lines.
        view->setStyle(VorPMIModelViewStyle(below(7) - 1), Visible);
        view->setHiddenStyle(VorPMIHiddenStyle(below(4) - 1), Hidden);
        int count = 0;
        view->numGeneralAttributes(count);
        if (count && below(2))
            view->unsetGeneralAttribute(below(count));
        else
            view->addGeneralAttribute(std::to_string(++_lastEdge).c_str(), "two\nlines", "mm", "",
                                      MeasureEnumNONE, DataTypeSTRING, 0, Visible);
        // Counted again because the step above changed the number. If it removed the last
        // attribute, below(0) would divide by zero.
        view->numGeneralAttributes(count);
        if (count) view->addGeneralAttributeListValue(below(count), "listed", Visible);
    }
    /// A section that derives from a symbol of its own
    void derive() {
        auto& symbol = static_cast<VorPMICuttingPlaneSymbol&>(*create(E::VorPMICUTTINGPLANESYMBOL));
        symbol.setCuttingPlaneSymbol(CutterTypePLANE, Visible);
        const double x[] = {1, 0, 0}, z[] = {0, 0, 1};
        // A symbol with two planes gets a section group, one with none or one gets a plain
        // section. The symbol is created first and so has the lower id of the two.
        const int planes = below(3);
        for (int i = 0; i < planes; ++i) symbol.addPlane(z, x, z, below(2), Visible);
        auto* section = create(planes == 2 ? E::VorPMISECTIONGROUP : E::VorPMISECTION);
        static_cast<VorPMISection*>(section)->setDerivesFromCuttingPlaneSymbol(&symbol, Visible);
    }
    void section() {
        auto* section = any<VorPMISection>();
        if (!section) return;
        // A section group may come out of any() too; it skips the normal and the reference axis.
        if (section->isOfType(E::VorPMISECTION)) {
            if (below(3) == 0) section->unsetDerivesFromCuttingPlaneSymbol();
            // The last component is 1, so the normal is never the zero vector: the draws give (0,
            // 0, 1), (0, 1, 1) or (0, 2, 1).
            section->setNormal(0, below(3), 1, Visible);
            section->setReferenceAxis(1, 0, 0, Hidden);
            if (below(3) == 0) section->unsetReferenceAxis();
        }
        section->setCrosshatchParameters(below(4), 0.25, Visible);
        int count = 0;
        section->numComponentReferences(count);
        if (count && below(2)) section->unsetComponentReference(below(count));
        section->setComponentReferenceState(VorPMISectionComponentState(below(2)));
        if (below(2)) section->addComponentReference(++_lastEdge, {});
        section->numCurveReferences(count);
        if (count && below(2))
            section->unsetCurveReference(below(count));
        else
            section->addCurveReference(below(50), quill::pmi::endEdge, {}, Visible);
    }
    /// Files have no group that lacks a plane.
    void planes() {
        auto* group = any<VorPMISectionGroup>();
        if (!group) group = static_cast<VorPMISectionGroup*>(create(E::VorPMISECTIONGROUP));
        group->unsetDerivesFromCuttingPlaneSymbol();
        constexpr double normals[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        // One plane goes, half of the time after its reference axis, and then all three normals
        // are offered again. That fills up a group that was just created or has lost a plane
        // before it reaches a file.
        const int gone = below(3);
        if (below(2)) group->unsetPlaneReferenceAxis(gone);
        group->unsetPlane(gone);
        group->setGeometryType(SectionGroupGeometryCORNER, Visible);
        for (const auto& normal : normals) group->addPlane(normal, normal, Visible);
        for (int i : {0, 1, 2}) group->setPlaneReferenceAxis(i, normals[below(3)], Visible);
    }
    void looks() {
        auto* geometry = any<VorPMIReferenceGeometry>();
        if (!geometry) return;
        const bool isPoint = geometry->isOfType(E::VorPMIREFERENCEPOINT);
        geometry->setMaterialDiffuseColour(0.5, below(2), 0.25, 1);
        if (below(2)) geometry->unsetMaterialDiffuseColour();
        // Quarter steps from 1 to 25.75, which is what a draw of 99 gives. They are exact in
        // binary, so float holds them unchanged.
        geometry->setMaterialShininess(1 + below(100) / 4.0);
        geometry->setVisibility(below(2));
        // Points draw a type from 9 to 48, other reference geometry from 0 to 7.
        geometry->setDrawStyleType(VorPMIRefGeomDrawType(isPoint ? 9 + below(40) : below(8)));
        geometry->unsetWidth(); // a file has one of the two
        geometry->unsetDrawStyleWidth();
        if (below(2))
            geometry->setDrawStyleWidth(VorPMITextLineThickness(below(4) - 1));
        else
            geometry->setWidth(WidthMeasurementPIXELS, 0.5 + below(4));
        geometry->setWidth(WidthMeasurementMETERS, 0.5 + below(4));
        if (below(2)) geometry->unsetLayer();
        geometry->setLayer(below(3));
        if (isPoint) static_cast<VorPMIReferencePoint*>(geometry)->setPoint(below(9), 0.5, 0);
    }
    void group() {
        auto* group = any<VorPMIDesignGroup>();
        // This needs no null check of its own: a group is itself a PMI entity, so if there is a
        // group there is something to pick. The pick may be the group itself.
        const auto* entity = any<VorPMIEntity>();
        if (!group || entity->isOfType(E::VorPMICONTAINER)) return; // files have those behind all others
        int count = 0;
        group->numEntities(count);
        if (count && below(3) == 0)
            group->unsetEntity(below(count));
        else
            group->addEntity(entity->getId(), entity->getCadType());
        group->addDGProperty("key", "a=b,c", "");
    }
    void pattern() {
        auto* hatch = any<VorPMICrosshatch>();
        if (!hatch) return;
        VorPMICrosshatchPattern* pattern = nullptr;
        if (below(3) == 0) hatch->unsetPattern();
        if (!hatch->getPattern(pattern)) hatch->addPattern(pattern);
        pattern->setSpacing(below(4), Visible);
        pattern->setRotate(below(2), Visible);
    }

    VorUnitHierarchy& _node;
    std::mt19937 _random;
    VorPMIReference _edge[2];
    // _lastId has to be declared before _lastEdge, which the constructor initialises from it.
    int _lastId, _lastEdge, _edges = 0;
};

class PMIEditsRoad : public RoadTest {
  protected:
    // Adds the looks in the multicad data to what describePMI tells. It changes the node: the key
    // is really removed, and this has to happen before describePMI runs in the return statement.
    static std::string describe(VorUnitHierarchy& node) {
        std::ostringstream looks;
        VorPMIEntity* entity = nullptr;
        for (int i = 0; node.getPMI(i, entity, VorEntity::VorPMIGENERICENTITY); ++i) {
            auto& data = *static_cast<VorPMIGenericEntity*>(entity)->getImpl();
            data.removeKey("CLIP_HATCH_SPACING_ANGLE_DIR"); // only files have it
            const PMIMulticadData* record = quill::pmi::getMulticadData(data);
            if (!record) continue;
            looks << entity->getId();
            for (double component : record->diffuseColour.value()) looks << " " << component;
            // A drawStyleWidth of -1, which looks() can set, is printed as 0, so the two count as
            // equal.
            looks << " " << record->shininess.value() << " " << record->drawStyleType.value() << " "
                  << record->customWidth.value() << " " << std::max(0, int(record->drawStyleWidth.value()))
                  << " " << record->visibility.value() << record->endArrow.utf8() << "\n";
        }
        return content::describePMI(node) + looks.str();
    }
    static VorUnitHierarchy& bodyOf(VorHierarchy* car) {
        return static_cast<VorUnitHierarchy&>(*static_cast<VorAssembly*>(car)->child(2));
    }
};

TEST_F(PMIEditsRoad, EndAsOnANodeThatNeverSawAFile) {
    constexpr unsigned rounds = 3;
    // The step is odd, so the seeds 0, 3, 6 and on to 57 alternate between even and odd, and late
    // loading between off and on. That makes 20 models with three rounds each.
    for (unsigned seed = 0; seed < 60; seed += rounds) {
        const auto twin = models::car();
        importer->setLateLoadOption(seed % 2 ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        ASSERT_TRUE(write(models::car()));
        for (unsigned round = seed; round < seed + rounds; ++round) {
            SCOPED_TRACE(round);
            // From the second round on, the edits on the read model meet PMI that has been through
            // a file and, with late loading, may not have been read yet. The file is read once
            // more for the comparison, since the model in memory wouldn't show what writing lost.
            PMIEdits(bodyOf(twin), round).make(40);
            const auto model = read("out/car.jt");
            PMIEdits(bodyOf(model), round).make(40);
            ASSERT_TRUE(write(model));
            ASSERT_EQ(describe(bodyOf(read("out/car.jt"))), describe(bodyOf(twin)));
        }
    }
}

TEST_F(PMIEditsRoad, KeepIntersectionsApartFromWhatTheHostTiesToTheirNote) {
    struct End : VorPMIReference {
        explicit End(int id, int type = quill::pmi::endEdge) { quill::pmi::End(id, type).copyTo(*this); }
    };
    const auto intersections = [](VorUnitHierarchy& node) {
        VorPMIEntity* note = nullptr;
        VorPMIReference a, b;
        std::ostringstream text;
        node.getPMI(0, note, VorEntity::VorPMINOTE);
        int count = 0, reason, origin, from, with;
        static_cast<VorPMINote*>(note)->numIntersectionReferences(count);
        for (int i = 0; i < count; ++i) {
            static_cast<VorPMINote*>(note)->getIntersectionReference(i, a, b, reason, origin);
            a.getEntityId(from), b.getEntityId(with);
            text << from << "x" << with << (origin ? " origin " : " ");
        }
        return text.str();
    };
    const auto part = models::part("plate");
    auto& note = static_cast<VorPMINote&>(*VorEntityFactory::createPMI(VorEntity::VorPMINOTE, part));
    // The host's association has reason 6 like the intersections below, so the reason can't tell
    // them apart. Its edge 7 must not turn up in the expected texts.
    ASSERT_TRUE(part->AddPMIAssociation(6, End(note.getId(), note.getCadType()), End(7)));
    // The pairs form a ring in which each edge occurs twice, so an edge alone doesn't tell which
    // pair a half belongs to. All pairs but the first are marked as origin.
    for (const auto& [from, with] : {std::pair(1, 2), {2, 3}, {3, 4}, {4, 1}})
        note.addIntersectionReference(End(from), End(with), 6, from != 1);
    ASSERT_TRUE(write(part));
    auto copy = read("out/plate.jt");
    EXPECT_EQ(intersections(static_cast<VorPart&>(*copy)), "1x2 2x3 origin 3x4 origin 4x1 origin ");

    // Index 0 is the host's association and 1 and 2 are the halves of 1x2, so 3 is the first half
    // of 2x3. The half that stays behind must not join a neighbour when the file is read.
    ASSERT_TRUE(part->DeletePMIAssociation(3, 1)); // of 2x3, whose other half becomes a plain one
    EXPECT_EQ(intersections(*part), "1x2 3x4 origin 4x1 origin ");
    ASSERT_TRUE(write(part));
    copy = read("out/plate.jt");
    EXPECT_EQ(intersections(static_cast<VorPart&>(*copy)), "1x2 3x4 origin 4x1 origin ");
}

TEST_F(PMIEditsRoad, NameListsOfViewsThatAFileCannotHold) {
    const auto part = models::part("plate");
    const auto addView = [&] { return VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, part); };
    VorPMIModelViewList& order = *VorEntityFactory::createModelViewList(part);
    order.setName("order");
    order.addMember(static_cast<VorPMIModelView*>(addView()));
    // A list that names the sole view is written without a report. Once a second view is missing
    // from it, the write still succeeds, and a single fault code tells the host.
    ASSERT_TRUE(write(part));
    EXPECT_TRUE(codes.empty());
    addView(); // which the list doesn't have
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT}) << messages;
}

} // namespace
