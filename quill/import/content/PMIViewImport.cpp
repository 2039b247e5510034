/*
 * Gathers the properties that say how PMI is sorted and which model view comes first, and hands
 * them to the unit node. It works in two steps: take picks out one property at a time and keeps a
 * pointer to its value, then apply turns what was kept into settings. The pointers lead into the
 * property atoms, so those have to live until apply and startsElsewhere are done. As parsing waits
 * until then, the three groupings may come in whatever order the core node lists them.
 */
#include <quill/import/content/PMIViewImport.h>

#include <quill/core/text/KeyTests.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/OwnKeys.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/JtPropBase.h>

using namespace quill;
using U = VorUnitHierarchy;

namespace {

void applySortMethod(U& node, const JtString& text) {
    node.setPMISortMethod(text.contains("Alphabetic")     ? U::VorPMI_SORT_ALPHABETIC
                          : text.contains("AlphaNumeric") ? U::VorPMI_SORT_ALPHANUMERIC
                                                          : U::VorPMI_SORT_UNKNOWN,
                          text.contains("Ascending")    ? U::VorPMI_SORT_ASCENDING
                          : text.contains("Descending") ? U::VorPMI_SORT_DESCENDING
                                                        : U::VorPMI_SORT_NONE);
}

// An integer atom gives its value and a string is parsed, so 7 and "7" both give 7. Other kinds
// and an empty string give -1, which readModelView takes for no view.
int idOf(const JtPropAtom& value) {
    int id = -1;
    if (const auto* number = Jt::as<const JtInt32PropAtom>(&value)) return number->value();
    if (const auto* text = Jt::as<const JtStringPropAtom>(&value); text && !text->value().empty())
        parseInt(text->value(), id);
    return id;
}

} // namespace

bool PMIViewImport::take(const JtString& key, const JtPropAtom& value) {
    if (!beginsWith(key, "PMI") && !beginsWith(key, "DefaultModelView")) return false;
    if (onlyHasOwnKey(key, value)) return false;
    const auto* atom = Jt::as<const JtStringPropAtom>(&value);
    const JtString* text = atom ? &atom->value() : nullptr;
    // A value that is no text isn't taken here, so the property goes on to the tests that follow
    // in the caller.
    const auto keep = [&](const JtString*& slot) {
        if (text) slot = text;
        _any |= text != nullptr;
        return text != nullptr;
    };
    if (is(key, "PMISortMethod")) return keep(_sortMethod);
    if (is(key, "PMISortGrouping1")) return keep(_groupings[0]);
    if (is(key, "PMISortGrouping2")) return keep(_groupings[1]);
    if (is(key, "PMISortGrouping3")) return keep(_groupings[2]);
    if (is(key, "PMIToExclude")) return keep(_excludedTypes);
    if (is(key, "DefaultModelViewCADTag")) {
        _modelView = &value;
        return _any = true;
    }
    if (!is(key, "DefaultModelViewNGID")) return false;
    const JtString keyOfView = "DefaultModelViewCADTag";
    // A path is taken only beside the property with the id. That one is looked up in the core
    // node, since it may come later in the list than the path.
    const Jt::SharedPtr<JtPropAtom> view = _core.propValue(keyOfView);
    if (!view || onlyHasOwnKey(keyOfView, *view)) return false;
    keep(_modelViewPath);
    return true;
}

void PMIViewImport::apply(VorHierarchy& owner) const {
    _VorUnitHierarchy* units = _any ? _VorUnitHierarchy::cast(&owner) : nullptr;
    if (!units) return;
    U& node = units->unitNode();
    if (_sortMethod) applySortMethod(node, *_sortMethod);
    for (int rank = 0; rank < 3; ++rank) {
        if (!_groupings[rank]) continue;
        VorString custom;
        U::VorPMISortGrouping grouping = parsePMISortGrouping(*_groupings[rank], custom);
        if (rank > 0 &&
            grouping == U::VorPMI_SORT_ASSEMBLY_STRUCTURE) { // only a host's own is called so there
            // At rank 1 or 2 the text becomes a custom grouping of that name; at rank 0 the parsed
            // grouping stays.
            grouping = U::VorPMI_SORT_CUSTOM;
            custom = toVorString(*_groupings[rank]);
        }
        // A refused grouping ends the loop, so the ranks after it aren't tried. A rank that the
        // file lacks is merely skipped.
        if (!node.addPMISortGrouping(U::VorPMISortNum(rank), grouping, custom)) break;
    }
    if (_excludedTypes) {
        std::vector<int> types;
        parseIntList(*_excludedTypes, " ", types);
        node.setPMISortExcludes(int(types.size()), types.data());
    }
    if (VorPMIReference view; readModelView(view)) units->setDefaultView(view);
}

bool PMIViewImport::startsElsewhere(VorPMIReference& view) const {
    return readModelView(view) && view.numLinks() > 0;
}

bool PMIViewImport::readModelView(VorPMIReference& view) const {
    const int id = _modelView ? idOf(*_modelView) : -1;
    if (id == -1) return false;
    constexpr int modelView = 98; // in the numbering that references to PMI use
    view.setEntityId(id);
    view.setEntityType(modelView);
    if (_modelViewPath && !_modelViewPath->empty()) view.setPath(toVorString(*_modelViewPath));
    return true;
}
