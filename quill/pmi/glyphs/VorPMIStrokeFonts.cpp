/*
 * Turns characters into polylines, from letters drawn as strokes on a grid of whole numbers. On
 * first use, drawn applies the nine styles to the letters and glyphOf keeps the results; later
 * calls just look them up by font, from 1, and by symbol, the character code less 32.
 * PMICreatePolylineForSymbol hands one glyph to the host in new arrays. The PMIFrame methods
 * append to the caller's ends and points instead and move cursorX along, so a string is built by
 * calling them in reading order.
 */
#include <quill/pmi/VorPMIStrokeFonts.h>

#include <quill/core/HandOut.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <string_view>

namespace {

// The slots cover codes 32 to 127: 'A', code 65, is in slot 33, and '#' is in slot 3.
constexpr int firstCode = 32, codes = 96, unknownSymbol = '#' - firstCode;
constexpr float unitsInCell = 22;
// The row that slant and size leave in place, and the column about which the width is scaled.
constexpr int baseline = 1, middle = 10;

struct Letter {
    char code;
    std::string_view strokes;
};
constexpr Letter letters[] = {
#include <quill/pmi/glyphs/StrokeLetters.inc>
};
constexpr std::string_view pointedA = "2,1 10,22 18,1; 4,7 16,7";

/// How a font departs from the letters as they are drawn.
struct Style {
    double width = 1; ///< about the middle of the cell; below 0.8 the letter also moves left
    double slant = 0;
    double capitalsForSmall = 0; ///< their height, when small letters are drawn as capitals
    bool bold = false;           ///< each stroke four times
    bool ownA = true;
};
// Font numbers start at 1, so font 1 is the first entry here.
constexpr Style styles[] = {
    {.ownA = false},
    {.width = 0.875},
    {.width = 1.2},
    {.width = 0.7},
    {.width = 0.85, .slant = 0.2},
    {.capitalsForSmall = 0.7},
    {.bold = true, .ownA = false},
    {.width = 0.7, .slant = 0.2},
    {.capitalsForSmall = 1},
};

// ends opens with 0, so stroke i covers the points from ends[i] up to ends[i + 1]. Coordinates
// alternate x and y, in cells. width is the largest x reached, not the distance from the leftmost
// point.
struct Glyph {
    std::vector<short> ends{0};
    std::vector<float> coordinates;
    float width = 0;
};

using Stroke = std::vector<std::array<int, 2>>;

// Points are "x,y", separated by blanks, and a semicolon opens the next stroke. pointedA gives one
// stroke of three points and one of two. The text must be well formed, as nothing is checked.
std::vector<Stroke> parsed(std::string_view text) {
    std::vector<Stroke> strokes(1);
    for (const char *at = text.data(), *end = at + text.size(); at != end;) {
        if (*at == ';') strokes.emplace_back();
        if (*at == ';' || *at == ' ') {
            ++at;
            continue;
        }
        std::array<int, 2>& point = strokes.back().emplace_back();
        // The inner call stops at the comma and the + 1 steps over it.
        at = std::from_chars(std::from_chars(at, end, point[0]).ptr + 1, end, point[1]).ptr;
    }
    return strokes;
}

Glyph drawn(char code, const Style& style) {
    double size = 1;
    if (style.capitalsForSmall > 0 && code >= 'a' && code <= 'z') {
        code = char(code - 'a' + 'A');
        size = style.capitalsForSmall;
    }
    // The search must succeed, since its result is used unchecked: letters needs the capital of
    // every small letter that it has.
    const std::string_view text =
        code == 'A' && style.ownA ? pointedA : std::ranges::find(letters, code, &Letter::code)->strokes;
    // At width 0.7 the centre is 8, so columns 2 to 18 become 2 to 14 and the left edge stays put.
    // At 0.875 the centre stays 10, and column 2 becomes 3.
    const double width = style.width * size, centre = width < 0.8 ? middle * width + 1 : middle;

    Glyph glyph;
    for (const Stroke& stroke : parsed(text))
        for (int pass = 0; pass < (style.bold ? 4 : 1); ++pass) {
            for (const auto [x, y] : stroke) {
                const double across = centre + (x - middle) * width + (y - baseline) * style.slant;
                // The four passes of a bold stroke lie one unit apart: in place, right, down, and
                // right and down.
                const long column = std::clamp(std::lround(across) + pass % 2, -2L, 22L);
                // At size 0.7 the top row 22 comes to 1 + 15 = 16, while row 1 stays on the
                // baseline.
                const long row = baseline + std::lround((y - baseline) * size) - pass / 2;
                glyph.coordinates.insert(glyph.coordinates.end(),
                                         {float(column) / unitsInCell, float(row) / unitsInCell});
                glyph.width = std::max(glyph.width, float(column) / unitsInCell);
            }
            glyph.ends.push_back(short(glyph.coordinates.size() / 2));
        }
    return glyph;
}

/// Null for an unknown font.
const Glyph* glyphOf(int font, long long symbol) {
    static const auto fonts = [] {
        std::vector<std::array<Glyph, codes>> all(std::size(styles));
        for (std::size_t f = 0; f < all.size(); ++f)
            for (const Letter& letter : letters)
                all[f][std::size_t(letter.code - firstCode)] = drawn(letter.code, styles[f]);
        all[0][0].width = 1; // only the first font's space takes room
        return all;
    }();
    if (font < 1 || font > int(fonts.size())) return nullptr;
    // A symbol outside the slots gives '#'. A slot whose code isn't among the letters holds an
    // empty glyph of width 0.
    return &fonts[std::size_t(font - 1)][std::size_t(symbol >= 0 && symbol < codes ? symbol : unknownSymbol)];
}

} // namespace

int PMICreatePolylineForSymbol(int character, int font, float& width, short*& polylineStarts, int& count,
                               float*& coordinates) {
    polylineStarts = nullptr;
    coordinates = nullptr;
    width = 0;
    count = 0;
    // Widened first, so that the subtraction can't overflow for the lowest int.
    const Glyph* glyph = glyphOf(font, static_cast<long long>(character) - firstCode);
    if (!glyph) return 0;
    width = glyph->width;
    // One more than the number of strokes, because of the leading 0.
    count = int(glyph->ends.size());
    polylineStarts = quill::handOut(glyph->ends.data(), glyph->ends.size());
    // Also an empty glyph has an array, which the host releases like any other.
    coordinates = quill::handOut<float>(std::max<std::size_t>(glyph->coordinates.size(), 1));
    std::ranges::copy(glyph->coordinates, coordinates);
    return 1;
}

// An unknown font appends nothing, leaves the cursor alone and still returns 1.
int PMIFrame::_getPolylineForSymbol(int symbol, int font, float& cursorX, float scale, std::vector<int>& ends,
                                    std::vector<float>& points, float offsetY, float glyphScale) {
    const Glyph* glyph = glyphOf(font, symbol);
    if (!glyph) return 1;
    const int base = ends.empty() ? 0 : ends.back();
    // Skips the leading 0 and continues from the points already there: after {4}, a glyph with {0,
    // 3, 5} makes {4, 7, 9}.
    for (std::size_t i = 1; i < glyph->ends.size(); ++i) ends.push_back(base + glyph->ends[i]);
    const float shift = (1 - glyphScale) * 0.5f;
    for (std::size_t i = 0; i < glyph->coordinates.size(); ++i)
        points.push_back((glyph->coordinates[i] * glyphScale - shift + (i % 2 ? offsetY : cursorX)) * scale);
    // The cursor counts in cells before scale, with a gap of 0.2: a glyph 0.8 wide moves it by 1.
    cursorX += glyph->width + 0.2f;
    return 1;
}

int PMIFrame::_getPolylineForString(int font, float& cursorX, float scale, const char* text,
                                    std::vector<int>& ends, std::vector<float>& points, float offsetY,
                                    float glyphScale) {
    // Goes byte by byte, and a byte above 127 falls outside the slots and draws '#'. Null counts
    // as empty text.
    for (; text && *text; ++text)
        _getPolylineForSymbol(*text - firstCode, font, cursorX, scale, ends, points, offsetY, glyphScale);
    return 1;
}

int PMIFrame::_getPolylineForString(int font, float& cursorX, float scale, const VorString& text,
                                    std::vector<int>& ends, std::vector<float>& points, float offsetY,
                                    float glyphScale) {
    // The UTF-8 text lives until the call returns, so its pointer is good throughout.
    return _getPolylineForString(font, cursorX, scale, quill::utf8(text).c_str(), ends, points, offsetY,
                                 glyphScale);
}

// Appends one vertical line of two points. From cursor 3, mode 1 draws at 3 and moves to 3.5, mode
// 2 draws at 3.5 and moves to 3.5, and any other mode draws at 3.5 and moves to 4.
int PMIFrame::_getPolylineForDivider(float& cursorX, float scale, float height, float offsetY, int mode,
                                     std::vector<int>& ends, std::vector<float>& points) {
    ends.push_back((ends.empty() ? 0 : ends.back()) + 2);
    const float x = ((mode == 1 ? 0.0f : 0.5f) + cursorX) * scale;
    points.insert(points.end(), {x, offsetY * scale, x, (offsetY + height) * scale});
    cursorX += mode == 1 || mode == 2 ? 0.5f : 1.0f;
    return 1;
}
