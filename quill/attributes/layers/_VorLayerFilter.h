#pragma once

#include <quill/attributes/VorLayerFilter.h>
#include <quill/core/containers/FindableList.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_set>
#include <vector>

class _VorLayerFilter : public VorLayerFilter {
  public:
    _VorLayerFilter(VorHierarchy* node, const JtString& name) : _node(node), _name(name) {}
    ~_VorLayerFilter() { drop(0, _layers.size()); }

    const JtString& nameText() const { return _name; }
    const quill::FindableList<VorLayer*>& layers() const { return _layers; }
    bool holds(const VorLayer* layer) const { return _layers.contains(layer); }
    /// Where an instance places the node, what a file says of its first place doesn't count.
    bool holdsAnyOf(const std::vector<VorLayer*>& layers, bool isPlacedByInstance) const;
    bool isNodeDefault() const;

    bool isOfPlace = false; ///< a file has it at the first place of the node alone
    /// What a file says of that place, or of the node. A filter of both has some layers at the place alone.
    std::vector<VorLayer*> layersSaid(bool ofPlace) const;
    void setOfPlace(const VorLayer* layer) { _ofPlace.insert(layer); }
    void setOfNode(const VorLayer* layer) { _ofPlace.erase(layer); }
    void joinNode(); ///< a filter of the place: the node has one of its name too

  private:
    friend class VorLayerFilter;
    void drop(std::size_t first, std::size_t count);

    VorHierarchy* const _node;
    const JtString _name;
    quill::FindableList<VorLayer*> _layers;
    std::unordered_set<const VorLayer*> _ofPlace; // some of them, unless the filter itself is
};

namespace quill {
inline _VorLayerFilter& impl(VorLayerFilter& filter) { return static_cast<_VorLayerFilter&>(filter); }
inline const _VorLayerFilter& impl(const VorLayerFilter& filter) {
    return static_cast<const _VorLayerFilter&>(filter);
}
} // namespace quill
