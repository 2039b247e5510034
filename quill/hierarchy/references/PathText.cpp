#include <quill/hierarchy/references/PathText.h>

#include <quill/hierarchy/references/NodePath.h>

namespace quill {

const _VorReference& PathFinder::find(const JtString& path) {
    const auto [known, isNew] = _known.try_emplace(path);
    _VorReference& nodes = known->second.nodes;
    if (!isNew || !nodes.setPath(path, false)) return nodes;
    // Half a structure has only neighbours of what is yet to come.
    const bool isFound = _isGrowing ? resolveWhole(nodes, _start) : resolveSurely(nodes, _start);
    const VorHierarchy* const end = isFound ? endOf(nodes) : nullptr;
    if (end && (!_isGrowing || end == &_start || !startsAbove(nodes, _start))) return nodes;
    if (_VorReference other; _orFrom && other.setPath(path, false) && other.resolve(_orFrom, nullptr))
        return nodes = other;
    _hasOpenPath = true;
    if (_isGrowing) nodes.setPath(path, false);
    return nodes;
}

const JtString& PathFinder::spelled(const JtString& path) {
    const _VorReference& nodes = find(path);
    std::optional<JtString>& spelled = _known.at(path).spelled;
    if (!spelled) spelled = isSpelledNow(path, nodes) ? textFrom(nullptr, nodes) : JtString();
    return *spelled;
}

void PathText::follow(PathFinder& paths) {
    if (_text.empty() || (_way && !isOpen(_way->nodes))) return;
    const JtString& text = from(nullptr);
    if (const _VorReference& nodes = paths.find(text); beginsKnown(nodes))
        _way.reset(new Way{nodes, paths.spelled(text)});
}

const JtString& PathText::from(VorHierarchy* start) const {
    if (!_way) return _text;
    if (const JtString now = textFrom(start, _way->nodes); !(now == _way->spelled))
        _text = _way->spelled = now;
    return _text;
}

} // namespace quill
