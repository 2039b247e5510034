#pragma once

#include <quill/attributes/VorLayer.h>
#include <quill/core/entities/Observers.h>

#include <unordered_map>
#include <vector>

/// Observes its members, and so the layers of an entity are found among the entity's observers. A member that
/// leaves by itself leaves a gap, which closes when somebody asks for positions: so a model of any size goes
/// away in one pass.
class _VorLayer : public VorLayer, public _VorObservingEntity {
  public:
    explicit _VorLayer(int id) : _VorObservingEntity(layer), _id(id) {}
    ~_VorLayer() override;

    int id() const { return _id; }
    int size() const { return int(_positions.size()); }
    const std::vector<VorEntity*>& members() const;
    int positionOf(const VorEntity* entity) const; ///< -1 when it is no member
    bool holds(const VorEntity* entity) const { return _positions.contains(entity); }

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayer;
    void drop(VorEntity* entity);

    const int _id;
    mutable std::vector<VorEntity*> _members; // null in a gap
    mutable std::unordered_map<const VorEntity*, int> _positions;
};

namespace quill {
inline _VorLayer& impl(VorLayer& layer) { return static_cast<_VorLayer&>(layer); }
inline const _VorLayer& impl(const VorLayer& layer) { return static_cast<const _VorLayer&>(layer); }
} // namespace quill
