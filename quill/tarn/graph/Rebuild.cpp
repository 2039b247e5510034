#include <quill/tarn/graph/Rebuild.h>

Jt::SharedPtr<JtNode> Jt::rebuild(const SharedPtr<JtNode>& tree, const Replacements& replacements) {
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
