#include <quill/import/content/LevelIndex.h>

#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

#include <unordered_set>

using namespace quill;

namespace {

/// Calls once for the node and for each below it in the same file, parents first, until a call answers false.
template <class F> void forEachNode(JtNode* first, F&& call) {
    std::vector<JtNode*> open{first};
    std::unordered_set<const JtNode*> seen; // of those that stand at several places
    while (!open.empty()) {
        JtNode* node = open.back();
        open.pop_back();
        if (node->numParents() > 1 && !seen.insert(node).second) continue;
        if (!call(*node)) return;
        if (node != first && node->isA(JtPartition::classTypeID())) continue;
        const auto& children = node->children();
        for (auto child = children.rbegin(); child != children.rend(); ++child) open.push_back(child->get());
    }
}

} // namespace

LevelIndex::LevelIndex(const JtPartition& file) {
    auto* root = const_cast<JtPartition*>(&file);
    forEachNode(root, [&](JtNode& node) {
        if (const JtString& name = nameProperty(node); !name.empty()) _nodes.emplace(&name, &node);
        return true;
    });
    if (root->numChildren() == 1 && root->firstChild()->isA(KivPartNode::classTypeID()))
        _onlyPart = root->firstChild();
}

JtNode* LevelIndex::find(const JtString& name) const {
    const auto found = name.empty() ? _nodes.end() : _nodes.find(&name);
    JtNode* const part = found != _nodes.end() ? found->second : _onlyPart;
    JtNode* levels = nullptr;
    if (part)
        forEachNode(part, [&](JtNode& node) {
            if (node.isA(JtRangeLOD::classTypeID())) levels = &node;
            return !levels;
        });
    return levels;
}
