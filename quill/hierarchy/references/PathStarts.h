#pragma once

#include <quill/hierarchy/references/_VorReference.h>

#include <optional>

// The text of a path names its first node, but not where that stands. When a child of the node that has the
// path, the node itself and assemblies above it share the name, or one of them stands at several places, a
// reader has to guess. What the text means there is noted: in memory for who reads it again from that node,
// and beside it in files.

namespace quill {

/// Says of a node in a file where a path of it begins. The text of the path follows in the key. The value has
/// the level of the first node above that one, -1 for a child, and the names from the first node up.
inline constexpr char pathStartKey[] = "PATH_STARTS_AT ";
/// Says that a path which names a place of that node from far above leads to the node itself. Its file may
/// get into another product, or stand alone.
inline constexpr char pathToItselfKey[] = "PATH_TO_ITSELF ";

/// Notes that this text, read from that node, begins with the first node of the path. What it has meant
/// before is forgotten.
void noteStart(VorHierarchy& owner, const JtString& text, const _VorReference& path);
/// The same as a file says it
void noteStartInFile(VorHierarchy& owner, const JtString& text, const JtString& places);
void notePathToItself(VorHierarchy& owner, const JtString& text);
bool isNotedToItself(const _VorReference& path, const VorHierarchy& owner);
void forgetStarts(const VorHierarchy& owner);

/// What a file says of that text; empty when it is clear without.
JtString startInFile(VorHierarchy& owner, const JtString& text);

bool isStartNoted(const _VorReference& path, const VorHierarchy& owner); ///< of a path without nodes
/// Resolves the path from where it is noted to begin. Undecided when nothing is, or that leads nowhere.
std::optional<bool> resolveFromNoted(_VorReference& path, VorHierarchy& owner);

} // namespace quill
