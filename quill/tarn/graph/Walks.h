#pragma once

#include <quill/tarn/graph/JtNode.h>

#include <functional>

/// Finds the nodes of one kind at and below a node, depth first. One that stands at several places is a hit
/// at each.
class JtSearchTraverser {
  public:
    explicit JtSearchTraverser(const JtType& wanted = JtNode::classTypeID()) : _wanted(&wanted) {}

    void setNodeType(const JtType& wanted) { _wanted = &wanted; }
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
    using Action = std::function<bool(JtNode* node, JtStackNodeIter& iterator)>;

    void registerCallback(Callback callback, int time, const Jt::SharedPtr<JtRefCountedBody>& data);
    void setAction(Action action) { _action = std::move(action); }
    bool walk(JtNode* node, int = 1, const Jt::SharedPtr<JtRefCountedBody>& data = nullptr, double = 0.0);

    bool computeBounds(JtNode* node) { return node && node->update(); }

  private:
    Callback _callback;
    Action _action;
    Jt::SharedPtr<JtRefCountedBody> _data;
};
