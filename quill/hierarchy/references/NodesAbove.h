#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <algorithm>
#include <cstddef>
#include <vector>

class VorHierarchy;

namespace quill {

/// A node and the assemblies above it at all its places, the nearest first, by the names that they and their
/// places go by. Many references may start at one node, and it may stand at thousands of places.
class NodesAbove {
  public:
    explicit NodesAbove(VorHierarchy& node);

    bool isRight() const; ///< until a node changes

    /// Whether the call answers true for one of those that the name may mean. It gets the node, and the
    /// instance of it or again the node that may go by the name, and has to look for itself.
    template <class F> bool any(const JtString& name, F&& isIt) const {
        const std::size_t hash = std::hash<JtString>()(name);
        for (auto at = std::ranges::lower_bound(_names, hash, {}, &Name::hash);
             at != _names.end() && at->hash == hash; ++at)
            if (isIt(*_nodes[at->node], *at->place)) return true;
        return false;
    }
    /// The roots of all trees that the node stands in, in the order of their addresses
    const std::vector<const VorHierarchy*>& roots() const { return _roots; }

  private:
    struct Name {
        std::size_t hash, node;
        VorHierarchy* place;
    };
    std::vector<VorHierarchy*> _nodes;
    std::vector<Name> _names;
    std::vector<const VorHierarchy*> _roots;
    std::size_t _numChanges = 0; // when this was right
};

} // namespace quill
