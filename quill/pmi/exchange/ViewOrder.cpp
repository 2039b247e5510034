#include <quill/pmi/exchange/ViewOrder.h>

#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <unordered_set>

int quill::pmi::numViewsCovered(const _VorPMIModelViewListImpl& list, const _VorPMIDataManager& manager) {
    std::unordered_set<int> ids;
    std::unordered_set<const _VorPMIEntityImpl*> sets;
    for (const auto& handle : list.members()) {
        const _VorPMIEntityImpl& member = *handle->getImpl();
        if (!manager.holds(member)) continue;
        if (member.kind() == member.modelView) ids.insert(member.id());
        if (member.type() != VorEntity::VorPMIVIEWSET || !sets.insert(&member).second) continue;
        for (const VorPMIAttrAssociation* record : member.referenceList(0))
            if (const End& view = record->destination;
                view.type() == endModelView && manager.findPMI(view.id(), VorEntity::VorPMIMODELVIEW))
                ids.insert(view.id());
    }
    return int(ids.size());
}
