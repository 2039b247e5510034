#pragma once

#include <quill/attributes/VorLayer.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/containers/GapList.h>
#include <quill/core/entities/Observers.h>

#include <unordered_set>

class VorLayerFilter;

/// Observes its members, and so the layers of an entity are found among the entity's observers.
class _VorLayer : public VorLayer, public _VorObservingEntity {
  public:
    explicit _VorLayer(int id) : _VorObservingEntity(layer), _id(id) {}
    ~_VorLayer() override;

    int id() const { return _id; }
    int size() const { return int(_members.size()); }
    const quill::GapList<VorEntity*>& members() const { return _members; }
    void append(VorEntity* entity, _VorSubjectEntity& subject); ///< one that isn't there
    void drop(VorEntity* entity);
    /// A file has put the node on the layer at its first place alone.
    bool isOfPlace(const VorEntity* node) const { return _ofPlace.contains(node); }
    void setOfPlace(const VorEntity* node) { _ofPlace.insert(node); }
    void setOfNode(const VorEntity* node) { _ofPlace.erase(node); }
    /// A file has it there too, or alone.
    bool isAtPlace(const VorEntity* node) const { return _atPlace.contains(node) || isOfPlace(node); }
    void setAtPlace(const VorEntity* node) { _atPlace.insert(node); }
    void forgetPlace(const VorEntity* node) { _ofPlace.erase(node), _atPlace.erase(node); }
    quill::FindableList<VorLayerFilter*> filters; ///< that choose it; they see to it themselves
    quill::FindableList<VorEntity*> views;        ///< model views that show it, as the manager knows

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

  private:
    friend class VorLayer;

    const int _id;
    quill::GapList<VorEntity*> _members;
    std::unordered_set<const VorEntity*> _ofPlace, _atPlace;
};

namespace quill {
inline _VorLayer& impl(VorLayer& layer) { return static_cast<_VorLayer&>(layer); }
inline const _VorLayer& impl(const VorLayer& layer) { return static_cast<const _VorLayer&>(layer); }
} // namespace quill
