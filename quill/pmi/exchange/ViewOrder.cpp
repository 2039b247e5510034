/*
 * Counts the different model views that a list reaches, directly or through the associations of
 * its view sets. Views are gathered by address, so one that is listed and also belongs to a set
 * counts once.
 */
#include <quill/pmi/exchange/ViewOrder.h>

#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <unordered_set>

int quill::pmi::numViewsCovered(const _VorPMIModelViewListImpl& list, const _VorPMIDataManager& manager) {
    std::unordered_set<const _VorPMIEntityImpl*> views, sets;
    for (const auto& handle : list.members()) {
        const _VorPMIEntityImpl& member = *handle->getImpl();
        if (!manager.holds(member)) continue;
        if (member.kind() == member.modelView) views.insert(&member);
        // A view set listed twice is read once; members the manager doesn't hold were passed over
        // before.
        if (member.type() != VorEntity::VorPMIVIEWSET || !sets.insert(&member).second) continue;
        for (const VorPMIAttrAssociation* record : member.referenceList(0))
            if (const End& end = record->destination; end.type() == endModelView)
                if (const auto* view = manager.findPMI(end.id(), VorEntity::VorPMIMODELVIEW))
                    views.insert(view);
    }
    return int(views.size());
}
