#include <quill/pmi/store/ReferringNodes.h>

#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/SoughtNodes.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace quill::pmi {
namespace {

using Nodes = std::unordered_set<VorUnitHierarchy*>;

struct Links {
    Nodes from, to;                      // of references that lead here, and of those that it has
    std::unordered_set<JtString> sought; // by paths of its own that lead nowhere
    std::unordered_set<JtString> onTheWay;
};

struct Register {
    std::unordered_map<VorUnitHierarchy*, Links> links;
    Nodes open;                                  // with paths that lead nowhere, until their nodes come
    std::unordered_map<JtString, Nodes> seeking; // the same by what these nodes go by
    std::unordered_map<JtString, Nodes> passing; // by what nodes go by through which their paths may lead
    Nodes unsettled;                             // who has lost a node to which its references led
};

// Never destroyed: a host's own static nodes may go later.
Register& all() {
    static auto* const entries = new Register;
    return *entries;
}

void noteLink(VorUnitHierarchy& from, VorHierarchy* node) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(node));
    if (VorUnitHierarchy* to = unit ? &unit->unitNode() : nullptr; to && to != &from)
        if (all().links[to].from.insert(&from).second) all().links[&from].to.insert(to);
}

void stopSeeking(VorUnitHierarchy& from) {
    const auto links = all().links.find(&from);
    if (links == all().links.end()) return;
    const auto leave = [&](std::unordered_map<JtString, Nodes>& nodes, std::unordered_set<JtString>& ids) {
        for (const JtString& id : std::exchange(ids, {}))
            if (const auto known = nodes.find(id); known->second.erase(&from) && known->second.empty())
                nodes.erase(known);
    };
    leave(all().seeking, links->second.sought);
    leave(all().passing, links->second.onTheWay);
}

void unsettle(const Nodes& referring, const VorUnitHierarchy& node) {
    for (VorUnitHierarchy* from : referring) {
        all().unsettled.insert(from);
        if (_VorPMIDataManager* manager = _VorUnitHierarchy::cast(from)->get_VorPMIDataManager())
            manager->noteGone(node);
    }
}

} // namespace

void noteOpenPath(VorUnitHierarchy& from) { all().open.insert(&from); }

void noteReference(VorUnitHierarchy& from, const _VorReference& path) {
    if (path.numLinks() == 0) return;
    int known = path.numLinks();
    while (known > 0 && !path.link(known - 1).node()) --known;
    if (known < path.numLinks()) {
        noteOpenPath(from);
        for (const JtString& id : soughtIds(path))
            if (all().seeking[id].insert(&from).second) all().links[&from].sought.insert(id);
        for (const JtString& id : isOpen(path) ? idsOnTheWay(path) : std::vector<JtString>())
            if (all().passing[id].insert(&from).second) all().links[&from].onTheWay.insert(id);
    }
    for (VorHierarchy* heir : path.endsOfHeirs()) noteLink(from, heir);
    if (known) noteLink(from, path.link(known - 1).node());
}

void forgetOpenReferences(VorUnitHierarchy& from) {
    all().open.erase(&from);
    stopSeeking(from);
}

std::vector<VorUnitHierarchy*> nodesWithOpenPaths() { return {all().open.begin(), all().open.end()}; }

std::vector<VorUnitHierarchy*> nodesWithOpenPathsBy(VorHierarchy& node) {
    Nodes nodes;
    if (!all().passing.empty())
        for (const JtString& id : idsAtAllPlaces(node))
            if (const auto passing = all().passing.find(id); passing != all().passing.end())
                nodes.insert(passing->second.begin(), passing->second.end());
    return {nodes.begin(), nodes.end()};
}

std::vector<VorUnitHierarchy*> nodesLeadingTo(VorUnitHierarchy& node) {
    const auto links = all().links.find(&node);
    if (links == all().links.end()) return {};
    return {links->second.from.begin(), links->second.from.end()};
}

std::vector<VorUnitHierarchy*> nodesReferringTo(VorUnitHierarchy& node) {
    std::vector<VorUnitHierarchy*> nodes{&node};
    const auto add = [&](const Nodes& others) {
        for (VorUnitHierarchy* other : others)
            if (other != &node) nodes.push_back(other);
    };
    for (VorUnitHierarchy* from : std::exchange(all().unsettled, {})) noteReferencesToGone(*from);
    const auto links = all().links.find(&node);
    if (links != all().links.end()) add(links->second.from);
    if (!all().seeking.empty())
        for (const JtString& id : idsAtAllPlaces(node))
            if (const auto seeking = all().seeking.find(id); seeking != all().seeking.end())
                add(seeking->second);
    std::ranges::sort(nodes.begin() + 1, nodes.end());
    nodes.erase(std::unique(nodes.begin() + 1, nodes.end()), nodes.end());
    return nodes;
}

void noteNextHeir(const VorHierarchy& node) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&node));
    const auto links = unit ? all().links.find(&unit->unitNode()) : all().links.end();
    if (links != all().links.end()) unsettle(links->second.from, unit->unitNode());
}

void leaveReferences(VorUnitHierarchy& node) {
    all().open.erase(&node);
    all().unsettled.erase(&node);
    stopSeeking(node);
    const auto found = all().links.find(&node);
    if (found == all().links.end()) return;
    const Links links = std::move(found->second);
    all().links.erase(found);
    for (VorUnitHierarchy* from : links.from) all().links[from].to.erase(&node);
    unsettle(links.from, node);
    for (VorUnitHierarchy* to : links.to) all().links[to].from.erase(&node);
}

} // namespace quill::pmi
