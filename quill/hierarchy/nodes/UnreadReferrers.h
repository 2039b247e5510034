#pragma once

#include <vector>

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
/// The assemblies among them that have come since the last call
std::vector<_VorUnitHierarchy*> takeNewlyUnread();
/// What was found out about the files that these lead to
void forgetFileLinks();
/// Which of these assemblies hold what the model has too
void forgetHolders();

/// A path may have been given as text before its nodes stood in one tree. Before the name or the place of the
/// node changes, those that mean it find it.
void followReferencesGivenBefore(VorHierarchy& node);

/// Reads the file of a node before it leaves, where a path that leads nowhere yet may mean it.
void readIfSought(VorHierarchy& node);
/// Reads those in the tree of that node, before it changes.
void readUnreadReferrers(VorHierarchy& node);
/// Reads the assemblies that stand for files which hold the node at another place, where references in these,
/// or into them, may lead to it by its name. False when there are none.
bool readWhatHoldsToo(VorHierarchy& node);
/// Reads the assemblies that stand for files which place that one too.
void readWhatPlacesToo(VorHierarchy& assembly);
/// Before an assembly gets a child: reads what that places, where the files may hold the assembly itself.
void readWhatMayHold(VorHierarchy& assembly, VorHierarchy& child);
// A file that is read by itself may name what the model holds already: also what is about to join it, and
// what stands in a model that the assembly of the file has left.

/// Reads the file of an assembly before it gets that child.
void readBeforeJoining(VorHierarchy& assembly, VorHierarchy* child);
VorHierarchy* joiningNode(); ///< what stands at that child meanwhile, else null
void noteLeaving(VorHierarchy& node);
VorHierarchy* modelLeftBy(const VorHierarchy& root); ///< null when there was none, or it is gone

/// Reads those that stand below it, or for it, before they are on another way from the root.
void readUnreadReferrersBelow(VorHierarchy& node);

} // namespace quill
