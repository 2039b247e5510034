/*
 * Walks upward from a node through its own place and those of its instances, to tell who stands
 * above it, which of these a name may mean, and whether two nodes share a root. WayUp does the
 * whole walk in its constructor and leaves two lists, the nodes met and the roots, from which the
 * functions take what they need. Only haveCommonRoot tries a cheaper climb first. No result is
 * kept, so each holds just for the structure as it is during the call.
 */
#include <quill/hierarchy/references/NodesAbove.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>

#include <algorithm>
#include <unordered_set>

namespace quill {
namespace {

// Gives an empty list for what is no unit, so that callers can loop without a check. It is static
// because a reference to it is returned.
const std::vector<_VorInstance*>& instancesOf(const VorHierarchy& node) {
    static const std::vector<_VorInstance*> none;
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&node);
    return unit ? unit->instances() : none;
}

/// From a node up through all its places, and on from the assemblies there, level by level
struct WayUp {
    explicit WayUp(VorHierarchy& start) : nodes{&start} {
        std::unordered_set<const VorHierarchy*> seen;
        const auto follow = [&](VorHierarchy& place) {
            VorHierarchy* const above = parentOf(&place);
            if (!above)
                roots.push_back(&place);
            else if (seen.insert(above).second)
                nodes.push_back(above);
        };
        // By index, since follow() appends to the list during the loop and would invalidate an
        // iterator. Appending at the end also makes the order level by level.
        for (std::size_t i = 0; i < nodes.size(); ++i) {
            VorHierarchy& node = *nodes[i];
            const auto& instances = instancesOf(node);
            // A node with instances but no parent stands only through these, so it must not count
            // as a root. With neither, it is one.
            if (instances.empty() || parentOf(&node)) follow(node);
            for (_VorInstance* instance : instances) follow(instance->node());
        }
    }
    std::vector<VorHierarchy*> nodes;
    std::vector<const VorHierarchy*> roots;
};

} // namespace

std::vector<VorHierarchy*> nodesAbove(VorHierarchy& node) { return WayUp(node).nodes; }

std::vector<VorHierarchy*> findAbove(VorHierarchy& node, const JtString& name) {
    std::vector<VorHierarchy*> found, before;
    const auto isSaid = [said = withoutVersion(name)](const JtString& each) {
        return !each.empty() && withoutVersion(each) == said;
    };
    const auto compare = [&](VorHierarchy& place) {
        _VorHierarchy& block = *_VorHierarchy::cast(&place);
        if (isSaid(block._getJtFullName()))
            found.push_back(&place);
        else if (isSaid(block.getJtNameProperty()) || isSaid(block.nameInOwnFile()))
            before.push_back(&place);
    };
    const WayUp way(node);
    for (VorHierarchy* each : way.nodes) {
        compare(*each);
        for (_VorInstance* instance : instancesOf(*each)) compare(instance->node());
    }
    // Matches of the full name stay ahead, however far up, of those by name property or by the
    // name in their own file.
    found.insert(found.end(), before.begin(), before.end());
    // While the last translation is still in memory, the next one's root gets another number.
    const _DecomposeCADID said(name);
    for (const VorHierarchy* root : way.roots) {
        _VorHierarchy& block = *_VorHierarchy::cast(root);
        if (_VorAssembly::cast(root) && said.compare(_DecomposeCADID(block._getJtFullName()),
                                                     _DecomposeCADID::NAME | _DecomposeCADID::TYPE))
            found.push_back(&block.node());
    }
    return found;
}

std::vector<const VorHierarchy*> rootsAbove(VorHierarchy& node) {
    std::vector<const VorHierarchy*> roots = WayUp(node).roots;
    roots.push_back(_VorHierarchy::cast(&node)->getRoot());
    return roots;
}

/// Up through the first place of each node: most that have a common root have that one.
static const VorHierarchy* firstRoot(const VorHierarchy& node, bool& isOnly) {
    VorHierarchy* at = &_VorHierarchy::cast(&node)->node();
    while (VorHierarchy* const above = parentOf(firstPlace(*at))) {
        // Exactly one place means no instances beside a parent, or one instance without a parent.
        // A node with a parent and one instance has two, which clears the flag.
        isOnly &= instancesOf(*at).size() == (parentOf(at) ? 0 : 1);
        at = above;
    }
    isOnly &= instancesOf(*at).empty();
    return at;
}

bool haveCommonRoot(const VorHierarchy& a, const VorHierarchy& b) {
    // Both climbs only ever clear this flag, so it stays true just when neither met a node with
    // several places.
    bool haveOneEach = true;
    if (firstRoot(a, haveOneEach) == firstRoot(b, haveOneEach)) return true;
    // With a single way up from each node, two different roots settle it. Otherwise another place
    // may still lead to a common one.
    if (haveOneEach) return false;
    const WayUp one(_VorHierarchy::cast(&a)->node()), other(_VorHierarchy::cast(&b)->node());
    const std::unordered_set<const VorHierarchy*> roots(one.roots.begin(), one.roots.end());
    return std::ranges::any_of(other.roots, [&](const VorHierarchy* root) { return roots.contains(root); });
}

} // namespace quill
