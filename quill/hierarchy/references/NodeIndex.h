#pragma once

#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <optional>
#include <unordered_map>

namespace quill {

/// The nodes at and below one by their identifiers, for resolving many references from there while the
/// structure stays as it is. Of those that share an identifier the first counts.
class NodeIndex {
  public:
    explicit NodeIndex(VorHierarchy& top) : _top(top) {}
    VorHierarchy* find(_VorReferenceLink::RefIdType type, const JtString& id);

  private:
    using Nodes = std::unordered_map<JtString, VorHierarchy*>;
    VorHierarchy& _top;
    std::optional<Nodes> _nodes[_VorReferenceLink::refIdTypes]; // made when the first of a type is wanted
};

} // namespace quill
