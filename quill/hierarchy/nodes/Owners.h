#pragma once

#include <vector>

class VorEntity;
class VorFeature;
class VorHierarchy;
class VorPMIEntity;
class VorUnitHierarchy;
class _VorReference;

// Which node holds a piece of content, for layers and reference sets. Each is defined with its content.

namespace quill {
std::vector<const VorHierarchy*> partsWith(const VorEntity& wire); ///< in their B-reps
/// The next edition of a node takes its place on layers, unless it is on others. What a host says of it later
/// counts instead.
void joinLayersOf(VorHierarchy& old, VorHierarchy& next);
/// Whether a layer filter has put it, an empty part, in the place of what it hides.
bool isLayerPlaceholder(const VorHierarchy* node);
void leaveNode(const VorFeature& feature, const VorUnitHierarchy& node); ///< which is going
} // namespace quill

namespace quill::pmi {
VorUnitHierarchy* pmiOwnerNode(const VorPMIEntity* entity); ///< null for null, and when no node holds it
/// Content of that node has the path. One that leads nowhere yet is tried again when a file is read.
void noteReference(VorUnitHierarchy& from, const _VorReference& path);
void leaveReferences(VorUnitHierarchy& node); ///< which is going
} // namespace quill::pmi
