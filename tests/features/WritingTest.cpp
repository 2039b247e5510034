/*
 * Exports features built through their setters and checks what reaches the manager: keys and their
 * order, record fields, ids, group memberships, polylines and faults. keysOf and recordOf write a
 * single feature. Tests with several call write and then ask ids and memberships, which read core
 * as the last write left it. Faults pile up across writes until takeFaults is called, so where it
 * stands decides which writes it covers. Weld symbol meshes are checked without an export,
 * straight from the function that builds them.
 */
#include "Entities.h"

#include <quill/core/entities/Identifiers.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/features/exchange/Drawing.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

using namespace content;
using namespace quill::features;
using namespace testing;
using Join = VorDiscreteJoinFeature;

namespace {

constexpr double identity[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

class FeatureWriting : public FeatureEntities {
  protected:
    // Sets what the export asks of a thread: a designation with its type, a pitch and an extent.
    // Tests add to this or spoil it, so that a fault can be traced to that one change.
    static void setM8(VorThread& thread) {
        thread.setDesignateDiameter("M8"), thread.setType("T"), thread.setPitch(1.25);
        thread.setExtent(VorThread::VorTO_EXTENT);
    }
    static int idIn(const JtCADTag& tag) {
        int id = -1, type = 0;
        quill::decodePMIIdentifier(tag, id, type);
        // 101 is the CAD type that features report. A tag of another type, or one that cannot be
        // decoded, comes out as -1.
        return type == 101 ? id : -1;
    }
    std::vector<int> ids() const {
        std::vector<int> found;
        for (const auto& each : core->pmiDataGenericArray())
            found.push_back(idIn(core->GetEntityCADTag(&each)));
        return found;
    }
    // Pairs of group id and child id, in the order in which they were written.
    std::vector<std::pair<int, int>> memberships() const {
        std::vector<std::pair<int, int>> found;
        for (const PMIAssociation& each : core->pmiAssociationArray()) {
            JtCADTag from, to;
            core->GetCADTagFromTypedID(each.source.id, from),
                core->GetCADTagFromTypedID(each.destination.id, to);
            // Keeps the links from a group to its child and passes over those with another reason.
            if (each.reason == 99) found.emplace_back(idIn(from), idIn(to));
        }
        return found;
    }
    // setId refuses a negative id, so the default gives a feature without one, which the export
    // must number. The pointer has no owner yet; a VorEntityPtr or a group has to take it.
    static F* feature(int id = -1, F::SubType subType = F::Rivet) {
        F* made = newFeature<F>(subType);
        made->setId(id);
        return made;
    }
    static F* groupOf(std::initializer_list<F*> children) {
        auto* group = newFeature<VorFeatureGroup>(F::Group);
        for (F* child : children) group->addFeature(child);
        return group;
    }
    // Cuts each fault down to its context, which names the failed check: "W message|inside not
    // set" becomes "inside not set". Empties the fault list like takeFaults.
    Texts failedChecks() {
        Texts checks = takeFaults();
        for (std::string& check : checks) check.erase(0, check.find('|') + 1);
        return checks;
    }
};

TEST_F(FeatureWriting, CommonKeysComeFirstAndTheLabelsLast) {
    auto* seam = newFeature<VorArcWeldFeature>(F::FilletWeld);
    const double origin[] = {1, 2, 3}, x[] = {1, 0, 0}, y[] = {0, 1, 0};
    // Set in another order than the keys are written. The suppressed flag of 0 leaves no key,
    // while hasFillet below is written as false; an editable of 7 counts as true.
    seam->setContour(seam->VorCONTOUR_FLUSH), seam->setLength(5), seam->setSuppressed(0),
        seam->setEditable(7);
    // 9 is no known groove, so its key is written with an empty value.
    seam->setGrooveType(VorArcWeldFeature::VorGroove(9)), seam->setHasFillet(0);
    seam->addProperty("Color", "red", 1);
    // A general attribute is written twice: as a readable "Mass=12", and hidden with its unit,
    // type and other parts in one encoded value.
    seam->addGeneralAttribute("Mass", "12", "kg", "", MeasureEnumNONE, DataTypeSTRING, 1);
    seam->addGeneralAttributeListValue(0, "13");
    seam->setLabelParameters("A", origin, x, y, 1, 2);
    EXPECT_THAT(keysOf(seam), ElementsAre("subtype=FilletWeldFeature", "editable=true", "Color=red*",
                                          "Mass=12", "GeneralAttribute[0]=1;4;Mass;2;12;6;-1;1;2;kg;0;;*",
                                          "GeneralAttribute[0].ListValue[0]=13", "length=5", "contour=flush",
                                          "hasFillet=false", "grooveType=", "PMITextInPlane=0*"));
    const Jt::PMIAttrGeneric& record = core->pmiDataGenericArray()[0].record();
    // The type is that of the class, ArcWeldFeature; only the subtype key tells that this is a
    // fillet weld.
    EXPECT_EQ(std::tuple(record.typeCode, record.typeName, record.parentCode, record.parentName),
              std::tuple(32770, "ArcWeldFeature", 32768, "Feature"));
    // The axes are stored as points: the origin 1 2 3 plus x gives 2 2 3, and plus y gives 1 3 3.
    EXPECT_THAT(record.frame, ElementsAre(1, 2, 3, 2, 2, 3, 1, 3, 3));
}

TEST_F(FeatureWriting, DatumsAndSpotsKeyForKey) {
    // The shift 10 20 30 sits in the last row here but in the last column in the file, so the
    // matrix is written transposed. m[4] therefore comes second, shortened to six digits.
    const double m[] = {1, 0, 0, 0, 0.123456789, 1, 0, 0, 0, 0, 1, 0, 10, 20, 30, 1};
    auto* datum = newFeature<VorDatumFeature>(F::PinDatum);
    // Borrows pieces of the matrix for the section: its shift as origin, its first row as x axis
    // and its third as z axis.
    datum->setDerived(1), datum->setTransform(m), datum->setControlDirections(1, 0, 1),
        datum->setSectionPlane("S", m + 12, m, m + 8);
    EXPECT_THAT(keysOf(datum),
                ElementsAre("subtype=PinDatumFeature", "transform=1 0.123457 0 10 0 1 0 20 0 0 1 30 0 0 0 1",
                            "controlDirections=true false true", "derived=true", "Section.name=S",
                            "Section.origin=10 20 30", "Section.xAxis=1 0 0", "Section.zAxis=0 0 1"));

    auto* spot = newFeature<VorResistanceWeldFeature>(F::ResistanceWeld);
    // The prism is asked for with 2 sides and written with 3. The weld force keeps all its digits,
    // unlike the numbers of a matrix.
    spot->setWeldForce(0.123456789), spot->setChecked(1),
        spot->setWeldSymbol(Join::VorSYMBOLTYPE_PRISM, 2, 3, 2);
    EXPECT_THAT(keysOf(spot),
                ElementsAre("subtype=ResistanceWeldFeature", "checked=true", "WeldSymbol.type=prism",
                            "WeldSymbol.radius=2", "WeldSymbol.height=3", "WeldSymbol.sides=3",
                            "weldForce=0.123456789"));
    // Without a transform there is nowhere to put the symbol's mesh. That is a mere message, and
    // the symbol's keys are written regardless.
    EXPECT_THAT(takeFaults(), ElementsAre("M Cannot create WeldSymbol as no 'transform' specified|"));
}

TEST_F(FeatureWriting, HolesAndThreadsKeyForKey) {
    auto* hole = newFeature<VorHoleFeature>(F::Hole);
    VorCounterBore* bore;
    VorHoleComponent* component;
    VorHolePosition* position;
    VorThread* thread;
    // Bores and components share one numbering in the order they are added, so the bore is 0 and
    // the component 1. holeElements records the same order, which a reader needs to tell what each
    // index is.
    hole->addCounterBore(bore), bore->setDiameter(12), bore->setLength(5);
    hole->addHoleComponent(component), component->setDiameter(8), component->setLength(20),
        component->setExtent(component->VorFINITE);
    // Replaces the extent from setM8 by a finite one, which cannot be exported without a length.
    component->addThread(thread), setM8(*thread), thread->setExtent(thread->VorFINITE), thread->setLength(15);
    // Its place is never set, so the standard 0 0 0 is written.
    hole->addHolePosition(position), position->setDirection(0, 0, -1);
    hole->setDirection(0, 0, -1), hole->setOrientation(hole->VorNORMAL_TO_PLACEMENT_PLANE);
    EXPECT_THAT(
        keysOf(hole),
        ElementsAreArray({"subtype=HoleFeature", "CounterBore[0].length=5", "CounterBore[0].diameter=12",
                          "HoleComponent[1].extent=finite", "HoleComponent[1].length=20",
                          "HoleComponent[1].diameter=8", "HoleComponent[1].Thread[0].designateDiameter=M8",
                          "HoleComponent[1].Thread[0].type=T", "HoleComponent[1].Thread[0].pitch=1.25",
                          "HoleComponent[1].Thread[0].extent=finite", "HoleComponent[1].Thread[0].length=15",
                          "holeElements=CounterBore,HoleComponent", "HolePosition[0].position=0 0 0",
                          "HolePosition[0].direction=0 0 -1", "direction=0 0 -1",
                          "orientation=normalToPlacementPlane"}));

    auto* threaded = newFeature<VorThreadedFeature>(F::Threaded);
    // A thread that is not left-handed and has one start leaves no keys for either.
    threaded->addThread(thread), setM8(*thread), thread->setLeftHanded(0), thread->setStarts(1);
    // Only the second face has a path, so only face[1] gets a key for one. The third number of the
    // start is left to its standard and written as 0.
    threaded->setInside(0), threaded->setDirection(1, 0, 0), threaded->addFace(4), threaded->addFace(7, "B"),
        threaded->setStart(12, 48);
    // The unknown setting 9 is written as "standard", where a groove type without a word gave an
    // empty value.
    threaded->setSetting(VorThreadedFeature::VorThreadEntrySettingType(9));
    EXPECT_THAT(keysOf(threaded),
                ElementsAreArray({"subtype=ThreadedFeature", "inside=false", "position=0 0 0",
                                  "direction=1 0 0", "setting=standard", "Thread[0].designateDiameter=M8",
                                  "Thread[0].type=T", "Thread[0].pitch=1.25", "Thread[0].extent=toExtent",
                                  "face[1].path=B", "faces=4,7", "start=12 48 0"}));
    EXPECT_THAT(takeFaults(), IsEmpty());
}

TEST_F(FeatureWriting, AThreadThatContradictsItselfIsLeftOut) {
    using Row = const quill::features::Field*;
    const Row I = &VorThreadInternalDiameter, N = &VorThreadNominalDiameter, E = &VorThreadExternalDiameter,
              H = &VorThreadHeight, low = &VorThreadMinorDiameter, high = &VorThreadMajorDiameter,
              tap = &VorThreadTapDrillDiameter, designation = &VorThreadDesignateDiameter;
    const VorString none;
    // Values laid over a sound M8 thread, with the check that must then fail, or null for none. In
    // the first row they agree: 10 - 8 is the height 2, and the minor and major diameters equal
    // the inner and outer ones; a nominal equal to the inner diameter is allowed. In a failing
    // row, minor 6 and major 9 differ by 3 where the height says 2.
    const std::pair<std::vector<std::pair<Row, quill::features::Value>>, const char*> cases[] = {
        {{{I, 8.0}, {N, 8.0}, {E, 10.0}, {H, 2.0}, {low, 8.0}, {high, 10.0}}, nullptr},
        {{{designation, none}, {I, 8.0}, {H, 1.0}}, nullptr},
        {{{designation, none}, {E, 8.0}},
         "Need either designateDiameter or 2 out of innerDiameter/externalDiameter/height "},
        {{{&VorThreadType, none}, {tap, 1.0}},
         "No type set when designateDiameter is set."}, // and no later check
        {{{&VorThreadExtent, 1}}, "No lengthset with VorFinite extent"},
        {{{I, 8.1}, {N, 8.0}}, "innerDiameter is not less than the nominalDiameter"},
        {{{I, 8.1}, {E, 8.0}}, "innerDiameter is not less than the externalDiameter"},
        {{{N, 8.1}, {E, 8.0}}, "nominalDiameter is not less than the externalDiameter"},
        {{{I, 8.0}, {E, 10.0}, {H, 1.0}}, "externalDiameter - innerDiameter is not consistent with height"},
        {{{tap, 1.0}}, "Specification of 'tapDrillDiameter' is not consistent with external feature"},
        {{{I, 8.0}, {E, 10.0}, {H, 2.0}, {low, 7.0}},
         "minorDiameter is not consistent with internalDiameter"},
        {{{E, 10.0}, {H, 2.0}, {low, 7.0}},
         "minorDiameter is not consistent with (externalDiameter - height)"},
        {{{E, 10.0}, {low, 11.0}}, "minorDiameter is not consistent with externalDiameter"},
        {{{low, 9.0}, {high, 9.0}}, "the majorDiameter and minorDiameter values are not consistent"},
        {{{low, 6.0}, {high, 9.0}, {H, 2.0}},
         "the majorDiameter and minorDiameters are not consistent with height"},
        {{{E, 8.0}, {high, 9.0}}, "majorDiameter is not consistent with externalDiameter"},
        {{{I, 6.0}, {H, 2.0}, {high, 9.0}},
         "majorDiameter is not consistent with (internalDiameter + height)"},
        {{{I, 6.0}, {high, 5.0}}, "majorDiameter is not consistent with internalDiameter"},
    };
    for (const auto& [values, check] : cases) {
        auto* threaded = newFeature<VorThreadedFeature>(F::Threaded);
        VorThread* thread;
        // Inside, face and thread are all given, so nothing but the row's values can keep the
        // feature out.
        threaded->setInside(0), threaded->addFace(1), threaded->addThread(thread), setM8(*thread);
        // Writes to the stored values directly, past the checks in the setters.
        for (const auto& [field, value] : values) thread->getImpl()->values.set(*field, value);
        const Messages warnings;
        EXPECT_EQ(keysOf(threaded).empty(), check != nullptr);
        // Exactly one check may be reported, even where a later one would fail too, as with the
        // missing type and the tap drill.
        EXPECT_EQ(failedChecks(), check ? Texts{check} : Texts{});
        // The contradictions also reach the library's own messages, except in the row that starts
        // with the tap drill diameter.
        EXPECT_EQ(warnings.text().find("Invalid feature found. VorThread has") != std::string::npos,
                  check && values[0].first != tap);
    }
}

TEST_F(FeatureWriting, AnIncompleteFeatureIsLeftOutWithAllThatItLacks) {
    // Held here because the same object is written again after each repair.
    const VorEntityPtr<VorThreadedFeature> threaded = newFeature<VorThreadedFeature>(F::Threaded);
    const VorEntityPtr<VorHoleFeature> hole = newFeature<VorHoleFeature>(F::Hole);
    // Writes the feature beside a sound one with the id 9. That 9 alone arrives shows that an
    // incomplete feature is dropped without harm to its neighbour.
    const auto lacks = [&](F* incomplete) {
        write({incomplete, feature(9)});
        EXPECT_THAT(ids(), ElementsAre(9));
        return failedChecks();
    };
    VorThread* thread;
    EXPECT_THAT(lacks(threaded), ElementsAre("no VorThread information"));
    threaded->addThread(thread);
    EXPECT_THAT(lacks(threaded), ElementsAre("inside not set"));
    threaded->setInside(1);
    EXPECT_THAT(lacks(threaded), ElementsAre("no face information"));
    threaded->addFace(1);
    // The thread itself is looked at only once thread, side and faces are there, and then its gaps
    // are reported together.
    EXPECT_THAT(lacks(threaded), ElementsAre("No pitch set.", StartsWith("Need either"), "No extent set"));
    setM8(*thread), thread->setShaftDiameter(1);
    EXPECT_THAT(lacks(threaded), ElementsAre(HasSubstr("'shaftDiameter'")));

    EXPECT_THAT(lacks(hole), ElementsAre("no VorHoleElement information", "no VorHolePosition information"));
    VorHolePosition* position;
    VorCounterSink* sink;
    VorHoleComponent* component;
    // A sink may not be the last element of a hole; it also lacks both a size and an angle.
    hole->addHolePosition(position), hole->addCounterSink(sink), sink->setLength(1);
    EXPECT_THAT(lacks(hole), ElementsAre(StartsWith("last VorHoleElement"), "No face or diameter set.",
                                         "No angle or angle set."));
    // The face stands in for the sink's diameter and angle, and the component now follows it, so
    // the faults below are those of the component alone.
    sink->addFace(1), hole->addHoleComponent(component);
    EXPECT_THAT(lacks(hole), ElementsAre("No face or extent set.", "No face or diameter set."));
    // The face replaces the diameter, but a finite extent still needs a length. The taper angles
    // of component and thread, 0.1 and 0.2, contradict each other.
    component->addFace(2), component->setExtent(component->VorFINITE), component->setTaperAngle(0.1);
    component->addThread(thread), setM8(*thread), thread->setTaperAngle(0.2);
    EXPECT_THAT(lacks(hole),
                ElementsAre("No length set with VorFINITE extent.", StartsWith("taperAngle is not")));
}

TEST_F(FeatureWriting, IdsFollowThePositionsWhereThoseAreFree) {
    // A free id is the feature's position, counting the listed features first, then a group's
    // children, then the group. The list takes 0 to 2, the children 3 and 4, the group 5. The
    // given 7 is kept.
    write({feature(), groupOf({feature(), feature()}), feature(7)});
    EXPECT_THAT(ids(), ElementsAre(0, 7, 3, 4, 5));
    EXPECT_THAT(memberships(), ElementsAre(Pair(5, 3), Pair(5, 4)));

    // The positions 0 and 1 are taken by ids that were set, so the first two features move on to
    // the next free ones, 2 and 3. The children stand at 4 to 6 and the group at 7.
    write({feature(), feature(), feature(0), groupOf({feature(), feature(1), feature(5)})});
    EXPECT_THAT(ids(), ElementsAre(2, 3, 0, 4, 1, 5, 7));
}

TEST_F(FeatureWriting, AssociationsFindTheirFeatureAmongNamesakes) {
    const auto welded = [] {
        F* made = feature(3);
        made->addAssociatedGeometry(1, 49);
        return made;
    };
    // Two features may both keep the id 3 as long as no association has to tell them apart.
    write({feature(3), feature(3)}); // which nothing names
    EXPECT_THAT(ids(), ElementsAre(3, 3));
    EXPECT_THAT(takeFaults(), IsEmpty());
    // An association and a group now refer to features by id. The first keeps 3 and the others
    // fall back to their positions 1, 2 and 4, with a warning for each, so that the group's link
    // means the right one.
    write({feature(3), welded(), feature(3), groupOf({feature(3)})});
    EXPECT_THAT(ids(), ElementsAre(3, 1, 2, 4, 5));
    EXPECT_THAT(memberships(), ElementsAre(Pair(5, 4)));
    EXPECT_THAT(takeFaults(),
                ElementsAre("W Another feature has the id 3 as well. Writing this one with the id 1.|3",
                            HasSubstr("the id 2."), HasSubstr("the id 4.")));

    F* shared = feature();
    // The shared feature is written once, with the id 0, and both groups point to it. Its repeats
    // still use up positions: 4 in the first group, which becomes 5, and 7 in the second, which
    // becomes 8.
    write({shared, groupOf({shared}), groupOf({feature(), shared}), shared});
    EXPECT_THAT(ids(), ElementsAre(0, 5, 6, 8));
    EXPECT_THAT(memberships(), ElementsAre(Pair(5, 0), Pair(8, 6), Pair(8, 0)));
}

TEST_F(FeatureWriting, PolylinesThatDoNotFitTheirVerticesAreReported) {
    // The end of 5 matches the 15 floats, which is enough for the setter. The 9 in the middle lies
    // past the 5 points, so the export drops the lines and reports them.
    const int indices[] = {0, 9, 5};
    const float vertices[15] = {};
    const VorEntityPtr<F> drawn = feature();
    ASSERT_TRUE(drawn->setPolylineData(3, indices, 15, vertices));
    EXPECT_TRUE(recordOf(drawn).polylines.indices.empty());
    EXPECT_THAT(takeFaults(), ElementsAre(HasSubstr("don't fit")));
}

TEST_F(FeatureWriting, ValuesThatAFileHasNoWordForAreReported) {
    const VorEntityPtr<F> seam = feature(-1, F::ArcWeld), rivet = feature();
    static_cast<VorArcWeldFeature&>(*seam).setContour(VorArcWeldFeature::VorContour(99));
    // Given so that the lack of a transform does not add a message of its own.
    static_cast<Join&>(*rivet).setTransform(identity);
    static_cast<Join&>(*rivet).setWeldSymbol(Join::VorSymbolType(77), 1, 2, 3);
    // Two writes with one look at the faults afterwards: the list keeps those of both.
    recordOf(seam), recordOf(rivet);
    EXPECT_THAT(takeFaults(), ElementsAre(HasSubstr("value 99 of 'contour'"), HasSubstr("value 77 of")));
}

TEST_F(FeatureWriting, PropertiesThatAFileHasNoPlaceForAreReported) {
    const VorEntityPtr<F> twice = feature();
    // Also takes the plain key "Mass", so the property of that name below collides with it, as the
    // two colours do with each other. Each such key is reported once.
    twice->addGeneralAttribute("Mass", "1", "kg", "", MeasureEnumMASS, DataTypeREAL, 1);
    for (const char* key : {"colour", "Mass", "colour", "shade"}) twice->addProperty(key, "red");
    recordOf(twice);
    EXPECT_THAT(takeFaults(),
                ElementsAre(HasSubstr("several values under one key. The file keeps the last.|Mass"),
                            HasSubstr("|colour")));
}

TEST_F(FeatureWriting, GroupsNameOnlyChildrenThatWereWritten) {
    F* shared = sampleFeature(F::Hole, 20);
    // The bare hole is incomplete and is not written, so the first group names only the shared
    // one. The list takes 0 to 2, the children 3 and 4, the group 5. The empty group is skipped
    // and uses no number, so the repeated child counts as 6 and the last group gets 7.
    write({groupOf({feature(-1, F::Hole), shared}), groupOf({}), groupOf({shared})});
    EXPECT_THAT(ids(), ElementsAre(20, 5, 7));
    EXPECT_THAT(memberships(), ElementsAre(Pair(5, 20), Pair(7, 20)));
    // The incomplete hole has faults of its own in the list, so this looks for one among several.
    EXPECT_THAT(takeFaults(), Contains("W VorFeatureGroup with only no child features skipping...|"));
}

TEST_F(FeatureWriting, LikePolylinesFormARunAndNeedANewerVersion) {
    // Five indices bound four lines of two points, 8 points or 24 floats. In both widths and
    // colours the first three lines are alike and the fourth differs.
    const int indices[] = {0, 2, 4, 6, 8}, widths[] = {1, 1, 1, 9};
    const float vertices[24] = {}, opaque[] = {1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1, 0, 1, 0, 1};
    const F::PolylineStyle styles[] = {F::SolidStyle, F::SolidStyle, F::DashedStyle, F::DashedStyle};
    const VorEntityPtr<F> drawn = feature();
    const auto written = [&](const int* w, const F::PolylineStyle* s, const float* c) {
        // Clears what earlier writes asked of the file version, so that features() speaks for this
        // one alone.
        quill::versionContent.reset();
        drawn->setPolylineData(5, indices, 24, vertices, w, s, F::RGBA, c);
        const Jt::PMIPolylineData& lines = recordOf(drawn).polylines;
        return std::tuple(lines.groupEnds, lines.flags, lines.colours.size(),
                          quill::versionContent.features());
    };
    EXPECT_THAT(written(nullptr, nullptr, nullptr), FieldsAre(IsEmpty(), 0, 0, 0));
    // A run's end is the number of lines so far plus one: two solid and two dashed lines end at 3
    // and 5.
    EXPECT_THAT(written(nullptr, styles, nullptr), FieldsAre(ElementsAre(3, 5), 1, 0, 0x10000000));
    // Runs of three lines and one end at 4 and 5. Two runs with three numbers each make 6 colour
    // numbers: the alpha is 1 throughout and is left out.
    EXPECT_THAT(written(widths, nullptr, opaque), FieldsAre(ElementsAre(4, 5), 0x110, 6, 0x810000000));
}

TEST_F(FeatureWriting, WeldSymbolsBecomeStrips) {
    // The height is 2 in each symbol below.
    const auto solid = [](Join::VorSymbolType type, double radius, unsigned sides,
                          const double* m = identity) {
        return _buildWeldSymbolPolygonData({type, radius, 2, sides}, m);
    };
    const Jt::PolygonData box = solid(Join::VorSYMBOLTYPE_PRISM, 1, 4);
    // The corners of the base come first and those of the top after them, beginning on the y axis
    // and turning towards negative x.
    EXPECT_THAT(box.vertices,
                Pointwise(FloatNear(1e-6f), std::vector<float>{0, 1, 0, -1, 0, 0, 0, -1, 0, 1, 0, 0,
                                                               0, 1, 2, -1, 0, 2, 0, -1, 2, 1, 0, 2}));
    // The first four indices are the base, the next four the top, and the last ten the wall, which
    // ends on 0 and 4 again to close the ring.
    EXPECT_THAT(box.vertIndices, ElementsAreArray({0, 3, 1, 2, 4, 7, 5, 6, 0, 4, 1, 5, 2, 6, 3, 7, 0, 4}));
    EXPECT_THAT(box.primIndices, ElementsAre(0, 4, 8, 18, 18));
    EXPECT_THAT(box.primTypes, ElementsAre(5, 1));
    // Corners are spaced in whole degrees: 360 / 7 gives 51, and the seventh corner lies at 90 + 6
    // * 51 = 396, which is 36.
    EXPECT_NEAR(solid(Join::VorSYMBOLTYPE_PRISM, 1, 7).vertices[18], 0.809017, 1e-6); // at 36 degrees
    const Jt::PolygonData wedge = solid(Join::VorSYMBOLTYPE_PRISM, 2, 3);
    // Compared exactly and about 1e-6 away from minus the square root of 3, so a more precise way
    // to reach the angle would change it.
    EXPECT_EQ(wedge.vertices[3], -1.7320499420166016f);
    EXPECT_THAT(wedge.primIndices, ElementsAre(0, 6, 12, 12));
    // Too many sides, or a type that is no known symbol, give an empty mesh.
    EXPECT_EQ(solid(Join::VorSYMBOLTYPE_PRISM, 1, 0xffffffff), Jt::PolygonData());
    EXPECT_EQ(solid(Join::VorSymbolType(4), 1, 3), Jt::PolygonData());

    // Standing on (10, 0, 0), along x
    const double m[] = {0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 10, 0, 0, 1};
    // Lowest and highest x, and the radius at the top. The sphere has its centre at the base
    // point, hence 9 to 11; the others rise by their height from 10 to 12. The -1 means that no
    // vertex lies near 12.
    for (const auto& [type, from, to, topRadius] : {std::tuple{Join::VorSYMBOLTYPE_SPHERE, 9, 11, -1},
                                                    {Join::VorSYMBOLTYPE_CYLINDER, 10, 12, 1},
                                                    {Join::VorSYMBOLTYPE_CONE, 10, 12, 0}}) {
        const Jt::PolygonData round = solid(type, 1, 3, m);
        ASSERT_TRUE(round.isSound() && round.hasNormals);
        float least = 99, most = 0, widest = -1;
        for (std::size_t i = 0; i < round.vertices.size(); i += 3) {
            const float* v = &round.vertices[i];
            least = std::min(least, v[0]), most = std::max(most, v[0]);
            // Takes only vertices close to the top at 12 and measures their distance from the x
            // axis: 1 for the cylinder, 0 for the tip of the cone.
            if (v[0] > 11.9) widest = std::max(widest, std::hypot(v[1], v[2]));
        }
        // The tolerance allows for flat facets, whose vertices need not touch the exact extremes.
        EXPECT_THAT((std::array{least, most, widest}),
                    Pointwise(FloatNear(0.1f), std::array{float(from), float(to), float(topRadius)}));
    }
}

} // namespace
