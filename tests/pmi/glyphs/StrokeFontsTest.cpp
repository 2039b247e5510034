/*
 * Checks how text becomes pen strokes. strokes() writes one character's polylines as text, which
 * the first two tests compare with known drawings and across nine fonts. The Frame test then
 * appends texts, a symbol and a divider to the same `ends` and `points`, so its calls depend on
 * their order and on the cursor that earlier ones leave.
 */
#include "Library.h"

#include <quill/pmi/VorPMIStrokeFonts.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <set>

namespace {

/// The strokes in 22nds of the cell: "3,10 17,10;".
std::string strokes(int character, int font, float* widthOut = nullptr) {
    float width, *xy;
    short* starts;
    int count;
    // A refusal has to clear all four outputs itself, as they come in without values.
    if (!PMICreatePolylineForSymbol(character, font, width, starts, count, xy))
        return starts || xy || count || width != 0 ? "unclean" : "refused";
    std::string text;
    for (int line = 0; line + 1 < count; ++line)
        for (int i = starts[line]; i < starts[line + 1]; ++i) {
            const long x = std::lround(xy[2 * i] * 22), y = std::lround(xy[2 * i + 1] * 22);
            // x must be an exact number of 22nds; y is only rounded and held to its range.
            EXPECT_TRUE(xy[2 * i] == float(x) / 22 && x >= -2 && x <= 22 && y >= -7 && y <= 26) << character;
            text += std::to_string(x) + "," + std::to_string(y) + (i + 1 < starts[line + 1] ? " " : ";");
        }
    if (widthOut) *widthOut = width;
    VorEntityFactory::deleteMemory(starts);
    VorEntityFactory::deleteMemory(xy);
    return text;
}

TEST(StrokeFonts, KnownCharacters) {
    // Also expected for 31, 128 and INT_MIN, which are all drawn as '#'.
    const std::string hash = "11,26 4,-6;17,26 10,-6;4,13 18,13;3,7 17,7;";
    const struct {
        int character, font;
        std::string strokes;
        float width;
    } cases[] = {{'-', 1, "3,10 17,10;", 17},
                 {'1', 1, "6,18 8,19 11,22 11,1;", 11},
                 {'!', 1, "10,22 10,8;10,3 9,2 10,1 11,2 10,3;", 11},
                 {'A', 1, "10,22 2,1;10,22 18,1;5,8 15,8;", 18},
                 {'A', 2, "3,1 10,22 17,1;5,7 15,7;", 17},
                 {'#', 1, hash, 18},
                 {31, 1, hash, 18},
                 {128, 1, hash, 18},
                 {INT_MIN, 1, hash, 18},
                 {127, 1, "", 0},
                 {' ', 1, "", 22},
                 {' ', 2, "", 0},
                 {'A', 0, "refused", 0},
                 {'A', 10, "refused", 0}};
    for (const auto& c : cases) {
        float width = 0;
        EXPECT_EQ(strokes(c.character, c.font, &width), c.strokes) << c.character;
        EXPECT_EQ(width, c.width / 22) << c.character;
    }
}

TEST(StrokeFonts, EveryFontTellsItsCharactersApart) {
    std::set<std::string> fonts;
    for (int font = 1; font <= 9; ++font) {
        std::set<std::string> seen;
        std::string all;
        for (int c = '!'; c <= '~'; ++c) all += *seen.insert(strokes(c, font)).first;
        // '!' to '~' are 94 characters; in font 9, 26 of them repeat a drawing already seen.
        EXPECT_EQ(seen.size(), font == 9 ? 94u - 26 : 94u) << font;
        EXPECT_FALSE(seen.contains(""));
        EXPECT_EQ(std::ranges::count(strokes('A', font), ';'), font == 1 ? 3 : font == 7 ? 12 : 2);
        fonts.insert(all);
    }
    EXPECT_EQ(fonts.size(), 9u);
}

struct Frame : PMIFrame, testing::Test {
    int getPolylines(std::vector<int>&, std::vector<float>&) override { return 1; }
    std::vector<int> ends;
    std::vector<float> points;
    float cursor = 0;
};

TEST_F(Frame, LaysOutTextsAndDividers) {
    _getPolylineForString(1, cursor, 2, VorString("!!"), ends, points, 0, 1);
    EXPECT_EQ(ends, (std::vector<int>{2, 7, 9, 14}));
    // The first '!' has 2 + 5 points of two floats each, so points[14] is the second one's first
    // x. It lies one advance on: width 11/22 plus a gap of 0.2, times the size 2.
    EXPECT_FLOAT_EQ(points[14] - points[0], 2 * (0.5f + 0.2f));

    cursor = 2;
    _getPolylineForSymbol('-' - 32, 12, cursor, 1, ends, points, 0, 1);
    _getPolylineForString(1, cursor, 1, static_cast<const char*>(nullptr), ends, points, 0, 1);
    _getPolylineForDivider(cursor, 10, 1, 0, 3, ends, points);
    EXPECT_EQ(ends.back(), 16);
    // Just the divider's two points follow the 14 earlier ones: font 12 and the null string add
    // none.
    EXPECT_EQ(std::vector<float>(points.begin() + 28, points.end()), (std::vector<float>{25, 0, 25, 10}));
    EXPECT_EQ(cursor, 3);

    _getPolylineForString(1, cursor, 1, "\xC3", ends, points, 1, 0.5f);
    EXPECT_EQ(ends.back(), 24);
    // The byte is drawn as '#', whose first point is 11,26. Halved by the scale, 11/22 gives 0.25
    // and 26/22 gives 13/22; both then move by -0.25, x by the cursor 3 and y by 1.
    EXPECT_FLOAT_EQ(points[32], 0.25f - 0.25f + 3);
    EXPECT_FLOAT_EQ(points[33], 13.0f / 22 - 0.25f + 1);
    // The advance keeps the full width of 18/22: the scale doesn't shorten it.
    EXPECT_FLOAT_EQ(cursor, 3 + 18.0f / 22 + 0.2f);
}

} // namespace
