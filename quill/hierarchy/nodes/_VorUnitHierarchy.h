#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/features/VorFeature.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <memory>
#include <optional>
#include <vector>

class JtNode;
class JtPropAtom;
class KivDatePropAtom;
class KivMetaDataNode;
class _VorCADPropertyStore;
class _VorInstance;
class _VorPMIDataManager;

/// What assemblies and parts hold besides. The operations of VorUnitHierarchy work on it.
class _VorUnitHierarchy {
  public:
    /// The block of an assembly or part; null for anything else.
    static _VorUnitHierarchy* cast(const VorHierarchy* node);

    // What a node is

    VorUnitHierarchy& unitNode() const { return _node; }
    VorUnits getUnitsValue() const { return _unitsValue; }
    /// The node of the file that this one was read from or is written to.
    KivMetaDataNode* Jtmember() const { return _coreNode.get(); }
    void setJtmember(KivMetaDataNode* node);

    /// The instances that place this node. They enter and leave the list themselves.
    const std::vector<_VorInstance*>& instances() const { return _instances; }
    void addInstance(_VorInstance& instance);
    void removeInstance(_VorInstance& instance);
    /// The first of them that stands in an assembly, if any does: a host may hold thousands that don't. The
    /// one that is just being lost counts.
    _VorInstance* firstPlaced(const VorHierarchy* lost = nullptr) const;
    void notePlace(const _VorInstance& instance); ///< it has come into an assembly, or left one

    /// Makes the store on first use. An operation of the semantic CAD interface asks whether that is switched
    /// on.
    int ensureCADPropertyStore(bool underSwitch);
    _VorCADPropertyStore* cadPropertyStore() const { return _cadProperties.get(); }

    // Import

    int setDateAtom(KivDatePropAtom* date);
    /// Takes a CAD property as a file has it. Without overwrite a value that is there already stays.
    int setCadPropertyFromAtom(const JtString& key, JtPropAtom* value, bool overwrite);

    /// What of the node has not been read. For most nodes that is nothing.
    const quill::LoadState& loadState() const { return _loadState ? *_loadState : quill::LoadState::nothing; }
    quill::LoadState& makeLoadState();
    /// Content that couldn't be read is missing. Whoever writes the node must say so.
    void setContentLost() { makeLoadState().setLost(); }

    const quill::KnownFiles& files() const;
    quill::KnownFiles& makeFiles();

    // Export

    void applyUnitProperties(KivMetaDataNode& coreNode); ///< what only assemblies and parts have
    int exportCADProperties();
    bool isMarkedAsComponent() const { return _isComponent; } ///< whether components are in use or not
    int markIsComponent(JtNode* coreNode, VorEntityList* faults);
    int applyCAE(bool force); ///< forced, a node without visuals says that it has none
    int applyPMIContentHint(const JtString& ofPMI = {}); ///< empty for a node that never had any

    // PMI

    _VorPMIDataManager* get_VorPMIDataManager() const { return _pmi.get(); } ///< of what is in memory
    _VorPMIDataManager& ensurePMIDataManager(); ///< with what was still in the file
    VorPMIEntity* _copyPMI(VorPMIEntity* entity);
    const VorPMIReference* defaultModelView() const;
    void setDefaultView(const VorPMIReference& view); ///< as a file names it
    void resolveDefaultModelView();                   ///< so that its path follows the nodes

    /// Those that are in memory.
    const std::vector<VorEntityPtr<VorFeature>>& features() const { return _features; }

  protected:
    explicit _VorUnitHierarchy(VorUnitHierarchy& node);
    ~_VorUnitHierarchy();

  private:
    friend class VorUnitHierarchy;

    // How a viewer is to show the node's PMI. Few nodes say anything about it.
    struct PMIView {
        struct Grouping {
            VorUnitHierarchy::VorPMISortGrouping kind = VorUnitHierarchy::VorPMI_SORT_UNSET;
            VorString custom;
        };
        VorUnitHierarchy::VorPMISortMethod method = VorUnitHierarchy::VorPMI_SORT_UNKNOWN;
        VorUnitHierarchy::VorPMISortDirection direction = VorUnitHierarchy::VorPMI_SORT_NONE;
        std::vector<int> excludedTypes;
        std::array<Grouping, 3> groupings;
        std::optional<VorPMIReference> defaultModelView; // an entity, which a leak report would list
    };
    PMIView& pmiView();
    void applyPMIView(KivMetaDataNode& coreNode) const;

    VorUnitHierarchy& _node;
    VorUnits _unitsValue = VorUNKNOWN;
    bool _isComponent = false;
    std::vector<_VorInstance*> _instances;
    std::size_t _firstPlaced = 0;
    std::unique_ptr<_VorCADPropertyStore> _cadProperties;
    Jt::SharedPtr<KivMetaDataNode> _coreNode;
    std::unique_ptr<quill::LoadState> _loadState;
    std::unique_ptr<quill::KnownFiles> _files;
    Jt::SharedPtr<KivDatePropAtom> _date;
    VorEntityPtr<VorRefCounted> _cae; // a VorCae
    std::vector<VorEntityPtr<VorFeature>> _features;

    std::unique_ptr<PMIView> _pmiView;
    std::shared_ptr<_VorPMIDataManager> _pmi; // shared with nobody: the type is not known here
};

namespace quill {
/// A grouping as files name it; any other word is a custom one.
VorUnitHierarchy::VorPMISortGrouping parsePMISortGrouping(const JtString& text, VorString& custom);
} // namespace quill
