#include <quill/hierarchy/nodes/_VorTraverser.h>

#include <quill/core/Borrowed.h>
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/journal/Call.h>

using quill::Borrowed;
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
    const Borrowed kept(this); // a callback may let go of it
    return call.status(walk(root, info, depth, false));
}

int _VorTraverseInstances::traverseGraph(VorHierarchy* root, VorClientData* info) {
    static int depth = 0;
    return walk(root, info, depth, true);
}

namespace {

using Node = VorEntityPtr<VorHierarchy>; // a callback may take any node out of the structure

/// A node whose subtree is being walked.
class Step {
  public:
    Step(const Node& node, bool throughInstances) : _node(node), _assembly(_VorAssembly::cast(node.get())) {
        if (_assembly)
            for (VorEntity* child : _assembly->children())
                _below.emplace_back(static_cast<VorHierarchy*>(child));
        else if (const _VorInstance* instance = throughInstances ? _VorInstance::cast(node.get()) : nullptr)
            _below.emplace_back(instance->originalNode());
    }
    const Node& node() const { return _node; }

    /// Null when there is none left. Those that were taken out meanwhile are left out, and new ones at the
    /// end come last.
    Node takeNext() {
        while (_next < _below.size())
            if (Node next = std::move(_below[_next++]);
                next && (!_assembly || _VorHierarchy::cast(next)->parentNode() == _node))
                return next;
        return _assembly && int(_next) < _assembly->children().size()
                   ? static_cast<VorHierarchy*>(_assembly->children().begin()[_next++])
                   : nullptr;
    }

  private:
    Node _node;
    const _VorAssembly* _assembly;
    std::vector<Node> _below;
    std::size_t _next = 0;
};

struct Restored { // also when a callback raises
    int& value;
    const int before = value;
    ~Restored() { value = before; }
};

} // namespace

// The way down to the current node lies on a list of its own: a structure may be deeper than the stack.
int _VorTraverser::walk(VorHierarchy* root, VorClientData* info, int& depth, bool throughInstances) const {
    const Restored restored{depth};
    const Borrowed held(root);
    std::vector<Step> way;
    for (Node node = root;;) {
        if (!_before || _before(node, depth, info) == 1) {
            if (!node) return 0;
            way.emplace_back(node, throughInstances);
            ++depth;
        } else if (const int result = leave(node, depth, info); result != 1) {
            return result;
        }
        while (!way.empty() && !(node = way.back().takeNext())) {
            const Node done = way.back().node();
            way.pop_back();
            if (const int result = leave(done, --depth, info); result != 1) return result;
        }
        if (way.empty()) return 1;
    }
}

int _VorTraverser::leave(VorHierarchy* node, int depth, VorClientData* info) const {
    return _after ? _after(node, depth, info) : 1;
}
