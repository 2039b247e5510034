/*
 * Two walks over a node graph, both built on Jt::forEachNode: one collects nodes of a wanted type,
 * the other feeds a callback.
 */
#include <quill/tarn/graph/Walks.h>

bool JtSearchTraverser::traverse(JtNode* node) {
    _hits.clear();
    return node && Jt::forEachNode(*node, [&](JtNode& at) {
               if (at.isA(*_wanted)) _hits.push_back(&at);
               return true;
           });
}

void JtStackNodeIter::registerCallback(Callback callback, int, const Jt::SharedPtr<JtRefCountedBody>& data) {
    _callback = std::move(callback);
    _data = data;
}

bool JtStackNodeIter::walk(JtNode* node, int, const Jt::SharedPtr<JtRefCountedBody>& data, double) {
    // Data given for this walk wins over the registered one; the local reference keeps it alive
    // while callbacks run.
    const Jt::SharedPtr<JtRefCountedBody> held = data ? data : _data;
    return node &&
           Jt::forEachNode(*node, [&](JtNode& at) { return !_callback || _callback(&at, held.get()); });
}
