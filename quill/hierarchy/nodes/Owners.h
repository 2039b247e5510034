#pragma once

#include <vector>

class VorEntity;
class VorHierarchy;
class VorPMIEntity;
class VorUnitHierarchy;

// Which node holds a piece of content, for layers and reference sets. Each is defined with its content.

namespace quill {
std::vector<const VorHierarchy*> partsWith(const VorEntity& wire); ///< in their B-reps
} // namespace quill

namespace quill::pmi {
VorUnitHierarchy* pmiOwnerNode(const VorPMIEntity* entity); ///< null for null, and when no node holds it
} // namespace quill::pmi
