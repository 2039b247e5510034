#pragma once

#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorString.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/base/text/JtString.h>

#include <string>
#include <utility>
#include <vector>

class JtPropAtom;
class VorEntityList;
class VorHierarchy;

namespace quill {

JtString layerNumbers(const auto& layers) { ///< between commas
    std::string text;
    for (const VorLayer* layer : layers)
        text += (text.empty() ? "" : ",") + std::to_string(impl(*layer).id());
    return JtString(text);
}

/// Files keep layers and layer filters as properties of nodes. This reads those of one node: give it every
/// property, then apply it once.
class LayerProperties {
  public:
    /// They belong to the node, or to its place alone.
    LayerProperties(VorHierarchy& node, bool isShared, VorEntityList* faults)
        : _node(node), _isOfPlace(!isShared && _VorUnitHierarchy::cast(&node)), _faults(faults) {}

    /// True when the property speaks of layers; it then is no property of the node.
    bool take(const JtString& key, const JtString& value);
    void apply();

  private:
    void takeFilter(const JtString& key, const JtString& value);
    void takeActiveFilter(const JtString& value);
    void applyActiveFilter();

    VorHierarchy& _node;
    const bool _isOfPlace;
    VorEntityList* const _faults;
    std::vector<std::pair<int, JtString>> _filters; // by their number
    JtString _activeFilter;
};

/// "name=3,1". False for an empty text, and for numbers that are none.
bool parseLayerFilterValue(const JtString& value, VorString& name, std::vector<int>& numbers,
                           bool& hasNumbers);

} // namespace quill
