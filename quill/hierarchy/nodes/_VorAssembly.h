#pragma once

#include <quill/core/containers/Entities.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

class _VorAssembly : public VorAssembly, public _VorHierarchy, public _VorUnitHierarchy {
  public:
    _VorAssembly();
    ~_VorAssembly() override;

    static _VorAssembly* cast(const VorHierarchy* node) {
        _VorHierarchy* block = _VorHierarchy::cast(node);
        return block && block->type() == VorASSEMBLY ? static_cast<_VorAssembly*>(block) : nullptr;
    }

    const quill::Entities& children() const { return _children; }
    int findChild(const VorHierarchy* node) const; ///< -1 when it is no child
    /// Whether its children are all that it is meant to have. One that never had any may stand for a file
    /// that was not read.
    bool isComplete() const { return _isComplete; }
    void setComplete() { _isComplete = true; }

  private:
    friend class VorAssembly;
    quill::Entities _children;
    bool _isComplete = false;
};
