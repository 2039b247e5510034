/*
 * Converts polylines between their stored form and the form that entities use. loadPMIPolylineData
 * gives an empty set for data that is not sound or has no lines, and exportVisualPolylineData goes
 * the other way. In both directions widths, styles, colours and identifiers belong to groups, so
 * they are left out when there are no group ends.
 */
#include <quill/pmi/exchange/Polylines.h>

#include <algorithm>

namespace quill::pmi {
namespace {

template <class To, class From> void convert(std::vector<To>& to, const std::vector<From>& from) {
    to.resize(from.size());
    std::ranges::transform(from, to.begin(), [](From value) { return static_cast<To>(value); });
}

bool hasLines(const auto& lines) {
    return (lines.dimension == 2 || lines.dimension == 3) && !lines.indices.empty() &&
           !lines.vertices.empty();
}

} // namespace

PMIPolylineSet loadPMIPolylineData(const Jt::PMIPolylineData& stored) {
    PMIPolylineSet lines;
    if (!hasLines(stored) || !stored.isSound()) return lines;
    lines.dimension = stored.dimension;
    lines.indices = stored.indices;
    convert(lines.types, stored.types);
    convert(lines.vertices, stored.vertices);
    // The last index counts points: 5 in three dimensions keeps 15 numbers, and what lies beyond
    // them is cut off.
    lines.vertices.resize(std::size_t(stored.indices.back()) * std::size_t(stored.dimension));
    if (stored.groupEnds.empty()) return lines;

    lines.groupEnds = stored.groupEnds;
    // A flag without its column would send readers into nothing.
    const auto take = [&](auto& column, const auto& from, std::uint64_t flag) {
        // The stored flags are tested with the bits of PMIPolylineSet, so the constants of both
        // forms must agree. Of the two colour bits only those set in the file are taken over.
        if (!(stored.flags & flag) || from.empty()) return;
        lines.flags |= stored.flags & flag;
        convert(column, from);
    };
    take(lines.widths, stored.words, lines.hasWidths);
    take(lines.styles, stored.bytes, lines.hasStyles);
    take(lines.colours, stored.colours, lines.hasRGB | lines.hasRGBA);
    take(lines.identifiers, stored.identifiers, lines.hasIdentifiers);
    return lines;
}

Jt::PMIPolylineData exportVisualPolylineData(const PMIPolylineSet& lines) {
    Jt::PMIPolylineData stored;
    if (!hasLines(lines)) return stored;
    stored.dimension = lines.dimension;
    stored.indices = lines.indices;
    convert(stored.types, lines.types);
    convert(stored.vertices, lines.vertices);
    const std::size_t groups = lines.groupEnds.size();
    // This also keeps the division by groups below from meeting zero.
    if (!lines.flags || groups == 0) return stored;

    stored.groupEnds = lines.groupEnds;
    const auto put = [&](auto& column, const auto& from, std::uint64_t flag) {
        if (!from.empty()) stored.flags |= flag;
        convert(column, from);
    };
    put(stored.words, lines.widths, Jt::PMI_WORD_COLUMN);
    put(stored.bytes, lines.styles, Jt::PMI_BYTE_COLUMN);
    put(stored.identifiers, lines.identifiers, Jt::PMI_IDENTIFIERS);
    // Two groups with 8 numbers have 4 each. If the lines are opaque, 3 are kept: places 3 and 7
    // are left out and 6 numbers are stored. With fewer than 3 each, no colours are stored.
    if (const std::size_t given = lines.colours.size() / groups; given >= 3) {
        const std::size_t kept = given > 3 && !lines.opaque ? 4 : 3;
        stored.flags |= kept == 4 ? Jt::PMI_RGBA : Jt::PMI_RGB;
        for (std::size_t i = 0; i < groups * given; ++i)
            if (i % given < kept) stored.colours.push_back(float(lines.colours[i]));
    }
    return stored;
}

} // namespace quill::pmi
