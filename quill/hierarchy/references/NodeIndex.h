#pragma once

#include <quill/hierarchy/references/ChildIndex.h>

#include <cstddef>
#include <optional>
#include <unordered_map>
#include <vector>

namespace quill {

/// Finds nodes at and below one by their identifiers. The first few searches visit the nodes themselves; more
/// of them get a table, which holds until a node changes.
class NodeIndex {
  public:
    explicit NodeIndex(VorHierarchy& top) : _top(top) {}
    /// The first node that has these identifiers of the link. The top itself counts where a path begins.
    VorHierarchy* find(const _VorReferenceLink& link, Types types, bool orTop);
    /// Of those that have this one, the likeliest by the others
    VorHierarchy* findLikely(const _VorReferenceLink& link, ChildIndex::Type type, bool orTop);

  private:
    struct Table {
        bool isSpared();

        int searches = 0; // without it
        bool isMade = false;
        std::unordered_map<JtString, std::vector<VorHierarchy*>> nodes; // by these identifiers
    };
    std::optional<std::vector<VorHierarchy*>> findById(const _VorReferenceLink& link, Types types,
                                                       bool orTop);
    Table& tableOf(Types types);
    const std::vector<VorHierarchy*>& search(Table& table, const _VorReferenceLink& link, Types types);

    VorHierarchy& _top;
    std::unordered_map<Types, Table> _tables;
    std::size_t _numChanges = 0; // when these were right
};

/// How many of `_VorHierarchy::numChanges` only gave a node another identifier. All stands where it stood
/// while the others stay the same.
extern std::size_t numRenamings;

} // namespace quill
