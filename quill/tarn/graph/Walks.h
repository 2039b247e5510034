#pragma once

#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/base/memory/Prefetch.h>
#include <quill/tarn/graph/JtNode.h>

#include <functional>

namespace Jt {

/// Calls for each node at and below one, children first, each once however many hold it. It needs no room on
/// the stack: a graph may be deeper than that allows.
template <class F> void forEachUpwards(const JtNode& root, F&& call) {
    struct Open {
        const JtNode* node;
        std::size_t next;
    };
    PointerSet shared;
    std::vector<Open> path;
    path.reserve(8);
    path.push_back({&root, 0});
    while (!path.empty()) {
        auto& [node, next] = path.back();
        if (next < node->children().size()) {
            if (next + 8 < node->children().size())
                prefetch(node->children()[next + 8].get(), sizeof(JtNode));
            const JtNode* child = node->children()[next++].get();
            if (child->numParents() < 2 || shared.insert(child)) path.push_back({child, 0});
        } else {
            call(const_cast<JtNode&>(*node));
            path.pop_back();
        }
    }
}

/// Calls for each node at and below one, parents first and children in order, until a call answers false;
/// that is its own answer then. Each comes once however many hold it, so that a graph of many shared levels
/// doesn't take forever. Nothing below a node that `isOpen` refuses is visited. A call may change the graph.
template <class F, class IsOpen> bool forEachNode(JtNode& root, F&& call, IsOpen&& isOpen) {
    PointerSet shared;
    Few<SharedPtr<JtNode>> open;
    open.push_back(&root);
    while (!open.empty()) {
        const SharedPtr<JtNode> node = open.pop();
        if (node->numParents() > 1 && !shared.insert(node.get())) continue;
        if (!call(*node)) return false;
        if (!isOpen(*node)) continue;
        for (auto child = node->children().rbegin(); child != node->children().rend(); ++child)
            open.push_back(*child);
    }
    return true;
}
template <class F> bool forEachNode(JtNode& root, F&& call) {
    return forEachNode(root, call, [](const JtNode&) { return true; });
}

} // namespace Jt

/// Finds the nodes of one kind at and below a node, depth first, each once however many hold it.
class JtSearchTraverser {
  public:
    explicit JtSearchTraverser(const JtType& wanted = JtNode::classTypeID()) : _wanted(&wanted) {}

    bool traverse(JtNode* node); ///< false for null; hits of an earlier walk go
    const std::vector<JtNode*>& hits() const { return _hits; }

  private:
    const JtType* _wanted;
    std::vector<JtNode*> _hits;
};

/// What a walk hands to its callbacks.
class JtRefCountedBody : public Jt::RefCounted {};

/// Calls for a node and all below it, each once, parents first. A call that answers false ends the walk.
class JtStackNodeIter {
  public:
    using Callback = std::function<bool(JtNode* node, JtRefCountedBody* data)>;

    void registerCallback(Callback callback, int time, const Jt::SharedPtr<JtRefCountedBody>& data);
    bool walk(JtNode* node, int = 1, const Jt::SharedPtr<JtRefCountedBody>& data = nullptr, double = 0.0);

  private:
    Callback _callback;
    Jt::SharedPtr<JtRefCountedBody> _data;
};
