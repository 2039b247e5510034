#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorHierarchy;

/// Entities by name, with the number of times that each name was added: how a translator shares one node
/// among all places that name it. It holds no references on them.
class QUILL_API VorPartTable : public VorRefCounted {
    VOR_CLASS(VorPartTable, VorPARTTABLE)

    /// A name that is there already keeps its first entity and counts one more; the answer is the new count,
    /// or -1 for a null entity.
    virtual int add(const VorString& name, VorEntity* object) = 0;
    virtual int add(VorHierarchy* node) = 0;              ///< under its own name
    virtual VorEntity* exists(const VorString& name) = 0; ///< null when the name is not there
    virtual int numInstances(const VorString& name) = 0;
    virtual int clear() = 0;
    /// Keeps every entry of an equal name on its own from now on. Meant for an empty table.
    virtual void useJtPtrVec() = 0;
};
