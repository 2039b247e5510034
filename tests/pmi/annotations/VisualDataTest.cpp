/*
 * Checks the visual data of a note: polygons, polylines, texts with their strokes, colours and
 * opacities. Arrays go in through the public setters and are read back through the getters or
 * looked at in the implementation's records, where equal neighbours are stored as runs. Two
 * structs call the long getters and copy out the arrays that the tests compare. Good data is often
 * written before bad data, because refused polygons clear what was there while refused polylines
 * leave it.
 */
#include "Annotations.h"

#include <quill/core/VorDebug.h>
#include <quill/pmi/visual/Polylines.h>

#include <tuple>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class VisualData : public AnnotationFixture {
  protected:
    struct Polygons {
        explicit Polygons(const VorPMIVisualEntity& entity) {
            int dim, indexCount, typeCount, vertexCount, *types, *starts, *indices;
            bool hasNormals, hasColours, hasTexCoords;
            float *points, *directions, *colours, *texCoords;
            unsigned* ids;
            // Nothing is initialised beforehand, and afterwards only the read of starts is guarded
            // by ok. The getter therefore has to set dim and the counts even when it refuses.
            ok = entity.getVisualPolygonData(dim, indexCount, typeCount, vertexCount, types, starts, indices,
                                             hasNormals, hasColours, hasTexCoords, points, directions,
                                             colours, texCoords, ids);
            // The last start is the number of vertex indices, 9 for the triangles of setTriangles.
            // There is one more start than primitives, hence the indexCount - 1 below.
            vertIndices = taken(indices, ok ? starts[indexCount - 1] : 0);
            normals = taken(directions, dim * vertexCount);
            identifiers = taken(ids, indexCount - 1);
            taken(types, 0), taken(starts, 0), taken(points, 0), taken(colours, 0), taken(texCoords, 0);
        }
        bool ok;
        std::vector<int> vertIndices;
        std::vector<float> normals;
        std::vector<unsigned> identifiers;
    };
    struct Polylines {
        explicit Polylines(const VorPMIVisualEntity& entity) {
            int dim, indexCount, typeCount, *indices, *types, *width, components;
            double *points, *colour;
            VorPMIPolylineStyle* style;
            unsigned* ids;
            ok = entity.getVisualPolylines(dim, indexCount, typeCount, indices, types, points, width, style,
                                           components, colour, ids);
            // The getter spreads the stored groups out again, giving one width and one colour of
            // so many components per polyline.
            widths = taken(width, indexCount - 1);
            colours = taken(colour, components * (indexCount - 1));
            identifiers = taken(ids, indexCount - 1);
            taken(indices, 0), taken(types, 0), taken(points, 0), taken(style, 0);
        }
        bool ok;
        std::vector<int> widths;
        std::vector<double> colours;
        std::vector<unsigned> identifiers;
    };

    // Three triangles on four vertices. hasNormals is passed apart from the pointer so that a test
    // can make the two disagree.
    int setTriangles(const int* starts, const float* normals, bool hasNormals) {
        const int types[] = {3, 0}, indices[] = {0, 1, 2, 1, 3, 2, 2, 3, 0};
        const unsigned ids[] = {7, 7, 9};
        return note.setVisualPolygonData(2, 4, 2, 4, types, starts, indices, hasNormals, false, false, square,
                                         normals, nullptr, nullptr, ids);
    }

    VorPMINote& note = create<VorPMINote>();
    static constexpr float square[] = {0, 0, 1, 0, 0, 1, 1, 1};
    static constexpr int starts[] = {0, 3, 6, 9}, falling[] = {0, 6, 3, 9};
    // The 18 numbers are nine points in two dimensions, as many as starts reaches. 0.1 is no exact
    // float, so comparing with 0.1f shows the stored precision.
    static constexpr double points[18] = {0.1, 0, 1, 1}, box[] = {0, 1, 10, 1, 0, 3.5};
};

TEST_F(VisualData, PolygonsKeepTheirIdentifiersAsRuns) {
    ASSERT_TRUE(setTriangles(starts, square, true));
    Jt::PolygonData& stored = note.getImpl()->pmiData().polygon;
    // An end is one past its last primitive, counted from 1: the two 7s cover primitives 1 and 2
    // and end at 3, and 9 covers the third and ends at 4.
    EXPECT_THAT(stored.identifierEnds, ElementsAre(3, 4));
    const Polygons read(note);
    EXPECT_THAT(read.identifiers, ElementsAre(7, 7, 9));
    EXPECT_EQ(std::pair(read.vertIndices.size(), read.normals.size()),
              std::pair(std::size_t(9), std::size_t(8)));

    // As a damaged file may have them
    stored.identifierEnds = {2, 2, 2};
    // One identifier for three ends that do not rise. The getter must not read past it and gives 5
    // for each triangle.
    stored.identifiers = {5};
    EXPECT_THAT(Polygons(note).identifiers, ElementsAre(5, 5, 5));
    stored.flags = 1;
    EXPECT_THAT(Polygons(note).identifiers, IsEmpty());
    // Readers size the index array by this number, so one far beyond the nine stored indices must
    // be refused rather than followed.
    stored.primIndices.back() = 2'000'000'000;
    EXPECT_FALSE(Polygons(note).ok);
}

TEST_F(VisualData, RefusedPolygonsLeaveNone) {
    const int negative[] = {0, 3, 6, -1};
    for (const auto& [offsets, normals] : {std::pair<const int*, const float*>(starts, square),
                                           {nullptr, nullptr},
                                           {negative, nullptr},
                                           {falling, nullptr}}) {
        // Set again in each round; otherwise a later case would find no polygons even if its own
        // refusal had cleared nothing.
        ASSERT_TRUE(setTriangles(starts, nullptr, false));
        EXPECT_FALSE(setTriangles(offsets, normals, false));
        EXPECT_FALSE(Polygons(note).ok);
    }
}

TEST_F(VisualData, PolylinesThatLookAlikeShareAGroup) {
    const int widths[] = {1, 1, 2};
    const double colours[] = {0.1, 0, 0, 0.1, 0, 0, 0.1, 0, 0};
    ASSERT_TRUE(note.setVisualPolylines(2, 4, 0, starts, nullptr, points, widths, nullptr, 3, colours));
    PMIPolylineSet& stored = note.getImpl()->polylines;
    // Polylines 1 and 2 agree in width and colour and form one group, which ends one past its last
    // polyline. The width 2 starts another.
    EXPECT_THAT(stored.groupEnds, ElementsAre(3, 4));
    const Polylines read(note);
    EXPECT_THAT(read.widths, ElementsAre(1, 1, 2));
    EXPECT_EQ(read.colours.at(6), 0.1f);
    EXPECT_THAT(read.identifiers, IsEmpty());

    quill::pmi::setPolylineSetWidth(stored, 5);
    // Both groups look alike now but are not merged, so the ends stay as they were.
    EXPECT_THAT(stored.groupEnds, ElementsAre(3, 4));
    EXPECT_THAT(Polylines(note).widths, ElementsAre(5, 5, 5));
}

TEST_F(VisualData, RefusedPolylinesLeaveTheOldOnes) {
    const int widths[] = {1, 2, 3}, negative[] = {0, -2};
    const double tooBright[] = {2, 0, 0};
    // The refused calls have, in turn, a negative start, falling starts, a type count without
    // types, a colour component above 1 and five components per colour.
    note.setVisualPolylines(2, 4, 0, starts, nullptr, points, widths);
    EXPECT_FALSE(note.setVisualPolylines(2, 2, 0, negative, nullptr, points));
    EXPECT_FALSE(note.setVisualPolylines(2, 4, 0, falling, nullptr, points));
    EXPECT_FALSE(note.setVisualPolylines(2, 2, 1, starts, nullptr, points));
    EXPECT_FALSE(note.setVisualPolylines(2, 2, 0, starts, nullptr, points, nullptr, nullptr, 3, tooBright));
    EXPECT_FALSE(note.setVisualPolylines(2, 2, 0, starts, nullptr, points, nullptr, nullptr, 5, points));
    EXPECT_THAT(Polylines(note).widths, ElementsAre(1, 2, 3));
    // Unlike the calls above this one is accepted, and it replaces the old polylines with an empty
    // set, for which the getter returns 0.
    EXPECT_TRUE(
        note.setVisualPolylines(2, 1, 0, starts, nullptr, points, widths)); // no polyline, so no width
    EXPECT_THAT(note.getImpl()->polylines.widths, IsEmpty());
    EXPECT_FALSE(Polylines(note).ok);
}

TEST_F(VisualData, NumbersThatAFileWouldChangeAreRefused) {
    const int starts[] = {0, 2};
    const auto takes = [&](int type, int width, int style, double coordinate) {
        const auto look = VorPMIPolylineStyle(style);
        const double line[] = {coordinate, 0, 1, 1};
        return note.setVisualPolylines(2, 2, 1, starts, &type, line, &width, &look);
    };
    // These are edges that still fit: a signed 16-bit number for type and width, 0 to 255 for the
    // style, and a float, which ends near 3.4e38, for coordinates.
    EXPECT_TRUE(takes(32767, -32768, 255, 3e38) && takes(-32768, 32767, 0, -3e38));
    EXPECT_FALSE(takes(32768, 0, 0, 0) || takes(0, 32768, 0, 0) || takes(0, -32769, 0, 0) ||
                 takes(0, 0, 256, 0) || takes(0, 0, -1, 0) || takes(0, 0, 0, 1e39));
    // The width of the second accepted call; a refused call that had stored its data would show
    // another one.
    EXPECT_THAT(Polylines(note).widths, ElementsAre(32767));

    const int type = 32768;
    const double far[] = {0, 0, 1e39, 0, 0, 0}, near[6] = {};
    // Text 0 has to exist, so that the stroke calls below are refused for their numbers and not
    // for a missing text.
    ASSERT_TRUE(note.addVisualTextData("x", near, 1, 0, 0));
    EXPECT_FALSE(note.addVisualTextData("x", far, 1, 0, 0) || note.setVisualFrame(near, near, far) ||
                 note.setVisualTextDataPolyline(0, 2, 2, 1, starts, &type, near) ||
                 note.setVisualTextDataPolyline(0, 2, 2, 0, starts, nullptr, far));
}

// Gives the number of components kept, the fourth component and whether something was reported. It
// reads the last text, so a text must be added even when its colour is refused.
TEST_F(VisualData, ATextKeepsTheComponentsThatItsColourNeeds) {
    const auto stored = [&](int given, std::vector<double> colour) {
        const Messages said;
        note.addVisualTextData(-2, "x", box, given, colour.data(), 0, 0);
        int count, font, components, hasId;
        unsigned id;
        double corners[6], rgba[4];
        VorString text;
        note.numVisualTextData(count);
        note.getVisualTextData(count - 1, font, text, corners, components, rgba, hasId, id);
        return std::tuple(components, rgba[3], !said.text().empty());
    };
    // An alpha of 1 is dropped, leaving 3 components, and the getter still fills in 1 for it. In
    // the next case the fifth component is cut off.
    EXPECT_EQ(stored(4, {1, 0, 0, 1}), std::tuple(3, 1, false));
    EXPECT_EQ(stored(5, {1, 0, 0, 0.5, 7}), std::tuple(4, 0.5, false));
    EXPECT_EQ(stored(3, {1.2, 0, 0}), std::tuple(0, -1, true));
    EXPECT_EQ(stored(2, {1, 0}), std::tuple(0, -1, true));
    EXPECT_EQ(stored(0, {-1, -1, -1, -1}), std::tuple(0, -1, false));
    // Has to follow the checks above, which need the option as it was. At 0 it makes an alpha of 1
    // stay, giving 4 components.
    _VorDebug::setOption(_VorDebug::VorPMI_ALPHA_OPTIMISATION, 0);
    EXPECT_EQ(stored(4, {1, 0, 0, 1}), std::tuple(4, 1, false));
    float height;
    // The corners in box lie at y 1 and 3.5, hence 2.5.
    EXPECT_TRUE(note.getVisualTextHeight(height) && height == 2.5f);
}

TEST_F(VisualData, TheStrokesOfATextStayWhileOthersComeAndGo) {
    for (int i : {0, 1}) {
        note.addVisualTextData("x", box, 1, 0, 0);
        EXPECT_TRUE(note.setVisualTextDataPolyline(i, 2, 2 + i, 0, starts, nullptr, points));
    }
    int dim, indexCount, typeCount, *indices, *types;
    double *held, *again;
    // held points into the note's own storage. The removal shifts this text to index 0 and twenty
    // more texts follow, yet its strokes must keep their address.
    ASSERT_TRUE(note.getVisualTextDataPolyline(1, dim, indexCount, typeCount, indices, types, held));
    note.unsetVisualTextData(0);
    for (int i = 0; i < 20; ++i) note.addVisualTextData("y", box, 1, 0, 0);
    EXPECT_FALSE(note.getVisualTextDataPolyline(20, dim, indexCount, typeCount, indices, types, again));
    ASSERT_TRUE(note.getVisualTextDataPolyline(0, dim, indexCount, typeCount, indices, types, again));
    EXPECT_TRUE(again == held && held[0] == 0.1f && indexCount == 3);

    // The arrays passed in belong to the strokes being replaced, so the setter has to read them
    // before it releases or overwrites them.
    EXPECT_TRUE(note.setVisualTextDataPolyline(0, dim, 2, 0, indices, nullptr, held)); // its own arrays
    const int negative[] = {0, -1};
    EXPECT_FALSE(note.setVisualTextDataPolyline(1, 2, 0, 0, starts, nullptr, points) ||
                 note.setVisualTextDataPolyline(1, 0, 2, 0, starts, nullptr, points) ||
                 note.setVisualTextDataPolyline(1, 2, 2, 0, negative, nullptr, points) ||
                 note.setVisualTextDataPolyline(1, 2, 4, 0, falling, nullptr, points));
    EXPECT_TRUE(note.unsetVisualTextDataPolyline(0));
    EXPECT_FALSE(note.getVisualTextDataPolyline(0, dim, indexCount, typeCount, indices, types, again));
}

TEST_F(VisualData, AnyOfManyTextsMayGoAndTakesOnlyItsOwnStrokes) {
    // Mirrors the note: the position is a text's index and the value is the number it was given as
    // its text. Before push_back, left.size() is therefore the new text's index.
    std::vector<int> left;
    int next = 0;
    const auto add = [&] {
        note.addVisualTextData(std::to_string(next).c_str(), box, 1, 0, 0);
        const bool hasStrokes = next % 3 == 0;
        EXPECT_TRUE(!hasStrokes ||
                    note.setVisualTextDataPolyline(int(left.size()), 2, 2, 0, starts, nullptr, points));
        left.push_back(next++);
    };
    while (next < 40) add();
    // One text is added every fourth round, a net loss of three in four rounds, so the loop ends.
    for (int round = 0; !left.empty(); ++round) {
        const int gone = round * 7 % int(left.size());
        // left still has the old size here, so size - 1 lies one past the last text once the first
        // call has succeeded.
        ASSERT_TRUE(note.unsetVisualTextData(gone) && !note.unsetVisualTextData(int(left.size()) - 1));
        left.erase(left.begin() + gone);
        if (round % 4 == 0) add();
        // pmiData() is called only when round is divisible by 6; the other rounds go on without
        // that access in between.
        ASSERT_TRUE(round % 6 || note.getImpl()->pmiData().texts.size() == left.size());
        for (int i = 0; i < int(left.size()); ++i) {
            int dim, count, orientation, *types, *indices;
            double *strokes, slant;
            VorString text;
            ASSERT_TRUE(note.getVisualTextData(i, text, nullptr, dim, slant, orientation));
            ASSERT_EQ(text, std::to_string(left[std::size_t(i)]).c_str());
            ASSERT_EQ(note.getVisualTextDataPolyline(i, dim, count, count, indices, types, strokes),
                      left[std::size_t(i)] % 3 == 0);
        }
    }
}

TEST_F(VisualData, ColoursAndOpacitiesAreEachTakenOnTheirOwn) {
    unsigned inPlane, flat;
    EXPECT_TRUE(note.getVisualOpacity(inPlane, flat) && inPlane == 0 && flat == 100);
    // The call returns 0 because of the 101, but the valid 50 is stored all the same, as the key
    // list shows.
    EXPECT_THAT(refusal([&] { return note.setVisualOpacity(101, 50, Visible); }),
                HasSubstr("PMITextInPlaneOpacity"));
    note.setVisualColour("a", "b", "c", Visible);
    note.setVisualColour("", "", "red", Hidden);
    EXPECT_THAT(keysOf(note), ElementsAre("PMIGeometryColor=red*", "PMITextFlatToScreenOpacity=50"));
    VorString back, fore, geometry;
    EXPECT_TRUE(note.getVisualColour(back, fore, geometry) && back.isEmpty() && geometry == "red");
}

} // namespace
