#pragma once

#include <quill/tarn/pmi/PMIDrawing.h>

#include <unordered_map>

/// One glyph of a font.
struct PMIPolygonData {
    Jt::PolygonData polygon;
    bool clash =
        false; ///< it came from a file, and the font of that name already had another one for its code

    /// False, and `out` untouched, when the arrays don't fit each other.
    bool extractPgonData(Jt::PolygonData& out) const;
};

/// Glyphs by their codes, in the order in which they came.
class PMIFont {
  public:
    explicit PMIFont(JtString name) : _name(std::move(name)) {}

    const JtString& name() const { return _name; }
    const std::vector<std::uint16_t>& codes() const { return _codes; }
    const std::vector<PMIPolygonData>& glyphs() const { return _glyphs; }
    const Jt::PolygonData* find(std::uint16_t code) const;

    bool add(std::uint16_t code, const Jt::PolygonData& polygon); ///< false when the code has its glyph
    bool markClashes(const PMIFont& known);                       ///< whether there was one

  private:
    JtString _name;
    std::vector<std::uint16_t> _codes;
    std::vector<PMIPolygonData> _glyphs;
    std::unordered_map<std::uint16_t, std::size_t> _places;
};
