/*
 * Converts polylines between columns with one entry per line and a stored record with one entry
 * per run of like neighbours. Writing copies the geometry, then closes a run wherever
 * looksLikeNext sees a change and stores the attributes of its last line. Reading walks the lines
 * with a run counter and repeats the attributes of the current run for each line. Both directions
 * share one convention: a group end is the position in indices just past the last entry of its
 * run.
 */
#include <quill/core/Indexed.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/features/exchange/Drawing.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdint>

// A feature has a style, a width and a colour for each polyline, a file for each run of like neighbours.

namespace quill::features {
namespace {

// The caller must make sure that line + 1 exists. An empty column never ends a run.
bool looksLikeNext(const Polylines& lines, std::size_t line) {
    const auto stays = [&](const auto& column) { return column.empty() || column[line] == column[line + 1]; };
    const std::size_t components = lines.colours.empty() ? 0 : lines.colourComponents;
    for (std::size_t i = line * components; i < (line + 1) * components; ++i)
        if (std::abs(lines.colours[i] - lines.colours[i + components]) >= FLT_EPSILON) return false;
    return stays(lines.styles) && stays(lines.widths);
}

} // namespace

Jt::PMIPolylineData writePolylines(const Polylines& lines) {
    Jt::PMIPolylineData stored;
    if (lines.empty()) return stored;
    stored.dimension = 3;
    stored.indices = lines.indices;
    stored.vertices = lines.vertices;
    stored.types = {std::int16_t(lines.indices.size()), 0};
    if (!lines.styles.empty()) stored.flags |= Jt::PMI_WORD_COLUMN;
    if (!lines.widths.empty()) stored.flags |= Jt::PMI_BYTE_COLUMN;
    if (!lines.colours.empty())
        stored.flags |= lines.colourComponents == 4 && !lines.coloursOpaque ? Jt::PMI_RGBA : Jt::PMI_RGB;
    if (!stored.flags) return stored;

    markFeatures(pmi102);
    const std::size_t count = lines.indices.size() - 1;
    for (std::size_t line = 0; line < count; ++line) {
        // The last line always closes a run, and the bound is tested first because looksLikeNext
        // reads the next line. Five lines, with 0 to 2 alike and 3 to 4 alike, give the group ends
        // 4 and 6.
        if (line + 1 < count && looksLikeNext(lines, line)) continue;
        stored.groupEnds.push_back(int(line + 2));
        if (!lines.styles.empty()) stored.words.push_back(std::int16_t(lines.styles[line]));
        if (!lines.widths.empty()) stored.bytes.push_back(std::uint8_t(lines.widths[line]));
        // The stride is that of the source, as opaque colours of four components are stored as
        // RGB.
        for (int i = 0; !lines.colours.empty() && i < stored.colourComponents(); ++i)
            stored.colours.push_back(lines.colours[line * lines.colourComponents + i]);
    }
    if (std::ranges::any_of(stored.bytes, [](int width) { return width > 8; })) markFeatures(lineStyles106);
    return stored;
}

Polylines readPolylines(const Jt::PMIPolylineData& stored) {
    Polylines lines;
    if (stored.dimension != 3 || stored.vertices.empty() || !stored.isSound()) return lines;
    lines.indices = stored.indices;
    lines.vertices = stored.vertices;
    if (stored.groupEnds.empty()) return lines;

    const auto has = [&](std::uint64_t flag, const auto& column) {
        return (stored.flags & flag) && !column.empty();
    };
    const bool hasColours = has(Jt::PMI_RGB | Jt::PMI_RGBA, stored.colours);
    if (hasColours) lines.colourComponents = stored.colourComponents();
    std::size_t run = 0;
    for (int line = 0; line + 1 < countOf(stored.indices); ++line) {
        if (has(Jt::PMI_WORD_COLUMN, stored.words))
            lines.styles.push_back(VorFeature::PolylineStyle(stored.words[run]));
        if (has(Jt::PMI_BYTE_COLUMN, stored.bytes)) lines.widths.push_back(stored.bytes[run]);
        for (int i = 0; hasColours && i < lines.colourComponents; ++i)
            lines.colours.push_back(stored.colours[run * lines.colourComponents + i]);
        if (line + 2 == stored.groupEnds[run] && run + 1 < stored.groupEnds.size()) ++run;
    }
    return lines;
}

} // namespace quill::features
