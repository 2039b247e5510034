/*
 * Reads the PMI of a node from the core into its manager, its features, or both. Entities come
 * first, then the associations between them, then whatever depends on those: attached references,
 * the kind of each folder, and the lists of views. Ids come from CAD tags if the file has them and
 * otherwise from positions, and _views and _folders find entities by them. Glyph sets whose
 * definitions clash are renamed before any record is read.
 */
#include <quill/pmi/exchange/PMIImport.h>

#include <quill/core/Faults.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/ViewOrder.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/base/JtLib.h>

#include <algorithm>

namespace quill::pmi {

void importPMIData(VorUnitHierarchy& owner, PMIDataManager& core, const ImportRequest& request) {
    if (!request.manager && !request.features) return;
    PMIImport import(owner, core, request);
    import.run();
    // Only ever set to true, so the caller has to start it at false.
    if (request.waits && import.hasOpenPath()) *request.waits = true;
}

// Without tags the type stays 0 and the name alone decides.
bool isWireRecord(const PMIDataGeneric& record, const PMIDataManager& core) {
    int type = 0;
    if (record.typeCode() == codeReferenceGeometry && core.hasCADTags())
        decodePMIIdentifierType(core.GetEntityCADTag(&record), type);
    return type == endWireRecord || record.name() == wireRecordName;
}

void PMIImport::run() {
    if (_core.numFonts()) {
        VorPMIGlyphSetTable::_registerPMIFonts();
        renameClashingGlyphSets();
    }
    readGenericRecords();
    if (_manager) {
        readSectionGroups();
        linkDerivedSections();
        readDesignGroups();
        readModelViews();
        readOlderRecords();
    }
    // Runs without a manager too, when features alone are asked for.
    for (const PMIAssociation& association : _core.pmiAssociationArray()) readAssociation(association);
    if (!_manager) return;
    attachToContainers();
    for (auto& [owner, references] : _deferred) references.attachTo(*owner);
    // Needs the references of the folders, as the first member decides a folder's type. The lists
    // of views below need the entities that folders get here.
    fileFolders();
    openPathsToPlaces();
    for (const auto& [key, value] : _core.pmiModelViewSortOrders()) {
        const JtString& name = _core.GetString(key);
        if (!_views.empty() && (name == currentOrderKey || name.contains(additionalOrderKey)))
            readModelViewList(_core.GetString(value), name == currentOrderKey);
    }
    for (const auto& [key, value] : _core.pmiTextData())
        _manager->textData.push_back(
            {toVorString(_core.GetString(key)), toVorString(_core.GetString(value))});
}

// The index stands unless a tag replaces it, so the third record of an untagged file has the id 2.
int PMIImport::idOf(const PMIEntity& entity, int index) const {
    if (_core.hasCADTags()) decodeGeometryIdentifier(_core.GetEntityCADTag(&entity), index, true);
    return index;
}

/// The names that sets got when they clashed, by their own
static std::unordered_map<JtString, std::vector<JtString>>& namesAfterClashes() {
    // Never deleted, so no destructor runs at exit. The table outlasts a single import, which lets
    // later nodes find the names given earlier.
    static auto& all = *new std::unordered_map<JtString, std::vector<JtString>>;
    JtLib::atStart([] { namesAfterClashes().clear(); });
    return all;
}

/// Many nodes bring the same set: they share one, as far as that draws no character differently.
static JtString nameAfterClash(const JtString& before, const std::vector<std::uint16_t>& codes,
                               const std::vector<PMIPolygonData>& glyphs) {
    // A character that the name lacks is no obstacle, because the caller adds it. If the name has
    // 65 drawn alike and no 66, a set of both can take it; if 65 is drawn differently, it can't.
    const auto canTakeAll = [&](const JtString& name) {
        Jt::PolygonData drawn;
        for (std::size_t i = 0; i < codes.size(); ++i)
            if (PMIDataManager::s_GetFontGlyph(name, codes[i], drawn) && drawn != glyphs[i].polygon)
                return false;
        return true;
    };
    std::vector<JtString>& names = namesAfterClashes()[before];
    if (const auto found = std::ranges::find_if(names, canTakeAll); found != names.end()) return *found;
    JtGUID guid;
    if (!guid.createGUID()) Jt::throwStdExceptionFromErrorState();
    return names.emplace_back(guid.toString());
}

// Texts that were read before keep the glyphs that they had.
void PMIImport::renameClashingGlyphSets() {
    const int count = _core.numFonts(); // renaming adds more
    // The file's own fonts count down from -1, so three of them are -1, -2 and -3.
    for (int font = -1; font >= -count; --font) {
        std::vector<std::uint16_t> codes;
        std::vector<PMIPolygonData> glyphs;
        _core.GetFont(font, codes, glyphs);
        if (std::ranges::none_of(glyphs, &PMIPolygonData::clash)) continue;

        const JtString before = _core.GetFontName(font), name = nameAfterClash(before, codes, glyphs);
        int renamed = 0;
        _core.CreateNewFont(name, renamed);
        // Copies every character, not just those that clash, since texts will use the new name for
        // all of them.
        for (std::size_t i = 0; i < codes.size(); ++i)
            _core.AddGlyphToFont(renamed, codes[i], glyphs[i].polygon);
        VorPMIGlyphSetTable::_registerUID(toVorString(name));
        _glyphRenames[before] = name;

        const std::string message = "GlyphSet definition clash detected on import for set named \"" +
                                    before.utf8() + "\" renaming current hierarchy usages of font to \"" +
                                    name.utf8() + "\" to avoid data corruption.";
        addFault(
            _request.faults,
            {VorFault::VorPMI_GLYPHSET_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
            message.c_str(), &_owner);
        post(VorInfo::VorWARN, "VorCADImporter::import( )\n", message, lineEnd);
    }
}

void PMIImport::readGenericRecords() {
    int index = -1;
    for (const PMIDataGeneric& record : _core.pmiDataGenericArray()) {
        // Counted before anything is skipped, because without tags the position in the whole array
        // is the id.
        ++index;
        if (record.isOfType(codeFeature)) {
            if (_request.features) _request.features->readFeature(record, idOf(record, index));
        } else if (!_manager || isWireRecord(record, _core)) {
            continue;
        } else if (record.name() == sectionName && record.typeCode() != codeReferenceGeometry) {
            // A section that noteSection doesn't take is read like any other entity.
            if (!noteSection(record, idOf(record, index))) readGeneric(record, index);
        } else if (record.isOfType(codeViewStyle)) { // each view has its style as a property too
            if (record.getProperty(styleKey))
                _styles.insert(idOf(record, index));
            else if (record.name() == containerName)
                containerOf(idOf(record, index)).setName(record.userLabel());
        } else {
            readGeneric(record, index);
        }
    }
}

void PMIImport::readDesignGroups() {
    for (const PMIDesignGroup& group : _core.pmiDesignGroupArray()) {
        const int id = idOf(group, int(_openFolders.size()));
        // Owned by _openFolders until fileFolders, because the type of the entity isn't known
        // before the associations are read. The map holds a bare pointer to the same object.
        _VorPMIFolderImpl& folder = *_openFolders.emplace_back(std::make_unique<_VorPMIFolderImpl>());
        folder.designGroup = group.record();
        folder.setId(id);
        _folders.emplace(id, &folder);
        for (auto& attribute : folder.designGroup.attributes) {
            // An attribute of an unknown kind keeps its kind, label and description, and loses its
            // value.
            if (attribute.kind >= attribute.INTEGER && attribute.kind <= attribute.TEXT) continue;
            post(VorInfo::VorWARN, " Not a valid Attibute value for", " PMIAttrDesignGroup... \n");
            attribute = {attribute.kind, attribute.label, attribute.description};
        }
    }
}

void PMIImport::readModelViews() {
    int index = 0;
    for (const PMIModelView& source : _core.pmiModelViewArray()) {
        const VorEntityPtr<VorPMIEntity> handle = newEntity(VorEntity::VorPMIMODELVIEW);
        auto& view = static_cast<_VorPMIModelViewImpl&>(*handle->getImpl());
        view.record = source.record();
        view.setId(idOf(source, index++));
        _manager->addPMI(*handle);
        _views.emplace(view.id(), &view);
        readProperties(source, view);
    }
}

void PMIImport::fileFolders() {
    for (auto& folder : _openFolders) {
        const auto& members = folder->referenceList(0);
        // An empty folder becomes a design group. Releasing it hands the object to the new entity
        // and leaves a null in _openFolders, while the pointers in _folders still lead to it.
        const bool holdsViews = !members.empty() && members.front()->destination.type() == endModelView;
        _manager->addPMI(*newEntity(holdsViews ? VorEntity::VorPMIVIEWSET : VorEntity::VorPMIDESIGNGROUP,
                                    folder.release()));
    }
}

// "number number,name". A list that doesn't cover all views of the node is none.
void PMIImport::readModelViewList(const JtString& text, bool isCurrent) {
    const int comma = text.find(JtString::Unit(','));
    std::vector<JtString> numbers;
    splitString(text.part(0, comma), " ", numbers);

    const VorEntityPtr<VorPMIModelViewList> handle = newModelViewList(_owner);
    _VorPMIModelViewListImpl& list = *handle->getImpl();
    for (const JtString& number : numbers) {
        std::int64_t id = 0;
        int type = endModelView;
        if (!parseInt64(number, id)) continue;
        // Taken before a tag is split, which changes the id. A negative number that leads nowhere
        // is passed over; any other makes the whole list void, and it never reaches the manager.
        const bool mayBeNone = id < 0;
        if (_core.hasCADTags()) splitCADTag(JtCADTag(id), id, type);
        const auto& known = type == endModelView ? _views : _folders;
        const auto found = known.find(int(id));
        if ((type != endModelView && type != endFolder) || found == known.end()) {
            if (mayBeNone) continue;
            return;
        }
        list.addMember(*found->second->getEntity());
    }
    // Counts against the views in the file, so a list that leaves one out is dropped without a
    // message.
    if (numViewsCovered(list, *_manager) != int(_core.pmiModelViewArray().size())) return;
    list.setCurrent(isCurrent);
    // "3 5,Top" gives the name "Top"; with "3 5," nothing follows the comma and no name is set.
    if (comma >= 0 && comma + 1 < text.size()) list.setName(toVorString(text.part(comma + 1)));
    _manager->addPMIModelViewList(*handle);
}

} // namespace quill::pmi
