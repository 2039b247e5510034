#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

class VorEntityList;
class VorHierarchy;
class VorLayer;
class VorLayerFilter;

namespace quill {

/// One occurrence of a node: the nodes from it up to the root. What counts for it depends on this whole way,
/// since a node may be placed many times.
class Occurrence {
  public:
    /// A path from the root side down. It need not begin at the root. False, with a message, when its nodes
    /// don't follow one another.
    bool find(const VorEntityList& path);
    bool find(const std::vector<VorHierarchy*>& path);

    VorLayerFilter* defaultFilter() const;        ///< the nearest one, or null
    std::vector<VorLayerFilter*> filters() const; ///< a name hides the same name further up
    std::vector<VorLayer*> layers() const;        ///< of the nearest node that is on any
    /// Whether one of the named filters selects it. The first "DEFAULT" stands for the default filter.
    bool isSelectedBy(std::vector<JtString> names) const;

  private:
    std::vector<VorHierarchy*> _chain; // the occurrence first
};

} // namespace quill
