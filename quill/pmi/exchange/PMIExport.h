#pragma once

#include <quill/core/Faults.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/exchange/FileIds.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

class _VorPMIModelViewImpl;

namespace quill::pmi {

/// The writing of one node's PMI. Whatever a file has beyond the model goes only onto its own records.
class PMIExport {
  public:
    PMIExport(const _VorPMIDataManager& manager, PMIDataManager& core, IContainerInfo& containers,
              VorEntityList* faults);
    bool run(const std::vector<WireRecord>& wires);

  private:
    /// An end as it is written. It borrows the path of the model's.
    struct Side {
        int id, type;
        const End* place = nullptr;
        bool isHere = true;
    };
    struct Link {
        Side source, destination;
        int reason;
    };
    /// Links that can be written only once all containers are known.
    struct Deferred {
        std::vector<Link> links;
        std::map<int, std::vector<Link>> members; // by container
    };

    // PMIExport.cpp
    static JtCADTag tagOf(int id, int type);
    static void put(PMIPropData& to, const JtString& key, const JtString& value, bool hidden);
    void fault(VorFault::FaultCode code, VorFault::FaultSeverity severity, const std::string& message,
               VorEntity* entity, const FaultContext& context) const;
    bool refused(const char* message, VorEntity* entity, const FaultContext& context,
                 const std::string& text) const;
    PMIPropData* addGeneric(const Jt::PMIAttrGeneric& record, int id, int nodeId, VorEntity* entity);
    void report(const FileIds::Remark& remark) const;
    int idOf(const _VorPMIEntityImpl& entity) const { return _ids.of(entity); }
    int idOf(const End& end) const { return end.liesIn(_owner) ? _ids.of(end) : end.id(); }
    JtString destinationText(const VorPMIAttrAssociation& record) const;
    int newId() { return _lastId = _manager.freeIdAfter(_lastId); }
    Link linkOf(const VorPMIAttrAssociation& record) const;
    bool write(const Link& link);
    bool writeOrStop(const Link& link);
    bool writeWires(const std::vector<WireRecord>& wires);
    bool writeFolders();
    bool writeTextData();

    // PMIExportEntities.cpp
    void writeGeneric(_VorPMIGenericImpl& entity);
    void tellWhatSubEntitiesLose(const _VorPMIGenericImpl& entity) const;
    void tellWhatFoldersLose() const;
    void writeTable(const _VorPMIPropTableUser& table, VorPMIEntity& handle, PMIPropData& to,
                    bool (*skip)(const JtString& key) = nullptr) const;
    void writeSectionGroup(_VorPMIGenericImpl& group);
    bool settleGeometryType(_VorPMIGenericImpl& group, int planes) const;
    int symbolInStep(const _VorPMIGenericImpl& section) const;

    // PMIExportReferences.cpp
    void noteIfMissing(const JtString& key, const PMIPropAtomPtr& value) const; ///< to what a value refers
    void findOwnerless();
    void writeReferenceKeys(const _VorPMIGenericImpl& entity, PMIPropData& to);

    // PMIExportViews.cpp
    bool writeModelViewLists();
    bool writeModelView(_VorPMIModelViewImpl& view);
    bool writeStyle(const _VorPMIModelViewImpl& view);

    // PMIExportAssociations.cpp
    bool writeAssociations();
    void writeContainers();
    void buildSectionContainers(Deferred& into);
    bool defer(Link link, Deferred& ofContainers, Deferred& ofSections);
    void writeDeferred(const Deferred& deferred, bool asContainers);
    const IContainerInfo::Members* farMembers(const Side& container);
    void writeWhole(const Link& link, const char* ending);
    void expand(Link& link, Side& container, const Deferred& deferred);

    const _VorPMIDataManager& _manager;
    VorUnitHierarchy& _owner;
    PMIDataManager& _core;
    IContainerInfo& _containers;
    VorEntityList* const _faults;
    int _nodeId = -1, _hierarchyId = -1;
    const FileIds& _ids;
    int _lastId; // of those that only the file has

    /// What the host has tied to PMI itself, by the id and type of that PMI. Readers take it for a reference.
    std::map<std::pair<int, int>, std::vector<const VorPMIAttrAssociation*>> _ownerless;
    std::map<int, std::vector<int>> _sectionGroups; // the ids of their planes
    std::unordered_map<JtString, int> _styles;
};

} // namespace quill::pmi
