#pragma once

#include <vector>

class VorUnitHierarchy;
class _VorReference;

// Who refers to whose PMI, wherever the two stand. An entity that changes is followed by all who lead there,
// without a look at any other node.

namespace quill::pmi {

/// PMI of that node, or how it is shown, refers to PMI in the node that the path leads to.
void noteReference(VorUnitHierarchy& from, const _VorReference& path);
/// Its references are about to be noted again.
void forgetOpenReferences(VorUnitHierarchy& from);
/// The node itself, and all that may refer to its PMI.
std::vector<VorUnitHierarchy*> nodesReferringTo(VorUnitHierarchy& node);

} // namespace quill::pmi
