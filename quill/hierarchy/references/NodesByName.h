#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class VorHierarchy;

namespace quill {

/// All nodes by their own names, wherever they stand. While a host builds a structure, and looks for nodes by
/// parts of their paths or before they are there, each search would go through all of it.
class NodesByName {
  public:
    /// Null until there were many searches. From then on it follows every node.
    static NodesByName* made();
    static void noteSearch();

    void add(const JtString& name, VorHierarchy& node);
    void remove(const JtString& name, VorHierarchy& node);
    /// The nodes below the top, and the top itself, that a path may call by that name. Nothing when a search
    /// has to tell: there are too many, or several need an id first, which they get in their order.
    std::optional<std::vector<VorHierarchy*>> find(const JtString& nameInPath, VorHierarchy& top) const;

  private:
    std::unordered_map<JtString, std::unordered_set<VorHierarchy*>> _nodes;
};

} // namespace quill
