#pragma once

#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/motion/VorMotion.h>
#include <quill/motion/VorMotionManager.h>

#include <cstddef>
#include <filesystem>
#include <map>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

// What the manager, its groups and their motions hold.

class _VorMotionGroup;

class _VorMotion final : public VorMotion, private _VorReferenceLink::Keeper {
  public:
    _VorMotion(_VorMotionGroup& group, const _VorReference& occurrencePath);

    std::span<const VorEntityPtr<VorTransform>> framesInUse() const { return {frames.data(), inUse}; }

    /// Whether the motion came to its node from the edition before.
    bool isInherited() const;
    const VorReference& pathNow() const; ///< with nodes that have come since

    VorReference path; ///< to the occurrence: its links follow their nodes
    std::vector<VorEntityPtr<VorTransform>> frames;
    std::size_t inUse = 0;

  private:
    friend class _VorMotionGroup;
    void nodeChanged() override;

    _VorMotionGroup& _group;
    long _givenFor; // the number of that node. Its next edition has another one.
};

class _VorMotionGroup final : public VorMotionGroup, private _VorObservingEntity {
  public:
    _VorMotionGroup(VorUnitHierarchy* context, MatrixType matrixType);
    ~_VorMotionGroup() override;

    _VorReference located(const VorReference& path) const; ///< with the nodes that a text means

    /// Null, with a message, when it is refused. The motion that came with a node from the edition before
    /// makes way.
    _VorMotion* add(const _VorReference& path);
    bool remove(const VorMotion* motion);
    _VorMotion* find(const _VorReference& path) const;
    _VorMotion* findMotionForNode(const VorHierarchy* node) const; ///< one whose path ends there
    /// The nodes from the context to where the path leads now; empty when that is elsewhere, or nowhere.
    quill::NodeWay wayTo(const _VorReference& path) const;
    /// Looks again for the nodes of paths that lead nowhere yet.
    void update() const;
    void dropLost(); ///< the motions whose nodes are gone, which no context can find again

    VorUnitHierarchy* const context; ///< only the legacy group may have none
    MatrixType matrixType;
    quill::FindableList<std::unique_ptr<_VorMotion>, quill::ByEntity> motions;

  private:
    friend class _VorMotion;
    void notify(VorEntity* subject, int event) override;

    mutable std::unordered_map<const VorHierarchy*, std::vector<_VorMotion*>> _byNode; // their last ones
    mutable bool _isOutdated = false, _hasOpen = false;
    mutable std::size_t _asOf = 0; // with open paths: the changes of the structure that it knows
};

class _VorMotionManager final : public VorMotionManager {
  public:
    static _VorMotionManager* instance(); ///< null while the library doesn't run

    /// A legacy group takes the place of the one before it.
    _VorMotionGroup& createGroup(VorUnitHierarchy* context, VorMotionGroup::MatrixType type, bool legacy);
    /// What a host's pointer leads to; null for that of one that is gone, which is never followed.
    _VorMotionGroup* known(const VorMotionGroup* group) const;

    quill::FindableList<std::unique_ptr<_VorMotionGroup>, quill::ByEntity> groups;
    std::unique_ptr<_VorMotionGroup> legacyGroup;       ///< the frames that nodes were given directly
    std::map<std::filesystem::path, JtString> exported; ///< files, with the names that hosts gave them
};

namespace quill {

inline _VorMotion& impl(VorMotion& motion) { return static_cast<_VorMotion&>(motion); }
inline const _VorMotion& impl(const VorMotion& motion) { return static_cast<const _VorMotion&>(motion); }
inline _VorMotionGroup& impl(VorMotionGroup& group) { return static_cast<_VorMotionGroup&>(group); }
inline const _VorMotionGroup& impl(const VorMotionGroup& group) {
    return static_cast<const _VorMotionGroup&>(group);
}

VorHierarchy* lastNodeOf(const _VorReference& path); ///< null without one

} // namespace quill
