#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <string>
#include <utility>
#include <vector>

class VorEntityList;
class VorHierarchy;
class _VorReferenceSet;

namespace quill {

/// Files keep the reference sets of an assembly as properties. The sets are made when those are read, but
/// their members only stand once everything below the assembly does.
class ReferenceSetImport {
  public:
    explicit ReferenceSetImport(VorEntityList* faults) : _faults(faults) {}

    /// The sets of a node by their number, each as "name=member,member".
    void create(VorHierarchy& node, std::size_t depth, std::vector<std::pair<int, JtString>> sets);
    /// What the sets of a node are marked with: "mark=name,mark=name".
    void keepMarks(VorHierarchy& node, std::size_t depth, const JtString& marks);
    /// Everything below the node at that depth stands.
    void finish(std::size_t depth);

  private:
    struct Node {
        VorHierarchy* node;
        std::size_t depth;
        std::vector<_VorReferenceSet*> sets;
        JtString marks;
        bool hasMarks = false;
    };
    Node& openNode(VorHierarchy& node, std::size_t depth);
    void createSet(Node& owner, const JtString& text);
    void applyMarks(const Node& owner);
    JtString unescaped(const JtString& text, VorHierarchy* node);
    void complain(const JtString& line, const JtString& fault, VorHierarchy* node,
                  const JtString& context = {});

    VorEntityList* const _faults;
    std::vector<Node> _open; // the outermost first
};

} // namespace quill
