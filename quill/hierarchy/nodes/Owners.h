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
void leaveNode(const VorFeature& feature, const VorUnitHierarchy& node); ///< which is going
} // namespace quill

namespace quill::pmi {
VorUnitHierarchy* pmiOwnerNode(const VorPMIEntity* entity); ///< null for null, and when no node holds it
void noteDefaultView(VorUnitHierarchy& node);               ///< which has been given another one
/// PMI of that node, or how it is shown, refers to PMI in the node that the path leads to. A path into a file
/// that was not read leads to the node that stands for it, so far.
void noteReference(VorUnitHierarchy& from, const _VorReference& path);
void leaveReferences(VorUnitHierarchy& node);      ///< which is going, from or to its PMI
void noteWayToDefaultView(VorUnitHierarchy& node); ///< which leads to another node than before
void noteNextHeir(const VorHierarchy& node);       ///< to which references have led
} // namespace quill::pmi
