#pragma once

class VorPMIEntity;
class VorUnitHierarchy;

// Which node holds a piece of content, for layers and reference sets. Each is defined with its content.

namespace quill::pmi {
VorUnitHierarchy* pmiOwnerNode(const VorPMIEntity* entity); ///< null for null, and when no node holds it
} // namespace quill::pmi
