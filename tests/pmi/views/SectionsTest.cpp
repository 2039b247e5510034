/*
 * Exercises sections, section groups and the cutting plane symbols they can take their planes
 * from. A section keeps its plane in CLIP_ properties, and a group numbers them by plane. Setting
 * a derivation copies the symbol's planes into these properties and locks them until the
 * derivation is unset. Many tests compare the properties before and after a refused call, since a
 * refusal must leave the host as it was. The last two tests cover crosshatch patterns, which
 * sections share by name, and component references.
 */
#include "Fixture.h"

#include <cmath>

namespace {

constexpr Point X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1}, minusZ{0, 0, -1}, origin{};

struct Sections : ViewsFixture {
    struct Plane {
        Point xAxis, zAxis;
        int side = 1;
    };
    // Makes a symbol of type PLANE, with no planes if the list is empty. The planes sit at heights
    // 1, 2, 3 and so on, so that expected positions tell which plane went where.
    VorPMICuttingPlaneSymbol& symbolWith(const std::vector<Plane>& planes,
                                         VorUnitHierarchy* owner = nullptr) {
        auto& symbol = create<VorPMICuttingPlaneSymbol>(owner);
        symbol.setCuttingPlaneSymbol(CutterTypePLANE, Visible);
        double height = 0;
        for (const Plane& p : planes)
            EXPECT_TRUE(symbol.addPlane(Point{0, 0, ++height}.data(), p.xAxis.data(), p.zAxis.data(), p.side,
                                        Visible));
        return symbol;
    }
    // Gives the pattern one group with one line, because a pattern without any is refused as not
    // valid.
    static VorEntityPtr<VorCrosshatchPattern> pattern(const char* name) {
        VorEntityPtr<VorCrosshatchPattern> made = VorEntityFactory::createCrosshatchPattern(name);
        VorCrosshatchGroup* group = nullptr;
        VorCrosshatchLineSegment dash{1, 0};
        made->addGroup(group);
        group->addLine(1, &dash, 1);
        return made;
    }
};

TEST_F(Sections, TheLastPlaneBreaksTheRuleOfItsGroup) {
    // All normals but the last must be accepted, and the last refused for the given reason.
    // Opposite normals count as parallel and length doesn't matter, so 1e-8 is still a direction,
    // while NAN is reported as zero magnitude. A box takes three pairs: in Z, Z, X, X, Y, X the
    // sixth should have been parallel to Y. The limits are 2 parallel, 6 box, 2 intersecting and 3
    // corner planes; one more is "not consistent".
    const struct {
        VorPMISectionGroupGeometryType type;
        std::vector<Point> normals;
        const char* why;
    } cases[] = {
        {SectionGroupGeometryPARALLELPLANES, {{0, 0, 0}}, "normal has 0 magnitude"},
        {SectionGroupGeometryPARALLELPLANES, {{NAN, 0, 1}}, "normal has 0 magnitude"},
        {SectionGroupGeometryPARALLELPLANES, {{1e-8, 0, 0}, {0, 0, 2}}, "are not parallel"},
        {SectionGroupGeometryPARALLELPLANES, {Z, minusZ, X}, "not consistent with geometryType"},
        {SectionGroupGeometryBOX, {Z, minusZ, Z}, "not orthogonal to previous set"},
        {SectionGroupGeometryBOX, {Z, Z, X, Y}, "are not parallel"},
        {SectionGroupGeometryBOX, {Z, Z, X, X, Z}, "not orthogonal to previous set"},
        {SectionGroupGeometryBOX, {Z, Z, X, X, X}, "not orthogonal to previous set"},
        {SectionGroupGeometryBOX, {Z, Z, X, X, Y, X}, "are not parallel"},
        {SectionGroupGeometryBOX, {Z, minusZ, X, X, Y, Y, Y}, "not consistent with geometryType"},
        {SectionGroupGeometryINTERSECTINGPLANES, {Z, minusZ}, "are not intersecting"},
        {SectionGroupGeometryINTERSECTINGPLANES, {Z, {0, 1, 1}, X}, "not consistent with geometryType"},
        {SectionGroupGeometryCORNER, {Z, X, X}, "are not intersecting"},
        {SectionGroupGeometryCORNER, {Z, X, Z}, "are not intersecting"},
        {SectionGroupGeometryCORNER, {Z, X, Y, {1, 1, 1}}, "not consistent with geometryType"},
    };
    for (const auto& c : cases) {
        auto& group = create<VorPMISectionGroup>();
        // The geometry type decides which normals are allowed, so no plane can be added before it
        // is set.
        EXPECT_REFUSED(group.addPlane(origin.data(), Z.data(), Visible),
                       "Failed to set geometryType must be set.\n");
        group.setGeometryType(c.type, Visible);
        // Stops one short of the end; a case with a single normal skips the loop.
        for (std::size_t i = 0; i + 1 < c.normals.size(); ++i)
            EXPECT_TRUE(group.addPlane(origin.data(), c.normals[i].data(), Visible)) << c.why;
        // Taken after the accepted planes, so that any trace of the refused one would show.
        const Texts before = contentOf(*group.getImpl());
        EXPECT_REFUSED(group.addPlane(origin.data(), c.normals.back().data(), Visible), c.why);
        EXPECT_EQ(contentOf(*group.getImpl()), before);
    }
}

TEST_F(Sections, AGroupKeepsItsPlanesUntilItsTypeChanges) {
    auto& group = create<VorPMISectionGroup>();
    group.setGeometryType(SectionGroupGeometryCORNER, Hidden);
    for (const Point& normal : {Z, Y}) group.addPlane(X.data(), normal.data(), Visible);
    // Plane 1 has the normal Y, so Y can't be its reference axis; Z, used below, can.
    EXPECT_REFUSED(group.setPlaneReferenceAxis(1, Y.data(), Visible), "must be orthogonal to the normal");
    EXPECT_REFUSED(group.setPlaneReferenceAxis(2, X.data(), Visible), "( ).\nSupplied index out of bounds");
    // The call for the single plane of a plain section is not available on a group, which
    // addresses its planes by index.
    EXPECT_REFUSED(group.setNormal(0, 0, 1, Visible),
                   "VorPMISection::setNormal( )\nUnsupported operation: normal\n");
    EXPECT_REFUSED(group.addPlane(nullptr, X.data(), Visible), "non-NULL");
    // Removing plane 0 moves the plane with normal Y from index 1 to 0. The reference axis stays
    // listed under index 1.
    EXPECT_TRUE(group.setPlaneReferenceAxis(1, Z.data(), Visible) && group.unsetPlane(0));
    // Setting the same type again keeps the planes. The unknown type 7 also returns true, yet the
    // type stays Corner.
    EXPECT_TRUE(group.setGeometryType(SectionGroupGeometryCORNER, Hidden) &&
                group.setGeometryType(VorPMISectionGroupGeometryType(7), Hidden));
    EXPECT_THAT(contentOf(*group.getImpl()),
                ElementsAre("CLIP_GEOMETRY_TYPE=Corner*", "CLIP_HATCH_REF_AXIS[1]=0 0 1",
                            "CLIP_NORMAL[0]=0,1,0", "CLIP_POSITION[0]=1,0,0"));
    // A different type drops normals and positions, because the planes were checked against the
    // rule of the old type.
    group.setGeometryType(SectionGroupGeometryBOX, Hidden);
    EXPECT_THAT(contentOf(*group.getImpl()),
                ElementsAre("CLIP_GEOMETRY_TYPE=Box*", "CLIP_HATCH_REF_AXIS[1]=0 0 1"));
}

TEST_F(Sections, AReferenceAxisNeedsItsNormal) {
    auto& section = create<VorPMISection>();
    EXPECT_REFUSED(section.setReferenceAxis(1, 0, 0, Visible), "().\nNeed to set normal first.\n");
    section.setNormal(0, 0, 1, Visible);
    // With the normal 0,0,1 the dot product is just the z component, so the tolerance for being
    // orthogonal lies between 1e-8 and 2e-8.
    EXPECT_TRUE(section.setReferenceAxis(1, 0, 1e-8, Visible));
    EXPECT_FALSE(section.setReferenceAxis(1, 0, 2e-8, Visible) ||
                 section.setReferenceAxis(NAN, 0, 0, Visible));
}

TEST_F(Sections, ADerivedSectionHasThePlaneOfItsSymbolAndNoOther) {
    auto& symbol = symbolWith({});
    // Side 0 reverses the normal, hence 0,0,-1 below. The symbol has no plane of its own set, so
    // the position and axis are its defaults.
    symbol.setMaterialSide(0, Visible);
    auto& section = create<VorPMISection>();
    ASSERT_TRUE(section.setDerivesFromCuttingPlaneSymbol(&symbol, Hidden));
    EXPECT_THAT(contentOf(*section.getImpl()),
                ElementsAre("CLIP_HATCH_REF_AXIS=1 0 0*", "CLIP_NORMAL=0,0,-1*", "CLIP_POSITION=0,0,0*"));
    // The copied plane is locked while the section derives from the symbol, and so is the
    // derivation itself.
    EXPECT_REFUSED(section.unsetNormal(), "( ).\nUnable to alter plane information for derived section.\n");
    EXPECT_REFUSED(section.setReferenceAxis(0, 1, 0, Visible), "Unable to alter reference axis information");
    EXPECT_REFUSED(section.setDerivesFromCuttingPlaneSymbol(&symbol, Hidden), "already set to derive");

    part->deletePMI(&symbol);
    VorPMICuttingPlaneSymbol* held = nullptr;
    // The section alone now keeps the symbol alive. The count of 1 also shows that the getter adds
    // no reference for its caller.
    EXPECT_TRUE(section.getDerivesFromCuttingPlaneSymbol(held) && held->refCount() == 1);
    EXPECT_TRUE(section.unsetDerivesFromCuttingPlaneSymbol() && section.numProperties() == 0);
    // The failing getter must also reset the pointer, which still held the symbol from the call
    // above.
    EXPECT_FALSE(section.getDerivesFromCuttingPlaneSymbol(held) || held);
}

TEST_F(Sections, ARefusedDerivationLeavesTheHostsPlanes) {
    // Owns one of the symbols below; a symbol must belong to the same part as the section.
    const VorEntityPtr<VorPart> other = VorEntityFactory::createPart("other", 1);
    auto& section = create<VorPMISection>();
    // Gives the section something to lose, as the three planes and the axis do for the group.
    section.setPosition(7, 8, 9, Visible);
    auto& group = create<VorPMISectionGroup>();
    group.setGeometryType(SectionGroupGeometryCORNER, Visible);
    for (const Point& normal : {Z, X, Y}) group.addPlane(origin.data(), normal.data(), Visible);
    group.setPlaneReferenceAxis(0, Y.data(), Visible);
    // A section needs exactly one plane and a group more than one. The plane Z, Z fails because
    // its x axis runs along its normal. The last group case fails because its normals Z and Y are
    // not parallel.
    const struct {
        VorPMISection& section;
        VorPMICuttingPlaneSymbol* symbol;
        const char* why;
    } cases[] = {{section, nullptr, "Invalid null pointer"},
                 {section, &create<VorPMICuttingPlaneSymbol>(), "must set to PLANE type"},
                 {section, &symbolWith({}, other), "not on same owning"},
                 {section, &symbolWith({{X, Z}, {X, Z}}), "expected number for section.\n"},
                 {section, &symbolWith({{Z, Z}}), "Failed to set details of plane to section."},
                 {group, &symbolWith({{X, Z}}), "expected number for section group.\n"},
                 {group, &symbolWith({{X, Z}, {X, Y}}), "Failed to set details of plane to section."}};
    for (const auto& c : cases) {
        const Texts before = contentOf(*c.section.getImpl());
        EXPECT_REFUSED(c.section.setDerivesFromCuttingPlaneSymbol(c.symbol, Hidden), c.why);
        EXPECT_EQ(contentOf(*c.section.getImpl()), before) << c.why;
    }

    // The derivation replaces the corner's three planes, its axis and even its type. Side 0 of the
    // second plane turns its normal to 0,0,-1, and the positions are the heights from symbolWith.
    ASSERT_TRUE(group.setDerivesFromCuttingPlaneSymbol(&symbolWith({{X, Z}, {Y, Z, 0}}), Visible));
    EXPECT_THAT(contentOf(*group.getImpl()),
                ElementsAre("CLIP_GEOMETRY_TYPE=ParallelPlanes", "CLIP_HATCH_REF_AXIS[0]=1 0 0",
                            "CLIP_HATCH_REF_AXIS[1]=0 1 0", "CLIP_NORMAL[0]=0,0,1", "CLIP_NORMAL[1]=0,0,-1",
                            "CLIP_POSITION[0]=0,0,1", "CLIP_POSITION[1]=0,0,2"));
    EXPECT_FALSE(group.unsetPlane(0) || group.unsetGeometryType() || group.unsetPlaneReferenceAxis(0));
    // Unsetting removes the derived planes and doesn't bring back those the group had before.
    EXPECT_TRUE(group.unsetDerivesFromCuttingPlaneSymbol() && group.numProperties() == 0);
}

TEST_F(Sections, ASymbolHasOnePlaneOrAList) {
    auto& symbol = create<VorPMICuttingPlaneSymbol>();
    // Adds the same plane on each call; duplicates are accepted, so the limit of six can be
    // reached this way.
    const auto add = [&] { return symbol.addPlane(origin.data(), X.data(), Z.data(), 0, Visible); };
    EXPECT_REFUSED(add(), "Please set the type of the Cutting Plane Symbol first");
    symbol.setCuttingPlaneSymbol(CutterTypePLANE, Visible);
    EXPECT_REFUSED(symbol.setCuttingPlaneSymbol(CutterTypePLANE, Visible), "Type has already been set");
    EXPECT_REFUSED(symbol.setCurveRef(1, 48, "", Visible), "( ).\nCutter is not a Closed or Open");
    // One value set through the calls for a single plane is enough to block the list, until it is
    // unset.
    symbol.setPlaneXAxis(0, 1, 0, Visible);
    EXPECT_REFUSED(add(), "set already with singular plane API");
    symbol.unsetPlaneXAxis();
    for (int i = 0; i < 6; ++i) EXPECT_TRUE(add());
    EXPECT_REFUSED(add(), "Number of planes is already 6");
    // Starts at 5 so that the 0 written by getPlane can be told from an untouched variable.
    int side = 5;
    Point p, q, r;
    // Once the list is in use, the calls for a single plane are refused, for reading as well as
    // for setting.
    EXPECT_REFUSED(symbol.getPlaneOrigin(p[0], p[1], p[2]),
                   "Failed to get the plane origin.\nCutting plane symbol has multiple");
    EXPECT_REFUSED(symbol.setMaterialSide(1, Visible),
                   "Failed to set material side.\nCutting plane symbol has multiple");
    // Five of the six planes remain, so 4 is the last valid index and 5 is out of bounds.
    EXPECT_TRUE(symbol.unsetPlane(0) && symbol.getPlane(4, p.data(), q.data(), r.data(), side));
    EXPECT_TRUE(p == origin && q == X && r == Z && side == 0);
    EXPECT_REFUSED(symbol.getPlane(5, p.data(), q.data(), r.data(), side),
                   "Supplied index is out of bounds.");
    // Unsetting the type takes the planes with it; below it does the same for the curve and the
    // aft distance.
    EXPECT_TRUE(symbol.unsetCuttingPlaneSymbol() && symbol.numProperties() == 0);

    symbol.setCuttingPlaneSymbol(CutterTypeCLOSED, Visible);
    EXPECT_REFUSED(symbol.getMaterialSide(side), "Failed to get material side\n");
    EXPECT_TRUE(symbol.setCurveRef(4, 48, "a path", Visible) &&
                symbol.setClosedCutterAftDistance(2, Visible));
    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(symbol.getCurveRef(id, type, path) && id == 4 && type == 48 && path == "a path");
    EXPECT_TRUE(symbol.unsetCuttingPlaneSymbol() && symbol.numProperties() == 0);
    // Unsetting a type that is not set gives no message.
    EXPECT_EQ(refusal([&] { return symbol.unsetCuttingPlaneSymbol(); }), "");
}

TEST_F(Sections, PatternsLieOnTheNode) {
    auto &section = create<VorPMISection>(), &second = create<VorPMISection>();
    const auto steel = pattern("steel"), glass = pattern("glass");
    const VorEntityPtr<VorCrosshatchPattern> blank = VorEntityFactory::createCrosshatchPattern("blank");
    VorSectionCrosshatchMethod method{};
    VorCrosshatchPattern* found = nullptr;
    EXPECT_REFUSED(section.getCrosshatchMethod(method, found), "Unable to get method.\n");
    // The blank pattern has no group, hence no line to draw.
    EXPECT_REFUSED(section.setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, blank, Visible),
                   "pattern is not valid");
    EXPECT_REFUSED(section.setCrosshatchDefaultMaterialPattern(glass, Visible),
                   "not set to crosshatch by material");
    // Two patterns are in play here: steel is the pattern of the method, glass the default for
    // materials. The second is accepted only while the method is by material.
    EXPECT_TRUE(section.setCrosshatchMethod(SectionCrosshatchMethodBYMATERIAL, steel, Visible) &&
                section.setCrosshatchDefaultMaterialPattern(glass, Visible));
    // This is another object with the name of a pattern already in use. The properties store just
    // the name, so two patterns under one name could not be told apart.
    EXPECT_REFUSED(second.setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, pattern("steel"), Visible),
                   "conflicts");
    EXPECT_EQ(second.numProperties(), 0);
    // The very same object may be shared between sections.
    EXPECT_TRUE(second.setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, steel, Visible));
    EXPECT_THAT(contentOf(*second.getImpl()),
                ElementsAre("CLIP_HATCH_PATTERN=steel", "CLIP_HATCH_TYPE=GLOBAL"));
    EXPECT_TRUE(section.getCrosshatchMethod(method, found) && method == SectionCrosshatchMethodBYMATERIAL &&
                found == steel);
    EXPECT_TRUE(section.getCrosshatchDefaultMaterialPattern(found) && found == glass);
    EXPECT_REFUSED(second.getCrosshatchDefaultMaterialPattern(found), "not set to crosshatch by material");
}

TEST_F(Sections, TheFirstComponentTellsWhetherAllAreCutOrSpared) {
    auto& section = create<VorPMISection>();
    // The reason number carries the state for the whole list: 79 reads back as INCLUSIVE below.
    int reason = 79; // as an import leaves it
    section.getImpl()->addReference(3, 55, {}, reason);
    EXPECT_TRUE(section.addComponentReference(4, {}));
    // The new reference takes over 79 from the first one.
    EXPECT_THAT(referencesOf(*section.getImpl(), 2), ElementsAre("3/55/79", "4/55/79"));
    // The state can't be unset while references depend on it; they have to be removed first.
    EXPECT_REFUSED(section.unsetComponentReferenceState(),
                   "when" + std::string(34, ' ') + "a ComponentReference already exits");

    const VorEntityPtr<VorPMISection> copy = new VorPMISection(section);
    VorPMISectionComponentState state{};
    EXPECT_TRUE(copy->getComponentReferenceState(state) && state == SectionComponentStateINCLUSIVE);
    // Removal runs from the last index down, so index 0 is still valid for the second call. With
    // the state gone, a new reference gets 78 instead of 79.
    EXPECT_TRUE(section.unsetComponentReference(1) && section.unsetComponentReference(0) &&
                section.unsetComponentReferenceState() && section.addComponentReference(5, {}));
    EXPECT_THAT(referencesOf(*section.getImpl(), 2), ElementsAre("5/55/78"));
}

} // namespace
