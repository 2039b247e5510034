/*
 * Makes changed trees beside the source, sharing what stays the same. withMeshesChanged finds the
 * strip sets, runs the change on each mesh and notes the new set, or null, as a replacement;
 * rebuild then puts these in and copies the groups above them.
 */
#include <quill/tarn/graph/Rebuild.h>

#include <quill/tarn/graph/Walks.h>

#include <algorithm>

namespace Jt {

SharedPtr<JtNode> rebuild(const SharedPtr<JtNode>& tree, const Replacements& replacements) {
    Replacements changed = replacements; // and the groups above them
    // Children have to come before their parents: a group is copied because a child is already in
    // the map.
    forEachUpwards(*tree, [&](JtNode& node) {
        const auto isChanged = [&](const SharedPtr<JtNode>& child) { return changed.contains(child.get()); };
        if (changed.contains(&node) ||
            std::none_of(node.children().begin(), node.children().end(), isChanged))
            return;
        const SharedPtr<JtNode> copy = clone(SharedPtr(&node), false);
        copy->removeAllChildren();
        // A null replacement is left out. Of three children with one null, the copy keeps two;
        // with all three null the group becomes null itself and drops out of its own parent.
        for (const SharedPtr<JtNode>& child : node.children())
            if (const SharedPtr<JtNode> now = isChanged(child) ? changed[child.get()] : child)
                copy->appendChild(now);
        changed[&node] = copy->numChildren() ? copy : nullptr;
    });
    return changed.contains(tree.get()) ? changed[tree.get()] : tree;
}

SharedPtr<JtNode> copyOfNodes(const SharedPtr<JtNode>& tree) {
    const SharedPtr<JtNode> copy = clone(tree, false);
    copy->removeAllChildren();
    for (const SharedPtr<JtNode>& child : tree->children()) copy->appendChild(copyOfNodes(child));
    return copy;
}

SharedPtr<JtTriStripSet> withMesh(const JtTriStripSet& set, const SharedPtr<JtTopoMesh>& mesh) {
    if (!mesh) return nullptr;
    const auto copy = clone(SharedPtr(const_cast<JtTriStripSet*>(&set)), false);
    return copy->setTopoMesh(mesh) ? copy : nullptr;
}

SharedPtr<JtNode> withMeshesChanged(const SharedPtr<JtNode>& tree, const MeshChange& change) {
    Replacements replacements;
    JtSearchTraverser sets(JtTriStripSet::classTypeID());
    sets.traverse(tree.get());
    for (JtNode* node : sets.hits()) {
        const auto& set = static_cast<const JtTriStripSet&>(*node);
        const SharedPtr<JtTopoMesh> mesh = set.topoMesh();
        // A set without a mesh gets null as well and so leaves the tree.
        replacements[node] = withMesh(set, mesh ? change(*mesh->compacted()) : nullptr);
    }
    const SharedPtr<JtNode> changed = replacements.empty() ? nullptr : rebuild(tree, replacements);
    if (!changed || changed->isA(JtGroup::classTypeID())) return changed;
    const auto group = make<JtGroup>();
    group->appendChild(changed);
    return group;
}

} // namespace Jt
