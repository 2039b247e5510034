#include <quill/pmi/store/PathAtom.h>

#include <quill/core/text/KeyTests.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/PathNodes.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/store/ValueTexts.h>

#include <typeinfo>

namespace quill::pmi {

PathAtom::PathAtom(const JtString& text, const PMIPropAtom& like, const _VorReference& nodes,
                   const JtString& path, Meant meant, std::optional<int> untoldId)
    : PMIPropAtom(text, like.hidden(), like.flags()), _nodes(std::make_shared<_VorReference>(nodes)),
      _path(path), _meant(meant), _untoldId(untoldId) {}

PathAtom::PathAtom(const JtString& text, const PathAtom& before, const JtString& path)
    : PMIPropAtom(text, before.hidden(), before.flags()), _nodes(before._nodes), _path(path),
      _meant(before._meant) {}

PMIPropAtomPtr PathAtom::elsewhere(const PMIPropAtom& like, const _VorReference& nodes, int id, Meant meant) {
    return new PathAtom(formatInt(-1), like, nodes, {}, meant, id);
}

const PathAtom* PathAtom::cast(const PMIPropAtom* value) {
    return value && typeid(*value) == typeid(PathAtom) ? static_cast<const PathAtom*>(value) : nullptr;
}

bool PathAtom::mayGoOn(const PMIPropAtom* value) {
    const PathAtom* const path = cast(value);
    return !path || isOpen(path->nodes());
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, PathFinder& paths) {
    if (!value->text().contains(ngidStart)) return value;
    int id = 0, type = 0, extra = 0;
    VorString path;
    parseReferenceText(value->text(), id, type, path, extra);
    const bool isPath = beginsWith(core(path), ngidStart); // or it is a text of the host's own
    const PathAtom* const before = cast(value.get());
    if (before && beginsKnown(before->nodes())) { // it leads on from there, wherever its own node is
        _VorReference nodes = before->nodes();
        const auto resolve = [&](_VorReference& from) {
            return resolveStraight(from, paths.start()) || resolveStraight(from, paths.start(), Fit::former);
        };
        if (resolveAsNoted(nodes, paths.start(), resolve))
            return new PathAtom(value->text(), *value, nodes, {}, before->_meant);
    }
    return isPath && beginsKnown(paths.find(core(path)))
               ? new PathAtom(value->text(), *value, paths.find(core(path)), paths.spelled(core(path)),
                              before ? before->_meant : theFirst)
               : value;
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, const _VorReference& nodes) {
    return beginsKnown(nodes) ? new PathAtom(value->text(), *value, nodes, textFrom(nullptr, nodes)) : value;
}

PMIPropAtomPtr PathAtom::renewed(VorHierarchy* start) const {
    const JtString path = _untoldId ? _path : textFrom(start, *_nodes);
    if (path == _path) return nullptr;
    int id = 0, type = 0, extra = 0;
    VorString before;
    parseReferenceText(text(), id, type, before, extra);
    return new PathAtom(formatReferenceText(id, type, path, extra), *this, path);
}

PMIPropAtomPtr PathAtom::seenFromOutside(const PMIPropAtomPtr& value, VorUnitHierarchy* node, bool isBareId) {
    int id = -1, type = isBareId ? int(endCoordinateSystem) : -1, extra = -1;
    VorString path;
    const PathAtom* reference = cast(value.get());
    if (value->text().empty() || (reference && reference->_untoldId) ||
        !parseReferenceText(value->text(), id, type, path, extra) ||
        (id == -1 && !(reference && reference->meansOne())) || type < 0)
        return value;
    const Meant meant = reference ? reference->_meant : theFirst;
    if (!path.isEmpty()) { // from elsewhere, a place that was replaced here may still be there
        _VorReference now;
        if (!node || !reference || !findNextEdition(reference->nodes(), *node, now)) return value;
        const JtString text = textFrom(nullptr, now);
        return new PathAtom(formatReferenceText(id, type, text, extra), *value, now, text, meant);
    }
    if (isBareId)
        return node ? elsewhere(*value, wayTo(*node), id, meant)
                    : Jt::make<PMIPropAtom>(formatInt(-1), value->hidden(), value->flags());
    if (!node)
        return Jt::make<PMIPropAtom>(formatReferenceText(-1, type, {}, extra), value->hidden(),
                                     value->flags());
    const _VorReference way = wayTo(*node);
    const JtString text = textFrom(nullptr, way);
    return new PathAtom(formatReferenceText(id, type, text, extra), *value, way, text, meant);
}

PMIPropAtomPtr PathAtom::seenFromInside(const PMIPropAtomPtr& value, const VorUnitHierarchy& node) {
    const PathAtom* reference = cast(value.get());
    if (!reference || endOf(reference->nodes()) != &node) return value;
    VorHierarchy* place = nullptr;
    if (!reference->_untoldId && reference->nodes().getLastLinkNode(place) && place != &node) return value;
    int id = -1, type = -1, extra = -1;
    VorString path;
    parseReferenceText(value->text(), id, type, path, extra);
    const JtString text =
        reference->_untoldId ? formatInt(*reference->_untoldId) : formatReferenceText(id, type, {}, extra);
    if (reference->_meant != theFirst) return new PathAtom(text, *value, {}, {}, reference->_meant);
    return Jt::make<PMIPropAtom>(text, value->hidden(), value->flags());
}

PMIPropAtomPtr PathAtom::following(const PMIPropAtomPtr& value, VorUnitHierarchy& owner,
                                   const Redirection& way) {
    static const JtString blank = " ";
    const bool isBareId = !value->text().contains(blank); // of a coordinate system
    int id = -1, type = endCoordinateSystem, extra = -1;
    VorString path;
    if (value->text().empty() || !parseReferenceText(value->text(), id, type, path, extra)) return nullptr;
    const PathAtom* reference = cast(value.get());
    End to(reference ? reference->_untoldId.value_or(id) : id, type);
    if (reference) static_cast<_VorReference&>(to) = reference->nodes();
    if ((!path.isEmpty() && !reference) || !way.takes(reference ? reference->_meant : theFirst) ||
        !way.before.isOf(to, owner))
        return nullptr;
    way.now.putInto(to, owner);
    if (isBareId && way.now.node != &owner) return elsewhere(*value, to, way.now.id, way.meant);
    const JtString now = to.path(&owner);
    const JtString text =
        isBareId ? formatInt(way.now.id) : formatReferenceText(way.now.id, type, now, extra);
    if (to.numLinks() || way.meant != theFirst) return new PathAtom(text, *value, to, now, way.meant);
    return Jt::make<PMIPropAtom>(text, value->hidden(), value->flags());
}

PMIPropAtomPtr PathAtom::toWrite(const PMIPropAtomPtr& value,
                                 const std::function<int(const End&)>& idInFile) {
    static const JtString blank = " ";
    const PathAtom* reference = cast(value.get());
    if (reference && reference->_untoldId) return value;
    const bool isBareId = !value->text().contains(blank); // of a coordinate system
    int id = -1, type = isBareId ? endCoordinateSystem : endGeneric, extra = -1;
    VorString path;
    if (!parseReferenceText(value->text(), id, type, path, extra) || (!path.isEmpty() && !reference))
        return value;
    End end(id, type);
    if (reference) {
        static_cast<_VorReference&>(end) = reference->nodes();
        end.meant = reference->_meant;
    }
    const bool isNamed = id != -1 || (reference && reference->meansOne());
    const int now = end.meant == aDeletedOne || !isNamed ? -1 : idInFile(end);
    if (now == id) return value;
    const JtString text = isBareId ? formatInt(now) : formatReferenceText(now, type, core(path), extra);
    return Jt::make<PMIPropAtom>(text, value->hidden(), value->flags());
}

} // namespace quill::pmi
