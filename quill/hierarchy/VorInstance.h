#pragma once

#include <quill/hierarchy/VorHierarchy.h>

/// Places an assembly or a part once more: a node with a name, an id, properties and a transform of its own,
/// and the content of its original, which it keeps alive.
class QUILL_API VorInstance : public VorHierarchy {
  public:
    VOR_CLASS_TYPE(VorInstance, VorINSTANCE)

    VorHierarchy* original() const; ///< null only when it was made for a node that can't be placed

  protected:
    explicit VorInstance(_VorHierarchy& block) : VorHierarchy(block) {}
    ~VorInstance() override = default;
};
