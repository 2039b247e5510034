#pragma once

#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/FindableList.h>

// Lets an object learn that another one is being destroyed, so that it can drop its pointer to it. Neither
// side keeps the other alive.

class _VorObservingEntity {
  public:
    enum Kind { structure = 0, link = 1, layer = 2 }; ///< structure is told last
    enum Event { destroyed = 1 };

    virtual void notify(VorEntity* subject, int event) = 0;
    virtual VorEntity* entity() { return nullptr; } ///< the entity that this observer belongs to

    Kind kind() const { return _kind; }

  protected:
    explicit _VorObservingEntity(Kind kind) : _kind(kind) {}
    _VorObservingEntity(const _VorObservingEntity&) = delete;
    virtual ~_VorObservingEntity() = default;

  private:
    const Kind _kind;
};

class _VorSubjectEntity {
  public:
    void attach(_VorObservingEntity* observer);
    void detach(_VorObservingEntity* observer);          ///< the latest of several attachments
    void notifyObservers(VorEntity* subject, int event); ///< the newest first, but of `structure` the oldest
    /// The entities of one exact class that observe this one, the oldest first, but of `structure` the
    /// newest; null when there is none.
    VorEntityPtr<VorEntityList> collectObserverEntities(VorEntity::TypeID type) const;

    /// The subject part of an entity, or null when it has none.
    static _VorSubjectEntity* fromEntity(VorEntity* entity);

  private:
    quill::FindableList<_VorObservingEntity*> _observers; // in the order in which they came
};

namespace quill {
/// A PMI entity is observed through its implementation. Null for all others.
_VorSubjectEntity* subjectOfPMI(VorEntity* entity);
} // namespace quill
