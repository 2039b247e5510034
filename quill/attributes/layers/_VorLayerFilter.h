/*
 * Holds the layers that a filter of one node chooses, in the order in which they were added. Each
 * entry has its counterpart in the layer's own list of filters, so changes go through add and
 * drop, which keep both in step.
 */
#pragma once

#include <quill/attributes/VorLayerFilter.h>
#include <quill/core/containers/FindableList.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

class _VorLayerFilter : public VorLayerFilter {
  public:
    _VorLayerFilter(VorHierarchy* node, const JtString& name) : _node(node), _name(name) {}
    // Leaves no layer with a pointer to this filter; drop follows each layer, so they must still
    // exist.
    ~_VorLayerFilter() { drop(0, _layers.size()); }

    const JtString& nameText() const { return _name; }
    const quill::FindableList<VorLayer*>& layers() const { return _layers; }
    bool holds(const VorLayer* layer) const { return _layers.contains(layer); }
    bool holdsAnyOf(const std::vector<VorLayer*>& layers) const;
    bool isNodeDefault() const;

  private:
    friend class VorLayerFilter;
    void drop(std::size_t first, std::size_t count);

    VorHierarchy* const _node;
    const JtString _name;
    quill::FindableList<VorLayer*> _layers;
};

namespace quill {
inline _VorLayerFilter& impl(VorLayerFilter& filter) { return static_cast<_VorLayerFilter&>(filter); }
inline const _VorLayerFilter& impl(const VorLayerFilter& filter) {
    return static_cast<const _VorLayerFilter&>(filter);
}
} // namespace quill
