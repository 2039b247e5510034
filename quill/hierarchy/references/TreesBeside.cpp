/*
 * Remembers the roots of trees in which a search has found a node outside its own tree, so that
 * changes there make the paths look again. standsBeside fills the set; arrivals, departures and
 * new places consult it and cost next to nothing while it is empty. When a noted tree is joined to
 * another or gets its first place, each of its nodes has the paths that refer to it look again and
 * its keepers told.
 */
#include <quill/hierarchy/references/TreesBeside.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/_VorReference.h>

#include <unordered_set>
#include <vector>

namespace quill {
namespace {

/// The roots of trees in which searches have found something
std::unordered_set<const VorHierarchy*>& trees() {
    static auto& all = *new std::unordered_set<const VorHierarchy*>; // nodes may outlive main()
    return all;
}

/// Null for what has several places, which may be in several trees.
const VorHierarchy* onlyRoot(const VorHierarchy& node) {
    // One instance at any level on the way up is enough for null, even if it is the only one.
    const VorHierarchy* at = &node;
    for (;;) {
        const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(at);
        if (unit && !unit->instances().empty()) return nullptr;
        const VorHierarchy* const above = _VorHierarchy::cast(at)->parentNode();
        if (!above) return at;
        at = above;
    }
}

template <class F> void forEachIn(VorHierarchy& top, F&& call) {
    for (std::vector<VorHierarchy*> open{&top}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        call(*node);
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
}

void lookAgainFor(VorHierarchy& top) {
    forEachIn(top, [](VorHierarchy& node) {
        for (_VorReference* path : _VorReferenceLink::referencesBy(node)) path->lookAgain();
        _VorReferenceLink::tellKeepers(node);
    });
}

bool isAnyBack = false;

} // namespace

bool standsBeside(const VorHierarchy& root, const VorHierarchy& node) {
    const VorHierarchy* const other = onlyRoot(node);
    if (!other || other == &root) return false;
    trees().insert(other);
    return true;
}

// Once placed under a parent the node is no root any more, so it leaves the set before its paths
// look again.
void noteArrival(VorHierarchy& node) {
    if (!trees().empty() && trees().erase(&node)) lookAgainFor(node);
}

// What leaves a noted tree becomes a root itself. Paths may lead to nodes in it, so it has to be
// noted too, or its next arrival would go unheard.
void noteDeparture(const VorHierarchy& node, const VorHierarchy& parent) {
    if (!trees().empty() && trees().contains(_VorHierarchy::cast(&parent)->getRoot())) trees().insert(&node);
}

void noteBack() { isAnyBack = true; }

// Does nothing until noteBack has been called once; after that every removal walks the whole
// subtree.
void noteRemoval(VorHierarchy& top) {
    if (isAnyBack) forEachIn(top, _VorReferenceLink::tellKeepers);
}

void noteNewPlace(VorHierarchy& node) {
    if (_VorUnitHierarchy::cast(&node)->instances().size() > 1) return; // no search has passed it over
    if (!trees().empty() && trees().contains(_VorHierarchy::cast(&node)->getRoot())) lookAgainFor(node);
}

// The set holds bare addresses, so a root must be taken out before another node can get the same
// one.
void forgetTree(const VorHierarchy& root) { trees().erase(&root); }

} // namespace quill
