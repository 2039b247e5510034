/*
 * Owns the layers and layer filters and keeps the tables by which they are found: by number, by
 * name and by node. One manager serves all callers between initLayerManager and finiLayerManager.
 * A number has one layer, and a name has one filter on a node, so both create methods also act as
 * lookups. A filter stands in several tables at once; createLayerFilter fills them, forget empties
 * them, and the two must stay in step. The manager observes the nodes that have filters, so that
 * notify can drop the filters of a node that is destroyed.
 */
#include <quill/attributes/layers/_VorLayerManager.h>

#include <quill/attributes/layers/LayerLists.h>
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/core/Indexed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/journal/Call.h>

#include <algorithm>

using namespace quill;

namespace {

// Null outside the span from initLayerManager to finiLayerManager. instance() hands it out
// unchecked and LayerProperties uses it without a test, so such code may run only within that
// span.
_VorLayerManager* layerManager = nullptr;

// Only the two create methods ask this. With the option off, existing layers and filters can still
// be looked up and destroyed.
bool isRefused(const char* heading, const char* what) {
    if (_VorLayerManager::isEnabled()) return false;
    post(VorInfo::VorWARN, heading, what, "VorEnvironment::LayerManagerEnable = 1\n");
    return true;
}

} // namespace

void quill::initLayerManager() { layerManager = new _VorLayerManager; }

void quill::finiLayerManager() {
    // The pointer stays set while the destructor runs and is cleared afterwards, so a second call
    // does nothing.
    if (layerManager) destroy(layerManager);
    layerManager = nullptr;
}

_VorLayerManager* _VorLayerManager::instance() { return layerManager; }
bool _VorLayerManager::isEnabled() { return _VorDebug::testOption(_VorDebug::VorLAYER_MANAGER, 1); }

VorLayerManager* VorEntityFactory::getLayerManager() {
    Call call(className, "getLayerManager");
    return call.result<VorLayerManager*>(layerManager);
}

// Filters go first and through the full destroy, which takes each one out of _filters, and so lets
// the loop end, and detaches the manager from their nodes. The layers are then destroyed directly,
// since the tables that name them go with the manager.
_VorLayerManager::~_VorLayerManager() {
    while (!_filters.empty()) VorLayerManager::destroy(_filters.back());
    for (VorLayer* layer : _layers) quill::destroy(layer);
    // A view left attached would keep an observer that no longer exists.
    for (const auto& [view, layers] : _layersOfView) _VorSubjectEntity::fromEntity(view)->detach(this);
}

// Returns a copy on purpose: callers destroy filters while going through it, and that changes or
// erases the entry it was taken from.
std::vector<VorLayerFilter*> _VorLayerManager::findLayerFiltersForNode(const VorEntity* node) const {
    const auto found = _filtersOfNode.find(node);
    if (found == _filtersOfNode.end()) return {};
    return {found->second.filters.begin(), found->second.filters.end()};
}

VorLayerFilter* _VorLayerManager::defaultFilterOf(const VorEntity* node) const {
    const auto found = _filtersOfNode.find(node);
    return found == _filtersOfNode.end() ? nullptr : found->second.byDefault;
}

VorLayer* _VorLayerManager::layerNumbered(int id) const {
    const auto found = _layerOfId.find(id);
    return found == _layerOfId.end() ? nullptr : found->second;
}

// The cast is made only for an entity found in _layers, so one that is no layer of this manager
// comes back as null.
VorLayer* _VorLayerManager::known(const VorEntity* layer) const {
    return _layers.contains(layer) ? static_cast<VorLayer*>(const_cast<VorEntity*>(layer)) : nullptr;
}

// A name is unique on one node only. Other nodes may have filters of the same name, which
// findLayerFilters gathers.
VorLayerFilter* _VorLayerManager::filterNamed(const VorEntity* node, const JtString& name) const {
    const auto ofNode = _filtersOfNode.find(node);
    if (ofNode == _filtersOfNode.end()) return nullptr;
    const auto found = ofNode->second.byName.find(name);
    return found == ofNode->second.byName.end() ? nullptr : found->second;
}

std::vector<VorLayer*> _VorLayerManager::findLayersContainingEntity(VorEntity* entity) const {
    std::vector<VorLayer*> layers;
    if (!entity) {
        post(VorInfo::VorWARN, "VorLayerManager::findLayersContainingEntity(VorEntity*)",
             "NULL input entity.\n");
    } else if (_VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(entity)) {
        // Layers observe those members that are subjects, so such an entity can name its layers
        // itself, without a search through all of them.
        if (const VorEntityPtr<VorEntityList> found = subject->collectObserverEntities(VorLAYER))
            for (VorEntity* layer : items(*found)) layers.push_back(static_cast<VorLayer*>(layer));
    } else {
        // An entity that is no subject has no observers to ask, so the members of each layer are
        // searched instead.
        std::copy_if(_layers.begin(), _layers.end(), std::back_inserter(layers),
                     [&](VorLayer* layer) { return quill::impl(*layer).members().contains(entity); });
    }
    return layers;
}

std::vector<VorLayer*> _VorLayerManager::layersAt(VorEntity* node, bool isPlacedByInstance) const {
    std::vector<VorLayer*> layers = findLayersContainingEntity(node);
    // Under an instance, the layers that the node has from its own place alone don't count.
    if (isPlacedByInstance)
        std::erase_if(layers, [&](const VorLayer* layer) { return quill::impl(*layer).isOfPlace(node); });
    return layers;
}

// Takes the entity's own filters along, not just its memberships. Both loops run over copies,
// because destroy and remove change what the lists were made from. Null counts as done.
int _VorLayerManager::removeFromAllLayers(VorEntity* entity) {
    if (!entity) return 1;
    for (VorLayerFilter* filter : findLayerFiltersForNode(entity)) VorLayerManager::destroy(filter);
    for (VorLayer* layer : findLayersContainingEntity(entity)) layer->remove(entity);
    return 1;
}

void _VorLayerManager::notify(VorEntity* subject, int event) {
    // Other events leave layers and filters as they are.
    if (event != destroyed || !subject) return;
    forgetLayersOf(subject);
    // When the last of these filters goes, forget detaches the manager from the subject while this
    // notification is still running.
    for (VorLayerFilter* filter : findLayerFiltersForNode(subject)) VorLayerManager::destroy(filter);
}

// The manager observes a node for as long as the node has a filter.
bool _VorLayerManager::forget(VorLayerFilter* filter) {
    // Must come first: the filter is read only once it is known to be in the list. A pointer that
    // isn't there gives false and changes nothing, which is how destroy notices a filter that has
    // gone before.
    if (!removeAt(_filters, _filters.find(filter), 1)) return false;
    VorHierarchy* node = filter->node();
    // This refers to text inside the filter, so the filter has to outlive this method. destroy
    // deletes it only after forget has returned.
    const JtString& name = quill::impl(*filter).nameText();
    OfNode& ofNode = _filtersOfNode[node];
    removeAt(ofNode.filters, ofNode.filters.find(filter), 1);
    if (ofNode.byDefault == filter) ofNode.byDefault = nullptr;
    ofNode.byName.erase(name);
    const auto alike = _filtersNamed.find(name);
    removeAt(alike->second, alike->second.find(filter), 1);
    // With the empty entry gone, findLayerFilters gives null for a name that no filter bears any
    // more.
    if (alike->second.empty()) _filtersNamed.erase(alike);
    // Undoes the attach that createLayerFilter made for the first filter. The reference ofNode is
    // dead after the erase and mustn't be used below it.
    if (ofNode.filters.empty()) {
        _filtersOfNode.erase(node);
        _VorHierarchy::cast(node)->detach(this);
    }
    return true;
}

VorLayerFilter* VorLayerManager::createLayerFilter(VorHierarchy* pNode, const VorString& sName) {
    Call call(this, className, "createLayerFilter");
    if (call) call.in("pNode", pNode), call.in("sName", sName);
    // An empty name is refused because findLayerFilters takes it to mean all filters.
    if (isRefused("VorLayerManager::createLayerFilter()\n", "Cannot add layer filter unless ") || !pNode ||
        sName.isEmpty())
        return call.result<VorLayerFilter*>(nullptr);
    VorLateLoad::beforeChange(pNode);
    _VorLayerManager& manager = impl(*this);
    // An existing filter is handed back unchanged. This is what keeps names unique on a node, on
    // which byName, with its one filter per name, relies.
    if (VorLayerFilter* filter = manager.filterNamed(pNode, core(sName))) return call.result(filter);
    VorLayerFilter* filter = new _VorLayerFilter(pNode, core(sName));
    manager._filters.push_back(filter);
    auto& ofNode = manager._filtersOfNode[pNode];
    // Tested before the new filter is pushed, so the manager attaches once per node however many
    // filters follow, matching the single detach in forget.
    if (ofNode.filters.empty()) _VorHierarchy::cast(pNode)->attach(&manager);
    ofNode.filters.push_back(filter);
    ofNode.byName.emplace(core(sName), filter);
    manager._filtersNamed[core(sName)].push_back(filter);
    return call.result(filter);
}

int VorLayerManager::destroy(VorLayer* pLayer) {
    Call call(this, className, "destroy");
    if (call) call.in("pLayer", pLayer);
    if (!pLayer) return call.status(0);
    _VorLayerManager& manager = impl(*this);
    // As with filters, the list is asked before the layer is read. A layer that isn't in it is
    // reported and left alone.
    if (!removeAt(manager._layers, manager._layers.find(pLayer), 1)) { // it is gone already
        post(VorInfo::VorWARN, "_VorLayerManager::removeLayer(VorLayer*)\n",
             "Failed in removing input layer \n", "from the internal list of layers.\n");
        return call.status(0);
    }
    // The number, the filters and the views are all read from the layer itself, so it can be
    // destroyed only after every table has let go of it.
    manager._layerOfId.erase(quill::impl(*pLayer).id());
    // A reference to the layer's own list, not a copy: the loop ends because each remove takes the
    // filter off this list.
    const auto& filters = quill::impl(*pLayer).filters;
    while (!filters.empty()) filters.back()->remove(pLayer);
    // The entry of the view stays in the table even when its list runs empty, so the destructor
    // still finds the view and detaches from it.
    for (VorEntity* view : quill::impl(*pLayer).views) {
        auto& shown = manager._layersOfView[view];
        removeAt(shown, shown.find(pLayer), 1);
    }
    quill::destroy(pLayer);
    return call.status(1);
}

int VorLayerManager::destroy(VorLayerFilter* pFilter) {
    Call call(this, className, "destroy");
    if (call) call.in("pFilter", pFilter);
    // forget clears the tables while the filter still exists, and only then is it deleted.
    if (!pFilter || !impl(*this).forget(pFilter)) return call.status(0); // it went with its node, maybe
    quill::destroy(pFilter);
    return call.status(1);
}

int VorLayerManager::numLayerFilters() const {
    Call call(this, className, "numLayerFilters");
    return call.result(int(impl(*this)._filters.size()));
}

VorLayerFilter* VorLayerManager::layerFilter(int nIndex) const {
    Call call(this, className, "layerFilter");
    if (call) call.in("nIndex", nIndex);
    return call.result(entityAt(impl(*this)._filters, nIndex));
}

int VorLayerManager::findLayerFilter(VorLayerFilter* pFilter, int& nIndex, int startAt) const {
    Call call(this, className, "findLayerFilter");
    if (call) call.in("pFilter", pFilter), call.out("nIndex", nIndex), call.in("startAt", startAt);
    return call.status(findFrom(impl(*this)._filters, pFilter, nIndex, startAt,
                                "VorLayerManager::findLayerFilter(VorLayerFilter*, int&, int)",
                                "NULL input Layer Filter.\n"));
}

int VorLayerManager::findLayerFilters(const VorString& sName, VorEntityList*& pLayerFilters) const {
    Call call(this, className, "findLayerFilters");
    if (call) call.in("sName", sName), call.out("pLayerFilters", pLayerFilters);
    const _VorLayerManager& manager = impl(*this);
    const auto named = manager._filtersNamed.find(core(sName));
    // An empty name asks for all filters, any other for those of that name on whichever node. A
    // name without filters gives null, yet the status is 1.
    if (sName.isEmpty())
        pLayerFilters = handOutList(manager._filters);
    else
        pLayerFilters = named == manager._filtersNamed.end() ? nullptr : handOutList(named->second);
    return call.status(1);
}

VorLayer* VorLayerManager::createLayer(int nLayerId) {
    Call call(this, className, "createLayer");
    if (call) call.in("nLayerId", nLayerId);
    if (isRefused("VorLayerManager::createLayer()\n", "Cannot add layer unless "))
        return call.result<VorLayer*>(nullptr);
    // Refused before the table is touched, so no entry is left behind for a bad number.
    if (nLayerId < 0) {
        post(VorInfo::VorWARN, "VorLayerManager::createLayer()\n", "Layer ID must be greater than -1\n");
        return call.result<VorLayer*>(nullptr);
    }
    _VorLayerManager& manager = impl(*this);
    // The lookup makes a null entry for a new number, and the next line fills it through this
    // reference. Calling this twice with 5 therefore makes one layer and returns it both times.
    VorLayer*& layer = manager._layerOfId[nLayerId];
    if (!layer) manager._layers.push_back(layer = new _VorLayer(nLayerId));
    return call.result(layer);
}

int VorLayerManager::numLayers() const {
    Call call(this, className, "numLayers");
    return call.result(int(impl(*this)._layers.size()));
}

VorLayer* VorLayerManager::layer(int nIndex) const {
    Call call(this, className, "layer");
    if (call) call.in("nIndex", nIndex);
    return call.result(entityAt(impl(*this)._layers, nIndex));
}

int VorLayerManager::findLayer(int layerId, VorLayer*& pLayer) const {
    Call call(this, className, "findLayer");
    if (call) call.in("layerId", layerId), call.out("pLayer", pLayer);
    pLayer = nullptr;
    if (layerId < 0) {
        post(VorInfo::VorWARN, "VorLayerManager::findLayer( int, VorLayer*& )", lineEnd,
             "Layer ID must be greater than -1", lineEnd);
        return call.status(0);
    }
    // The status tells only that the number was valid. For 7 without such a layer it is 1 with
    // pLayer null, so callers must test the pointer.
    pLayer = impl(*this).layerNumbered(layerId);
    return call.status(1);
}

int VorLayerManager::findLayer(VorLayer* pLayer, int& nIndex, int startAt) const {
    Call call(this, className, "findLayer");
    if (call) call.in("pLayer", pLayer), call.out("nIndex", nIndex), call.in("startAt", startAt);
    return call.status(findFrom(impl(*this)._layers, pLayer, nIndex, startAt,
                                "VorLayerManager::findLayer(VorLayer*, int&, int)", "NULL input layer.\n"));
}
