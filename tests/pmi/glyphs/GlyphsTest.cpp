/*
 * Checks how glyphs are built, filled, traced, kept in sets and taken into a file. An outline
 * glyph becomes triangles when it is added to a set, so filled() adds it to a new set, reads the
 * character back and unpacks it into a plain record whose area and border can be measured. Other
 * tests write such records by hand to run the border and strip functions alone. The last two use
 * the static table of sets, where the first set has the number -1, and the separate numbering of a
 * file.
 */
#include "Library.h"

#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/VorPMIOutlineGlyph.h>
#include <quill/pmi/VorPMIPolygonGlyph.h>
#include <quill/pmi/glyphs/Polygons.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <gmock/gmock.h>

#include <climits>
#include <cmath>
#include <numbers>
#include <random>

using testing::ElementsAre;
using testing::HasSubstr;
using Table = VorPMIGlyphSetTable;

namespace {

// Unpacks a glyph into a record that can be compared and measured. The cast is unchecked, so the
// glyph must really be a polygon glyph.
Jt::PolygonData internals(const VorPMIGlyph* glyph) {
    Jt::PolygonData r;
    int indexLength, typesLength, count, *types, *starts, *corners;
    float *vertices, *normals, *colours, *texCoords;
    if (!static_cast<const VorPMIPolygonGlyph*>(glyph)->getInternals(r.dimension, indexLength, typesLength,
                                                                     count, types, starts, corners, vertices,
                                                                     normals, colours, texCoords))
        return r;
    r.primTypes = taken(types, typesLength);
    r.primIndices = taken(starts, indexLength);
    // Needs primIndices filled first, as its last entry is the number of vertex indices.
    r.vertIndices = taken(corners, r.primIndices.back());
    r.vertices = taken(vertices, count * r.dimension);
    r.normals = taken(normals, count * r.dimension);
    r.colours = taken(colours, count * 3);
    r.texCoords = taken(texCoords, count * 2);
    return r;
}

/// Of the strips of a flat record, counter-clockwise ones counting above 0.
double areaOf(const Jt::PolygonData& r) {
    double twice = 0;
    for (int p = 0; p < r.numPrimitives(); ++p)
        for (int k = r.primIndices[p]; k + 2 < r.primIndices[p + 1]; ++k) {
            const float *a = &r.vertices[2 * r.vertIndices[k]], *b = &r.vertices[2 * r.vertIndices[k + 1]],
                        *c = &r.vertices[2 * r.vertIndices[k + 2]];
            // Twice the signed area of one triangle. Triangles in a strip alternate in direction,
            // so odd ones are negated: the strip (0,0), (1,0), (0,1), (1,1) gives 1 and -1, which
            // add up to 2 and an area of 1.
            const double turn = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
            twice += (k - r.primIndices[p]) % 2 ? -turn : turn;
        }
    return twice / 2;
}

// Closed lines laid end to end. ends has one entry more than there are lines, and its last entry
// is the number of points.
struct Outline {
    std::vector<int> ends;
    std::vector<float> points;
};
Outline outlineOf(const Jt::PolygonData& record) {
    int dimension, lines, *ends;
    float* points;
    if (!quill::polygonDataOutline(record, "Test", dimension, lines, ends, points)) return {};
    // Worked out before ends goes to taken, so that ends is not read after that.
    const int count = ends[lines] * dimension;
    return {taken(ends, lines + 1), taken(points, count)};
}

// outer is 1 for a filled outline and 0 for a hole. Each type holds from the vertex at the same
// place in starts; the default is one run of straight lines from vertex 0.
struct Loop {
    int outer;
    std::vector<double> vertices;
    std::vector<int> types{1}, starts{0};
};
// Counter-clockwise when both coordinates rise. Swapping the two x values, as the B case does,
// reverses the direction.
Loop box(int outer, double x0, double y0, double x1, double y1) {
    return {outer, {x0, y0, x1, y0, x1, y1, x0, y1}};
}
// A circle of four cubic Bézier curves: the starting point and three more per quarter make 13
// points, the last equal to the first. 0.5523 is the usual handle length for a radius of 1.
Loop ring(int outer, double x, double y, double r) {
    const double k = 0.5523 * r;
    return {outer,
            {x + r, y,     x + r, y + k, x + k, y + r, x,     y + r, x - k, y + r, x - r, y + k, x - r,
             y,     x - r, y - k, x - k, y - r, x,     y - r, x + k, y - r, x + r, y - k, x + r, y},
            {3}};
}

struct Glyphs : LibraryTest {
    static VorEntityPtr<VorPMIPolygonGlyph> polygonGlyph() {
        return static_cast<VorPMIPolygonGlyph*>(
            VorEntityFactory::createGlyph(VorEntity::VorPMIPOLYGONGLYPH, 2));
    }
    // A height above 1 takes the glyph out of the range 0 to 1, which makes a set warn.
    static VorEntityPtr<VorPMIPolygonGlyph> triangle(float height = 1) {
        const auto glyph = polygonGlyph();
        const float corners[] = {0, 0, 1, 0, 0, height};
        glyph->addPrimitive(1, 3, corners);
        return glyph;
    }
    /// What a set makes of these outlines; empty when it refuses them.
    static Jt::PolygonData filled(const std::vector<Loop>& loops, int optimise = 0) {
        const VorEntityPtr<VorPMIOutlineGlyph> glyph =
            static_cast<VorPMIOutlineGlyph*>(VorEntityFactory::createGlyph(VorEntity::VorPMIOUTLINEGLYPH, 0));
        for (const Loop& l : loops)
            EXPECT_TRUE(glyph->addOutlineLoop(l.outer, int(l.types.size()), l.types.data(), l.starts.data(),
                                              int(l.vertices.size() / 2), l.vertices.data()));
        int font = 0;
        VorPMIGlyph* back = nullptr;
        Table::addGlyphSet("", 0, nullptr, nullptr, font);
        if (!Table::addGlyphSetCharacter(font, 'x', glyph.get(), optimise)) return {};
        Table::getGlyphSetCharacter(font, 'x', back);
        // The temporary pointer lives until the end of the full expression, so it holds the glyph
        // while internals copies the arrays.
        return internals(VorEntityPtr<VorPMIGlyph>(back).get());
    }
};

TEST_F(Glyphs, PrimitivesShareEqualVerticesAndFormRuns) {
    const auto glyph = polygonGlyph();
    // again starts with -0.0f, which has to count as equal to 0, or that vertex would be stored
    // twice.
    const float strip[] = {0, 0, 1, 0, 0, 1, 1, 1}, again[] = {-0.0f, 0, 1, 0, 0, 1};
    const float up[] = {0, 1, 0, 1, 0, 1, 0, 1}, mixed[] = {0, 1, 1, 0, 0, 1};
    Messages errors(VorInfo::VorERROR), warnings;
    ASSERT_TRUE(glyph->setBindings(7, 0, 0));
    // Refused for missing normals, for type 4 and for having two vertices. The exact indices
    // checked below show that none of them leaves data behind.
    EXPECT_FALSE(glyph->addPrimitive(1, 4, strip) || glyph->addPrimitive(4, 4, strip, up, nullptr, nullptr) ||
                 glyph->addPrimitive(1, 2, strip, up, nullptr, nullptr));
    EXPECT_TRUE(glyph->addPrimitive(1, 4, strip, up, nullptr, nullptr) &&
                glyph->addPrimitive(1, 3, again, mixed, nullptr, nullptr) &&
                glyph->addPrimitive(0, 3, again, mixed, nullptr, nullptr));
    EXPECT_FALSE(glyph->setBindings(0, 0, 0));
    EXPECT_EQ(errors.text(),
              "ERROR: Incorrect normals for bindings\nERROR: Unsupported value for type inputted\n"
              "ERROR: Number of vertices insufficient to create a primitive\n"
              "ERROR: Failed to setBindings as polygonDefinition already contains data\n");
    EXPECT_EQ(warnings.text(), "WARNING: Support for type not currently implemented\n");
    const Jt::PolygonData r = internals(glyph.get());
    // Pairs of a run's end and its type: primitives 1 and 2 have type 1, and the third has type 0.
    EXPECT_THAT(r.primTypes, ElementsAre(2, 1, 3, 0));
    EXPECT_THAT(r.primIndices, ElementsAre(0, 4, 7, 10));
    // A vertex is shared when position and normal both match. The second point of again repeats
    // (1, 0) with another normal and becomes vertex 4; the others are found as 0 and 2.
    EXPECT_THAT(r.vertIndices, ElementsAre(0, 1, 2, 3, 0, 4, 2, 0, 4, 2));
    EXPECT_EQ(r.normals.size(), 10u);

    const VorEntityPtr<VorPMIPolygonGlyph> copy = new VorPMIPolygonGlyph(*glyph);
    // The copy refuses points without normals, so it has taken over the bindings too.
    EXPECT_FALSE(copy->addPrimitive(1, 4, strip));
}

TEST_F(Glyphs, RefuseMoreVerticesThanCanBeCounted) {
    const VorEntityPtr<VorPMIOutlineGlyph> outline =
        static_cast<VorPMIOutlineGlyph*>(VorEntityFactory::createGlyph(VorEntity::VorPMIOUTLINEGLYPH, 0));
    const int type = 1, start = 0;
    const double corners[6] = {};
    const float strip[6] = {};
    // The array holds three points, so the count must be refused before the vertices are read. Two
    // coordinates for each of INT_MAX vertices would also overflow an int.
    EXPECT_FALSE(outline->addOutlineLoop(1, 1, &type, &start, INT_MAX, corners));
    EXPECT_FALSE(polygonGlyph()->addPrimitive(1, INT_MAX, strip));
}

TEST_F(Glyphs, OutlinesAreFilled) {
    constexpr double pi = std::numbers::pi;
    const struct {
        const char* name;
        // In B a hole comes before the box that it cuts, so holes cannot be matched to outlines by
        // their order.
        std::vector<Loop> loops;
        // Worked out by hand. B is a box of 0.8 by 1 less two holes of 0.4 by 0.3. In the case
        // with two types, a curve from (1, 1) to (0, 0) with the control point (0, 1) cuts 1/6 off
        // the unit square.
        double area;
        // Closed lines, holes included. The last case is a cross without its middle square: the
        // four squares left touch at corners, yet their outside has to come back as one line.
        std::size_t borders;
    } cases[] = {
        {"i", {box(1, 0.4, 0, 0.6, 0.6), ring(1, 0.5, 0.8, 0.1)}, 0.12 + pi * 0.01, 2},
        {"B", {box(0, 0.2, 0.1, 0.6, 0.4), box(1, 0.8, 0, 0, 1), box(0, 0.6, 0.6, 0.2, 0.9)}, 0.8 - 0.24, 3},
        {"%",
         {ring(1, 0.2, 0.8, 0.2),
          ring(1, 0.8, 0.2, 0.2),
          {1, {0, 0, 0.1, 0, 1, 1, 0.9, 1}},
          ring(0, 0.8, 0.2, 0.1),
          ring(0, 0.2, 0.8, 0.1)},
         0.1 + 2 * pi * 0.03,
         5},
        {"rings in rings",
         {box(1, 0, 0, 1, 1), box(1, 0.2, 0.2, 0.8, 0.8), box(0, 0.1, 0.1, 0.9, 0.9),
          box(0, 0.3, 0.3, 0.7, 0.7)},
         0.36 + 0.2,
         4},
        {"open parabola", {{1, {0, 0, 0.5, 1, 1, 0}, {2}}}, 1.0 / 3, 1},
        {"line, then two quadratic pieces",
         {{1, {0, 0, 1, 0, 1, 1, 0, 1, 0, 0}, {1, 2}, {0, 2}}},
         5.0 / 6,
         1},
        {"squares that hang together at their corners",
         {{1, {1, 0, 2, 0, 2, 1, 3, 1, 3, 2, 2, 2, 2, 3, 1, 3, 1, 2, 0, 2, 0, 1, 1, 1}}, box(0, 1, 1, 2, 2)},
         4,
         2},
    };
    for (const auto& c : cases)
        for (const int optimise : {0, 1}) {
            const Jt::PolygonData r = filled(c.loops, optimise);
            // Curves become straight pieces, so the area agrees only within a tolerance.
            EXPECT_NEAR(areaOf(r), c.area, 0.004) << c.name;
            EXPECT_EQ(outlineOf(r).ends.size(), c.borders + 1) << c.name;
            // The second filling uses a new set, so a result that depended on earlier sets would
            // differ.
            EXPECT_TRUE(r == filled(c.loops, optimise)) << c.name;
        }
}

TEST_F(Glyphs, BadOutlinesAreRefused) {
    // With four vertices, a start of 1000 is out of range, a type 3 run from vertex 2 has two
    // points and a type 2 run from vertex 3 has one. The later cases are points on one line, a
    // lone hole and a NaN.
    const std::vector<double> four{0, 0, 1, 0, 1, 1, 0, 1};
    const std::pair<Loop, const char*> cases[] = {
        {{1, four, {4}}, "Unsupported value in Outline line type\nERROR: Failed to convert outline loop"},
        {{1, four, {1, 1}, {0, 1000}}, "Failed to convert outline loop"},
        {{1, four, {1, 3}, {0, 2}}, "Failed to convert outline loop"},
        {{1, four, {1, 2}, {0, 3}}, "Failed to convert outline loop"},
        {{1, {0, 0, 1, 1, 2, 2}}, "Could not tessellate face"},
        {{0, four}, "Could not tessellate face"},
        {{1, {0, 0, NAN, 0, 1, 1}, {2}}, "Could not tessellate face"},
    };
    for (const auto& [loop, message] : cases) {
        Messages errors(VorInfo::VorERROR), warnings;
        EXPECT_EQ(filled({loop}).dimension, 0);
        EXPECT_THAT(errors.text() + warnings.text(), HasSubstr(message));
    }
    Messages errors(VorInfo::VorERROR), warnings;
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) { // loops that cross and touch
        std::vector<Loop> loops{{1, {}, {1 + round % 3}}, {0}};
        // Seven points suit each of the three types: six lines, three quadratic curves or two
        // cubic ones. The coarse grid of 0.2 makes points coincide often.
        for (Loop& loop : loops)
            for (int i = 0; i < 14; ++i) loop.vertices.push_back(double(random() % 6) / 5);
        const Jt::PolygonData r = filled(loops, round % 2);
        // Such loops may be refused, but a record that is given has to be sound.
        EXPECT_TRUE(r.dimension == 0 || r.isSound());
    }
}

TEST_F(Glyphs, TheBorderOfTriangles) {
    const Jt::PolygonData square{.dimension = 2,
                                 .primTypes = {1, 1},
                                 .primIndices = {0, 4},
                                 .vertIndices = {0, 1, 2, 3},
                                 .vertices = {0, 0, 1, 0, 0, 1, 1, 1}};
    // The diagonal that both triangles share is not part of the border, and the first point is
    // repeated to close the line.
    EXPECT_THAT(outlineOf(square).points, ElementsAre(0, 0, 1, 0, 1, 1, 0, 1, 0, 0));
    Jt::PolygonData fan = square;
    fan.primTypes = {1, 2};
    // A fan goes around the square where a strip zigzags, hence 3 before 2.
    fan.vertIndices = {0, 1, 3, 2};
    EXPECT_EQ(outlineOf(fan).points, outlineOf(square).points);

    const auto with = [&](auto change) {
        Jt::PolygonData r = square;
        change(r);
        Messages warnings;
        const std::size_t ends = outlineOf(r).ends.size();
        return std::to_string(ends) + " " + warnings.text();
    };
    using R = Jt::PolygonData&;
    // The second triangle runs clockwise, so both pass from vertex 1 to vertex 2 in the same
    // direction, and the shared edge does not cancel as an inner one.
    EXPECT_THAT(with([](R r) { r.primIndices = {0, 3, 6}, r.vertIndices = {0, 1, 2, 1, 2, 3}; }),
                HasSubstr("4 WARNING: Test( ).\nUnable to create closed polyline."));
    EXPECT_EQ(with([](R r) { r.vertices.assign(8, 1); }),
              "0 WARNING: Test( ).\nUnable to create polyline information.\n");
    for (const std::string& said :
         {with([](R r) { r.vertIndices[1] = 4; }), with([](R r) { r.primIndices = {0, 4, 2}; }),
          with([](R r) { r.primIndices = {-1, 4}; }), with([](R r) { r.vertices[0] = NAN; })})
        EXPECT_THAT(said, HasSubstr("0 WARNING: Test( ).\nUnable to return outline"));
}

TEST_F(Glyphs, SingleTrianglesBecomeStripsByIdentifier) {
    // Seven primitives of type 1, the last of them empty. Identifier ends are one past the last
    // primitive, so 0xFFFFFFFF covers 1 to 4 and 3 covers 5 to 7.
    Jt::PolygonData r{.dimension = 2,
                      .primTypes = {7, 1},
                      .primIndices = {0},
                      .flags = Jt::PMI_IDENTIFIERS,
                      .identifierEnds = {5, 8},
                      .identifiers = {0xFFFFFFFF, 3}};
    // Three unit squares in a row, each as two triangles with their own vertices: 18 in all, of
    // which 8 are distinct.
    for (const float x : {0.0f, 1.0f, 2.0f})
        r.vertices.insert(r.vertices.end(), {x, 1, x, 0, x + 1, 1, x + 1, 1, x, 0, x + 1, 0});
    for (int i = 0; i < 18; ++i) r.vertIndices.push_back(i);
    for (const int end : {3, 6, 9, 12, 15, 18, 18}) r.primIndices.push_back(end);
    quill::buildTriStripSetFromPolygonData(r, true);
    ASSERT_TRUE(r.isSound());
    EXPECT_EQ(r.numVertices(), 8);
    EXPECT_EQ(areaOf(r), 3);
    EXPECT_LT(r.numPrimitives(), 6);
    // Ordered as unsigned numbers, so 0xFFFFFFFF comes last.
    EXPECT_THAT(r.identifiers, ElementsAre(3, 0xFFFFFFFF));
    EXPECT_EQ(r.identifierEnds.back(), int(r.primIndices.size()));
    // Equal last starts mean that the empty primitive is still there.
    EXPECT_EQ(r.primIndices.back(), r.primIndices.end()[-2]);
}

TEST_F(Glyphs, TheTableNumbersSetsAndSkipsWhatItCannotTake) {
    const auto small = triangle(), tall = triangle(1.5f), empty = polygonGlyph();
    VorPMIGlyph* glyphs[] = {small.get(), nullptr, tall.get(), tall.get(), small.get(), empty.get()};
    // Codes are kept in 16 bits: -2 comes back as 0xFFFE, while 65536 + 'E' is refused. B has no
    // glyph and F an empty one, so both are skipped, and C goes in despite its height.
    const int codes[] = {'A', 'B', 'C', -2, 65536 + 'E', 'F'};
    int font = 9, other = 9, count = 0, *list = nullptr;
    Messages errors(VorInfo::VorERROR), warnings;
    ASSERT_TRUE(Table::addGlyphSet("Set", 6, codes, glyphs, font));
    const std::string heading = "WARNING: VorPMIGlyphSetTable::addGlyphSet( )\n",
                      skipped = heading + "Failed to add character to the font table: ";
    // The range warning appears once, although two characters use the tall glyph.
    EXPECT_EQ(warnings.text(),
              skipped + "B\n" + heading +
                  "Vertices in GlyphSet not within range 0-1 may effect output when displayed\n" + skipped +
                  "E\n" + skipped + "F\n");
    EXPECT_FALSE(Table::addGlyphSet("Set", 0, nullptr, nullptr, other) ||
                 Table::addGlyphSet("X", 1, nullptr, glyphs, other));
    EXPECT_TRUE(font == -1 && other == 9);
    // Set -1 is the only one, so 0, -2 and INT_MIN name none. Within it A is already taken, and
    // the other two codes are not accepted.
    for (const auto& [inFont, code] :
         {std::pair{font, int('A')}, {font, 65536 + 'G'}, {font, -1}, {0, 'G'}, {-2, 'G'}, {INT_MIN, 'G'}})
        EXPECT_FALSE(Table::addGlyphSetCharacter(inFont, code, small.get()));

    VorString uid;
    VorPMIGlyph** back = nullptr;
    ASSERT_TRUE(Table::getGlyphSet(font, uid, count, list, back));
    EXPECT_EQ(uid, VorString("Set"));
    EXPECT_THAT(taken(list, count), ElementsAre('A', 'C', 0xFFFE));
    EXPECT_TRUE(internals(back[1]) == internals(tall.get()));
    // getGlyphSet hands out a reference with each glyph, which the caller has to give back.
    for (VorPMIGlyph* glyph : taken(back, count)) glyph->unref();

    VorEntityFactory::fini();
    VorEntityFactory::init();
    EXPECT_TRUE(Table::numGlyphSets(count) && count == 0);
}

TEST_F(Glyphs, AFileTakesOnlyTheGlyphsThatItsTextsUse) {
    int unused = 0, font = 0;
    Table::addGlyphSet("Unused", 0, nullptr, nullptr, unused);
    Table::addGlyphSet("Set", 0, nullptr, nullptr, font);
    for (const int code : {'A', 'B'}) Table::addGlyphSetCharacter(font, code, triangle().get());
    Jt::PMIAttrGeneric record;
    // Set has no Z, and -3 names neither of the two sets. The positive 4 stays as it is, without a
    // message.
    record.texts = {{.text = "A Z", .font = font}, {.text = "A", .font = -3}, {.text = "Q", .font = 4}};
    PMIDataManager file;
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    Messages warnings;
    // Cleared first, so that the feature bit checked below comes from this call.
    quill::versionContent.reset();
    ASSERT_TRUE(Table::_registerTextFonts(record, file, faults.get(), nullptr));
    EXPECT_TRUE(quill::versionContent.features() & quill::pmiGlyphs);
    EXPECT_EQ(warnings.text(),
              "WARNING: Character '90' not in font\nWARNING: Invalid iFont on Prim2dTextData at index=1\n");
    EXPECT_EQ(faults->length(), 2);
    // Unused is not written, so Set becomes -1 in the file although it is the second set of the
    // table. The text with the unknown set gets 1.
    EXPECT_TRUE(record.texts[0].font == -1 && record.texts[1].font == 1 && record.texts[2].font == 4);
    std::vector<std::uint16_t> codes;
    std::vector<PMIPolygonData> polygons;
    file.GetFont(-1, codes, polygons);
    EXPECT_THAT(codes, ElementsAre('A'));

    // Copied before the first remap replaces the file's numbers, because the second remap has to
    // start from them too.
    Jt::PMIAttrGeneric renamed = record;
    Table::_remapFontIndices(record, file, {});
    Table::_remapFontIndices(renamed, file, {{"Set", "Unused"}});
    EXPECT_TRUE(record.texts[0].font == font && renamed.texts[0].font == unused);
}

} // namespace
