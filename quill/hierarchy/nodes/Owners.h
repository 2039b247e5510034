#pragma once

class VorEntity;
class VorHierarchy;
class VorPMIEntity;
class VorUnitHierarchy;

// Which node holds a piece of content, for layers and reference sets. Each is defined with its content.

namespace quill {
bool ownsWire(VorHierarchy& node,
              const VorEntity& wire); ///< whether it is a part with that wire in its B-rep
} // namespace quill

namespace quill::pmi {
VorUnitHierarchy* pmiOwnerNode(const VorPMIEntity* entity); ///< null for null, and when no node holds it
} // namespace quill::pmi
