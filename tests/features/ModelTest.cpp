/*
 * Checks feature objects in memory: what their getters say before and after a set, what the
 * setters refuse and with which message, and who keeps the parts alive. The fixture's fresh builds
 * an object of a wanted class, and make keeps the features it creates in _made, so references to
 * them and their parts hold for the whole test. The walk overloads are driven by a field table
 * through the preprocessor, each accessor pair choosing its overload by signature. Where messages
 * matter, a Messages object is opened just before the calls it is to catch. The final test reads
 * the journal instead.
 */
#include <Folder.h>
#include <Library.h>
#include <roads/content/Features.h>

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <limits>
#include <numbers>
#include <sstream>
#include <tuple>
#include <type_traits>

using namespace content;
using namespace quill::features;
using testing::ElementsAre;
using testing::HasSubstr;
using F = VorFeature;
using Join = VorDiscreteJoinFeature;

namespace {

class FeatureModel : public LibraryTest {
  protected:
    /// A new object that has the calls of that class.
    template <class T> T& fresh() {
        T* made = nullptr;
        if constexpr (std::is_base_of_v<VorFeature, T>) {
            // Tries sub types from 0 upwards until one yields a T; for F itself 0 fits at once. T
            // must be a class that some sub type yields, or the loop finds no end. Features that
            // did not fit stay in _made until the test is over.
            for (int i = 0; !made; ++i) made = dynamic_cast<T*>(make<F>(F::SubType(i)));
        } else if constexpr (std::is_same_v<T, VorThread>) {
            // A thread is made by its parent, which hands it out through made. The parent lies in
            // _made, so the reference stays good after this call.
            fresh<VorThreadedFeature>().addThread(made);
        } else if constexpr (std::is_same_v<T, VorHolePosition>) {
            fresh<VorHoleFeature>().addHolePosition(made);
        } else if constexpr (std::is_same_v<T, VorCounterBore>) {
            fresh<VorHoleFeature>().addCounterBore(made);
        } else if constexpr (std::is_same_v<T, VorCounterSink>) {
            fresh<VorHoleFeature>().addCounterSink(made);
        } else {
            // What remains has to be VorHoleComponent: another T would not match the parameter and
            // would not compile.
            fresh<VorHoleFeature>().addHoleComponent(made);
        }
        return *made;
    }
    // The cast is unchecked, so the caller must name a class that fits the sub type. An unknown
    // sub type gives null, which is stored and returned like the rest.
    template <class T> T* make(F::SubType subType) {
        return static_cast<T*>(_made.emplace_back(VorEntityFactory::createFeature(subType)).get());
    }

    // For fields with a single value. In and Out are deduced apart, because a setter may take by
    // reference or value what the getter writes into a plain variable.
    template <class Class, class In, class Out>
    void walk(const Field& field, int (Class::*set)(In), int (Class::*get)(Out&) const) {
        SCOPED_TRACE(std::string(field.owner) + field.stem);
        Class& object = fresh<Class>();
        // The variant from sampleOf holds an enumerator as an int, so an enum is fetched as int
        // and then cast.
        const Out sample =
            Out(std::get<std::conditional_t<std::is_enum_v<Out>, int, Out>>(sampleOf(field, 1)));
        // Starts out equal to the sample, so that the inequality below proves the getter wrote to
        // it, even where it returns false.
        Out value = sample;
        const Messages warnings;
        EXPECT_EQ((object.*get)(value), field.standard.has_value());
        EXPECT_NE(value, sample);
        // A field with a standard value is handed out in silence. One without makes the getter
        // return false and name itself in a warning.
        EXPECT_EQ(warnings.text().find(field.getter) == std::string::npos, field.standard.has_value());
        EXPECT_TRUE((object.*set)(sample));
        EXPECT_TRUE((object.*get)(value));
        EXPECT_EQ(value, sample);
    }
    // For fields of three numbers. The nines show that the getter writes zeros before anything is
    // set, whether or not the field has a standard value.
    template <class Class>
    void walk(const Field& field, int (Class::*set)(double, double, double),
              int (Class::*get)(double&, double&, double&) const) {
        Class& object = fresh<Class>();
        Triple v{9, 9, 9};
        EXPECT_EQ((object.*get)(v[0], v[1], v[2]), field.standard.has_value());
        EXPECT_THAT(v, ElementsAre(0, 0, 0));
        EXPECT_TRUE((object.*set)(1, 2, 3) && (object.*get)(v[0], v[1], v[2]));
        EXPECT_THAT(v, ElementsAre(1, 2, 3));
    }
    template <class Class>
    void walk(const Field&, int (Class::*set)(const double*), int (Class::*get)(double*) const) {
        Class& object = fresh<Class>();
        // The axes have the lengths 1, 2 and 0, and 7 8 9 is the shift. A third axis of no length
        // is thus accepted, while a second one of 1e-6 is refused below.
        const Numbers flat{1, 0, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 7, 8, 9, 1};
        Numbers m(16, 5), bad = flat;
        // Unset, the getter returns false and still fills in the identity, so a caller that
        // ignores the result has a usable matrix.
        EXPECT_FALSE((object.*get)(m.data()));
        EXPECT_THAT(m, ElementsAre(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1));
        EXPECT_TRUE((object.*set)(flat.data()));
        bad[5] = 1e-6;
        EXPECT_FALSE((object.*set)(bad.data()));
        EXPECT_FALSE((object.*set)(nullptr));
        // Neither the refused matrix nor the null may have disturbed the one set before.
        EXPECT_TRUE((object.*get)(m.data()));
        EXPECT_EQ(m, flat);
    }

    void TearDown() override { _made.clear(); }

  private:
    std::vector<VorEntityPtr<VorFeature>> _made;
};

TEST_F(FeatureModel, EveryValueIsUnsetUntilItIsSet) {
// Turns a table entry into one call: VorThread with Height becomes walk(VorThreadHeight,
// &VorThread::setHeight, &VorThread::getHeight). Further columns are dropped. The three kinds of
// entry can share the macro because the signatures pick the overload.
#define FIELD(Class, Stem, ...) walk(Class##Stem, &Class::set##Stem, &Class::get##Stem);
#define VECTOR_FIELD FIELD
#define MATRIX_FIELD FIELD
#include <quill/features/model/Fields.inc>
}

TEST_F(FeatureModel, SubTypesAndTypeIdsChooseTheClass) {
    // Type ids, indexed by sub type. Several sub types share a class, so the way back from type id
    // to sub type is ambiguous.
    const int classes[] = {252, 251, 254, 254, 255, 255, 255, 255, 256, 256, 256, 262,
                           257, 257, 257, 257, 257, 257, 257, 258, 257, 260, 261, 263};
    for (int i = 0; i < 24; ++i) {
        const F* feature = make<F>(F::SubType(i));
        EXPECT_EQ(feature->typeID(), classes[i]);
        EXPECT_EQ(feature->getSubType(), i);
        EXPECT_EQ(feature->getCadType(), 101);
        const VorEntityPtr<F> byType = VorEntityFactory::createFeature(VorEntity::TypeID(classes[i]));
        // Creating by type id gives the first sub type of that class: 257 stands at 12 to 18 and
        // again at 20, and yields 12.
        EXPECT_EQ(byType->getSubType(), std::ranges::find(classes, classes[i]) - classes);
    }
    const Messages warnings;
    // One step outside 0 to 23 on either side gives null without a message. The bad type ids below
    // do leave one.
    EXPECT_FALSE(make<F>(F::SubType(24)) || make<F>(F::SubType(-1)));
    EXPECT_EQ(warnings.text(), "");
    EXPECT_FALSE(VorEntityFactory::createFeature(VorEntity::VorSURFACEADDFEATURE));
    EXPECT_THAT(warnings.text(), HasSubstr("abstract parent class"));
    EXPECT_FALSE(VorEntityFactory::createFeature(VorEntity::TypeID(253)));
    EXPECT_THAT(warnings.text(), HasSubstr("not of subtype"));
}

TEST_F(FeatureModel, RefusalsSayWhy) {
    constexpr double pi = std::numbers::pi, nan = std::numeric_limits<double>::quiet_NaN();
    auto& thread = fresh<VorThread>();
    auto& sink = fresh<VorCounterSink>();
    auto& bore = fresh<VorCounterBore>();
    auto& seam = fresh<VorArcWeldFeature>();
    auto& spot = fresh<VorResistanceWeldFeature>();
    // tiny is too short to serve as an axis. far is an ordinary double but lies beyond the float
    // maximum of about 3.4e38.
    const double o[3] = {}, x[] = {1, 0, 0}, tiny[] = {1e-5, 0, 0}, far[] = {1e39, 0, 0}, zeros[16] = {};
    double number;
    int whole;
    VorString text;
    VorThread* added;
    // Values on the edge of what is allowed must pass first: angles of 0 and pi / 2, an engagement
    // of 1, the id 0, a sphere and a label with negative heights. The bore also gets its one
    // thread here, so that a second can be refused below.
    EXPECT_TRUE(sink.setAngle(0) && sink.setAngle(pi / 2) && thread.setRadialEngagement(1) && seam.setId(0) &&
                spot.setWeldSymbol(Join::VorSYMBOLTYPE_SPHERE, -2, 0) && bore.addThread(added) &&
                seam.setLabelParameters("A", o, x, x, 0, -2) && seam.addProperty("groupId", "1"));
    // Each call must come out false and leave a text containing the message. Calls joined by ||
    // must all be refused; in those joined by commas the earlier ones prepare the state and the
    // last one counts. NaN is tried beside plain bad numbers because it compares false with
    // everything and slips through a test such as x < 0 || x > 1.
    const std::pair<std::function<int()>, const char*> cases[] = {
        {[&] { return seam.setId(-3); }, "VorFeature::setId( )\nUnable to set negative id.\n"},
        {[&] { return seam.setName(""); }, "Unable to set empty name.\n"},
        {[&] { return seam.setRevision("A"), seam.setRevision(""), seam.getRevision(text); },
         "VorFeature::getRevision( )\nFailed to get 'Revision'\n"},
        {[&] { return seam.getBeadRadius(number); }, "Failed to get 'Bead Radius'\n"},
        {[&] {
             // Sets a real contour first, so that the unset enumerator has something to clear and
             // the getter then fails.
             auto c = seam.VorCONTOUR_FLUSH;
             return seam.setContour(c), seam.setContour(seam.VorCONTOUR_UNSET), seam.getContour(c);
         },
         "Failed to get 'Contour'\n"},
        {[&] { return seam.addProperty("length", "1"); }, "reserved Key: \"length\"\n"},
        {[&] { return spot.addProperty("WeldSymbolic", "1"); }, "reserved Key"},
        {[&] { return spot.addGeneralAttribute("subtype", "", "", "", MeasureEnumNONE, DataTypeINT, 0); },
         "reserved Name: \"subtype\"\n"},
        {[&] { return spot.addGeneralAttributeListValue(0, "a"); }, "Supplied Index out of bounds\n"},
        {[&] { return seam.addAssociatedGeometry(1, 50); }, "only associate to edges,faces and wires\n"},
        {[&] { return seam.getAssociatedGeometry(0, whole, whole); },
         "Supplied Index value is out of bounds.\n"},
        {[&] { return seam.setLabelParameters("A", o, tiny, x, 0, 1); }, "passed in for XAxis\n"},
        {[&] { return seam.setLabelParameters("A", far, x, x, 0, 1); }, "passed in for Origin\n"},
        {[&] { return seam.setLabelParameters("A", o, x, x, 0, nan); }, "Invalid Height"},
        {[&] { return seam.setLabelParameters("\u00e9", o, x, x, 0, 1); }, "non-ascii content\n"},
        {[&] { return seam.setLightweightRepresentation(nullptr); }, "Failed to set 'TriStripSet'\n"},
        {[&] { return spot.getWeldForce(number); }, "VorResistanceWeldFeatureImpl::getWeldForce( )\n"},
        {[&] { return spot.setTransform(zeros); },
         "VorDiscreteJoinFeatureImpl::setTransform( )\nInvalid matrix"},
        {[&] { return spot.setWeldSymbol(Join::VorSYMBOLTYPE_CONE, 1, 0); }, "Height must be greater"},
        {[&] { return sink.setAngle(-0.1) || sink.setAngle(nan); },
         "VorCounterSink::setAngle( )\nAngle should be positive"},
        {[&] { return thread.setAngle(0) || thread.setAngle(pi) || thread.setAngle(nan); }, "less that pi\n"},
        {[&] { return thread.setTaperAngle(2) || thread.setTaperAngle(nan); },
         "TaperAngle should be positive"},
        {[&] { return thread.setRadialEngagement(1.1) || thread.setRadialEngagement(nan); },
         "between 0 and 1\n"},
        {[&] { return thread.setStarts(0); }, "greater or equal to 1.\n"},
        {[&] { return thread.setExtent(VorThread::VorUNSET); }, "VorThread::VorUnset\n"},
        {[&] { return bore.addThread(added) || added; }, "Unable to add Thread to VorCounterBore.\n"},
        {[&] { return bore.addFace(-1) || bore.getFace(0, whole); }, "VorHoleElement::getFace( )\n"},
    };
    for (const auto& [call, message] : cases) {
        // New for each case, so that a message from an earlier call cannot satisfy this one.
        const Messages warnings;
        EXPECT_FALSE(call()) << message;
        EXPECT_THAT(warnings.text(), HasSubstr(message));
    }
    // The refused calls must have left the accepted values alone: the id is still 0 after -3, and
    // the angle still pi / 2 after -0.1 and NaN.
    EXPECT_TRUE(seam.getId(whole) && whole == 0 && sink.getAngle(number) && number == pi / 2);
}

TEST_F(FeatureModel, HandsBackWhatTheHostAdded) {
    const VorEntityPtr<F> feature = sampleFeature(F::Threaded, 1, "somewhere");
    VorString name, value, unit, category;
    VorMeasureEnum measure;
    VorDataType type;
    int a, b;
    EXPECT_TRUE(feature->getGeneralAttribute(0, name, value, unit, category, measure, type, a));
    EXPECT_EQ(std::tuple(name, value, unit, category, measure, type, a),
              std::tuple("Mass", "1;2", "kg", "", MeasureEnumMASS, DataTypeREAL, 1));
    // An index past the end also resets the outputs, here still filled by the call above, so that
    // stale values are not taken for an answer.
    EXPECT_FALSE(feature->getGeneralAttribute(2, name, value, unit, category, measure, type, a));
    EXPECT_EQ(std::tuple(name, measure, type, a), std::tuple("", MeasureEnumNONE, DataTypeSTRING, 0));
    EXPECT_EQ(feature->numGeneralAttributeListValues(1), 2);
    EXPECT_TRUE(feature->getGeneralAttributeListValue(1, 1, value) && value == "gloss");
    EXPECT_FALSE(feature->getGeneralAttributeListValue(1, 2, value));
    EXPECT_TRUE(feature->getProperty(0, name, value, a) && name == "colour" && value == "red" && a == 1);

    // Opened only now, so the two warnings must come from the reads below, which succeed all the
    // same.
    const Messages warnings;
    EXPECT_TRUE(feature->getAssociatedGeometry(0, a, b) && a == 1 && b == 49);
    EXPECT_TRUE(static_cast<VorThreadedFeature&>(*feature).getFace(0, a) && a == 4);
    EXPECT_THAT(warnings.text(),
                testing::AllOf(HasSubstr("Targetted geometry"), HasSubstr("Targetted face")));
}

TEST_F(FeatureModel, PolylinesAreCheckedAndReplacedWhole) {
    F& feature = fresh<F>();
    // Gives the feature complete polylines, which the refused calls below must not touch.
    setCommon(feature, 0, {});
    // Starts of two lines in points: the first has the points 0 and 1, the second 2 to 4. The last
    // entry is the end, so 5 points of 3 numbers need 15 floats.
    const int indices[] = {0, 2, 5}, backwards[] = {0, -1};
    const float vertices[15] = {1, 2, 3}, tooBright[6] = {1.2f};
    {
        const Messages errors(VorInfo::VorERROR);
        EXPECT_FALSE(feature.setPolylineData(3, indices, 15, vertices, nullptr, nullptr, F::RGB, tooBright));
        EXPECT_THAT(errors.text(), HasSubstr("colour does not meet"));
    }
    // In turn: 14 floats where 15 are due, a single index that bounds no line, an end before its
    // start, and counts without an array.
    EXPECT_FALSE(feature.setPolylineData(3, indices, 14, vertices) ||
                 feature.setPolylineData(1, indices, 0, vertices) ||
                 feature.setPolylineData(2, backwards, -3, vertices) ||
                 feature.setPolylineData(3, nullptr, 15, vertices));
    for (const auto& [width, style] : {std::pair(256, 0), {-1, 0}, {0, 32768}}) { // a file has no room for it
        // The first entry is good and the second may not be, which shows that one bad width or
        // style refuses the whole call. 32768 is one more than a signed 16-bit number holds.
        const int given[] = {1, width};
        const F::PolylineStyle looks[] = {F::Railway, F::PolylineStyle(style)};
        EXPECT_FALSE(feature.setPolylineData(3, indices, 15, vertices, given, looks, F::RGB, nullptr));
    }

    int numIndices, numFloats, *starts, *widths;
    float *points, *colours;
    F::PolylineStyle* styles;
    F::ColourSpecification components;
    // The getter allocates the arrays and leaves them to the caller, who frees them with
    // deleteMemory.
    ASSERT_TRUE(
        feature.getPolylineData(numIndices, starts, numFloats, points, widths, styles, components, colours));
    // Still the lines from setCommon: four starts make three lines, so widths[2] is the last width
    // and colours[11] the last of 3 * 4 colour numbers.
    EXPECT_EQ(std::tuple(numIndices, numFloats, widths[2], styles[2], components, colours[11]),
              std::tuple(4, 18, 9, F::Railway, F::RGBA, 0.5f));
    for (void* array : std::initializer_list<void*>{starts, points, widths, styles, colours})
        VorEntityFactory::deleteMemory(array);

    EXPECT_TRUE(feature.setPolylineData(3, indices, 15, vertices));
    ASSERT_TRUE(
        feature.getPolylineData(numIndices, starts, numFloats, points, widths, styles, components, colours));
    // Widths, styles and colours were not given this time, so they come back null instead of
    // lingering from the old lines, and the colour kind falls back to RGB.
    EXPECT_TRUE(starts[2] == 5 && points[2] == 3 && !widths && !styles && !colours && components == F::RGB);
    VorEntityFactory::deleteMemory(starts), VorEntityFactory::deleteMemory(points);
}

TEST_F(FeatureModel, AGroupHoldsFeaturesOfOneClassOnceEach) {
    VorEntityPtr<VorFeatureGroup> group = newFeature<VorFeatureGroup>(F::Group);
    F *rivet = make<F>(F::Rivet), *child = nullptr;
    EXPECT_FALSE(group->addFeature(group) || group->addFeature(nullptr));
    // Different sub types may share a group as long as their class is the same; a resistance weld
    // is of another class and is refused.
    EXPECT_TRUE(group->addFeature(rivet) && group->addFeature(make<F>(F::WeldNut)));
    EXPECT_FALSE(group->addFeature(rivet) || group->addFeature(make<F>(F::ResistanceWeld)));
    EXPECT_EQ(group->numFeatures(), 2);
    EXPECT_TRUE(group->getFeature(0, child) && child == rivet);
    // Past the end the getter also clears child, which still pointed to the rivet.
    EXPECT_FALSE(group->getFeature(2, child) || child);
    // One reference is held by _made, the other by the group, which gives its own back when it
    // goes.
    EXPECT_EQ(rivet->refCount(), 2);
    group.reset();
    EXPECT_EQ(rivet->refCount(), 1);
}

TEST_F(FeatureModel, PartsOutliveTheirFeatureWhileTheHostHoldsThem) {
    VorEntityPtr<VorArcWeldFeature> seam = newFeature<VorArcWeldFeature>(F::ArcWeld);
    VorTriStripSet* bead = newBead();
    // The second call hands over the bead that is already held. A setter that let go of the old
    // one before taking the new would destroy it here, as nothing else holds it yet.
    EXPECT_TRUE(seam->setLightweightRepresentation(bead) && seam->setLightweightRepresentation(bead));
    const VorEntityPtr<VorTriStripSet> held = bead;
    seam->setLightweightRepresentation(newBead());
    // The seam has dropped its reference on replacement, so held is the last one.
    EXPECT_EQ(held->refCount(), 1);

    VorEntityPtr<VorThreadedFeature> threaded = newFeature<VorThreadedFeature>(F::Threaded);
    VorThread* added = nullptr;
    threaded->addThread(added);
    const VorEntityPtr<VorThread> thread = added;
    // Destroys the parent; the thread must live on through the pointer taken before.
    threaded.reset();
    EXPECT_EQ(thread->refCount(), 1);
}

TEST(FeatureJournal, NamesClassesParametersAndEnumerators) {
    const std::string journal = journalOf([] {
        const VorEntityPtr<F> spot = sampleFeature(F::Rivet, 3);
        VorString text;
        static_cast<Join&>(*spot).getGroupId(text);
    });
    // The match is exact, so "groupdId" has to be spelled as the journal spells it.
    for (const char* expected : {"VorFeature::Rivet", "getGroupId", "groupdId",
                                 "VorFeature::DottedStyle VorFeature::DottedStyle VorFeature::Railway",
                                 "VorDiscreteJoinFeature::VorSYMBOLTYPE_PRISM"})
        EXPECT_THAT(journal, HasSubstr(expected));
    EXPECT_THAT(journal, testing::Not(HasSubstr("setSubType")));
}

} // namespace
