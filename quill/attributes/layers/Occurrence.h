#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

class VorEntity;
class VorEntityList;
class VorHierarchy;
class VorLayer;
class VorLayerFilter;

namespace quill {

/// One occurrence of a node: the nodes from it up to the root. What counts for it depends on this whole way,
/// since a node may be placed many times.
class Occurrence {
  public:
    /// A path from the root side down. It need not begin at the root, and may end in PMI or a wire. False,
    /// with a message, when its nodes don't follow one another.
    bool find(const VorEntityList& path);
    bool find(const std::vector<VorHierarchy*>& path);

    bool hasNodes() const { return !_chain.empty(); } ///< a wire alone doesn't know its part
    VorLayerFilter* defaultFilter() const;            ///< the nearest one, or null
    std::vector<VorLayerFilter*> filters() const;     ///< a name hides the same name further up
    std::vector<VorLayer*> layers() const;            ///< of the nearest node that is on any
    /// Whether one of the named filters selects it. The first "DEFAULT" stands for the default filter.
    bool isSelectedBy(const std::vector<JtString>& names) const;

  private:
    bool selects(const std::vector<JtString>& names, const std::vector<VorLayer*>& layers) const;
    bool selects(const JtString& name, const std::vector<VorLayer*>& layers) const;
    std::vector<VorLayer*> layersOfNodes() const;

    std::vector<VorHierarchy*> _chain; // the occurrence first
    VorEntity* _content = nullptr;     // of that node, when the path ends in some
};

} // namespace quill
