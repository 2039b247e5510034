#include <quill/tarn/graph/Rebuild.h>

namespace Jt {
namespace {

void changeMeshes(JtNode& node, const MeshChange& change, Replacements& replacements) {
    if (replacements.contains(&node)) return;
    if (const auto* set = as<JtTriStripSet>(&node)) {
        const SharedPtr<JtTopoMesh> mesh = set->topoMesh();
        replacements[&node] = withMesh(*set, mesh ? change(*mesh->compacted()) : nullptr);
    }
    for (const SharedPtr<JtNode>& child : node.children()) changeMeshes(*child, change, replacements);
}

} // namespace

SharedPtr<JtNode> rebuild(const SharedPtr<JtNode>& tree, const Replacements& replacements) {
    if (const auto found = replacements.find(tree.get()); found != replacements.end()) return found->second;
    std::vector<SharedPtr<JtNode>> children;
    bool same = true;
    for (const SharedPtr<JtNode>& child : tree->children()) {
        children.push_back(rebuild(child, replacements));
        same = same && children.back() == child;
    }
    if (same) return tree;
    const SharedPtr<JtNode> copy = clone(tree, false);
    copy->removeAllChildren();
    for (const SharedPtr<JtNode>& child : children)
        if (child) copy->appendChild(child);
    return copy->numChildren() ? copy : nullptr;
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
    changeMeshes(*tree, change, replacements);
    const SharedPtr<JtNode> changed = replacements.empty() ? nullptr : rebuild(tree, replacements);
    if (!changed || changed->isA(JtGroup::classTypeID())) return changed;
    const auto group = make<JtGroup>();
    group->appendChild(changed);
    return group;
}

} // namespace Jt
