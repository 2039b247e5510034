#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

class VorHierarchy;

namespace quill {

/// The node, and the assemblies above it at all its places
std::vector<VorHierarchy*> nodesAbove(VorHierarchy& node);
/// The node, the assemblies above it at all its places, and the instances of these that the name may mean, in
/// any version: the nearest first, then those that were called so in their file, and a root of that name
/// last.
std::vector<VorHierarchy*> findAbove(VorHierarchy& node, const JtString& name);

/// Of all trees that a node stands in, through instances too
std::vector<const VorHierarchy*> rootsAbove(VorHierarchy& node);
/// Whether two nodes stand in one tree, through instances too.
bool haveCommonRoot(const VorHierarchy& a, const VorHierarchy& b);

} // namespace quill
