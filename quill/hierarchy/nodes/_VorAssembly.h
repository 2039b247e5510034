#pragma once

#include <quill/core/containers/Entities.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <memory>

namespace quill {
class ChildIndex;
} // namespace quill

class _VorAssembly : public VorAssembly, public _VorHierarchy, public _VorUnitHierarchy {
  public:
    _VorAssembly();
    ~_VorAssembly() override;

    static _VorAssembly* cast(const VorHierarchy* node) {
        _VorHierarchy* block = _VorHierarchy::cast(node);
        return block && block->type() == VorASSEMBLY ? static_cast<_VorAssembly*>(block) : nullptr;
    }

    const quill::Entities& children() const { return _children; }
    /// As addChild does, but reads nothing for it. False, with a message, when that child can't stand here.
    bool append(VorHierarchy* child, bool isFromFile);
    int findChild(const VorHierarchy* node) const; ///< -1 when it is no child
    quill::ChildIndex& childIndex() const;
    quill::ChildIndex* madeChildIndex() const { return _childIndex.get(); } ///< null until somebody asked
    /// Whether its children are all that it is meant to have. One that never had any may stand for a file
    /// that was not read.
    bool isComplete() const { return _isComplete; }
    void setComplete() { _isComplete = true; }

  private:
    friend class VorAssembly;
    void adopt(VorHierarchy& child, unsigned rank, bool isFromFile = false);
    static void letGo(_VorHierarchy& child);
    static void noteDeletion(VorHierarchy& child);

    quill::Entities _children;
    unsigned _nextRank = 0;
    long _replaced = -1; ///< the number of the node whose place it took
    mutable std::unique_ptr<quill::ChildIndex> _childIndex;
    bool _isComplete = false;
    bool _isDeleted = false; ///< or stands in something that was taken out of the model
};
