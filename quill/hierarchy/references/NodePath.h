#pragma once

#include <quill/hierarchy/references/_VorReference.h>

#include <functional>
#include <optional>

// References whose links know their nodes. They follow them, wherever these are moved.

namespace quill {

using NodeWay = std::vector<VorHierarchy*>;

/// One link a node. Absolute identifiers stay with theirs.
void setNodes(_VorReference& path, const NodeWay& way);

/// A link to the same node, or to one that goes by the same identifiers.
void append(_VorReference& path, const _VorReferenceLink& from, bool withNode = true);

/// Whether the node has all identifiers of the link. It may go by the name that it had in its file.
bool names(const _VorReferenceLink& link, VorHierarchy& node, bool byNameInFile = true);

/// Whether a node has to have all identifiers of its link, or may have got others since the path was written
enum class Fit { whole, likely };
inline constexpr Fit allFits[] = {Fit::whole, Fit::likely};

/// The part or assembly that the path leads to, by whatever place it goes there. Null while that isn't known.
VorHierarchy* endOf(const _VorReference& path);

/// Finds the nodes where each link names a child of the one before, the first link a child of the context or
/// the context itself. False and unchanged where that leads nowhere.
bool resolveStraight(_VorReference& path, VorHierarchy& context, Fit fit = Fit::whole);
/// Only the one or the other, for paths of which that is known: a child may have the name of the context.
/// That may go by the name of any of its places.
bool resolveFromChild(_VorReference& path, VorHierarchy& context);
bool resolveFromContext(_VorReference& path, VorHierarchy& context);

/// Whether an assembly above the context has the name that the path starts with.
bool startsAbove(const _VorReference& path, VorHierarchy& context);
/// The same from the next such assembly where that leads anywhere. It may go by the name of any of its
/// places, as may the context itself.
bool resolveFromAbove(_VorReference& path, VorHierarchy& context, bool orFromContext, Fit fit = Fit::whole);
/// On from the first node, which is known. Undecided where that leads nowhere.
std::optional<bool> resolveFromFirst(_VorReference& path, Fit fit = Fit::whole);
/// From where the path is noted to begin, else straight, else from above.
bool resolveWhole(_VorReference& path, VorHierarchy& context);

/// For who keeps the nodes that a path leads through: while files around the context were not read, it is
/// followed only as it is written. What it means may lie in one of them. One that names a place of the
/// context from far above leads to the context itself where its file stands alone, or in another product.
bool resolveSurely(_VorReference& path, VorHierarchy& context);

/// The nodes from the context, which comes first, to where the last node of the path lies now, through the
/// places that the path names. Empty when the node isn't known or lies elsewhere.
NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path);

/// The same from such a place, which comes first. Empty when the path doesn't lead through it.
NodeWay wayThrough(const VorHierarchy& place, const _VorReference& path);

/// From below the root of its tree, where others look for it: names repeat from one assembly to the next.
_VorReference wayTo(VorHierarchy& node);
/// As it leads from that one, for what has moved there from where a path led: through the places that this
/// names, as far down as they hold the node, else from the next assembly above both.
_VorReference wayTo(VorHierarchy& node, VorHierarchy& start, const _VorReference& before);

/// Whether the path, as it is written for its owner, names a node that doesn't lie below that one. One that
/// leads to what is gone doesn't count.
bool leadsBeside(const _VorReference& path, VorHierarchy& owner, const VorHierarchy& node);

/// Asked of a path and the node whose content has it.
using PathTest = std::function<bool(const _VorReference& path, VorHierarchy& owner)>;

/// Whether the path leads into a file that was not read, or nowhere yet: its last node may still come.
bool isOpen(const _VorReference& path);
bool beginsKnown(const _VorReference& path); ///< with a node
/// The node at which the path ends so far, if the file of that was not read: what comes next lies in there.
const VorHierarchy* unreadEndOf(const _VorReference& path);
inline bool leadsIntoUnread(const _VorReference& path) { return isOpen(path) && unreadEndOf(path); }

/// Whether the text of a path calls the nodes that it led to by the names that they have now.
bool isSpelledNow(const JtString& text, const _VorReference& nodes);

/// Whether the last node of the path has gone, and none has taken its place under its name; or a place that
/// it leads through has.
bool isLost(const _VorReference& path, VorHierarchy& context);

inline constexpr char nameOfNone[] = "deleted;0;-1:"; ///< no node can have it
JtString pathToNowhere();

/// What leads there from that node. The names of a node that is lost would lead to the next one that comes by
/// them, or to one further down, so it leads nowhere then. Without a start it is what the nodes say.
JtString textFrom(VorHierarchy* start, const _VorReference& path);
JtString textFrom(VorHierarchy* start, const _VorReference& path, _VorReference& now); ///< and what it names

/// Where the last node of the path is lost, or the place that it names, it leads nowhere.
void leadPastGone(_VorReference& path, VorHierarchy& start);

/// While one of these lives, texts are for files of that structure. There, an assembly that has lost its own
/// place goes by the name of another one.
class TextsForFiles {
  public:
    explicit TextsForFiles(const VorHierarchy& root);
    ~TextsForFiles();
    TextsForFiles(const TextsForFiles&) = delete;
};

/// Makes the path lead on from that node as it does now: through other nodes after a move, and nowhere once
/// its last one was destroyed.
void leadFrom(VorHierarchy& start, _VorReference& path);
_VorReference pathFrom(VorHierarchy& start, const _VorReference& path); ///< such a copy

/// Whether the path has to name other nodes to lead to its last one, as some were moved or it left some out.
bool findMoved(const _VorReference& path, _VorReference& now);

} // namespace quill
