#pragma once

#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/_VorReference.h>

#include <functional>
#include <vector>

// How a path is written: each link holds its node, and gives its names when somebody asks for text. A text
// goes down from the node that has the reference: it begins with a child of that, or with the lowest assembly
// that holds both ends. Where a reader would take another one for that assembly, it begins further up. How it
// is found again stands at the head of VorReferenceResolve.cpp.
//
// Once found, links follow their nodes. What led to a node that was deleted leads nowhere, and says so in
// texts.

namespace quill {

/// The nodes that a path leads through, from the top down
using NodeWay = std::vector<VorHierarchy*>;

/// One link a node. Absolute identifiers stay with theirs.
void setNodes(_VorReference& path, const NodeWay& way);
/// A link to the same node, or to one that goes by the same identifiers
void append(_VorReference& path, const _VorReferenceLink& from, bool withNode = true);
/// Whether the node has all identifiers of the link.
bool names(const _VorReferenceLink& link, VorHierarchy& node);

// What is known of a path

/// The part or assembly that it leads to, by whatever place it goes there. Null while that isn't known.
VorHierarchy* endOf(const _VorReference& path);
/// Whether it leads into a file that was not read, or nowhere yet: its last node may still come.
bool isOpen(const _VorReference& path);
bool beginsKnown(const _VorReference& path); ///< with a node
int lastKnown(const _VorReference& path);    ///< the last link with a node, or one that has lost it; else -1
/// The node at which the path ends so far, if the file of that was not read, or a layer filter hides what was
/// there: what comes next lies in there.
const VorHierarchy* unreadEndOf(const _VorReference& path);
inline bool leadsIntoUnread(const _VorReference& path) { return isOpen(path) && unreadEndOf(path); }

/// While an import adds nodes, only what begins with a child is sure. What has moved or has another name is
/// known by its ids, once the whole product is there. What a host gives may also begin further `below`; where
/// it resolves a path itself, each link may lie `anywhere` below the one before.
enum class Reach { child, straight, all, below, anywhere };
/// Finds the nodes that the path names, from the one that has it. False where it leads nowhere, or into a
/// file that was not read; then it has the nodes up to there.
bool find(_VorReference& path, VorHierarchy& start, Reach reach = Reach::all);

// Where the nodes lie now

NodeWay wayDownTo(VorHierarchy& node); ///< from the root, through the first places
/// From the context, which comes first, to the last node of the path, through the places that this names.
/// Empty when the node isn't known or lies elsewhere.
NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path);
NodeWay wayThrough(const VorHierarchy& place, const _VorReference& path); ///< the same from that place
/// The nodes that a text from the context has to name. Empty when the path leads nowhere from there.
NodeWay wayNow(VorHierarchy& context, const _VorReference& path);
/// Whether the path has to name other nodes than it does, as some were moved.
bool findMoved(const _VorReference& path, _VorReference& now);

/// Makes the path lead on from that node as it does now, or nowhere when it is lost.
void leadFrom(VorHierarchy& start, _VorReference& path);
_VorReference pathFrom(VorHierarchy& start, const _VorReference& path); ///< such a copy

// Texts

/// What leads there from that node. Without one it is what the nodes are called.
JtString textFrom(VorHierarchy* start, const _VorReference& path);
inline constexpr char nameOfNone[] = "deleted;0;-1:"; ///< no node can have it
JtString pathToNowhere();

/// Whether the text of the path from its owner names what doesn't lie below that node. One that leads nowhere
/// doesn't count.
bool leadsBeside(const _VorReference& path, VorHierarchy& owner, const VorHierarchy& node);
/// Asked of a path and the node whose content has it
using PathTest = std::function<bool(const _VorReference& path, VorHierarchy& owner)>;

inline VorHierarchy* parentOf(const VorHierarchy* node) { return _VorHierarchy::cast(node)->parentNode(); }
/// A place of what isn't a child itself; it may be an instance.
VorHierarchy* firstPlace(VorHierarchy& node);

} // namespace quill
