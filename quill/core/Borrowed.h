#pragma once

#include <quill/core/Faults.h>
#include <quill/core/VorRefCounted.h>

#include <initializer_list>

namespace quill {

/// Keeps an argument of the host's, or the object itself, alive for a call. Unlike a VorEntityPtr it spares
/// an object that nobody held when it came: that one still belongs to the host, also when faults of the call
/// name it.
class Borrowed {
  public:
    explicit Borrowed(const VorRefCounted* entity, VorEntityList* faults = nullptr)
        : _entity(entity), _faults(faults), _wasHeld(entity && entity->refCount() > 0) {
        if (_entity) _entity->ref();
    }
    Borrowed(const Borrowed&) = delete;
    Borrowed& operator=(const Borrowed&) = delete;
    ~Borrowed() {
        if (_wasHeld) {
            _entity->unref();
        } else if (_entity) {
            leaveToHost(_entity, _faults);
            _entity->unrefNoDelete();
        }
    }

  private:
    const VorRefCounted* const _entity;
    VorEntityList* const _faults;
    const bool _wasHeld;
};

/// Empties the list that the host gives for faults. It may be all that has held what the call needs, which is
/// the host's from then on.
inline void startFaults(VorEntityList*& faults, std::initializer_list<const VorRefCounted*> needed) {
    for (const VorRefCounted* entity : needed)
        if (entity) entity->ref();
    startFaults(faults);
    for (const VorRefCounted* entity : needed)
        if (entity) entity->unrefNoDelete();
}

} // namespace quill
