#include <quill/import/content/LevelIndex.h>

#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

namespace {

/// Calls for the node and for each below it in the same file.
template <class F> void forEachNodeOfFile(JtNode& first, F&& call) {
    Jt::forEachNode(first, call, [&](const JtNode& node) {
        return &node == &first || !node.isA(JtPartition::classTypeID());
    });
}

} // namespace

LevelIndex::LevelIndex(const JtPartition& file) {
    auto* root = const_cast<JtPartition*>(&file);
    forEachNodeOfFile(*root, [&](JtNode& node) {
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
        forEachNodeOfFile(*part, [&](JtNode& node) {
            if (node.isA(JtRangeLOD::classTypeID())) levels = &node;
            return !levels;
        });
    return levels;
}
