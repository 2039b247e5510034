#pragma once

class VorHierarchy;

// Paths of materials and features that lead into files which were not read. Who keeps a table of them learns
// here when a node has got others, or lost one of these materials.

namespace quill {

void noteOpenPathFrom(const VorHierarchy& start);
/// Whether any has been noted since the last call.
bool takeOpenPathsFrom(const VorHierarchy& start);

} // namespace quill
