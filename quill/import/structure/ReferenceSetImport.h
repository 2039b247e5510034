#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/graph/JtNode.h>

#include <string>
#include <unordered_map>
#include <vector>

class VorEntityList;
class _VorReferenceSet;

namespace quill {

/// Files keep the reference sets of an assembly as properties. The sets are made when those are read, but
/// their members only stand once everything below the assembly does.
class ReferenceSetImport {
  public:
    struct Text {
        int number;
        JtString text;   // "name=member,member"
        JtString places; // see _VorReferenceSet::placeText
    };

    explicit ReferenceSetImport(VorEntityList* faults) : _faults(faults) {}

    void create(VorHierarchy& node, const JtNode& core, std::size_t depth, std::vector<Text> sets);
    /// What the sets of a node are marked with: "mark=name,mark=name".
    void keepMarks(VorHierarchy& node, std::size_t depth, const JtString& marks);
    /// A wire names its sets itself: "name,name", of the nearest node above that has any. When its part alone
    /// is read, that is the assembly where this stands. False when there are none.
    bool addWire(VorEntity& wire, const JtString& names, const VorEntity* part);
    /// Everything below the node at that depth stands.
    void finish(std::size_t depth);
    void forgetNodes() { _firsts.clear(); } ///< when the walk is over

  private:
    struct Node {
        VorHierarchy* node;
        std::size_t depth;
        std::vector<_VorReferenceSet*> sets;
        JtString marks;
        bool hasMarks = false;
    };
    Node& openNode(VorHierarchy& node, std::size_t depth);
    void createSet(Node& owner, const Text& stored);
    static void shareWires(const VorHierarchy& first, _VorReferenceSet& copy);
    void applyMarks(const Node& owner);
    JtString unescaped(const JtString& text, VorEntity* node);
    void complain(const JtString& line, const JtString& fault, VorEntity* node, const JtString& context = {});

    VorEntityList* const _faults;
    std::vector<Node> _open; // the outermost first
    struct First {
        Jt::SharedPtr<const JtNode> core;
        VorEntityPtr<VorHierarchy> node;
    };
    std::unordered_map<const JtNode*, First> _firsts; // of assemblies that may be read once more
};

} // namespace quill
