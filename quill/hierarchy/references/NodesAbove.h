#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstddef>
#include <vector>

class VorHierarchy;

namespace quill {

/// What may go by a name that somebody looks for: the node itself, or an instance of it.
struct NodeByName {
    VorHierarchy *node, *place;
    std::size_t distance; ///< from where the search began, in levels
    bool wasCalledSo;     ///< in its file, and has another name now
};
/// The node and the assemblies above it at all its places that the name may mean, in any version: the nearest
/// first, and those last that were called so.
std::vector<NodeByName> findAbove(VorHierarchy& node, const JtString& name);

/// Of all trees that a node stands in, through instances too
std::vector<const VorHierarchy*> rootsAbove(VorHierarchy& node);
/// Whether two nodes stand in one tree, through instances too.
bool haveCommonRoot(const VorHierarchy& a, const VorHierarchy& b);

/// The same for a node that stands at many places, where many references may begin. Only the tables that were
/// asked last are kept.
class NodesAbove {
  public:
    NodesAbove() = default;
    NodesAbove(const NodesAbove&) = delete;
    ~NodesAbove();

    void follow(VorHierarchy& node); ///< the changes since it was made
    /// By a name without a version
    void find(const JtString& name, std::size_t distance, std::vector<NodeByName>& found) const;
    /// Of all trees that the node stands in, in the order of their addresses
    const std::vector<const VorHierarchy*>& roots() const { return _roots; }

  private:
    struct Name {
        std::size_t hash;
        NodeByName entry;
    };
    std::vector<Name> _names; // in the order of the hashes, the nearest first
    std::vector<const VorHierarchy*> _roots;
    std::size_t _numChanges = 0; // when they were right
};

} // namespace quill
