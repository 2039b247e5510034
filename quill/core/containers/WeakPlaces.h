#pragma once

class VorEntity;

namespace quill {

class Entities;

/// Places that name an entity without keeping it alive, as the lists do that hold objects of managers. When
/// the entity ends, they become null.
namespace weakPlaces {
void add(const VorEntity* entity, const Entities& list, int index);
void remove(const VorEntity* entity, const Entities& list); ///< one of its places there
void end(const VorEntity* entity);
} // namespace weakPlaces

/// One such place, whether the entity is counted or not.
class WeakEntity {
  public:
    explicit WeakEntity(VorEntity* entity);
    WeakEntity(const WeakEntity&) = delete;
    ~WeakEntity();
    VorEntity* get() const { return _entity; }

  private:
    VorEntity* _entity;
};

} // namespace quill
