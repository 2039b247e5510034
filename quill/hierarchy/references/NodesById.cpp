/*
 * Keeps an index from each type of identifier to the nodes that have it, so that a search need not
 * walk the structure. The first call of all() fills it from every allocated entity; after that it
 * is only as true as the add() and remove() calls that follow each change. find() looks up the
 * candidates, adds instances that go by their unit's name, and keeps those that liesBelow() can
 * lead up to the top.
 */
#include <quill/hierarchy/references/NodesById.h>

#include <quill/core/VorEntity.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>

#include <algorithm>

namespace quill {
namespace {

NodesById* made = nullptr; // never destroyed: a host's own static nodes may go later

constexpr auto byName = VorHierarchy::VorITEM_REFID_NAME;

template <class F> void forEachId(VorHierarchy& node, F&& call) {
    _VorHierarchy& block = *_VorHierarchy::cast(&node);
    // An instance that borrows its name has an empty one here, so add() skips it and find() has to
    // reach it through its unit.
    for (const NodesById::Type type : searchOrder)
        call(type, type == byName ? block.sharedName().text() : block._getReferenceId(type));
}

/// Whether that place lies there, also where an assembly above it stands once more.
bool liesBelow(const VorHierarchy& place, const VorHierarchy& top) {
    const VorHierarchy* const goal = placedAt(&top);
    std::vector<const VorHierarchy*> open{parentOf(&place)};
    // Null counts as seen, so a way that ends without a parent is dropped before the cast below.
    // The set also keeps shared assemblies from being walked twice.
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

NodesById* NodesById::made() { return quill::made; }

NodesById& NodesById::all() {
    // Qualified, because the member function made() hides the variable in here.
    if (quill::made) return *quill::made;
    quill::made = new NodesById;
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
        if (auto* node = dynamic_cast<VorHierarchy*>(entity))
            forEachId(*node, [&](Type type, const JtString& id) { quill::made->add(type, id, *node); });
    return *quill::made;
}

void NodesById::add(Type type, const JtString& id, VorHierarchy& node) {
    if (!id.empty()) _nodes[type][id].insert(&node);
}

void NodesById::remove(Type type, const JtString& id, VorHierarchy& node) {
    const auto same = _nodes[type].find(id);
    if (same == _nodes[type].end()) return;
    same->second.erase(&node);
    if (same->second.empty()) _nodes[type].erase(same);
}

// Goes by the identifiers that the node has at this moment, so call it before they change, or the
// old entries stay behind.
void NodesById::remove(VorHierarchy& node) {
    forEachId(node, [&](Type type, const JtString& id) { remove(type, id, node); });
}

std::optional<std::vector<VorHierarchy*>> NodesById::find(Type type, const JtString& id,
                                                          const VorHierarchy& top) const {
    constexpr std::size_t few = 16;
    // An unknown identifier gives an empty list, which is an answer: there is no such node. Only
    // nullopt leaves the question open.
    const auto same = _nodes[type].find(type == byName ? _DecomposeCADID(id).name : id);
    if (same == _nodes[type].end()) return std::vector<VorHierarchy*>();
    // Counted before the top is considered, so 17 nodes of one name give up even if a single one
    // lies below it. With 16 nodes of 16 instances each, at most 272 candidates are left to check.
    if (same->second.size() > few) return std::nullopt;
    std::vector<VorHierarchy*> found(same->second.begin(), same->second.end());
    for (VorHierarchy* node : same->second)
        if (const _VorUnitHierarchy* unit = type == byName ? _VorUnitHierarchy::cast(node) : nullptr) {
            if (unit->instances().size() > few) return std::nullopt;
            for (_VorInstance* instance : unit->instances()) // some borrow the name
                if (instance->sharedName().empty()) found.push_back(&instance->node());
        }
    // The climb starts at the parent, so the top itself is normally not among the results.
    std::erase_if(found, [&](const VorHierarchy* node) { return !liesBelow(*node, top); });
    return found;
}

} // namespace quill
