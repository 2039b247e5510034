#include <quill/attributes/layers/LayerData.h>

#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/brep/VorWire.h>
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/VorTraverser.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorPMIEntity.h>
#include <quill/tarn/graph/Atoms.h>

#include <algorithm>

using namespace quill;

namespace {

VorAssembly* assemblyAbove(const VorHierarchy& node) {
    VorHierarchy* parent = node.parent();
    return parent && parent->isOfType(VorEntity::VorASSEMBLY) ? static_cast<VorAssembly*>(parent) : nullptr;
}

VorPart* asFilterablePart(VorHierarchy* node) {
    return node && node->isOfType(VorEntity::VorPART) && !isLayerPlaceholder(node)
               ? static_cast<VorPart*>(node)
               : nullptr;
}

void warn(const char* text) { post(VorInfo::VorWARN, text, lineEnd); }

void trace(const char* when, VorHierarchy& node, int level) {
    if (_VorDebug::testOption(_VorDebug::VorLAYER_FILTERS, 1))
        post(VorInfo::VorDEBUG, std::string(std::size_t(level), '\t'), when, node.typeIDName(), ": ",
             node.name(), "\n");
}

void replace(VorAssembly& parent, VorHierarchy& old, VorHierarchy& with, const char* failure) {
    if (parent.replaceChild(&old, &with) != 1) warn(failure);
}

void hidePart(VorPart& part) {
    VorAssembly* parent = assemblyAbove(part);
    if (!parent) return;
    const VorEntityPtr<VorPart> placeholder = makeLayerPlaceholder(part);
    if (placeholder)
        replace(*parent, part, *placeholder, "Layer Filters: Unable to replace part for layer filter.");
    else
        warn("Layer Filters: Unable to copy part.");
}

void hideInstance(VorInstance& instance) {
    if (!asFilterablePart(instance.original())) return;
    const VorEntityPtr<VorPart> placeholder = makeLayerPlaceholder(instance);
    if (placeholder)
        for (VorLayer* layer : _VorLayerManager::instance()->findLayersContainingEntity(&instance))
            layer->add(placeholder);
    else
        warn("Layer Filters: Unable to copy part.");
    VorAssembly* parent = assemblyAbove(instance);
    if (!parent) return;
    if (placeholder)
        replace(*parent, instance, *placeholder, "Layer Filters: Unable to replace VorInstance.");
    else if (parent->removeChild(&instance) != 1)
        warn("Layer Filters: Unable to remove VorInstance.");
}

/// Its own layers stand in its file.
bool isUnread(VorHierarchy& node) {
    VorHierarchy* const unit =
        node.isOfType(VorEntity::VorINSTANCE) ? static_cast<VorInstance&>(node).original() : &node;
    return unit && _VorUnitHierarchy::cast(unit)->loadState().isUnread();
}

// What places a node in its assembly goes from the instance to the part that takes its place there.
void moveAttributes(VorInstance& from, VorPart& to) {
    VorAttrib* attrib = nullptr;
    for (int i = to.numAttribs(VorEntity::VorATTRIB); --i >= 0;) {
        VorAttrib::Scope scope;
        if (to.getAttrib(i, attrib, VorEntity::VorATTRIB) && attrib->getScope(scope) &&
            scope == VorAttrib::VorINSTANCE)
            to.deleteAttrib(attrib);
    }
    for (int i = 0; i < from.numAttribs(VorEntity::VorATTRIB); ++i)
        if (from.getAttrib(i, attrib, VorEntity::VorATTRIB)) to.addAttrib(attrib);
}

// Those of the place come first. An instance shares the others with its original.
std::vector<VorEntityPtr<VorProperty>> propertiesAt(const VorHierarchy& place) {
    const _VorPropTable& own = _VorHierarchy::cast(&place)->properties();
    std::vector<VorEntityPtr<VorProperty>> all(own.begin(), own.end());
    if (const VorHierarchy* const original = placedAt(&place); original != &place)
        for (VorProperty* property : _VorHierarchy::cast(original)->properties())
            if (const auto visibility = impl(*property).visibility();
                visibility == VorProperty::VorPUBLIC_SHARED || visibility == VorProperty::VorHIDDEN_SHARED)
                all.emplace_back(property);
    return all;
}

// An original whose own place was left out has no parent any more: it moves to where it is still wanted, and
// goes by the name and properties of the instance there, which is gone then.
bool showInstance(VorInstance& instance) {
    VorAssembly* parent = assemblyAbove(instance);
    VorHierarchy* original = instance.original();
    if (!parent || !original || original->parent() || !original->isOfType(VorEntity::VorPART)) return false;
    const VorEntityPtr<VorPart> part = static_cast<VorPart*>(original);
    // The part's own file knows nothing of the layers of its places.
    const _VorLayerManager& manager = *_VorLayerManager::instance();
    for (VorLayer* layer : manager.findLayersContainingEntity(part))
        if (impl(*layer).isOfPlace(part))
            layer->remove(part);
        else
            impl(*layer).forgetPlace(part);
    for (VorLayer* layer : manager.findLayersContainingEntity(&instance)) {
        if (layer->add(part)) impl(*layer).setOfPlace(part);
        impl(*layer).setAtPlace(part);
    }
    moveAttributes(instance, *part);
    _VorHierarchy& block = *_VorHierarchy::cast(part);
    const auto properties = propertiesAt(instance);
    block.properties().clear();
    for (VorProperty* property : properties) block.properties().addProp(property);
    block.goByPlace(*_VorHierarchy::cast(&instance));
    replace(*parent, instance, *part, "Layer Filters: Unable to replace VorInstance.");
    return true;
}

} // namespace

void LayerData::setFilterNames(const VorString& option) {
    _names.clear();
    _option = option;
    if (!option.isEmpty()) splitString(core(option), ",", _names);
}

void LayerData::push(VorHierarchy* node, bool isPlacedByInstance) {
    Level level;
    level.node = node;
    if (node) {
        level.defaultFilter = _VorLayerManager::instance()->defaultFilterOf(node);
        level.layers = _VorLayerManager::instance()->layersAt(node, isPlacedByInstance);
    }
    _path.push_back(std::move(level));
}

void LayerData::updateFlags() {
    const auto& [node, defaultFilter, layers] = _path.back();
    const _VorLayerManager& manager = *_VorLayerManager::instance();
    const bool hasFilters = !manager.findLayerFiltersForNode(node).empty();
    if (hasFilters || !layers.empty()) _flags |= layersSeen;
    if (defaultFilter) _flags |= defaultSeen;
    const auto isSeen = [&](const JtString& name) {
        return name == "DEFAULT" ? (_flags & defaultSeen) != 0
                                 : hasFilters && manager.filterNamed(node, name);
    };
    if (!(_flags & nameSeen) && std::ranges::any_of(_names, isSeen)) _flags |= nameSeen;
}

bool LayerData::matches() const {
    for (const Level& level : _path) // the nearest the root
        if (!level.layers.empty()) return matches(level.layers);
    return false;
}

bool LayerData::matches(const std::vector<VorLayer*>& layers) const {
    const auto isCandidate = [&](const JtString& name) {
        return std::ranges::any_of(_path, [&](const Level& level) {
            const VorLayerFilter* const filter = _VorLayerManager::instance()->filterNamed(level.node, name);
            return filter && impl(*filter).holdsAnyOf(layers);
        });
    };
    const auto matchesDefault = [&] {
        const auto found =
            std::find_if(_path.begin(), _path.end(), [](const Level& level) { return level.defaultFilter; });
        return found != _path.end() && isCandidate(impl(*found->defaultFilter).nameText());
    };
    return (!(_flags & nameSeen) && matchesDefault()) ||
           std::any_of(_names.begin(), _names.end(), [&](const JtString& name) {
               return name == "DEFAULT" ? matchesDefault() : isCandidate(name);
           });
}

int LayerData::probe(VorHierarchy* node, int, VorClientData* info) {
    LayerData& data = static_cast<LayerData&>(*info);
    data.push(node);
    data.updateFlags();
    if (node->isOfType(VorINSTANCE)) {
        data.push(static_cast<VorInstance*>(node)->original(), true);
        data.updateFlags();
    }
    return 1;
}

int LayerData::leaveProbe(VorHierarchy* node, int, VorClientData* info) {
    auto& path = static_cast<LayerData&>(*info)._path;
    path.resize(path.size() - (node->isOfType(VorINSTANCE) ? 2 : 1));
    return 1;
}

int LayerData::enter(VorHierarchy* node, int depth, VorClientData* info) {
    LayerData& data = static_cast<LayerData&>(*info);
    trace("preActionCB. ", *node, depth);
    const auto isAtPlace = [&](const VorLayer* layer) { return impl(*layer).isAtPlace(node); };
    data.push(node);
    if (node->isOfType(VorINSTANCE)) {
        const bool onLayers = !data._path.back().layers.empty(); // then those of what it places don't count
        data.push(static_cast<VorInstance*>(node)->original(), true);
        if (onLayers) data._path.back().layers.clear();
    } else if (auto& layers = data._path.back().layers; std::ranges::any_of(layers, isAtPlace)) {
        std::erase_if(layers, std::not_fn(isAtPlace)); // as at an instance
    }
    return 1;
}

int LayerData::leave(VorHierarchy* node, int depth, VorClientData* info) {
    trace("postActionCB. ", *node, depth);
    LayerData& data = static_cast<LayerData&>(*info);
    bool matched = true;
    if (!node->isOfType(VorASSEMBLY)) {
        matched = isUnread(*node) || data.matches();
        post(VorInfo::VorDEBUG, std::string(std::size_t(depth) + 1, '\t'),
             "MATCHED=", matched ? "true" : "false", "\n");
        data._places.emplace_back(node, matched);
    }
    if (matched && !node->isOfType(VorINSTANCE)) data.filterPMI(static_cast<VorUnitHierarchy&>(*node));
    if (matched && node->isOfType(VorPART)) data.filterWires(static_cast<VorPart&>(*node));
    return leaveProbe(node, depth, info);
}

void LayerData::filterPlace(VorHierarchy& node, bool isWanted) {
    VorAssembly* const above = assemblyAbove(node);
    auto* const instance = node.isOfType(VorEntity::VorINSTANCE) ? static_cast<VorInstance*>(&node) : nullptr;
    if (isWanted && !(instance && showInstance(*instance))) return;
    if (above) _leftOut.emplace_back(above, LoadState::NODES);
    if (isWanted) return;
    if (instance)
        hideInstance(*instance);
    else if (VorPart* part = asFilterablePart(&node))
        hidePart(*part);
}

// Unlike a node, PMI that is on no layer isn't selected.
void LayerData::filterPMI(VorUnitHierarchy& node) {
    const int before = node.numPMI(VorPMIENTITY);
    for (int i = before; --i >= 0;) {
        VorPMIEntity* entity = nullptr;
        node.getPMI(i, entity, VorPMIENTITY);
        if (!matches(_VorLayerManager::instance()->findLayersContainingEntity(entity)))
            node.deletePMI(entity);
    }
    if (node.numPMI(VorPMIENTITY) < before) _leftOut.emplace_back(&node, LoadState::PMI);
}

// One that is on no layer goes by its part.
void LayerData::filterWires(VorPart& part) {
    bool isAnyGone = false;
    removeWires(part, [&](VorWire& wire) {
        const auto layers = _VorLayerManager::instance()->findLayersContainingEntity(&wire);
        const bool isUnwanted = !layers.empty() && !matches(layers);
        isAnyGone |= isUnwanted;
        return isUnwanted;
    });
    if (isAnyGone) _leftOut.emplace_back(&part, LoadState::PRECISE);
}

std::vector<std::pair<VorEntityPtr<VorHierarchy>, unsigned>> LayerData::takeLeftOut() {
    return std::exchange(_leftOut, {});
}

int LayerData::applyLayerFilters(VorHierarchy* root) {
    if (!root) {
        post(VorInfo::VorERROR, "NULL input node.", lineEnd);
        return 0;
    }
    const auto walk = [&](VorTraverser::CallbackFn before, VorTraverser::CallbackFn after) {
        const VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser();
        traverser->setupPreActionCallback(before);
        traverser->setupPostActionCallback(after);
        return traverser->traverseGraph(root, this);
    };
    _flags = 0;
    _leftOut.clear();
    walk(probe, leaveProbe);
    if (!needsFiltering()) return 1;
    const int status = walk(enter, leave);
    // Only then: what refers to PMI finds it soon while all nodes are there.
    for (const auto& [node, isWanted] : std::exchange(_places, {})) filterPlace(*node, isWanted);
    return status;
}

VorPart* quill::makeLayerPlaceholder(VorHierarchy& place) {
    const JtString& name = _VorHierarchy::cast(&place)->nameText();
    const JtString& itemName = _VorHierarchy::cast(placedAt(&place))->itemName();
    std::string ending;
    if (int id = -1; place.getId(id) && id != -1) ending = "_Filtered" + (id > 0 ? std::to_string(id) : "");
    VorEntityPtr<VorPart> placeholder =
        VorEntityFactory::createPart(toVorString(name + JtString(ending)), place.version());
    if (!placeholder) return nullptr;
    if (!(itemName == name)) _VorHierarchy::cast(placeholder)->setItemName(itemName + JtString(ending));

    // What tells of the geometry that isn't there.
    constexpr const char* geometryKeys[] = {"_nTrisLODs",
                                            "Chordal::",
                                            "Chordal",
                                            "Angular::",
                                            "Angular",
                                            "AdvCompressLODLevel::",
                                            "BSphereCoverageFractionMax::",
                                            "SegLength::",
                                            "SegLength",
                                            "JT_PROP_ORIGINATING_BREPTYPE::",
                                            "JT_PROP_ORIGINATING_BREPTYPE"};
    for (VorProperty* property : propertiesAt(place)) {
        const JtString key = impl(*property).jtKey();
        if (key.empty() || key.find("LODLabel") == 0 ||
            std::any_of(std::begin(geometryKeys), std::end(geometryKeys),
                        [&](const char* k) { return key == k; }))
            continue;
        placeholder->addProp(property);
    }
    placeholder->addProp(VorEntityFactory::createProperty("LAYER PLACEHOLDER", "TRUE", 1, 1));
    return placeholder.handOut();
}

bool quill::isLayerPlaceholder(VorHierarchy* node) {
    VorProperty* property = nullptr;
    if (!node || !node->getProp("LAYER PLACEHOLDER::", property)) return false;
    return textOf(property) == "TRUE";
}
