/*
 * Feeds hand-made, mostly damaged PMI entities to the import and checks what survives and what is
 * reported. In most tests entity builds the record, read imports it, and takeFaults shows the
 * reports. The rule throughout is that damage stays local: a bad value costs that value, and an
 * entity of no known kind costs that feature. Groups go through a FeatureImport, which is given
 * the features, then the associations, and is then told to hand over. The last two tests export
 * again what was imported, from incomplete and from mangled keys.
 */
#include "Entities.h"

#include <quill/pmi/store/Association.h>

#include <algorithm>
#include <cstdint>
#include <random>

using namespace content;
using namespace quill::features;
using namespace testing;

namespace {

class FeatureReading : public FeatureEntities {};

// Indices in keys give an order and not a size: ListValue[2000000000]=b and ListValue[1]=a under
// one attribute come back as a, b. Numbers must be used up to their end, so "16 " is refused while
// "0x10" reads as 16.
TEST_F(FeatureReading, ABadValueCostsOnlyItself) {
    // The place in this list is the index that the keys use: the sink is 0, the bore 1 and the
    // component 2. That is why HoleComponent[1] is inconsistent.
    const std::string elements = "holeElements=CounterSink,CounterBore,HoleComponent";
    // fault is a piece of the single fault expected, with M or W for its severity. holds is a
    // piece of the text of the feature; left empty, it matches whatever is there.
    const struct {
        F::SubType subType;
        Texts keys;
        const char* fault; // null: none
        const char* holds = "";
    } cases[] = {
        {F::Rivet,
         {"suppressed=TRUE"},
         "M Unrecognised value for attribute 'suppressed' for VorDiscreteJoinFeature.Skipping "
         "attribute...|Value: TRUE"},
        {F::Rivet, {"numberOfSheetsJoined=0x10"}, nullptr, "NumberOfSheetsJoined 16"},
        {F::Rivet, {"numberOfSheetsJoined=16 "}, "'numberOfSheetsJoined'"},
        {F::Rivet, {"transform=1 0 0 0 0 1 0 0 0 0 1 0 0 0 x 1"}, "'transform'"},
        {F::Rivet, {"WeldSymbol.type=box", "WeldSymbol.radius=x"}, "'WeldSymbol.type'"},
        {F::Rivet, {"WeldSymbol.type=cone", "WeldSymbol.radius=1"}, "W Specificed WeldSymbol"},
        {F::Rivet,
         {"WeldSymbol.type=prism", "WeldSymbol.radius=1", "WeldSymbol.height=2"},
         nullptr,
         "symbol 3 1 2 3"},
        {F::ArcWeld, {"contour=", "length=2"}, "'contour' for VorArcWeldFeature", "Length 2"},
        {F::Datum, {"length=2"}, nullptr, "property length 2"},
        {F::Datum, {"controlDirections=true false"}, "'controlDirections'"},
        {F::Datum, {"controlDirections=true 1 false"}, "'controlDirections'"},
        {F::Datum, {"Section.origin=1 2 3"}, "W Specificed Section"},
        {F::Datum, {"GeneralAttribute"}, "M GeneralAttribute label encoding"},
        {F::Datum, {"GeneralAttribute[x]=1"}, "|GeneralAttribute[x]"},
        {F::Datum, {"GeneralAttribute[-1]=1"}, "label encoding"},
        {F::Datum, {"GeneralAttribute[0].ListValue[-2]=1"}, "label encoding"},
        {F::Datum,
         {"GeneralAttribute[0]=junk", "GeneralAttribute[0].ListValue[0]=lost",
          "GeneralAttribute[2000000000].ListValue[2000000000]=b",
          "GeneralAttribute[2000000000].ListValue[1]=a",
          "GeneralAttribute[2000000000]=1;1;M;1;v;6;-1;0;0;;0;;"},
         nullptr,
         "attribute M v   -1 6 0 a b \n"},
        {F::Hole, {elements, "HolePosition[3].position=1 2 3"}, nullptr, "Position 1 2 3"},
        {F::Hole, {elements, "HolePosition[x].position=1 2 3"}, nullptr},
        {F::Hole,
         {elements, "HolePosition[2147483647].position=1 2 3"},
         "M Unrecognised attribute for VorHolePosition. Skipping"},
        {F::Hole,
         {elements, "HolePosition[0].direction=1 2"},
         "M Unrecognised value for attribute 'direction' for VorHolePosition."},
        {F::Hole,
         {elements, "direction=1 2 3 4"},
         "W Unexpected value for attribute 'direction' required by VorHoleFeature. Skipping "
         "attribute...|Value : 1 2 3 4"},
        {F::Hole, {elements, "HoleComponent[1].diameter=1"}, "inconsistent"},
        {F::Hole,
         {elements, "CounterSink[0]=1"},
         "M Unrecognised attribute for VorCounterSink. Skipping attribute...|"},
        {F::Hole,
         {elements, "CounterBore[1].length=x"},
         "W Unrecognised value for attribute 'length' for VorCounterBore."},
        {F::Hole, {elements, "CounterBore[1].faces=-1,4"}, nullptr, "VorCounterBore \nface 4"},
        {F::Hole,
         {elements, "CounterBore[1].faces=a,b"},
         "W Unrecognised value for attribute 'faces' for VorCounterBore."},
        {F::Hole,
         {elements, "CounterBore[1].Thread.offset=x"},
         "M Unrecognised value for attribute 'offset' on VorThread."},
        {F::Hole,
         {elements, "HoleComponent[2].Thread[0=1"},
         "M Unrecognised attribute for VorHoleComponent. Ignoring"},
        {F::Hole,
         {elements, "HoleComponent[2].Thread[2000000000].pitch=1"},
         "attribute for VorHoleComponent"},
        {F::Threaded,
         {"Thread[2000000000].pitch=1"},
         "M Unrecognised attribute for VorThreadedFeature. Ignoring"},
        {F::Threaded, {"Thread[-5].pitch=1", "Thread[0]=1"}, nullptr},
        {F::Threaded, {"Thread[2].pitch=x"}, "W Unrecognised value for attribute 'pitch' on VorThread."},
        {F::Threaded,
         {"Thread[0].colour=x"},
         "M Unrecognised attribute for VorThread. Skipping attribute...|colour"},
        {F::Threaded, {"inside=1"}, "W Unrecognised value for attribute 'inside' on VorThreadedFeature."},
        {F::Threaded, {"start=12 48"}, "M Unrecognised value for attribute 'start'"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.keys.back());
        const Messages quiet(VorInfo::VorERROR);
        Jt::PMIAttrGeneric record = entity(c.subType, c.keys);
        // Comes after the damaged keys, so finding "Revision B" shows that reading went on past
        // them.
        record.properties.push_back({"revision", "B"});
        const VorEntityPtr<F> feature = read(record);
        ASSERT_TRUE(feature);
        EXPECT_THAT(FeatureText(*feature).text(), AllOf(HasSubstr("Revision B"), HasSubstr(c.holds)));
        // One matcher in ElementsAre stands for exactly one fault, so reporting the same value
        // twice fails as well.
        if (c.fault)
            EXPECT_THAT(takeFaults(), ElementsAre(HasSubstr(c.fault)));
        else
            EXPECT_THAT(takeFaults(), IsEmpty());
    }
}

TEST_F(FeatureReading, AnEntityOfNoKnownKindIsSkipped) {
    Jt::PMIAttrGeneric nameless = entity(F::Hole);
    // Drops the subtype as well, which entity puts into each record.
    nameless.properties.clear();
    // The second record has two subtypes, HoleFeature and then ArcWeldFeature. The fault names the
    // later, which does not go with the type code of a hole. In the last, one unknown element name
    // costs the whole hole.
    const std::pair<Jt::PMIAttrGeneric, const char*> cases[] = {
        {nameless, "Missing: subtype"},
        {entity(F::Hole, {"subtype=ArcWeldFeature"}), "Value: ArcWeldFeature"},
        {entity(F::Hole), "Missing : holeElements"},
        {entity(F::Hole, {"holeElements=HoleComponent,Washer"}), "Value : HoleComponent,Washer"},
    };
    for (const auto& [record, context] : cases) {
        EXPECT_FALSE(read(record));
        EXPECT_THAT(takeFaults(), ElementsAre(EndsWith(std::string("Skipping feature...|") + context)));
    }
}

TEST_F(FeatureReading, AHoleMayHaveAsManyPositionsAsItHasKeys) {
    Texts keys{"holeElements=HoleComponent"};
    // Runs from 2999 down to 0. With the highest index first, a limit on indices cannot be taken
    // from the positions read so far.
    for (int i = 3000; i-- > 0;) keys.push_back("HolePosition[" + std::to_string(i) + "].position=0 0 0");
    // The feature is held by a temporary pointer, which lives just long enough for the count to be
    // read.
    EXPECT_EQ(static_cast<VorHoleFeature&>(*read(entity(F::Hole, keys))).numHolePositions(), 3000);
}

TEST_F(FeatureReading, PolylinesStayWithinTheirArrays) {
    const auto linesOf = [&](std::vector<int> indices, std::vector<int> ends,
                             std::vector<std::int16_t> styles) {
        Jt::PMIAttrGeneric record = entity(F::Datum);
        // The 12 floats make 4 vertices of 3 numbers, so an index may be 4 at most, the end of the
        // last line.
        record.polylines = {.dimension = 3,
                            .indices = indices,
                            .vertices = std::vector<float>(12),
                            .flags = 0x201,
                            .groupEnds = ends,
                            .words = styles};
        // Returned as a copy, since the feature dies with the temporary.
        return read(record)->getImpl()->polylines;
    };
    // A start below 0, an end before its start, and an end past the 4 vertices. Each costs all the
    // lines, not just the bad one.
    for (const std::vector<int>& bad : {std::vector{-1, 2}, {0, 3, 2}, {0, 5}})
        EXPECT_TRUE(linesOf(bad, {}, {}).empty());
    // Four lines with the group ends 2 and 3. An end is one more than the number of lines up to
    // it, so 2 closes after the first line, which takes 5, and 3 after the second, which takes 6.
    // The two lines beyond the last end keep 6.
    const Polylines lines = linesOf({0, 1, 2, 3, 4}, {2, 3}, {5, 6});
    EXPECT_THAT(lines.styles, ElementsAre(5, 6, 6, 6));
    EXPECT_EQ(lines.colourComponents, 3);
    EXPECT_THAT(lines.colours, IsEmpty());
}

TEST_F(FeatureReading, ASeamTakesOnlyAMeshWhoseArraysAgree) {
    // Two strips of three indices each and an empty third from 6 to 6, which does not count. For 4
    // vertices there are 12 colour numbers and 8 texture numbers.
    const Jt::PolygonData good{.dimension = 3,
                               .primIndices = {0, 3, 6, 6},
                               .vertIndices = {0, 1, 2, 2, 1, 3},
                               .hasColours = true,
                               .hasTexCoords = true,
                               .vertices = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0},
                               .colours = std::vector<float>(12),
                               .texCoords = std::vector<float>(8)};
    // The number is the count of strips expected: 0 for a set without any, -1 for no set at all.
    // The damaged ones have a wrong dimension, an end past the 6 indices, a vertex 4 where 3 is
    // the last, and normals announced but absent.
    const std::pair<void (*)(Jt::PolygonData&), int> cases[] = {
        {[](Jt::PolygonData&) {}, 2},
        {[](Jt::PolygonData& p) { p.primIndices.clear(); }, 0},
        {[](Jt::PolygonData& p) { p.dimension = 2; }, -1},
        {[](Jt::PolygonData& p) { p.primIndices.back() = 7; }, -1},
        {[](Jt::PolygonData& p) { p.vertIndices[5] = 4; }, -1},
        {[](Jt::PolygonData& p) { p.hasNormals = true; }, -1},
    };
    for (const auto& [change, strips] : cases) {
        Jt::PMIAttrGeneric record = entity(F::ArcWeld);
        // The assignment copies good before the change is made, so each case starts from a whole
        // mesh.
        change(record.polygon = good);
        const VorEntityPtr<F> seam = read(record);
        const auto& set = stateOf<VorArcWeldFeatureImpl>(*seam).lightweight;
        // A set may report a negative count when it is empty; max turns that into 0 and keeps -1
        // for a missing set.
        EXPECT_EQ(set ? std::max(set->numOfSets(), 0) : -1, strips);
        const Jt::PolygonData& again = recordOf(seam).polygon;
        // A mesh that was refused or has no strips must not be written either, hence 0 vertices.
        EXPECT_EQ(again.numVertices(), strips > 0 ? 4 : 0);
    }
}

TEST_F(FeatureReading, AChildThatDoesNotFitItsGroupStaysOnItsOwn) {
    PMIDataManager manager;
    FeatureImport features(*node, faults);
    for (F::SubType subType : {F::Group, F::Rivet, F::Datum}) {
        manager.AddPMIDataGeneric(entity(subType), JtCADTag(), 0);
        // The size after adding serves as the id, so the group is 1, the rivet 2 and the datum 3.
        features.readFeature(manager.pmiDataGenericArray().back(), int(manager.pmiDataGenericArray().size()));
    }
    // Links from parent to child: the group to itself, to the rivet twice, to the datum, to an
    // unknown 9, then from 9 and from a datum that is no group. Just two of these are reported.
    for (const auto& [from, to] : {std::pair{1, 1}, {1, 2}, {1, 2}, {1, 3}, {1, 9}, {9, 2}, {3, 2}})
        features.readAssociation({from, 101}, {to, 101}, {});
    features.readAssociation({9, 101}, {1, 49}, {});
    features.handOver();
    EXPECT_THAT(takeFaults(), ElementsAre(StartsWith("M A VorFeatureGroup cannot have"),
                                          StartsWith("M Could not add child")));
    F* group = nullptr;
    // The rivet has moved into the group, which leaves the group and the datum in the node. Its
    // repeated link still counts as one child.
    ASSERT_TRUE(node->numFeatures() == 2 && node->getFeature(0, group));
    EXPECT_EQ(static_cast<VorFeatureGroup*>(group)->numFeatures(), 1);
}

// Built by setters, features with such gaps are left out of an export. Once they have been read
// from an entity they must be written again, or loading and saving would lose them.
TEST_F(FeatureReading, WhatIsIncompleteInAFileIsNotLostToTheNextOne) {
    const struct {
        F::SubType subType;
        Texts keys;
    } cases[] = {
        {F::Hole, {"HoleComponent[0].Thread[0].method=cut", "holeElements=HoleComponent,CounterSink"}},
        {F::Threaded, {"Thread[0].pitch=2", "Thread[0].shaftDiameter=3"}},
        {F::Threaded, {}},
        {F::Group, {}},
    };
    for (const auto& [subType, keys] : cases) {
        const VorEntityPtr<F> feature = read(entity(subType, keys));
        ASSERT_TRUE(feature);
        const Texts written = keysOf(feature);
        EXPECT_FALSE(written.empty());
        // More keys than were given may appear, as standard values are written too, but none may
        // be missing.
        EXPECT_THAT(written, IsSupersetOf(keys));
        EXPECT_THAT(takeFaults(), IsEmpty());
    }
}

TEST_F(FeatureReading, WhateverIsMadeOfMangledKeysCanBeWrittenAgain) {
    // The fixed seed makes a failure repeatable with the same build.
    std::mt19937 random(1);
    const Messages quiet(VorInfo::VorERROR);
    const char* const pieces[] = {"[", "]", "-", "2147483647", " ", ",", ".", ";", "nan", "Thread[", ""};
    const auto mangle = [&](std::string text) {
        // May equal the length, in which case the piece is appended.
        const std::size_t at = random() % (text.size() + 1);
        // One time in three everything from at onwards is cut away; otherwise 0 to 3 characters
        // are replaced. The empty piece makes this a plain deletion.
        return JtString(
            text.replace(at, random() % 3 ? random() % 4 : text.npos, pieces[random() % std::size(pieces)]));
    };
    for (const F::SubType subType : {F::Threaded, F::Hole, F::Datum, F::ResistanceWeld}) {
        const Texts keys = keysOf(sampleFeature(subType, 3, "path"));
        for (int round = 0; round < 40; ++round) {
            Jt::PMIAttrGeneric record = entity(subType, keys);
            // Skips the first two properties, the subtype from entity and the one that keysOf
            // lists first. With those whole, the kind stays known and the mangling reaches the
            // keys behind it.
            for (PMIKeyValue& property : std::span(record.properties).subspan(2))
                if (JtString& text = random() % 2 ? property.key : property.value; random() % 4 == 0)
                    text = mangle(text.utf8());
            // The import may refuse the feature; whatever it does return has to survive an export.
            if (const VorEntityPtr<F> feature = read(record)) write({feature});
            EXPECT_LT(takeFaults().size(), 2 * keys.size());
        }
    }
}

} // namespace
