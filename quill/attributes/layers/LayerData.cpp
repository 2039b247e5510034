/*
 * Takes out of an imported tree what the layer filters don't select, and puts empty parts in the
 * gaps. applyLayerFilters() walks the tree twice with this object as client data: probe() and
 * leaveProbe() only gather flags, enter() and leave() work out which places show something. Both
 * walks keep _path in step with the way down to the current node, and verdict() and matches() read
 * it, so they belong inside a walk. PMI and wires go during the second walk; nodes are exchanged
 * after it by filterPlace(), from what was noted in _places, _isWanted and _shown.
 */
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
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorTraverser.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorPMIEntity.h>
#include <quill/tarn/graph/Atoms.h>

#include <algorithm>

using namespace quill;

namespace {

// Null for a root, and also when the parent is something other than an assembly.
VorAssembly* assemblyAbove(const VorHierarchy& node) {
    VorHierarchy* parent = node.parent();
    return parent && parent->isOfType(VorEntity::VorASSEMBLY) ? static_cast<VorAssembly*>(parent) : nullptr;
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

// Without an assembly above there is nothing to replace the node in, so it stays; it also stays
// when no placeholder could be made.
void hideNode(VorHierarchy& node) {
    VorAssembly* parent = assemblyAbove(node);
    if (!parent) return;
    const VorEntityPtr<VorPart> placeholder = makeLayerPlaceholder(node);
    if (placeholder)
        replace(*parent, node, *placeholder, "Layer Filters: Unable to replace part for layer filter.");
    else
        warn("Layer Filters: Unable to copy part.");
}

void hideInstance(VorInstance& instance) {
    const VorEntityPtr<VorPart> placeholder = makeLayerPlaceholder(instance);
    // The placeholder goes onto the layers of the instance, so that the place can still be found
    // by them.
    if (placeholder)
        for (VorLayer* layer : _VorLayerManager::instance()->findLayersContainingEntity(&instance))
            layer->add(placeholder);
    else
        warn("Layer Filters: Unable to copy part.");
    VorAssembly* parent = assemblyAbove(instance);
    if (!parent) return;
    // Unlike in hideNode(), a failed copy doesn't keep the unwanted instance: it is removed with
    // nothing in its place.
    if (placeholder)
        replace(*parent, instance, *placeholder, "Layer Filters: Unable to replace VorInstance.");
    else if (parent->removeChild(&instance) != 1)
        warn("Layer Filters: Unable to remove VorInstance.");
}

// What places a node in its assembly goes from the instance to the node that takes its place there.
void moveAttributes(VorInstance& from, VorHierarchy& to) {
    VorAttrib* attrib = nullptr;
    // Backwards, because each deletion moves the later attributes down by one. Only those with the
    // scope VorINSTANCE go, as they belong to the former place; the others are the part's own.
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
    // For a node that is no instance, placedAt() gives the node itself, and its own properties are
    // all there is.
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
    // An original that has a parent stands in a place of its own and can't be moved. False leaves
    // the instance as it was, and filterPlace() then has nothing more to do.
    if (!parent || !original || original->parent()) return false;
    const VorEntityPtr<VorHierarchy> part = original;
    // The part's own file knows nothing of the layers of its places.
    const _VorLayerManager& manager = *_VorLayerManager::instance();
    // The list is a copy, so layers can drop the part inside the loop. Only layers marked as of
    // the place lose it; on the others it stays, and just the mark of the former place goes.
    for (VorLayer* layer : manager.findLayersContainingEntity(part))
        if (impl(*layer).isOfPlace(part))
            layer->remove(part);
        else
            impl(*layer).forgetPlace(part);
    for (VorLayer* layer : manager.findLayersContainingEntity(&instance)) {
        // Where add() gives 0 the layer is marked only as at the place, not as of it, so that a
        // later move doesn't take the part off that layer.
        if (layer->add(part)) impl(*layer).setOfPlace(part);
        impl(*layer).setAtPlace(part);
    }
    moveAttributes(instance, *part);
    _VorHierarchy& block = *_VorHierarchy::cast(part);
    // Collected before the part's own list is cleared, since the shared ones come from that very
    // list; the entity pointers hold them meanwhile.
    const auto properties = propertiesAt(instance);
    block.properties().clear();
    for (VorProperty* property : properties) block.properties().addProp(property);
    block.goByPlace(*_VorHierarchy::cast(&instance));
    replace(*parent, instance, *part, "Layer Filters: Unable to replace VorInstance.");
    return true;
}

} // namespace

void LayerData::setFilterNames(const VorString& option) {
    // An empty option leaves no names. Then nameSeen can't be set, and only a default filter can
    // start the filtering.
    _names.clear();
    _option = option;
    if (!option.isEmpty()) splitString(core(option), ",", _names);
}

void LayerData::push(VorHierarchy* node, bool isPlacedByInstance) {
    Level level;
    level.node = node;
    level.isPlacedByInstance = isPlacedByInstance;
    // A null node still gets a level, though without filter and layers: leaveProbe() takes off two
    // levels for an instance, whether or not it has an original.
    if (node) {
        level.defaultFilter = _VorLayerManager::instance()->defaultFilterOf(node);
        level.layers = _VorLayerManager::instance()->layersAt(node, isPlacedByInstance);
    }
    _path.push_back(std::move(level));
}

void LayerData::updateFlags() {
    const Level& level = _path.back();
    VorHierarchy* const node = level.node;
    const _VorLayerManager& manager = *_VorLayerManager::instance();
    const bool hasFilters = !manager.findLayerFiltersForNode(node).empty();
    if (hasFilters || !level.layers.empty()) _flags |= layersSeen;
    // Has to come before the names are looked at, because DEFAULT counts as seen through this
    // flag. It may have been set by another node, whereas other names need a filter on this very
    // node.
    if (level.defaultFilter) _flags |= defaultSeen;
    const auto isSeen = [&](const JtString& name) {
        return name == "DEFAULT" ? (_flags & defaultSeen) != 0
                                 : hasFilters && manager.filterNamed(node, name);
    };
    if (!(_flags & nameSeen) && std::ranges::any_of(_names, isSeen)) _flags |= nameSeen;
}

// The level nearest the root that has layers decides alone, and layers further down can't overturn
// it: below an assembly on a selected layer, a part on an unselected one still gets wanted. The
// filters, however, are looked up on the whole path.
LayerData::Verdict LayerData::verdict() const {
    for (const Level& level : _path) // the nearest the root
        if (!level.layers.empty()) return matches(level.layers) ? wanted : unwanted;
    return none;
}

bool LayerData::matches(const std::vector<VorLayer*>& layers) const {
    // A filter of that name may stand on any level of the path, and one of them that holds one of
    // the layers is enough.
    const auto isCandidate = [&](const JtString& name) {
        return std::ranges::any_of(_path, [&](const Level& level) {
            const VorLayerFilter* const filter = _VorLayerManager::instance()->filterNamed(level.node, name);
            return filter && impl(*filter).holdsAnyOf(layers);
        });
    };
    // The default filter nearest the root gives only the name. Filters with the same name on other
    // levels of the path count as well.
    const auto matchesDefault = [&] {
        const auto found =
            std::find_if(_path.begin(), _path.end(), [](const Level& level) { return level.defaultFilter; });
        return found != _path.end() && isCandidate(impl(*found->defaultFilter).nameText());
    };
    // When the first walk found none of the names, the default filter steps in. With the option
    // "A", no filter A in the tree and a default filter B, nameSeen is unset and the layers are
    // matched against B.
    return (!(_flags & nameSeen) && matchesDefault()) ||
           std::any_of(_names.begin(), _names.end(), [&](const JtString& name) {
               return name == "DEFAULT" ? matchesDefault() : isCandidate(name);
           });
}

int LayerData::probe(VorHierarchy* node, int, VorClientData* info) {
    LayerData& data = static_cast<LayerData&>(*info);
    data.push(node);
    data.updateFlags();
    // An instance and its original get a level each, as their filters and layers are separate.
    // leaveProbe() takes off the same number.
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

// What has been seen under the same verdict isn't walked again.
int LayerData::enter(VorHierarchy* node, int depth, VorClientData* info) {
    LayerData& data = static_cast<LayerData&>(*info);
    trace("preActionCB. ", *node, depth);
    const auto isAtPlace = [&](const VorLayer* layer) { return impl(*layer).isAtPlace(node); };
    // The level pushed here is popped in leave(), so leave() has to come for the node even when
    // this returns 0.
    data.push(node, !data._path.empty() && data._path.back().node->isOfType(VorINSTANCE));
    Level& level = data._path.back();
    // A node that took over the place of an instance may also be on layers of its own. If some are
    // marked as at the place, only those count here.
    if (!level.isPlacedByInstance && std::ranges::any_of(level.layers, isAtPlace))
        std::erase_if(level.layers, std::not_fn(isAtPlace)); // as at an instance
    level.verdict = data.verdict();
    // An instance is always entered, since _shown keeps results only for the assemblies and parts
    // it places. The verdict is part of the key because the same assembly can show something at
    // one place and nothing at another.
    return node->isOfType(VorINSTANCE) || !data._shown[node][level.verdict];
}

int LayerData::leave(VorHierarchy* node, int depth, VorClientData* info) {
    trace("postActionCB. ", *node, depth);
    LayerData& data = static_cast<LayerData&>(*info);
    Level& level = data._path.back();
    if (const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node)) {
        std::optional<bool>& shown = data._shown[node][level.verdict];
        if (!shown) {
            const bool isPart = node->isOfType(VorPART);
            shown = level.showsAny || (isPart && level.verdict == wanted) ||
                    unit->loadState().isUnread(); // its own layers stand in its file
            // PMI of a part that isn't shown goes with the part. An assembly is filtered in any
            // case, because it may stay even when nothing below it is shown.
            if (*shown || !isPart) data.filterPMI(unit->unitNode());
            if (*shown && isPart) data.filterWires(static_cast<VorPart&>(*node));
        }
        level.showsAny = *shown;
    }
    // Both are read before the pop, which ends the level that the reference stands for.
    const bool isWanted = level.showsAny, isPlace = !level.isPlacedByInstance;
    data._path.pop_back();
    if (!data._path.empty()) data._path.back().showsAny |= isWanted;
    // What an instance places is no place itself: its result has just gone up to the level of the
    // instance, which is noted in its turn.
    if (!isPlace) return 1;
    if (!node->isOfType(VorASSEMBLY))
        post(VorInfo::VorDEBUG, std::string(std::size_t(depth) + 1, '\t'),
             "MATCHED=", isWanted ? "true" : "false", "\n");
    // An instance inside an assembly that is placed twice is reached twice. One way that wants it
    // is enough: false and then true gives true, and the node stands in _places once.
    const auto [place, isNew] = data._isWanted.try_emplace(node, isWanted);
    place->second |= isWanted;
    if (isNew) data._places.emplace_back(node);
    return 1;
}

void LayerData::filterPlace(VorHierarchy& node, bool isWanted) {
    // Asked for first, because showInstance() may take the node out of its assembly.
    VorAssembly* const above = assemblyAbove(node);
    auto* const instance = node.isOfType(VorEntity::VorINSTANCE) ? static_cast<VorInstance*>(&node) : nullptr;
    if (isWanted && !(instance && showInstance(*instance))) return;
    VorHierarchy* const placed = placedAt(&node);
    // An assembly that shows parts under another verdict must not be emptied, as it is shared: if
    // it shows something under wanted and nothing under unwanted, the unwanted place gets a
    // placeholder and the assembly itself stays whole.
    if (!isWanted && placed->isOfType(VorASSEMBLY) && !std::ranges::count(_shown[placed], true))
        return; // no place wants it: it stays, with empty parts
    if (above) _leftOut.emplace_back(above, LoadState::NODES);
    // A wanted instance has been exchanged for its original by now. A placeholder from an earlier
    // run isn't replaced by another.
    if (isWanted || isLayerPlaceholder(placed)) return;
    if (instance)
        hideInstance(*instance);
    else
        hideNode(node);
}

// Unlike a node, PMI that is on no layer isn't selected.
void LayerData::filterPMI(VorUnitHierarchy& node) {
    const int before = node.numPMI(VorPMIENTITY);
    // Backwards, so that a deletion doesn't move entities that are still to be looked at.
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
    // removeWires() gives nothing back, so the callback itself notes whether a wire goes.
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
    const auto walk = [&](const VorEntityPtr<VorTraverser>& traverser, VorTraverser::CallbackFn before,
                          VorTraverser::CallbackFn after) {
        traverser->setupPreActionCallback(before);
        traverser->setupPostActionCallback(after);
        return traverser->traverseGraph(root, this);
    };
    _flags = 0;
    _leftOut.clear();
    walk(VorEntityFactory::createTraverser(), probe, leaveProbe);
    if (!needsFiltering()) return 1;
    const int status = walk(new _VorTraverseInstances, enter, leave);
    // Only then: what refers to PMI finds it soon while all nodes are there.
    for (const auto& node : std::exchange(_places, {})) filterPlace(*node, _isWanted[node]);
    // The keys are plain pointers that hold no node, so they mustn't outlast this run.
    _isWanted.clear();
    _shown.clear();
    return status;
}

VorPart* quill::makeLayerPlaceholder(VorHierarchy& place) {
    const JtString& name = _VorHierarchy::cast(&place)->nameText();
    const JtString& itemName = _VorHierarchy::cast(placedAt(&place))->itemName();
    std::string ending;
    // An id of 7 gives "_Filtered7" and 0 gives "_Filtered"; with -1 or no id the name stays as it
    // is.
    if (int id = -1; place.getId(id) && id != -1) ending = "_Filtered" + (id > 0 ? std::to_string(id) : "");
    VorEntityPtr<VorPart> placeholder =
        VorEntityFactory::createPart(toVorString(name + JtString(ending)), place.version());
    if (!placeholder) return nullptr;
    // The item name comes from what is placed, the name from the place. It is set only where the
    // two differ, with the same ending.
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
        // Keys that begin with LODLabel are left out whatever follows; those in the list must
        // match in full, which is why some stand there with and without "::".
        const JtString key = impl(*property).jtKey();
        if (key.empty() || key.find("LODLabel") == 0 ||
            std::any_of(std::begin(geometryKeys), std::end(geometryKeys),
                        [&](const char* k) { return key == k; }))
            continue;
        placeholder->addProp(property);
    }
    placeholder->addProp(VorEntityFactory::createProperty("LAYER PLACEHOLDER", "TRUE", 1, 1));
    // Both callers that hide something take the result into a VorEntityPtr at once.
    return placeholder.handOut();
}

// False for null, for a node without the property and for any value other than TRUE.
bool quill::isLayerPlaceholder(const VorHierarchy* node) {
    VorProperty* property = nullptr;
    if (!node || !node->getProp("LAYER PLACEHOLDER::", property)) return false;
    return textOf(property) == "TRUE";
}
