/*
 * Gives glyph sets negative font numbers, -1, -2 and so on, and translates between these, the
 * sets' names and the fonts of the core layer. The host adds and reads sets by number; each call
 * looks up the name and passes it to PMIDataManager. On the way out, _registerTextFonts replaces
 * the negative numbers in text records by those of the target manager and copies the characters in
 * use. On the way in, names must be in the table, through _registerPMIFonts or _registerUID,
 * before _remapFontIndices can find their numbers. The table and the retristrip switch are shared
 * by the whole process.
 */
#include <quill/pmi/VorPMIGlyphSetTable.h>

#include <quill/core/Faults.h>
#include <quill/core/HandOut.h>
#include <quill/core/Services.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIPolygonGlyph.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <ctime>
#include <string>

// The table knows only names. The glyphs lie in the core layer's fonts of those names.

using namespace quill;

namespace {

// Codes are stored in 16 bits, so a larger one would lose its upper part in the cast.
constexpr int highestCode = 0xFFFF;

// Two views of the same sets: uids[i] has the number -1 - i, and fonts maps the name back to that
// number. Sets are only ever appended, so a number keeps its meaning until the whole table is
// reset. With three sets, -3 leads to uids[2].
struct GlyphSets {
    std::vector<JtString> uids;
    std::unordered_map<JtString, int> fonts;
    std::size_t taken = 0; // of the core layer's fonts

    int size() const { return int(uids.size()); }
    // Null for zero, for positive numbers and for those below -size(). The pointer goes into the
    // vector, so a later append may leave it dangling.
    const JtString* uidOf(int font) const {
        return font < 0 && font >= -size() ? &uids[std::size_t(-1 - font)] : nullptr;
    }
    // 0 can't be mistaken for a set, as the numbers of sets are all negative.
    int find(const JtString& uid) const {
        const auto found = fonts.find(uid);
        return found == fonts.end() ? 0 : found->second;
    }
    // A name that is already known changes nothing and gives false. The number is worked out
    // before the name is pushed, so the first set gets -1.
    bool append(const JtString& uid) {
        if (!fonts.try_emplace(uid, -1 - size()).second) return false;
        uids.push_back(uid);
        return true;
    }
};
// Never deleted, so no destructor empties it while the program exits.
auto& table = *new GlyphSets;

bool retristrip = false;

// Without a GUID, the name is the UTC time and the number of sets so far. That number tells apart
// two names made within the same second, provided the first was appended in between. The time
// takes 16 characters and a terminator, which fit the buffer; if gmtime fails, only the dash and
// the number remain.
JtString generateUID() {
    if (JtGUID guid; guid.createGUID()) return guid.toString();
    const std::time_t now = std::time(nullptr);
    char text[20] = "";
    if (const std::tm* utc = std::gmtime(&now)) std::strftime(text, sizeof text, "%Y-%m%d-%H%M%S", utc);
    return JtString(text + ("-" + std::to_string(table.size())));
}

bool glyphVerticesInUnitRange(const Jt::PolygonData& polygon) {
    return std::ranges::none_of(polygon.vertices, [](float value) { return value < 0 || value > 1; });
}

// Widens the 16-bit codes to int, in an array that goes to the host.
int* codesForHost(const std::vector<std::uint16_t>& codes) {
    int* copy = handOut<int>(codes.size());
    std::ranges::copy(codes, copy);
    return copy;
}

int refuseGlyphs(Call& call, const char* why) {
    post(VorInfo::VorERROR, why, lineEnd);
    return call.status(0);
}

int refuseGlyphs(Call& call, const char* heading, const char* why) {
    post(VorInfo::VorERROR, heading, lineEnd, why, lineEnd);
    return call.status(0);
}

} // namespace

// Also sets taken back to 0, so the next _registerPMIFonts counts the core layer's fonts from the
// start. The retristrip switch keeps its value.
void quill::initGlyphSets() { table = {}; }
void quill::finiGlyphSets() { table = {}; }

void VorPMIGlyphSetTable::setGlyphRetristrip(bool on) { retristrip = on; }
bool VorPMIGlyphSetTable::glyphRetristrip() { return retristrip; }

// The new glyph belongs to the caller. The dimension has to be read before the record is moved
// away.
VorPMIGlyph* VorPMIGlyphSetTable::_newGlyph(Jt::PolygonData&& polygon) {
    if (retristrip) buildTriStripSetFromPolygonData(polygon, false);
    VorPMIGlyph* glyph = new VorPMIPolygonGlyph(polygon.dimension);
    glyph->_impl->_setPolygonData(std::move(polygon));
    return glyph;
}

int VorPMIGlyphSetTable::addGlyphSet(const VorString& sUID, int nChars, const int* iChars,
                                     VorPMIGlyph* const* glyphs, int& iFont, int optimise) {
    Call call(className, "addGlyphSet");
    if (call) {
        call.in("sUID", sUID);
        call.in("nChars", nChars);
        call.array("iChars", nChars, iChars);
        call.array("glyphs", nChars, glyphs);
        call.out("iFont", iFont);
    }
    constexpr const char* heading = "VorPMIGlyphSetTable::addGlyphSet( )";
    if (nChars < 0) return refuseGlyphs(call, heading, "nChars supplied is not valid");
    if (nChars > 0 && (!iChars || !glyphs))
        return refuseGlyphs(call, heading, "No character identifiers or glyphs supplied");
    const JtString uid = core(sUID).empty() ? generateUID() : core(sUID);
    if (!table.append(uid)) return refuseGlyphs(call, heading, "sUID already used by existing GlyphSet");
    // The same number that append has just assigned: with the first set the size is 1 and the font
    // is -1.
    iFont = -table.size();
    if (nChars > 0) markFeatures(pmiGlyphs);

    PMIDataManager fonts;
    // The core layer's own number, which is unrelated to iFont.
    int font = 0;
    if (!fonts.CreateNewFont(uid, font)) return refuseGlyphs(call, heading, "Failed to add new GlyphSet");
    bool warned = false;
    for (int i = 0; i < nChars; ++i) {
        const Jt::PolygonData* polygon =
            glyphs[i] && iChars[i] <= highestCode
                ? glyphs[i]->_impl->_toPolygonData(optimise, "VorPMIGlyphSetTable::addGlyphSet()")
                : nullptr;
        // One unusable character doesn't fail the set: it is reported and skipped, and the call
        // still returns 1.
        if (!polygon) {
            post(VorInfo::VorWARN, heading, lineEnd,
                 "Failed to add character to the font table: ", char(iChars[i]), lineEnd);
            continue;
        }
        // Once a glyph has failed the range check, warned stays true and the later ones aren't
        // checked, so a set gives this warning at most once.
        if (!warned && (warned = !glyphVerticesInUnitRange(*polygon)))
            post(VorInfo::VorWARN, heading, lineEnd,
                 "Vertices in GlyphSet not within range 0-1 may effect output when displayed", lineEnd);
        fonts.AddGlyphToFont(font, std::uint16_t(iChars[i]), *polygon);
    }
    return call.status(1);
}

// Unlike addGlyphSet, this fails as a whole when the character can't be added. A code that the set
// already has is refused, not replaced.
int VorPMIGlyphSetTable::addGlyphSetCharacter(int iFont, int iChar, VorPMIGlyph* glyph, int optimise) {
    Call call(className, "addGlyphSetCharacter");
    if (call) {
        call.in("iFont", iFont);
        call.in("iChar", iChar);
        call.in("glyph", glyph);
        call.in("optimise", optimise);
    }
    constexpr const char* heading = "VorPMIGlyphSetTable::addGlyphSetCharacter()";
    const JtString* uid = table.uidOf(iFont);
    if (!uid) return refuseGlyphs(call, heading, "Invalid iFont supplied");
    // The range must be checked before the casts below, since 0x10041 would otherwise turn into
    // 0x41 and hit another character.
    if (iChar < 0 || iChar > highestCode || !glyph)
        return refuseGlyphs(call, heading, "Invalid iChar or VorPMIGlyph supplied");
    if (Jt::PolygonData known; PMIDataManager::s_GetFontGlyph(*uid, std::uint16_t(iChar), known))
        return refuseGlyphs(call, heading, "GlyphSet already contains supplied iChar value");

    PMIDataManager fonts;
    int font = 0;
    // The core layer knows fonts by name, so the name is what fetches its number for the set.
    if (!fonts.CreateNewFont(*uid, font)) return refuseGlyphs(call, heading, "Failed to locate GlyphSet");
    // With optimise this also strips the glyph that the host passed in.
    const Jt::PolygonData* polygon = glyph->_impl->_toPolygonData(optimise, heading);
    if (!polygon) return refuseGlyphs(call, heading, "Unable to add character to table");
    if (!glyphVerticesInUnitRange(*polygon))
        post(VorInfo::VorWARN, heading, lineEnd,
             "Vertices in Glyph not within range 0-1 may effect output when displayed", lineEnd);
    if (!fonts.AddGlyphToFont(font, std::uint16_t(iChar), *polygon))
        return refuseGlyphs(call, heading, "Failed to add new VorPMIGlyph to GlyphSet");
    return call.status(1);
}

int VorPMIGlyphSetTable::numGlyphSets(int& nGlyphSets, int** iFonts) {
    // Gives the journal a pointer to look at when the host passes null for iFonts. Being declared
    // before call, it outlives it.
    int* notAsked = nullptr;
    Call call(className, "numGlyphSets");
    if (call) {
        call.out("nGlyphSets", nGlyphSets);
        call.outArray("iFonts", &nGlyphSets, iFonts ? iFonts : &notAsked);
    }
    nGlyphSets = table.size();
    // At least one element, so that the host gets an array even when there are no sets.
    if (iFonts) {
        *iFonts = handOut<int>(std::size_t(std::max(nGlyphSets, 1)));
        for (int i = 0; i < nGlyphSets; ++i) (*iFonts)[i] = -1 - i;
    }
    return call.status(1);
}

int VorPMIGlyphSetTable::numGlyphSetCharacters(int iFont, int& nChars, int** iChars) {
    int* notAsked = nullptr;
    Call call(className, "numGlyphSetCharacters");
    // Cleared before any check, so a refused call leaves 0 and null behind.
    nChars = 0;
    if (iChars) *iChars = nullptr;
    if (call) {
        call.in("iFont", iFont);
        call.out("nChars", nChars);
        call.outArray("iChars", &nChars, iChars ? iChars : &notAsked);
    }
    const JtString* uid = table.uidOf(iFont);
    if (!uid) return refuseGlyphs(call, "Invalid iFont value supplied");
    std::vector<std::uint16_t> codes;
    PMIDataManager::s_listFontGlyphs(*uid, codes);
    nChars = int(codes.size());
    if (iChars) *iChars = codesForHost(codes);
    return call.status(1);
}

// Each call makes new glyphs, which the host receives along with both arrays.
int VorPMIGlyphSetTable::getGlyphSet(int iFont, VorString& sUID, int& nChars, int*& iChars,
                                     VorPMIGlyph**& glyphs) {
    Call call(className, "getGlyphSet");
    if (call) {
        call.in("iFont", iFont);
        call.out("sUID", sUID);
        call.out("nChars", nChars);
        call.outArray("iChars", &nChars, &iChars);
        call.outArray("glyphs", &nChars, &glyphs);
    }
    sUID = {};
    nChars = 0;
    iChars = nullptr;
    glyphs = nullptr;
    const JtString* uid = table.uidOf(iFont);
    if (!uid) return refuseGlyphs(call, "Invalid iFont supplied");
    sUID = toVorString(*uid);
    std::vector<std::uint16_t> codes;
    std::vector<Jt::PolygonData> polygons;
    PMIDataManager::s_GetFont(*uid, codes, polygons);
    iChars = codesForHost(codes);
    glyphs = handOut<VorPMIGlyph*>(codes.size());
    // Relies on s_GetFont giving no more polygons than codes, because the array is sized by the
    // codes but filled and counted by the polygons. Entry i of iChars and of glyphs then belong
    // together.
    for (Jt::PolygonData& polygon : polygons) glyphs[nChars++] = _newGlyph(std::move(polygon));
    return call.status(1);
}

int VorPMIGlyphSetTable::getGlyphSetCharacter(int iFont, int iChar, VorPMIGlyph*& glyph) {
    Call call(className, "getGlyphSetCharacter");
    if (call) {
        call.in("iFont", iFont);
        call.in("iChar", iChar);
        call.out("glyph", glyph);
    }
    glyph = nullptr;
    const JtString* uid = table.uidOf(iFont);
    if (!uid) return refuseGlyphs(call, "Invalid iFont value supplied");
    Jt::PolygonData polygon;
    if (!PMIDataManager::s_GetFontGlyph(*uid, std::uint16_t(iChar), polygon))
        return refuseGlyphs(call, "Unable to obtain Glyph");
    glyph = _newGlyph(std::move(polygon));
    return call.status(1);
}

int VorPMIGlyphSetTable::_findUID(const VorString& uid) { return table.find(core(uid)); }

// Enters just the name; no font is made in the core layer. 0 means that the name was there
// already.
int VorPMIGlyphSetTable::_registerUID(const VorString& uid) {
    if (!table.append(core(uid))) return 0;
    markFeatures(pmiGlyphs);
    return 1;
}

void VorPMIGlyphSetTable::_registerPMIFonts() {
    for (const JtString& name : PMIDataManager::s_listAllFonts(table.taken)) {
        // Counted even if the name is known, as with a set that addGlyphSet made itself. Otherwise
        // taken would fall behind the core layer's list.
        ++table.taken;
        if (table.append(name)) markFeatures(pmiGlyphs);
    }
}

// Rewrites each negative font number in the record to the number of the same set in out. Numbers
// from 0 up are left alone. A failure returns at once with 0, and the texts before it keep their
// new numbers.
int VorPMIGlyphSetTable::_registerTextFonts(Jt::PMIAttrGeneric& record, PMIDataManager& out,
                                            VorEntityList* faults, VorEntity* context) {
    // Sends one message both to the fault list and to the log, with matching severity.
    const auto report = [&](bool isError, const std::string& text, const FaultContext& where) {
        addFault(faults,
                 {VorFault::VorPMI_GLYPHSET_FAULT,
                  isError ? VorFault::VorERROR_SEVERITY : VorFault::VorWARNING_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 text.c_str(), context, where);
        post(isError ? VorInfo::VorERROR : VorInfo::VorWARN, text, lineEnd);
    };
    for (int i = 0; i < int(record.texts.size()); ++i) {
        Prim2dTextData& text = record.texts[std::size_t(i)];
        if (text.font >= 0) continue;
        const JtString* uid = table.uidOf(text.font);
        if (!uid) {
            // Leaves no negative number in the record, and the export goes on with a warning.
            text.font = 1;
            report(false, "Invalid iFont on Prim2dTextData at index=" + std::to_string(i), i);
            continue;
        }
        // Overwrites the table's number with that of out, which is why the name is looked up
        // first.
        if (!out.CreateNewFont(*uid, text.font)) {
            report(true, "Unable to register GlyphSet with PMIDataManager name=" + uid->utf8(),
                   toVorString(*uid));
            return 0;
        }
        markFeatures(pmiGlyphs); // each file chooses its version by what goes into it
        Jt::PolygonData polygon;
        // Takes over only the characters that the text uses, not the whole set. A missing space
        // isn't reported, other missing characters are.
        for (const JtString::Unit code : text.text) {
            if (PMIDataManager::s_GetFontGlyph(*uid, code, polygon))
                out.AddGlyphToFont(text.font, code, polygon);
            else if (code != ' ')
                report(false, "Character '" + std::to_string(code) + "' not in font", int(code));
        }
    }
    return 1;
}

// The reverse of _registerTextFonts: a negative number refers to a font of in, whose name leads to
// the number in the table. If -1 is named A in the file, A is renamed to B, and B is the third set
// here, the text gets -3. A name that the table doesn't have gives 0.
int VorPMIGlyphSetTable::_remapFontIndices(Jt::PMIAttrGeneric& record, const PMIDataManager& in,
                                           const std::unordered_map<JtString, JtString>& renames) {
    for (Prim2dTextData& text : record.texts) {
        if (text.font >= 0) continue;
        const JtString name = in.GetFontName(text.font);
        const auto renamed = renames.find(name);
        text.font = table.find(renamed == renames.end() ? name : renamed->second);
    }
    return 1;
}
