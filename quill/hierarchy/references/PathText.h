#pragma once

#include <quill/hierarchy/references/NodePath.h>

#include <memory>
#include <unordered_map>
#include <vector>

namespace quill {

/// Finds the nodes that paths lead through from one node, while the structure stays as it is. Many references
/// share a path, and each search may visit the whole structure.
class PathFinder {
  public:
    /// With the reach of a child, other paths stay open: half a structure has only neighbours of what is yet
    /// to come.
    explicit PathFinder(VorHierarchy& start, Reach reach = Reach::all) : _start(start), _reach(reach) {}
    VorHierarchy& start() const { return _start; }
    const _VorReference& find(const JtString& path); ///< with its nodes as far as they are there
    /// Whether one is open, or has led nowhere.
    bool hasOpenPath() const { return _hasOpenPath; }

  private:
    VorHierarchy& _start;
    std::unordered_map<JtString, _VorReference> _known;
    const Reach _reach;
    bool _hasOpenPath = false;
};

/// A path as a host or a file gave it. Once its nodes are known, they say the text. Copies are one path.
class PathText {
    struct State {
        JtString text;
        std::unique_ptr<_VorReference> nodes;
    };

  public:
    PathText() = default;
    explicit PathText(const JtString& text) {
        if (!text.empty()) _state = std::make_shared<State>(text);
    }

    bool empty() const { return !_state || _state->text.empty(); }
    /// Whether it leads into a file that was not read, or nowhere yet.
    bool isOpen() const { return nodes() ? quill::isOpen(*nodes()) : !empty(); }
    void follow(PathFinder& paths); ///< finds the nodes, unless they are known
    /// Null until they are known.
    const _VorReference* nodes() const { return _state ? _state->nodes.get() : nullptr; }
    _VorReference links() const; ///< as far as it has nodes, with these
    /// What leads there from that node now. Without one, when it is gone, it is what the nodes say.
    JtString from(VorHierarchy* start) const;

  private:
    std::shared_ptr<State> _state; // none without a text
};

} // namespace quill
