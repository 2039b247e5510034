/*
 * Gives hosts the factory methods for PMI entities and model view lists. Both refuse a null owner
 * before anything is made, since the creating functions take the owner by reference. createPMI
 * leaves all else to createVorPMIEntity.
 */
#include <quill/core/Creating.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

using namespace quill;

VorPMIEntity* VorEntityFactory::createPMI(VorEntity::TypeID type, VorUnitHierarchy* owner) {
    Call call(className, "createPMI");
    if (call) call.in("type", type), call.in("owner", owner);
    if (!owner) return refused<VorPMIEntity>(call, VorInfo::VorERROR, "A VorPMIEntity must have an owner\n");
    return created(call, pmi::createVorPMIEntity(type, *owner));
}

VorPMIModelViewList* VorEntityFactory::createModelViewList(VorUnitHierarchy* owner) {
    Call call(className, "createModelViewList");
    if (call) call.in("owner", owner);
    if (!owner)
        return refused<VorPMIModelViewList>(call, VorInfo::VorERROR,
                                            "VorEntityFactory::createModelViewList()\n",
                                            "A VorPMIModelViewList must have an owner\n");
    const VorEntityPtr<VorPMIModelViewList> list = pmi::newModelViewList(*owner);
    // The list is also entered with the PMI data of its owner, which is why the manager is fetched
    // with ensure before the list is handed out.
    _VorUnitHierarchy::cast(owner)->ensurePMIDataManager().addPMIModelViewList(*list);
    return created(call, list.get());
}
