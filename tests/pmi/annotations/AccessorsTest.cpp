/*
 * Holds the annotation accessors to their literal results: the keys and texts they store, the
 * outputs of failing getters, the messages and the journal entries. The Accessors tests build PMIs
 * with create(), then read the stored data through keysOf() or the message of a refused call
 * through refusal(). AccessorJournal works without that fixture: it starts the factory with a
 * journal file and compares what a single call appends to it. Spellings in the expected strings
 * are part of what is checked, so they must not be corrected.
 */
#include "Annotations.h"

#include <Folder.h>
#include <Xml.h>
#include <quill/core/VorDebug.h>

#include <cmath>
#include <numbers>
#include <tuple>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using Accessors = AnnotationFixture;
constexpr auto warning = VorInfo::VorWARN;

// Files of other writers have these, odd as some of them are.
TEST_F(Accessors, KeysAndValuesAreThoseOfTheFormat) {
    // A value is found again by the exact key, so arrowOutSideLength, extensionJogDefintion and
    // limitFitParenthesis have to keep these spellings or stored values would no longer be read.
    auto& dimension = create<VorPMIDimension>();
    dimension.setLimitFitParentheses(ParenthesesVALUE, Visible);
    dimension.setTextOrientationType(TextOrientationABOVE, Hidden);
    dimension.setNarrowLeaderAngle(std::numbers::pi / 3, Visible);
    dimension.setParallelToScreenAnchor(1, 0.25, Visible);
    // The empty first component leaves no key; just displayName is written.
    dimension.setNameComponents("", "shown", Visible);
    dimension.addLeader();
    dimension.setLeaderArrowOutsideLength(0, 0.1, Visible);
    dimension.setLeaderExtensionJogDefinition(0, ExtensionJogDefinitionENDANGLE, Visible);
    dimension.setLeaderLineThickness(0, TextThicknessTHIN, Visible);
    dimension.setLeaderuvParm(0, 1, 2, Visible);
    dimension.addLeaderJog(0, 1, 2, 3, Visible);
    // Without a path and a reason the text still ends in -1, giving "7 49 -1".
    dimension.setLeaderReference(0, 7, 49, "", Visible);
    // The outline itself is the entry "Outline=*", but its type goes to the flat key outlineType,
    // outside the Outline path.
    added(dimension, &VorPMIAnnotation::addOutline).setType(OutlineTypeCIRCLE, Visible);
    EXPECT_THAT(keysOf(dimension),
                ElementsAre("Leader[0].Jog[0]=1 2 3", "Leader[0].Reference=7 49 -1",
                            "Leader[0].arrowOutSideLength=0.1", "Leader[0].extensionJogDefintion=2",
                            "Leader[0].thickness=2", "Leader[0].uvParm.U=1", "Leader[0].uvParm.V=2",
                            "Leader[0]=*", "Outline=*", "limitFitParenthesis=4",
                            "nameComponents.displayName=shown", "narrowLeaderAngle=1.047197551196598",
                            "outlineType=2", "parallelToScreenAnchor=1 0.25", "textOrientation=2*"));
}

TEST_F(Accessors, DefaultsAreStoredOnlyOnRequest) {
    auto& dimension = create<VorPMIDimension>();
    // This is the double next to pi / 3, which the test above stores as 1.047197551196598. This
    // one counts as the default and leaves no key, although both look the same at 16 digits, so
    // the comparison has to be made on the number and not on its text.
    dimension.setNarrowLeaderAngle(1.0471975511965979, Visible);
    EXPECT_THAT(keysOf(dimension), IsEmpty());
    // The option acts on later calls alone: the angle set before it does not appear in the list
    // afterwards.
    _VorDebug::setOption(_VorDebug::VorPMI_WRITE_DEFAULT_VALUES, 1);
    dimension.setPanZoom(1, Visible);
    EXPECT_THAT(keysOf(dimension), ElementsAre("panZoom=1"));
}

TEST_F(Accessors, FailedGettersLeaveTheirOutputsAsTheirRowsSay) {
    auto& dimension = create<VorPMIDimension>();
    // Starting from 5 tells a getter that clears its output on failure from one that leaves it
    // untouched.
    double value = 5, aspect = 5, x = 5, y = 5, z = 5;
    VorPMIZeroToleranceSign sign = ZeroToleranceSignPLUS;
    VorPMIHalfArrow half = HalfArrowLEFT;
    dimension.getValue(value);
    dimension.getTextAspect(aspect);
    dimension.getZeroToleranceSign(sign);
    dimension.getLeaderHalfArrow(0, half);
    dimension.getLeaderTerminator(0, x, y, z);
    EXPECT_EQ(std::tuple(value, aspect, sign, half, x),
              std::tuple(0, 5, ZeroToleranceSignUNSET, HalfArrowUNSET, 5));
    // Without a leader the terminator getter left x at 5. Once leader 0 exists but has no
    // terminator, the same call sets x to 0, so a bad index and a missing attribute are different
    // failures.
    dimension.addLeader();
    dimension.getLeaderTerminator(0, x, y, z);
    EXPECT_EQ(x, 0);
}

TEST_F(Accessors, MessagesAreSaidLetterForLetter) {
    auto& dimension = create<VorPMIDimension>();
    auto& frame = create<VorPMIFeatureControlFrame>();
    auto& target = create<VorPMIDatumTarget>();
    auto& note = create<VorPMINote>();
    // The copy does not take over the data of the original, which makes it the PMI without data
    // for the last four checks.
    const VorEntityPtr<VorPMIDimension> empty = new VorPMIDimension(dimension);
    // From here to the loop, each step sets up a state that a later call trips over: one leader,
    // so that index 1 is out of bounds; a modifier angle that rules out a stub direction; and
    // texts that already exist.
    dimension.addLeader();
    frame.addToleranceCompartment();
    note.addNoteText();
    target.setMovableModifierAngle(1, Visible);
    VorPMIText* text = nullptr;
    dimension.addValueText(text);
    frame.addToleranceCompartmentTextPrefix(0, text);
    // Adds until the call is refused, so the check further down meets a dimension that is already
    // full.
    while (dimension.addReferenceText()) {
    }
    int n;
    double d;

    EXPECT_EQ(refusal([&] { return dimension.getPatternCount(n); }, warning),
              "VorPMIDimension::getPatternCount.\nFailed to get patternCount\n");
    // The same getter reports at two levels: a missing attribute is a warning, an index out of
    // bounds is caught at the default level of refusal().
    EXPECT_EQ(refusal([&] { return dimension.getLeaderArrowAngle(0, d); }, warning),
              "VorPMIAnnotation::getLeaderArrowAngle( ).\nFailed to get arrowAngle attribute of Leader with "
              "index 0\n");
    EXPECT_EQ(refusal([&] { return dimension.getLeaderArrowAngle(1, d); }),
              "VorPMIAnnotation::getLeaderArrowAngle( )\nSupplied index out of bounds\n");
    // No leader has index 9, yet nothing is said here, unlike in the getter above.
    EXPECT_EQ(refusal([&] { return dimension.setLeaderHalfArrow(9, HalfArrowUNSET, Visible); }), "");
    // Comparisons with NaN are false, so a plain "width <= 0" would let it through. The test for a
    // good value has to be the one that fails, and the same goes for the anchor below.
    EXPECT_EQ(refusal([&] { return dimension.setLeaderWidth(0, WidthMeasurementPIXELS, NAN, Visible); }),
              "VorPMIAnnotation::setLeaderWidth( )\n width must be greater then 0\n");
    EXPECT_EQ(refusal([&] { return dimension.setParallelToScreenAnchor(NAN, 0, Visible); }),
              "VorPMIAnnotation::setParallelToScreenAnchor( )\nValues should be normalised screen "
              "coordiantes between 0 and 1\n");
    EXPECT_EQ(refusal([&] { return dimension.addValueText(text); }),
              "VorPMIDimension::addValueText.\nValueText already exists\n\n");
    EXPECT_EQ(refusal([&] { return dimension.addReferenceText(); }),
              "VorPMIDimension::addReferenceText( )\nDimension already has 2 ReferenceTexts no more can be "
              "added\n");
    EXPECT_EQ(refusal([&] { return dimension.setReferenceTextPosition(5, PlacementABOVE, Visible); }),
              "VorPMIDimension::setReferenceTextPosition( )\nReferenceText can only be positioned BEFORE or "
              "AFTER\n");
    EXPECT_EQ(refusal([&] { return note.getNoteTextText(0, text); }, warning),
              "VorPMINote::getNoteTextText.\nFailed to get Text\n");
    EXPECT_EQ(refusal([&] { return frame.setToleranceCompartmentValue(1, "x", Visible); }),
              "VorPMIFeatureControlFrame::setToleranceCompartmentValue.\nSupplied index out of bounds\n\n");
    EXPECT_EQ(refusal([&] { return frame.setToleranceCompartmentPrefix(0, "x", Visible); }),
              "VorPMIFeatureControlFrame::setToleranceCompartmentPrefix( ).\nTextPrefix already exists on "
              "this ToleranceCompartment\n");
    EXPECT_EQ(
        refusal([&] { return target.setMovableTargetStubDirection(DimensionStubDirectionLEFT, Visible); }),
        "VorPMIDatumTarget::setMovableTargetStubDirection.\nUnable to set movableTargetStubDirection as "
        "moveableModifierAnglealread exists.\n");
    // One state, four wordings: each method has its own text for a PMI without data, and getBasic
    // alone is checked at warning level.
    EXPECT_EQ(refusal([&] { return empty->getBasic(n); }, warning),
              "VorPMIDimension::getBasic( )\nFailed to get basic - PMI has no data at present time\n");
    EXPECT_EQ(refusal([&] { return empty->getInspection(n); }),
              "VorPMIDimension::getInspection( ).\nPMI has no data.\n");
    EXPECT_EQ(refusal([&] { return empty->getPrime(n); }),
              "VorPMIAnnotation::getPrime().\nFailed to get flag indicating prime status.\n");
    EXPECT_EQ(refusal([&] { return empty->numUnitSymbol(n); }),
              "VorPMIAnnotation::numUnitSymbol( )\nPMI has no data, unable to get number of UnitSymbols.\n");
}

TEST_F(Accessors, CallsOfTheirOwnFailWithoutDataAndWithoutANode) {
    // Held by its own pointer so that it can still be called after the part is gone. It stands for
    // a PMI cut off from its part, the copy below for one without any data.
    VorEntityPtr<VorPMIDatumFeatureSymbol> orphan = &create<VorPMIDatumFeatureSymbol>();
    const VorEntityPtr<VorPMIDatumFeatureSymbol> empty = new VorPMIDatumFeatureSymbol(*orphan);
    // The references are added while the part still exists. Later failures at index 0 therefore
    // come from the lost part and not from an empty list.
    orphan->addReference(1, 49, "", -1);
    orphan->addDatumTargetReference(2, 35, "", -1);
    part.reset();
    int n = 0;
    VorString text;
    VorPMIReference a, b;
    // Each chain of || goes on while the calls fail, so all of them run and a single success fails
    // the check.
    for (VorPMIDatumFeatureSymbol* symbol : {orphan.get(), empty.get()}) {
        EXPECT_FALSE(symbol->addReference(1, 49, "", -1) || symbol->getReference(0, n, n, text) ||
                     symbol->unsetReference(0));
        EXPECT_FALSE(symbol->addDatumTargetReference(2, 35, "", -1) ||
                     symbol->getDatumTargetReference(0, n, n, text) || symbol->unsetDatumTargetReference(0));
        EXPECT_FALSE(symbol->addIntersectionReference(a, b, 1, 0) || symbol->unsetIntersectionReference(0));
        EXPECT_FALSE(symbol->addValidationString("x") || symbol->getLayer(n) ||
                     symbol->optimizeAnnotationProperties());
    }
    // From here on just the PMI without data is tried. The zeroed array serves both as input and
    // as output.
    double point[6] = {};
    EXPECT_FALSE(empty->setId(1) || empty->setName("x") || empty->getName(text) || empty->numProperties() ||
                 empty->setLayer(1) || empty->setPrime(0));
    EXPECT_FALSE(empty->addAttrProperty("a", "b", 0) || empty->getAttrProperty(0, text, text, n) ||
                 empty->getPMIType(n, text));
    EXPECT_FALSE(empty->setDisplayPlane(point, point, point, Visible) ||
                 empty->getVisualFrame(point, point, point) ||
                 empty->addVisualTextData("x", point, 1, 0, 0) || empty->unsetVisualTextData(0));
    EXPECT_FALSE(empty->addGeneralAttribute("a", "", "", "", MeasureEnumNONE, DataTypeINT, 0, Visible) ||
                 empty->unsetGeneralAttribute(0));
}

// Fixture that runs the factory with a journal in a temporary folder. Tests create their part
// after the constructor has called init, and use entry() to see a single call in short form.
class AccessorJournal : public testing::Test {
  protected:
    AccessorJournal() {
        VorEntityFactory::init(VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorENVIRONMENT_CURRENT,
                               path.c_str());
    }
    ~AccessorJournal() override {
        // The journal has to be finished by fini() before the whole file is checked as an XML
        // document.
        VorEntityFactory::fini();
        EXPECT_TRUE(isXml(contents(path)));
    }
    /// "method >input=value <output=value"
    template <class F> std::string entry(F call) const {
        // Remembers the length of the file so that just the part added by the call is read. This
        // relies on the journal reaching the file before the call returns.
        const std::size_t before = contents(path).size();
        call();
        std::istringstream lines(contents(path).substr(before));
        std::string text;
        for (std::string line; std::getline(lines, line);) {
            // Takes the text between the quotes of an attribute that the line is expected to have.
            // The 3 covers the space, the equals sign and the opening quote, so for "use" it skips
            // the six characters of ' use="'. The leading space keeps it from matching the end of
            // a longer attribute name.
            const auto field = [&](const std::string& name) {
                const std::size_t at = line.find(" " + name + "=\"") + name.size() + 3;
                return line.substr(at, line.find('"', at) - at);
            };
            // Each Function line adds its name, so a call logged twice, or an inner call logged as
            // well, would show up as a second name.
            if (line.starts_with("<Function")) text += field("name");
            if (line.starts_with("<Param"))
                text += (field("use") == "input" ? " >" : " <") + field("name") + "=" + field("value");
        }
        return text;
    }

    // Must stay declared before path, whose initializer uses it: members are initialized in the
    // order of declaration.
    const Folder folder;
    const std::string path = folder / "journal.xml";
};

TEST_F(AccessorJournal, ShowsEachCallOnceWithItsNamesAndValues) {
    const Messages errors(VorInfo::VorERROR), warnings(warning);
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
    auto& frame = *static_cast<VorPMIFeatureControlFrame*>(
        VorEntityFactory::createPMI(VorEntity::VorPMIFEATURECONTROLFRAME, part));
    frame.addToleranceCompartment();
    frame.addToleranceCompartmentDatum(0, SECONDARY);
    frame.addLeader();

    // A value outside the enumeration is logged with its number. Polyline styles below are logged
    // as plain UNKNOWN.
    EXPECT_EQ(entry([&] { frame.setCharacteristic(VorPMIFCFCharacteristic(15), Hidden); }),
              "setCharacteristic >characteristic=UNKNOWN (15) >visibility=Hidden");
    EXPECT_EQ(entry([&] { frame.setDescription("a", Visible); }),
              "setDescription >description=a >visibility=Visible");
    EXPECT_EQ(entry([&] { frame.setToleranceCompartmentDatumProjected(0, SECONDARY, 0, 1, Visible); }),
              "setToleranceCompartmentDatumProjected >tc=0 >dg=SECONDARY >datumItem=0 >projected=1 "
              ">visibility=Visible");
    // The journal has its own order here: visibility is logged before tc, although the call passes
    // them the other way round.
    EXPECT_EQ(entry([&] { frame.addToleranceCompartmentStatistical(0, Visible); }),
              "addToleranceCompartmentStatistical >visibility=Visible >tc=0");
    VorPMIHalfArrow half = HalfArrowLEFT;
    // The input already reads HalfArrowUNSET although the caller passed HalfArrowLEFT, so the
    // output is reset before the call is logged. Leader 0 has no half arrow set and yields
    // HalfArrowFULL.
    EXPECT_EQ(entry([&] { frame.getLeaderHalfArrow(0, half); }),
              "getLeaderHalfArrow >index=0 >halfArrow=HalfArrowUNSET <halfArrow=HalfArrowFULL");
    auto* wild = reinterpret_cast<VorPMIText*>(8); // an output is never followed
    EXPECT_EQ(entry([&] { frame.getToleranceCompartmentTextPrefix(0, wild); }),
              "getToleranceCompartmentTextPrefix >tc=0 >gotText=NULL <gotText=NULL");

    const int indices[] = {0, 1, 2};
    const double points[] = {0, 0, 1, 1};
    const VorPMIPolylineStyle styles[] = {DashedDotted, VorPMIPolylineStyle(99)};
    // The points come without a length. Four numbers are logged, which agrees with the last index,
    // 2, times two coordinates. With 0 as the second argument in the next call none are logged,
    // and a null width array gives an empty value.
    EXPECT_THAT(entry([&] { frame.setVisualPolylines(2, 3, 0, indices, nullptr, points, nullptr, styles); }),
                HasSubstr(" >vertices=0 0 1 1 >width= >styles=DashedDotted UNKNOWN "));
    EXPECT_THAT(entry([&] { frame.setVisualPolylines(2, 0, 0, indices, nullptr, points); }),
                HasSubstr(" >vertices= "));
    // The counts are above zero but the arrays are empty, so logging must look at the array itself
    // before it goes by the count.
    EXPECT_THAT(entry([&] {
                    frame.setVisualPolygonData(3, 2, 2, 3, {}, {}, {}, false, false, false, {}, {}, {}, {});
                }),
                HasSubstr(" >vertIndices= "));
}

} // namespace
