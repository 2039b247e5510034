#pragma once

#include <quill/core/VorString.h>

#include <unordered_map>

class JtString;
class PMIDataManager;
class VorEntity;
class VorEntityList;
class VorPMIGlyph;
namespace Jt {
struct PMIAttrGeneric;
struct PolygonData;
} // namespace Jt

/// The user fonts of the process, from the first init to the last fini. A set has a unique name and the font
/// index -1, -2, ... by which a visual text names it. A file takes the glyphs that its texts use; reading it
/// adds its sets here, under a new name when one of that name looks different.
///
/// The table copies the glyphs it is given. Those it hands out are new polygon glyphs that nobody references;
/// arrays go back through VorEntityFactory::deleteMemory. `optimise` joins triangles into longer strips.
class QUILL_API VorPMIGlyphSetTable {
  public:
    static constexpr const char* className = "VorPMIGlyphSetTable";
    VorPMIGlyphSetTable() = delete;

    /// An empty `sUID` gets a GUID. Codes have 16 bits; a character that can't be taken is skipped with a
    /// warning.
    static int addGlyphSet(const VorString& sUID, int nChars, const int* iChars, VorPMIGlyph* const* glyphs,
                           int& iFont, int optimise = 0);
    static int addGlyphSetCharacter(int iFont, int iChar, VorPMIGlyph* glyph, int optimise = 0);

    static int numGlyphSets(int& nGlyphSets, int** iFonts = nullptr);
    static int numGlyphSetCharacters(int iFont, int& nChars, int** iChars = nullptr);
    static int getGlyphSet(int iFont, VorString& sUID, int& nChars, int*& iChars, VorPMIGlyph**& glyphs);
    static int getGlyphSetCharacter(int iFont, int iChar, VorPMIGlyph*& glyph);

    // For import and export

    static int _findUID(const VorString& uid);     ///< its font index, or 0
    static int _registerUID(const VorString& uid); ///< 0 when it is there already
    static void _registerPMIFonts();               ///< all fonts of the PMI that was read so far
    /// Copies the glyphs that the record's texts use into `out`, and gives the texts its font numbers.
    static int _registerTextFonts(Jt::PMIAttrGeneric& record, PMIDataManager& out, VorEntityList* faults,
                                  VorEntity* context);
    /// The way back: from the font numbers of `in` to those of the table.
    static int _remapFontIndices(Jt::PMIAttrGeneric& record, const PMIDataManager& in,
                                 const std::unordered_map<JtString, JtString>& renames);
    static void setGlyphRetristrip(bool on); ///< for the glyphs that are handed out
    static bool glyphRetristrip();

  private:
    static VorPMIGlyph* _newGlyph(Jt::PolygonData&& polygon);
};
