#pragma once

#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/motion/VorMotion.h>
#include <quill/motion/VorMotionManager.h>

#include <cstddef>
#include <map>
#include <memory>
#include <span>
#include <vector>

// What the manager, its groups and their motions hold.

class _VorMotion final : public VorMotion {
  public:
    explicit _VorMotion(const VorReference& occurrencePath) { path = occurrencePath; }

    std::span<const VorEntityPtr<VorTransform>> framesInUse() const { return {frames.data(), inUse}; }

    VorReference path;
    std::vector<VorEntityPtr<VorTransform>> frames;
    std::size_t inUse = 0;
};

class _VorMotionGroup final : public VorMotionGroup, private _VorObservingEntity {
  public:
    _VorMotionGroup(VorUnitHierarchy* context, MatrixType matrixType);
    ~_VorMotionGroup() override;

    _VorMotion* add(const VorReference& path);
    bool remove(const VorMotion* motion);
    _VorMotion* find(const VorReference& path) const;
    _VorMotion* findMotionForNode(const VorHierarchy* node) const; ///< one whose path ends there

    VorUnitHierarchy* const context; ///< only the legacy group may have none
    MatrixType matrixType;
    std::vector<std::unique_ptr<_VorMotion>> motions;

  private:
    using Way = std::vector<const VorHierarchy*>; // the nodes of a path from the last one up

    static Way wayOf(const VorReference& path); // empty when one of them isn't known
    void index(_VorMotion& motion) const;
    void updateIndex() const;
    void notify(VorEntity* subject, int event) override;

    mutable std::multimap<Way, _VorMotion*> _byWay;
    mutable std::vector<_VorMotion*> _wayless;
    mutable std::size_t _numLosses = 0; // when these were right
};

class _VorMotionManager final : public VorMotionManager {
  public:
    static _VorMotionManager* instance(); ///< null while the library doesn't run

    /// A legacy group takes the place of the one before it.
    _VorMotionGroup& createGroup(VorUnitHierarchy* context, VorMotionGroup::MatrixType type, bool legacy);

    std::vector<std::unique_ptr<_VorMotionGroup>> groups;
    std::unique_ptr<_VorMotionGroup> legacyGroup; ///< the frames that nodes were given directly
};

namespace quill {

inline _VorMotion& impl(VorMotion& motion) { return static_cast<_VorMotion&>(motion); }
inline const _VorMotion& impl(const VorMotion& motion) { return static_cast<const _VorMotion&>(motion); }
inline _VorMotionGroup& impl(VorMotionGroup& group) { return static_cast<_VorMotionGroup&>(group); }
inline const _VorMotionGroup& impl(const VorMotionGroup& group) {
    return static_cast<const _VorMotionGroup&>(group);
}

VorHierarchy* lastNodeOf(const VorReference& path); ///< null without one

} // namespace quill
