#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/pmi/PMIEntities.h>
#include <quill/tarn/pmi/PMIFont.h>

#include <deque>
#include <span>

namespace Jt {
class UCS2Converter;
}

/// The PMI of one node, as a file holds it. It copies what it is given, keeps the order, and only grows.
class PMIDataManager : public JtBase {
  public:
    JT_TYPE(PMIDataManager, JtBase)
    PMIDataManager() = default;
    PMIDataManager(const PMIDataManager&) = delete;

    // The new entity is the last of its array at once, and its properties can still grow.
    bool AddPMIDataGeneric(const Jt::PMIAttrGeneric& record, const JtCADTag& tag, int nodeId);
    bool AddPMIDesignGroup(const Jt::PMIAttrDesignGroup& record, const JtCADTag& tag, int nodeId);
    bool AddPMIModelView(const Jt::PMIAttrModelView& record, const JtCADTag& tag, int nodeId);
    bool AddPMIAssociation(const Jt::PMIAttrAssociation& record, const JtString* sourcePath,
                           const JtString* destinationPath);
    bool AddPMITextData(const JtString& key, const JtString& value);
    bool AddModelViewSortOrder(const JtString& key, const JtString& value);
    void BuildPhaseDone() {}

    std::deque<PMIDataGeneric>& pmiDataGenericArray() { return _generics; }
    const std::deque<PMIDataGeneric>& pmiDataGenericArray() const { return _generics; }
    std::deque<PMIModelView>& pmiModelViewArray() { return _modelViews; }
    const std::deque<PMIModelView>& pmiModelViewArray() const { return _modelViews; }
    const std::deque<PMIDesignGroup>& pmiDesignGroupArray() const { return _designGroups; }
    const std::vector<PMIAssociation>& pmiAssociationArray() const { return _associations; }
    const std::vector<PMIStringPair>& pmiTextData() const { return _textData; }
    const std::vector<PMIStringPair>& pmiModelViewSortOrders() const { return _sortOrders; }
    const JtString& GetString(int id) const; ///< empty when out of range

    // The typed arrays of older files, in the order of their classes. Ours have none.
    using OlderArray = std::span<const PMI3dData>;
    OlderArray pmiDataDimArray() const { return {}; }
    OlderArray pmiDataNoteArray() const { return {}; }
    OlderArray pmiDataDfsArray() const { return {}; }
    OlderArray pmiDataDtArray() const { return {}; }
    OlderArray pmiDataFcfArray() const { return {}; }
    OlderArray pmiDataLwArray() const { return {}; }
    OlderArray pmiDataSwArray() const { return {}; }
    OlderArray pmiDataMpArray() const { return {}; }
    OlderArray pmiDataSfArray() const { return {}; }
    OlderArray pmiDataLocArray() const { return {}; }
    OlderArray pmiDataRfArray() const { return {}; }
    OlderArray pmiCoordSystemArray() const { return {}; }

    /// Whether ids lie in CAD tags rather than being places in the arrays: what s_bPersistCADTags said at the
    /// first add.
    bool hasCADTags() const { return _hasCADTags; }
    static PMITypedID constructPMITypedID(int type, int index) { return {type, index}; }
    static int GetTypeFromTypedId(PMITypedID id) { return id.type; }
    static int GetIdFromTypedId(PMITypedID id) { return id.index; }
    static bool isDirectPMITypedID(PMITypedID id) { return id.direct; }
    const PMIEntity*
    pmiEntity(PMITypedID id) const; ///< null for all but a direct id of something that is here
    bool GetCADTagFromTypedID(PMITypedID id, JtCADTag& tag) const;
    JtCADTag GetEntityCADTag(const PMIEntity* entity) const; ///< one without a value when there are no tags
    /// Does nothing: associations carry the ids of their edges, faces and vertices themselves.
    static void s_registerBrepEntity(int /*entityType*/, int /*tag*/, int /*nodeId*/, int /*id*/) {}

    // Fonts are numbered -1, -2, ... in each manager.
    bool CreateNewFont(const JtString& name, int& index); ///< or finds it
    /// A code keeps its first glyph. False for an unknown font and for a polygon that isn't sound.
    bool AddGlyphToFont(int index, std::uint16_t code, const Jt::PolygonData& polygon);
    int numFonts() const { return int(_fonts.size()); }
    JtString GetFontName(int index) const; ///< empty when unknown
    bool GetFont(int index, std::vector<std::uint16_t>& codes, std::vector<PMIPolygonData>& glyphs) const;

    // By its name a font has the glyphs of all managers that were filled or read since the start.
    static bool s_GetFont(const JtString& name, std::vector<std::uint16_t>& codes,
                          std::vector<Jt::PolygonData>& polygons);
    static bool s_GetFontGlyph(const JtString& name, std::uint16_t code, Jt::PolygonData& polygon);
    static bool s_listFontGlyphs(const JtString& name, std::vector<std::uint16_t>& codes);
    static std::vector<JtString> s_listAllFonts(std::size_t first = 0); ///< from that one on

    static inline bool s_bPersistCADTags = false; ///< set by exports, never taken back
    static int _translatingPMIGeneric;            ///< -1 undecided, 0 older, 1 generic
    static bool writeNewMasterNotationFormat;
    static Jt::SharedPtr<Jt::UCS2Converter> s_pUCS2Converter; ///< every PMI text passes through it

  private:
    friend class Jt::PMISegment;

    void beginAdding();
    template <class Entity, class Record>
    Entity& add(std::deque<Entity>& array, const Record& record, const JtCADTag& tag, int nodeId);
    PMIAssociation::End endOf(const Jt::PMIAttrAssociation::End& end, const JtString* path);
    PMIStringPair pairOf(const JtString& key, const JtString& value);
    const PMIFont* font(int index) const;
    void publishFonts(); // of a manager that was read

    bool _begun = false, _hasCADTags = false;
    std::deque<PMIDataGeneric> _generics;
    std::deque<PMIDesignGroup> _designGroups;
    std::deque<PMIModelView> _modelViews;
    std::vector<PMIAssociation> _associations;
    std::vector<JtCADTag> _endTags; // of the ends of associations
    std::vector<PMIStringPair> _textData, _sortOrders;
    std::vector<JtString> _strings;
    std::vector<PMIFont> _fonts;
    std::unordered_map<JtString, int> _fontIndices;
};
