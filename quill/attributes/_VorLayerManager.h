#pragma once

#include <quill/attributes/VorLayerManager.h>
#include <quill/core/Observers.h>
#include <quill/tarn/base/JtString.h>

#include <unordered_map>
#include <vector>

class _VorLayerManager : public VorLayerManager, public _VorObservingEntity {
  public:
    /// The one of the process; null while the library is stopped.
    static _VorLayerManager* instance();
    /// Whether layers are in use at all.
    static bool isEnabled();

    _VorLayerManager() : _VorObservingEntity(_VorObservingEntity::layer) {}
    ~_VorLayerManager() override;

    std::vector<VorLayerFilter*> findLayerFiltersForNode(const VorHierarchy* node) const;
    bool findLayerFilter(const VorHierarchy* node, const JtString& name, int& index) const;
    /// In the order in which the entity came onto them.
    std::vector<VorLayer*> findLayersContainingEntity(VorEntity* entity) const;
    /// A node also loses its layer filters.
    int removeFromAllLayers(VorEntity* entity);

    /// Writes the node's layers and layer filters, and the layers of its PMI, as properties of its core node.
    int exportLayers(VorHierarchy* node, VorEntityList* faults);
    /// A readable list of all filters, layers and members. 0 when the file can't be written.
    int print(const VorString& file) const;

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayerManager;
    int removeLayer(VorLayer* layer);
    void dropFilter(int index);

    std::vector<VorLayer*> _layers;
    std::vector<VorLayerFilter*> _filters;
    std::unordered_map<int, VorLayer*> _layerOfId;
    std::unordered_map<const VorHierarchy*, std::vector<VorLayerFilter*>> _filtersOfNode;
    std::unordered_map<VorPMIModelView*, std::vector<VorLayer*>> _layersOfView;
};

namespace quill {
void startLayerManager();
void stopLayerManager();

/// "name=3,1", as files store a layer filter. False for an empty text and for numbers that are none.
bool parseLayerFilterValue(const JtString& value, VorString& name, std::vector<int>& numbers,
                           bool& hasNumbers);
} // namespace quill
