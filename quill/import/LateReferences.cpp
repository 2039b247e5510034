/*
 * Resolves references again once the content of a node has come in. The walk climbs from that node
 * through instances and parents, and has every parent it reaches look for its targets anew: PMI,
 * material overrides, features, then the default model view. Nodes elsewhere that still have open
 * paths follow last, if they share a root with it.
 */
#include <quill/import/LateReferences.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/PathText.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/ReferringNodes.h>

#include <unordered_set>
#include <vector>

namespace quill {

static void findNodesOf(VorUnitHierarchy& owner) {
    pmi::leaveReferences(owner); // what is still open then notes it again
    pmi::findNodesOfPMI(owner);
    const _VorAttribList& attributes = _VorHierarchy::cast(&owner)->attributes();
    for (int i = 0; VorAttrib* each = attributes.get(i, VorEntity::VorMATERIAL); ++i)
        impl(static_cast<VorMaterial&>(*each)).followOverride();
    PathFinder paths(owner);
    for (const VorFeature* feature : _VorUnitHierarchy::cast(&owner)->features())
        features::forEachFeature(*feature, [&](const VorFeature& each) { features::follow(each, paths); });
    _VorUnitHierarchy::cast(&owner)->resolveDefaultModelView();
}

void followReferencesInto(VorUnitHierarchy& node) {
    std::unordered_set<const VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{&node}; !open.empty();) {
        VorHierarchy* const inner = open.back();
        open.pop_back();
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(inner))
            open.insert(open.end(), unit->instances().begin(), unit->instances().end());
        // An instance leads to the node that holds it, so a unit used in several places is
        // followed up into each.
        VorHierarchy* const above = _VorHierarchy::cast(inner)->parentNode();
        // With two instances in one assembly, the second finds it in the set and stops.
        if (!above || !seen.insert(above).second) continue;
        open.push_back(above);
        findNodesOf(static_cast<VorUnitHierarchy&>(*above));
    }
    // The starting node isn't put into the set at the outset, so it can still have its turn here.
    for (VorUnitHierarchy* beside : pmi::nodesWithOpenPaths())
        if (haveCommonRoot(*beside, node) && seen.insert(beside).second) findNodesOf(*beside);
}

} // namespace quill
