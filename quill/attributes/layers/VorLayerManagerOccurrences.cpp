/*
 * Answers what counts for one occurrence of a node: its default filter, its filters, its layers
 * and whether named filters select it. find turns a host's path into a chain that starts at the
 * occurrence and ends at the root, and the queries walk it in that order, so the nearest node
 * decides. PMI or a wire at the end of the path is kept apart from the chain as content. The
 * public methods of the manager build an Occurrence for each call and query it only after find has
 * succeeded.
 */
#include <quill/attributes/layers/Occurrence.h>

#include <quill/attributes/layers/LayerLists.h>
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIEntity.h>

#include <algorithm>
#include <unordered_set>

using namespace quill;

namespace {

// An instance leads to the node it places, an assembly to its children. Nothing follows a part, so
// a path with a node below one is refused.
bool follows(const VorHierarchy& upper, const VorHierarchy& lower) {
    if (upper.isOfType(VorEntity::VorINSTANCE))
        return static_cast<const VorInstance&>(upper).original() == &lower;
    return upper.isOfType(VorEntity::VorASSEMBLY) && lower.parent() == &upper;
}

// PMI has one owner node to compare, while a wire is looked for in the parts that contain it.
bool holds(VorHierarchy& node, VorEntity& content) {
    const auto* entity = dynamic_cast<VorPMIEntity*>(&content);
    if (entity) return pmi::pmiOwnerNode(entity) == &node;
    const auto parts = partsWith(content);
    return std::ranges::find(parts, &node) != parts.end();
}

bool refuseChain() {
    post(VorInfo::VorWARN, "Occurrence path does not form a valid chain of VorHierarchy nodes.", lineEnd);
    return false;
}

// The occurrence at the end of a host's path.
bool resolve(const VorEntityList* path, Occurrence& occurrence, const char* heading, const char* emptyPath) {
    // Null and empty paths get the caller's own message, and a path that find refuses gets the
    // general one.
    const bool isEmpty = !path || items(*path).size() == 0;
    if (!isEmpty && occurrence.find(*path)) return true;
    post(VorInfo::VorWARN, heading, lineEnd, isEmpty ? emptyPath : "Invalid 'pOccurrencePath'.", lineEnd);
    return false;
}

// What a host asks about an occurrence: null when there is nothing, and when the path is none.
template <class Answer, class Find>
int answer(const VorLayerManager& manager, const char* method, VorEntityList* path, const char* parameter,
           Answer*& out, const char* heading, const char* emptyPath, Find&& find) {
    Call call(&manager, VorLayerManager::className, method);
    if (call) call.in("pOccurrencePath", path), call.out(parameter, out);
    // Cleared before the path is looked at, so a host never reads an old pointer after a failure.
    out = nullptr;
    Occurrence occurrence;
    if (!resolve(path, occurrence, heading, emptyPath)) return call.status(0);
    out = find(occurrence);
    return call.status(1);
}

} // namespace

bool Occurrence::find(const VorEntityList& path) {
    std::vector<VorHierarchy*> nodes;
    VorEntity* content = nullptr;
    bool goesOn = false; // behind content, which holds nothing
    for (VorEntity* entity : items(path)) {
        // Set by whatever comes after content, even more content: part, wire, part is refused,
        // while part, wire is fine.
        goesOn |= content != nullptr;
        if (entity && entity->isOfSubType(VorEntity::VorHIERARCHY))
            nodes.push_back(static_cast<VorHierarchy*>(entity));
        else if (entity &&
                 (entity->isOfSubType(VorEntity::VorPMIENTITY) || entity->isOfType(VorEntity::VorWIRE)))
            content = entity;
        else
            return false;
    }
    // PMI given alone brings its owner node along, so the chain can be built from there. A wire
    // alone gets no node, and the chain stays empty.
    if (VorHierarchy* owner = pmi::pmiOwnerNode(dynamic_cast<VorPMIEntity*>(content)); owner && nodes.empty())
        nodes.push_back(owner);
    if (goesOn || (content && !nodes.empty() && !holds(*nodes.back(), *content))) return refuseChain();
    // A wire alone is accepted here, though find gives false for the empty list of nodes. Callers
    // that need a node must ask hasNodes.
    const bool found = find(nodes) || (content && nodes.empty());
    // Set only now, because the find for nodes resets it.
    _content = content;
    return found;
}

bool Occurrence::find(const std::vector<VorHierarchy*>& path) {
    // Turned round: the path assembly, instance, part becomes part, instance, assembly.
    _chain.assign(path.rbegin(), path.rend());
    _content = nullptr;
    if (path.empty()) return false;
    bool valid = true;
    // Adds what lies above the start of the path, up to the root. A node that is already in the
    // chain ends the loop, which could otherwise go round for ever.
    for (VorHierarchy* node = path[0]->parent(); node && valid; node = node->parent()) {
        valid = std::find(_chain.begin(), _chain.end(), node) == _chain.end();
        _chain.push_back(node);
    }
    // Checks each neighbouring pair, the upper node first. For part, instance, assembly these are
    // the instance with the part and then the assembly with the instance.
    for (std::size_t i = 1; i < _chain.size() && valid; ++i) valid = follows(*_chain[i], *_chain[i - 1]);
    if (valid) return true;
    // A refused path leaves no half chain behind for the queries.
    _chain.clear();
    return refuseChain();
}

VorLayerFilter* Occurrence::defaultFilter() const {
    for (std::size_t i = 0; i < _chain.size(); ++i)
        if (VorLayerFilter* filter = _VorLayerManager::instance()->defaultFilterOf(_chain[i])) return filter;
    return nullptr;
}

std::vector<VorLayerFilter*> Occurrence::filters() const {
    std::vector<VorLayerFilter*> taken;
    std::unordered_set<JtString> names;
    // Goes from the occurrence upwards, so the first filter of a name is the nearest. With "A" on
    // the part and "A" and "B" on the assembly, the result is the part's "A" and the assembly's
    // "B".
    for (std::size_t i = 0; i < _chain.size(); ++i)
        for (VorLayerFilter* filter : _VorLayerManager::instance()->findLayerFiltersForNode(_chain[i]))
            if (names.insert(impl(*filter).nameText()).second) taken.push_back(filter);
    return taken;
}

std::vector<VorLayer*> Occurrence::layers() const {
    std::vector<VorLayer*> own;
    // Layers of the content itself replace those of its node; the two aren't merged. Content on no
    // layer goes by its node.
    if (_content) own = _VorLayerManager::instance()->findLayersContainingEntity(_content);
    return own.empty() ? layersOfNodes() : own;
}

std::vector<VorLayer*> Occurrence::layersOfNodes() const {
    for (std::size_t i = 0; i < _chain.size(); ++i) {
        // The next node in the chain is the one above. If it is an instance, layersAt leaves out
        // the layers that the node has from its own place alone.
        const bool isPlacedByInstance =
            i + 1 < _chain.size() && _chain[i + 1]->isOfType(VorEntity::VorINSTANCE);
        std::vector<VorLayer*> found = _VorLayerManager::instance()->layersAt(_chain[i], isPlacedByInstance);
        // The first node on any layer settles it, and layers further up aren't added.
        if (!found.empty()) return found;
    }
    // An instance alone goes by what it places, as in an import.
    VorHierarchy* const placed = _chain.empty() ? nullptr : placedAt(_chain[0]);
    // Reached only when no node in the chain is on a layer.
    return placed ? _VorLayerManager::instance()->layersAt(placed, true) : std::vector<VorLayer*>();
}

// Content is shown only where its node is.
bool Occurrence::isSelectedBy(const std::vector<JtString>& names) const {
    // The node has to pass by its own layers first, so PMI on a selected layer stays unselected
    // while its node is on others.
    return selects(names, layersOfNodes()) && (!_content || selects(names, layers()));
}

bool Occurrence::selects(const std::vector<JtString>& names, const std::vector<VorLayer*>& own) const {
    // Only the first "DEFAULT" is replaced, recognised by its address in the list. A second one,
    // or the first when no node has a default filter, is looked up as an ordinary name.
    const auto placeholder = std::ranges::find(names, "DEFAULT");
    const VorLayerFilter* const byDefault = placeholder == names.end() ? nullptr : defaultFilter();
    return std::ranges::any_of(names, [&](const JtString& name) {
        return selects(byDefault && &name == &*placeholder ? impl(*byDefault).nameText() : name, own);
    });
}

bool Occurrence::selects(const JtString& name, const std::vector<VorLayer*>& own) const {
    // The nearest filter of that name decides alone, even when it says no and one further up would
    // say yes. A name found nowhere selects nothing, not even a node without layers.
    for (std::size_t i = 0; i < _chain.size(); ++i)
        if (const VorLayerFilter* filter = _VorLayerManager::instance()->filterNamed(_chain[i], name))
            return own.empty() || // on no layer, it is shown with any of them
                   impl(*filter).holdsAnyOf(own);
    return false;
}

int VorLayerManager::resolveDefaultLayerFilter(VorEntityList* pOccurrencePath,
                                               VorLayerFilter*& pDefaultLayerFilter) const {
    // No default filter anywhere in the chain is still a success, with a null result.
    return answer(*this, "resolveDefaultLayerFilter", pOccurrencePath, "pDefaultLayerFilter",
                  pDefaultLayerFilter,
                  "VorLayerManager::resolveDefaultLayerFilter( VorEntityList*, VorLayerFilter*& )",
                  "Null or empty 'pOccurrencePath'.", [](const Occurrence& o) { return o.defaultFilter(); });
}

int VorLayerManager::resolveLayerFilters(VorEntityList* pOccurrencePath,
                                         VorEntityList*& pLayerFilters) const {
    return answer(*this, "resolveLayerFilters", pOccurrencePath, "pLayerFilters", pLayerFilters,
                  "VorLayerManager::resolveLayerFilters( VorEntityList*, VorEntityList*& )",
                  "Null or empty 'pOccurrencePath'.",
                  [](const Occurrence& o) { return handOutList(o.filters()); });
}

int VorLayerManager::resolveLayers(VorEntityList* pOccurrencePath, VorEntityList*& pLayers) const {
    return answer(*this, "resolveLayers", pOccurrencePath, "pLayers", pLayers,
                  "VorLayerManager::resolveLayers( VorEntityList*, VorEntityList*& )",
                  "Empty 'pOccurrencePath'.", [](const Occurrence& o) { return handOutList(o.layers()); });
}

int VorLayerManager::matchLayerFilters(const VorString& sLayerFilters, VorEntityList* pOccurrencePath,
                                       int& matched) const {
    Call call(this, className, "matchLayerFilters");
    if (call) {
        call.in("sLayerFilters", sLayerFilters);
        call.in("pOccurrencePath", pOccurrencePath);
        call.out("matched", matched);
    }
    matched = 0;
    std::vector<JtString> names;
    // An empty text leaves no names, so matched ends as 0 with status 1 if the path is valid. The
    // warning is saved for a path with entries, since an empty one is reported by resolve.
    if (!sLayerFilters.isEmpty())
        splitString(core(sLayerFilters), ",", names);
    else if (pOccurrencePath && items(*pOccurrencePath).size() > 0)
        post(VorInfo::VorWARN, "VorLayerManager::matchLayerFilters( const char*, VorEntityList*, int& )",
             lineEnd, "Empty 'sLayerFilters'.", lineEnd);
    Occurrence occurrence;
    if (!resolve(pOccurrencePath, occurrence,
                 "VorLayerManager::matchLayerFilters( char*, VorEntityList*, int& )",
                 "Empty 'pOccurrencePath'."))
        return call.status(0);
    // Only a path of a wire alone gets past resolve without nodes. There would be no node on which
    // to look up the filters.
    if (!occurrence.hasNodes()) {
        post(VorInfo::VorWARN, "VorWire must have 'owning' VorPart node specified in occurrence path.",
             lineEnd);
        return call.status(0);
    }
    matched = occurrence.isSelectedBy(names);
    return call.status(1);
}
