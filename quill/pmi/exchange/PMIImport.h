#pragma once

#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/pmi/exchange/DeferredReferences.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class _VorPMIModelViewImpl;

namespace quill::pmi {

/// The reading of one node's PMI. Entities come first, since associations look for their owners; folders
/// last, since only their associations tell what they are.
class PMIImport {
  public:
    PMIImport(VorUnitHierarchy& owner, PMIDataManager& core, const ImportRequest& request)
        : _owner(owner), _core(core), _request(request), _manager(request.manager),
          _paths(owner, request.waits ? Reach::child : Reach::all) {}
    void run();
    bool hasOpenPath() const { return _paths.hasOpenPath(); }

  private:
    using Association = VorPMIAttrAssociation;
    using Planes = std::vector<const PMIDataGeneric*>;

    // PMIImport.cpp
    int idOf(const PMIEntity& entity, int index) const;
    void renameClashingGlyphSets();
    void readGenericRecords();
    void readDesignGroups();
    void readModelViews();
    void fileFolders();
    void readModelViewList(const JtString& text, bool isCurrent);

    // PMIImportEntities.cpp
    void readGeneric(const PMIDataGeneric& source, int index);
    void readOlderRecords();
    _VorPMIGenericImpl& addGeneric(Jt::PMIAttrGeneric record, int id);
    void readProperties(const PMIDataGeneric& source, _VorPMIGenericImpl& entity);
    void readProperties(const PMIModelView& source, _VorPMIModelViewImpl& view);
    void joinReferenceSets(const JtString& names, _VorPMIGenericImpl& entity);
    static bool joinLayer(const JtString& key, const JtString& value, VorPMIEntity& entity);
    PMIPropAtomPtr resolved(const PMIPropAtomPtr& value); // when it refers to something in another node

    // PMIImportSections.cpp
    bool noteSection(const PMIDataGeneric& source, int id); // whether it is a plane of a group
    void readSectionGroups();
    void readSectionGroup(int id, const Planes& planes);
    void linkDerivedSections();

    // PMIImportAssociations.cpp
    void readAssociation(const PMIAssociation& source);
    void setPath(End& end, const JtString& path);
    bool namesOwner(const End& end) const;
    void openPathsToPlaces();
    bool mapEnd(PMITypedID typedId, End& end) const;
    bool followSectionGroups(End& source, End& destination, int reason);
    void attach(Association& record, const PMIAssociation& stored);
    void attachToContainers();
    _VorPMIGenericImpl* findGeneric(int id, int type) const;
    _VorPMIEntityImpl& containerOf(int id); // made when it is first named

    VorUnitHierarchy& _owner;
    PMIDataManager& _core;
    const ImportRequest _request;
    _VorPMIDataManager* const _manager;
    PathFinder _paths;

    std::unordered_map<JtString, JtString> _glyphRenames;
    std::unordered_set<int> _styles;

    // Of an id that comes twice the first counts.
    std::map<std::pair<int, int>, _VorPMIGenericImpl*> _generics; // by id and type
    std::unordered_map<int, _VorPMIEntityImpl*> _views, _folders, _containers;
    std::vector<std::unique_ptr<_VorPMIFolderImpl>> _openFolders; // still without a class
    std::unordered_map<_VorPMIGenericImpl*, DeferredReferences> _deferred;
    std::vector<std::pair<Association*, const PMIAssociation*>> _withContainers, _toPlaces;

    struct SectionGroup {
        Planes planes;
        std::vector<int> planeIds;
        int symbolId = -1;
    };
    std::map<int, SectionGroup> _sectionGroups;        // by the number that their planes have
    std::vector<std::pair<int, int>> _derivedSections; // the ids of a section and of its symbol
    std::unordered_map<int, int> _groupOfPlane;
    std::unordered_set<int> _groupIds;
    std::set<std::tuple<int, int, int, JtString, int>> _groupAssociations;
};

} // namespace quill::pmi
