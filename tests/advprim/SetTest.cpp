/*
 * Exercises a primitive set from three sides: the public calls that take definitions in and hand
 * them back by handle, the Jt shape that a file supplies or receives, and the XML journal of host
 * calls. Most tests share one fixture whose members serve as output slots, so a result has to be
 * read before the next call overwrites it. The recurring pattern is a round trip: add a
 * definition, fetch it by its handle, then compare its text or add it again. Refusals are checked
 * by return value, by cleared outputs and by the message text.
 */
#include <quill/JtBrep/primitives/NullPrimitive.h>
#include <quill/advprim/_VorAdvPrimSet.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <Folder.h>
#include <JtBrep/Primitives.h>
#include <Library.h>
#include <Xml.h>
#include <roads/content/AdvPrims.h>

#include <gmock/gmock.h>

#include <random>

using namespace content::advPrims;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

using Handles = std::vector<VorAdvPrimHandle>;
// Stands for two things in these tests: the entry that follows the last handle of an array, and a
// face without a material in a palette map.
constexpr VorAdvPrimHandle none = 0xFFFFFFFF;

class Set : public LibraryTest {
  protected:
    VorEntityPtr<VorAdvPrimSet> set = F::createAdvPrimSet();
    // The 9 is a marker. A first successful add writes 0 here, and so does a refused null
    // definition, so a test can tell that the call really set it.
    VorAdvPrimHandle handle = 9, *handles = nullptr;
    int count = 0;

    // Adds all definitions in a single call, which the all-or-nothing test depends on. After a
    // success the array is released here, so handles must not be read until another call fills it.
    // After a failure handles is left as the call set it, and a test can check that it is null.
    int addAll(const std::vector<VorEntityPtr<VorAdvPrimDef>>& defs) {
        const VorEntityPtr<VorEntityList> list = F::createEntityList();
        for (VorAdvPrimDef* def : defs) list->append(def);
        const int added = set->addPrimitives(list, handles);
        if (added) F::deleteMemory(handles);
        return added;
    }
    int size() const { return set->numPrimitives(VorEntity::VorADVPRIMDEF); }
    /// As the import makes one
    _VorAdvPrimSet& adopt(const Jt::SharedPtr<Jt::AecShape>& shape) {
        // The set pointer takes hold of the new object before the imports run. The returned
        // reference is good only until set is given another object.
        auto* made = new _VorAdvPrimSet(shape);
        set = made;
        made->_importPrimitives();
        made->_importAttributes(nullptr);
        return *made;
    }
};

TEST_F(Set, givesBackEachDefinitionAsItWasWhenItWasAdded) {
    const auto defs = everyKind();
    ASSERT_TRUE(addAll(defs));
    // The set was empty before, so the handle of a definition equals its position in the list.
    for (VorAdvPrimHandle i = 0; i < defs.size(); ++i) {
        const std::string before = text(*defs[i]);
        // Changing the original after the add would show up in the text below if the set kept the
        // caller's object instead of its values.
        defs[i]->setOrigin(xAxis);
        VorEntityPtr<VorAdvPrimDef> back;
        ASSERT_TRUE(set->getPrimitive(i, back));
        EXPECT_EQ(text(*back), before);
        // One reference from defs and one from back make 2. A higher sum would mean that the set
        // still holds on to one of the objects.
        EXPECT_EQ(defs[i]->refCount() + back->refCount(), 2);
        EXPECT_EQ(set->numPrimitives(back->typeID()), 1);
    }
    const Messages warnings;
    // Starts out filled, so that the failing call can be seen to clear it.
    VorEntityPtr<VorAdvPrimDef> back = defs[0];
    EXPECT_FALSE(set->getPrimitive(14, back) || back);
    EXPECT_THAT(warnings.text(), EndsWith("Unable to get primitive for PrimHdl (14).  Skipping...\n"));
}

// Arcs are stored by direction and radius, so their ends move a little each time.
TEST_F(Set, givesBackChainsOfArcsOfAnySizeAnywhere) {
    // The fixed seed makes a failure repeatable, and the i printed by the last assertion tells
    // which round it was.
    std::mt19937 random(1);
    const auto any = [&] { return std::uniform_real_distribution<double>(-1, 1)(random); };
    for (int i = 0; i < 2000; ++i) {
        // Size and distance vary independently between 0.0001 and 10000. An arc of size 0.0001 may
        // thus lie 10000 away from the origin, where rounding is large compared with the arc.
        const double size = std::pow(10, 4 * any()), away = std::pow(10, 4 * any());
        const Point first{away * any(), away * any()};
        Point start, reached = first;
        const VorEntityPtr<VorAdvPrimLoop> loop = F::createAdvPrimLoop();
        for (int k = 0; k < 4; ++k) {
            // Each arc starts at the end that the library worked out for the one before, not at an
            // end computed here. The call to getEndPoints then moves reached on to the end of the
            // new arc.
            VorAdvPrimCurve* curve =
                arc({reached[0] + size * any(), reached[1] + size * any()}, reached, 6 * any());
            ASSERT_TRUE(loop->addChild(curve) && curve->getEndPoints(start.data(), reached.data()));
        }
        VorAdvPrimAreaDef* area = F::createAdvPrimArea(origin, xAxis, zAxis);
        // Closes the loop from the last computed end back to the very first point.
        ASSERT_TRUE(loop->addChild(line(reached, first)) && area->addChild(loop));
        VorEntityPtr<VorAdvPrimDef> def = area;
        // What comes back is put in again, three times over, so small shifts of the ends may add
        // up but must not open the loop.
        for (int time = 0; time < 3; ++time)
            ASSERT_TRUE(set->addPrimitive(def, handle) && set->getPrimitive(handle, def)) << i;
    }
}

TEST_F(Set, disposesOfADefinitionThatNobodyHolds) {
    // Remembers the newest entity before any definition is made. If it is the newest again
    // afterwards, both definitions below are gone, the accepted one and the refused one. This has
    // to be checked before getPrimitive creates another entity.
    const VorEntity* const last = VorEntity::tailAllocation();
    EXPECT_TRUE(set->addPrimitive(F::createAdvPrimCylinder(origin, xAxis, zAxis, 1, 2, 7), handle));
    EXPECT_EQ(handle, 0u);
    // An area without a loop is refused, yet the set still has to dispose of it, since no pointer
    // here holds it.
    EXPECT_FALSE(set->addPrimitive(F::createAdvPrimArea(origin, xAxis, zAxis), handle));
    EXPECT_EQ(VorEntity::tailAllocation(), last);
    VorEntityPtr<VorAdvPrimDef> back;
    set->getPrimitive(0, back);
    EXPECT_THAT(text(*back), EndsWith(": 1 2 / 1"));
}

TEST_F(Set, takesNoneOfAListWhenOneOfThemDescribesNothing) {
    // The loop gets its extra curve after it has joined the area. Both calls to addChild accept
    // that, which leaves the refusal to the set.
    const auto area = [](VorAdvPrimLoop* loop, VorAdvPrimCurve* later) {
        VorAdvPrimAreaDef* def = F::createAdvPrimArea(origin, xAxis, zAxis);
        EXPECT_TRUE(def->addChild(loop) && loop->addChild(later));
        return def;
    };
    VorAdvPrimExtrudedProfileDef* closed = F::createAdvPrimExtrudedProfile(origin, xAxis, zAxis, zAxis);
    const auto profile = chain(F::createAdvPrimProfile(), {line({1, 0}, {-1, 0})});
    // The profile is completed after the definition has taken it. A half turn about (0, 0) from
    // (-1, 0) ends at (1, 0), where the line began, so the arc closes the profile.
    EXPECT_TRUE(closed->setProfile(profile) && profile->addChild(arc({0, 0}, {-1, 0}, pi)));
    const VorEntityPtr<VorAdvPrimDef> bad[] = {F::createAdvPrimSphere(origin, xAxis, zAxis, 1, 0, 3.14, 1),
                                               F::createAdvPrimCone(origin, xAxis, zAxis, 1, pi / 2, 1, 1),
                                               F::createAdvPrimExtrudedProfile(origin, xAxis, zAxis, zAxis),
                                               area(square(0, 1), line({0, 0}, {5, 5})),
                                               area(square(0, 1), F::createAdvPrimNURBSCurve(2, 3)),
                                               closed};
    for (const auto& def : bad) {
        const Messages warnings;
        // The disk in front is valid, so the list fails only at its second entry. The handles must
        // stay null even though one entry could have been added.
        EXPECT_FALSE(addAll({F::createAdvPrimDisk(origin, xAxis, zAxis, 1), def}) || handles);
        EXPECT_EQ(warnings.text(),
                  "WARNING: VorAdvPrimSet::addPrimitives()\nUnable to process primitive.  Aborted...\n"
                  "WARNING: VorAdvPrimSet::addPrimitives()\nUnable to add primitives.  Skipping...\n");
    }
    const VorEntityPtr<VorEntityList> list = F::createEntityList();
    // An empty list and a null list are both refused.
    EXPECT_FALSE(set->addPrimitives(list, handles) || set->addPrimitives(nullptr, handles));
    // A curve is an entity but not a definition, so a list that holds only a curve yields nothing.
    list->append(line({0, 0}, {1, 1}));
    EXPECT_FALSE(set->addPrimitives(list, handles) || set->addPrimitive(nullptr, handle) || handle);
    // Zero also proves that none of the valid disks stayed behind from the refused lists.
    EXPECT_EQ(size(), 0);
}

TEST_F(Set, findsHandlesByClass) {
    const Messages warnings;
    EXPECT_FALSE(set->getPrimHandles(count, handles) || handles);
    const auto defs = everyKind();
    // The same definition given twice becomes two primitives, with handles 0 and 2.
    addAll({defs[0], defs[1], defs[0]});
    ASSERT_TRUE(set->getPrimHandles(count, handles, VorEntity::VorADVPRIMBOXDEF));
    EXPECT_EQ(count, 2);
    // Reads one entry more than count to see the end mark behind the two handles.
    EXPECT_EQ(taken(handles, 3), (Handles{0, 2, none}));
    ASSERT_TRUE(set->getPrimHandles(count, handles));
    EXPECT_EQ(taken(handles, count), (Handles{0, 1, 2}));
    // An unsuitable class gives -1, which sets it apart from a suitable class with 0 primitives.
    EXPECT_EQ(set->numPrimitives(VorEntity::VorADVPRIMAREABASEDEF), -1);
    EXPECT_THAT(warnings.text(), EndsWith("Unexpected input type: VorAdvPrimAreaBaseDef\n"));
    // This type has no name to print, so the warning shows its number.
    EXPECT_EQ(set->numPrimitives(VorEntity::TypeID(116)), -1);
    EXPECT_THAT(warnings.text(), EndsWith("Unexpected input type: 116\n"));
}

TEST_F(Set, knowsWhichPrimitivesEachMaterialWasGivenTo) {
    addAll(everyKind());
    // Equal in value but two objects, and the set counts them as two attributes.
    const auto red = paint("red", 1), twin = paint("red", 1);
    const VorEntityPtr<VorTransform> transform = F::createTransform();
    const Messages warnings, errors(VorInfo::VorERROR);
    EXPECT_TRUE(set->addAttrib(5, red) && set->addAttrib(2, red) && set->addAttrib(9, red) &&
                set->addAttrib(2, twin));
    // Refused in turn: a pair that exists already, a handle that does not, an attribute of the
    // wrong kind, and null. Only the unknown handle is reported as an error; the messages for the
    // repeated pair and the wrong kind are warnings.
    EXPECT_FALSE(set->addAttrib(5, red) || set->addAttrib(14, red) || set->addAttrib(0, transform) ||
                 set->addAttrib(0, nullptr));
    EXPECT_THAT(warnings.text(), HasSubstr("prim handle = 5 already exists for attrib!\nNothing to do.\n"));
    EXPECT_THAT(warnings.text(), HasSubstr("Unsupported attribute type (VorTransform).  Skipping...\n"));
    EXPECT_THAT(errors.text(), EndsWith("prim handle = 14 not found!\nAdd failed.\n"));
    EXPECT_EQ(set->numAttribs(), 2);
    ASSERT_TRUE(set->getAttribPrims(0, count, handles));
    // The handles come in ascending order, although they were given as 5, 2, 9.
    EXPECT_EQ(taken(handles, count), (Handles{2, 5, 9}));
    VorEntityPtr<VorAttrib> found;
    EXPECT_TRUE(set->getAttrib(1, found) && found == twin);
    // The calls before left found, count and handles filled, so this shows that an index out of
    // range clears them.
    EXPECT_FALSE(set->getAttrib(-1, found) || found || set->getAttribPrims(2, count, handles) || count ||
                 handles);
    EXPECT_THAT(
        warnings.text(),
        EndsWith("VorAdvPrimSet::getAttribPrims()\nSpecified index = << 2 out of range.  Skipping...\n"));
}

TEST_F(Set, givesAFileOnePaletteEntryForEachFace) {
    const auto defs = everyKind();
    addAll({defs[3], defs[7], defs[4]});
    // Palette indices follow the order in which materials are added, not the handles: "first"
    // becomes 0 though it belongs to the last primitive.
    set->addAttrib(2, paint("first", 0));
    set->addAttrib(0, paint("second", 1));
    const auto shape = quill::impl(*set).buildPrimSetPalette(nullptr);
    // Two materials and then the map. The map has one entry per face: three faces of handle 0 with
    // index 1, one face of handle 1 without a material, and two faces of handle 2 with index 0.
    ASSERT_EQ(shape->numAttributes(), 3);
    EXPECT_EQ(shape->attribute(1)->paletteIndex(), 1u);
    EXPECT_EQ(Jt::as<Jt::PaletteMap>(shape->attribute(2))->paletteMap(),
              (JtVec<std::uint32_t>{1, 1, 1, none, 0, 0}));
}

TEST_F(Set, makesTheBestOfAnOddShape) {
    // Closed within the rounding of its whole box, but not within that of its first two curves
    const auto wide =
        prims::areaOf({{Jt::makeUVLine({0, 0}, {1, 0}), Jt::makeUVLine({1, 1e-12}, {1, 1}),
                        Jt::makeUVLine({1, 1}, {1e6, 1e6}), Jt::makeUVLine({1e6, 1e6}, {0, 0})}});
    const auto shape = Jt::make<Jt::AecShape>();
    shape->addPrimitives({Jt::make<Jt::NullPrimitive<double>>(2),
                          Jt::make<Jt::CylinderPrimitive<double>>(Jt::PrimFrame(), 1, -1, true),
                          Jt::make<Jt::AreaPrimitive<double>>(wide, Jt::PrimFrame())});
    const auto material = Jt::make<Jt::Material>();
    const auto shortMap = Jt::make<Jt::PaletteMap>();
    material->setPaletteIndex(7);
    // Index 7 is that of the only material, while 8 belongs to none. Of the three primitives, just
    // handle 1 is reported for the material below.
    shortMap->setPaletteMap({8, 7, 7});
    shape->appendAttribute(material);
    shape->appendAttribute(shortMap);
    adopt(shape);

    const Messages errors(VorInfo::VorERROR);
    VorEntityPtr<VorAdvPrimDef> def;
    EXPECT_FALSE(set->getPrimitive(1, def) || set->getPrimitive(2, def) || def);
    // Primitive 0 can be read and added again, which is why two null definitions are counted
    // below.
    ASSERT_TRUE(set->getPrimitive(0, def) && set->addPrimitive(def, handle));
    EXPECT_THAT(text(*def), EndsWith(": / 2"));
    EXPECT_EQ(set->numPrimitives(VorEntity::VorADVPRIMNULLDEF), 2);
    ASSERT_TRUE(set->numAttribs() == 1 && set->getAttribPrims(0, count, handles));
    EXPECT_EQ(taken(handles, count), Handles{1});
}

TEST(AdvPrimJournal, hasTheHostsCallsAndNoOthers) {
    const std::string journal = journalOf([] {
        VorAdvPrimSet* set = F::createAdvPrimSet();
        VorAdvPrimRingDef* ring = F::createAdvPrimRing(origin, xAxis, zAxis, 2, 1);
        ring->setOuterRadius(5, 4);
        // Three groups of three coordinates, then the two radii at 9 and 10.
        double v[11];
        ring->getInternals(v, v + 3, v + 6, v[9], v[10]);
        VorAdvPrimHandle handle = 0, *handles = nullptr;
        int count = 0;
        set->addPrimitive(ring, handle);
        set->getPrimHandles(count, handles);
        F::deleteMemory(handles);
        set->ref();
        set->unref();
    });
    EXPECT_TRUE(isXml(journal));
    std::string calls;
    for (std::size_t at = 0; (at = journal.find("<Function ", at)) != std::string::npos;) {
        // The 7 is the length of the searched text, so at lands on the first letter of the name.
        // The next search goes on from there and cannot find the same element again.
        at = journal.find(" name=\"", at) + 7;
        calls += journal.substr(at, journal.find('"', at) - at) + " ";
    }
    // The lambda calls neither init nor fini, yet they frame the journal. Calls that the library
    // makes within itself must not appear between them.
    EXPECT_EQ(
        calls,
        "init createAdvPrimSet createAdvPrimRing setOuterRadius getInternals addPrimitive getPrimHandles "
        "deleteMemory ref unref fini ");
    // Values without a closing quote match by their beginning only, which leaves open further
    // coordinates or decimals. The handles are matched in full.
    for (const char* parameter : {R"(use="input" name="origin" type="const double*" value="1)",
                                  R"(use="input" name="innerRadius" type="double" value="4)",
                                  R"(use="output" name="outerRadius" type="double" value="5)",
                                  R"(use="output" name="PrimHdl" type="VorAdvPrimHandle" value="0")",
                                  R"(use="output" name="PrimHdls" type="VorAdvPrimHandle*" value="0")"})
        EXPECT_THAT(journal, HasSubstr(parameter));
}

using ArcsInASet = LibraryTest;

// A host works out the ends of its arcs itself, and a gap may use up nearly all of the tolerance.
TEST_F(ArcsInASet, comeBackWheneverTheyWereTaken) {
    const Messages errors(VorInfo::VorERROR), warnings;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> any(-3, 3);
    int taken = 0, lost = 0, refused = 0;
    for (int i = 0; i < 3000; ++i) {
        const Point centre{any(random), any(random)}, start{any(random), any(random)};
        const VorEntityPtr<VorAdvPrimCurve> bow = arc(centre, start, 2 * any(random));
        Point first, end;
        bow->getEndPoints(first.data(), end.data());
        // Shifts the end by at most 9e-15, so the line starts slightly off the arc and some of the
        // loops are refused.
        end[0] += 3e-15 * any(random);
        VorEntityPtr<VorAdvPrimDef> def = F::createAdvPrimArea(origin, xAxis, zAxis);
        static_cast<VorAdvPrimAreaDef&>(*def).addChild(
            chain(F::createAdvPrimLoop(), {bow, line(end, start)}));
        const VorEntityPtr<VorAdvPrimSet> set = F::createAdvPrimSet();
        VorAdvPrimHandle handle = 0;
        // A refusal at this point is allowed. Only a loop that was taken once has to come back and
        // be taken again.
        if (!set->addPrimitive(def, handle)) continue;
        ++taken;
        if (!set->getPrimitive(handle, def))
            ++lost;
        else
            refused += !set->addPrimitive(def, handle);
    }
    // Without enough accepted loops, the two zeros below would prove nothing.
    EXPECT_GT(taken, 1000);
    EXPECT_EQ(lost, 0);
    EXPECT_EQ(refused, 0);
}

TEST_F(ArcsInASet, areRefusedWhenTheyAreNoNumbers) {
    const Messages warnings;
    const VorEntityPtr<VorAdvPrimSet> set = F::createAdvPrimSet();
    // One arc has a sweep that is not a number, the other an infinite centre.
    for (VorAdvPrimCircle* bow : {arc({0, 0}, {1, 0}, std::nan("")), arc({HUGE_VAL, 0}, {1, 0}, 1)}) {
        VorAdvPrimExtrudedProfileDef* def = F::createAdvPrimExtrudedProfile(origin, xAxis, zAxis, zAxis);
        VorAdvPrimProfile* profile = F::createAdvPrimProfile();
        ASSERT_TRUE(def->setProfile(profile));
        profile->addChild(bow);
        VorAdvPrimHandle handle = 0;
        EXPECT_FALSE(set->addPrimitive(def, handle));
    }
}

} // namespace
