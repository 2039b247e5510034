#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/xt/VorXTEntity.h>
#include <quill/xt/session/XTSession.h>

#include <vector>

/// What every XT object has: the store entity that it stands for. That entity outlives it.
class _VorXTEntity {
  public:
    static _VorXTEntity& of(const VorXTEntity& entity) { return *entity.part(); }
    static VorXTEntity* findByTag(int storeTag);

    int tag() const { return _tag; }
    void setTag(VorXTEntity* self, int storeTag);       ///< from now on findByTag answers this object
    int getKernelTag(int& kernelTag, int& error) const; ///< 0 while its body is not prepared
    bool isInStore() const; ///< not after it was deleted, through whichever parent, or the session ended

    int name = -1;
    bool printed = false;

  protected:
    _VorXTEntity();
    _VorXTEntity(const _VorXTEntity&) = delete;
    ~_VorXTEntity();

  private:
    void unregister();

    int _tag = 0;
};

namespace quill {

/// A public class with its state.
template <class Public, class State = _VorXTEntity> class XTObject : public Public, public State {
    _VorXTEntity* part() const override { return const_cast<XTObject*>(this); }
};

inline int tagOf(const VorXTEntity* entity) { return entity ? _VorXTEntity::of(*entity).tag() : 0; }
inline int kernelTagOf(const VorXTEntity* entity) { return storeTagToKernelTag(tagOf(entity)); }

/// The entities that one walk has passed. However the walk ends, their marks end with it.
class XTVisits {
  public:
    XTVisits() = default;
    XTVisits(const XTVisits&) = delete;
    ~XTVisits() {
        for (_VorXTEntity* entity : _passed) entity->printed = false;
    }

    /// Whether this is the first visit.
    bool first(const VorXTEntity& entity) {
        _VorXTEntity& part = _VorXTEntity::of(entity);
        if (part.printed) return false;
        _passed.push_back(&part);
        return part.printed = true;
    }

  private:
    std::vector<_VorXTEntity*> _passed;
};

/// Which run of the session this is: what belongs to an earlier one is gone.
unsigned xtSessionNumber();

} // namespace quill
