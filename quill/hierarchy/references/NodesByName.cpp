/*
 * Finds nodes by the name that a path gives them, without a walk through the structure.
 * noteSearch() counts searches and builds the index from all allocated entities once there were
 * enough; until then made() returns null. From then on, add() and remove() have to follow each
 * change of a name. find() cuts the name out of the path's text, gathers the nodes and the
 * instances that borrow it, and keeps the top and what lies below it.
 */
#include <quill/hierarchy/references/NodesByName.h>

#include <quill/core/VorEntity.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <algorithm>

namespace quill {
namespace {

NodesByName* all = nullptr; // never destroyed: a host's own static nodes may go later

/// Of a node that goes by that text in a path; empty when none does.
JtString nameOf(const JtString& nameInPath) {
    // The last ending counts, of either kind: "wheel.part;2" gives "wheel", and "a.asm;1.part;2"
    // gives "a.asm;1". A text that starts with its only ending has no name before it and gives an
    // empty one.
    int end = -1;
    for (const char* const kind : {".part;", ".asm;"})
        for (int at = -1; (at = nameInPath.find(JtString(kind), at + 1)) >= 0;) end = std::max(end, at);
    return end > 0 ? nameInPath.part(0, end) : JtString();
}

VorHierarchy* parentOf(const VorHierarchy* node) { return _VorHierarchy::cast(node)->parentNode(); }

/// Whether that place lies there, also where an assembly above it stands once more.
bool liesBelow(const VorHierarchy& place, const VorHierarchy& top) {
    const VorHierarchy* const goal = placedAt(&top);
    std::vector<const VorHierarchy*> open{parentOf(&place)};
    // Null is in from the start, so that a missing parent is skipped and never cast.
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    while (!open.empty()) {
        const VorHierarchy* const at = open.back();
        open.pop_back();
        if (!seen.insert(at).second) continue;
        if (at == goal) return true;
        for (_VorInstance* instance : _VorUnitHierarchy::cast(at)->instances())
            open.push_back(parentOf(&instance->node()));
        open.push_back(parentOf(at)); // the first to be tried
    }
    return false;
}

} // namespace

NodesByName* NodesByName::made() { return all; }

void NodesByName::noteSearch() {
    constexpr int many = 64;
    static int searches = 0;
    // The first 63 calls only count, and the 64th builds the index. A few searches thus never pay
    // for the walk through all entities.
    if (all || ++searches < many) return;
    all = new NodesByName;
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
        if (auto* node = dynamic_cast<VorHierarchy*>(entity))
            all->add(_VorHierarchy::cast(node)->sharedName().text(), *node);
}

void NodesByName::add(const JtString& name, VorHierarchy& node) {
    if (!name.empty()) _nodes[name].insert(&node);
}

// Takes the name under which the node was added, not its new one. An unknown name does nothing,
// and the last node takes the entry with it.
void NodesByName::remove(const JtString& name, VorHierarchy& node) {
    const auto same = _nodes.find(name);
    if (same == _nodes.end()) return;
    same->second.erase(&node);
    if (same->second.empty()) _nodes.erase(same);
}

std::optional<std::vector<VorHierarchy*>> NodesByName::find(const JtString& nameInPath,
                                                            VorHierarchy& top) const {
    constexpr std::size_t few = 16;
    const JtString name = nameOf(nameInPath);
    // Without a part or assembly ending the index can't tell what is meant, so this is undecided,
    // unlike the empty list below for a name that no node has.
    if (name.empty()) return std::nullopt;
    std::vector<VorHierarchy*> found;
    const auto same = _nodes.find(name);
    if (same == _nodes.end()) return found;
    if (same->second.size() > few) return std::nullopt;
    for (VorHierarchy* node : same->second) {
        found.push_back(node);
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(node)) {
            if (unit->instances().size() > few) return std::nullopt;
            for (_VorInstance* instance : unit->instances()) // some borrow the name
                if (instance->sharedName().empty()) found.push_back(&instance->node());
        }
    }
    // The top is kept by hand, since liesBelow() starts at the parent and would not find it.
    std::erase_if(found, [&](const VorHierarchy* node) { return node != &top && !liesBelow(*node, top); });
    const auto lacksId = [](const VorHierarchy* node) { return !_VorHierarchy::cast(node)->knownId(); };
    // Checked after the filter, so nodes elsewhere don't matter. One without an id is still
    // returned; with two, the caller gets nullopt.
    if (std::ranges::count_if(found, lacksId) > 1) return std::nullopt;
    return found;
}

} // namespace quill
