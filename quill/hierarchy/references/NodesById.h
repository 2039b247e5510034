#pragma once

#include <quill/hierarchy/references/ChildIndex.h>

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill {

/// All nodes by their names and other identifiers, wherever they stand. While a host builds a structure, and
/// looks for nodes by parts of their paths or before they are there, each search would go through all of it.
class NodesById {
  public:
    using Type = VorHierarchy::VorRefIdType;

    static NodesById& all();  ///< made for the first search; from then on it follows every node
    static NodesById* made(); ///< null until then

    void add(Type type, const JtString& id, VorHierarchy& node); ///< by name: its own, not that in a path
    void remove(Type type, const JtString& id, VorHierarchy& node);
    void remove(VorHierarchy& node); ///< with all identifiers
    /// The nodes below the top that have this identifier; by name, those that may. Nothing when there are
    /// many.
    std::optional<std::vector<VorHierarchy*>> find(Type type, const JtString& id,
                                                   const VorHierarchy& top) const;

  private:
    using Nodes = std::unordered_set<VorHierarchy*>;
    std::unordered_map<JtString, Nodes> _nodes[_VorReferenceLink::refIdTypes + 1]; // by type
};

} // namespace quill
