#pragma once

#include <quill/attributes/VorLayer.h>
#include <quill/core/Observers.h>

#include <vector>

/// Observes its members, and so the layers of an entity are found among the entity's observers.
class _VorLayer : public VorLayer, public _VorObservingEntity {
  public:
    explicit _VorLayer(int id) : _VorObservingEntity(layer), _id(id < 0 ? -1 : id) {}
    ~_VorLayer() override;

    int id() const { return _id; }
    const std::vector<VorEntity*>& members() const { return _members; }

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayer;
    int _id;
    std::vector<VorEntity*> _members;
};

namespace quill {
inline _VorLayer& impl(VorLayer& layer) { return static_cast<_VorLayer&>(layer); }
inline const _VorLayer& impl(const VorLayer& layer) { return static_cast<const _VorLayer&>(layer); }
} // namespace quill
