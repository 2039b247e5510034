/*
 * Keeps fonts at two levels: each manager has its own list, and one table for the whole process
 * gathers glyphs by font name. A manager names its fonts by negative numbers. Glyphs added through
 * AddGlyphToFont reach the process table at once, while glyphs that entered a manager another way
 * get there through publishFonts, which first compares them with what is known. The static s_
 * functions read only the process table, the others start from the manager's own fonts.
 */
#include <quill/tarn/pmi/PMIFont.h>

#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>

namespace {

/// The whole fonts of the process. A manager holds only the glyphs that were given to it.
struct KnownFonts {
    std::vector<PMIFont> fonts;
    std::unordered_map<JtString, std::size_t> places;

    const PMIFont* find(const JtString& name) const {
        const auto found = places.find(name);
        return found == places.end() ? nullptr : &fonts[found->second];
    }
    // Places are kept as numbers because the vector may move its fonts when it grows. For the same
    // reason the reference returned here holds only until the next new name.
    PMIFont& ensure(const JtString& name) {
        const auto [at, isNew] = places.try_emplace(name, fonts.size());
        if (isNew) fonts.emplace_back(name);
        return fonts[at->second];
    }
};

KnownFonts& known() {
    // The lambda calls known() itself, so it may run only after this initialization has ended.
    // When it runs, it empties the table for the whole process.
    static KnownFonts fonts = (JtLib::atStart([] { known() = {}; }), KnownFonts());
    return fonts;
}

} // namespace

bool PMIPolygonData::extractPgonData(Jt::PolygonData& out) const {
    if (!polygon.isSound()) return false;
    out = polygon;
    return true;
}

const Jt::PolygonData* PMIFont::find(std::uint16_t code) const {
    const auto found = _places.find(code);
    return found == _places.end() ? nullptr : &_glyphs[found->second].polygon;
}

// The first glyph of a code wins. Its place is the count before the push, which keeps _codes,
// _glyphs and _places in step.
bool PMIFont::add(std::uint16_t code, const Jt::PolygonData& polygon) {
    if (!_places.try_emplace(code, _codes.size()).second) return false;
    _codes.push_back(code);
    _glyphs.push_back({polygon});
    return true;
}

// Rewrites the flag of each glyph before looking for a clash, so a caller gets all of them marked
// and not just the first. A code that the other font lacks is no clash.
bool PMIFont::markClashes(const PMIFont& known) {
    for (std::size_t i = 0; i < _codes.size(); ++i) {
        const Jt::PolygonData* other = known.find(_codes[i]);
        _glyphs[i].clash = other && *other != _glyphs[i].polygon;
    }
    return std::ranges::any_of(_glyphs, &PMIPolygonData::clash);
}

const PMIFont* PMIDataManager::font(int index) const {
    // The first font is -1 and the second -2: index -2 gives place -1 - (-2) = 1. Zero and
    // positive numbers are no fonts.
    return index < 0 && index >= -numFonts() ? &_fonts[std::size_t(-1 - index)] : nullptr;
}

bool PMIDataManager::CreateNewFont(const JtString& name, int& index) {
    const auto [at, isNew] = _fontIndices.try_emplace(name, -1 - numFonts());
    if (isNew) {
        _fonts.emplace_back(name);
        known().ensure(name);
    }
    index = at->second;
    return true;
}

bool PMIDataManager::AddGlyphToFont(int index, std::uint16_t code, const Jt::PolygonData& polygon) {
    if (!font(index) || !polygon.isSound()) {
        Jt::throwStdError(font(index) ? JtARGUMENT : JtINDEX);
        return false;
    }
    PMIFont& own = _fonts[std::size_t(-1 - index)];
    // A code that this font already has changes neither table, yet the call still succeeds.
    if (own.add(code, polygon)) known().ensure(own.name()).add(code, polygon);
    return true;
}

JtString PMIDataManager::GetFontName(int index) const {
    return font(index) ? font(index)->name() : JtString();
}

bool PMIDataManager::GetFont(int index, std::vector<std::uint16_t>& codes,
                             std::vector<PMIPolygonData>& glyphs) const {
    const PMIFont* own = font(index);
    if (!own) return false;
    codes = own->codes();
    glyphs = own->glyphs();
    return true;
}

void PMIDataManager::publishFonts() {
    for (PMIFont& own : _fonts) {
        PMIFont& whole = known().ensure(own.name());
        if (own.markClashes(whole)) continue; // it is another font, and none of its glyphs belongs there
        for (std::size_t i = 0; i < own.codes().size(); ++i)
            whole.add(own.codes()[i], own.glyphs()[i].polygon);
    }
}

bool PMIDataManager::s_GetFont(const JtString& name, std::vector<std::uint16_t>& codes,
                               std::vector<Jt::PolygonData>& polygons) {
    if (!s_listFontGlyphs(name, codes)) return false;
    polygons.clear();
    for (const PMIPolygonData& glyph : known().find(name)->glyphs()) polygons.push_back(glyph.polygon);
    return true;
}

bool PMIDataManager::s_GetFontGlyph(const JtString& name, std::uint16_t code, Jt::PolygonData& polygon) {
    const PMIFont* whole = known().find(name);
    const Jt::PolygonData* glyph = whole ? whole->find(code) : nullptr;
    if (glyph) polygon = *glyph;
    return glyph != nullptr;
}

bool PMIDataManager::s_listFontGlyphs(const JtString& name, std::vector<std::uint16_t>& codes) {
    const PMIFont* whole = known().find(name);
    if (whole) codes = whole->codes();
    return whole != nullptr;
}

// A caller that has already seen two names passes 2 and gets only those that came later, since
// fonts are appended in order.
std::vector<JtString> PMIDataManager::s_listAllFonts(std::size_t first) {
    std::vector<JtString> names;
    for (; first < known().fonts.size(); ++first) names.push_back(known().fonts[first].name());
    return names;
}
