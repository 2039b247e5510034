/*
 * Keeps a group's child features in a list and, in step with it, a set of the same pointers for a
 * fast duplicate test. A child enters only if it is non-null, no group itself, new to the group
 * and of the type of the first child. If the group already belongs to an assembly, the new child's
 * paths are settled below that node at once.
 */
#include <quill/features/VorFeatureGroup.h>

#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>

using namespace quill;
using namespace quill::features;

int VorFeatureGroup::addFeature(VorFeature* childFeature) {
    Call call(this, className, "addFeature");
    if (call) call.in("childFeature", childFeature);
    const char* const heading = "VorFeatureGroup::addFeature( )\n";
    auto& group = stateOf<VorFeatureGroupImpl>(*this);
    if (!childFeature) return refuse(call, heading, "Cannot add a NULL ChildFeature\n");
    if (childFeature->isOfType(VorFEATUREGROUP))
        return refuse(call, heading, "Cannot add a VorFeatureGroup as a ChildFeature\n");
    if (group.members.contains(childFeature))
        return refuse(call, heading, "Supplied 'ChildFeature' is already in group\n");
    // Comparing with the first child alone is enough as long as the whole list came in through
    // this test. An empty group takes a feature of whatever type, which then sets the type for the
    // rest.
    if (!group.children.empty() && !group.children.front()->isOfType(childFeature->typeID()))
        return refuse(call, heading,
                      "Supplied 'ChildFeature' does not match type of other features in group\n");
    group.children.emplace_back(childFeature);
    // Must change together with the list, as the duplicate test above looks only here.
    group.members.insert(childFeature);
    if (VorHierarchy* node = group.home->node) {
        PathFinder paths(*node, Reach::below);
        settle(*childFeature, static_cast<VorUnitHierarchy&>(*node), paths);
    }
    return call.status(1);
}

int VorFeatureGroup::numFeatures() const {
    return Call(this, className, "numFeatures").result(countOf(stateOf<VorFeatureGroupImpl>(*this).children));
}

int VorFeatureGroup::getFeature(int index, VorFeature*& childFeature) const {
    return giveAt(Call(this, className, "getFeature"), "childFeature",
                  stateOf<VorFeatureGroupImpl>(*this).children, index, childFeature,
                  "VorFeatureGroup::getFeature( )\n", "Supplied Index is out of bounds\n");
}
