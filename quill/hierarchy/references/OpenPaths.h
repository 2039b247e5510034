#pragma once

class VorHierarchy;
class VorMaterial;

// Paths of materials and features that lead into files which were not read, or nowhere yet. Who keeps a table
// of those from a node is told of others that it gets.

namespace quill {

class PathText;

void noteOpenPath(const VorHierarchy& start, VorMaterial& holder);
void noteOpenPath(const VorHierarchy& start, const PathText& path);

} // namespace quill
