#pragma once

#include <quill/core/VorString.h>
#include <quill/hierarchy/VorTraverser.h>

/// Visits what a list of layer filters selects. A model without layers, or without any of the filters, is
/// walked whole.
class _VorLayerTraverser : public VorTraverser {
  public:
    int setLayerFilters(const VorString& names); ///< separated by commas; 0 for none

    int setupPreActionCallback(CallbackFn preActionCB) override;
    int setupPostActionCallback(CallbackFn postActionCB) override;
    int traverseGraph(VorHierarchy* root, VorClientData* info) override;

  private:
    VorString _names;
    CallbackFn _before = nullptr, _after = nullptr;
};
