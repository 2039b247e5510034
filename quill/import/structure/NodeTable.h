#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/base/text/JtString.h>

#include <string>
#include <unordered_map>
#include <vector>

class JtNode;

namespace quill {

/// Marks a node that an export had to write into several files. Its copies have the same text there.
inline constexpr char copyKey[] = "COPY_OF_ONE_NODE";
JtString copyMarkOf(const JtNode& node); ///< empty when it is no copy

/// Where the file lies that a node refers to, the same for all links that lead there; empty when it is no
/// reference.
std::string placeOfReference(const JtNode& node);

/// What each core node became, so that one that stands at several places is built once. A file counts as one
/// node, whichever nodes refer to it, and so do marked copies.
class NodeTable {
  public:
    void add(JtNode* node, VorHierarchy* made); ///< in place of what the node became before
    VorHierarchy* find(const JtNode* node) const;
    int numNodes() const { return int(_nodes.size()); }

    /// Once a file is closed nothing leads to its nodes any more, and they must not stay in memory for it.
    /// What was added since that mark goes, except for the files themselves.
    std::size_t mark() const { return _order.size(); }
    void forgetSince(std::size_t mark);

  private:
    struct Entry {
        Jt::SharedPtr<JtNode> node;
        VorEntityPtr<VorHierarchy> made;
    };
    Jt::PointerMap<Entry> _nodes;
    std::vector<const JtNode*> _order;
    std::unordered_map<std::string, const JtNode*> _files;            // by their places
    std::unordered_map<JtString, VorEntityPtr<VorHierarchy>> _copies; // by their mark
};

} // namespace quill
