#pragma once

#include <quill/hierarchy/nodes/Owners.h>

#include <vector>

class VorUnitHierarchy;

namespace quill::pmi {

// What refers to nodes that aren't there yet, as their files weren't read or a host is yet to make them.

void noteOpenPath(VorUnitHierarchy& from);
/// Of any model. Some of their paths may have found their nodes since.
std::vector<VorUnitHierarchy*> nodesWithOpenPaths();

} // namespace quill::pmi
