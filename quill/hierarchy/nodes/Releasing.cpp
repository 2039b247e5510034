/*
 * Releases nodes one after another instead of recursively. When releasing one leads to further
 * calls, these just queue their nodes for the outermost call, so deep trees don't use up the
 * stack.
 */
#include <quill/hierarchy/nodes/Releasing.h>

#include <vector>

namespace {

using Nodes = std::vector<VorEntityPtr<VorHierarchy>>;
Nodes* waiting = nullptr; // of the outermost call

} // namespace

void quill::releaseLater(VorEntityPtr<VorHierarchy> node) {
    if (waiting) {
        waiting->push_back(std::move(node));
        return;
    }
    struct Outermost {
        Nodes nodes;
        Outermost() { waiting = &nodes; }
        ~Outermost() { waiting = nullptr; }
    } outermost;
    outermost.nodes.push_back(std::move(node));
    while (!outermost.nodes.empty()) {
        // Taken off the list first, since reset() may add to it.
        VorEntityPtr<VorHierarchy> next = std::move(outermost.nodes.back());
        outermost.nodes.pop_back();
        next.reset();
    }
}
