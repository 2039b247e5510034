#pragma once

#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>

class VorAssembly;
class VorEntityList;
class VorReferenceSet;

/// Creates, finds and destroys all reference sets of the process: VorEntityFactory::getReferenceSetManager.
/// A null context means the sets of all assemblies. Lists that it hands out are the caller's.
class QUILL_API VorReferenceSetManager : public VorEntity {
    VOR_CLASS(VorReferenceSetManager, VorREFERENCESETMANAGER)

    /// Null unless VorEnvironment::VorREFSET_MANAGER_ENABLE is 1 and the name is free in that assembly: 1 to
    /// 128 characters without a backslash, compared without regard to case.
    virtual VorReferenceSet* createReferenceSet(VorAssembly* context, const VorString& name) = 0;
    virtual int destroy(VorReferenceSet* pSet) = 0;
    virtual int numReferenceSets(VorAssembly* context) = 0;
    virtual VorReferenceSet* getReferenceSet(int index, VorAssembly* context) = 0;
    virtual int findReferenceSet(VorReferenceSet* refSet, int& index, VorAssembly* context) = 0;
    virtual int findReferenceSets(const VorString& name, VorEntityList*& locatedSets,
                                  VorAssembly* context) = 0;
    virtual int findModelSets(VorEntityList*& modelSets, VorAssembly* context) = 0;
    virtual int findMember(VorEntity* entity, VorEntityList*& locatedSets) = 0;
};
