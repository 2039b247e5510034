#pragma once

#include <quill/hierarchy/references/_VorReference.h>

namespace quill {

/// What leads to a place that has been given to another node, or through it, leads to that one, or to what
/// corresponds to its end in there. The old node may stand at other places, or get one: what names these
/// stays with it.
void handReferencesOn(VorHierarchy& old, VorHierarchy& next);

/// Files that aren't open may refer to what stands in the old node. They find what corresponds to it, as far
/// as both were read.
void handNamesOn(VorHierarchy& old, VorHierarchy& next);

/// The next edition of an assembly that the path of that owner led into, where several nodes have the name of
/// the one that it led to, and nothing tells which has taken its place. Null while it leads anywhere.
const VorHierarchy* findUntoldHeir(const _VorReference& path, VorHierarchy& owner);

} // namespace quill
