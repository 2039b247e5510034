#include <quill/pmi/store/ReferringNodes.h>

#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <unordered_map>
#include <unordered_set>

namespace quill::pmi {
namespace {

using Nodes = std::unordered_set<VorUnitHierarchy*>;

struct Links {
    Nodes from, to; // of references that lead here, and of those that it has
};

struct Register {
    std::unordered_map<VorUnitHierarchy*, Links> links;
    Nodes open; // with paths that lead nowhere, until their nodes come
};

// Never destroyed: a host's own static nodes may go later.
Register& all() {
    static auto* const entries = new Register;
    return *entries;
}

} // namespace

void noteOpenPath(VorUnitHierarchy& from) { all().open.insert(&from); }

void noteReference(VorUnitHierarchy& from, const _VorReference& path) {
    if (path.numLinks() == 0) return;
    int known = path.numLinks();
    while (known > 0 && !path.link(known - 1).node()) --known;
    if (known < path.numLinks()) noteOpenPath(from);
    VorHierarchy* last = known ? path.link(known - 1).node() : nullptr;
    if (const _VorInstance* instance = _VorInstance::cast(last)) last = instance->originalNode();
    const _VorUnitHierarchy* unit = last ? _VorUnitHierarchy::cast(last) : nullptr;
    if (VorUnitHierarchy* to = unit ? &unit->unitNode() : nullptr; to && to != &from)
        if (all().links[to].from.insert(&from).second) all().links[&from].to.insert(to);
}

void forgetOpenReferences(VorUnitHierarchy& from) { all().open.erase(&from); }

std::vector<VorUnitHierarchy*> nodesWithOpenPaths() { return {all().open.begin(), all().open.end()}; }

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
    const auto links = all().links.find(&node);
    if (links != all().links.end()) add(links->second.from);
    add(all().open);
    return nodes;
}

void leaveReferences(VorUnitHierarchy& node) {
    all().open.erase(&node);
    const auto found = all().links.find(&node);
    if (found == all().links.end()) return;
    const Links links = std::move(found->second);
    all().links.erase(found);
    for (VorUnitHierarchy* from : links.from) {
        all().links[from].to.erase(&node);
        if (_VorPMIDataManager* manager = _VorUnitHierarchy::cast(from)->get_VorPMIDataManager())
            manager->noteGone(node);
    }
    for (VorUnitHierarchy* to : links.to) all().links[to].from.erase(&node);
}

} // namespace quill::pmi
