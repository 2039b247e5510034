#pragma once

#include <cstddef>
#include <unordered_set>

class JtNode;
class VorHierarchy;

namespace quill {

/// What a model has read already, for the files of its nodes that are read by themselves.
class FilesOfModel {
  public:
    /// The model that a node stands in, with those that it has left, and with what is about to join it
    explicit FilesOfModel(VorHierarchy& node);

    /// What a reference to a file stands for in an import, or a marked copy; null when it is new there, or
    /// neither of them.
    VorHierarchy* find(const JtNode& reference, bool isPart, std::size_t import) const;

  private:
    bool holds(VorHierarchy& node) const;

    std::unordered_set<const VorHierarchy*> _tops;
};

} // namespace quill
