/*
 * Ties each PMI handle to its implementation, which the handle owns and deletes, and passes
 * changes on to sub-entities. These share the id and manager of their holder but are not entered
 * in the manager themselves.
 */
#include <quill/pmi/store/_VorPMIEntityImpl.h>

#include <quill/pmi/store/_VorPMIDataManager.h>

#include <utility>

// A handle and its implementation

VorPMIEntity::~VorPMIEntity() {
    // Observers are told while the implementation still exists.
    if (_impl) _impl->notifyObservers(this, _VorObservingEntity::destroyed);
    delete std::exchange(_impl, nullptr);
}

void VorPMIEntity::setImpl(_VorPMIEntityImpl* impl) {
    if (!impl || impl->getEntity()) return; // two handles would each delete it
    delete std::exchange(_impl, impl);
    impl->setEntity(*this);
}

_VorSubjectEntity* quill::subjectOfPMI(VorEntity* entity) {
    const auto* handle = dynamic_cast<VorPMIEntity*>(entity);
    return handle ? handle->getImpl() : nullptr;
}

VorUnitHierarchy* quill::pmi::pmiOwnerNode(const VorPMIEntity* entity) {
    return entity && entity->getImpl() ? entity->getImpl()->ownerNode() : nullptr;
}

bool quill::pmi::sameOwnerNode(const VorPMIEntity* a, const VorPMIEntity* b) {
    // Two entities that are both without a node count as having the same one.
    return a && b && a->getImpl() && b->getImpl() && pmiOwnerNode(a) == pmiOwnerNode(b);
}

_VorPMIEntityImpl::~_VorPMIEntityImpl() {
    // Reaches sub-entities too, so dropSubEntity finds no records left and needs no manager.
    clearReferences();
    while (!_subEntities.empty()) dropSubEntity(_subEntities.size() - 1);
}

void _VorPMIEntityImpl::setEntity(VorPMIEntity& handle) {
    _entity = &handle;
    _type = handle.typeID();
}

VorUnitHierarchy* _VorPMIEntityImpl::ownerNode() const { return _manager ? &_manager->owner() : nullptr; }

int _VorPMIEntityImpl::setId(int id) {
    if (id == _id) return 1;
    const int before = std::exchange(_id, id);
    // The new id is already in place here, since the records of sub-entities take the holder's id.
    for (const auto& sub : _subEntities) sub->getImpl()->setId(id);
    // A model view stands at the destination of its records, other entities at the source.
    for (Association* record : ownRecords())
        (_kind == modelView ? record->destination : record->source).setId(holder().id());
    if (_manager && !_holder) _manager->followId(*this, before);
    return 1;
}

void _VorPMIEntityImpl::setManager(_VorPMIDataManager* manager) {
    _manager = manager;
    for (const auto& sub : _subEntities) sub->getImpl()->setManager(manager);
}

void _VorPMIEntityImpl::adoptSubEntity(VorPMIEntity& sub) {
    _subEntities.emplace_back(&sub);
    sub.getImpl()->_holder = this;
    sub.getImpl()->setManager(_manager);
}

// The host may still hold it.
void _VorPMIEntityImpl::dropSubEntity(std::size_t index) {
    _VorPMIEntityImpl& sub = *_subEntities[index]->getImpl();
    // Deleting records goes through the manager, so it comes before the manager is taken away.
    sub.deleteReferences();
    sub.setManager(nullptr);
    sub._holder = nullptr;
    // May release the last reference to the sub-entity, so nothing may use `sub` afterwards.
    _subEntities.erase(_subEntities.begin() + std::ptrdiff_t(index));
}
