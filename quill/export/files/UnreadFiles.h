#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <optional>
#include <string>

class VorHierarchy;
class _VorUnitHierarchy;

namespace quill {

class LoadState;

/// The files of nodes that were not read stay where they are, and new files go on naming them. Where those
/// couldn't lead there, because they go into another directory or, without one, into memory, they are read
/// now.
void readUnreachableFiles(VorHierarchy& root, const std::optional<JtString>& directory);

/// Whether one import has made both nodes
bool cameTogether(const VorHierarchy& node, const VorHierarchy& root);

/// Whether an export goes back to where the model came from
bool goesBack(const VorHierarchy& root, const std::string& directory);

/// Whether new files lead to the file of such a node as well as the old ones did.
bool isReachable(const _VorUnitHierarchy& unit, const VorHierarchy& root,
                 const std::optional<JtString>& directory);

/// How new files in a directory are told where it is.
JtString pathOfUnread(const LoadState& state, const JtString& directory);

} // namespace quill
