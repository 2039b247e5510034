#pragma once

#include <quill/hierarchy/references/_VorReference.h>

#include <vector>

// Who keeps paths that lead nowhere finds those again that a node may be meant by, without a look at the
// others: a path leads to a node only when both have an identifier in common.

namespace quill {

/// The identifiers of the last node that the path leads to, once there is one. An empty one stands for a path
/// that doesn't say any.
std::vector<JtString> soughtIds(const _VorReference& path);
/// Those of all nodes that it leads through
std::vector<JtString> idsOnTheWay(const _VorReference& path);

/// All that such paths may find the node by, at any of its places, and the empty one.
std::vector<JtString> idsAtAllPlaces(VorHierarchy& node);

} // namespace quill
