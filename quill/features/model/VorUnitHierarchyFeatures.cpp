/*
 * Lets an assembly or part node count, add and return its features. Each access goes through
 * withFeatures, which triggers the late load of PMI before the list is used, so a count or index
 * refers to the loaded list.
 */
#include <quill/core/LateLoad.h>
#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

using namespace quill;
using namespace quill::features;

namespace {

_VorUnitHierarchy& withFeatures(VorUnitHierarchy* node) {
    VorLateLoad::load(node, VorLateLoad::PMI);
    return *_VorUnitHierarchy::cast(node);
}

} // namespace

int VorUnitHierarchy::numFeatures() {
    Call call(this, className, "numFeatures");
    return call.result(countOf(withFeatures(this).features()));
}

int VorUnitHierarchy::addFeature(VorFeature* feature) {
    Call call(this, className, "addFeature");
    if (call) call.in("feature", feature);
    // Has to come before the load and the append, as it announces the change to a node that is
    // still unchanged.
    VorLateLoad::beforeChange(this);
    _VorUnitHierarchy& unit = withFeatures(this);
    if (!feature)
        return refuse(call, "VorUnitHierarchy::addFeature( )\n", "Unable to add NULL feature to node.\n");
    unit._features.emplace_back(feature);
    // Searches below this node, which becomes the one that the feature's paths lead from.
    PathFinder paths(*this, Reach::below);
    settle(*feature, *this, paths);
    return call.status(1);
}

int VorUnitHierarchy::getFeature(int index, VorFeature*& feature) {
    Call call(this, className, "getFeature");
    return giveAt(std::move(call), "feature", withFeatures(this).features(), index, feature,
                  "VorUnitHierarchy::getFeature( )\n");
}
