/*
 * Checks how strip, line and point sets store primitives and hand them back. Data comes in as
 * arrays through addPrim(), or as indices over vertex records that the set or a common pool
 * already has, and Prim or getInternal() reads the result. Refused input has to leave the number
 * of primitives as it was, so the tests count them. The rest covers the journal of calls, lines
 * added under the CAE option, and the draw style of lines.
 */
#include "Shapes.h"

#include <Folder.h>

#include <quill/core/VorEnvironment.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorPolygonSet.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/attributes/Attributes.h>

namespace {

using Factory = VorEntityFactory;
using ShapeTest = LibraryTest;

TEST_F(ShapeTest, StoresPerVertexWhateverWasGiven) {
    // Whichever bindings are asked for, the set reports per vertex, since addPrim() spreads
    // shorter arrays over the vertices.
    const auto set = hold(Factory::createTriStripSet(perPrim, perFacet, perPrim));
    VorShape::Binding norms, colors, textures;
    set->getBindings(norms, colors, textures);
    EXPECT_THAT((std::vector{norms, colors, textures}), ElementsAre(perVertex, perVertex, perVertex));

    Floats verts = square(), pairs = {0, 0, 1, 0, 0, 1, 1, 1}, normal = {0, 0, 1};
    Floats twoColors = {1, 0, 0, 0, 1, 0};
    ASSERT_TRUE(set->addPrim(verts.data(), 4, normal.data(), 1, twoColors.data(), 2, pairs.data(), 4, 7));
    const Prim prim(*set);
    EXPECT_EQ(prim.verts, verts);
    EXPECT_THAT(prim.norms, ElementsAre(0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1));
    // A strip of four vertices has two facets, hence two colours. Vertex 0 gets the first and
    // vertex 1 the second, which also fills up vertices 2 and 3.
    EXPECT_THAT(prim.colors, ElementsAre(1, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0));
    EXPECT_EQ(prim.textures[0], pairs);
}

TEST_F(ShapeTest, RefusesArraysThatDontFitAndKeepsTheShapeAsItWas) {
    VorShape::TextureChannelBindings dims[8] = {VorShape::Vor3D_CHANNEL_BINDINGS};
    const auto solid = hold(Factory::createTriStripSet(none, none, dims));
    const auto plain = hold(Factory::createTriStripSet());
    Floats verts = square(), coords(12);
    float* channel0[8] = {coords.data()};
    // Channel 0 is left out and channel 1 has values, though the plain set was made without any
    // channel.
    float* channel1[8] = {nullptr, coords.data()};
    int four[8] = {4, 4}, three[8] = {3};
    Messages warnings, errors(VorInfo::VorERROR);

    // These lack vertices, have a negative count, or count normals or colours that have no array.
    EXPECT_FALSE(plain->addPrim(nullptr, 4, nullptr, 0, nullptr, 0, nullptr, 0, 0));
    EXPECT_FALSE(plain->addPrim(verts.data(), -1, nullptr, 0, nullptr, 0, nullptr, 0, 0));
    EXPECT_FALSE(plain->addPrim(verts.data(), 4, nullptr, 4, nullptr, 0, nullptr, 0, 0));
    EXPECT_FALSE(plain->addPrim(verts.data(), 4, nullptr, 0, nullptr, 1, nullptr, 0, 0));
    EXPECT_THAT(warnings.text(), HasSubstr("VorTriStripSet::addPrim()\nFailed.\n"));
    EXPECT_FALSE(plain->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, channel1, four, 0));
    EXPECT_THAT(errors.text(),
                HasSubstr("VorTriStripSet::addPrim()\n Channel 1 has texture coordinates values specified"));
    // First there are three coordinates for four vertices, then none for a channel that was
    // declared.
    EXPECT_FALSE(solid->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, channel0, three, 0));
    EXPECT_FALSE(solid->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, nullptr, 0, 0));
    EXPECT_FALSE(solid->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, coords.data(), 4, 0))
        << "pairs for triples";
    EXPECT_TRUE(solid->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, channel0, four, 0));
    EXPECT_EQ(plain->numOfSets(), 0);
    EXPECT_EQ(solid->numOfSets(), 1);
}

TEST_F(ShapeTest, TakesManyPrimitivesOverItsRecordsOrNone) {
    struct Case {
        const char* why; // empty: accepted
        // A start tells where a primitive begins in indices, and one more entry gives the total:
        // {0, 3, 7} means indices 0 to 2 and 3 to 6.
        Indices starts, indices;
        unsigned group = 0;
    };
    // Starts must begin at 0, rise, and end at the number of indices. In the case with 0x7FFFFFFF
    // the last step, 3 - 0xFFFFFFFE, wraps round to 5 in 32 bits, so lengths alone would look
    // right and the entries themselves have to be compared. Index 4 is out of bounds because the
    // square has records 0 to 3.
    const Case strips[] = {
        {"", {0, 3, 7}, {0, 1, 2, 3, 2, 1, 0}, 5},
        {"starting index is not correct", {1, 3}, {0, 1, 2}},
        {"starting index is not correct", {0, 2}, {0, 1, 2}},
        {"Numsets is zero", {0}, {}},
        {"primStartingIndices[ 2 ] is less than primStartingIndices[ 1 ]", {0, 3, 3}, {0, 1, 2}},
        {"monotonically increasing", {0, 0x7FFFFFFF, 0xFFFFFFFE, 3}, {0, 1, 2}},
        {"inconsistent for the shape type", {0, 3, 4}, {0, 1, 2, 3}},
        {"element 1 is out of bounds", {0, 3}, {0, 4, 2}},
    };
    const auto run = [](VorShape& shape, const Case& c) {
        Messages warnings;
        Indices starts = c.starts, indices = c.indices;
        const int before = shape.numOfSets();
        const int ok = shape.addPrims(unsigned(starts.size()) - 1, starts.data(), indices.data(),
                                      unsigned(indices.size()), c.group);
        EXPECT_EQ(ok, !*c.why);
        // An empty text is found in any output, so this line checks refused cases only.
        EXPECT_THAT(warnings.text(), HasSubstr(c.why));
        EXPECT_EQ(shape.numOfSets(), before + (ok ? int(starts.size()) - 1 : 0)) << c.why;
    };
    const auto set = hold(Factory::createTriStripSet());
    addStrip(*set, square(), 5);
    for (const Case& c : strips) run(*set, c);

    unsigned count, *starts, *indices, total;
    ASSERT_TRUE(set->getInternal(count, starts, indices, total));
    // Only the first case was accepted. Its starts follow the square's four indices, so 3 becomes
    // 7 and 7 becomes 11, while its indices stay as given because they name records of this set.
    EXPECT_THAT(taken(starts, int(count) + 1), ElementsAre(0, 4, 7, 11));
    EXPECT_THAT(taken(indices, int(total)), ElementsAre(0, 1, 2, 3, 0, 1, 2, 3, 2, 1, 0));
    EXPECT_THAT(indicesOf(*set, 1), ElementsAre(0, 1, 2));

    const auto lines = hold(Factory::createLineStripSet());
    addStrip(*lines, square());
    run(*lines, {"", {0, 2}, {3, 1}});
    // The same input is refused once it has a face group other than 0.
    run(*lines, {"only supported for VorTriStripSet", {0, 2}, {3, 1}, 1});
    const auto points = hold(Factory::createPointSet());
    addStrip(*points, square());
    run(*points, {"", {0, 1}, {3}});
}

TEST_F(ShapeTest, SharesThePoolThatItWasMadeOn) {
    const auto pool =
        hold(Factory::createVertexPool(VorVertexPool::VorNONE, VorVertexPool::VorNONE, nullptr));
    Floats verts = square();
    int first, end;
    ASSERT_TRUE(pool->addVertices(verts.data(), 4, nullptr, 0, nullptr, 0, nullptr, nullptr, first, end));
    const auto a = hold(Factory::createTriStripSet(pool)), b = hold(Factory::createTriStripSet(pool));
    unsigned strip[] = {0, 1, 2, 3}, triangle[] = {3, 2, 1};
    EXPECT_TRUE(a->addPrim(4, strip, 0));
    EXPECT_TRUE(b->addPrim(3, triangle, 0));
    // The indices 3, 2, 1 pick the pool's corners from the last one backwards.
    EXPECT_EQ(Prim(*b).verts, (Floats{1, 1, 0, 0, 1, 0, 1, 0, 0}));
    VorVertexPool* shared = nullptr;
    EXPECT_TRUE(b->getVertexPool(shared));
    EXPECT_EQ(shared, pool.get());
}

TEST_F(ShapeTest, NumbersLinesAndPointsWhileCaeDataIsOn) {
    // The option belongs to the environment and not to one set, so it is switched off again before
    // it can reach other tests.
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1);
    const auto lines = hold(Factory::createLineStripSet());
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(addStrip(*lines, square(float(i))));
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 0);
    EXPECT_EQ(lines->numOfSets(), 3);
    EXPECT_EQ(Prim(*lines, 2).verts, square(2)) << "sorted by their numbers, they keep their order";
}

TEST_F(ShapeTest, AnswersForAPrimitiveThatIsNotThere) {
    const auto set = hold(Factory::createTriStripSet());
    Messages warnings;
    const Prim prim(*set, 0);
    EXPECT_FALSE(prim.ok);
    EXPECT_THAT(prim.verts, IsEmpty());
    EXPECT_THAT(warnings.text(),
                HasSubstr("VorTriStripSet::getInternal()\nSet index out of range.  Aborting...\n"));
}

TEST(ShapeJournal, NamesTheCoordinatesOfEachChannel) {
    const std::string journal = journalOf([] {
        VorShape::TextureChannelBindings dims[8] = {VorShape::VorNO_CHANNEL_BINDINGS,
                                                    VorShape::Vor1D_CHANNEL_BINDINGS};
        VorTriStripSet* set = Factory::createTriStripSet(none, none, dims);
        Floats verts = square(), coords = {1, 2, 3, 4};
        float* channels[8] = {nullptr, coords.data()};
        int counts[8] = {0, 4};
        // A 1D channel takes one value for each vertex, so four values fit the square.
        set->addPrim(verts.data(), 4, nullptr, 0, nullptr, 0, channels, counts, 0);
        set->unref();
    });
    EXPECT_THAT(journal,
                HasSubstr("type=\"VorShape::TextureChannelBindings[8]\" "
                          "value=\"VorShape::VorNO_CHANNEL_BINDINGS VorShape::Vor1D_CHANNEL_BINDINGS "));
    EXPECT_THAT(journal, HasSubstr("<Param use=\"input\" name=\"textureCoords\" type=\"float**\">\n"
                                   "<Field name=\"textureCoords[0]\" type=\"float*\" value=\"\"/>\n"
                                   "<Field name=\"textureCoords[1]\" type=\"float*\" value=\"1 2 3 4\"/>\n"));
}

TEST_F(ShapeTest, KeepsTheDrawStyleOfLines) {
    const VorEntityPtr lines = static_cast<_VorLineStripSet*>(Factory::createLineStripSet());
    const auto style = [&] {
        VorLineStripSet::lineType type;
        float width;
        lines->getDrawStyle(type, width);
        return std::pair(type, width);
    };
    struct Case {
        int type;
        float width;
        int ok, typeAfter;
        float widthAfter;
    };
    // Each case starts from the style that the one before left. Width 0 keeps the present width,
    // so VorDASHED still has 2. The unknown type 99 is passed over while its width 3 is taken, and
    // the call succeeds. A negative width fails and changes nothing with a known type, but
    // together with 99 it puts the style back to solid and width 1.
    for (const Case& c :
         {Case{VorLineStripSet::VorCENTER_DASHED, 2, 1, VorLineStripSet::VorCENTER_DASHED, 2},
          Case{VorLineStripSet::VorSOLID, -1, 0, VorLineStripSet::VorCENTER_DASHED, 2},
          Case{VorLineStripSet::VorDASHED, 0, 1, VorLineStripSet::VorDASHED, 2},
          Case{99, 3, 1, VorLineStripSet::VorDASHED, 3}, Case{99, -1, 0, VorLineStripSet::VorSOLID, 1},
          Case{VorLineStripSet::VorRAILWAY, 1, 1, VorLineStripSet::VorRAILWAY, 1},
          Case{VorLineStripSet::VorSOLID, 1, 1, VorLineStripSet::VorSOLID, 1}}) {
        EXPECT_EQ(lines->setDrawStyle(VorLineStripSet::lineType(c.type), c.width), c.ok);
        EXPECT_EQ(style(), std::pair(VorLineStripSet::lineType(c.typeAfter), c.widthAfter));
    }
    const Jt::SharedPtr shared = new JtLineStyle; // by all lines of a file that look alike
    lines->setJtLineStyle(shared.get());
    // The set has to write to a style of its own here; a change in place would give the shared one
    // width 9.
    lines->setDrawStyle(VorLineStripSet::VorDOTTED, 9);
    EXPECT_EQ(shared->lineWidth(), 1);
}

} // namespace
