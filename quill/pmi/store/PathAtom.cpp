#include <quill/pmi/store/PathAtom.h>

#include <quill/core/text/KeyTests.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/pmi/store/ValueTexts.h>

#include <typeinfo>

namespace quill::pmi {

const PathAtom* PathAtom::cast(const PMIPropAtom* value) {
    return value && typeid(*value) == typeid(PathAtom) ? static_cast<const PathAtom*>(value) : nullptr;
}

PMIPropAtomPtr PathAtom::follow(const PMIPropAtomPtr& value, VorHierarchy& start) {
    if (!value->text().contains(ngidStart)) return value;
    int id = 0, type = 0, extra = 0;
    VorString path;
    if (!parseReferenceText(value->text(), id, type, path, extra) || !beginsWith(core(path), ngidStart))
        return value;
    _VorReference nodes;
    if (!nodes.setPath(core(path), false) || nodes.numLinks() == 0 || !nodes.resolve(&start, nullptr))
        return value;
    JtString known;
    nodes.getPath(known, false);
    return new PathAtom(value->text(), *value, nodes, known);
}

PMIPropAtomPtr PathAtom::renewed() const {
    JtString now;
    if (!_nodes.getPath(now, false) || now == _path) return nullptr;
    int id = 0, type = 0, extra = 0;
    VorString before;
    parseReferenceText(text(), id, type, before, extra);
    return new PathAtom(formatReferenceText(id, type, now, extra), *this, _nodes, now);
}

} // namespace quill::pmi
