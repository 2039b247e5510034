/*
 * Walks a product structure depth first: traverseGraph enters walk, which calls the host before a
 * node, lets walkBelow go back into traverseGraph for what is below, and then calls the host after
 * it. The signature has no room for the depth, so it lives in a static variable of each
 * traverseGraph. A result other than 1 from below goes straight up, and the nodes above then get
 * no call after them.
 */
#include <quill/hierarchy/_VorTraverser.h>

#include <quill/core/VorClientData.h>
#include <quill/hierarchy/_VorAssembly.h>
#include <quill/hierarchy/_VorInstance.h>
#include <quill/journal/Call.h>

using quill::Call;

int _VorTraverser::setupPreActionCallback(CallbackFn preActionCB) {
    Call call(this, className, "setupPreActionCallback");
    if (call) call.in("preActionCB", preActionCB);
    // Null leaves the earlier callback in place, so a callback can be replaced here but not taken
    // off.
    if (preActionCB) _before = preActionCB;
    return call.status(preActionCB != nullptr);
}

int _VorTraverser::setupPostActionCallback(CallbackFn postActionCB) {
    Call call(this, className, "setupPostActionCallback");
    if (call) call.in("postActionCB", postActionCB);
    if (postActionCB) _after = postActionCB;
    return call.status(postActionCB != nullptr);
}

int _VorTraverser::traverseGraph(VorHierarchy* root, VorClientData* info) {
    // Recursion counts on in this variable: 0 for the root, 1 for its children. A walk started
    // inside a callback begins at the depth reached there.
    static int depth = 0;
    Call call(this, className, "traverseGraph");
    if (call) {
        call.in("root", root);
        call.in("info", info);
    }
    return call.status(walk(root, info, depth, false));
}

int _VorTraverseInstances::traverseGraph(VorHierarchy* root, VorClientData* info) {
    static int depth = 0;
    return walk(root, info, depth, true);
}

int _VorTraverser::walk(VorHierarchy* node, VorClientData* info, int& depth, bool throughInstances) {
    if (!_before || _before(node, depth, info) == 1) {
        struct Deeper { // also on the way out of a callback that raises
            int& depth;
            explicit Deeper(int& depth) : depth(depth) { ++depth; }
            ~Deeper() { --depth; }
        };
        const Deeper deeper(depth);
        if (const int result = walkBelow(node, info, throughInstances); result != 1) return result;
    }
    return _after ? _after(node, depth, info) : 1;
}

int _VorTraverser::walkBelow(VorHierarchy* node, VorClientData* info, bool throughInstances) {
    if (!node) return 0;
    if (const _VorAssembly* assembly = _VorAssembly::cast(node)) {
        for (int i = 0; i < assembly->children().size(); ++i) { // a callback may change the list
            auto* child = static_cast<VorHierarchy*>(assembly->children().begin()[i]);
            if (const int result = traverseGraph(child, info); result != 1) return result;
        }
    } else if (const _VorInstance* instance = throughInstances ? _VorInstance::cast(node) : nullptr) {
        // The original is visited one level below its instance; an instance without one is a leaf.
        if (instance->originalNode()) return traverseGraph(instance->originalNode(), info);
    }
    return 1;
}
