#include <quill/pmi/store/PathAtom.h>

#include <quill/core/text/KeyTests.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/store/Association.h>
#include <quill/pmi/store/ValueTexts.h>

#include <typeinfo>

namespace quill::pmi {

PathAtom::PathAtom(const JtString& text, const PMIPropAtom& like, const _VorReference& nodes,
                   const JtString& path)
    : PMIPropAtom(text, like.hidden(), like.flags()), _nodes(nodes), _path(path) {}

const PathAtom* PathAtom::cast(const PMIPropAtom* value) {
    return value && typeid(*value) == typeid(PathAtom) ? static_cast<const PathAtom*>(value) : nullptr;
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, PathFinder& paths) {
    if (!value->text().contains(ngidStart)) return value;
    int id = 0, type = 0, extra = 0;
    VorString path;
    parseReferenceText(value->text(), id, type, path, extra);
    const bool isPath = beginsWith(core(path), ngidStart); // or it is a text of the host's own
    return isPath ? follow(value, paths.find(core(path))) : value;
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, const _VorReference& nodes) {
    VorHierarchy* last = nullptr;
    return nodes.getLastLinkNode(last) ? new PathAtom(value->text(), *value, nodes, textFrom(nullptr, nodes))
                                       : value;
}

PMIPropAtomPtr PathAtom::renewed(VorHierarchy* start) const {
    const JtString path = textFrom(start, _nodes);
    if (path == _path) return nullptr;
    int id = 0, type = 0, extra = 0;
    VorString before;
    parseReferenceText(text(), id, type, before, extra);
    return new PathAtom(formatReferenceText(id, type, path, extra), *this, _nodes, path);
}

PMIPropAtomPtr PathAtom::seenFromOutside(const PMIPropAtomPtr& value, VorUnitHierarchy* node) {
    int id = -1, type = -1, extra = -1;
    VorString path;
    if (cast(value.get()) || value->text().empty() ||
        !parseReferenceText(value->text(), id, type, path, extra) || id < 0 || type < 0 || !path.isEmpty())
        return value;
    if (!node)
        return Jt::make<PMIPropAtom>(formatReferenceText(-1, type, {}, extra), value->hidden(),
                                     value->flags());
    const _VorReference way = wayTo(*node);
    const JtString text = textFrom(nullptr, way);
    return new PathAtom(formatReferenceText(id, type, text, extra), *value, way, text);
}

PMIPropAtomPtr PathAtom::seenFromInside(const PMIPropAtomPtr& value, const VorUnitHierarchy& node) {
    const PathAtom* reference = cast(value.get());
    VorHierarchy* last = nullptr;
    if (!reference || !reference->_nodes.getLastLinkNode(last) || last != &node) return value;
    int id = -1, type = -1, extra = -1;
    VorString path;
    parseReferenceText(value->text(), id, type, path, extra);
    return Jt::make<PMIPropAtom>(formatReferenceText(id, type, {}, extra), value->hidden(), value->flags());
}

PMIPropAtomPtr PathAtom::following(const PMIPropAtomPtr& value, VorUnitHierarchy& owner,
                                   const EntityAddress& before, const EntityAddress& now) {
    static const JtString blank = " ";
    const bool isBareId = !value->text().contains(blank); // of a coordinate system
    int id = -1, type = endCoordinateSystem, extra = -1;
    VorString path;
    if (value->text().empty() || !parseReferenceText(value->text(), id, type, path, extra)) return nullptr;
    End to(id, type);
    const PathAtom* reference = cast(value.get());
    if (reference) static_cast<_VorReference&>(to) = reference->_nodes;
    if ((!path.isEmpty() && !reference) || !before.isOf(to, owner)) return nullptr;
    if (isBareId && now.node != &owner) return nullptr; // it has no room for a path
    now.putInto(to, owner);
    const JtString text =
        isBareId ? formatInt(now.id) : formatReferenceText(now.id, type, to.path(&owner), extra);
    return follow(Jt::make<PMIPropAtom>(text, value->hidden(), value->flags()), to);
}

PMIPropAtomPtr PathAtom::toWrite(const PMIPropAtomPtr& value, VorUnitHierarchy& node) {
    const PathAtom* reference = cast(value.get());
    if (!reference) return value;
    int id = -1, type = endGeneric, extra = -1;
    VorString path;
    parseReferenceText(value->text(), id, type, path, extra);
    End end(id, type);
    static_cast<_VorReference&>(end) = reference->_nodes;
    if (!end.isGone(node)) return value;
    return Jt::make<PMIPropAtom>(formatReferenceText(-1, type, core(path), extra), value->hidden(),
                                 value->flags());
}

} // namespace quill::pmi
