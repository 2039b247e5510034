#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/pmi/VorPMIEntity.h>

class VorPMIMember;
class VorPMIModelViewList;
class VorUnitHierarchy;
class _VorPMIEntityImpl;
namespace Jt {
struct PMIAttrGeneric;
}

// The classes of PMI: how each is made, and what files call it.

namespace quill::pmi {

/// A handle with that implementation, or else an empty one of its kind; no node holds it. Null for a type
/// that has no objects.
VorEntityPtr<VorPMIEntity> newEntity(VorEntity::TypeID type, _VorPMIEntityImpl* impl = nullptr);
/// A new entity on that node, with the next id and a name after it. Null, with a message, for a type that
/// hosts can't make.
VorPMIEntity* createVorPMIEntity(VorEntity::TypeID type, VorUnitHierarchy& owner);
VorPMIMember* createPMIMember(VorEntity::TypeID type);                       ///< null for a type that is none
VorEntityPtr<VorPMIModelViewList> newModelViewList(VorUnitHierarchy& owner); ///< not yet on the node

/// Gives an empty record the codes and names of a class, and a name of its own.
void typeRecord(Jt::PMIAttrGeneric& record, VorEntity::TypeID type, int id);
/// The class for a record of a file. What is not known is a user-defined symbol, with a warning.
VorEntity::TypeID classOfRecord(const Jt::PMIAttrGeneric& record);

} // namespace quill::pmi
