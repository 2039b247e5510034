#pragma once

#include <quill/core/VorRefCounted.h>

namespace quill {

/// Keeps an argument of the host's alive for a call. Unlike a VorEntityPtr it spares an object that nobody
/// held when it came: that one still belongs to the host.
class Borrowed {
  public:
    explicit Borrowed(const VorRefCounted* entity)
        : _entity(entity), _wasHeld(entity && entity->refCount() > 0) {
        if (_entity) _entity->ref();
    }
    Borrowed(const Borrowed&) = delete;
    Borrowed& operator=(const Borrowed&) = delete;
    ~Borrowed() {
        if (_wasHeld)
            _entity->unref();
        else if (_entity)
            _entity->unrefNoDelete();
    }

  private:
    const VorRefCounted* const _entity;
    const bool _wasHeld;
};

} // namespace quill
