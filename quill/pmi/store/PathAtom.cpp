/*
 * Gives a reference value the nodes that its path leads to, next to its text. pathIn cuts the path
 * out of the text, follow looks the nodes up and wraps text and nodes in a new atom, and renewed
 * spells the text again once the nodes go by other names. An atom is not changed by any of this;
 * each step answers the old one, another one or null.
 */
#include <quill/pmi/store/PathAtom.h>

#include <quill/core/text/KeyTests.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/store/ValueTexts.h>

#include <typeinfo>

namespace quill::pmi {

JtString PathAtom::pathIn(const PMIPropAtom& value) {
    int id = 0, type = 0, extra = 0;
    VorString path;
    if (value.text().contains(ngidStart)) parseReferenceText(value.text(), id, type, path, extra);
    return beginsWith(core(path), ngidStart) ? core(path) : JtString(); // or it is a text of the host's own
}

const PathAtom* PathAtom::cast(const PMIPropAtom* value) {
    return value && typeid(*value) == typeid(PathAtom) ? static_cast<const PathAtom*>(value) : nullptr;
}

bool PathAtom::isOpen(const PMIPropAtom& value) {
    const PathAtom* const path = cast(&value);
    return path ? quill::isOpen(path->nodes()) : !pathIn(value).empty();
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, PathFinder& paths) {
    const JtString path = pathIn(*value);
    if (path.empty()) return value;
    if (const PathAtom* const before = cast(value.get())) { // it leads on from there
        _VorReference nodes = before->nodes();
        // find works on a copy, as the nodes are const and shared with other atoms. If it fails,
        // the old atom stays.
        return find(nodes, paths.start()) ? follow(value, nodes) : value;
    }
    const _VorReference& nodes = paths.find(path);
    if (!beginsKnown(nodes)) return value;
    return new PathAtom(value->text(), *value, std::make_shared<_VorReference>(nodes));
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, const _VorReference& nodes) {
    if (!beginsKnown(nodes)) return value;
    return new PathAtom(value->text(), *value, std::make_shared<_VorReference>(nodes));
}

PMIPropAtomPtr PathAtom::renewed(VorHierarchy* start) const {
    const JtString path = textFrom(start, *_nodes);
    int id = 0, type = 0, extra = 0;
    VorString before;
    parseReferenceText(text(), id, type, before, extra);
    // Null tells the caller to keep the atom it has. Otherwise id, type and extra stay and only
    // the path is new.
    if (path == core(before)) return nullptr;
    return new PathAtom(formatReferenceText(id, type, path, extra), *this, _nodes);
}

} // namespace quill::pmi
