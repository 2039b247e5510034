#include <quill/hierarchy/references/PathText.h>

#include <algorithm>

namespace quill {

const _VorReference& PathFinder::find(const JtString& path) {
    const auto [known, isNew] = _known.try_emplace(path);
    _VorReference& nodes = known->second.nodes;
    if (!isNew || !nodes.setPath(path, false)) return nodes;
    if (_isGrowing) {
        if (nodes.numLinks() && (!quill::find(nodes, _start, Reach::child) || !endOf(nodes))) {
            _hasOpenPath = true;
            nodes.setPath(path, false);
        }
        return nodes;
    }
    if (quill::find(nodes, _start) && endOf(nodes)) return nodes;
    _hasOpenPath = true;
    return nodes;
}

const JtString& PathFinder::spelled(const JtString& path) {
    const _VorReference& nodes = find(path);
    std::optional<JtString>& spelled = _known.at(path).spelled;
    if (!spelled) spelled = isSpelledNow(path, nodes) ? textFrom(nullptr, nodes) : JtString();
    return *spelled;
}

void PathText::follow(PathFinder& paths) {
    if (empty() || !isOpen()) return;
    const JtString& text = from(nullptr);
    if (const _VorReference& nodes = paths.find(text); beginsKnown(nodes))
        _state->way.reset(new Way{nodes, paths.spelled(text)});
}

_VorReference PathText::links() const {
    if (nodes()) return *nodes();
    _VorReference unknown;
    unknown.setPath(from(nullptr), false);
    return unknown;
}

const JtString& PathText::from(VorHierarchy* start) const {
    static const JtString none;
    if (!_state) return none;
    auto& [text, way] = *_state;
    if (!way) return text;
    if (const JtString now = textFrom(start, way->nodes); !(now == way->spelled)) text = way->spelled = now;
    return text;
}

} // namespace quill
