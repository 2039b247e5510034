/*
 * Turns texts of paths into nodes and back. A PathText gives its text to a PathFinder, which
 * searches once for each distinct text, and keeps a copy of the nodes in the state that its copies
 * share. From then on its text is composed from these nodes.
 */
#include <quill/hierarchy/references/PathText.h>

namespace quill {

const _VorReference& PathFinder::find(const JtString& path) {
    const auto [known, isNew] = _known.try_emplace(path);
    _VorReference& nodes = known->second;
    if (!isNew || !nodes.setPath(path, false)) return nodes;
    if (_reach == Reach::child) {
        if (nodes.numLinks() && (!quill::find(nodes, _start, _reach) || !endOf(nodes))) {
            _hasOpenPath = true;
            // Parsed anew, so that the caller gets no half of a search: with this reach a path has
            // its end or is left as plain text.
            nodes.setPath(path, false);
        }
        return nodes;
    }
    if (quill::find(nodes, _start, _reach) && endOf(nodes)) return nodes;
    _hasOpenPath = true;
    return nodes;
}

void PathText::follow(PathFinder& paths) {
    if (empty() || !isOpen()) return;
    if (const _VorReference& nodes = paths.find(from(nullptr)); beginsKnown(nodes))
        _state->nodes = std::make_unique<_VorReference>(nodes);
}

_VorReference PathText::links() const {
    if (nodes()) return *nodes();
    _VorReference unknown;
    unknown.setPath(from(nullptr), false);
    return unknown;
}

JtString PathText::from(VorHierarchy* start) const {
    if (!_state) return {};
    return nodes() ? textFrom(start, *nodes()) : _state->text;
}

} // namespace quill
