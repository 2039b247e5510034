#pragma once

class VorHierarchy;

// What a host holds beside a model: old editions, each alone or in an archive. Searches that find a node
// there remember it, and learn when it may have got into another tree.

namespace quill {

/// Whether the node stands in one tree alone, and that isn't the one below the root.
bool standsBeside(const VorHierarchy& root, const VorHierarchy& node);

void noteArrival(VorHierarchy& node); ///< in another tree, with all that stands in it
void noteDeparture(const VorHierarchy& node, const VorHierarchy& parent);
void noteNewPlace(VorHierarchy& node); ///< an instance of it
/// Who keeps references in a table has found that an old edition is back in a model. He learns when it goes
/// with what holds it.
void noteBack();
void noteRemoval(VorHierarchy& node);
void forgetTree(const VorHierarchy& root);

} // namespace quill
