#pragma once

#include <quill/hierarchy/references/NodePath.h>

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

namespace quill {

/// Finds the nodes that paths lead through from one node, while the structure stays as it is. Many references
/// share a path, and each search may visit the whole structure.
class PathFinder {
  public:
    /// While an import adds nodes above the start and beside it, only what begins with a child of it is sure.
    /// Other paths stay open: half a structure has only neighbours of what is yet to come.
    explicit PathFinder(VorHierarchy& start, bool isGrowing = false) : _start(start), _isGrowing(isGrowing) {}
    VorHierarchy& start() const { return _start; }
    const _VorReference& find(const JtString& path); ///< with its nodes as far as they are there
    /// What the nodes say that a path leads to. Empty where the path itself calls them by other names, as one
    /// does that was written before they got these: then it is to be written anew.
    const JtString& spelled(const JtString& path);
    /// Whether one is open, or has led nowhere.
    bool hasOpenPath() const { return _hasOpenPath; }

  private:
    VorHierarchy& _start;
    struct Known {
        _VorReference nodes;
        std::optional<JtString> spelled;
    };
    std::unordered_map<JtString, Known> _known;
    const bool _isGrowing;
    bool _hasOpenPath = false;
};

/// The text of a path as a host or a file gave it, until the nodes that it leads through go by other names.
/// Copies are one path.
class PathText {
    struct Way {
        _VorReference nodes;
        JtString spelled; // by them; the text may spell it otherwise
    };
    struct State {
        JtString text;
        std::unique_ptr<Way> way;
    };

  public:
    using Handle = std::weak_ptr<State>; ///< of one that may be gone

    PathText() = default;
    explicit PathText(const JtString& text) {
        if (!text.empty()) _state = std::make_shared<State>(text);
    }
    explicit PathText(const Handle& handle) : _state(handle.lock()) {}
    Handle handle() const { return _state; }

    bool empty() const { return !_state || _state->text.empty(); }
    /// Whether it leads into a file that was not read, or nowhere yet.
    bool isOpen() const { return nodes() ? quill::isOpen(*nodes()) : !empty(); }
    void follow(PathFinder& paths); ///< finds the nodes, unless they are known
    /// Null until they are known.
    const _VorReference* nodes() const { return _state && _state->way ? &_state->way->nodes : nullptr; }
    _VorReference links() const; ///< as far as it has nodes, with these
    /// What leads there from that node now. Without one, when it is gone, it is what the nodes say.
    const JtString& from(VorHierarchy* start) const;

  private:
    std::shared_ptr<State> _state; // none without a text
};

} // namespace quill
