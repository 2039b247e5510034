#pragma once

#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/FindableList.h>
#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/motion/VorMotion.h>
#include <quill/motion/VorMotionManager.h>

#include <cstddef>
#include <map>
#include <memory>
#include <span>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

// What the manager, its groups and their motions hold.

class _VorMotionGroup;

namespace quill {

/// What a motion has for leading to an occurrence. Of several that do, the surest counts.
enum class Claim { itsOwn, inherited, moved };
Claim claimOf(const _VorReference& path, bool isInherited);
bool knowsItsNodes(const _VorReference& path);

} // namespace quill

class _VorMotion final : public VorMotion, private _VorReferenceLink::Keeper {
  public:
    _VorMotion(_VorMotionGroup& group, const _VorReference& occurrencePath);

    std::span<const VorEntityPtr<VorTransform>> framesInUse() const { return {frames.data(), inUse}; }

    const VorReference& pathNow() const;

    VorReference path; ///< to the node that it was given for
    std::vector<VorEntityPtr<VorTransform>> frames;
    std::size_t inUse = 0;
    bool isFromFile = false;  ///< the host didn't choose its path, and any that leads there means it
    bool isInherited = false; ///< from a node that was replaced, until a host speaks of the new one

  private:
    friend class _VorMotionGroup;

    // The nodes of a path from the last one up, null where they aren't known, and the names of those. Once
    // one of them has left its place, only the last one; when they are back, all up to the context.
    struct Way {
        Way() = default;
        explicit Way(const _VorReference& path);
        explicit Way(const quill::NodeWay& way) : nodes(way.rbegin(), way.rend()) {}
        static Way ofMoved(const quill::NodeWay& known);
        bool isKnown() const { return names.empty(); }
        bool operator<(const Way& o) const {
            return std::tie(nodes, names, isMoved) < std::tie(o.nodes, o.names, o.isMoved);
        }

        std::vector<const VorHierarchy*> nodes;
        JtString names;
        bool isMoved = false;
    };
    struct Leading {
        _VorMotion* motion = nullptr;
        VorReference* path = nullptr; ///< by which it was found
        bool isInherited() const { return motion->isInherited; }
        using Rank = std::pair<quill::Claim, long>; // with the number of the motion: the first counts
        Rank rank() const { return {quill::claimOf(*path->impl(), isInherited()), motion->allocIndex()}; }
        bool precedes(const Leading& other) const { return !other.motion || rank() < other.rank(); }
    };
    using Index = std::multimap<std::pair<Way, long>, Leading>;

    Way wayOf(const VorReference& path) const;
    Index::iterator enter(VorReference& path);
    void leaveIndex();
    void follow();
    bool forgetInherited(); ///< false when there is nothing of the kind
    void nodeChanged() override;
    void nodeLeft() override;
    void contentRead(const VorHierarchy& node) override;

    _VorMotionGroup& _group;
    Index::iterator _entry;
    long _lastNode = _VorReferenceLink::noNode;
    bool _isMisplaced = false; // in the index
    bool _isMoved = false;     // away from where the path names its nodes, at least for a time
};

class _VorMotionGroup final : public VorMotionGroup, private _VorObservingEntity {
  public:
    _VorMotionGroup(VorUnitHierarchy* context, MatrixType matrixType);
    ~_VorMotionGroup() override;

    _VorMotion* add(const VorReference& path); ///< null, with a message, when it is refused
    /// The same where nothing but the nodes that it knows may be meant
    _VorMotion* add(const _VorReference& path);
    bool remove(const VorMotion* motion);
    _VorMotion* find(const VorReference& path) const;
    _VorMotion* findMotionForNode(const VorHierarchy* node) const; ///< one whose path ends there
    /// The same for a host that gives it frames. Those of a node that was replaced go.
    _VorMotion* findToAddFrames(const VorHierarchy& node) const;

    VorUnitHierarchy* const context; ///< only the legacy group may have none
    MatrixType matrixType;
    quill::FindableList<std::unique_ptr<_VorMotion>, quill::ByEntity> motions;

  private:
    friend class _VorMotion;

    _VorReference located(const VorReference& path) const;
    _VorReference beginningHere(_VorReference path) const; ///< if its first node is the context, or a child
    using Leading = _VorMotion::Leading;
    template <class In, class Meant>
    Leading choose(_VorMotion::Index::const_iterator at, In&& isIn, Meant&& isMeant) const;
    template <class Meant> Leading choose(const _VorMotion::Way& way, Meant&& isMeant) const;
    Leading find(const _VorReference& located) const;
    Leading findByOccurrence(const _VorReference& located) const;
    std::vector<_VorMotion::Way> waysOfMoved(const _VorReference& path) const;
    Leading findMoved(const _VorReference& located, const quill::NodeWay& way) const;
    bool isMovedKnown() const;
    void forgetMoved(const Leading& leading) const;
    Leading findEndingAt(const VorHierarchy* node) const;
    void follow(_VorReference& path) const; ///< to nodes that it doesn't know
    void followFromContext();               ///< those that know none yet
    void updateIndex() const;
    void notify(VorEntity* subject, int event) override;

    mutable _VorMotion::Index _byWay;
    mutable std::vector<_VorMotion*> _misplaced; // some node of their path has changed
    // A node that has left its place may have thousands of motions, all of which lead to where it is now. By
    // that and by the nodes that they name, the surest first; as long as no node moves.
    using Moved = std::map<_VorMotion::Way, std::map<Leading::Rank, Leading>>;
    mutable std::unordered_map<const VorHierarchy*, Moved> _moved;
    mutable std::size_t _movedAsOf = 0;
};

class _VorMotionManager final : public VorMotionManager {
  public:
    static _VorMotionManager* instance(); ///< null while the library doesn't run

    /// A legacy group takes the place of the one before it.
    _VorMotionGroup& createGroup(VorUnitHierarchy* context, VorMotionGroup::MatrixType type, bool legacy);
    /// What a host's pointer leads to; null for that of one that is gone, which is never followed.
    _VorMotionGroup* known(const VorMotionGroup* group) const;

    quill::FindableList<std::unique_ptr<_VorMotionGroup>, quill::ByEntity> groups;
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
