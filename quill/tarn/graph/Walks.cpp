#include <quill/tarn/graph/Walks.h>

namespace {

/// Every node at and below one, parents first and children in order; a node that stands at several places
/// comes once, so that a graph of many shared levels doesn't take forever.
template <class F> bool forEachNode(JtNode* root, F&& call) {
    Jt::PointerSet shared;
    Jt::Few<Jt::SharedPtr<JtNode>> open; // held: a call may change the graph
    open.push_back(root);
    while (!open.empty()) {
        const Jt::SharedPtr<JtNode> node = open.pop();
        if (node->numParents() > 1 && !shared.insert(node.get())) continue;
        if (!call(node.get())) return false;
        for (auto child = node->children().rbegin(); child != node->children().rend(); ++child)
            open.push_back(*child);
    }
    return true;
}

} // namespace

bool JtSearchTraverser::traverse(JtNode* node) {
    _hits.clear();
    return node && forEachNode(node, [&](JtNode* at) {
               if (at->isA(*_wanted)) _hits.push_back(at);
               return true;
           });
}

void JtStackNodeIter::registerCallback(Callback callback, int, const Jt::SharedPtr<JtRefCountedBody>& data) {
    _callback = std::move(callback);
    _data = data;
}

bool JtStackNodeIter::walk(JtNode* node, int, const Jt::SharedPtr<JtRefCountedBody>& data, double) {
    const Jt::SharedPtr<JtRefCountedBody> held = data ? data : _data;
    return node && forEachNode(node, [&](JtNode* at) {
               return (!_callback || _callback(at, held.get())) && (!_action || _action(at, *this));
           });
}
