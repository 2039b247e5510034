#pragma once

#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/LiveSlots.h>
#include <quill/core/entities/Observers.h>
#include <quill/tarn/base/memory/Few.h>

#include <unordered_map>
#include <vector>

class VorLayerFilter;

/// Observes its members, and so the layers of an entity are found among the entity's observers. A member that
/// leaves makes a gap. Gaps close when they are more than the members: so a model of any size goes away in
/// little time, and so does a layer that is emptied member by member.
class _VorLayer : public VorLayer, public _VorObservingEntity {
  public:
    explicit _VorLayer(int id) : _VorObservingEntity(layer), _id(id) {}
    ~_VorLayer() override;

    int id() const { return _id; }
    int size() const { return int(_slots.size()); }
    std::vector<VorEntity*> members(int from = 0, int count = -1) const; ///< -1 for all that follow
    int positionOf(const VorEntity* entity) const;                       ///< -1 when it is no member
    bool holds(const VorEntity* entity) const { return _slots.contains(entity); }
    Jt::Few<VorLayerFilter*> filters; ///< that choose it; they see to it themselves
    Jt::Few<VorEntity*> views;        ///< model views that show it, as the manager knows

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayer;
    void put(VorEntity* entity);
    void drop(VorEntity* entity);

    const int _id;
    std::vector<VorEntity*> _members; // null in a gap
    quill::LiveSlots _live;
    std::unordered_map<const VorEntity*, std::size_t> _slots;
};

namespace quill {
inline _VorLayer& impl(VorLayer& layer) { return static_cast<_VorLayer&>(layer); }
inline const _VorLayer& impl(const VorLayer& layer) { return static_cast<const _VorLayer&>(layer); }
} // namespace quill
