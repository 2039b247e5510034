#pragma once

#include <quill/hierarchy/VorTraverser.h>

class _VorTraverser : public VorTraverser {
  public:
    int setupPreActionCallback(CallbackFn preActionCB) override;
    int setupPostActionCallback(CallbackFn postActionCB) override;
    int traverseGraph(VorHierarchy* root, VorClientData* info) override;

  protected:
    /// The walk itself. Each kind of walk has a depth of its own, which goes on in a walk that a callback
    /// starts.
    int walk(VorHierarchy* root, VorClientData* info, int& depth, bool throughInstances) const;

  private:
    int leave(VorHierarchy* node, int depth, VorClientData* info) const;

    CallbackFn _before = nullptr;
    CallbackFn _after = nullptr;
};

/// The same walk, except that an instance leads on to the node that it places.
class _VorTraverseInstances : public _VorTraverser {
  public:
    int traverseGraph(VorHierarchy* root, VorClientData* info) override;
};
