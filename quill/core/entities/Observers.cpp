#include <quill/core/entities/Observers.h>

#include <quill/core/containers/_VorEntityList.h>

#include <algorithm>

// The list holds the observers of kind `structure` first, the newest at the front, then all others in the
// order in which they came. It is told from the back.

void _VorSubjectEntity::attach(_VorObservingEntity* observer) {
    const bool first = observer->kind() == _VorObservingEntity::structure;
    _observers.insert(first ? _observers.begin() : _observers.end(), observer);
}

void _VorSubjectEntity::detach(_VorObservingEntity* observer) {
    if (!observer) return;
    if (observer->kind() == _VorObservingEntity::structure) {
        const auto found = std::find(_observers.begin(), _observers.end(), observer);
        if (found != _observers.end()) _observers.erase(found);
    } else {
        const auto found = std::find(_observers.rbegin(), _observers.rend(), observer);
        if (found != _observers.rend()) _observers.erase(std::next(found).base());
    }
}

void _VorSubjectEntity::notifyObservers(VorEntity* subject, int event) {
    // An observer may take itself and others out, several times over.
    for (std::size_t next = _observers.size(); next > 0; next = std::min(next - 1, _observers.size()))
        _observers[next - 1]->notify(subject, event);
}

VorEntityPtr<VorEntityList> _VorSubjectEntity::collectObserverEntities(VorEntity::TypeID type) const {
    VorEntityPtr<VorEntityList> found;
    for (_VorObservingEntity* observer : _observers) {
        VorEntity* entity = observer->entity();
        if (!entity || entity->typeID() != type) continue;
        if (!found) found = new _VorEntityList;
        found->append(entity);
    }
    return found;
}

_VorSubjectEntity* _VorSubjectEntity::fromEntity(VorEntity* entity) {
    auto* subject = dynamic_cast<_VorSubjectEntity*>(entity);
    return subject ? subject : quill::subjectOfPMI(entity);
}
