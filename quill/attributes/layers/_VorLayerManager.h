#pragma once

#include <quill/attributes/VorLayerManager.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/entities/Observers.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>
#include <vector>

class JtNode;
class _VorLayerManager : public VorLayerManager, public _VorObservingEntity {
  public:
    /// The one of the process; null while the library is stopped.
    static _VorLayerManager* instance();
    /// Whether layers are in use at all.
    static bool isEnabled();
    static _VorLayerManager* inUse() { return isEnabled() ? instance() : nullptr; }

    _VorLayerManager() : _VorObservingEntity(_VorObservingEntity::layer) {}
    ~_VorLayerManager() override;

    std::vector<VorLayerFilter*> findLayerFiltersForNode(const VorEntity* node) const;
    VorLayerFilter* filterNamed(const VorEntity* node,
                                const JtString& name) const; ///< null when there is none
    VorLayerFilter* defaultFilterOf(const VorEntity* node) const;
    VorLayer* layerNumbered(int id) const;
    /// What a host's pointer leads to; null for that of one that is gone, which is never followed.
    VorLayer* known(const VorEntity* layer) const;
    /// In the order in which the entity came onto them.
    std::vector<VorLayer*> findLayersContainingEntity(VorEntity* entity) const;
    /// What counts where the node stands: not what a file says of its first place alone, when an instance
    /// places it.
    std::vector<VorLayer*> layersAt(VorEntity* node, bool isPlacedByInstance) const;
    /// The layers that a model view shows; null, without a message, when it says nothing of layers.
    const quill::FindableList<VorLayer*>* layersOfView(VorEntity* view) const;
    /// A node also loses its layer filters.
    int removeFromAllLayers(VorEntity* entity);

    /// Whether a file has an assembly or a part on layers at its first place alone
    bool hasLayersOfPlace(VorHierarchy& node) const;
    /// Writes the node's layers and layer filters as properties of its core node, for all its places, or the
    /// layers of its first place to that. 0 when something failed.
    int exportLayers(VorHierarchy* node, VorEntityList* faults, JtNode* place = nullptr);
    /// A readable list of all filters, layers and members. 0 when the file can't be written.
    int print(const VorString& file) const;

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayerManager;
    friend class VorLayerFilter;
    bool forget(VorLayerFilter* filter);
    bool forgetLayersOf(VorEntity* view); ///< false when nothing was said of them

    // In the order in which they were made, as are the filters
    quill::FindableList<VorLayer*, quill::ByEntity> _layers;
    quill::FindableList<VorLayerFilter*> _filters;
    std::unordered_map<int, VorLayer*> _layerOfId;
    struct OfNode {
        quill::FindableList<VorLayerFilter*> filters;
        std::unordered_map<JtString, VorLayerFilter*> byName;
        VorLayerFilter* byDefault = nullptr;
    };
    std::unordered_map<const VorEntity*, OfNode> _filtersOfNode;
    std::unordered_map<JtString, quill::FindableList<VorLayerFilter*>> _filtersNamed;
    std::unordered_map<VorEntity*, quill::FindableList<VorLayer*>> _layersOfView;
};

namespace quill {

inline _VorLayerManager& impl(VorLayerManager& manager) { return static_cast<_VorLayerManager&>(manager); }
inline const _VorLayerManager& impl(const VorLayerManager& manager) {
    return static_cast<const _VorLayerManager&>(manager);
}

} // namespace quill
