/*
 * Gives a host access to the PMI of an assembly or part: its entities, associations, model view
 * lists and text pairs, all kept by one _VorPMIDataManager per node. Reading calls fetch it
 * through managerOf, which first has the PMI loaded and may still give null; they then answer 0
 * and create nothing. Adding calls go through ensurePMIDataManager, which makes a manager when the
 * node has none. Public methods open a Call, hand it their arguments when it tests true, and
 * return their answer through it.
 */
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/views/SectionPatterns.h>
#include <quill/tarn/pmi/PMIDataManager.h>

using namespace quill;
using namespace quill::pmi;

namespace {

/// Null while the node has no PMI, in memory or in its file.
_VorPMIDataManager* managerOf(VorUnitHierarchy& node) {
    // The load must come before the manager is read, or a node whose PMI is still in its file
    // would look like one without PMI.
    VorLateLoad::load(&node, VorLateLoad::PMI);
    return _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager();
}

bool isInRange(int index, std::size_t count) {
    // The sign is tested first because a negative int turns into a huge std::size_t. With a count
    // of 3, indexes 0 to 2 pass, while -1 and 3 post the error.
    if (index >= 0 && std::size_t(index) < count) return true;
    post(VorInfo::VorERROR, "Supplied index out of bounds\n");
    return false;
}

// Answers 0 so that a caller can post the warning and set its failing status in one expression.
int cannotDelete() {
    post(VorInfo::VorWARN, "VorUnitHierarchy::deletePMI( ).\n", "Unable to delete VorPMIEntity.\n");
    return 0;
}

} // namespace

_VorPMIDataManager& _VorUnitHierarchy::ensurePMIDataManager() {
    // Announced before anything is created, so that callers who add PMI through here need no such
    // call of their own.
    VorLateLoad::beforeChange(&_node);
    // managerOf loads first, so a new manager is made only when the file has brought none either.
    // Testing _pmi alone could put an empty manager in the place of PMI not yet loaded.
    if (!managerOf(_node)) {
        _pmi = std::make_shared<_VorPMIDataManager>(_node);
        PMIDataManager::_translatingPMIGeneric = 1;
    }
    return *_pmi;
}

// Only model views can be copied.
VorPMIEntity* _VorUnitHierarchy::_copyPMI(VorPMIEntity* entity) {
    // Null input, a handle without an implementation and a container give null here without a
    // message.
    if (!entity || !entity->getImpl() || entity->isOfType(VorEntity::VorPMICONTAINER)) return nullptr;
    if (entity->getImpl()->kind() != _VorPMIEntityImpl::modelView)
        return createVorPMIEntity(VorEntity::VorPMIENTITY, _node); // refused, with its message
    // The cast is sound because the kind has just been checked.
    const auto& original = static_cast<const _VorPMIModelViewImpl&>(*entity->getImpl());
    const VorEntityPtr<VorPMIEntity> copy = newEntity(VorEntity::VorPMIMODELVIEW);
    auto& view = static_cast<_VorPMIModelViewImpl&>(*copy->getImpl());
    // Camera and attributes need separate steps: the record's own properties stay empty, and the
    // table is copied by merge.
    view.record = original.record;
    // Set before addPMI, which files the entity under the id it has. The copy keeps the original's
    // id, so within one node the two share it; addPMI of VorUnitHierarchy would renumber instead.
    view.setId(original.id());
    view.merge(original);
    // The manager takes its own reference here, which keeps the returned raw pointer good after
    // the local one lets go.
    ensurePMIDataManager().addPMI(*copy);
    return copy;
}

// Null when the node has no view data or no default is set in it. Otherwise it points at what the
// node holds, not at a copy.
const VorPMIReference* _VorUnitHierarchy::defaultModelView() const {
    return _pmiView && _pmiView->defaultModelView ? &*_pmiView->defaultModelView : nullptr;
}

// Entities

int VorUnitHierarchy::numPMI(TypeID type) {
    Call call(this, className, "numPMI");
    if (call) call.in("type", type);
    _VorPMIDataManager* manager = managerOf(*this);
    return call.result(manager ? manager->numPMI(type) : 0);
}

// Takes in a new entity or moves one over from another node. Refusals come first, so a refused
// entity keeps its id and its place.
int VorUnitHierarchy::addPMI(VorPMIEntity* entity) {
    Call call(this, className, "addPMI");
    if (call) call.in("entity", entity);
    _VorPMIEntityImpl* impl = entity ? entity->getImpl() : nullptr;
    // The order matters: the later tests dereference impl, so null is caught first. A sub-entity
    // shares its holder's node, so one from this node is reported as already existing, and one
    // from elsewhere as part of another.
    const char* why = !impl                       ? " _VorUnitHierarchy::_addPMI: NULL entity.\n"
                      : impl->ownerNode() == this ? "VorPMIEntity already exists on part"
                      : impl->isSubEntity()
                          ? " _VorUnitHierarchy::_addPMI: The entity is a part of another.\n"
                          : nullptr;
    if (why) {
        post(VorInfo::VorERROR, why);
        return call.status(0);
    }
    if (!bringPatterns(*impl, *this)) return call.status(0);
    _VorPMIDataManager& manager = _units.ensurePMIDataManager();
    // An id is kept only if it is not below the node's largest and is still free. With a largest
    // id of 7, an entity with 5 is renumbered even if nobody has 5, while a free 12 stays.
    if (impl->id() < manager.maxPMIId() || manager.isIdTaken(impl->id())) impl->setId(manager.nextPMIId());
    // A manager here belongs to another node, as this node was ruled out above. moveTo takes the
    // associations along, which a plain addPMI would not.
    if (impl->manager())
        impl->manager()->moveTo(manager, *impl);
    else
        manager.addPMI(*entity);
    return call.status(1);
}

// The index counts among entities of that class and those below it; it is not an id. On failure
// the output becomes null, whatever it held before.
int VorUnitHierarchy::getPMI(int index, VorPMIEntity*& entity, TypeID type) {
    Call call(this, className, "getPMI");
    if (call) call.in("index", index), call.out("entity", entity), call.in("type", type);
    _VorPMIDataManager* manager = managerOf(*this);
    const _VorPMIEntityImpl* found = manager ? manager->getPMI(index, type) : nullptr;
    entity = found ? found->getEntity() : nullptr;
    if (!found) post(VorInfo::VorWARN, "VorUnitHierarchy::getPMI( ).\n", "Unable to obtain VorPMIEntity.\n");
    return call.status(found != nullptr);
}

int VorUnitHierarchy::deletePMI(VorPMIEntity* entity) {
    Call call(this, className, "deletePMI");
    if (call) call.in("entity", entity);
    _VorPMIDataManager* manager = managerOf(*this);
    if (!manager) return call.status(cannotDelete());
    if (!entity) return call.status(0);
    // The handle is looked up, not dereferenced, because its entity may be gone by now. Asking it
    // for its implementation here would undo that.
    _VorPMIEntityImpl* own = manager->findHandle(*entity);
    if (!own) return call.status(cannotDelete());
    manager->deletePMI(*own);
    return call.status(1);
}

int VorUnitHierarchy::deletePMI(int index, TypeID type) {
    Call call(this, className, "deletePMI");
    if (call) call.in("index", index), call.in("type", type);
    // Comes before the lookup, so that the entity found is one from the state that will be
    // changed.
    VorLateLoad::beforeChange(this);
    _VorPMIDataManager* manager = managerOf(*this);
    _VorPMIEntityImpl* found = manager ? manager->getPMI(index, type) : nullptr;
    if (!found) return call.status(cannotDelete());
    manager->deletePMI(*found);
    return call.status(1);
}

// Needs the exact class as well as the id, since entities may share an id. getPMI also accepts
// classes below the one given.
int VorUnitHierarchy::findPMI(int id, TypeID classTypeId, VorPMIEntity*& pmi) {
    Call call(this, className, "findPMI");
    if (call) call.in("id", id), call.in("classTypeId", classTypeId), call.out("pmi", pmi);
    const _VorPMIDataManager* manager = managerOf(*this);
    const _VorPMIEntityImpl* found = manager ? manager->findPMI(id, classTypeId) : nullptr;
    pmi = found ? found->getEntity() : nullptr;
    if (!found)
        post(VorInfo::VorWARN, "VorUnitHierarchy::findPMI( ).\n",
             "Unable to locate VorPMIEntity matching input id and type.\n");
    return call.status(found != nullptr);
}

// Associations

int VorUnitHierarchy::AddPMIAssociation(int reason, const VorPMIReference& srcReference,
                                        const VorPMIReference& dstReference) {
    Call call(this, className, "AddPMIAssociation");
    if (call)
        call.in("reason", reason), call.in("srcReference", srcReference),
            call.in("dstReference", dstReference);
    // Both ends are local copies, so resolving them leaves the caller's references as they were.
    End source(srcReference), destination(dstReference);
    // Checked before the manager is asked for, so a refused pair doesn't give the node an empty
    // one. The message comes from mayAssociate.
    if (!mayAssociate(source, destination)) return call.status(0);
    // Goes through pointers because find updates the end it is given; a list of End values would
    // hold copies and lose the result.
    for (End* end : {&source, &destination}) find(*end, *this, Reach::below); // and follows its nodes
    _units.ensurePMIDataManager().addPMIAssociation(source, destination, reason);
    return call.status(1);
}

int VorUnitHierarchy::numPMIAssociation() {
    Call call(this, className, "numPMIAssociation");
    const _VorPMIDataManager* manager = managerOf(*this);
    return call.result(manager ? manager->numPMIAssociation() : 0);
}

int VorUnitHierarchy::GetPMIAssociation(int index, int& reason, VorPMIReference& srcReference,
                                        VorPMIReference& dstReference, VorReferenceMap* referenceMap) {
    Call call(this, className, "GetPMIAssociation");
    if (call) {
        call.in("index", index);
        call.out("reason", reason);
        call.out("srcReference", srcReference);
        call.out("dstReference", dstReference);
        call.in("referenceMap", referenceMap);
    }
    const _VorPMIDataManager* manager = managerOf(*this);
    // A node without PMI fails silently, a bad index with a message. Either way the outputs keep
    // their old values, unlike those of getPMI.
    if (!manager || !isInRange(index, manager->associations().size())) return call.status(0);
    const VorPMIAttrAssociation& record = *manager->associations()[std::size_t(index)];
    record.source.copyTo(srcReference, this);
    record.destination.copyTo(dstReference, this);
    reason = record.reason;
    return call.status(1);
}

int VorUnitHierarchy::DeletePMIAssociation(int index, int number) {
    Call call(this, className, "DeletePMIAssociation");
    if (call) call.in("index", index), call.in("number", number);
    VorLateLoad::beforeChange(this);
    _VorPMIDataManager* manager = managerOf(*this);
    if (!manager) return call.status(0);
    // Only the start is checked here. A negative number takes the rest: with five associations,
    // index 2 and number -1 remove those at 2, 3 and 4.
    if (index < 0 || index >= manager->numPMIAssociation()) {
        post(VorInfo::VorWARN, "VorUnitHierarchy::DeletePMIAssociation( )",
             "Supplied index is out of bounds\n");
        return call.status(0);
    }
    manager->removePMIAssociations(index, number);
    return call.status(1);
}

// Lists and texts

int VorUnitHierarchy::numPMIModelViewLists() {
    Call call(this, className, "numPMIModelViewLists");
    const _VorPMIDataManager* manager = managerOf(*this);
    return call.result(manager ? int(manager->modelViewLists().size()) : 0);
}

int VorUnitHierarchy::GetPMIModelViewList(int index, VorPMIModelViewList*& pMVList) {
    Call call(this, className, "GetPMIModelViewList");
    if (call) call.in("index", index), call.out("pMVList", pMVList);
    // Cleared first, because the status at the end is read from this pointer.
    pMVList = nullptr;
    const _VorPMIDataManager* manager = managerOf(*this);
    if (manager && index >= 0 && std::size_t(index) < manager->modelViewLists().size())
        pMVList = manager->modelViewLists()[std::size_t(index)];
    else if (manager)
        post(VorInfo::VorERROR, "VorPMIDataManager::GetPMIModelViewList()\n",
             "Specified index out of bounds.\n");
    return call.status(pMVList != nullptr);
}

int VorUnitHierarchy::AddPMITextData(const VorString& key, const VorString& value) {
    Call call(this, className, "AddPMITextData");
    if (call) call.in("key", key), call.in("value", value);
    // Appended without a look at existing keys, so adding the same key twice gives two pairs, each
    // with its own index.
    _units.ensurePMIDataManager().textData.push_back({key, value});
    return call.status(1);
}

int VorUnitHierarchy::numPMITextData() {
    Call call(this, className, "numPMITextData");
    const _VorPMIDataManager* manager = managerOf(*this);
    return call.result(manager ? int(manager->textData.size()) : 0);
}

int VorUnitHierarchy::GetPMITextData(int index, VorString& key, VorString& value) {
    Call call(this, className, "GetPMITextData");
    if (call) call.in("index", index), call.out("key", key), call.out("value", value);
    // Cleared before the checks, so a failed call leaves two empty strings and not those of an
    // earlier call.
    key.clear();
    value.clear();
    const _VorPMIDataManager* manager = managerOf(*this);
    if (!manager || !isInRange(index, manager->textData.size())) return call.status(0);
    key = manager->textData[std::size_t(index)].key;
    value = manager->textData[std::size_t(index)].value;
    return call.status(1);
}
