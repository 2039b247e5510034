#pragma once

#include <quill/core/VorEntity.h>

class VorEntityList;
class VorMotion;
class VorReference;
class VorUnitHierarchy;

/// The motions that play together below one node, its context: what one motion file holds. A group belongs to
/// the manager and owns its motions. It doesn't keep its context alive, and goes when that goes.
class QUILL_API VorMotionGroup : public VorEntity {
    VOR_CLASS(VorMotionGroup, VorMOTIONGROUP)

    /// Whether a frame is the whole placement of its occurrence or a change of it.
    VOR_ENUM(MatrixType, MTNEXP_ABSOLUTE, MTNEXP_DELTA)

    VorUnitHierarchy* getContext() const;
    MatrixType getMatrixType() const;

    /// A motion without frames, on a copy of the path. Null for an empty path and for one that has a motion.
    VorMotion* addMotion(const VorReference& occurrencePath);
    int destroy(VorMotion* motion);

    int numMotions() const;
    int getMotion(int index, VorMotion*& motion) const;
    int getMotion(const VorReference& occurrencePath, VorMotion*& motion) const;
    int getMotions(VorEntityList*& motions) const; ///< a new list; null when there are none
};
