#pragma once

class JtPartition;
class VorHierarchy;
class _VorUnitHierarchy;

// Files that were not read, and whose content refers to nodes around them. They know these by their names and
// places, so they are read before either changes. No other is.

namespace quill {

/// Says of a node in a file, and of a file wherever another one names it, that its content refers to
/// something that doesn't lie below it.
inline constexpr char leadsBesideKey[] = "PMI_LEADS_BESIDE";

void noteUnread(_VorUnitHierarchy& unit, const JtPartition& reference);
void forgetUnread(_VorUnitHierarchy& unit);

void readUnreadReferrers(VorHierarchy& node);      ///< those in the tree of that node
void readUnreadReferrersBelow(VorHierarchy& node); ///< or those that stand for it

/// Reads the file that a node only stands for. False when it can't be read; the node is as it was then.
bool readUnread(VorHierarchy* node);

/// Reads all assemblies that stand there, before they go into another one.
void readAssembliesIn(VorHierarchy& top);

} // namespace quill
