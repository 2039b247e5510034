#pragma once

#include <quill/hierarchy/references/_VorReference.h>

#include <cstdint>
#include <functional>

class _VorAssembly;

// The text of a path says as much of each node as tells it from its siblings. Where another file holds those,
// it may be written anew, with others under the same names. So the file with the path says beside the text
// all that its nodes there go by, and who reads it learns whether the text still leads to them.

namespace quill {

/// Says that of a node in a file whose path it is. The text of the path follows in the key.
inline constexpr char pathNodesKey[] = "PATH_NODES ";

/// Whether the file with a path holds the children of that assembly: then they can't change without it.
using IsInFile = std::function<bool(const VorHierarchy& assembly)>;

/// Of its children, which is what they are if nobody has written it yet.
std::int64_t originOf(const _VorAssembly& assembly);
/// What they were when they first differed from that; 0 while they don't.
std::int64_t firstChangeOf(const _VorAssembly& assembly);

/// Whether identifiers of its nodes stand in files that were not read.
bool isAnyUnread(const _VorReference& path);
/// Whether there may be something to say. Most paths needn't be looked at.
bool hasNodesToNote(const _VorReference& path, const IsInFile& isInFile);
/// What a file says beside that text, which leads through the nodes of the path
JtString nodesInFile(VorHierarchy& owner, const JtString& text, const _VorReference& path,
                     const IsInFile& isInFile);

/// What a file says beside a text holds for paths of that file: while one of these lives, such are followed.
/// A host may give the same text later, which says of the model as it is by then.
class FollowsPathsOfFiles {
  public:
    FollowsPathsOfFiles() { ++_num; }
    ~FollowsPathsOfFiles() { --_num; }
    FollowsPathsOfFiles(const FollowsPathsOfFiles&) = delete;
    FollowsPathsOfFiles& operator=(const FollowsPathsOfFiles&) = delete;
    static bool isAny() { return _num != 0; }

  private:
    static inline thread_local int _num = 0;
};

using Resolve = std::function<bool(_VorReference& path)>;
/// Resolves a path that is open by that call, and looks whether its nodes are what the text has meant. Those
/// that have other names now are found by their other identifiers. Of one that is missing, or can't be told
/// before its file is read, the path says these from then on, so that it leads to no namesake.
bool resolveAsNoted(_VorReference& path, VorHierarchy& owner, const Resolve& resolve);

struct Followed {
    bool isFound = false;
    bool isAnew = false;  ///< an assembly on the way was written anew. Else they know best who is meant.
    bool isGuess = false; ///< of which a warning tells
};
/// The same by a text that another file says of the nodes
Followed followNoted(_VorReference& path, VorHierarchy& owner, const JtString& noted, const Resolve& resolve);

} // namespace quill
