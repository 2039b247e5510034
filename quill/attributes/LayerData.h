#pragma once

#include <quill/core/VorClientData.h>
#include <quill/core/VorString.h>
#include <quill/tarn/base/JtString.h>

#include <vector>

class VorHierarchy;
class VorLayer;
class VorLayerFilter;
class VorPart;

/// What an import with a layer filter knows while it walks the new tree, first to see whether there is
/// anything to filter by, then to leave out what the filters don't select.
class LayerData : public VorClientData {
  public:
    enum State : unsigned { probing = 1, layersSeen = 2, defaultSeen = 4, nameSeen = 8 };

    explicit LayerData(const VorString& option) { setFilterNames(option); }

    void setFilterNames(const VorString& option); ///< separated by commas
    const VorString& option() const { return _option; }
    unsigned flags() const { return _flags; }
    void setFlags(unsigned flags) { _flags = flags; }
    bool needsFiltering() const { return (_flags & layersSeen) && (_flags & (defaultSeen | nameSeen)); }

    void push(VorHierarchy* node);
    void pop() { _path.pop_back(); }
    void updateFlags();
    void forgetLayersOfInstance();
    bool matches() const; ///< the current path
    bool matches(const std::vector<VorLayer*>& layers) const;

  private:
    struct Level {
        std::vector<VorLayerFilter*> filters;
        VorLayerFilter* defaultFilter;
        std::vector<VorLayer*> layers;
    };
    bool hasFilterNamed(const JtString& name) const;

    unsigned _flags = probing;
    VorString _option;
    std::vector<JtString> _names;
    std::vector<Level>
        _path; // the root first; for an instance two levels, its own and that of what it places
};

namespace quill {

// The callbacks of both walks; their client data is the LayerData.
int layerFilterPreAction(VorHierarchy* node, int level, VorClientData* info);
int layerFilterPostAction(VorHierarchy* node, int level, VorClientData* info);

/// An empty part with the part's name and properties, to stand where the part was left out.
VorPart* makeLayerPlaceholder(VorPart* part, int id);
bool isLayerPlaceholder(VorHierarchy* node);

} // namespace quill
