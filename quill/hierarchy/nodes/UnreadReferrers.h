#pragma once

class JtPartition;
class VorHierarchy;
class _VorUnitHierarchy;

// Files that were not read, and whose content refers to nodes around them. They know these by their names and
// places, so they are read before either changes.

namespace quill {

/// Says of a node in a file, and of a file wherever another one names it, that its content refers to
/// something that doesn't lie below it.
inline constexpr char leadsBesideKey[] = "PMI_LEADS_BESIDE";

void noteUnread(_VorUnitHierarchy& unit, const JtPartition& reference);
void forgetUnread(_VorUnitHierarchy& unit);

/// Reads those in the tree of that node, before it changes.
void readUnreadReferrers(VorHierarchy& node);
/// Reads the files that known references lead into, where these may come back to a node around that one: they
/// go on from there by its name.
void readWhatLeadsBackTo(VorHierarchy& node);
/// Before an assembly gets a child: reads what that places, where the files may hold the assembly itself.
void readWhatMayHold(VorHierarchy& assembly, VorHierarchy& child);
/// Reads those that stand below it, or for it, before they are on another way from the root.
void readUnreadReferrersBelow(VorHierarchy& node);

} // namespace quill
