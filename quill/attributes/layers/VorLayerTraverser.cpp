/*
 * Walks a hierarchy and calls the host only for the nodes that layer filters, given by name,
 * select. traverseGraph first sends a Probe through the tree to learn whether the filters have
 * anything to work on. It then walks a second time, either plainly with the host's callbacks or
 * through a FilteredWalk that wraps them, so the host is called in that second walk alone. With no
 * manager, no layers in the tree or no filter that applies, the walk is unfiltered.
 */
#include <quill/attributes/layers/_VorLayerTraverser.h>

#include <quill/attributes/layers/Occurrence.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/Creating.h>
#include <quill/core/VorClientData.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorHierarchy.h>

#include <algorithm>

using namespace quill;

namespace {

using Callback = VorTraverser::CallbackFn;

int walk(VorHierarchy* root, Callback before, Callback after, VorClientData* info) {
    const VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser();
    if (before) traverser->setupPreActionCallback(before);
    if (after) traverser->setupPostActionCallback(after);
    return traverser->traverseGraph(root, info);
}

// What the tree has to filter by.
struct Probe : VorClientData {
    explicit Probe(const std::vector<JtString>& names) : names(names) {}
    const std::vector<JtString>& names;
    bool layers = false, defaultFilter = false, namedFilter = false;

    static int look(VorHierarchy* node, int, VorClientData* info) {
        Probe& probe = static_cast<Probe&>(*info);
        // With all three answers known, nothing can change them, so the manager isn't asked about
        // the remaining nodes.
        if (probe.layers && probe.defaultFilter && probe.namedFilter) return 0;
        if (!node) return 1;
        const _VorLayerManager& manager = *_VorLayerManager::instance();
        const bool hasFilters = !manager.findLayerFiltersForNode(node).empty();
        probe.layers |= hasFilters || !manager.findLayersContainingEntity(node).empty();
        probe.defaultFilter |= manager.defaultFilterOf(node) != nullptr;
        // The name DEFAULT counts as found at a node with any filter at all, without a test
        // whether one of them is the node's default.
        probe.namedFilter |= hasFilters && std::ranges::any_of(probe.names, [&](const JtString& name) {
                                 return name == "DEFAULT" || manager.filterNamed(node, name);
                             });
        return 1;
    }
};

// A walk that shows the host only the nodes that the filters select.
struct FilteredWalk : VorClientData {
    FilteredWalk(const std::vector<JtString>& names, Callback before, Callback after, VorClientData* info)
        : names(names), hostBefore(before), hostAfter(after), hostInfo(info) {}
    const std::vector<JtString> names;
    const Callback hostBefore, hostAfter;
    VorClientData* const hostInfo;
    std::vector<VorHierarchy*> path;
    std::vector<bool> shown; // each of them, also once a callback has taken it out

    // Assemblies pass without a look at the filters. Anything else is judged by its whole path and
    // not by the node alone, and is hidden when no occurrence is found for that path.
    bool isShown() const {
        Occurrence occurrence;
        return path.back() && (path.back()->isOfType(VorASSEMBLY) ||
                               (occurrence.find(path) && occurrence.isSelectedBy(names)));
    }
    static int before(VorHierarchy* node, int depth, VorClientData* info) {
        FilteredWalk& walk = static_cast<FilteredWalk&>(*info);
        // Pushed before the test, since isShown reads the path with this node at its end. Hidden
        // nodes are pushed too, because after pops one entry per node, whatever was returned here.
        walk.path.push_back(node);
        walk.shown.push_back(walk.isShown());
        if (!walk.shown.back()) return 0;
        return walk.hostBefore ? walk.hostBefore(node, depth, walk.hostInfo) : 1;
    }
    static int after(VorHierarchy* node, int depth, VorClientData* info) {
        FilteredWalk& walk = static_cast<FilteredWalk&>(*info);
        // Read before the pop and not worked out again, so that both host callbacks go by the same
        // answer for a node.
        const bool shown = walk.shown.back();
        walk.shown.pop_back();
        walk.path.pop_back();
        return shown && walk.hostAfter ? walk.hostAfter(node, depth, walk.hostInfo) : 1;
    }
};

} // namespace

VorTraverser* VorEntityFactory::createTraverser(const VorString& sLayerFilters) {
    Call call(className, "createTraverser");
    if (call) call.in("sLayerFilters", sLayerFilters);
    const char* heading = "VorEntityFactory::createTraverser( const char* )";
    if (!_VorLayerManager::isEnabled())
        return refused<VorTraverser>(call, VorInfo::VorWARN, heading, lineEnd,
                                     "         VorEnvironment::VorLayerManagerEnable must be turned on.",
                                     lineEnd);
    return created<VorTraverser>(
        call, new _VorLayerTraverser,
        [&](_VorLayerTraverser& made) { return made.setLayerFilters(sLayerFilters); }, VorInfo::VorWARN,
        heading, lineEnd, "         Invalid Layer Filters (sLayerFilters).", lineEnd);
}

int _VorLayerTraverser::setLayerFilters(const VorString& names) {
    _names = names;
    // Only an empty string gives 0. Names that no node knows are accepted here and come to light
    // in traverseGraph.
    return !names.isEmpty();
}

int _VorLayerTraverser::setupPreActionCallback(CallbackFn preActionCB) {
    // A null callback leaves the one set earlier in force and gives 0.
    if (preActionCB) _before = preActionCB;
    return preActionCB != nullptr;
}

int _VorLayerTraverser::setupPostActionCallback(CallbackFn postActionCB) {
    if (postActionCB) _after = postActionCB;
    return postActionCB != nullptr;
}

int _VorLayerTraverser::traverseGraph(VorHierarchy* root, VorClientData* info) {
    if (!_VorLayerManager::instance()) return walk(root, _before, _after, info); // the library is stopped
    std::vector<JtString> names;
    splitString(core(_names), ",", names);
    // Probe holds a reference to names, so the list must stay as it is until this walk has ended;
    // it is replaced only further down. FilteredWalk takes a copy.
    const VorEntityPtr<Probe> probe = new Probe(names);
    walk(root, Probe::look, nullptr, probe);
    if (!probe->layers || !(probe->defaultFilter || probe->namedFilter))
        return walk(root, _before, _after, info);
    // For "A,B" on a tree that has neither, but has a node with a default filter, namedFilter is
    // false and defaultFilter true, so the walk goes by DEFAULT alone. If just A is found, both
    // names are kept and there is no fallback.
    if (!probe->namedFilter) names = {"DEFAULT"};
    const VorEntityPtr<FilteredWalk> filtered = new FilteredWalk(names, _before, _after, info);
    return walk(root, FilteredWalk::before, FilteredWalk::after, filtered);
}
