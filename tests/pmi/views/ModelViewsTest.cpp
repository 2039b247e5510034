/*
 * Exercises model views and the entities around them: camera and display settings, membership in
 * views, groups and sets, validation data, general attributes, folder properties and the journal.
 * Values go in through the public setters, or as raw properties or fields where a test needs
 * content the setters would not produce, and are read back through getters or the stored table.
 * Several checks reuse one output variable across calls, so they also show whether a failed call
 * resets it or leaves it alone.
 */
#include "Fixture.h"

#include <quill/core/text/VorStringImpl.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

#include <Folder.h>
#include <Xml.h>

#include <climits>
#include <set>
#include <string>

namespace {

using ModelViews = ViewsFixture;
using View = VorPMIModelView;

TEST_F(ModelViews, TheCameraIsKeptInSinglePrecision) {
    auto& view = create<View>();
    Point p;
    double angle = 0;
    int flag = 0;
    EXPECT_TRUE(view.setEyeDirection(1, 2, 3, 0.1) && view.getEyeDirection(p[0], p[1], p[2], angle));
    // The values 1, 2 and 3 are exact in a float, but 0.1 is not: it comes back as 0.1f widened to
    // double, which differs from 0.1.
    EXPECT_TRUE(p == (Point{1, 2, 3}) && angle == 0.1f);
    // After the unset the getter still succeeds and returns zeros instead of 4, 5, 6.
    EXPECT_TRUE(view.setViewAngle(4, 5, 6) && view.unsetViewAngle() && view.getViewAngle(p[0], p[1], p[2]) &&
                p == Point{});
    // A flag that was not set reads as 0, and 7 is kept as it is rather than reduced to 1.
    EXPECT_TRUE(view.setBActive(7) && view.getBClip(flag) && flag == 0 && view.getBActive(flag) && flag == 7);
    // The largest float is about 3.4e38, so 1e39 cannot be stored. The refusal must leave the
    // position at zero, including the coordinates that would fit.
    EXPECT_REFUSED(view.setEyePosition(0, 0, 1e39), "Failed to set eyePosition\n");
    EXPECT_TRUE(view.getEyePosition(p[0], p[1], p[2]) && p == Point{});
    const VorEntityPtr<View> copy = new View(view);
    EXPECT_REFUSED(copy->setTargetPoint(1, 2, 3),
                   "VorPMIModelView::setTargetPoint( )\nFailed to set target point\n");
}

TEST_F(ModelViews, LooksAreWordsInTheTable) {
    auto& view = create<View>();
    // The stored words differ from the arguments: 255 becomes four hex digits, the colour gives
    // way to bodyColour because the flag is 1, the cast values 7 and 5 become invisible and
    // Perspective, and -3 counts as true. The shading style below is refused instead of being
    // mapped.
    EXPECT_TRUE(view.setViewBehavior(255, Visible) && view.setEdgeColour("ignored", 1, Visible) &&
                view.setHiddenStyle(VorPMIHiddenStyle(7), Visible) &&
                view.setCameraType(VorPMICameraType(5), Visible) && view.setExploded(-3, Visible) &&
                view.setStyle(ModelViewStyleHIDDENMARKED, Visible));
    EXPECT_REFUSED(view.setShadingStyle(VorPMIShadingStyle(2), Visible), "( ).\nInvalid enum style.\n");
    EXPECT_THAT(contentOf(*view.getImpl()),
                ElementsAre("ModelViewBehavior=00ff", "ModelViewCameraType=Perspective",
                            "edgeColour=bodyColour", "exploded=true", "hiddenStyle=invisible",
                            "modelViewStyle=HiddenMarked"));
    VorString colour, corners[4];
    int fromBody = 0;
    unsigned short behaviors = 0;
    EXPECT_TRUE(view.getEdgeColour(colour, fromBody) && fromBody && colour.isEmpty());
    EXPECT_TRUE(view.getViewBehavior(behaviors) && behaviors == 255);
    // Raw properties put texts into the table that the getters then have to interpret.
    view.addAttrProperty("ModelViewBehavior", "no number", 0);
    view.addAttrProperty("hiddenStyle", "Dashed", 0);
    view.addAttrProperty("topLeftBackgroundColour", "red", 0);
    VorPMIHiddenStyle style{};
    // Text that is not a number still reads successfully, with all sixteen bits set, whereas an
    // unknown hiddenStyle word is an error.
    EXPECT_TRUE(view.getViewBehavior(behaviors) && behaviors == 65535);
    EXPECT_REFUSED(view.getHiddenStyle(style), "Unexpected value for hiddenStyle.");
    EXPECT_REFUSED(view.getBackgroundColour(corners[0], corners[1], corners[2], corners[3]),
                   "Failed to get topRightBackgroundColour\n");
    // The top left colour was found before the top right one failed, and it stays in the third
    // output.
    EXPECT_TRUE(style == HiddenStyleUNSET && corners[2] == "red");
}

TEST_F(ModelViews, ViewsGoIntoSetsAndAllElseIntoViewsAndGroups) {
    auto& view = create<View>();
    auto& group = create<VorPMIDesignGroup>();
    auto& set = create<VorPMIViewSet>();
    const VorPMIEntity& note = create<VorPMINote>();
    EXPECT_REFUSED(view.addMember(1, view.getCadType()), "from a ModelView to another ModelView");
    EXPECT_REFUSED(group.addEntity(1, view.getCadType()), "referenced by VorPMIViewsets");
    EXPECT_REFUSED(set.addModelView(note.getId(), note.getCadType()), "Only ModelViews can be referenced");
    EXPECT_TRUE(view.addMember(7, 49) && view.addMember(note.getId(), note.getCadType()) &&
                set.addModelView(view.getId(), view.getCadType()));
    int id = 0, type = 0, reason = 0;
    VorString path;
    // The view has two members, so 2 is the first index past its end; the set has one and the
    // group none, so both indices are out of range there too.
    for (const int index : {-1, 2}) {
        EXPECT_REFUSED(view.getMember(index, id, type, path),
                       "VorPMIModelView::getMember( )\nSupplied index out of bounds\n");
        EXPECT_FALSE(view.unsetMember(index) || set.unsetModelView(index) ||
                     group.getEntity(index, id, type, path));
    }
    // Removing the first member moves the note to index 0.
    EXPECT_TRUE(view.unsetMember(0) && view.getMember(0, id, type, path, reason));
    // Two associations remain: the note in the view, with reason 72, and the view in the set, with
    // reason 73.
    EXPECT_TRUE(id == note.getId() && type == 40 && reason == 72 && part->numPMIAssociation() == 2);
    EXPECT_TRUE(set.getModelView(0, id, type, reason) && id == view.getId() && reason == 73);

    const VorEntityPtr<VorPart> other = VorEntityFactory::createPart("other", 1);
    VorPMIModelViewList& list = *VorEntityFactory::createModelViewList(part);
    VorPMIEntity* member = nullptr;
    // The view belongs to another part than the list, which is reason enough to refuse it.
    EXPECT_REFUSED(list.addMember(&create<View>(other)),
                   "Failed to add the VorPMIModelView to the VorPMIModelViewList.");
    EXPECT_FALSE(list.setCurrent(2) || list.setName("") || list.getMember(0, member));
    EXPECT_TRUE(list.addMember(&set) && list.getMember(0, member) && member == &set);
}

TEST_F(ModelViews, ValidationNeedsAVersionAndChecksItsIndices) {
    auto& view = create<View>();
    EXPECT_REFUSED(view.addValidationCount(View::Note, 0), "has no validation version set");
    part->setValidationVersion(2, 0);
    // With the version set, these are refused for their arguments: a negative count, an empty
    // string and an origin type of 1.
    EXPECT_FALSE(view.addValidationCount(View::Note, -1) || view.addValidationString("") ||
                 view.addValidationOrigin(View::VorValidationOriginType(1), 0, 0, 0));
    // The second count for the same kind replaces the first, so 3 is read back and not 5.
    EXPECT_TRUE(view.addValidationCount(View::Note, 2) && view.addValidationCount(View::Note, 3) &&
                view.addValidationPoint(1, 2, 3, 4, 5, 6) &&
                view.addValidationOrigin(View::AssociatedOrigin, 7, 8, 9));
    int count = 0;
    Point from, to;
    EXPECT_TRUE(view.getValidationCount(View::Note, count) && count == 3 &&
                !view.getValidationCount(View::Table, count));
    // One point and one origin exist, so only index 0 is valid. The extreme values catch index
    // arithmetic that overflows.
    for (const int index : {0, -1, 1, INT_MIN, INT_MAX}) {
        EXPECT_EQ(view.getValidationPoint(index, from[0], from[1], from[2], to[0], to[1], to[2]), index == 0);
        EXPECT_EQ(view.getValidationOrigin(View::AssociatedOrigin, index, from[0], from[1], from[2]),
                  index == 0);
        // Index 0 gives 6 + 9 = 15, as the origin overwrites the point's from. The arrays outlive
        // each round, so a sum of 0 afterwards proves that failed calls clear their outputs.
        EXPECT_EQ(to[2] + from[2], index == 0 ? 15 : 0);
    }
}

TEST_F(ModelViews, RemovingAGeneralAttributeTouchesNoOther) {
    auto& view = create<View>();
    for (const char* name : {"Hole[0]", "Hole[1]"})
        view.addGeneralAttribute(name, "two\nlines", "", "", MeasureEnumNONE, DataTypeSTRING, 0, Visible);
    for (const char* value : {"a", "b"}) view.addGeneralAttributeListValue(1, value, Visible);
    // After the first attribute goes, the second is addressed as 0 but keeps the name Hole[1]:
    // brackets in a name are not an index. Its value a must also survive the removal with -1.
    EXPECT_TRUE(view.unsetGeneralAttributeListValue(1, -1) && view.unsetGeneralAttribute(0));
    VorString value;
    int hidden = 0;
    EXPECT_TRUE(view.getGeneralAttributeListValue(0, 0, value) && value == "a");
    EXPECT_TRUE(view.getAttrProperty("Hole[1]", value, hidden) && value == "two\nlines" &&
                view.numProperties() == 4);
}

TEST_F(ModelViews, PropertiesHaveEachANumberWhileOthersComeAndGo) {
    auto& view = create<View>();
    for (int i = 0; i < 600; ++i) {
        view.addAttrProperty(std::to_string(i).c_str(), "", 0);
        // The general attribute exists from round 400 until round 500, so the numbering is checked
        // before, during and after its stay.
        if (i == 400)
            view.addGeneralAttribute("mass", "", "", "", MeasureEnumNONE, DataTypeSTRING, 0, Visible);
        if (i == 500) view.unsetGeneralAttribute(0);
        std::set<std::string> keys;
        VorString key, value;
        int hidden = 0;
        // Walking through all properties is limited to every fiftieth round, as the list grows
        // with each one.
        if (i % 50 == 0)
            for (int k = 0; k < view.numProperties(); ++k) {
                EXPECT_TRUE(view.getAttrProperty(k, key, value, hidden));
                keys.insert(quill::utf8(key));
            }
        // A key returned for two numbers would make the set smaller than the count. In the rounds
        // without a walk the set is empty and the check passes.
        EXPECT_TRUE(keys.empty() || std::ssize(keys) == view.numProperties());
    }
}

TEST_F(ModelViews, AGeneralAttributeTakesNoNameFromItsEntity) {
    auto& dimension = create<VorPMIDimension>();
    dimension.setValue(12.5, Visible);
    // These names resemble keys of the dimension itself; each must be accepted without replacing
    // or imitating the entity's own data.
    for (const char* name : {"value", "Leader[0]", "mass", "outlineColour", "LAYER"})
        EXPECT_TRUE(
            dimension.addGeneralAttribute(name, "mine", "", "", MeasureEnumNONE, DataTypeSTRING, 0, Visible));
    double value = 0;
    int leaders = -1, hidden = 0, type = 0;
    VorString name, text, unit, category;
    VorMeasureEnum dimensionality{};
    VorDataType dataType{};
    EXPECT_TRUE(
        dimension.getGeneralAttribute(0, name, text, unit, category, dimensionality, dataType, type) &&
        name == "value" && text == "mine");
    EXPECT_TRUE(dimension.getAttrProperty("mass", text, hidden) && text == "mine");
    for (const char* own : {"outlineColour", "LAYER"}) // a file tells by them how the entity looks
        EXPECT_FALSE(dimension.getAttrProperty(own, text, hidden));
    // Removing the attribute called value must leave the dimension's own 12.5 in place.
    EXPECT_TRUE(dimension.unsetGeneralAttribute(0) && dimension.getValue(value) && value == 12.5);
    // Starting from -1 shows that 0 was really written, so the attribute Leader[0] is not counted
    // as a leader.
    EXPECT_TRUE(dimension.numLeaders(leaders) && leaders == 0);
}

TEST_F(ModelViews, FoldersTurnNumbersIntoTexts) {
    auto& group = create<VorPMIDesignGroup>();
    // Filled in directly to get an integer and a real; addDGProperty then appends its text entry
    // as index 2.
    group.getImpl()->designGroup.attributes = {{.kind = 1, .label = "n", .integer = 42},
                                               {.kind = 2, .real = 0.1}};
    VorString key, value, description;
    EXPECT_TRUE(group.addDGProperty("k", "v", "d") && group.numProperties() == 3);
    EXPECT_TRUE(group.getDGProperty(0, key, value, description) && key == "n" && value == "42");
    // The real is written in short form, without trailing zeros or rounding digits.
    EXPECT_TRUE(group.getDGProperty(1, key, value, description) && value == "0.1");
    EXPECT_TRUE(group.getDGProperty(2, key, value, description) && description == "d" &&
                !group.getDGProperty(3, key, value, description));
    EXPECT_REFUSED(create<VorPMIContainer>().addDGProperty("k", "v", "d"),
                   "Unsupported operation: VorPMIContainer\n");
}

TEST_F(ModelViews, TheJournalNeverFollowsAnOutputOnEntry) {
    // Address 8 is neither null nor readable, so a journal that follows the pointer before the
    // call has assigned it would crash. Returning a reference lets the result bind to an output
    // parameter.
    const auto wild = []<class T>(T*& pointer) -> T*& { return pointer = reinterpret_cast<T*>(8); };
    VorPMIEntity* member;
    VorPMIParameterDimension* parameter;
    VorPMICuttingPlaneSymbol* symbol;
    VorCrosshatchPattern* pattern;
    VorPMIText* text;
    VorSectionCrosshatchMethod method{};
    double* points;
    // Left uninitialised, so the zeros expected in the journal cannot come from an initial value
    // here.
    Point origin, x, y;
    VorEntityFactory::fini();
    const std::string journal = journalOf([&] {
        VorEntityFactory::createModelViewList(part)->getMember(0, wild(member));
        create<VorPMICalloutDimension>().addParameterDimension(wild(parameter));
        create<VorPMICalloutDimension>().getParameterDimension(0, wild(parameter));
        create<VorPMISection>().getDerivesFromCuttingPlaneSymbol(wild(symbol));
        create<VorPMISection>().getCrosshatchMethod(method, wild(pattern));
        create<VorPMIChamfer>().getChamferSymbol(wild(text));
        create<VorPMIReferencePlane>().getPlane(wild(points));
        // A null input array has to be journaled without being read.
        create<VorPMIReferencePlane>().setPlane(nullptr);
        create<VorPMICoordinateSystem>().getCoordinateFrame(origin.data(), x.data(), y.data());
        create<View>().setEyePosition(1, 2, 3);
    });
    // Restores the factory after the fini that preceded the recording.
    VorEntityFactory::init();

    EXPECT_TRUE(isXml(journal));
    EXPECT_THAT(journal, HasSubstr(R"(<Param use="input" name="yAxis" type="double*" value="0 0 0"/>)"));
    // An input passed by value appears with its number, here the third coordinate of the eye
    // position.
    EXPECT_THAT(journal, HasSubstr(R"(<Param use="input" name="d3" type="double" value="3"/>)"));
}

} // namespace
