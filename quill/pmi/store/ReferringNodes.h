#pragma once

#include <quill/hierarchy/nodes/Owners.h>

#include <functional>
#include <vector>

class VorHierarchy;
class VorUnitHierarchy;

// Who refers to whose PMI, wherever the two stand. An entity that changes is followed by all who lead there,
// without a look at any other node.

namespace quill::pmi {

void noteOpenPath(VorUnitHierarchy& from); ///< of which no node is known
/// Its references are about to be noted again.
void forgetOpenReferences(VorUnitHierarchy& from);
/// Of any model
std::vector<VorUnitHierarchy*> nodesWithOpenPaths();
/// Those whose paths may lead to that node, or through it
std::vector<VorUnitHierarchy*> nodesWithOpenPathsBy(VorHierarchy& node);
/// Those whose paths lead there, or end there.
std::vector<VorUnitHierarchy*> nodesLeadingTo(VorUnitHierarchy& node);
/// Again those of its references that have lost their node, or may lead to another one.
void noteReferencesToGone(VorUnitHierarchy& from);
/// The node itself, and all that may refer to its PMI.
std::vector<VorUnitHierarchy*> nodesReferringTo(VorUnitHierarchy& node);
/// The highest id that these name, there or elsewhere
int highestIdNamed(VorUnitHierarchy& node);
/// A feature of the node has got another id. Whether references by the old one mean it is asked only when
/// there are any.
void followFeature(VorUnitHierarchy& node, int before, int now, const std::function<bool()>& isMeant);
/// PMI that joined the node has got new ids. Whatever came with it knows the old ones; `others` were there
/// before, and mean the node's own by these.
void followNewIds(VorUnitHierarchy& node, const std::vector<VorUnitHierarchy*>& others);

} // namespace quill::pmi
