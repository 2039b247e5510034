#pragma once

#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <array>
#include <vector>

class _VorAssembly;
class _VorHierarchy;

// Other files name a child of an assembly as it was when they were written. While they aren't open it may get
// another name, or be replaced by its next edition. So each child remembers what its place went by, and the
// file of the assembly keeps that.

namespace quill {

/// What a path may call one node by, by types of identifiers. The first text, which has no type, isn't empty
/// where siblings had the same name: then it takes another identifier to tell that the node is meant.
using PathIds = std::array<JtString, _VorReferenceLink::refIdTypes + 1>;

struct FormerNames {
    static constexpr std::size_t most = 100;
    std::vector<PathIds> all;                  ///< the oldest first, which go when there are too many
    long assembly = _VorReferenceLink::noNode; ///< in which they hold; none while its file is being read
};

/// Those that hold where the child stands now
const std::vector<PathIds>& formerNames(const _VorHierarchy& child);
/// Whether it is meant by the link, if they have an identifier in common: no other one contradicts.
bool wasCalled(const _VorHierarchy& child, const _VorReferenceLink& link);

/// Before a child that a file has brought comes into its assembly: its former names hold there.
void settleFormerNames(_VorHierarchy& child, const _VorAssembly& parent);
/// Before the child gets another name, or leaves: other files may know it by what its own calls it.
void noteFormerName(_VorHierarchy& child);
/// The same of one that gives way to a sibling of that name
void noteSharedName(_VorHierarchy& child);
/// Whether another identifier tells that the link means it, by a name that siblings had as well.
bool sharedName(_VorHierarchy& child, const _VorReferenceLink& link);
/// The same, or its file may have that identifier, and was not read
bool mayShareName(const _VorHierarchy& child, const _VorReferenceLink& link);
/// Before it gets an identifier of another system, or another one than it had, at whatever place it stands
void noteFormerNames(_VorHierarchy& node, _VorReferenceLink::RefIdType type, const JtString& next);
/// Who else is meant by an identifier of the child, in files that aren't open
enum class FormerHolder { none, sibling, gone };
FormerHolder formerHolder(_VorHierarchy& child, _VorReferenceLink::RefIdType type, const JtString& id);
/// Whatever the old node was meant by in that assembly means the next one now, where that stands.
void inheritFormerNames(_VorHierarchy& old, const VorHierarchy& assembly, _VorHierarchy& next);
void inheritFormerNames(std::vector<PathIds> names, _VorHierarchy& next);
/// What files may call a child of that assembly, which it may have left
std::vector<PathIds> idsInFiles(_VorHierarchy& child, const VorHierarchy& assembly);
/// For a child that is back: what has taken its place isn't meant any more.
void takeFormerNamesBack(_VorHierarchy& child);

PathIds idsNow(_VorHierarchy& child);

/// Says of a place in a file what it went by.
inline constexpr char formerNamesKey[] = "FORMER_NAMES";
JtString formerNamesForFile(_VorHierarchy& child); ///< empty when there are none
void readFormerNames(_VorHierarchy& child, const JtString& text);

/// Names of several nodes in one text
JtString namesAsText(const std::vector<PathIds>& names);
std::vector<PathIds> namesFromText(const JtString& text);

} // namespace quill
