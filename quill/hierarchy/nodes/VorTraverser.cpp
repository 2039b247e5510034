#include <quill/hierarchy/nodes/_VorTraverser.h>

#include <quill/core/VorClientData.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/journal/Call.h>

using quill::Call;

int _VorTraverser::setupPreActionCallback(CallbackFn preActionCB) {
    Call call(this, className, "setupPreActionCallback");
    if (call) call.in("preActionCB", preActionCB);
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

namespace {

// A node whose subtree is being walked.
struct Step {
    VorHierarchy* node;
    int next; // of the nodes below
};

// Null when there is none left. A callback may change the list of children.
VorHierarchy* takeNext(Step& step, bool throughInstances) {
    if (const _VorAssembly* assembly = _VorAssembly::cast(step.node))
        return step.next < assembly->children().size()
                   ? static_cast<VorHierarchy*>(assembly->children().begin()[step.next++])
                   : nullptr;
    const _VorInstance* instance = throughInstances ? _VorInstance::cast(step.node) : nullptr;
    return instance && step.next++ == 0 ? instance->originalNode() : nullptr;
}

struct Restored { // also when a callback raises
    int& value;
    const int before = value;
    ~Restored() { value = before; }
};

} // namespace

// The way down to the current node lies on a list of its own: a structure may be deeper than the stack.
int _VorTraverser::walk(VorHierarchy* node, VorClientData* info, int& depth, bool throughInstances) const {
    const Restored restored{depth};
    std::vector<Step> way;
    for (;;) {
        if (!_before || _before(node, depth, info) == 1) {
            if (!node) return 0;
            way.push_back({node, 0});
            ++depth;
        } else if (const int result = leave(node, depth, info); result != 1) {
            return result;
        }
        while (!way.empty() && !(node = takeNext(way.back(), throughInstances))) {
            VorHierarchy* const done = way.back().node;
            way.pop_back();
            if (const int result = leave(done, --depth, info); result != 1) return result;
        }
        if (way.empty()) return 1;
    }
}

int _VorTraverser::leave(VorHierarchy* node, int depth, VorClientData* info) const {
    return _after ? _after(node, depth, info) : 1;
}
