#include <quill/hierarchy/references/PathText.h>

#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/PathStarts.h>

namespace quill {

const _VorReference& PathFinder::find(const JtString& path) {
    const auto [known, isNew] = _known.try_emplace(path);
    _VorReference& nodes = known->second.nodes;
    if (!isNew || !nodes.setPath(path, false)) return nodes;
    if (_isGrowing) {
        if (nodes.numLinks() &&
            (isStartNoted(nodes, _start) || !resolveFromChild(nodes, _start) || !endOf(nodes))) {
            _hasOpenPath = true;
            nodes.setPath(path, false);
        }
        return nodes;
    }
    if (resolveSurely(nodes, _start) && endOf(nodes)) return nodes;
    if (_VorReference other; _orFrom && other.setPath(path, false) && other.resolve(_orFrom, nullptr))
        return nodes = other;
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
