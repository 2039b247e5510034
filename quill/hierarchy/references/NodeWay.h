#pragma once

#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

// Where the nodes of a path lie now, and who else goes by their names: for what follows and writes paths.

namespace quill {

/// Whether the node has that name at any of its places.
bool isCalled(const _VorReferenceLink& link, VorHierarchy& node);
/// Whether a path from the context that starts with the name of an assembly above could mean a child of the
/// context, the context itself, or another one above.
bool hasNamesake(VorHierarchy& assembly, VorHierarchy& context);
/// Whether a path that starts with the name of the node could begin with a child of it, or above it.
bool sharesName(VorHierarchy& node);

inline VorHierarchy* parentOf(const VorHierarchy* node) { return _VorHierarchy::cast(node)->parentNode(); }
bool isPlaced(const VorHierarchy& node); ///< in an assembly, itself or by an instance
/// Whether the node is the context, or holds it at any of its places.
bool standsAbove(VorHierarchy& node, VorHierarchy& context);
/// Whether the whole model has the assembly or part first there, though half of it may know another place as
/// its own.
bool isFirstOfWhole(const VorHierarchy& place);
/// Above its first place, where it may only stand through instances.
VorHierarchy* firstAbove(const VorHierarchy* node);

/// The last link before that one which names a place of the assembly; -1 when none does.
int findPlace(const _VorReference& path, const VorHierarchy& assembly, int before);
/// Where a path goes on from a node of which it names no place: its own one, or the first that is left. The
/// one that is just being lost counts.
VorHierarchy* firstPlace(VorHierarchy& node, const VorHierarchy* lost = nullptr);
/// The last link of which the node is or was known; -1 when none is. What comes after it may still be found.
int lastKnown(const _VorReference& path);

/// The nodes that a path from the context has to name to lead to its last one now.
NodeWay wayNow(VorHierarchy& context, const _VorReference& path);
bool leadsThrough(const _VorReference& path, const NodeWay& way);
/// Whether some link doesn't name a child of the node before any more, or never did. One on the way may even
/// be gone.
bool isMoved(const _VorReference& path);
/// Whether the rest of a way lies in a file that was not read. What it has so far is sure.
bool endsUnread(const NodeWay& way);

/// From the context, else from above.
bool resolveByNames(_VorReference& path, VorHierarchy& context);

} // namespace quill
