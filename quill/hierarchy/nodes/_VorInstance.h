#pragma once

#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>

class JtInstance;

class _VorInstance final : public VorInstance, public _VorHierarchy {
  public:
    explicit _VorInstance(VorHierarchy* original);
    ~_VorInstance() override;

    static _VorInstance* cast(const VorHierarchy* node) {
        _VorHierarchy* block = _VorHierarchy::cast(node);
        return block && block->type() == VorINSTANCE ? static_cast<_VorInstance*>(block) : nullptr;
    }

    VorUnitHierarchy* originalNode() const { return _original; }
    int bindOriginal(VorHierarchy* node); ///< an assembly or a part; null lets the original go
    JtInstance* coreInstance() const; ///< what an export writes the instance to; made when it is asked for
    /// Gives it another one, or none, and answers the one that it had.
    Jt::SharedPtr<JtInstance> exchangeCoreInstance(Jt::SharedPtr<JtInstance> core);

  private:
    friend class _VorUnitHierarchy;
    VorEntityPtr<VorUnitHierarchy> _original;
    std::size_t _place = 0; // among the instances of the original
    mutable Jt::SharedPtr<JtInstance> _coreInstance;
};

namespace quill {

/// What stands at a node: the node itself, or what an instance places.
inline VorHierarchy* placedAt(const VorHierarchy* node) {
    const _VorInstance* instance = _VorInstance::cast(node);
    return instance ? instance->originalNode() : const_cast<VorHierarchy*>(node);
}

} // namespace quill
