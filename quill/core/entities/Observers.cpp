/*
 * Keeps the observers of an entity and tells them of its events, plain observers from the newest
 * to the oldest and then structure observers from the oldest to the newest.
 */
#include <quill/core/entities/Observers.h>

#include <quill/core/containers/_VorEntityList.h>

#include <algorithm>

void _VorSubjectEntity::attach(_VorObservingEntity* observer) { _observers.push_back(observer); }

void _VorSubjectEntity::detach(_VorObservingEntity* observer) {
    // An observer attached twice is told twice, and each detach takes out its latest place; an
    // unknown one is ignored.
    if (const int latest = _observers.findLast(observer); latest >= 0) _observers.take(std::size_t(latest));
}

void _VorSubjectEntity::notifyObservers(VorEntity* subject, int event) {
    // An observer may take itself and others out, several times over.
    for (const bool structure : {false, true})
        for (std::size_t next = _observers.size(); next > 0; next = std::min(next - 1, _observers.size())) {
            // next counts the observers still to visit. If the first of three structure observers
            // takes itself out, next and the size are both 2, so index 0 comes again and no one is
            // skipped.
            _VorObservingEntity* const observer = _observers[structure ? _observers.size() - next : next - 1];
            if ((observer->kind() == _VorObservingEntity::structure) == structure)
                observer->notify(subject, event);
        }
}

VorEntityPtr<VorEntityList> _VorSubjectEntity::collectObserverEntities(VorEntity::TypeID type) const {
    VorEntityPtr<VorEntityList> found;
    const auto collect = [&](_VorObservingEntity* observer, bool structure) {
        if ((observer->kind() == _VorObservingEntity::structure) != structure) return;
        VorEntity* entity = observer->entity();
        if (!entity || entity->typeID() != type) return;
        if (!found) found = new _VorEntityList;
        found->append(entity);
    };
    // Collects in the reverse of the order of notification; the result stays null when no entity
    // has the type.
    for (std::size_t i = _observers.size(); i > 0; --i) collect(_observers[i - 1], true);
    for (_VorObservingEntity* observer : _observers) collect(observer, false);
    return found;
}

_VorSubjectEntity* _VorSubjectEntity::fromEntity(VorEntity* entity) {
    auto* subject = dynamic_cast<_VorSubjectEntity*>(entity);
    // An entity that isn't a subject itself may have one through its PMI.
    return subject ? subject : quill::subjectOfPMI(entity);
}
