/*
 * Keeps one set for the whole process of the nodes with paths that don't lead to their end yet.
 */
#include <quill/pmi/store/ReferringNodes.h>

#include <quill/hierarchy/references/NodePath.h>

#include <unordered_set>

namespace quill::pmi {

// Never destroyed: a host's own static nodes may go later.
static std::unordered_set<VorUnitHierarchy*>& open() {
    static auto& nodes = *new std::unordered_set<VorUnitHierarchy*>;
    return nodes;
}

void noteOpenPath(VorUnitHierarchy& from) { open().insert(&from); }

void noteReference(VorUnitHierarchy& from, const _VorReference& path) {
    if (isOpen(path)) noteOpenPath(from);
}

std::vector<VorUnitHierarchy*> nodesWithOpenPaths() { return {open().begin(), open().end()}; }

// The set holds plain pointers, so a node must leave before it is destroyed.
void leaveReferences(VorUnitHierarchy& node) { open().erase(&node); }

} // namespace quill::pmi
